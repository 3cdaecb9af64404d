// Views: the rectangles, arranged in a tree, of which the contents of the viewer's windows consist.
//
// A view has a class and a server. Each of them is a table of procedures, any of which may be null. The class
// draws the view and handles clicks. The server is registered by the shell, and gives the view a window of
// the platform. Errors that the procedures raise are dropped, unless a comment says otherwise.
//
// Coordinates are pixels with y downwards. The client area of a view begins at (0, 0). The view's own space,
// which classes use, is the client area shifted by the scroll position (the origin). The visible part of that
// space is called the aperture. The shell uses coordinates in the client area, unless a comment says
// otherwise.
//
// A view may be destroyed inside its own procedures.
#pragma once

#include "viewer/base/scopes.h"
#include "viewer/base/types.h"

struct FSTextServer;

// --- Classes and servers ----------------------------------------------------------

struct UIViewValue {
    int32_t tag;
    RTWord value;
};

// The tag of a value that several view classes have. If the value is true, a view shows only the page,
// without scroll bars, side panes and other controls.
inline constexpr int32_t kViewValueBare = 1001;

enum UIDrawPass : int32_t {
    kDrawAll,      // everything, before DoDraw returns
    kDrawFresh,    // the first slice of a drawing
    kDrawContinue, // a further slice of the same drawing
};

struct UIViewHandler {
    const char* name;
    // Returns the class's own data for the view.
    RTWord (*CreateHandlerData)(UIView* view, RTWord creationData);
    void (*DestroyHandlerData)(UIView* view); // called only if the class's own data is not 0
    void (*SetValue)(UIView* view, int32_t tag, RTWord value);
    RTWord (*GetValue)(UIView* view, int32_t tag);
    // Returns true when the drawing is complete.
    RTBool (*DoDraw)(UIView* view, const UIRect32* update, int32_t pass);
    // Returns true if the class has handled the click.
    RTBool (*DoClick)(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);
    RTBool (*DoAdjustCursor)(UIView* view, int32_t x, int32_t y);
    void (*DoSize)(UIView* view, int32_t width, int32_t height);
    void (*GetDesiredSize)(UIView* view, int32_t* width, int32_t* height);
    void (*ChildRemoved)(UIView* parent, UIView* child);
    void (*ChildAdded)(UIView* parent, UIView* child, RTWord creationData);
    void (*DoDrop)(UIView* view, RTWord dropData, int32_t x, int32_t y);
    RTBool (*DoRightClick)(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);
    void (*DoLeave)(UIView* view);
    void (*SetValues)(UIView* view, const UIViewValue* values, int32_t count);
    // Called when `child`, a child of a view of this class, asks for a new size. Returns whether it gets that
    // size.
    RTBool (*RequestResize)(UIView* child, int32_t width, int32_t height);
};

struct UIViewServer {
    const char* name;
    // Create and CreateFromPlatformData return the server's own data for the view. `rect` is in the client
    // area of the parent.
    RTWord (*Create)(UIView* view, const UIRect32* rect, RTWord creationData);
    void (*Destroy)(UIView* view);
    RTWord (*CreateFromPlatformData)(UIView* view, RTWord creationData, RTWord platformData);
    void (*DestroyPlatformView)(UIView* view);
    void (*GetMousePosition)(UIView* view, int16_t* x, int16_t* y);
    void (*InvalidateRegion)(UIView* view, UIRegion* region);
    void (*InvalidateRect)(UIView* view, const UIRect* rect);
    void (*InvalidateAll)(UIView* view); // if null, InvalidateRect is called instead
    // The rectangles of ParentRectWillChange, ParentRectDidChange and ChildRectChanged are in the space of
    // the parent.
    void (*ParentRectWillChange)(UIView* view, const UIRect32* oldRect, const UIRect32* newRect);
    void (*ParentRectDidChange)(UIView* view, const UIRect32* oldRect, const UIRect32* newRect);
    // Moves the pixels of the view. Called before the view's origin changes.
    void (*Scroll)(UIView* view, int32_t dx, int32_t dy);
    void (*Update)(UIView* view); // paints the invalid parts at once
    void (*Show)(UIView* view, RTBool show);
    void (*Enable)(UIView* view, RTBool enable);
    DRWPort* (*AcquireDRWPort)(UIView* view);
    void (*ReleaseDRWPort)(UIView* view, DRWPort* port);
    FSTextServer* (*AcquireTextServer)(UIView* view);
    void (*ReleaseTextServer)(UIView* view, FSTextServer* textServer);
    UIView* (*ViewFromMousePosition)(); // must not raise an error
    void (*PointToScreen)(UIView* view, int16_t* x, int16_t* y);
    void (*ScreenToPoint)(UIView* view, int16_t* x, int16_t* y);
    void (*SetFocus)(UIView* view);
    void (*EnableDragAndDrop)(UIView* view, RTBool enable);
    int32_t (*QueryDragAndDrop)(UIView* view, RTWord dropData, int32_t index, char* buffer, int32_t size);
    // Called after the origin or the size of the view, or of one of its ancestors, has changed.
    void (*Reposition)(UIView* view);
    void (*ChildRectChanged)(UIView* child, const UIRect32* oldRect, const UIRect32* newRect);
    RTBool (*ModalUpdatePrologue)(UIView* view, DRWPort* port);
    RTBool (*ModalUpdateEpilogue)(UIView* view, DRWPort* port);
    // If this is null, GetMousePosition and PointToScreen are called instead.
    void (*GetMouseScreenPosition)(int16_t* x, int16_t* y);
};

