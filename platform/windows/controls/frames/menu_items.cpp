/*
 * Keeps the items of one menu, lays them out, draws them, and answers the messages with which
 * programs edit them. Arrange gives each item a place measured downwards from the top of the
 * contents, and PlaceOf turns that into window coordinates, which painting, hit tests and
 * selection share. So Arrange has to run after a change to the items or the width, before those
 * places are used. The Menu class builds on this with opening, keys and pointer handling, and
 * moves the state through Select and ScrollBy.
 */
#include "platform/windows/controls/frames/menu_items.h"

#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

// The widths of the empty space on the left of the titles, between titles and shortcuts, and on the right of
// the shortcuts.
constexpr int32_t kMarks = 28, kGap = 28, kArrowRoom = 24;
// kEdge is the border above, below and beside the items of a pull-down menu; kScrollArea is the
// height of the strip that holds a scroll arrow.
constexpr int32_t kBarMargin = 10, kEdge = 5, kSeparator = 9, kScrollArea = 18;

struct Texts {
    std::string title, shortcut;
};
// Cuts at the first tab: "~Open...\tCtrl+O" gives "~Open..." and "Ctrl+O". Without a tab, the test
// for npos is needed, because npos + 1 is 0 and the whole text would be repeated as the shortcut.
Texts Split(const std::string& text) {
    size_t tab = text.find('\t');
    return {text.substr(0, tab), tab == text.npos ? "" : text.substr(tab + 1)};
}

} // namespace

// Stores the place of each item and returns the size that the menu needs. Only the system menu and
// bars use `width`; a pull-down menu finds its own width. In the stored places yBottom is the
// upper edge and yTop the lower one, since y grows downwards here.
POINTL MenuItems::Arrange(int32_t width) {
    TextSize size(window);
    if (Id() == FID_SYSMENU) {
        for (Item& item : items) item.place = {0, 0, width, Rect().yTop};
        return {width, Rect().yTop};
    }
    if (Bar()) {
        int32_t x = 0, line = size.height + 2 * kGrid + 2, y = 0;
        for (Item& item : items) {
            int32_t room = size.Width(WithoutMnemonic(item.text)) + 2 * kBarMargin;
            // An item that does not fit starts a new line. The test x > 0 keeps an item that is
            // wider than the whole bar from leaving an empty line above it.
            if (x > 0 && x + room > width) x = 0, y += line;
            item.place = {x, y, x + room, y + line};
            x += room;
        }
        return {width, y + line};
    }
    int32_t row = size.height + 2 * kGrid, y = kEdge, title = 0, shortcut = 0;
    for (Item& item : items) {
        bool line = item.record.afStyle & MIS_SEPARATOR;
        item.place = {kEdge, y, 0, y + (line ? kSeparator : row)};
        y = item.place.yTop;
        Texts texts = Split(item.text);
        title = std::max(title, size.Width(WithoutMnemonic(texts.title)));
        shortcut = std::max(shortcut, size.Width(texts.shortcut));
    }
    // From here shortcuts_ is the right end of the shortcuts. With a title of 40 and no shortcuts
    // it is 5 + 28 + 40 = 73, which needs a width of 102. The minimum of 120 applies, so
    // shortcuts_ moves to 120 - 24 - 5 = 91, and the shortcuts stay next to the room for the
    // arrow.
    shortcuts_ = kEdge + kMarks + title + (shortcut ? kGap + shortcut : 0);
    int32_t wide = std::max(shortcuts_ + kArrowRoom + kEdge, 120);
    shortcuts_ = wide - kArrowRoom - kEdge;
    for (Item& item : items) item.place.xRight = wide - kEdge;
    contents_ = y + kEdge;
    return {wide, contents_};
}

// Flips a stored place into window coordinates, where y grows upwards. In a window 100 high that
// is scrolled by 10, an item stored at 25 to 45 lies between 65 and 85. `item` must be a valid
// index.
RECTL MenuItems::PlaceOf(int item) const {
    const RECTL& place = items[size_t(item)].place;
    int32_t top = Rect().yTop + scrolled;
    return {place.xLeft, top - place.yTop, place.xRight, top - place.yBottom};
}

int MenuItems::ItemAt(POINTL at) const {
    RECTL rect = Rect();
    // Items that are scrolled out of view still have places outside the window, so a point out
    // there must be rejected first.
    if (!WinPtInRect(&rect, &at)) return -1;
    for (size_t i = 0; i < items.size(); i++)
        if (RECTL place = PlaceOf(int(i)); WinPtInRect(&place, &at)) return int(i);
    return -1;
}

