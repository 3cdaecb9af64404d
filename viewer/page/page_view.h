// The page view: the view that shows the pages of one document.
//
// A page view has a current page, and uses three coordinate spaces:
//   page space    the user space of the current page, in points;
//   device space  pixels from the top left corner of the current page as it is shown, 16 bits wide;
//   view space    the scroll area of the UIView: device space moved by the page's position in the layout.
//
// Code that works on another page makes that page the current one for a moment:
//
//     viewer::PageSwitch onThatPage(pageView, pageNum);
//     UIPageRectToDevice(pageView, &box, &rect);
//
// Other headers: primitives.h (drawing over a page), drag.h, annotations.h, history.h, page_view_server.h
// (what the shell supplies), embedded_page.h.
#pragma once

#include "viewer/base/types.h"

struct PDTextSelect;

// --- The view and its document ---------------------------------------------------------

// Registers the view classes "UIPageView" and "UISplitterDrag", the drawing of annotations and of the
// article indicator, and the selection servers for annotations and text.
VELX_API void UIPageViewRegisterClass();

// The tag with which UIViewSetValue sets the document of a page view. The value is a UIDoc, or null.
inline constexpr int32_t kPageViewDocValue = 1000;

VELX_API void UIPageViewSetDoc(UIPageView* pageView, UIDoc* doc);
VELX_API void UIPageViewDestroy(UIPageView* pageView); // deletes the data of the view, but not the view

VELX_API UIView* UIPageViewGetUIView(UIPageView* pageView);
VELX_API UIDoc* UIPageViewGetUIDoc(UIPageView* pageView);
VELX_API PDDoc* UIPageViewGetDoc(UIPageView* pageView);
VELX_API RTBool UIDocIsEmbedded(UIDoc* doc); // whether it is shown by a "UIEmbeddedView"

// --- Coordinates -------------------------------------------------------------------------

// These functions convert between page space and device space, and round to the nearest pixel.
// UIPageRectToEncDevice rounds outwards instead, so that the result contains the whole area. So does
// UIPageQuadToDevice if the quadrilateral is upright on the screen.
VELX_API void UIPagePointToDevice(UIPageView* pageView, const FixedPoint* point, int16_t* x, int16_t* y);
VELX_API void UIPageDevicePointToPage(UIPageView* pageView, int16_t x, int16_t y, FixedPoint* point);
VELX_API void UIPageRectToDevice(UIPageView* pageView, const FixedRect* box, UIRect* rect);
VELX_API void UIPageRectToEncDevice(UIPageView* pageView, const FixedRect* box, UIRect* rect);
VELX_API void UIPageDeviceRectToPage(UIPageView* pageView, const UIRect* rect, FixedRect* box);
VELX_API void UIPageQuadToDevice(UIPageView* pageView, const FixedQuad* quad, Quad* result);
VELX_API void UIPageViewGetPageToDevMatrix(UIPageView* pageView, FixedMatrix* matrix);
VELX_API void UIPageViewGetDevToPageMatrix(UIPageView* pageView, FixedMatrix* matrix);
VELX_API void UIPageViewSnapRect(UIPageView* pageView, UIRect* rect); // rounds to whole points

// These functions convert between device space and view space. UIRect and 16-bit coordinates are in device
// space, UIRect32 and 32-bit coordinates in view space.
VELX_API void UIPageViewRectToRect32(UIPageView* pageView, const UIRect* rect, UIRect32* result);
VELX_API void UIPageViewRect32ToRect(UIPageView* pageView, const UIRect32* rect, UIRect* result);
VELX_API void UIPageViewPointToPoint32(UIPageView* pageView, int16_t x, int16_t y, int32_t* x32,
                                       int32_t* y32);
VELX_API void UIPageViewPoint32ToPoint(UIPageView* pageView, int32_t x32, int32_t y32, int16_t* x,
                                       int16_t* y);

