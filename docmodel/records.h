// The records behind PDDoc and PDPage, and what all documents share.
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

// A registered security handler.
struct PDCryptEntry {
    const PDCryptHandler* handler;
    RTAtom filter, userName;
    RTWord clientData;
};
struct PDSecurity {
    const PDCryptEntry* entry = nullptr; // null if none
    void* data = nullptr;                // made by the handler
};

struct PDPage : RTAllocated {
    PDDoc* doc = nullptr;
    int32_t index = -1; // -1: the record is of no page any more and can serve another one
    LumObj dict;
    PDContent* content = nullptr; // kept for the next time
    bool isUnreadable = false;    // then it counts as empty
    bool canceled = false;        // the last run through the contents
    bool hasGaps = false;         // it has left something out that it would draw with more memory
    int32_t uses = 0;
    int32_t hits = 0;   // how often it was found by its index
    uint32_t flags = 0; // kPageDrawError, kPageEmpty, and the kinds of problems already reported
    std::optional<Rect16> marks;
    Rect16 mediaBox = {0, 0, 612, 792}, cropBox = mediaBox;
    DoublePoint origin; // of their coordinates: PDPageOrigin
    int32_t width = 612, height = 792;
};

class PDBookmarkCounter;

struct PDDoc : RTAllocated {
    LumDoc* lumDoc = nullptr;
    RTFile* file = nullptr;
    RTStm* stm = nullptr;
    bool ownsFile = false;
    bool opened = false;             // not while it is read, or its password is asked for; nor if hidden
    PDLinearState* loader = nullptr; // of a linearized file, whose pages can be fetched one by one

    LumObj catalog, pagesRoot, outlines;
    bool outlineIsCounted = false;                      // the counts of the bookmarks are right
    std::shared_ptr<PDBookmarkCounter> bookmarkCounter; // while that is being done
    int32_t serialNumber = 0;
    int32_t uses = 1; // pages that are held count too
    uint32_t flags = 0;

    int32_t pageCount = -1; // not known yet
    PDPageIndex pageIndex;
    std::vector<std::unique_ptr<PDPage>> pages;
    std::map<int32_t, uint32_t> pageFlags; // by page index, of pages whose record has gone
    // Of the pages on which annotations were found, once one of them was not 0: an annotation need not name
    // its page.
    std::unordered_map<LumObj, DoublePoint, LumObjHasher, LumObjSame> annotOrigins;
    PDDocFonts* fonts = nullptr;
    std::vector<std::unique_ptr<PDThumb>> thumbs;
    PDWordFinder* wordFinder = nullptr;

    struct Problem {
        RTErrorCode code;
        std::string message;
    };
    std::vector<Problem> problems;
    uint32_t reported = 0; // kinds of problems: see PDDocReportOnce

    PDSecurity security, newSecurity; // now, and after the next save; often with the same data
    int32_t permissions = kMayEverything;
};

// Puts it in one of the two places of a document. The data that was there is freed, unless the other
// place has it too.
void PDDocSetSecurity(PDDoc* doc, PDSecurity* place, PDSecurity security);
const PDCryptEntry* PDFindCryptHandler(RTAtom filter); // a registered one, or null

struct PDGlobals {
    std::vector<PDDoc*> documents; // open ones, in the order of opening
    int32_t lastSerialNumber = 0;

    int32_t hostEncoding = 0;
    const uint8_t* leadBytes = nullptr;
    int16_t toHost[256] = {}, fromHost[256] = {}; // PDFDocEncoding and back; -1 if there is no such character

    uint8_t substituteFonts = 0;
    int16_t textSelectWordOrder = 0;
    bool joinsLigatures = false; // in the text of selections

    std::vector<std::unique_ptr<PDCryptEntry>> securityHandlers; // without the built-in one
};
PDGlobals* PDGetGlobals(); // null before the start

void PDDocCloseAll(); // however often they are in use

// For records that belong to a document: they count as uses, and never free it.
inline void PDDocAddRef(PDDoc* doc) { doc->uses++; }
inline void PDDocDropRef(PDDoc* doc) {
    if (doc->uses == 0) Raise(kErrorOverReleased);
    doc->uses--;
}

void PDDocServeFonts(PDDoc* doc); // lets its fonts ask for their programs, and report problems

// --- Pages ---------------------------------------------------------------------

inline PDDoc* PDDocOf(LumDoc* doc) { return static_cast<PDDoc*>(LumDocGetClientDoc(doc)); }

// Forgets the contents that the page keeps; its flags are remembered for a later record. Returns
// whether that gave memory back.
bool PDPageDropContent(PDPage* page);
// Reads boxes and flags from the dictionary. What can't be read marks the page.
void PDPageLoadAttributes(PDPage* page);

// For a caller that has changed the page tree: finds out again which page each record is.
void PDDocRenumberPages(PDDoc* doc);
// For a caller that has changed the boxes or the rotation of the page with this dictionary.
void PDPageReloadAttributes(PDDoc* doc, LumObj dict);

// --- Results --------------------------------------------------------------------

// Writes a text as all functions with a buffer do: at most size - 1 bytes, and a zero byte. Returns
// how many were written; the full length when the buffer is null.
int32_t PDCopyText(std::string_view text, char* buffer, int32_t size);
