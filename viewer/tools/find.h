// Searching a whole document, page after page and around its end: for a text, or for the next note.
#pragma once

#include "viewer/base/types.h"

struct PDTextSelect;
struct UIFind;

// The callbacks of a search, through which it interacts with the user. The monitor and each procedure may be
// null.
struct UIFindMonitor {
    int32_t size = sizeof(UIFindMonitor);
    // The page about to be searched; at the end of a search without a hit, the one to show again.
    void (*reportPage)(int32_t page, RTWord clientData) = nullptr;
    // Whether to continue at the other end of the document. Without the procedure the search continues.
    RTBool (*askWrap)(RTBool backward, RTWord clientData) = nullptr;
    void (*foundAtPage)(int32_t page, RTWord clientData) = nullptr; // a note, on another page
    // All pages were searched without a hit. `nothingFound` is false when there were hits before.
    void (*searchEnded)(RTBool nothingFound, RTWord clientData) = nullptr;
};

using UIFindCancelTest = RTBool (*)(RTWord clientData);

VELX_API UIFind* UIFindCreate(UIDoc* doc);
VELX_API void UIFindDestroy(UIFind* find); // null is ignored; a search that is running ends as canceled
VELX_API void UIFindReset(UIFind* find, int32_t page);
VELX_API RTBool UIFindWasSuccessful(UIFind* find); // since the last reset
VELX_API int32_t UIFindGetPageNum(UIFind* find);

// The next hit as a new selection, or null. The flags and the reserved words are those of PDFindText.
VELX_API PDTextSelect* UIFindText(UIFind* find, const char* text, uint32_t flags,
                                  const UIFindMonitor* monitor, RTWord monitorData, RTWord reserved1,
                                  RTWord reserved2, UIFindCancelTest cancel, RTWord cancelData);

// The note that follows `current` (null: the top of the page), from top to bottom and from left to right.
VELX_API RTBool UIFindNextTextNote(PDDoc* doc, int32_t page, const LumObj* current, LumObj* next,
                                   const UIFindMonitor* monitor, RTWord monitorData, UIFindCancelTest cancel,
                                   RTWord cancelData);

// What PDFindText polls. Its client data is the address of a UIFindCancelContext.
struct UIFindCancelContext {
    UIFind* find;
    UIFindCancelTest cancel;
    RTWord cancelData;
};
VELX_API RTBool UIFindCancelProc(RTWord context);
