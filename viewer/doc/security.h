// Passwords. The viewer's handler for "Standard" security extends that of the document model with
// dialogs for the user, which the shell's security server shows.
#pragma once

#include "viewer/base/types.h"

struct PDStdSecurityData;

// Any procedure may be null. Each returns false when the user cancels.
struct UICryptServer {
    // `wanted` is kMayOpen or kMaySecure. The password is a text for RTFreeSecret.
    RTBool (*getPassword)(PDDoc* doc, int32_t wanted, void** password) = nullptr;
    int32_t (*standardSecurity)(PDDoc* doc, PDStdSecurityData* data) = nullptr; // lets the user change it
    RTBool (*chooseHandler)(RTAtom* filter) = nullptr;                          // kNoAtom: no security
};

VELX_API void UICryptRegisterServer(const UICryptServer* server); // the record stays the caller's
VELX_API RTBool UICryptGetPassword(PDDoc* doc, int32_t wanted, void** password);
VELX_API int32_t UICryptDoStdSecurity(PDDoc* doc, PDStdSecurityData* data);

// Whether the document may be opened. Asks for a password, three times at most, if it needs one.
VELX_API RTBool UIAuthOpen(PDDoc* doc);

VELX_API void UIAppRegisterStdSecurityHandler();

// The handler's procedures. The information is the permissions with these two bits in front.
inline constexpr int32_t kHasUserPassword = 1, kHasOwnerPassword = 2;
VELX_API void* NewSecurityData(PDDoc* doc, LumObj encrypt);
VELX_API void NewCryptData(PDDoc* doc, void** key, int32_t* length);
VELX_API void GetSecurityInfo(PDDoc* doc, int32_t* info);
