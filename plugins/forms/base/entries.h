// Functions that read and write entries of dictionaries and arrays. They accept entries of any type, because
// a damaged file can have the wrong ones.
#pragma once

#include "objects/entry.h"
#include "plugins/forms/base/names.h"

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace forms {

// The depth to which nested fields and values are followed. No valid tree of fields is deeper, because the
// number of parts in a full name is limited.
inline constexpr int kMaxDepth = 128;

inline bool IsDict(LumObj obj) { return LumObjIs(obj, kLumDict); }
inline bool IsArray(LumObj obj) { return LumObjIs(obj, kLumArray); }
inline bool IsStream(LumObj obj) { return LumObjIs(obj, kLumStream); }
inline bool IsString(LumObj obj) { return LumObjIs(obj, kLumString); }

// NameOf, IntegerOf and NumberOf return the value of an object if it has the right type. Integers and
// fixed-point numbers are converted to each other.
RTAtom NameOf(LumObj obj); // kNoAtom if it is not a name
int32_t IntegerOf(LumObj obj, int32_t otherwise = 0);
std::optional<Fixed> NumberOf(LumObj obj);

// Entry and Elements read a container. If `container` or `array` is of another type, the result is null or
// empty.
inline LumObj Entry(LumObj container, RTAtom key) { return LumGetEntry(container, key); }
std::vector<LumObj> Elements(LumObj array);
int32_t LengthOf(LumObj array);
inline bool Has(LumObj dict, RTAtom key) { return !LumObjIsNull(Entry(dict, key)); }
// Returns the entry `key` of `dict`, or else that of the nearest ancestor that has it.
LumObj FormsGetInherited(LumObj dict, RTAtom key);

void RemoveEntry(LumObj dict, RTAtom key); // does not change the document if there is no such entry
void PutOrRemove(LumObj dict, RTAtom key, LumObj valueOrNull);
void Append(LumObj array, LumObj value);
void RemoveElement(LumObj array, LumObj value);

// FormsDictGetSubDict and SubArray return the dictionary or array in the entry `key` of `dict`. If the entry
// is missing or has another type, they first replace it by a new, empty one.
LumObj FormsDictGetSubDict(LumObj dict, RTAtom key);
LumObj SubArray(LumObj dict, RTAtom key);

FixedRect FormsDictGetRect(LumObj dict, RTAtom key); // all zero if the entry is not a rectangle
void FormsDictPutRect(LumObj dict, RTAtom key, const FixedRect& rect);
FixedMatrix FormsDictGetMatrix(LumObj dict, RTAtom key); // the identity if the entry is no matrix
void FormsDictPutMatrix(LumObj dict, RTAtom key, const FixedMatrix& matrix);
FixedRect FormsFormBBox(LumObj form); // the bounding box of a form XObject, transformed by its matrix

Fixed Width(const FixedRect& rect); // never negative
Fixed Height(const FixedRect& rect);

// Whether two values are equal. Dictionaries and streams are equal only if they are the same object. Other
// values are compared by content.
bool FormsValuesEqual(LumObj a, LumObj b);

// The hash of an object as a key of a set or a map. All handles of one object have the same `word`.
struct HandleHash {
    size_t operator()(LumObj obj) const { return obj.word; }
};
using ObjectSet = std::unordered_set<LumObj, HandleHash, LumObjSame>;
template <class Value> using ObjectMap = std::unordered_map<LumObj, Value, HandleHash, LumObjSame>;

} // namespace forms
