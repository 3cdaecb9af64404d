/*
 * Tests how single damaged objects are recovered, by feeding broken file texts to a document and
 * comparing what can still be read. Each test builds a sound file with TestFile, or one with a
 * damaged object, spoils bytes of it where needed, and opens it through the fixture, which records
 * the number of each object reported as damaged. Reading an object triggers its recovery, so a
 * test checks the object's text first and the reports afterwards. Several tests then save, because
 * a full save must fail while part of an object is lost.
 */
#include "objects/files/save.h"
#include "objects/test_document.h"
#include "objects/test_file.h"

#include <cstring>

namespace {

// Replaces the document of DocumentTest with one that has a damage callback. Without such a
// callback, RecoverRoot raises the error again.
class Recovery : public DocumentTest {
protected:
    // Opens a file as a document that tolerates damage.
    void OpenDamaged(const std::string& text) {
        LumDocClose(doc);
        doc = LumNewDoc(false);
        reports.clear();
        LumDocSetClientDoc(doc, this);
        // A lambda without captures can serve as a plain function pointer. It finds the fixture
        // through the client data set in the line before.
        LumDocSetDamageProc(doc, [](LumDoc* damaged, int32_t number, RTErrorCode) {
            static_cast<Recovery*>(LumDocGetClientDoc(damaged))->reports += std::to_string(number) + " ";
        });
        // The `false` forbids rebuilding the cross-reference table. In a rebuilt document
        // FindInFile returns null at once, and the search would not be tested.
        LumDocOpen(doc, RTMemStmRdOpen(text.data(), int32_t(text.size())), nullptr, false, 0, 0);
    }
    // Strips the frame from an indirect object's text: "2 0 obj|<< |/B 2 |>> |endobj|" becomes "<<
    // /B 2 >> ". "|endobj|" must go before the single bars, or its letters would remain.
    std::string Object(int32_t number) {
        std::string text = Text(LumDocGetObject(doc, number));
        for (const char* part : {"|endobj|", "|"})
            for (size_t at; (at = text.find(part)) != text.npos;) text.erase(at, strlen(part));
        return text.substr(text.find("obj") + 3);
    }

