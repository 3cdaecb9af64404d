// Selected text in the viewer: its highlight, selecting with the mouse, and copying.
//
// A document's selection of type "Text" is a PDTextSelect (docmodel/text/text_select.h), which the document
// owns. Points are in the device space of the page view's current page.
#pragma once

#include "viewer/base/types.h"

struct PDTextSelect;
struct RTProgressMonitor;

// These apply to the part of the selection that is on the current page. Highlighting inverts: a second time
// erases.
VELX_API void UIPageViewHighlightText(UIPageView* pageView, PDTextSelect* selection);
VELX_API void UIPageViewInvalidateText(UIPageView* pageView, PDTextSelect* selection);
VELX_API RTBool UIPageViewPointInText(UIPageView* pageView, int16_t x, int16_t y, PDTextSelect* selection);

// Follows the pointer word by word until the button is released, and leaves the words highlighted. A given
// selection is extended. The caller owns both that and the result, which is null if nothing is selected.
VELX_API PDTextSelect* UIPageViewTrackText(UIPageView* pageView, int16_t x, int16_t y,
                                           PDTextSelect* extended);

// The words in the beads of an article thread; null when there are none. Errors and canceling end the
// search, and everything found so far is returned.
VELX_API PDTextSelect* PDDocGetThreadText(PDDoc* doc, LumObj thread, const RTProgressMonitor* monitor,
                                          RTWord monitorData, RTBool (*cancel)(RTWord clientData),
                                          RTWord cancelData);

// --- Copying ---------------------------------------------------------------------

// Called once for each format that a server produces.
using UITextCopyProc = void (*)(RTAtom format, char* data, int32_t length, RTWord clientData);

struct UITextCopyServer {
    struct Entry {
        RTAtom format;
        void (*copy)(UIDoc* doc, int32_t page, PDTextSelect* selection, RTAtom format, UITextCopyProc output,
                     RTWord clientData);
    };
    int32_t count;
    const Entry* entries;
};
VELX_API void UITextRegisterCopyServers(const UITextCopyServer* servers); // kept by pointer

// Passes the text of a selection, or without one that of the whole page, to `output`. Raises when the
// document forbids copying, when no server has the format, and for a whole page without words.
VELX_API void UIDocGetPageText(UIDoc* doc, int32_t page, PDTextSelect* selection, RTAtom format,
                               UITextCopyProc output, RTWord clientData);

namespace viewer {
void RegisterTextSelectionServer();
} // namespace viewer
