// Functions with which the views draw. Colors are 0xRRGGBB.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/screen.h"

#include <string>
#include <vector>

class WPObject;

namespace platform::desktop {

inline constexpr int32_t kWhite = 0xFFFFFF, kLargeIcon = 32, kSmallIcon = 16;

int32_t Blend(int32_t ground, int32_t color, int32_t percent);
bool IsDark(int32_t color);
int32_t TextColorOn(int32_t ground);
int32_t AccentOn(int32_t ground);
inline bool Contains(const RECTL& rect, POINTL at) { return WinPtInRect(&rect, &at); }

inline constexpr int32_t kRadius = 4; // of round corners
void FillRounded(HPS ps, const RECTL& rect, int32_t color);
void DrawOutline(HPS ps, const RECTL& rect, int32_t color);
// Draws a small triangle. One coordinate of `direction` is 0, and the other is 1 or -1.
void DrawPointerMark(HPS ps, POINTL middle, POINTL direction, int32_t color);
void DrawObjectIcon(HPS ps, WPObject* object, POINTL corner, int32_t size); // a shadow gets a mark

int32_t WidthOf(HPS ps, std::string_view text);
int32_t LineHeight(HPS ps);
std::string Shortened(HPS ps, const std::string& text, int32_t width); // ends with "..." if it was too wide
// Breaks a title into two lines if it is too wide for one. If it is too long for both, the second line ends
// in "...". If another title would look the same, the second line shows where the two differ.
//
// `titles` are the titles of all icons. They must have been converted with the function Spelled, and then
// sorted.
std::pair<std::string, std::string> TwoLines(HPS ps, const std::string& title, int32_t width,
                                             const std::vector<std::string>& titles);
void DrawLine(HPS ps, const std::string& text, RECTL rect, int32_t color, uint32_t alignment = DT_LEFT);

void UseFontOf(HPS ps, HWND window);
void SetFont(HWND window, const std::string& font); // such as "9.Helv"; empty for the default one

} // namespace platform::desktop
