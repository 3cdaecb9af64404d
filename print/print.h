// Prints documents as PostScript that follows the Document Structuring Conventions (DSC) 3.0.
//
// The client of PDDocPrintPages sends the PostScript to a printer or file, and supplies the procedure sets
// (procsets/procsets.h) and font programs (fonts/font_download.h):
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

// Which pages of a range are printed. Odd and even refer to page numbers that start at 1.
inline constexpr int32_t kPrintEveryPage = -3, kPrintOddPages = -4, kPrintEvenPages = -5;

struct PDPrintPageRange {
    int32_t first = -1, last = -1; // page indices; if negative, the first and last page of the document
    int32_t which = kPrintEveryPage;
};

// Where the job contains the program of a font.
inline constexpr int16_t kFontsInSetup = 0; // in the setup of the document
inline constexpr int16_t kFontsInPages = 1; // in the setup of each page that uses the font
inline constexpr int16_t kFontsNowhere = 2; // nowhere, because the printer has the font

// How the printer gets the PostScript procedures that the job calls.
inline constexpr int16_t kProcSetsWritten = 0;  // the job contains them
inline constexpr int16_t kProcSetsSupplied = 1; // the client writes them itself
inline constexpr int16_t kProcSetsNeeded = 2;   // the spooler has to insert them

// Where the job defines color spaces, forms, patterns and other resources. With kResourcesShared, a resource
// is defined in the setup of the document, or if only one page uses it, in the setup of this page.
inline constexpr int16_t kResourcesShared = 0;
inline constexpr int16_t kResourcesInPages = 1; // in the setup of each page that uses the resource
inline constexpr int16_t kResourcesNowhere = 2; // the client has defined them

struct PDPrintParams {
    // If `ranges` is null or `rangeCount` is less than 1, all pages are printed.
    PDPrintPageRange* ranges = nullptr;
    int32_t rangeCount = 0;
    // Whether pages that are larger than the printable area are shrunk. The job then contains the necessary
    // procedure. The client must also pass this value to PDPageEmitPSOrient, which writes the call of the
    // procedure.
    RTBool fitToPage = false;
    RTBool annotations = true;
    RTBool emitPostScript = true; // if this is false, only the client's procedures write PostScript
    int32_t languageLevel = 2;
    RTBool eps = false; // prints only the first page of the ranges, as Encapsulated PostScript

    int16_t base13Fonts = kFontsNowhere;
    int16_t embeddedFonts = kFontsInSetup;
    int16_t type1Fonts = kFontsInSetup;
    int16_t type3Fonts = kFontsInPages; // kFontsNowhere has the same effect
    int16_t trueTypeFonts = kFontsInSetup;
    int16_t cidFonts = kFontsInSetup;
    int16_t procSets = kProcSetsWritten;
    int16_t resources = kResourcesShared;

    RTBool savePerPage = true; // each page has its own save, restore and showpage, except with `eps`
    RTBool fontPasses = false; // sends TrueType fonts first, then other fonts, Type 3 fonts and encodings
    RTBool setPageSize = false;
    RTBool dscComments = true;
    // Whether the job opens and closes the dictionaries of the procedure sets. It does this once in the setup
    // of the document, and once in each page.
    RTBool procSetState = true;
    // Whether the job can be printed as separate plates, one for each ink. Implies a `languageLevel` of 1.
    RTBool separations = false;
    RTBool binaryData = true;
    // Whether images are not compressed. Data that is compressed in the document can still be sent as it is.
    RTBool noCompression = false;
    float scale = 100; // in percent
    // Whether the printer itself reads images from external files. Needs PostScript level 2, `binaryData` and
    // `noCompression`.
    RTBool externalImageData = false;
    RTBool halftones = false;
    RTBool centered = true; // for the client to pass to PDPageEmitPSOrient
    // Whether the job refers to fonts by their own names instead of their aliases (PDFontGetAlias). Set this
    // if `downloadFont` sends font programs as the document has them, but not if it calls
    // WFDownloadPostScriptFont, which uses the aliases.
    RTBool useFontNames = false;
};

VELX_API const PDPrintParams PDPrintDefaultParams;

// --- The client --------------------------------------------------------------------------

// How the job defines the encoding of a simple font: by glyph names, not at all, or by translating the codes
// to the system's encoding.
inline constexpr int32_t kEncodingByNames = 0, kEncodingKept = 1, kEncodingTranslated = 2;

// The client of a print job, with the procedures that the job calls. To write PostScript, it needs `write`,
// `procSet` and `downloadFont`. All others may be null. An error in a procedure ends the job.
struct PDPrintClient {
    PDDoc* doc = nullptr;
    PDPrintParams* params = nullptr;