    // The numbers of the reported objects, each followed by a space. "2 " means that object 2 was
    // reported exactly once.
    std::string reports;
};

const char kTrailer[] = "/Root 1 0 R";

TEST_F(Recovery, ReadsWhatMakesSenseOfADamagedObject) {
    // Too long to be kept as a string. The ">> /C 3" inside it must be skipped with the rest, and
    // not end the dictionary or add an entry.
    std::string longString = "(" + std::string(70000, 'x') + "\n>> /C 3)";
    const struct {
        std::string text;
        const char* read;
    } cases[] = {
        {"<< /A " + longString + " /B 2 >>", "<< /B 2 >> "},
        {"<< /A ? /B 2 >>", "<< /B 2 >> "},
        {"<< ?A 1 /B 2 /C 3 >>", "<< /B 2 /C 3 >> "},
        {"<< /A 1 x /B 2 /C 3 >>", "<< /A 1 /B 2 /C 3 >> "},
        {"<< /A 1 0 Q /B 2 >>", "<< /A 1 /B 2 >> "},
        {"<< /A x 0 R /B 2 >>", "<< /B 2 >> "},
        {"<< /A [ 1 2 /B 3 >>", "<< /A [ 1 2 /B 3 ] >> "},
        {"<< /A 1 2 ] /B 3 >>", "<< /A 1 /B 3 >> "},
        {"<< /A << /B 1 > /C 2 >>", "<< /A << /B 1 >> /C 2 >> "},
        {"<x /A 1 >>", "<< /A 1 >> "},
        {"<< /A <x /B 1 >> /C 2 >>", "<< /A << /B 1 >> /C 2 >> "},
        {"<< /A <01G2> /B 2 >>", "<< /B 2 >> "},
        {"<< /A (open\n/B 2 >>", "<< /B 2 >> "},
        {"<< /A 1", "<< /A 1 >> "},
        {"x", "null "},
    };
    for (const auto& each : cases) {
        TestFile file;
        file.Add({{1, "<< >>"}, {2, each.text}}, kTrailer);
        OpenDamaged(file.text);
        EXPECT_EQ(Object(2), each.read) << each.text;
        // The second access must find the recovered object in memory, and not report it again.
        Object(2);
        EXPECT_EQ(reports, "2 ") << each.text;
        // Nothing can go wrong with a null stream, so the error comes from the document: a full
        // save would make the loss permanent. This holds for "x" too, which reads as null although
        // the file has an object 2.
        EXPECT_NE(RTTry([&] { LumDocSave(doc, RTStmPtr(RTNullStmOpen()).get(), {.flags = kSaveFull}); }), 0u);
    }
}

// "3 0 Q" is read as the integer 3, so object 3 looks unused although a reference to it may have
// been meant.
TEST_F(Recovery, DestroysNothingThatADamagedObjectMayReferTo) {
    TestFile file;
    file.Add({{1, "<< /A 2 0 R >>"}, {2, "<< /B 3 0 Q >>"}, {3, "(three)"}}, kTrailer);
    OpenDamaged(file.text);
    const LumSaveOptions options{.flags = kSaveFull | kSaveCollect};
    EXPECT_RAISES(kErrorDamaged, LumDocSave(doc, RTStmPtr(RTNullStmOpen()).get(), options));
    EXPECT_EQ(Object(3), "(three)");
}

// Each element equals its index, so the last value, 32765, shows that 32766 elements were kept.
// The others are skipped up to the "]", and /B after it is still read.
TEST_F(Recovery, KeepsAsManyElementsAsAnArrayCanHave) {
    std::string numbers;
    for (int i = 0; i < 40000; i++) numbers += std::to_string(i) + " ";
    TestFile file;
    file.Add({{1, "<< >>"}, {2, "<< /A [ " + numbers + "] /B (b) >>"}}, kTrailer);
    OpenDamaged(file.text);
    const LumObj dict = LumDocGetObject(doc, 2), array = LumDictGet(dict, RTAtomFromString("A"));
    EXPECT_EQ(LumStringCopy(LumDictGet(dict, RTAtomFromString("B"))), "b");
    EXPECT_EQ(LumIntegerValue(LumArrayGet(array, LumArrayLength(array) - 1)), 32765);
    EXPECT_EQ(reports, "2 ");
}

TEST_F(Recovery, FindsObjectsThatAreNotWhereTheTableSays) {
    TestFile file;
    file.Add({{1, "<< /A 2 0 R >>"}, {2, "(two)"}, {3, "(three)"}, {4, "(four)"}}, kTrailer);
    const size_t lines = file.text.find("0000000000 65535 f");
    const auto damaged = [&](int line, int column, char character) {
        std::string text = file.text;
        text[lines + size_t(20 * line + column)] = character;
        return text;
    };
    // Damages the position, with a wrong digit and with a letter, then the generation, then the
    // "n" that marks an object in use.
    for (const std::string& text :
         {damaged(2, 9, '0'), damaged(2, 3, 'x'), damaged(2, 13, '4'), damaged(2, 17, 'm')}) {
        OpenDamaged(text);
        EXPECT_EQ(LumStringCopy(LumDictGet(LumDocGetRoot(doc), RTAtomFromString("A"))), "two") << text;
        EXPECT_EQ(Object(3), "(three)");
        EXPECT_EQ(reports, "2 ") << text;
    }
}

TEST_F(Recovery, TakesTheHeaderIntoAccount) {
    const std::string before = "2 0 obj (not in the file) endobj\n";
    TestFile file(before + "%PDF-1.4\n");
    // Positions in the table count from the header, which begins after the 33 bytes of `before`.
    file.start = int(before.size());
    file.Add({{1, "<< >>"}, {2, "(two)"}}, kTrailer);
    std::string text = file.text;
    // Together with the position of the header, this is too high for a stream.
    text.replace(text.find("0000000000 65535 f") + 40, 10, "2147483647");
    OpenDamaged(text);
    EXPECT_EQ(Object(2), "(two)");
    // Now there is an object 2 only before the header, where the file has not begun.
    text.replace(text.rfind("2 0 obj"), 7, "       ");
    // The search still comes across the object at byte 0, but Locator drops whatever lies before
    // the header.
    OpenDamaged(text);
    EXPECT_TRUE(LumObjIsNull(LumDocGetObject(doc, 2)));
    EXPECT_EQ(reports, "2 ");
}

TEST_F(Recovery, AcceptsADamagedHeaderUnlessItIsThatOfAnotherObject) {
    TestFile file;
    file.Add({{1, "<< >>"}, {2, "(two)"}, {3, "(three)"}}, kTrailer);
    std::string text = file.text;
    // The search can no longer find object 2 by its number, but its table line still leads to the
    // right place, where the damaged header is tolerated.
    text[text.find("2 0 obj")] = '?';
    OpenDamaged(text);
    EXPECT_EQ(Object(2), "(two)");
    // Now the file does not contain object 2, and its cross-reference line leads to object 3.
    const size_t second = text.find("2 0 obj") == text.npos ? text.find("? 0 obj") : 0;
    text.replace(second, 7, "       ");
    const size_t lines = text.find("0000000000 65535 f");
    text.replace(lines + 40, 10, text.substr(lines + 60, 10));
    OpenDamaged(text);
    EXPECT_TRUE(LumObjIsNull(LumDocGetObject(doc, 2)));
    EXPECT_EQ(Object(3), "(three)");
    // The old file does not contain the object either, so a full save loses nothing.
    LumDocSave(doc, RTStmPtr(RTNullStmOpen()).get(), {.flags = kSaveFull});
}

} // namespace
