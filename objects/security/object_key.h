// The keys that objects are encrypted with.
// Internal to objects.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

#include <algorithm>
#include <cstring>

struct RTCipherAlg;

// A key, overwritten when it goes out of use.
struct LumKey {
    uint8_t bytes[16] = {};
    int32_t length = 0; // 0: what it is for is not encrypted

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

// The key for the strings and the data of an object, given by the word of its entry, in a text at a
// position of a stream. The document's file, its temporary file and the output of a save have
// keys; everything else is written in the clear.
LumKey LumDocGetObjKey(LumDoc* doc, uint32_t word, const RTStm* stm, int32_t position);
inline LumKey LumObjGetCryptKey(LumDoc* doc, LumObj obj, const RTStm* stm, int32_t position) {
    return LumDocGetObjKey(doc, obj.word, stm, position);
}

// Encrypts or decrypts: it is the same. Raises kErrorCipher.
void LumCryptData(const void* input, int32_t length, void* output, const void* key, int32_t keyLength);

// Streams on top of others that decrypt what is read and encrypt what is written. Below 0
// the length is not limited.
RTStm* LumCryptStmOpenDecrypt(RTStm* source, int32_t length, const LumKey& key);
RTStm* LumCryptStmOpenEncrypt(RTStm* destination, const LumKey& key);
