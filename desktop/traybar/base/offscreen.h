// Helpers for drawing: lines, the width of texts, off-screen bitmaps, and animations.
#pragma once

#include "platform/windows/drawing/offscreen.h"

#include <initializer_list>
#include <string_view>

namespace traybar {

// A presentation space for a whole window. The destructor releases it.
class WindowSpace {
public:
    explicit WindowSpace(HWND window);
    ~WindowSpace();
    WindowSpace(const WindowSpace&) = delete;
    WindowSpace& operator=(const WindowSpace&) = delete;
    operator HPS() const { return ps_; }

private:
    HPS ps_;
};

void DrawLines(HPS ps, int32_t color, std::initializer_list<POINTL> corners);
int32_t WidthOfText(HPS ps, std::string_view text);

// Creates a bitmap for off-screen drawing, with the font of `window`. If that fails, prints a message and
// returns an empty OffscreenBitmap.
platform::OffscreenBitmap PictureFor(HWND window, int32_t width, int32_t height);

// Flags for showing a menu or the bar. The kOpen flags place a menu above its anchor point, below it, or
// centered on it. They also give the direction in which a menu or the bar slides into view. The kReveal flags
// choose the animation of a menu.
enum : uint8_t {
    kOpenUpward = 0x01,
    kOpenDownward = 0x02,
    kOpenCentered = 0x04,
    kRevealScrolling = 0x08,
    kRevealDissolving = 0x10,
};

// Draws `bitmap` into `area`, whose lower left corner must be (0, 0), as an animation that shows `step` more
// rows each time. With kOpenUpward in `flags`, the picture rises from the lower edge of the area. With
// kOpenDownward, it comes down from the upper edge. With kOpenCentered, it grows from the middle.
//
// After each step, waits for `delay` milliseconds. If `delay` is between 1 and 31, waits for only 1 ms.
void ScrollReveal(HPS target, const RECTL& area, HBITMAP bitmap, uint8_t flags, uint32_t delay, int32_t step);
// Draws `bitmap` into `window` as an animation: in small squares, in random order.
void DissolveReveal(HWND window, HBITMAP bitmap);

} // namespace traybar
