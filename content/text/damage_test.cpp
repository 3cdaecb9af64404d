/*
 * Draws pages whose content, fonts, CMap and Type 3 glyphs are damaged, and checks that each run
 * ends with its states unwound and can be repeated with the same result. Every round assembles a
 * new page from the strings below, draws it, then draws it again and compares error and picture.
 */
#include "content/text/test_text.h"
#include "objects/test_damage.h"

namespace {

// The strings in mode 7 become a clip at the first ET, so the rectangle after it is filled only
// inside their glyphs. The last text object is turned by 45 degrees and shows c, which gets no
// glyph stream.
const std::string kContents = "BT /F 12 Tf 1 0 0 1 5 15 Tm 2 Tc 1 Tw 90 Tz 1 Ts 12 TL [(some)-250(text)] TJ "
                              "(more \\(text\\)) ' 1 2 (a b) \" "
                              "2 Tr 0.5 w /G 14 Tf (\\202\\240\\203A x) Tj 7 Tr /H 9 Tf 5 5 Td <0041> Tj /F "
                              "20 Tf (clip) Tj ET 0 0 60 40 re f "
                              "0 Tr BT 0.7 0.7 -0.7 0.7 20 10 Tm /I 9 Tf (abcab) Tj T* 3 Tr (a) Tj ET";
// The order is that of `names` in the test. The third font lacks its encoding and the fourth its
// glyphs, which are added in each round.
const std::string kFonts[] = {
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FirstChar 32 /Widths [ 300 400 500 ] >>",
    "<< /Type /Font /Subtype /Type0 /BaseFont /J /Encoding /90ms-RKSJ-V /DescendantFonts [ << /Type /Font "
    "/Subtype /CIDFontType0 /BaseFont /J /DW 900 /W2 [ 1 50 -1000 500 880 ] /W [ 1 [ 500 600 ] 7 900 300 ] "
    "/CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >> >> ] >>",
    "<< /Type /Font /Subtype /Type0 /BaseFont /K /DescendantFonts [ << /Type /Font /Subtype /CIDFontType2 "
    "/BaseFont /K /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> >> ] >>",
    "<< /Type /Font /Subtype /Type3 /FontMatrix [ .001 0 0 .001 0 0 ] /FontBBox [ 0 0 0 0 ] /FirstChar 97 "
    "/Widths [ 900 800 ] /Encoding << /Differences [ 97 /a /b /c ] >> /CharProcs << >> >>"};
// Code 8150 is mapped twice: the range gives it 633 + 16 = 649, the single character 7.
const std::string kCMap =
    "/H usecmap 2 begincodespacerange <00> <80> <8140> <9FFC> endcodespacerange 1 usefont "
    "2 begincidrange <8140> <817E> 633 <20> <7E> 1 endcidrange 1 begincidchar <8150> 7 endcidchar "
    "1 beginnotdefrange <00> <1F> 1 endnotdefrange endcmap";
const std::string kGlyph = "900 0 0 0 700 700 d1 0 0 700 700 re f q BT /F 500 Tf (ab) Tj ET Q";

class DamagedText : public TextTest {
protected:
    Damage damage{" q", " Q "};
};

TEST_F(DamagedText, IsDrawnToItsEnd) {
    SetPort(60, 40);
    const int rounds = Damage::Rounds(150);
    int drawn = 0;
    for (int round = rounds; round > 0; round--) {
        const LumObj page = Page(damage.To(kContents)), dicts = LumNewDict(doc, false, 4);
        const char* const names[] = {"F", "G", "H", "I"};
        // Fonts that cannot be parsed are left out.
        for (size_t i = 0; i < 4; i++)
            RTIgnoreErrors([&] {
                // Only odd rounds damage the font dictionaries, so that even rounds get past them
                // to the damaged streams.
                const LumObj font = Parse(round % 2 ? damage.To(kFonts[i]) : kFonts[i]);
                if (i == 2) LumDictPut(font, atom::Encoding, Stream(damage.To(kCMap)));
                LumDictPut(dicts, RTAtomFromString(names[i]), font);
            });
        // The damaged Type 3 font may be absent or have lost its CharProcs.
        RTIgnoreErrors([&] {
            const LumObj glyphs = LumDictGet(LumDictGet(dicts, RTAtomFromString("I")), atom::CharProcs);
            LumDictPut(glyphs, RTAtomFromString("a"), Stream(damage.To(kGlyph)));
            LumDictPut(glyphs, RTAtomFromString("b"), Stream(damage.To(kGlyph)));
        });
        LumDictPut(LumDictGet(page, atom::Resources), atom::Font, dicts);

        // The divisors 2, 3 and 5 have no common factor, so 30 successive rounds meet every
        // combination of these settings with whole and damaged fonts.
        PDGetDrawPreferences()->antialiasLevel = round % 3;
        PDGetDrawPreferences()->greekLevel = round % 5 == 0 ? 9 : 0;
        const std::string error = DrawText(page), picture = Picture();
        // Unbalanced q and Q in the content must not leave states behind, neither in the machine
        // nor in the port.
        EXPECT_EQ(machine->states->Depth(), 1);
        EXPECT_EQ(DRWCurrentGStateLevel(port->port), 0);
        EXPECT_EQ(DrawAgain({.textServer = server.get()}), error);
        EXPECT_EQ(Picture(), picture) << round;
        drawn += picture.find_first_not_of(".|") != picture.npos;
    }
    // Without this, damage that left every page blank would pass unnoticed.
    EXPECT_GT(drawn, rounds / 2);
}

} // namespace
