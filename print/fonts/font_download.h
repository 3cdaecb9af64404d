// Sends font programs to a printer, each only once in a job unless WFClearDownloadedFontList is called.
//
//     const WFOutputTarget printer = {SendRawData, job};
//     WFBeginFontDownloading(&printer, presentationSpace);
//     PDDocPrintPages(&client);    // whose downloadFont calls WFDownloadPostScriptFont
//     WFEndFontDownloading();
//
// There is one job at a time. Names are not case-sensitive.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

struct PDFont;
struct PDGraphic;

// The destination of font programs. The procedure gets at most 2048 bytes and returns how many it accepted.
struct WFOutputTarget {
    int32_t (*write)(void* bytes, int32_t length, RTWord clientData);
    RTWord clientData;
};

// Begins a job whose font programs go to `target`, which is copied. The standard fonts in the printer of
// `presentationSpace` (0 if there is none) count as downloaded. Returns false if memory is short.
VELX_API RTBool WFBeginFontDownloading(const WFOutputTarget* target, uint32_t presentationSpace);
VELX_API RTBool WFEndFontDownloading();

// Sends the program of `font` if the printer needs it. Returns false if that fails.
VELX_API RTBool WFDownloadPostScriptFont(PDFont* font, RTAtom unusedType);
// Returns how to define the encoding of `font`: a value for PDPrintClient::encodingKind.
VELX_API int32_t WFGetEncodingType(PDFont* font, int32_t unused);

inline constexpr int16_t kDownloadedByNames = 1; // a flag: any encoding can be defined by glyph names
VELX_API RTBool WFDownloadedFontAdd(const char* name, int16_t flags);
VELX_API RTBool WFHasFontBeenDownloaded(const char* name);
VELX_API void WFClearDownloadedFontList(); // also forgets the built-in fonts

VELX_API RTBool WFDontDownloadPSFont(const char* name);
VELX_API RTBool WFFontShouldNotBeDownloaded(const char* name);

// No printer driver accepts TrueType fonts, so WFDriverIsTTFontDownloadable returns false, and
// WFDownloadSubsetTTFont sends nothing.
VELX_API RTBool WFDriverIsTTFontDownloadable(PDFont* font);
VELX_API RTBool WFDownloadSubsetTTFont(PDFont* font, PDGraphic* text);
