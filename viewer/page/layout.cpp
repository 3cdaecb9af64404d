// Calculates where the pages are in view space.
//
// A single page is at (0, 0), and the scroll area extends around it. A continuous layout is a grid of equal
// cells, with room for any page that has been read so far. So the position of a page is known without reading
// other pages.
#include "viewer/base/preferences.h"
#include "viewer/doc/full_screen.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/internals.h"

using namespace viewer;

namespace {

// Turns page sizes, zoom and the column settings into cells, page positions and the scroll area,
// and finds the pages in sight. SetColumns stores the chosen columns, and LayOutCells derives the
// cell size from them each time the scroll area is requested. The position and visibility
// functions only read these stored values, so after a change of zoom, window width or largest page
// size they are right only once UIPageViewGetScrollArea has run. Without columns there are no
// cells, and the functions fall back to the current page.
constexpr int16_t kPageMargin = 5;
constexpr int32_t kMostColumns = 1000; // keeps the total width within 32 bits

int32_t Scaled(Fixed points, Fixed zoom) { return FixedRound(FixedMul(points, zoom)); }

// The stored number can be below 1 until SetColumns has run. Callers divide by the result, so it
// must not be 0.
int32_t Columns(const UIPageView* pageView) { return std::max(pageView->layout.numColumns, 1); }

// The offset leaves cells empty before page 0. With two columns and an offset of 1, page 0 is at
// the right of the first row and page 1 at the left of the second.
UIRect32 Cell(const UIPageView* pageView, int32_t pageNum) {
    const int32_t index = pageNum + pageView->layout.columnOffset;
    const int32_t left = index % Columns(pageView) * pageView->layout.cellWidth;
    const int32_t top = index / Columns(pageView) * pageView->layout.cellHeight;
    return {left, top, left + pageView->layout.cellWidth, top + pageView->layout.cellHeight};
}

// Returns the visible area of a page's cell in square pixels, in a continuous layout.
int64_t VisibleCellArea(const UIPageView* pageView, int32_t pageNum) {
    const UIRect32 seen = Common(Aperture(pageView->view), Cell(pageView, pageNum));
    // Widened before multiplying, since the product of two 32-bit lengths may not fit in 32 bits.
    return int64_t(Width(seen)) * Height(seen);
}

// Returns the position of the current page in its cell. With two columns, the page is at the inner side of
// its cell, so that the two pages of a row are close together. Otherwise the page is in the middle of its
// cell.
Offset PlaceInCell(UIPageView* pageView) {
    // Uses the size of the current page, so the result holds for no other page.
    const int32_t freeWidth = pageView->layout.cellWidth - Scaled(pageView->pageWidth, pageView->zoom);
    const int32_t y = (pageView->layout.cellHeight - Scaled(pageView->pageHeight, pageView->zoom)) / 2;
    if (pageView->layout.numColumns != 2) return {freeWidth / 2, y};
    const int32_t margin = UIPageViewGetPageMargin(pageView);
    const bool isOnTheRight = (pageView->pageNum + pageView->layout.columnOffset) % 2 != 0;
    // With a cell 500 wide, a page 400 wide and a margin of 5, the left page covers 95 to 495 of
    // its cell and the right page starts at 5 in the next. The gap between them is 10.
    return {isOnTheRight ? margin : freeWidth - margin, y};
}

// --- The scroll area ------------------------------------------------------------------------

UIRect32 LayOutCells(UIPageView* pageView) {
    const int32_t viewWidth = UIPageViewGetWidth(pageView), margins = 2 * UIPageViewGetPageMargin(pageView);
    // At least 1, because the cell sizes are used as divisors here and in UIPageViewCellAtPoint.
    int32_t width = std::max(Scaled(pageView->layout.maxPageWidth, pageView->zoom) + margins, 1);
    const int32_t height = std::max(Scaled(pageView->layout.maxPageHeight, pageView->zoom) + margins, 1);
    const int32_t columns = pageView->layout.columnsAuto ? std::max(viewWidth / width, 1) : Columns(pageView);
    // Spreads spare width over the columns. A view of 1000 and cells of 310 give 3 automatic
    // columns, which are then widened to 333.
    if (int64_t(width) * columns < viewWidth) width = viewWidth / columns;

    // Must come before the assignments below, which overwrite the old values. If a cell changes
    // its size, what was drawn is in the wrong place.
    if (columns != pageView->layout.numColumns || width != pageView->layout.cellWidth ||
        height != pageView->layout.cellHeight)
        UIPageViewInvalidateAll(pageView);
    pageView->layout.numColumns = columns;
    pageView->layout.cellWidth = width;
    pageView->layout.cellHeight = height;
    // Rounds up, counting the empty cells at the start: 5 pages with an offset of 1 in 2 columns
    // need (5 + 1 + 1) / 2 = 3 rows.
    const int32_t rows = (PageCount(pageView) + pageView->layout.columnOffset + columns - 1) / columns;
    return {0, 0, columns * width, rows * height};
}

UIRect32 AreaAroundPage(UIPageView* pageView) {
    constexpr int32_t kLeftInSight = 20; // pixels that stay visible with full scrolling
    UIRect page;
    UIPageViewGetPageArea(pageView, &page);
    const int32_t margin = UIPageViewGetPageMargin(pageView), viewHeight = UIPageViewGetHeight(pageView);
    // Centers a page that is narrower than the view: a page of 600 in a view of 1000 gets 200 on
    // each side. A wider page gets just the margin.
    const int32_t beside = std::max((UIPageViewGetWidth(pageView) - Width(page)) / 2, margin);
    const int32_t above = std::max((viewHeight - Height(page)) / 2, margin);
    // Full scrolling matters only if the page fills the height of the view. In a view 700 high,
    // 680 pixels are added below, so the page can be scrolled until its last 20 pixels are at the
    // top.
    const int32_t below =
        above == margin && pageView->layout.fullScrolling ? viewHeight - kLeftInSight : above;
    return Inset(Widen(page), -beside, -above, -beside, -below);
}

// Returns the rectangle of what is drawn on the current page. If that is almost as wide as the page, the
// rectangle has the whole width of the page. On the document's first page, the rectangle always begins at the
// top of the page. On the last page, it always ends at the bottom.
UIRect ContentArea(UIPageView* pageView) {
    FixedRect crop, content = VisibleContent(pageView->page);
    PDPageGetCropBox(pageView->page, &crop);
    // On a page turned sideways, its vertical extent runs across the screen, so top and bottom are
    // compared and widened instead of left and right.
    if (IsSideways(pageView->page)) {
        if ((crop.top - crop.bottom) - (content.top - content.bottom) < kLeastBlankWidth)
            content.top = crop.top, content.bottom = crop.bottom;
    } else if ((crop.right - crop.left) - (content.right - content.left) < kLeastBlankWidth) {
        // If the crop box is 612 points wide and the content 580, only 32 points are blank. That
        // is less than 36, so the whole width is taken.
        content.left = crop.left, content.right = crop.right;
    }
    UIRect area = OnDevice(pageView, content);
    if (pageView->pageNum == 0) area.top = 0;
    if (pageView->pageNum == PageCount(pageView) - 1) area.bottom = PageRect(pageView).bottom;
    return area;
}

// --- Changing the layout ----------------------------------------------------------------------

bool AllowsColumns(UIPageView* pageView) {
    UIDoc* doc = pageView->doc;
    // PageCount is 0 without a document, so this returns before `doc` is used.
    if (pageView->embedded || PageCount(pageView) < 2 || UIDocIsFullScreenDoc(doc)) return false;
    return !(UIDocIsExternal(doc) && PDDocGetFullScreen(UIDocGetPDDoc(doc)));
}

// The caller must read `pageNum` and `corner` beforehand, because the page number is invalidated
// first and the layout has changed already.
void LayOutAgain(UIPageView* pageView, int32_t pageNum, const FixedPoint& corner) {
    UIPageViewInvalidatePageNum(pageView);
    // Keeps the steps below out of the history until the end, so that they count as one view.
    const PageViewOperation operation(pageView);
    UIPageViewGoTo(pageView, pageNum);
    // Fitting to the visible content is not carried over to the new layout. The width of the page
    // is fitted instead.
    const bool fitsWidth = pageView->zoomType == kZoomFitVisible;
    UIPageViewZoomTo(pageView, fitsWidth ? kZoomFitWidth : pageView->zoomType, pageView->zoom);
    int16_t x, y;
    // Converted only now, since the same point of the page has another device position after the
    // new layout and zoom.
    UIPagePointToDevice(pageView, &corner, &x, &y);
    UIPageViewScrollTo(pageView, x, y);
}

void SetColumns(UIPageView* pageView, int32_t count, bool firstPageAlone) {
    // Taken before the fields change, because the position of the page depends on them.
    const FixedPoint corner = PointInCorner(pageView);
    count = AllowsColumns(pageView) ? std::clamp(count, kColumnsAutomatic, kMostColumns) : kColumnsNone;
    // With only two pages, leaving the first one alone would put them in separate rows, so the
    // offset stays 0.
    const int32_t offset = count == 2 && firstPageAlone && PageCount(pageView) > 2;
    // Compares with the old settings, so it must stay above the assignments.
    const bool changes =
        count != UIPageViewGetNumColumns(pageView) || offset != pageView->layout.columnOffset;
    // The second condition fills in the fields the first time, even if the requested setting
    // equals the initial one.
    if (changes || pageView->layout.numColumns < 1) {
        pageView->layout.columnsOn = count != kColumnsNone;
        pageView->layout.columnsAuto = count == kColumnsAutomatic;
        // For automatic columns this number is provisional. LayOutCells replaces it with the
        // number that fits.
        pageView->layout.numColumns = std::max(count, 1);
        pageView->layout.columnOffset = offset;
    }
    ShowLayout(pageView);
    // A page number of -1 means that no page is shown yet, so storing the settings is enough.
    if (changes && pageView->pageNum != -1) LayOutAgain(pageView, pageView->pageNum, corner);
}

} // namespace

