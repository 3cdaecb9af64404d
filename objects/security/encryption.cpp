/*
 * Wraps the RC4 calls of cipher.h for blocks and streams, and decides which key applies to an
 * object in a given stream. LumDocSetCryptData stores the document's key and, the first time,
 * makes a random one for the temporary file. LumDocGetObjKey later picks one of these by the
 * stream, and usually mixes in the number of the outermost object. The resulting LumKey goes to
 * LumCryptData for a block, or to one of the stream functions. An empty key means no encryption
 * and must not reach Cipher, which raises kErrorCipher for it.
 */
#include "objects/security/encryption.h"

#include "filters/codec.h"
#include "objects/security/cipher.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"
#include "support/md5.h"

#include <algorithm>
#include <random>

using namespace objects;

namespace {

// Limits the document's key and the keys passed to the public block functions. Derived keys and
// the temporary file's key can be longer, up to the 16 bytes of LumKey.
constexpr int32_t kMostKeyBytes = 5;

void Check(int32_t code) {
    if (code) Raise(kErrorCipher);
}

class Cipher {
public:
    // Each step runs only if the ones before it returned 0, so `code` keeps the first failure. The
    // key object is destroyed on either path, since the algorithm works without it once it is
    // initialized.
    Cipher(const void* key, int32_t length) {
        RTCipherItem item = {static_cast<const uint8_t*>(key), uint32_t(length)};
        RTCipherKey* keyObject = nullptr;
        int32_t code = RTCipherKeyCreate(&keyObject);
        if (!code) code = RTCipherKeySetInfo(keyObject, RTCipherKeyInfoItem, &item);
        if (!code) code = RTCipherAlgCreate(&algorithm_);
        if (!code) code = RTCipherAlgSetInfo(algorithm_, RTCipherAlgInfoRC4, nullptr);
        if (!code) code = RTCipherEncryptInit(algorithm_, keyObject, kRTCipherChooser);
        RTCipherKeyDestroy(&keyObject);
        // The destructor doesn't run when a constructor raises an error, so the algorithm must be
        // released here, before Check.
        if (code) RTCipherAlgDestroy(&algorithm_);
        Check(code);
    }
    ~Cipher() {
        RTCipherEncryptFinal(algorithm_);
        RTCipherAlgDestroy(&algorithm_);
    }
    Cipher(const Cipher&) = delete;
    Cipher& operator=(const Cipher&) = delete;

    // The key stream continues from one call to the next, so data cut into pieces gives the same
    // result as in one call, if the pieces come in order. RC4 keeps the length, so `length` is
    // also the room in `output`.
    void Run(const void* input, int32_t length, void* output) {
        uint32_t done;
        Check(RTCipherEncryptUpdate(algorithm_, static_cast<uint8_t*>(output), &done, uint32_t(length),
                                    static_cast<const uint8_t*>(input), uint32_t(length)));
    }

private:
    RTCipherAlg* algorithm_ = nullptr;
};

// --- Streams ---------------------------------------------------------------

struct Decipherer : filters::Decoder {
    Cipher cipher;
    int32_t left; // the number of bytes left, negative for no limit
    uint8_t buffer[4096];

    Decipherer(const LumKey& key, int32_t length) : cipher(key.bytes, key.length), left(length) {}

    std::span<uint8_t> Decode() override {
        // With nothing left, the source isn't asked for more, so bytes after the encrypted data
        // stay unread. For a `length` of 5000 and a source that has enough ready, the calls return
        // 4096 bytes, then 904, then none.
        int32_t count = left ? std::min(RTStmAvailable(below), int32_t(sizeof buffer)) : 0;
        if (left > 0) count = std::min(count, left);
        if (count == 0) {
            EndOfInput();
            return {};
        }
        cipher.Run(below->current, count, buffer);
        below->current += count;
        below->count -= count;
        // A negative `left` must stay as it is, because reaching 0 would end the stream.
        if (left > 0) left -= count;
        return {buffer, size_t(count)};
    }
};

struct Encipherer : filters::Encoder {
    Cipher cipher;
    uint8_t buffer[4096];

    explicit Encipherer(const LumKey& key) : cipher(key.bytes, key.length) {}

