/*
 * Checks drawing by reading back the pixels of memory bitmaps. The fixture owns a device, a space
 * and a bitmap; tests call New for a fresh bitmap, draw through the space, and compare the result
 * as text or as raw values. Exact shapes, inversion, clipping, raster operations and stored
 * pictures are compared pixel by pixel, while smooth shapes and letters are measured with a
 * tolerance. Tests that change the scale of the screen do so before they create an
 * OffscreenBitmap, and set the default again at the end, because the screen is shared.
 */
#include "platform/windows/test_screen.h"

#include "platform/control/files/drives.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/drawing/offscreen.h"
#include "platform/windows/drawing/png_file.h"
#include "platform/windows/drawing/raster.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/drawing/text_flags.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>

namespace {

// Draws on a small bitmap in memory, and compares it with pictures made of characters.
class DrawingTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        device_ = DevOpenDC(OD_MEMORY);
        ps_ = GpiCreatePS(device_);
        New(12, 8);
    }
    // The order matters: the space must release the bitmap before it can be deleted, and
    // DevCloseDC fails while a space uses the device.
    void TearDown() override {
        GpiDestroyPS(ps_);
        GpiDeleteBitmap(bitmap_);
        DevCloseDC(device_);
        WindowTest::TearDown();
    }
    // Removes the old bitmap from the space first, because a selected bitmap cannot be deleted.
    // Then it sets RGB colors and white as the color. It does not set the mix, the pattern or the
    // viewport, so tests must do that themselves.
    void New(int cx, int cy, int bits = 24) {
        GpiSetBitmap(ps_, 0);
        GpiDeleteBitmap(bitmap_);
        BITMAPINFOHEADER2 header = {cx, cy, 1, bits};
        bitmap_ = GpiCreateBitmap(ps_, &header);
        GpiSetBitmap(ps_, bitmap_);
        GpiCreateLogColorTable(ps_, LCOL_RESET, LCOLF_RGB);
        GpiSetColor(ps_, 0xFFFFFF);
    }
    // Copies all pixels in one run, to compare the states before and after drawing.
    std::vector<uint32_t> All() {
        platform::Pixels pixels = platform::SurfaceOf(ps_)->Map();
        auto first = reinterpret_cast<const uint32_t*>(pixels.data);
        return {first, first + pixels.width * pixels.height};
    }
    // Returns the rows of pixels from the top. "#" is a pixel that is not black.
    std::string Picture() {
        platform::Pixels pixels = platform::SurfaceOf(ps_)->Map();
        std::string picture;
        for (int y = 0; y < pixels.height; y++) {
            // Steps by rowBytes and ignores the top byte of each pixel, which is not part of the
            // color.
            auto row = reinterpret_cast<const uint32_t*>(pixels.data + y * pixels.rowBytes);
            for (int x = 0; x < pixels.width; x++) picture += row[x] & 0xFFFFFF ? '#' : '.';
            picture += '\n';
        }
        return picture;
    }
    void Line(POINTL from, POINTL to) {
        GpiMove(ps_, &from);
        GpiLine(ps_, &to);
    }
    void Box(POINTL from, POINTL to, BoxParts parts) {
        GpiMove(ps_, &from);
        GpiBox(ps_, parts, &to);
    }
    HPS ps_ = 0;
    HDC device_ = 0;
    HBITMAP bitmap_ = 0;
};

