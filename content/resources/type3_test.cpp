#include "content/resources/type3.h"

#include "content/test_page.h"

namespace {

class Type3 : public PageTest {
protected:
    void SetUp() override {
        PageTest::SetUp();
        Open(Page("q Q"));
    }

    PDFont* Font(const std::string& entries) {
        const LumObj dict =
            Parse("<< /Type /Font /Subtype /Type3 /FontMatrix [ .01 0 0 .01 0 0 ] " + entries + " >>");
        return PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, dict, kNoAtom));
    }
    bool Load(PDFont* font, const char* codes) {
        reports.clear();
        return PDTextLoadFont(machine, font, reinterpret_cast<const uint8_t*>(codes), int(strlen(codes)));
    }
};

TEST_F(Type3, CompilesEachGlyphWhenItIsFirstShown) {
    const std::string encoding = "/Encoding << /Differences [ 97 /square /bar /none ] >> ";
    PDFont* font = Font(encoding + "/CharProcs << >> /Resources << >>");
    const LumObj glyphs = LumDictGet(PDFontGetLumObj(font), atom::CharProcs);
    const LumObj square = Stream("100 0 d0 0 0 50 50 re f");
    LumDictPut(glyphs, RTAtomFromString("square"), square);
    LumDictPut(glyphs, RTAtomFromString("bar"), Stream("100 0 d0 0 -50 10 200 re f"));

    EXPECT_TRUE(Load(font, "aaz"));
    const PDType3Rec* rec = PDType3GetRec(font);
    const PDContentMachine* first = rec->glyphs['a'].machine.get();
    EXPECT_TRUE(first && !rec->glyphs['b'].machine && !rec->glyphs['z'].machine);
    EXPECT_TRUE(Load(font, "abc"));
    EXPECT_EQ(rec->glyphs['a'].machine.get(), first);
    EXPECT_TRUE(rec->glyphs['b'].machine && !rec->glyphs['c'].machine);
    EXPECT_EQ(reports, "");
}

TEST_F(Type3, AFontThatCannotBeUsedIsReportedOnce) {
    const std::string encoding = "/Encoding << /Differences [ 97 /a ] >> ";
    for (const std::string& entries :
         {std::string("/CharProcs << >>"), encoding, encoding + "/CharProcs [ ]"}) {
        PDFont* font = Font(entries);
        EXPECT_FALSE(Load(font, "a"));
        EXPECT_EQ(reports, "20070010()");
        EXPECT_FALSE(Load(font, "a"));
        EXPECT_EQ(reports, "");
    }
}

TEST_F(Type3, AFontCanFailInsideOneOfItsGlyphs) {
    PDFont* font = Font("/Encoding << /Differences [ 97 /a /b ] >> /CharProcs << >>");
    const LumObj dict = PDFontGetLumObj(font);
    LumDictPut(LumDictGet(dict, atom::CharProcs), RTAtomFromString("a"), Stream("0 0 d0"));
    ASSERT_TRUE(Load(font, "a"));
    LumDictPut(dict, atom::CharProcs, Parse("[ ]"));
    const uint8_t code = 'b';
    EXPECT_FALSE(PDTextLoadFont(PDType3GetRec(font)->glyphs['a'].machine.get(), font, &code, 1));
    EXPECT_EQ(reports, "20070010()");
}

} // namespace
