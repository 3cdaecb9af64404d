// Selected text in the viewer: its highlight, selecting with the mouse, and copying.
//
// A document's selection of type "Text" is a PDTextSelect (docmodel/text/text_select.h), which the document
// owns. Points are in the device space of the page view's current page.
#pragma once

#include "viewer/base/types.h"

struct PDTextSelect;
struct RTProgressMonitor;

// These functions use only the part of the selection that is on the current page. A highlight is drawn by
// inverting pixels in the color of the page view (UIPageViewSetColor), so drawing it a second time in the
// same color erases it.
VELX_API void UIPageViewHighlightText(UIPageView* pageView, PDTextSelect* selection);
VELX_API void UIPageViewInvalidateText(UIPageView* pageView, PDTextSelect* selection);
VELX_API RTBool UIPageViewPointInText(UIPageView* pageView, int16_t x, int16_t y, PDTextSelect* selection);

// Lets the user select text word by word until the mouse button is released, and leaves the words
// highlighted, in the color that the page view had at the beginning. If `extended` is a single run of words,
// that run is extended. The caller owns both `extended` and the result. Returns null if nothing is selected.
VELX_API PDTextSelect* UIPageViewTrackText(UIPageView* pageView, int16_t x, int16_t y,
                                           PDTextSelect* extended);

// Selects the words in the beads (the parts) of an article. Returns null if there are none. After an error or
// a cancel, returns what has been found so far.
VELX_API PDTextSelect* PDDocGetThreadText(PDDoc* doc, LumObj thread, const RTProgressMonitor* monitor,
                                          RTWord monitorData, RTBool (*cancel)(RTWord clientData),
                                          RTWord cancelData);

// --- Copying ---------------------------------------------------------------------

// Receives copied text. Called once for each format that a copy server produces.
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
VELX_API void UITextRegisterCopyServers(const UITextCopyServer* servers); // only the pointer is kept

// Passes the text of `selection` to `output`, or that of the whole page if `selection` is null. If `format`
// is atom::All, passes all formats. Raises an error if the document forbids copying, if no copy server is
// registered for `format`, or if the whole page has no words.
VELX_API void UIDocGetPageText(UIDoc* doc, int32_t page, PDTextSelect* selection, RTAtom format,
                               UITextCopyProc output, RTWord clientData);

namespace viewer {
void RegisterTextSelectionServer();
} // namespace viewer
