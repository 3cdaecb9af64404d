// The encryption of documents, with the RC4 cipher and 40-bit keys.
//
// Each string and stream has its own key, usually derived from the document's key and the number of the
// indirect object that contains it. Strings in the Encrypt dictionary and in the trailer are not encrypted.
// Once a security handler has passed the document's key to LumDocSetCryptData, objects are decrypted when
// they are read.
#pragma once

#include "objects/object.h"

// Sets the key of an encrypted document, at most 5 bytes. A length of 0 removes it. If `method` is 0, this
// key is used for all objects; otherwise, each object has a key derived from it. Unchanged objects in memory
// are read from the file again.
VELX_API void LumDocSetCryptData(LumDoc* doc, int32_t method, const void* key, int32_t length);

// These functions encrypt or decrypt a block of bytes. Only the first 5 bytes of the key are used. `input`
// and `output` can be the same.
VELX_API void LumEncryptData(const void* input, int32_t length, void* output, const void* key,
                             int32_t keyLength);
VELX_API void LumDecryptData(const void* input, int32_t length, void* output, const void* key,
                             int32_t keyLength);
