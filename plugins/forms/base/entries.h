// Reads and writes entries of dictionaries and arrays. Entries of any type are accepted, because a file can
// be damaged.
#pragma once

#include "objects/entry.h"
#include "plugins/forms/base/names.h"

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace forms {

// The depth to which nested fields and values are followed. No valid tree of fields is deeper.
inline constexpr int kMaxDepth = 128;

inline bool IsDict(LumObj obj) { return LumObjIs(obj, kLumDict); }
inline bool IsArray(LumObj obj) { return LumObjIs(obj, kLumArray); }
inline bool IsStream(LumObj obj) { return LumObjIs(obj, kLumStream); }
inline bool IsString(LumObj obj) { return LumObjIs(obj, kLumString); }

// These functions return the value of an object if it has the right type. Integers and fixed-point numbers
// are converted to each other.
RTAtom NameOf(LumObj obj); // kNoAtom if it is not a name
int32_t IntegerOf(LumObj obj, int32_t otherwise = 0);
std::optional<Fixed> NumberOf(LumObj obj);

// Entry returns null, and Elements an empty list, if the argument has the wrong type.
inline LumObj Entry(LumObj container, RTAtom key) { return LumGetEntry(container, key); }
std::vector<LumObj> Elements(LumObj array);
int32_t LengthOf(LumObj array);
inline bool Has(LumObj dict, RTAtom key) { return !LumObjIsNull(Entry(dict, key)); }
// Returns the entry `key` of `dict`. If it is missing, returns the entry of the nearest ancestor that has it.
LumObj FormsGetInherited(LumObj dict, RTAtom key);

void RemoveEntry(LumObj dict, RTAtom key); // does not change the document if there is no such entry
void PutOrRemove(LumObj dict, RTAtom key, LumObj valueOrNull);
void Append(LumObj array, LumObj value);
void RemoveElement(LumObj array, LumObj value);

// These functions return the dictionary or array in the entry `key`. If it is missing or has another type,
// they first replace it by an empty one.
LumObj FormsDictGetSubDict(LumObj dict, RTAtom key);
LumObj SubArray(LumObj dict, RTAtom key);

FixedRect FormsDictGetRect(LumObj dict, RTAtom key); // all zero if the entry is not a rectangle
void FormsDictPutRect(LumObj dict, RTAtom key, const FixedRect& rect);
FixedMatrix FormsDictGetMatrix(LumObj dict, RTAtom key); // the identity if the entry is no matrix
void FormsDictPutMatrix(LumObj dict, RTAtom key, const FixedMatrix& matrix);
FixedRect FormsFormBBox(LumObj form); // the bounding box of a form XObject, transformed by its matrix

Fixed Width(const FixedRect& rect); // never negative
Fixed Height(const FixedRect& rect);

// Whether two values are equal. Dictionaries and streams are equal only if they are the same object.
bool FormsValuesEqual(LumObj a, LumObj b);

// The hash of an object. Every LumObj that refers to the object has the same `word`.
struct HandleHash {
    size_t operator()(LumObj obj) const { return obj.word; }
};
using ObjectSet = std::unordered_set<LumObj, HandleHash, LumObjSame>;
template <class Value> using ObjectMap = std::unordered_map<LumObj, Value, HandleHash, LumObjSame>;

} // namespace forms
