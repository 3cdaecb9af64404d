// The canvases, ports and text servers with which views are drawn.
#include "viewer/view/view_internal.h"

#include "docmodel/navigation/annotations.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas_record.h"

using namespace viewer;

namespace {

// Ends one use of `item`. After the last use, calls `slot`, the procedure of the view's server that frees
// `item`. If the server has no such procedure, does nothing. This function also works after UIViewDestroy, as
// long as a Hold keeps the record of the view.
template <class T>
void Release(UIView* view, Counted<T>& counted, T* item, void (*UIViewServer::*slot)(UIView*, T*)) {
    // Uses view->server and not ServerOf, which turns null once the view is destroyed and its
    // server data is cleared. Items still in use at that moment can therefore be given back later.
    if (HasSlot(view->server, slot) && counted.Release(item)) GuardedSlot(view->server, slot, view, item);
}

} // namespace

// A borrowed canvas takes precedence and is not counted. Once the window on the platform is gone,
// no new canvas is made and null can come back.
UICanvas* UIViewAcquireCanvas(UIView* view) {
    if (view->borrowedCanvas) return view->borrowedCanvas;
    return view->canvas.Acquire([&] { return ServerOf(view) ? UICanvasCreate(view) : nullptr; });
}

// Ignores the borrowed canvas: that one stands in only for the canvas that clips children.
UICanvas* UIViewAcquireCanvasNoClipChildren(UIView* view) {
    return view->noClipCanvas.Acquire(
        [&] { return ServerOf(view) ? UICanvasCreateNoClipChildren(view) : nullptr; });
}

// The caller need not say which of the two canvases it had. The second counter is asked only if
// the first does not report a last use.
void UIViewReleaseCanvas(UIView* view, UICanvas* canvas) {
    if (view->canvas.Release(canvas) || view->noClipCanvas.Release(canvas)) UICanvasDestroy(canvas);
}

// Returns the canvas borrowed before, so that the caller can put it back afterwards. Null ends the
// borrowing.
UICanvas* UIViewSetCanvas(UIView* view, UICanvas* canvas) {
    if (canvas) canvas->view = view;
    return std::exchange(view->borrowedCanvas, canvas);
}

UICanvas* UIViewCreateCanvasOffscreen(UIView* view, const UIRect32* area) {
    return UICanvasCreateOffscreen(view, area);
}

// The Hold keeps the record alive, so the destructor can give the canvas back even if the view is
// destroyed while it is being drawn.
ViewCanvas::ViewCanvas(UIView* view, Clipping clipping)
    : hold_(view), view_(view), canvas_(clipping == kClipChildren ? UIViewAcquireCanvas(view)
                                                                  : UIViewAcquireCanvasNoClipChildren(view)) {
}

ViewCanvas::~ViewCanvas() { UIViewReleaseCanvas(view_, canvas_); }

DRWPort* UIViewAcquireDRWPort(UIView* view) {
    return view->port.Acquire([&] { return CallServer(view, &UIViewServer::AcquireDRWPort); });
}

void UIViewReleaseDRWPort(UIView* view, DRWPort* port) {
    Release(view, view->port, port, &UIViewServer::ReleaseDRWPort);
}

FSTextServer* UIViewAcquireTextServer(UIView* view) {
    return view->textServer.Acquire([&] { return CallServer(view, &UIViewServer::AcquireTextServer); });
}

void UIViewReleaseTextServer(UIView* view, FSTextServer* textServer) {
    Release(view, view->textServer, textServer, &UIViewServer::ReleaseTextServer);
}

RTBool UIViewModalUpdatePrologue(UIView* view, DRWPort* port) {
    return CallServer(view, &UIViewServer::ModalUpdatePrologue, port);
}

RTBool UIViewModalUpdateEpilogue(UIView* view, DRWPort* port) {
    return CallServer(view, &UIViewServer::ModalUpdateEpilogue, port);
}

void UIViewPrepareDRWPort(UIView* view, DRWPort* port, const UIRect32* rect) {
    // Without a canvas the port is left as it is.
    if (ViewCanvas canvas{view}) UICanvasPrepareDRWPort(canvas, port, rect);
}

// The result is true even if there was no canvas and nothing was painted. The canvas is released
// at the end of the if statement.
RTBool UIViewFill(UIView* view, const UIRect32* rect, const PDColorSpec* color) {
    if (ViewCanvas canvas{view}) {
        UICanvasSetColor(canvas, color);
        UICanvasFillRect(canvas, rect);
    }
    return true;
}

RTBool UIViewFillWhite(UIView* view, const UIRect32* rect) {
    constexpr PDColorSpec white = {kSpaceRGB, {kFixedOne, kFixedOne, kFixedOne}};
    return UIViewFill(view, rect, &white);
}
