// Tests canvases, regions and painting by the pixels of a view of 100 x 100 units.
#include "shell/servers/canvas_server.h"

#include "docmodel/navigation/annotations.h"
#include "platform/windows/host/user.h"
#include "shell/test_viewer.h"
#include "viewer/view/canvas.h"
#include "viewer/view/region.h"
#include "viewer/view/view.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000;
// The same red as kRed, so by default Ink counts what the canvas has drawn.
constexpr PDColorSpec kRedColor = {1, {kFixedOne, 0, 0}};

// Puts a white view with a red canvas into the client area for each test. The tests draw through
// `canvas`, read the screen back with Ink, and see in `updated` what the view was last asked to
// paint.
class Canvas : public ViewerTest {
protected:
    void SetUp() override {
        Launch();
        static constexpr UIViewHandler kSheet = {.name = "Sheet", .DoDraw = Draw};
        UIViewRegisterHandler(&kSheet);
        // The view must be 100 units wide and high, because Ink derives positions from that width.
        const UIRect32 rect = {50, 60, 150, 160};
        view = UIViewCreate("Sheet", 0, &rect, ViewOfType("ClientAreaView"));
        // Lets the view paint itself first. Otherwise its white could later cover what a test has
        // drawn.
        Idle();
        canvas = UICanvasCreate(view);
        UICanvasSetColor(canvas, &kRedColor);
    }
    void TearDown() override { UICanvasDestroy(canvas); }

    static RTBool Draw(UIView* sheet, const UIRect32* update, int32_t) {
        updated = *update;
        return UIViewFillWhite(sheet, update);
    }

    // Returns the number of pixels with this color, and their bounding box.
    std::pair<int, UIRect32> Ink(uint32_t color = kRed) const {
        const auto pixels = Pixels(Bounds(view));
        // Starts with a reversed box, so the first pixel found sets all four edges. The right and
        // bottom edges lie one past the last pixel: index 2325 alone gives {25, 23, 26, 24}. If no
        // pixel matches, the reversed box is returned.
        std::pair<int, UIRect32> ink = {0, {100, 100, 0, 0}};
        for (int i = 0; i < int(pixels.size()); i++) {
            if (pixels[size_t(i)] != color) continue;
            const UIRect32 box = ink.second;
            ink = {ink.first + 1,
                   {std::min(box.left, i % 100), std::min(box.top, i / 100), std::max(box.right, i % 100 + 1),
                    i / 100 + 1}};
        }
        return ink;
    }
    // Has Draw fill the view with white again, which removes the ink of the previous case.
    void Clear() {
        UIViewInvalidateAll(view);
        Idle();
    }
    viewer::RegionPtr Region(const UIRect32& rect) const {
        viewer::RegionPtr region(UIRegionCreate(view));
        UIRegionSetRect32(region.get(), &rect);
        return region;
    }

    UIView* view = nullptr;
    UICanvas* canvas = nullptr;
    inline static UIRect32 updated;
};

TEST_F(Canvas, ShapesCoverExactlyTheirPixels) {
    const UIRect32 rect = {10, 20, 30, 25};
    const int32_t x[] = {0, 9, 9, 0}, y[] = {0, 0, 4, 4};
    // The counts follow from the sizes. The rectangle is 20 x 5, so it has 100 pixels and a frame
    // of 2 * 20 + 2 * 3 = 46. A line includes both its ends, hence 11. The polygon includes its
    // corner points, so 0 to 9 by 0 to 4 gives 10 x 5 = 50 pixels and an outline of 26.
    const struct {
        std::function<void()> draw;
        std::pair<int, UIRect32> ink;
    } cases[] = {
        {[&] { UICanvasFillRect(canvas, &rect); }, {100, rect}},
        {[&] { UICanvasFrameRect(canvas, &rect); }, {46, rect}},
        {[&] { UICanvasDrawLine(canvas, 0, 0, 10, 10); }, {11, {0, 0, 11, 11}}},
        {[&] { UICanvasFillPoly(canvas, x, y, 4); }, {50, {0, 0, 10, 5}}},
        {[&] { UICanvasFramePoly(canvas, x, y, 4); }, {26, {0, 0, 10, 5}}},
        {[&] { UICanvasFillRegion(canvas, Region(rect).get()); }, {100, rect}},
    };
    for (const auto& [draw, ink] : cases) {
        draw();
        EXPECT_EQ(Ink(), ink) << ink.first;
        Clear();
    }
}

TEST_F(Canvas, InvertingTwiceLeavesNothing) {
    const PDColorSpec black = {1};
    const UIRect32 rect = {10, 10, 30, 30};
    UICanvasSetColor(canvas, &black);
    // The frame of a 20 x 20 square has 2 * 20 + 2 * 18 = 76 pixels, and the dotted pattern
    // touches half of them. Black is used because it inverts each pixel it covers.
    for (auto [mode, pixels] : {std::pair{kCanvasInvert, 76}, {kCanvasInvertDotted, 38}}) {
        UICanvasSetMode(canvas, mode);
        UICanvasFrameRect(canvas, &rect);
        // If the screen has several pixels per unit, the dots are too small for Ink.
        if (mode == kCanvasInvert || platform::ScreenScale() == 1) {
            EXPECT_EQ(Ink(0).first, pixels);
        }
        UICanvasFrameRect(canvas, &rect);
        EXPECT_EQ(Ink(kWhite).first, 100 * 100);
    }
}

