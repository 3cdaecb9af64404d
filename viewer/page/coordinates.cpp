// Conversions between page space, device space and view space, and the position of the pointer.
#include "support/quad.h"
#include "support/wait.h"
#include "viewer/page/history.h"
#include "viewer/page/internals.h"
#include "viewer/view/view_record.h"

using namespace viewer;

// Moves points and rectangles between three spaces: page space in fixed-point units, device space
// in 16-bit pixels relative to the current page, and view space in 32-bit pixels. Page and device
// space are linked by the matrices pageToDevice and deviceToPage of the page view, device and view
// space by adding or subtracting PageOffset. The pointer is read in view space and then converted
// to device space the same way. Device coordinates belong to the page that was current when they
// were made, so code that switches pages must carry a position over in view space.
FixedMatrix viewer::PageMatrix(PDPage* page, Fixed zoom) {
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    FixedMatrixPostScale(&matrix, zoom, zoom);
    return matrix;
}

// Transforms a point. Limits coordinates that are too large, so that the point stays on the same side of the
// page.
static FixedPoint Transformed(const FixedMatrix& m, const FixedPoint& point) {
    // Adds both products in 64 bits and rounds once, so that large coordinates do not overflow on
    // the way. With byH = 2.0 (0x20000) and h = 3.0 (0x30000), the product 0x600000000 is shifted
    // down to 0x60000, which is 6.0.
    const auto sum = [&](Fixed byH, Fixed byV, Fixed shift) {
        const int64_t exact = RoundShift(int64_t(byH) * point.h + int64_t(byV) * point.v, 16) + shift;
        return Fixed(std::clamp<int64_t>(exact, -kFixedMax, kFixedMax));
    };
    return {sum(m.a, m.c, m.h), sum(m.b, m.d, m.v)};
}

void UIPagePointToDevice(UIPageView* pageView, const FixedPoint* point, int16_t* x, int16_t* y) {
    const FixedPoint device = Transformed(pageView->pageToDevice, *point);
    *x = Narrow(FixedRound(device.h));
    *y = Narrow(FixedRound(device.v));
}

void UIPageDevicePointToPage(UIPageView* pageView, int16_t x, int16_t y, FixedPoint* point) {
    *point = Transformed(pageView->deviceToPage, {IntToFixed(x), IntToFixed(y)});
}

// Maps two opposite corners and sorts the results, because a rotated or flipped matrix can swap
// them. This is exact for turns by multiples of 90 degrees; other angles would need all four
// corners. `top` gets the larger v, as in page space.
static FixedRect Transformed(const FixedMatrix& m, const FixedRect& rect) {
    const FixedPoint a = Transformed(m, FixedPoint{rect.left, rect.top});
    const FixedPoint b = Transformed(m, FixedPoint{rect.right, rect.bottom});
    return {std::min(a.h, b.h), std::max(a.v, b.v), std::max(a.h, b.h), std::min(a.v, b.v)};
}

void UIPageRectToDevice(UIPageView* pageView, const FixedRect* box, UIRect* rect) {
    // Device v grows downwards, so `bottom`, the smaller v, becomes the top of the UIRect. On an
    // unrotated page 200 units high at zoom 1, a box from top 100 to bottom 20 ends up between v =
    // 100 and v = 180.
    const FixedRect exact = Transformed(pageView->pageToDevice, *box);
    *rect = Narrow(
        {FixedRound(exact.left), FixedRound(exact.bottom), FixedRound(exact.right), FixedRound(exact.top)});
}

// Rounds outwards, so that the result covers the whole box: edges at 10.3 and 20.2 become 10 and
// 21, where UIPageRectToDevice gives 10 and 20.
void UIPageRectToEncDevice(UIPageView* pageView, const FixedRect* box, UIRect* rect) {
    const FixedRect exact = Transformed(pageView->pageToDevice, *box);
    *rect = Narrow(
        {FixedFloor(exact.left), FixedFloor(exact.bottom), FixedCeil(exact.right), FixedCeil(exact.top)});
}

