// The boundary between the platform's windows and the viewer. Here, y coordinates are flipped and all errors
// are caught.
//
// A rectangle has the same pixels on both sides, because it never includes its edges with the greater
// coordinates. Row y of the viewer is row height - 1 - y of the platform.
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

// Calls `work`, which handles a message, and returns its result. If `work` raises an error, shows the error
// and returns 0.
template <class Work> MRESULT AnswerSafely(Work&& work) {
    MRESULT answer = 0;
    if (const RTErrorCode error = RTTry([&] { answer = work(); }))
        RTIgnoreErrors([&] { UIAlertError(kAlertContextNone, error); });
    return answer;
}

// While this object exists, the viewer treats the modifier keys in `keyFlags` as pressed. They were held when
// the user typed or clicked, but may have been released since. Once a drag has begun, only keys that are
// still pressed count.
class EventModifiers {
public:
    explicit EventModifiers(uint16_t keyFlags); // KC_ flags
    ~EventModifiers();
    EventModifiers(const EventModifiers&) = delete;
    EventModifiers& operator=(const EventModifiers&) = delete;
};

// Returns the position of the pointer on the screen. If the button of the current click was already released,
// returns the position of the release.
POINTL PointerPlace();

} // namespace shell
