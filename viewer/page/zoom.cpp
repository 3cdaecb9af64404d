// The zoom of a page view: calculates it for each way of fitting a page, and changes it.
#include "viewer/annots/articles.h"
#include "viewer/base/preferences.h"
#include "viewer/page/internals.h"

using namespace viewer;

const Fixed UIPageViewZoomMin = 0x1EB8, UIPageViewZoomMax = 8 * kFixedOne;
const int16_t UIPageViewZoomMinInt16 = 12, UIPageViewZoomMaxInt16 = 800;

namespace {

// Returns the zoom at which the length `points` is `pixels` long on the screen.
Fixed Filling(int32_t pixels, Fixed points) {
    return FixedDiv(IntToFixed(Narrow(pixels)), std::max(points, 1));
}

// Returns the zoom at which the content of the page fills the width `room`, but at most kPrefMaxThreadZoom.
// It is a multiple of 5 percent, and so the same for pages with nearly the same margins. If the page has
// hardly any blank margin, its whole width is fitted instead.
Fixed FitContent(PDPage* page, int32_t room, Fixed pageWidth) {
    const FixedRect box = VisibleContent(page);
    const Fixed width = std::abs(IsSideways(page) ? box.top - box.bottom : box.right - box.left);
    Fixed zoom = Filling(room, pageWidth);
    if (pageWidth - width >= kLeastBlankWidth) {
        const int64_t percent = int64_t(Filling(room, width)) * 100 >> 16;
        zoom = Fixed((percent / 5 * 5 << 16) / 100);
    }
    return std::min(zoom, PrefNumber(kPrefMaxThreadZoom));
}

Fixed UnlimitedZoom(UIPageView* pageView, PDPage* page, UIZoomType type, Fixed fixedZoom) {
    if (type == kZoomFixed) return fixedZoom;
    Fixed width, height;
    PDPageGetSize(page, &width, &height);
    const int32_t margins = 2 * UIPageViewGetPageMargin(pageView);
    int32_t room = UIPageViewGetWidth(pageView) - margins;
    if (type == kZoomFitVisible)
        return GuardedOr(Filling(room, width), [&] { return FitContent(page, room, width); });

    if (pageView->layout.columnsOn && !pageView->layout.columnsAuto) {
        room -= margins * (pageView->layout.numColumns - 1);
        width = FixedMul(pageView->layout.maxPageWidth, IntToFixed(pageView->layout.numColumns));
        height = pageView->layout.maxPageHeight;
    }
    const Fixed byWidth = Filling(room, width),
                byHeight = Filling(UIPageViewGetHeight(pageView) - margins, height);
    switch (type) {
    case kZoomFitPage: return std::min(byWidth, byHeight);
    case kZoomFitWidth: return byWidth;
    case kZoomFitHeight: return byHeight;
    default: return kFixedOne;
    }
}

void UpdateScrollArea(UIPageView* pageView) {
    UIRect32 area;
    UIPageViewGetScrollArea(pageView, &area);
    UIViewSetScrollArea(pageView->view, &area);
    UIViewSetScrollAmounts(pageView->view, UIPageViewGetWidth(pageView) - kLinePixels,
                           UIPageViewGetHeight(pageView) - kLinePixels, kLinePixels, kLinePixels);
}

// Limits `y`, the top of the view, to at most a page margin above or below the content of the page.
int16_t NearContent(UIPageView* pageView, int16_t y) {
    const UIRect content = OnDevice(pageView, VisibleContent(pageView->page));
    const int32_t margin = UIPageViewGetPageMargin(pageView);
    return Narrow(std::min(std::max<int32_t>(y, content.top - margin), content.bottom + margin));
}

void ChangeZoom(UIPageView* pageView, UIZoomType type, Fixed zoom) {
    UIPageViewSetThreadIndex(pageView, kNoThread);
    int16_t x, y;
    UIPageViewGetOrigin(pageView, &x, &y);
    const FixedPoint corner = PointInCorner(pageView);

    const Fixed oldZoom = pageView->zoom;
    const UIZoomType oldType = std::exchange(pageView->zoomType, type);
    UIPageViewScale(pageView, ZoomFor(pageView, pageView->page, type, zoom));
    UpdateScrollArea(pageView);

    if (pageView->zoom != oldZoom) {
        UIPagePointToDevice(pageView, &corner, &x, &y);
        UIPageViewInvalidateAll(pageView);
    }
    if (type == kZoomFitVisible && oldType != type) RTTryRead([&] { y = NearContent(pageView, y); });
    UIPageViewScrollTo(pageView, x, y);
    UIPageViewUpdateUIExtras(pageView, kPageViewZoomChanged);
}

} // namespace

Fixed viewer::ZoomFor(UIPageView* pageView, PDPage* page, UIZoomType type, Fixed fixedZoom) {
    return std::clamp(UnlimitedZoom(pageView, page, type, fixedZoom), UIPageViewZoomMin, UIPageViewZoomMax);
}

void UIPageViewZoomTo(UIPageView* pageView, UIZoomType type, Fixed zoom) {
    if (pageView->embedded) type = kZoomFitPage;
    if (!pageView->page) { // the next page gets this zoom
        pageView->zoomType = type;
        if (type == kZoomFixed) pageView->zoom = ZoomFor(pageView, nullptr, type, zoom);
        return;
    }
    const Fixed oldZoom = pageView->zoom;
    const UIZoomType oldType = pageView->zoomType;
    const Offset oldOrigin = ViewOrigin(pageView);
    const PageViewOperation operation(pageView);
    const RTErrorCode error = RTTry([&] { ChangeZoom(pageView, type, zoom); });
    if (!error) return;
    pageView->zoomType = oldType;
    UIPageViewScale(pageView, oldZoom);
    UpdateScrollArea(pageView);
    UIViewSetOrigin(pageView->view, oldOrigin.x, oldOrigin.y, true);
    UIPageViewUpdateUIExtras(pageView, kPageViewScrolled);
    Raise(error);
}

void UIPageViewScale(UIPageView* pageView, Fixed zoom) {
    pageView->zoom = zoom;
    ForgetAnnotEntries(pageView);
    UpdateMatrices(pageView);
}

void viewer::UpdateMatrices(UIPageView* pageView) {
    if (!pageView->page) return;
    const RTErrorCode error = RTTry([&] {
        pageView->pageToDevice = PageMatrix(pageView->page, pageView->zoom);
        FixedMatrixInvert(&pageView->deviceToPage, &pageView->pageToDevice);
    });
    if (error) ReportPageError(pageView, error);
}

void UIPageViewSetZoomType(UIPageView* pageView, UIZoomType type) { pageView->zoomType = type; }
Fixed UIPageViewGetZoom(UIPageView* pageView) { return pageView->zoom; }
UIZoomType UIPageViewGetZoomType(UIPageView* pageView) { return pageView->zoomType; }