// Never leaves the first page alone. Passing 2 therefore also removes an existing offset.
void UIPageViewSetNumColumns(UIPageView* pageView, int32_t count) { SetColumns(pageView, count, false); }

// Returns the setting, not the result: if three automatic columns fit at the moment, this is still
// kColumnsAutomatic.
int32_t UIPageViewGetNumColumns(UIPageView* pageView) {
    if (!pageView->layout.columnsOn) return kColumnsNone;
    return pageView->layout.columnsAuto ? kColumnsAutomatic : pageView->layout.numColumns;
}

void UIPageViewSetLayoutMode(UIPageView* pageView, UILayoutMode mode) {
    // A pending layout is applied even if the mode seems to be set already. A mode that matches
    // none of the branches below changes nothing.
    if (!pageView->layoutPending && mode == UIPageViewGetLayoutMode(pageView)) return;
    if (mode == kLayoutSinglePage) SetColumns(pageView, kColumnsNone, false);
    if (mode == kLayoutOneColumn) SetColumns(pageView, 1, false);
    if (mode == kLayoutTwoColumnsLeft) SetColumns(pageView, 2, false);
    if (mode == kLayoutTwoColumnsRight) SetColumns(pageView, 2, true);
}

UILayoutMode UIPageViewGetLayoutMode(UIPageView* pageView) {
    switch (UIPageViewGetNumColumns(pageView)) {
    case kColumnsNone: return kLayoutSinglePage;
    case 1: return kLayoutOneColumn;
    case 2: return pageView->layout.columnOffset ? kLayoutTwoColumnsRight : kLayoutTwoColumnsLeft;
    // Covers automatic columns and three or more. Passing this value to UIPageViewSetLayoutMode
    // does not restore them.
    default: return kLayoutDefault;
    }
}

