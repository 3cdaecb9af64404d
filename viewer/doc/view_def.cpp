/*
 * Reads and changes how a document's window is arranged, and converts that arrangement to and from
 * a UIDocViewDef. The view mode is not stored as such: it is derived from the kDocViewMode value
 * of a view, the pane class in the over view, and the splitter position, where 0 means a closed
 * pane. Setting a mode changes these same values, and the document record remembers the pane's
 * size for the next opening. Applying a view definition goes from the outside in: first the frame,
 * then the mode and splitter, then the pages, and at last the scroll position of the side pane.
 * The viewer preferences are read from the file once, kept in the document record, and can forbid
 * a change of mode.
 */
#include "viewer/doc/view_def.h"

#include "docmodel/navigation/articles.h"
#include "support/own_atoms.h"
#include "viewer/annots/articles.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/bookmark_pane.h"
#include "viewer/panes/splitter.h"
#include "viewer/panes/thumbnail_pane.h"
#include "viewer/view/window.h"

#include <cstring>

using namespace viewer;

// Connects each key in the file with its flag. Loading and lookup both go through this table, so a
// new preference needs an entry here to be read at all.
static constexpr struct {
    RTAtom key;
    RTBool UIDocViewerPrefs::*flag;
} kViewerPrefs[] = {
    {atom::HideMenubar, &UIDocViewerPrefs::hideMenubar},
    {atom::HideToolbar, &UIDocViewerPrefs::hideToolbar},
    {atom::HideWindowUI, &UIDocViewerPrefs::hideWindowUI},
    {atom::DisableFullscreen, &UIDocViewerPrefs::disableFullscreen},
    {atom::DisableKeyboard, &UIDocViewerPrefs::disableKeyboard},
    {atom::CenterWindow, &UIDocViewerPrefs::centerWindow},
    {atom::FitWindow, &UIDocViewerPrefs::fitWindow},
};

void UIDocLoadViewerPrefs(UIDoc* doc) {
    if (doc->viewerPrefs) return;
    // The record is created with all flags false before anything is read. Without a PDDoc, or
    // after an error, the flags not yet read stay false, and later calls return early.
    UIDocViewerPrefs& prefs = doc->viewerPrefs.emplace();
    if (!doc->pdDoc) return;
    RTIgnoreErrors([&] {
        for (const auto& [key, flag] : kViewerPrefs) prefs.*flag = PDDocGetKioskBool(doc->pdDoc, key, false);
    });
}

UIDocViewerPrefs viewer::ViewerPrefs(UIDoc* doc) {
    // Preferences that are turned off look like a file that asks for nothing; the loaded flags
    // stay untouched in the record.
    if (!doc || doc->viewerPrefsOff) return {};
    UIDocLoadViewerPrefs(doc);
    return *doc->viewerPrefs;
}

RTBool UIDocGetViewerPref(UIDoc* doc, RTAtom key) {
    const UIDocViewerPrefs prefs = ViewerPrefs(doc);
    for (const auto& each : kViewerPrefs) {
        if (key == each.key) return prefs.*each.flag;
    }
    return prefs.fitWindow;
}

UIView* UIDocGetSplitterView(UIDoc* doc) { return doc->splitterView; }
UIView* UIDocGetOverView(UIDoc* doc) { return doc->overView; }
void UIDocSetOverView(UIDoc* doc, UIView* view) { doc->overView = view; }

void UIDocSetSplitterView(UIDoc* doc, UIView* view) {
    doc->splitterView = view;
    // Gives the first opening of the pane a size, since no earlier size is known for a new
    // splitter.
    doc->rememberedSplitterPosition = int16_t(PrefNumber(kPrefDefaultSplitterPos));
}

int16_t UIDocGetRememberedSplitterPosition(UIDoc* doc) { return doc->rememberedSplitterPosition; }

int16_t UIDocGetSplitterPosition(UIDoc* doc) {
    // This is the clamped position, while UIDocSetSplitterPosition writes the unclamped one, so
    // the value read can differ from the value set.
    return int16_t(UIViewGetValue(doc->splitterView, kSplitterClampedPosition));
}

void UIDocSetSplitterPosition(UIDoc* doc, int16_t position) {
    if (!doc->splitterView) return;
    int16_t& remembered = doc->rememberedSplitterPosition;
    // The size must be saved before the position is overwritten below. Closing a pane of size 150
    // stores 150, and reopening uses it.
    if (position == 0) remembered = int16_t(UIViewGetValue(doc->splitterView, kSplitterPosition));
    // A splitter that was already closed yields 0 above. UIDocSetViewMode opens the pane with the
    // remembered size, and 0 would leave it closed, so the default takes its place.
    if (remembered == 0) remembered = int16_t(PrefNumber(kPrefDefaultSplitterPos));
    UIViewSetValue(doc->splitterView, kSplitterPosition, position);
}

