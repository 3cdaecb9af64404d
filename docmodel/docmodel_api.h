// The main interface to documents and pages.
//
//     PDDocPtr doc(PDDocOpen(path, nullptr, nullptr, true));
//     for (int32_t i = 0; i < PDDocGetNumPages(doc.get()); i++) {
//         PDPagePtr page(PDDocAcquirePage(doc.get(), i));
//         ...
//     }
//
// Documents and pages are reference-counted: a caller that acquires one must release it. A page that is held
// keeps its document open. Handles are checked; one that is not an open document or a page of one raises
// kErrorBadParameter.
//
// Other headers: security.h (passwords and permissions), page_contents.h (drawing), page_tree.h,
// file_spec.h, host_encoding.h (texts of documents), startup.h.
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

// Asked when the empty password does not open the document; returns whether it is authorized
// now (PDDocAuthorize, security.h).
using PDAuthProc = RTBool (*)(PDDoc* doc);
using PDAuthProcEx = RTBool (*)(PDDoc* doc, RTWord clientData);

// Opening a file that is already open returns the same document, to be released once more. A null file system
// means the default one. A damaged file raises kErrorDamagedFile unless repair is allowed.
VELX_API PDDoc* PDDocOpen(RTPathName path, const RTFileSys* fileSys, PDAuthProc authorize, RTBool repair);
VELX_API PDDoc* PDDocOpenEx(RTPathName path, const RTFileSys* fileSys, PDAuthProcEx authorize,
                            RTWord clientData, RTBool repair);
// The file stays the caller's, and open as long as the document.
VELX_API PDDoc* PDDocOpenFromRTFile(RTFile* file, PDAuthProc authorize, RTBool repair);
VELX_API PDDoc* PDDocOpenFromRTFileEx(RTFile* file, PDAuthProcEx authorize, RTWord clientData, RTBool repair);

VELX_API PDDoc* PDDocAlreadyOpen(RTPathName path,
                                 const RTFileSys* fileSys); // null when it is not open; takes no reference
// The file is read again when it is opened the next time, even if the document is still in use.
VELX_API void PDDocHide(PDDoc* doc);
VELX_API void PDDocAcquire(PDDoc* doc);
VELX_API void PDDocRelease(PDDoc* doc); // null is ignored
VELX_API void PDDocClose(PDDoc* doc);   // the same
VELX_API void PDDocValidate(PDDoc* doc);

// In the order of opening, until the procedure returns false.
using PDDocEnumProc = RTBool (*)(PDDoc* doc, RTWord clientData);
VELX_API void PDEnumDocs(PDDocEnumProc procedure, RTWord clientData);

// --- Properties of a document ----------------------------------------------------

VELX_API LumDoc* PDDocGetLumDoc(PDDoc* doc);
VELX_API RTFile* PDDocGetFile(PDDoc* doc);
VELX_API int32_t PDDocGetSerialNum(PDDoc* doc); // no other document ever has the same
VELX_API PDDocFonts* PDDocGetFonts(PDDoc* doc); // the fonts that its contents use
VELX_API int32_t PDDocGetNumPages(PDDoc* doc);
PDWordFinder*& PDDocOwnWordFinder(PDDoc* doc); // for content/words

VELX_API void PDDocGetVersion(PDDoc* doc, int16_t* major, int16_t* minor);
VELX_API int32_t PDDocGetNumIncrementalSaves(PDDoc* doc);

inline constexpr uint32_t kDocChanged = 0x001;
inline constexpr uint32_t kDocClientFlag = 0x002; // for the caller; setting it marks the document changed
inline constexpr uint32_t kDocChangedToo = 0x004; // the same as kDocChanged
inline constexpr uint32_t kDocRemoveFile = 0x008; // with the document, when that opened the file
inline constexpr uint32_t kDocRebuilt = 0x010;    // it was damaged
inline constexpr uint32_t kDocNewerMajor = 0x020; // version 2 or later
inline constexpr uint32_t kDocNewerMinor = 0x040; // version 1.3 to 1.9
inline constexpr uint32_t kDocOld = 0x080;        // before version 1.2
inline constexpr uint32_t kDocSilent = 0x100;     // its warnings are not to be shown any more
inline constexpr uint32_t kDocSpareFlag = 0x200;  // for the caller; means nothing here
inline constexpr uint32_t kDocLinearized = 0x400;
inline constexpr uint32_t kDocSettableFlags =
    kDocChanged | kDocClientFlag | kDocRemoveFile | kDocSilent | kDocSpareFlag;
VELX_API uint32_t PDDocGetFlags(PDDoc* doc);
VELX_API void PDDocSetFlags(PDDoc* doc, uint32_t flags);   // those of kDocSettableFlags
VELX_API void PDDocClearFlags(PDDoc* doc, uint32_t flags); // the same, except kDocClientFlag

// Texts are written with a zero byte at the end and cut to the buffer's size. The result is how
// many bytes were written, or the full length when the buffer is null.
VELX_API int32_t PDDocGetFileName(PDDoc* doc, char* buffer, int32_t size);
VELX_API int32_t PDDocGetInfo(PDDoc* doc, const char* key, char* buffer, int32_t size); // "Title"...

// The first (0) or second (1) part of the file identifier: bytes, without a zero after them.
// Returns its full length.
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
VELX_API int16_t PDDocGetPageMode(PDDoc* doc); // that behind the full screen, if it opens full screen
VELX_API RTBool PDDocGetFullScreen(PDDoc* doc);
VELX_API RTBool PDDocGetKioskBool(PDDoc* doc, RTAtom key, RTBool missing); // of ViewerPreferences
VELX_API LumObj PDDocGetOpenAction(PDDoc* doc);
VELX_API void PDDocSetOpenAction(PDDoc* doc, LumObj action); // null removes it