// Accepts any number, including -1 for no selection, so callers can pass `selected` unchecked.
bool MenuItems::CanChoose(int item) const {
    return item >= 0 && size_t(item) < items.size() &&
           !(items[size_t(item)].record.afAttribute & MIA_DISABLED) &&
           !(items[size_t(item)].record.afStyle & MIS_SEPARATOR);
}

// Steps through the items, wrapping at both ends, and skips separators but not disabled items.
// Returns -1 if there is nothing to stop at; an empty menu never reaches the division by `count`.
int MenuItems::Next(int from, int step) const {
    int count = int(items.size());
    // With no selection, a step back starts from 0 so that it wraps to the last item. From -1 it
    // would land on the one before: with 5 items, (-1 - 1 + 5) % 5 is 3, not 4.
    for (int i = 0, at = from < 0 && step < 0 ? 0 : from; i < count; i++) {
        at = (at + step + count) % count;
        if (!(items[size_t(at)].record.afStyle & MIS_SEPARATOR)) return at;
    }
    return -1;
}

// Marked letters go first, so an item that merely begins with the letter cannot hide one that has
// it as its mnemonic. Among equals the first item wins, and it may be a disabled one.
int MenuItems::WithLetter(char32_t letter) const {
    if (!letter) return -1;
    for (size_t i = 0; i < items.size(); i++)
        if (MnemonicOf(items[i].text) == letter) return int(i);
    // The user can choose an item without a mnemonic by its first letter.
    for (size_t i = 0; i < items.size(); i++)
        if (items[i].text.find('~') == items[i].text.npos && MnemonicOf("~" + items[i].text) == letter)
            return int(i);
    return -1;
}

void MenuItems::Select(int item) {
    if (item == selected) return;
    // The list holds the old selection and then the new one, so both get redrawn. The old index is
    // checked because it can be -1.
    for (int changed : {std::exchange(selected, item), item}) {
        if (changed < 0 || size_t(changed) >= items.size()) continue;
        RECTL place = PlaceOf(changed);
        WinInvalidateRect(window, &place, false);
    }
    if (item >= 0 && !Bar()) {
        RECTL place = PlaceOf(item);
        // An end with hidden items is covered by an arrow strip, so the item must stay 18 away
        // from it, otherwise 5. For example, if the window is 100 high, more follows below, and
        // the item spans -10 to 10, then `under` is 18 + 10 = 28, and scrolling by 28 lifts it
        // just above the strip.
        int32_t over = place.yTop - (Rect().yTop - (scrolled > 0 ? kScrollArea : kEdge));
        int32_t under = (scrolled + Rect().yTop < contents_ ? kScrollArea : kEdge) - place.yBottom;
        if (over > 0) ScrollBy(-over);
        if (under > 0) ScrollBy(under);
    }
    WinUpdateWindow(window);
}

// Positive values reveal later items. The result stays between 0 and the hidden height: contents
// of 300 in a window of 100 scroll at most by 200. At a limit nothing changes, and nothing is
// redrawn.
void MenuItems::ScrollBy(int32_t pixels) {
    int32_t to = std::clamp(scrolled + pixels, 0, std::max(0, contents_ - Rect().yTop));
    if (std::exchange(scrolled, to) == to) return;
    Redraw();
    WinUpdateWindow(window);
}

// Draws the icon of the frame. A click on this icon opens the system menu.
void MenuItems::PaintIcon(Painter& on) {
    HWND frame = WinQueryWindow(window, QW_PARENT);
    bool active = LooksActive(frame);
    on.Fill(on.rect, selected >= 0 ? SYSCLR_BUTTONPRESSED : active ? SYSCLR_TITLE : SYSCLR_RESTINGTITLE);
    int32_t x = (on.rect.xRight - 16) / 2, y = (on.rect.yTop - 16) / 2;
    if (auto icon = HPOINTER(WinSendMsg(frame, WM_QUERYICON, 0, 0))) {
        WinStretchPointer(on.ps, x, y, 16, 16, icon);
        return;
    }
    // Without an icon, a small window with a title strip is drawn in its place.
    int32_t ink = active ? SYSCLR_FOCUS : SYSCLR_BUTTONDARK;
    on.Box({x + 1, y + 2, x + 15, y + 14}, SYSCLR_WINDOW, ink, 1, 2);
    on.Fill({x + 2, y + 10, x + 14, y + 13}, ink);
}

