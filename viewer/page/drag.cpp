// Follows the pointer during drags on a page, and draws the rubber band, which is the outline that the user
// drags.
//
// A band is drawn by inverting pixels, so drawing it again removes it. It is registered as a drawing
// procedure, because it must also appear on strips that scrolling uncovers.
#include "viewer/page/drag.h"

#include "viewer/base/system.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/pen.h"
#include "viewer/view/view_record.h"

#include <array>

using namespace viewer;

// --- Handles -------------------------------------------------------------------------------

static std::array<UIRect32, 4> Handles(const UIRect& r) {
    // The squares follow the order of UIRectHandle, so the square of a handle is at index handle -
    // 1. They are 32 bits wide, because r.left + 6 can exceed 16 bits. For {10, 20, 50, 60}, the
    // top right square is {44, 20, 50, 26}.
    constexpr int32_t kSide = 6;
    return {{{r.left, r.top, r.left + kSide, r.top + kSide},
             {r.right - kSide, r.top, r.right, r.top + kSide},
             {r.right - kSide, r.bottom - kSide, r.right, r.bottom},
             {r.left, r.bottom - kSide, r.left + kSide, r.bottom}}};
}

void UIRectGetHandles(const UIRect* rect, UIRect* topLeft, UIRect* topRight, UIRect* bottomRight,
                      UIRect* bottomLeft) {
    const std::array handles = Handles(*rect);
    // Must keep the order of Handles. None of the four pointers may be null.
    const std::array outputs = {topLeft, topRight, bottomRight, bottomLeft};
    for (size_t i = 0; i < handles.size(); i++) *outputs[i] = Narrow(handles[i]);
}

int16_t UIRectHandleAtPoint(const UIRect* rect, int16_t x, int16_t y) {
    // Points on the edges of a square count as hits. The squares of a small rectangle overlap, and
    // the first match wins: in {0, 0, 4, 4}, the top left square reaches to 6, so each point
    // inside gives kHandleTopLeft.
    for (int16_t handle : {kHandleTopLeft, kHandleTopRight, kHandleBottomLeft, kHandleBottomRight}) {
        const UIRect32 square = Handles(*rect)[size_t(handle - 1)];
        if (x >= square.left && x <= square.right && y >= square.top && y <= square.bottom) return handle;
    }
    return kHandleNone;
}

void UIPageViewInvalidateRectHandles(UIPageView* pageView, const UIRect* rect) {
    for (const UIRect32& handle : Handles(*rect)) {
        const UIRect narrow = Narrow(handle);
        UIPageViewInvalidateRect(pageView, &narrow);
    }
}

namespace {

// --- Bands -----------------------------------------------------------------------------------

template <UICanvasMode mode, bool withHandles>
void DrawBand(UIPageView* pageView, const UIRect*, RTWord band) {
    // The word points to the rectangle of the band, not to a copy, so each call draws its present
    // position.
    const UIRect& rect = *FromWord<const UIRect*>(band);
    const Pen pen(pageView, kBlack, mode);
    pen.Frame(Widen(rect));
    if (!withHandles) return;
    // The handles leave out the outermost pixels, where the frame is. Inverting those a second
    // time would erase the frame there.
    for (const UIRect32& handle : Handles(rect)) pen.Fill(Common(handle, Inset(Widen(rect), 1)));
}

constexpr UIPageViewDrawProc kPlainBand = DrawBand<kCanvasInvertDotted, false>;
constexpr UIPageViewDrawProc kBandWithHandles = DrawBand<kCanvasInvertDotted, true>;
constexpr UIPageViewDrawProc kSolidBandWithHandles = DrawBand<kCanvasInvert, true>;

// Shows a rubber band on the current page until the end of the scope.
class Band {
public:
    // `rect` belongs to the caller and must outlive the band. It also carries the result back,
    // because MoveTo stores each new position in it. The page number is kept because the
    // coordinates are in the device space of that page.
    Band(UIPageView* pageView, UIPageViewDrawProc draw, UIRect* rect)
        : pageView_(pageView), attached_(pageView), pageNum_(pageView->pageNum), draw_(draw), rect_(rect) {
        // Drawn before it is registered. A redraw that came between registering and this call
        // would show the band early, and this call would then remove it.
        Toggle();
        UIPageViewRegisterForDrawing(Redraw, ToWord(this));
    }
    ~Band() {
        // Unregistered first, so that no later redraw brings the band back after the last Toggle
        // has removed it.
        UIPageViewUnregisterForDrawing(Redraw);
        RTTryInCleanUp([&] { Toggle(); });
    }

