// How a document's window is arranged: what the file asks for, the side pane and its splitter, and the view
// definition, which records what a window shows.
#pragma once

#include "viewer/base/types.h"

// --- What the file asks for ------------------------------------------------------------------

struct UIDocViewerPrefs {
    RTBool hideMenubar, hideToolbar, hideWindowUI, disableFullscreen, disableKeyboard, centerWindow,
        fitWindow;
};

// Returns a viewer preference of the document, such as atom::HideMenubar, or false if the user has turned
// these preferences off.
VELX_API RTBool UIDocGetViewerPref(UIDoc* doc, RTAtom key);
VELX_API void UIDocLoadViewerPrefs(UIDoc* doc);

namespace viewer {
UIDocViewerPrefs ViewerPrefs(UIDoc* doc); // returns all viewer preferences
void ShowBarsAsWished(UIDoc* doc);        // shows or hides the menu bar and the toolbar
void FitWindowToPage(UIDoc* doc);         // needs a window, and a page in its page view
}

// --- View modes --------------------------------------------------------------------------------

// How a window shows its document. The values up to kViewBookmarks are the same as the page modes of the
// document model.
enum UIDocViewMode : int16_t {
    kViewUnknown,
    kViewPagesOnly,
    kViewThumbs,
    kViewBookmarks,
    kViewFullScreen,
    kViewNoWindowUI
};
VELX_API UIDocViewMode UIDocGetViewMode(UIDoc* doc);
VELX_API void UIDocSetViewMode(UIDoc* doc, UIDocViewMode mode);

// The value that the views in a document's window receive as kDocViewMode (doc_views.h).
enum UIDocMainViewMode : int32_t { kMainViewNormal, kMainViewFullScreen, kMainViewNoWindowUI };

// The position of the splitter is the width of the side pane, or its height if the pane is above the pages.
// Position 0 closes the pane, and the size that it had is remembered.
VELX_API int16_t UIDocGetSplitterPosition(UIDoc* doc);
VELX_API void UIDocSetSplitterPosition(UIDoc* doc, int16_t position);
VELX_API int16_t UIDocGetRememberedSplitterPosition(UIDoc* doc);
VELX_API uint8_t UIDocGetSplitterOrientation(UIDoc* doc);
VELX_API void UIDocSetSplitterOrientation(UIDoc* doc, uint8_t orientation);

VELX_API UIView* UIDocGetSplitterView(UIDoc* doc);
VELX_API void UIDocSetSplitterView(UIDoc* doc, UIView* view);
VELX_API UIView* UIDocGetOverView(UIDoc* doc);
VELX_API void UIDocSetOverView(UIDoc* doc, UIView* view);

// --- View definitions ----------------------------------------------------------------------------

struct UIDocViewDef {
    uint32_t size = sizeof(UIDocViewDef);
    RTBool bringToFront = false;

    RTBool pageViewValid = false;
    UILayoutMode layoutMode = {};
    int32_t pageNum = 0;
    UIZoomType zoomType = kZoomFixed;
    Fixed zoom = 0;
    int16_t originX = 0, originY = 0;
    RTBool readThread = false; // start the article instead of resuming it
    int32_t threadIndex = -1;
    LumObj activeBead;

    RTBool splitterValid = false;
    UIDocViewMode viewMode = kViewUnknown;
    int16_t splitterPosition = 0;
    int32_t paneOriginX = 0, paneOriginY = 0;

    RTBool frameValid = false;
    UIRect frame = {};
};

// Records in `view` what the window of `doc` shows. Stores the position of the window in view->frame, but
// sets view->frameValid to false, so that UIDocUseViewDef does not move the window. If `doc` is null, nothing
// in `view` is valid.
VELX_API void UIDocGetViewDef(UIDoc* doc, UIDocViewDef* view);
// Makes the window of `doc` show what `view` describes. Raises no errors. If the article in `view` no longer
// exists, or if its active bead is not an object of `doc`, sets view->threadIndex to kNoThread.
VELX_API void UIDocUseViewDef(UIDoc* doc, UIDocViewDef* view);
