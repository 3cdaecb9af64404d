// The boundary between the platform's windows and the viewer: y coordinates are flipped here,
// and all errors are caught.
//
// On both sides a rectangle leaves out the edges with the greater coordinates, so a rectangle has
// the same pixels on both. The pixel in row y of the viewer is in row height - 1 - y of the platform.
#pragma once

#include "platform/windows/message.h"
#include "platform/windows/window.h"
#include "shell/servers/handle_maps.h"
#include "support/error.h"
#include "viewer/base/alerts.h"
#include "viewer/base/geometry.h"

#include <utility>

namespace shell {

inline RECTL RectOf(HWND window) {
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    return rect;
}
inline int32_t WindowHeight(HWND window) { return RectOf(window).yTop; }

template <class Rect> RECTL Upwards(const Rect& rect, int32_t height) {
    return {rect.left, height - rect.bottom, rect.right, height - rect.top};
}
inline UIRect Downwards(const RECTL& rect, int32_t height) {
    return viewer::Narrow(UIRect32{rect.xLeft, height - rect.yTop, rect.xRight, height - rect.yBottom});
}
inline POINTL Upwards(int32_t x, int32_t y, int32_t height) { return {x, height - 1 - y}; }
inline Point16 Downwards(POINTL at, int32_t height) {
    return {viewer::Narrow(at.x), viewer::Narrow(height - 1 - at.y)};
}

inline UIView* ViewOf(HWND window) { return AddressOf<UIView>(UILMapGet(kMapViews, window)); }
inline UIWindow* ViewerWindowOf(HWND frame) { return AddressOf<UIWindow>(UILMapGet(kMapFrames, frame)); }

// The result of a message. An error that the viewer raises is shown, and the result is 0.
template <class Work> MRESULT AnswerSafely(Work&& work) {
    MRESULT answer = 0;
    if (const RTErrorCode error = RTTry([&] { answer = work(); }))
        RTIgnoreErrors([&] { UIAlertError(kAlertContextNone, error); });
    return answer;
}

// A key or a click may be handled long after it was made. While this exists, the modifier keys
// that came with it count as held.
class EventModifiers {
public:
    explicit EventModifiers(uint16_t keyFlags); // KC_
    ~EventModifiers();
    EventModifiers(const EventModifiers&) = delete;
    EventModifiers& operator=(const EventModifiers&) = delete;
};

// On the screen. For a click that is handled when the pointer has moved on, where the button was let go.
POINTL PointerPlace();

} // namespace shell
