/*
 * Draws through canvases into a stage view or a child of it, then reads pixels back and compares
 * them with counts and positions worked out from the geometry. In the scrolled views, rectangles
 * are given in content coordinates, and the expected pixels follow by subtracting the scroll
 * position and, for the stage, adding the stage's own corner. The form test also draws through an
 * off-screen canvas and copies the result. The text test uses the library's own single-line
 * drawing as its reference, under a host encoding that it must reset at the end.
 */
#include "viewer/view/test_views.h"

#include "docmodel/text/host_encoding.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "platform/control/files/shown_names.h"
#include "support/atom.h"
#include "viewer/doc/doc.h"
#include "viewer/view/region.h"

using namespace viewer;

using CanvasTest = ViewTest;

TEST_F(CanvasTest, DrawsInTheViewsSpaceAndKeepsFarThingsFar) {
    Probe probe;
    probe.Create(stage, {0, 0, 100, 100});
    const UIRect32 area = {0, 0, 200000, 200000};
    UIViewSetScrollArea(probe.view, &area);
    UIViewScrollTo(probe.view, 100000, 100000);
    Idle();
    // With the view scrolled to 100000, this lands at (10, 20) in the view and covers 20 x 5 = 100
    // pixels.
    Fill(probe.view, {100010, 100020, 100030, 100025}, kRed);
    // The shift of 65536 is a multiple of the 16-bit range. If coordinates were merely cut to 16
    // bits, the blue square would appear in the view's corner.
    Fill(probe.view, Moved({100000, 100000, 100050, 100050}, 65536, 0), kBlue);
    // Only the rows from 100090 to 100100 are in view, 10 rows of 100 pixels, although the
    // rectangle extends far beyond the view on three sides.
    Fill(probe.view, {0, 100090, 200000, 200000}, kBlack);
    EXPECT_EQ(Count(Moved({10, 20, 30, 25}, Bounds(stage).left, Bounds(stage).top), kRed), 100);
    EXPECT_EQ(CountIn(probe.view, kRed), 100);
    EXPECT_EQ(CountIn(probe.view, kBlue), 0);
    EXPECT_EQ(CountIn(probe.view, kBlack), 1000);
}

TEST_F(CanvasTest, RestoresItsStateAndClosesPolygons) {
    const ViewCanvas canvas(stage);
    UICanvasSave(canvas);
    UICanvasSetColor(canvas, UISysGetColor(kColorFace));
    UICanvasSetMode(canvas, kCanvasInvertDotted);
    UICanvasRestore(canvas);
    // This restore has no matching save, and must leave the canvas usable with its initial state.
    UICanvasRestore(canvas);
    const int32_t x[] = {10, 50, 50}, y[] = {10, 10, 50};
    UICanvasFramePoly(canvas, x, y, 3);
    // Each side of the triangle spans about 40 pixels. Two sides alone could not reach 117, so the
    // count shows that the edge back to the first point was drawn.
    EXPECT_GE(CountIn(stage, kBlack), 3 * 39);
    EXPECT_EQ(CountIn(stage, kFace), 0);
}

TEST_F(CanvasTest, ARegionStaysWithTheContentWhenTheViewScrolls) {
    Probe probe;
    probe.Create(stage, {0, 0, 100, 100});
    const UIRect32 area = {0, 0, 500, 500}, large = {20, 20, 60, 60}, hole = {20, 20, 60, 50};
    UIViewSetScrollArea(probe.view, &area);
    const RegionPtr region(UIRegionCreate(probe.view)), other(UIRegionCreate(probe.view));
    UIRegionSetRect32(region.get(), &large);
    UIViewScroll(probe.view, 0, 10);
    UIRegionSetRect32(other.get(), &hole);
    // The result replaces the first operand. Taking rows 20 to 50 away from rows 20 to 60 leaves
    // rows 50 to 60, even though the two regions were set at different scroll positions.
    UIRegionDiff(region.get(), other.get(), region.get());
    UIViewScroll(probe.view, 5, 10);
    Idle();
    UIRect32 bounds;
    UIRegionGetBoundingRect(region.get(), &bounds);
    EXPECT_EQ(bounds, (UIRect32{20, 50, 60, 60}));
    UICanvasFillRegion(ViewCanvas(probe.view), region.get());
    // The scrolls add up to (5, 20), so the remaining content rectangle {20, 50, 60, 60} appears
    // at {15, 30, 55, 40}, which is 40 x 10 pixels.
    EXPECT_EQ(Count(Moved({15, 30, 55, 40}, Bounds(stage).left, Bounds(stage).top), kBlack), 400);
    EXPECT_EQ(CountIn(probe.view, kBlack), 400);
}