void UIPageViewSetFullScrolling(UIPageView* pageView, RTBool on) {
    pageView->layout.fullScrolling = on;
    // Without a document, the setting is only stored and takes effect the next time a scroll area
    // is calculated.
    if (!pageView->doc) return;
    UIPageViewInvalidatePageNum(pageView);
    UIPageViewGoTo(pageView, 0);
}

// --- Places -------------------------------------------------------------------------------------

int16_t UIPageViewGetPageMargin(UIPageView* pageView) {
    if (pageView->embedded) return 0;
    // Only a single page loses its margin when the window's controls are hidden. Columns keep
    // theirs, which separates the pages.
    const bool isBare =
        !pageView->layout.columnsOn && pageView->doc && ViewerPrefs(pageView->doc).hideWindowUI;
    return isBare ? 0 : kPageMargin;
}

Offset viewer::PageOffset(UIPageView* pageView) {
    // A page number of -1 would give a cell outside the grid.
    if (!pageView->layout.columnsOn || pageView->pageNum < 0) return {0, 0};
    const UIRect32 cell = Cell(pageView, pageView->pageNum);
    const Offset place = PlaceInCell(pageView);
    return {cell.left + place.x, cell.top + place.y};
}

int32_t UIPageViewGetPageLeft(UIPageView* pageView) { return PageOffset(pageView).x; }
int32_t UIPageViewGetPageTop(UIPageView* pageView) { return PageOffset(pageView).y; }

int32_t UIPageViewCellAtPoint(UIPageView* pageView, int32_t x, int32_t y) {
    if (!pageView->layout.columnsOn) return pageView->pageNum;
    const int32_t column = std::clamp(x / pageView->layout.cellWidth, 0, Columns(pageView) - 1);
    // Only the column is clamped, so the result may be no page at all. With an offset of 1, the
    // empty first cell gives -1, and cells after the last page give PageCount or more.
    return column + y / pageView->layout.cellHeight * Columns(pageView) - pageView->layout.columnOffset;
}

