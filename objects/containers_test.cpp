#include "objects/containers.h"

#include "objects/test_document.h"

namespace {

using Objects = DocumentTest;

const RTAtom kKey = atom::Kids, kOther = atom::Parent;

TEST_F(Objects, ScalarsCarryTheirValues) {
    LumObj seven = LumNewInteger(doc, false, 7);
    EXPECT_EQ(seven.head, 1u);
    EXPECT_EQ(seven.word, 7u);
    EXPECT_TRUE(LumObjEqual(seven, LumDirectInteger(7)));
    EXPECT_FALSE(LumObjEqual(seven, LumNewFixed(doc, false, IntToFixed(7))));
    const LumObj read = LumArrayGet(Parse("[841.8898]"), 0);
    EXPECT_TRUE(LumObjEqual(read, LumNewFixed(doc, false, LumFixedValue(read))));
    EXPECT_EQ(LumFixedValue(seven), IntToFixed(7));
    EXPECT_EQ(LumIntegerValue(LumDirectFixed(0x28000)), 3);
    EXPECT_EQ(LumIntegerValue(LumDirectFixed(-0x28000)), -2);
    EXPECT_EQ(LumInt16Value(LumDirectInteger(-32768)), -32768);
    EXPECT_RAISES(kErrorNot16Bit, LumInt16Value(LumDirectInteger(32768)));

    LumObj indirect = LumNewInteger(doc, true, 7);
    EXPECT_FALSE(LumObjEqual(indirect, seven));
    LumChangeIntegerValue(indirect, -2147483647);
    EXPECT_EQ(LumIntegerValue(indirect), -2147483647);
    EXPECT_RAISES(kErrorNotForThisObject, LumChangeIntegerValue(seven, 8));
    EXPECT_RAISES(kErrorNotForThisObject, LumObjGetID(seven));
    EXPECT_EQ(LumObjGetDoc(indirect), doc);
}

TEST_F(Objects, WrongTypesAreNamed) {
    LumObj name = LumDirectName(atom::Page);
    EXPECT_RAISES(kErrorNotNumber, LumIntegerValue(name));
    EXPECT_RAISES(kErrorNotNumber, LumFixedValue(name));
    EXPECT_RAISES(kErrorNotBoolean, LumBooleanValue(name));
    EXPECT_RAISES(kErrorNotName, LumNameValue(LumNewNull()));
    EXPECT_RAISES(kErrorNotString, LumStringCopy(name));
    EXPECT_RAISES(kErrorNotDict, LumDictGet(name, kKey));
    EXPECT_RAISES(kErrorNotArray, LumArrayLength(Parse("<<>>")));
    EXPECT_RAISES(kErrorNotStream, LumStreamDict(Parse("<<>>")));
}

TEST_F(Objects, ArraysGrowAndShift) {
    LumObj array = LumNewArray(doc, false, 0);
    auto put = [&](int index, int value) { LumArrayPut(array, index, LumDirectInteger(value)); };
    put(3, 4);
    EXPECT_EQ(Text(array), "[ null null null 4 ] ");
    LumArrayInsert(array, -3, LumDirectInteger(1));
    LumArrayInsert(array, 99, LumDirectInteger(5));
    LumArrayInsert(array, 1, LumDirectInteger(2));
    EXPECT_EQ(Text(array), "[ 1 2 null null null 4 5 ] ");
    LumArrayRemove(array, LumNewNull());
    LumArrayRemove(array, LumDirectInteger(77));
    EXPECT_EQ(LumArrayFind(array, LumDirectInteger(4)), 4);
    LumArraySetLength(array, 1);
    LumArraySetLength(array, 3);
    EXPECT_EQ(Text(array), "[ 1 null null ] ");
    EXPECT_TRUE(LumObjIsNull(LumArrayGet(array, -1)));

    for (int i = 0; i < 32766; i++) put(i, i);
    EXPECT_EQ(LumIntegerValue(LumArrayGet(array, 32765)), 32765);
    EXPECT_RAISES(kErrorTooManyElements, put(32766, 1));
    EXPECT_RAISES(kErrorTooManyElements, LumArrayInsert(array, 0, {}));
    EXPECT_EQ(LumArrayLength(array), 32766);
}

TEST_F(Objects, DictionariesKeepOneEntryForAKey) {
    LumObj dict = LumNewDict(doc, true, 1);
    for (int i = 0; i < 100; i++) LumDictPut(dict, RTAtom(atom::Size + i), LumDirectInteger(i));
    LumDictPut(dict, atom::Size, LumDirectInteger(-1));
    EXPECT_RAISES(kErrorBadParameter, LumDictPut(dict, RTAtom(-5), {})); // there is no such atom
    EXPECT_EQ(LumDictGetInteger(dict, atom::Size, 0), -1);
    EXPECT_EQ(LumDictGetInteger(dict, RTAtom(atom::Size + 99), 0), 99);
    for (int i = 2; i < 100; i++) LumDictRemove(dict, RTAtom(atom::Size + i));
    EXPECT_EQ(Text(dict), "1 0 obj|<< |/Size -1 |/Root 1 |>> |endobj|");
    LumDictUnhook(dict, atom::Root);
    EXPECT_FALSE(LumDictKnown(dict, atom::Root));
    int entries = 0;
    EXPECT_TRUE(LumForEach(dict, [&](LumObj, LumObj) { entries++; }));
    EXPECT_EQ(entries, 2);
    EXPECT_FALSE(LumForEach(dict, [](LumObj, LumObj) { return false; }));
}

TEST_F(Objects, DirectObjectsLieInOnePlace) {
    LumObj child = Parse("[(x)]"), first = LumNewDict(doc, true, 1), second = LumNewDict(doc, true, 1);
    LumDictPut(first, kKey, child);
    EXPECT_RAISES(kErrorBelongsElsewhere, LumDictPut(second, kKey, child));
    EXPECT_RAISES(kErrorBelongsElsewhere, LumDictPut(first, kOther, child));
    LumDictPut(first, kKey, child); // the child is there already
    LumDictRemove(first, kKey);
    LumDictPut(second, kKey, child);
    EXPECT_EQ(Text(second), "2 0 obj|<< |/Kids [ (x)] |>> |endobj|");

    LumObj top = Parse("[[[]]]");
    LumObj deep = LumArrayGet(LumArrayGet(top, 0), 0);
    EXPECT_RAISES(kErrorBelongsElsewhere, LumArrayPut(deep, 0, top));
    EXPECT_RAISES(kErrorBelongsElsewhere, LumArrayPut(top, 1, top));
    EXPECT_EQ(Text(top), "[ [ [ ] ] ] ");

    LumDoc* other = LumNewDoc(false);
    EXPECT_RAISES(kErrorBelongsElsewhere, LumDictPut(LumNewDict(other, true, 1), kKey, second));
}

TEST_F(Objects, DestroyedObjectsReadAsNull) {
    LumObj dict = Parse("<< /Kids [1] >>"), holder = LumNewArray(doc, true, 1);
    LumArrayPut(holder, 0, dict);
    LumObj kids = LumDictGet(dict, kKey);
    LumObjDestroy(dict);
    LumObjDestroy(dict);
    EXPECT_TRUE(LumObjEqual(dict, LumNewNull()));
    EXPECT_EQ(Text(holder), "1 0 obj|[ |null |]|endobj|");
    EXPECT_EQ(Text(kids), "[ 1 ] "); // continues to exist without its container

    // The object number is used again, with another generation.
    LumObjDestroy(holder);
    LumObj next = LumNewDict(doc, true, 1);
    EXPECT_EQ(LumObjGetID(next), 1);
    EXPECT_EQ(Text(next), "1 1 obj|<< ||>> |endobj|");
    EXPECT_TRUE(LumObjIsNull(holder));
}

TEST_F(Objects, DestroysWhatAnObjectHolds) {
    LumObj ring = LumNewDict(doc, true, 1), leaf = LumNewInteger(doc, true, 5);
    LumObj direct = Parse("[(x)]");
    LumArrayPut(direct, 1, leaf);
    LumArrayPut(direct, 2, ring);
    LumDictPut(ring, kKey, direct);

    LumObjDestroyDeep(direct);
    EXPECT_TRUE(LumObjIsNull(direct));
    EXPECT_EQ(LumIntegerValue(leaf), 5);
    EXPECT_FALSE(LumDictKnown(ring, kKey));

    LumDictPut(ring, kKey, leaf);
    LumDictPut(ring, kOther, ring);
    LumObjDestroyTree(ring);
    EXPECT_TRUE(LumObjIsNull(ring));
    EXPECT_TRUE(LumObjIsNull(leaf));
}

TEST_F(Objects, RectanglesAndMatrices) {
    LumObj dict = LumNewDict(doc, true, 1);
    FixedRect rect = {IntToFixed(1) + 0x8000, IntToFixed(4), IntToFixed(3), -IntToFixed(2)};
    EXPECT_FALSE(LumGetRect(dict, atom::MediaBox, &rect));
    EXPECT_EQ(rect, FixedRect());
    rect = {0x18000, IntToFixed(4), IntToFixed(3), -0x18000};
    LumPutRect(doc, dict, atom::MediaBox, &rect);
    EXPECT_TRUE(LumGetRect(dict, atom::MediaBox, &rect));
    EXPECT_EQ(rect, (FixedRect{IntToFixed(2), IntToFixed(4), IntToFixed(3), IntToFixed(-1)}));

    FixedMatrix matrix;
    LumDictPut(dict, atom::Matrix, Parse("[1 2 3 4 5.5 6]"));
    EXPECT_TRUE(LumGetMatrix(dict, atom::Matrix, &matrix));
    EXPECT_EQ(matrix.v, IntToFixed(6));
    EXPECT_EQ(matrix.h, 0x58000);
}

} // namespace
