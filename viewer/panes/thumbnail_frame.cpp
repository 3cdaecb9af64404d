// The frame that marks the visible part of the current page on its thumbnail, and clicks and drags in the
// pane.
#include "docmodel/security/security.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/thumbnail_record.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

#include <utility>

namespace viewer {
namespace {

constexpr int32_t kHandleSize = 5, kHandleReach = 8;
constexpr int32_t kLeastDrag = 5;

constexpr int32_t kCursorOpenHand = 1002, kCursorCorner = 1008;

struct Point {
    int32_t x, y;
    friend bool operator==(const Point&, const Point&) = default;
};

UIPageView* PageViewOf(UIThumbView* pane) { return UIDocGetPageView(pane->doc); }

// Returns how many pixels of the page view one pixel of the current thumbnail stands for.
double Magnification(UIThumbView* pane) {
    return double(UIPageViewGetZoom(PageViewOf(pane))) / std::max(pane->current.scale, 1);
}

// Returns the point of the page under the top left corner of `frame`, in the device space of the page view.
Point FrameCornerOnPage(UIThumbView* pane, const UIRect32& frame) {
    const double times = Magnification(pane);
    return {int32_t(std::lround((frame.left - pane->current.picture.left) * times)),
            int32_t(std::lround((frame.top - pane->current.picture.top) * times))};
}

void ShowFrameAt(UIThumbView* pane, const UIRect32& frame) {
    if (pane->frameShown && frame == pane->frame) return;
    EraseThumbFrame(pane);
    pane->frame = frame;
    pane->frameShown = Width(frame) >= 2 && pane->current.kind != Thumbnail::kUnavailable;
    if (pane->frameShown) InvertThumbFrame(pane);
}

} // namespace

void InvertThumbFrame(UIThumbView* pane) {
    const ViewCanvas canvas(pane->view);
    if (!canvas) return;
    const UIRect32 &inner = pane->frame, outer = Inset(inner, -1);
    const UIRect32 handle = {std::max(inner.right - kHandleSize, inner.left),
                             std::max(inner.bottom - kHandleSize, inner.top), inner.right - 1,
                             inner.bottom - 1};
    UICanvasSetMode(canvas, kCanvasInvertDotted);
    SetGray(canvas, 0);
    UICanvasFrameRect(canvas, &outer);
    UICanvasFrameRect(canvas, &inner);
    UICanvasFillRect(canvas, &handle);
    UICanvasSetMode(canvas, kCanvasPaint);
}

void EraseThumbFrame(UIThumbView* pane) {
    if (std::exchange(pane->frameShown, false)) InvertThumbFrame(pane);
}

void UpdateThumbFrame(UIThumbView* pane) {
    UIPageView* pageView = PageViewOf(pane);
    if (!pageView || pane->current.page < 0) return EraseThumbFrame(pane);
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    const auto reduced = [times = Magnification(pane)](int16_t edge) {
        return int32_t(std::lround(edge / times));
    };
    const UIRect32& picture = pane->current.picture;
    const UIRect32 seen = Moved(
        {reduced(aperture.left), reduced(aperture.top), reduced(aperture.right), reduced(aperture.bottom)},
        picture.left, picture.top);
    UIRect32 frame;
    ShowFrameAt(pane, UIRect32Intersect(&seen, &picture, &frame) ? frame : UIRect32{});
}

void MakeThumbCurrent(UIThumbView* pane, int32_t page) {
    EraseThumbFrame(pane);
    if (pane->current.page >= 0) DrawThumbLabel(pane, std::exchange(pane->current, {}), false);
    if (page < 0) return;
    pane->current = MeasureThumbnail(pane, page);
    DrawThumbLabel(pane, pane->current, true);
}

// --- Dragging -----------------------------------------------------------------------------

namespace {

Point PointerIn(UIThumbView* pane, const UIRect32& limits, Point offset = {0, 0}) {
    Point at;
    UIViewGetMousePosition(pane->view, &at.x, &at.y);
    return {std::max(std::min(at.x + offset.x, limits.right), limits.left),
            std::max(std::min(at.y + offset.y, limits.bottom), limits.top)};
}

bool IsPoint(const UIRect32& frame) { return Width(frame) < 2 && Height(frame) < 2; }

void MoveFrame(UIThumbView* pane, Point grabbed) {
    const UIRect32 start = pane->frame, picture = pane->current.picture;
    if (start == picture) return;
    UIPageView* pageView = PageViewOf(pane);
    const bool onlyVertically = UIPageViewGetZoomType(pageView) == kZoomFitVisible;
    const DocWatch doc(pane->doc);
    while (UISysMouseIsStillDown() && doc) {
        const Point at = PointerIn(pane, picture);
        const int32_t dx =
            std::clamp(at.x - grabbed.x, picture.left - start.left, picture.right - start.right);
        const int32_t dy =
            std::clamp(at.y - grabbed.y, picture.top - start.top, picture.bottom - start.bottom);
        ShowFrameAt(pane, Moved(start, onlyVertically ? 0 : dx, dy));
    }
    if (!doc || pane->frame == start) return;
    const Point corner = FrameCornerOnPage(pane, pane->frame);
    UIPageViewScrollTo(pageView, Narrow(corner.x), Narrow(corner.y));
}

// Returns the largest rectangle with the proportions of the page view that begins at `anchor` and does not
// reach beyond `corner`.
UIRect32 FrameBetween(UIPageView* pageView, Point anchor, Point corner) {
    const double width = std::max<int>(UIPageViewGetWidth(pageView), 1);
    const double height = std::max<int>(UIPageViewGetHeight(pageView), 1);
    const int32_t dx = corner.x == anchor.x ? 1 : corner.x - anchor.x;
    const int32_t dy = corner.y == anchor.y ? 1 : corner.y - anchor.y;
    const double part = std::min(std::abs(dx) / width, std::abs(dy) / height);
    UIRect32 frame = {anchor.x, anchor.y, anchor.x + int32_t(std::lround(std::copysign(width * part, dx))),
                      anchor.y + int32_t(std::lround(std::copysign(height * part, dy)))};
    UIRect32Straighten(&frame);
    return frame;
}

// Lets the user drag one corner of the frame until the mouse is released. The opposite corner stays at
// `anchor`. The dragged corner is at the mouse position plus `offset`, but within `limits`. The frame does
// not change until that corner is `slack` pixels away from `begin`. Returns false if the document has been
// closed meanwhile, and with it the pane.
bool TrackCorner(UIThumbView* pane, Point anchor, Point begin, Point offset, const UIRect32& limits,
                 int32_t slack) {
    const DocWatch doc(pane->doc);
    while (UISysMouseIsStillDown() && doc) {
        const Point at = PointerIn(pane, limits, offset);
        if (std::abs(at.x - begin.x) < slack && std::abs(at.y - begin.y) < slack) continue;
        slack = 0;
        ShowFrameAt(pane, FrameBetween(PageViewOf(pane), anchor, at));
    }
    return bool(doc);
}

void ZoomToFrame(UIThumbView* pane, const UIRect32& frame) {
    UIPageView* pageView = PageViewOf(pane);
    const auto times = [](int32_t room, int32_t size) {
        return size ? FixedDivInt32(room, size) : kFixedOne;
    };
    const Fixed larger = std::min(times(UIPageViewGetWidth(pageView), Width(frame)),
                                  times(UIPageViewGetHeight(pageView), Height(frame)));
    UIPageViewZoomTo(pageView, kZoomFixed, FixedMul(larger, pane->current.scale));
}

void ResizeFrame(UIThumbView* pane, Point grabbed) {
    const UIRect32 start = pane->frame, picture = pane->current.picture;
    const bool isOpen =
        TrackCorner(pane, {start.left, start.top}, {start.right, start.bottom},
                    {start.right - grabbed.x, start.bottom - grabbed.y},
                    {start.left + kLeastDrag, start.top + kLeastDrag, picture.right, picture.bottom}, 1);
    if (isOpen && pane->frame != start && !IsPoint(pane->frame)) ZoomToFrame(pane, pane->frame);
}

// Handles a click or a drag on the picture of a page. A click moves the clicked point to the middle of the
// page view. A drag marks an area that then fills the page view.
void PickPartOfPage(UIThumbView* pane, int32_t page, Point click) {
    UIPageView* pageView = PageViewOf(pane);
    const PageViewOperation operation(pageView);
    UIPageViewGoTo(pageView, page);
    MakeThumbCurrent(pane, page);
    ShowFrameAt(pane, {click.x, click.y, click.x, click.y});
    if (!TrackCorner(pane, click, click, {0, 0}, pane->current.picture, kLeastDrag)) return;

    const UIRect32 frame = pane->frame;
    if (!IsPoint(frame)) {
        ZoomToFrame(pane, frame);
        UIPageViewGoTo(pageView, page); // in a continuous layout, zooming may have changed the current page
    }
    Point corner = FrameCornerOnPage(pane, frame);
    if (IsPoint(frame)) {
        corner.x -= UIPageViewGetWidth(pageView) / 2;
        corner.y -= UIPageViewGetHeight(pageView) / 2;
    }
    UIPageViewScrollTo(pageView, Narrow(corner.x), Narrow(corner.y));
}

// --- Clicks and the cursor ----------------------------------------------------------------

enum class Part { Background, Label, Picture, Frame, Handle };

Part PartAt(UIThumbView* pane, int32_t page, int32_t x, int32_t y) {
    if (pane->frameShown) {
        const UIRect32& frame = pane->frame;
        const UIRect32 handle = {frame.right - kHandleReach, frame.bottom - kHandleReach, frame.right,
                                 frame.bottom};
        if (PointInUIRect32(x, y, &handle)) return Part::Handle;
        if (PointInUIRect32(x, y, &frame)) return Part::Frame;
    }
    const Thumbnail thumbnail = MeasureThumbnail(pane, page);
    if (PointInUIRect32(x, y, &thumbnail.picture)) return Part::Picture;
    return PointInUIRect32(x, y, &thumbnail.label) ? Part::Label : Part::Background;
}

void FinishDrawing(UIDoc* doc) {
    UIThumbView* pane = UIDocGetThumbView(doc);
    if (!pane || UIDocGetFileFlags(doc)) return;
    UIViewEnableIdleDraw(pane->view, false);
    UIViewEnableIdleDraw(pane->view, true);
}

void Click(UIThumbView* pane, int32_t page, Point at) {
    const Part part = PartAt(pane, page, at.x, at.y);
    if (part == Part::Background) return FinishDrawing(pane->doc);
    if (part == Part::Label) {
        return ForEachDoc([](UIDoc* doc) {
            if (!UIDocIsExternal(doc)) FinishDrawing(doc);
        });
    }
    if (UIDocGetSelectionType(pane->doc) == atom::Thumbnail) UIDocClearSelection(pane->doc, true);
    if (!PageViewOf(pane)) return;
    if (!pane->frameShown) return UIPageViewGoTo(PageViewOf(pane), page);

    const DocWatch doc(pane->doc);
    // Ignore errors here, because MyNotifyPageViewDidChange must be called even after an error. It moves the
    // frame to the part of the page that the page view shows.
    RTIgnoreErrors([&] {
        if (part == Part::Frame) MoveFrame(pane, at);
        if (part == Part::Handle) ResizeFrame(pane, at);
        if (part == Part::Picture) PickPartOfPage(pane, page, at);
    });
    if (doc) MyNotifyPageViewDidChange(PageViewOf(pane), 0, reinterpret_cast<RTWord>(pane));
}

void AdjustCursor(UIThumbView* pane, Part part) {
    const bool maySelect = UIDocCheckPermission(pane->doc, kMayChange) && UIDocCanChangeSelection(pane->doc);
    if (part == Part::Handle || part == Part::Frame) {
        UISysSetCursorID(part == Part::Handle ? kCursorCorner : kCursorOpenHand, false);
        return UIAppSetHelpTextID(part == Part::Handle ? kHelpThumbnailHandle : kHelpThumbnailFrame);
    }
    UISysSetCursor(0);
    if (part == Part::Background) {
        if (maySelect) UIAppSetHelpTextID(kHelpThumbnails);
    } else if (part == Part::Label && maySelect) {
        UIAppSetHelpTextID(UISysShiftKeyIsDown() ? kHelpThumbnailLabelWithShift : kHelpThumbnailLabel);
    } else {
        UIAppSetHelpTextID(kHelpThumbnail);
    }
}

} // namespace

RTBool ThumbPaneDoClick(UIView* view, int32_t x, int32_t y, int32_t, int32_t) {
    if (UIThumbView* pane = ThumbPaneOf(view))
        RTIgnoreErrors([&] { Click(pane, ThumbPageAt(pane, x, y), {x, y}); });
    return true;
}

} // namespace viewer

RTBool TV_DoAdjustCursor(UIView* view, int32_t x, int32_t y) {
    using namespace viewer;
    UIThumbView* pane = ThumbPaneOf(view);
    if (!pane) return true;
    const RTNeverWait mode = DontWaitForData(pane->doc);
    RTIgnoreErrors([&] { AdjustCursor(pane, PartAt(pane, ThumbPageAt(pane, x, y), x, y)); });
    return true;
}
