/*
 * Runs page drawings that can stop in the middle and go on in a later call. DrawPage finds or
 * creates the PageDrawing that the view keeps and lets it take one step. A step resumes the
 * drawing's own port, tries the page cache, then runs the contents and, if images were left out,
 * the refinement, and pauses the port again. DrawPageOffscreen uses the same helpers, but in one
 * endless slice on the canvas's port, without touching the drawing stored in the view.
 */
#include "viewer/page/drawing/page_drawing.h"

#include "docmodel/drawing/page_cache.h"
#include "graphics/drawlib.h"
#include "support/files/read_mode.h"
#include "support/util.h"
#include "viewer/page/drawing/refinement.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/internals.h"
#include "viewer/view/canvas_record.h"
#include "viewer/view/view_record.h"

#include <optional>

using namespace viewer;

namespace {

constexpr RTErrorCode kErrorNoDrawingPort = 0x40090002;

// The modes of DRWSetPortModalUpdate.
enum PortMode : int32_t { kPortEnd, kPortBegin, kPortPause, kPortResume };

// The cache is asked with a single zoom value, so a page with two different scales is not looked
// up.
bool CopyFromCache(DRWPort* port, const PagePlacement& placement) {
    return placement.isCacheable && PDPageCacheDrawPage(port, PDPageGetDoc(placement.page),
                                                        PDPageGetNumber(placement.page), placement.zoom);
}

void AimAtPage(UICanvas* canvas, DRWPort* port, const PagePlacement& placement) {
    DRWGSave(port);
    AimPort(canvas, port, placement.pageRect, placement.area);
}

// This save lies on top of the one made by AimAtPage, so a single DRWGRestore leaves page space
// but keeps the port aimed.
void UsePageSpace(DRWPort* port, const PagePlacement& placement) {
    DRWGSave(port);
    DRWConcat(port, &placement.pageToDevice, 0);
}

// The contents of a page while they are drawn through a port.
class ContentRun {
public:
    ContentRun(const PagePlacement& placement, uint8_t flags)
        : placement_(placement), content_(PDPageAcquireContent(placement.page)) {
        Restart(flags);
    }
    // The page keeps its contents in memory. These must not refer to the port any more, because the port will
    // be destroyed.
    ~ContentRun() { PDContentResetDrawing(content_.get()); }

    void Restart(uint8_t flags) {
        flags_ = flags;
        PDContentResetDrawing(content_.get());
    }

    DrawOutcome::Status Step(DRWPort* port, FSTextServer* text, TimeSlice& slice) {
        const FixedRect update = AreaOnPage(placement_, DeviceArea(placement_));
        const bool isDone =
            PDContentDraw(content_.get(), port, text, placement_.zoom, flags_, slice.Budget(), &update,
                          TimeSlice::AskCancel, ToWord(&slice), TimeSlice::AskInterrupt, ToWord(&slice));
        if (isDone) return DrawOutcome::Finished;
        // PDContentDraw returns false both for a cancelled drawing and for one that has to
        // continue, so the contents are asked which it was.
        return PDContentWasCancelled(content_.get()) ? DrawOutcome::Canceled : DrawOutcome::Unfinished;
    }

    PDContent* Content() const { return content_.get(); }

private:
    // Only a reference, so the placement must outlive the run.
    const PagePlacement& placement_;
    PDContentPtr content_;
    uint8_t flags_ = 0;
};

// A private port for drawing on a view. Between two time slices, other code can draw on the view without
// changing the state of this port.
class OwnPort {
public:
    explicit OwnPort(UIView* view)
        : view_(view), port_(CallSlot(view->server, &UIViewServer::AcquireDRWPort, view)) {
        if (!port_) Raise(kErrorNoDrawingPort);
        SetMode(kPortBegin);
        SetMode(kPortPause);
    }
    ~OwnPort() {
        SetMode(kPortEnd);
        GuardedSlot(view_->server, &UIViewServer::ReleaseDRWPort, view_, port_);
    }
    OwnPort(const OwnPort&) = delete;
    OwnPort& operator=(const OwnPort&) = delete;