// These functions register the table of procedures of a view class or a view server, and return it. The table
// is not copied, so it must remain valid. If two tables have the same name, the newer one is used.
//
// A new view gets the class whose name was passed to UIViewCreate as `className`, and the server with the
// same name. If there is no such server, the view gets the server "default".
VELX_API const UIViewHandler* UIViewRegisterHandler(const UIViewHandler* viewClass);
VELX_API const UIViewServer* UIViewRegisterServer(const UIViewServer* server);

// --- Life and tree ----------------------------------------------------------------

// These functions create a view, or return null on failure. `rect` is in the parent's space. `className`,
// `rect` and `parent` may be null.
VELX_API UIView* UIViewCreate(const char* className, RTWord creationData, const UIRect32* rect,
                              UIView* parent);
VELX_API UIView* UIViewCreateFromPlatformData(const char* className, RTWord creationData,
                                              const UIRect32* rect, RTWord platformData);
VELX_API void UIViewDestroy(UIView* view); // destroys its children, too; null is ignored

VELX_API UIView* UIViewGetParent(const UIView* view);
VELX_API int32_t UIViewGetNumChildren(const UIView* view);
VELX_API UIView* UIViewGetNthChild(const UIView* view, int32_t index); // newest first; null past the end
VELX_API const char* UIViewGetType(const UIView* view);                // "Unknown" for null
VELX_API RTWord UIViewGetServerData(const UIView* view);
VELX_API RTWord UIViewGetHandlerData(const UIView* view);
VELX_API void UIViewSetHandlerData(UIView* view, RTWord data);
VELX_API void UIViewSetUIWindow(UIView* view, UIWindow* window);
// Returns the view's own window, or that of its nearest ancestor with a window.
VELX_API UIWindow* UIViewGetUIWindow(const UIView* view);

// These functions set or read values of a view. The class of the view defines the tags of its values. If
// `view` is null, nothing is set, and the value read is 0.
VELX_API void UIViewSetValue(UIView* view, int32_t tag, RTWord value);
VELX_API RTWord UIViewGetValue(UIView* view, int32_t tag);
VELX_API void UIViewSetValues(UIView* view, const UIViewValue* values, int32_t count);
// Sets the value of `tag` in the view and all its descendants.
VELX_API void UIViewSetValueChildren(UIView* view, int32_t tag, RTWord value);

VELX_API void UIViewShow(UIView* view, RTBool show);
VELX_API RTBool UIViewIsVisible(const UIView* view);
VELX_API void UIViewEnable(UIView* view, RTBool enable);
VELX_API void UIViewSetFocus(UIView* view);

// --- Geometry ---------------------------------------------------------------------

