// The browser's window for an instance, and the popup menu of an embedded document.
#include "plugins/web/brwsplug/instance.h"

#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <cstdio>
#include <map>

namespace brwsplug {
namespace {

constexpr int kMenu = 101;
constexpr uint16_t kOpenThis = 40002, kOpenAuxiliary = 40003;

// Leads from a window to its instance, because `WindowProc` is static and gets only the handle. A
// window has to be listed here for as long as `WindowProc` is its procedure.
std::map<HWND, Instance*> instances;

// Returns the rectangle for the viewer's frame in a window of this size. The frame is larger, to hide its
// sizing border.
RECTL FrameRect(int32_t width, int32_t height) {
    // With a border of 4, a window of 640 x 480 gives (-4, -4, 644, 484).
    RECTL rect = {0, 0, width, height};
    WinInflateRect(&rect, WinQuerySysValue(SV_CXSIZEBORDER), WinQuerySysValue(SV_CYSIZEBORDER));
    return rect;
}

void SetItem(HWND menu, uint16_t id, TextId text, const std::optional<std::string>& url) {
    std::string label = Text(text);
    if (const size_t mark = label.rfind('&'); mark != label.npos) label[mark] = '~';
    if (url) label += " (" + url->substr(url->rfind('/') + 1) + ")";
    WinSendMsg(menu, MM_SETITEMTEXT, Words(id, true), WordOf(label.c_str()));
    WinSendMsg(menu, MM_SETITEMATTR, Words(id, true), Words(MIA_DISABLED, url ? 0 : MIA_DISABLED));
}

} // namespace

NPError Instance::SetWindow(NPWindow* given) {
    if (!given || !WinIsWindow(given->window)) return kNPGenericError;
    if (!isEmbedded_ && (given->x || given->y)) WinSetWindowPos(given->window, 0, 0, 0, 0, 0, SWP_MOVE);
    const RECTL rect = FrameRect(given->width, given->height);
    // Only the first call takes over the window. Later ones just pass on the new size.
    if (window_) return viewer_->SetWindow(rect) ? kNPGenericError : kNPNoError;

    // Listed before the procedure is replaced, because `WindowProc` looks the window up with `at`,
    // which throws if the entry is missing.
    instances[window_ = given->window] = this;
    replacedProcedure_ = WinSubclassWindow(window_, WindowProc);
    WinSetWindowULong(window_, QWL_STYLE,
                      WinQueryWindowULong(window_, QWL_STYLE) | WS_CLIPCHILDREN | WS_CLIPSIBLINGS);
    menu_ = WinLoadMenu(window_, OwnModule(), kMenu);
    return viewer_->OpenWindow(window_, isEmbedded_ ? kEWHEmbeddedView : kEWHExternalView, rect)
               ? kNPGenericError
               : kNPNoError;
}

void Instance::RestoreWindow() {
    // Does nothing if no window was taken over or it was already given back, so both `Ended` and
    // the destructor can call this.
    if (!instances.erase(window_)) return;
    // The old procedure has to be back before the calls below send messages to the window, which
    // is no longer in `instances`.
    WinSubclassWindow(window_, replacedProcedure_);
    WinDestroyWindow(menu_);
    WinShowWindow(window_, false);
    WinUpdateWindow(WinQueryWindow(window_, QW_PARENT));
}

MRESULT Instance::WindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Instance* instance = instances.at(window);
    // Read before `Handle` runs, because that can call the viewer and the browser, and the
    // instance may be gone when it returns.
    const PFNWP replaced = instance->replacedProcedure_;
    const std::optional<MRESULT> answer = instance->Handle(message, mp1, mp2);
    return answer ? *answer : replaced(window, message, mp1, mp2);
}

// Returns no value for a message that the browser's own procedure should get, and an answer for
// one that is dealt with here.
std::optional<MRESULT> Instance::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_SIZE) {
        viewer_->SetWindow(FrameRect(LowWord(mp2), HighWord(mp2)));
    } else if (message == WM_WINDOWPOSCHANGED) {
        std::printf("ShimWin WindowPos: message %x mp1 %x  mp2 %x \n", message, unsigned(mp1), unsigned(mp2));
        return WinDefWindowProc(window_, message, mp1, mp2);
    } else if (message == WM_REALIZEPALETTE) {
        if (!isEmbedded_) viewer_->Command("winevent", ewh::Words({window_, message, mp1, mp2, 0, 0, 0, 0}));
    } else if (!isEmbedded_) {
        // From here on, only embedded documents are concerned: a click follows `href_` if there is
        // one, and the second button opens the menu.
        return std::nullopt;
    } else if (message == WM_BUTTON2DOWN) {
        ShowMenu();
    } else if (message == WM_COMMAND && LowWord(mp1) == kOpenThis) {
        Show(url_);
    } else if (href_ &&
               (message == WM_BUTTON1UP || (message == WM_COMMAND && LowWord(mp1) == kOpenAuxiliary))) {
        Show(*href_);
    } else {
        return std::nullopt;
    }
    return 0;
}

// Opens the popup menu and returns at once. The browser's message loop handles the menu, and the user's
// choice arrives as WM_COMMAND.
void Instance::ShowMenu() {
    SetItem(menu_, kOpenThis, kTextOpenThis, url_);
    SetItem(menu_, kOpenAuxiliary, kTextOpenAuxiliary, href_);
    // The loaded menu only holds the popup as its item `kMenu`, so the popup's own window has to
    // be queried. The pointer position is relative to the desktop, which is therefore the parent.
    MENUITEM submenu = {};
    POINTL pointer = {};
    if (WinSendMsg(menu_, MM_QUERYITEM, Words(kMenu, false), WordOf(&submenu)) &&
        WinQueryPointerPos(&pointer))
        WinPopupMenu(HWND_DESKTOP, window_, submenu.hwndSubMenu, pointer.x, pointer.y, 0,
                     PU_MOUSEBUTTON1 | PU_MOUSEBUTTON2 | PU_MOUSEBUTTON2DOWN | PU_KEYBOARD);
}

} // namespace brwsplug
