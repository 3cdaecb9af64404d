// The view class "UIThumbView": arranges the thumbnails, draws them in slices at idle time, and follows
// changes of the page view and the document.
#include "viewer/panes/thumbnail_pane.h"

#include "docmodel/drawing/page_contents.h"
#include "docmodel/pages/thumbnails.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/geometry.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/thumbnail_record.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

using namespace viewer;

constexpr int32_t kScrollLine = 16;

static PDDoc* PDDocOf(UIThumbView* pane) { return UIDocGetPDDoc(pane->doc); }
static int32_t NumPages(UIThumbView* pane) { return PDDocGetNumPages(PDDocOf(pane)); }

static int32_t PageBeingRead(UIThumbView* pane) {
    UIPageView* pageView = UIDocGetPageView(pane->doc);
    return pageView ? std::max(UIPageViewGetPageNum(pageView), 0) : 0;
}

UIThumbView* viewer::ThumbPaneOf(UIView* view) {
    UIThumbView* pane = ClassData<UIThumbView>(view);
    return pane && pane->doc ? pane : nullptr;
}

int32_t viewer::ThumbPageAt(UIThumbView* pane, int32_t x, int32_t y) {
    return pane->grid.PageAt(x, y, NumPages(pane));
}

bool viewer::ThumbCellIsInSight(UIThumbView* pane, int32_t page) {
    const UIRect32 cell = pane->grid.Cell(page), aperture = Aperture(pane->view);
    return UIRect32Intersect(&cell, &aperture, nullptr);
}

bool viewer::PageViewIsWaitingForData(UIDoc* doc) {
    UIPageView* pageView = UIDocGetPageView(doc);
    return UIDocGetFileFlags(doc) && pageView && !UIViewIsValid(UIPageViewGetUIView(pageView));
}

// --- Layout -------------------------------------------------------------------------------

static void InvalidateCells(UIThumbView* pane, int32_t first, int32_t last) {
    const UIRect32 aperture = Aperture(pane->view);
    first = std::max(first, ThumbPageAt(pane, 0, aperture.top));
    last = std::min(last, ThumbPageAt(pane, aperture.right, aperture.bottom));
    for (int32_t page = first; page <= last; page++) {
        const UIRect32 cell = pane->grid.Cell(page);
        UIViewInvalidateRect(pane->view, &cell);
    }
}

// Removes the highlight and the frame of the current page. The next drawing of the pane shows them again, for
// the page that is then the current one.
static void ForgetCurrentPage(UIThumbView* pane) {
    MakeThumbCurrent(pane, -1);
    InvalidateCells(pane, PageBeingRead(pane), PageBeingRead(pane));
}

static void UpdateScrollArea(UIThumbView* pane) {
    const UIRect32 client = ClientRect(pane->view);
    const UIRect32 area = {0, 0, Width(client), pane->grid.TotalHeight(NumPages(pane))};
    UIViewSetScrollArea(pane->view, &area);
    UIViewSetScrollAmounts(pane->view, 0, Height(client) - kScrollLine, 0, kScrollLine);
}

// Arranges the thumbnails for a new number of columns or a new scale, and scrolls the row of `topPage` to the
// top.
static void Rearrange(UIThumbView* pane, int32_t topPage) {
    pane->grid.columns = ThumbnailGrid::ColumnsIn(Width(ClientRect(pane->view)));
    UpdateScrollArea(pane);
    UIViewSetOrigin(pane->view, 0, pane->grid.Cell(topPage).top, false);
    UIViewInvalidateAll(pane->view);

    pane->frameShown = false; // the frame disappears when the pane is painted again
    if (const int32_t page = std::exchange(pane->current, {}).page; page >= 0) {
        const RTNeverWait mode = DontWaitForData(pane->doc);
        RTIgnoreErrors([&] { pane->current = MeasureThumbnail(pane, page); });
        UpdateThumbFrame(pane);
    }
}

static int32_t TopPage(UIThumbView* pane) { return ThumbPageAt(pane, 0, Aperture(pane->view).top); }

static void DoSize(UIView* view, int32_t width, int32_t) {
    UIThumbView* pane = ThumbPaneOf(view);
    if (!pane) return;
    if (ThumbnailGrid::ColumnsIn(width) == pane->grid.columns)
        UpdateScrollArea(pane);
    else
        Rearrange(pane, TopPage(pane));
}

