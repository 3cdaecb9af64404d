// Rectangles, matrices and texts as entries of dictionaries.
#include "objects/containers.h"
#include "objects/syntax/real_digits.h"

#include <cmath>

void LumPutRect(LumDoc* doc, LumObj dict, RTAtom key, const FixedRect* rect) {
    LumObj array = LumNewArray(doc, false, 4);
    Fixed sides[] = {rect->left, rect->bottom, rect->right, rect->top};
    for (int i = 0; i < 4; i++) LumArrayPut(array, i, LumDirectInteger(FixedRound(sides[i])));
    LumDictPut(dict, key, array);
}

RTBool LumGetRect(LumObj dict, RTAtom key, FixedRect* rect) {
    *rect = {};
    LumObj array = LumDictGet(dict, key);
    if (LumObjIsNull(array)) return false;
    auto side = [&](int index) {
        return Fixed(int64_t(std::floor(LumDoubleValue(LumArrayGet(array, index)) * kFixedOne)));
    };
    *rect = {.left = side(0), .top = side(3), .right = side(2), .bottom = side(1)};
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
    if (LumObjIsNull(array)) return false;
    const auto number = [&](int index) { return LumDoubleValue(LumArrayGet(array, index)); };
    const auto factor = [&](int index) {
        const LumObj given = LumArrayGet(array, index);
        const bool hasMore = !LumObjIsIndirect(given) && given.head & kHasMoreDigits;
        return WithMoreDigits(LumDoubleValue(given), hasMore ? int16_t(given.head >> 16) : int16_t(0));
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
    if (!LumObjIs(dict, kLumDict)) return nullptr;
    LumObj text = LumDictGetOfType(dict, RTAtomFromString(key), kLumString);
    return LumObjIsNull(text) ? nullptr : LumStringValue(text, length);
}

void LumDictSetInfoEntry(LumObj dict, const char* key, const void* bytes, int32_t length) {
    LumDictPut(dict, RTAtomFromString(key), LumNewString(LumObjGetDoc(dict), false, bytes, length));
}
