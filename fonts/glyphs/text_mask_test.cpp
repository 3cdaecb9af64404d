/*
 * Tests FSTextMask with small fonts that are made for each test, so that positions, areas and gray
 * levels can be worked out by hand. Typically At makes a matrix, Run makes a text run from it, and
 * the run is added to a mask after Begin. Some tests then compare the mask's box; others paint the
 * mask and look at single pixels or measure the ink. The fixture keeps the font and the advances
 * to which the runs point. The last tests cover outlines and the bit masks that reach a client's
 * procedures.
 */
#include "fontengine/truetype/test_font.h"
#include "fonts/glyphs/text_server.h"
#include "fonts/test_fonts.h"

#include <cmath>
#include <cstring>

namespace {

constexpr Rect16 kPage = {0, 0, 2000, 2000};

// In the test font, glyph 1 is a square with sides of half an em, whose bottom left corner is the origin.
// Glyph 2 is empty.
class TextMasks : public FontTest {
protected:
    void SetUp() override {
        FontTest::SetUp();
        TestFont program;
        const int half = TestFont::kUnitsPerEm / 2;
        // Glyph 0 only takes the first number, so that the codes 1 and 2 in the strings show
        // glyphs 1 and 2.
        program.Add({}, 0);
        program.Add({TestFont::Box(0, 0, half, half)}, half);
        program.Add({}, half);
        font = Font("/Subtype /TrueType /FirstChar 1 /Widths [500 500]", "/Flags 4", atom::FontFile2,
                    program.File());
    }

    struct Picture {
        Rect16 box;
        int rowBytes;
        std::vector<uint8_t> rows;

        // Reads one byte for each pixel, so it works for gray masks only. Rows are counted from
        // box.bottom: if the box begins at row 32, y = 35 is the fourth row in the buffer.
        int At(int x, int y) const { return rows[size_t((y - box.bottom) * rowBytes + x - box.left)]; }
    };
    static Picture Paint(const FSTextMask& mask) {
        const Rect16& box = mask.Box();
        // Rows are padded to a multiple of four bytes, so 10 pixels take 12. The buffer has to
        // start with zeros, because FSTextMask::Paint adds to what is already there.
        Picture picture = {box, (box.right - box.left + 3) & ~3, {}};
        picture.rows.resize(size_t(picture.rowBytes * (box.top - box.bottom)));
        mask.Paint(picture.rows.data(), box, picture.rowBytes);
        return picture;
    }
    // The center of all ink, and its area in pixels.
    struct Ink {
        double x = 0, y = 0, area = 0;
    };
    // Weights the center of each pixel with its gray level, as a part of 1. All ink in a pixel
    // therefore counts as if it were in the middle: a stroke from 20 to 20.4 is measured at 20.5.
    // `picture` must contain ink, or else the center is a division of zero by zero.
    static Ink Measure(const Picture& picture) {
        Ink ink;
        for (int y = picture.box.bottom; y < picture.box.top; y++) {
            for (int x = picture.box.left; x < picture.box.right; x++) {
                const double part = picture.At(x, y) / 255.0;
                ink.area += part;
                ink.x += part * (x + 0.5);
                ink.y += part * (y + 0.5);
            }
        }
        return {ink.x / ink.area, ink.y / ink.area, ink.area};
    }

    // The run points to `codes` and `advances` instead of copying them. So the string has to
    // outlive the run, and another call replaces the advances of the earlier run. A test can still
    // change `advances` between this call and Add.
    FSTextRun Run(std::string_view codes, const FixedMatrix& matrix) {
        advances.assign(codes.size(), {kFixedHalf, 0});
        return {font, reinterpret_cast<const uint8_t*>(codes.data()), int32_t(codes.size()), matrix,
                advances.data()};
    }

