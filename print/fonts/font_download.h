// Which fonts the printer has during a job, so that each program is sent at most once.
//
//     const WFOutputTarget printer = {SendRawData, job};
//     WFBeginFontDownloading(&printer, presentationSpace);
//     PDDocPrintPages(&client);    // whose downloadFont calls WFDownloadPostScriptFont
//     WFEndFontDownloading();
//
// There is one job at a time. Names are compared without regard to case.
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

// The standard fonts that are built into the printer of the presentation space (0 if none) count
// as downloaded. The target is copied. False: memory is short, and no job is open.
VELX_API RTBool WFBeginFontDownloading(const WFOutputTarget* target, uint32_t presentationSpace);
VELX_API RTBool WFEndFontDownloading();

// True when the printer has the font now, or needs none; false when it could not be sent.
VELX_API RTBool WFDownloadPostScriptFont(PDFont* font, RTAtom unusedType);
// For PDPrintClient::encodingKind.
VELX_API int32_t WFGetEncodingType(PDFont* font, int32_t unused);

inline constexpr int16_t kDownloadedByNames = 1; // a flag: the font takes any encoding by glyph names
VELX_API RTBool WFDownloadedFontAdd(const char* name, int16_t flags);
VELX_API RTBool WFHasFontBeenDownloaded(const char* name);
VELX_API void WFClearDownloadedFontList(); // the built-in fonts are forgotten too

VELX_API RTBool WFDontDownloadPSFont(const char* name);
VELX_API RTBool WFFontShouldNotBeDownloaded(const char* name);

// No printer driver takes TrueType fonts, whole or in part: the first returns false, and the second
// goes through the text and sends nothing.
VELX_API RTBool WFDriverIsTTFontDownloadable(PDFont* font);
VELX_API RTBool WFDownloadSubsetTTFont(PDFont* font, PDGraphic* text);
