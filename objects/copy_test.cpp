/*
 * Checks LumObjCopyTree and LumObjCopyMe by printing the copies as text and comparing it. The
 * sources are in `doc`, which DocumentTest provides, and the copies go to the second document
 * `other`, in one case also to `doc` itself. New indirect objects are numbered in the order of
 * their creation, so the expected numbers also depend on the order in which the copier walks
 * through the source.
 */
#include "objects/copy.h"

#include "objects/streams/stream_data.h"
#include "objects/test_document.h"
#include "objects/test_file.h"

namespace {

class Copying : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        other = LumNewDoc(false);
    }
    std::string Contents() {
        std::string all;
        // The count includes number 0, which has no object, so the numbers to print are 1 to count
        // - 1.
        for (int32_t i = 1; i < LumDocGetNumIndirectObjects(other); i++)
            all += Text(LumDocGetObject(other, i)) + "\n";
        return all;
    }
    LumDoc* other;
};

TEST_F(Copying, TakesEverythingAlongOnce) {
    TestFile file;
    file.Add(
        {{1, "<< /A 2 0 R /B 2 0 R /C [ (x) [ 1.5 /N 3 0 R ] null 9 0 R ] >>"},
         {2, "<< /Parent 1 0 R /Length 7 >>"},
         {3, "<</Length 1 /Filter /AHx /Next 3 0 R /P 4 0 R>>stream\n616263>\nendstream"}, // a wrong length
         {4, "true"}},
        "/Root 1 0 R");
    Open(file.text);
    auto count = [](RTWord data, LumObj, LumObj) { ++*reinterpret_cast<int*>(data); };
    LumCopyProcs procs{.copied = count};
    int copied = 0;
    // The callback runs four times, although object 1 is reached again through /Parent and object
    // 3 through its own /Next. Object 9 does not exist: its reference becomes null without a call.
    LumObj copy = LumObjCopyTree(LumDocGetRoot(doc), other, &procs, reinterpret_cast<RTWord>(&copied));
    EXPECT_EQ(copied, 4);
    EXPECT_EQ(LumObjGetID(copy), 1);
    EXPECT_FALSE(LumDocIsDirty(doc));
    // The source is closed before the comparison, so the copies must not depend on it any more.
    LumDocClose(doc);
    EXPECT_EQ(
        Contents(),
        "1 0 obj|<< |/A 2 0 R |/B 2 0 R |/C [ (x)[ 1.5 /N 3 0 R ] null null ] |>> |endobj|\n"
        "2 0 obj|<< |/Parent 1 0 R |/Length 7 |>> |endobj|\n"
        "3 0 obj|<< /Length 7 /Filter /AHx /Next 3 0 R /P 4 0 R >> |stream|\n616263>|endstream|endobj|\n"
        "4 0 obj|true |endobj|\n");
    char data[10];
    // The seven bytes 616263> were copied without decoding, and the filter turns them into the
    // three bytes abc only here.
    EXPECT_EQ(LumStreamGetData(LumDocGetObject(other, 3), data, sizeof data), 3);
}

// Together, the documents have more names than there are atoms.
TEST_F(Copying, NamesLastWhileManyOtherDocumentsComeAndGo) {
    const LumObj copy = LumObjCopyTree(Parse("<< /OwnKey [ /OwnValue ] >>"), other, nullptr, 0);
    // This makes 20 * 10000 = 200000 names, but an atom has only 16 bits, which allow 65536. The
    // names of each closed document must therefore be released, while those in `other` stay.
    for (int document = 0; document < 20; document++) {
        LumDocClose(doc);
        doc = LumNewDoc(false);
        std::string names;
        for (int i = 0; i < 10000; i++)
            names += "/Name" + std::to_string(document) + '.' + std::to_string(i) + ' ';
        // The 4 extra characters are the bracket and the space that Text prints on each side of
        // the names.
        ASSERT_EQ(Text(Parse('[' + names + ']')).size(), names.size() + 4);
    }
    EXPECT_EQ(Text(copy), "<< /OwnKey [ /OwnValue ] >> ");
}

// A reference to a destroyed object must not lead to the new object that has its number.
TEST_F(Copying, TellsObjectsWithOneNumberApart) {
    const LumObj list = LumNewArray(doc, true, 2), gone = LumNewDict(doc, true, 1);
    LumArrayPut(list, 0, gone);
    LumObjDestroy(gone);
    LumArrayPut(list, 1, LumNewInteger(doc, true, 7));
    // Without a reused number the test would prove nothing. If the copier stored null for the
    // destroyed object, it would find this null again for the 7.
    ASSERT_EQ(LumObjGetID(LumArrayGet(list, 1)), LumObjGetID(gone));
    EXPECT_EQ(LumIntegerValue(LumArrayGet(LumObjCopyTree(list, other, nullptr, 0), 1)), 7);
}

