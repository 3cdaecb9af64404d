#include "objects/security/cipher.h"

#include "support/memory.h"

#include <cstring>
#include <numeric>
#include <utility>

struct RTCipherInfoType {};

// The implementation of an algorithm for one kind of key. `context` is its state, a block of `contextSize`
// bytes.
struct RTCipherMethod {
    const RTCipherInfoType *algorithm, *key;
    int32_t contextSize;
    int32_t (*init)(void* context, const RTCipherItem& key);
    int32_t (*update)(void* context, uint8_t* output, uint32_t room, const uint8_t* input, uint32_t length);
    int32_t (*final)(void* context);
};

namespace {

const RTCipherInfoType kRC4, kItem;

// Overwrites a block of memory before freeing it, because it contained a key.
struct EraseBlock {
    int32_t size = 0;
    void operator()(uint8_t* block) const {
        explicit_bzero(block, size_t(size));
        RTfree(block);
    }
};
using SecretBlock = std::unique_ptr<uint8_t[], EraseBlock>;

SecretBlock NewSecretBlock(int32_t size) {
    return {static_cast<uint8_t*>(RTcalloc(1, size)), EraseBlock{size}};
}

template <class Object> int32_t Create(Object** place) {
    *place = nullptr;
    void* memory = RTmalloc(sizeof(Object));
    if (!memory) return kCipherNoMemory;
    *place = new (memory) Object;
    return 0;
}

template <class Object> void Destroy(Object** place) {
    if (*place) std::destroy_at(*place);
    RTfree(*place);
    *place = nullptr;
}

} // namespace

struct RTCipherAlg {
    const RTCipherInfoType* type = nullptr;
    const RTCipherMethod* method = nullptr; // null until the object is initialized
    bool decrypts = false;
    SecretBlock context;
};

struct RTCipherKey {
    const RTCipherInfoType* type = nullptr;
    SecretBlock bytes;
    RTCipherItem item = {};
};

int32_t RTCipherAlgInfoRC4(const RTCipherInfoType** type) {
    *type = &kRC4;
    return 0;
}

int32_t RTCipherKeyInfoItem(const RTCipherInfoType** type) {
    *type = &kItem;
    return 1;
}

// --- The RC4 stream cipher -------------------------------------------------

namespace {

struct RC4 {
    uint32_t isKeyed;
    uint32_t i, j;
    uint8_t s[256];
};

int32_t RC4Init(void* context, const RTCipherItem& key) {
    if (key.length < 1 || key.length > 256) return kCipherKeyLength;
    RC4& self = *static_cast<RC4*>(context);
    std::iota(std::begin(self.s), std::end(self.s), uint8_t(0));
    for (uint32_t i = 0, j = 0; i < 256; i++) {
        j = (j + self.s[i] + key.bytes[i % key.length]) & 255;
        std::swap(self.s[i], self.s[j]);
    }
    self.i = self.j = 0;
    self.isKeyed = 1;
    return 0;
}

int32_t RC4Update(void* context, uint8_t* output, uint32_t room, const uint8_t* input, uint32_t length) {
    RC4& self = *static_cast<RC4*>(context);
    if (!self.isKeyed) return kCipherNotKeyed;
    if (room < length) return kCipherNoRoom;
    uint32_t i = self.i, j = self.j;
    for (const uint8_t* end = input + length; input < end; input++, output++) {
        i = (i + 1) & 255;
        uint8_t a = self.s[i];
        j = (j + a) & 255;
        uint8_t b = self.s[j];
        self.s[i] = b;
        self.s[j] = a;
        *output = *input ^ self.s[uint8_t(a + b)];
    }
    self.i = i;
    self.j = j;
    return 0;
}

int32_t RC4Final(void* context) {
    RC4& self = *static_cast<RC4*>(context);
    return std::exchange(self.isKeyed, 0u) ? 0 : kCipherNotKeyed;
}

const RTCipherMethod kRC4Method = {&kRC4, &kItem, sizeof(RC4), RC4Init, RC4Update, RC4Final};

} // namespace

const RTCipherMethod* const kRTCipherChooser[] = {&kRC4Method, nullptr};

// --- Algorithm objects -----------------------------------------------------

int32_t RTCipherAlgCreate(RTCipherAlg** algorithm) { return Create(algorithm); }
void RTCipherAlgDestroy(RTCipherAlg** algorithm) { Destroy(algorithm); }

int32_t RTCipherAlgSetInfo(RTCipherAlg* algorithm, RTCipherInfoProc type, const void*) {
    if (!algorithm) return kCipherBadAlg;
    const RTCipherInfoType* wanted;
    if (type(&wanted) != 0) return kCipherBadAlgInfo;
    if (algorithm->type) return kCipherAlgInfoSet;
    algorithm->type = wanted;
    return 0;
}