void UIThumbViewSetScale(Fixed scale) {
    constexpr Fixed kLeastScale = 0x666;
    std::vector<std::pair<UIThumbView*, int32_t>> topPages;
    ForEachDoc([&](UIDoc* doc) {
        if (UIThumbView* pane = UIDocGetThumbView(doc)) topPages.emplace_back(pane, TopPage(pane));
    });
    ThumbnailGrid::scale = std::clamp(scale, kLeastScale, kFixedOne);
    for (const auto& [pane, topPage] : topPages) {
        pane->placeholderWidth = pane->placeholderHeight = 0;
        Rearrange(pane, topPage);
    }
}

// Returns a scroll position at which the whole cell of `page` is visible. If the cell is visible now, this is
// the current position. Otherwise, the row of `page` becomes the first or the last one in the pane.
static int32_t OriginShowing(UIThumbView* pane, int32_t page) {
    const UIRect32 cell = pane->grid.Cell(page), aperture = Aperture(pane->view);
    if (cell.top < aperture.top) return cell.top;
    if (cell.bottom <= aperture.bottom) return aperture.top;
    const int32_t rowsAbove = std::max(Height(aperture) / Height(cell) - 1, 0);
    return std::max(cell.top - rowsAbove * Height(cell), 0);
}

// --- Drawing ------------------------------------------------------------------------------

static void FillBackground(UIView* view, const UIRect32& rect) {
    const ViewCanvas canvas(view);
    if (!canvas) return;
    UICanvasSetMode(canvas, kCanvasPaint);
    SetGray(canvas, kFixedHalf);
    UICanvasFillRect(canvas, &rect);
}

// Scrolls the pane so that the thumbnail of the current page is visible. Returns whether that was necessary.
static bool JumpToPageBeingRead(UIThumbView* pane) {
    const int32_t before = Aperture(pane->view).top;
    const int32_t wanted = OriginShowing(pane, PageBeingRead(pane));
    if (wanted != before) UIViewSetOrigin(pane->view, 0, wanted, true);
    return Aperture(pane->view).top != before;
}

// If `page` is the last one of its row, tells the view that this row is completely drawn.
static void ValidateRowEndingWith(UIThumbView* pane, int32_t page) {
    if ((page + 1) % pane->grid.columns != 0) return;
    UIRect32 row = pane->grid.Cell(page);
    row.left = 0;
    row.right = Aperture(pane->view).right;
    UIViewValidateRect(pane->view, &row);
}

static void DrawCells(UIThumbView* pane, bool inSlices) {
    const DrawingSlice slice;
    while (pane->nextPage <= pane->lastPage) {
        // If the page's data has not arrived, try again later. After any other error, leave the page out.
        if (RTTry([&] { DrawThumbnail(pane, pane->nextPage); }) == kErrorNotThereYet) return;
        ValidateRowEndingWith(pane, pane->nextPage++);
        if (inSlices && slice.IsOver()) return;
    }
}

static RTBool DoDraw(UIView* view, const UIRect32* update, int32_t pass) {
    UIThumbView* pane = ThumbPaneOf(view);
    if (pass != kDrawContinue || !pane) FillBackground(view, *update);
    if (!pane) return true;
    if (pane->current.page < 0 && JumpToPageBeingRead(pane)) return true;
    if (pass != kDrawContinue) {
        pane->nextPage = ThumbPageAt(pane, update->left, update->top);
        pane->lastPage = ThumbPageAt(pane, update->right - 1, update->bottom - 1);
    }
    const bool inSlices = pass != kDrawAll;
    if (pass == kDrawFresh || (inSlices && PageViewIsWaitingForData(pane->doc))) return false;

    PDDocReadAheadThumbs(PDDocOf(pane), pane->nextPage, pane->lastPage - pane->nextPage + 1);
    const ScopedValue drawing(pane->drawing, true);
    const RTNeverWait mode = DontWaitForData(pane->doc);
    if (pane->current.page < 0) {
        const RTErrorCode error = RTTry([&] { MakeThumbCurrent(pane, PageBeingRead(pane)); });
        if (error == kErrorNotThereYet && inSlices) return false;
        UpdateThumbFrame(pane);
    }
    DrawCells(pane, inSlices);
    return pane->nextPage > pane->lastPage;
}

// --- Following the page view and the document ---------------------------------------------

static void FollowToPage(UIThumbView* pane, int32_t page) {
    MakeThumbCurrent(pane, -1);
    UIViewScrollTo(pane->view, 0, OriginShowing(pane, page));
    UIViewUpdate(pane->view);
    if (UIDocGetFileFlags(pane->doc) && !ThumbCellIsInSight(pane, page)) Raise(kErrorNotThereYet);
    MakeThumbCurrent(pane, page);
}

