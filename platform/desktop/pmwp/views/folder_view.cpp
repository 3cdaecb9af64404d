/*
 * Keeps the list of items that a folder window shows, places them, scrolls them and finds the one
 * under the pointer. File changes and some focus changes arrive as a posted message, which leads
 * to a refresh. Refresh reads the folder's looks, chooses the columns, collects the items and
 * carries over selection and expansion before LayOut gives each item its corner. Corners count
 * downward from the top of the content, and CellOf and ItemAt convert between them and window
 * coordinates, which count upward. Pointers into items_ are valid only until the list is rebuilt.
 */
#include "platform/desktop/pmwp/views/folder_view.h"

#include "platform/control/files/shown_names.h"
#include "platform/desktop/pmwp/views/drawing.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr int32_t kToolBarHeight = 36, kToolSize = 28, kStatusHeight = 22, kTitlesHeight = 24;
constexpr int32_t kGridWidth = 104, kColumnWidth = 200, kLeastTitleWidth = 160, kMaxDepth = 64;

} // namespace

// The watch only posts a message, so the work is done later, when the window takes it from its
// queue. first_ keeps the folder with which the window was opened, and WM_CLOSE stores the
// window's place under it even after GoTo has led elsewhere.
FolderView::FolderView(HWND window, WPFolder* folder, uint32_t view)
    : View(window, folder, view), first_(folder),
      watch_([window] { WinPostMsg(window, kMessageFilesChanged, 0, 0); }) {
    if (!IsDesktop())
        bar_ =
            WinCreateWindow(window, WC_SCROLLBAR, "", SBS_VERT, 0, 0, 0, 0, window, HWND_TOP, FID_VERTSCROLL);
}

// A case that breaks instead of returning lets View::Handle see the message as well.
MRESULT FolderView::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    const POINTL at = PointOf(mp1);
    switch (message) {
    case WM_SIZE: return LayOut(), 0;
    case WM_SETFOCUS:
        if (mp2 && !IsLarge())
            WinPostMsg(window_, kMessageFilesChanged, 0, 0); // drives come and go unannounced
        // The strength of the selection depends on the focus, so both gaining and losing it need a
        // redraw.
        return Redraw(), 0;
    case kMessageFilesChanged: return LookAgain(), RefreshSoon(), 0;
    case WM_VSCROLL: return Scroll(HighWord(mp2)), 0;
    case WM_CLOSE:
        if (IsDesktop()) return ShutDown(window_), 0;
        RememberViewPlace(first_, frame_);
        break;
    case WM_ADJUSTWINDOWPOS: // the desktop stays under everything
        // The structure is changed before View::Handle gets the message.
        if (IsDesktop()) AddressOf<SWP>(mp1)->hwndInsertBehind = HWND_BOTTOM;
        break;
    case WM_SYSVALUECHANGED:
        background_.Renew();
        if (IsDesktop())
            WinSetWindowPos(window_, 0, 0, 0, WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN),
                            SWP_MOVE | SWP_SIZE);
        return LayOut(), 0;

    case WM_BUTTON1DOWN:
        // These are stored before anything handles the press, because a double click compares its
        // place, time and object with them.
        pressPlace_ = at, pressTime_ = WinQueryMsgTime();
        pressedObject_ = ItemAt(at) ? ItemAt(at)->object : nullptr;
        return PressBars(at) || (Press(at, VK_BUTTON1, HighWord(mp2)), true);
    case WM_BUTTON2DOWN: return Press(at, VK_BUTTON2, 0), true;
    case WM_BUTTON1UP: return Release(at, HighWord(mp2)), true;
    case WM_BUTTON2UP: return EndPress(), true;
    case WM_BUTTON1DBLCLK:
        // If the bars take the click, no item is looked up, so a quick second click on a tool does
        // not open an icon.
        if (Item* item = PressBars(at) ? nullptr : ItemAt(at)) {
            // This is the second click of a double click, which normally opens the icon. There are two
            // special cases:
            // - The first click has hit the neighboring icon. Then the second one counts as a single click.
            // - The first click has only closed a menu, and did not come to this window. Then the icon is not
            //   selected yet, so it is selected before it is opened.
            const bool wasHere = !IsDrag(pressPlace_, at) &&
                                 WinQueryMsgTime() - pressTime_ <= uint32_t(WinQuerySysValue(SV_DBLCLKTIME));
            const bool hasSlipped = wasHere && pressedObject_ != item->object;
            if (!wasHere) Select(item, 0);
            hasSlipped ? Press(at, VK_BUTTON1, HighWord(mp2)) : Open({item->object}, HighWord(mp2));
        }
        return true;
    case WM_MOUSEMOVE: Pull(at); break;
    case WM_CONTEXTMENU: return ShowMenu(ItemAt(at) ? ItemAt(at)->object : object_, at), true;
    case WM_CHAR: {
        const uint16_t flags = LowWord(mp1);
        if (flags & KC_KEYUP) break;
        // A virtual key that Key does not use is still offered to Character.
        if ((flags & KC_VIRTUALKEY && Key(flags, HighWord(mp2))) || Character(flags, char(LowWord(mp2))))
            return true;
        break;
    }

    case DM_DRAGOVER: return DragOver(AddressOf<DRAGINFO>(mp1));
    case DM_DRAGLEAVE: return Highlight(nullptr), 0;
    case DM_DROP: return Drop(AddressOf<DRAGINFO>(mp1)), 0;
    }
    return View::Handle(message, mp1, mp2);
}