void MenuItems::Paint() {
    Painter on(window);
    if (Id() == FID_SYSMENU) return PaintIcon(on);
    TextSize size(window);
    bool bar = Bar(), enabled = Enabled();
    if (bar)
        on.Fill(on.rect, SYSCLR_DIALOGBACKGROUND);
    else
        on.Box(on.rect, SYSCLR_MENU, SYSCLR_FIELDBORDER, 1, 0);
    for (size_t i = 0; i < items.size(); i++) {
        const MENUITEM& record = items[i].record;
        RECTL place = PlaceOf(int(i));
        // Items entirely outside the area to be repainted are skipped.
        if (place.yTop <= on.stale.yBottom || place.yBottom >= on.stale.yTop) continue;
        if (record.afStyle & MIS_SEPARATOR) {
            int32_t middle = (place.yBottom + place.yTop) / 2;
            on.Line({place.xLeft + kMarks, middle, place.xRight - kGrid, middle + 1}, SYSCLR_LINE);
            continue;
        }
        bool selected_ = int(i) == selected, disabled = record.afAttribute & MIA_DISABLED || !enabled;
        int32_t ink = disabled ? int32_t(SYSCLR_DISABLEDTEXT)
                               : ColorOf(window, PP_FOREGROUNDCOLOR, false, SYSCLR_WINDOWTEXT);
        if (selected_) {
            RECTL box = place;
            if (bar) WinInflateRect(&box, -1, -2);
            // A disabled item can be selected with the keys, so it gets a fill too, but keeps its
            // grey text.
            int32_t fill = bar || disabled ? SYSCLR_BUTTONPRESSED : SYSCLR_HILITEBACKGROUND;
            on.Box(box, fill, fill, 1, 3);
            if (!bar && !disabled) ink = SYSCLR_HILITEFOREGROUND;
        }
        if (bar) {
            on.Text(place, items[i].text, ink, DT_CENTER | DT_VCENTER | DT_MNEMONIC);
            continue;
        }
        Texts texts = Split(items[i].text);
        // Title and shortcut share one rectangle, aligned left and right. They do not collide
        // because Arrange added up the widest of each.
        on.Text({place.xLeft + kMarks, place.yBottom, shortcuts_, place.yTop}, texts.title, ink,
                DT_VCENTER | DT_MNEMONIC);
        int32_t faint = selected_ || disabled ? ink : int32_t(SYSCLR_FAINTTEXT);
        if (!texts.shortcut.empty())
            on.Text({place.xLeft + kMarks, place.yBottom, shortcuts_, place.yTop}, texts.shortcut, faint,
                    DT_RIGHT | DT_VCENTER);
        if (record.afAttribute & MIA_CHECKED)
            on.CheckMark({place.xLeft, place.yBottom, place.xLeft + kMarks, place.yTop}, ink);
        if (record.afStyle & MIS_SUBMENU)
            on.ArrowHead({place.xRight - kArrowRoom, place.yBottom, place.xRight, place.yTop}, Arrow::Right,
                         faint);
    }
    if (bar) return;
    // Arrows show at which end more items are hidden.
    for (int up = 0; up < 2; up++) {
        // The strips are drawn after the items because they must cover those that are partly
        // scrolled out.
        if (up ? scrolled <= 0 : scrolled + on.rect.yTop >= contents_) continue;
        RECTL area = {1, up ? on.rect.yTop - kScrollArea : 1, on.rect.xRight - 1,
                      up ? on.rect.yTop - 1 : kScrollArea};
        on.Fill(area, SYSCLR_MENU);
        on.ArrowHead(area, up ? Arrow::Up : Arrow::Down, SYSCLR_WINDOWTEXT);
    }
}

// --- The messages that programs send --------------------------------------------------------

MenuItems* MenuItems::Find(uint16_t id, bool inside, size_t* at) {
    for (*at = 0; *at < items.size(); ++*at)
        if (items[*at].record.id == id) return this;
    for (size_t i = 0; inside && i < items.size(); i++)
        if (auto menu =
                items[i].record.hwndSubMenu ? ObjectOf<MenuItems>(items[i].record.hwndSubMenu) : nullptr)
            if (MenuItems* found = menu->Find(id, true, at)) return found;
    return nullptr;
}

// A bar is visible all the time and needs its new layout at once. A pull-down menu is arranged
// when it is about to open.
void MenuItems::Changed() {
    if (Bar()) Arrange(std::max(Rect().xRight, 1));
    Redraw();
}

