/*
 * Tests the engine of FENewEngineTT from the bytes of a font to its pixels. A test assembles a
 * font with TestFont, whose glyphs are numbered from 0 in the order in which they are added, and
 * opens it as a Font. Font keeps the opened font and the current transform, and turns results into
 * text that is easy to compare: Draw gives rows of pixels, and Outline gives the path. A glyph
 * needs a transform, so Build and Outline make one for kSize if there is none yet. All Font
 * objects share one engine, which is why KeepsGlyphsApart draws from two fonts in turn.
 */
#include "fontengine/truetype/scaler.h"

#include "fontengine/truetype/test_font.h"
#include "support/error.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using Code = TestFont::Bytes;
using Picture = std::vector<std::string>;

// At 16 pixels per em, a pixel is 64 font units.
constexpr int kSize = 16;

// Opens a font and draws its glyphs. `metrics` is input as well as output: each request points to
// it, so a test can set overrides there before it calls Build.
class Font {
public:
    explicit Font(const TestFont& font, TestFont::Watch watch = {}) : Font(font.File(), std::move(watch)) {}
    explicit Font(TestFont::Bytes file, TestFont::Watch watch = {})
        : rec_(TestFont::Open(std::move(file), std::move(watch))) {}

    int SetMatrix(double a, double b, double c, double d, double h = 0, double v = 0) {
        const FixedMatrix matrix = {DoubleToFixed(a), DoubleToFixed(b), DoubleToFixed(c),
                                    DoubleToFixed(d), DoubleToFixed(h), DoubleToFixed(v)};
        return engine_.NewTransform(*rec_, 0, matrix, {0x16A09, 0x16A09, 1}, nullptr, &at_);
    }
    // The vertical scale is negative because font coordinates count upwards, while the rows of a
    // bitmap count downwards.
    int SetSize(double size) { return SetMatrix(size, 0, 0, -size); }

    int Build(int glyph) {
        // If the default transform cannot be made, the reason is lost here. Tests that check the
        // reason call SetMatrix themselves.
        if (!at_ && SetSize(kSize) != kFEDone) return kFEFailed;
        FEBuildRequest request = {&metrics};
        return engine_.BuildBitmap(*at_, {*rec_, 0, glyph}, request, &bitmap);
    }
    // Returns the rows of the glyph's pixels, without the empty pixels at the end of each row.
    Picture Draw(int glyph) {
        // This relies on kFEDone being 0. A failure becomes a picture with the result's number,
        // which matches no expected picture and appears in the test's output.
        if (int result = Build(glyph)) return {"result " + std::to_string(result)};
        Picture rows;
        for (int y = 0; y < bitmap.height; y++) {
            std::string row;
            // The leftmost pixel is the highest bit of its byte. For example, x = 9 is in byte 1
            // of the row and is shifted down by 7 - 1 = 6 bits.
            for (int x = 0; x < bitmap.width; x++)
                row += bitmap.bits[size_t(y * bitmap.rowBytes + x / 8)] >> (7 - x % 8) & 1 ? '#' : '.';
            // In an empty row, find_last_of returns npos, and adding 1 wraps around to 0. So the
            // row becomes an empty string.
            rows.push_back(row.substr(0, row.find_last_of('#') + 1));
        }
        return rows;
    }
    std::string Outline(int glyph, bool hinted = false) {
        struct Writer final : FEPathProcs {
            std::string text;
            void Add(const char* what, FixedPoint p) {
                // Writes hundredths of a pixel, since 655.36 is a hundredth of 65536. At kSize,
                // 100 font units are 1.5625 pixels and are written as 156.
                text += what + std::to_string(int(std::lround(p.h / 655.36))) + "," +
                        std::to_string(int(std::lround(p.v / 655.36))) + " ";
            }
            void MoveTo(FixedPoint to) override { Add("m", to); }
            void LineTo(FixedPoint to) override { Add("l", to); }
            // Only the end of a curve is written. The comparisons do not cover its control points.
            void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint to) override { Add("c", to); }
            void Close() override { text += "z"; }
        } writer;
        if (!at_) SetSize(kSize);
        FEBuildRequest request = {&metrics};
        EXPECT_EQ(engine_.BuildPath(*at_, {*rec_, 0, glyph}, request, writer, hinted), kFEDone);
        return writer.text;
    }

    FEGlyphMetrics metrics;
    FEGlyphBitmap bitmap;

