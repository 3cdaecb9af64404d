// For plug-ins that print by themselves. The viewer prints with shell/print, which is a client of
// print/print.h.
//
// A small PostScript driver for clients outside the shell: UIPrintPages walks a range of pages and
// calls the client at fixed points, and the client puts its job together from the pieces below.
#pragma once

#include "docmodel/docmodel_api.h"
#include "support/files/stream.h"
#include "viewer/base/types.h"

struct UIPrintClient;
using UIPrintProc = void (*)(UIPrintClient* client);

struct UIPrintProcSets {
    RTBool pdf, text, image, imageB, imageC, imageI;
};

struct UIPrintClient {
    PDDoc* doc = nullptr;
    int32_t firstPage = 0, lastPage = 0; // indices; the last may be kLastPage
    int32_t fitToPage = 0;               // not 0: the prolog has the procedure set for it
    int32_t psLevel = 1;
    int16_t notificationOption = 0;

    // Set by the driver.
    UIPrintProcSets needed = {};
    int32_t pageIndex = 0;
    PDPage* page = nullptr;

    RTStm* stm = nullptr;            // where the pieces are written; closed at the end of the job
    RTStmClientProc write = nullptr; // if set, `stm` is opened over it, with the client as its data

    // For the prolog. The numbers are those of print/procsets/procsets.h.
    void (*writeText)(UIPrintClient* client, const char* text) = nullptr;
    void (*emitProcSet)(UIPrintClient* client, int32_t number) = nullptr;

    UIPrintProc emitPage = nullptr;
    UIPrintProc beginDocument = nullptr, endDocument = nullptr;
    UIPrintProc beginPage = nullptr, endPage = nullptr;
    PDFontEnumProc emitFont = nullptr, emitEncoding = nullptr; // with the client as their data
    UIPrintProc beforePage = nullptr;

    RTBool canceled = false; // then neither the page nor the document is ended
    RTBool (*cancelTest)(UIPrintClient* client) = nullptr;
};

// An error ends the job and is shown, not raised.
VELX_API void UIPrintPages(UIPrintClient* client);

// Fills `needed` from what the pages and their annotations declare. An unknown name means all sets.
VELX_API void UIGetNeededProcSets(UIPrintClient* client);

VELX_API void UIPrintEmitString(UIPrintClient* client, const char* text);
VELX_API void UIPrintEmitProlog(UIPrintClient* client);
VELX_API void UIPrintEmitProcSetsInit(UIPrintClient* client);
VELX_API void UIPrintEmitProcSetsTerm(UIPrintClient* client);
VELX_API void UIPrintEmitPageBegin(UIPrintClient* client);
VELX_API void UIPrintEmitPageEnd1(UIPrintClient* client); // the last page is left for the client to show

VELX_API void UIPrintEmitDocFonts(UIPrintClient* client);
VELX_API void UIPrintEmitPageFontEncodings(UIPrintClient* client);

// Define a font of the document under its object's name, with its encoding.
inline constexpr uint8_t kEmitOwnEncoding = 2, kEmitTranslatedEncoding = 4;
VELX_API void UIPrintEmitEncodingType0(UIPrintClient* client, PDFont* font);
VELX_API void UIPrintEmitEncodingDelta(UIPrintClient* client, PDFont* font, RTWord unused, uint8_t flags);
