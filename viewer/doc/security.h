// Passwords, and the viewer's handler for "Standard" security, which adds dialogs to the handler of the
// document model.
#pragma once

#include "viewer/base/types.h"

struct PDStdSecurityData;

// The procedures that the shell registers for passwords. Any of them may be null. Each returns false if the
// user cancels.
struct UICryptServer {
    // Asks the user for a password. `wanted` is kMayOpen or kMaySecure. The caller must release the password
    // with RTFreeSecret.
    RTBool (*getPassword)(PDDoc* doc, int32_t wanted, void** password) = nullptr;
    int32_t (*standardSecurity)(PDDoc* doc, PDStdSecurityData* data) = nullptr; // lets the user change `data`
    RTBool (*chooseHandler)(RTAtom* filter) = nullptr;                          // kNoAtom for no security
};

VELX_API void UICryptRegisterServer(const UICryptServer* server); // only the pointer is kept
VELX_API RTBool UICryptGetPassword(PDDoc* doc, int32_t wanted, void** password);
VELX_API int32_t UICryptDoStdSecurity(PDDoc* doc, PDStdSecurityData* data);

// Whether the user may open `doc`. If the document needs a password, the user is asked for it, three times at
// most.
VELX_API RTBool UIAuthOpen(PDDoc* doc);

VELX_API void UIAppRegisterStdSecurityHandler();

// Procedures of the handler for "Standard" security. GetSecurityInfo returns the permissions, combined with
// kHasUserPassword and kHasOwnerPassword if there are such passwords.
inline constexpr int32_t kHasUserPassword = 1, kHasOwnerPassword = 2;
VELX_API void* NewSecurityData(PDDoc* doc, LumObj encrypt);
VELX_API void NewCryptData(PDDoc* doc, void** key, int32_t* length);
VELX_API void GetSecurityInfo(PDDoc* doc, int32_t* info);
