/*
 * Tests that windows keep their valid pixels when the layout changes, and that only the rest is
 * invalidated and painted. The windows paint a pattern in which a misplaced pixel shows up, and
 * `painted` adds up how much they were asked to paint. The tests change windows, then compare the
 * invalid areas or the whole screen with what is expected, and call Pump where pending painting
 * has to be done first. Window coordinates grow upwards, but the rows of Screen() start at the
 * top.
 */
#include "platform/windows/test_screen.h"

#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/region.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <random>

namespace {

int64_t painted = 0; // the number of pixels that windows had to paint

// Draws a pattern that depends on the window and on the position in it, so that any misplaced pixel is
// noticed.
MRESULT Patterned(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_PAINT) return WinDefWindowProc(window, message, mp1, mp2);
    RECTL part, rect;
    HPS ps = WinBeginPaint(window, &part);
    WinQueryWindowRect(window, &rect);
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    uint32_t id = uint32_t(WinQueryWindowULong(window, QWL_ID));
    // The cells are counted from the top edge, because pixels keep their distance from the top
    // left corner when the height changes. A pattern that starts at the bottom would make kept
    // pixels wrong.
    for (int32_t down = 0; down < rect.yTop; down += 7)
        for (int32_t x = 0; x < rect.xRight; x += 9) {
            RECTL cell = {x, rect.yTop - down - 7, x + 9, rect.yTop - down};
            // `down * 513 + x` differs for each cell as long as the window is at most 513 wide,
            // which holds for all windows here.
            WinFillRect(ps, &cell, int32_t(id * 0x1F3D5 + uint32_t(down * 513 + x) * 0x301) & 0xFFFFFF);
        }
    // This counts the box around the invalid region, so it can exceed the number of invalid
    // pixels.
    painted += int64_t(part.xRight - part.xLeft) * (part.yTop - part.yBottom);
    WinEndPaint(ps);
    return 0;
}

class Layout : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        WinRegisterClass("Patterned", Patterned, 0, 0);
    }
    // Each new window is placed above its siblings, so later windows cover earlier ones.
    static HWND Make(HWND parent, uint32_t id, int x, int y, int cx, int cy) {
        return WinCreateWindow(parent, "Patterned", "", WS_VISIBLE, x, y, cx, cy, 0, HWND_TOP, id);
    }
    static RECTL Stale(HWND window) {
        RECTL rect;
        WinQueryUpdateRect(window, &rect);
        return rect;
    }
};

TEST_F(Layout, AsksOnlyForWhatIsNew) {
    HWND a = Make(HWND_DESKTOP, 1, 0, 0, 200, 200);
    HWND b = Make(a, 2, 50, 50, 100, 100);
    HWND c = Make(a, 3, 100, 100, 60, 60);
    Pump();
    EXPECT_EQ(Stale(a), RECTL{});

    WinInvalidateRect(a, nullptr, false);
    HRGN region = GpiCreateRegion(0, nullptr);
    EXPECT_EQ(WinQueryUpdateRegion(a, region), RGN_COMPLEX); // the children are not included
    EXPECT_EQ(Stale(b), RECTL{});
    WinInvalidateRect(a, nullptr, true);
    EXPECT_EQ(Stale(b), (RECTL{0, 0, 100, 100}));
    // In b's coordinates, c starts at (50, 50) and covers the upper right quarter. The upper left
    // quarter and the lower half remain, which are the two rectangles below.
    EXPECT_EQ(WinQueryUpdateRegion(b, region), RGN_COMPLEX); // c lies over its corner
    RECTL rects[4];
    EXPECT_EQ(GpiQueryRegionRects(region, rects, 4), 2);
    EXPECT_EQ(rects[0], (RECTL{0, 50, 50, 100})); // the upper one first
    EXPECT_EQ(rects[1], (RECTL{0, 0, 100, 50}));
    Pump();

    WinShowWindow(c, false);
    EXPECT_EQ(Stale(b), (RECTL{50, 50, 100, 100}));
    // What c uncovers of a is L-shaped, because b takes the square up to 150. The box around the L
    // is still all of c's former place.
    EXPECT_EQ(Stale(a), (RECTL{100, 100, 160, 160}));
    WinValidateRect(b, nullptr, false);
    EXPECT_EQ(Stale(b), RECTL{});
    Pump();
    HWND over = Make(HWND_DESKTOP, 4, 20, 20, 100, 100);
    Pump();
    painted = 0;
    // Both windows are top level and have pixels of their own, so neither moving nor hiding the
    // upper one makes a window paint.
    WinSetWindowPos(over, 0, 120, 90, 0, 0, SWP_MOVE);
    WinShowWindow(over, false);
    Pump();
    EXPECT_EQ(painted, 0);
    GpiDestroyRegion(region);
}

