// Views: the tree of rectangles from which everything visible is made.
//
// A view combines two tables of procedures, both looked up by the name that it is created with. Its class
// draws it and answers clicks; its server, which is the shell's, gives it a window of the platform. Any
// slot may be null. Errors of either are dropped, unless a comment says otherwise.
//
// Coordinates are pixels with y downwards. The client area begins at (0, 0). The view's own space is the
// client area shifted by the scroll origin; its visible part is the aperture. Classes see the view's space,
// the shell sees the client area.
//
// A view may be destroyed from inside its own procedures.
#pragma once

#include "viewer/base/scopes.h"
#include "viewer/base/types.h"

struct FSTextServer;

// --- Classes and servers ----------------------------------------------------------

struct UIViewValue {
    int32_t tag;
    RTWord value;
};

// Every class that knows this tag leaves out all but the page while the value is true.
inline constexpr int32_t kViewValueBare = 1001;

enum UIDrawPass : int32_t {
    kDrawAll,      // everything, now
    kDrawFresh,    // the first slice of an update
    kDrawContinue, // a further slice
};

struct UIViewHandler {
    const char* name;
    RTWord (*CreateHandlerData)(UIView* view, RTWord creationData); // returns the class data
    void (*DestroyHandlerData)(UIView* view);                       // only when there is class data
    void (*SetValue)(UIView* view, int32_t tag, RTWord value);
    RTWord (*GetValue)(UIView* view, int32_t tag);
    RTBool (*DoDraw)(UIView* view, const UIRect32* update, int32_t pass); // true: complete
    RTBool (*DoClick)(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers); // true: handled
    RTBool (*DoAdjustCursor)(UIView* view, int32_t x, int32_t y);
    void (*DoSize)(UIView* view, int32_t width, int32_t height);
    void (*GetDesiredSize)(UIView* view, int32_t* width, int32_t* height);
    void (*ChildRemoved)(UIView* parent, UIView* child);
    void (*ChildAdded)(UIView* parent, UIView* child, RTWord creationData);
    void (*DoDrop)(UIView* view, RTWord dropData, int32_t x, int32_t y);
    RTBool (*DoRightClick)(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);
    void (*DoLeave)(UIView* view);
    void (*SetValues)(UIView* view, const UIViewValue* values, int32_t count);
    RTBool (*RequestResize)(UIView* child, int32_t width, int32_t height); // of the parent's class
};

struct UIViewServer {
    const char* name;
    // The rectangle is in the parent's client area. Both return the server data.
    RTWord (*Create)(UIView* view, const UIRect32* rect, RTWord creationData);
    void (*Destroy)(UIView* view);
    RTWord (*CreateFromPlatformData)(UIView* view, RTWord creationData, RTWord platformData);
    void (*DestroyPlatformView)(UIView* view);
    void (*GetMousePosition)(UIView* view, int16_t* x, int16_t* y);
    void (*InvalidateRegion)(UIView* view, UIRegion* region);
    void (*InvalidateRect)(UIView* view, const UIRect* rect);
    void (*InvalidateAll)(UIView* view); // null: InvalidateRect serves
    void (*ParentRectWillChange)(UIView* view, const UIRect32* oldRect, const UIRect32* newRect);
    void (*ParentRectDidChange)(UIView* view, const UIRect32* oldRect, const UIRect32* newRect);
    void (*Scroll)(UIView* view, int32_t dx, int32_t dy); // moves the pixels, before the origin changes
    void (*Update)(UIView* view);                         // delivers pending paints now
    void (*Show)(UIView* view, RTBool show);
    void (*Enable)(UIView* view, RTBool enable);
    DRWPort* (*AcquireDRWPort)(UIView* view);
    void (*ReleaseDRWPort)(UIView* view, DRWPort* port);
    FSTextServer* (*AcquireTextServer)(UIView* view);
    void (*ReleaseTextServer)(UIView* view, FSTextServer* textServer);
    UIView* (*ViewFromMousePosition)();
    void (*PointToScreen)(UIView* view, int16_t* x, int16_t* y);
    void (*ScreenToPoint)(UIView* view, int16_t* x, int16_t* y);
    void (*SetFocus)(UIView* view);
    void (*EnableDragAndDrop)(UIView* view, RTBool enable);
    int32_t (*QueryDragAndDrop)(UIView* view, RTWord dropData, int32_t index, char* buffer, int32_t size);
    void (*Reposition)(UIView* view); // its origin or size, or that of an ancestor, has changed
    void (*ChildRectChanged)(UIView* child, const UIRect32* oldRect, const UIRect32* newRect);
    RTBool (*ModalUpdatePrologue)(UIView* view, DRWPort* port);
    RTBool (*ModalUpdateEpilogue)(UIView* view, DRWPort* port);
    void (*GetMouseScreenPosition)(int16_t* x, int16_t* y); // null: GetMousePosition and PointToScreen serve
};

