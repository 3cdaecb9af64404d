// Text in the fonts of the interface, which the host supplies.
//
// Texts are bytes in the process code page. A text is exactly as wide as the sum of its
// characters' widths, so what is measured is what is drawn, in parts or as a whole.
#pragma once

#include "platform/windows/drawing/device.h"

struct FONTMETRICS {
    char szFacename[64];
    int32_t lEmHeight;        // the size
    int32_t lMaxAscender;     // from the base line up
    int32_t lMaxDescender;    // and down
    int32_t lExternalLeading; // free space between lines
    int32_t lAveCharWidth;
    int32_t lMaxBaselineExt; // ascender and descender
    int32_t lMatch;          // stands for exactly this font
    uint16_t fsSelection;    // FATTR_SEL_
    uint16_t fsDefn;         // FM_DEFN_OUTLINE: any size
};
enum : uint16_t { FM_DEFN_OUTLINE = 1 };
enum : uint16_t { FATTR_SEL_ITALIC = 1, FATTR_SEL_BOLD = 2 };

struct FATTRS {
    char szFacename[64];
    int32_t lMatch; // 0: by name
    int32_t lMaxBaselineExt;
    uint16_t fsSelection;
    uint16_t usCodePage;
};

// The fonts of a face, or of all faces. Copies up to `count` and returns how many there are.
VELX_API int GpiQueryFonts(HPS ps, const char* face, FONTMETRICS* fonts, int count);
VELX_API bool GpiQueryFontMetrics(HPS ps, FONTMETRICS* metrics); // of the font in use

// Makes a font under a number of the caller's, 1 to 254. FONT_DEFAULT: a stand-in.
enum FontMatch { FONT_ERROR = 0, FONT_DEFAULT = 1, FONT_MATCH = 2 };
VELX_API FontMatch GpiCreateLogFont(HPS ps, const char name[8], int32_t id, const FATTRS* attributes);
VELX_API bool GpiDeleteSetId(HPS ps, int32_t id); // -1: all of them
VELX_API bool GpiSetCharSet(HPS ps, int32_t id);  // 0: the font of the window

// The size of outline fonts, in pixels.
VELX_API bool GpiSetCharBox(HPS ps, int32_t width, int32_t height);
VELX_API bool GpiQueryCharBox(HPS ps, int32_t* width, int32_t* height);

// The box of a text that starts at (0, 0) on the base line: its corners, and where the
// next text goes on.
enum { TXTBOX_TOPLEFT, TXTBOX_BOTTOMLEFT, TXTBOX_TOPRIGHT, TXTBOX_BOTTOMRIGHT, TXTBOX_CONCAT, TXTBOX_COUNT };
VELX_API bool GpiQueryTextBox(HPS ps, int32_t length, const char* text, int32_t count, POINTL* box);

VELX_API bool GpiCharString(HPS ps, int32_t length, const char* text); // at the current position
VELX_API bool GpiCharStringAt(HPS ps, const POINTL* at, int32_t length, const char* text);

// Text in a rectangle. Length -1: up to the zero byte. Returns how many bytes were drawn: one
// line, or with DT_WORDBREAK as many lines as fit.
enum : uint32_t {
    DT_LEFT = 0x0,
    DT_QUERYEXTENT = 0x1, // draws nothing; the rectangle becomes what the text takes
    DT_TEXTATTRS = 0x40,  // in the colors of the presentation space
    DT_CENTER = 0x100,
    DT_RIGHT = 0x200,
    DT_VCENTER = 0x400,
    DT_BOTTOM = 0x800,
    DT_MNEMONIC = 0x1000, // "~" underlines the next character
    DT_WORDBREAK = 0x2000,
    DT_ERASERECT = 0x8000, // fills the rectangle first
};
VELX_API int32_t WinDrawText(HPS ps, int32_t length, const char* text, RECTL* rect, int32_t color,
                             int32_t backColor, uint32_t flags);

// The next character of a text, and its upper case form by code page.
VELX_API const char* WinNextChar(const char* text);
VELX_API void WinUpper(char* text);
