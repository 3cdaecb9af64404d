// Draws a continuous layout, one page after the other. While a page is drawn, it is the current page, and the
// output is clipped to its cell. Pages that must wait for a later slice are blank until then.
#include "support/files/read_mode.h"
#include "support/notifications.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/internals.h"
#include "viewer/view/canvas.h"
#include "viewer/view/region.h"

using namespace viewer;

namespace {

// Limits the clip of a view's canvas to `rect` until the end of the scope.
class NarrowerClip {
public:
    NarrowerClip(UIView* view, const UIRect32& rect) : canvas_(view), before_(UIRegionCreate(view)) {
        if (!canvas_) return;
        UICanvasGetClip(canvas_, before_.get());
        const RegionPtr clip = RegionOfRect(view, rect);
        UIRegionIntersect(clip.get(), before_.get(), clip.get());
        UICanvasSetClip(canvas_, clip.get());
    }
    ~NarrowerClip() {
        if (canvas_) UICanvasSetClip(canvas_, before_.get());
    }

private:
    ViewCanvas canvas_;
    RegionPtr before_;
};

UIRect32 PartInCell(UIPageView* pageView, int32_t pageNum, const UIRect32& update) {
    UIRect32 cell;
    UIPageViewGetCellRect(pageView, pageNum, &cell);
    return Common(cell, update);
}

// Fills the empty cells in the first and the last row, and everything outside the grid of cells.
void FillEmptySpace(UIPageView* pageView, const UIRect32& update) {
    UIRect32 grid;
    UIViewGetScrollArea(pageView->view, &grid);
    FillAround(pageView->view, update, grid, SurroundColor(pageView));
    const auto fill = [&](int32_t pageNum) {
        const UIRect32 part = PartInCell(pageView, pageNum, update);
        if (!IsEmpty(part)) UIViewFill(pageView->view, &part, SurroundColor(pageView));
    };
    if (pageView->layout.columnOffset) fill(-1);
    for (int32_t pageNum = PageCount(pageView);
         (pageNum + pageView->layout.columnOffset) % pageView->layout.numColumns; pageNum++)
        fill(pageNum);
}

void PlanDrawing(UIPageView* pageView, const UIRect32& update) {
    ColumnDrawing& plan = pageView->drawing.columns;
    plan = {.first = UIPageViewPageAtPoint(pageView, update.left, update.top),
            .last = UIPageViewPageAtPoint(pageView, update.right - 1, update.bottom - 1)};
    PDDoc* doc = UIPageViewGetDoc(pageView);
    if (!IsSlowFile(doc)) return;
    plan.priority = pageView->pageNum >= plan.first && pageView->pageNum <= plan.last;
    if (plan.priority)
        plan.priorityPage = pageView->pageNum;
    else
        PDDocReadAheadPages(doc, plan.first, plan.last - plan.first + 1);
}

int32_t NextPage(ColumnDrawing& plan) {
    if (plan.priority) return plan.priorityPage;
    if (plan.first == plan.priorityPage) plan.first++;
    return plan.first <= plan.last ? plan.first : -1;
}

void Advance(UIPageView* pageView) {
    ColumnDrawing& plan = pageView->drawing.columns;
    if (std::exchange(plan.priority, false))
        PDDocReadAheadPages(UIPageViewGetDoc(pageView), plan.first, plan.last - plan.first + 1);
    else
        plan.first++;
}

void HoldCurrentPage(UIPageView* pageView) {
    auto& held = pageView->drawing.visiblePages;
    std::erase_if(held, [&](const PDPagePtr& page) {
        return page.get() == pageView->page ||
               !UIPageViewPageNumIsVisible(pageView, PDPageGetNumber(page.get()));
    });
    held.emplace_back(PDDocAcquirePage(UIPageViewGetDoc(pageView), pageView->pageNum));
}

// Makes each page of a continuous layout the current one while the page is drawn. Visit and IsUndisturbed
// return false if the drawing can't continue. This happens if the page view has lost its document, or if a
// page larger than all previous ones has changed the positions of the pages.
class PageVisitor {
public:
    explicit PageVisitor(UIPageView* pageView)
        : pageView_(pageView), attached_(pageView), current_(UIPageViewGetPageNum(pageView)),
          back_(pageView, -1), width_(pageView->layout.maxPageWidth),
          height_(pageView->layout.maxPageHeight) {}

