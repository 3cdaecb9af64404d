// The page view: the view that shows the pages of one document.
//
// It has a current page, and three spaces:
//   page space    the user space of that page, in points;
//   device space  pixels from the top left corner of that page as it is shown, 16 bits wide;
//   view space    the scroll area of its UIView: device space moved by the page's place in the layout.
// Code that works on another page than the current one makes it current for a moment:
//
//     viewer::PageSwitch onThatPage(pageView, pageNum);
//     UIPageRectToDevice(pageView, &box, &rect);
//
// Other headers: primitives.h (drawing over a page), drag.h, annotations.h, history.h (going back),
// page_view_server.h (what the shell supplies), embedded_page.h.
#pragma once

#include "viewer/base/types.h"

struct PDTextSelect;

// --- The view and its document ---------------------------------------------------------

// Registers the view classes "UIPageView" and "UISplitterDrag", the drawing of annotations and of the
// article indicator, and the selection servers for annotations and text.
VELX_API void UIPageViewRegisterClass();

inline constexpr int32_t kPageViewDocValue = 1000; // the view's value that attaches a UIDoc, or null

VELX_API void UIPageViewSetDoc(UIPageView* pageView, UIDoc* doc);
VELX_API void UIPageViewDestroy(UIPageView* pageView); // the view stays, without its data

VELX_API UIView* UIPageViewGetUIView(UIPageView* pageView);
VELX_API UIDoc* UIPageViewGetUIDoc(UIPageView* pageView);
VELX_API PDDoc* UIPageViewGetDoc(UIPageView* pageView);
VELX_API RTBool UIDocIsEmbedded(UIDoc* doc); // whether it is shown by a "UIEmbeddedView"

// --- Coordinates -------------------------------------------------------------------------

// Results are rounded to the nearest pixel; those of the "Enc" and quad forms outwards.
VELX_API void UIPagePointToDevice(UIPageView* pageView, const FixedPoint* point, int16_t* x, int16_t* y);
VELX_API void UIPageDevicePointToPage(UIPageView* pageView, int16_t x, int16_t y, FixedPoint* point);
VELX_API void UIPageRectToDevice(UIPageView* pageView, const FixedRect* box, UIRect* rect);
VELX_API void UIPageRectToEncDevice(UIPageView* pageView, const FixedRect* box, UIRect* rect);
VELX_API void UIPageDeviceRectToPage(UIPageView* pageView, const UIRect* rect, FixedRect* box);
VELX_API void UIPageQuadToDevice(UIPageView* pageView, const FixedQuad* quad, Quad* result);
VELX_API void UIPageViewGetPageToDevMatrix(UIPageView* pageView, FixedMatrix* matrix);
VELX_API void UIPageViewGetDevToPageMatrix(UIPageView* pageView, FixedMatrix* matrix);
VELX_API void UIPageViewSnapRect(UIPageView* pageView, UIRect* rect); // to whole points

// Between device space and view space.
VELX_API void UIPageViewRectToRect32(UIPageView* pageView, const UIRect* rect, UIRect32* result);
VELX_API void UIPageViewRect32ToRect(UIPageView* pageView, const UIRect32* rect, UIRect* result);
VELX_API void UIPageViewPointToPoint32(UIPageView* pageView, int16_t x, int16_t y, int32_t* x32,
                                       int32_t* y32);
VELX_API void UIPageViewPoint32ToPoint(UIPageView* pageView, int32_t x32, int32_t y32, int16_t* x,
                                       int16_t* y);

