// The main interface to documents and pages.
//
//     PDDocPtr doc(PDDocOpen(path, nullptr, nullptr, true));
//     for (int32_t i = 0; i < PDDocGetNumPages(doc.get()); i++) {
//         PDPagePtr page(PDDocAcquirePage(doc.get(), i));
//         ...
//     }
//
// Documents and pages are reference-counted: a caller that acquires one must release it. A page keeps its
// document open. Most functions raise kErrorBadParameter for a pointer that is no open document, or no page
// of one.
#pragma once

#include "objects/object.h"
#include "support/files/file.h"

#include <memory>

struct PDContentMachine;
struct PDDoc;
struct PDDocFonts;
struct PDFont;
struct PDPage;
struct PDTextChunk;
struct PDWordFinder;
struct RTProgressMonitor;

// --- Opening and closing -------------------------------------------------------

// A callback for documents that can't be opened without a password. It must get the password, for example
// from the user, pass it to PDDocAuthorize (security.h), and return whether the document may be opened now.
using PDAuthProc = RTBool (*)(PDDoc* doc);
using PDAuthProcEx = RTBool (*)(PDDoc* doc, RTWord clientData);

// These functions open the document in the file `path`. If the document is open already, and the file has not
// changed since, they return the open document with one more reference. If `fileSys` is null, the default
// file system is used. If the file needs a repair and `repair` is false, they raise kErrorDamagedFile.
VELX_API PDDoc* PDDocOpen(RTPathName path, const RTFileSys* fileSys, PDAuthProc authorize, RTBool repair);
VELX_API PDDoc* PDDocOpenEx(RTPathName path, const RTFileSys* fileSys, PDAuthProcEx authorize,
                            RTWord clientData, RTBool repair);
// These functions open the document in `file`, which the caller must keep open as long as the document.
VELX_API PDDoc* PDDocOpenFromRTFile(RTFile* file, PDAuthProc authorize, RTBool repair);
VELX_API PDDoc* PDDocOpenFromRTFileEx(RTFile* file, PDAuthProcEx authorize, RTWord clientData, RTBool repair);

// Returns the open document in the file `path`, without a new reference. Returns null if there is none, or if
// the file has changed since it was opened.
VELX_API PDDoc* PDDocAlreadyOpen(RTPathName path, const RTFileSys* fileSys);
// Lets the next PDDocOpen read the file again, instead of returning this document.
VELX_API void PDDocHide(PDDoc* doc);
VELX_API void PDDocAcquire(PDDoc* doc);
VELX_API void PDDocRelease(PDDoc* doc); // null is ignored
VELX_API void PDDocClose(PDDoc* doc);   // the same as PDDocRelease
VELX_API void PDDocValidate(PDDoc* doc);

// PDEnumDocs calls `procedure` for each open document, in the order of opening, until it returns false.
using PDDocEnumProc = RTBool (*)(PDDoc* doc, RTWord clientData);
VELX_API void PDEnumDocs(PDDocEnumProc procedure, RTWord clientData);

// --- Properties of a document ----------------------------------------------------

VELX_API LumDoc* PDDocGetLumDoc(PDDoc* doc);
VELX_API RTFile* PDDocGetFile(PDDoc* doc);
VELX_API int32_t PDDocGetSerialNum(PDDoc* doc); // never used for another document
VELX_API PDDocFonts* PDDocGetFonts(PDDoc* doc); // the fonts loaded so far
VELX_API int32_t PDDocGetNumPages(PDDoc* doc);
PDWordFinder*& PDDocOwnWordFinder(PDDoc* doc); // where docmodel/words keeps the document's finder

VELX_API void PDDocGetVersion(PDDoc* doc, int16_t* major, int16_t* minor);
VELX_API int32_t PDDocGetNumIncrementalSaves(PDDoc* doc);

inline constexpr uint32_t kDocChanged = 0x001;
inline constexpr uint32_t kDocClientFlag = 0x002; // for callers; setting it marks the document as changed
inline constexpr uint32_t kDocChangedToo = 0x004; // always set together with kDocChanged
inline constexpr uint32_t kDocRemoveFile = 0x008; // deletes the file on closing, if PDDocOpen opened it
inline constexpr uint32_t kDocRebuilt = 0x010;    // the file was damaged, and has been repaired
inline constexpr uint32_t kDocNewerMajor = 0x020; // PDF 2.0 or later
inline constexpr uint32_t kDocNewerMinor = 0x040; // PDF 1.3 to 1.9
inline constexpr uint32_t kDocOld = 0x080;        // older than PDF 1.2
inline constexpr uint32_t kDocSilent = 0x100;     // the user wants no more warnings about the document
inline constexpr uint32_t kDocSpareFlag = 0x200;  // for the caller's use
inline constexpr uint32_t kDocLinearized = 0x400;
inline constexpr uint32_t kDocSettableFlags =
    kDocChanged | kDocClientFlag | kDocRemoveFile | kDocSilent | kDocSpareFlag;