    PDFont* font = nullptr;
    std::vector<FixedPoint> advances;
};

// Maps ems, which point up, to device rows, which are counted downward; hence the negative last
// entry. At size 16 and angle 0, the point (0.5, 0.5) lands 8 pixels to the right of (x, y) and 8
// rows above it. A positive angle turns the text counterclockwise on the page.
FixedMatrix At(double size, double x, double y, double angle = 0) {
    const double c = std::cos(angle) * size, s = std::sin(angle) * size;
    return {DoubleToFixed(c),  DoubleToFixed(-s), DoubleToFixed(-s),
            DoubleToFixed(-c), DoubleToFixed(x),  DoubleToFixed(y)};
}

TEST_F(TextMasks, PutGlyphsInTheirPlaces) {
    struct {
        FSSampling sampling;
        double size, x, y, angle;
    } constexpr kCases[] = {
        {{8, 4}, 16, 20, 40, 0},        {{8, 4}, 16, 20.25, 40.5, 0},    {{8, 4}, 16, 20.875, 40.75, 0},
        {{8, 4}, 16, 20.5, 40, 1.5708}, {{8, 4}, 24, 60.25, 40, 0.6},    {{4, 4}, 40, 20.25, 40.25, 0},
        {{4, 2}, 100, 20.25, 140.5, 0}, {{4, 2}, 900, 100.5, 1000.5, 0}, {{4, 2}, 700, 500, 1000, 0.6},
    };
    for (auto& one : kCases) {
        FSTextMask mask;
        mask.Begin(one.sampling, kPage);
        // The square follows two empty glyphs, which are half an em wide.
        mask.Add(Run("\2\2\1", At(one.size, one.x, one.y, one.angle)));
        const Ink ink = Measure(Paint(mask));
        // The empty glyphs advance the origin by 1 em, and the center of the square is a quarter
        // of an em farther along and up. For size 16 at (20, 40) without rotation, this gives (20
        // + 20, 40 - 4) = (40, 36), and an area of 8 x 8 = 64.
        const double along = one.size * 1.25, up = one.size / 4;
        const double c = std::cos(one.angle), s = std::sin(one.angle);
        const double within = 0.06 + one.size / 2000;
        EXPECT_NEAR(ink.x, one.x + along * c - up * s, within) << one.size << " " << one.angle;
        EXPECT_NEAR(ink.y, one.y - along * s - up * c, within) << one.size << " " << one.angle;
        EXPECT_NEAR(ink.area, one.size * one.size / 4, one.size * 0.6);
    }
}

TEST_F(TextMasks, ShowThePartOfAWideGlyphThatIsFarFromItsOrigin) {
    TestFont program;
    const int em = TestFont::kUnitsPerEm;
    program.Add({}, 0);
    program.Add({TestFont::Box(0, 0, 10 * em, em)}, 10 * em);
    font =
        Font("/Subtype /TrueType /FirstChar 1 /Widths [10000]", "/Flags 4", atom::FontFile2, program.File());
    FSTextMask mask;
    mask.Begin({8, 4}, {180, 0, 190, 100});
    const FSTextRun run = Run("\1", At(20, 0, 50));
    // Add skips a glyph if the clip is too far from the line between its origin and the next one.
    // At size 20 the limit is 4 x 20 + 8 = 88 pixels. With the half em that Run sets, the line
    // would end at 10 and the clip at 180 would be out of reach; with 10 ems it ends at 200.
    advances[0].h = 10 * kFixedOne;
    mask.Add(run);
    EXPECT_EQ(mask.Box(), (Rect16{180, 30, 190, 50}));
}

TEST_F(TextMasks, CountGlyphsThatAreMadeAsWork) {
    for (const FSSampling& sampling : {FSSampling{8, 4}, FSSampling{1, 1}}) {
        FSTextMask mask;
        mask.Begin(sampling, kPage);
        // The resolution is a part of the cache's key, so the small glyph is made anew for each
        // sampling and found in the cache the second time. TakeWork resets the count, which keeps
        // the measurements apart.
        for (const bool isFirst : {true, false}) {
            mask.Add(Run("\1", At(31.7, 20, 40)));
            EXPECT_EQ(mask.TakeWork() > 0, isFirst) << "small glyphs are cached";
            mask.Add(Run("\1", At(1500, 20, 1600)));
            EXPECT_GT(mask.TakeWork(), 0) << "large ones are not";
        }
    }
}

// Each glyph has 2,000 edges and is 900 pixels high, of which one row is visible.
TEST_F(TextMasks, ReportTheWorkOfEachGlyph) {
    TestFont program;
    TestFont::Contour zigzag;
    for (int i = 0; i < 2000; i++) zigzag.push_back({i / 2, i % 2 * TestFont::kUnitsPerEm});
    program.Add({}, 0);
    program.Add({zigzag}, 0);
    font = Font("/Subtype /TrueType", "/Flags 4", atom::FontFile2, program.File());
    FSTextMask mask;
    // The glyph stands on row 1000 and reaches up to row 100, so the clip's only row, 500, crosses
    // its edges.
    mask.Begin({4, 2}, {0, 500, 1000, 501});
    // Shows that the glyph is visible, since the work of a skipped glyph would prove nothing. This
    // run has no callback, so its work stays in the mask and is passed on with the first report of
    // the next run.
    mask.Add(Run("\1", At(900, 0, 1000)));
    EXPECT_FALSE(Rect16Empty(&mask.Box()));
    const std::string codes(20000, '\1');
    FSTextRun run = Run(codes, At(900, 0, 1000));
    advances.assign(codes.size(), {}); // all in the same place
    constexpr int64_t kMost = 1'000'000'000;
    int64_t work = 0;
    run.onWork = [&](int64_t more) {
        if ((work += more) > kMost) Raise(kErrorListFull);
    };
    EXPECT_RAISES(kErrorListFull, mask.Add(run));
    // The sum is at most kMost before the call that raises the error. It can only stay below twice
    // that if the last report was smaller than kMost, which means that work is reported in small
    // portions and not once for the whole run.
    EXPECT_LT(work, 2 * kMost);
}

TEST_F(TextMasks, DoNotDriftAlongALine) {
    constexpr int kGlyphs = 300;
    const std::string codes(kGlyphs, '\1');
    advances.assign(kGlyphs, {DoubleToFixed(0.5233), 0});
    const FixedMatrix matrix = At(11.3, 3.2, 40);
    FSTextMask mask;
    mask.Begin({8, 4}, kPage);
    // Places one glyph where the last of the 300 belongs, 299 advances after the start, at about x
    // = 1771.3.
    mask.Add({font, reinterpret_cast<const uint8_t*>(codes.data()) + 1, 1,
              At(11.3, 3.2 + 299 * 0.5233 * 11.3, 40), advances.data()});
    const Rect16 alone = mask.Box();
    // The clip begins at the left edge of that single glyph, so earlier glyphs cannot extend the
    // box to the left. If rounding errors added up along the line, the last glyph would end at
    // another pixel and the boxes would differ.
    mask.Begin({8, 4}, {alone.left, 0, 2000, 2000});
    mask.Add({font, reinterpret_cast<const uint8_t*>(codes.data()), kGlyphs, matrix, advances.data()});
    EXPECT_EQ(mask.Box(), alone);
}

TEST_F(TextMasks, AreCutAtTheClip) {
    for (double size : {16.0, 900.0}) {
        for (const FSSampling& sampling : {FSSampling{4, 4}, FSSampling{1, 1}}) {
            FSTextMask whole, part;
            whole.Begin(sampling, kPage);
            whole.Add(Run("\1\1", At(size, 20.25, size + 3.5)));
            // For size 16 the clip spans the columns 25 to 32, while the text reaches from about
            // 20 to 36. So it cuts the first glyph on its left side and the second one on its
            // right side.
            const Rect16 clip = {25, int16_t(size * 0.7), int16_t(20 + size * 0.8), 1990};
            part.Begin(sampling, clip);
            part.Add(Run("\1\1", At(size, 20.25, size + 3.5)));
            const Rect16& box = part.Box();
            Rect16 both;
            ASSERT_TRUE(Rect16Intersect(&whole.Box(), &clip, &both));
            EXPECT_EQ(box, both);
            // A mask can also be painted into a buffer for only a part of its box.
            const int rowBytes = (box.right - box.left + 3) & ~3;
            std::vector<uint8_t> a(size_t(rowBytes * (box.top - box.bottom))), b = a;
            whole.Paint(a.data(), box, rowBytes);
            part.Paint(b.data(), box, rowBytes);
            // Only pixels inside the box are compared. Gray pictures are added in strips of eight
            // columns, which can put ink into the padding at the end of a row: a box of 7 columns
            // has rows of 8 bytes.
            for (int y = 0; y < box.top - box.bottom; y++)
                ASSERT_EQ(std::memcmp(
                              &a[size_t(y * rowBytes)], &b[size_t(y * rowBytes)],
                              size_t(sampling.IsGray() ? box.right - box.left : (box.right - box.left) / 8)),
                          0);
        }
    }
}

// Both glyphs are strokes of 0.4 pixels. Instructions try to move them by half an em, but may move only the
// composite glyph.
TEST_F(TextMasks, ShowGrayGlyphsAsTheyWereDesigned) {
    TestFont program;
    const int em = TestFont::kUnitsPerEm;
    const TestFont::Bytes moveAll = {0xBB, 0, 0, 0, 1, 0, 2, 0, 3, 0xB8, 0x7D, 0, 0xB0, 4, 0x17, 0x38};
    constexpr int kPlacedByInstructions = 0x103;
    program.Add({}, 0);
    program.Add({TestFont::Box(0, 0, em / 40, em / 2)}, em, moveAll);
    program.Add({TestFont::Box(0, 0, em / 40, em / 2)}, em);
    program.AddComposite({kPlacedByInstructions, 2, 0, 0}, em, moveAll);
    font = Font("/Subtype /TrueType", "/Flags 4", atom::FontFile2, program.File());
    // At size 16, half an em is 8 pixels, so the stroke that moves is expected at 28.5 instead of
    // 20.5. Its area is 0.4 x 8 pixels in both cases.
    for (auto [code, x] : {std::pair("\1", 20.5), {"\3", 28.5}}) {
        FSTextMask mask;
        mask.Begin({4, 4}, kPage);
        mask.Add(Run(code, At(16, 20, 40)));
        const Ink ink = Measure(Paint(mask));
        EXPECT_NEAR(ink.x, x, 0.1);
        EXPECT_NEAR(ink.area, 0.4 * 8, 0.2);
    }
}

TEST_F(TextMasks, PaintThinStemsDarker) {
    auto level = [&](int stemWeight) {
        FSTextMask mask;
        mask.Begin({8, 4, stemWeight}, kPage);
        mask.Add(Run("\1", At(16, 20.5, 40)));
        return Paint(mask).At(20, 35); // a pixel that is half covered
    };
    // Begin limits the weight to 64, so 1000 gives the same level as 64. The other levels follow
    // the square root of 64 / stemWeight: 124 x 8 / 6 is 165, and 124 x 8 / 4 is 248.
    EXPECT_EQ(level(64), 124);
    EXPECT_EQ(level(1000), 124);
    EXPECT_EQ(level(36), 165);
    EXPECT_EQ(level(16), 248);
}

TEST_F(TextMasks, AddUpWhereGlyphsTouch) {
    FSTextMask mask;
    mask.Begin({8, 4}, kPage);
    mask.Add(Run("\1\1", At(16, 20.5, 40)));
    mask.Add(Run("\1", At(16, 28.5, 40)));
    const Picture picture = Paint(mask);
    EXPECT_EQ(picture.At(20, 35), 124);
    // The first square ends in the middle of this pixel and the other two begin there. The sum 3 x
    // 124 = 372 is limited to 255 and must not wrap around.
    EXPECT_EQ(picture.At(28, 35), 255) << "three halves";
    EXPECT_EQ(picture.At(30, 35), 255) << "twice";
}

// Writes a path as text, with coordinates rounded to integers. Of a curve, only the end point is
// kept.
class PathText final : public FEPathProcs {
public:
    std::string text;
    void MoveTo(FixedPoint p) override { Add('m', p); }
    void LineTo(FixedPoint p) override { Add('l', p); }
    void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint p) override { Add('c', p); }
    void Close() override { text += "z"; }

private:
    void Add(char what, FixedPoint p) {
        text += what + std::to_string(FixedRound(p.h)) + "," + std::to_string(FixedRound(p.v)) + " ";
    }
};

