/*
 * Builds small Type 1 fonts in memory, parses them and checks the records that come out. MakeType1
 * gives a clear and a secret part, which the tests encrypt and join themselves, so one font can be
 * wrapped in many ways. The last test opens a multiple-master font as a program and drives its
 * engine and an instance; there FindMasterWidths has to come before the substitutions.
 */
#include "fonts/programs/type1_parser.h"

#include "fontengine/instance.h"
#include "fonts/programs/font_program.h"
#include "fonts/programs/ps_scanner.h"
#include "fonts/programs/test_type1.h"
#include "fonts/programs/type1_program.h"

#include <gtest/gtest.h>

namespace {

// Breaks the line after 32 bytes, or 64 digits, so the reader must accept white space among the
// digits.
std::string Hex(const std::string& bytes) {
    std::string text;
    for (size_t i = 0; i < bytes.size(); i++) {
        text += "0123456789abcdef"[uint8_t(bytes[i]) >> 4];
        text += "0123456789abcdef"[uint8_t(bytes[i]) & 15];
        if (i % 32 == 31) text += "\n";
    }
    return text;
}

std::unique_ptr<FET1Rec> Parse(const std::string& text) {
    return FSParseType1({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

TEST(Type1Parser, ReadsEveryFormOfAFile) {
    // Code 65 ('A') gets glyph B, and 8#102, octal for 66 ('B'), gets glyph A. Glyphs are numbered
    // in the order of the list, so encoding['A'] must be 2. The matrix needs arithmetic, as 1 2000
    // div is 0.0005, and the box is in braces instead of brackets.
    Parts font = MakeType1(
        "/FontName /Test def /Encoding 256 array 0 1 255 {1 index exch /.notdef put} for\n"
        "dup 65 /B put dup 8#102 /A put readonly def\n"
        "/FontMatrix [1 2000 div 0 0 0.0005 0 0] readonly def /FontBBox {-10 -20 30 40} readonly def",
        "/BlueValues [-15 0 450 460] def /OtherBlues [-220 -210] def /StdVW [80] def /lenIV 4 def\n"
        "/ForceBold true def /UniqueID 5000001 def",
        {{".notdef", "0 250 hsbw endchar"}, {"A", "0 600 hsbw endchar"}, {"B", "0 700 hsbw endchar"}});
    std::string secret = Encrypt(font.secret, 55665);
    auto segment = [](char kind, const std::string& bytes) {
        std::string head = {char(0x80), kind};
        for (int shift : {0, 8, 16, 24}) head += char(bytes.size() >> shift & 0xFF);
        return head + bytes;
    };
    // With the wrong lengths, the first segment covers only the "%" and the second is empty, so
    // the encrypted part must be found by the word "eexec". The last form cuts that part after 50
    // bytes; the pieces must be joined before decryption, since the key depends on all bytes
    // before.
    const std::pair<const char*, std::string> forms[] = {
        {"binary", font.clear + secret},
        {"hexadecimal", font.clear + Hex(secret) + std::string(64, '0') + "\ncleartomark\n"},
        {"not encrypted", font.clear + font.secret},
        {"with a zero first", font.clear + Encrypt(font.secret, 55665, '\xD9')},
        {"with a space first", font.clear + Encrypt(font.secret, 55665, '\xF9')},
        {"with the word in a comment", "% eexec comes later\n" + font.clear + secret},
        {"in segments of wrong lengths", segment(1, "%") + font.clear + segment(2, "") + secret},
        {"in segments", segment(1, font.clear) + segment(2, secret.substr(0, 50)) +
                            segment(2, secret.substr(50)) + segment(1, "cleartomark") + "\x80\x03"},
    };
    for (auto& [what, file] : forms) {
        SCOPED_TRACE(what);
        std::unique_ptr<FET1Rec> rec = Parse(file);
        ASSERT_NE(rec, nullptr);
        EXPECT_EQ(rec->name, "Test");
        EXPECT_EQ(rec->fontID, 5000001);
        EXPECT_EQ(rec->GlyphCount(), 3);
        EXPECT_EQ(rec->encoding['A'], 2);
        EXPECT_EQ(rec->encoding['B'], 1);
        EXPECT_EQ(rec->encoding['C'], 0);
        EXPECT_EQ(rec->dicts[0].fontMatrix.a, FEFracFrom(0.0005));
        EXPECT_EQ(rec->dicts[0].fontBBox[3], 40 * kFixedOne);
        const FEPrivate& values = rec->dicts[0].masters[0];
        // Mask 5 has bits 0 and 2 set, so only zone 1, from 450 to 460, is not a bottom zone.
        EXPECT_EQ(values.blues.count, 3);
        EXPECT_EQ(values.blues.bottomMask, 5u);
        EXPECT_EQ(values.blues.zones[1].upper, 460 * kFixedOne);
        EXPECT_EQ(values.stdVW, 80 * kFixedOne);
        EXPECT_TRUE(values.forceBold);
        std::vector<uint8_t> program = Assemble("0 700 hsbw endchar");
        FEBytes read = rec->source->CharString(0, 2);
        EXPECT_EQ(std::vector(read.bytes.begin(), read.bytes.end()), program);
    }
    EXPECT_EQ(Parse(font.clear), nullptr) << "no glyphs";
}

TEST(Type1Parser, MakesUpForWhatIsLeftOut) {
    // AE has code 0xC6 in ISO Latin 1 and 0xE1 in the standard encoding, which must stand in for
    // an array that gets no entries.
    for (auto [encoding, code] : {std::pair("ISOLatin1Encoding", 0xC6), {"256 array", 0xE1}}) {
        Parts font =
            MakeType1("/Encoding " + std::string(encoding) + " def", "", {{"AE", "0 600 hsbw endchar"}});
        // The declared number of subroutines becomes 0, yet one must still be read.
        font.secret.replace(font.secret.find("/Subrs 1"), 8, "/Subrs 0");
        const std::unique_ptr<FET1Rec> rec = Parse(font.clear + Encrypt(font.secret, 55665));
        ASSERT_NE(rec, nullptr);
        EXPECT_EQ(rec->GlyphName(rec->encoding[size_t(code)]), "AE");
        EXPECT_EQ(rec->GlyphName(rec->encoding['B']), ".notdef");
        EXPECT_EQ(rec->dicts[0].subrs.count(), 1);
    }
}

size_t CountValues(const PSValue& value) {
    size_t count = 1;
    for (const PSValue& each : value.list) count += CountValues(each);
    return count;
}

// A value takes forty times as much memory as its text, and no font has an array of a million numbers.
TEST(Type1Parser, DoesNotKeepHugeArrays) {
    // In full, this would be 1 + 1000 * 1001 = 1,001,001 values. The outer array is never closed,
    // so the scanner must also cope with the end of the text. The lower bound below makes sure
    // that the array is cut short and not dropped.
    std::string row = "[", text = "[";
    for (int i = 0; i < 1000; i++) row += "1 ";
    for (int i = 0; i < 1000; i++) text += row + "]";
    PSScanner scanner({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    const size_t count = CountValues(scanner.Value());
    EXPECT_GT(count, 10'000u);
    EXPECT_LT(count, 20'000u);
}

TEST(MultipleMasterFont, TakesTheStemAndWidthOfAnother) {
    const std::string file = MakeMultipleMaster("TestMM");
    const FSProgramPtr opened =
        FSOpenFontProgram({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    ASSERT_TRUE(opened);
    auto& program = dynamic_cast<const FSNamedProgram&>(*opened);
    auto& rec = dynamic_cast<const FET1Rec&>(program.Rec());

    EXPECT_TRUE(rec.blend->widths.empty()) << "found only if needed: thousands of glyphs would take minutes";

    // Without weights, the font has its default design.
    auto advance = [&](const Fixed* weights) {
        std::unique_ptr<FETransform> at;
        FEGlyphMetrics metrics;
        FEBuildRequest request = {&metrics};
        // The size is 10, yet the expected width is 520, because metrics are in the units of the
        // glyph programs.
        const FixedMatrix matrix = {10 * kFixedOne, 0, 0, 10 * kFixedOne, 0, 0};
        EXPECT_EQ(program.Engine().NewTransform(rec, 0, matrix, {kFixedOne, kFixedOne, 1}, weights, &at), 0);
        EXPECT_EQ(program.Engine().Metrics(*at, program.Glyph(1), request), kFECollect);
        return metrics.width.h;
    };
    EXPECT_EQ(advance(nullptr), 520 * kFixedOne);

    FEInst instance({FEKey::kClient, kFEType1, {1}}, 3);
    ASSERT_TRUE(instance.SetDesign(rec, std::array{350 * kFixedOne, 500 * kFixedOne}, instance.BaseID()));
    // These are 0.375, 0.125, 0.375 and 0.125, which add up to 1: the products of 0.75 and 0.25 on
    // one axis with 0.5 on the other.
    const std::array<Fixed, 4> quarterBold = {24576, 8192, 24576, 8192};
    EXPECT_TRUE(std::equal(quarterBold.begin(), quarterBold.end(),
                           instance.GetGlyphMetrics(rec, 1)->weights.begin()));
    std::array<Fixed, 4> box;
    ASSERT_TRUE(instance.GetFontBBox(rec, &box));
    EXPECT_EQ(box[2], 510 * kFixedOne);

    program.FindMasterWidths();
    // One instance takes these wishes in turn, so each selection must replace the weights of the
    // one before.
    for (auto [stem, width] : {std::pair(100, 520), {55, 333}, {140, 700}, {41, 690}}) {
        FESubstitution wanted;
        wanted.stem = stem * kFixedOne;
        wanted.widths['I'] = int16_t(width);
        instance.SelectRec(rec, instance.BaseID(), 4, wanted);
        const std::optional<FEGlyphFit> fit = instance.GetGlyphMetrics(rec, 1);
        ASSERT_TRUE(fit);
        EXPECT_NEAR(FixedToDouble(fit->width), width, 1);

        // The limits start at opposite extremes, so the first point sets both. Curves are ignored,
        // so this measures only glyphs drawn with straight lines.
        struct Box final : FEPathProcs {
            Fixed left = kFixedMax, right = kFixedMin;
            void MoveTo(FixedPoint p) override { LineTo(p); }
            void LineTo(FixedPoint p) override { left = std::min(left, p.h), right = std::max(right, p.h); }
            void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
            void Close() override {}
        } bar;
        std::unique_ptr<FETransform> at;
        FEGlyphMetrics metrics;
        FEBuildRequest request = {&metrics};
        // At this size, a unit of the outline equals a unit of the glyph program, so the bar
        // compares directly with the stem.
        const FixedMatrix matrix = {1000 * kFixedOne, 0, 0, 1000 * kFixedOne, 0, 0};
        ASSERT_EQ(program.Engine().NewTransform(rec, 0, matrix, {kFixedOne, kFixedOne, 1},
                                                fit->weights.data(), &at),
                  0);
        EXPECT_EQ(program.Engine().BuildPath(*at, program.Glyph(1), request, bar, false), kFECollect);
        EXPECT_NEAR(FixedToDouble(metrics.width.h), width, 1);
        EXPECT_NEAR(FixedToDouble(bar.right - bar.left), stem, 1);
    }
}

} // namespace
