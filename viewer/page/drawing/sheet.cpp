// Draws one page in a page view: the area around it, its border with a shadow, its contents, and everything
// over them.
#include "docmodel/drawing/page_cache.h"
#include "docmodel/pages/transitions.h"
#include "graphics/drawlib.h"
#include "viewer/app/app.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/selection.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/internals.h"
#include "viewer/page/proc_list.h"
#include "viewer/view/canvas.h"

#include <array>

using namespace viewer;

namespace {

// Distance in pixels by which DrawFrame moves the outline right and down to get the shadow.
constexpr int32_t kShadow = 2;
constexpr RTWord kScreenDevice = 1; // the number of the screen in the page cache

// One list serves all page views, so a registered procedure must look at its `pageView` argument
// to see which one is being drawn.
UIProcList<UIPageViewDrawProc> drawingProcs;

UIRect32 PageInView(UIPageView* pageView) { return ToView(pageView, PageRect(pageView)); }

// Returns the bands above, left, below and right, in this order, which callers rely on. The left
// and right bands take the corners, so the bands don't overlap. With outer {0, 0, 100, 80} and
// inner {10, 20, 90, 70}, the band above is {10, 0, 90, 20} and the left one {0, 0, 10, 80}. If
// `inner` reaches beyond `outer`, a band can be inverted or stick out, so callers must clip it or
// test it with IsEmpty.
std::array<UIRect32, 4> BandsAround(const UIRect32& outer, const UIRect32& inner) {
    return {{{inner.left, outer.top, inner.right, inner.top},
             {outer.left, outer.top, inner.left, outer.bottom},
             {inner.left, inner.bottom, inner.right, outer.bottom},
             {inner.right, outer.top, outer.right, outer.bottom}}};
}

void FillPart(UIView* view, const UIRect32& rect, const UIRect32& update, const PDColorSpec* color) {
    const UIRect32 part = Common(rect, update);
    if (!IsEmpty(part)) UIViewFill(view, &part, color);
}

// The surround is filled first, because it also covers the pixels where the border and the shadow
// go. An embedded page gets neither of these.
void DrawFrame(UIPageView* pageView, const UIRect32& update) {
    UIView* view = pageView->view;
    const UIRect32 page = PageInView(pageView), outline = Inset(page, -1);
    FillAround(view, update, page, SurroundColor(pageView));
    if (pageView->embedded || IsEmpty(page)) return;
    // The top and left sides of the border are lines, because lines are equally thin at every scale of the
    // screen. The other two sides merge with the shadow.
    const auto [above, left, below, right] = BandsAround(outline, page);
    for (const UIRect32& side : {below, right}) FillPart(view, side, update, &kBlack);
    if (ViewCanvas canvas{view}) {
        UICanvasSetColor(canvas, &kBlack);
        UICanvasDrawLine(canvas, above.left, above.top, above.right - 1, above.top);
        UICanvasDrawLine(canvas, outline.left, outline.top, outline.left, outline.bottom - 1);
    }
    // For a page {10, 10, 110, 210}, the outline is {9, 9, 111, 211} and the shadow {11, 11, 113,
    // 213}. Only the strips that stick out below and to the right are filled: {11, 211, 113, 213}
    // and {111, 11, 113, 213}. They share a corner, which does no harm because both are black.
    const UIRect32 shadow = Moved(outline, kShadow, kShadow);
    FillPart(view, {shadow.left, outline.bottom, shadow.right, shadow.bottom}, update, &kBlack);
    FillPart(view, {outline.right, shadow.top, shadow.right, shadow.bottom}, update, &kBlack);
}

// Calls the registered drawing procedures and then `work`. Meanwhile, UIPageViewGetDrawLimitRect returns the
// area `update`.
template <class Work> void WithDrawLimit(UIPageView* pageView, const UIRect32& update, Work work) {
    const Attachment attached(pageView);
    const UIRect limit = pageView->pen.area = ToDevice(pageView, update);
    // Returning false claims nothing, so that the next procedure gets its turn as well.
    AskInTurn(drawingProcs, pageView, [&](UIPageViewDrawProc procedure, RTWord clientData) {
        procedure(pageView, &limit, clientData);
        return false;
    });
    // A procedure may have detached the page view, and then `work` must not use it. Errors in
    // `work` are dropped, so the limit is still reset below.
    if (attached) RTIgnoreErrors(work);
    pageView->pen.area = kUnlimitedRect;
}

// An unfinished page gets at most the registered procedures, and only if
// `drawsOverUnfinishedPages` is set. The selection and the cross of a hidden page wait until the
// contents are finished, because contents drawn later would cover them.
void DrawOverPage(UIPageView* pageView, const UIRect32& update, const DrawOutcome& outcome) {
    if (outcome.status != DrawOutcome::Finished) {
        if (drawsOverUnfinishedPages) WithDrawLimit(pageView, update, [] {});
        return;
    }
    pageView->drawing.ticks = outcome.ticks;
    WithDrawLimit(pageView, update, [&] {
        UIDocSelectionWasDrawn(pageView->doc);
        if (!PrefFlag(kPrefHonorHiddenPages) || !PDPageGetHidden(pageView->page)) return;
        const UIRect32 page = PageInView(pageView);
        // Passes the whole page instead of `update`, because the cross takes its diagonals and
        // line width from this rectangle.
        UIViewDrawCrossRect32(pageView->view, &page);
    });
    PDPageCacheSetDevice(kScreenDevice);
}

// The third member, the area to draw, is empty if `update` misses the page. Callers check this
// before they draw the contents.
PagePlacement Placement(UIPageView* pageView, const UIRect32& update) {
    const UIRect32 page = PageInView(pageView);
    return {pageView->page, page, Common(page, update), pageView->pageToDevice, pageView->zoom, true};
}

// Whether the page is drawn too slowly to follow the hand tool. The page is then blank until the mouse is
// released.
bool IsTooSlowForHand(UIPageView* pageView) {
    return pageView->drawing.handScrolling && pageView->drawing.unfinished &&
           !PDPageCacheIsPageCached(UIPageViewGetDoc(pageView), pageView->pageNum, pageView->zoom);
}

} // namespace