int32_t RTCipherAlgGetInfo(const void** information, const RTCipherAlg* algorithm, RTCipherInfoProc type) {
    if (!algorithm) return kCipherBadAlg;
    const RTCipherInfoType* wanted;
    if (type(&wanted) != 0) return kCipherBadAlgInfo;
    if (!algorithm->type) return kCipherNoAlgInfo;
    *information = nullptr;
    return algorithm->type == wanted ? 0 : kCipherNoAlgData;
}

static int32_t Init(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser,
                    bool decrypts) {
    if (!algorithm) return kCipherBadAlg;
    if (!key) return kCipherBadKey;
    if (!algorithm->type) return kCipherNoAlgInfo;
    int32_t result = kCipherNoMethod;
    for (; *chooser; chooser++) {
        const RTCipherMethod& method = **chooser;
        if (method.algorithm != algorithm->type) continue;
        result = !key->type ? kCipherNoKeyInfo : key->type == method.key ? 0 : kCipherBadKeyInfo;
        if (result) continue;
        algorithm->context = NewSecretBlock(method.contextSize);
        if (!algorithm->context) return kCipherNoMemory;
        result = method.init(algorithm->context.get(), key->item);
        algorithm->method = result ? nullptr : &method;
        algorithm->decrypts = decrypts;
        if (!result) break;
    }
    return result;
}

static int32_t Check(const RTCipherAlg* algorithm, bool decrypts) {
    if (!algorithm) return kCipherBadAlg;
    if (!algorithm->type) return kCipherNoAlgInfo;
    return algorithm->method && algorithm->decrypts == decrypts ? 0 : kCipherNotInitialized;
}

static int32_t Update(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                      const uint8_t* input, uint32_t inputLength) {
    const int32_t result =
        algorithm->method->update(algorithm->context.get(), output, room, input, inputLength);
    *outputLength = result ? 0 : inputLength;
    return result;
}

int32_t RTCipherEncryptInit(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser) {
    return Init(algorithm, key, chooser, false);
}
int32_t RTCipherEncryptUpdate(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                              const uint8_t* input, uint32_t inputLength) {
    const int32_t error = Check(algorithm, false);
    return error ? error : Update(algorithm, output, outputLength, room, input, inputLength);
}
int32_t RTCipherEncryptFinal(RTCipherAlg* algorithm) {
    const int32_t error = Check(algorithm, false);
    return error ? error : algorithm->method->final(algorithm->context.get());
}

int32_t RTCipherDecryptInit(RTCipherAlg* algorithm, RTCipherKey* key, const RTCipherMethod* const* chooser) {
    return Init(algorithm, key, chooser, true);
}
int32_t RTCipherDecryptUpdate(RTCipherAlg* algorithm, uint8_t* output, uint32_t* outputLength, uint32_t room,
                              const uint8_t* input, uint32_t inputLength) {
    const int32_t error = Check(algorithm, true);
    return error ? error : Update(algorithm, output, outputLength, room, input, inputLength);
}
int32_t RTCipherDecryptFinal(RTCipherAlg* algorithm) {
    const int32_t error = Check(algorithm, true);
    return error ? error : algorithm->method->final(algorithm->context.get());
}

// --- Key objects -----------------------------------------------------------

int32_t RTCipherKeyCreate(RTCipherKey** key) { return Create(key); }
void RTCipherKeyDestroy(RTCipherKey** key) { Destroy(key); }

int32_t RTCipherKeySetInfo(RTCipherKey* key, RTCipherInfoProc type, const void* information) {
    if (!key) return kCipherBadKey;
    const RTCipherInfoType* wanted;
    if (type(&wanted) == 0 || wanted != &kItem) return kCipherBadKeyInfo;
    if (key->type) return kCipherKeyInfoSet;
    const auto& item = *static_cast<const RTCipherItem*>(information);
    key->bytes = NewSecretBlock(int32_t(item.length));
    if (!key->bytes) return kCipherNoMemory;
    if (item.length) std::memcpy(key->bytes.get(), item.bytes, item.length);
    key->item = {key->bytes.get(), item.length};
    key->type = wanted;
    return 0;
}

int32_t RTCipherKeyGetInfo(const void** information, const RTCipherKey* key, RTCipherInfoProc type) {
    if (!key) return kCipherBadKey;
    const RTCipherInfoType* wanted;
    if (type(&wanted) == 0) return kCipherBadKeyInfo;
    if (!key->type) return kCipherNoKeyInfo;
    *information = &key->item;
    return key->type == wanted ? 0 : kCipherNoKeyData;
}
