// The data of a page view, for the viewer only. The shell and plug-ins use page_view.h instead.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/primitives.h"

#include <set>
#include <vector>

struct UIPageViewServer;

namespace viewer {

struct AnnotEntry {
    UIAnnotHandler* handler;
    PDAnnot annot;
    Fixed layer;
    UIRect rect;
    RTAtom subtype;
};

// A scroll bar of the surrounding scroll view. The page view has replaced its procedure, and keeps the
// previous one here to restore it.
struct TakenScrollBar {
    UIView* bar = nullptr;
    RTWord previousProc = 0, previousData = 0;
};

// The pages of a continuous layout that an update still has to draw.
struct ColumnDrawing {
    int32_t first = 0, last = -1;
    int32_t priorityPage = -1; // drawn before the others, because its data arrives first
    bool priority = false;     // the priority page is still to be drawn
    bool done = true;          // no page is partly drawn
    RTErrorCode error = 0;     // the first error, to be shown at the end
};

// --- The state that is reset whenever a document is attached, by who changes it ---------------

// How a page view arranges its pages. layout.cpp and navigation.cpp change this.
struct PageLayout {
    bool columnsOn = false;   // the layout is continuous
    bool columnsAuto = false; // with as many columns as fit
    int32_t numColumns = -2;
    int32_t columnOffset = 0;                  // 1 if the first page is alone on the right
    Fixed maxPageWidth = 0, maxPageHeight = 0; // of the pages that have been read so far
    int32_t cellWidth = 1, cellHeight = 1;
    bool fullScrolling = false; // a single page can be scrolled almost out of sight
};

// The state of the scroll bars while a single page is shown. The vertical bar moves by `vPerPage` for each
// page, and by `vLineStep` for each line. The page moves by `hStep` pixels for each position of the
// horizontal bar.
struct PageScrollBars {
    Fixed vRange = 0, vPerPage = 0, vLineStep = 0, vPos = 0;
    Fixed hStep = 0, hPos = 0;
    bool vInPage = false, hScrollable = false; // the page is taller, or wider, than the view
    // The number of the last mouse wheel event that has scrolled the page, or 0 if the current notch of the
    // wheel has not scrolled it. A notch arrives as one event for each line to scroll. The numbers of these
    // events count down to 1.
    //
    // If a notch has scrolled the page, its remaining events must not turn the page. These events have lower
    // numbers than `lastScrollEvent`. An event with the same or a higher number begins a new notch.
    int16_t lastScrollEvent = 0;
};

// Changes that have not been passed on yet to the controls around the page. `depth` counts nested operations.
struct PageOperations {
    int16_t depth = 0;
    // Whether the current page stays the same when the view scrolls, for example during a click or a drag.
    bool tempPageSwitch = false;
    int16_t extras = 0; // changes that were collected, such as kPageViewScrolled
    bool extrasDeferred = false;
    bool extrasWaitForDraw = false, extrasWaitForIdle = false;
};

// The page that the reader has requested last, and whether the view is still waiting for the data of that
// page.
struct PageTurning {
    int32_t targetPage = 0;
    uint32_t requestTicks = 0;
    bool pending = false; // waiting for the page; the view is gray meanwhile
};

struct ArticleReading {
    UIDocViewDef savedView = {}; // the view before the article was opened
    int32_t index = -1;          // the number of the article; -1 if none is being read
    LumObj bead;
    UIRect beadRect = {};
    int32_t keepDepth = 0; // while this is above 0, scrolling does not end the reading
    bool atStart = false, atEnd = false;
    int16_t iconX = 0, iconY = 0;
    int32_t iconPage = -1;
    bool iconPending = false;
};

// The color for drawing with the functions in primitives.h, and the area that is being drawn.
struct PagePen {
    PDColorSpec color = {1, {}};
    UIRect area = kUnlimitedRect;
};

struct DrawingState {
    int32_t incomplete = 0; // invalidations since the last complete drawing
    bool canceled = false, redrawAfterCancel = false;
    bool handScrolling = false; // set by the hand tool while it drags
    bool unfinished = false;    // the last slice left something for the next one
    ColumnDrawing columns;
    std::vector<PDPagePtr> visiblePages; // held, so that scrolling need not read their contents again
    uint32_t ticks = 0;                  // drawing time of the last page
    int32_t shownPage = -1;              // the page that was drawn last in any layout
    int32_t lastPage = -1;               // the last page that was drawn completely in the single-page layout
    int32_t openActionPage = -1;         // the page whose open action ran last
    std::vector<int32_t> leadOn;         // pages whose open actions have led here, to stop a loop
    RTWord machinePort = 0;
    int32_t machinePortUses = 0;
    // The errors of which the user has not been told yet, each with the number of the page.
    std::set<std::pair<int32_t, RTErrorCode>> errors;
};

// The annotations of a page. `entries` is filled only when needed, so read it with viewer::AnnotEntries.
struct PageAnnots {
    std::vector<AnnotEntry> entries;
    int32_t page = -1; // the page that `entries` is for
    UIView* activeNote = nullptr;
    int32_t selectedPage = -1; // the page of the selected annotation
};

struct PageViewState {
    UIDoc* doc = nullptr;

    // The current page, which navigation.cpp and zoom.cpp change.
    int32_t pageNum = -1;
    // The page that the reader has gone to, or -1 after scrolling. It stays the current page while it is
    // visible.
    int32_t wantedPage = -1;
    PDPage* page = nullptr;              // a reference that must be released
    Fixed pageWidth = 0, pageHeight = 0; // in points, as it is shown
    // The last error in loading a page. If it occurs again, it is not shown to the user a second time.
    RTErrorCode pageError = 0;
    UIZoomType zoomType = kZoomFixed;
    Fixed zoom = kFixedOne;
    FixedMatrix pageToDevice = kIdentity, deviceToPage = kIdentity;

    PageLayout layout;
    PageScrollBars bars;
    PageOperations operations;
    PageTurning turning;
    ArticleReading article;
    PagePen pen;
    DrawingState drawing;
    PageAnnots annots;
};

} // namespace viewer

// The data of a page view. If a Hold (viewer/base/scopes.h) keeps the record after the page view was
// destroyed, the record has no document and no view.
struct UIPageView : viewer::PageViewState, viewer::Holdable {
    UIView* view = nullptr;
    const UIPageViewServer* server = nullptr;
    uint32_t attachments = 0; // how often the view was given another document, or none
    bool isDrawing = false;
    bool embedded = false;     // no columns, and nothing to scroll
    bool layoutPending = true; // true until the view is drawn for the first time

    // The controls around the page view. Each may be null.
    viewer::TakenScrollBar vScroll, hScroll;
    UIView* splitterDrag = nullptr;
    UIView* pageButton = nullptr;
    UIView* zoomButton = nullptr;
    UIView* statusButton = nullptr;
    UIView* progressView = nullptr;
    // The view that shows a page number while the thumb of the vertical scroll bar is dragged.
    UIView* pageTip = nullptr;
};

namespace viewer {

// Returns the annotations of the current page, from the lowest to the topmost one, without those that are
// ignored (see annotations.h).
const std::vector<AnnotEntry>& AnnotEntries(UIPageView* pageView);

} // namespace viewer