UIRect viewer::OnDevice(UIPageView* pageView, const FixedRect& box) {
    UIRect rect;
    UIPageRectToDevice(pageView, &box, &rect);
    return rect;
}

FixedRect viewer::OnPage(const FixedMatrix& deviceToPage, const UIRect& rect) {
    return Transformed(deviceToPage, FixedRect{IntToFixed(rect.left), IntToFixed(rect.top),
                                               IntToFixed(rect.right), IntToFixed(rect.bottom)});
}

void UIPageDeviceRectToPage(UIPageView* pageView, const UIRect* rect, FixedRect* box) {
    *box = OnPage(pageView->deviceToPage, *rect);
}

void UIPageQuadToDevice(UIPageView* pageView, const FixedQuad* quad, Quad* result) {
    FixedQuad device;
    FixedMatrixTransformQuad(&device, &pageView->pageToDevice, quad);
    FixedQuadRoundToEncQuad(&device, result);
}

void UIPageViewGetPageToDevMatrix(UIPageView* pageView, FixedMatrix* matrix) {
    *matrix = pageView->pageToDevice;
}
void UIPageViewGetDevToPageMatrix(UIPageView* pageView, FixedMatrix* matrix) {
    *matrix = pageView->deviceToPage;
}

void UIPageViewSnapRect(UIPageView* pageView, UIRect* rect) {
    FixedRect box;
    UIPageDeviceRectToPage(pageView, rect, &box);
    // Rounds in page space, so that the edges land on whole units there. At zoom 4, an edge 9
    // pixels from the origin is at 2.25 units, is rounded to 2, and comes back as 8 pixels.
    Rect16 points;
    FixedRectRoundToRect16(&box, &points);
    Rect16ToFixedRect(&points, &box);
    UIPageRectToDevice(pageView, &box, rect);
}

Offset viewer::ViewOrigin(UIPageView* pageView) {
    Offset origin;
    UIViewGetOrigin(pageView->view, &origin.x, &origin.y);
    return origin;
}

UIRect32 viewer::ToView(UIPageView* pageView, const UIRect& rect) {
    const Offset page = PageOffset(pageView);
    // Widened before the shift, because view coordinates can exceed 16 bits: a page offset of
    // 70000 and a device coordinate of 100 give 70100.
    return Moved(Widen(rect), page.x, page.y);
}

UIRect viewer::ToDevice(UIPageView* pageView, const UIRect32& rect) {
    const Offset page = PageOffset(pageView);
    return Narrow(Moved(rect, -page.x, -page.y));
}

void UIPageViewRectToRect32(UIPageView* pageView, const UIRect* rect, UIRect32* result) {
    *result = ToView(pageView, *rect);
}

void UIPageViewRect32ToRect(UIPageView* pageView, const UIRect32* rect, UIRect* result) {
    *result = ToDevice(pageView, *rect);
}

void UIPageViewPointToPoint32(UIPageView* pageView, int16_t x, int16_t y, int32_t* x32, int32_t* y32) {
    const Offset page = PageOffset(pageView);
    *x32 = x + page.x;
    *y32 = y + page.y;
}

void UIPageViewPoint32ToPoint(UIPageView* pageView, int32_t x32, int32_t y32, int16_t* x, int16_t* y) {
    const Offset page = PageOffset(pageView);
    // Either output may be null, also for callers that come through UIPageViewGetOrigin.
    if (x) *x = Narrow(x32 - page.x);
    if (y) *y = Narrow(y32 - page.y);
}

void UIPageViewGetOrigin(UIPageView* pageView, int16_t* x, int16_t* y) {
    const Offset origin = ViewOrigin(pageView);
    UIPageViewPoint32ToPoint(pageView, origin.x, origin.y, x, y);
}

FixedPoint viewer::PointInCorner(UIPageView* pageView) {
    int16_t x, y;
    UIPageViewGetOrigin(pageView, &x, &y);
    FixedPoint point;
    UIPageDevicePointToPage(pageView, x, y, &point);
    return point;
}

