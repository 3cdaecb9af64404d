// Draws the window of a folder.
#include "platform/desktop/pmwp/views/drawing.h"
#include "platform/desktop/pmwp/views/folder_view.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"

namespace platform::desktop {

namespace {

constexpr int32_t kDesktopColor = 0x2E5578;

// The parameter is a copy, so the caller's rectangle stays as it is, and the comma shrinks the
// copy before it is returned. A negative value widens it, which happens in PaintTitleBelow when a
// line nearly fills its place and spare - 3 falls below 0.
RECTL Inset(RECTL rect, int32_t dx, int32_t dy) { return WinInflateRect(&rect, -dx, -dy), rect; }
POINTL MiddleOf(const RECTL& rect) {
    return {(rect.xLeft + rect.xRight) / 2, (rect.yBottom + rect.yTop) / 2};
}
void Fill(HPS ps, const RECTL& rect, int32_t color) { WinFillRect(ps, &rect, color); }

// If a path is too wide, "..." replaces its beginning, because the end is more important.
std::string ShortenedPath(HPS ps, std::string path, int32_t width) {
    // The search starts at 4 to pass over the backslash that follows "..." once a part has been
    // replaced. "C:\Docs\Work\Old" becomes "...\Work\Old" and then "...\Old". When no further
    // backslash is found the loop ends, so the last name stays whole even if it is still too wide.
    for (size_t next; WidthOf(ps, path) > width && (next = path.find('\\', 4)) != path.npos;)
        path.replace(0, next, "...");
    return path;
}

} // namespace

int32_t FolderView::Ground() const {
    return looks_.ground.value_or(IsDesktop() ? kDesktopColor : WinQuerySysColor(SYSCLR_WINDOW));
}

// Paints from back to front. A cell that is scrolled halfway out of the area reaches into the
// bars, so the bars have to come after the items.
void FolderView::Paint(HPS ps, const RECTL& stale) {
    const RECTL area = Area();
    background_.Paint(ps, area, looks_, Ground());
    if (lasso_) Fill(ps, *lasso_, Blend(Ground(), AccentOn(Ground()), 10));
    // Item corners count downward from the top of the content, but window coordinates count
    // upward. With area.yTop 500, top_ 100, cell_.y 40 and a stale part from 300 to 400, first is
    // 160 and last is 300, so cells that are only partly stale are painted, too.
    const int32_t first = top_ + area.yTop - stale.yTop - cell_.y, last = top_ + area.yTop - stale.yBottom;
    // An object can be freed while its item is still in items_, until the next Refresh builds the
    // list anew.
    for (const Item& item : items_)
        if (item.corner.y > first && item.corner.y < last && !item.object->IsFreed()) PaintItem(ps, item);
    if (lasso_) DrawOutline(ps, *lasso_, Blend(Ground(), AccentOn(Ground()), 60));
    if (IsDesktop()) return;
    if (items_.empty()) {
        const bool hidesFiles = view_ == OPEN_TREE && !looks_.treeShowsAll;
        // The order matters: state_ may be empty and must be tested before it is read. A tree that
        // leaves out files gets its own text, because the folder may well contain some.
        const TextId text = !state_               ? kTextNoAnswer
                            : !state_->isReadable ? kTextUnreadable
                            : hidesFiles          ? kTextNoFolders
                                                  : kTextEmpty;
        DrawLine(ps, Text(text), area, Blend(Ground(), TextColorOn(Ground()), 50), DT_CENTER);
    }
    // The folder's own font is meant for its items, so the bars go back to the font of the frame.
    if (!looks_.font.empty()) UseFontOf(ps, frame_);
    PaintBars(ps);
}

void FolderView::PaintItem(HPS ps, const Item& item) {
    const bool isGrid = looks_.flow == Looks::Flow::Grid;
    RECTL cell = isGrid ? Inset(CellOf(item), 2, 2) : CellOf(item);
    // A drop target is marked even if it is not selected. The selection is fainter while another
    // window has the focus, which is why WM_SETFOCUS redraws the window.
    const int32_t strength = item.object == dropTarget_   ? 35
                             : !item.selected             ? 0
                             : WinQueryFocus() == window_ ? 22
                                                          : 10;
    if (strength) FillRounded(ps, cell, Blend(Ground(), AccentOn(Ground()), strength));

    const std::optional<int32_t> own =
        looks_.shadowText && item.object->somIsA("WPShadow") ? looks_.shadowText : looks_.text;
    // Without a color of its own, the text gets one that suits what is behind it: the ground for
    // titles if there is one, otherwise that of the folder.
    const int32_t color = own.value_or(TextColorOn(looks_.textGround.value_or(Ground()))), size = IconSize();
    if (isGrid) {
        const int32_t bottom = cell.yTop - kMargin - size;
        DrawObjectIcon(ps, item.object, {MiddleOf(cell).x - size / 2, bottom}, size);
        // The bottom is left at 0, because PaintTitleBelow sets it for each line.
        if (looks_.showsText)
            PaintTitleBelow(ps, item, {cell.xLeft + 2, 0, cell.xRight - 2, bottom - 2}, color);
        return;
    }
    // PaintBranch counts the levels from the left edge of the cell, so it has to run before the
    // edge is moved. The extra level leaves room for the mark.
    if (view_ == OPEN_TREE) PaintBranch(ps, item, cell), cell.xLeft += (item.depth + 1) * kIndent;
    // ChooseColumns puts the column of titles first, so columns_[0] ends where the details begin.
    if (!columns_.empty()) PaintDetails(ps, item, cell, color), cell.xRight = columns_[0].right;
    if (size) DrawObjectIcon(ps, item.object, {cell.xLeft + 6, MiddleOf(cell).y - size / 2}, size);
    cell.xLeft += size + 6;
    if (looks_.showsText) DrawLine(ps, item.title, Inset(cell, 6, 0), color);
}

// Draws the title of an icon below it. If the folder has a background color for titles, an area with this
// color is drawn behind the title. Otherwise, an area is drawn only if the folder has a background picture
// and the icon is not selected.
void FolderView::PaintTitleBelow(HPS ps, const Item& item, RECTL rect, int32_t color) {
    const auto [first, second] = TwoLines(ps, item.title, rect.xRight - rect.xLeft, titles_);
    for (const std::string& line : {first, second}) {
        rect.yBottom = rect.yTop - line_;
        // Half of the width that the line leaves free. In a place 96 wide, a line of 60 has 18 on
        // each side, and its ground is 66 wide, 3 more than the text at each end.
        const int32_t spare = (rect.xRight - rect.xLeft - WidthOf(ps, line)) / 2;
        if (!line.empty() && (looks_.textGround || (background_.HasPicture() && !item.selected)))
            FillRounded(ps, Inset(rect, spare - 3, 0), looks_.textGround.value_or(Ground()));
        DrawLine(ps, line, rect, color, DT_CENTER);
        // The lines overlap by one pixel, so that no gap shows between their grounds.
        rect.yTop -= line_ - 1;
    }
}

void FolderView::PaintBranch(HPS ps, const Item& item, const RECTL& cell) {
    const auto middleOfLevel = [&](int32_t depth) { return cell.xLeft + depth * kIndent + kIndent / 2 + 2; };
    const int32_t ink = TextColorOn(Ground());
    // Each line spans the full height of the cell, so the pieces in neighboring rows join.
    for (int32_t depth = 0; looks_.showsLines && depth < item.depth; depth++)
        Fill(ps, {middleOfLevel(depth), cell.yBottom, middleOfLevel(depth) + 1, cell.yTop},
             Blend(Ground(), ink, 18));
    // The mark points down if the folder is expanded, and right if it is not.
    if (LeadsToFolder(item.object))
        DrawPointerMark(ps, {middleOfLevel(item.depth), MiddleOf(cell).y},
                        expanded_.contains(item.object) ? POINTL{0, -1} : POINTL{1, 0},
                        Blend(Ground(), ink, 65));
}

void FolderView::PaintDetails(HPS ps, const Item& item, const RECTL& cell, int32_t color) {
    const std::vector<DETAIL> details = item.object->wpQueryDetailsData();
    // A number below kFirstDetail turns into a huge index here and fails the test. Columns for
    // which LayOut found no room have no width and are skipped.
    for (const Column& column : columns_)
        if (const size_t index = column.number - kFirstDetail;
            index < details.size() && column.right > column.left)
            DrawLine(ps, details[index].text,
                     {column.left + kMargin, cell.yBottom, column.right - kMargin, cell.yTop},
                     Blend(Ground(), color, 70), column.info.isNumber ? DT_RIGHT : DT_LEFT);
}

void FolderView::PaintBars(HPS ps) {
    const int32_t ground = WinQuerySysColor(SYSCLR_DIALOGBACKGROUND), line = WinQuerySysColor(SYSCLR_LINE),
                  faint = WinQuerySysColor(SYSCLR_FAINTTEXT);
    const RECTL area = Area(), status = {0, 0, area.xRight, area.yBottom};
    Fill(ps, {0, area.yTop, area.xRight, Size().y}, ground);
    Fill(ps, {0, area.yTop, area.xRight, area.yTop + 1}, line);
    Fill(ps, status, ground);
    Fill(ps, {0, area.yBottom - 1, area.xRight, area.yBottom}, line);

    const std::string& path = Folder()->wpQueryRealName();
    const Tool shown = view_ == OPEN_TREE ? kToolTree : view_ == OPEN_DETAILS ? kToolDetails : kToolIcons;
    FillRounded(ps, ToolRect(shown), Blend(ground, AccentOn(ground), 18));
    // The icons are found by counting from kIconUp, so they must stay in the order of the tools. A
    // path of two characters is a bare drive such as "C:", and gets another icon.
    for (Tool tool : {kToolUp, kToolIcons, kToolTree, kToolDetails}) {
        const POINTL middle = MiddleOf(ToolRect(tool));
        const Icon icon = tool == kToolUp && path.size() == 2 ? kIconTop : Icon(kIconUp + int(tool));
        WinDrawPointer(ps, middle.x - kSmallIcon / 2, middle.y - kSmallIcon / 2, ShellIcon(icon));
    }
    RECTL place = ToolRect(kToolUp);
    place.xLeft = place.xRight + kMargin / 2, place.xRight = ToolRect(kToolIcons).xLeft - kMargin;
    DrawLine(ps, ShortenedPath(ps, FilePath(path), place.xRight - place.xLeft), place, TextColorOn(ground));

    for (const Column& column : columns_) {
        const RECTL rect = Inset(TitleRect(column), kMargin, 0);
        if (rect.xRight <= rect.xLeft) continue;
        DrawLine(ps, column.info.title, rect, faint, column.info.isNumber ? DT_RIGHT : DT_LEFT);
        const int32_t beyond = WidthOf(ps, column.info.title) + kMargin;
        // The mark stands beside the text on its free side: left of a title aligned to the right,
        // otherwise right of it. It points up for ascending order.
        if (column.number == SortColumn())
            DrawPointerMark(
                ps, {column.info.isNumber ? rect.xRight - beyond : rect.xLeft + beyond, MiddleOf(rect).y},
                {0, descending_ ? -1 : 1}, faint);
    }

    DrawLine(ps, CountText(), Inset(status, kMargin, 0), faint);
    DrawLine(ps, FreeSpaceText(), Inset(status, kMargin, 0), faint, DT_RIGHT);
}

} // namespace platform::desktop