    int32_t Encode(uint8_t* data, int32_t size) override {
        // Encrypts in place, so the plain bytes in `data` are gone afterwards.
        cipher.Run(data, size, data);
        Write(data, size);
        return 0;
    }
    void Finish(uint8_t* data, int32_t size) override { Encode(data, size); }
};

// --- Keys ------------------------------------------------------------------

// Derives the key of an object from `base`, the key of its document or temporary file. `number` and
// `generation` are those of the object itself. For a direct object, they are those of the indirect object
// that contains it. In the temporary file, there may be no such object. Then both are 0.
LumKey DeriveKey(const LumKey& base, uint32_t number, uint32_t generation) {
    // Low bytes come first, and higher ones are dropped: number 0x1234 gives 34 12 00.
    const uint8_t object[5] = {uint8_t(number), uint8_t(number >> 8), uint8_t(number >> 16),
                               uint8_t(generation), uint8_t(generation >> 8)};
    MD5Context context;
    MD5Init(&context);
    MD5Update(&context, base.bytes, uint32_t(base.length));
    MD5Update(&context, object, sizeof object);
    LumKey key;
    MD5Final(key.bytes, &context);
    // A document key of 5 bytes gives 5 + 5 = 10 bytes of the digest. The temporary file's key of
    // 16 bytes would give 21, which is cut to 16.
    key.length = std::min<int32_t>(base.length + int32_t(sizeof object), sizeof key.bytes);
    return key;
}

} // namespace

LumKey::LumKey(const void* key, int32_t size) : length(std::clamp<int32_t>(size, 0, sizeof bytes)) {
    std::copy_n(static_cast<const uint8_t*>(key), length, bytes);
}

LumKey LumDocGetObjKey(LumDoc* doc, uint32_t word, const RTStm* stm, int32_t position) {
    const LumEncryption& encryption = doc->encryption;
    bool isTemp = stm == doc->temp.Reader() || stm == doc->temp.Writer();
    if (isTemp && position < encryption.tempStart) return {};
    bool isFile = stm == doc->stm, isSave = stm == doc->saving.stm;
    if (!isTemp && !isFile && !isSave) return {};
    const LumKey& base = isTemp ? encryption.tempKey : isFile ? encryption.key : doc->saving.key;
    if (!base) return {};

    uint32_t root = LumRootOf(doc, word);
    bool isIndirect = IsIndirectWord(root);
    if (isTemp && !isIndirect) return DeriveKey(base, 0, 0);
    bool isEncryptDict = HasEntry(doc->encrypt) && LumRootOf(doc, doc->encrypt.word) == root;
    // These exceptions hold for the file and for a save only. In the temporary file, even the
    // Encrypt dictionary gets a key.
    if (!isTemp && (!isIndirect || isEncryptDict)) return {};
    if (!isTemp && (isFile ? encryption.method : doc->saving.method) == 0) return base;
    return DeriveKey(base, NumberOf(root), LumDocGetEntry(doc, root)->generation);
}

// The temporary file gets its own random key when the document gets its first key. Objects that are already
// in the temporary file stay unencrypted, and `tempStart` marks their end.
void LumDocSetCryptData(LumDoc* doc, int32_t method, const void* key, int32_t length) {
    // Must come before the keys change and before `tempStart` is read, because whatever this adds
    // to the temporary file is still unencrypted.
    LumDocFreeAllBodies(doc);
    LumEncryption& encryption = doc->encryption;
    encryption.method = method;
    encryption.key = LumKey(key, std::min(length, kMostKeyBytes));
    // The temporary key is never replaced, not even when the document's key changes or is removed,
    // because objects already written with it must stay readable.
    if (encryption.key && !encryption.tempKey) {
        std::random_device random;
        uint32_t bits[4];
        for (uint32_t& word : bits) word = random();
        encryption.tempKey = LumKey(bits, sizeof bits);
        encryption.tempStart = doc->temp.End();
    }
}

// --- Data ------------------------------------------------------------------

void LumCryptData(const void* input, int32_t length, void* output, const void* key, int32_t keyLength) {
    // The cipher lives for one call, so each call starts the key stream anew. That is why a second
    // call with the same key restores the data.
    Cipher(key, keyLength).Run(input, length, output);
}

void LumEncryptData(const void* input, int32_t length, void* output, const void* key, int32_t keyLength) {
    if (length < 0) Raise(kErrorBadParameter);
    LumCryptData(input, length, output, key, std::min(keyLength, kMostKeyBytes));
}

void LumDecryptData(const void* input, int32_t length, void* output, const void* key, int32_t keyLength) {
    LumEncryptData(input, length, output, key, keyLength);
}

RTStm* LumCryptStmOpenDecrypt(RTStm* source, int32_t length, const LumKey& key) {
    return filters::OpenDecoder(new Decipherer(key, length), source);
}

RTStm* LumCryptStmOpenEncrypt(RTStm* destination, const LumKey& key) {
    auto* encipherer = new Encipherer(key);
    return filters::OpenEncoder(encipherer, destination, encipherer->buffer);
}
