// The bubble help of the bar's widgets.
#include "desktop/traybar/bar/status_bar.h"

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"

#include <cstdlib>
#include <utility>

namespace traybar {

namespace {

constexpr int32_t kRestTime = 750, kPostponement = 10'000;
constexpr int32_t kStill = 3; // a pointer that moves less between two ticks is at rest

} // namespace

void StatusBar::WatchPointer(POINTL at, bool overBar) {
    const uint32_t now = WinGetCurrentTime();
    const POINTL before = std::exchange(lastPointer_, at);
    if (!overBar) DestroyBubble();
    // Away from the bar the time is renewed at each call, so the rest time starts anew when the
    // pointer comes back.
    if (!overBar || std::abs(at.x - before.x) >= kStill || std::abs(at.y - before.y) >= kStill)
        lastMoveTime_ = now;
    else if (pointerHasCome_ && TimeSince(lastMoveTime_, now) > kRestTime)
        if (StatusObject* widget = HitTest(objects_, at)) ShowBubble(widget);
}

// The time lies in the future, so a resting pointer gets its next bubble after 10,750 milliseconds
// at the earliest. A move of three pixels or more, or leaving the bar, overwrites it and ends the
// postponement.
void StatusBar::PostponeBubble() { lastMoveTime_ = WinGetCurrentTime() + kPostponement; }

void StatusBar::ShowBubble(StatusObject* widget) {
    if (menuActive_ || !options_.bubbleHelp || captureObject_ || dragObject_ || WinQuerySysModalWindow())
        return;
    const TextRef help = widget->HelpTextId();
    // A resting pointer leads here again and again. The bubble is rebuilt only if the widget or
    // its text has changed, for example when a widget gets a new text under the pointer.
    if (!help || (bubble_.IsShown() && widget == bubbleObject_ && help == bubbleTextId_)) return;
    bubbleObject_ = widget;
    bubbleTextId_ = help;
    using Side = platform::Bubble::Side;
    bubble_.Show(hwnd_, widget->rect, options_.position == kBarAtTop ? Side::Below : Side::Above,
                 WithoutControls(LoadText(help)));
}

void StatusBar::DestroyBubble() {
    bubbleObject_ = nullptr;
    bubble_.Hide();
}

} // namespace traybar