// These functions return the visible part of the page view, or only its top left corner, in device space. `x`
// and `y` may be null.
VELX_API void UIPageViewGetOrigin(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetAperture(UIPageView* pageView, UIRect* aperture);
VELX_API void UIPageViewGetFrame(UIPageView* pageView, UIRect* frame); // the rectangle (0, 0, width, height)
VELX_API int16_t UIPageViewGetWidth(UIPageView* pageView);
VELX_API int16_t UIPageViewGetHeight(UIPageView* pageView);
// Returns the crop box of the current page in device space, and its size. Each output may be null.
VELX_API void UIPageViewGetPageSize(UIPageView* pageView, UIRect* rect, int16_t* width, int16_t* height);

// These functions return the position of the pointer in device space. UIPageViewGetMousePosition limits it to
// the visible part of the view. UIPageViewGetAutoScrollMousePosition scrolls the view if the pointer is
// outside.
VELX_API void UIPageViewGetMousePosition(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetMousePositionUnpinned(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetRealMousePosition(UIPageView* pageView, int16_t* x, int16_t* y);
VELX_API void UIPageViewGetAutoScrollMousePosition(UIPageView* pageView, int16_t* x, int16_t* y);

// --- Layout ------------------------------------------------------------------------------

// Special values for the number of columns. A layout with columns is continuous: it is a grid of equal cells
// with at most one page in each.
inline constexpr int32_t kColumnsNone = 0;       // only a single page is shown
inline constexpr int32_t kColumnsAutomatic = -1; // as many columns as fit into the view

VELX_API void UIPageViewSetLayoutMode(UIPageView* pageView, UILayoutMode mode);
VELX_API UILayoutMode UIPageViewGetLayoutMode(UIPageView* pageView);
VELX_API void UIPageViewSetNumColumns(UIPageView* pageView, int32_t count);
VELX_API int32_t UIPageViewGetNumColumns(UIPageView* pageView);
VELX_API void UIPageViewSetFullScrolling(UIPageView* pageView, RTBool on);

VELX_API int16_t UIPageViewGetPageMargin(UIPageView* pageView);
// These functions return the position of the current page in view space.
VELX_API int32_t UIPageViewGetPageLeft(UIPageView* pageView);
VELX_API int32_t UIPageViewGetPageTop(UIPageView* pageView);
// These functions return the page at a point of view space. If the cell there is empty, UIPageViewCellAtPoint
// returns a number that is not a page, and UIPageViewPageAtPoint the first or the last page.
VELX_API int32_t UIPageViewCellAtPoint(UIPageView* pageView, int32_t x, int32_t y);
VELX_API int32_t UIPageViewPageAtPoint(UIPageView* pageView, int32_t x, int32_t y);
VELX_API void UIPageViewGetCellRect(UIPageView* pageView, int32_t pageNum, UIRect32* cell);
// Arranges the pages for the current zoom, and returns the area within which the view can be scrolled.
VELX_API void UIPageViewGetScrollArea(UIPageView* pageView, UIRect32* area);
// These functions return rectangles in device space. UIPageViewGetPageArea returns that of the current page
// or, if the zoom type is kZoomFitVisible, of its content. UIPageViewGetPageDeviceRect includes the space
// around the page.
VELX_API void UIPageViewGetPageArea(UIPageView* pageView, UIRect* area);
VELX_API void UIPageViewGetPageDeviceRect(UIPageView* pageView, UIRect* rect);

// --- Zoom and scrolling ---------------------------------------------------------------------

VELX_API const Fixed UIPageViewZoomMin, UIPageViewZoomMax;
VELX_API const int16_t UIPageViewZoomMinInt16, UIPageViewZoomMaxInt16; // in percent

// Changes the zoom. `zoom` is used only if `type` is kZoomFixed. The top left corner of the view stays at the
// same point of the page, if the scroll area allows that.
VELX_API void UIPageViewZoomTo(UIPageView* pageView, UIZoomType type, Fixed zoom);
// UIPageViewScale and UIPageViewSetZoomType change the zoom and its type without scrolling or redrawing the
// view.
VELX_API void UIPageViewScale(UIPageView* pageView, Fixed zoom);
VELX_API void UIPageViewSetZoomType(UIPageView* pageView, UIZoomType type);
VELX_API Fixed UIPageViewGetZoom(UIPageView* pageView);
VELX_API UIZoomType UIPageViewGetZoomType(UIPageView* pageView);

// Scrolls the point (x, y) to the top left corner of the view, or as near to it as the scroll area allows.
VELX_API void UIPageViewScrollTo(UIPageView* pageView, int16_t x, int16_t y);
VELX_API void UIPageViewScroll(UIPageView* pageView, int16_t dx, int16_t dy);
VELX_API void UIPageViewScrollView(UIPageView* pageView, int32_t dx, int32_t dy); // without notifying anyone
// Scrolls the view so that `rect` and a margin around it are visible. If `rect` is too large for the view,
// `preferLeft` and `preferTop` tell which of its sides are shown.
VELX_API void UIPageViewScrollToRect(UIPageView* pageView, const UIRect* rect, RTBool preferLeft,
                                     RTBool preferTop, int16_t margin);

// The ways to scroll a page view. If a single page is shown and no article is being read, scrolling beyond
// the bottom or the top of the page turns the page.
enum UIScrollCode : int16_t {
    kScrollLineDown = -1,
    kScrollLineUp = -2,
    kScrollScreenDown = -3,
    kScrollScreenUp = -4,
    kScrollLineRight = -5,
    kScrollLineLeft = -6,
    kScrollScreenRight = -7,
    kScrollScreenLeft = -8,
    kScrollHorizontalThumb = -9, // scrolls to the position of the thumb
    kScrollVerticalThumb = -10,  // scrolls to the position of the thumb
};
VELX_API void UIPageViewDoScroll(UIPageView* pageView, int16_t code, int16_t position);

// Calculates the ranges and positions of the scroll bars. A position of -1 means that there is nothing to
// scroll. If a single page is shown, the vertical bar stands for the whole document. In a continuous layout,
// its values are not set.
VELX_API void UIPageViewCalculateScrollPositions(UIPageView* pageView, int16_t* hMin, int16_t* hPos,
                                                 int16_t* hMax, int16_t* vMin, int16_t* vPos, int16_t* vMax);
VELX_API int32_t UIPageViewGetPageFromScrollbarPosition(UIPageView* pageView, int16_t position);
VELX_API void UIPageViewUpdateVScrollBar(UIPageView* pageView);

// --- Going to pages ---------------------------------------------------------------------------

VELX_API int32_t UIPageViewGetPageNum(UIPageView* pageView); // -1 if there is none
VELX_API PDPage* UIPageViewGetPage(UIPageView* pageView);    // the caller must not release it
VELX_API RTBool UIPageViewPageNumIsValid(UIPageView* pageView);
// Makes a page the current one without going to it on the screen. Returns the previous page number. If
// `pageNum` is -1, changes nothing.
VELX_API int32_t UIPageViewSetPageNum(UIPageView* pageView, int32_t pageNum);
VELX_API void UIPageViewInvalidatePageNum(UIPageView* pageView); // releases the current page

VELX_API void UIPageViewGoTo(UIPageView* pageView, int32_t pageNum);
VELX_API void UIPageViewGoToNext(UIPageView* pageView);
VELX_API void UIPageViewGoToPrev(UIPageView* pageView);
VELX_API void UIPageViewGoToFirst(UIPageView* pageView);
VELX_API void UIPageViewGoToLast(UIPageView* pageView);
// If data of the file may still be missing, these functions return at once, and the view goes to the page
// when its data has arrived. If the user requests another page before that, the view goes only to that one.
VELX_API void UIPageViewGoToNextAtIdle(UIPageView* pageView);
VELX_API void UIPageViewGoToPrevAtIdle(UIPageView* pageView);
VELX_API void UIPageViewGoToFirstAtIdle(UIPageView* pageView);
VELX_API void UIPageViewGoToLastAtIdle(UIPageView* pageView);
// These functions scroll by a screen. If an article is being read, they go backward or forward in the article
// instead.
VELX_API void UIPageViewReadPageUp(UIPageView* pageView);
VELX_API void UIPageViewReadPageDown(UIPageView* pageView);

// Goes to a destination. If the destination does not specify a zoom, the zoom type stays the same, and `zoom`
// is used if that type is kZoomFixed. Errors are shown to the user, not raised.
VELX_API void UIPageViewUseThisDestination(UIPageView* pageView, LumObj destination, Fixed zoom);

VELX_API int32_t UIPageViewGetFirstVisiblePageNum(UIPageView* pageView);
VELX_API int32_t UIPageViewGetLastVisiblePageNum(UIPageView* pageView);
VELX_API int32_t UIPageViewGetMostVisiblePage(UIPageView* pageView);
VELX_API RTBool UIPageViewPageNumIsVisible(UIPageView* pageView, int32_t pageNum);
VELX_API RTBool UIPageViewPageNumIsCompletelyVisible(UIPageView* pageView, int32_t pageNum);

// Between these calls, all changes of the view make at most one entry of the history (see history.h). The
// calls may be nested. If `pageView` is null, nothing is recorded.
VELX_API void UIPageViewBeginOperation(UIPageView* pageView);
VELX_API void UIPageViewEndOperation(UIPageView* pageView);
// Whether the page view is in an operation (UIPageViewBeginOperation), or is not completely drawn yet.
VELX_API RTBool UIPageViewIsSuspended(UIPageView* pageView);
VELX_API void UIPageViewDoGoBack(UIPageView* pageView);
VELX_API void UIPageViewDoGoForward(UIPageView* pageView);

// --- Drawing ------------------------------------------------------------------------------------

// Draws something over a page that has just been drawn. During the call, UIPageViewGetPage returns that page.
// The procedures are called for all page views, in the order of their registration.
using UIPageViewDrawProc = void (*)(UIPageView* pageView, const UIRect* update, RTWord clientData);
VELX_API void UIPageViewRegisterForDrawing(UIPageViewDrawProc procedure, RTWord clientData);
VELX_API void UIPageViewUnregisterForDrawing(UIPageViewDrawProc procedure);

VELX_API void UIPageViewInvalidateRect(UIPageView* pageView, const UIRect* rect); // null means the whole view
VELX_API void UIPageViewInvalidateAll(UIPageView* pageView);
// Shows messages about problems of the pages that were drawn since the last call. The shell calls this
// function after each UIAppIdle, not inside it, so that the idle work goes on while a message is open. For
// example, a page is then drawn again behind the message if the window is resized.
VELX_API void UIPageViewReportProblems();
// Draws what is still missing in the view, as far as the data has arrived.
VELX_API void UIPageViewDrawNow(UIPageView* pageView);

// Ends the current drawing of the page view. This drawing is not continued later. Call this function only
// from the procedure that UIPageViewGetDrawCancelProc returns. If `redraw` is true, the whole view is drawn
// again next time.
VELX_API void UIPageViewSetUserCanceledDrawing(UIPageView* pageView, RTBool redraw);

// Stores the rectangle of the current page in `page`. Stores the parts of the view around the page in the
// other parameters, which may be null. In a continuous layout, each page has a cell, and only the parts
// inside the cell of the current page are stored.
VELX_API void UIPageViewGetDrawRects(UIPageView* pageView, UIRect* page, UIRect* top, UIRect* left,
                                     UIRect* bottom, UIRect* right);

// Returns the page that is likely to be shown next, which the page cache can draw in advance. Returns false
// if there is none. A plug-in may replace the default procedure.
VELX_API RTBool UIPageViewGetNextView(UIPageView* pageView, PDDoc** doc, int32_t* pageNum, Fixed* zoom);
VELX_API RTBool DEFAULTUIPageViewGetNextView(UIPageView* pageView, PDDoc** doc, int32_t* pageNum,
                                             Fixed* zoom);

VELX_API void UIViewDrawCrossRect32(UIView* view, const UIRect32* rect); // draws the mark of a hidden page

// --- Clicks and keys ------------------------------------------------------------------------------

// Called for a click or a pointer movement in any page view, before the active tool gets the event. If the
// procedure returns true, nobody else gets the event.
using UIPageViewClickProc = RTBool (*)(UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                       int16_t clicks, RTWord clientData);
using UIPageViewCursorProc = RTBool (*)(UIPageView* pageView, int16_t x, int16_t y, RTWord clientData);
VELX_API void UIPageViewRegisterForClicks(UIPageViewClickProc procedure, RTWord clientData);
VELX_API void UIPageViewUnregisterForClicks(UIPageViewClickProc procedure);
VELX_API void UIPageViewRegisterForAdjustCursor(UIPageViewCursorProc procedure, RTWord clientData);
VELX_API void UIPageViewUnregisterForAdjustCursor(UIPageViewCursorProc procedure);

VELX_API RTBool UIPageViewDoKeyDown(UIPageView* pageView, uint16_t key, int16_t modifiers);
// Goes to the next page, or to the previous one if Shift is held. At the end of the document, continues at
// its other end if kPrefWrapSlideShowPages is set.
VELX_API void UIPageViewDoClickInFullScreen(UIPageView* pageView);
VELX_API void UIPageViewAdjustThatCursor(UIPageView* pageView); // `pageView` may be null

// --- Selected text ----------------------------------------------------------------------------------

VELX_API PDTextSelect* UIPageViewGetTextSelection(UIPageView* pageView); // null if no text is selected
VELX_API void UIPageViewSetTextSelection(UIPageView* pageView, PDTextSelect* selection);
VELX_API void UIPageViewCopyTextSelection(UIPageView* pageView);
VELX_API void UIPageViewShowTextSelection(UIPageView* pageView);
VELX_API void UIPageViewInvalidateTextSelection(UIPageView* pageView);

// --- The controls around the page -----------------------------------------------------------------

// Flags for what has changed in a page view. The listeners of UIPageViewDidChange get them, too.
inline constexpr int16_t kPageViewScrolled = 1;
inline constexpr int16_t kPageViewPageChanged = 2;
inline constexpr int16_t kPageViewZoomChanged = 8;

// Updates the controls around the page, and notifies listeners. During an operation
// (UIPageViewBeginOperation), changes are only collected. If `changes` is 0, passes on only the collected
// changes.
VELX_API void UIPageViewUpdateUIExtras(UIPageView* pageView, int16_t changes);
// Makes UIPageViewUpdateUIExtras only collect changes until UIPageViewFlushUIExtras is called. Used during a
// drag.
VELX_API void UIPageViewDeferUIExtras(UIPageView* pageView);
VELX_API void UIPageViewFlushUIExtras(UIPageView* pageView);
VELX_API void UIPageViewSetPageButton(UIPageView* pageView, int32_t pageNum, RTBool updateNow);

// Sets the text and the icon of the status panel. A click on the panel opens the menu of layouts or, if
// `custom` is true, calls the document's status procedure.
VELX_API void UIPageViewSetStatusPanel(UIPageView* pageView, const char* text, RTBool custom, RTWord reserved,
                                       UIIcon icon);

VELX_API void UIPageViewShowProgressView(UIPageView* pageView);
VELX_API void UIPageViewHideProgressView(UIPageView* pageView);
VELX_API UIView* UIPageViewGetProgressView(UIPageView* pageView); // may be null

// --- Guards -------------------------------------------------------------------------------------------

namespace viewer {

// Calls UIPageViewBeginOperation, and UIPageViewEndOperation at the end of the scope.
class PageViewOperation {
public:
    explicit PageViewOperation(UIPageView* pageView);
    ~PageViewOperation();
    PageViewOperation(const PageViewOperation&) = delete;
    PageViewOperation& operator=(const PageViewOperation&) = delete;

private:
    UIPageView* pageView_;
};

// Makes `pageNum` the current page, and restores the previous one at the end of the scope, unless the page
// view has lost its document. If `pageNum` is -1, the current page stays the same at first. If code in the
// scope changes it, the previous page is still restored.
class PageSwitch {
public:
    PageSwitch(UIPageView* pageView, int32_t pageNum);
    ~PageSwitch();
    PageSwitch(const PageSwitch&) = delete;
    PageSwitch& operator=(const PageSwitch&) = delete;

    void Stay() { before_ = -1; } // do not restore the previous page

private:
    UIPageView* pageView_;
    uint32_t attachments_;
    int32_t before_;
};

// Returns false if the page view has been destroyed, which can happen whenever an action or a dialog runs.
bool PageViewExists(const UIPageView* pageView);

} // namespace viewer
