// Start and end of the font services, and information about the font programs that draw text.
#pragma once

#include "fonts/pdfont.h"

VELX_API void RegisterFontServers(); // called when the program starts
void FSInitialize();                 // creates the caches; called automatically when they are needed
void FSShutdown();                   // no font may be in use at this time
// Sets the sizes of the caches for glyphs and their programs (charstrings), and the size of the largest glyph
// that is cached, in bytes. Sizes that are smaller than the current ones have no effect. Larger sizes empty
// the caches, so do not call this while a page is being drawn.
void FSRaiseCacheLimits(int32_t glyphs, int32_t charStrings, int32_t largestGlyph);

// Flags for the font program that draws a font. FSGetFontInfo returns their sum.
inline constexpr int32_t kFontInfoSubstitute = 1;
inline constexpr int32_t kFontInfoEmbedded = 2; // the program is embedded in the document
inline constexpr int32_t kFontInfoAdjusted = 4; // a substitute that is adapted to the widths in the document
inline constexpr int32_t kFontInfoCID = 8;
// Returns the flags of the font program that draws `font`, or 0 if none has been chosen yet. `name` and
// `kind` get the name and the kind of this program. The kind is a font type, such as TrueType.
VELX_API int32_t FSGetFontInfo(PDFont* font, char* name, int32_t size, RTAtom* kind);

// Stores the advance width of the first glyph in a text, in ems. This is the width of the glyph that is
// drawn, which can differ from the width in the document. Returns false if there is no such glyph.
VELX_API RTBool FSGetGlyphWidth(PDFont* font, const uint8_t* codes, int32_t length, Fixed* width);