// If the item is not found, the result is the count of this menu; otherwise it is that of the menu
// that held the item.
MRESULT MenuItems::Take(MPARAM id, bool destroy) {
    size_t at;
    MenuItems* menu = Find(LowWord(id), HighWord(id), &at);
    if (!menu) return MRESULT(items.size());
    // The handle is saved first, because the erasure discards the record. The selection is
    // dropped, as its index may now mean another item.
    HWND submenu = menu->items[at].record.hwndSubMenu;
    menu->items.erase(menu->items.begin() + ptrdiff_t(at));
    menu->selected = -1;
    menu->Changed();
    MRESULT left = MRESULT(menu->items.size());
    if (submenu && destroy)
        WinDestroyWindow(submenu);
    else if (submenu)
        WinSetOwner(submenu, 0);
    return left;
}

MRESULT MenuItems::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    size_t at = 0;
    MenuItems* menu = nullptr;
    // Looks up the item once for all messages that name one, so the cases below can use `menu` and
    // `at` unchecked. This relies on the numeric order of the MM_ values.
    if (message >= MM_QUERYITEM && message <= MM_ITEMPOSITIONFROMID && message != MM_QUERYITEMCOUNT) {
        // For MM_QUERYITEMTEXT the upper word is the size of the buffer, which leaves no room for
        // the flag, so submenus are always searched.
        bool inside = message == MM_QUERYITEMTEXT || HighWord(mp1);
        menu = Find(LowWord(mp1), inside, &at);
        if (!menu) return message == MM_ITEMPOSITIONFROMID ? MRESULT(MIT_NONE) : 0;
    }
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: Redraw(); return 0;
    case WM_PRESPARAMCHANGED:
    case WM_SIZE: Changed(); return 0;
    case MM_INSERTITEM: {
        MENUITEM record = *AddressOf<const MENUITEM>(mp1);
        const char* text = AddressOf<const char>(mp2);
        // Any negative position means the end, and one that is too large is reduced to the end.
        size_t place = record.iPosition < 0 ? items.size() : std::min(size_t(record.iPosition), items.size());
        if (record.hwndSubMenu) {
            record.afStyle |= MIS_SUBMENU;
            WinSetOwner(record.hwndSubMenu, window);
        }
        items.insert(items.begin() + ptrdiff_t(place), Item{record, text ? text : ""});
        Changed();
        return MRESULT(place);
    }
    case MM_DELETEITEM: return Take(mp1, true);
    case MM_REMOVEITEM: return Take(mp1, false);
    case MM_QUERYITEMCOUNT: return MRESULT(items.size());
    case MM_QUERYITEM:
        *AddressOf<MENUITEM>(mp2) = menu->items[at].record;
        // The stored position is the one requested at insertion, perhaps MIT_END, so the current
        // index replaces it.
        AddressOf<MENUITEM>(mp2)->iPosition = int16_t(at);
        return 1;
    case MM_QUERYITEMTEXT: return CopyText(menu->items[at].text, AddressOf<char>(mp2), HighWord(mp1));
    case MM_SETITEMTEXT:
        menu->items[at].text = AddressOf<const char>(mp2);
        menu->Changed();
        return 1;
    case MM_SETITEMATTR: {
        uint16_t& now = menu->items[at].record.afAttribute;
        // The lower word of mp2 selects the bits and the upper word gives their values. With
        // 0x4000 set now, a mask of 0x2000 and a value of 0x2000 give 0x6000; a value of 0 would
        // leave 0x4000.
        uint16_t wanted = uint16_t((now & ~LowWord(mp2)) | (HighWord(mp2) & LowWord(mp2)));
        if (std::exchange(now, wanted) != wanted) menu->Redraw();
        return 1;
    }
    case MM_QUERYITEMATTR: return menu->items[at].record.afAttribute & LowWord(mp2);
    case MM_ITEMPOSITIONFROMID: return MRESULT(at);
    case MM_ITEMIDFROMPOSITION:
        return mp1 >= 0 && size_t(mp1) < items.size() ? MRESULT(items[size_t(mp1)].record.id)
                                                      : MRESULT(MIT_NONE);
    }
    return Default(message, mp1, mp2);
}

void AddMenuItem(HWND menu, uint32_t id, const char* text, uint16_t style, uint16_t attributes,
                 HWND submenu) {
    // The record can be a local variable, because the message is handled before WinSendMsg returns
    // and the menu keeps a copy.
    MENUITEM item = {MIT_END, style, attributes, uint16_t(id), submenu, 0};
    WinSendMsg(menu, MM_INSERTITEM, WordOf(&item), WordOf(text));
}

// Also stores the places of the items for this width, as a side effect of Arrange. Returns 0 if
// the window has no menu object.
int32_t MenuBarHeight(HWND bar, int32_t width) {
    auto menu = ObjectOf<MenuItems>(bar);
    return menu ? menu->Arrange(std::max(width, 1)).y : 0;
}

} // namespace platform