    void MoveTo(const UIRect& rect) {
        if (rect == *rect_) return;
        // The first call must still see the old rectangle to remove its pixels, and the second
        // draws the new one. Changing *rect_ anywhere else during a drag would leave traces of the
        // old band.
        Toggle();
        *rect_ = rect;
        Toggle();
    }

private:
    void Toggle() {
        // `attached_` is tested first, because the page view may be gone. With a null `draw_`
        // nothing is shown, but MoveTo still updates the rectangle.
        if (!attached_ || !pageView_->doc || !draw_) return;
        const PageSwitch onItsPage(pageView_, pageNum_);
        draw_(pageView_, &kUnlimitedRect, ToWord(rect_));
    }

    // Draws the rubber band again after a page was drawn over it. This can be any page, because the rubber
    // band can extend into the cells of other pages.
    static void Redraw(UIPageView* pageView, const UIRect*, RTWord clientData) {
        auto* band = FromWord<Band*>(clientData);
        // The registration names no page view, so drawing in another one must be ignored here.
        if (pageView == band->pageView_) band->Toggle();
    }

    UIPageView* pageView_;
    Attachment attached_;
    int32_t pageNum_;
    UIPageViewDrawProc draw_;
    UIRect* rect_;
};

// --- The loop ----------------------------------------------------------------------------------

// Follows the pointer during a drag. Meanwhile, the view is drawn without interruption, and scrolling does
// not change the current page.
class Drag {
public:
    explicit Drag(UIPageView* pageView)
        : pageView_(pageView), attached_(pageView), view_(pageView->view), hold_(view_),
          wasIdle_(view_->idleDraw) {
        UIViewEnableIdleDraw(view_, false);
        // The old value is kept and put back at the end, rather than false, so that a drag does
        // not clear a flag that was already set when it began.
        wasSwitched_ = std::exchange(pageView->operations.tempPageSwitch, true);
    }
    ~Drag() {
        // The view and the page view are checked separately, since either may have gone during the
        // drag. The hold keeps `view_` readable for this test.
        if (!view_->destroyed) UIViewEnableIdleDraw(view_, wasIdle_);
        if (attached_) pageView_->operations.tempPageSwitch = wasSwitched_;
    }

    template <class Step> void Follow(bool autoScroll, Step step) const {
        // The whole loop is inside, so an error in reading the pointer or in `step` ends the drag,
        // and the caller goes on with the last result.
        RTIgnoreErrors([&] {
            // UISysMouseIsStillDown handles messages, which can close the document.
            while (UISysMouseIsStillDown() && attached_) {
                int16_t x, y;
                (autoScroll ? UIPageViewGetAutoScrollMousePosition : UIPageViewGetMousePosition)(pageView_,
                                                                                                 &x, &y);
                // Tested again, because scrolling in the call above can close the document, and
                // `x` and `y` are then unset.
                if (attached_) step(x, y);
            }
        });
    }

private:
    UIPageView* pageView_;
    Attachment attached_;
    UIView* view_;
    Hold<UIView> hold_;
    bool wasIdle_, wasSwitched_;
};

// Accepts the two corners in any order: (50, 40) and (10, 60) give {10, 40, 50, 60}.
UIRect Spanned(int32_t x0, int32_t y0, int32_t x1, int32_t y1) {
    return Narrow({std::min(x0, x1), std::min(y0, y1), std::max(x0, x1), std::max(y0, y1)});
}

UIRect PageBounds(UIPageView* pageView) {
    UIRect bounds;
    UIPageViewGetPageDeviceRect(pageView, &bounds);
    return bounds;
}

// Lets the user drag out a rectangle from the point (x0, y0). Returns the last position of the pointer.
Offset DragOut(UIPageView* pageView, int16_t x0, int16_t y0, UIRect* result, UIPageViewDrawProc draw) {
    const UIRect bounds = PageBounds(pageView);
    // Declared before the band and thus destroyed after it, so the band is removed while idle
    // drawing is still off.
    const Drag drag(pageView);
    *result = {x0, y0, x0, y0};
    // Draws at once, so *result must already hold the starting rectangle.
    Band band(pageView, draw, result);
    Offset last = {x0, y0};
    drag.Follow(true, [&](int16_t x, int16_t y) {
        // Keeps the position before it is cut off at the bounds. UIPageViewDragRatio measures the
        // drag with it.
        last = {x, y};
        band.MoveTo(Narrow(Common(Widen(bounds), Widen(Spanned(x0, y0, x, y)))));
    });
    return last;
}

// --- Moving and resizing -------------------------------------------------------------------------

constexpr int32_t kLeastMove = 10; // in pixels; a mere click moves the pointer by less

UIRect MovedBy(const UIRect& start, int32_t dx, int32_t dy, const UIRect& bounds) {
    // Drops the smaller of the two distances. If they are equal, the horizontal one is dropped.
    if (UISysShiftKeyIsDown()) (std::abs(dx) > std::abs(dy) ? dy : dx) = 0;
    const auto limited = [](int32_t move, int32_t least, int32_t most) {
        return move < least ? least : std::min(move, most);
    };
    // Limits the distance instead of the edges, so that the size stays the same. With a start from
    // 20 to 50 and bounds from 0 to 100, a move by 70 is cut to 50 and ends at 70 to 100.
    return Narrow(Moved(Widen(start), limited(dx, bounds.left - start.left, bounds.right - start.right),
                        limited(dy, bounds.top - start.top, bounds.bottom - start.bottom)));
}

class Resizing {
public:
    // Describes the rectangle by the fixed corner and a signed offset to the dragged one. For {10,
    // 20, 50, 80} dragged at the top left, the anchor is (50, 80), the offset (-40, -60) and the
    // aspect 1.5. A start without width gets the aspect 1, which avoids a division by zero.
    // `limits` is not copied and must stay valid during the drag.
    Resizing(const UIRect& start, int16_t corner, const UIRect* limits, bool limitsAreSizes)
        : limits_(limits), limitsAreSizes_(limitsAreSizes),
          aspect_(Width(start) ? FixedDivInt32(Height(start), Width(start)) : kFixedOne) {
        const bool isLeft = corner == kHandleTopLeft || corner == kHandleBottomLeft;
        const bool isTop = corner == kHandleTopLeft || corner == kHandleTopRight;
        anchor_ = {isLeft ? start.right : start.left, isTop ? start.bottom : start.top};
        // The limits apply to the start too, so the rectangle can change size before the pointer
        // moves.
        reach_ = Limited({isLeft ? -Width(start) : Width(start), isTop ? -Height(start) : Height(start)});
    }