// Moves or resizes the view. `rect` is in the parent's space. The shell then calls UIViewDoSize, which
// notifies the view's class of the new size.
VELX_API void UIViewSetParentRect(UIView* view, const UIRect32* rect);
VELX_API void UIViewGetParentRect(const UIView* view, UIRect32* rect);
VELX_API void UIViewGetSize(const UIView* view, int32_t* width, int32_t* height);
VELX_API void UIViewGetClientRect(const UIView* view, UIRect32* rect);
VELX_API void UIViewGetAperture(const UIView* view, UIRect32* rect);
VELX_API void UIViewGetDesiredSize(UIView* view, int32_t* width, int32_t* height);
// Asks the class of the view's parent to resize the view. Returns whether the view gets the new size.
VELX_API RTBool UIViewRequestResize(UIView* view, int16_t width, int16_t height);
// Makes the view's class arrange the contents of the view again. The size of the view stays the same. Does
// nothing while any view is being created.
VELX_API void UIViewResize(UIView* view);

// These functions convert between the view's space and the screen.
VELX_API void UIViewPointToScreen(UIView* view, int32_t* x, int32_t* y);
VELX_API void UIViewScreenToPoint(UIView* view, int32_t* x, int32_t* y);
VELX_API void UIViewRectToScreen(UIView* view, UIRect32* rect);
VELX_API void UIViewScreenToRect(UIView* view, UIRect32* rect);

// --- Events from the shell, in the client area ------------------------------------

// UIViewDoClick, UIViewDoRightClick and UIViewDoDrop pass the event to the view's class. While a file waits
// for data, they only beep. Errors that the class raises in a drop are passed on.
VELX_API RTBool UIViewDoClick(UIView* view, int16_t x, int16_t y, int32_t clicks, int32_t modifiers);
VELX_API RTBool UIViewDoRightClick(UIView* view, int16_t x, int16_t y, int32_t clicks, int32_t modifiers);
VELX_API void UIViewDoDrop(UIView* view, RTWord dropData, int32_t x, int32_t y);
VELX_API RTBool UIViewDoAdjustCursor(UIView* view, int16_t x, int16_t y);
VELX_API void UIViewDoLeave(UIView* view);
// Tells the view that the pointer has left its window. Does nothing if the pointer was last over another
// view.
VELX_API void UIViewPointerLeft(UIView* view);
VELX_API void UIViewDoSize(UIView* view, int16_t width, int16_t height);
// Paints the view. `rect` is the bounding box of the area to be painted. The area itself is the clip of the
// canvas that the shell has set with UIViewSetCanvas.
VELX_API void UIViewDoDraw(UIView* view, const UIRect* rect);

// --- Mouse ------------------------------------------------------------------------

VELX_API UIView* UIViewFromMousePosition();
// Stores the position of the mouse, in the view's space, in `x` and `y`. If automatic scrolling is on and the
// mouse is near an edge of the view or outside, this function also scrolls the view. Returns whether the view
// has scrolled.
VELX_API RTBool UIViewGetMousePosition(UIView* view, int32_t* x, int32_t* y);
VELX_API void UIViewGetMouseScreenPosition(UIView* view, int32_t* x, int32_t* y);
VELX_API RTBool UIViewAdjustThatCursor(); // sets the cursor again for the view under the pointer

// Called by UIViewDragAcrossViews. If `on` is true, shows feedback, such as a highlight, at a point in the
// space of `view`. Otherwise, removes this feedback. `view` may be null.
using UIViewTrackProc = void (*)(UIView* view, int32_t x, int32_t y, RTBool on, RTWord clientData);
// Follows the mouse until its button is released. Meanwhile, calls `track` to show feedback at the position
// of the mouse. Returns the view in which the mouse was released, or null. Stores the position in the space
// of that view in `x` and `y`.
VELX_API UIView* UIViewDragAcrossViews(UIView* view, int32_t* x, int32_t* y, RTBool allowAutoScroll,
                                       UIViewTrackProc track, RTWord clientData);

VELX_API void UIViewEnableDragAndDrop(UIView* view, RTBool enable);
// Copies the path of the dropped item `index` to `buffer` and returns its length. If `index` is negative,
// returns the number of dropped items.
VELX_API int32_t UIViewQueryDragAndDrop(UIView* view, RTWord dropData, int32_t index, char* buffer,
                                        int32_t size);

// --- Scrolling --------------------------------------------------------------------

enum UIScrollEvent : int16_t {
    kScrollLineBack,
    kScrollLineForward,
    kScrollPageBack,
    kScrollPageForward,
    kScrollToPosition,
    kScrollTracking, // the thumb is being dragged; the view does not scroll yet
    kScrollToStart,
    kScrollToEnd,
};