TEST_F(Layout, PaintsAgainWhatIsInvalidatedWhilePainting) {
    HWND a = Make(HWND_DESKTOP, 1, 0, 0, 100, 100);
    RECTL part = {10, 10, 20, 20};
    HPS ps = WinBeginPaint(a);
    // WinBeginPaint has already emptied the invalid region. What is invalidated from here on must
    // survive WinEndPaint.
    EXPECT_EQ(Stale(a), RECTL{});
    WinInvalidateRect(a, &part, false);
    WinEndPaint(ps);
    EXPECT_EQ(Stale(a), part);

    WinEnableWindowUpdate(a, false);
    QMSG message;
    // The part is still invalid, but its WM_PAINT is held back until updates are enabled again.
    EXPECT_FALSE(WinPeekMsg(&message, 0, WM_PAINT, WM_PAINT, PM_REMOVE));
    WinEnableWindowUpdate(a, true);
    EXPECT_TRUE(WinPeekMsg(&message, 0, WM_PAINT, WM_PAINT, PM_REMOVE));
}

TEST_F(Layout, ScrollsAndPaintsTheUncoveredStrip) {
    HWND a = Make(HWND_DESKTOP, 1, 0, 0, 200, 200);
    HWND child = Make(a, 2, 20, 100, 40, 40);
    Pump();
    std::vector<uint32_t> before = Screen();
    HRGN uncovered = GpiCreateRegion(0, nullptr);
    WinScrollWindow(a, 0, 30, nullptr, uncovered, SW_SCROLLCHILDREN | SW_INVALIDATERGN);
    // The contents move up by 30, which uncovers the lowest 30 rows.
    EXPECT_EQ(Stale(a), (RECTL{0, 0, 200, 30}));
    RECTL box;
    GpiQueryRegionBox(uncovered, &box);
    EXPECT_EQ(box, (RECTL{0, 0, 200, 30}));
    SWP place;
    WinQueryWindowPos(child, &place);
    EXPECT_EQ(place.y, 130);
    std::vector<uint32_t> after = Screen();
    // The window covers the screen's rows 280 to 479. Row y must now show what row y + 30 showed,
    // so the comparison ends at 450, where the uncovered strip begins. Nothing has been painted in
    // between.
    for (int y = 280; y < 450; y++)
        ASSERT_TRUE(
            std::equal(&after[size_t(y) * 640], &after[size_t(y) * 640 + 200], &before[size_t(y + 30) * 640]))
            << y;
    GpiDestroyRegion(uncovered);
}

