// PDF values.
//
// A LumObj is a handle for any PDF value, such as a number, a name, a dictionary or a stream. It has 8 bytes,
// is passed by value, owns nothing and is never freed. The value of a direct null, integer, fixed-point
// number, boolean or name is in the LumObj itself. For any other object, the LumObj contains the number of an
// entry in a table of the document.
//
//     LumObj box = LumDictGet(page, atom::MediaBox);
//     if (LumObjGetType(box) == kLumArray) width = LumFixedValue(LumArrayGet(box, 2));
//
// An object is read from the file when it is needed, and can be evicted from memory at any time. Only an
// address inside it, such as that from LumStringValue, then becomes invalid. When an object is destroyed,
// every LumObj that refers to it reads as null.
//
// Any function that reads an object can raise an error of reading or syntax, and kErrorNotThereYet while the
// file is still arriving.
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

// The layout of a LumObj, which only the object layer uses. Its two words, `head` and `word`, are declared in
// support/types.h. If all bytes are zero, it is the null object.
//
// Direct scalars (null, numbers, booleans and names):
//   head: bits 0-3 type. In a number, bits 15-31 extend the range or the precision of `word`.
//   word: the value.
// All other objects:
//   head: bits 0-3 type, bit 4 indirect, bits 16-31 generation.
//   word: bits 0-22 number, bit 23 indirect, bits 24-31 document.
static_assert(sizeof(LumObj) == 8 && std::is_trivially_copyable_v<LumObj>);

// The value of LumObj::head for a direct integer from 2^31 to 2^32 - 1. LumObj::word then has the integer as
// an unsigned number.
inline constexpr uint32_t kHeadUnsigned = kLumInteger | 0x8000;

// --- New values ------------------------------------------------------------

// The LumDirect functions return direct values, which belong to no document.
constexpr LumObj LumDirectInteger(int32_t value) { return {kLumInteger, uint32_t(value)}; }
constexpr LumObj LumDirectFixed(Fixed value) { return {kLumFixed, uint32_t(value)}; }
VELX_API LumObj LumDirectDouble(double value); // also for numbers beyond 16.16
constexpr LumObj LumDirectBoolean(bool value) { return {kLumBoolean, uint32_t(value)}; }
constexpr LumObj LumDirectName(RTAtom name) { return {kLumName, uint16_t(name)}; }

// The LumNew functions return a new value. If `indirect` is set, it is an indirect object of `doc`.
VELX_API LumObj LumNewNull();
VELX_API LumObj LumNewInteger(LumDoc* doc, RTBool indirect, int32_t value);
VELX_API LumObj LumNewFixed(LumDoc* doc, RTBool indirect, Fixed value);
VELX_API LumObj LumNewBoolean(LumDoc* doc, RTBool indirect, RTBool value);
VELX_API LumObj LumNewName(LumDoc* doc, RTBool indirect, RTAtom name);

// Returns a new string with a copy of `length` bytes. If `bytes` is null, the string consists of zero bytes.
// Raises kErrorBadParameter if `length` is negative or greater than 65532.
VELX_API LumObj LumNewString(LumDoc* doc, RTBool indirect, const void* bytes, int32_t length);

// --- What an object is -----------------------------------------------------

VELX_API LumType LumObjGetType(LumObj obj);
inline bool LumObjIs(LumObj obj, LumType type) { return LumObjGetType(obj) == type; }
inline bool LumObjIsNull(LumObj obj) { return LumObjGetType(obj) == kLumNull; }

VELX_API RTBool LumObjIsIndirect(LumObj obj);

// Returns the object number of an indirect object, or an internal number for a direct string, array or
// dictionary. Raises kErrorNotForThisObject for a direct scalar.
VELX_API int32_t LumObjGetID(LumObj obj);
// Returns the document to which an object belongs. Raises kErrorNotForThisObject for a direct scalar.
VELX_API LumDoc* LumObjGetDoc(LumObj obj);

// --- Values ----------------------------------------------------------------
//
// These functions raise an error if the object has another type, for example kErrorNotName.

// Returns the value of an integer, or of a fixed-point number rounded to an integer. An integer above
// INT32_MAX is returned as INT32_MAX.
VELX_API int32_t LumIntegerValue(LumObj obj);
// Returns the 32 bits of an integer that contains flags. Some programs write them as an unsigned number,
// above INT32_MAX.
VELX_API int32_t LumFlagsValue(LumObj obj);
// Returns a number as 16.16. If an integer is too large for that, its upper bits are lost.
VELX_API Fixed LumFixedValue(LumObj obj);
VELX_API double LumDoubleValue(LumObj obj);
VELX_API int16_t LumInt16Value(LumObj obj); // raises kErrorNot16Bit if the value does not fit
VELX_API RTBool LumBooleanValue(LumObj obj);
VELX_API const char* LumNameString(LumObj obj);
// Returns the atom of a name. Another name can get this atom after the document is closed. To keep the atom,
// call RTAtomFromString with its text.
VELX_API RTAtom LumNameValue(LumObj obj);

// Returns the address of a string's bytes, and their number in `length`. The bytes can be an argument of the
// next call into the object layer. After that call, the address may be invalid, because the string may have
// been evicted from memory. To keep the bytes longer, copy them or create a LumHold (store.h).
VELX_API const uint8_t* LumStringValue(LumObj obj, int32_t* length);

std::string LumStringCopy(LumObj obj);

// Changes the value of an indirect integer. Raises an error for any other object.
VELX_API void LumChangeIntegerValue(LumObj obj, int32_t value);

// These functions read and set a flag that callers can use for any purpose. Direct scalars have none. The
// flag is not saved with the document.
VELX_API RTBool LumObjGetClientFlag(LumObj obj);
VELX_API void LumObjSetClientFlag(LumObj obj, RTBool flag);

[[noreturn]] void LumRaiseTypeError(LumType expected);

// --- Identity --------------------------------------------------------------

// Returns whether two objects are equal. Direct scalars are equal if they have the same type and value, where
// real numbers are compared with the precision of 16.16. All other objects are equal only to themselves, so
// two strings with the same bytes are different. All objects that read as null are equal.
VELX_API RTBool LumObjEqual(LumObj a, LumObj b);
VELX_API uint32_t LumObjHash(LumObj obj);

// LumObjHasher and LumObjSame are for standard containers with LumObj keys.
struct LumObjHasher {
    size_t operator()(LumObj obj) const { return LumObjHash(obj); }
};
struct LumObjSame {
    bool operator()(LumObj a, LumObj b) const { return LumObjEqual(a, b); }
};

// The hash and comparison procedures for an RTDictionary with LumObj keys.
VELX_API uint16_t LumObjHashProc(const void* key, uint16_t keySize, uint16_t buckets);
VELX_API int16_t LumObjCompareProc(const void* key, const void* storedKey, uint16_t keySize);
