// The window of a menu, and its input. The innermost open menu has the focus and has captured the mouse. It
// passes mouse input on to its parent menus or to other windows.
#include "desktop/traybar/menu/popup_menu.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/library.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <utility>

namespace traybar {

namespace {

constexpr char kClassName[] = "TrayDockMenu";
constexpr uint32_t kWindowId = 0x6667;
constexpr uint32_t WMU_MENUCOMMAND = 0x3710; // a WM_COMMAND that is handled later
constexpr int32_t kHoverTime = 500;

void PassClickOn(POINTL at, uint32_t message) {
    const HWND under = WinWindowFromPoint(HWND_DESKTOP, &at, true);
    if (!under || under == HWND_DESKTOP || !WinIsWindowEnabled(under)) return;
    WinSetActiveWindow(under);
    WinMapWindowPoints(HWND_DESKTOP, under, &at, 1);
    WinPostMsg(under, message, Words(at.x, at.y), 0);
}

} // namespace

void PopupMenu::CreateWindow() {
    WinRegisterClass(kClassName, PopupMenuWndProc, 0, 0);
    hwnd_ = WinCreateWindow(HWND_DESKTOP, kClassName, "", WS_CLIPSIBLINGS | WS_SAVEBITS, 0, 0, 0, 0, 0,
                            HWND_TOP, kWindowId);
    SetBarFont(hwnd_);
    WinSetWindowPtr(hwnd_, QWL_USER, this);
}

MRESULT PopupMenu::PopupMenuWndProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto* menu = static_cast<PopupMenu*>(WinQueryWindowPtr(window, QWL_USER));
    const bool handled = menu && Guarded(true, [&] { return menu->Handle(message, mp1, mp2); });
    return handled ? true : WinDefWindowProc(window, message, mp1, mp2);
}

bool PopupMenu::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: OnPaint(); break;
    case WM_TIMER: OnTimer(); break;
    case WM_MOUSEMOVE: MouseMove(PointOf(mp1)); return false;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK: Click(PointOf(mp1), Button::First, HighWord(mp2)); break;
    case WM_BUTTON2DOWN: Click(PointOf(mp1), Button::Second, HighWord(mp2)); break;
    case WM_CONTEXTMENU: Click(PointOf(mp1), Button::Context, HighWord(mp2)); break;
    case WM_CHAR:
        if ((LowWord(mp1) & (KC_VIRTUALKEY | KC_KEYUP)) == KC_VIRTUALKEY) Key(HighWord(mp2), LowWord(mp1));
        break;
    case WM_COMMAND: WinPostMsg(hwnd_, WMU_MENUCOMMAND, mp1, mp2); break;
    case WMU_MENUCOMMAND:
        if (current_) current_->MenuCommand(LowWord(mp1));
        break;
    // The menu is closed by a posted message. If it closed at once, it would take the focus from the window
    // that is about to get it.
    case WM_FOCUSCHANGE:
        if (!mp2 && WinQueryWindowPtr(HWND(mp1), QWP_PFNWP) != reinterpret_cast<void*>(PopupMenuWndProc))
            WinPostMsg(hwnd_, WM_CANCELMODE, 0, 0);
        break;
    case WM_CANCELMODE:
    case WM_CLOSE: Dismiss(); break;
    // The bar or the message queue of the thread was destroyed while the menu was open.
    case WM_DESTROY:
        if (shown_ && !parent_) Dismiss();
        break;
    default: return false;
    }
    return true;
}

void PopupMenu::Dismiss() {
    if (!Top()->confirming_) Close(true);
}

void PopupMenu::OnTimer() {
    if (!lastActivity_ || TimeSince(*lastActivity_, WinGetCurrentTime()) <= kHoverTime) return;
    lastActivity_.reset();
    if (current_ && current_->HasSubmenu() && !current_->IsInactive()) OpenSubmenu(current_);
}

