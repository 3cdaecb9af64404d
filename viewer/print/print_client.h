// A small PostScript driver for plug-ins that print by themselves. The viewer itself prints with shell/print.
//
// UIPrintPages goes through a range of pages, and calls procedures of the plug-in (the client). These write
// the print job with the UIPrintEmit functions.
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
    int32_t firstPage = 0, lastPage = 0; // page indices; `lastPage` may be kLastPage
    int32_t fitToPage = 0;               // if not 0, the prolog includes procset::FitToPage
    int32_t psLevel = 1;
    int16_t notificationOption = 0;

    // UIPrintPages sets `needed`, `pageIndex` and `page`.
    UIPrintProcSets needed = {};
    int32_t pageIndex = 0;
    PDPage* page = nullptr;

    RTStm* stm = nullptr; // the output stream, which is closed at the end of the job
    // If `write` is not null, UIPrintPages opens `stm` as a stream that passes all output to `write`. The
    // client data of `write` is this record.
    RTStmClientProc write = nullptr;

    // The procedures with which UIPrintEmitProlog writes texts and procedure sets. `number` is from
    // print/procsets/procsets.h.
    void (*writeText)(UIPrintClient* client, const char* text) = nullptr;
    void (*emitProcSet)(UIPrintClient* client, int32_t number) = nullptr;

    UIPrintProc emitPage = nullptr;
    UIPrintProc beginDocument = nullptr, endDocument = nullptr;
    UIPrintProc beginPage = nullptr, endPage = nullptr;
    PDFontEnumProc emitFont = nullptr, emitEncoding = nullptr; // their client data is this record
    UIPrintProc beforePage = nullptr;

    // Whether the job was canceled. If so, `endPage` and `endDocument` are not called.
    RTBool canceled = false;
    RTBool (*cancelTest)(UIPrintClient* client) = nullptr;
};

// Prints the pages of `client`. An error ends the job, and is shown to the user instead of raised.
VELX_API void UIPrintPages(UIPrintClient* client);

// Sets `client->needed` to the procedure sets that the pages and their annotations declare. If they declare
// an unknown set, all sets are needed.
VELX_API void UIGetNeededProcSets(UIPrintClient* client);

VELX_API void UIPrintEmitString(UIPrintClient* client, const char* text);
VELX_API void UIPrintEmitProlog(UIPrintClient* client);
VELX_API void UIPrintEmitProcSetsInit(UIPrintClient* client);
VELX_API void UIPrintEmitProcSetsTerm(UIPrintClient* client);
VELX_API void UIPrintEmitPageBegin(UIPrintClient* client);
// Writes the end of a page and, except after the last page, the command that prints it. The client must write
// that command for the last page itself.
VELX_API void UIPrintEmitPageEnd1(UIPrintClient* client);

VELX_API void UIPrintEmitDocFonts(UIPrintClient* client);
VELX_API void UIPrintEmitPageFontEncodings(UIPrintClient* client);

// Flags for UIPrintEmitEncodingDelta: the font keeps its own encoding, or its codes are translated with a
// table.
inline constexpr uint8_t kEmitOwnEncoding = 2, kEmitTranslatedEncoding = 4;
// These functions write the commands that define `font` with its encoding, but not the font program. The
// PostScript name of the font is made from the number of its PDF object.
VELX_API void UIPrintEmitEncodingType0(UIPrintClient* client, PDFont* font);
VELX_API void UIPrintEmitEncodingDelta(UIPrintClient* client, PDFont* font, RTWord unused, uint8_t flags);
