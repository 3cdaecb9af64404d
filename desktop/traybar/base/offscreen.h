// Small drawing helpers, off-screen drawing, and the animations that show such a picture in a window.
#pragma once

#include "platform/windows/drawing/offscreen.h"

#include <initializer_list>
#include <string_view>

namespace traybar {

// A presentation space on all of a window.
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

// A picture that is drawn in the font of a window. Reports a failure.
platform::OffscreenBitmap PictureFor(HWND window, int32_t width, int32_t height);

// On which side of its anchor point a menu opens, and how it or the bar appears.
enum : uint8_t {
    kOpenUpward = 0x01,
    kOpenDownward = 0x02,
    kOpenCentered = 0x04,
    kRevealScrolling = 0x08,
    kRevealDissolving = 0x10,
};

// Draws the bitmap into an area that begins at (0, 0), `step` more rows at a time. A delay below 32 is
// a moment between two steps; from there on it counts milliseconds.
void ScrollReveal(HPS target, const RECTL& area, HBITMAP bitmap, uint8_t flags, uint32_t delay, int32_t step);
// Draws it into the window in small cells, in random order.
void DissolveReveal(HWND window, HBITMAP bitmap);

} // namespace traybar
