// Downloading fonts to a PostScript printer.
//
// Whatever draws a font on the screen, the printer gets a Type 1 program that is made for it: with the glyphs
// that the screen shows, under the document's codes and with the document's widths. Every PostScript printer
// accepts that, and no code from the document's font runs on it. Glyphs of Type 1 and compact programs keep
// their hints; all others are plain outlines.
#pragma once

#include "fonts/pdfont.h"

#include <array>
#include <string>

struct RTStm;

struct FSDownloadRequest {
    RTStm* output;
    char name[64]; // under which the printer will know the font
};

inline constexpr int32_t kDownloaded = 0;
inline constexpr int32_t kDownloadedForAnyEncoding = 1; // by glyph names
inline constexpr int32_t kDownloadNoServer = 3;         // a composite font, or the system has no fonts
inline constexpr int32_t kDownloadFailed = 4;           // also for a Type 3 font
VELX_API int32_t VelxFSDownloadPSFont(PDFont* font, FSDownloadRequest* request);

// For composite fonts: a font whose codes show what these codes of the document's font show; an empty one,
// nothing. Raises what the stream raises.
using FSCodeTable = std::array<std::string, 256>;
void FSDownloadGlyphs(PDFont* font, const FSCodeTable& codes, const char* name, RTStm* output);

// Whether the program for one simple font will do for the other.
bool FSFontsPrintAlike(PDFont* one, PDFont* other);

// The name that a font of the printer has for a glyph of the document's font, as far as the substitute for
// that font tells: "eacute" for "uni00E9" and "eacute.sc", but "uni2227", which the URW fonts do not call
// "logicaland".
std::string FSNameOnPrinter(PDFont* font, const char* glyph);

// What to do with the encoding of a font that the printer has. `downloaded`: with kDownloadedForAnyEncoding.
inline constexpr int32_t kEncodeByNames = 1, kEncodeNot = 2, kEncodeByCodes = 3;
VELX_API int32_t VelxFSGetEncodingAction(PDFont* font, RTBool downloaded);

// The name and style of the program that draws a font; false when none is bound.
inline constexpr uint32_t kStyleItalic = 1, kStyleBold = 2, kStyleRegular = 4;
VELX_API RTBool VelxFSGetPlatformFontInfo(PDFont* font, char* name, int32_t size, uint32_t* style);

VELX_API RTBool FSGetSystemRasterizerFlag(); // false: the glyphs are our own