int32_t UIPageViewPageAtPoint(UIPageView* pageView, int32_t x, int32_t y) {
    // The lower limit is applied last, so the result is 0 and not -1 if there are no pages.
    return std::max(std::min(UIPageViewCellAtPoint(pageView, x, y), PageCount(pageView) - 1), 0);
}

void UIPageViewGetCellRect(UIPageView* pageView, int32_t pageNum, UIRect32* cell) {
    *cell = Cell(pageView, pageNum);
}

// In a continuous layout this is more than a query: it stores the new cell sizes and may
// invalidate the whole view.
void UIPageViewGetScrollArea(UIPageView* pageView, UIRect32* area) {
    if (pageView->embedded)
        *area = ClientRect(pageView->view);
    else
        *area = pageView->layout.columnsOn ? LayOutCells(pageView) : AreaAroundPage(pageView);
}

FixedRect viewer::VisibleContent(PDPage* page) {
    FixedRect box;
    PDPageGetBBoxWithAnnots(page, &box, PrefFlag(kPrefFitAnnotations));
    return box;
}

void UIPageViewGetPageArea(UIPageView* pageView, UIRect* area) {
    *area = PageRect(pageView);
    // Reading the content may raise an error. The page's crop box, assigned above, then stays as
    // the result.
    if (pageView->page && pageView->zoomType == kZoomFitVisible)
        RTIgnoreErrors([&] { *area = ContentArea(pageView); });
}

void UIPageViewGetPageDeviceRect(UIPageView* pageView, UIRect* rect) {
    // With columns this is the whole cell including its margins, otherwise the whole scroll area,
    // not just the page.
    if (pageView->layout.columnsOn) {
        *rect = ToDevice(pageView, Cell(pageView, pageView->pageNum));
        return;
    }
    UIRect32 area;
    UIViewGetScrollArea(pageView->view, &area);
    *rect = Narrow(area);
}

// --- Which pages are in sight ----------------------------------------------------------------------

int32_t UIPageViewGetFirstVisiblePageNum(UIPageView* pageView) {
    if (!pageView->layout.columnsOn) return pageView->pageNum;
    const UIRect32 aperture = Aperture(pageView->view);
    return UIPageViewPageAtPoint(pageView, aperture.left, aperture.top);
}

int32_t UIPageViewGetLastVisiblePageNum(UIPageView* pageView) {
    if (!pageView->layout.columnsOn) return pageView->pageNum;
    const UIRect32 aperture = Aperture(pageView->view);
    // The right and bottom edges lie just outside the aperture, hence the - 1. The maximum keeps
    // the point from falling before the top left corner if the aperture is empty. Pages between
    // the first and the last can still be out of sight in a column beside the aperture.
    return UIPageViewPageAtPoint(pageView, std::max(aperture.right - 1, aperture.left),
                                 std::max(aperture.bottom - 1, aperture.top));
}

RTBool UIPageViewPageNumIsVisible(UIPageView* pageView, int32_t pageNum) {
    if (!pageView->layout.columnsOn) return pageNum == pageView->pageNum;
    // The range is checked first, because empty cells at either end of the grid can be in sight,
    // too.
    return pageNum >= 0 && pageNum < PageCount(pageView) && VisibleCellArea(pageView, pageNum) > 0;
}

RTBool UIPageViewPageNumIsCompletelyVisible(UIPageView* pageView, int32_t pageNum) {
    if (!UIPageViewPageNumIsVisible(pageView, pageNum)) return false;
    // A single page counts as completely visible even if it is larger than the view.
    if (!pageView->layout.columnsOn) return true;
    // Ignore the margins: after a change of the zoom, some pixels of them can be out of sight.
    const UIRect32 page = Inset(Cell(pageView, pageNum), UIPageViewGetPageMargin(pageView));
    return Common(Aperture(pageView->view), page) == page;
}

int32_t UIPageViewGetMostVisiblePage(UIPageView* pageView) {
    int32_t best = pageView->pageNum;
    if (!pageView->layout.columnsOn) return best;
    int64_t largest = 0;
    const int32_t last = UIPageViewGetLastVisiblePageNum(pageView);
    for (int32_t pageNum = UIPageViewGetFirstVisiblePageNum(pageView); pageNum <= last; pageNum++) {
        const int64_t area = VisibleCellArea(pageView, pageNum);
        // If two pages show equal areas, the one with the lower number wins. If no page is in
        // sight, the current page remains the result.
        if (area > largest) largest = area, best = pageNum;
    }
    return best;
}
