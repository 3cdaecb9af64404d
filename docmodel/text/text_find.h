// Searching the text of a document, page by page.
//
//     PDFindPtr find(PDFindCreate(doc));
//     PDFindSetPage(find.get(), page);
//     while (PDTextSelectPtr hit{PDFindText(find.get(), "text", 0, 0, 0, nullptr, 0)}) ...
//
// The hits of a page are in the order of the word finder's sorted table. The words of a phrase must be
// consecutive there, or continue from line to line within a column. A hit consists of whole words.
// text_match.h defines what matches.
#pragma once

#include "docmodel/text/text_select.h"

struct PDFind;

enum : uint32_t {
    PDFindMatchWholeWord = 0x001, // a punctuation mark may follow the word
    PDFindMatchCase = 0x002,
    PDFindReverse = 0x004,   // from the last hit of a page to the first
    PDFindAllOnPage = 0x008, // returns all hits on the page as one selection
    PDFindFoldWidth = 0x100, // if the encoding is double-byte: wide and narrow forms are the same
};

VELX_API PDFind* PDFindCreate(PDDoc* doc); // begins on the first page; does not keep the document open
VELX_API void PDFindDestroy(PDFind* find); // null is ignored

VELX_API PDDoc* PDFindGetDoc(PDFind* find);
VELX_API int32_t PDFindGetPage(PDFind* find); // -1 if `find` is null, or the page does not exist
VELX_API void PDFindSetPage(PDFind* find, int32_t page);

// Returns the next hit on the page as a new selection, or null if there is none, or if `cancel` returns true.
// The first call after PDFindSetPage searches the page for `text`. Later calls step through the hits on this
// page, and use only the options PDFindReverse and PDFindAllOnPage. If a page has changed, they search again.
// A call that raises an error can be repeated.
using PDFindCancelProc = RTBool (*)(RTWord clientData);
VELX_API PDTextSelect* PDFindText(PDFind* find, const char* text, uint32_t options, RTWord reserved1,
                                  RTWord reserved2, PDFindCancelProc cancel, RTWord cancelData);

struct PDFindDestroyer {
    void operator()(PDFind* find) const { PDFindDestroy(find); }
};
using PDFindPtr = std::unique_ptr<PDFind, PDFindDestroyer>;