uint8_t UIDocGetSplitterOrientation(UIDoc* doc) {
    return UIViewGetValue(doc->splitterView, kSplitterStacked) != 0;
}

void UIDocSetSplitterOrientation(UIDoc* doc, uint8_t orientation) {
    // Only 1 puts the pane above the pages; any other value puts it beside them.
    UIViewSetValue(doc->splitterView, kSplitterStacked, orientation == 1);
}

// The class name of the pane for a mode, or null if the mode has no side pane. The names are
// string literals, so the over view can keep the bare pointer as a value.
static const char* PaneClass(UIDocViewMode mode) {
    return mode == kViewThumbs ? "UIThumbView" : mode == kViewBookmarks ? "UIBookmarkView" : nullptr;
}

// Whether `mode` takes away the pane in which the selected objects are shown. Selected thumbnails,
// for example, are lost to view in kViewBookmarks, but not in kViewThumbs.
static bool HidesSelection(UIDocViewMode mode, RTAtom type) {
    if (type == atom::Thumbnail) return mode == kViewPagesOnly || mode == kViewBookmarks;
    if (type == atom::Bookmark || type == atom::EditBookmark)
        return mode == kViewPagesOnly || mode == kViewThumbs;
    return false;
}

UIDocViewMode UIDocGetViewMode(UIDoc* doc) {
    // The "UIDocView", which is the parent of the splitter, stores the value kDocViewMode. The main view of
    // the window can be a different view that contains the "UIDocView" and does not store this value.
    UIView* docView = doc->splitterView ? UIViewGetParent(doc->splitterView) : UIDocGetMainView(doc);
    const RTWord mainViewMode = UIViewGetValue(docView, kDocViewMode);
    // These two modes come before the pane, which may still have a class and a size while they are
    // on.
    if (mainViewMode == kMainViewFullScreen) return kViewFullScreen;
    if (mainViewMode == kMainViewNoWindowUI) return kViewNoWindowUI;
    const auto* pane = FromWord<const char*>(UIViewGetValue(doc->overView, kOverViewPaneClass));
    // A class alone is not enough: closing the splitter directly leaves the class in place, but no
    // pane is to be seen.
    if (!pane || UIDocGetSplitterPosition(doc) == 0) return kViewPagesOnly;
    // The names are compared as text, because the stored pointer need not be the literal from
    // PaneClass. A pane of another class counts as pages only.
    for (UIDocViewMode mode : {kViewBookmarks, kViewThumbs}) {
        if (strcmp(pane, PaneClass(mode)) == 0) return mode;
    }
    return kViewPagesOnly;
}

void UIDocSetViewMode(UIDoc* doc, UIDocViewMode mode) {
    if (mode == kViewUnknown || UIDocIsFullScreenDoc(doc)) return;
    // A file that hides the window's controls keeps them hidden: the only mode still accepted is
    // kViewNoWindowUI.
    if (ViewerPrefs(doc).hideWindowUI && mode != kViewNoWindowUI) return;
    const UIDocViewMode current = UIDocGetViewMode(doc);
    if (mode == current) return;
    // The views are told only when this mode begins or ends. On entering it, the work is done, and
    // the pane keeps its class and size. On leaving it, the steps below still set up the pane.
    if (mode == kViewNoWindowUI || current == kViewNoWindowUI) {
        doc->mainViewMode = mode == kViewNoWindowUI ? kMainViewNoWindowUI : kMainViewNormal;
        if (UIView* main = UIDocGetMainView(doc))
            UIViewSetValueChildren(main, kDocViewMode, doc->mainViewMode);
        if (mode == kViewNoWindowUI) return;
    }

    if (HidesSelection(mode, UIDocGetSelectionType(doc))) UIDocClearSelection(doc, true);
    UIViewSetValue(doc->overView, kOverViewPaneClass, ToWord(PaneClass(mode)));
    // The splitter moves only if the pane opens or closes. A change from bookmarks to thumbnails
    // keeps the current size.
    const bool isOpen = UIDocGetSplitterPosition(doc) != 0, toOpen = mode != kViewPagesOnly;
    if (isOpen != toOpen)
        UIDocSetSplitterPosition(doc, toOpen ? doc->rememberedSplitterPosition : int16_t(0));
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
}

// If both panes exist, the thumbnails win; if neither does, the result is null.
static UIView* SidePane(UIDoc* doc) {
    if (doc->thumbView) return UIThumbViewGetUIView(doc->thumbView);
    return doc->bookmarkView ? UIBookmarkViewGetUIView(doc->bookmarkView) : nullptr;
}

