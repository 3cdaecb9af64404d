// PDF values.
//
// A LumObj stands for any PDF value: a number, a name, a dictionary, a stream. It has 8 bytes,
// is passed by value, owns nothing and is never freed. Null, integers, fixed numbers, booleans
// and names that are not indirect objects lie in the LumObj itself; of everything else it holds
// a number in a table of its document.
//
//     LumObj box = LumDictGet(page, atom::MediaBox);
//     if (LumObjGetType(box) == kLumArray) width = LumFixedValue(LumArrayGet(box, 2));
//
// The value behind a LumObj is read from the file when it is first needed and may be evicted again at any
// time; callers don't notice. An object that was destroyed reads as null through every LumObj that still
// names it.
//
// Any function here that looks behind a LumObj can raise an error of reading or of
// syntax, and kErrorNotThereYet while the file is still arriving.
#pragma once

#include "objects/errors.h"
#include "platform/control/api.h"
#include "support/atom.h"
#include "support/double_matrix.h"
#include "support/types.h"

#include <string>

struct LumDoc;

enum LumType : int32_t {
    kLumNull = 0,
    kLumInteger = 1,
    kLumFixed = 2,
    kLumBoolean = 3,
    kLumName = 4,
    kLumString = 5,
    kLumDict = 6,
    kLumArray = 7,
    kLumStream = 8,
};

// LumObj has two words (support/types.h). Zero-filled memory is the null object. The words
// are laid out as follows, and only the object layer looks at them:
//   head: 0-3 type, 4 indirect, 16-31 generation; of a direct fixed number: what its word can't hold
//   word: the value of a direct scalar; otherwise 24-31 document, 23 indirect, 0-22 number
static_assert(sizeof(LumObj) == 8 && std::is_trivially_copyable_v<LumObj>);

// The head of a direct integer from 2^31 to 2^32 - 1: its word has no sign.
inline constexpr uint32_t kHeadUnsigned = kLumInteger | 0x8000;

// --- New values ------------------------------------------------------------

// Direct ones need no document.
constexpr LumObj LumDirectInteger(int32_t value) { return {kLumInteger, uint32_t(value)}; }
constexpr LumObj LumDirectFixed(Fixed value) { return {kLumFixed, uint32_t(value)}; }
VELX_API LumObj LumDirectDouble(double value); // beyond 16.16
constexpr LumObj LumDirectBoolean(bool value) { return {kLumBoolean, uint32_t(value)}; }
constexpr LumObj LumDirectName(RTAtom name) { return {kLumName, uint16_t(name)}; }

// With `indirect` set, a new object of the document with a number of its own.
VELX_API LumObj LumNewNull();
VELX_API LumObj LumNewInteger(LumDoc* doc, RTBool indirect, int32_t value);
VELX_API LumObj LumNewFixed(LumDoc* doc, RTBool indirect, Fixed value);
VELX_API LumObj LumNewBoolean(LumDoc* doc, RTBool indirect, RTBool value);
VELX_API LumObj LumNewName(LumDoc* doc, RTBool indirect, RTAtom name);

// Copies the bytes; with none given, the string is that many zero bytes. At most 65532
// bytes, otherwise it raises kErrorBadParameter.
VELX_API LumObj LumNewString(LumDoc* doc, RTBool indirect, const void* bytes, int32_t length);

// Arrays, dictionaries and streams: containers.h.

// --- What an object is -----------------------------------------------------

VELX_API LumType LumObjGetType(LumObj obj);
inline bool LumObjIs(LumObj obj, LumType type) { return LumObjGetType(obj) == type; }
inline bool LumObjIsNull(LumObj obj) { return LumObjGetType(obj) == kLumNull; }

VELX_API RTBool LumObjIsIndirect(LumObj obj);

// The object number of an indirect object; a private number for a direct string, array,
// dictionary or stream. These two raise kErrorNotForThisObject for direct scalars.
VELX_API int32_t LumObjGetID(LumObj obj);
VELX_API LumDoc* LumObjGetDoc(LumObj obj);

// --- Values ----------------------------------------------------------------
//
// These raise the type error when the object is of another type.

VELX_API int32_t LumIntegerValue(LumObj obj); // a fixed number is rounded, a larger one is INT32_MAX
// The 32 bits of an integer that stands for flags. Some programs write them without a sign.
VELX_API int32_t LumFlagsValue(LumObj obj);
VELX_API Fixed LumFixedValue(LumObj obj); // an integer is shifted, without regard to overflow
VELX_API double LumDoubleValue(LumObj obj);
VELX_API int16_t LumInt16Value(LumObj obj); // kErrorNot16Bit when it doesn't fit
VELX_API RTBool LumBooleanValue(LumObj obj);
VELX_API RTAtom LumNameValue(LumObj obj);
VELX_API const char* LumNameString(LumObj obj);

// The bytes where they lie. They can be handed to the next call into the object layer; to
// keep them longer, copy them or hold the object (LumHold, store.h).
VELX_API const uint8_t* LumStringValue(LumObj obj, int32_t* length);

std::string LumStringCopy(LumObj obj);

// Only for an indirect integer.
VELX_API void LumChangeIntegerValue(LumObj obj, int32_t value);

// A mark of four bits for the owner's use on any object that isn't a direct scalar. It
// lasts as long as the document is open and is never written to a file.
VELX_API RTBool LumObjGetClientFlag(LumObj obj);
VELX_API void LumObjSetClientFlag(LumObj obj, RTBool flag);

[[noreturn]] void LumRaiseTypeError(LumType expected);

// --- Identity --------------------------------------------------------------

// Direct scalars are equal by type and value, all others when they are the same object: two
// strings with the same bytes are not. All objects that read as null are equal.
VELX_API RTBool LumObjEqual(LumObj a, LumObj b);
VELX_API uint32_t LumObjHash(LumObj obj);

// For standard containers with LumObj keys.
struct LumObjHasher {
    size_t operator()(LumObj obj) const { return LumObjHash(obj); }
};
struct LumObjSame {
    bool operator()(LumObj a, LumObj b) const { return LumObjEqual(a, b); }
};

// For an RTDictionary with LumObj keys.
VELX_API uint16_t LumObjHashProc(const void* key, uint16_t keySize, uint16_t buckets);
VELX_API int16_t LumObjCompareProc(const void* key, const void* storedKey, uint16_t keySize);
