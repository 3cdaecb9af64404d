/*
 * Shows the content of an object as a grid of icons, in a frame with a scroll bar or as the
 * desktop. Attach enters a view in a map by its window, where Procedure finds it and passes
 * messages on to Handle. Refresh reads the objects into items_, LayOut gives each item a corner,
 * ScrollTo limits top_ and asks for a redraw, and Paint draws the items in view. Corners count
 * downwards from the top of the content, but window coordinates count upwards from the bottom, so
 * CellOf and ItemAt convert between them using top_. Anything that changes the content, the size
 * or the position must pass through these steps in that order.
 */
#include "platform/desktop/pmwp/views/icon_view.h"

#include "platform/control/code_page.h"
#include "platform/control/files.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cstring>
#include <set>

namespace platform::desktop {

namespace {

constexpr uint32_t kMessageRefresh = WM_USER;
constexpr int32_t kDesktopColor = 0x2E5578, kWhite = 0xFFFFFF;

// A view outlives its window for as long as one of its calls is under way.
std::map<HWND, std::shared_ptr<IconView>>& Views() {
    static auto* views = new std::map<HWND, std::shared_ptr<IconView>>;
    return *views;
}

// Mixes each colour channel by itself and rounds down: 10 percent of black on white gives 255 * 90
// / 100 = 229, or 0xE5E5E5. The percentage must lie between 0 and 100, or a channel would spill
// into its neighbour.
int32_t Blend(int32_t ground, int32_t color, int32_t percent) {
    int32_t mixed = 0;
    for (int shift : {0, 8, 16})
        mixed |= ((ground >> shift & 0xFF) * (100 - percent) + (color >> shift & 0xFF) * percent) / 100
                 << shift;
    return mixed;
}

// Weighs red, green and blue 3 : 6 : 1, so the sum reaches 2550 for white, and greys below 140 are
// dark. kDesktopColor gives 138 + 510 + 120 = 768 and so gets white text.
bool IsDark(int32_t color) {
    return 3 * (color >> 16 & 0xFF) + 6 * (color >> 8 & 0xFF) + (color & 0xFF) < 1400;
}

// Three overlapping rectangles leave out the corners: the outermost row begins 3 pixels in, the
// next two 1 pixel in, and the rest at the edge.
void FillRounded(HPS ps, const RECTL& rect, int32_t color) {
    for (const auto& [dx, dy] : {POINTL{0, 3}, POINTL{1, 1}, POINTL{3, 0}}) {
        RECTL part = rect;
        WinInflateRect(&part, -dx, -dy);
        WinFillRect(ps, &part, color);
    }
}

int32_t WidthOf(HPS ps, std::string_view text) {
    POINTL box[TXTBOX_COUNT] = {};
    GpiQueryTextBox(ps, int32_t(text.size()), text.data(), TXTBOX_COUNT, box);
    return box[TXTBOX_CONCAT].x;
}

// The bytes that fit into a width, up to a line break.
size_t Fitting(HPS ps, std::string_view text, int32_t width) {
    // Advances by whole characters, so that one of several bytes is not cut. The result is 0 if
    // not even the first fits.
    size_t length = 0;
    while (length < text.size() && text[length] != '\n') {
        const size_t longer = length + CharLength(text.substr(length));
        if (WidthOf(ps, text.substr(0, longer)) > width) break;
        length = longer;
    }
    return length;
}

std::pair<std::string, std::string> TwoLines(HPS ps, const std::string& title, int32_t width) {
    size_t length = Fitting(ps, title, width);
    if (length == title.size()) return {title, ""};
    // Breaks at the last gap, unless that leaves the first line too short. If 15 bytes of "Annual
    // report of sales" fit, the gap at 13 gives "Annual report" and "of sales". A space or line
    // break is dropped, but a dot begins the second line, as in "picture" and ".jpeg".
    if (const size_t gap = title.find_last_of(" .\n", length); gap != title.npos && gap > length / 3)
        length = gap;
    std::string rest = OneLine(title.substr(length + (title[length] == ' ' || title[length] == '\n')));
    if (Fitting(ps, rest, width) < rest.size())
        rest = rest.substr(0, Fitting(ps, rest, width - WidthOf(ps, "..."))) + "...";
    return {title.substr(0, length), rest};
}

} // namespace

void IconView::Register() {
    WinRegisterClass(kFolderClass, Procedure, CS_SIZEREDRAW, 0);
    WinRegisterClass(kDesktopClass, Procedure, CS_SIZEREDRAW | CS_FRAME, 0);
}

void IconView::Attach(HWND window, WPObject* object) {
    // This pointer keeps the view alive if Refresh finds that the folder is gone and destroys the
    // window, for WM_DESTROY takes the view out of the map.
    const std::shared_ptr<IconView> view = Views()[window] = std::make_shared<IconView>(window, object);
    object->wpAddToObjUseList({OPEN_CONTENTS, view->frame_});
    view->Refresh();
}

void IconView::TellAll(bool moved) {
    // RefreshSoon only posts a message. A direct Refresh could destroy a window and so erase its
    // entry from the map during this loop.
    for (const auto& [window, view] : Views()) moved ? view->RefreshSoon() : view->Redraw();
}

IconView::IconView(HWND window, WPObject* object)
    : window_(window),
      frame_(WinQueryWindow(window, QW_PARENT) == HWND_DESKTOP ? window : WinQueryWindow(window, QW_PARENT)),
      object_(object), isDesktop_(frame_ == window) {
    if (!isDesktop_)
        bar_ =
            WinCreateWindow(window, WC_SCROLLBAR, "", SBS_VERT, 0, 0, 0, 0, window, HWND_TOP, FID_VERTSCROLL);
}

MRESULT IconView::Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const auto found = Views().find(window);
    if (found == Views().end()) return WinDefWindowProc(window, message, mp1, mp2);
    const std::shared_ptr<IconView> view = found->second;
    return view->Handle(message, mp1, mp2);
}

