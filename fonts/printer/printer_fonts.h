// Sends fonts to a PostScript printer.
//
// Each font is sent as a new Type 1 program, with the glyphs that the screen shows and the codes and widths
// of the document. All PostScript printers accept this, and no code from the document's font runs on the
// printer. Most glyphs of Type 1 and compact fonts keep their hints.
#pragma once

#include "fonts/pdfont.h"

#include <array>
#include <string>

struct RTStm;

struct FSDownloadRequest {
    RTStm* output;
    char name[64]; // the name that the font will have on the printer
};

// The results of VelxFSDownloadPSFont.
inline constexpr int32_t kDownloaded = 0;
inline constexpr int32_t kDownloadedForAnyEncoding = 1; // any encoding can be used with the font
inline constexpr int32_t kDownloadNoServer = 3;         // the font is composite, or no program can draw it
inline constexpr int32_t kDownloadFailed = 4;           // an error, or a Type 3 font
VELX_API int32_t VelxFSDownloadPSFont(PDFont* font, FSDownloadRequest* request);

// Sends a part of a composite font as a simple font with 256 codes. For each of these codes, `codes` has the
// code of the composite font that shows the same glyph, or an empty string if there is no glyph. Errors of
// the stream are raised.
using FSCodeTable = std::array<std::string, 256>;
void FSDownloadGlyphs(PDFont* font, const FSCodeTable& codes, const char* name, RTStm* output);

// Whether two simple fonts can use the same font program on the printer.
bool FSFontsPrintAlike(PDFont* one, PDFont* other);

// Returns the name that the printer's own fonts probably have for a glyph of the document's font. This is the
// usual name of the character, for example "eacute" for "uni00E9" and "eacute.sc". If the character has no
// usual name, returns `glyph`.
//
// There is one exception. The installed substitute for `font` may have the character only as "uni2227", for
// example, and not as "logicaland". The function then returns "uni2227", because the printer's font is
// probably like the substitute.
std::string FSNameOnPrinter(PDFont* font, const char* glyph);

// Returns how to set the encoding of a font on the printer: with the names of the glyphs, not at all, or by
// translating the codes. `downloaded` is true if VelxFSDownloadPSFont has returned kDownloadedForAnyEncoding
// for the font.
inline constexpr int32_t kEncodeByNames = 1, kEncodeNot = 2, kEncodeByCodes = 3;
VELX_API int32_t VelxFSGetEncodingAction(PDFont* font, RTBool downloaded);

// Gets the name of the font program that draws `font` on the screen, and the style of `font` itself. Returns
// false if no program has been chosen yet.
inline constexpr uint32_t kStyleItalic = 1, kStyleBold = 2, kStyleRegular = 4;
VELX_API RTBool VelxFSGetPlatformFontInfo(PDFont* font, char* name, int32_t size, uint32_t* style);

VELX_API RTBool FSGetSystemRasterizerFlag(); // false, because the glyphs are drawn by our own engine
