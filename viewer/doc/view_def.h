// How a document's window is arranged: what the file asks for, the side pane and its splitter, and the
// view definition, which records all that a window shows so that it can be shown again.
#pragma once

#include "viewer/base/types.h"

// --- What the file asks for ------------------------------------------------------------------

struct UIDocViewerPrefs {
    RTBool hideMenubar, hideToolbar, hideWindowUI, disableFullscreen, disableKeyboard, centerWindow,
        fitWindow;
};

// The key is atom::HideMenubar or the like. All are false while the user has turned them off.
VELX_API RTBool UIDocGetViewerPref(UIDoc* doc, RTAtom key);
VELX_API void UIDocLoadViewerPrefs(UIDoc* doc);

namespace viewer {
UIDocViewerPrefs ViewerPrefs(UIDoc* doc); // all of them at once
void ShowBarsAsWished(UIDoc* doc);        // the menu bar and the toolbar
void FitWindowToPage(UIDoc* doc);         // it must have a window, and a page in its page view
}

// --- View modes --------------------------------------------------------------------------------

// Up to kViewBookmarks these are the page modes of the document model.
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

// What the views of a document window are told as their value 1001.
enum UIDocMainViewMode : int32_t { kMainViewNormal, kMainViewFullScreen, kMainViewNoWindowUI };

// The position is the width of the side pane. Closing the pane with 0 remembers the width that it had.
VELX_API int16_t UIDocGetSplitterPosition(UIDoc* doc);
VELX_API void UIDocSetSplitterPosition(UIDoc* doc, int16_t position);
VELX_API int16_t UIDocGetRememberedSplitterPosition(UIDoc* doc);
VELX_API uint8_t UIDocGetSplitterOrientation(UIDoc* doc);
VELX_API void UIDocSetSplitterOrientation(UIDoc* doc, uint8_t orientation);

// The two views tell the document about themselves.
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
    RTBool readThread = false; // start reading the article instead of resuming it
    int32_t threadIndex = -1;
    LumObj activeBead;

    RTBool splitterValid = false;
    UIDocViewMode viewMode = kViewUnknown;
    int16_t splitterPosition = 0;
    int32_t paneOriginX = 0, paneOriginY = 0;

    RTBool frameValid = false;
    UIRect frame = {};
};

// Fills in the frame too, but leaves frameValid false. For a null document nothing is valid.
VELX_API void UIDocGetViewDef(UIDoc* doc, UIDocViewDef* view);
// Raises nothing. An article that no longer exists is dropped from the record.
VELX_API void UIDocUseViewDef(UIDoc* doc, UIDocViewDef* view);