private:
    FEEngine& engine_ = *FENewEngineTT();
    std::unique_ptr<FETTRec> rec_;
    std::unique_ptr<FETransform> at_;
};

// Changes the direction of a contour. Box runs clockwise, so a reversed box within another one
// lowers the winding number from 1 to 0, which makes a hole.
TestFont::Contour Reversed(TestFont::Contour contour) {
    std::reverse(contour.begin(), contour.end());
    return contour;
}

constexpr auto Box = TestFont::Box;

TEST(TrueType, PaintsPixelCenters) {
    // Pixel n has its center at 64 * n + 32 font units. The box from 32 to 160 therefore includes
    // the centers of columns 0, 1 and 2. The box from 33 to 159 includes only that of column 1,
    // and its height from 33 to 95 includes no center at all, so its single pixel comes from
    // dropout control.
    const struct {
        const char* what;
        std::vector<TestFont::Contour> contours;
        Picture picture;
    } cases[] = {
        {"edges through centers belong to the inside", {Box(32, 32, 160, 96)}, {"###", "###"}},
        {"and not beyond", {Box(33, 33, 159, 95)}, {"#"}},
        {"a hole",
         {Box(0, 0, 320, 256), Reversed(Box(96, 96, 224, 160))},
         {"#####", "#####", "#####", "#####"}},
        {"a wide hole",
         {Box(0, 0, 320, 256), Reversed(Box(64, 64, 256, 192))},
         {"#####", "#...#", "#...#", "#####"}},
        {"overlapping boxes", {Box(0, 0, 192, 64), Box(128, 0, 320, 128)}, {"..###", "#####"}},
        {"a round one, all control points",
         {{{0, 0, false}, {0, 384, false}, {384, 384, false}, {384, 0, false}}},
         {".####", "######", "######", "######", "######", ".####"}},
        {"a thin upright stem", {Box(100, 0, 150, 192), Box(0, 0, 192, 64)}, {".#", ".#", "###"}},
        {"a hairline", {Box(0, 96, 192, 96)}, {"###"}},
    };
    for (auto& one : cases) {
        TestFont font;
        font.Add(one.contours, 512);
        EXPECT_EQ(Font(font).Draw(0), one.picture) << one.what;
    }
}

TEST(TrueType, ControlsDropouts) {
    auto draw = [](const Code& preProgram) {
        TestFont font;
        font.preProgram = preProgram;
        // The stem from 104 to 150 lies between the centers of columns 1 and 2, at 96 and 160.
        // Only dropout control can paint it, and it chooses the left one, column 1.
        font.Add({Box(0, 0, 320, 64), Box(104, 0, 150, 256)}, 512); // a stem on a bar
        return Font(font).Draw(0);
    };
    // The size of the bitmap follows from the outline and not from the painted pixels. So the rows
    // of the lost stem remain, but are empty.
    const Picture vanished = {"", "", "", "#####"};
    EXPECT_EQ(draw({}), Picture({".#", ".#", ".#", "#####"})) << "no pre-program";
    EXPECT_EQ(draw({0xB0, 0, 0x85}), vanished);
    EXPECT_EQ(draw({0xB8, 1, 0xFF, 0x85}), Picture({".#", ".#", ".#", "#####"})) << "at all sizes";
    // The limit is below kSize, so dropout control is off here.
    EXPECT_EQ(draw({0xB8, 1, 8, 0x85}), vanished) << "up to 8 pixels per em";
    // The top row is lost because the stem does not continue above it. The rows below have a
    // continuation on both sides.
    EXPECT_EQ(draw({0xB8, 1, 0xFF, 0x85, 0xB0, 1, 0x8D}), Picture({"", ".#", ".#", "#####"}))
        << "without stubs";
    EXPECT_EQ(draw({0xB8, 1, 0xFF, 0x85, 0xB0, 2, 0x8D}), vanished) << "never";
}

