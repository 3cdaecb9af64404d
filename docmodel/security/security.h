// Who may do what with a document: permissions, and the handlers that grant them.
//
// An encrypted document names a security handler, which first tries to open it without a password. If that
// fails, the authorization procedure of PDDocOpen asks the user and tries:
//
//     void* password = nullptr;
//     if (PDDocGetAuthData(doc, kMayOpen, &password)) {
//         granted = PDDocAuthorize(doc, kMayOpen, password);
//         PDDocFreeAuthData(doc, password);
//     }
//
// The handler "Standard", with passwords for the user and the owner, is built in (standard_security.h). A
// registered handler of this name replaces it.
//
// A document has a current handler and one for the next save, each with its own data. At first, both are the
// same.
#pragma once

#include "docmodel/docmodel_api.h"

// --- Permissions -----------------------------------------------------------------

// What may be done with a document. A document that is not encrypted has all permissions, but can't be
// changed if its version of PDF is 2.0 or later.
inline constexpr int32_t kMayOpen = 0x01;
inline constexpr int32_t kMaySecure = 0x02; // the owner: may change the security
inline constexpr int32_t kMayPrint = 0x04;
inline constexpr int32_t kMayChange = 0x08;
inline constexpr int32_t kMayCopy = 0x10;
inline constexpr int32_t kMayAnnotate = 0x20;
inline constexpr int32_t kMayEverything = 0x7FFF;

VELX_API int32_t PDDocGetPermissions(PDDoc* doc);
VELX_API void PDDocCheckPermission(PDDoc* doc, int32_t permissions); // raises kErrorNoPermission
VELX_API void PDDocRemovePermissions(PDDoc* doc, int32_t permissions);

// Asks the security handler which permissions `authData`, such as a password, gives. Adds them to the
// document's permissions, and returns all of these. If `authData` is null, the handler "Standard" tries the
// empty password.
VELX_API int32_t PDDocAuthorize(PDDoc* doc, int32_t wanted, void* authData);
// Gets the data for PDDocAuthorize from the security handler, which may ask the user. Returns false if it
// gets no data.
VELX_API RTBool PDDocGetAuthData(PDDoc* doc, int32_t wanted, void** authData);
VELX_API void PDDocFreeAuthData(PDDoc* doc, void* authData); // null is ignored

// --- Handlers ----------------------------------------------------------------------

// The procedures of a security handler. Each may be null. A record with a smaller `size` may lack the last
// two, which free data. If one of these two is null or missing, RTFreeSecret overwrites and frees the data
// instead.
struct PDCryptHandler {
    int32_t size = sizeof(PDCryptHandler);
    int32_t (*authorize)(PDDoc* doc, void* authData, int32_t wanted) = nullptr; // returns the permissions
    void* reserved = nullptr;
    RTBool (*getAuthData)(PDDoc* doc, int32_t wanted, void** authData) = nullptr;
    // Allocates the handler's data about a document. `encrypt` is the document's Encrypt dictionary, or null
    // if the data is for the next save.
    void* (*newSecurityData)(PDDoc* doc, LumObj encrypt) = nullptr;
    // Checks the handler's data for the next save. Raises an error to reject it.
    void (*validateSecurityData)(PDDoc* doc, void* data) = nullptr;
    // Chooses another handler and its data for the next save. Returns false if it has chosen none.
    RTBool (*updateSecurityData)(PDDoc* doc, RTAtom* filter, void** data) = nullptr;
    void (*getDocKey)(PDDoc* doc, void** key, int32_t* length) = nullptr; // the caller frees the key
    void (*fillEncryptDict)(PDDoc* doc, LumObj encrypt) = nullptr;
    void (*getSecurityInfo)(PDDoc* doc, int32_t* info) = nullptr; // permissions for the next save
    void (*freeSecurityData)(PDDoc* doc, void* data) = nullptr;
    void (*freeAuthData)(PDDoc* doc, void* data) = nullptr;
};

// Registers a security handler. `filter` is its name in Encrypt dictionaries, and `userName` its name for the
// user. Raises kErrorHandlerTaken if one of these names is in use. The caller must keep the record `handler`
// until PDShutdown returns.
VELX_API void PDRegisterCryptHandler(const PDCryptHandler* handler, const char* filter, const char* userName);
VELX_API void PDRegisterCryptHandlerEx(const PDCryptHandler* handler, const char* filter,
                                       const char* userName, RTWord clientData);
// Calls `procedure` for each registered handler, except the built-in one, until it returns false.
VELX_API void PDEnumCryptHandlers(RTBool (*procedure)(RTAtom filter, RTWord clientData), RTWord clientData);
VELX_API const char* PDCryptHandlerGetUserName(RTAtom filter); // "" if no such handler is registered

VELX_API RTWord PDDocGetCryptHandlerClientData(PDDoc* doc);
VELX_API void* PDDocGetSecurityData(PDDoc* doc);

// --- For the next save ---------------------------------------------------------------
//
// The functions that choose a handler, or create or set its data, need the permission kMaySecure.

VELX_API RTAtom PDDocGetNewCryptHandler(PDDoc* doc); // kNoAtom: the file won't be encrypted
VELX_API void PDDocSetNewCryptHandler(PDDoc* doc, RTAtom filter);
VELX_API void* PDDocGetNewSecurityData(PDDoc* doc);
VELX_API void* PDDocNewSecurityData(PDDoc* doc); // created by the new handler, for the caller
VELX_API void PDDocSetNewSecurityData(PDDoc* doc, void* data);
VELX_API void PDDocRevertSecurity(PDDoc* doc);   // back to the current security
VELX_API RTBool PDDocUpdateSecurity(PDDoc* doc); // lets the new handler choose another one
VELX_API void PDDocGetNewSecurityInfo(PDDoc* doc, int32_t* info);

// Before a save, PDDocPrepareEncryptDict writes the Encrypt dictionary, and returns the encryption key or
// null. After the save, PDDocFinishSecuritySave makes the new security current, and frees the key.
VELX_API void PDDocPrepareEncryptDict(PDDoc* doc, void** key, int32_t* length);
VELX_API void PDDocFinishSecuritySave(PDDoc* doc, void** key);

// --- For the opening and the end of a document ------------------------------------------

// Finds the security handler of a document that is being opened, gets the permission to open it, and gives
// the key to the object layer.
void PDDocInitSecurity(PDDoc* doc, PDAuthProc authorize, PDAuthProcEx authorizeEx, RTWord clientData);
void PDDocReleaseSecurity(PDDoc* doc);
