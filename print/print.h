// Documents as PostScript jobs that follow the Document Structuring Conventions 3.0.
//
// The core writes the PostScript but owns no printer. The client takes the bytes, and supplies the
// procedure sets (procsets/procsets.h) and the font programs (fonts/font_download.h):
//
//     PDPrintParams params = PDPrintDefaultParams;
//     params.languageLevel = 1;
//     PDPrintClient client = {.doc = doc, .params = &params, .write = Send, .procSet = SendProcSet,
//                             .downloadFont = SendFont};
//     PDDocPrintPages(&client);
#pragma once

#include "platform/control/api.h"
#include "support/error.h"
#include "support/types.h"

struct PDContent;
struct PDContentMachine;
struct PDDoc;
struct PDFont;
struct PDPage;
struct PDResTree;
struct RTStm;

inline constexpr RTErrorCode kErrorGlyphTooLong = 0x20040003;
inline constexpr RTErrorCode kErrorFormTooLong = 0x20040004;
inline constexpr RTErrorCode kErrorHalftoneNeedsLevel2 = 0x20040023;

// --- Parameters ------------------------------------------------------------------------

// Odd and even refer to the page numbers that a reader sees, which start at 1.
inline constexpr int32_t kPrintEveryPage = -3, kPrintOddPages = -4, kPrintEvenPages = -5;

struct PDPrintPageRange {
    int32_t first = -1, last = -1; // indices; below 0: from the first page, to the last one
    int32_t which = kPrintEveryPage;
};

// Where a font is sent.
inline constexpr int16_t kFontsInSetup = 0;
inline constexpr int16_t kFontsInPages = 1; // with each page that uses it
inline constexpr int16_t kFontsNowhere = 2; // the printer has it; only its encoding is defined

inline constexpr int16_t kProcSetsWritten = 0;
inline constexpr int16_t kProcSetsSupplied = 1; // by the client; they are only listed
inline constexpr int16_t kProcSetsNeeded = 2;   // the spooler has to add them

// Where color spaces, forms, patterns and their like are defined. Any other value: in both places.
inline constexpr int16_t kResourcesShared = 0; // in the setup, unless only one page uses them
inline constexpr int16_t kResourcesInPages = 1;
inline constexpr int16_t kResourcesNowhere = 2;

struct PDPrintParams {
    PDPrintPageRange* ranges = nullptr; // null, or a count below 1: all pages
    int32_t rangeCount = 0;
    RTBool fitToPage = false; // sends the procedure that PDPageEmitPSOrient needs for it
    RTBool annotations = true;
    RTBool emitPostScript = true; // false: only the client's procedures are called
    int32_t languageLevel = 2;
    RTBool eps = false; // the first page alone, as Encapsulated PostScript

    int16_t base13Fonts = kFontsNowhere;
    int16_t embeddedFonts = kFontsInSetup;
    int16_t type1Fonts = kFontsInSetup;
    int16_t type3Fonts = kFontsInPages;
    int16_t trueTypeFonts = kFontsInSetup;
    int16_t cidFonts = kFontsInSetup;
    int16_t procSets = kProcSetsWritten;
    int16_t resources = kResourcesShared;

    RTBool savePerPage = true; // each page has its own save, restore and showpage
    RTBool fontPasses = false; // TrueType fonts first, then other fonts, Type 3 fonts, encodings
    RTBool setPageSize = false;
    RTBool dscComments = true;
    RTBool procSetState = true; // the setup and each page enter and leave the procedure sets
    RTBool separations = false; // sets the level to 1
    RTBool binaryData = true;
    RTBool noCompression = false;     // of images that can't be sent as they are stored
    float scale = 100;                // in percent
    RTBool externalImageData = false; // the printer reads images that are in external files itself
    RTBool halftones = false;
    RTBool centered = true;      // for the client to pass to PDPageEmitPSOrient
    RTBool useFontNames = false; // never their aliases
};

VELX_API const PDPrintParams PDPrintDefaultParams;

// --- The client --------------------------------------------------------------------------

// How the encoding of a simple font is written.
inline constexpr int32_t kEncodingByNames = 0, kEncodingKept = 1, kEncodingTranslated = 2;