VELX_API uint32_t PDDocGetFlags(PDDoc* doc);
// These functions ignore all flags but kDocSettableFlags. PDDocClearFlags also ignores kDocClientFlag.
VELX_API void PDDocSetFlags(PDDoc* doc, uint32_t flags);
VELX_API void PDDocClearFlags(PDDoc* doc, uint32_t flags);

// These functions write a text to `buffer`, cut to `size` - 1 bytes and followed by a zero byte. They return
// the number of bytes written without the zero byte, or the full length of the text if `buffer` is null.
VELX_API int32_t PDDocGetFileName(PDDoc* doc, char* buffer, int32_t size);
VELX_API int32_t PDDocGetInfo(PDDoc* doc, const char* key, char* buffer, int32_t size); // key: "Title"...

// Copies the first part (`which` is 0) or the second part (1) of the file identifier to `buffer`, cut to
// `size` bytes and without a zero byte. Returns the full length of that part, or 0 if there is no identifier.
VELX_API int32_t PDDocGetID(PDDoc* doc, int32_t which, void* buffer, int32_t size);

// --- Initial view, as set by the author ------------------------------------------

enum PDLayoutMode : int16_t {
    kLayoutUnknown,
    kPageLayoutSinglePage,
    kPageLayoutOneColumn,
    kPageLayoutTwoColumnLeft,
    kPageLayoutTwoColumnRight
};
enum PDPageMode : int16_t { kModeUnknown, kModeUseNone, kModeUseThumbs, kModeUseOutlines, kModeFullScreen };
VELX_API int16_t PDDocGetLayoutMode(PDDoc* doc);
// Returns the panel to be shown beside the page, as a PDPageMode. If the document opens in full-screen mode,
// this is the panel to be shown after the user has left that mode.
VELX_API int16_t PDDocGetPageMode(PDDoc* doc);
VELX_API RTBool PDDocGetFullScreen(PDDoc* doc);
// Returns the boolean entry `key` of the document's ViewerPreferences, or `missing` if there is none.
VELX_API RTBool PDDocGetKioskBool(PDDoc* doc, RTAtom key, RTBool missing);
VELX_API LumObj PDDocGetOpenAction(PDDoc* doc);
VELX_API void PDDocSetOpenAction(PDDoc* doc, LumObj action); // null removes it

// --- Problems found while reading or drawing -------------------------------------

// The list of the problems that were found in the document. PDDocAddError ignores all problems after the
// third. PDDocGetNthError copies the text of the problem `n`, counted from 0, to `buffer`, cut to `size` - 1
// bytes and followed by a zero byte. It returns the full length of the text.
VELX_API void PDDocAddError(PDDoc* doc, RTErrorCode code, const char* message);
VELX_API int32_t PDDocGetNumErrors(PDDoc* doc);
VELX_API int32_t PDDocGetNthError(PDDoc* doc, int32_t n, RTErrorCode* code, char* buffer, int32_t size);
VELX_API void PDDocClearErrors(PDDoc* doc);

// The kinds of problems that are reported only once for a document.
enum : uint32_t {
    kProblemEmbeddedFont = 0x001,
    kProblemImageData = 0x002,
    kProblemDrawing = 0x004,
    kProblemOther = 0x040,
    kProblemTransparency = 0x100,
    kProblemImageMask = 0x200,
    kProblemGradient = 0x400,
    kProblemNoGlyph = 0x800,
    kProblemObject = 0x1000, // an object that can't be read
    kProblemLayers = 0x2000,
    kProblemCMap = 0x4000,
    kProblemAppearance = 0x8000,
};
// Returns whether `kind`, one of the kProblem flags, is reported for the first time in this document. Only
// then should the caller call PDDocAddError.
RTBool PDDocReportOnce(PDDoc* doc, uint32_t kind);

// --- Fonts of a document -----------------------------------------------------------

using PDFontEnumProc = RTBool (*)(PDFont* font, void* nothing, RTWord clientData);
inline constexpr int32_t kLastPage = -2; // as `lastPage`: the last page of the document
inline constexpr int32_t kAllPages = -3; // as `firstPage`: all pages; `lastPage` is ignored
// Calls `procedure` once for each font, except Type 3 fonts, that the pages from `firstPage` to `lastPage`
// use, until it returns false. `monitor`, which may be null, shows the progress.
VELX_API void PDDocEnumFonts(PDDoc* doc, int32_t firstPage, int32_t lastPage, PDFontEnumProc procedure,
                             RTWord clientData, const RTProgressMonitor* monitor, RTWord monitorData);
// Calls `procedure` for each font that has been loaded so far, except descendant fonts, until it returns
// false.
VELX_API void PDDocEnumLoadedFonts(PDDoc* doc, PDFontEnumProc procedure, RTWord clientData);

