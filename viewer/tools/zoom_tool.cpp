// The zoom tool, for Zoom In and Zoom Out. A click doubles or halves the zoom, and moves the point under the
// pointer to the middle of the window. If the user drags out a rectangle, Zoom In enlarges it to fill the
// window, and Zoom Out shrinks the visible part of the page to fit into it. The Option key reverses the
// direction.
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/menus/toolbar_records.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/tools/built_in_tools.h"

#include <algorithm>

using namespace viewer;

namespace {

constexpr int32_t kCursorZoomIn = 1003, kCursorZoomOut = 1004, kCursorZoomLimit = 1005;
constexpr int32_t kBeepAtLimit = 5;

bool isSetToZoomIn = true;

bool ZoomsIn() { return isSetToZoomIn != (UISysOptionKeyIsDown() != 0); }

bool IsAtLimit(UIPageView* pageView, bool zoomsIn) {
    const Fixed zoom = UIPageViewGetZoom(pageView);
    return zoomsIn ? zoom >= UIPageViewZoomMax : zoom <= UIPageViewZoomMin;
}

Fixed WholePercent(Fixed zoom) { return FixedDivInt32(int32_t(int64_t(zoom) * 100 / kFixedOne), 100); }

// Changes the zoom. The part of the page at (x, y) is then at (viewX, viewY) of the window, as far as the
// page can be scrolled.
void ZoomAround(UIPageView* pageView, Fixed zoom, int16_t x, int16_t y, int32_t viewX, int32_t viewY) {
    const int32_t page = UIPageViewGetPageNum(pageView);
    FixedPoint place;
    UIPageDevicePointToPage(pageView, x, y, &place);

    const PageViewOperation operation(pageView);
    UIPageViewZoomTo(pageView, kZoomFixed, std::clamp(zoom, UIPageViewZoomMin, UIPageViewZoomMax));
    UIPageViewSetPageNum(pageView, page);
    UIPagePointToDevice(pageView, &place, &x, &y);
    UIPageViewScrollTo(pageView, Narrow(x - viewX), Narrow(y - viewY));
}

RTBool Click(UITool*, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers, int16_t clicks) {
    const bool zoomsIn = ZoomsIn();
    if (UIPageViewDeferClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (IsAtLimit(pageView, zoomsIn)) {
        UISysBeep(kBeepAtLimit);
        return true;
    }
    UIRect dragged, visible;
    const Fixed ratio = UIPageViewDragRatio(pageView, x, y, &dragged);
    if (!UIPageViewGetUIDoc(pageView)) return true; // the document has been closed meanwhile
    const Fixed zoom = UIPageViewGetZoom(pageView);
    UIPageViewGetAperture(pageView, &visible);
    if (ratio == 0) {
        ZoomAround(pageView, zoomsIn ? zoom * 2 : zoom / 2, x, y, Width(visible) / 2, Height(visible) / 2);
    } else if (zoomsIn) {
        const Fixed enlarged = std::min(FixedDiv(zoom, ratio), UIPageViewZoomMax);
        ZoomAround(pageView, WholePercent(enlarged), dragged.left, dragged.top, 0, 0);
    } else {
        ZoomAround(pageView, WholePercent(FixedMul(zoom, ratio)), visible.left, visible.top,
                   dragged.left - visible.left, dragged.top - visible.top);
    }
    UIPageViewInvalidateAll(pageView);
    return true;
}

RTBool AdjustCursor(UITool*, UIPageView* pageView, int16_t x, int16_t y) {
    if (UIPageViewDeferAdjustToAnnot(pageView, x, y)) return true;
    const bool zoomsIn = ZoomsIn();
    const int32_t cursor = zoomsIn ? kCursorZoomIn : kCursorZoomOut;
    UISysSetCursorID(IsAtLimit(pageView, zoomsIn) ? kCursorZoomLimit : cursor, false);
    UIAppSetHelpTextID(zoomsIn ? kHelpZoomingIn : kHelpZoomingOut);
    return true;
}

UITool zoomTool = {
    .doClick = Click, .adjustCursor = AdjustCursor, .getType = [](UITool*) -> RTAtom { return atom::Zoom; }};

// Choose and IsChosen are the procedures of the menu items and buttons "ZoomIn" and "ZoomOut". Their client
// data is true for "ZoomIn".
void Choose(RTWord zoomIn) {
    isSetToZoomIn = zoomIn;
    UIAppSetActiveTool(&zoomTool, true);
}
RTBool IsChosen(RTWord zoomIn) {
    return isSetToZoomIn == bool(zoomIn) && StdComputeMarked(ToWord(&zoomTool));
}

} // namespace

void UIPageViewStepZoom(UIPageView* pageView, RTBool zoomsIn, const Point16* around) {
    constexpr int32_t kSteps[] = {12,  18,  25,  33,  50,  67,  75, 100,
                                  125, 150, 200, 300, 400, 600, 800}; // in percent
    if (!UIPageViewGetPage(pageView) || IsAtLimit(pageView, zoomsIn)) return;
    const int32_t now = FixedRound(UIPageViewGetZoom(pageView) * 100);
    const int32_t* step =
        zoomsIn ? std::ranges::upper_bound(kSteps, now) : std::ranges::lower_bound(kSteps, now);
    step = zoomsIn ? std::min(step, std::end(kSteps) - 1) : std::max(step, kSteps + 1) - 1;

    UIRect visible;
    UIPageViewGetAperture(pageView, &visible);
    const Point16 still = around ? *around : Point16{Narrow(Width(visible) / 2), Narrow(Height(visible) / 2)};
    ZoomAround(pageView, FixedDivInt32(*step, 100), Narrow(visible.left + still.h),
               Narrow(visible.top + still.v), still.h, still.v);
}

void UIAppRegisterZoomTools() {
    constexpr Command zoomIn = {{Choose, true}, {StdComputeEnabled, 0}, {IsChosen, true}};
    constexpr Command zoomOut = {{Choose, false}, {StdComputeEnabled, 0}, {IsChosen, false}};

    isSetToZoomIn = true;
    UIAppRegisterTool(&zoomTool);
    AddToolButton("ZoomIn", kToolButtonEverywhere, kHelpZoomInTool, kIconZoomIn, zoomIn);
    AddToolButton("ZoomOut", kToolButtonExternal, kHelpZoomOutTool, kIconZoomOut, zoomOut);
    AddToolMenuItem({.name = "ZoomIn",
                     .title = kTitleZoomInTool,
                     .help = kHelpZoomInTool,
                     .icon = kIconZoomInItem,
                     .key = '2',
                     .allowedInFullScreen = true},
                    zoomIn);
    AddToolMenuItem({.name = "ZoomOut",
                     .title = kTitleZoomOutTool,
                     .help = kHelpZoomOutTool,
                     .icon = kIconZoomOutItem,
                     .key = '3',
                     .allowedInFullScreen = true},
                    zoomOut);
}
