// The record of a page view. For all of the viewer; the shell and plug-ins have page_view.h.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/primitives.h"

#include <vector>

struct UIPageViewServer;

namespace viewer {

// An annotation of the current page that has a handler.
struct AnnotEntry {
    UIAnnotHandler* handler;
    PDAnnot annot;
    Fixed layer;
    UIRect rect;
    RTAtom subtype;
};

// A bar of the scroll view that the page view has taken over.
struct TakenScrollBar {
    UIView* bar = nullptr;
    RTWord previousProc = 0, previousData = 0;
};

// The pages of a continuous layout that an update still has to draw.
struct ColumnDrawing {
    int32_t first = 0, last = -1;
    int32_t priorityPage = -1; // drawn before the others, because its data arrives first
    bool priority = false;     // that is still to be done
    bool done = true;          // no page is partly drawn
    RTErrorCode error = 0;     // the first, to be shown at the end
};

// --- The state that is reset whenever a document is attached, by who changes it ---------------

// layout.cpp.
struct PageLayout {
    bool columnsOn = false;   // it is continuous
    bool columnsAuto = false; // with as many columns as fit
    int32_t numColumns = -2;
    int32_t columnOffset = 0;                  // 1: the first page stands alone on the right
    Fixed maxPageWidth = 0, maxPageHeight = 0; // of the pages met so far
    int32_t cellWidth = 1, cellHeight = 1;
    bool fullScrolling = false; // a single page can be scrolled almost out of sight
};

// controls/scroll_bars.cpp: the scroll bars for a single page, in their own units.
struct PageScrollBars {
    Fixed vRange = 0, vPerPage = 0, vLineStep = 0, vPos = 0;
    Fixed hStep = 0, hPos = 0;
    bool vInPage = false, hScrollable = false; // the page is taller, or wider, than the view
    int16_t vScrolledBy = 0; // the line of the wheel's present notch that has scrolled the page; 0: none has
};

// page_changes.cpp and controls/extras.cpp: operations, and the changes that they have not yet passed on to
// the controls around the page.
struct PageOperations {
    int16_t depth = 0;
    bool tempPageSwitch = false; // the page under the pointer is current for the length of a click
    int16_t extras = 0;          // flags of the controls to be updated
    bool extrasDeferred = false;
    bool extrasWaitForDraw = false, extrasWaitForIdle = false;
};

// navigation.cpp: turning pages while the file is arriving.
struct PageTurning {
    int32_t targetPage = 0;
    uint32_t requestTicks = 0;
    bool pending = false; // the view is gray meanwhile
};

// viewer/annots: reading an article.
struct ArticleReading {
    UIDocViewDef savedView = {}; // from before it began
    int32_t index = -1;          // of the article
    LumObj bead;
    UIRect beadRect = {};
    int32_t keepDepth = 0; // above 0: moving the view does not end it
    bool atStart = false, atEnd = false;
    int16_t iconX = 0, iconY = 0;
    int32_t iconPage = -1;
    bool iconPending = false;
};

// primitives.cpp: what draws on the page from outside.
struct PagePen {
    PDColorSpec color = {1, {}};
    UIRect area = kUnlimitedRect;
};

// viewer/page/drawing.
struct DrawingState {
    int32_t incomplete = 0; // invalidations since the last complete drawing
    bool canceled = false, redrawAfterCancel = false;
    bool handScrolling = false; // set by the hand tool while it drags
    bool unfinished = false;    // the last slice left something for the next one
    ColumnDrawing columns;
    std::vector<PDPagePtr> visiblePages; // held, so that scrolling need not read their contents again
    uint32_t ticks = 0;                  // how long the last page took
    int32_t lastPage = -1;               // that was drawn completely
    int32_t openActionPage = -1;         // whose action for opening ran last
    std::vector<int32_t> leadOn;         // pages whose actions for opening have led from one to the next
    RTWord machinePort = 0;
    int32_t machinePortUses = 0;
};

// annotations.cpp. The entries are made when they are needed: ask viewer::AnnotEntries.
struct PageAnnots {
    std::vector<AnnotEntry> entries;
    int32_t page = -1; // that they are of
    UIView* activeNote = nullptr;
    int32_t selectedPage = -1; // of the selected annotation
};

struct PageViewState {
    UIDoc* doc = nullptr;

    // The current page, which navigation.cpp and zoom.cpp change.
    int32_t pageNum = -1;
    int32_t wantedPage = -1;             // that the reader has gone to, until they scroll on
    PDPage* page = nullptr;              // acquired
    Fixed pageWidth = 0, pageHeight = 0; // in points, as it is shown
    // Why the last unavailable page could not be loaded; the user has been informed.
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

// After its destruction, a record that is still held has no document and no view.
struct UIPageView : viewer::PageViewState, viewer::Holdable {
    UIView* view = nullptr;
    const UIPageViewServer* server = nullptr;
    uint32_t attachments = 0; // how often a document, or none, was attached
    bool isDrawing = false;
    bool embedded = false;     // no columns, and nothing to scroll
    bool layoutPending = true; // until it is drawn for the first time

    // In the scroll view around it. Each may be null.
    viewer::TakenScrollBar vScroll, hScroll;
    UIView* splitterDrag = nullptr;
    UIView* pageButton = nullptr;
    UIView* zoomButton = nullptr;
    UIView* statusButton = nullptr;
    UIView* progressView = nullptr;
    UIView* pageTip = nullptr; // while the vertical thumb is dragged
};

namespace viewer {

// Those of the current page, the lowest first.
const std::vector<AnnotEntry>& AnnotEntries(UIPageView* pageView);

} // namespace viewer