    bool Visit(int32_t pageNum) {
        // If the page `pageNum` is larger than all pages that were loaded before, all pages move except the
        // current page of the view. So the page that the reader sees is made the current one first.
        UIPageViewSetPageNum(pageView_, current_);
        UIPageViewSetPageNum(pageView_, pageNum);
        return IsUndisturbed();
    }
    bool IsUndisturbed() const {
        return attached_ && pageView_->layout.maxPageWidth == width_ &&
               pageView_->layout.maxPageHeight == height_;
    }

private:
    UIPageView* pageView_;
    Attachment attached_;
    int32_t current_; // the page that the reader is on; -1 if it could not be loaded
    PageSwitch back_;
    Fixed width_, height_;
};

DrawOutcome DrawCell(UIPageView* pageView, const UIRect32& part, int32_t pass, TimeSlice& slice) {
    if (!pageView->page) {
        UIViewFill(pageView->view, &part, SurroundColor(pageView));
        return {};
    }
    HoldCurrentPage(pageView);
    const NarrowerClip clip(pageView->view, part);
    const DrawOutcome outcome = DrawSheet(pageView, part, pass, slice);
    if (outcome.status != DrawOutcome::Finished || pageView->destroyed) return outcome;
    UIViewValidateRect(pageView->view, &part);
    UIPageViewDidDrawBROADCAST(pageView);
    return outcome;
}

// Draws a blank sheet in place of each page that must wait for a later time slice. But if data of the file
// may still be missing, only fills the cells of these pages with the color around the pages, because the
// sizes of the pages may be unknown.
void BlankWaitingPages(UIPageView* pageView, PageVisitor& visitor, const UIRect32& update) {
    ColumnDrawing& plan = pageView->drawing.columns;
    const bool isSlow = IsSlowFile(UIPageViewGetDoc(pageView));
    const int32_t begun = plan.done ? -1 : NextPage(plan);
    for (int32_t pageNum = plan.first; pageNum <= plan.last; pageNum++) {
        const UIRect32 part = PartInCell(pageView, pageNum, update);
        if (IsEmpty(part) || pageNum == begun || pageNum == plan.priorityPage) continue;
        if (isSlow)
            UIViewFill(pageView->view, &part, SurroundColor(pageView));
        else if (visitor.Visit(pageNum))
            DrawBlankSheet(pageView, part);
        else
            return;
    }
}

} // namespace

DrawOutcome viewer::DrawColumns(UIPageView* pageView, const UIRect32& update, int32_t pass,
                                TimeSlice& slice) {
    if (IsEmpty(update)) return {};
    if (pass != kDrawContinue) {
        FillEmptySpace(pageView, update);
        PlanDrawing(pageView, update);
    }
    ColumnDrawing& plan = pageView->drawing.columns;
    PageVisitor visitor(pageView);
    DrawOutcome result;
    bool hasDrawn = false;
    for (int32_t pageNum; (pageNum = NextPage(plan)) != -1; Advance(pageView)) {
        const UIRect32 part = PartInCell(pageView, pageNum, update);
        if (IsEmpty(part)) continue;
        if (hasDrawn && slice.IsOver()) {
            result.status = DrawOutcome::Unfinished;
            break;
        }
        if (!slice.IsEndless() && !PageHasArrived(UIPageViewGetDoc(pageView), pageNum)) {
            result.status = DrawOutcome::Unfinished;
            break;
        }
        if (!visitor.Visit(pageNum)) return {DrawOutcome::Canceled};
        const DrawOutcome outcome =
            DrawCell(pageView, part, plan.done && pass == kDrawContinue ? kDrawFresh : pass, slice);
        if (!visitor.IsUndisturbed()) return {DrawOutcome::Canceled};
        if (!plan.error) plan.error = outcome.error;
        hasDrawn = true;
        result.status = outcome.status;
        plan.done = outcome.status == DrawOutcome::Finished;
        if (!plan.done) break;
    }
    if (result.status != DrawOutcome::Finished && pass != kDrawContinue)
        BlankWaitingPages(pageView, visitor, update);
    result.error = plan.error;
    return result;
}