    bool SetMode(PortMode mode) {
        UIViewModalUpdatePrologue(view_, port_);
        const bool agrees = DRWSetPortModalUpdate(port_, mode);
        UIViewModalUpdateEpilogue(view_, port_);
        return agrees;
    }
    operator DRWPort*() const { return port_; }

private:
    UIView* view_;
    DRWPort* port_;
};

} // namespace

// The state of an unfinished page drawing, which the view keeps until the drawing continues in the next time
// slice.
struct viewer::PageDrawing : Holdable {
public:
    PageDrawing(UIView* view, const PagePlacement& placement)
        : view_(view), placement_(placement), aperture_(Aperture(view)),
          page_(PDDocAcquirePage(PDPageGetDoc(placement.page), PDPageGetNumber(placement.page))),
          port_(view) {
        if (ViewCanvas canvas{view}) AimAtPage(canvas, port_, placement_);
        UsePageSpace(port_, placement_);
    }

    // The new area must lie inside the old one. If the old one spans 0 to 100, a new span of 20 to
    // 60 can continue. A span of 50 to 150 is cut to 50 to 100, no longer equals itself, and the
    // drawing starts over.
    bool IsFor(const PagePlacement& placement) const {
        return placement.page == placement_.page && placement.pageRect == placement_.pageRect &&
               placement.area == Common(placement.area, placement_.area) && Aperture(view_) == aperture_;
    }

    DrawOutcome::Status Step(TimeSlice& slice) {
        const AtExit pause([&] { port_.SetMode(kPortPause); });
        if (!port_.SetMode(kPortResume)) return DrawOutcome::Finished; // nothing of the page is visible
        if (!run_ && CopyFromCache(port_, placement_)) return DrawOutcome::Finished;
        if (!run_) Begin(slice);
        if (!refinement_) {
            const DrawOutcome::Status status = RunContents(slice);
            if (status != DrawOutcome::Finished || !needsRefining_) return status;
            DRWGRestore(port_); // the refinement uses pixels, not page space
            refinement_.emplace(placement_, run_->Content());
        }
        switch (refinement_->Step(port_, slice)) {
        case Refinement::Done: return DrawOutcome::Finished;
        case Refinement::ImagesFailed: DrawImagesDirectly(); [[fallthrough]];
        default: return DrawOutcome::Unfinished;
        }
    }

    // Unsigned subtraction stays right when the tick counter wraps: from 4294967290 to 4 it gives
    // 10.
    uint32_t Ticks() const { return RTTicks() - start_; }

private:
    void Begin(TimeSlice& slice) {
        // Images are left out only if the slice is limited and the file is served. Otherwise one
        // pass over the contents draws everything.
        needsRefining_ = !slice.IsEndless() && RTFileIsServed(PDDocGetFile(PDPageGetDoc(page_.get())));
        run_.emplace(placement_, kDrawErase | (needsRefining_ ? kDrawSkipXObjects : 0));
    }

    DrawOutcome::Status RunContents(TimeSlice& slice) {
        FSTextServer* text = UIViewAcquireTextServer(view_);
        const AtExit release([&] { UIViewReleaseTextServer(view_, text); });
        return run_->Step(port_, text, slice);
    }

    // Goes back to the contents pass, now for the images that Begin left out. Without kDrawErase,
    // what is already on the view stays. As needsRefining_ is now false, the end of this pass is
    // the end of the drawing.
    void DrawImagesDirectly() {
        refinement_.reset();
        needsRefining_ = false;
        UsePageSpace(port_, placement_);
        run_->Restart(kDrawXObjects);
    }

    UIView* const view_;
    const PagePlacement placement_;
    const UIRect32 aperture_;
    const uint32_t start_ = RTTicks();
    const PDPagePtr page_;
    // Members are destroyed in reverse order, so the run resets the contents while the port still
    // exists. Keep the port declared before the run and the refinement.
    OwnPort port_;
    std::optional<ContentRun> run_;
    bool needsRefining_ = false;
    std::optional<Refinement> refinement_;
};