// Views are painted with a presentation space that is clipped to the invalid region.
TEST_F(Layout, LendsItsPixelsToTheGraphicsLibrary) {
    HWND a = Make(HWND_DESKTOP, 1, 100, 100, 200, 200);
    Make(a, 2, 0, 0, 50, 200);
    Pump();
    RECTL parts[] = {{0, 0, 100, 10}, {150, 50, 200, 60}};
    HRGN region = GpiCreateRegion(2, parts);
    WinInvalidateRegion(a, region, false);
    // This must come before WinBeginPaint, which empties the invalid region. `region` then lacks
    // the part under the child.
    WinQueryUpdateRegion(a, region);
    WinEndPaint(WinBeginPaint(a));
    HPS ps = WinGetPS(a);
    EXPECT_EQ(GpiSetClipRegion(ps, region, nullptr), RGN_COMPLEX);

    std::shared_ptr<platform::Surface> surface = platform::SurfaceOf(ps);
    auto fill = [&](uint32_t color) {
        // The pixels are mapped anew for each fill, because a change of the window's size can
        // replace them.
        platform::Pixels pixels = surface->Map();
        for (int i = 0; i < pixels.visibleCount; i++) {
            platform::Box box = pixels.visible[i];
            for (int y = box.top; y < box.bottom; y++)
                for (int x = box.left; x < box.right; x++)
                    reinterpret_cast<uint32_t*>(pixels.data + ptrdiff_t(y) * pixels.rowBytes)[x] = color;
            surface->Changed(box);
        }
    };
    auto count = [&](uint32_t color) {
        std::vector<uint32_t> screen = Screen();
        return std::count(screen.begin(), screen.end(), color);
    };
    fill(0x123456);
    EXPECT_EQ(count(0x123456), 50 * 10 + 50 * 10); // without the pixels that the child covers
    EXPECT_EQ(Pixel(100 + 60, 480 - 105), 0x123456u);

    WinSetWindowPos(a, 0, 300, 20, 120, 120, SWP_MOVE | SWP_SIZE); // the surface follows
    fill(0x654321);
    // The second part starts at x = 150, outside the new width of 120. Of the first part, the
    // child still covers 50 of the 100 columns.
    EXPECT_EQ(count(0x654321), 50 * 10);
    // A region cannot be destroyed while it is the clip region of a presentation space.
    GpiSetClipRegion(ps, 0, nullptr);
    WinReleasePS(ps);
    GpiDestroyRegion(region);
    WinDestroyWindow(a);
    fill(0x777777); // no effect after the window is gone
    EXPECT_EQ(count(0x777777), 0);
}

TEST_F(Layout, ShowsTheSameAsPaintingEverything) {
    // The fixed seed repeats the same steps in each run of a build, so a failing step can be
    // reproduced.
    std::mt19937 random(7);
    auto pick = [&](int n) { return int(random() % unsigned(n)); };
    std::vector<HWND> windows;
    for (int i = 0; i < 3; i++)
        windows.push_back(Make(HWND_DESKTOP, uint32_t(i + 1), pick(300), pick(200), 300, 250));
    // The parent is any window made so far. Positions from -20 to 179 let children extend beyond
    // their parents.
    for (int i = 3; i < 24; i++)
        windows.push_back(Make(windows[size_t(pick(i))], uint32_t(i + 1), pick(200) - 20, pick(200) - 20,
                               20 + pick(150), 20 + pick(150)));
    for (int step = 0; step < 250; step++) {
        HWND window = windows[size_t(pick(int(windows.size())))];
        switch (pick(7)) {
        case 0: WinSetWindowPos(window, 0, pick(260) - 30, pick(260) - 30, 0, 0, SWP_MOVE); break;
        // Sizes start at 0, so empty windows are tested too.
        case 1: WinSetWindowPos(window, 0, 0, 0, pick(260), pick(260), SWP_SIZE); break;
        case 2:
            WinSetWindowPos(window, 0, pick(200), pick(200), pick(200), pick(200), SWP_SIZE | SWP_MOVE);
            break;
        case 3: WinSetWindowPos(window, pick(2) ? HWND_TOP : HWND_BOTTOM, 0, 0, 0, 0, SWP_ZORDER); break;
        case 4: WinShowWindow(window, pick(3)); break;
        case 5:
            WinSetParent(window, pick(4) ? windows[size_t(pick(int(windows.size())))] : HWND_DESKTOP);
            break;
        case 6: WinInvalidateRect(window, nullptr, pick(2)); break;
        }
        if (pick(3)) continue; // often several changes before anything is painted
        Pump();
        std::vector<uint32_t> kept = Screen();
        // The list contains the children as well, so each window is invalidated on its own.
        for (HWND each : windows) WinInvalidateRect(each, nullptr, false);
        Pump();
        std::vector<uint32_t> anew = Screen();
        // Without a difference, this is the number of pixels on the screen. Otherwise it is the
        // index of the first wrong one: 1290 would be column 10 in row 2.
        auto wrong = std::mismatch(kept.begin(), kept.end(), anew.begin()).first - kept.begin();
        ASSERT_EQ(wrong, 640 * 480) << "step " << step << ", at " << wrong % 640 << ", " << wrong / 640;
    }
}

} // namespace
