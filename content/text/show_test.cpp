/*
 * Runs small pages and compares where their strings and glyphs land with positions worked out by
 * hand. Most tests collect places through a word procedure, and one collects single glyphs
 * instead. Another compares the errors and reports of misplaced operators. The fixture runs each
 * page twice, so that measuring a text and reusing its record must give the same places.
 */
#include "content/text/glyph_places.h"
#include "content/text/test_text.h"

#include <cmath>

namespace {

class ShownText : public TextTest {
protected:
    // Returns the position of each string that a word procedure receives, as "text h,v" in hundredths of a
    // unit.
    std::string Places(LumObj page) {
        Open(page);
        PDContentMachineSetWordProc(machine, AddPlace, reinterpret_cast<RTWord>(&places_));
        std::string first;
        for (int run = 0; run < 2; run++) { // the second run uses the stored widths
            // Each run must start with an empty list, or the second would be compared together
            // with the first.
            places_.clear();
            PDContentMachineReset(machine);
            const RTErrorCode error = RTTry([&] { PDContentMachineRun(machine, nullptr); });
            // An error is returned as text, so it shows up as a mismatch in the comparison.
            if (error) return Hex(error);
            if (run == 0) first = places_;
        }
        EXPECT_EQ(places_, first);
        return first;
    }
    // At size 10, each letter of the half-width font is 5 units wide. C after (AB) therefore
    // stands at 10 units, written as 1000.
    std::string Places(const std::string& text) {
        return Places(TextPage("BT /F 10 Tf " + text + " ET", {HalfWidths()}));
    }

private:
    static RTBool AddPlace(PDContentMachine*, const PDTextChunk* chunk, RTWord places) {
        const auto hundredths = [](double x) { return std::to_string(std::lround(x * 100)); };
        std::string& all = *reinterpret_cast<std::string*>(places);
        if (!all.empty()) all += ' ';
        // The length is passed explicitly because codes can contain zero bytes.
        all.append(reinterpret_cast<const char*>(chunk->text), size_t(chunk->length));
        // The origin belongs to the whole record. The offset separates the strings of an array.
        const DoublePoint place = chunk->record->origin + chunk->offset;
        all += ' ' + hundredths(place.h) + ',' + hundredths(place.v);
        // Returning false would stop the reports.
        return true;
    }
    std::string places_;
};

// Spacing is added per code before scaling: 150 Tz with 1 Tc gives 1.5 * 2 * (5 + 1) = 18 units.
// The large numbers exercise long moves: -70000 at size 10 puts B at 5 + 700 = 705 units. In the
// mirrored case, text runs left from 50, and two codes of 0.6 em at scale 10 lead to 38.
TEST_F(ShownText, StandsWhereTheStateSays) {
    struct {
        const char *text, *places;
    } constexpr kCases[] = {
        {"(AB) Tj (C) Tj", "AB 0,0 C 1000,0"},
        {"3 Tc (AB) Tj (C) Tj", "AB 0,0 C 1600,0"},
        {"2 Tw (A B) Tj (C) Tj", "A B 0,0 C 1700,0"},
        {"150 Tz 1 Tc (AB) Tj (C) Tj", "AB 0,0 C 1800,0"},
        {"5 Ts (A) Tj 0 Ts (B) Tj", "A 0,500 B 500,0"},
        {"[ (AB) 80 (C) ] TJ (D) Tj", "AB 0,0 C 920,0 D 1420,0"},
        {"[ -250 (A) -100 ] TJ (B) Tj", "A 250,0 B 850,0"},
        {"[ (A) 2000 (B) ] TJ (C) Tj", "A 0,0 B -1500,0 C -1000,0"},
        {"[ (A) -70000 (B) 40000.2 (C) ] TJ", "A 0,0 B 70500,0 C 31000,0"},
        {"/F 1 Tf [ (A) -626000 (B) ] TJ", "A 0,0 B 62650,0"},
        {"[ -500 -500 ] TJ (A) Tj", "A 1000,0"},
        {"50 Tz [ -1000 (A) -1000 (B) ] TJ", "A 500,0 B 1250,0"},
        {"1 0 0 1 3 4 Tm (A) Tj 0 -12 TD (B) Tj T* (C) Tj", "A 300,400 B 300,-800 C 300,-2000"},
        {"10 TL (A) Tj T* (B) Tj (C) ' 1 2 (D E) \" (F) Tj",
         "A 0,0 B 0,-1000 C 0,-2000 D E 0,-3000 F 2200,-3000"},
        {"0 2 -2 0 0 0 Tm (A) Tj 1 1 Td (B) Tj", "A 0,0 B -200,200"},
        {"-10 0 0 10 50 0 Tm /F 1 Tf 0.1 Tc (AB) Tj (C) Tj", "AB 5000,0 C 3800,0"},
        {"(A) Tj ET BT (B) Tj", "A 0,0 B 0,0"},
    };
    for (auto& one : kCases) EXPECT_EQ(Places(one.text), one.places) << one.text;
}

// The factor 0.1, the number 3.3 and the width 555.6 cannot be stored exactly in binary.
TEST_F(ShownText, DoesNotDriftFromTheNumbersOfTheDocument) {
    std::string text = "0.1 0 0 0.1 0 0 cm 10 0 0 10 0 0 cm BT /F 10 Tf 0.125 Tc 0 700 Td [";
    for (int i = 0; i < 100; i++) text += "(A) -3.3 ";
    Open(TextPage(text + "(A)] TJ ET", {Parse("<< /Subtype /Type1 /FirstChar 65 /Widths [555.6] >>")}));
    std::vector<PDGlyphPlace> places;
    auto take = [](PDContentMachine* running, const PDTextChunk* chunk, RTWord all) -> RTBool {
        // The procedure runs once for each of the 101 strings, but only the first call returns
        // glyphs, so none is counted twice.
        for (const PDGlyphPlace& place : PDTextGetGlyphPlaces(running, *chunk))
            reinterpret_cast<std::vector<PDGlyphPlace>*>(all)->push_back(place);
        return true;
    };
    PDContentMachineSetWordProc(machine, take, reinterpret_cast<RTWord>(&places));
    PDContentMachineRun(machine, nullptr);
    // Must stop the test on failure, because back() needs a list that is not empty.
    ASSERT_EQ(places.size(), 101u);
    EXPECT_NEAR(places.back().x, 555.6 + 3.3 + 12.5, 0.0005);
    EXPECT_NEAR(places.back().y, 700, 0.0005);
}

// The form selects no font and sets no spacing, so both come from the page at the time of each Do.
// C stands at 2 * (5 + 2) = 14 units in the first drawing and at 10 in the second.
TEST_F(ShownText, InAFormHasTheStateOfThePage) {
    const LumObj page = TextPage("BT /F 10 Tf 2 Tc ET /X Do 0 Tc /X Do", {HalfWidths()});
    AddResource(page, atom::XObject, "X",
                Stream("BT (AB) Tj (C) Tj ET", "/Subtype /Form /BBox [ 0 0 99 99 ]"));
    EXPECT_EQ(Places(page), "AB 0,0 C 1400,0 AB 0,0 C 1000,0");
    EXPECT_EQ(reports, "");
}

TEST_F(ShownText, RunsDownwardsInVerticalFonts) {
    const LumObj font =
        Parse("<< /Type /Font /Subtype /Type0 /BaseFont /V /Encoding /Identity-V /DescendantFonts [ "
              "<< /Type /Font /Subtype /CIDFontType2 /BaseFont /V /DW 1000 /DW2 [ 800 -900 ] "
              "/CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> >> ] >>");
    // The codes have two bytes and move 9 units down each. C stands at -18 - 1 = -19, D at -28,
    // and with 1 Tc E at -28 - 9 + 1 = -36. The places are pen positions, so the vertical origin
    // of 800 does not appear in them.
    const LumObj page =
        TextPage("BT /F 10 Tf [ (\\1A\\1B) 100 (\\1C) ] TJ 1 Tc (\\1D) Tj (\\1E) Tj ET", {font});
    EXPECT_EQ(Places(page), "\1A\1B 0,0 \1C 0,-1900 \1D 0,-2800 \1E 0,-3600");
}

TEST_F(ShownText, ReportsWhatIsOutOfPlace) {
    struct {
        const char *text, *result;
    } constexpr kCases[] = {
        {"BT (A) Tj ET", "2007000C()"},
        {"BT [ 5 (A) ] TJ ET", "2007000C()"},
        {"BT [ 5 () -9 ] TJ /F 9 Tf (A) Tj ET", ""},
        {"/F 9 Tf (A) Tj [ (A) ] TJ", "2007002F(Tj)2007002F(TJ)"},
        {"/F 9 Tf (A) ' 0 0 (A) \"",
         "2007002F(')2007002F(T*)2007002F(Tj)2007002F(\")2007002F(T*)2007002F(Tj)"},
        {"1 1 Td 1 1 TD 1 0 0 1 0 0 Tm T* ET",
         "2007002F(Td)2007002F(TD)2007002F(Tm)2007002F(T*)2007002F(ET)"},
        {"5 Tw 3 Tc 90 Tz 12 TL /F 9 Tf 1 Tr 2 Ts", ""},
        {"BT /F 9 Tf 7 Tr q (A) Tj Q ET BT ET", "20070029(q)20070029(Q)"},
        {"BT /F 9 Tf 7 Tr (A) Tj q ET Q BT ET", "20070016 20070029(q)"},
    };
    for (auto& one : kCases) {
        const std::string error = DrawText(TextPage(one.text, {HalfWidths()}));
        // An error that ends the page comes first, followed by the reports. An empty result means
        // that neither occurred.
        EXPECT_EQ(error + (error.empty() ? "" : " ") + reports, one.result) << one.text;
    }
}

TEST_F(ShownText, LosesControlCharactersThatMeanNothing) {
    const LumObj font =
        Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding /FirstChar 32 "
              "/Widths [ 250 ] >>");
    // A space is 2.5 units wide. The first string keeps two spaces and moves 5 units, and the lone
    // return disappears without a report. In the array, the return is cut from the reported text
    // and adds no width, so the last space stands at 7.5.
    EXPECT_EQ(Places(TextPage("BT /F 10 Tf (  \\r\\n) Tj (\\r) Tj [ ( \\r) ( ) ] TJ ET", {font})),
              "   0,0   500,0   750,0");
}

} // namespace