TEST_F(Copying, NumbersKeepAllTheirBits) {
    const char text[] = "[ 4294967292 0.01234567 100000.5 ] ";
    const LumObj copy = LumObjCopyTree(Parse(text), other, nullptr, 0);
    EXPECT_EQ(Text(copy), text);
    // 4294967292 is 2^32 - 4, so the same 32 bits read as a signed number are -4.
    EXPECT_EQ(LumFlagsValue(LumArrayGet(copy, 0)), -4);
}

TEST_F(Copying, TheCallerDecidesOnReferences) {
    TestFile file;
    file.Add(
        {{1, "<< /A 2 0 R /B << /C [ 3 0 R 4 0 R ] >> /D 5 0 R >>"}, {2, "2"}, {3, "3"}, {4, "4"}, {5, "5"}},
        "/Root 1 0 R");
    Open(file.text);
    // The log is static because a lambda that becomes a plain function pointer cannot capture a
    // local variable.
    static std::string log;
    log = "";
    auto decide = [](RTWord data, RTAtom key, int32_t position, LumObj child, LumObj container,
                     LumObj* replacement) {
        int32_t number = LumObjGetID(child);
        log += std::to_string(number) + (key ? RTAtomGetString(key) : "-") + std::to_string(position) +
               (LumObjIs(container, kLumArray) ? "] " : "> ");
        *replacement = *reinterpret_cast<LumObj*>(data);
        return number == 2   ? kCopyAsNull
               : number == 3 ? kCopyReplace
               : number == 4 ? kCopyRedirect
                             : kCopyObject;
    };
    auto redirected = [](RTWord, LumObj copy, LumObj source) { log += Text(copy) + "for " + Text(source); };
    LumCopyProcs procs{.decide = decide, .redirected = redirected};
    LumObj old = LumNewName(other, true, atom::Page);
    LumObjCopyTree(LumDocGetRoot(doc), other, &procs, reinterpret_cast<RTWord>(&old));
    // `old` already has number 1, so the root becomes 2 and object 5 becomes 3. /A is missing
    // because nulls are not put into a dictionary.
    EXPECT_EQ(Contents(),
              "1 0 obj|/Page |endobj|\n"
              "2 0 obj|<< |/B << /C [ 1 0 R 1 0 R ] >> |/D 3 0 R |>> |endobj|\n3 0 obj|5 |endobj|\n");
    // Object 5 comes before 3 and 4 because the direct dictionary /B is only filled after the
    // entries of the root were visited. /B is not logged, but it counts as position 1.
    // `redirected` runs for object 4 only, once the array has its elements.
    EXPECT_EQ(log, "2A0> 5D2> 3-0] 4-1] [ 1 0 R 1 0 R ] for [ 3 0 R 4 0 R ] ");
}

TEST_F(Copying, OneObjectKeepsItsReferencesInItsDocument) {
    // `font` must be created first, to get the number 1 that the parsed text refers to.
    LumObj font = LumNewInteger(doc, true, 7),
           resources = Parse("<< /Font << /F1 1 0 R >> /ProcSet [ /PDF ] >>");
    EXPECT_EQ(Text(LumObjCopyMe(resources, doc)), "<< /Font << /F1 1 0 R >> /ProcSet [ /PDF ] >> ");
    EXPECT_EQ(Text(LumObjCopyMe(resources, other)), "<< /Font << >> /ProcSet [ /PDF ] >> ");
    // The 2 stands for number 0 and `font`: neither copy added an indirect object to `doc`.
    EXPECT_EQ(LumDocGetNumIndirectObjects(doc), 2);
    EXPECT_EQ(LumIntegerValue(font), 7);
}

TEST_F(Copying, DeepObjects) {
    std::string text = std::string(10000, '[') + std::string(10000, ']');
    LumObj copy = LumObjCopyTree(Parse(text), other, nullptr, 0);
    EXPECT_EQ(LumObjGetDoc(copy), other);
    int depth = 0;
    for (; LumObjIs(copy, kLumArray); copy = LumArrayGet(copy, 0)) depth++;
    EXPECT_EQ(depth, 10000);
}

} // namespace
