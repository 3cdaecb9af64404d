#include "docmodel/security/standard_security.h"

#include "docmodel/errors.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/security/encryption.h"
#include "platform/control/bytes.h"
#include "support/md5.h"

#include <algorithm>
#include <cstring>
#include <string_view>

const PDCryptHandler standardSecurityHandler = {
    .authorize = PDStdAuthorize, .newSecurityData = PDStdNewSecurityData, .getDocKey = PDStdGetDocKey};

namespace {

constexpr int kKeySize = 5;
constexpr size_t kPadded = 32; // the number of bytes of a password that are used

constexpr uint8_t kPadding[kPadded] = {0x28, 0xBF, 0x4E, 0x5E, 0x4E, 0x75, 0x8A, 0x41, 0x64, 0x00, 0x4E,
                                       0x56, 0xFF, 0xFA, 0x01, 0x08, 0x2E, 0x2E, 0x00, 0xB6, 0xD0, 0x68,
                                       0x3E, 0x80, 0x2F, 0x0C, 0xA9, 0xFE, 0x64, 0x53, 0x69, 0x7A};

// In old files (revision 1 or -4 of the security handler), the permissions can be an encrypted block: a
// checksum, this marker, and the permissions.
constexpr uint8_t kMarker[2] = {'P', 'D'};

// kOwner has all permissions. kNotStated has those that only a password can give. A document's Encrypt
// dictionary cannot state them, so their bits in it are ignored.
constexpr int32_t kOwner = 0xFFFF, kNotStated = 0x8000 | kMayOpen | kMaySecure;

void Pad(std::string_view password, char* field) {
    const size_t length = std::min(password.size(), kPadded);
    memcpy(field, password.data(), length);
    memcpy(field + length, kPadding, kPadded - length);
}

// Makes a key from the first bytes of an MD5 digest.
class KeyMaker {
public:
    KeyMaker() { MD5Init(&context_); }
    KeyMaker& Add(const void* bytes, size_t length) {
        MD5Update(&context_, bytes, uint32_t(length));
        return *this;
    }
    void Finish(uint8_t* key) {
        uint8_t digest[16];
        MD5Final(digest, &context_);
        memcpy(key, digest, kKeySize);
        explicit_bzero(digest, sizeof digest);
    }

private:
    MD5Context context_;
};

// --- Revision 2 --------------------------------------------------------------------------

void MakeDocumentKey(PDDoc* doc, PDStdSecurityData* data) {
    const std::string p = platform::Bytes(uint32_t(data->p), 4);
    KeyMaker key;
    key.Add(data->userPassword, kPadded).Add(data->ownerValue, kPadded).Add(p.data(), p.size());
    const uint8_t* id;
    int32_t length;
    if (LumDocGetID(PDDocGetLumDoc(doc), nullptr, &id, nullptr, &length)) key.Add(id, size_t(length));
    key.Finish(data->documentKey);
}

// Returns whether `key` opens the document. Only the right key decrypts `data.userValue` to kPadding.
bool Opens(const PDStdSecurityData& data, const uint8_t* key) {
    uint8_t text[kPadded];
    LumDecryptData(data.userValue, kPadded, text, key, kKeySize);
    return memcmp(text, kPadding, kPadded) == 0;
}

int32_t CheckRevision2(PDDoc* doc, PDStdSecurityData* data, std::string_view password, bool asOwner) {
    int32_t result = 0;
    if (!asOwner) {
        Pad(password, data->userPassword);
        MakeDocumentKey(doc, data);
        if (Opens(*data, data->documentKey)) result = kMayOpen;
    }
    if (!result && (asOwner || !password.empty())) {
        Pad(password, data->ownerPassword);
        KeyMaker().Add(data->ownerPassword, kPadded).Finish(data->ownerKey);
        LumDecryptData(data->ownerValue, kPadded, data->userPassword, data->ownerKey, kKeySize);
        MakeDocumentKey(doc, data);
        if (Opens(*data, data->documentKey)) result = asOwner ? kMaySecure : kOwner;
    }
    return result;
}

// --- The earlier form ----------------------------------------------------------------------

int32_t CheckEarly(PDStdSecurityData* data, std::string_view password, bool asOwner) {
    uint8_t key[kKeySize], documentKey[kPadded];
    KeyMaker().Add(password.data(), password.size()).Finish(key);
    const AtExit forget([&] {
        explicit_bzero(key, sizeof key);
        explicit_bzero(documentKey, sizeof documentKey);
    });
    if (asOwner || !password.empty()) {
        LumDecryptData(data->ownerValue, kPadded, documentKey, key, kKeySize);
        if (Opens(*data, documentKey)) {
            memcpy(data->ownerKey, key, kKeySize);
            memcpy(data->documentKey, documentKey, kKeySize);
            Pad(password, data->ownerPassword);
            return asOwner ? kMaySecure : kOwner;
        }
    }
    if (asOwner || !Opens(*data, key)) return 0;
    memcpy(data->documentKey, key, kKeySize);
    Pad(password, data->userPassword);
    return kMayOpen;
}

void ReadEarlyPermissions(PDStdSecurityData* data) {
    const bool isBlock = data->form == PDStdSecurityData::kEarlyBlock;
    uint8_t block[8];
    if (isBlock) {
        LumDecryptData(data->permissionsBlock, 8, block, data->documentKey, kKeySize);
        const int sum = block[4] + block[5] + block[6] + block[7];
        if (int(platform::FromBytes({block, 2})) != sum || memcmp(block + 2, kMarker, sizeof kMarker) != 0)
            Raise(kErrorBadEncryption);
    } else {
        LumDecryptData(data->permissionsBlock + 4, 4, block + 4, data->documentKey, kKeySize);
    }
    data->p = int32_t(platform::FromBytes({block + 4, 4}));
}

// --- Both forms ------------------------------------------------------------------------------

int32_t Authorize(PDDoc* doc, PDStdSecurityData* data, std::string_view password, int32_t wanted) {
    const bool asOwner = wanted == kMaySecure, isEarly = data->form != PDStdSecurityData::kRevision2;
    PDStdSecurityData tried = *data;
    const AtExit forget([&] { explicit_bzero(&tried, sizeof tried); });
    const int32_t result =
        isEarly ? CheckEarly(&tried, password, asOwner) : CheckRevision2(doc, &tried, password, asOwner);
    if (!result) return 0;
    if (isEarly) ReadEarlyPermissions(&tried);
    tried.permissions = tried.p & ~kNotStated;
    *data = tried;
    return result | tried.permissions;
}

// Reads a string of 32 bytes from an Encrypt dictionary. If the string is shorter, the rest of `value` stays
// zero.
void ReadValue(LumObj encrypt, RTAtom key, uint8_t* value) {
    const LumObj text = LumDictGetOfType(encrypt, key, kLumString);
    if (LumObjIsNull(text)) return;
    int32_t length;
    const uint8_t* bytes = LumStringValue(text, &length);
    memcpy(value, bytes, std::min<size_t>(size_t(length), kPadded));
}

void ReadDictionary(LumObj encrypt, PDStdSecurityData* data) {
    const LumObj revision = LumDictGet(encrypt, atom::R);
    if (!LumObjIs(revision, kLumInteger)) Raise(kErrorBadEncryption);
    switch (LumIntegerValue(revision)) {
    case 2:
        ReadValue(encrypt, atom::O, data->ownerValue);
        ReadValue(encrypt, atom::U, data->userValue);
        data->p = LumDictGetFlags(encrypt, atom::P);
        break;
    case 1:
    case -4: {
        ReadValue(encrypt, atom::Owner, data->ownerValue);
        ReadValue(encrypt, atom::User, data->userValue);
        Pad("", data->userPassword);
        const LumObj permissions = LumDictGet(encrypt, atom::Perms);
        data->form = PDStdSecurityData::kEarlyNumber;
        if (LumObjIs(permissions, kLumInteger)) {
            std::ranges::copy(platform::Bytes(uint32_t(LumFlagsValue(permissions)), 4),
                              data->permissionsBlock + 4);
            break;
        }
        data->form = PDStdSecurityData::kEarlyBlock;
        int32_t length = 0;
        const uint8_t* bytes =
            LumObjIs(permissions, kLumString) ? LumStringValue(permissions, &length) : nullptr;
        if (length != 8) Raise(kErrorBadEncryption);
        memcpy(data->permissionsBlock, bytes, 8);
        break;
    }
    default: Raise(kErrorBadEncryption);
    }
}

} // namespace

