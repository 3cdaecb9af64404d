/*
 * Tests LumDocRebuild through Open(text, true). The texts get there because opening them normally
 * fails: their cross-reference data is missing or wrong, or their Root has no page tree, which
 * LumDocOpen demands when it may repair a file. The results are then compared as text with
 * Objects, as stream data with Data, or by looking at the Root, its pages and the error code.
 * Several texts stop in the middle of an object or a trailer, because the search has to decide
 * what such an end is worth.
 */
#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"
#include "objects/test_document.h"
#include "objects/test_file.h"

using namespace objects;

namespace {

class Repair : public DocumentTest {
protected:
    // Writes all objects from number 1 on, one per line. Numbers without an object show up as
    // "null", and of a stream only the dictionary is written.
    std::string Objects() {
        std::string all;
        for (int i = 1; i < LumDocGetNumIndirectObjects(doc); i++) {
            LumObj obj = LumDocGetObject(doc, i);
            all += Text(LumObjIs(obj, kLumStream) ? LumStreamDict(obj) : obj) + "\n";
        }
        return all;
    }
    // The buffer is large enough for the cases below, whose longest data has 22 bytes.
    std::string Data(int32_t number) {
        char data[100];
        return {data, size_t(LumStreamGetData(LumDocGetObject(doc, number), data, sizeof data))};
    }
};

TEST_F(Repair, FindsWhatAnUpdateHasLeft) {
    TestFile file;
    file.Add({{1, "<< /A 2 0 R >>"}, {2, "(old)"}, {3, "(kept)"}, {4, "(deleted)"}},
             "/Root 3 0 R /ID [(1)(2)]");
    std::string good = file.text;
    file.Add({{2, "(new)"}}, "/Root 1 0 R /Info << /Title (x) >>");
    std::string text = file.text;
    // The new lines say that object 4 was deleted, and that object 7 is in use at position 999,
    // although the file has no such object. Both numbers become free, and 7 raises the number of
    // objects to 8.
    text.insert(text.rfind("2 1\n"), "4 1\n0000000000 00001 f \n7 1\n0000000999 00000 n \n");
    // The additional digit makes the last position wrong, so that the file has to be searched.
    text.insert(text.rfind("startxref\n") + 10, "9");

    EXPECT_RAISES(kErrorDamaged, Open(text, false));
    Open(text, true);
    EXPECT_TRUE(LumDocWasRebuilt(doc));
    EXPECT_EQ(LumDocGetNumIndirectObjects(doc), 8);
    EXPECT_EQ(LumObjGetID(LumDocGetRoot(doc)), 1);
    EXPECT_EQ(Text(LumDictGet(LumDocGetInfoDict(doc), atom::Title)), "(x)");
    EXPECT_EQ(Objects(), "1 0 obj|<< |/A 2 0 R |>> |endobj|\n2 0 obj|(new)|endobj|\n3 0 obj|(kept)|endobj|\n"
                         "null \nnull \nnull \nnull \n");
    // The numbers 5 and 6 appear nowhere in the file, so they are not used. 4 and 7 are free, and get a new
    // generation.
    for (auto [number, generation] : {std::pair(4, 1), {7, 1}, {8, 0}}) {
        LumObj obj = LumNewInteger(doc, true, 0);
        EXPECT_EQ(LumObjGetID(obj), number);
        // The generation is in the upper 16 bits. For 4 it comes from the line of the deleted
        // object; for 7 it is the 0 of its line plus 1. Number 8 is new and starts at 0.
        EXPECT_EQ(obj.head >> 16, uint32_t(generation));
    }
}

TEST_F(Repair, AnObjectThatWasCutOffDoesNotReplaceItsOldVersion) {
    const std::string start = "%PDF-1.3\n1 0 obj << /A 1 >> endobj\ntrailer << /Root 1 0 R >>\n%%EOF\n";
    for (const char* end : {"1 0 obj", "1 0 obj << /B", "1 0 obj << /Length 9 >> stream\nabc"}) {
        const std::string text = start + "2 0 obj (new) endobj\n" + end;
        Open(text, true);
        // Object 2 comes before the cut and stays. Only the last object found, number 1, goes back
        // to its earlier entry.
        EXPECT_EQ(Objects(), "1 0 obj|<< |/A 1 |>> |endobj|\n2 0 obj|(new)|endobj|\n") << end;
    }
    // These objects are complete. Only "endobj" is missing.
    for (const char* end :
         {"<< /B 1 >>\nstartxref\n9\n%%EOF", "<< /B 1 /Length 3 >> stream\nabc\nendstream\n"}) {
        const std::string text = start + "2 0 obj << /A 1 >> endobj\n2 0 obj " + end;
        Open(text, true);
        // B is only in the second version of object 2, so its presence shows that RestoreCutOff
        // did not bring back the first.
        EXPECT_TRUE(LumDictKnown(LumDocGetObject(doc, 2), RTAtomFromString("B"))) << end;
    }
}

TEST_F(Repair, TakesTheLastTrailerThatLeadsSomewhere) {
    const std::string start = "%PDF-1.3\n1 0 obj << /A 1 >> endobj\ntrailer << /Root 1 0 R /ID [(a)(b)] >>\n";
    for (const char* more :
         {"", "trailer << /Size 5 >>", "trailer << /Root 2 0 R >>", "trailer [", "trailer <<", "trailer",
          "xref 0 9 trailer <<", "trailer << /Root 1 0 R /Root >>"}) {
        std::string text = start + more;
        Open(text, true);
        // ReadTrailer goes backwards and passes over each added trailer, as none leads to a Root
        // that is a dictionary. The file has no pages either, so FindRoot leaves the Root of the
        // first trailer in place.
        EXPECT_EQ(Text(LumDocGetRoot(doc)), "1 0 obj|<< |/A 1 |>> |endobj|") << more;
        EXPECT_TRUE(LumDocGetID(doc, nullptr, nullptr, nullptr, nullptr)) << more;
    }
    // Without a trailer and without pages, nothing shows what the document is.
    for (const char* text :
         {"%PDF-1.3\n1 0 obj << /Type /Catalog >> endobj\n", "%PDF-1.3\n    ", "%PDF-1.3\ntrailer <<",
          "%PDF-1.3\n1 0 obj <<>>stream\nabc\ntrailer << /Root 1 0 R >>"}) {
        // The four spaces in the second text bring it to 13 bytes. With fewer than 12, LumDocOpen
        // would raise kSyntaxTooShort before any search.
        std::string kept = text;
        EXPECT_RAISES(kErrorRepairFailed, Open(kept, true)) << text;
    }
}

TEST_F(Repair, FindsThePagesWithoutATrailer) {
    const std::string page = "3 0 obj << /Type /Page /A 1 >> endobj\n4 0 obj << /Type/Page /A 2 >> endobj\n";
    const std::string tree = "2 0 obj << /Type /Pages /Kids [ 3 0 R ] >> endobj\n";
    const struct {
        std::string text;
        const char* pages;
    } cases[] = {
        {page + tree + "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\ntrailer << /Ro", "3 0 R "},
        {page + tree + "1 0 obj << /Type /Catalog /Pages 9 0 R >> endobj\ntrailer << /Root 1 0 R >>",
         "3 0 R "},
        {page + tree + "1 0 obj << /Type /Cat", "3 0 R "},
        {page + "2 0 obj << /Length 9 >> stream\nabc", "3 0 R 4 0 R "},
        {page + page, "3 0 R 4 0 R "},
    };
    for (const auto& each : cases) {
        const std::string text = "%PDF-1.3\n" + each.text;
        Open(text, true);
        // In the first three cases the old tree is found and kept as it is, so page 4 is not added
        // to its Kids. In the last two there is no tree, and FindPages lists the pages in file
        // order, each number once even if the page occurs twice.
        const LumObj kids = LumDictGet(LumDictGet(LumDocGetRoot(doc), atom::Pages), atom::Kids);
        std::string pages;
        for (int i = 0; i < LumArrayLength(kids); i++) pages += Written(LumArrayGet(kids, i), LumObjWriteRef);
        EXPECT_EQ(pages, each.pages) << text;
    }
    const std::string encrypted = "%PDF-1.3\n" + page + "5 0 obj << /Filter /Standard /V 1 >> endobj\n";
    // The pages could be listed as above, but the file counts as encrypted and has no trailer, so
    // LumDocRebuild gives up before it calls FindRoot.
    EXPECT_RAISES(kErrorRepairFailed, Open(encrypted, true));
}

TEST_F(Repair, TellsCrossReferenceStreamsFromDamage) {
    const std::string start =
        "%PDF-1.5\n1 0 obj << /Type /Catalog >> endobj\n"
        "2 0 obj << /Type/XRef /Root 1 0 R /Length 3 >> stream\nabc\nendstream endobj\n";
    // Position 45 is the start of object 2, the cross-reference stream. In the second text, the
    // trailer names a Root that does not exist.
    for (const char* end : {"startxref\n45\n%%EOF\n", "trailer << /Root 9 0 R >>"}) {
        std::string text = start + end;
        EXPECT_RAISES(kErrorNoXrefTable, Open(text, true)) << end;
    }
    std::string encrypted = start;
    encrypted.insert(encrypted.find("/Type/XRef"), "/Encrypt 3 0 R ");
    encrypted.insert(encrypted.find("2 0 obj"), "3 0 obj << /Filter /Standard >> endobj\n");
    EXPECT_RAISES(kErrorNoXrefTable, Open(encrypted, true));
    // LumDocRebuild stores this dictionary before it raises the error, so it can be read although
    // opening has failed.
    EXPECT_TRUE(LumObjIs(LumDocGetEncryptDict(doc), kLumDict)); // needed to ask for the password
    // A trailer whose Root exists is enough, even if the file also has a cross-reference stream.
    std::string updated = start + "trailer << /Root 1 0 R >>";
    Open(updated, true);
    EXPECT_EQ(LumObjGetID(LumDocGetRoot(doc)), 1);
}

TEST_F(Repair, DataOfStreamsIsNoText) {
    const struct {
        const char *object, *data;
    } cases[] = {
        {"1 0 obj << /Length 3 >>\nstream\nabc\nendstream\nendobj", "abc"},
        {"1 0 obj<</Length 30>>stream\r\nabc\nendstream\nendobj", "abc"},
        {"1 0 obj << /Length 2 0 R >> stream\n(\n1 0 obj\nendstream\nendobj", "(\n1 0 obj"},
        {"1 0 obj << /Length 9 >> stream\nendstream endobj", ""},
        {"1 0 obj << /Length 9 >> stream\nabcendstream\nendobj", "abc"},
        {"1 0 obj << >> stream\nabcendstream\nmore\nendstream\nendobj", "abcendstream\nmore"},
        // Here "endstream" was lost.
        {"1 0 obj << /Length 3 >> stream\nabc\nendobj\n4 0 obj << >> stream\ndef\nendstream\nendobj", "abc"},
        {"1 0 obj << >> stream\nabc\n4 0 obj << >> stream\ndef\nendstream\nendobj", "abc"},
        // Here only the stated length shows where the data ends.
        {"1 0 obj << /Length 22 >> stream\nendstream\nendobj\n2 0 \nendstream\nendobj",
         "endstream\nendobj\n2 0 \n"},
    };
    for (auto& [object, data] : cases) {
        std::string text =
            std::string("%PDF-1.3\n") + object + "\n3 0 obj << >> endobj trailer << /Root 3 0 R >>";
        Open(text, true);
        // A wrong or missing Length does not matter as long as "endstream" shows the end; the line
        // break before it is not data. Text in the data that looks like "1 0 obj" must not replace
        // the real object 1.
        EXPECT_EQ(Data(1), data) << object;
        // Object 3 and the trailer come after the stream, so this shows that the search went on at
        // the right place.
        EXPECT_TRUE(LumObjIs(LumDocGetRoot(doc), kLumDict)) << object;
    }
    // Keywords are also found on the border between two pieces of the file.
    for (int length : {65500, 65510, 65520, 65525, 65530, 65535, 65540}) {
        // The data starts at position 40, so "endstream" begins between 65541 and 65581, depending
        // on the length. The stated Length of 1 is wrong each time.
        std::string data(size_t(length), 'x');
        std::string text = "%PDF-1.3\n1 0 obj << /Length 1 >> stream\n" + data +
                           "\nendstream endobj 3 0 obj << >> endobj trailer << /Root 3 0 R >>";
        Open(text, true);
        EXPECT_EQ(LumStreamLength(LumDocGetObject(doc, 1)), length);
    }
}

TEST_F(Repair, SectionsThatAreOneOffDeleteNothing) {
    TestFile file;
    file.Add({{1, "<< /A 2 0 R >>"}, {2, "(x)"}}, "/Root 1 0 R");
    // The line of object 0 now seems to belong to object 1, and that of object 2 to a number 3.
    // Object 1 was found, so the generation 65535 does not delete it. Number 3 was not found and
    // becomes free, which gives the "null" at the end.
    file.text.replace(file.text.find("0 3\n"), 4, "1 3\n");
    Open(file.text, true);
    EXPECT_EQ(Objects(), "1 0 obj|<< |/A 2 0 R |>> |endobj|\n2 0 obj|(x)|endobj|\nnull \n");
}

} // namespace