    // Called before the job writes anything.
    void (*jobBegin)(const PDPrintPageRange* ranges, int32_t count, RTStm* stm, PDResTree* tree,
                     PDPrintClient* client) = nullptr;
    // Called at the beginning of the document's setup. If it returns false, the fonts, procedure sets,
    // resources and scale are omitted there.
    RTBool (*setupBegin)(const PDPrintPageRange* ranges, int32_t count, RTStm* stm,
                         PDPrintClient* client) = nullptr;
    void (*setupEnd)(RTStm* stm, PDPrintClient* client) = nullptr;

    void (*pageStarting)(int32_t page, PDPrintClient* client) = nullptr;
    void (*pageBegin)(RTStm* stm, int32_t page, PDResTree* tree, PDPrintClient* client) = nullptr;
    // Called in the setup of each page. If it returns false, the fonts and resources are omitted there.
    RTBool (*pageSetup)(RTStm* stm, int32_t page, PDPrintClient* client) = nullptr;
    // Called instead of PDPageEmitPS to write the contents of a page.
    void (*pageReplacement)(RTStm* stm, int32_t page, PDPage* acquired, PDPrintClient* client) = nullptr;
    void (*pageEnd)(RTStm* stm, int32_t page, RTBool isLast, PDPrintClient* client) = nullptr;
    void (*jobEnd)(RTStm* stm, PDPrintClient* client) = nullptr; // not called if the job was canceled

    int32_t (*encodingKind)(PDFont* font, PDPrintClient* client) = nullptr;
    void (*beforeFont)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*afterFont)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*beforeEncoding)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*afterEncoding)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;
    void (*beforeResource)(RTStm* stm, RTAtom category, const char* name, LumObj object,
                           PDPrintClient* client) = nullptr;
    void (*afterResource)(RTStm* stm, RTAtom category, const char* name, LumObj object,
                          PDPrintClient* client) = nullptr;

    // Called before each page. Returns true to cancel the job. It must then return true in all later calls,
    // too.
    RTBool (*cancel)(PDPrintClient* client) = nullptr;

    // Sends PostScript to the printer or file. Gets at most 2048 bytes and returns how many it accepted. If
    // it accepted fewer than `length`, the job ends with kErrorStreamWrite.
    int32_t (*write)(const void* bytes, int32_t length, PDPrintClient* client) = nullptr;
    // Sends the setup of the document in the same way as `write` sends the rest. If this is null, `write`
    // sends the setup, too.
    int32_t (*setupWrite)(const void* bytes, int32_t length, PDPrintClient* client) = nullptr;

    // Writes the procedure set with the number `id` (procsets/procsets.h). `stm` is flushed before procSet
    // and downloadFont, so they can also write to the printer directly.
    void (*procSet)(RTStm* stm, int32_t id, PDPrintClient* client) = nullptr;
    // Returns whether the job must contain the program of the font. This is not necessary if the printer has
    // the font, or if the spooler adds it.
    RTBool (*supplyFont)(PDFont* font, PDPrintClient* client) = nullptr;
    // Writes the program of a font. The client can ignore composite fonts, because the job itself sends their
    // glyphs.
    void (*downloadFont)(RTStm* stm, PDFont* font, PDPrintClient* client) = nullptr;

    RTWord clientData = 0;
};

// --- Jobs ----------------------------------------------------------------------------------

// Prints the document of the client. If printing fails, raises an error, and the job has no trailer. If the
// client cancels the job, the job ends early, but has a trailer.
//
// Changes the parameters of the client. If `separations` is set, sets `languageLevel` to 1. If `eps` is set,
// prints only the first page of the first range that has pages. This range is then reduced to this page.
VELX_API void PDDocPrintPages(PDPrintClient* client);

// PDPrintCanEmitEmbeddedType1Font returns whether `font` is an embedded Type 1 font.
// PDPrintEmitEmbeddedType1Font writes the program of such a font unchanged. Returns false for other fonts,
// and for programs that a printer could not read.
VELX_API RTBool PDPrintCanEmitEmbeddedType1Font(PDFont* font, PDPrintClient* client);
VELX_API RTBool PDPrintEmitEmbeddedType1Font(RTStm* stm, PDFont* font, PDPrintClient* client);

// --- Pages ---------------------------------------------------------------------------------

// Writes the contents of a page, and its printable annotations if `params` asks for them.
VELX_API void PDPageEmitPS(PDPage* page, RTStm* stm, PDContent* content, const PDPrintParams* params,
                           PDResTree* tree);

// Writes the PostScript that rotates a page for paper of the given size, in points. `center` centers a page
// that is smaller than the paper, and `fit` shrinks one that is larger than the printable area. The client
// calls this in its `pageSetup`.
VELX_API void PDPageEmitPSOrient(PDPage* page, int16_t paperHeight, int16_t paperWidth, RTStm* stm,
                                 RTBool fit, RTBool center);

// Writes the definition of a resource or a Type 3 font to `stm`. `category` is its category in `tree`.
// `machine` interprets a page that uses the resource.
VELX_API void PDPageEmitResourceDef(LumObj object, RTAtom category, PDDoc* doc, RTStm* stm,
                                    const PDPrintParams* params, PDContentMachine* machine, PDResTree* tree);