const PDColorSpec* viewer::SurroundColor(UIPageView* pageView) {
    if (!UIDocIsFullScreenDoc(pageView->doc)) return &kMidGray;
    return ViewerPrefs(pageView->doc).disableFullscreen ? &kBlack : UIAppGetFullScreenColor();
}

void viewer::FillAround(UIView* view, const UIRect32& outer, const UIRect32& inner,
                        const PDColorSpec* color) {
    for (const UIRect32& band : BandsAround(outer, inner)) FillPart(view, band, outer, color);
}

void viewer::DrawBlankSheet(UIPageView* pageView, const UIRect32& update) {
    DrawFrame(pageView, update);
    FillPart(pageView->view, PageInView(pageView), update, &kWhite);
}

// Draws the frame, the contents and then what lies over them. A pass with kDrawContinue skips the
// frame and the blank sheet, which would erase what earlier passes have drawn.
DrawOutcome viewer::DrawSheet(UIPageView* pageView, const UIRect32& update, int32_t pass, TimeSlice& slice) {
    const bool isPrinting = UIAppIsPrinting();
    if (isPrinting || IsTooSlowForHand(pageView)) {
        // The blank sheet replaces whatever was drawn so far, so an interrupted drawing can't be
        // continued on top of it.
        ReleasePageDrawing(pageView->view);
        DrawBlankSheet(pageView, update);
        if (isPrinting) UIAppSetFullUpdate(true);
        return {isPrinting ? DrawOutcome::Finished : DrawOutcome::Unfinished};
    }
    const Attachment attached(pageView);
    const PagePlacement placement = Placement(pageView, update);
    // The contents of a slow file may arrive late. Until then, a blank sheet must cover the previous page.
    if (pass != kDrawContinue)
        (IsSlowFile(UIPageViewGetDoc(pageView)) ? DrawBlankSheet : DrawFrame)(pageView, update);
    const DrawOutcome outcome =
        IsEmpty(placement.area) ? DrawOutcome() : DrawPage(pageView->view, placement, pass, slice);
    // If the page view was detached or lost its page during DrawPage, DrawOverPage has nothing
    // valid to work with.
    if (!attached || !pageView->page) return outcome;
    DrawOverPage(pageView, update, outcome);
    return outcome;
}

DrawOutcome viewer::DrawContentsOffscreen(UIPageView* pageView, UICanvas* canvas, const UIRect32& update) {
    // DrawBlankSheet draws through the view, so the view borrows `canvas` for this call.
    // DrawPageOffscreen receives the canvas directly.
    UICanvas* shown = UIViewSetCanvas(pageView->view, canvas);
    DrawBlankSheet(pageView, update);
    UIViewSetCanvas(pageView->view, shown);
    const PagePlacement placement = Placement(pageView, update);
    return IsEmpty(placement.area) ? DrawOutcome() : DrawPageOffscreen(canvas, placement);
}

