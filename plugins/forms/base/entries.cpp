/*
 * Reads and writes typed values in dictionaries and arrays, with defaults in place of errors for
 * values of the wrong type. Rectangles and matrices share two helpers that move lists of numbers
 * to and from arrays. The functions that change a dictionary create new arrays and dictionaries as
 * direct objects of the same document. Walks along parents and comparisons of nested arrays are
 * bounded, because a document may contain cycles.
 */
#include "plugins/forms/base/entries.h"

#include "plugins/forms/base/text.h"

namespace forms {
namespace {

void PutNumbers(LumObj dict, RTAtom key, std::initializer_list<Fixed> numbers) {
    const LumObj array = LumNewArray(LumObjGetDoc(dict), false, int32_t(numbers.size()));
    for (Fixed number : numbers) Append(array, LumDirectFixed(number));
    LumDictPut(dict, key, array);
}

// Reads the first elements of `array` into `numbers`. Returns false if one of them is missing or not a
// number.
bool GetNumbers(LumObj array, std::initializer_list<Fixed*> numbers) {
    // When this fails, the places before the bad element are already overwritten. Callers must
    // therefore drop their variables and use a default.
    if (!IsArray(array)) return false;
    int32_t index = 0;
    for (Fixed* place : numbers) {
        const std::optional<Fixed> number = NumberOf(LumArrayGet(array, index++));
        if (!number) return false;
        *place = *number;
    }
    return true;
}

// The difference of two Fixed values may need more than 32 bits, so it is formed in 64 and limited
// to kFixedMax.
Fixed Distance(Fixed a, Fixed b) { return Fixed(std::min<int64_t>(std::llabs(int64_t(a) - b), kFixedMax)); }

// Whether two values are equal. Arrays may contain themselves, so the time could grow exponentially without
// the limit `steps`.
bool Equal(LumObj a, LumObj b, int depth, int& steps) {
    if (LumObjEqual(a, b)) return true;
    const LumType type = LumObjGetType(a);
    // `steps` is one budget for the whole comparison, while `depth` counts only the nesting.
    // Running out of either means unequal. An integer and a fixed number also differ, even with
    // the same value.
    if (type != LumObjGetType(b) || depth > kMaxDepth || --steps < 0) return false;
    switch (type) {
    case kLumInteger: return LumIntegerValue(a) == LumIntegerValue(b);
    case kLumFixed: return LumFixedValue(a) == LumFixedValue(b);
    // The negations make all nonzero values count as the same true.
    case kLumBoolean: return !LumBooleanValue(a) == !LumBooleanValue(b);
    case kLumName: return LumNameValue(a) == LumNameValue(b);
    case kLumString: return StringBytes(a) == StringBytes(b);
    case kLumArray:
        return std::ranges::equal(Elements(a), Elements(b),
                                  [&](LumObj x, LumObj y) { return Equal(x, y, depth + 1, steps); });
    // Dictionaries and streams are not compared by content: they are equal only if LumObjEqual
    // says so.
    default: return false;
    }
}

} // namespace

RTAtom NameOf(LumObj obj) { return LumObjIs(obj, kLumName) ? LumNameValue(obj) : kNoAtom; }

int32_t IntegerOf(LumObj obj, int32_t otherwise) {
    const LumType type = LumObjGetType(obj);
    return type == kLumInteger || type == kLumFixed ? LumIntegerValue(obj) : otherwise;
}

std::optional<Fixed> NumberOf(LumObj obj) {
    const LumType type = LumObjGetType(obj);
    // Larger integers do not fit into a Fixed, so 40000 becomes 32767.
    if (type == kLumInteger) return IntToFixed(std::clamp(LumIntegerValue(obj), -INT16_MAX, +INT16_MAX));
    if (type == kLumFixed) return LumFixedValue(obj);
    return {};
}

int32_t LengthOf(LumObj array) { return IsArray(array) ? LumArrayLength(array) : 0; }

std::vector<LumObj> Elements(LumObj array) {
    std::vector<LumObj> elements(LengthOf(array));
    for (size_t i = 0; i < elements.size(); i++) elements[i] = LumArrayGet(array, int32_t(i));
    return elements;
}

LumObj FormsGetInherited(LumObj dict, RTAtom key) {
    // The nearest value wins, beginning with `dict` itself. The limit ends the walk if the parents
    // form a cycle.
    for (int depth = 0; depth < kMaxDepth && IsDict(dict); depth++) {
        if (const LumObj value = LumDictGet(dict, key); !LumObjIsNull(value)) return value;
        dict = LumDictGet(dict, names::Parent);
    }
    return {};
}

void RemoveEntry(LumObj dict, RTAtom key) {
    if (Has(dict, key)) LumDictRemove(dict, key);
}

// A null value removes the entry, so the result of a failed copy can be passed directly.
void PutOrRemove(LumObj dict, RTAtom key, LumObj valueOrNull) {
    if (LumObjIsNull(valueOrNull)) return RemoveEntry(dict, key);
    LumDictPut(dict, key, valueOrNull);
}

void Append(LumObj array, LumObj value) { LumArrayPut(array, LumArrayLength(array), value); }

void RemoveElement(LumObj array, LumObj value) {
    if (IsArray(array)) LumArrayRemove(array, value);
}

// A value of another type is replaced by an empty dictionary. The result is the one stored in
// `dict`, so entries added to it take effect there.
LumObj FormsDictGetSubDict(LumObj dict, RTAtom key) {
    if (!IsDict(LumDictGet(dict, key))) LumDictPut(dict, key, LumNewDict(LumObjGetDoc(dict), false, 4));
    return LumDictGet(dict, key);
}

LumObj SubArray(LumObj dict, RTAtom key) {
    if (!IsArray(LumDictGet(dict, key))) LumDictPut(dict, key, LumNewArray(LumObjGetDoc(dict), false, 4));
    return LumDictGet(dict, key);
}

FixedRect FormsDictGetRect(LumObj dict, RTAtom key) {
    FixedRect r;
    // One missing or wrong number discards the whole rectangle, and the result is all zeros.
    return GetNumbers(Entry(dict, key), {&r.left, &r.bottom, &r.right, &r.top}) ? r : FixedRect{};
}

void FormsDictPutRect(LumObj dict, RTAtom key, const FixedRect& rect) {
    PutNumbers(dict, key, {rect.left, rect.bottom, rect.right, rect.top});
}

FixedMatrix FormsDictGetMatrix(LumObj dict, RTAtom key) {
    FixedMatrix m;
    // Falls back to the identity, so that a form without a usable matrix is not transformed.
    return GetNumbers(Entry(dict, key), {&m.a, &m.b, &m.c, &m.d, &m.h, &m.v}) ? m : kIdentity;
}

void FormsDictPutMatrix(LumObj dict, RTAtom key, const FixedMatrix& m) {
    PutNumbers(dict, key, {m.a, m.b, m.c, m.d, m.h, m.v});
}

// Returns the box after the form's own matrix. A BBox of 0 0 100 20 with the matrix 0 1 -1 0 20 0
// becomes 0 0 20 100, so width and height change places.
FixedRect FormsFormBBox(LumObj form) {
    FixedRect box = FormsDictGetRect(form, names::BBox);
    const FixedMatrix matrix = FormsDictGetMatrix(form, names::Matrix);
    FixedMatrixTransformRect(&box, &matrix, &box);
    return box;
}

// Not negative even if the corners of the rectangle are swapped.
Fixed Width(const FixedRect& rect) { return Distance(rect.right, rect.left); }
Fixed Height(const FixedRect& rect) { return Distance(rect.top, rect.bottom); }

bool FormsValuesEqual(LumObj a, LumObj b) {
    // Very large arrays can use up this budget and then count as different, even if they are
    // equal.
    int steps = 100'000;
    return Equal(a, b, 0, steps);
}

} // namespace forms