TEST_F(TextMasks, HaveOutlinesToo) {
    PathText path;
    const uint8_t code = 1;
    ASSERT_TRUE(FSGlyphOutline(font, &code, 1,
                               {100 * kFixedOne, 0, 0, 100 * kFixedOne, 7 * kFixedOne, 3 * kFixedOne}, path));
    // Half an em is 50 units here, and the translation is (7, 3), so the corners lie at 7 and 57
    // across and at 3 and 53 upward.
    EXPECT_EQ(path.text, "m57,3 l57,53 l7,53 l7,3 l57,3 z");
    PathText none;
    const uint8_t missing = 77;
    EXPECT_FALSE(FSGlyphOutline(font, &missing, 1, kIdentity, none));
    EXPECT_EQ(none.text, "");
}

// --- Presentation spaces ---------------------------------------------------------------

std::string delivered;

TEST_F(TextMasks, GoToPresentationSpacesAsBits) {
    // The procedures are plain function pointers and cannot capture anything, so they write to the
    // global `delivered`. The table is static because the installed client keeps a pointer to it.
    static constexpr FSOutputProcs kOutput = {
        [](RTWord space, const Rect16* band) {
            delivered += "band " + std::to_string(space) + " " + std::to_string(band->left) + "\n";
        },
        [](RTWord, int32_t x, int32_t y, int32_t width, int32_t height, const uint8_t* mask, int32_t, int32_t,
           int32_t rowBytes) {
            delivered += std::to_string(x) + " " + std::to_string(y) + "\n";
            for (int row = 0; row < height; row++, delivered += '\n')
                for (int i = 0; i < width; i++)
                    delivered += mask[row * rowBytes + i / 8] >> (7 - i % 8) & 1 ? '#' : '.';
        },
        [](RTWord) { delivered += "end\n"; },
    };
    static constexpr FSBackendClient kClient = {
        &kOutput, [](RTWord, RTBool, RTBool, int32_t) -> int32_t { return 0x102; }, 0, 0, 0};
    FSTextServer* memory = FSTextServerCreateBitmap();
    EXPECT_FALSE(FSTextServerShow(memory, Run("\1", At(4, 20, 40)), kPage))
        << "memory has no text of its own";
    EXPECT_EQ(FSTextServerDeviceKind(memory), 1);
    FSTextServerDestroy(memory);

    FSSetBackendClientProcs(&kClient);
    FSTextServer* server = FSTextServerCreateRaster(5);
    // Only the low byte of the 0x102 that the client returns counts.
    EXPECT_EQ(FSTextServerDeviceKind(server), 2);
    EXPECT_TRUE(FSTextServerShow(server, Run("\1\2\1", At(4, 20, 40)), kPage));
    EXPECT_TRUE(FSTextServerFillRect(server, {1, 2, 4, 3}));
    // At size 4 each square is 2 pixels wide and high, and the empty glyph leaves a gap of 2. The
    // mask therefore covers the columns 20 to 26 and the rows 38 to 40.
    EXPECT_EQ(delivered, "band 5 20\n20 38\n##..##\n##..##\nend\nband 5 1\n1 2\n###\nend\n");
    FSTextServerDestroy(server);
    constexpr FSBackendClient kNone = {};
    // A null pointer would leave the client installed, so an empty one replaces it. Otherwise
    // later tests would still reach these procedures.
    FSSetBackendClientProcs(&kNone);
}

} // namespace
