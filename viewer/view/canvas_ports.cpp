// The graphics library on a canvas: its ports and text servers, and drawing a PDF form with them.
#include "viewer/view/canvas_record.h"

#include "docmodel/drawing/page_contents.h"
#include "graphics/units.h"
#include "objects/containers.h"
#include "support/atom.h"
#include "viewer/base/calls.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/geometry.h"
#include "viewer/view/view.h"

using namespace viewer;

namespace {

using Server = UICanvasServer;

constexpr int32_t kEndModalUpdate = 0, kBeginModalUpdate = 1;

// The port and the text server with which a form is drawn on `canvas`. An off-screen bitmap has its own, and
// other canvases use those of their view.
class DrawingTools {
public:
    // `view_` stays null for an off-screen bitmap. The later calls test it to choose between the
    // view's functions and the canvas's, so acquire and release go to the same owner.
    explicit DrawingTools(UICanvas* canvas)
        : canvas_(canvas), view_(canvas->offscreenArea ? nullptr : canvas->view) {
        port = view_ ? UIViewAcquireDRWPort(view_) : UICanvasAcquireDRWPort(canvas_);
        // The text server is acquired only once there is a port, so a text server that is not null
        // implies a port that is not null. UICanvasDrawLumObj relies on this and tests only the
        // text server.
        if (port) textServer = view_ ? UIViewAcquireTextServer(view_) : UICanvasAcquireTextServer(canvas_);
    }
    ~DrawingTools() {
        view_ ? UIViewReleaseTextServer(view_, textServer) : UICanvasReleaseTextServer(canvas_, textServer);
        view_ ? UIViewReleaseDRWPort(view_, port) : UICanvasReleaseDRWPort(canvas_, port);
    }
    DrawingTools(const DrawingTools&) = delete;
    DrawingTools& operator=(const DrawingTools&) = delete;

    DRWPort* port = nullptr;
    FSTextServer* textServer = nullptr;

private:
    UICanvas* canvas_;
    UIView* view_;
};

// Returns a clockwise turn in a space with y upwards: for 90 degrees, (1, 0) goes to (0, -1).
// Other values than 90, 180 and 270, including 360 and -90, give no turn.
FixedMatrix Rotation(int32_t degrees) {
    switch (degrees) {
    case 90: return {0, -kFixedOne, kFixedOne, 0, 0, 0};
    case 180: return {-kFixedOne, 0, 0, -kFixedOne, 0, 0};
    case 270: return {0, kFixedOne, -kFixedOne, 0, 0, 0};
    default: return kIdentity;
    }
}

// Returns the matrix that maps the bounding box of `form`, rotated by `degrees`, onto `width` x `height`
// pixels with y downwards. Returns nothing if the form has no bounding box, or one that is empty or too
// large.
std::optional<FixedMatrix> FormToPixels(LumObj form, int32_t degrees, int16_t width, int16_t height) {
    const LumObj dict = LumObjIs(form, kLumStream) ? LumStreamDict(form) : form;
    FixedRect box{};
    FixedMatrix own = kIdentity, matrix;
    if (!LumGetRect(dict, atom::BBox, &box)) return std::nullopt;
    LumGetMatrix(dict, atom::Matrix, &own);
    const FixedMatrix rotation = Rotation(degrees);
    FixedMatrixConcat(&matrix, &rotation, &own);
    FixedMatrixTransformRect(&box, &matrix, &box);

    // The sides are computed in 64 bits because the difference of two Fixed values can exceed the
    // range of Fixed. The limits below then make the casts to Fixed exact and keep the divisors
    // above zero.
    const int64_t boxWidth = int64_t(box.right) - box.left, boxHeight = int64_t(box.top) - box.bottom;
    if (boxWidth <= 0 || boxHeight <= 0 || boxWidth > kFixedMax || boxHeight > kFixedMax) return std::nullopt;
    // The lowest Fixed value has no positive counterpart, so the negation in the next step would
    // overflow.
    if (box.left == kFixedMin || box.bottom == kFixedMin) return std::nullopt;
    FixedMatrixPostTranslate(&matrix, -box.left, -box.bottom);
    // The negative vertical scale turns y downwards, which leaves the box between -height and 0
    // until the last step adds the height. For a box from (25, 65) to (65, 95) and 80 x 40 pixels,
    // the corner (25, 95) becomes (0, 30), then (0, -40), then (0, 0).
    FixedMatrixPostScale(&matrix, FixedDiv(IntToFixed(width), Fixed(boxWidth)),
                         -FixedDiv(IntToFixed(height), Fixed(boxHeight)));
    FixedMatrixPostTranslate(&matrix, 0, IntToFixed(height));
    return matrix;
}

} // namespace