// Returns the number of the column by which the folder is sorted.
int32_t FolderView::SortColumn() const {
    // A sortBy_ of 0 means that no column has been chosen in this window, so the folder's setting
    // counts. Sorting by type uses the first detail, and values below kSortByTitle mean the title.
    if (sortBy_) return sortBy_;
    return looks_.sortBy == kSortByType ? kFirstDetail : std::max(kSortByTitle, looks_.sortBy);
}

// Sorts objects by the chosen column, and then by their titles. Folders come first.
void FolderView::Sort(std::vector<Item>* items) const {
    const int32_t column = SortColumn();
    // Details and sort keys are fetched once for each item, instead of again in every comparison.
    struct Key {
        bool isFile;
        DETAIL detail;
        std::string title; // the sort key of the title
        Item item;
    };
    std::vector<Key> keys;
    for (Item& item : *items) {
        const std::vector<DETAIL> details =
            column >= kFirstDetail ? item.object->wpQueryDetailsData() : std::vector<DETAIL>();
        const size_t index = size_t(column) - kFirstDetail;
        // Braces evaluate their parts from left to right, so the item can be moved away only in
        // the last one. An item without the wanted detail gets an empty one, and then the title
        // decides.
        keys.push_back({!dynamic_cast<WPFolder*>(item.object),
                        index < details.size() ? details[index] : DETAIL(), SortKey(ShownUtf8(item.title)),
                        std::move(item)});
    }
    // Pointers are sorted instead of the larger keys. They may be taken only now, because keys
    // could have moved its elements while it was growing.
    std::vector<Key*> order;
    for (Key& key : keys) order.push_back(&key);
    std::ranges::sort(order, [&](const Key* a, const Key* b) {
        if (a->isFile != b->isFile) return b->isFile;
        // The swap comes after the test for folders, so these stay first in descending order, too.
        if (descending_) std::swap(a, b);
        if (a->detail.order != b->detail.order) return a->detail.order < b->detail.order;
        if (a->detail.text != b->detail.text) return a->detail.text < b->detail.text;
        return a->title < b->title;
    });
    items->clear();
    for (Key* key : order) items->push_back(std::move(key->item));
}

