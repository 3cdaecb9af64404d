/*
 * Checks the text written for objects that are built or parsed in a test document, both as PDF
 * syntax and as PostScript. In the expected texts, | marks a line break. Some tests also read the
 * written data back, or give the PostScript writer nesting and sharing that a simple traversal
 * could not finish in reasonable time.
 */
#include "objects/syntax/writer.h"

#include "objects/storage/document_record.h"
#include "objects/test_document.h"

using namespace objects;

namespace {

using Writer = DocumentTest;

TEST_F(Writer, IndirectObjectsHaveLinesOfTheirOwn) {
    LumObj number = LumNewInteger(doc, true, 42);
    EXPECT_EQ(Text(number), "1 0 obj|42 |endobj|");
    LumObj dict = LumNewDict(doc, true, 2);
    LumDictPut(dict, atom::Size, number);
    // ObjectWriter::Continue leaves out an entry with a direct null, so Root is missing from the
    // text below.
    LumDictPut(dict, atom::Root, LumNewNull());
    LumDictPut(dict, atom::Prev, Parse("<< /A null >>"));
    EXPECT_EQ(Text(dict), "2 0 obj|<< |/Size 1 0 R |/Prev << >> |>> |endobj|");
    EXPECT_EQ(Written(dict, [](LumObj obj, RTStm* stm) { LumObjWriteRef(obj, stm); }), "2 0 R ");
}

TEST_F(Writer, NumbersKeepTheirDigits) {
    // 0.0009765625 is 64 / 65536 and needs ten decimals, the most that WriteAllDigits tries.
    // 100000.5 is too large for 16.16, so it is written from its double.
    for (const char* text :
         {"[ 0.00001234 0.01234567 -0.98765432 1.00001234 5.5 0.1234 ] ",
          "[ 0.123456 -0.000001 32767.123456 100000.5 -12345.6 123.4567 ] ",
          "[ 0.1 -0.7 12.3 0.0039 0.5 0.333328 ] ", "[ 0.015625 0.0009765625 -0.000732422 0.0123 0 1 ] "}) {
        const LumObj dict = LumNewDict(doc, true, 1);
        LumDictPut(dict, atom::Matrix, Parse(text));
        EXPECT_EQ(Text(LumDictGet(dict, atom::Matrix)), text);
        DoubleMatrix before, after;
        LumGetDoubleMatrix(dict, atom::Matrix, &before);
        // The digits beyond 16.16 have to survive the unload too, so the matrix and its text are
        // compared again afterwards.
        LumObjUnload(dict);
        LumGetDoubleMatrix(dict, atom::Matrix, &after);
        EXPECT_EQ(after, before);
        EXPECT_EQ(Text(LumDictGet(dict, atom::Matrix)), text);
    }
    EXPECT_EQ(Text(Parse("-32768.0")), "-32768 ");
}

// In a file, the writer knows the column, and breaks long lines between elements.
TEST_F(Writer, LongLinesAreBroken) {
    LumObj array = LumNewArray(doc, false, 100);
    for (int i = 0; i < 100; i++) LumArrayPut(array, i, LumDirectInteger(i));
    RTPathPtr path(RTFileSysGetTempPathName(nullptr, nullptr));
    RTFilePtr file(RTFileOpen(nullptr, path.get(), kFileRead | kFileWrite));
    RTStmPtr stm(RTFileStmWrOpen(file.get(), 0));
    LumObjWrite(array, stm.get());
    // The stream is closed before the file is read, so that no bytes are still waiting in its
    // buffer.
    stm.reset();
    std::string text(1000, ' ');
    RTFileSetPos(file.get(), 0);
    text.resize(size_t(RTFileRead(file.get(), text.data(), 1000)));
    EXPECT_EQ(LumArrayLength(Parse(text)), 100);
    size_t longest = 0;
    for (size_t start = 0, end; start < text.size(); start = end + 1) {
        end = std::min(text.find('\r', start), text.size());
        longest = std::max(longest, end - start);
    }
    // A line is broken before the next element once it has 65 characters. An element takes at most
    // two digits and a space, so a line can reach 64 + 3 = 67.
    EXPECT_GE(longest, 65u);
    EXPECT_LE(longest, 70u);
    // Some systems refuse to remove a file that is still open.
    file.reset();
    RTFileSysRemove(nullptr, path.get());
}

TEST_F(Writer, PostScript) {
    auto postScript = [](LumObj obj, int level) {
        return Written(obj, [=](LumObj o, RTStm* stm) { LumObjWritePS(o, stm, level, false); });
    };
    LumObj dict = LumNewDict(doc, true, 2), shared = LumNewArray(doc, true, 2);
    LumArrayPut(shared, 0, Parse("(a\rb)"));
    // A PostScript name written with a slash cannot contain a space, so this one becomes a string
    // that cvn and cvlit turn into a literal name.
    LumArrayPut(shared, 1, LumDirectName(RTAtomFromString("a b")));
    LumDictPut(dict, atom::Size, shared);
    LumDictPut(dict, atom::Root, LumDirectFixed(0x18000));
    LumDictPut(dict, atom::Prev, dict);
    EXPECT_EQ(postScript(dict, 2), "<</Size [(a\\nb)|(a b) cvn cvlit ]|/Root 1.5 |/Prev null >> ");

    RTStmPtr source(RTMemStmRdOpen("AB", 2));
    LumObj stream = LumNewStream(doc, true, source.get(), 0, false, {}, {}, 2);
    EXPECT_EQ(postScript(stream, 1).substr(0, 7), " <|4142");
    EXPECT_EQ(postScript(stream, 2).substr(0, 4), " <~|");
    EXPECT_NE(postScript(stream, 2).find("~>"), std::string::npos);

    char name[kPSNameSize];
    LumObjGetPSName(dict, name, true);
    EXPECT_STREQ(name, "/N1");
    LumObjGetPSName(LumArrayGet(shared, 0), name, false);
    EXPECT_STREQ(name, "D1");
}

// If each array were compared with all those around it, this would take minutes.
TEST_F(Writer, PostScriptOfDeeplyNestedArrays) {
    // With this depth, comparing each array with all those around it would take about 150000 *
    // 150000 / 2, or 11 billion, comparisons.
    const size_t depth = 150000;
    const std::string text = std::string(depth, '[') + std::string(depth, ']');
    const LumObj array = Parse(text);
    EXPECT_EQ(Written(array, [](LumObj obj, RTStm* stm) { LumObjWritePS(obj, stm, 2, false); }), text);
}

// If every object refers twice to the next one, writing all of them out would take forever.
TEST_F(Writer, PostScriptOfAWebOfReferencesEnds) {
    LumObj next = LumNewInteger(doc, true, 1);
    // Each round doubles the output, so the integer would be written 2^60 times. No array contains
    // itself, so writing null for a cycle cannot end this, and the error has to.
    for (int i = 0; i < 60; i++) {
        LumObj array = LumNewArray(doc, true, 2);
        LumArrayPut(array, 0, next);
        LumArrayPut(array, 1, next);
        next = array;
    }
    EXPECT_RAISES(kErrorTooManyElements, LumObjWritePS(next, RTStmPtr(RTNullStmOpen()).get(), 2, false));
}

} // namespace