UIRect viewer::DeviceArea(const PagePlacement& placement) {
    // With the page at left 100 and top 50, an area that begins at 120, 60 begins at 20, 10 here.
    return Narrow(Moved(placement.area, -placement.pageRect.left, -placement.pageRect.top));
}

FixedRect viewer::AreaOnPage(const PagePlacement& placement, const UIRect& deviceArea) {
    constexpr int32_t kRoundingPixels = 2;
    FixedMatrix deviceToPage;
    FixedMatrixInvert(&deviceToPage, &placement.pageToDevice);
    // A negative inset enlarges the area: 20 to 120 becomes 18 to 122. It is applied to the
    // widened rectangle, so the enlargement itself cannot overflow the narrow coordinates.
    return OnPage(deviceToPage, Narrow(Inset(Widen(deviceArea), -kRoundingPixels)));
}

void viewer::ReleasePageDrawing(UIView* view) {
    PageDrawing* drawing = std::exchange(view->pageDrawing, nullptr);
    if (!drawing) return;
    const Hold hold(drawing); // Step may be running, if it waits for data
    drawing->destroyed = true;
}

DrawOutcome viewer::DrawPage(UIView* view, const PagePlacement& placement, int32_t pass, TimeSlice& slice) {
    const Hold holdView(view);
    // A held drawing is in the middle of a Step further up the call stack, so this nested call
    // must neither step nor release it.
    if (view->pageDrawing && view->pageDrawing->holds > 0) return {DrawOutcome::Unfinished};
    if (pass != kDrawContinue || (view->pageDrawing && !view->pageDrawing->IsFor(placement)))
        ReleasePageDrawing(view);

    DrawOutcome outcome;
    // An endless drawing may wait for data, so no file is passed for it. In a limited one, missing
    // data ends the slice with kErrorNotThereYet, and the drawing is kept for the next call.
    const RTNeverWait neverWait(slice.IsEndless() ? nullptr : PDDocGetFile(PDPageGetDoc(placement.page)));
    outcome.error = RTTry([&] {
        if (!view->pageDrawing) {
            view->pageDrawing = new PageDrawing(view, placement);
            view->releasePageDrawing = ReleasePageDrawing;
        }
        PageDrawing* drawing = view->pageDrawing;
        const Hold hold(drawing);
        outcome.status = drawing->Step(slice);
        outcome.ticks = drawing->Ticks();
    });
    if (outcome.error == kErrorNotThereYet) return {DrawOutcome::Unfinished};
    // A damaged page is drawn as far as possible each time, but its error is returned only once.
    if (outcome.error && view->pageDrawing && !slice.IsEndless() && !RTIsTransient(outcome.error)) {
        // The flag is tested before it is set. The first failure therefore keeps its error and
        // sets the flag, and a later one finds the flag and reports 0.
        if (PDPageGetFlags(placement.page) & kPageDrawError) outcome.error = 0;
        PDPageSetDrawError(placement.page, true);
    }
    // If Step raised an error, the status is still the default Finished, so the failed drawing is
    // released too.
    if (outcome.status != DrawOutcome::Unfinished) ReleasePageDrawing(view);
    return outcome;
}

DrawOutcome viewer::DrawPageOffscreen(UICanvas* canvas, const PagePlacement& placement) {
    DRWPort* port = UICanvasAcquireDRWPort(canvas);
    if (!port) return {.error = kErrorNoDrawingPort};
    FSTextServer* text = UICanvasAcquireTextServer(canvas);
    const AtExit release([&] {
        DRWGRestoreAll(port);
        UICanvasReleaseTextServer(canvas, text);
        UICanvasReleaseDRWPort(canvas, port);
    });
    const uint32_t start = RTTicks();
    TimeSlice slice(kDrawAll, 0, {}, {});
    DrawOutcome outcome;
    outcome.error = RTTry([&] {
        AimAtPage(canvas, port, placement);
        UsePageSpace(port, placement);
        // The temporary ContentRun ends with this statement, so the contents are reset before the
        // port goes back to the canvas.
        if (!CopyFromCache(port, placement))
            outcome.status = ContentRun(placement, kDrawErase).Step(port, text, slice);
    });
    outcome.ticks = RTTicks() - start;
    return outcome;
}