// Both are kept by pointer, and returned. Of two with one name the newer counts. A view whose name has no
// server gets the one named "default".
VELX_API const UIViewHandler* UIViewRegisterHandler(const UIViewHandler* viewClass);
VELX_API const UIViewServer* UIViewRegisterServer(const UIViewServer* server);

// --- Life and tree ----------------------------------------------------------------

// Null on failure. Name, rectangle (in the parent's space) and parent may be null.
VELX_API UIView* UIViewCreate(const char* className, RTWord creationData, const UIRect32* rect,
                              UIView* parent);
VELX_API UIView* UIViewCreateFromPlatformData(const char* className, RTWord creationData,
                                              const UIRect32* rect, RTWord platformData);
VELX_API void UIViewDestroy(UIView* view); // with its children; null is ignored

VELX_API UIView* UIViewGetParent(const UIView* view);
VELX_API int32_t UIViewGetNumChildren(const UIView* view);
VELX_API UIView* UIViewGetNthChild(const UIView* view, int32_t index); // newest first; null past the end
VELX_API const char* UIViewGetType(const UIView* view);                // "Unknown" for null
VELX_API RTWord UIViewGetServerData(const UIView* view);
VELX_API RTWord UIViewGetHandlerData(const UIView* view);
VELX_API void UIViewSetHandlerData(UIView* view, RTWord data);
VELX_API void UIViewSetUIWindow(UIView* view, UIWindow* window);
VELX_API UIWindow* UIViewGetUIWindow(const UIView* view); // its own, or that of the nearest ancestor

// What tags and values mean is up to the class. A null view is ignored.
VELX_API void UIViewSetValue(UIView* view, int32_t tag, RTWord value);
VELX_API RTWord UIViewGetValue(UIView* view, int32_t tag);
VELX_API void UIViewSetValues(UIView* view, const UIViewValue* values, int32_t count);
VELX_API void UIViewSetValueChildren(UIView* view, int32_t tag, RTWord value); // the view and all below it

VELX_API void UIViewShow(UIView* view, RTBool show);
VELX_API RTBool UIViewIsVisible(const UIView* view);
VELX_API void UIViewEnable(UIView* view, RTBool enable);
VELX_API void UIViewSetFocus(UIView* view);

// --- Geometry ---------------------------------------------------------------------

// The class hears of the new size when the shell reports it through UIViewDoSize.
VELX_API void UIViewSetParentRect(UIView* view, const UIRect32* rect);
VELX_API void UIViewGetParentRect(const UIView* view, UIRect32* rect);
VELX_API void UIViewGetSize(const UIView* view, int32_t* width, int32_t* height);
VELX_API void UIViewGetClientRect(const UIView* view, UIRect32* rect);
VELX_API void UIViewGetAperture(const UIView* view, UIRect32* rect);
VELX_API void UIViewGetDesiredSize(UIView* view, int32_t* width, int32_t* height);
VELX_API RTBool UIViewRequestResize(UIView* view, int16_t width, int16_t height); // asks the parent
// Lays the view out again at its present size. Does nothing while any view is being made.
VELX_API void UIViewResize(UIView* view);

