// The security handler "Standard", with a password for the user, who may do what the document permits, and
// one for the owner, who may do everything. Keys have 40 bits.
//
// It supports revision 2, and an earlier form with the revision number 1 or -4.
#pragma once

#include "docmodel/security/security.h"

// The data that the security handler "Standard" stores about a document. If a document has this handler, the
// argument `authData` of PDDocAuthorize is the password as a text.
struct PDStdSecurityData {
    int32_t size = sizeof(PDStdSecurityData);
    RTBool newUserPassword = 0, newOwnerPassword = 0; // set by a dialog that changes the passwords
    RTBool hasUserPassword = 0;                       // the empty password does not open the document
    char userPassword[256] = {};
    RTBool hasOwnerPassword = 0;
    char ownerPassword[256] = {};
    int32_t permissions = 0; // given by the last correct password

    enum Form : int32_t { kEarlyNumber, kEarlyBlock, kRevision2 } form = kRevision2;
    uint8_t documentKey[5] = {};
    uint8_t ownerKey[5] = {};
    uint8_t userValue[32] = {};       // the padding, encrypted with the document key
    uint8_t ownerValue[32] = {};      // leads from the owner password to the document key
    uint8_t permissionsBlock[8] = {}; // only in the earlier form; kEarlyNumber uses the last 4 bytes
    int32_t p = 0;                    // the permissions as the document states them
};

// The procedures of the security handler "Standard", which other security handlers can call, too.
// PDStdAuthorize changes the PDStdSecurityData of the document only if the password is right.
VELX_API int32_t PDStdAuthorize(PDDoc* doc, void* password, int32_t wanted);
VELX_API void* PDStdNewSecurityData(PDDoc* doc, LumObj encrypt);
VELX_API void PDStdGetDocKey(PDDoc* doc, void** key, int32_t* length);

extern const PDCryptHandler standardSecurityHandler;
