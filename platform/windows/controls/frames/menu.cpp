// Open menus. The outermost menu gets all keys and pointer messages, and controls its open submenus.
#include "platform/windows/controls/frames/menu.h"

#include "platform/windows/controls/frames/menu_items.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/desk.h"

#include <algorithm>

namespace platform {

namespace {

constexpr uint32_t kOpenTimer = 1, kScrollTimer = 2;
constexpr uint32_t kOpenTime = 180, kScrollTime = 40; // milliseconds

void TakeKeys(HWND window, bool take) {
    Lock lock(TheDesk().mutex);
    if (take)
        TheDesk().keys = window;
    else if (TheDesk().keys == window)
        TheDesk().keys = 0;
}

class Menu : public MenuItems {
public:
    using MenuItems::MenuItems;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;
    bool PopUp(HWND owner, POINTL at, uint32_t id);

private:
    using Level = std::shared_ptr<MenuItems>;
    Level At(size_t depth) {
        return depth == 0 ? ObjectOf<MenuItems>(window) : ObjectOf<MenuItems>(open_[depth - 1]);
    }
    size_t Deepest() const { return open_.size(); }

    void Start();
    void End();
    void CloseTo(size_t depth);
    void Select(size_t depth, int item);
    void Open(size_t depth, bool first);
    void Choose(size_t depth, bool byPointer);
    void Key(MPARAM mp1, MPARAM mp2);
    void ToNeighbor(int step);
    bool Under(size_t* depth, int* item);
    void Point(uint32_t message);
    void Tick(MPARAM timer);
    HWND Hears() const { return owner_ ? owner_ : Owner(); }

