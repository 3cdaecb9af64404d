// In this test, fontconfig finds only two fonts, which have multiple masters. The URW fonts are found without
// it.
#include "fonts/glyphs/text_server.h"
#include "fonts/programs/test_type1.h"
#include "fonts/test_fonts.h"
#include "objects/test_file.h"

#include <bit>
#include <filesystem>
#include <fstream>

namespace {

// The suite writes two generated fonts and a fontconfig configuration into a temporary folder. The
// helpers then measure what comes out: Stem counts the ink of a drawn letter, Advance asks for its
// width, and DrawnWith names the program that was chosen.
class Masters : public FontTest {
protected:
    static void SetUpTestSuite() {
        folder = testing::TempDir() + "masters-XXXXXX";
        // mkdtemp replaces the X characters in place, so `folder` holds the real path from here
        // on. The files can only be written after this.
        ASSERT_TRUE(mkdtemp(folder.data()));
        for (const std::string name : {"TextMM", "AnySansMM"})
            std::ofstream(folder + "/" + name + ".pfa") << MakeMultipleMaster(name);
        std::ofstream(folder + "/fonts.conf") << "<fontconfig><dir>" << folder << "</dir><cachedir>" << folder
                                              << "/cache</cachedir></fontconfig>";
        // fontconfig reads this variable when it loads its configuration, so it must be set before
        // a test looks for a font.
        setenv("FONTCONFIG_FILE", (folder + "/fonts.conf").c_str(), 1);
    }
    static void TearDownTestSuite() { std::filesystem::remove_all(folder); }

    // Returns the width of a letter's bar as it is drawn, in thousandths of an em.
    static double Stem(PDFont* font, char letter, const FSSampling& sampling = {4, 4}, int size = 250) {
        const FixedPoint advance = {};
        FSTextMask mask;
        mask.Begin(sampling, {0, 0, 2000, 2000});
        // The matrix flips the y axis and moves the baseline to `size`. So the em above the
        // baseline lands between 0 and `size`, which stays inside the area of 2000 for the sizes
        // used here.
        mask.Add({font,
                  reinterpret_cast<const uint8_t*>(&letter),
                  1,
                  {IntToFixed(size), 0, 0, -IntToFixed(size), 0, IntToFixed(size)},
                  &advance});
        const Rect16& box = mask.Box();
        const int rowBytes = box.right - box.left, height = box.top - box.bottom;
        std::vector<uint8_t> rows(size_t(rowBytes * height));
        mask.Paint(rows.data(), box, rowBytes);
        // One row through the middle of the letter is enough, because the bar crosses it. A stem
        // of 100 at a size of 250 covers 25 pixels, and 25 * 1000 / 250 gives 100 again.
        double pixels = 0;
        for (uint8_t byte : std::span(rows).subspan(size_t(height / 2 * rowBytes), size_t(rowBytes)))
            pixels += sampling.IsGray() ? byte / 255.0 : std::popcount(byte);
        return pixels * 1000 / size;
    }
    static double Advance(PDFont* font, char letter) {
        Fixed width = 0;
        EXPECT_TRUE(FSGetGlyphWidth(font, reinterpret_cast<const uint8_t*>(&letter), 1, &width));
        return FixedToDouble(width) * 1000;
    }
    static std::string DrawnWith(PDFont* font) {
        char name[64];
        RTAtom kind;
        // The result is dropped. The call is there so that a program is chosen before its name is
        // asked for.
        PDFontGetRef(font);
        FSGetFontInfo(font, name, sizeof name, &kind);
        return name;
    }

    PDFont* Missing(const std::string& name, int stem, int widthOfI, int widthOfL) {
        return Font("/Subtype /Type1 /BaseFont /" + name + " /Encoding << /Differences [65 /I /l] >> " +
                    "/FirstChar 65 /Widths [" + std::to_string(widthOfI) + " " + std::to_string(widthOfL) +
                    "] /FontDescriptor << /Flags 32 /StemV " + std::to_string(stem) + " >>");
    }

