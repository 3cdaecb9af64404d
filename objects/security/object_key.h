// The keys with which the objects of a document are encrypted.
// Internal to objects.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

#include <algorithm>
#include <cstring>

struct RTCipherAlg;

// An encryption key, which is overwritten in the destructor.
struct LumKey {
    uint8_t bytes[16] = {};
    int32_t length = 0; // 0 if there is no encryption

    LumKey() = default;
    LumKey(const void* key, int32_t size);
    LumKey(const LumKey&) = default;
    LumKey& operator=(const LumKey&) = default;
    ~LumKey() { explicit_bzero(bytes, sizeof bytes); }

    explicit operator bool() const { return length > 0; }
    friend bool operator==(const LumKey& a, const LumKey& b) {
        return a.length == b.length && std::equal(a.bytes, a.bytes + a.length, b.bytes);
    }
};

// Returns the key with which the strings and the stream data of an object are encrypted in `stm`, or an empty
// key if they are not encrypted. `word` identifies the object (LumObj::word), and `position` is where its
// text or data begins. Only the document's file, its temporary file and the output of a save can be
// encrypted.
LumKey LumDocGetObjKey(LumDoc* doc, uint32_t word, const RTStm* stm, int32_t position);
inline LumKey LumObjGetCryptKey(LumDoc* doc, LumObj obj, const RTStm* stm, int32_t position) {
    return LumDocGetObjKey(doc, obj.word, stm, position);
}

// Encrypts or decrypts a block of bytes. Both are the same operation, because the cipher is RC4. Raises
// kErrorCipher if the key is invalid.
void LumCryptData(const void* input, int32_t length, void* output, const void* key, int32_t keyLength);

// These functions open a stream on top of another one. The first decrypts `length` bytes, or all if this is
// negative. The second encrypts.
RTStm* LumCryptStmOpenDecrypt(RTStm* source, int32_t length, const LumKey& key);
RTStm* LumCryptStmOpenEncrypt(RTStm* destination, const LumKey& key);