    bool active_ = false, moved_ = false, pressedOpen_ = false;
    POINTL from_ = {}; // where the pointer was when the menu opened
    HWND owner_ = 0;   // the owner of a pop-up menu
    std::vector<HWND> open_;
};

void ShowMenu(HWND menu, const RECTL& place) {
    WinSetParent(menu, HWND_DESKTOP, false);
    WinSetWindowPos(menu, HWND_TOP, place.xLeft, place.yBottom, place.xRight - place.xLeft,
                    place.yTop - place.yBottom, SWP_MOVE | SWP_SIZE | SWP_ZORDER | SWP_SHOW);
    WinUpdateWindow(menu);
}

void HideMenu(HWND menu) {
    if (!WinIsWindow(menu)) return;
    WinShowWindow(menu, false);
    WinSetParent(menu, HWND_OBJECT, false);
}

// Returns the rectangle for a menu that opens below `box` or, if `below` is false, to the right of `box`. If
// there is not enough room there, the menu is moved. Both rectangles are in coordinates of the screen.
RECTL PlaceBeside(MenuItems& menu, const RECTL& box, bool below) {
    int32_t width = WinQuerySysValue(SV_CXSCREEN), height = WinQuerySysValue(SV_CYSCREEN);
    POINTL size = menu.Arrange(0);
    int32_t under = box.yBottom, over = height - box.yTop;
    if (below && size.y > under && size.y > over) size.y = std::max(under, over); // the menu can be scrolled
    size.y = std::min(size.y, height);
    int32_t x = below ? box.xLeft : box.xRight, top = below ? box.yBottom : box.yTop;
    if (x + size.x > width) x = below ? width - size.x : box.xLeft - size.x;
    if (top - size.y < 0) top = below && box.yTop + size.y <= height ? box.yTop + size.y : size.y;
    x = std::max(x, 0);
    return {x, top - size.y, x + size.x, top};
}

// --- Opening and closing ----------------------------------------------------------------------

void Menu::Start() {
    if (active_) return;
    active_ = true, moved_ = false;
    WinQueryPointerPos(&from_);
    WinSetCapture(window);
    TakeKeys(window, true);
}

void Menu::CloseTo(size_t depth) {
    while (open_.size() > depth) {
        HWND menu = open_.back();
        open_.pop_back();
        HideMenu(menu);
        if (auto object = ObjectOf<MenuItems>(menu)) object->selected = -1, object->scrolled = 0;
    }
}

void Menu::End() {
    if (!std::exchange(active_, false)) return;
    CloseTo(0);
    WinStopTimer(window, kOpenTimer);
    WinStopTimer(window, kScrollTimer);
    TakeKeys(window, false);
    if (WinQueryCapture() == window) WinSetCapture(0);
    MenuItems::Select(-1);
    HWND owner = Hears();
    if (!Bar()) HideMenu(window);
    owner_ = 0;
    if (owner) WinSendMsg(owner, WM_MENUEND, MPARAM(Id()), MPARAM(window));
}

void Menu::Select(size_t depth, int item) {
    Level menu = At(depth);
    if (!menu || menu->selected == item) return;
    CloseTo(depth);
    menu->Select(item);
    HWND owner = Hears();
    if (item >= 0 && owner)
        WinSendMsg(owner, WM_MENUSELECT, Words(menu->items[size_t(item)].record.id, 0), MPARAM(menu->window));
}

// Opens the submenu of the selected item. If `first` is true, its first item is selected.
void Menu::Open(size_t depth, bool first) {
    Level menu = At(depth);
    WinStopTimer(window, kOpenTimer);
    if (!menu || !menu->CanChoose(menu->selected)) return;
    const MENUITEM record = menu->items[size_t(menu->selected)].record;
    if (!(record.afStyle & MIS_SUBMENU) || !WinIsWindow(record.hwndSubMenu)) return;
    if (open_.size() > depth) {
        if (first && open_.size() == depth + 1) Select(depth + 1, At(depth + 1)->Next(-1, 1));
        return;
    }
    // The owner may change the items while it handles this message, so the selection is checked again
    // afterwards.
    WinSendMsg(menu->window, WM_INITMENU, record.id, MPARAM(record.hwndSubMenu));
    auto submenu = ObjectOf<MenuItems>(record.hwndSubMenu);
    if (!submenu || !active_ || menu->selected < 0 || size_t(menu->selected) >= menu->items.size()) return;
    RECTL box = menu->PlaceOf(menu->selected);
    POINTL corner = {0, 0};
    WinMapWindowPoints(menu->window, HWND_DESKTOP, &corner, 1);
    WinOffsetRect(&box, corner.x, corner.y);
    if (!menu->Bar()) box.yTop += 5, box.xRight -= 2, box.xLeft += 2;
    open_.push_back(record.hwndSubMenu);
    submenu->selected = first ? submenu->Next(-1, 1) : -1;
    submenu->scrolled = 0;
    ShowMenu(record.hwndSubMenu, PlaceBeside(*submenu, box, menu->Bar()));
    if (submenu->selected >= 0 && Hears())
        WinSendMsg(Hears(), WM_MENUSELECT, Words(submenu->items[size_t(submenu->selected)].record.id, 0),
                   MPARAM(submenu->window));
}

void Menu::Choose(size_t depth, bool byPointer) {
    Level menu = At(depth);
    if (!menu || !menu->CanChoose(menu->selected)) return;
    const MENUITEM record = menu->items[size_t(menu->selected)].record;
    if (record.afStyle & MIS_SUBMENU) return Open(depth, !byPointer);
    HWND owner = Hears(), from = menu->window;
    End();
    if (!owner) return;
    uint32_t message = WM_COMMAND;
    if (record.afStyle & (MIS_SYSCOMMAND | MIS_HELP))
        message = record.afStyle & MIS_HELP ? WM_HELP : WM_SYSCOMMAND;
    WinSendMsg(owner, WM_MENUSELECT, Words(record.id, 1), MPARAM(from));
    WinPostMsg(owner, message, record.id, Words(CMDSRC_MENU, byPointer));
}

bool Menu::PopUp(HWND owner, POINTL at, uint32_t id) {
    if (active_ || items.empty()) return false;
    owner_ = owner;
    WinSendMsg(owner, WM_INITMENU, MPARAM(Id()), MPARAM(window));
    if (items.empty()) return false;
    selected = -1, scrolled = 0;
    for (size_t i = 0; id && i < items.size(); i++)
        if (items[i].record.id == id) selected = int(i);
    // The menu opens a little beside the pointer, so that the pointer is not on an item yet.
    ShowMenu(window, PlaceBeside(*this, {at.x + 1, at.y, at.x + 1, at.y}, true));
    Start();
    return true;
}

// --- Keys -------------------------------------------------------------------------------------

void Menu::ToNeighbor(int step) {
    bool open = !open_.empty();
    Select(0, Next(selected, step));
    if (open) Open(0, true);
}

void Menu::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (flags & KC_KEYUP) return;
    size_t depth = Deepest();
    Level menu = At(depth);
    if (!menu) return End();
    bool bar = menu->Bar();
    if (flags & KC_VIRTUALKEY) {
        switch (key) {
        case VK_UP:
        case VK_DOWN:
            if (bar) return Open(0, true);
            return Select(depth, menu->Next(menu->selected, key == VK_UP ? -1 : 1));
        case VK_HOME:
        case VK_PAGEUP: return Select(depth, menu->Next(-1, 1));
        case VK_END:
        case VK_PAGEDOWN: return Select(depth, menu->Next(0, -1));
        case VK_RIGHT:
            if (!bar && menu->CanChoose(menu->selected) &&
                menu->items[size_t(menu->selected)].record.afStyle & MIS_SUBMENU)
                return Open(depth, true);
            if (Bar()) ToNeighbor(1);
            return;
        case VK_LEFT:
            if (depth > 1 || (depth == 1 && !Bar())) return CloseTo(depth - 1);
            if (Bar()) ToNeighbor(-1);
            return;
        case VK_ESC: return depth > size_t(Bar()) ? CloseTo(depth - 1) : End();
        case VK_ALT:
        case VK_F10:
        case VK_TAB: return End();
        case VK_NEWLINE:
        case VK_ENTER:
        case VK_SPACE: return Choose(depth, false);
        }
        return;
    }
    // A shortcut with Ctrl closes the menu, and then works as usual.
    if ((flags & (KC_CTRL | KC_ALT)) == KC_CTRL) {
        End();
        const HWND focus = WinQueryFocus();
        QMSG press = {focus, WM_CHAR, mp1, mp2, 0, {}}, command = press;
        if (WinSendMsg(focus, WM_TRANSLATEACCEL, MPARAM(&press), MPARAM(&command))) press = command;
        return void(WinPostMsg(press.hwnd, press.msg, press.mp1, press.mp2));
    }
    int item = menu->WithLetter(LetterOf(mp2));
    if (item < 0) return void(WinAlarm(WA_WARNING));
    Select(depth, item);
    Choose(depth, false);
}

// --- Pointer ----------------------------------------------------------------------------------

// Finds the open menu and the item under the pointer. Returns false if there is no menu.
bool Menu::Under(size_t* depth, int* item) {
    POINTL pointer;
    WinQueryPointerPos(&pointer);
    for (*depth = Deepest() + 1; (*depth)-- > 0;) {
        Level menu = At(*depth);
        if (!menu) continue;
        POINTL at = pointer;
        WinMapWindowPoints(HWND_DESKTOP, menu->window, &at, 1);
        RECTL rect;
        WinQueryWindowRect(menu->window, &rect);
        if (!WinPtInRect(&rect, &at)) continue;
        *item = menu->ItemAt(at);
        return true;
    }
    return false;
}

void Menu::Point(uint32_t message) {
    POINTL pointer;
    WinQueryPointerPos(&pointer);
    bool press = message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK || message == WM_BUTTON2DOWN;
    bool release = message == WM_BUTTON1UP || message == WM_BUTTON2UP;
    moved_ |= press || WinIsDrag(from_, pointer);
    size_t depth = 0;
    int item = -1;
    bool inside = Under(&depth, &item);
    if (message == WM_MOUSEMOVE) {
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        if (!inside || !moved_ || (item < 0 && depth < Deepest())) return;
        Level menu = At(depth);
        // If the pointer returns from a submenu to the item that has opened it, the submenu remains open.
        if (item == menu->selected || (menu->Bar() && item < 0)) return;
        bool wasOpen = depth == 0 && menu->Bar() && !open_.empty();
        Select(depth, item);
        if (wasOpen)
            Open(0, false);
        else if (!menu->Bar())
            WinStartTimer(window, kOpenTimer, kOpenTime), WinStartTimer(window, kScrollTimer, kScrollTime);
        return;
    }
    if (press) {
        if (!inside) return End();
        Level menu = At(depth);
        bool title = menu->Bar() && item >= 0;
        if (menu->Bar() && item < 0) return End();
        pressedOpen_ = title && item == menu->selected && !open_.empty();
        Select(depth, item);
        if (title) Open(0, false);
        if (title && !(items[size_t(item)].record.afStyle & MIS_SUBMENU)) moved_ = true;
        return;
    }
    if (!release || !inside || item < 0 || !moved_) return;
    Level menu = At(depth);
    if (menu->Bar() && std::exchange(pressedOpen_, false)) return End();
    if (item == menu->selected) Choose(depth, true);
}

void Menu::Tick(MPARAM timer) {
    size_t depth = 0;
    int item = -1;
    bool inside = active_ && Under(&depth, &item);
    if (timer == kOpenTimer) {
        WinStopTimer(window, kOpenTimer);
        if (inside && item >= 0 && item == At(depth)->selected) Open(depth, false);
        return;
    }
    // A long menu scrolls while the pointer is at its upper or lower end.
    Level menu = inside ? At(depth) : nullptr;
    if (!menu || menu->Bar()) return void(WinStopTimer(window, kScrollTimer));
    POINTL at;
    WinQueryPointerPos(&at);
    WinMapWindowPoints(HWND_DESKTOP, menu->window, &at, 1);
    RECTL rect;
    WinQueryWindowRect(menu->window, &rect);
    constexpr int32_t edge = 18, step = 12;
    if (at.y >= rect.yTop - edge) menu->ScrollBy(-step);
    if (at.y < edge) menu->ScrollBy(step);
}

MRESULT Menu::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_MOUSEMOVE:
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
    case WM_BUTTON1UP:
    case WM_BUTTON2DOWN:
    case WM_BUTTON2UP:
        if (!active_ && Bar() && (message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK)) {
            if (ItemAt(PointOf(mp1)) < 0) return 1;
            Start();
        }
        if (active_)
            Point(message);
        else
            WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        return 1;
    // The first click of a double click has opened this menu. The second one must not choose an item.
    case WM_BUTTON2DBLCLK:
        moved_ = false;
        WinQueryPointerPos(&from_);
        return 1;
    case WM_CHAR:
        if (!active_) break;
        Key(mp1, mp2);
        return 1;
    case WM_TIMER: return Tick(mp1), 0;
    case WM_VSCROLL:
        if (Bar()) break;
        ScrollBy(HighWord(mp2) == SB_LINEUP ? -12 : 12);
        return 1;
    // The owner of the outermost menu gets the notifications of its submenus.
    case WM_INITMENU:
    case WM_MENUSELECT:
    case WM_MENUEND:
    case WM_COMMAND:
    case WM_SYSCOMMAND: return Hears() && Hears() != HWND_OBJECT ? WinSendMsg(Hears(), message, mp1, mp2) : 0;
    case WM_DESTROY: End(); break;
    case MM_STARTMENUMODE: {
        if (active_ || items.empty() || !Enabled() || !WinIsWindowVisible(window)) return 0;
        // If this program was busy, it handles this key late, and the user may already be typing in another
        // window. An open menu would take over what the user types there, so the menu is not opened. Keys
        // that were typed for the menu are discarded, because the frame would take them for text.
        if (const HWND frame = WinQueryWindow(window, QW_PARENT); !LooksActive(frame)) {
            QMSG key;
            while (WinPeekMsg(&key, frame, WM_CHAR, WM_CHAR, PM_REMOVE)) continue;
            return 0;
        }
        int item = mp1 ? WithLetter(char32_t(mp1)) : Next(-1, 1);
        if (item < 0) return 0;
        Start();
        Select(0, item);
        if (mp1) Choose(0, false);
        return 1;
    }
    case WM_CANCELMODE:
    case MM_ENDMENUMODE: End(); return 1;
    }
    return MenuItems::Handle(message, mp1, mp2);
}

} // namespace

MRESULT MenuProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Menu>(window, message, mp1, mp2);
}

} // namespace platform

using namespace platform;

bool WinPopupMenu(HWND parent, HWND owner, HWND menu, int32_t x, int32_t y, uint32_t id, uint32_t options) {
    auto object = IsOfClass(menu, WC_MENU) ? ObjectOf<Menu>(menu) : nullptr;
    if (!object || object->Bar()) return Fail(PMERR_INVALID_PARAMETER);
    POINTL at = {x, y};
    WinMapWindowPoints(parent, HWND_DESKTOP, &at, 1);
    return object->PopUp(owner, at, options & PU_SELECTITEM ? id : 0);
}