    UIRect MovedBy(int32_t dx, int32_t dy, bool keepsShape) const {
        Offset reach = Limited({reach_.x + dx, reach_.y + dy});
        if (keepsShape) {
            // Derives the height from the limited width: with an aspect of 1.5, an offset of -60
            // gives a height of 90. The sign of reach.y only chooses the side of the anchor, and 0
            // counts as upwards.
            const int32_t height = Narrow(RoundShift(int64_t(aspect_) * std::abs(reach.x), 16));
            reach.y = reach.y > 0 ? height : -height;
        }
        return Spanned(anchor_.x, anchor_.y, anchor_.x + reach.x, anchor_.y + reach.y);
    }

private:
    Offset Limited(Offset reach) const {
        if (!limits_) return reach;
        return {Limited(reach.x, limits_->left, limits_->right),
                Limited(reach.y, limits_->top, limits_->bottom)};
    }
    int32_t Limited(int32_t reach, int32_t least, int32_t most) const {
        // Sizes have no direction, so the sign is taken off for the comparison and put back
        // afterwards. With sizes from 20 to 200, an offset of -300 becomes -200 and -5 becomes
        // -20. Without sizes, the signed offset itself is limited.
        const int32_t sign = limitsAreSizes_ && reach < 0 ? -1 : 1;
        return sign * std::max(std::min(sign * reach, most), least);
    }

    const UIRect* limits_;
    bool limitsAreSizes_;
    Fixed aspect_;
    // The corner that stays in place, and the initial offset from there to the corner that is dragged.
    Offset anchor_, reach_;
};

// The last position of the pointer. `To` returns whether the new position is different.
struct Motion {
    // Starts at the extreme corner of the range, so that the first real position counts as new.
    Point16 last = {INT16_MIN, INT16_MIN};
    bool To(int16_t x, int16_t y) { return std::exchange(last, Point16{x, y}) != Point16{x, y}; }
};

} // namespace

void UIPageViewDragOutNewRect(UIPageView* pageView, int16_t x, int16_t y, UIRect* result) {
    DragOut(pageView, x, y, result, kPlainBand);
}

void UIPageViewDragOutNewRectWithHandles(UIPageView* pageView, int16_t x, int16_t y, UIRect* result) {
    DragOut(pageView, x, y, result, kSolidBandWithHandles);
}

Fixed UIPageViewDragRatio(UIPageView* pageView, int16_t x, int16_t y, UIRect* result) {
    constexpr int32_t kSlip = 5; // in pixels; the pointer does not move by more during a mere click
    const ScopedValue always(drawsOverUnfinishedPages, true);
    // Read before the drag, because the document can be closed during it, and the view is then
    // gone.
    const int32_t width = UIPageViewGetWidth(pageView), height = UIPageViewGetHeight(pageView);
    const Offset end = DragOut(pageView, x, y, result, kPlainBand);
    if (Width(*result) <= kSlip || Height(*result) <= kSlip) return 0;
    // Uses the pointer and not the rectangle, which is cut off at the page bounds. A drag by 300
    // across and 150 down in a view of 600 by 500 gives 0.5 and 0.3, so 0.5 is returned.
    return std::max(FixedDivInt32(std::abs(end.x - x), width), FixedDivInt32(std::abs(end.y - y), height));
}

