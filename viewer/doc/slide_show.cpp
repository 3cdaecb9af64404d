#include "viewer/doc/slide_show.h"

#include "docmodel/pages/transitions.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/menus.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"

#include <algorithm>
#include <optional>

namespace viewer {
namespace {

// Whether the automatic behavior of full-screen mode, such as turning pages by the timer, applies to `doc`.
// The viewer preferences in the document can forbid it.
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

// Returns how long a page is shown, in ticks, or nothing if it stays until the user turns it. If
// kPrefUsePageDurations is set, the duration in the page itself takes precedence over the timer.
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
    // Even if `ticks` is 0, the next page is shown only at idle time, because the function that draws this
    // page may still be running.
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

// Whether a point is at the right or bottom edge of the window. There, a click turns the page, whatever is
// under the pointer.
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
    // The time until the cursor is hidden counts from its first movement, not from the last one.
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

    // Normally, two timers start by themselves: the one that turns a page starts when the page is drawn, and
    // the one that hides the cursor starts when the pointer moves. Both must be started here, because the
    // first page may have been drawn already, and the pointer may never move.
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
