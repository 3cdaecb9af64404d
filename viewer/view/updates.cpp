// Invalidates and paints views, at once or in slices at idle time.
//
// If idle drawing is on for a view, its update region is the area still to be painted. Each slice is one call
// of the class's DoDraw, clipped to this region. Finished parts are removed from the region. Unfinished views
// wait in a list, ordered by priority. An idle procedure draws their slices.
#include "viewer/view/view_internal.h"

#include "support/files/read_mode.h"
#include "viewer/base/idle.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"

#include <algorithm>

using namespace viewer;

namespace {

constexpr uint32_t kDrawingPeriod = 1; // in ticks

enum class Drawn { Completely, Partly, Failed };

std::vector<UIView*> waiting; // the unfinished views; the first one is drawn next

bool StopWaiting(UIView* view) { return std::erase(waiting, view) != 0; }

// Adds the view to the list of unfinished views, behind those with the same priority, so that views with the
// same priority take turns.
void Wait(UIView* view) {
    if (std::ranges::count(waiting, view)) return;
    auto lower =
        std::ranges::find_if(waiting, [&](UIView* other) { return other->priority < view->priority; });
    waiting.insert(lower, view);
}

// Calls the DoDraw of the view's class, clipped to `clip` if that is not null.
Drawn DrawThroughClass(UIView* view, const UIRect32& rect, UIRegion* clip, UIDrawPass pass) {
    ViewCanvas canvas(view);
    if (!canvas || !HasSlot(view->viewClass, &UIViewHandler::DoDraw)) return Drawn::Failed;
    RegionPtr oldClip(clip ? UIRegionCreate(view) : nullptr);
    if (oldClip) {
        UICanvasGetClip(canvas, oldClip.get());
        UICanvasSetClip(canvas, clip);
    }
    view->redrawPending = false;
    ScopedValue drawing(view->drawing, true);
    const Drawn drawn = GuardedOr(Drawn::Failed, [&] {
        return view->viewClass->DoDraw(view, &rect, pass) ? Drawn::Completely : Drawn::Partly;
    });
    if (oldClip && !view->destroyed) UICanvasSetClip(canvas, oldClip.get());
    return drawn;
}

Drawn DrawSlice(UIView* view) {
    if (!view->updateRegion) return Drawn::Completely;
    UIRect32 bounds;
    UIRegionGetBoundingRect(view->updateRegion.get(), &bounds);
    const Drawn drawn = DrawThroughClass(view, bounds, view->updateRegion.get(), view->updatePass);
    const RegionPtr finished = std::move(view->validRegion);
    if (!view->updateRegion) return Drawn::Completely; // the view has been destroyed
    // If another paint was requested meanwhile, the next slice starts from the beginning.
    if (view->redrawPending && drawn != Drawn::Failed) return Drawn::Partly;

    if (drawn == Drawn::Completely) {
        view->updateRegion.reset();
    } else if (!view->redrawPending) {
        if (finished) UIRegionDiff(view->updateRegion.get(), finished.get(), view->updateRegion.get());
        view->updatePass = kDrawContinue;
    }
    return drawn;
}

// Draws the next slice of an unfinished view. Skips the view if its DoDraw is still running, for example
// because it shows an alert.
Drawn Serve(UIView* view) {
    if (!StopWaiting(view)) return Drawn::Completely;
    Hold hold(view);
    const Drawn drawn = view->drawing ? Drawn::Failed : DrawSlice(view);
    if (drawn != Drawn::Completely) Wait(view);
    return drawn;
}

void DrawAtIdle(RTWord);

void UpdateIdleProc() {
    if (waiting.empty()) {
        UIAppUnregisterIdleProc(DrawAtIdle, 0);
        UIAppStartPageCacheIdle();
    } else if (!IsIdleProcRegistered(DrawAtIdle, 0)) {
        UIAppRegisterIdleProc(DrawAtIdle, 0, kDrawingPeriod);
    }
}

void DrawAtIdle(RTWord) {
    if (!waiting.empty()) Serve(waiting.front());
    UpdateIdleProc();
}

void Paint(UIView* view, const UIRect32& rect) {
    if (view->drawing) {
        UIViewRegisterUpdate(view, &rect);
        view->redrawPending = true;
    } else if (view->idleDraw) {
        UIViewRegisterUpdate(view, &rect);
        Wait(view);
        if (DrawSlice(view) == Drawn::Completely) StopWaiting(view);
        UpdateIdleProc();
    } else {
        DrawThroughClass(view, rect, nullptr, kDrawAll);
        if (!view->redrawPending || !view->updateRegion) return;
        const RegionPtr missed = std::move(view->updateRegion);
        UIViewInvalidateRegion(view, missed.get());
    }
}

} // namespace

// --- Invalidating -----------------------------------------------------------------