void UIPageViewGrowRect(UIPageView* pageView, int16_t x0, int16_t y0, const UIRect* start, UIRect* result,
                        int16_t corner, const UIRect* limits, UIPageViewDrawProc draw, RTBool limitsAreSizes,
                        RTBool autoScroll) {
    // Copied, because each move writes to `result`, which may be the same rectangle as `start`.
    const UIRect first = *start, bounds = limits ? *limits : PageBounds(pageView);
    const Resizing resizing(first, corner, limits, limitsAreSizes);
    const Drag drag(pageView);
    *result = corner == kHandleNone ? first : resizing.MovedBy(0, 0, false);
    Band band(pageView, draw, result);
    Motion motion = {{x0, y0}};
    // Resizing follows the pointer at once. Moving waits for kLeastMove, so that a click does not
    // shift the rectangle.
    bool moves = corner != kHandleNone;
    drag.Follow(autoScroll, [&](int16_t x, int16_t y) {
        // Once set, `moves` stays set, so the user can also bring the rectangle back to within 10
        // pixels of its start.
        moves |= std::max(std::abs(x - x0), std::abs(y - y0)) >= kLeastMove;
        // A still pointer is skipped, so pressing or releasing Shift takes effect only with the
        // next movement.
        if (!moves || !motion.To(x, y)) return;
        // Each position is computed from the first rectangle and the total distance. Adding up
        // single steps would let the rectangle drift from the pointer after it has hit a limit.
        band.MoveTo(corner == kHandleNone ? MovedBy(first, x - x0, y - y0, bounds)
                                          : resizing.MovedBy(x - x0, y - y0, UISysShiftKeyIsDown()));
    });
}

void UIPageViewDragRect(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start, UIRect* result,
                        int16_t corner, const UIRect* limits) {
    // `limits` holds sizes when a corner is dragged, but an area in device space when the whole
    // rectangle is moved.
    UIPageViewGrowRect(pageView, x, y, start, result, corner, limits, kPlainBand, true, true);
}

void UIPageViewDragRectWithHandles(UIPageView* pageView, int16_t x, int16_t y, const UIRect* start,
                                   UIRect* result, int16_t corner, const UIRect* limits) {
    UIPageViewGrowRect(pageView, x, y, start, result, corner, limits, kBandWithHandles, true, true);
}

void UIPageViewTrackDragAcrossPages(UIPageView* pageView, int16_t x0, int16_t y0,
                                    UIPageViewTrackProc procedure, RTWord clientData) {
    const Drag drag(pageView);
    // Declared after `drag`, so it ends first, while tempPageSwitch is still set.
    const PageSwitch back(pageView, -1);
    Motion motion;
    drag.Follow(true, [&](int16_t x, int16_t y) {
        int32_t viewX, viewY;
        // The position must go to view space before the page changes and come back afterwards,
        // because device space depends on the current page. If the next page begins 800 pixels
        // further down, y = 850 becomes y = 50 there. `x0` and `y0` are not converted and stay
        // relative to the page of the start.
        UIPageViewPointToPoint32(pageView, x, y, &viewX, &viewY);
        const int32_t pageNum = UIPageViewPageAtPoint(pageView, viewX, viewY);
        const bool isOtherPage = UIPageViewSetPageNum(pageView, pageNum) != pageNum;
        UIPageViewPoint32ToPoint(pageView, viewX, viewY, &x, &y);
        // The same coordinates on another page are a different position, so a change of page is
        // reported too.
        if (motion.To(x, y) || isOtherPage) procedure(pageView, x0, y0, x, y, clientData);
    });
}

void UIPageViewTrackDragRect(UIPageView* pageView, int16_t x0, int16_t y0, UIRect* result,
                             UIPageViewTrackProc procedure, RTWord clientData) {
    *result = {x0, y0, x0, y0};
    Motion motion;
    // The temporary Drag lives until Follow has returned, so its settings hold for the whole drag.
    // Unlike in DragOut, the rectangle is not cut off at the page bounds.
    Drag(pageView).Follow(true, [&](int16_t x, int16_t y) {
        *result = Spanned(x0, y0, x, y);
        // *result is already up to date here, so `procedure` may read it.
        if (motion.To(x, y) && procedure) procedure(pageView, x0, y0, x, y, clientData);
    });
}