// Adds the items of a folder to items_, and the content of each expanded one directly behind it,
// which gives the order of the rows in a tree. Each level is sorted by itself, so children stay
// with their parent. It takes objects out of expanded_, so Refresh has to restore that set
// afterwards.
void FolderView::AddContent(WPFolder* folder, int32_t depth) {
    watch_.AddFolder(FilePath(folder->wpQueryRealName()));
    const bool foldersOnly = view_ == OPEN_TREE && !looks_.treeShowsAll;
    std::vector<Item> items;
    for (WPObject* object : folder->wpQueryContent())
        if (!(object->wpQueryStyle() & OBJSTYLE_NOTVISIBLE) && (!foldersOnly || LeadsToFolder(object)))
            items.push_back({object, object->wpQueryTitle(), depth});
    // The desktop keeps its icons where they are, so it is sorted only on request.
    if (!IsDesktop() || looks_.alwaysSorted) Sort(&items);
    for (Item& item : items) {
        // The pointer is copied at once, because the recursion below adds to items_ and can move
        // its elements.
        WPObject* object = items_.emplace_back(std::move(item)).object;
        // Each object is expanded only once, because a folder can contain a shadow that leads back to it.
        if (view_ != OPEN_TREE || depth == kMaxDepth || !expanded_.erase(object)) continue;
        if (WPFolder* inner = AsFolder(object)) AddContent(inner, depth + 1);
    }
}

void FolderView::ChooseColumns() {
    columns_.clear();
    if (view_ != OPEN_DETAILS) return;
    // The title has to stay first: PaintItem takes columns_[0] for it, and LayOut gives it what
    // the others leave.
    columns_.push_back({kSortByTitle, {Text(kTextName)}});
    M_WPObject* named = looks_.detailsClass.empty() ? nullptr : somFindClass(looks_.detailsClass);
    const std::string& shown = looks_.detailsShown;
    size_t number = kFirstDetail;
    for (const DETAILSCOLUMN& info :
         (named ? named : somFindClass("WPFileSystem"))->wpclsQueryDetailsInfo()) {
        // Each detail has one character in the string, at the position of its number, and a space
        // shows it. An empty string shows all, and details beyond its end are hidden. Hidden ones
        // are counted as well, so a column's number still leads to the right entry of
        // wpQueryDetailsData.
        if (shown.empty() || (number < shown.size() && shown[number] == ' '))
            columns_.push_back({int32_t(number), info});
        number++;
    }
}

void FolderView::Refresh() {
    const Awaiting nobody; // a slow drive can need minutes for all that is in a folder
    FollowMovedFiles();    // otherwise this folder could seem to be missing
    // The looks come first, because the columns, the filter and the sorting in AddContent depend
    // on them.
    looks_ = LooksOf(object_->Record(), view_);
    if (IsDesktop()) looks_.flow = Looks::Flow::Grid, looks_.showsIcons = true;
    SetFont(window_, looks_.font);
    ChooseColumns();

    // The items are about to be replaced, so the selection is remembered by object. The copy of
    // expanded_ is needed because AddContent empties that set as it goes.
    const std::vector<WPObject*> selection = Selection();
    const std::set<WPObject*> selected(selection.begin(), selection.end()), expanded = expanded_;
    const std::vector<Item> before = std::exchange(items_, {});
    AddContent(Folder(), 0);
    titles_.clear();
    if (looks_.flow == Looks::Flow::Grid)
        for (const Item& item : items_) titles_.push_back(Spelled(item.title));
    std::ranges::sort(titles_);
    expanded_ = expanded;
    for (Item& item : items_) item.selected = selected.contains(item.object);
    if (IsDesktop()) KeepPlaces(before);
    // This must follow AddContent, which has just named the folders that are still shown.
    watch_.DropOthers();
    // Close the window if its folder is missing. But do not close it while a message box is open in front of
    // it, because the message box would be closed, too.
    state_ = StateOfFolder(Folder()->wpQueryRealName());
    // An empty state_ means that there was no answer, which does not prove that the folder is
    // gone, so the window stays open.
    const bool isMissing = !IsDesktop() && (object_->IsFreed() || (state_ && !state_->isThere));
    if (isMissing && WinIsWindowEnabled(frame_)) return void(WinDestroyWindow(frame_));

    WinSetWindowText(frame_, OneLine(object_->wpQueryTitle()).c_str());
    if (!IsDesktop()) WinSendMsg(frame_, WM_SETICON, object_->wpQueryIcon(), 0);
    // The layout comes last, because it needs the new font, columns and items.
    LayOut();
}

