// Fonts on their way to a PostScript printer.
#pragma once

#include "fonts/pdfont.h"

struct RTStm;

struct FSDownloadRequest {
    RTStm* output;
    char name[64]; // under which the printer will know the font
};

inline constexpr int32_t kDownloaded = 0, kDownloadedForAnyEncoding = 1;
inline constexpr int32_t kDownloadNoServer = 3, kDownloadFailed = 4;

// Writes the program that draws a font as PostScript text. 0 or 1: done, where 1 says that the
// printer's font can be given any encoding by glyph names; 3: no server can write this kind of
// program; 4: a Type 3 font, or it failed.
VELX_API int32_t VelxFSDownloadPSFont(PDFont* font, FSDownloadRequest* request);

// What to do with the encoding of a font that the printer has. `downloaded`: the result above was 1.
inline constexpr int32_t kEncodeByNames = 1, kEncodeNot = 2, kEncodeByCodes = 3;
VELX_API int32_t VelxFSGetEncodingAction(PDFont* font, RTBool downloaded);

// The name and style of the program that draws a font; false when none is bound.
inline constexpr uint32_t kStyleItalic = 1, kStyleBold = 2, kStyleRegular = 4;
VELX_API RTBool VelxFSGetPlatformFontInfo(PDFont* font, char* name, int32_t size, uint32_t* style);

VELX_API RTBool FSGetSystemRasterizerFlag(); // false: the glyphs are our own