MRESULT IconView::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    const POINTL at = PointOf(mp1);
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_SIZE: return LayOut(), 0;
    case kMessageRefresh: return Refresh(), 0;
    // Losing the focus needs only a redraw, since PaintItem makes the selection paler without it.
    case WM_SETFOCUS: return mp2 ? RefreshSoon() : Redraw(), 0; // the host may have changed the files
    case WM_VSCROLL: return Scroll(HighWord(mp2)), 0;
    case WM_CLOSE: return Close(), 0;
    case WM_DESTROY:
        object_->wpDeleteFromObjUseList({OPEN_CONTENTS, frame_});
        WinDestroyWindow(menu_);
        Views().erase(window_);
        return 0;
    case WM_ADJUSTWINDOWPOS: // the desktop stays under everything
        if (isDesktop_) AddressOf<SWP>(mp1)->hwndInsertBehind = HWND_BOTTOM;
        break;
    case WM_SYSVALUECHANGED:
        if (isDesktop_)
            WinSetWindowPos(window_, 0, 0, 0, WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN),
                            SWP_MOVE | SWP_SIZE);
        return LayOut(), 0;

    case WM_BUTTON1DOWN: return Press(at, HighWord(mp2)), true;
    case WM_BUTTON2DOWN: return Press(at, 0), true;
    case WM_BUTTON1UP:
        // Press has kept the selection in case a drag should follow. None did if pressed_ is still
        // set, so now this icon alone is selected.
        if (Item* item = ItemAt(at); item && pressed_ && !(HighWord(mp2) & (KC_CTRL | KC_SHIFT)))
            Select(item, 0);
        return pressed_.reset(), true;
    case WM_BUTTON2UP: return pressed_.reset(), true;
    case WM_BUTTON1DBLCLK:
        if (Item* item = ItemAt(at))
            OpenForUser(item->object, HighWord(mp2) & KC_ALT ? OPEN_SETTINGS : OPEN_DEFAULT, frame_);
        return true;
    case WM_MOUSEMOVE:
        // A button may have been released over another window. Without this, a later move would
        // start a drag with no button down.
        if (!((WinGetKeyState(VK_BUTTON1) | WinGetKeyState(VK_BUTTON2)) & 0x8000)) pressed_.reset();
        if (pressed_ && std::max(abs(at.x - pressed_->x), abs(at.y - pressed_->y)) > kMargin) Drag();
        break;
    case WM_CONTEXTMENU: return ShowMenu(ItemAt(at), at), true;
    case WM_COMMAND: return Command(LowWord(mp1)), 0;
    case WM_CHAR:
        if (!(LowWord(mp1) & KC_KEYUP) && Key(LowWord(mp1), HighWord(mp2), char(LowWord(mp2)))) return true;
        break;

    case DM_DRAGOVER: return DragOver(AddressOf<DRAGINFO>(mp1));
    case DM_DRAGLEAVE: return Highlight(nullptr), 0;
    case DM_DROP: return Drop(AddressOf<DRAGINFO>(mp1)), 0;
    }
    return WinDefWindowProc(window_, message, mp1, mp2);
}

void IconView::Close() {
    if (isDesktop_) return ShutDown(window_);
    SWP place;
    if (WinQueryNormalPos(frame_, &place)) StoreViewPlace(object_, {place.x, place.y}, {place.cx, place.cy});
    WinDestroyWindow(frame_);
}

void IconView::RefreshSoon() {
    // Requests that come before the message is handled are merged into one Refresh, which clears
    // the flag.
    if (!std::exchange(refreshWaits_, true)) WinPostMsg(window_, kMessageRefresh, 0, 0);
}