void FolderView::GoTo(WPFolder* folder, uint32_t view) {
    // If the user goes up to the parent folder, the folder that the window has shown before is selected
    // there.
    if (folder != object_) current_ = object_;
    // This and current_ have to be set before Show, while object_ is still the old folder.
    const bool leadsUp = folder != object_ && folder == object_->wpQueryFolder();
    Show(folder, view);
    top_ = 0;
    LookAgain();
    // Refresh is called directly instead of being posted, because Current can find the item only
    // in the new list.
    Refresh();
    if (Item* item = Current(); item && leadsUp) Select(item, 0);
    if (Item* item = Current()) Reveal(*item);
}

std::string FolderView::CountText() const {
    const size_t selected = std::ranges::count(items_, true, &Item::selected);
    std::string text =
        Text(items_.size() == 1 ? kTextOneObject : kTextObjects, std::to_string(items_.size()));
    if (selected) text += Text(kTextSelected, std::to_string(selected));
    return text;
}

std::string FolderView::FreeSpaceText() const {
    // Free space of 0 bytes is still a value and is shown. The text is empty only if the state or
    // the number is missing.
    return state_ && state_->freeBytes ? Text(kTextFree, SizeText(*state_->freeBytes)) : "";
}

int32_t FolderView::IconSize() const {
    return !looks_.showsIcons ? 0 : looks_.smallIcons ? kSmallIcon : kLargeIcon;
}

RECTL FolderView::Area() const {
    const POINTL size = Size();
    if (IsDesktop()) return {0, 0, size.x, size.y};
    // The status bar is at the bottom, where y starts. A window of 640 by 480 without columns has
    // an area from 22 to 444, and with columns it ends at 420.
    return {0, kStatusHeight, size.x, size.y - kToolBarHeight - (columns_.empty() ? 0 : kTitlesHeight)};
}

RECTL FolderView::ToolRect(Tool tool) const {
    const int32_t gap = (kToolBarHeight - kToolSize) / 2, top = Size().y - gap;
    // The tool for going up is at the left, the others are lined up at the right. In a window 640
    // wide the gap is 4, so the last tool starts at 640 - 4 - 28 = 608.
    const int32_t left = tool == kToolUp ? gap : Size().x - gap - (kTools - tool) * kToolSize;
    return {left, top - kToolSize, left + kToolSize, top};
}

RECTL FolderView::TitleRect(const Column& column) const {
    return {column.left, Area().yTop, column.right, Area().yTop + kTitlesHeight};
}

void FolderView::LayOut() {
    const HPS ps = WinGetPS(window_);
    line_ = LineHeight(ps);
    const int32_t digit = WidthOf(ps, "0");
    WinReleasePS(ps);
    const RECTL area = Area();
    // The width of the scroll bar is subtracted even while it is hidden, so the items do not shift
    // when it appears.
    const int32_t barWidth = WinQuerySysValue(SV_CXVSCROLL), width = area.xRight - barWidth - kMargin;
    const int32_t rowHeight = std::max(IconSize(), line_) + 6;
    // A cell of the grid grows with the font: a line height of 16 gives a width of 104, and 20
    // gives 120. It has room for two lines of title.
    cell_ = looks_.flow == Looks::Flow::Column    ? POINTL{width, rowHeight}
            : looks_.flow == Looks::Flow::Columns ? POINTL{kColumnWidth, rowHeight}
            : looks_.showsText ? POINTL{std::max(kGridWidth, 6 * line_), IconSize() + 2 * line_ + 20}
                               : POINTL{IconSize() + 20, IconSize() + 20};
    if (IsDesktop()) return PlaceOnDesktop(), Redraw();

    // At least one item is in a row, even if the window is narrower than a cell. With a width of
    // 500 and cells of 104 there are 4, so index 5 is the second item of the second row.
    const int32_t across = std::max(1, width / std::max(1, cell_.x));
    int32_t index = 0;
    for (Item& item : items_) {
        item.corner = {kMargin + index % across * cell_.x, kMargin / 2 + index / across * cell_.y};
        index++;
    }
    // The column of titles gets the width that the details leave. Details without room are left out.
    int32_t left = kMargin + width;
    // Goes from right to left and reaches the title last. If left is 400 and three details want
    // 100 each, the first two bring it to 200. The third would leave 100, less than 160, so it
    // gets no width, and the title ends at 200.
    for (auto column = columns_.rbegin(); column != columns_.rend(); ++column) {
        const int32_t wanted = column->info.characters * digit + 2 * kMargin;
        column->right = left;
        column->left = left = column->number == kSortByTitle     ? kMargin
                              : left - wanted < kLeastTitleWidth ? left
                                                                 : left - wanted;
    }
    // Rows are rounded up: 9 items with 4 in a row need 3, and an empty folder needs none.
    height_ = kMargin + (index + across - 1) / across * cell_.y;
    const int32_t page = std::max(0, area.yTop - area.yBottom);
    WinSetWindowPos(bar_, 0, area.xRight - barWidth, area.yBottom, barWidth, page,
                    SWP_MOVE | SWP_SIZE | (height_ > page ? SWP_SHOW : SWP_HIDE));
    // The content may have become shorter, so the old position is checked again.
    ScrollTo(top_);
}

