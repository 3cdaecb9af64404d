#include "objects/object.h"

#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"
#include "objects/syntax/real_digits.h"

#include <algorithm>
#include <cmath>
#include <cstring>

using namespace objects;

namespace {

int32_t ScalarValue(LumObj obj) {
    if (HasEntry(obj)) return LumObjLoad(DocOfWord(obj.word), obj.word)->value;
    return obj.head == kHeadUnsigned ? INT32_MAX : int32_t(obj.word);
}

LumObj NewScalar(LumDoc* doc, bool indirect, LumObj value) {
    if (!indirect) return value;
    uint32_t word = LumDocNewEntry(doc, true);
    LumObjEntry* entry = LumDocGetEntry(doc, word);
    entry->type = uint8_t(value.head);
    entry->flags = kTypeKnown | kLoaded | kUnsaved | kDirty;
    entry->position = kPositionNone;
    entry->value = int32_t(value.word);
    doc->dirty = true;
    return MakeHandle(value.head, entry->generation, word);
}

LumObjEntry* NeedEntry(LumObj obj) {
    LumObjEntry* entry = HasEntry(obj) ? LiveEntry(obj) : nullptr;
    if (!entry) Raise(kErrorNotForThisObject);
    return entry;
}

} // namespace

// --- New values ------------------------------------------------------------

LumObj LumNewNull() { return {}; }

// A direct real number that is too large for a Fixed is stored in the two fields of its LumObj, in units of
// 1/65536. `word` has the lower 32 bits, and the upper half of `head` has the rest, in units of kBeyondWord.
// Both parts are signed numbers.
static constexpr int64_t kBeyondWord = int64_t(1) << 32;

LumObj LumDirectDouble(double value) {
    constexpr double kLargest = INT16_MAX * double(kBeyondWord);
    const auto number = int64_t(std::clamp(std::round(value * kFixedOne), -kLargest, kLargest));
    const int64_t more = (number - Fixed(number)) / kBeyondWord;
    return {kLumFixed | uint32_t(uint16_t(more)) << 16, uint32_t(number)};
}

LumObj LumNewInteger(LumDoc* doc, RTBool indirect, int32_t value) {
    return NewScalar(doc, indirect, LumDirectInteger(value));
}
LumObj LumNewFixed(LumDoc* doc, RTBool indirect, Fixed value) {
    return NewScalar(doc, indirect, LumDirectFixed(value));
}
LumObj LumNewBoolean(LumDoc* doc, RTBool indirect, RTBool value) {
    return NewScalar(doc, indirect, {kLumBoolean, uint16_t(value)});
}
LumObj LumNewName(LumDoc* doc, RTBool indirect, RTAtom name) {
    if (indirect) LumRetainName(doc, name);
    return NewScalar(doc, indirect, LumDirectName(name));
}

LumObj LumNewString(LumDoc* doc, RTBool indirect, const void* bytes, int32_t length) {
    if (length < 0 || length > kMaxStringLength) Raise(kErrorBadParameter);
    return LumNewComposite(doc, indirect, kLumString, LumNewStringBody(doc, bytes, length));
}

// --- What an object is -----------------------------------------------------

LumType LumObjGetType(LumObj obj) {
    if (!HasEntry(obj)) return LumType(TypeField(obj));
    LumObjEntry* entry = LiveEntry(obj);
    if (!entry) return kLumNull;
    if (TypeField(obj) != kLumUnknown) return LumType(TypeField(obj));
    if (!entry->Has(kTypeKnown)) entry = LumObjLoad(DocOfWord(obj.word), obj.word);
    return LumType(entry->type);
}

bool LumObjIsDamaged(LumObj obj) {
    if (!HasEntry(obj) || !LiveEntry(obj)) return false;
    LumDoc* doc = DocOfWord(obj.word);
    return LumDocGetEntry(doc, LumRootOf(doc, obj.word))->Has(kIncomplete);
}

bool LumObjIsLost(LumObj obj) {
    if (!HasEntry(obj) || !LumObjIsNull(obj)) return false;
    const LumObjEntry* entry = LiveEntry(obj);
    return !entry || entry->Has(kIncomplete);
}

RTBool LumObjIsIndirect(LumObj obj) { return (obj.head & kIndirectFlag) != 0; }

int32_t LumObjGetID(LumObj obj) {
    if (!HasEntry(obj)) Raise(kErrorNotForThisObject);
    return int32_t(NumberOf(obj.word));
}

LumDoc* LumObjGetDoc(LumObj obj) {
    if (!HasEntry(obj)) Raise(kErrorNotForThisObject);
    return DocOfWord(obj.word);
}

// --- Values ----------------------------------------------------------------