// Calls `procedure` for each font, except Type 3 fonts, in the resources of the page and of its forms,
// patterns and annotations. Ends and returns false if the procedure returns false.
VELX_API RTBool PDPageEnumFonts(PDPage* page, PDFontEnumProc procedure, RTWord clientData);

// --- Files that are still arriving ---------------------------------------------------

// Returns whether the document is loaded page by page, by means of the tables of a linearized file.
// Otherwise, the PDDocReadAhead functions, which request data in advance, do nothing and return false.
VELX_API RTBool PDDocUseQuorvane(PDDoc* doc);
VELX_API RTBool PDDocReadAhead(PDDoc* doc, int32_t flags);
VELX_API RTBool PDDocReadAheadPages(PDDoc* doc, int32_t first, int32_t count);
VELX_API RTBool PDDocReadAheadThreads(PDDoc* doc);

// --- Pages ----------------------------------------------------------------------------
//
// If a page can't be read, the functions return an empty page with the flag kPageDrawError.

VELX_API PDPage* PDDocAcquirePage(PDDoc* doc, int32_t index); // `index` counts from 0
VELX_API PDPage* PDDocAcquirePageByObj(PDDoc* doc, LumObj page);
VELX_API void PDPageRelease(PDPage* page); // null is ignored
VELX_API void PDPageValidate(PDPage* page);

VELX_API PDDoc* PDPageGetDoc(PDPage* page);
VELX_API int32_t PDPageGetNumber(PDPage* page);
VELX_API int32_t PDPageNumFromLumObj(LumObj page); // -1 if it is not in the page tree
inline int32_t PDLumObjToPageNum(LumObj page) { return PDPageNumFromLumObj(page); }
VELX_API LumObj PDPageGetLumObj(PDPage* page);
VELX_API LumObj PDPageGetLumResources(PDPage* page); // the page's own or inherited ones

inline constexpr uint32_t kPageDrawError = 0x01; // the page could not be read or drawn correctly
inline constexpr uint32_t kPageEmpty = 0x40;     // the page has no contents
VELX_API uint32_t PDPageGetFlags(PDPage* page);
VELX_API void PDPageSetDrawError(PDPage* page, RTBool failed);

VELX_API int32_t PDPageGetRotate(PDPage* page); // 0 to 359, clockwise
// These functions return a box of the page in whole points of user space, relative to PDPageOrigin
// (page_tree.h).
VELX_API void PDPageGetMediaBox(PDPage* page, FixedRect* box);
VELX_API void PDPageGetCropBox(PDPage* page, FixedRect* box);
// These functions do nothing: to find the largest page, the whole document would have to be read.
inline void PDDocUpdateMaxPageSize() {}
inline RTBool PDDocGetMaxPageSize(PDDoc*, Fixed*, Fixed*) { return false; }
// Returns the width and height of the crop box after the page's rotation.
VELX_API void PDPageGetSize(PDPage* page, Fixed* width, Fixed* height);

// These functions return a matrix from the page's user space to the displayed page, in points. With the
// default matrix, the origin is the lower left corner, and y grows upwards. With the flipped matrix, the
// origin is the upper left corner, and y grows downwards.
VELX_API void PDPageGetDefaultMatrix(PDPage* page, FixedMatrix* matrix);
VELX_API void PDPageGetFlippedMatrix(PDPage* page, FixedMatrix* matrix);

// These functions return the box around everything that the page's contents paint inside the crop box, or the
// crop box if they paint nothing there. PDPageGetBBoxWithAnnots includes the annotations, but hidden ones
// only if `includeHidden` is true. The first call can take as long as drawing the page.
VELX_API void PDPageGetBBox(PDPage* page, FixedRect* box);
VELX_API void PDPageGetBBoxWithAnnots(PDPage* page, FixedRect* box, RTBool includeHidden);

// Passes each piece of text in the page's contents and in the appearances of its annotations to `procedure`
// (see PDWordProc in content/content_api.h).
using PDPageTextProc = RTBool (*)(PDContentMachine* machine, const PDTextChunk* chunk, RTWord clientData);
VELX_API void PDPageEnumTextWithAnnots(PDPage* page, PDPageTextProc procedure, RTWord clientData);
VELX_API RTBool PDPageWasCancelled(PDPage* page); // whether the last run of its contents was canceled

// --- Guards -----------------------------------------------------------------------------

struct PDDocReleaser {
    void operator()(PDDoc* doc) const { PDDocRelease(doc); }
};
using PDDocPtr = std::unique_ptr<PDDoc, PDDocReleaser>;

struct PDPageReleaser {
    void operator()(PDPage* page) const { PDPageRelease(page); }
};
using PDPagePtr = std::unique_ptr<PDPage, PDPageReleaser>;