void FolderView::ScrollTo(int32_t top) {
    const int32_t page = Area().yTop - Area().yBottom, last = IsDesktop() ? 0 : std::max(0, height_ - page);
    top_ = std::clamp(top, 0, last);
    if (bar_) SetScrollBar(bar_, top_, last, page);
    Redraw();
}

void FolderView::Scroll(uint16_t command) {
    const int32_t page = Area().yTop - Area().yBottom, line = line_ + kMargin;
    switch (command) {
    case SB_LINEUP: return ScrollTo(top_ - line);
    case SB_LINEDOWN: return ScrollTo(top_ + line);
    case SB_PAGEUP: return ScrollTo(top_ - page);
    case SB_PAGEDOWN: return ScrollTo(top_ + page);
    case SB_SLIDERTRACK:
    // The scroll bar is asked for the place of its slider. Commands not listed here are ignored.
    case SB_SLIDERPOSITION: return ScrollTo(int32_t(WinSendMsg(bar_, SBM_QUERYPOS, 0, 0)));
    }
}

// Scrolls no further than needed. With a page of 300, top_ 0 and cells of 40, an item at 400 moves
// top_ to 140 plus half a margin, and one at 100 changes nothing. The outer minimum lets the upper
// edge win if a cell is higher than the page.
void FolderView::Reveal(const Item& item) {
    const int32_t page = Area().yTop - Area().yBottom;
    ScrollTo(
        std::min(item.corner.y - kMargin / 2, std::max(top_, item.corner.y + cell_.y + kMargin / 2 - page)));
}

RECTL FolderView::CellOf(const Item& item) const {
    // With area.yTop 444, top_ 100 and a corner at 150, the cell's upper edge is at 394.
    const int32_t top = Area().yTop + top_ - item.corner.y;
    return {item.corner.x, top - cell_.y, item.corner.x + cell_.x, top};
}

FolderView::Item* FolderView::ItemAt(POINTL at) {
    const RECTL area = Area();
    // The upper edge of the area is not part of it, so the highest pixel is yTop - 1 and gives 0
    // when nothing is scrolled.
    const POINTL inside = {at.x, area.yTop - 1 + top_ - at.y};
    // Later items are painted over earlier ones, so the search runs backward to find the one on
    // top. Points on the bars find nothing, even if a cell reaches below them. A negative distance
    // becomes huge as an unsigned number, so one comparison checks both edges.
    for (auto item = items_.rbegin(); item != items_.rend() && WinPtInRect(&area, &at); ++item)
        if (uint32_t(inside.x - item->corner.x) < uint32_t(cell_.x) &&
            uint32_t(inside.y - item->corner.y) < uint32_t(cell_.y))
            return &*item;
    return nullptr;
}

// Returns null if the current object is not among the items, for example after a change of folder.
FolderView::Item* FolderView::Current() {
    const auto found = std::ranges::find(items_, current_, &Item::object);
    return found == items_.end() ? nullptr : &*found;
}

} // namespace platform::desktop