double LumDoubleValue(LumObj obj) {
    if (LumObjGetType(obj) == kLumInteger) return ScalarValue(obj);
    if (LumObjGetType(obj) != kLumFixed) LumRaiseTypeError(kLumFixed);
    const bool isLarge = !HasEntry(obj) && !(obj.head & kHasMoreDigits);
    const int64_t more = isLarge ? int16_t(obj.head >> 16) * kBeyondWord : 0;
    return double(more + ScalarValue(obj)) / kFixedOne;
}

int32_t LumIntegerValue(LumObj obj) {
    LumType type = LumObjGetType(obj);
    if (type == kLumInteger) return ScalarValue(obj);
    if (type == kLumFixed) return int32_t(std::floor(LumDoubleValue(obj) + 0.5));
    LumRaiseTypeError(kLumInteger);
}

int32_t LumFlagsValue(LumObj obj) {
    return obj.head == kHeadUnsigned ? int32_t(obj.word) : LumIntegerValue(obj);
}

Fixed LumFixedValue(LumObj obj) {
    LumType type = LumObjGetType(obj);
    if (type == kLumInteger) return IntToFixed(ScalarValue(obj));
    if (type == kLumFixed) return DoubleToFixed(LumDoubleValue(obj));
    LumRaiseTypeError(kLumFixed);
}

int16_t LumInt16Value(LumObj obj) {
    int32_t value = LumIntegerValue(obj);
    if (value != int16_t(value)) Raise(kErrorNot16Bit);
    return int16_t(value);
}

RTBool LumBooleanValue(LumObj obj) {
    if (LumObjGetType(obj) != kLumBoolean) LumRaiseTypeError(kLumBoolean);
    return RTBool(ScalarValue(obj));
}

RTAtom LumNameValue(LumObj obj) {
    if (LumObjGetType(obj) != kLumName) LumRaiseTypeError(kLumName);
    return RTAtom(ScalarValue(obj));
}

const char* LumNameString(LumObj obj) { return RTAtomGetString(LumNameValue(obj)); }

const uint8_t* LumStringValue(LumObj obj, int32_t* length) {
    auto* body = static_cast<LumStringBody*>(LumObjGetBody(obj, kLumString));
    *length = body->length;
    return body->Bytes();
}

std::string LumStringCopy(LumObj obj) {
    int32_t length;
    const uint8_t* bytes = LumStringValue(obj, &length);
    return {reinterpret_cast<const char*>(bytes), size_t(length)};
}

void LumChangeIntegerValue(LumObj obj, int32_t value) {
    if (LumObjGetType(obj) != kLumInteger) LumRaiseTypeError(kLumInteger);
    if (!LumObjIsIndirect(obj)) Raise(kErrorNotForThisObject);
    LumObjMarkChanged(obj);
    LumDocGetEntry(DocOfWord(obj.word), obj.word)->value = value;
}

RTBool LumObjGetClientFlag(LumObj obj) { return NeedEntry(obj)->clientFlag != 0; }

void LumObjSetClientFlag(LumObj obj, RTBool flag) {
    NeedEntry(obj)->clientFlag = uint8_t(flag & 0xF);
    LumDocMarkPageModified(DocOfWord(obj.word), obj.word);
}

void LumRaiseTypeError(LumType expected) {
    static constexpr RTErrorCode codes[] = {
        kErrorNotNull,   kErrorNotNumber, kErrorNotNumber, kErrorNotBoolean, kErrorNotName,
        kErrorNotString, kErrorNotDict,   kErrorNotArray,  kErrorNotStream,
    };
    Raise(codes[expected]);
}

// --- Identity --------------------------------------------------------------

// Returns the `head` of an object, without the digits that a real number has beyond those of a Fixed.
static uint32_t HeadWithoutDigits(LumObj obj) {
    const bool hasMore = TypeField(obj) == kLumFixed && obj.head & kHasMoreDigits;
    return hasMore ? uint32_t(kLumFixed) : obj.head;
}

RTBool LumObjEqual(LumObj a, LumObj b) {
    LumType type = LumObjGetType(a);
    if (type == kLumNull) return LumObjIsNull(b);
    // The type fields of `head` are not compared, because some references do not say which type their object
    // has. LumObjGetType always returns the real type.
    return a.word == b.word && (HeadWithoutDigits(a) ^ HeadWithoutDigits(b)) < 0x10 &&
           LumObjGetType(b) == type;
}

uint32_t LumObjHash(LumObj obj) { return obj.word ^ (obj.head & kIndirectFlag) << 16; }

uint16_t LumObjHashProc(const void* key, uint16_t, uint16_t buckets) {
    LumObj obj;
    std::memcpy(&obj, key, sizeof obj);
    return uint16_t(LumObjHash(obj) % buckets);
}

int16_t LumObjCompareProc(const void* key, const void* storedKey, uint16_t) {
    LumObj a, b;
    std::memcpy(&a, key, sizeof a);
    std::memcpy(&b, storedKey, sizeof b);
    return LumObjHash(a) == LumObjHash(b) && LumObjEqual(a, b);
}