// Returns the innermost of this menu and its parents that contains the point `at`, and converts `at` to the
// coordinates of that menu. If there is none, returns null and converts `at` to screen coordinates.
PopupMenu* PopupMenu::MenuAt(POINTL* at) {
    if (WinPtInRect(&rect_, at)) return this;
    WinMapWindowPoints(hwnd_, parent_ ? parent_->hwnd_ : HWND_DESKTOP, at, 1);
    return parent_ ? parent_->MenuAt(at) : nullptr;
}

void PopupMenu::MouseMove(POINTL at) {
    PopupMenu* menu = followPointer_ ? MenuAt(&at) : nullptr;
    MenuItem* item = menu ? menu->ItemAt(at) : nullptr;
    if (!item || item->IsCurrent()) return;
    if (menu->openSubmenu_) menu->openSubmenu_->Close(false);
    menu->Select(item);
}

void PopupMenu::Click(POINTL at, Button button, uint16_t held) {
    StatusBar::clickedWithCtrl = held & KC_CTRL;
    if (PopupMenu* menu = MenuAt(&at)) {
        if (MenuItem* item = menu->ItemAt(at)) menu->ClickItem(item, at, button);
        return;
    }
    Close(true);
    if (button != Button::Context)
        PassClickOn(at, button == Button::Second ? WM_BUTTON2DOWN : WM_BUTTON1DOWN);
}

void PopupMenu::ClickItem(MenuItem* item, POINTL at, Button button) {
    if (item == openItem_ && button != Button::Second) { // its submenu is open, and stays open
        if (openSubmenu_->openSubmenu_) openSubmenu_->openSubmenu_->Close(false);
        return;
    }
    if (openSubmenu_) openSubmenu_->Close(false);
    if (item->IsSeparator() || item->IsInactive()) return void(WinAlarm(WA_WARNING));
    Select(item);
    if (button == Button::Second) lastActivity_.reset(); // so that no submenu opens while the button is held
    // The second mouse button chooses an item only when the WM_CONTEXTMENU message arrives after its release.
    // If the menu had closed before, the window below would get that message and open its own menu.
    if (button == Button::Second)
        secondPressed_ = true;
    else if (button == Button::Context && !std::exchange(secondPressed_, false))
        item->ContextRequest(at);
    else
        Activate(item, button == Button::First);
}

void PopupMenu::Activate(MenuItem* item, bool mayOpen) {
    if (item->IsSeparator() || item->IsInactive())
        WinAlarm(WA_WARNING);
    else if (item->HasSubmenu() && mayOpen && !StatusBar::clickedWithCtrl)
        OpenSubmenu(item);
    else
        Choose(item);
}

void PopupMenu::Key(uint16_t key, uint16_t held) {
    StatusBar::clickedWithCtrl = held & KC_CTRL;
    lastActivity_ = WinGetCurrentTime();
    const size_t last = visibleCount_ - 1;
    switch (key) {
    case VK_NEWLINE:
    case VK_ENTER:
        if (current_) Activate(current_, true);
        break;
    case VK_PAGEUP:
    case VK_HOME: Step(last, true); break;
    case VK_PAGEDOWN:
    case VK_END: Step(0, false); break;
    case VK_UP: Step(IndexOf(current_), false); break;
    case VK_DOWN: Step(std::min(IndexOf(current_), last), true); break;
    case VK_RIGHT:
        if (current_ && current_->HasSubmenu()) OpenSubmenu(current_);
        break;
    case VK_LEFT:
        if (parent_) Close(false);
        break;
    case VK_ESC: Close(false); break;
    }
}

// Selects the next item after or before `from` that is not a separator. At either end of the menu, continues
// at the other end.
void PopupMenu::Step(size_t from, bool down) {
    for (size_t distance = 1; distance <= visibleCount_; distance++) {
        MenuItem* item = items[(from + (down ? distance : visibleCount_ - distance)) % visibleCount_].get();
        if (!item->IsSeparator()) return Select(item);
    }
}

} // namespace traybar
