/*
 * Tests the table "PDModel" as plug-ins see it. The first test looks at its versions, its empty
 * and filled entries, and its life between PDInitialize and PDShutdown. The second loads a plug-in
 * that reads a document and describes it as text, which must match line by line.
 */
#include "docmodel/test_model.h"
#include "support/extensions/test_plugin.h"

namespace {

using Table = ModelTest;

HFT Find(const char* name, int32_t version) {
    return RTGetHFTByNameAndVersion(RTAtomFromString(name), version);
}

TEST_F(Table, IsServedBetweenStartAndEnd) {
    // The second round shows that the table returns after a restart, and that entry 1 is empty
    // again although the first round replaced it.
    for (int round = 0; round < 2; round++) {
        const HFT table = Find("PDModel", 0x20002);
        ASSERT_NE(table, nullptr);
        // A request for an older version gets the same table, but a newer one than 0x20002 gets
        // null.
        EXPECT_EQ(Find("PDModel", 0x10000), table);
        EXPECT_EQ(Find("PDModel", 0x20003), nullptr);
        EXPECT_FALSE(HFTSelectorIsValid(table, 299));
        int filled = 0;
        // Entries that can't be replaced count as filled. The other 73 of the 298 are empty, like
        // entry 1, and raise kErrorObsoleteEntry when called.
        for (int32_t selector = 1; selector <= 298; selector++)
            filled += !HFTEntryIsReplaceable(table, selector);
        EXPECT_EQ(filled, 225);

        EXPECT_RAISES(kErrorObsoleteEntry, reinterpret_cast<void (*)()>(table[1])());
        void* replacement = reinterpret_cast<void*>(+[] {});
        EXPECT_RAISES(kErrorNotReplaceable, HFTReplaceEntry(table, 83, replacement, 0));
        // An error code of 0 stands for no error: an empty entry accepts a replacement, unlike
        // entry 83.
        EXPECT_RAISES(0, HFTReplaceEntry(table, 1, replacement, 0));

        PDShutdown();
        EXPECT_EQ(Find("PDModel", 0x20002), nullptr);
        PDInitialize();
    }
}

TEST_F(Table, LetsAPlugInOfAnotherProjectReadADocument) {
    Write("a.pdf",
          FileText(
              {{1, "<< /Pages 2 0 R >>"},
               {2, "<< /Kids [3 0 R] /Count 1 >>"},
               {3, "<< /Parent 2 0 R /MediaBox [0 0 300 200] /Contents 4 0 R /Resources 5 0 R "
                   "/Annots [<< /Subtype /Text /Rect [0 0 9 9] /Contents (Hello) >>] >>"},
               {4, TestStream("", "BT /F 10 Tf 10 50 Td [(first ) -500 (wanted)] TJ ET 1 2 3 4 re B "
                                  "BI /W 2 /H 1 /BPC 8 /CS /G ID xy EI /Form Do 9 0 0 9 0 0 cm /Image Do")},
               {5, "<< /Font << /F << /Subtype /Type1 /BaseFont /Times-Roman >> "
                   "/T << /Subtype /Type3 /CharProcs << /square 6 0 R >> >> >> "
                   "/XObject << /Form 7 0 R /Image 8 0 R >> >>"},
               {6, TestStream("", "7 0 d0 0 0 5 5 re f")},
               {7, TestStream("/Subtype /Form /BBox [0 0 20 30]", "0 0 8 9 re S")},
               {8, TestStream("/Subtype /Image /Width 3 /Height 1 /BitsPerComponent 8 "
                              "/ColorSpace /DeviceGray /Filter /ASCIIHexDecode",
                              "616263>")}}));
    RTExtensionHandler handler = {.load = LoadPlugIn};
    RTRegisterExtensionHandlerByName(atom::PlugInFile, &handler);
    RTExtensionNew(atom::PlugInFile, reinterpret_cast<RTWord>("ReaderPlugin"));
    RTExtensionMgrInitAllExtensions(nullptr, nullptr, 0);
    // The plug-in offers a table of its own, which can be found only after the extensions are
    // initialized.
    const HFT reader = Find("Reader", 1);
    ASSERT_NE(reader, nullptr);

    char text[1000];
    const auto describe = reinterpret_cast<void (*)(const char*, char*, int32_t)>(reader[1]);
    describe(platform::DrivePath(folder + "/a.pdf").c_str(), text, sizeof text);
    RTExtensionMgrUnloadAllExtensions(nullptr, nullptr, 0);
    // Many values can be traced to the file above. The -500 between the strings moves the second
    // one by 0.5, "1 2 3 4 re" gives the rectangle 3 4, "7 0 d0" the glyph width 7, and the
    // hexadecimal data 616263 is decoded to abc.
    EXPECT_STREQ(text, R"(pages 1 300 200
annotation Text Hello
it can't be moved
string first  Times-Roman 0
string wanted Times-Roman 0.5
rectangle 3 4
painted 6
inline image 2 1 xy
do Form 30
do Image 9
font F Type1
font T Type3
glyph square
width 7
rectangle 5 5
painted 4
xobject Form 12
rectangle 8 9
painted 2
xobject Image 7
data abc
Times-Roman a 444 0
word first
word wanted
selected wanted 10
selected first 10
)");
}

} // namespace