// All procedures may be null, but PostScript needs `write`, `procSet` and `downloadFont`. What they
// raise ends the job. A client may derive a record of its own from this one.
struct PDPrintClient {
    PDDoc* doc = nullptr;
    PDPrintParams* params = nullptr;

    // Before any output.
    void (*jobBegin)(const PDPrintPageRange* ranges, int32_t count, RTStm* stm, PDResTree* tree,
                     PDPrintClient* client) = nullptr;
    // False leaves out fonts, procedure sets, resources and the scale.
    RTBool (*setupBegin)(const PDPrintPageRange* ranges, int32_t count, RTStm* stm,
                         PDPrintClient* client) = nullptr;
    void (*setupEnd)(RTStm* stm, PDPrintClient* client) = nullptr;

    void (*pageStarting)(int32_t page, PDPrintClient* client) = nullptr;
    void (*pageBegin)(RTStm* stm, int32_t page, PDResTree* tree, PDPrintClient* client) = nullptr;
    // Behind the page's comments, before its fonts and resources; false leaves these out.
    RTBool (*pageSetup)(RTStm* stm, int32_t page, PDPrintClient* client) = nullptr;
    // In place of PDPageEmitPS.
    void (*pageReplacement)(RTStm* stm, int32_t page, PDPage* acquired, PDPrintClient* client) = nullptr;
    void (*pageEnd)(RTStm* stm, int32_t page, RTBool isLast, PDPrintClient* client) = nullptr;
    void (*jobEnd)(RTStm* stm, PDPrintClient* client) = nullptr; // unless it was canceled

    int32_t (*encodingKind)(PDFont* font, PDPrintClient* client) = nullptr;
    void (*beforeFont)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*afterFont)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*beforeEncoding)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*afterEncoding)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*beforeResource)(RTStm* stm, RTAtom category, const char* name, LumObj object,
                           PDPrintClient* client) = nullptr;
    void (*afterResource)(RTStm* stm, RTAtom category, const char* name, LumObj object,
                          PDPrintClient* client) = nullptr;

    RTBool (*cancel)(PDPrintClient* client) = nullptr; // asked before each page

    // Gets at most 2048 bytes and returns how many it took; fewer end the job with kErrorStreamWrite.
    int32_t (*write)(const void* bytes, int32_t length, PDPrintClient* client) = nullptr;
    int32_t (*setupWrite)(const void* bytes, int32_t length, PDPrintClient* client) = nullptr;

    // The stream is flushed before `procSet` and `downloadFont`, so they may write past it.
    void (*procSet)(RTStm* stm, int32_t id, PDPrintClient* client) = nullptr;
    RTBool (*supplyFont)(PDFont* font, PDPrintClient* client) = nullptr; // false: the printer has it
    // It need not do anything for a composite font: the job sends the glyphs that its pages show.
    void (*downloadFont)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;

    RTWord clientData = 0;
};

// --- Jobs ----------------------------------------------------------------------------------

// Raises what ends the job early; then it has no trailer. A job that is canceled has one. Changes the
// client's parameters: separations set the level to 1, and EPS shortens the first range.
VELX_API void PDDocPrintPages(PDPrintClient* client);

// The embedded program of a Type 1 font as the document has it. False: there is none.
VELX_API RTBool PDPrintCanEmitEmbeddedType1Font(PDFont* font, PDPrintClient* client);
VELX_API RTBool PDPrintEmitEmbeddedType1Font(RTStm* stm, PDFont* font, PDPrintClient* client);

// --- Pages ---------------------------------------------------------------------------------

// The marks of a page, and those of its annotations that are to be printed.
VELX_API void PDPageEmitPS(PDPage* page, RTStm* stm, PDContent* content, const PDPrintParams* params,
                           PDResTree* tree);

// Turns the page, and moves it onto paper of this size in points. For the client's `pageSetup`.
VELX_API void PDPageEmitPSOrient(PDPage* page, int16_t paperHeight, int16_t paperWidth, RTStm* stm,
                                 RTBool fit, RTBool center);

// Defines a resource or a Type 3 font. The machine is that of a page that uses it.
VELX_API void PDPageEmitResourceDef(LumObj object, RTAtom category, PDDoc* doc, RTStm* stm,
                                    const PDPrintParams* params, PDContentMachine* machine, PDResTree* tree);