int32_t PDStdAuthorize(PDDoc* doc, void* password, int32_t wanted) {
    auto* data = static_cast<PDStdSecurityData*>(PDDocGetSecurityData(doc));
    return Authorize(doc, data, password ? static_cast<const char*>(password) : "", wanted);
}

void* PDStdNewSecurityData(PDDoc* doc, LumObj encrypt) {
    std::unique_ptr<void, decltype(&RTFreeSecret)> block(RTSureMalloc(sizeof(PDStdSecurityData)),
                                                         RTFreeSecret);
    auto* data = new (block.get()) PDStdSecurityData;
    if (LumObjIs(encrypt, kLumDict)) {
        ReadDictionary(encrypt, data);
        data->hasOwnerPassword = !(Authorize(doc, data, "", kMaySecure) & kMaySecure);
        data->hasUserPassword = !(Authorize(doc, data, "", kMayOpen) & kMayOpen);
    } else {
        Pad("", data->userPassword);
        Pad("", data->ownerPassword);
        KeyMaker().Add(data->ownerPassword, kPadded).Finish(data->ownerKey);
        LumEncryptData(data->userPassword, kPadded, data->ownerValue, data->ownerKey, kKeySize);
        data->p = 0xFFFC;
    }
    return block.release();
}

void PDStdGetDocKey(PDDoc* doc, void** key, int32_t* length) {
    const auto* data = static_cast<const PDStdSecurityData*>(PDDocGetNewSecurityData(doc));
    *key = RTSureMalloc(kKeySize);
    *length = kKeySize;
    memcpy(*key, data->documentKey, kKeySize);
}