// Between the view's space and the screen.
VELX_API void UIViewPointToScreen(UIView* view, int32_t* x, int32_t* y);
VELX_API void UIViewScreenToPoint(UIView* view, int32_t* x, int32_t* y);
VELX_API void UIViewRectToScreen(UIView* view, UIRect32* rect);
VELX_API void UIViewScreenToRect(UIView* view, UIRect32* rect);

// --- Events from the shell, in the client area ------------------------------------

// Clicks and drops are refused with a beep while a file is busy. An error of a drop is passed on.
VELX_API RTBool UIViewDoClick(UIView* view, int16_t x, int16_t y, int32_t clicks, int32_t modifiers);
VELX_API RTBool UIViewDoRightClick(UIView* view, int16_t x, int16_t y, int32_t clicks, int32_t modifiers);
VELX_API void UIViewDoDrop(UIView* view, RTWord dropData, int32_t x, int32_t y);
VELX_API RTBool UIViewDoAdjustCursor(UIView* view, int16_t x, int16_t y);
VELX_API void UIViewDoLeave(UIView* view);
// The pointer is no longer in the view's window.
VELX_API void UIViewPointerLeft(UIView* view);
VELX_API void UIViewDoSize(UIView* view, int16_t width, int16_t height);
// The clip of the view's canvas is the area to be painted: see UIViewSetCanvas.
VELX_API void UIViewDoDraw(UIView* view, const UIRect* rect);

// --- Mouse ------------------------------------------------------------------------

VELX_API UIView* UIViewFromMousePosition();
// In the view's space. Returns true when the view scrolled because the mouse is near an edge.
VELX_API RTBool UIViewGetMousePosition(UIView* view, int32_t* x, int32_t* y);
VELX_API void UIViewGetMouseScreenPosition(UIView* view, int32_t* x, int32_t* y);
VELX_API RTBool UIViewAdjustThatCursor(); // repeats the last cursor adjustment

// Follows the mouse until its button is released, and returns the view under it then, with the point in
// that view's space. The procedure switches the feedback on and off; its view may be null.
using UIViewTrackProc = void (*)(UIView* view, int32_t x, int32_t y, RTBool on, RTWord clientData);
VELX_API UIView* UIViewDragAcrossViews(UIView* view, int32_t* x, int32_t* y, RTBool allowAutoScroll,
                                       UIViewTrackProc track, RTWord clientData);

VELX_API void UIViewEnableDragAndDrop(UIView* view, RTBool enable);
// Copies the path of a dropped item and returns its length; with a negative index, the number of items.
VELX_API int32_t UIViewQueryDragAndDrop(UIView* view, RTWord dropData, int32_t index, char* buffer,
                                        int32_t size);

// --- Scrolling --------------------------------------------------------------------

enum UIScrollEvent : int16_t {
    kScrollLineBack,
    kScrollLineForward,
    kScrollPageBack,
    kScrollPageForward,
    kScrollToPosition,
    kScrollTracking, // the thumb is on its way; views ignore it
    kScrollToStart,
    kScrollToEnd,
};

// The values of a view of the class "UIScrollBar".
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

// The part of the view's space within which the aperture can move.
VELX_API void UIViewSetScrollArea(UIView* view, const UIRect32* area);
VELX_API void UIViewGetScrollArea(const UIView* view, UIRect32* area);
VELX_API RTBool UIViewCanScroll(const UIView* view);

VELX_API void UIViewGetOrigin(const UIView* view, int32_t* x, int32_t* y);            // (0, 0) for null
VELX_API void UIViewSetOrigin(UIView* view, int32_t x, int32_t y, RTBool invalidate); // moves no pixels
VELX_API void UIViewScrollTo(UIView* view, int32_t x, int32_t y); // only the uncovered strip is drawn
VELX_API void UIViewScroll(UIView* view, int32_t dx, int32_t dy);
// Between these two, scrolling invalidates the view instead of moving its pixels. They nest.
VELX_API void UIViewBeginSuspend(UIView* view);
VELX_API void UIViewEndSuspend(UIView* view);

