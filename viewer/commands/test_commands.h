// The base class for tests of commands and tools.
#pragma once

#include "shell/test_viewer.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

class DocumentTest : public ViewerTest {
protected:
    static UIDoc* Doc() { return UIAppGetActiveDoc(); }
    static UIPageView* View() { return UIDocGetPageView(Doc()); }
    static int PageNum() { return UIPageViewGetPageNum(View()); }
    static int Percent() { return FixedRound(UIPageViewGetZoom(View()) * 100); }

    static UIRect32 ViewBounds() { return Bounds(UIPageViewGetUIView(View())); }
    static std::vector<uint32_t> Picture() { return Pixels(ViewBounds()); }

    // Returns the number of pixels that differ from an earlier picture.
    static int Changed(const std::vector<uint32_t>& before) {
        const std::vector<uint32_t> now = Picture();
        int count = int(std::max(now.size(), before.size()) - std::min(now.size(), before.size()));
        for (size_t i = 0; i < std::min(now.size(), before.size()); i++) count += now[i] != before[i];
        return count;
    }

    // Returns where a point of a page is on the screen.
    static Point At(int page, double x, double y) {
        const int32_t before = UIPageViewSetPageNum(View(), page);
        const FixedPoint point = {DoubleToFixed(x), DoubleToFixed(y)};
        int16_t deviceX, deviceY, originX, originY;
        UIPagePointToDevice(View(), &point, &deviceX, &deviceY);
        UIPageViewGetOrigin(View(), &originX, &originY);
        UIPageViewSetPageNum(View(), before);
        return In(UIPageViewGetUIView(View()), deviceX - originX, deviceY - originY);
    }

    void ZoomTo(int percent) {
        UIPageViewZoomTo(View(), kZoomFixed, kFixedOne * percent / 100);
        Idle();
    }

    // Returns the contents of pages that are red, green and blue in turn.
    static std::vector<std::string> ColoredPages(int count) {
        static constexpr const char* colors[] = {"1 0 0", "0 1 0", "0 0 1"};
        std::vector<std::string> pages;
        for (int i = 0; i < count; i++) pages.push_back(colors[i % 3] + std::string(" rg 0 0 200 200 re f"));
        return pages;
    }
    static constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;
};
