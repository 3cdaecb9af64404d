// The handles and small values that all of the viewer shares.
//
// Device space has whole pixels; h grows to the right and v downwards.
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"
#include "support/types.h"

struct DRWPort;
struct PDDoc;
struct PDPage;

struct UIAnnotHandler;
struct UIApp;
struct UICanvas;
struct UIDoc;
struct UIMenu;
struct UIMenubar;
struct UIMenuItem;
struct UIPageView;
struct UIRegion;
struct UITool;
struct UIToolBar;
struct UIToolButton;
struct UIView;
struct UIWindow;

// A rectangle of pixels. It contains the points with left <= h < right and top <= v < bottom.
struct UIRect {
    int16_t left, top, right, bottom;
    friend bool operator==(const UIRect&, const UIRect&) = default;
};
struct UIRect32 {
    int32_t left, top, right, bottom;
    friend bool operator==(const UIRect32&, const UIRect32&) = default;
};

// This record is defined in docmodel/navigation/annotations.h.
struct PDColorSpec;

namespace viewer {
// The number of one of the viewer's texts. The numbers themselves are listed in texts.h. So when a text is
// added, only the files that include texts.h must be compiled again.
enum TextId : int32_t;
}

// Handles of the shell for pointer shapes and icons.
using UICursor = RTWord;
using UIIcon = RTWord;

enum UIZoomType : uint8_t { kZoomFixed, kZoomFitPage, kZoomFitWidth, kZoomFitHeight, kZoomFitVisible };

enum UILayoutMode : uint8_t {
    kLayoutDefault,
    kLayoutSinglePage,
    kLayoutOneColumn,
    kLayoutTwoColumnsLeft,  // the first page is on the left
    kLayoutTwoColumnsRight, // the first page is alone on the right
};

// Modifier keys. The shell reports Ctrl as both kModifierControl and kModifierOption.
inline constexpr int16_t kModifierShift = 1;
inline constexpr int16_t kModifierControl = 2;
inline constexpr int16_t kModifierCommand = 4;
inline constexpr int16_t kModifierOption = 8;
inline constexpr int16_t kModifierSpace = 16;
inline constexpr int16_t kModifierCapsLock = 32;

// The codes of special keys, such as Tab or the arrow keys. Any other key has the code of its character,
// converted from a signed byte: for example, 0x84 becomes 0xFF84.
enum UIKey : uint16_t {
    kKeyBackspace = 0x8005,
    kKeyTab = 0x8006,
    kKeyBackTab = 0x8007,
    kKeyNewline = 0x8008,
    kKeyEscape = 0x800F,
    kKeySpace = 0x8010,
    kKeyPageUp = 0x8011,
    kKeyPageDown = 0x8012,
    kKeyEnd = 0x8013,
    kKeyHome = 0x8014,
    kKeyLeft = 0x8015,
    kKeyUp = 0x8016,
    kKeyRight = 0x8017,
    kKeyDown = 0x8018,
    kKeyDelete = 0x801B,
    kKeyEnter = 0x801E,
};
