// Reads and writes entries of dictionaries and arrays without relying on their types.
#pragma once

#include "objects/entry.h"
#include "plugins/forms/base/names.h"

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace forms {

// No sound tree of fields is deeper: a full name has no more parts.
inline constexpr int kMaxDepth = 128;

inline bool IsDict(LumObj obj) { return LumObjIs(obj, kLumDict); }
inline bool IsArray(LumObj obj) { return LumObjIs(obj, kLumArray); }
inline bool IsStream(LumObj obj) { return LumObjIs(obj, kLumStream); }
inline bool IsString(LumObj obj) { return LumObjIs(obj, kLumString); }

// The value if it has the type. Integers and fixed numbers stand in for each other.
RTAtom NameOf(LumObj obj); // else kNoAtom
int32_t IntegerOf(LumObj obj, int32_t otherwise = 0);
std::optional<Fixed> NumberOf(LumObj obj);

// Null, or nothing, if the container is of another type.
inline LumObj Entry(LumObj container, RTAtom key) { return LumGetEntry(container, key); }
std::vector<LumObj> Elements(LumObj array);
int32_t LengthOf(LumObj array);
inline bool Has(LumObj dict, RTAtom key) { return !LumObjIsNull(Entry(dict, key)); }
LumObj FormsGetInherited(LumObj dict, RTAtom key); // from the nearest Parent that has it

void RemoveEntry(LumObj dict, RTAtom key); // leaves the document unchanged if there is none
void PutOrRemove(LumObj dict, RTAtom key, LumObj valueOrNull);
void Append(LumObj array, LumObj value);
void RemoveElement(LumObj array, LumObj value);

// The entry; a new direct one takes its place if it is missing or of another type.
LumObj FormsDictGetSubDict(LumObj dict, RTAtom key);
LumObj SubArray(LumObj dict, RTAtom key);

FixedRect FormsDictGetRect(LumObj dict, RTAtom key); // zero if it is not a rectangle
void FormsDictPutRect(LumObj dict, RTAtom key, const FixedRect& rect);
FixedMatrix FormsDictGetMatrix(LumObj dict, RTAtom key); // the identity if it is not a matrix
void FormsDictPutMatrix(LumObj dict, RTAtom key, const FixedMatrix& matrix);
FixedRect FormsFormBBox(LumObj form); // with its matrix applied

Fixed Width(const FixedRect& rect); // never negative
Fixed Height(const FixedRect& rect);

// By content; dictionaries and streams by identity.
bool FormsValuesEqual(LumObj a, LumObj b);

// Objects as keys, by identity. The tables offer no hash, but all handles of one object have the same word.
struct HandleHash {
    size_t operator()(LumObj obj) const { return obj.word; }
};
using ObjectSet = std::unordered_set<LumObj, HandleHash, LumObjSame>;
template <class Value> using ObjectMap = std::unordered_map<LumObj, Value, HandleHash, LumObjSame>;

} // namespace forms
