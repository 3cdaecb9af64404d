#include "viewer/doc/slide_show.h"

#include "docmodel/pages/transitions.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/commands/menus.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"

#include <algorithm>
#include <optional>

namespace viewer {
namespace {

// A document can ask to be spared the timer, the hidden cursor and the clicks.
bool TakesPart(UIDoc* doc) { return UIDocIsFullScreenDoc(doc) && !ViewerPrefs(doc).disableFullscreen; }

// --- Turning pages -----------------------------------------------------------------------------------

void Advance(UIPageView* pageView) {
    const int32_t lastPage = PDDocGetNumPages(UIPageViewGetDoc(pageView)) - 1;
    if (UIPageViewGetPageNum(pageView) < lastPage)
        UIPageViewGoToNextAtIdle(pageView);
    else if (lastPage > 0 && PrefFlag(kPrefWrapSlideShowPages))
        UIPageViewGoToFirstAtIdle(pageView);
}

void AdvanceActiveDoc(RTWord) {
    if (UIPageView* pageView = UIDocGetPageView(UIAppGetActiveDoc())) Advance(pageView);
}

// In ticks; nothing for a page that waits for the user. The page's own duration comes before the timer.
std::optional<int64_t> TimeToShow(UIPageView* pageView) {
    PDPage* page = UIPageViewGetPage(pageView);
    const Fixed duration = page && PrefFlag(kPrefUsePageDurations) ? PDPageGetDuration(page) : kNoDuration;
    if (duration == kFixedMax) return {};
    if (duration != kNoDuration) return (int64_t(duration) * kTicksPerSecond + kFixedOne / 2) / kFixedOne;
    if (!PrefFlag(kPrefUseSlideTimer) || !TakesPart(UIPageViewGetUIDoc(pageView))) return {};
    return int64_t(PrefNumber(kPrefSlideTimer)) * kTicksPerSecond;
}

void OnPageDrawn(UIPageView* pageView, RTWord) {
    if (!UIDocIsFullScreenDoc(UIPageViewGetUIDoc(pageView))) return;
    UIAppUnregisterIdleProc(AdvanceActiveDoc, 0);
    // Also a page without any time is left only at the next idle moment, when its drawing has returned.
    if (const auto ticks = TimeToShow(pageView))
        UIAppRegisterDelayedProc(AdvanceActiveDoc, 0, uint32_t(std::clamp<int64_t>(*ticks, 0, INT32_MAX)));
}

// --- The cursor and clicks -----------------------------------------------------------------------------

enum CursorPolicy { kCursorAlwaysShown, kCursorAlwaysHidden, kCursorHiddenWhenStill };

constexpr int32_t kCursorInvisible = 1203;
constexpr uint32_t kTicksUntilHidden = 3 * kTicksPerSecond;
constexpr int kLeastMovement = 3;
constexpr int kEdgeWidth = 10;

std::optional<Point16> hiddenAt;

void HideCursor(RTWord) {
    UISysSetCursorID(kCursorInvisible, true);
    hiddenAt = LastCursorPoint();
}

bool HasMovedSinceHiding() {
    const Point16 now = LastCursorPoint();
    return !hiddenAt || std::abs(now.h - hiddenAt->h) >= kLeastMovement ||
           std::abs(now.v - hiddenAt->v) >= kLeastMovement;
}

// At the right and the bottom the pointer is out of the way: it is hidden, and a click turns the page
// whatever lies under it.
bool IsAtEdge(UIPageView* pageView, int16_t x, int16_t y) {
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    return x > aperture.right - kEdgeWidth || y > aperture.bottom - kEdgeWidth;
}

bool HidesCursor(UIDoc* doc) {
    return TakesPart(doc) && PrefNumber(kPrefFullScreenCursor) != kCursorAlwaysShown &&
           !UIMenubarIsVisible(UIAppGetMenubar());
}

RTBool AdjustCursor(UIPageView* pageView, int16_t x, int16_t y, RTWord) {
    if (!HidesCursor(UIPageViewGetUIDoc(pageView))) return false;
    if (PrefNumber(kPrefFullScreenCursor) == kCursorAlwaysHidden || !HasMovedSinceHiding() ||
        IsAtEdge(pageView, x, y)) {
        UIAppUnregisterIdleProc(HideCursor, 0);
        UISysSetCursorID(kCursorInvisible, true);
        return true;
    }
    // The time runs from the first movement, not from the last.
    if (!UIAppGetIdleProcDueTime(HideCursor, 0)) UIAppRegisterDelayedProc(HideCursor, 0, kTicksUntilHidden);
    return false;
}

RTBool Click(UIPageView* pageView, int16_t x, int16_t y, int16_t, int16_t, RTWord) {
    if (!TakesPart(UIPageViewGetUIDoc(pageView)) || !IsAtEdge(pageView, x, y)) return false;
    UIPageViewDoClickInFullScreen(pageView);
    return true;
}

} // namespace

void StartSlideShow() {
    UIExtensionMgrRegisterNotification(kUIPageViewDidDraw, gRTExtension,
                                       UIListener<kUIPageViewDidDraw>(OnPageDrawn), 0);
    UIPageViewRegisterForAdjustCursor(AdjustCursor, 0);
    UIPageViewRegisterForClicks(Click, 0);

    // The page may have been drawn already, and the pointer may never move.
    UIDoc* doc = UIAppGetActiveDoc();
    if (UIPageView* pageView = UIDocGetPageView(doc)) OnPageDrawn(pageView, 0);
    hiddenAt.reset();
    const bool atOnce = PrefNumber(kPrefFullScreenCursor) == kCursorAlwaysHidden;
    if (HidesCursor(doc)) UIAppRegisterDelayedProc(HideCursor, 0, atOnce ? 0 : kTicksUntilHidden);
}

void StopSlideShow() {
    UIPageViewUnregisterForClicks(Click);
    UIPageViewUnregisterForAdjustCursor(AdjustCursor);
    UIAppUnregisterIdleProc(HideCursor, 0);
    UIAppUnregisterIdleProc(AdvanceActiveDoc, 0);
    UIExtensionMgrUnregisterNotification(kUIPageViewDidDraw, gRTExtension,
                                         UIListener<kUIPageViewDidDraw>(OnPageDrawn), 0);
    UISysSetCursorID(kCursorArrow, false);
}

} // namespace viewer