// These glyphs contain no column of pixel centers. Without dropout control, they become a bar.
TEST(TrueType, KeepsTheGapsOfThinGlyphs) {
    const Code off = {0xB0, 0, 0x85}, on = {0xB8, 1, 0xFF, 0x85},
               withoutStubs = {0xB8, 1, 0xFF, 0x85, 0xB0, 1, 0x8D};
    // The parts of the i end at 192 and start again at 256. Between them is the center of row 3,
    // at 224, which must stay empty. The period contains no center in either direction, so it has
    // no crossings to find and gets its pixel only because the whole box is painted when nothing
    // else is.
    const std::vector<TestFont::Contour> dottedI = {Box(40, 0, 56, 192), Box(40, 256, 56, 320)},
                                         period = {Box(40, 40, 56, 56)};
    const struct {
        const char* what;
        Code preProgram;
        std::vector<TestFont::Contour> contours;
        Picture picture;
    } cases[] = {
        {"an i", on, dottedI, {"#", "", "#", "#", "#"}},
        {"an i without dropout control", off, dottedI, {"#", "#", "#", "#", "#"}},
        {"a period", on, period, {"#"}},
        {"a period without stubs", withoutStubs, period, {"#"}},
    };
    for (const auto& each : cases) {
        TestFont font;
        font.preProgram = each.preProgram;
        font.Add(each.contours, 512);
        EXPECT_EQ(Font(font).Draw(0), each.picture) << each.what;
    }
}

TEST(TrueType, LaysBitmapsOut) {
    TestFont font;
    // Covers the 8 columns from 1 to 8 and the 3 rows from -1 to 1. The advance of 700 units is
    // 10.94 pixels.
    font.Add({Box(64, -64, 576, 128)}, 700);
    font.AddData({}, 300, 0); // a space
    Font at(font);
    ASSERT_EQ(at.Build(0), kFEDone);
    EXPECT_EQ(at.bitmap.xOrigin, -1);
    EXPECT_EQ(at.bitmap.yOrigin, 2) << "rows count downwards";
    EXPECT_EQ(at.bitmap.height, 3);
    EXPECT_EQ(at.bitmap.width, 9) << "multiples of 8 get one more column";
    EXPECT_EQ(at.bitmap.rowBytes, 2);
    EXPECT_EQ(at.metrics.deviceWidth, (FixedPoint{11 * kFixedOne, 0})) << "whole pixels";
    EXPECT_EQ(at.metrics.width.h, FixedDiv(700, 1024)) << "in ems";
    EXPECT_EQ(at.metrics.deviceSideBearing, (FixedPoint{kFixedOne, 0}));

    // A glyph without an outline is a success with an empty bitmap. An index behind the last glyph
    // is an error.
    ASSERT_EQ(at.Build(1), kFEDone);
    EXPECT_EQ(at.bitmap.width, 0);
    EXPECT_EQ(at.Build(2), kFENoGlyph);

    // The overrides are in ems: a quarter of an em is 4 pixels and half an em is 8. The bitmap
    // moves along with the side bearing, so its origin changes from -1 to -4.
    at.metrics.overrides = FEGlyphMetrics::kAll;
    at.metrics.sideBearing = {kFixedOne / 4, 0};
    at.metrics.width = {kFixedOne / 2, 0};
    ASSERT_EQ(at.Build(0), kFEDone);
    EXPECT_EQ(at.bitmap.xOrigin, -4);
    EXPECT_EQ(at.metrics.deviceWidth.h, 8 * kFixedOne);
}