static void GetPages(UIPageView* pageView, UIDocViewDef* view) {
    view->pageViewValid = true;
    view->layoutMode = UIPageViewGetLayoutMode(pageView);
    view->pageNum = UIPageViewGetPageNum(pageView);
    view->zoomType = UIPageViewGetZoomType(pageView);
    view->zoom = UIPageViewGetZoom(pageView);
    UIPageViewGetOrigin(pageView, &view->originX, &view->originY);
    // A recorded view resumes its article at the recorded bead. A caller who wants it read from
    // the start sets this flag afterwards.
    view->readThread = false;
    view->threadIndex = UIPageViewGetThreadIndex(pageView);
    view->activeBead = UIPageViewGetActiveBead(pageView);
}

static void UsePages(UIDoc* doc, UIDocViewDef* view) {
    UIPageView* pageView = doc->pageView;
    const PageViewOperation operation(pageView);
    // The origin must come last, because the layout, the page and the zoom decide where the pages
    // lie and would undo an earlier scroll.
    UIPageViewSetLayoutMode(pageView, view->layoutMode);
    UIPageViewGoTo(pageView, view->pageNum);
    UIPageViewZoomTo(pageView, view->zoomType, view->zoom);
    UIPageViewScrollTo(pageView, view->originX, view->originY);
    UIPageViewUpdateUIExtras(pageView, kPageViewPageChanged); // even if the page is the same as before

    const auto thread = [&] { return PDDocGetThread(doc->pdDoc, view->threadIndex); };
    // The index may come from an earlier state of the file. It is cleared in `view` itself, so the
    // caller can see that the article is gone.
    if (view->threadIndex != kNoThread && !Guarded([&] { return PDThreadIsValid(thread()); }))
        view->threadIndex = kNoThread;
    // Starting from the beginning needs no bead, so the check of the active bead below is skipped.
    if (view->readThread && view->threadIndex != kNoThread)
        return UIPageViewStartReadingThread(pageView, thread());
    // An article can be resumed only at a bead of this document. If the document was closed and opened again
    // since, the bead in `view` is null or invalid, or even an object of another document.
    const auto canResume = [&] {
        return LumObjGetDoc(view->activeBead) == PDDocGetLumDoc(doc->pdDoc) &&
               PDBeadIsValid(view->activeBead);
    };
    if (view->threadIndex != kNoThread && !Guarded(canResume)) view->threadIndex = kNoThread;
    // The index is also set if it is kNoThread, so that it replaces the index of an article
    // followed before.
    UIPageViewSetThreadIndex(pageView, view->threadIndex);
    UIPageViewSetActiveBead(pageView, view->activeBead);
}

void UIDocGetViewDef(UIDoc* doc, UIDocViewDef* view) {
    if (!view) return;
    // All flags are cleared first, so that each part not reached below, such as the splitter of a
    // window without one, is marked as not recorded.
    view->bringToFront = view->pageViewValid = view->splitterValid = view->frameValid = false;
    if (!doc) return;
    view->bringToFront = doc == UIAppGetActiveDoc();
    if (doc->pageView) GetPages(doc->pageView, view);
    if (doc->splitterView) {
        view->splitterValid = true;
        view->viewMode = UIDocGetViewMode(doc);
        view->splitterPosition = UIDocGetSplitterPosition(doc);
        UIViewGetOrigin(SidePane(doc), &view->paneOriginX, &view->paneOriginY);
    }
    if (UIWindow* window = UIDocGetUIWindow(doc)) UIWindowGetFrame(window, &view->frame);
}

void UIDocUseViewDef(UIDoc* doc, UIDocViewDef* view) {
    RTIgnoreErrors([&] {
        // Tested before `doc` is used again for the side pane, in case the document was closed by
        // the steps before.
        const DocWatch watch(doc);
        UIWindow* window = UIDocGetUIWindow(doc);
        if (view->bringToFront && window) UIWindowBringToFront(window);
        // The frame and the side pane must be set first, because they determine how far the pages can be
        // scrolled.
        if (view->frameValid && window) UIWindowSetFrame(window, &view->frame);
        if (view->splitterValid) {
            // The mode must come first, because it may open the pane at the remembered size. With
            // 150 remembered and 200 recorded, the pane opens at 150 and is then set to 200.
            UIDocSetViewMode(doc, view->viewMode);
            UIDocSetSplitterPosition(doc, view->splitterPosition);
        }
        if (view->pageViewValid && doc->pageView) UsePages(doc, view);
        if (UIView* pane = watch && view->splitterValid ? SidePane(doc) : nullptr)
            UIViewScrollTo(pane, view->paneOriginX, view->paneOriginY);
    });
}