    static inline std::string folder;
};

TEST_F(Masters, AreDrawnAtTheDesignInTheirName) {
    const struct {
        const char *font, *embedded; // `embedded` is null if the installed font is used
        // In this table the stem is a fifth of the weight, and the advance is the width plus a
        // fifteenth of the weight above 200. For 350_500 that is 70 and 500 + 150 / 15 = 510.
        int stem, advance;
    } kCases[] = {
        {"OwnMM_200_300_", "OwnMM", 40, 300},
        {"ABCDEF+OwnMM_800_BD_700_EX", "OwnMM", 160, 740},
        {"OwnMM_350_500", "OwnMM", 70, 510},
        {"OwnMM_9999_-5_", "OwnMM", 160, 340},          // beyond the weights and widths of the masters
        {"OwnMM", "OwnMM", 100, 520},                   // the default design
        {"OwnMM_200_", "OwnMM", 100, 520},              // too few numbers, so the default design is used
        {"OwnMM_200_300_", "OwnMM_500_500_", 100, 520}, // the embedded program is an instance already
        {"TextMM_350_500_", nullptr, 70, 510},
        {"TextMM#20800#20300", nullptr, 160, 340},
    };
    for (const auto& one : kCases) {
        SCOPED_TRACE(one.font);
        const std::string entries = "/Subtype /MMType1 /BaseFont /" + std::string(one.font);
        const std::string program = MakeMultipleMaster(one.embedded ? one.embedded : "");
        PDFont* font = !one.embedded
                           ? Font(entries)
                           : Font(entries, "/Flags 32", atom::FontFile,
                                  {reinterpret_cast<const uint8_t*>(program.data()), program.size()});
        EXPECT_NEAR(Advance(font, 'I'), one.advance, 1);
        EXPECT_NEAR(Stem(font, 'I'), one.stem, 2);
        // At a size of 250 a pixel is 4 units wide, so fitting edges to whole pixels can shift the
        // stem by a few units. At 1000 a pixel is only one unit.
        EXPECT_NEAR(Stem(font, 'I', {1, 1}), one.stem, 6) << "with hints";
        EXPECT_NEAR(Stem(font, 'I', {1, 1}, 1000), one.stem, 2) << "too large for the engine's bitmaps";
    }
}

// Scaling the glyphs to the right width would also change their stems.
TEST_F(Masters, ImitateMissingFontsGlyphByGlyph) {
    // Both fonts are drawn in turn from the same installed program. A glyph cached for one must
    // not be found for the other.
    PDFont *light = Missing("Unheard", 50, 330, 690), *bold = Missing("Unheard-Bold", 150, 340, 700);
    EXPECT_EQ(DrawnWith(light), "AnySansMM");
    for (char letter : {'A', 'B'}) {
        for (const FSSampling& sampling : {FSSampling{4, 4}, FSSampling{1, 1}}) {
            EXPECT_NEAR(Stem(light, letter, sampling), 50, 6);
            EXPECT_NEAR(Stem(bold, letter, sampling), 150, 6);
        }
    }
    EXPECT_NEAR(Advance(light, 'A'), 330, 1);
    EXPECT_NEAR(Advance(light, 'B'), 690, 1);
    // With a stem of 80, the narrowest design has an advance of about 313, so 160 needs scaling.
    // The stem is not checked here for that reason.
    EXPECT_NEAR(Advance(Missing("Unheard", 80, 160, 0), 'A'), 160, 6) << "scaled where the masters end";
    EXPECT_NEAR(Advance(Font("/Subtype /Type1 /BaseFont /Unheard"), 'I'), 520, 1) << "no widths are given";

    EXPECT_EQ(DrawnWith(Missing("Arial", 80, 300, 300)), "NimbusSans-Regular");
    // The flags are the same as for the other missing fonts, so only the name can lead to a serif
    // font.
    EXPECT_EQ(DrawnWith(Missing("UnheardSerif", 80, 300, 300)), "NimbusRoman-Regular");
}

// If the widths in the document are damaged, those of the substitute are used. So the substitute must be
// created without knowing any widths.
TEST_F(Masters, ImitateFontsWhoseWidthsAreDamaged) {
    TestFile file;
    file.Add({{1, "<< /Font 2 0 R >>"},
              {2, "<< /Subtype /Type1 /BaseFont /Unheard /FirstChar 73 /Widths [300 4?0 500] >>"}},
             "/Root 1 0 R");
    Open(file.text);
    LumDocSetDamageProc(doc, [](LumDoc*, int32_t, RTErrorCode) {});
    // The new table is stored in `fonts` before the old one is freed, and it belongs to the
    // document that was just opened.
    PDDocDisposeFontList(std::exchange(fonts, PDDocNewFontList(nullptr, doc)));
    PDFont* font = Font(LumDictGet(LumDocGetRoot(doc), atom::Font));
    EXPECT_EQ(DrawnWith(font), "AnySansMM");
    EXPECT_NEAR(Advance(font, 'I'), 520, 1);
}

// The stems run from 45 to 103. The second size needs new bitmaps for fonts that were last used
// many fonts ago, so their mixtures of the masters must still be right by then.
TEST_F(Masters, FindTheirWeightsAgainAfterEviction) {
    std::vector<PDFont*> many;
    for (int i = 0; i < 30; i++) many.push_back(Missing("Unheard", 45 + 2 * i, 400, 600));
    for (int size : {250, 300})
        for (int i = 0; i < 30; i++)
            for (char letter : {'A', 'B'})
                EXPECT_NEAR(Stem(many[size_t(i)], letter, {4, 4}, size), 45 + 2 * i, 2);
}

} // namespace