void UIPageViewGetAperture(UIPageView* pageView, UIRect* aperture) {
    *aperture = ToDevice(pageView, Aperture(pageView->view));
}

void UIPageViewGetFrame(UIPageView* pageView, UIRect* frame) { *frame = Narrow(ClientRect(pageView->view)); }
int16_t UIPageViewGetWidth(UIPageView* pageView) { return Narrow(Width(ClientRect(pageView->view))); }
int16_t UIPageViewGetHeight(UIPageView* pageView) { return Narrow(Height(ClientRect(pageView->view))); }

UIRect viewer::PageRect(UIPageView* pageView) {
    // Without a page the rectangle is empty, and UIPageViewGetPageSize then reports 0 for both
    // lengths.
    if (!pageView->page) return {};
    FixedRect crop;
    PDPageGetCropBox(pageView->page, &crop);
    return OnDevice(pageView, crop);
}

void UIPageViewGetPageSize(UIPageView* pageView, UIRect* rect, int16_t* width, int16_t* height) {
    const UIRect page = PageRect(pageView);
    if (rect) *rect = page;
    if (width) *width = Narrow(Width(page));
    if (height) *height = Narrow(Height(page));
}

static Offset ReadMouse(UIPageView* pageView, bool autoScroll) {
    UIView* view = pageView->view;
    // Reading the position can scroll and draw, and the document can be closed meanwhile, which
    // clears pageView->view. The held local pointer is still needed after that to switch scrolling
    // off.
    const Hold hold(view);
    UIViewSetAutoScroll(view, autoScroll, 0);
    Offset mouse;
    UIViewGetMousePosition(view, &mouse.x, &mouse.y);
    UIViewSetAutoScroll(view, false, 0);
    return mouse;
}

void UIPageViewGetMousePosition(UIPageView* pageView, int16_t* x, int16_t* y) {
    const Offset mouse = ReadMouse(pageView, false);
    // Pins the pointer to one pixel inside the visible part. With an aperture from 0 to 500, a
    // pointer at 620 is reported as 499.
    const UIRect32 inside = Inset(Aperture(pageView->view), 1);
    UIPageViewPoint32ToPoint(pageView, std::max(inside.left, std::min(mouse.x, inside.right)),
                             std::max(inside.top, std::min(mouse.y, inside.bottom)), x, y);
}

void UIPageViewGetMousePositionUnpinned(UIPageView* pageView, int16_t* x, int16_t* y) {
    const Offset mouse = ReadMouse(pageView, false);
    UIPageViewPoint32ToPoint(pageView, mouse.x, mouse.y, x, y);
}

void UIPageViewGetRealMousePosition(UIPageView* pageView, int16_t* x, int16_t* y) {
    UIPageViewGetMousePositionUnpinned(pageView, x, y);
}

void UIPageViewGetAutoScrollMousePosition(UIPageView* pageView, int16_t* x, int16_t* y) {
    const ScrollStep step;
    // Taken before scrolling, so that the time spent on drawing counts towards the wait at the
    // end.
    const uint32_t start = RTTicks();
    const UIRect32 before = Aperture(pageView->view);
    const Offset mouse = ReadMouse(pageView, true);
    // On this path `x` and `y` stay unset, so a caller must check for it before using them, as
    // Drag::Follow does.
    if (!pageView->view) return; // scrolling draws the page, and the document has been closed meanwhile
    UIPageViewPoint32ToPoint(pageView, mouse.x, mouse.y, x, y);
    // An unchanged aperture means that nothing has scrolled, so there is nothing to update and no
    // need to wait.
    if (Aperture(pageView->view) == before) return;
    UIPageViewUpdateUIExtras(pageView, kPageViewScrolled);
    // Limit the speed of scrolling. Otherwise, the reader could not stop at the end of the wanted text.
    RTWaitForTick(start + 1);
}
