// Start-up and shutdown of the font services, and information about the programs that draw fonts.
#pragma once

#include "fonts/pdfont.h"

VELX_API void RegisterFontServers(); // at the program's start
void FSInitialize();                 // makes the caches; called automatically when text is drawn earlier
void FSShutdown();                   // no font may be in use
// Bytes for glyphs and charstrings, and for the largest glyph that is kept. Only between pages.
void FSRaiseCacheLimits(int32_t glyphs, int32_t charStrings, int32_t largestGlyph);

// Which program draws a font. Copies its name, stores its kind (an atom such as TrueType), and
// returns the sum of:
inline constexpr int32_t kFontInfoSubstitute = 1;
inline constexpr int32_t kFontInfoEmbedded = 2; // it came with the document
inline constexpr int32_t kFontInfoAdjusted = 4; // a substitute, made to fit the document's widths
inline constexpr int32_t kFontInfoCID = 8;
// 0 for a font that was not bound to a program.
VELX_API int32_t FSGetFontInfo(PDFont* font, char* name, int32_t size, RTAtom* kind);

// How wide the glyph is that is drawn for the first code of a text, in ems. False when there is none.
VELX_API RTBool FSGetGlyphWidth(PDFont* font, const uint8_t* codes, int32_t length, Fixed* width);
