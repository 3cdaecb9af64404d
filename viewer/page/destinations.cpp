// Shows a destination: goes to its page, sets its zoom, and scrolls to its position.
#include "docmodel/navigation/destinations.h"
#include "support/atom.h"
#include "viewer/base/alerts.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/texts.h"
#include "viewer/page/internals.h"

#include <algorithm>
#include <optional>

using namespace viewer;

namespace {

struct Destination {
    int32_t pageNum = -1;
    RTAtom fit = kNoAtom;
    FixedRect rect = {};
    Fixed zoom = 0;
};

// The point that must be in the top left corner of the view. `point` is in page space. If `x` or `y` is set,
// it replaces that coordinate of `point`, and is in device space.
struct Corner {
    FixedPoint point = {kDestUnchanged, kDestUnchanged};
    std::optional<int32_t> x = {}, y = {};
};

FixedRect Marks(UIPageView* pageView) {
    FixedRect box;
    PDPageGetBBox(pageView->page, &box);
    return box;
}

struct Fitting {
    Fixed byWidth, byHeight;
};

// Returns two zooms. With the zoom `byWidth`, `box` is as wide as the view. With the zoom `byHeight`, it is
// as high as the view.
Fitting ZoomsToFill(UIPageView* pageView, const FixedRect& box) {
    const auto length = [](Fixed a, Fixed b) {
        return Fixed(std::clamp<int64_t>(std::abs(int64_t(a) - b), 1, kFixedMax));
    };
    Fixed width = length(box.left, box.right), height = length(box.top, box.bottom);
    if (IsSideways(pageView->page)) std::swap(width, height);
    return {FixedDiv(IntToFixed(UIPageViewGetWidth(pageView)), width),
            FixedDiv(IntToFixed(UIPageViewGetHeight(pageView)), height)};
}

Corner FitBox(UIPageView* pageView, FixedRect box) {
    const Fitting zooms = ZoomsToFill(pageView, box);
    UIPageViewZoomTo(pageView, kZoomFixed, std::min(zooms.byWidth, zooms.byHeight));
    FixedRectUpright(&box);
    const int32_t rotation = PDPageGetRotate(pageView->page);
    return {{rotation == 180 || rotation == 270 ? box.right : box.left,
             rotation == 90 || rotation == 180 ? box.bottom : box.top}};
}

bool IsComplete(const FixedRect& rect) {
    const auto sides = {rect.left, rect.top, rect.right, rect.bottom};
    return std::ranges::find(sides, kDestUnchanged) == sides.end();
}

// Sets the zoom that the destination specifies. Returns the point that must then be in the top left corner of
// the view.
Corner Fit(UIPageView* pageView, const Destination& destination, Fixed inheritedZoom) {
    const int32_t margin = UIPageViewGetPageMargin(pageView);
    const Fixed left = destination.rect.left, top = destination.rect.top, zoom = destination.zoom;
    switch (destination.fit) {
    case atom::FitR:
        if (IsComplete(destination.rect)) return FitBox(pageView, destination.rect);
        [[fallthrough]]; // treat an incomplete rectangle like XYZ
    case atom::XYZ:
        if (zoom != 0 && zoom != kDestUnchanged)
            UIPageViewZoomTo(pageView, kZoomFixed, zoom);
        else
            UIPageViewZoomTo(pageView, pageView->zoomType, inheritedZoom);
        return {{left, top}};
    case atom::Fit: UIPageViewZoomTo(pageView, kZoomFitPage, 0); return {.x = -margin, .y = -margin};
    case atom::FitH: UIPageViewZoomTo(pageView, kZoomFitWidth, 0); return {.point = {top, top}, .x = -margin};
    case atom::FitV:
        UIPageViewZoomTo(pageView, kZoomFitHeight, 0);
        return {.point = {left, left}, .y = -margin};
    case atom::FitBH:
        UIPageViewZoomTo(pageView, kZoomFitVisible, 0);
        return {.point = {top, top}, .x = OnDevice(pageView, VisibleContent(pageView->page)).left - margin};
    case atom::FitBV:
        UIPageViewZoomTo(pageView, kZoomFixed, ZoomsToFill(pageView, Marks(pageView)).byHeight);
        return {.point = {left, left}, .y = OnDevice(pageView, Marks(pageView)).top - margin};
    case atom::FitB: return FitBox(pageView, Marks(pageView));
    default: UIDocAlertMissing(pageView->doc, kTextUnknownFit, destination.fit); return {};
    }
}

void Show(UIPageView* pageView, const Destination& destination, Fixed inheritedZoom) {
    const Attachment attached(pageView);
    const bool hadPage = pageView->page != nullptr;
    FixedPoint before = PointInCorner(pageView);
    UIPageViewGoTo(pageView, destination.pageNum);
    if (!attached || !pageView->page) return;
    if (!hadPage) before = PointInCorner(pageView);

    Corner corner = Fit(pageView, destination, inheritedZoom);
    if (!attached) return;
    if (corner.point.h == kDestUnchanged) corner.point.h = before.h;
    if (corner.point.v == kDestUnchanged) corner.point.v = before.v;
    int16_t x, y;
    UIPagePointToDevice(pageView, &corner.point, &x, &y);
    const UIRect page = PageRect(pageView);
    const int32_t margin = UIPageViewGetPageMargin(pageView);
    // If the destination is outside the page, show the nearest edge of the page.
    const auto onPage = [&](int32_t start, int32_t pageLength, int32_t viewLength) {
        return std::max(start < pageLength ? start : pageLength + margin - viewLength, -margin);
    };
    UIPageViewScrollTo(pageView,
                       Narrow(corner.x.value_or(onPage(x, page.right, UIPageViewGetWidth(pageView)))),
                       Narrow(corner.y.value_or(onPage(y, page.bottom, UIPageViewGetHeight(pageView)))));
    UIPageViewUpdateUIExtras(pageView, kPageViewPageChanged); // even if the page was current before
}

} // namespace

void UIPageViewUseThisDestination(UIPageView* pageView, LumObj object, Fixed zoom) {
    const WaitUntilInput giveWay;
    if (!pageView->doc || !PDViewDestIsValid(object)) return;
    const Attachment attached(pageView);
    const RTErrorCode error = RTTry([&] {
        Destination destination;
        PDDoc* doc = UIPageViewGetDoc(pageView);
        destination.pageNum = PDViewDestGetPageNumber(object, doc);
        if (destination.pageNum < 0) return;
        PDViewDestGetAttrIn(doc, object, nullptr, &destination.fit, &destination.rect, &destination.zoom);
        const PageViewOperation operation(pageView);
        Show(pageView, destination, zoom);
    });
    if (attached) UIDocAlertError(pageView->doc, kAlertContextPlain, error);
}
