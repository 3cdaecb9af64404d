// Helpers for tests that open a document in the real viewer, and compare the screen with what the page view
// ought to show.
#pragma once

#include "docmodel/drawing/page_contents.h"
#include "fonts/glyphs/text_server.h"
#include "graphics/test_port.h"
#include "graphics/units.h"
#include "platform/windows/host/user.h"
#include "shell/test_viewer.h"
#include "viewer/base/geometry.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"

#include <cmath>
#include <ostream>

// GoogleTest finds this overload by argument-dependent lookup and uses it when a comparison of two
// UIRects fails. The numbers stand in the order left, top, right, bottom.
inline void PrintTo(const UIRect& r, std::ostream* out) {
    *out << r.left << " " << r.top << " " << r.right << " " << r.bottom;
}

// A test calls Use or OpenBlank first. These fill doc, pageView and view, which the other helpers
// use without a check for null.
class PageViewTest : public ViewerTest {
protected:
    static constexpr uint32_t kWhite = 0xFFFFFF, kBlack = 0, kRed = 0xFF0000;
    static constexpr int kMargin = 5;
    static constexpr const char* kLetter = "/MediaBox [0 0 612 792]";

    // The product is formed in 64 bits, because in 32 bits it would overflow from 32768 percent
    // on. Percent(150) is 98304, which is 1.5 in 16.16 fixed point. Fractions are cut off.
    static Fixed Percent(int percent) { return Fixed(int64_t(percent) * kFixedOne / 100); }

    // Returns the contents of a page with text, lines, curves and an image, different for each number.
    static std::string RichPage(int number) {
        // The ' operator goes down by the leading of 13 before it shows its string. So the first
        // line stands at 760 - 13 = 747 and the last of the 56 lines at 760 - 56 * 13 = 32.
        std::string text = "BT /F 11 Tf 13 TL 30 760 Td ";
        for (int line = 0; line < 56; line++)
            text += "(Page " + std::to_string(number) + ", line " + std::to_string(line) +
                    ": the quick brown fox jumps over the lazy dog and then over the whole of the page) ' ";
        // The page number moves one control point of the curve: its height is 40 for page 1 and 20
        // for page 18. The heights repeat after 35 pages, but the text still tells such pages
        // apart.
        return text + "ET 0 w 3 3 m 609 789 l S 0 0 1 RG 2.5 w 0 700 m 300 " +
               std::to_string(number * 40 % 700) +
               " 400 900 612 20 c S 1 0 0 rg 100.3 300.6 50 50 re f 0 w 10.5 10.5 590 770 re S"
               " q 150 20 -20 110 330 420 cm BI /W 3 /H 2 /BPC 8 /CS /G /F /AHx ID 00 80 C0 40 FF 20> EI Q";
    }
    static std::vector<std::string> RichPages(int count) {
        std::vector<std::string> pages;
        for (int i = 1; i <= count; i++) pages.push_back(RichPage(i));
        return pages;
    }

    // ASSERT_TRUE leaves only this function. After a null `opened`, the test is marked as failed,
    // the fields keep their old values, and the caller goes on.
    void Use(UIDoc* opened) {
        ASSERT_TRUE(opened);
        doc = opened;
        pageView = UIDocGetPageView(doc);
        view = UIPageViewGetUIView(pageView);
    }
    void OpenBlank(int count, const std::string& page = kLetter) {
        Use(OpenPages(std::vector<std::string>(size_t(count), ""), "", page));
    }
    // The layout is set first, because the zoom that fits a page depends on the columns of the
    // layout. `percent` counts only for kZoomFixed, and ZoomFor limits it to 800.
    void Arrange(UILayoutMode layout, UIZoomType type, int percent = 100) {
        UIPageViewSetLayoutMode(pageView, layout);
        UIPageViewZoomTo(pageView, type, Percent(percent));
        Idle();
    }

    int Page() const { return UIPageViewGetPageNum(pageView); }
    int ViewWidth() const { return UIPageViewGetWidth(pageView); }
    int ViewHeight() const { return UIPageViewGetHeight(pageView); }
    UIRect Seen() const {
        UIRect aperture;
        UIPageViewGetAperture(pageView, &aperture);
        return aperture;
    }
    // Takes a point in the scrolled coordinates of the view. If the aperture begins at y = 200,
    // the point y = 250 is 50 below the upper edge of the view.
    Point At(int x, int y) const { return In(view, x - Seen().left, y - Seen().top); }
    UIRect32 OnScreen(const UIRect& rect) const {
        return viewer::Moved(viewer::Widen(rect), At(0, 0).x, At(0, 0).y);
    }
    std::vector<uint32_t> Picture() const { return Pixels(Bounds(view)); }