void MyNotifyPageViewDidChange(UIPageView* pageView, int16_t, RTWord data) {
    auto* pane = FromWord<UIThumbView*>(data);
    if (!pane->doc || pageView != UIDocGetPageView(pane->doc)) return;
    // If no thumbnail is marked as that of the current page yet, draw the whole pane again. This also marks
    // the current page.
    if (pane->current.page < 0) return UIThumbViewInvalidateAll(pane);
    const RTNeverWait mode = DontWaitForData(pane->doc);
    const RTErrorCode error = RTTry([&] {
        if (PageBeingRead(pane) != pane->current.page) FollowToPage(pane, PageBeingRead(pane));
        UpdateThumbFrame(pane);
    });
    if (error) ForgetCurrentPage(pane);
}

void MyNotifyDidChangeThumbs(PDDoc* doc, RTWord data) {
    auto* pane = FromWord<UIThumbView*>(data);
    if (doc != PDDocOf(pane)) return;
    ForgetCurrentPage(pane); // its picture may have another size now
    UIThumbViewInvalidateAll(pane);
}

void MyNotifyDidChangePages(PDDoc* doc, int16_t change, int32_t first, int32_t last, RTErrorCode,
                            RTWord data) {
    auto* pane = FromWord<UIThumbView*>(data);
    if (doc != PDDocOf(pane) || change < kChangeInsert || change >= kChangeAddResource) return;
    if (change == kChangeInsert || change == kChangeDelete) {
        // All pages from `first` on have moved, and the last cells may be empty now.
        last = INT32_MAX;
        UpdateScrollArea(pane);
        UIThumbViewInvalidateAll(pane);
    }
    InvalidateCells(pane, first, last);
    if (pane->current.page >= first && pane->current.page <= last) ForgetCurrentPage(pane);
}

void ThumbViewNotifyPDPageDidChangeContentsEx(PDPage* page, int16_t redraw, RTWord data) {
    auto* pane = FromWord<UIThumbView*>(data);
    if (redraw && PDPageGetDoc(page) == PDDocOf(pane))
        InvalidateCells(pane, PDPageGetNumber(page), PDPageGetNumber(page));
}

// --- Life ---------------------------------------------------------------------------------

static void SetDoc(UIThumbView* pane, UIDoc* doc) {
    if (pane->doc) UIDocSetThumbView(pane->doc, nullptr);
    pane->doc = doc;
    pane->grid = {};
    pane->placeholderWidth = pane->placeholderHeight = 0;
    pane->current = {};
    pane->frameShown = false;
    pane->lastPage = -1;
    if (!doc) return;

    UIDocSetThumbView(doc, pane);
    UIViewSetOrigin(pane->view, 0, 0, false);
    UIViewInvalidateAll(pane->view);
    UIViewResize(pane->view);
}

static RTWord Create(UIView* view, RTWord doc) {
    auto pane = std::make_unique<UIThumbView>();
    pane->view = view;
    SetDoc(pane.get(), FromWord<UIDoc*>(doc));
    UIViewEnableDragAndDrop(view, true);
    UIViewEnableIdleDraw(view, true);
    UIViewSetPriority(view, 1);
    return ToWord(pane.release());
}

void UIThumbViewDestroyData(UIThumbView* pane) {
    SetDoc(pane, nullptr);
    UIViewSetHandlerData(pane->view, 0);
    delete pane;
}

UIDoc* UIThumbViewGetUIDoc(UIThumbView* pane) { return pane->doc; }
UIView* UIThumbViewGetUIView(UIThumbView* pane) { return pane->view; }
void UIThumbViewInvalidateAll(UIThumbView* pane) { UIViewInvalidateAll(pane->view); }

static void SetValue(UIView* view, int32_t tag, RTWord value) {
    UIThumbView* pane = ClassData<UIThumbView>(view);
    if (pane && tag == kPaneValueDoc) SetDoc(pane, FromWord<UIDoc*>(value));
}

static const UIViewHandler thumbViewClass = {
    .name = "UIThumbView",
    .CreateHandlerData = Create,
    .DestroyHandlerData = [](UIView* view) { UIThumbViewDestroyData(ClassData<UIThumbView>(view)); },
    .SetValue = SetValue,
    .DoDraw = DoDraw,
    .DoClick = ThumbPaneDoClick,
    .DoAdjustCursor = TV_DoAdjustCursor,
    .DoSize = DoSize,
};

void UIThumbViewRegisterClass() { UIViewRegisterHandler(&thumbViewClass); }
