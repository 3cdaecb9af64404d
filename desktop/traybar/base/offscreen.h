// Small drawing helpers, off-screen drawing, and the animations that show such a picture in a window.
#pragma once

#include "platform/windows/types.h"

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

// A bitmap with a presentation space that draws on it in the font of a window.
class Offscreen {
public:
    Offscreen() = default;
    ~Offscreen() { Delete(); }
    Offscreen(const Offscreen&) = delete;
    Offscreen& operator=(const Offscreen&) = delete;

    // Replaces the bitmap by a black one that has all colors. Reports a failure.
    bool CreateBitmap(HWND window, int32_t width, int32_t height);
    void Delete();

    explicit operator bool() const { return bitmap_ != 0; }
    HPS Space() const { return ps_; }
    HBITMAP Bitmap() const { return bitmap_; }

private:
    HDC device_ = 0;
    HPS ps_ = 0;
    HBITMAP bitmap_ = 0;
};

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