TEST_F(DrawingTest, SetsExactlyThePixels) {
    auto polygon = [&](std::vector<POINTL> points, uint32_t options) {
        POLYGON one = {int32_t(points.size()), points.data()};
        GpiPolygons(ps_, 1, &one, options);
    };
    // GpiPolyLine gets the first point again after GpiMove. This adds a line without length and
    // does not change the region.
    auto region = [&](std::vector<POINTL> points) {
        GpiBeginPath(ps_);
        GpiMove(ps_, &points[0]);
        GpiPolyLine(ps_, int(points.size()), points.data());
        GpiEndPath(ps_);
        HRGN made = GpiPathToRegion(ps_, POLYGON_WINDING);
        GpiPaintRegion(ps_, made);
        GpiDestroyRegion(made);
    };
    // The pictures show the top row first, but y grows upward: y = 0 is the last row, and y = 4 is
    // the fourth row from the top.
    struct {
        const char* what;
        std::function<void()> draw;
        const char* picture;
    } cases[] = {
        {"a line has both ends",
         [&] {
             Line({1, 0}, {9, 4});
         },
         "............\n............\n............\n.........#..\n.......##...\n.....##.....\n...##.......\n."
         "##.........\n"},
        {"and the same pixels backwards",
         [&] {
             Line({9, 4}, {1, 0});
         },
         "............\n............\n............\n.........#..\n.......##...\n.....##.....\n...##.......\n."
         "##.........\n"},
        {"a box includes its corners",
         [&] {
             // The columns 1 to 5 and the rows 1 to 4 are filled, 5 x 4 pixels.
             Box({1, 1}, {5, 4}, DRO_OUTLINEFILL);
         },
         "............\n............\n............\n.#####......\n.#####......\n.#####......\n.#####......\n."
         "...........\n"},
        {"in either order, and hollow",
         [&] {
             Box({5, 4}, {1, 1}, DRO_OUTLINE);
         },
         "............\n............\n............\n.#####......\n.#...#......\n.#...#......\n.#####......\n."
         "...........\n"},
        {"a rectangle does not",
         [&] {
             // The same numbers as for the box give only 4 x 3 pixels, because the right and top
             // edges are excluded.
             RECTL r = {1, 1, 5, 4};
             WinFillRect(ps_, &r, 0xFFFFFF);
         },
         "............\n............\n............\n............\n.####.......\n.####.......\n.####.......\n."
         "...........\n"},
        {"a polygon with its outline",
         [&] {
             // The bottom side has 9 pixels, from 1 to 9, and each row above is 2 pixels shorter,
             // up to the single pixel at (5, 5).
             polygon({{1, 1}, {9, 1}, {5, 5}}, POLYGON_BOUNDARY | POLYGON_WINDING);
         },
         "............\n............\n.....#......\n....###.....\n...#####....\n..#######...\n.#########..\n."
         "...........\n"},
        {"a path's region counts like a rectangle",
         [&] {
             // Points of a path are corners between pixels, so the result is 4 x 3 pixels, unlike
             // a polygon with its outline.
             region({{1, 1}, {5, 1}, {5, 4}, {1, 4}});
         },
         "............\n............\n............\n............\n.####.......\n.####.......\n.####.......\n."
         "...........\n"},
        {"in the other direction too",
         [&] {
             region({{1, 1}, {1, 4}, {5, 4}, {5, 1}});
         },
         "............\n............\n............\n............\n.####.......\n.####.......\n.####.......\n."
         "...........\n"},
        {"every other pixel",
         [&] {
             // The pattern follows device pixels. The bottom row is device row 7, so it starts at
             // x = 1, where the sum 8 is even.
             GpiSetPattern(ps_, PATSYM_HALFTONE);
             Box({0, 0}, {3, 3}, DRO_FILL);
         },
         "............\n............\n............\n............\n#.#.........\n.#.#........\n#.#.........\n."
         "#.#........\n"},
        {"the viewport moves all",
         [&] {
             // The case before has set the halftone pattern, and New does not set it back.
             GpiSetPattern(ps_, PATSYM_SOLID);
             RECTL v = {4, 2, 12, 8};
             // The point (0, 0) now lies at (4, 2), so the box covers the columns 4 and 5 and the
             // rows 2 and 3. This case comes last because it leaves the viewport changed.
             GpiSetPageViewport(ps_, &v);
             Box({0, 0}, {1, 1}, DRO_FILL);
         },
         "............\n............\n............\n............\n....##......\n....##......\n............\n."
         "...........\n"},
    };
    for (auto& [what, draw, picture] : cases) {
        New(12, 8);
        draw();
        EXPECT_EQ(Picture(), picture) << what;
    }
}