TEST(TrueType, RunsPrograms) {
    TestFont font;
    font.controlValues = {128};
    font.fontProgram = {0xB0, 0, 0x2C, 0x2F, 0x2D};          // a function that rounds a point
    const Code roundRight = {0xB1, 2, 0, 0x2B, 0x31};        // calls this function, and then IUP
    const Code setWidth = {0xB2, 2, 0, 1, 0x10, 0xEC, 0x31}; // moves a point to two pixels from the left side
    const Code damaged = {0xB1, 2, 0, 0x2B, 0x2D};
    // The three glyphs have the same outline and differ only in their programs. Unhinted, the
    // right edge is at 1.56 pixels. Both working programs move it to 2 pixels, the first by
    // rounding and the second by the control value of 128.
    font.Add({Box(0, 0, 100, 64)}, 512, roundRight);
    font.Add({Box(0, 0, 100, 64)}, 512, setWidth);
    font.Add({Box(0, 0, 100, 64)}, 512, damaged);
    // Returns the first point of the path. For a Box this is its lower right corner, because the
    // path starts at the last point of the contour.
    auto right = [](Font& at, int glyph, bool hinted = true) {
        std::string text = at.Outline(glyph, hinted);
        return text.substr(0, text.find(' '));
    };
    Font at(font);
    EXPECT_EQ(right(at, 0), "m200,0");
    EXPECT_EQ(right(at, 0, false), "m156,0");
    EXPECT_EQ(right(at, 1), "m200,0");
    EXPECT_EQ(right(at, 2), "m156,0") << "a damaged program: unhinted, not left out";

    // `at` was opened from a copy of the font's bytes, so a changed program needs a new Font.
    font.preProgram = {0xB1, 1, 1, 0x8E};
    Font off(font);
    EXPECT_EQ(right(off, 0), "m156,0") << "the pre-program forbids it";
    font.preProgram = {0x2D};
    Font broken(font);
    EXPECT_EQ(right(broken, 0), "m156,0");
    // Without hints, the edge at 100 is still beyond the center of column 1, at 96. So two pixels
    // are set.
    EXPECT_EQ(broken.Draw(0), Picture({"##"}));
}

