// The encryption of documents, with the RC4 cipher and 40-bit keys.
//
// Every string and every stream is encrypted separately. Its key is usually derived from the document's key
// and the number of the indirect object that contains it. Only the strings in the Encrypt dictionary and in
// the trailer are not encrypted. A security handler determines the document's key and passes it to
// LumDocSetCryptData. From then on, objects are decrypted when they are read.
#pragma once

#include "objects/object.h"

// Sets the key of an encrypted document, at most 5 bytes. With a length of 0, the document has no key. If
// `method` is 0, this key is used for all objects; otherwise, each object has a key derived from it.
// Unchanged objects in memory are read from the file again.
VELX_API void LumDocSetCryptData(LumDoc* doc, int32_t method, const void* key, int32_t length);

// These functions encrypt or decrypt a block of bytes. Only the first 5 bytes of the key are used. `input`
// and `output` can be the same.
VELX_API void LumEncryptData(const void* input, int32_t length, void* output, const void* key,
                             int32_t keyLength);
VELX_API void LumDecryptData(const void* input, int32_t length, void* output, const void* key,
                             int32_t keyLength);
