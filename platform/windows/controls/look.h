// Draws the parts of controls: boxes, texts, check marks, arrows and focus frames.
//
// A color is 0xRRGGBB or a SYSCLR_ constant (colors.cpp).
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

inline bool LooksActive(HWND frame) {
    const HWND active = WinQueryActiveWindow();
    return active == frame || WinIsChild(active, frame);
}

class Font;

// Distances in units (logical pixels), all multiples of kGrid.
inline constexpr int32_t kGrid = 4;
inline constexpr int32_t kRadius = 4;         // corner radius of boxes
inline constexpr int32_t kTextMargin = 8;     // left and right of a text in a box
inline constexpr int32_t kRowMargin = 4;      // vertical space around the text of a row
inline constexpr int32_t kMarkSize = 16;      // size of check boxes and radio buttons
inline constexpr int32_t kMinimumButton = 80; // least width of a push button

// Measures texts in the font of a window, without a presentation space.
class TextSize {
public:
    explicit TextSize(HWND window);
    int32_t Width(std::string_view text) const; // includes the width of each "~"
    // Returns the width of the first character. An alias, which stands for a text that the code page cannot
    // express, counts as one character.
    int32_t Character(std::string_view text) const;
    int32_t height, ascender, average;

private:
    Font* font_;
    const int16_t* bytes_; // widths of ASCII characters; -1 for all others
};
int32_t RowHeight(const TextSize& size);
int32_t FieldHeight(const TextSize& size);

std::string WithoutMnemonic(std::string text);
std::string TextOf(HWND window);

// Returns the color in the presentation parameter `parameter` of a window, or `standard` if the window has
// none. If `inherit` is true, the color can also come from a window around it.
int32_t ColorOf(HWND window, uint32_t parameter, bool inherit, int32_t standard);
// Returns the background color for a control without a box of its own, such as a static text.
int32_t GroundOf(HWND window);

enum class Arrow { Up, Down, Left, Right };

// Draws on a window, either in response to WM_PAINT, or in a presentation space that the caller provides.
class Painter {
public:
    explicit Painter(HWND window); // for WM_PAINT; `stale` becomes the area to be painted
    Painter(HWND window, HPS space);
    ~Painter();
    Painter(const Painter&) = delete;

    void Fill(const RECTL& area, int32_t color) { WinFillRect(ps, &area, color); }
    // Draws a horizontal or vertical line that fills `area`. Unlike with Fill, the thickness in pixels does
    // not depend on the position if the screen has a fractional scale, such as 1.5.
    void Line(const RECTL& area, int32_t color);
    // Draws a box with round corners. The border lies inside the rectangle.
    void Box(const RECTL& area, int32_t fill, int32_t border, int32_t thick = 1, int32_t radius = kRadius) {
        WinDrawRoundBox(ps, &area, radius, fill, border, thick);
    }
    void Disc(const RECTL& rect, int32_t fill, int32_t border, int32_t thick = 1);
    void Stroke(double x0, double y0, double x1, double y1, double width, int32_t color); // y counts upward
    void CheckMark(const RECTL& rect, int32_t color);
    void ArrowHead(const RECTL& rect, Arrow direction, int32_t color);
    // Draws a text. Without DT_WORDBREAK, it is one line, which ends in "..." if it is too long. This line is
    // centered vertically unless `flags` has DT_BOTTOM. With DT_WORDBREAK, the text is centered vertically
    // only if `flags` has DT_VCENTER, too.
    void Text(const RECTL& rect, const std::string& text, int32_t color, uint32_t flags = DT_VCENTER);
    // Draws a thin frame, which shows the user that this part of the control has the focus.
    void Focus(const RECTL& rect);

    HPS ps;
    RECTL stale = {};
    RECTL rect = {}; // the whole window
    const HWND window;

private:
    template <class Distance> void Cover(const platform::Box& box, int32_t color, Distance distance);
    bool own_;
};

// Draws the box of an entry field or a similar control. If `enabled` is true, the box is filled with the
// color `ground`.
void DrawField(Painter& painter, const RECTL& rect, bool focused, bool enabled, int32_t ground);

} // namespace platform