TEST(TrueType, ComposesGlyphs) {
    enum { kWords = 1, kOffsets = 2, kOneScale = 8, kMore = 0x20, kTwoByTwo = 0x80, kUseMyMetrics = 0x200 };
    constexpr int kHalf = 0x2000, kFull = 0x4000;
    TestFont font;
    // At kSize, the bar has 4 by 2 pixels and the dot is a single pixel.
    int bar = font.Add({Box(0, 0, 256, 128)}, 320), dot = font.Add({Box(0, 0, 64, 64)}, 192);
    const struct {
        const char* what;
        // For each component: the flags, the glyph, two arguments, and then the scale or the four
        // matrix values if the flags announce them. With kOffsets, the arguments are a distance.
        // Without it, they are two point numbers: the second point, in the new component, is
        // placed on the first one, in the glyph so far.
        std::vector<int> components;
        Picture picture;
        // In pixels. The composed glyphs state 512 units, which are 8 pixels. With kUseMyMetrics,
        // the 320 units of the bar count instead, which are 5.
        int advance;
    } cases[] = {
        {"offsets",
         {kWords | kOffsets | kMore, bar, 0, 0, kWords | kOffsets, dot, 128, 192},
         {"..#", "", "####", "####"},
         8},
        {"half the size", {kWords | kOffsets | kOneScale, bar, 0, 0, kHalf}, {"##"}, 8},
        {"turned to the left",
         {kWords | kOffsets | kTwoByTwo, bar, 128, 0, 0, kFull, -kFull, 0},
         {"##", "##", "##", "##"},
         8},
        {"mirrored",
         {kWords | kOffsets | kMore, dot, 0, 64, kWords | kOffsets | kTwoByTwo, bar, 256, 0, -kFull, 0, 0,
          kFull},
         {"####", "####"},
         8},
        {"two points that meet",
         {kWords | kOffsets | kMore, bar, 0, 0, kWords, dot, 2, 0},
         {"....#", "####", "####"},
         8},
        {"the first one's metrics",
         {kWords | kOffsets | kMore | kUseMyMetrics, bar, 0, 0, kWords | kOffsets, dot, 0, 0},
         {"####", "####"},
         5},
    };
    std::vector<int> glyphs;
    for (auto& one : cases) glyphs.push_back(font.AddComposite(one.components, 512));
    // A glyph can be composed of composed glyphs. Here, the second dot is above the first one.
    int offsets = glyphs[0];
    int nested =
        font.AddComposite({kWords | kOffsets | kMore, dot, 0, 0, kWords | kOffsets, offsets, 0, 128}, 512);
    int halved = font.AddComposite({kWords | kOffsets | kOneScale, offsets, 64, 0, kHalf}, 512);
    // Glyph numbers are consecutive, so halved + 1 is the number of this glyph itself. It must not
    // be added elsewhere without changing this.
    int endless = font.AddComposite(
        {kWords | kOffsets | kMore, halved + 1, 0, 0, kWords | kOffsets, halved + 1, 0, 0}, 512);
    // The bar has only the points 0 to 3.
    int loose = font.AddComposite({kWords | kOffsets | kMore, bar, 0, 0, kWords, dot, 4, 0}, 512);

    Font at(font);
    for (size_t i = 0; i < std::size(cases); i++) {
        EXPECT_EQ(at.Draw(glyphs[i]), cases[i].picture) << cases[i].what;
        EXPECT_EQ(at.metrics.deviceWidth.h, IntToFixed(cases[i].advance)) << cases[i].what;
    }
    EXPECT_EQ(at.Draw(nested), Picture({"..#", "", "####", "####", "", "#"}));
    // Half the scale at twice the size gives the same picture as the first case. The offset of 64
    // units is now 2 pixels, hence the origin of -2.
    at.SetSize(2 * kSize);
    EXPECT_EQ(at.Draw(halved), Picture({"..#", "", "####", "####"}));
    EXPECT_EQ(at.bitmap.xOrigin, -2);
    EXPECT_EQ(at.Build(endless), kFENoGlyph) << "composed of itself";
    EXPECT_EQ(at.Build(loose), kFENoGlyph) << "no such point";
}

// Many fonts state a wrong side bearing for letters with accents. It does no harm, because the side bearing
// of the letter is used instead.
TEST(TrueType, PlacesComposedGlyphsByTheMetricsOfAComponent) {
    enum { kWords = 1, kOffsets = 2, kUseMyMetrics = 0x200 };
    for (int offset : {0, 100}) {
        TestFont font;
        const int letter = font.Add({Box(64, 0, 256, 128)}, 320);
        const int placed = font.AddComposite({kWords | kOffsets, letter, offset, 0}, 320);
        Code data;
        // The glyph is written by hand so that its side bearing can contradict its data: xMin is
        // 64 or 164, but the side bearing is given as 200. The leading -1 marks a composed glyph,
        // and the next four numbers are its bounding box.
        TestFont::Put16(&data,
                        {-1, 64 + offset, 0, 0, 0, kWords | kOffsets | kUseMyMetrics, letter, offset, 0});
        constexpr int kWrong = 200;
        const int composed = font.AddData(data, 512, kWrong);
        Font at(font);
        // `placed` has the same component and offset but does not use kUseMyMetrics. A side
        // bearing taken from the wrong place would shift one outline against the other.
        for (bool hinted : {false, true}) EXPECT_EQ(at.Outline(composed, hinted), at.Outline(placed, hinted));
    }
}

