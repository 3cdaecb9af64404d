// Who may do what with a document: permissions, and the handlers that grant them.
//
// An encrypted document names a security handler. When it is opened, the handler gets a chance
// to open it without a password; if that fails, the authorization procedure of PDDocOpen is
// called, which asks the user and tries:
//
//     void* password = nullptr;
//     if (PDDocGetAuthData(doc, kMayOpen, &password)) {
//         granted = PDDocAuthorize(doc, kMayOpen, password);
//         PDDocFreeAuthData(doc, password);
//     }
//
// The handler "Standard", with passwords for the user and the owner, is built in
// (standard_security.h). Another one registered under that name replaces it.
//
// Besides its current handler a document has one for the next save, with separate data;
// initially they are the same.
#pragma once

#include "docmodel/docmodel_api.h"

// --- Permissions -----------------------------------------------------------------

// A document that is not encrypted has them all.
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

// Adds what the handler grants for this data, and returns all permissions. Never takes any away.
// Null data stands for the empty password.
VELX_API int32_t PDDocAuthorize(PDDoc* doc, int32_t wanted, void* authData);
// Lets the handler obtain the data, for instance by asking the user. Returns false if there is none.
VELX_API RTBool PDDocGetAuthData(PDDoc* doc, int32_t wanted, void** authData);
VELX_API void PDDocFreeAuthData(PDDoc* doc, void* authData); // null is ignored

// --- Handlers ----------------------------------------------------------------------

// A handler's own data about a document is allocated by it; without a procedure of its own it is
// overwritten and freed with RTfree. Each procedure may be null; the last two may also lie beyond
// `size`.
struct PDCryptHandler {
    int32_t size = sizeof(PDCryptHandler);
    int32_t (*authorize)(PDDoc* doc, void* authData, int32_t wanted) = nullptr; // what is granted
    void* reserved = nullptr;
    RTBool (*getAuthData)(PDDoc* doc, int32_t wanted, void** authData) = nullptr;
    // The data for an Encrypt dictionary; for null that of a document to be encrypted.
    void* (*newSecurityData)(PDDoc* doc, LumObj encrypt) = nullptr;
    void (*validateSecurityData)(PDDoc* doc, void* data) = nullptr; // about to be installed for the next save
    RTBool (*updateSecurityData)(PDDoc* doc, RTAtom* filter, void** data) = nullptr; // true: take these
    void (*getDocKey)(PDDoc* doc, void** key, int32_t* length) = nullptr; // allocated for the caller
    void (*fillEncryptDict)(PDDoc* doc, LumObj encrypt) = nullptr;
    void (*getSecurityInfo)(PDDoc* doc, int32_t* info) = nullptr; // permissions for the next save
    void (*freeSecurityData)(PDDoc* doc, void* data) = nullptr;
    void (*freeAuthData)(PDDoc* doc, void* data) = nullptr;
};

// The caller keeps ownership of the record. Raises kErrorHandlerTaken if either name is in use.
VELX_API void PDRegisterCryptHandler(const PDCryptHandler* handler, const char* filter, const char* userName);
VELX_API void PDRegisterCryptHandlerEx(const PDCryptHandler* handler, const char* filter,
                                       const char* userName, RTWord clientData);
// All but the built-in one, until the procedure returns false.
VELX_API void PDEnumCryptHandlers(RTBool (*procedure)(RTAtom filter, RTWord clientData), RTWord clientData);
VELX_API const char* PDCryptHandlerGetUserName(RTAtom filter); // "" for an unknown one

VELX_API RTWord PDDocGetCryptHandlerClientData(PDDoc* doc);
VELX_API void* PDDocGetSecurityData(PDDoc* doc);

// --- For the next save ---------------------------------------------------------------
//
// What changes something needs kMaySecure.

VELX_API RTAtom PDDocGetNewCryptHandler(PDDoc* doc); // kNoAtom: the file won't be encrypted
VELX_API void PDDocSetNewCryptHandler(PDDoc* doc, RTAtom filter);
VELX_API void* PDDocGetNewSecurityData(PDDoc* doc);
VELX_API void* PDDocNewSecurityData(PDDoc* doc); // made by the new handler, for the caller
VELX_API void PDDocSetNewSecurityData(PDDoc* doc, void* data);
VELX_API void PDDocRevertSecurity(PDDoc* doc);   // as it is now
VELX_API RTBool PDDocUpdateSecurity(PDDoc* doc); // lets the new handler choose another
VELX_API void PDDocGetNewSecurityInfo(PDDoc* doc, int32_t* info);

// To be called before and after a save. The first writes the Encrypt dictionary and returns the encryption
// key, or null; the second makes the new security the current one, and frees the key.
VELX_API void PDDocPrepareEncryptDict(PDDoc* doc, void** key, int32_t* length);
VELX_API void PDDocFinishSecuritySave(PDDoc* doc, void** key);

// --- For the opening and the end of a document ------------------------------------------

// Finds the handler, lets it authorize, and hands the key to the object layer.
void PDDocInitSecurity(PDDoc* doc, PDAuthProc authorize, PDAuthProcEx authorizeEx, RTWord clientData);
void PDDocReleaseSecurity(PDDoc* doc);