TEST_F(Canvas, AClipOfManyRectanglesComesBackWhole) {
    const auto comb = Region({}), copy = Region({});
    for (int32_t x = 0; x < 80; x += 2)
        UIRegionUnion(comb.get(), Region({x, 5, x + 1, 15}).get(), comb.get());
    // The same region is both input and result here, as in the union above and the difference
    // below. The operations must allow this.
    UIRegionIntersect(comb.get(), comb.get(), comb.get());
    UIRegionDiff(comb.get(), Region({0, 0, 1, 100}).get(), comb.get());
    UICanvasSetClip(canvas, comb.get());
    UICanvasGetClip(canvas, copy.get());
    UIRegionOffset(copy.get(), 1, 2);
    UICanvasSetClip(canvas, copy.get());
    const UIRect32 all = {0, 0, 100, 100};
    UICanvasFillRect(canvas, &all);
    UIRect32 box;
    UIRegionGetBoundingRect(copy.get(), &box);
    EXPECT_EQ(box, (UIRect32{3, 7, 80, 17}));
    // The loop makes 40 teeth of 1 x 10. The difference removes the one at x = 0, so 39 teeth with
    // 390 pixels remain. The offset moves their box from {2, 5, 79, 15} to {3, 7, 80, 17}.
    EXPECT_EQ(Ink(), std::pair(390, box));
}

TEST_F(Canvas, AQuadIsTheSameEitherWayRound) {
    const auto region = Region({});
    // The second quad lists its lower corners first. Both must give the same 20 x 10 area.
    for (const Quad& quad :
         {Quad{{10, 10}, {30, 10}, {10, 20}, {30, 20}}, Quad{{10, 20}, {30, 20}, {10, 10}, {30, 10}}}) {
        UIRegionSetQuad(region.get(), &quad);
        UICanvasFillRegion(canvas, region.get());
        EXPECT_EQ(Ink(), std::pair(200, UIRect32{10, 10, 30, 20}));
        Clear();
    }
}

TEST_F(Canvas, BitsComeFromOutOfSightAsTheyAreOrStretched) {
    const UIRect32 area = {0, 0, 40, 30}, mark = {2, 3, 7, 8}, beside = {50, 60, 90, 90},
                   twice = {0, 0, 80, 60};
    UICanvas* hidden = UICanvasCreateOffscreen(view, &area);
    UICanvasSetColor(hidden, &kRedColor);
    UICanvasFillRect(hidden, &mark);
    // Equal sizes, so the 5 x 5 mark only moves by (50, 60).
    UICanvasCopyBits(hidden, &area, canvas, &beside);
    EXPECT_EQ(Ink(), std::pair(25, UIRect32{52, 63, 57, 68}));
    Clear();
    // The target is twice as wide and high, so the mark doubles in position and size and has 100
    // pixels.
    UICanvasCopyBits(hidden, &area, canvas, &twice);
    EXPECT_EQ(Ink(), std::pair(100, UIRect32{4, 6, 14, 16}));
    UICanvasDestroy(hidden);
}

TEST_F(Canvas, TextLiesInItsExtentAndFollowsItsFont) {
    int32_t width, height, boldWidth;
    UICanvasSetFont(canvas, "Helvetica Bold", 20, 7);
    UICanvasGetTextExtent(canvas, "Hill", 4, &boldWidth, &height);
    UICanvasSetFont(canvas, "Helvetica", 20, 5);
    UICanvasGetTextExtent(canvas, "Hill", 4, &width, &height);
    // Shows that the second SetFont really replaced the first font.
    EXPECT_GT(boldWidth, width);
    UICanvasDrawText(canvas, "Hill", 4, 10, 30);
    const UIRect32 box = Ink().second;
    EXPECT_NEAR(box.left, 11, 2);
    // The letters start a little below y = 30, because the extent also includes the space above
    // them.
    EXPECT_NEAR(box.top, 35, 3);
    EXPECT_NEAR(box.right, 10 + width, 3);
    EXPECT_LE(box.bottom, 30 + height);
}

TEST_F(Canvas, PaintingCoversAllThatIsStaleAndNothingElse) {
    const UIRect32 all = {0, 0, 100, 100}, first = {5, 5, 10, 10}, second = {60, 70, 90, 80};
    UICanvasFillRect(canvas, &all);
    UIViewInvalidateRect(view, &first);
    UIViewInvalidateRegion(view, Region(second).get());
    Idle();
    EXPECT_EQ(updated, (UIRect32{5, 5, 90, 80}));
    // The stale areas have 5 x 5 + 30 x 10 = 325 pixels. Draw is given the box around both and
    // fills all of it, so the red between them survives only because painting is clipped to the
    // stale areas.
    EXPECT_EQ(Ink(kWhite), std::pair(325, updated));
}

TEST_F(Canvas, ScrollingMovesThePixelsAndPaintsTheStrip) {
    const UIRect32 area = {0, 0, 500, 500}, mark = {40, 40, 50, 50};
    UIViewSetScrollArea(view, &area);
    Idle();
    UICanvasFillRect(canvas, &mark);
    UIViewScroll(view, 10, 0);
    Idle();
    // The update is in the coordinates of the contents: after scrolling by 10, the strip that came
    // into sight starts at 100.
    EXPECT_EQ(updated, (UIRect32{100, 0, 110, 100}));
    UIViewScroll(view, 0, 5);
    // Draw paints only white, so red pixels at the new place must have been moved there. The mark
    // went 10 to the left and 5 up.
    EXPECT_EQ(Ink(), std::pair(100, UIRect32{30, 35, 40, 45}));
}

} // namespace