// The tags of the values that can be set in a "UIScrollBar".
enum UIScrollBarTag : int32_t {
    kScrollBarMinimum,
    kScrollBarMaximum,
    kScrollBarPosition,
    kScrollBarProc, // a UIScrollProc
    kScrollBarData,
    kScrollBarEnabled,
    kScrollBarVisibleAmount,
};
using UIScrollProc = void (*)(UIView* bar, RTWord clientData, int16_t code, int16_t position);

// The scroll area is the part of the view's space to which the view can be scrolled.
VELX_API void UIViewSetScrollArea(UIView* view, const UIRect32* area);
VELX_API void UIViewGetScrollArea(const UIView* view, UIRect32* area);
VELX_API RTBool UIViewCanScroll(const UIView* view);

VELX_API void UIViewGetOrigin(const UIView* view, int32_t* x, int32_t* y); // (0, 0) for null
// Changes the scroll position without moving pixels. If it has changed and `invalidate` is true, the view is
// painted again.
VELX_API void UIViewSetOrigin(UIView* view, int32_t x, int32_t y, RTBool invalidate);
// Scrolls the view by moving its pixels, and paints only the newly visible strip.
VELX_API void UIViewScrollTo(UIView* view, int32_t x, int32_t y);
VELX_API void UIViewScroll(UIView* view, int32_t dx, int32_t dy);
// Between UIViewBeginSuspend and UIViewEndSuspend, scrolling repaints the whole view instead of moving its
// pixels. Calls may be nested.
VELX_API void UIViewBeginSuspend(UIView* view);
VELX_API void UIViewEndSuspend(UIView* view);

// These functions set and return the number of pixels by which the view scrolls for a page and for a line. A
// page is limited to the size of the scroll area, and a line to a page. The outputs may be null.
VELX_API void UIViewSetScrollAmounts(UIView* view, int32_t hPage, int32_t vPage, int32_t hLine,
                                     int32_t vLine);
VELX_API void UIViewGetScrollAmounts(const UIView* view, int32_t* hPage, int32_t* vPage, int32_t* hLine,
                                     int32_t* vLine);
// Turns automatic scrolling on or off. While it is on, UIViewGetMousePosition scrolls the view if the mouse
// is within `margin` pixels of an edge, or outside the view.
VELX_API void UIViewSetAutoScroll(UIView* view, RTBool on, int32_t margin);

VELX_API void UIViewSetHScrollBar(UIView* view, UIView* bar); // null detaches the scroll bar
VELX_API void UIViewSetVScrollBar(UIView* view, UIView* bar);
VELX_API UIView* UIViewGetHScrollBar(const UIView* view);
VELX_API UIView* UIViewGetVScrollBar(const UIView* view);
VELX_API void UIViewUpdateScrollBars(UIView* view);
VELX_API void UIViewUpdateScrollPositions(UIView* view);
VELX_API void UIViewDoHScroll(UIView* view, int16_t code, int16_t position);
VELX_API void UIViewDoVScroll(UIView* view, int16_t code, int16_t position);

// --- Updates ----------------------------------------------------------------------

VELX_API void UIViewInvalidateRect(UIView* view, const UIRect32* rect);
VELX_API void UIViewInvalidateRegion(UIView* view, UIRegion* region);
// Invalidates the visible part of the view, except for a border of `dx` and `dy` pixels.
VELX_API void UIViewInvalidateInset(UIView* view, int32_t dx, int32_t dy);
VELX_API void UIViewInvalidateAll(UIView* view);
VELX_API void UIViewInvalidateAllChildren(UIView* view); // and the view itself
VELX_API void UIViewInvalidateAllViews();
VELX_API void UIViewUpdate(UIView* view); // paints the invalid parts at once

VELX_API void UISysSetColor(uint8_t index, const PDColorSpec* color); // redraws all views