DrawOutcome viewer::DrawSheetOffscreen(UIPageView* pageView, UICanvas* canvas, const UIRect32& update) {
    const DrawOutcome outcome = DrawContentsOffscreen(pageView, canvas, update);
    // A drawing procedure can close the document, which sets pageView->view to null.
    UIView* view = pageView->view;
    // DrawContentsOffscreen has already given the view its own canvas back, so it must be switched
    // again for the drawing procedures.
    UICanvas* shown = UIViewSetCanvas(view, canvas);
    const AtExit showAgain([&] { UIViewSetCanvas(view, shown); });
    DrawOverPage(pageView, update, outcome);
    return outcome;
}

void UIPageViewRegisterForDrawing(UIPageViewDrawProc procedure, RTWord clientData) {
    UIProcListAdd(&drawingProcs, procedure, clientData);
}

void UIPageViewUnregisterForDrawing(UIPageViewDrawProc procedure) {
    UIProcListRemove(&drawingProcs, procedure);
}

// Leaves all outputs unchanged if there is no page. `page` must not be null, but each of the other
// four may be.
void UIPageViewGetDrawRects(UIPageView* pageView, UIRect* page, UIRect* top, UIRect* left, UIRect* bottom,
                            UIRect* right) {
    // Inverted on purpose: taking the least and greatest coordinates of this and another rectangle
    // gives the other one.
    constexpr UIRect kNoBand = {INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN};
    if (!pageView->page) return;
    *page = PageRect(pageView);
    UIRect seen, cell;
    UIPageViewGetAperture(pageView, &seen);
    UIPageViewGetPageDeviceRect(pageView, &cell);
    // With several pages in view, the bands must end at the cell of this page, or they would cover
    // its neighbors.
    if (pageView->layout.columnsOn) UIRectIntersect(&cell, &seen, &seen);
    const std::array bands = BandsAround(Widen(seen), Widen(*page));
    // Must have the same order as the result of BandsAround.
    const std::array outputs = {top, left, bottom, right};
    for (size_t i = 0; i < bands.size(); i++) {
        if (outputs[i]) *outputs[i] = IsEmpty(bands[i]) ? kNoBand : Narrow(bands[i]);
    }
}

static void StrokeDiagonals(DRWPort* port, const UIRect32& box, int32_t lineWidth) {
    DRWSetLineWidth(port, IntToFixed(lineWidth));
    for (const auto& [from, to] : {std::pair(box.top, box.bottom), std::pair(box.bottom, box.top)}) {
        const FixedPoint start = {IntToFixed(box.left), IntToFixed(from)},
                         end = {IntToFixed(box.right), IntToFixed(to)};
        DRWMoveTo(port, &start);
        DRWLineTo(port, &end);
    }
    DRWStroke(port);
}

void UIViewDrawCrossRect32(UIView* view, const UIRect32* rect) {
    constexpr int32_t kProjectingCap = 2, kLeastWidth = 4, kSideToWidth = 40;
    const ViewCanvas canvas(view);
    DRWPort* port = canvas ? UICanvasAcquireDRWPort(canvas) : nullptr;
    if (!port) return;
    // For a page of 612 by 792 pixels, the width is the greatest of 15, 19 and 4, so 19. The inset
    // is then 19 + 9 = 28, which keeps the thick ends of the lines inside the page.
    const int32_t width = std::max({Width(*rect) / kSideToWidth, Height(*rect) / kSideToWidth, kLeastWidth});
    const UIRect32 box = Inset({0, 0, Width(*rect), Height(*rect)}, width + width / 2);
    DRWGSave(port);
    UICanvasPrepareDRWPort(canvas, port, rect);
    DRWSetLineCap(port, kProjectingCap);
    DRWSetRGBColor(port, 0, 0, 0);
    StrokeDiagonals(port, box, width);
    // The red lines are drawn over the black ones and are about half as wide, 10 instead of 19 in
    // the example, so a black edge remains on both sides.
    DRWSetRGBColor(port, kFixedOne, 0, 0);
    StrokeDiagonals(port, box, width - width / 2);
    DRWGRestore(port);
    UICanvasReleaseDRWPort(canvas, port);
}