DRWPort* UICanvasAcquireDRWPort(UICanvas* canvas) {
    // The server is asked only while the canvas has no port. Nested users share one port, and a
    // null result is not counted, so the next call asks again.
    return canvas->port.Acquire([&] { return GuardedSlot(canvas->server, &Server::acquireDRWPort, canvas); });
}

void UICanvasReleaseDRWPort(UICanvas* canvas, DRWPort* port) {
    if (canvas->port.Release(port)) CallSlot(canvas->server, &Server::releaseDRWPort, canvas, port);
}

FSTextServer* UICanvasAcquireTextServer(UICanvas* canvas) {
    return canvas->textServer.Acquire(
        [&] { return GuardedSlot(canvas->server, &Server::acquireTextServer, canvas); });
}

void UICanvasReleaseTextServer(UICanvas* canvas, FSTextServer* textServer) {
    if (canvas->textServer.Release(textServer))
        CallSlot(canvas->server, &Server::releaseTextServer, canvas, textServer);
}

UITransitionPort* UICanvasAcquireTransitionPort(UICanvas* canvas, const UIRect32* rect) {
    return canvas->transitionPort.Acquire([&] {
        // The rectangle matters only to the call that creates the port. Later calls share that
        // port and its first rectangle, until the last release.
        const UIRect device = ToDevice(canvas, *rect);
        UITransitionPort* port = GuardedSlot(canvas->server, &Server::acquireTransitionPort, canvas, &device);
        if (port) *port = {canvas, *rect};
        return port;
    });
}

void UICanvasReleaseTransitionPort(UICanvas* canvas, UITransitionPort* port) {
    if (canvas->transitionPort.Release(port))
        CallSlot(canvas->server, &Server::releaseTransitionPort, canvas, port);
}

void UICanvasPrepareDRWPort(UICanvas* canvas, DRWPort* port, const UIRect32* rect) {
    AimPort(canvas, port, *rect, *rect);
}

void viewer::AimPort(UICanvas* canvas, DRWPort* port, const UIRect32& whole, const UIRect32& part) {
    const UIRect device = ToDevice(canvas, part);
    const Rect16 clip = ToRect16(device);
    // The origin first goes to the corner of `part` and then back by the distance between the two
    // corners. If `part` starts 30 to the right of `whole` and at device pixel 50, the origin ends
    // at 50 - 30 = 20.
    DRWTranslate(port, IntToFixed(device.left), IntToFixed(device.top));
    DRWTranslate(port, IntToFixed(-Narrow(part.left - whole.left)),
                 IntToFixed(-Narrow(part.top - whole.top)));
    DRWAlignOrigin(port);
    DRWCacheClip(port, &clip);
}

void UICanvasDrawLumObj(UICanvas* canvas, const UIRect32* rect, LumObj form, int32_t rotation, Fixed zoom) {
    if (IsEmpty(*rect)) return;
    const auto matrix = FormToPixels(form, rotation, Narrow(Width(*rect)), Narrow(Height(*rect)));
    DrawingTools tools(canvas);
    if (!matrix || !tools.textServer) return;

    DRWSetPortModalUpdate(tools.port, kBeginModalUpdate);
    DRWGSave(tools.port);
    // `restore` is declared after `tools`, so it is destroyed first, and the port gets its
    // graphics state back before it is released.
    AtExit restore([&] {
        DRWGRestore(tools.port);
        DRWSetPortModalUpdate(tools.port, kEndModalUpdate);
    });
    // This puts the origin at the corner of `rect`, which is why `matrix` needs to map only to the
    // range from 0 to the width and height.
    UICanvasPrepareDRWPort(canvas, tools.port, rect);
    DRWConcat(tools.port, &*matrix, 0);
    PDLumObjDraw(form, tools.port, tools.textServer, zoom, nullptr, InterruptibleForms::Ask, 0);
}
