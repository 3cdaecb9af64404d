// The viewer's queries about the machine and the user interface: keys, mouse, cursors, icons, texts, fonts,
// colors, units. The shell's system server answers them. If the server or the procedure is missing, the
// result is zero, null or an empty text, and buffers stay as they are, unless a comment says otherwise.
#pragma once

#include "viewer/base/types.h"

struct PDTimeRec;

struct UISystemServer {
    void (*openModelessAlert)(uint8_t kind);
    void (*closeModelessAlert)();
    int32_t (*getModifiers)();
    RTBool (*mouseIsStillDown)();
    void (*beep)(int32_t kind);
    UICursor (*getStandardCursor)(int32_t id);
    void (*setCursor)(UICursor cursor);
    UICursor (*getCursor)();
    UIIcon (*getStandardIcon)(int32_t id);
    RTBool (*getErrorString)(RTErrorCode error, char* buffer, int32_t size);
    void (*getContext)(int32_t context, char* buffer, int32_t size);
    void (*getString)(int32_t id, char* buffer, int32_t size);
    void (*getProductName)(char* buffer, int32_t size);
    void (*getCompany)(char* buffer, int32_t size);
    void (*getAuthorName)(char* buffer, int32_t size);
    void (*getMediaSize)(Fixed* width, Fixed* height);
    char* (*allocTimeString)(const PDTimeRec* time);
    int32_t (*getMetric)(uint8_t metric);
    // The string that this procedure stores in `name` must remain valid as long as the program runs.
    void (*getFont)(RTAtom id, int32_t encoding, const char** name, int32_t* size, int32_t* style);
    int32_t (*getFontEncoding)(const char* name);
    char (*getSystemRadix)();
    int32_t (*getDoubleClickRate)();
    RTBool (*useLargeIcons)();
};
VELX_API void UISystemRegisterServer(const UISystemServer* server); // only the pointer is kept

// --- Keys and mouse ---------------------------------------------------------------

VELX_API int32_t UISysGetModifiers();
VELX_API RTBool UISysShiftKeyIsDown();
VELX_API RTBool UISysCommandKeyIsDown();
VELX_API RTBool UISysOptionKeyIsDown();
VELX_API RTBool UISysMouseIsStillDown();
VELX_API int32_t UISysGetDoubleClickRate(); // in ticks; 30 by default
VELX_API void UISysBeep(int32_t kind);

// --- Cursors and icons ------------------------------------------------------------

inline constexpr int32_t kCursorArrow = 0;
inline constexpr int32_t kCursorWait = 1112;

VELX_API UICursor UISysGetStandardCursor(int32_t id);
VELX_API UICursor UISysGetCursor();
VELX_API void UISysSetCursor(UICursor cursor); // also clears the help line
VELX_API void UISysSetCursorID(int32_t id, RTBool clearHelp);

// Returns the icon with the number `id`, which is one of viewer::StandardIcon (icons.h) or the number of a
// bitmap in the language library.
VELX_API UIIcon UISysGetStandardIcon(int32_t id);
VELX_API RTBool UISysUseLargeIcons(); // by default, whether scroll bars are thicker than 14 pixels

inline constexpr uint8_t kMetricScrollBar = 0; // the thickness of scroll bars
VELX_API int32_t UISysGetMetric(uint8_t metric);

VELX_API void UISysOpenModelessAlert(uint8_t kind);
VELX_API void UISysCloseModelessAlert();

// --- Texts (see also strings.h) ---------------------------------------------------

inline constexpr int32_t kNoString = -1; // the empty text
VELX_API void UISysGetString(viewer::TextId id, char* buffer, int32_t size);
VELX_API char* UISysAllocString(viewer::TextId id); // must be released with RTfree
VELX_API RTBool UISysStringEquals(const char* text, viewer::TextId id);

VELX_API RTBool UIGetErrorString(RTErrorCode error, char* buffer, int32_t size);
VELX_API void UISysGetContext(int32_t context, char* buffer, int32_t size); // `context` is a UIAlertContext
VELX_API void UISysGetProductName(char* buffer, int32_t size);
VELX_API void UISysGetCompany(char* buffer, int32_t size);
VELX_API void UISysGetAuthorName(char* buffer, int32_t size);
VELX_API char* UISysAllocTimeStringFromTimeRec(const PDTimeRec* time); // must be released with RTfree

// --- Fonts ------------------------------------------------------------------------

inline constexpr int32_t kAnyEncoding = -1;

// Returns the name, size and style of the font for a purpose, which the atom `id` names. The default is 10
// point Helvetica.
VELX_API void UISysGetFont(RTAtom id, int32_t encoding, const char** name, int32_t* size, int32_t* style);
VELX_API int32_t UISysGetFontEncoding(const char* name);

// --- Colors -----------------------------------------------------------------------

enum UISysColor : uint8_t {
    kColorBlack,
    kColorFace,
    kColorShadow,
    kColorText,
    kColorTrack, // the track of scroll bars, and pressed buttons
    kColorFrame,
    kColorHighlight,
    kNumSysColors
};

inline constexpr int16_t kSpaceRGB = 1; // the color space of a PDColorSpec

// Returns a color of the user interface, or black if there is no such index.
VELX_API const PDColorSpec* UISysGetColor(uint8_t index);

// --- Numbers ----------------------------------------------------------------------

VELX_API char UISysGetSystemRadix(); // the decimal separator; '.' by default
VELX_API void UISysFixedToSystemCString(Fixed value, char* buffer, int32_t size, int16_t decimals);
VELX_API Fixed UISysSystemCStringToFixed(char* text); // replaces the separator in `text` by a point

enum UIUnit : uint8_t { kUnitPoints, kUnitInches, kUnitMillimeters };
VELX_API Fixed UISysConvertUnits(Fixed value, uint8_t from, uint8_t to); // an unknown unit counts as points
VELX_API void UISysGetMediaSize(Fixed* width, Fixed* height);

namespace viewer {
void StoreSystemColor(uint8_t index, const PDColorSpec& color);
}
