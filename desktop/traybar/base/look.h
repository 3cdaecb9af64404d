// The colors of the bar and its menus.
#pragma once

#include "platform/windows/drawing/drawing.h"
#include "platform/windows/screen.h"

namespace traybar {

inline constexpr int32_t kBarColor = SYSCLR_RESTINGTITLE;
inline constexpr int32_t kPressedColor = SYSCLR_BUTTONPRESSED;
inline constexpr int32_t kMenuColor = kBarColor;
inline constexpr int32_t kFieldColor = SYSCLR_WINDOW; // the background of a gauge or a graph

inline constexpr int32_t kTextColor = SYSCLR_WINDOWTEXT;
inline constexpr int32_t kInactiveTextColor = SYSCLR_DISABLEDTEXT;
inline constexpr int32_t kAccentColor = SYSCLR_HILITEBACKGROUND;
inline constexpr int32_t kAccentTextColor = SYSCLR_HILITEFOREGROUND;

inline constexpr int32_t kLightEdgeColor = SYSCLR_BUTTONLIGHT;
inline constexpr int32_t kLineColor = SYSCLR_LINE; // the right and bottom edges of a raised widget
inline constexpr int32_t kReliefLight = CLR_WHITE; // the frame, lines and inactive texts of menus
inline constexpr int32_t kReliefGray = CLR_DARKGRAY;
inline constexpr int32_t kReliefDark = CLR_BLACK;
// The color for the border of a gauge or a graph, and for the left and top edges of a pressed widget.
inline constexpr int32_t kBorderColor = SYSCLR_FIELDBORDER;

} // namespace traybar
