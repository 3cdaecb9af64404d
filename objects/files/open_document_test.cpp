/*
 * Tests how LumDocOpen reads a file, and how its objects are reached afterwards. A test builds its
 * text with TestFile, where each call of Add writes some objects and a cross-reference section for
 * them, and often damages a few bytes of it. Open then gives the text to the fixture's doc,
 * without repair unless its second argument is true. The checks compare error codes, or objects
 * that are written back as text. One test calls LumDocOpen itself, on a stream whose data arrives
 * little by little.
 */
#include "objects/document.h"

#include "objects/storage/document_record.h"
#include "objects/syntax/parser.h"
#include "objects/test_document.h"
#include "objects/test_file.h"
#include "objects/test_trickle.h"

#include <algorithm>

using namespace objects;

namespace {

class Opening : public DocumentTest {
protected:
    std::string Value(LumObj dict, const char* key) { return Text(LumDictGet(dict, RTAtomFromString(key))); }
};

// The two ID strings differ in length and content, so that a test can tell which one it got.
// TestFile adds the Size itself: one object gives "/Size 2", because number 0 counts too.
const char kTrailer[] = "/Root 1 0 R /Info << /Title (x) >> /ID [<0102> <03>]";

TEST_F(Opening, ReadsObjectsWhenTheyAreAskedFor) {
    TestFile file;
    file.Add({{1, "<< /A 2 0 R /B 3 0 R /C 4 0 R >>"}, {2, "42"}, {3, "[ (x) 2 0 R ]"}, {4, "null"}},
             kTrailer);
    Open(file.text);
    LumObj root = LumDocGetRoot(doc);
    EXPECT_EQ(LumDocGetNumIndirectObjects(doc), 5);
    EXPECT_EQ(LumDictGetInteger(root, RTAtomFromString("A"), 0), 42);
    // LumDictGet follows the reference in B to object 3, but the reference inside that array is
    // written as it stands, not as 42.
    EXPECT_EQ(Value(root, "B"), "3 0 obj|[ |(x)2 0 R |]|endobj|");
    // An entry that leads to a null object counts as absent.
    EXPECT_FALSE(LumDictKnown(root, RTAtomFromString("C")));
    EXPECT_EQ(Value(LumDocGetInfoDict(doc), "Title"), "(x)");

    const uint8_t *first, *second;
    int32_t firstLength, secondLength;
    // The second string comes before the first in this call, for the pointers as well as for the
    // lengths.
    ASSERT_TRUE(LumDocGetID(doc, &second, &first, &secondLength, &firstLength));
    EXPECT_EQ(firstLength, 2);
    EXPECT_EQ(*second, 3);
    EXPECT_FALSE(LumDocIsDirty(doc));

    // No number is free, so the new object gets the one after the last, which is 4.
    EXPECT_EQ(LumObjGetID(LumNewInteger(doc, true, 1)), 5);
}

TEST_F(Opening, NewerSectionsWin) {
    TestFile file(std::string(500, 'x') + "\n%PDF-1.4\n");
    // Positions count from the header, which comes after 500 characters and a line break.
    file.start = 501;
    file.Add({{1, "<< /A (old) >>"}, {2, "(old)"}}, kTrailer);
    file.Add({{2, "(newer)"}, {3, "3"}}, "/Root 1 0 R");
    file.Add({{2, "(newest)"}}, "/Root 1 0 R");
    Open(file.text);
    // The first section counts too, so two updates give 3.
    EXPECT_EQ(LumDocGetAddendaCount(doc), 3);
    EXPECT_EQ(Value(LumDocGetRoot(doc), "A"), "(old)");
    EXPECT_EQ(LumStringCopy(LumDocGetObject(doc, 2)), "newest");
    int16_t major, minor;
    LumDocGetVersion(doc, &major, &minor);
    EXPECT_EQ(major * 10 + minor, 14);
}

TEST_F(Opening, TheOldestSectionStartsAtZeroWhateverItsHeaderSays) {
    TestFile file;
    file.Add({{1, "<< /A (old) >>"}, {2, "(two)"}, {3, "(three)"}}, kTrailer);
    // Taken literally, a start at 1 would shift every line by one, and object 2 would be looked up
    // at the position of object 1.
    file.text.replace(file.text.find("xref\n0"), 6, "xref\n1");
    // The update replaces only object 1, so 2 and 3 must still come from the changed section.
    file.Add({{1, "<< /A 2 0 R /B 3 0 R >>"}}, "/Root 1 0 R");
    Open(file.text);
    EXPECT_EQ(LumStringCopy(LumDocGetObject(doc, 2)), "two");
    EXPECT_EQ(LumStringCopy(LumDocGetObject(doc, 3)), "three");
}

TEST_F(Opening, PositionsMayCountFromTheStartOfTheFile) {
    TestFile file("Something else\n%PDF-1.4\n");
    // The header is at 15, but the positions do not count from it. The first attempt of LumDocOpen
    // therefore fails, and the one with offset 0 succeeds.
    file.Add({{1, "<< /A (x) >>"}}, kTrailer);
    Open(file.text);
    EXPECT_EQ(Value(LumDocGetRoot(doc), "A"), "(x)");
}

TEST_F(Opening, RefusesWhatIsNoSoundFile) {
    std::string good = TestFile().Add({{1, "<< >>"}}, kTrailer).text;
    // Changes the first occurrence of `from` in a copy of the good text. If there is none, replace
    // throws.
    auto changed = [&](std::string_view from, std::string_view to) {
        std::string text = good;
        return text.replace(text.find(from), from.size(), to);
    };
    struct {
        std::string text;
        RTErrorCode code;
    } const cases[] = {
        {good, 0},
        {std::string(1100, ' ') + good, kSyntaxNoHeader},
        {"%PDF-1.2", kSyntaxTooShort},
        {changed("startxref", "startxxxx"), kErrorDamaged},
        {changed("startxref\n", "startxref\n9"), kErrorDamaged},
        {changed("xref\n0", "xrxx\n0"), kErrorDamaged},
        {changed("/Size 2", "/Size x"), kErrorDamaged},
        {changed("/Size 2", "/Size 9999999999"), kErrorDamaged},
        {changed("/Size 2", "/Size 8000000"), kErrorDamaged},
        {changed("/Info", "/Prev 36 /Info"), kErrorDamaged}, // a circle of sections
    };
    // Code 0 means that no error is expected. The 1100 spaces push the header out of the 1023
    // bytes that are searched, and "%PDF-1.2" has only 8 of the 12 bytes that a file needs. A Size
    // of 9999999999 does not fit in 32 bits; 8000000 does, but is too high for such a short file.
    for (auto& [text, code] : cases) EXPECT_RAISES(code, Open(text)) << text;
}

TEST_F(Opening, AHeaderMayHaveAWrongCharacter) {
    const std::string good = TestFile("%PDF-1.4\n").Add({{1, "<< >>"}}, kTrailer).text;
    for (size_t place = 0; place < 8; place++) {
        std::string text = good;
        text[place] = '?';
        // A wrong character at place 7 leaves "%PDF-1." whole, so the header is accepted and the
        // minor version is read as 0. At the places 0 to 6, FindDamagedHeader must find the
        // header, which is an error without repair. With repair, the 4 is still read.
        EXPECT_RAISES(place == 7 ? 0 : kErrorDamaged, Open(text)) << text;
        Open(text, true);
        int16_t major, minor;
        LumDocGetVersion(doc, &major, &minor);
        EXPECT_EQ(major, 1) << text;
        EXPECT_EQ(minor, place == 7 ? 0 : 4) << text;
    }
}

TEST_F(Opening, AnUpdateThatHasLostItsEndIsNoReasonToShowWhatWasBefore) {
    TestFile file;
    file.Add({{1, "<< /A (old) >>"}}, kTrailer);
    file.Add({{1, "<< /A (new) >>"}}, kTrailer);
    for (const char* word : {"startxref", "%%EOF"}) {
        std::string text = file.text;
        // Only the last occurrence is changed. The end of the older section is still whole, and a
        // search that went back to it would show "(old)".
        text[text.rfind(word) + 3] = '?';
        EXPECT_RAISES(kErrorDamaged, Open(text)) << word;
        Open(text, true);
        EXPECT_EQ(Value(LumDocGetRoot(doc), "A"), "(new)") << word;
    }
}

// Each of these references would double the number of objects, and a new file would have a line for every
// one.
TEST_F(Opening, ASmallFileCannotHaveMillionsOfObjects) {
    std::string references;
    // The numbers are 1005, 3011, 7023 and so on, each a little more than twice the one before.
    for (int number = 1005; number < kMaxObjectNumber; number = 2 * number + 1001)
        references += std::to_string(number) + " 0 R ";
    const std::string text =
        TestFile().Add({{1, "(8000000 0 obj [])"}, {2, "[ " + references + "]"}}, kTrailer).text;
    Open(text);
    EXPECT_GT(LumArrayLength(LumDocGetObject(doc, 2)), 10);
    const auto position = int32_t(text.find("8000000"));
    // The string in object 1 looks like an object when it is parsed from this position, but its
    // number is too high for the length of the file.
    EXPECT_RAISES(kSyntaxObjectHeader, LumDocParseObjectAt(doc, position, kLumArray));
    EXPECT_LE(LumDocGetNumIndirectObjects(doc), 100000);
}

TEST_F(Opening, ABrokenObjectLeavesTheOthersUsable) {
    TestFile file;
    file.Add({{1, "<< /A [ 1 >>"}, {2, "(fine)"}, {3, "[ (x) ]"}}, kTrailer);
    // The new header has the same length, so the other positions stay right. The line of object 3
    // now leads to an object that calls itself 4.
    file.text.replace(file.text.find("3 0 obj"), 7, "4 0 obj");
    Open(file.text);
    // The second round shows that a failed read is not remembered as a null object: the same error
    // comes again.
    for (int i = 0; i < 2; i++) {
        EXPECT_RAISES(kSyntaxDictClose, LumObjGetType(LumDocGetRoot(doc)));
        EXPECT_RAISES(kSyntaxObjectHeader, LumObjGetType(LumDocGetObject(doc, 3)));
        EXPECT_EQ(LumStringCopy(LumDocGetObject(doc, 2)), "fine");
    }
    EXPECT_TRUE(LumObjIsNull(LumDocGetObject(doc, 4)));
    EXPECT_TRUE(LumObjIsNull(LumDocGetObject(doc, 0x7FFFFF)));
}

TEST_F(Opening, EveryReadCanBeRepeatedUntilTheDataIsThere) {
    // Data is missing at different positions in every round.
    for (int round = 0; round < 16; round++) {
        TestFile file("%PDF-1.2" + std::string(size_t(round + 1), '\n'));
        file.Add({{1, "<< /A [ (first) << /B [ 3 0 R (second) ] >> ] >>"},
                  {2, "<< /Length 3 >> stream\nabc\nendstream"}},
                 kTrailer);
        file.Add({{3, "[ (third) ]"}}, "/Root 1 0 R");
        auto* state = new Trickle(file.text, 16, 7);
        LumDocClose(doc);
        doc = LumNewDoc(false);
        int waits = 0;
        auto insist = [&](auto work) {
            RTErrorCode error;
            while ((error = RTTry(work)) == kErrorNotThereYet) waits++;
            EXPECT_EQ(error, 0u);
        };
        insist([&] { LumDocOpen(doc, state->Open(), nullptr, false, 0, 0); });
        LumObj objects[4];
        for (int i = 1; i < 4; i++) insist([&] { objects[i] = LumDocGetObject(doc, i); });
        // Takes all data away again, so that reading the bodies has to wait as well.
        state->arrived = 0;
        std::string texts[4];
        for (int i = 1; i < 4; i++) insist([&] { texts[i] = Text(objects[i]); });
        EXPECT_EQ(texts[1], "1 0 obj|<< |/A [ (first)<< /B [ 3 0 R (second)] >> ] |>> |endobj|");
        EXPECT_EQ(texts[2], "2 0 obj|<< /Length 3 >> |stream|\nabc|endstream|endobj|");
        EXPECT_EQ(texts[3], "3 0 obj|[ |(third)|]|endobj|");
        // The failed attempts must not leave any objects behind.
        for (LumObj object : objects) LumObjUnload(object);
        EXPECT_EQ(doc->bodyBytes, 0);
        EXPECT_EQ(doc->tables[0].count, 8);
        EXPECT_GT(waits, 30);
    }
}

TEST_F(Opening, ReadsAnObjectByItsPosition) {
    TestFile file;
    file.Add({{1, "<< /A 2 0 R >>"}, {2, "[ 1 ]"}}, kTrailer);
    Open(file.text);
    // A reference must not be taken for the start of its object.
    const auto reference = int32_t(file.text.find("2 0 R"));
    EXPECT_RAISES(kSyntaxObjectHeader, LumDocParseObjectAt(doc, reference, kLumArray));
    int32_t position = int32_t(file.text.find("2 0 obj"));
    EXPECT_EQ(Text(LumDocParseObjectAt(doc, position, kLumArray)), "2 0 obj|[ |1 |]|endobj|");
    EXPECT_RAISES(kErrorNotDict, LumDocParseObjectAt(doc, position, kLumDict));
    EXPECT_RAISES(kSyntaxObjectHeader, LumDocParseObjectAt(doc, position + 4, kLumDict));
}

} // namespace
