// Asks for passwords, and defines the viewer's handler for "Standard" security.
#include "viewer/doc/security.h"

#include "docmodel/security/standard_security.h"
#include "viewer/base/alerts.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"

namespace {

constexpr int kPasswordTries = 3;

const UICryptServer* cryptServer = nullptr;

// Asks for a password until one of the permissions in `wanted` is granted, three times at most. Returns the
// permissions that the user has in the end.
int32_t AskUntilGranted(PDDoc* doc, int32_t wanted) {
    int32_t granted = PDDocGetPermissions(doc);
    if (!(granted & wanted)) granted = PDDocAuthorize(doc, wanted, nullptr);
    for (int i = 0; i < kPasswordTries && !(granted & wanted); i++) {
        void* password = nullptr;
        if (!PDDocGetAuthData(doc, wanted, &password)) break;
        const RTErrorCode error = RTTry([&] { granted = PDDocAuthorize(doc, wanted, password); });
        PDDocFreeAuthData(doc, password);
        if (error) Raise(error);
        if (!(granted & wanted)) UIAlertNoteCode(viewer::kTextWrongPassword);
    }
    return granted;
}

// Checks the owner's password of a document with one of the earlier forms of encryption. Returns kMaySecure
// if the password is right, and 0 otherwise. The document's permissions do not change.
int32_t AuthorizeEarlyOwner(PDDoc* doc, PDStdSecurityData* data, void* password) {
    const int32_t permissions = data->permissions;
    const int32_t granted = PDStdAuthorize(doc, password, kMaySecure);
    data->permissions = permissions;
    return granted & kMaySecure;
}

// Checks a password and returns the permissions that it grants.
//
// If the password is that of the user, this function also checks whether the owner has the same password. If
// so, the result includes the owner's permission kMaySecure, and the document counts as having no separate
// password for the owner. This second check is left out for the earlier forms of encryption. It is also left
// out for an empty password if `wanted` does not include kMaySecure.
int32_t Authorize(PDDoc* doc, void* password, int32_t wanted) {
    auto* data = static_cast<PDStdSecurityData*>(PDDocGetSecurityData(doc));
    const bool isEarly = data->form != PDStdSecurityData::kRevision2;
    if (isEarly && wanted == kMaySecure) return AuthorizeEarlyOwner(doc, data, password);

    const int32_t granted = PDStdAuthorize(doc, password, wanted);
    const bool isUser = (granted & (kMayOpen | kMaySecure)) == kMayOpen;
    const bool isEmpty = !password || !*static_cast<const char*>(password);
    if (isEarly || !isUser || (isEmpty && !(wanted & kMaySecure))) return granted;
    if (!(PDStdAuthorize(doc, password, kMaySecure) & kMaySecure)) return granted;
    data->hasOwnerPassword = false;
    return granted | kMaySecure;
}

const PDCryptHandler standardHandler = {
    .authorize = Authorize,
    .getAuthData = UICryptGetPassword,
    .newSecurityData = NewSecurityData,
    .getDocKey = NewCryptData,
    .getSecurityInfo = GetSecurityInfo,
};

} // namespace

void UICryptRegisterServer(const UICryptServer* server) { cryptServer = server; }

RTBool UICryptGetPassword(PDDoc* doc, int32_t wanted, void** password) {
    return cryptServer && cryptServer->getPassword && cryptServer->getPassword(doc, wanted, password);
}

int32_t UICryptDoStdSecurity(PDDoc* doc, PDStdSecurityData* data) {
    return cryptServer && cryptServer->standardSecurity ? cryptServer->standardSecurity(doc, data) : 0;
}

RTBool UIAuthOpen(PDDoc* doc) { return (AskUntilGranted(doc, kMayOpen) & kMayOpen) != 0; }

void UIAppRegisterStdSecurityHandler() {
    PDRegisterCryptHandler(&standardHandler, "Standard", viewer::Text(viewer::kTextStandardSecurity).c_str());
}

void* NewSecurityData(PDDoc* doc, LumObj encrypt) {
    auto* data = static_cast<PDStdSecurityData*>(PDStdNewSecurityData(doc, encrypt));
    if (!LumObjIs(encrypt, kLumDict)) data->permissions = data->p;
    return data;
}

void NewCryptData(PDDoc* doc, void** key, int32_t* length) { PDStdGetDocKey(doc, key, length); }

void GetSecurityInfo(PDDoc* doc, int32_t* info) {
    const auto* data = static_cast<const PDStdSecurityData*>(PDDocGetNewSecurityData(doc));
    *info = data->permissions | (data->hasUserPassword ? kHasUserPassword : 0) |
            (data->hasOwnerPassword ? kHasOwnerPassword : 0);
}
