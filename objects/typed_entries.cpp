// Rectangles, matrices and texts as entries of dictionaries.
#include "objects/containers.h"
#include "objects/syntax/real_digits.h"

#include <cmath>

// Converts between arrays in dictionaries and rectangles or matrices, and reads and writes texts
// as strings. Rectangles are stored as left, bottom, right, top. Their fixed-point form is
// relative to an origin, which is added on writing and subtracted on reading. The getters for
// rectangles and matrices return false if the entry is null.
void LumPutRect(LumDoc* doc, LumObj dict, RTAtom key, const FixedRect* rect, DoublePoint origin) {
    LumObj array = LumNewArray(doc, false, 4);
    const auto put = [&](int index, Fixed side, double from) {
        // The sum is made in double and clamped, because it can exceed the integer range. A side
        // of 10.25 with origin 40000 becomes 10 + 40000 = 40010.
        const double number = std::clamp<double>(FixedRound(side) + from, INT32_MIN, INT32_MAX);
        LumArrayPut(array, index, LumDirectInteger(int32_t(number)));
    };
    put(0, rect->left, origin.h), put(1, rect->bottom, origin.v);
    put(2, rect->right, origin.h), put(3, rect->top, origin.v);
    LumDictPut(dict, key, array);
}

Fixed LumCoordinateValue(LumObj number, double origin) {
    constexpr double kFarthest = INT16_MAX * double(kFixedOne); // can still be rounded to a 16-bit integer
    // Subtracting before scaling keeps far coordinates within reach: 40010.5 with origin 40000
    // gives 10.5. Fractions too fine for Fixed are rounded down, also for negative numbers.
    const double exact = std::floor((LumDoubleValue(number) - origin) * kFixedOne);
    return Fixed(std::clamp(exact, -kFarthest, kFarthest));
}

RTBool LumGetRect(LumObj dict, RTAtom key, FixedRect* rect, DoublePoint origin) {
    *rect = {};
    LumObj array = LumDictGet(dict, key);
    if (LumObjIsNull(array)) return false;
    const auto side = [&](int index, double from) {
        return LumCoordinateValue(LumArrayGet(array, index), from);
    };
    *rect = {.left = side(0, origin.h),
             .top = side(3, origin.v),
             .right = side(2, origin.h),
             .bottom = side(1, origin.v)};
    return true;
}

RTBool LumGetDoubleRect(LumObj dict, RTAtom key, DoubleBox* box) {
    *box = {};
    const LumObj array = LumDictGet(dict, key);
    if (LumObjIsNull(array)) return false;
    const auto side = [&](int index) { return LumDoubleValue(LumArrayGet(array, index)); };
    *box = {side(0), side(1), side(2), side(3)};
    return true;
}

RTBool LumGetDoubleMatrix(LumObj dict, RTAtom key, DoubleMatrix* matrix) {
    const LumObj array = LumDictGet(dict, key);
    // The caller's matrix stays unchanged here, while the rectangle getters clear their result
    // first.
    if (LumObjIsNull(array)) return false;
    const auto number = [&](int index) { return LumDoubleValue(LumArrayGet(array, index)); };
    // Only the four factors get the additional digits; the two offsets are used as read.
    const auto factor = [&](int index) {
        const LumObj given = LumArrayGet(array, index);
        return WithMoreDigits(LumDoubleValue(given), MoreDigitsOf(given));
    };
    *matrix = {factor(0), factor(1), factor(2), factor(3), number(4), number(5)};
    return true;
}

RTBool LumGetMatrix(LumObj dict, RTAtom key, FixedMatrix* matrix) {
    LumObj array = LumDictGet(dict, key);
    if (LumObjIsNull(array)) return false;
    auto number = [&](int index) { return LumFixedValue(LumArrayGet(array, index)); };
    *matrix = {number(0), number(1), number(2), number(3), number(4), number(5)};
    return true;
}

const uint8_t* LumDictGetInfoEntry(LumObj dict, const char* key, int32_t* length) {
    *length = 0;
    // The length is already 0 here, so a caller that gets null also gets an empty length.
    if (!LumObjIs(dict, kLumDict)) return nullptr;
    LumObj text = LumDictGetOfType(dict, RTAtomFromString(key), kLumString);
    return LumObjIsNull(text) ? nullptr : LumStringValue(text, length);
}

void LumDictSetInfoEntry(LumObj dict, const char* key, const void* bytes, int32_t length) {
    // The string is created in the dictionary's own document.
    LumDictPut(dict, RTAtomFromString(key), LumNewString(LumObjGetDoc(dict), false, bytes, length));
}
