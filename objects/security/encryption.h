// The encryption of documents: the RC4 cipher with 40-bit keys.
//
// Every string and every stream is encrypted separately, with a key derived from the document's
// key and the number of the enclosing indirect object. Only the Encrypt dictionary and the
// trailer stay in the clear. A security handler finds out the document's key; from then on
// objects are decrypted as they are read.
#pragma once

#include "objects/object.h"

// Installs the key of an encrypted document, at most 5 bytes; none when the length is 0.
// Method 0 uses it as it is for all objects, others derive a key for each. Objects in memory
// that came from the file are read again.
VELX_API void LumDocSetCryptData(LumDoc* doc, int32_t method, const void* key, int32_t length);

// Encrypts or decrypts a block with at most the first 5 bytes of a key. Input and output can
// be the same.
VELX_API void LumEncryptData(const void* input, int32_t length, void* output, const void* key,
                             int32_t keyLength);
VELX_API void LumDecryptData(const void* input, int32_t length, void* output, const void* key,
                             int32_t keyLength);