void UIViewInvalidateRect(UIView* view, const UIRect32* rect) {
    const UIRect inClient = Narrow(Moved(*rect, -view->h.origin, -view->v.origin));
    CallServer(view, &UIViewServer::InvalidateRect, &inClient);
}

void UIViewInvalidateRegion(UIView* view, UIRegion* region) {
    if (!region) return;
    UIRegionSync(region);
    CallServer(view, &UIViewServer::InvalidateRegion, region);
}

void UIViewInvalidateInset(UIView* view, int32_t dx, int32_t dy) {
    const UIRect32 inner = Inset(Aperture(view), dx, dy, dx, dy);
    UIViewInvalidateRect(view, &inner);
}

void UIViewInvalidateAll(UIView* view) {
    if (HasSlot(view->server, &UIViewServer::InvalidateAll))
        CallServer(view, &UIViewServer::InvalidateAll);
    else
        UIViewInvalidateInset(view, 0, 0);
}

void UIViewInvalidateAllChildren(UIView* view) {
    ForEachChild(view, UIViewInvalidateAllChildren);
    UIViewInvalidateAll(view);
}

void UIViewInvalidateAllViews() {
    for (UIView* view : AllViews()) UIViewInvalidateAll(view);
}

void UISysSetColor(uint8_t index, const PDColorSpec* color) {
    StoreSystemColor(index, *color);
    UIViewInvalidateAllViews();
}

// --- Painting ---------------------------------------------------------------------

void UIViewUpdate(UIView* view) { CallServer(view, &UIViewServer::Update); }

void UIViewDoDraw(UIView* view, const UIRect* rect) {
    if (view->destroyed) return;
    Hold hold(view);
    Guarded([&] { Paint(view, Moved(Widen(*rect), view->h.origin, view->v.origin)); });
}

void UIViewRegisterUpdate(UIView* view, const UIRect32*) {
    view->updatePass = kDrawFresh;
    ViewCanvas canvas(view);
    if (!canvas) return;
    RegionPtr added(UIRegionCreate(view));
    UICanvasGetClip(canvas, added.get());
    UIRegion* pending = view->updateRegion.get();
    if (!pending) {
        view->updateRegion = std::move(added);
        return;
    }
    // Parts that have been scrolled out of sight need not be drawn.
    UIRegionIntersect(pending, RegionOfRect(view, Aperture(view)).get(), pending);
    UIRegionUnion(pending, added.get(), pending);
}

void UIViewValidateRect(UIView* view, const UIRect32* rect) {
    if (!view->drawing || !view->idleDraw || view->destroyed) return;
    RegionPtr added = RegionOfRect(view, *rect);
    if (view->validRegion) UIRegionUnion(added.get(), view->validRegion.get(), added.get());
    view->validRegion = std::move(added);
}

UIRegion* UIViewGetUpdateRegion(UIView* view) {
    if (!view->idleDraw) return nullptr;
    Hold hold(view);
    UIViewUpdate(view);
    if (!view->updateRegion) return nullptr;
    RegionPtr copy(UIRegionCreate(view));
    UIRegionCopy(view->updateRegion.get(), copy.get());
    return copy.release();
}

RTBool UIViewIsValid(const UIView* view) { return !view->updateRegion; }

// --- Idle drawing -----------------------------------------------------------------

void UIViewEnableIdleDraw(UIView* view, RTBool enable) {
    Hold hold(view);
    if (view->idleDraw && !enable) {
        UIViewUpdate(view);
        const int32_t missed = RTFileCountMissed(nullptr);
        Drawn drawn;
        do drawn = Serve(view);
        while (drawn == Drawn::Partly && RTFileCountMissed(nullptr) == missed);
        // If the rest of the view needs data that has not arrived yet, keep idle drawing on, so that the rest
        // is drawn when the data is there. Without idle drawing, the next painting would block the viewer
        // until the data has arrived.
        //
        // If the view's class has failed to draw the rest, do not try again.
        enable = drawn == Drawn::Partly;
        if (!view->drawing && !enable) {
            view->updateRegion.reset();
            StopWaiting(view);
        }
        UpdateIdleProc();
    }
    view->idleDraw = enable;
}

void UIViewDrawOneTick(UIView* view) {
    Serve(view);
    UpdateIdleProc();
}

void UIViewCancelUpdates(UIView* view) {
    StopWaiting(view);
    UpdateIdleProc();
}

RTBool UIViewIdleListIsEmpty() { return waiting.empty(); }

void UIViewSetPriority(UIView* view, int32_t priority) {
    view->priority = priority;
    if (StopWaiting(view)) Wait(view);
}

void UIViewResetPriorities() {
    constexpr int32_t kActiveBonus = 10;
    for (UIView* view : AllViews()) {
        if (view->priority >= kActiveBonus) view->priority -= kActiveBonus;
    }
}

void UIViewInit() { waiting.clear(); }

void UIViewShutdown() {
    waiting.clear();
    UIAppUnregisterIdleProc(DrawAtIdle, 0);
}