// What is visible, in device space. Null outputs are skipped.
VELX_API void UIPageViewGetOrigin(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetAperture(UIPageView* pageView, UIRect* aperture);
VELX_API void UIPageViewGetFrame(UIPageView* pageView, UIRect* frame); // 0, 0, width, height
VELX_API int16_t UIPageViewGetWidth(UIPageView* pageView);
VELX_API int16_t UIPageViewGetHeight(UIPageView* pageView);
// The crop box of the current page.
VELX_API void UIPageViewGetPageSize(UIPageView* pageView, UIRect* rect, int16_t* width, int16_t* height);

// In device space. The first is kept inside the visible part; the last scrolls while the pointer is outside.
VELX_API void UIPageViewGetMousePosition(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetMousePositionUnpinned(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetRealMousePosition(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetAutoScrollMousePosition(UIPageView* pageView, int16_t* x, int16_t* y);

// --- Layout ------------------------------------------------------------------------------

// The continuous layouts are a grid of equal cells with a page in each.
inline constexpr int32_t kColumnsNone = 0;       // a single page
inline constexpr int32_t kColumnsAutomatic = -1; // as many as fit

VELX_API void UIPageViewSetLayoutMode(UIPageView* pageView, UILayoutMode mode);
VELX_API UILayoutMode UIPageViewGetLayoutMode(UIPageView* pageView);
VELX_API void UIPageViewSetNumColumns(UIPageView* pageView, int32_t count);
VELX_API int32_t UIPageViewGetNumColumns(UIPageView* pageView);
VELX_API void UIPageViewSetFullScrolling(UIPageView* pageView, RTBool on);

VELX_API int16_t UIPageViewGetPageMargin(UIPageView* pageView);
// Where the current page lies in view space.
VELX_API int32_t UIPageViewGetPageLeft(UIPageView* pageView);
VELX_API int32_t UIPageViewGetPageTop(UIPageView* pageView);
// The page under a point of view space. The first may return a number that is not a page, the second returns
// the nearest page.
VELX_API int32_t UIPageViewCellAtPoint(UIPageView* pageView, int32_t x, int32_t y);
VELX_API int32_t UIPageViewPageAtPoint(UIPageView* pageView, int32_t x, int32_t y);
VELX_API void UIPageViewGetCellRect(UIPageView* pageView, int32_t pageNum, UIRect32* cell);
// Lays the cells out for the present zoom, and answers what can be scrolled over.
VELX_API void UIPageViewGetScrollArea(UIPageView* pageView, UIRect32* area);
// In device space: the current page, or with kZoomFitVisible what is drawn on it; and the page with its cell.
VELX_API void UIPageViewGetPageArea(UIPageView* pageView, UIRect* area);
VELX_API void UIPageViewGetPageDeviceRect(UIPageView* pageView, UIRect* rect);

// --- Zoom and scrolling ---------------------------------------------------------------------

VELX_API const Fixed UIPageViewZoomMin, UIPageViewZoomMax;
VELX_API const int16_t UIPageViewZoomMinInt16, UIPageViewZoomMaxInt16; // in per cent

// The zoom counts for kZoomFixed only. The point at the top left corner of the view stays there.
VELX_API void UIPageViewZoomTo(UIPageView* pageView, UIZoomType type, Fixed zoom);
// These two only store: nothing is fitted, scrolled or drawn.
VELX_API void UIPageViewScale(UIPageView* pageView, Fixed zoom);
VELX_API void UIPageViewSetZoomType(UIPageView* pageView, UIZoomType type);
VELX_API Fixed UIPageViewGetZoom(UIPageView* pageView);
VELX_API UIZoomType UIPageViewGetZoomType(UIPageView* pageView);

VELX_API void UIPageViewScrollTo(UIPageView* pageView, int16_t x, int16_t y); // the new top left corner
VELX_API void UIPageViewScroll(UIPageView* pageView, int16_t dx, int16_t dy);
VELX_API void UIPageViewScrollView(UIPageView* pageView, int32_t dx, int32_t dy); // without notifying anyone
// Of a rectangle that does not fit, the flags prefer its left and top sides.
VELX_API void UIPageViewScrollToRect(UIPageView* pageView, const UIRect* rect, RTBool preferLeft,
                                     RTBool preferTop, int16_t margin);

// Lines and screens go on to the neighboring page where a single page ends.
enum UIScrollCode : int16_t {
    kScrollLineDown = -1,
    kScrollLineUp = -2,
    kScrollScreenDown = -3,
    kScrollScreenUp = -4,
    kScrollLineRight = -5,
    kScrollLineLeft = -6,
    kScrollScreenRight = -7,
    kScrollScreenLeft = -8,
    kScrollHorizontalThumb = -9, // these two to the position
    kScrollVerticalThumb = -10,
};
VELX_API void UIPageViewDoScroll(UIPageView* pageView, int16_t code, int16_t position);

// For a single page, the vertical bar spans the whole document. A position of -1 means that there is nothing
// to scroll.
VELX_API void UIPageViewCalculateScrollPositions(UIPageView* pageView, int16_t* hMin, int16_t* hPos,
                                                 int16_t* hMax, int16_t* vMin, int16_t* vPos, int16_t* vMax);
VELX_API int32_t UIPageViewGetPageFromScrollbarPosition(UIPageView* pageView, int16_t position);
VELX_API void UIPageViewUpdateVScrollBar(UIPageView* pageView);

// --- Going to pages ---------------------------------------------------------------------------

VELX_API int32_t UIPageViewGetPageNum(UIPageView* pageView); // -1 if none
VELX_API PDPage* UIPageViewGetPage(UIPageView* pageView);    // not counted
VELX_API RTBool UIPageViewPageNumIsValid(UIPageView* pageView);
// Makes a page current without scrolling or drawing, and returns the one before. -1 only asks.
VELX_API int32_t UIPageViewSetPageNum(UIPageView* pageView, int32_t pageNum);
VELX_API void UIPageViewInvalidatePageNum(UIPageView* pageView); // releases the current page

VELX_API void UIPageViewGoTo(UIPageView* pageView, int32_t pageNum);
VELX_API void UIPageViewGoToNext(UIPageView* pageView);
VELX_API void UIPageViewGoToPrev(UIPageView* pageView);
VELX_API void UIPageViewGoToFirst(UIPageView* pageView);
VELX_API void UIPageViewGoToLast(UIPageView* pageView);
// While a file is arriving, these wait a moment for more of their kind, so that skipped pages are not
// fetched.
VELX_API void UIPageViewGoToNextAtIdle(UIPageView* pageView);
VELX_API void UIPageViewGoToPrevAtIdle(UIPageView* pageView);
VELX_API void UIPageViewGoToFirstAtIdle(UIPageView* pageView);
VELX_API void UIPageViewGoToLastAtIdle(UIPageView* pageView);
// A screen, or a step in the article that is being read.
VELX_API void UIPageViewReadPageUp(UIPageView* pageView);
VELX_API void UIPageViewReadPageDown(UIPageView* pageView);

// The zoom serves a destination that gives none. Errors are shown, not raised.
VELX_API void UIPageViewUseThisDestination(UIPageView* pageView, LumObj destination, Fixed zoom);

VELX_API int32_t UIPageViewGetFirstVisiblePageNum(UIPageView* pageView);
VELX_API int32_t UIPageViewGetLastVisiblePageNum(UIPageView* pageView);
VELX_API int32_t UIPageViewGetMostVisiblePage(UIPageView* pageView);
VELX_API RTBool UIPageViewPageNumIsVisible(UIPageView* pageView, int32_t pageNum);
VELX_API RTBool UIPageViewPageNumIsCompletelyVisible(UIPageView* pageView, int32_t pageNum);

// The moves between these two are one step of the history. They nest; null only suspends the history.
VELX_API void UIPageViewBeginOperation(UIPageView* pageView);
VELX_API void UIPageViewEndOperation(UIPageView* pageView);
VELX_API RTBool UIPageViewIsSuspended(UIPageView* pageView); // in an operation, or not yet drawn
VELX_API void UIPageViewDoGoBack(UIPageView* pageView);
VELX_API void UIPageViewDoGoForward(UIPageView* pageView);

// --- Drawing ------------------------------------------------------------------------------------

// Called after each page is drawn, with that page current, for all page views and in the order of
// registration.
using UIPageViewDrawProc = void (*)(UIPageView* pageView, const UIRect* update, RTWord clientData);
VELX_API void UIPageViewRegisterForDrawing(UIPageViewDrawProc procedure, RTWord clientData);
VELX_API void UIPageViewUnregisterForDrawing(UIPageViewDrawProc procedure);

VELX_API void UIPageViewInvalidateRect(UIPageView* pageView, const UIRect* rect); // null: all
VELX_API void UIPageViewInvalidateAll(UIPageView* pageView);
VELX_API void UIPageViewDrawNow(UIPageView* pageView); // finishes all that is still to be drawn

// Ends the drawing under way; with `redraw`, the next one is of the whole view.
VELX_API void UIPageViewSetUserCanceledDrawing(UIPageView* pageView, RTBool redraw);

// The current page and the bands of the view around it, which may be null.
VELX_API void UIPageViewGetDrawRects(UIPageView* pageView, UIRect* page, UIRect* top, UIRect* left,
                                     UIRect* bottom, UIRect* right);

// What is likely to be shown next, for the page cache. A plug-in may replace the default.
VELX_API RTBool UIPageViewGetNextView(UIPageView* pageView, PDDoc** doc, int32_t* pageNum, Fixed* zoom);
VELX_API RTBool DEFAULTUIPageViewGetNextView(UIPageView* pageView, PDDoc** doc, int32_t* pageNum,
                                             Fixed* zoom);

VELX_API void UIViewDrawCrossRect32(UIView* view, const UIRect32* rect); // marks a hidden page

// --- Clicks and keys ------------------------------------------------------------------------------

// Asked before the active tool, for all page views. They return whether they took the event.
using UIPageViewClickProc = RTBool (*)(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                       int16_t clicks, RTWord clientData);
using UIPageViewCursorProc = RTBool (*)(UIPageView* pageView, int16_t x, int16_t y, RTWord clientData);
VELX_API void UIPageViewRegisterForClicks(UIPageViewClickProc procedure, RTWord clientData);
VELX_API void UIPageViewUnregisterForClicks(UIPageViewClickProc procedure);
VELX_API void UIPageViewRegisterForAdjustCursor(UIPageViewCursorProc procedure, RTWord clientData);
VELX_API void UIPageViewUnregisterForAdjustCursor(UIPageViewCursorProc procedure);

VELX_API RTBool UIPageViewDoKeyDown(UIPageView* pageView, uint16_t key, int16_t modifiers);
VELX_API void UIPageViewDoClickInFullScreen(UIPageView* pageView); // the next page; with Shift the one before
VELX_API void UIPageViewAdjustThatCursor(UIPageView* pageView);    // may be null

// --- Selected text ----------------------------------------------------------------------------------

VELX_API PDTextSelect* UIPageViewGetTextSelection(UIPageView* pageView); // null if no text is selected
VELX_API void UIPageViewSetTextSelection(UIPageView* pageView, PDTextSelect* selection);
VELX_API void UIPageViewCopyTextSelection(UIPageView* pageView);
VELX_API void UIPageViewShowTextSelection(UIPageView* pageView);
VELX_API void UIPageViewInvalidateTextSelection(UIPageView* pageView);

// --- The controls around the page -----------------------------------------------------------------

// What has changed; also handed to the listeners of UIPageViewDidChange.
inline constexpr int16_t kPageViewScrolled = 1;
inline constexpr int16_t kPageViewPageChanged = 2;
inline constexpr int16_t kPageViewZoomChanged = 8;

// Changes add up until no operation is open. 0 only passes on those that are waiting.
VELX_API void UIPageViewUpdateUIExtras(UIPageView* pageView, int16_t changes);
VELX_API void UIPageViewDeferUIExtras(UIPageView* pageView); // during a drag
VELX_API void UIPageViewFlushUIExtras(UIPageView* pageView);
VELX_API void UIPageViewSetPageButton(UIPageView* pageView, int32_t pageNum, RTBool updateNow);

// A click on a custom panel calls the document's status procedure; on any other it offers the layouts.
VELX_API void UIPageViewSetStatusPanel(UIPageView* pageView, const char* text, RTBool custom, RTWord reserved,
                                       UIIcon icon);

VELX_API void UIPageViewShowProgressView(UIPageView* pageView);
VELX_API void UIPageViewHideProgressView(UIPageView* pageView);
VELX_API UIView* UIPageViewGetProgressView(UIPageView* pageView); // may be null

// --- Guards -------------------------------------------------------------------------------------------

namespace viewer {

// An operation that ends with the scope.
class PageViewOperation {
public:
    explicit PageViewOperation(UIPageView* pageView);
    ~PageViewOperation();
    PageViewOperation(const PageViewOperation&) = delete;
    PageViewOperation& operator=(const PageViewOperation&) = delete;

private:
    UIPageView* pageView_;
};

// Makes a page current, and the one before again at the end of the scope, unless the document is gone by
// then. -1 changes nothing initially.
class PageSwitch {
public:
    PageSwitch(UIPageView* pageView, int32_t pageNum);
    ~PageSwitch();
    PageSwitch(const PageSwitch&) = delete;
    PageSwitch& operator=(const PageSwitch&) = delete;

    void Stay() { before_ = -1; } // on whichever page is current at the end

private:
    UIPageView* pageView_;
    uint32_t attachments_;
    int32_t before_;
};

// False once the page view is destroyed, which can happen whenever an action or a dialog runs.
bool PageViewExists(const UIPageView* pageView);

} // namespace viewer