    // Compares the visible pages with a drawing of each whole page. Returns how many device pixels differ,
    // plus the number of pixels around the pages that are neither gray nor black.
    int WrongPixels() {
        // The view must lie wholly on the screen, since `shown` and `onPage` are indexed by screen
        // position without a check.
        const UIRect32 window = OnDevice(Bounds(view));
        const platform::DeviceScreen screen = platform::DevicePixelsOfScreen();
        const auto shown = [&](int x, int y) { return screen.pixels[size_t(y * screen.width + x)]; };
        std::vector<bool> onPage(screen.pixels.size());
        int wrong = 0;
        const int current = Page(), last = UIPageViewGetLastVisiblePageNum(pageView);
        for (int number = UIPageViewGetFirstVisiblePageNum(pageView); number <= last; number++) {
            // UIPageViewGetPageSize gets no page number, and DrawAlone draws the current page, so
            // each visible page is made current in turn. The old number is set again after the
            // loop.
            UIPageViewSetPageNum(pageView, number);
            UIRect rect;
            UIPageViewGetPageSize(pageView, &rect, nullptr, nullptr);
            const UIRect32 page = OnDevice(OnScreen(rect));
            UIRect32 part;
            if (!UIRect32Intersect(&window, &page, &part)) continue;
            // The port covers just the visible part. If the page begins at -40 and the window at
            // 0, the page is drawn at x = -40 in the port, and both pictures line up.
            const TestPort expected(viewer::Width(part), viewer::Height(part));
            DrawAlone(expected.port, page.left - part.left, page.top - part.top);
            for (int y = part.top; y < part.bottom; y++) {
                for (int x = part.left; x < part.right; x++) {
                    onPage[size_t(y * screen.width + x)] = true;
                    const uint32_t pixel = expected.At(x - part.left, y - part.top);
                    // `wrong` grows only if the pixels differ. The first three differences of the
                    // whole comparison are printed, the later ones just counted.
                    if (Differ(shown(x, y), pixel) && wrong++ < 3)
                        std::printf("page %d at %d, %d: %06X for %06X\n", number, x - page.left, y - page.top,
                                    shown(x, y), pixel);
                }
            }
        }
        UIPageViewSetPageNum(pageView, current);
        for (int y = window.top; y < window.bottom; y++)
            for (int x = window.left; x < window.right; x++)
                wrong += !onPage[size_t(y * screen.width + x)] && shown(x, y) != kBlack &&
                         shown(x, y) != 0x808080 && shown(x, y) != 0x7F7F7F;
        return wrong;
    }

    UIDoc* doc = nullptr;
    UIPageView* pageView = nullptr;
    UIView* view = nullptr;

private:
    // Each edge is rounded by itself, so rectangles that touch still touch afterwards. Halves go
    // up for negative values too: at a scale of 1.5, 3 becomes 5 and -3 becomes -4, where
    // std::round would give -5.
    static UIRect32 OnDevice(const UIRect32& r) {
        const auto pixel = [](int32_t unit) {
            return int32_t(std::floor(unit * platform::ScreenScale() + 0.5));
        };
        return {pixel(r.left), pixel(r.top), pixel(r.right), pixel(r.bottom)};
    }

    // Whether two pixels differ by more than a rounding error. The coverage of a slanted edge is rounded
    // differently if a clip cuts the edge.
    static bool Differ(uint32_t a, uint32_t b) {
        // Compares one color channel. 0x80 and 0x82 count as equal, 0x80 and 0x83 do not.
        const auto apart = [=](int shift) {
            return std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) > 2;
        };
        return a != b && (apart(0) || apart(8) || apart(16));
    }

    // Draws the current page by itself. (x, y) is the position of its top left corner in device pixels.
    void DrawAlone(DRWPort* port, int x, int y) const {
        PDPage* page = UIPageViewGetPage(pageView);
        const Fixed zoom = DRWOnDevice(nullptr, UIPageViewGetZoom(pageView));
        FixedMatrix matrix;
        PDPageGetFlippedMatrix(page, &matrix);
        FixedMatrixPostScale(&matrix, zoom, zoom);
        // The translation comes before the page matrix, so that x and y count device pixels and
        // are not scaled by the zoom.
        DRWTranslate(port, IntToFixed(x), IntToFixed(y));
        DRWConcat(port, &matrix, 0);
        const FSTextServerPtr text(FSTextServerCreateBitmap());
        PDPageDrawContents(page, port, text.get(), zoom, 0, nullptr, nullptr, 0);
    }
};