// Rubber bands and selections are drawn by inverting pixels. Drawing them again must restore all pixels.
TEST_F(DrawingTest, InversionBringsBackWhatWasThere) {
    New(60, 50);
    // The fixed seed makes each run draw the same shapes.
    std::mt19937 random(3);
    // Coordinates go from -50 to 109 on a bitmap of 60 x 50, so many shapes are partly or fully
    // outside.
    auto at = [&] { return POINTL{int32_t(random() % 160) - 50, int32_t(random() % 160) - 50}; };
    // The colored background makes a pixel with a wrong value visible, whatever its color was.
    for (int i = 0; i < 60; i++) {
        GpiSetColor(ps_, int32_t(random() & 0xFFFFFF));
        Box(at(), at(), DRO_FILL);
    }
    std::vector<uint32_t> before = All();
    std::vector<std::function<void()>> drawings;
    for (int i = 0; i < 300; i++) {
        POINTL a = at(), b = at(), c = at();
        // Multiples of 50 are also multiples of 5, so these points are used for lines. Their width
        // of 4,000,000,000 does not fit into 32 signed bits.
        if (i % 50 == 0) a = {-2'000'000'000, 7}, b = {2'000'000'000, 1'999'999'999};
        switch (i % 5) {
        // Each function keeps copies of its points, so that the second pass draws exactly the same
        // shapes.
        case 0: drawings.push_back([=, this] { Line(a, b); }); break;
        case 1: drawings.push_back([=, this] { Box(a, b, DRO_OUTLINEFILL); }); break;
        case 2:
            drawings.push_back([=, this] {
                POINTL p[] = {b, c, a};
                GpiMove(ps_, &a);
                GpiPolyLine(ps_, 3, p);
            });
            break;
        case 3:
            drawings.push_back([=, this] {
                POINTL p[] = {a, b, c};
                POLYGON one = {3, p};
                GpiPolygons(ps_, 1, &one, POLYGON_BOUNDARY);
            });
            break;
        case 4:
            drawings.push_back([=, this] {
                // The corners are not sorted, so the rectangle can also be empty or reversed.
                RECTL r = {a.x, a.y, b.x, b.y};
                // DB_AREAATTRS replaces the color 0, and DB_AREAMIXMODE is needed for the
                // inversion.
                WinDrawBorder(ps_, &r, 1, 1, 0, DB_AREAATTRS | DB_AREAMIXMODE);
            });
            break;
        }
    }
    // CLR_BLACK is negative and thus means black with RGB colors, too.
    GpiSetColor(ps_, CLR_BLACK);
    GpiSetMix(ps_, FM_NOTXORSRC);
    for (Pattern pattern : {PATSYM_SOLID, PATSYM_HALFTONE}) {
        GpiSetPattern(ps_, pattern);
        for (auto& draw : drawings) draw();
        // Makes sure that the first pass drew something; otherwise the next comparison would prove
        // nothing.
        EXPECT_TRUE(All() != before);
        for (auto& draw : drawings) draw();
        EXPECT_TRUE(All() == before);
    }
    // If the corner where a frame closes were inverted twice, the frame would have a gap.
    New(12, 8);
    GpiSetMix(ps_, FM_NOTXORSRC);
    // New has set white. The frame starts and ends at (0, 0), so two of its lines share this
    // pixel.
    GpiSetColor(ps_, CLR_BLACK);
    POINTL frame[] = {{5, 0}, {5, 3}, {0, 3}, {0, 0}}, start = {0, 0};
    GpiMove(ps_, &start);
    GpiPolyLine(ps_, 4, frame);
    EXPECT_EQ(Picture(), "............\n............\n............\n............\n######......\n#....#......"
                         "\n#....#......\n######......\n");
}

TEST_F(DrawingTest, KeepsToItsClipRegion) {
    RECTL parts[] = {{0, 0, 4, 4}, {6, 2, 12, 8}};
    // `before` starts as 1, so that the check for 0 shows that GpiSetClipRegion has stored a
    // value.
    HRGN region = GpiCreateRegion(2, parts), before = 1, none = 0;
    EXPECT_EQ(GpiSetClipRegion(ps_, region, &before), RGN_COMPLEX);
    EXPECT_EQ(before, 0u);
    // The box covers the whole bitmap, so the picture shows exactly the two parts of the region.
    Box({0, 0}, {11, 7}, DRO_OUTLINEFILL);
    EXPECT_EQ(Picture(), "......######\n......######\n......######\n......######\n####..######\n####..######"
                         "\n####........\n####........\n");
    // Discards an older error, so that the code below comes from the calls that are tested.
    WinGetLastError();
    // The second call runs only if the first one returns false. Both must fail while the region
    // limits drawing.
    EXPECT_FALSE(GpiSetRegion(region, 0, nullptr) || GpiDestroyRegion(region));
    EXPECT_EQ(WinGetLastError(), PMERR_REGION_IS_CLIP_REGION);
    // Returns the region to the caller, who can then destroy it.
    GpiSetClipRegion(ps_, 0, &none);
    EXPECT_EQ(none, region);
    EXPECT_TRUE(GpiDestroyRegion(region));

    HRGN a = GpiCreateRegion(1, &parts[0]), b = GpiCreateRegion(1, &parts[1]);
    EXPECT_EQ(GpiCombineRegion(a, a, a, CRGN_AND), RGN_RECT); // `a` is also the result
    // The two rectangles do not touch, so their union is complex. Removing `a` leaves one
    // rectangle, which has nothing in common with `a`.
    EXPECT_EQ(GpiCombineRegion(b, a, b, CRGN_OR), RGN_COMPLEX);
    EXPECT_EQ(GpiCombineRegion(b, b, a, CRGN_DIFF), RGN_RECT);
    EXPECT_EQ(GpiCombineRegion(a, a, b, CRGN_AND), RGN_NULL);
    GpiDestroyRegion(a);
    GpiDestroyRegion(b);
}

TEST_F(DrawingTest, CombinesPixelsByRasterOperation) {
    New(4, 1);
    HDC device = DevOpenDC(OD_MEMORY);
    HPS source = GpiCreatePS(device);
    BITMAPINFOHEADER2 header = {4, 1, 1, 24};
    HBITMAP bitmap = GpiCreateBitmap(source, &header);
    GpiSetBitmap(source, bitmap);
    // Each column has another combination of target and source: 0 and 0, 1 and 0, 0 and 1, 1 and
    // 1.
    RECTL right = {2, 0, 4, 1}, odd[] = {{1, 0, 2, 1}, {3, 0, 4, 1}};
    // The pattern is 1 everywhere, so the upper four bits of the operation give the result. Bit 4
    // is for source 0 and target 0, bit 5 for target 1, bit 6 for source 1, and bit 7 for both.
    // 0xBB has 1011 there, which gives 1, 1, 0, 1 from left to right.
    struct {
        int32_t rop;
        const char* result; // for the target 0101, the source 0011 and the pattern 1111
    } cases[] = {{ROP_SRCCOPY, "..##\n"},
                 {ROP_SRCAND, "...#\n"},
                 {0xBB, "##.#\n"},
                 {0xB8, "##.#\n"},
                 {0x66, ".##.\n"}};
    for (auto [rop, result] : cases) {
        RECTL all = {0, 0, 4, 1};
        // The target is built again for each case, because the operation before has changed it.
        WinFillRect(ps_, &all, 0);
        for (RECTL& rect : odd) WinFillRect(ps_, &rect, 0xFFFFFF);
        // This space has no RGB table, so white needs its number CLR_WHITE here.
        WinFillRect(source, &right, CLR_WHITE);
        POINTL points[] = {{0, 0}, {4, 1}, {0, 0}, {4, 1}};
        // Uses both forms of the call: the odd operation 0xBB passes the upper corner of the
        // source as a fourth point, and 0x66 leaves it out. The size is the same either way.
        EXPECT_TRUE(GpiBitBlt(ps_, source, rop & 1 ? 4 : 3, points, rop, BBO_IGNORE));
        EXPECT_EQ(Picture(), result) << rop;
    }
    GpiDestroyPS(source);
    GpiDeleteBitmap(bitmap);
    DevCloseDC(device);

    New(12, 8);
    Line({0, 0}, {7, 7});
    // Moves the picture one pixel to the right and back within the same bitmap. Source and target
    // overlap in both directions, so a copy in the wrong order would smear the line. The last
    // column is lost, but it is empty.
    POINTL up[] = {{1, 0}, {12, 8}, {0, 0}}, back[] = {{0, 0}, {11, 8}, {1, 0}};
    std::string before = Picture();
    GpiBitBlt(ps_, ps_, 3, up, ROP_SRCCOPY, BBO_IGNORE);
    EXPECT_NE(Picture(), before);
    GpiBitBlt(ps_, ps_, 3, back, ROP_SRCCOPY, BBO_IGNORE);
    EXPECT_EQ(Picture(), before);
}

TEST_F(DrawingTest, ReadsAndWritesBitsWithNumberedColors) {
    New(5, 2, 4);
    RECTL part = {1, 0, 3, 1};
    // Colors the pixels 1 and 2 of the bottom row.
    WinFillRect(ps_, &part, 0xCCCCCC);
    BITMAPINFO2 info = {{0, 0, 1, 4}, {}};
    // Five pixels of 4 bits need 20 bits, and each row is filled up to 32 bits, which is 4 bytes.
    uint8_t bits[2][4];
    ASSERT_EQ(GpiQueryBitmapBits(ps_, 0, 2, bits, &info), 2);
    // Each byte holds two pixels, the left one in the upper half. Pixel 1 is therefore the lower
    // half of byte 0, and pixel 2 is the upper half of byte 1.
    int gray = bits[0][0] & 15;
    EXPECT_EQ(info.colors[gray], 0xCCCCCCu);
    EXPECT_EQ(bits[0][1] >> 4, gray);
    // Programs make gray pixels white for the icons of disabled buttons.
    int white = int(std::find(info.colors, info.colors + 16, 0xFFFFFFu) - info.colors);
    // Changes pixel 1 and keeps its neighbor in the upper half.
    bits[0][0] = uint8_t((bits[0][0] & 0xF0) | white);
    ASSERT_EQ(GpiSetBitmapBits(ps_, 0, 2, bits, &info), 2);
    EXPECT_EQ(GpiQueryBitmapBits(ps_, 0, 1, bits, &info), 1);
    EXPECT_EQ(bits[0][0] & 15, white);
    EXPECT_EQ(bits[0][1] >> 4, gray);
    EXPECT_EQ(GpiQueryBitmapBits(ps_, 1, 9, bits, &info), 1); // there is only one more row
    EXPECT_FALSE(GpiDeleteBitmap(bitmap_));                   // it is still selected
}

TEST_F(DrawingTest, RecordsPicturesAndRefusesDamagedFiles) {
    Line({0, 0}, {7, 7});
    std::string picture = Picture();
    HDC device = DevOpenDC(OD_METAFILE);
    HPS recorder = GpiCreatePS(device);
    POINTL points[] = {{0, 0}, {12, 8}, {0, 0}, {12, 8}};
    EXPECT_TRUE(GpiWCBitBlt(recorder, bitmap_, 4, points, ROP_SRCCOPY, BBO_IGNORE));
    // The space must be gone before DevCloseDC, which fails while a space uses the device.
    GpiDestroyPS(recorder);
    HMF recording = DevCloseDC(device);

    // The same file has two names: `host` for the standard library and `path` for the functions of
    // the platform.
    std::string host = testing::TempDir() + "recording.met", path = platform::DrivePath(host);
    ASSERT_TRUE(GpiSaveMetaFile(recording, path.c_str()));
    // Deletes the bitmap that was recorded and starts with an empty one. The picture can then come
    // only from the file.
    New(12, 8);
    recording = GpiLoadMetaFile(path.c_str());
    ASSERT_NE(recording, 0u);
    EXPECT_TRUE(GpiPlayMetaFile(ps_, recording, nullptr));
    EXPECT_EQ(Picture(), picture);
    GpiDeleteMetaFile(recording);

    std::ifstream in(host, std::ios::binary);
    std::string good((std::istreambuf_iterator<char>(in)), {});
    // Each round inverts one of the first 36 bytes. Odd rounds keep the full length; even ones
    // also cut the file to 40 + i bytes.
    for (size_t i = 0; i < 36; i++) {
        std::string bad = good;
        bad[i] = char(bad[i] ^ 0xFF);
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before it is loaded.
        std::ofstream(host, std::ios::binary) << (i % 2 ? bad : bad.substr(0, 40 + i));
        // Loading may succeed or fail. What counts is that it returns, and that a metafile is
        // deleted again.
        if (HMF read = GpiLoadMetaFile(path.c_str())) GpiDeleteMetaFile(read);
    }
    std::filesystem::remove(host);
}

TEST_F(DrawingTest, ReadsPicturesOfResources) {
    std::ifstream in(TEST_FILES "/icon.png", std::ios::binary);
    std::string file((std::istreambuf_iterator<char>(in)), {});
    std::optional<platform::Image> image = platform::ReadPng(file.data(), file.size());
    ASSERT_TRUE(image);
    EXPECT_EQ(image->bits, 4); // programs that swap colors rely on this
    EXPECT_EQ(image->colors.size(), 16u);
    // The top byte is the opacity: 0xFF is opaque, and the corner pixel below has 0, which is
    // transparent.
    EXPECT_EQ(image->pixels->Row(2)[2], 0xFFCCCCCCu);
    EXPECT_EQ(image->pixels->Row(1)[1], 0xFF2060C0u);
    EXPECT_EQ(image->pixels->Row(0)[0] >> 24, 0u);
    // The extra parentheses keep the commas from splitting the arguments of the macro.
    EXPECT_EQ((std::pair{image->xHot, image->yHot}), (std::pair{4, 3}));
    for (size_t i = 0; i < file.size(); i++) { // damaged files must not cause a crash
        // Tries each shorter length, starting with an empty file.
        platform::ReadPng(file.data(), i);
        std::string bad = file;
        bad[i] = char(bad[i] ^ 0x55);
        platform::ReadPng(bad.data(), bad.size());
    }
}

TEST_F(DrawingTest, MeasuresTextAsItIsDrawn) {
    New(400, 40);
    const char text[] = "Affix, Wave 123 \x84\x94\x81"; // with three umlauts
    // Returns where the next text would begin, which is the width including the space after the
    // last letter.
    auto width = [&](const char* part, int length) {
        POINTL box[TXTBOX_COUNT];
        GpiQueryTextBox(ps_, length, part, TXTBOX_COUNT, box);
        return box[TXTBOX_CONCAT].x;
    };
    for (int size : {8, 11, 13, 24}) {
        GpiSetCharBox(ps_, size, size);
        int whole = width(text, sizeof text - 1);
        EXPECT_GT(whole, size * 5);
        // Splits the text after "Affix, ", which has 7 characters. Both widths must add up
        // exactly, or text drawn in parts would not line up.
        EXPECT_EQ(width(text, 7) + width(text + 7, sizeof text - 8), whole);
        POINTL at = {3, 12}, end;
        GpiCharStringAt(ps_, &at, sizeof text - 1, text);
        GpiQueryCurrentPosition(ps_, &end);
        // Drawing moves the current position by the measured width, from the start at 3.
        EXPECT_EQ(end.x, 3 + whole);
        RECTL extent = {0, 0, 1000, 1000};
        WinDrawText(ps_, -1, text, &extent, CLR_BLACK, 0, DT_QUERYEXTENT);
        EXPECT_EQ(extent.xRight - extent.xLeft, whole);
    }
    // Text that is drawn stays inside its rectangle, and words are not cut.
    GpiSetCharBox(ps_, 13, 13);
    // Has room for two words and 2 more units, but not for the third word.
    RECTL narrow = {0, 0, width("word word", -1) + 2, 200};
    // The result counts the characters of both lines, 14 in total, and the rectangle shrinks to
    // the text.
    EXPECT_EQ(WinDrawText(ps_, -1, "word word word", &narrow, CLR_BLACK, 0, DT_QUERYEXTENT | DT_WORDBREAK),
              14);
    FONTMETRICS metrics;
    GpiQueryFontMetrics(ps_, &metrics);
    EXPECT_EQ(narrow.yTop - narrow.yBottom, 2 * metrics.lMaxBaselineExt);
    EXPECT_EQ(narrow.xRight, width("word word", -1));
    RECTL tiny = {0, 0, width("...", -1), 200};
    // The result is 4, the full length of the word, although there is room only for the dots.
    EXPECT_EQ(WinDrawText(ps_, -1, "word", &tiny, CLR_BLACK, 0, DT_SHORTEN), 4);
}

TEST_F(DrawingTest, CoversTheAreaOfSmoothShapes) {
    // The triangle has a side of 8 and a height of 4, so its area is 8 * 4 / 2 = 16. The disc
    // fills a box of 12 x 12 and has the radius 6.
    const struct {
        const char* what;
        std::function<void(HPS)> draw;
        double area; // in units
    } cases[] = {
        {"a triangle to the right",
         [](HPS ps) {
             const POINTL corners[] = {{4, 2}, {4, 10}, {8, 6}};
             WinFillTriangle(ps, corners, 0xFFFFFF);
         },
         16},
        {"the same, named the other way round",
         [](HPS ps) {
             // Reverses the direction of the corners, which WinFillTriangle has to detect by
             // itself.
             const POINTL corners[] = {{4, 10}, {4, 2}, {8, 6}};
             WinFillTriangle(ps, corners, 0xFFFFFF);
         },
         16},
        {"a disc",
         [](HPS ps) {
             const RECTL box = {2, 2, 14, 14};
             // Border and filling have the same color, so a single shape is drawn.
             WinDrawRoundBox(ps, &box, 6, 0xFFFFFF, 0xFFFFFF, 0);
         },
         36 * M_PI},
    };
    for (const auto& [what, draw, area] : cases)
        for (const int32_t quarters : {4, 5, 8}) {
            const platform::Scale scale(quarters);
            // Must come before the bitmap is created, so that its pixels have this scale.
            platform::ScreenResized(640, 480, scale);
            const platform::OffscreenBitmap picture(16, 16);
            GpiCreateLogColorTable(picture.Space(), LCOL_RESET, LCOLF_RGB);
            draw(picture.Space());
            const platform::Pixels pixels = platform::SurfaceOf(picture.Space())->Map();
            // Adds up brightness, so a pixel at the edge that is half covered counts as about 0.5.
            double covered = 0;
            for (int32_t y = 0; y < pixels.height; y++)
                for (int32_t x = 0; x < pixels.width; x++)
                    covered += pixels.data[y * pixels.rowBytes + 4 * x] / 255.0;
            // The area grows with the square of the scale: at factor 2, the triangle covers 64
            // pixels instead of 16.
            const double expected = area * scale.Factor() * scale.Factor();
            EXPECT_NEAR(covered, expected, 0.1 * expected) << what << ' ' << quarters;
        }
    platform::ScreenResized(640, 480, {});
}

// If each letter filled exactly its measured width, some gaps would be a pixel larger than others.
TEST_F(DrawingTest, SpacesLettersEvenlyAtEveryScale) {
    // Eight letters and a space, then four letters. Each letter is a single vertical stem, which
    // is easy to find in one row.
    const std::string first = "llllllll ", text = first + "llll";
    constexpr int32_t kLeft = 10;
    for (const int32_t quarters : {5, 6, 7, 8, 12}) {
        const platform::Scale scale(quarters);
        platform::ScreenResized(640, 480, scale);
        const platform::OffscreenBitmap picture(200, 40);
        const HPS ps = picture.Space();
        GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
        GpiSetColor(ps, 0xFFFFFF);
        GpiSetCharBox(ps, 22, 22);
        const POINTL at = {kLeft, 12};
        GpiCharStringAt(ps, &at, int32_t(text.size()), text.c_str());

        // Finds the middle of each stem, in a row of pixels that crosses all letters.
        const platform::Pixels pixels = platform::SurfaceOf(ps)->Map();
        auto* row = reinterpret_cast<const uint32_t*>(pixels.data + scale.Pixel(20) * pixels.rowBytes);
        std::vector<double> stems;
        for (int32_t x = 0; x < pixels.width; x++) {
            double ink = 0, sum = 0;
            // Takes neighboring pixels that are not black as one stem and weights their centers by
            // brightness. Values of 255 at x = 3 and 85 at x = 4 give the middle 3.75.
            for (; x < pixels.width && row[x] & 0xFF; x++)
                ink += row[x] & 0xFF, sum += (x + 0.5) * (row[x] & 0xFF);
            if (ink > 0) stems.push_back(sum / ink);
        }
        // The space has no stem, so 13 characters give 12. The test stops here if the number
        // differs, because the code below uses fixed positions.
        ASSERT_EQ(stems.size(), text.size() - 1) << quarters;
        const size_t second = first.size() - 1; // the first stem of the second word
        // The first gap is the reference, so the comparison starts with the second one. The gap
        // between the words is wider and is skipped.
        for (size_t i = 2; i < stems.size(); i++) {
            if (i == second) continue;
            EXPECT_NEAR(stems[i] - stems[i - 1], stems[1] - stems[0], 0.4) << quarters << ' ' << i;
        }
        POINTL box[TXTBOX_COUNT];
        GpiQueryTextBox(ps, int32_t(first.size()), first.c_str(), TXTBOX_COUNT, box);
        // Even gaps must not move the next word: it has to start where the measured width of the
        // first word and the space puts it.
        EXPECT_NEAR(stems[second] - stems[0], box[TXTBOX_CONCAT].x * scale.Factor(), 0.4) << quarters;
    }
    platform::ScreenResized(640, 480, {});
}

} // namespace
