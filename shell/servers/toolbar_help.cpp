/*
 * Shows a help bubble once the pointer has rested on a toolbar button. Each move that finds
 * another button than the described one hides the bubble and restarts a timer. When the timer
 * fires, the button under the pointer becomes the described one and its text appears. All toolbars
 * share one bubble and one described button.
 */
#include "shell/servers/toolbar_help.h"

#include "platform/windows/controls/bubble.h"
#include "platform/windows/pointer.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"
#include "shell/frames.h"
#include "shell/servers/events.h"
#include "viewer/menus/toolbar.h"
#include "viewer/view/view.h"

namespace shell {

namespace {

constexpr uint32_t kTimer = 1, kRestTime = 500;       // kRestTime is in milliseconds
constexpr int32_t kBelowArrow = 24, kAboveArrow = 12; // the area that the pointer covers

UIToolButton* described = nullptr;

platform::Bubble& TheBubble() {
    using platform::Bubble;
    static auto* bubble = new Bubble(Bubble::Look::Menu); // never destroyed, because the screen may end first
    return *bubble;
}

POINTL PointerIn(HWND window) {
    POINTL pointer;
    WinQueryPointerPos(&pointer);
    WinMapWindowPoints(HWND_DESKTOP, window, &pointer, 1);
    return pointer;
}

UIToolButton* ButtonUnderPointer(UIView* toolbar) {
    const HWND window = WindowOf(toolbar);
    POINTL pointer;
    WinQueryPointerPos(&pointer);
    // The pointer may have gone to another window by the time the timer fires, so its place alone
    // does not prove that it is on the toolbar.
    if (WinWindowFromPoint(HWND_DESKTOP, &pointer, true) != window) return nullptr;
    const Point16 at = Downwards(PointerIn(window), WindowHeight(window));
    return UIToolBarViewGetButtonAtPoint(toolbar, at.h, at.v);
}

} // namespace

void PointerMovedOnToolBar(UIView* toolbar) {
    // Until the timer fires, `described` stays null, so each move over a button starts the wait of
    // 500 milliseconds again.
    if (ButtonUnderPointer(toolbar) == described) return;
    PointerLeftToolBar(toolbar);
    WinStartTimer(WindowOf(toolbar), kTimer, kRestTime);
}

void PointerRestsOnToolBar(UIView* toolbar) {
    const HWND window = WindowOf(toolbar);
    WinStopTimer(window, kTimer);
    described = ButtonUnderPointer(toolbar);
    const char* text = described ? UIToolButtonGetHelpText(described) : nullptr;
    if (!text || !*text || WinQueryCapture()) return;
    const auto [x, y] = PointerIn(window);
    const bool isAtBottom = UIViewGetValue(toolbar, kToolBarViewSide) == kToolBarBottom;
    // Here y grows upwards. With y at 100, the bubble keeps clear of 76 to 112.
    TheBubble().Show(window, {x, y - kBelowArrow, x, y + kAboveArrow},
                     isAtBottom ? platform::Bubble::Side::Above : platform::Bubble::Side::Below, text);
}

void PointerLeftToolBar(UIView* toolbar) {
    described = nullptr;
    TheBubble().Hide();
    WinStopTimer(WindowOf(toolbar), kTimer);
}

void HideToolBarHelp(UIView* toolbar) {
    // Remembering the button keeps further moves on it from starting the timer.
    described = ButtonUnderPointer(toolbar);
    TheBubble().Hide();
    WinStopTimer(WindowOf(toolbar), kTimer);
}

} // namespace shell