// Turns idle drawing on or off. While it is on, the class's DoDraw may return before everything is drawn, and
// is called again at idle time. When idle drawing is turned off, the unfinished parts of the view are drawn
// at once. If they need data that has not arrived yet, idle drawing stays on.
VELX_API void UIViewEnableIdleDraw(UIView* view, RTBool enable);
// Called by a class's DoDraw to report that `rect` is finished, and need not be drawn again when the rest of
// the view is drawn at idle time.
VELX_API void UIViewValidateRect(UIView* view, const UIRect32* rect);
// Adds the clip of the view's canvas to the area that is still to be drawn. The rectangle is ignored.
VELX_API void UIViewRegisterUpdate(UIView* view, const UIRect32*);
// Returns a copy of the area that is still to be drawn, or null if nothing is. The caller must destroy the
// copy.
VELX_API UIRegion* UIViewGetUpdateRegion(UIView* view);
VELX_API RTBool UIViewIsValid(const UIView* view); // true if idle drawing has nothing left to draw
VELX_API void UIViewDrawOneTick(UIView* view);
VELX_API void UIViewCancelUpdates(UIView* view);
VELX_API RTBool UIViewIdleListIsEmpty();

// Sets the priority of a view for idle drawing. Views with a higher priority are drawn first, and those with
// equal priorities take turns.
VELX_API void UIViewSetPriority(UIView* view, int32_t priority);
VELX_API void UIViewResetPriorities(); // subtracts 10 from each priority above 9

VELX_API void UIViewInit();
VELX_API void UIViewShutdown();

// --- Drawing ----------------------------------------------------------------------

// The Acquire functions return an object for drawing into the view, or null on failure. The object is
// destroyed when it has been released as often as it was acquired. If a canvas was set with UIViewSetCanvas,
// UIViewAcquireCanvas returns that canvas instead.
VELX_API UICanvas* UIViewAcquireCanvas(UIView* view);
VELX_API UICanvas* UIViewAcquireCanvasNoClipChildren(UIView* view);
VELX_API void UIViewReleaseCanvas(UIView* view, UICanvas* canvas);
VELX_API DRWPort* UIViewAcquireDRWPort(UIView* view);
VELX_API void UIViewReleaseDRWPort(UIView* view, DRWPort* port);
VELX_API FSTextServer* UIViewAcquireTextServer(UIView* view);
VELX_API void UIViewReleaseTextServer(UIView* view, FSTextServer* textServer);

// Makes the view draw on `canvas`, which still belongs to the caller, until this function is called again.
// Returns the canvas that was set before, or null.
VELX_API UICanvas* UIViewSetCanvas(UIView* view, UICanvas* canvas);
// Calls UICanvasCreateOffscreen.
VELX_API UICanvas* UIViewCreateCanvasOffscreen(UIView* view, const UIRect32* area);

VELX_API RTBool UIViewModalUpdatePrologue(UIView* view, DRWPort* port);
VELX_API RTBool UIViewModalUpdateEpilogue(UIView* view, DRWPort* port);

VELX_API RTBool UIViewFill(UIView* view, const UIRect32* rect, const PDColorSpec* color);
VELX_API RTBool UIViewFillWhite(UIView* view, const UIRect32* rect);

namespace viewer {

VELX_TYPE bool IsOfType(const UIView* view, const char* className);
VELX_TYPE UIRect32 ClientRect(const UIView* view);
VELX_TYPE UIRect32 Aperture(const UIView* view);

template <class Data> Data* ClassData(const UIView* view) {
    return reinterpret_cast<Data*>(UIViewGetHandlerData(view));
}
// A DestroyHandlerData procedure for class data that was allocated with new.
template <class Data> void DeleteClassData(UIView* view) { delete ClassData<Data>(view); }

// Returns the last known position of the pointer over any view. The position is measured from the top left
// corner of the view that was under the pointer at that time.
Point16 LastCursorPoint();

// Acquires the canvas of a view, and releases it at the end of the scope:
//
//     if (ViewCanvas canvas{view}) FillRect(canvas, rect, kColorFace);
class VELX_TYPE ViewCanvas {
public:
    enum Clipping { kClipChildren, kOverChildren };
    explicit ViewCanvas(UIView* view, Clipping clipping = kClipChildren);
    ~ViewCanvas();
    ViewCanvas(const ViewCanvas&) = delete;
    ViewCanvas& operator=(const ViewCanvas&) = delete;

    operator UICanvas*() const { return canvas_; }

private:
    Hold<UIView> hold_;
    UIView* view_;
    UICanvas* canvas_;
};

} // namespace viewer
