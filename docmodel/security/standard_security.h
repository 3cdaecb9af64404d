// The security handler "Standard": a password for the user, who may do what the document
// permits, and one for the owner, who may do everything. Keys have 40 bits.
//
// It reads revision 2 of the handler, and an earlier form that is recognized by the revisions 1 and -4.
#pragma once

#include "docmodel/security/security.h"

// What the handler keeps about a document. Its authorization data is the password, a text.
struct PDStdSecurityData {
    int32_t size = sizeof(PDStdSecurityData);
    RTBool newUserPassword = 0, newOwnerPassword = 0; // set by the dialog that changes them
    RTBool hasUserPassword = 0;                       // the empty one does not open the document
    char userPassword[256] = {};
    RTBool hasOwnerPassword = 0;
    char ownerPassword[256] = {};
    int32_t permissions = 0; // granted by the last right password

    enum Form : int32_t { kEarlyNumber, kEarlyBlock, kRevision2 } form = kRevision2;
    uint8_t documentKey[5] = {};
    uint8_t ownerKey[5] = {};
    uint8_t userValue[32] = {};       // the padding, encrypted with the document key
    uint8_t ownerValue[32] = {};      // from which the owner password gives the document key
    uint8_t permissionsBlock[8] = {}; // of the earlier form; with a number only the last 4 bytes
    int32_t p = 0;                    // the permissions as the document states them
};

// Its procedures, for other handlers that are built on them. Passwords are checked on a copy of the
// data: a wrong one changes nothing.
VELX_API int32_t PDStdAuthorize(PDDoc* doc, void* password, int32_t wanted);
VELX_API void* PDStdNewSecurityData(PDDoc* doc, LumObj encrypt);
VELX_API void PDStdGetDocKey(PDDoc* doc, void** key, int32_t* length);

extern const PDCryptHandler standardSecurityHandler;