// The amounts are limited by the scroll area of the moment. The outputs may be null.
VELX_API void UIViewSetScrollAmounts(UIView* view, int32_t hPage, int32_t vPage, int32_t hLine,
                                     int32_t vLine);
VELX_API void UIViewGetScrollAmounts(const UIView* view, int32_t* hPage, int32_t* vPage, int32_t* hLine,
                                     int32_t* vLine);
// UIViewGetMousePosition then scrolls by a line when the mouse is within the margin of an edge.
VELX_API void UIViewSetAutoScroll(UIView* view, RTBool on, int32_t margin);

VELX_API void UIViewSetHScrollBar(UIView* view, UIView* bar); // null detaches it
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
VELX_API void UIViewInvalidateInset(UIView* view, int32_t dx, int32_t dy); // the aperture without a border
VELX_API void UIViewInvalidateAll(UIView* view);
VELX_API void UIViewInvalidateAllChildren(UIView* view); // and the view
VELX_API void UIViewInvalidateAllViews();
VELX_API void UIViewUpdate(UIView* view); // paints what is invalid now

// Changes one of the colors of UISysGetColor, and redraws all views.
VELX_API void UISysSetColor(uint8_t index, const PDColorSpec* color);

// With idle drawing, a view whose DoDraw is not complete is called again at idle time, for what is left of
// its update region. Switching it off draws all that is pending.
VELX_API void UIViewEnableIdleDraw(UIView* view, RTBool enable);
VELX_API void UIViewValidateRect(UIView* view, const UIRect32* rect); // from DoDraw: this much is finished
VELX_API void UIViewRegisterUpdate(UIView* view, const UIRect32*);    // adds the clip of the view's canvas
VELX_API UIRegion* UIViewGetUpdateRegion(UIView* view);               // a copy for the caller, or null
VELX_API RTBool UIViewIsValid(const UIView* view);                    // true when nothing is pending
VELX_API void UIViewDrawOneTick(UIView* view);
VELX_API void UIViewCancelUpdates(UIView* view);
VELX_API RTBool UIViewIdleListIsEmpty();

// Higher priorities are drawn first; equal ones take turns.
VELX_API void UIViewSetPriority(UIView* view, int32_t priority);
VELX_API void UIViewResetPriorities(); // lowers those above 9 by 10

VELX_API void UIViewInit();
VELX_API void UIViewShutdown();

// --- Drawing ----------------------------------------------------------------------

// These are created at the first acquisition and destroyed at the last release. Null if they can't be
// created.
VELX_API UICanvas* UIViewAcquireCanvas(UIView* view);
VELX_API UICanvas* UIViewAcquireCanvasNoClipChildren(UIView* view);
VELX_API void UIViewReleaseCanvas(UIView* view, UICanvas* canvas);
VELX_API DRWPort* UIViewAcquireDRWPort(UIView* view);
VELX_API void UIViewReleaseDRWPort(UIView* view, DRWPort* port);
VELX_API FSTextServer* UIViewAcquireTextServer(UIView* view);
VELX_API void UIViewReleaseTextServer(UIView* view, FSTextServer* textServer);

// The shell lends the view a canvas while it paints; null ends the loan. Returns the one lent before.
VELX_API UICanvas* UIViewSetCanvas(UIView* view, UICanvas* canvas);
VELX_API UICanvas* UIViewCreateCanvasOffscreen(UIView* view, const UIRect32* area); // null: the aperture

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
// A DestroyHandlerData for class data that was made with new.
template <class Data> void DeleteClassData(UIView* view) { delete ClassData<Data>(view); }

// Where the last cursor adjustment was made, in the client area of its view.
Point16 LastCursorPoint();

// The canvas of a view for the length of a scope:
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