// --- Problems found while reading or drawing -------------------------------------

// The first three are kept. The texts follow the rule above, but the result is always the full
// length.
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
    kProblemObject = 0x1000, // one that can't be read
    kProblemLayers = 0x2000,
    kProblemCMap = 0x4000,
    kProblemAppearance = 0x8000,
};
// Returns true for the first problem of a kind, which is then to be added. Each kind is one of the bits
// above.
RTBool PDDocReportOnce(PDDoc* doc, uint32_t kind);

// --- Its fonts ---------------------------------------------------------------------

using PDFontEnumProc = RTBool (*)(PDFont* font, void* nothing, RTWord clientData);
inline constexpr int32_t kLastPage = -2; // as the last page
inline constexpr int32_t kAllPages = -3; // as the first one
VELX_API void PDDocEnumFonts(PDDoc* doc, int32_t firstPage, int32_t lastPage, PDFontEnumProc procedure,
                             RTWord clientData, const RTProgressMonitor* monitor, RTWord monitorData);
// Those that were used so far, without the parts of composite fonts.
VELX_API void PDDocEnumLoadedFonts(PDDoc* doc, PDFontEnumProc procedure, RTWord clientData);

// Those that the resources of a page name, also through forms, patterns and annotations. Type 3 fonts
// are left out. Returns whether the procedure wanted them all.
VELX_API RTBool PDPageEnumFonts(PDPage* page, PDFontEnumProc procedure, RTWord clientData);

// --- Files that are still arriving ---------------------------------------------------

// Whether the file says which of its bytes belong to which page. Only then do the others ask for
// bytes ahead of their use.
VELX_API RTBool PDDocUseQuorvane(PDDoc* doc);
VELX_API RTBool PDDocReadAhead(PDDoc* doc, int32_t flags);
VELX_API RTBool PDDocReadAheadPages(PDDoc* doc, int32_t first, int32_t count);
VELX_API RTBool PDDocReadAheadThreads(PDDoc* doc);

// --- Pages ----------------------------------------------------------------------------
//
// A page that can't be read is handed out all the same, empty and marked with kPageDrawError.

VELX_API PDPage* PDDocAcquirePage(PDDoc* doc, int32_t index); // from 0
VELX_API PDPage* PDDocAcquirePageByObj(PDDoc* doc, LumObj page);
VELX_API void PDPageRelease(PDPage* page); // null is ignored
VELX_API void PDPageValidate(PDPage* page);

VELX_API PDDoc* PDPageGetDoc(PDPage* page);
VELX_API int32_t PDPageGetNumber(PDPage* page);
VELX_API int32_t PDPageNumFromLumObj(LumObj page); // -1: not in the page tree
inline int32_t PDLumObjToPageNum(LumObj page) { return PDPageNumFromLumObj(page); }
VELX_API LumObj PDPageGetLumObj(PDPage* page);
VELX_API LumObj PDPageGetLumResources(PDPage* page); // its own or the inherited ones

inline constexpr uint32_t kPageDrawError = 0x01; // it could not be read or drawn correctly
inline constexpr uint32_t kPageEmpty = 0x40;     // no contents
VELX_API uint32_t PDPageGetFlags(PDPage* page);
VELX_API void PDPageSetDrawError(PDPage* page, RTBool failed); // false changes nothing

// Boxes are in the page's user space, in whole points. The size is that of the crop box as it is
// displayed.
VELX_API int32_t PDPageGetRotate(PDPage* page); // 0 to 359, clockwise
VELX_API void PDPageGetMediaBox(PDPage* page, FixedRect* box);
VELX_API void PDPageGetCropBox(PDPage* page, FixedRect* box);
// The largest page is not kept: finding it would read the whole document.
inline void PDDocUpdateMaxPageSize() {}
inline RTBool PDDocGetMaxPageSize(PDDoc*, Fixed*, Fixed*) { return false; }
VELX_API void PDPageGetSize(PDPage* page, Fixed* width, Fixed* height);

// Map user space to the displayed page, in points. The first has its origin in the lower left corner,
// with y growing upwards; the second in the upper left corner, with y growing downwards.
VELX_API void PDPageGetDefaultMatrix(PDPage* page, FixedMatrix* matrix);
VELX_API void PDPageGetFlippedMatrix(PDPage* page, FixedMatrix* matrix);

// The box around all that is drawn, found out by a run through the contents, without and with
// the annotations.
VELX_API void PDPageGetBBox(PDPage* page, FixedRect* box);
VELX_API void PDPageGetBBoxWithAnnots(PDPage* page, FixedRect* box, RTBool includeHidden);

// Runs the contents and the appearances of the annotations, and hands over the text (PDWordProc,
// content/content_api.h).
using PDPageTextProc = RTBool (*)(PDContentMachine* machine, const PDTextChunk* chunk, RTWord clientData);
VELX_API void PDPageEnumTextWithAnnots(PDPage* page, PDPageTextProc procedure, RTWord clientData);
VELX_API RTBool PDPageWasCancelled(PDPage* page); // its last run

// --- Guards -----------------------------------------------------------------------------

struct PDDocReleaser {
    void operator()(PDDoc* doc) const { PDDocRelease(doc); }
};
using PDDocPtr = std::unique_ptr<PDDoc, PDDocReleaser>;

struct PDPageReleaser {
    void operator()(PDPage* page) const { PDPageRelease(page); }
};
using PDPagePtr = std::unique_ptr<PDPage, PDPageReleaser>;
