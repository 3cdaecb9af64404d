// Text in the fonts of the user interface, which come from the host.
//
// Texts are bytes in the process's code page. The width of a text is the sum of its characters' widths,
// whether it is drawn as a whole or in parts.
#pragma once

#include "platform/windows/drawing/device.h"

struct FONTMETRICS {
    char szFacename[64];
    int32_t lEmHeight;        // the size of the font
    int32_t lMaxAscender;     // the height above the base line
    int32_t lMaxDescender;    // the height below the base line
    int32_t lExternalLeading; // free space between lines
    int32_t lAveCharWidth;
    int32_t lMaxBaselineExt; // the sum of ascender and descender
    int32_t lMatch;          // identifies this font in FATTRS
    uint16_t fsSelection;    // FATTR_SEL_ flags
    uint16_t fsDefn;         // FM_DEFN_OUTLINE: can have any size
};
enum : uint16_t { FM_DEFN_OUTLINE = 1 };
enum : uint16_t { FATTR_SEL_ITALIC = 1, FATTR_SEL_BOLD = 2 };

struct FATTRS {
    char szFacename[64];
    int32_t lMatch; // from FONTMETRICS; 0: search by name
    int32_t lMaxBaselineExt;
    uint16_t fsSelection;
    uint16_t usCodePage;
};

// Describes the fonts of a face, or those of all standard faces if `face` is null. Copies up to `count`
// descriptions to `fonts`. Returns the number of all these fonts, even if it is larger than `count`.
VELX_API int GpiQueryFonts(HPS ps, const char* face, FONTMETRICS* fonts, int count);
VELX_API bool GpiQueryFontMetrics(HPS ps, FONTMETRICS* metrics); // of the selected font

// Creates a font with the number `id`, from 1 to 254. Returns FONT_DEFAULT if the host lacks the font and
// another one replaces it.
enum FontMatch { FONT_ERROR = 0, FONT_DEFAULT = 1, FONT_MATCH = 2 };
VELX_API FontMatch GpiCreateLogFont(HPS ps, const char name[8], int32_t id, const FATTRS* attributes);
VELX_API bool GpiDeleteSetId(HPS ps, int32_t id); // -1 deletes all fonts
VELX_API bool GpiSetCharSet(HPS ps, int32_t id);  // 0 selects the font of the window

// These functions set and return the size of the font, in units (logical pixels).
VELX_API bool GpiSetCharBox(HPS ps, int32_t width, int32_t height);
VELX_API bool GpiQueryCharBox(HPS ps, int32_t* width, int32_t* height);

// Measures a text that starts at (0, 0) on the base line. Stores the corners of the box around it, and the
// point at which the next text continues (TXTBOX_CONCAT).
enum { TXTBOX_TOPLEFT, TXTBOX_BOTTOMLEFT, TXTBOX_TOPRIGHT, TXTBOX_BOTTOMRIGHT, TXTBOX_CONCAT, TXTBOX_COUNT };
VELX_API bool GpiQueryTextBox(HPS ps, int32_t length, const char* text, int32_t count, POINTL* box);

VELX_API bool GpiCharString(HPS ps, int32_t length, const char* text); // draws at the current position
VELX_API bool GpiCharStringAt(HPS ps, const POINTL* at, int32_t length, const char* text);

// The flags of WinDrawText.
enum : uint32_t {
    DT_LEFT = 0x0,
    DT_QUERYEXTENT = 0x1, // draws nothing, but stores the box around the text in `rect`
    DT_TEXTATTRS = 0x40,  // uses the colors of the presentation space
    DT_CENTER = 0x100,
    DT_RIGHT = 0x200,
    DT_VCENTER = 0x400,
    DT_BOTTOM = 0x800,
    DT_MNEMONIC = 0x1000, // removes the first "~", and underlines the next character
    DT_WORDBREAK = 0x2000,
    DT_ERASERECT = 0x8000, // fills the rectangle first
};
// Draws text in a rectangle: one line, or with DT_WORDBREAK as many lines as fit. If `length` is -1, the text
// ends with a zero byte. Returns the number of characters that were drawn.
VELX_API int32_t WinDrawText(HPS ps, int32_t length, const char* text, RECTL* rect, int32_t color,
                             int32_t backColor, uint32_t flags);

// These functions expect `text` in the process code page, in which a character can have two bytes.
VELX_API const char* WinNextChar(const char* text);
VELX_API void WinUpper(char* text);
