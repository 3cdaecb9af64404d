// Searches a whole document, page after page and around its end, for a text or for the next note.
#pragma once

#include "viewer/base/types.h"

struct PDTextSelect;
struct UIFind;

// The callbacks of a search. The monitor and each procedure may be null.
struct UIFindMonitor {
    int32_t size = sizeof(UIFindMonitor);
    // Called when the search goes to another page, with the number of that page. After a search without a
    // hit, called again to restore the page number that was shown before.
    void (*reportPage)(int32_t page, RTWord clientData) = nullptr;
    // Asks the user whether to continue at the other end of the document. If this is null, the search
    // continues.
    RTBool (*askWrap)(RTBool backward, RTWord clientData) = nullptr;
    void (*foundAtPage)(int32_t page, RTWord clientData) = nullptr; // a note was found on another page
    // Called when a search has found no hit on any other page, and is back on the page where it began.
    // `nothingFound` is true if the document has no hit at all.
    //
    // In a search for text, `nothingFound` is false if an earlier search for the same text had a hit. In a
    // search for notes, it is false if there is a note on the page where the search began.
    void (*searchEnded)(RTBool nothingFound, RTWord clientData) = nullptr;
};

using UIFindCancelTest = RTBool (*)(RTWord clientData);

VELX_API UIFind* UIFindCreate(UIDoc* doc);
// Destroys `find`, which may be null. A search that is still running ends as if the user had canceled it.
VELX_API void UIFindDestroy(UIFind* find);
VELX_API void UIFindReset(UIFind* find, int32_t page);
VELX_API RTBool UIFindWasSuccessful(UIFind* find); // whether there was a hit since the last reset
VELX_API int32_t UIFindGetPageNum(UIFind* find);

// Returns the next hit as a new selection, or null if there is none. `flags` and the reserved words are those
// of PDFindText.
VELX_API PDTextSelect* UIFindText(UIFind* find, const char* text, uint32_t flags,
                                  const UIFindMonitor* monitor, RTWord monitorData, RTWord reserved1,
                                  RTWord reserved2, UIFindCancelTest cancel, RTWord cancelData);

// Finds the note that follows `current`, and stores it in `next`. Returns false if none is found. If
// `current` is null, the search begins at the top of the page. Notes on a page are visited from top to
// bottom, and from left to right.
VELX_API RTBool UIFindNextTextNote(PDDoc* doc, int32_t page, const LumObj* current, LumObj* next,
                                   const UIFindMonitor* monitor, RTWord monitorData, UIFindCancelTest cancel,
                                   RTWord cancelData);

// The client data of UIFindCancelProc, with which PDFindText asks whether the search is canceled.
struct UIFindCancelContext {
    UIFind* find;
    UIFindCancelTest cancel;
    RTWord cancelData;
};
VELX_API RTBool UIFindCancelProc(RTWord context);