TEST_F(CanvasTest, AFormIsTurnedAndScaledIntoItsRectangle) {
    Objects objects = Pages({""}, "/Form 3 0 R");
    // Within the bounding box, blue covers x from 10 to 20 and y from 25 to 30, half of each side
    // and so a quarter of the area. The form's matrix stretches the box unevenly and shifts it,
    // which must not show after scaling into the rectangle.
    objects.push_back({3, Stream("1 0 0 rg 0 0 90 90 re f 0 0 1 rg 0 25 20 90 re f", // blue at the top left
                                 "/Subtype /Form /BBox [10 20 30 30] /Matrix [2 0 0 3 5 5]")});
    UIDoc* doc = Open(objects);
    const LumObj form = LumDictGet(LumDocGetRoot(PDDocGetLumDoc(UIDocGetPDDoc(doc))), atom::Form);
    UIWindowBringToFront(UIViewGetUIWindow(stage));
    Idle();

    const UIRect32 rect = {100, 100, 180, 140};
    // These points lie 5 pixels inside the corners of `rect`, in clockwise order, so the index is
    // also the number of quarter turns.
    const Point blueCorners[] = {{105, 105}, {175, 105}, {175, 135}, {105, 135}};
    for (int turns = 0; turns < 4; turns++) {
        Fill(stage, Aperture(stage), kWhite);
        const ViewCanvas canvas(stage);
        if (turns % 2 == 0) {
            UICanvasDrawLumObj(canvas, &rect, form, 90 * turns, kFixedOne);
        } else {
            UICanvas* offscreen = UIViewCreateCanvasOffscreen(stage, &rect);
            UICanvasDrawLumObj(offscreen, &rect, form, 90 * turns, kFixedOne);
            UICanvasCopyBits(offscreen, &rect, canvas, &rect);
            UICanvasDestroy(offscreen);
        }
        EXPECT_EQ(PixelOf(stage, blueCorners[turns].x, blueCorners[turns].y), kBlue) << turns;
        EXPECT_NEAR(CountIn(stage, kBlue), 80 * 40 / 4, 70) << turns;
        // The form must cover exactly its 80 x 40 pixels, with nothing drawn outside and no gap
        // inside.
        EXPECT_EQ(CountIn(stage, kWhite), Width(Bounds(stage)) * Height(Bounds(stage)) - 80 * 40) << turns;
    }
}

// A text in a rectangle must look the same as the expected lines, drawn one below the other.
TEST_F(CanvasTest, BreaksTextIntoLines) {
    uint8_t leadBytes[256] = {};
    // With this table, `L` and the byte after it form one double-byte character, even if that byte
    // is a space. In "abcdL ef" the first line therefore ends before `L`, and not at the space.
    leadBytes['L'] = 1;
    const std::string lacking = platform::TextShownAs("ж"); // a character that the code page lacks
    PDSetHostEncoding(932, leadBytes);
    const struct {
        std::string text;
        int rows; // number of rows that fit the rectangle
        std::vector<std::string> lines;
    } cases[] = {
        {"ab cd efg h", 9, {"ab cd", "efg h"}},
        {"a bcdefghijkl", 9, {"a", "bcdef", "ghijk", "l"}},
        {"a\r\rb\r\nc\nd", 9, {"a", "", "b", "c", "d"}},
        {"ab cd efg hij", 2, {"ab cd", "efg"}},
        {"LaLbLcLd", 9, {"LaLb", "LcLd"}},
        {"abcdL ef", 9, {"abcd", "L ef"}},
        {"aLbcdef", 9, {"aLb", "cdef"}},
        {lacking + " cdefg", 9, {lacking, "cdefg"}},
    };
    const ViewCanvas canvas(stage);
    UICanvasSetFont(canvas, "Courier", 14, 0);
    int32_t width, height;
    UICanvasGetTextExtent(canvas, "12345", 5, &width, &height);
    // Takes the pixels of the text area, checks that something was drawn, and clears the stage so
    // that the next drawing starts from white.
    auto picture = [&] {
        const std::vector<uint32_t> pixels =
            Pixels(Moved({0, 0, 150, 200}, Bounds(stage).left, Bounds(stage).top));
        EXPECT_LT(std::ranges::count(pixels, kWhite), std::ssize(pixels));
        Fill(stage, Aperture(stage), kWhite);
        UICanvasSetColor(canvas, UISysGetColor(kColorText));
        return pixels;
    };
    for (const auto& c : cases) {
        // The rectangle is five columns of Courier wide and `rows` lines high. The few extra
        // pixels are too small for another column or row.
        const UIRect32 rect = {10, 10, 10 + width + 2, 10 + c.rows * height + 3};
        const int32_t bottom = UICanvasDrawTextInRect(canvas, c.text.data(), int32_t(c.text.size()), &rect);
        const std::vector<uint32_t> drawn = picture();
        int32_t y = rect.top;
        for (const std::string& line : c.lines) {
            UICanvasDrawText(canvas, line.data(), int32_t(line.size()), rect.left, y);
            y += height;
        }
        EXPECT_TRUE(drawn == picture()) << c.text;
        EXPECT_EQ(bottom, y) << c.text;
    }
    const UIRect32 tooNarrow = {0, 0, 1, 1};
    // No character fits, yet each line takes one: `a`, `b` and the undivided `Lc`. The rectangle's
    // bottom does not limit the measurement.
    EXPECT_EQ(UICanvasGetHeightOfTextInRect(canvas, "abLc", 4, &tooNarrow), 3 * height);
    PDSetHostEncoding(0, nullptr);
}