TEST(TrueType, FollowsTheMatrix) {
    TestFont font;
    font.Add({Box(0, 0, 256, 64), Box(0, 64, 64, 192)}, 512); // an L
    Font at(font);
    const struct {
        const char* what;
        // A point (x, y) goes to (a * x + c * y, b * x + d * y), where the second coordinate
        // counts downwards. In the turned case, (1, 0) goes to (0, -16), so the foot of the L
        // points up.
        double a, b, c, d;
        Picture picture;
    } cases[] = {
        {"upright", 16, 0, 0, -16, {"#", "#", "####"}},
        {"upside down", 16, 0, 0, 16, {"####", "#", "#"}},
        {"mirrored", -16, 0, 0, -16, {"...#", "...#", "####"}},
        {"turned to the left", 0, -16, -16, 0, {"..#", "..#", "..#", "###"}},
        {"twice as wide", 32, 0, 0, -16, {"##", "##", "########"}},
    };
    for (auto& one : cases) {
        ASSERT_EQ(at.SetMatrix(one.a, one.b, one.c, one.d), kFEDone) << one.what;
        EXPECT_EQ(at.Draw(0), one.picture) << one.what;
    }
    EXPECT_EQ(at.SetMatrix(16, 0, 0, -16, 0.6), kFEBadTranslation);
    EXPECT_EQ(at.SetMatrix(32767, 0, 0, -32767), kFEMatrixTooLarge);
    // This size is refused only when the bitmap is built: the L would be 1000 pixels wide and 750
    // high.
    at.SetSize(4000);
    EXPECT_EQ(at.Build(0), kFENoBitmapRoom);
}

TEST(TrueType, DrawsCurves) {
    TestFont font;
    // The path runs backwards from the contour's last point: from (64, 64) along the curve to (0,
    // 0), and then straight back. Heights are negative because device coordinates count downwards.
    font.Add({{{0, 0}, {0, 64, false}, {64, 64}}, {{0, 0}, {64, 0}}}, 512);
    EXPECT_EQ(Font(font).Outline(0), "m100,-100 c0,0 l100,-100 z") << "two points make no path";
}

// The result must not depend on earlier glyphs, in this font or in another one.
TEST(TrueType, KeepsGlyphsApart) {
    TestFont fonts[2];
    Picture pictures[2];
    // The control values are 2 and 2.5 pixels, so the same glyph gets a different width in each
    // font. If the pictures were equal, a mixup of the fonts would go unnoticed.
    for (int i : {0, 1}) {
        fonts[i].controlValues = {i ? 160 : 128};
        fonts[i].preProgram = {0xB1, 0, 3, 0x42}; // writes to storage
        fonts[i].Add({Box(0, 0, 100, 64)}, 512, {0xB3, 2, 0, 0, 0, 0x10, 0x2E, 0xEC, 0x31});
        fonts[i].Add({Box(0, 0, 100, 64)}, 512, {0xB1, 0, 64, 0x44}); // changes the control value
        // The expected pictures come from a new Font that has drawn nothing else.
        pictures[i] = Font(fonts[i]).Draw(0);
    }
    EXPECT_NE(pictures[0], pictures[1]);
    Font a(fonts[0]), b(fonts[1]);
    // From the second round on, glyph 0 is drawn after glyph 1 has changed the control value in
    // both fonts.
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(a.Draw(0), pictures[0]);
        EXPECT_EQ(b.Draw(0), pictures[1]);
        a.Draw(1), b.Draw(1);
    }
}