// Folders come first. The desktop keeps the order in which its objects were made, so that a new one
// does not push the others about.
void IconView::Refresh() {
    auto* folder = dynamic_cast<WPFolder*>(object_);
    if (folder && !isDesktop_ && !FileExists(FilePath(folder->wpQueryRealName())))
        return void(WinDestroyWindow(frame_));
    // The items are built anew, so the selection is carried over by object. An object that is no
    // longer shown drops out.
    const std::vector<WPObject*> before = Selection();
    const std::set<WPObject*> selected(before.begin(), before.end());
    items_.clear();
    for (WPObject* object : object_->wpQueryContent())
        if (!(object->wpQueryStyle() & OBJSTYLE_NOTVISIBLE))
            items_.push_back({object, object->wpQueryTitle(), {}, selected.contains(object)});
    refreshWaits_ = false;
    if (folder && !isDesktop_) {
        std::ranges::sort(items_, [](const Item& a, const Item& b) {
            return strcasecmp(a.title.c_str(), b.title.c_str()) < 0;
        });
        // Must be stable, to keep the order by title among the folders and among the rest.
        std::ranges::stable_partition(items_,
                                      [](const Item& item) { return item.object->somIsA("WPFolder"); });
    }
    WinSetWindowText(frame_, OneLine(object_->wpQueryTitle()).c_str());
    LayOut();
}

POINTL IconView::Size() const {
    RECTL rect = {};
    WinQueryWindowRect(window_, &rect);
    return {rect.xRight, rect.yTop};
}

void IconView::LayOut() {
    if (isDesktop_) return PlaceOnDesktop(), Redraw();
    const POINTL size = Size();
    const int32_t barWidth = WinQuerySysValue(SV_CXVSCROLL);
    // Room for the bar is set aside even while it is hidden, so that showing it does not change
    // the columns. A width of 500 with a bar of 20, a margin of 8 and cells of 90 gives 472 / 90 =
    // 5.
    const int32_t columns = std::max(1, (size.x - barWidth - kMargin) / kCellWidth);
    int32_t index = 0;
    for (Item& item : items_) {
        item.corner = {kMargin + index % columns * kCellWidth, kMargin + index / columns * kCellHeight};
        index++;
    }
    // Rounds up to whole rows: 11 icons in 5 columns need (11 + 4) / 5 = 3.
    height_ = 2 * kMargin + (index + columns - 1) / columns * kCellHeight;
    WinSetWindowPos(bar_, 0, size.x - barWidth, 0, barWidth, size.y,
                    SWP_MOVE | SWP_SIZE | (height_ > size.y ? SWP_SHOW : SWP_HIDE));
    ScrollTo(top_);
}

// Icons without a place fill the free cells of the work area, column by column.
void IconView::PlaceOnDesktop() {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    const int32_t screenTop = Size().y;
    const int32_t rows = std::max(1, (area.yTop - area.yBottom - kMargin) / kCellHeight);
    const int32_t cells = rows * std::max(1, (area.xRight - area.xLeft - kMargin) / kCellWidth);
    std::vector<POINTL> taken;
    std::vector<Item*> unplaced;
    for (Item& item : items_) {
        // Stored positions are the lower left corners of cells, counted from the bottom of the
        // screen. They are moved into the work area for display, but what is stored stays as it
        // is. All of them are gathered before the first free cell is sought.
        const std::optional<POINTL> at = static_cast<WPFolder*>(object_)->IconPosition(item.object);
        if (at)
            taken.push_back(
                item.corner = {std::max(area.xLeft, std::min(at->x, area.xRight - kCellWidth)),
                               screenTop - std::min(area.yTop, std::max(at->y, area.yBottom) + kCellHeight)});
        else
            unplaced.push_back(&item);
    }
    int32_t cell = 0;
    for (Item* item : unplaced) {
        const auto overlaps = [&](POINTL other) {
            return abs(other.x - item->corner.x) < kCellWidth && abs(other.y - item->corner.y) < kCellHeight;
        };
        // With 7 rows, cell 9 is column 1, row 2. The counter runs on from icon to icon, so two of
        // them do not get the same cell until all have been used. From the last cell on, overlaps
        // are accepted and the numbers wrap around, so that the loop ends even on a full screen.
        do
            item->corner = {area.xLeft + kMargin + cell % cells / rows * kCellWidth,
                            screenTop - area.yTop + kMargin + cell % rows * kCellHeight};
        while (++cell < cells && std::ranges::any_of(taken, overlaps));
    }
}

