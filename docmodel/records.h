// The records behind PDDoc and PDPage, and the global data of the document model.
// Internal to docmodel.
#pragma once

#include "docmodel/docmodel_api.h"
#include "docmodel/pages/page_index.h"
#include "docmodel/pages/thumbnail_record.h"
#include "docmodel/security/security.h"
#include "objects/document.h"
#include "support/files/stream.h"
#include "support/memory.h"

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

struct PDContent;
struct PDLinearState;

struct PDCryptEntry {
    const PDCryptHandler* handler;
    RTAtom filter, userName;
    RTWord clientData;
};
struct PDSecurity {
    const PDCryptEntry* entry = nullptr; // null if the document is not encrypted
    void* data = nullptr;                // the handler's own data about the document
};

struct PDPage : RTAllocated {
    PDDoc* doc = nullptr;
    int32_t index = -1; // -1 if the record belongs to no page and can be reused
    LumObj dict;
    PDContent* content = nullptr; // kept for the next drawing
    bool isUnreadable = false;    // the page can't be read, and is drawn empty
    bool canceled = false;        // the last run of the contents was canceled
    bool hasGaps = false;         // the last drawing lacks something, for example for want of memory
    int32_t uses = 0;
    int32_t hits = 0;   // how often the record was found again by its index
    uint32_t flags = 0; // kPageDrawError, kPageEmpty, and the problems already reported
    // The box that PDPageGetBBox returns, if it is known.
    std::optional<Rect16> marks;
    Rect16 mediaBox = {0, 0, 612, 792}, cropBox = mediaBox;
    DoublePoint origin; // the origin of the boxes' coordinates: PDPageOrigin
    int32_t width = 612, height = 792;
};

class PDBookmarkCounter;

struct PDDoc : RTAllocated {
    LumDoc* lumDoc = nullptr;
    RTFile* file = nullptr;
    RTStm* stm = nullptr;
    bool ownsFile = false;
    // Whether PDDocOpen may return this document: not before it is completely open, and not after PDDocHide.
    bool opened = false;
    // Loads the pages of a linearized file one by one while it arrives from a server. Null for other files
    // and changed documents.
    PDLinearState* loader = nullptr;

    LumObj catalog, pagesRoot, outlines;
    bool outlineIsCounted = false; // the counts of all visible bookmarks have been checked
    std::shared_ptr<PDBookmarkCounter> bookmarkCounter; // exists while these counts are being checked
    int32_t serialNumber = 0;
    int32_t uses = 1; // references to the document, its pages and its thumbnails
    uint32_t flags = 0;

    int32_t pageCount = -1; // -1 if not known yet
    PDPageIndex pageIndex;
    std::vector<std::unique_ptr<PDPage>> pages;
    std::map<int32_t, uint32_t> pageFlags; // by page index; kept when a record is used for another page
    // Maps annotations to the origins of their pages (PDPageOrigin), because an annotation does not always
    // name its page. PDPageGetAnnot fills the map. An annotation that is not in the map counts as lying on a
    // page with the origin 0, 0. So the map stays empty if all pages have this origin.
    std::unordered_map<LumObj, DoublePoint, LumObjHasher, LumObjSame> annotOrigins;
    PDDocFonts* fonts = nullptr;
    std::vector<std::unique_ptr<PDThumb>> thumbs;
    PDWordFinder* wordFinder = nullptr;

    struct Problem {
        RTErrorCode code;
        std::string message;
    };
    std::vector<Problem> problems;
    uint32_t reported = 0; // flags of the problems already reported: see PDDocReportOnce

    // The current security of the document, and its security after the next save. Both may share the same
    // data.
    PDSecurity security, newSecurity;
    int32_t permissions = kMayEverything;
};

// Stores `security` in `place`, which must be &doc->security or &doc->newSecurity. Frees the old data of
// `place`, unless doc->security or doc->newSecurity still uses it.
void PDDocSetSecurity(PDDoc* doc, PDSecurity* place, PDSecurity security);
const PDCryptEntry* PDFindCryptHandler(RTAtom filter); // null if there is none

struct PDGlobals {
    std::vector<PDDoc*> documents; // in the order of opening
    int32_t lastSerialNumber = 0;

    int32_t hostEncoding = 0;
    const uint8_t* leadBytes = nullptr;
    // Tables from PDFDocEncoding to the system's code page, and back. The value is -1 if the other encoding
    // lacks the character.
    int16_t toHost[256] = {}, fromHost[256] = {};

    uint8_t substituteFonts = 0;
    int16_t textSelectWordOrder = 0;
    bool joinsLigatures = false; // copied text has AE and OE as single characters

    std::vector<std::unique_ptr<PDCryptEntry>> securityHandlers; // all but the built-in one
};
PDGlobals* PDGetGlobals(); // null before PDInitialize

void PDDocCloseAll(); // frees all documents, even if somebody still uses them

// These functions count the references of pages and thumbnails to their document. PDDocDropRef never frees
// the document.
inline void PDDocAddRef(PDDoc* doc) { doc->uses++; }
inline void PDDocDropRef(PDDoc* doc) {
    if (doc->uses == 0) Raise(kErrorOverReleased);
    doc->uses--;
}

// Gives two procedures to the document's fonts. One requests the data of a font program from a file that is
// still arriving. The other adds a problem with a font to the document's list of problems.
void PDDocServeFonts(PDDoc* doc);

// --- Pages ---------------------------------------------------------------------

inline PDDoc* PDDocOf(LumDoc* doc) { return static_cast<PDDoc*>(LumDocGetClientDoc(doc)); }

// Releases the compiled contents that `page` keeps, and returns whether memory was freed. Also saves the
// flags of the page in PDDoc::pageFlags, because this PDPage may be reused for another page.
bool PDPageDropContent(PDPage* page);
// Reads the page's boxes from its dictionary, and its flags from PDDoc::pageFlags. Sets kPageDrawError if the
// page can't be read.
void PDPageLoadAttributes(PDPage* page);

// Updates the page numbers in the page records after a change of the page tree.
void PDDocRenumberPages(PDDoc* doc);
// Reads the boxes and the rotation of a page again. Call this after changing them in the page dictionary
// `dict`.
void PDPageReloadAttributes(PDDoc* doc, LumObj dict);

// --- Results --------------------------------------------------------------------

// Copies `text` to `buffer`, cut to `size` - 1 bytes and followed by a zero byte. Returns the number of bytes
// copied without the zero byte, or the full length of the text if `buffer` is null.
int32_t PDCopyText(std::string_view text, char* buffer, int32_t size);
