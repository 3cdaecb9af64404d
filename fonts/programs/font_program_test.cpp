// Tests the font engine with real fonts.
#include "fonts/programs/font_program.h"

#include "fontengine/caches.h"
#include "fonts/programs/test_type1.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <map>
#include <random>

namespace {

// The tests read these fonts from the system, so the machine that runs them must have them
// installed here.
const std::string kFonts = "/usr/share/fonts/type1/urw-base35/";

// A file that cannot be opened gives an empty string instead of an error.
std::string Read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// This calls the overload that copies the bytes, so `bytes` can be a temporary string such as the
// result of Read.
FSProgramPtr Load(const std::string& bytes) {
    return FSOpenFontProgram({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

// Starts the engine's cache of font records before each test and shuts it down afterwards. The
// tests hold their programs in local variables, which are destroyed before the destructor runs.
// Shape builds the pixels of one letter, and Row reads single rows from the result.
class Glyphs : public testing::Test {
protected:
    Glyphs() {
        FECacheSetLimits(1 << 20, 1 << 18, 4096);
        FEFontRecCacheInit();
    }
    ~Glyphs() override { FEFontRecCacheShutdown(); }

    static FERunShape Shape(const FSFontProgram& font, char letter, int size) {
        std::unique_ptr<FETransform> at;
        // The negative vertical scale makes rows count downwards, so rows above the baseline have
        // negative numbers.
        const FixedMatrix matrix = {IntToFixed(size), 0, 0, -IntToFixed(size), 0, 0};
        EXPECT_EQ(font.Engine().NewTransform(font.Rec(), 0, matrix, {0x16A09, 0x16A09, 1}, nullptr, &at), 0);
        FERunShape shape;
        FEBuildRequest request;
        // The letter is looked up in the font's own encoding. The cast keeps the index from being
        // negative.
        int result =
            font.Engine().BuildShape(*at, font.Glyph(font.Rec().encoding[uint8_t(letter)]), request, &shape);
        EXPECT_EQ(result, kFECollect);
        return shape;
    }

    // Returns the columns where the runs of pixels in a row begin and end.
    static std::vector<std::pair<int, int>> Row(const FERunShape& shape, int row) {
        const int16_t* runs = shape.runs.data();
        // Each row starts with its number of runs, followed by two columns for each run, so a row
        // with 3 runs takes 7 values. `row` must be a row of the shape, because the loop does not
        // check for the end of the data.
        for (int y = shape.ymin; y < row; y++) runs += 1 + 2 * *runs;
        std::vector<std::pair<int, int>> result;
        for (int i = 0; i < *runs; i++) result.push_back({runs[1 + 2 * i], runs[2 + 2 * i]});
        return result;
    }
};

// At usual sizes, stems must have the same width, and the tops and bottoms of letters must be in the same
// rows.
TEST_F(Glyphs, AreEvenAtSmallSizes) {
    for (const char* name :
         {"NimbusSans-Regular", "NimbusSans-Bold", "NimbusRoman-Regular", "NimbusRoman-Bold",
          "NimbusMonoPS-Regular", "C059-Roman", "P052-Roman", "URWGothic-Book", "URWBookman-Light"}) {
        const FSProgramPtr program = Load(Read(kFonts + name + ".t1"));
        ASSERT_TRUE(program);
        const FSFontProgram& font = *program;
        for (int size = 9; size <= 24; size++) {
            SCOPED_TRACE(std::string(name) + " at " + std::to_string(size));
            // Measures the stems in a row in which the letters have no crossbars.
            std::map<int, std::string> widths;
            for (char letter : std::string("HIlmnu")) {
                FERunShape shape = Shape(font, letter, size);
                // At size 24, this is row -5 for H, which is below its crossbar, and row -7 for
                // the other letters. The divisions round towards zero.
                int row = letter == 'H' ? -size / 6 - 1 : -size * 3 / 10;
                // Each stem adds its letter to the entry for its width, so equal stems leave a
                // single entry. If all are one pixel wide, the message reads "1:HHIlmmmnnuu".
                for (auto [from, to] : Row(shape, row)) widths[to - from] += letter;
            }
            std::string all;
            for (auto& [width, letters] : widths) all += std::to_string(width) + ":" + letters + " ";
            EXPECT_EQ(widths.size(), 1u) << all;

            auto m = Row(Shape(font, 'm', size), -size * 3 / 10);
            // The next check needs all three stems, so a different count ends the whole test here.
            // Stems at columns 1-2, 5-6 and 10-11 have gaps of 3 and 4 pixels, which is still
            // accepted.
            ASSERT_EQ(m.size(), 3u);
            // The counters of the letter m can differ by one pixel, because some fonts do not declare them.
            EXPECT_LE(std::abs(m[1].first - m[0].second - (m[2].first - m[1].second)), 1);

            std::map<int, std::string> tops, bottoms;
            // These letters have no ascenders or descenders. Round ones such as o usually extend
            // slightly beyond flat ones such as x in the outlines, and this must not cost an extra
            // row.
            for (char letter : std::string("acemnorsuvwxz")) {
                if (letter == 'v' && name == std::string("P052-Roman")) continue; // has no hint for its top
                FERunShape shape = Shape(font, letter, size);
                tops[shape.ymin] += letter;
                bottoms[shape.yend] += letter;
            }
            std::string rows;
            for (auto& [row, letters] : tops) rows += std::to_string(row) + ":" + letters + " ";
            for (auto& [row, letters] : bottoms) rows += std::to_string(row) + ":" + letters + " ";
            // The product is 1 only if there is exactly one top row and one bottom row.
            EXPECT_EQ(tops.size() * bottoms.size(), 1u) << rows;
        }
    }
}

// Writes a path as text, so that two outlines can be compared as strings. The coordinates are
// written as raw fixed-point integers, so even the smallest difference counts.
class PathText final : public FEPathProcs {
public:
    std::string text;
    void MoveTo(FixedPoint p) override { Add('m', {p}); }
    void LineTo(FixedPoint p) override { Add('l', {p}); }
    void CurveTo(FixedPoint, FixedPoint a, FixedPoint b, FixedPoint p) override { Add('c', {a, b, p}); }
    void Close() override { text += 'z'; }

private:
    void Add(char what, std::initializer_list<FixedPoint> points) {
        text += what;
        for (FixedPoint p : points) text += std::to_string(p.h) + "," + std::to_string(p.v) + " ";
    }
};

// Returns the outlines of all glyphs as text, by the names of the glyphs.
std::map<std::string, std::string> Outlines(const FSFontProgram& font) {
    std::map<std::string, std::string> result;
    std::unique_ptr<FETransform> at;
    const FixedMatrix matrix = {1000 * kFixedOne, 0, 0, 1000 * kFixedOne, 0, 0};
    EXPECT_EQ(font.Engine().NewTransform(font.Rec(), 0, matrix, {kFixedOne, kFixedOne, 1}, nullptr, &at), 0);
    for (int glyph = 0; glyph < font.GlyphCount(); glyph++) {
        PathText path;
        FEGlyphMetrics metrics;
        FEBuildRequest request = {&metrics};
        int code = font.Engine().BuildPath(*at, font.Glyph(glyph), request, path, false);
        if (code == kFECollect) code = FEEngine::Collect(*at);
        // The result code and the width are part of the text, so a glyph that fails in only one
        // format also makes a difference. Names serve as keys because the two formats can number
        // their glyphs differently.
        result[font.GlyphName(glyph)] =
            std::to_string(code) + " " + std::to_string(metrics.width.h) + path.text;
    }
    return result;
}

TEST_F(Glyphs, AreTheSameInBothFormats) {
    for (const char* name : {"NimbusSans-Regular", "C059-Italic", "NimbusMonoPS-Bold"}) {
        auto type1 = Outlines(*Load(Read(kFonts + name + ".t1")));
        auto compact =
            Outlines(*Load(Read("/usr/share/fonts/opentype/urw-base35/" + std::string(name) + ".otf")));
        // Without this check, two fonts with hardly any glyphs could pass as equal.
        EXPECT_GT(type1.size(), 150u);
        type1.erase(".notdef"); // it is empty, and its width depends on the format
        compact.erase(".notdef");
        EXPECT_TRUE(type1 == compact) << name;
    }
}

// The matrix has a scale of 1/64, so the font has 64 units per em. This is below the limit in
// Units(), which therefore returns 250 instead of 1000.
TEST_F(Glyphs, CanHaveFewUnitsPerEm) {
    const Parts parts =
        MakeType1("/FontMatrix [0.015625 0 0 0.015625 0 0] def /Encoding StandardEncoding def", "",
                  {{"A", "0 64 hsbw 8 vmoveto 32 hlineto 40 vlineto -32 hlineto closepath endchar"}});
    const FSProgramPtr font = Load(parts.clear + Encrypt(parts.secret, 55665));
    const int glyph = font->ByName("A");
    struct Top final : FEPathProcs {
        void MoveTo(FixedPoint) override {}
        void LineTo(FixedPoint p) override { top = std::max(top, p.v); }
        void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
        void Close() override {}
        Fixed top = 0;
    } path;
    EXPECT_TRUE(font->Outline(glyph, path));
    // The box starts at 8 and is 40 units high, so its top is at 48 of 64 units, or 3/4 em. The
    // advance width of 64 units is one em.
    EXPECT_EQ(path.top / font->Units(), 3 * kFixedOne / 4);
    EXPECT_EQ(font->Advance(glyph), kFixedOne);
}

// A damaged font can be refused, or lack some glyphs, but nothing may crash.
TEST_F(Glyphs, SurviveDamage) {
    const std::string sound = Read(TEST_FILES "/small.cff");
    ASSERT_EQ(Load(sound)->GlyphCount(), 6);
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(11);
    int drawn = 0;
    for (int round = 0; round < 3000; round++) {
        std::string bytes = sound;
        // Replaces one to four bytes: round 4 replaces one, and round 7 replaces four.
        for (unsigned i = 0; i <= round % 4u; i++) bytes[random() % bytes.size()] = char(random());
        // Every tenth round also cuts off the end, and can even leave an empty file.
        if (round % 10 == 0) bytes.resize(random() % bytes.size());
        const FSProgramPtr program = Load(bytes);
        if (!program) continue;
        const FSFontProgram& font = *program;
        // A damaged font can claim a huge number of glyphs, so the limit keeps the test short.
        for (int glyph = 0; glyph < std::min(font.GlyphCount(), 8); glyph++) {
            std::unique_ptr<FETransform> at;
            const FixedMatrix matrix = {12 * kFixedOne, 0, 0, -12 * kFixedOne, 0, 0};
            FEGlyph wanted = font.Glyph(glyph);
            if (font.Engine().NewTransform(font.Rec(), wanted.dict, matrix, {0x16A09, 0x16A09, 1}, nullptr,
                                           &at))
                continue;
            FEBuildRequest request;
            FEGlyphBitmap bitmap;
            drawn += font.Engine().BuildBitmap(*at, wanted, request, &bitmap) == kFECollect;
        }
    }
    // Requires more than one drawn glyph per round on average, so that an engine that refuses
    // nearly everything does not pass.
    EXPECT_GT(drawn, 3000);
}

} // namespace