void IconView::ScrollTo(int32_t top) {
    const int32_t page = Size().y, last = std::max(0, height_ - page);
    // Callers may pass any position. Content that is shorter than the window stays at 0.
    top_ = std::clamp(top, 0, last);
    if (bar_) SetScrollBar(bar_, top_, last, page);
    Redraw();
}

void IconView::Scroll(uint16_t command) {
    switch (command) {
    case SB_LINEUP: return ScrollTo(top_ - kCellHeight / 3);
    case SB_LINEDOWN: return ScrollTo(top_ + kCellHeight / 3);
    case SB_PAGEUP: return ScrollTo(top_ - Size().y);
    case SB_PAGEDOWN: return ScrollTo(top_ + Size().y);
    case SB_SLIDERTRACK:
    case SB_SLIDERPOSITION: return ScrollTo(int32_t(WinSendMsg(bar_, SBM_QUERYPOS, 0, 0)));
    }
}

RECTL IconView::CellOf(const Item& item) const {
    // In a window 400 high with top_ at 100, a corner at 108 gives 400 + 100 - 108 = 392, which is
    // 8 below the upper edge.
    const int32_t top = Size().y + top_ - item.corner.y;
    return {item.corner.x, top - kCellHeight, item.corner.x + kCellWidth, top};
}

IconView::Item* IconView::ItemAt(POINTL at) {
    const int32_t y = Size().y + top_ - at.y;
    // Searches backwards because Paint draws later items over earlier ones, and icons on the
    // desktop may overlap. As unsigned numbers, negative differences become huge, so one
    // comparison checks both sides. The pointer returned is valid until Refresh rebuilds items_.
    for (auto item = items_.rbegin(); item != items_.rend(); ++item)
        if (uint32_t(at.x - item->corner.x) < kCellWidth && uint32_t(y - item->corner.y) < kCellHeight)
            return &*item;
    return nullptr;
}

IconView::Item* IconView::Current() {
    // current_ is compared here but not followed, so it may name an object that is no longer
    // shown. The result is then null.
    const auto found = std::ranges::find(items_, current_, &Item::object);
    return found == items_.end() ? nullptr : &*found;
}

void IconView::Redraw() { WinInvalidateRect(window_, nullptr, false); }

void IconView::Paint() {
    RECTL stale;
    const HPS ps = WinBeginPaint(window_, &stale);
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    const int32_t ground = BackgroundColor(object_->Record())
                               .value_or(isDesktop_ ? kDesktopColor : WinQuerySysColor(SYSCLR_WINDOW));
    WinFillRect(ps, &stale, ground);
    const int32_t bottom = top_ + Size().y;
    const bool hasFocus = WinQueryFocus() == window_;
    // Skips icons that lie wholly above or below the window, and objects freed since the last
    // Refresh.
    for (const Item& item : items_)
        if (item.corner.y < bottom && item.corner.y + kCellHeight > top_ && !item.object->IsFreed())
            PaintItem(ps, item, ground, hasFocus);
    WinEndPaint(ps);
}

void IconView::PaintItem(HPS ps, const Item& item, int32_t ground, bool hasFocus) {
    RECTL cell = CellOf(item);
    WinInflateRect(&cell, -2, -2);
    const int32_t accent = IsDark(ground) ? kWhite : WinQuerySysColor(SYSCLR_FOCUS);
    // The drop target stands out most, at 35 percent, even if it is selected, too.
    if (item.selected || item.object == dropTarget_)
        FillRounded(ps, cell, Blend(ground, accent, item.object == dropTarget_ ? 35 : hasFocus ? 22 : 10));

    const POINTL icon = {(cell.xLeft + cell.xRight - kIconSize) / 2, cell.yTop - kMargin - kIconSize};
    WinStretchPointer(ps, icon.x, icon.y, kIconSize, kIconSize, item.object->wpQueryIcon());
    static const HPOINTER shadowMark = WinLoadPointer(ShellModule(), kIconShadowMark);
    if (item.object->somIsA("WPShadow")) WinDrawPointer(ps, icon.x - 4, icon.y - 2, shadowMark);

    FONTMETRICS font;
    GpiQueryFontMetrics(ps, &font);
    const int32_t color = IsDark(ground) ? kWhite : WinQuerySysColor(SYSCLR_WINDOWTEXT);
    const auto [first, second] = TwoLines(ps, item.title, cell.xRight - cell.xLeft - 4);
    int32_t top = icon.y - 2;
    // The lines overlap by one pixel. WinDrawText does not erase the ground here, so the second
    // line does not cut off the first.
    for (const std::string& line : {first, second}) {
        RECTL rect = {cell.xLeft, top - font.lMaxBaselineExt, cell.xRight, top};
        WinDrawText(ps, -1, line.c_str(), &rect, color, ground, DT_CENTER);
        top -= font.lMaxBaselineExt - 1;
    }
}

} // namespace platform::desktop