// After an error because font data has not arrived yet, the next attempt must work as usual.
TEST(TrueType, WaitsForData) {
    TestFont font;
    font.fontProgram = {0xB0, 0, 0x2C, 0x2F, 0x2D};
    font.preProgram = {0xB1, 0, 3, 0x42};
    font.Add({Box(0, 0, 100, 64)}, 512, {0xB1, 2, 0, 0x2B, 0x31});
    const Picture picture = Font(font).Draw(0);
    // `reads` counts the reads of one attempt, and `missing` is the number of the read that fails,
    // starting at 0. Both must outlive `at`, whose callback refers to them.
    int reads = 0, missing = 0;
    Font at(font, [&] {
        if (reads++ == missing) Raise(kErrorNotThereYet);
    });
    Picture drawn;
    // Each attempt fails one read later than the one before, until an attempt finishes without
    // reaching the failing read. The same Font is used throughout, so anything left half done by a
    // failed attempt would show in a later one.
    for (; drawn.empty(); missing++) {
        reads = 0;
        // If the error is raised, the assignment does not happen and `drawn` stays empty, so the
        // loop goes on.
        RTIgnoreErrors([&] { drawn = at.Draw(0); });
    }
    EXPECT_EQ(drawn, picture);
    // The loop also counts the successful attempt, so this demands at least five failed ones.
    // Otherwise, the test could pass without having interrupted much.
    EXPECT_GT(missing, 5);
}

// A hostile font can have glyphs with thousands of tall lines. Drawing them must take neither long nor
// hundreds of megabytes.
TEST(TrueType, CanHandleThousandsOfTallLines) {
    constexpr int kPoints = 60000;
    TestFont font;
    // Replaces the table by one that permits kPoints points in a glyph. It also states two glyphs,
    // which must match the loop below.
    TestFont::Put16(&font.moreTables["maxp"], {1, 0, 2, kPoints, 1, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0});
    for (int height : {640, 32000}) {
        TestFont::Contour zigzag;
        // The points alternate between bottom and top, so each of the 60000 lines has the full
        // height. That makes about 600000 crossings with rows for the first glyph and 30 million
        // for the second.
        for (int i = 0; i < kPoints; i++) zigzag.push_back({i % 200, i % 2 * height});
        font.Add({zigzag}, 512);
    }
    Font at(font);
    EXPECT_EQ(at.Build(0), kFEDone) << "each line crosses 10 rows";
    EXPECT_EQ(at.Build(1), kFENoGlyph) << "each line crosses 500 rows";
}

TEST(TrueType, SurvivesDamage) {
    TestFont font;
    font.controlValues = {128, 64, 32};
    font.fontProgram = {0xB0, 0, 0x2C, 0x2F, 0x2D, 0xB0, 1, 0x2C, 0xB0, 0, 0x2B, 0x2D};
    font.preProgram = {0xB8, 1, 0xFF, 0x85, 0xB1, 0, 3, 0x42};
    font.Add({Box(0, 0, 320, 256), Reversed(Box(64, 64, 256, 192))}, 512,
             {0xB1, 2, 1, 0x2B, 0xB3, 3, 1, 0, 0, 0x10, 0x2E, 0xEC, 0x31, 0x30});
    font.Add({{{0, 0, false}, {0, 384, false}, {384, 384, false}, {384, 0, false}}}, 512,
             {0xB0, 2, 0x2F, 0x31});
    font.AddComposite({0x23, 0, 0, 0, 0x0B, 1, 128, 64, 0x2000}, 512);
    const TestFont::Bytes file = font.File();
    // The fixed seed makes each run damage the same bytes, so a failure can be repeated.
    std::mt19937 random(1);
    int drawn = 0;
    for (int round = 0; round < 3000; round++) {
        TestFont::Bytes damaged = file;
        // Overwrites 1 to 8 bytes anywhere in the file, including the tables' directory.
        for (int i = int(random() % 8); i >= 0; i--) damaged[random() % damaged.size()] = uint8_t(random());
        Font at(damaged);
        if (at.SetSize(8 + double(random() % 40)) != kFEDone) continue;
        // Any result is fine here, as long as the call returns.
        for (int glyph = 0; glyph < 3; glyph++) drawn += at.Build(glyph) == kFEDone;
    }
    // Of at most 9000 glyphs, more than a third must still be drawn. This keeps the test from
    // passing when the engine merely rejects damaged fonts early.
    EXPECT_GT(drawn, 3000);
}

} // namespace
