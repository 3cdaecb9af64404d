// The look of controls: all boxes, texts, marks and focus frames are drawn here.
//
// Colors are 0xRRGGBB or SYSCLR_ numbers, which are in the table in colors.cpp.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <string>
#include <string_view>

namespace platform {

// Also a frame inside which another one is active.
inline bool LooksActive(HWND frame) {
    const HWND active = WinQueryActiveWindow();
    return active == frame || WinIsChild(active, frame);
}

class Font;

// Distances on a grid of 4 pixels.
inline constexpr int32_t kGrid = 4;
inline constexpr int32_t kRadius = 4;         // of boxes
inline constexpr int32_t kTextMargin = 8;     // beside a text in a box
inline constexpr int32_t kRowMargin = 4;      // over and under the text of a row
inline constexpr int32_t kMarkSize = 16;      // check boxes and radio buttons
inline constexpr int32_t kMinimumButton = 80; // width

// The font of a window, to measure texts without a presentation space.
class TextSize {
public:
    explicit TextSize(HWND window);
    int32_t Width(std::string_view text) const;     // "~" counts
    int32_t Character(std::string_view text) const; // of the first one
    int32_t height, ascender, average;

private:
    Font* font_;
    const int16_t* bytes_; // by character; -1 if it has two bytes
};
// How high a row or a field with one line of text is.
int32_t RowHeight(const TextSize& size);
int32_t FieldHeight(const TextSize& size);

std::string WithoutMnemonic(std::string text);
std::string TextOf(HWND window);

// A window's color: its own parameter, with `inherit` also that of its parents, else `standard`.
int32_t ColorOf(HWND window, uint32_t parameter, bool inherit, int32_t standard);
// What lies under a control that is not a box of its own.
int32_t GroundOf(HWND window);

enum class Arrow { Up, Down, Left, Right };

// Draws on a window, for WM_PAINT or on a presentation space of the caller's.
class Painter {
public:
    explicit Painter(HWND window); // begins painting; `stale` is what is to be painted
    Painter(HWND window, HPS space);
    ~Painter();
    Painter(const Painter&) = delete;

    void Fill(const RECTL& area, int32_t color) { WinFillRect(ps, &area, color); }
    // A line along the longer side, over a ground. Unlike a filled box it is equally thick everywhere.
    void Line(const RECTL& area, int32_t color);
    // With round corners and a border inside the rectangle.
    void Box(const RECTL& area, int32_t fill, int32_t border, int32_t thick = 1, int32_t radius = kRadius) {
        WinDrawRoundBox(ps, &area, radius, fill, border, thick);
    }
    void Disc(const RECTL& rect, int32_t fill, int32_t border, int32_t thick = 1);
    void Stroke(double x0, double y0, double x1, double y1, double width, int32_t color); // y upward
    void CheckMark(const RECTL& rect, int32_t color);
    void ArrowHead(const RECTL& rect, Arrow direction, int32_t color);
    // One line, in the middle of the height unless the flags (DT_) say otherwise. A text that
    // is too long ends in "...".
    void Text(const RECTL& rect, const std::string& text, int32_t color, uint32_t flags = DT_VCENTER);
    // Round a part of a control that has the focus.
    void Focus(const RECTL& rect);

    HPS ps;
    RECTL stale = {};
    RECTL rect = {}; // the whole window
    const HWND window;

private:
    template <class Distance> void Cover(const platform::Box& box, int32_t color, Distance distance);
    bool own_;
};

// The box of a field, a list or another control that texts are entered or chosen in.
void DrawField(Painter& painter, const RECTL& rect, bool focused, bool enabled, int32_t ground);

} // namespace platform
