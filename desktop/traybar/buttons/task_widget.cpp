/*
 * Builds a menu of windows or of processes and acts on the chosen item. Click sets killMode_
 * before it opens the menu, and DoCommand reads it later, because an item's identifier is a switch
 * handle in one mode and a process identifier in the other. Each use of the window list queries it
 * anew through SwitchList, so its order reflects the moment of the call.
 */
#include "desktop/traybar/buttons/task_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
#include "platform/windows/window_list.h"

#include <algorithm>

namespace traybar {

namespace {

// Returns the entries of the window list, the topmost window first.
std::vector<SWENTRY> SwitchList() {
    std::vector<SWENTRY> entries;
    WinQuerySwitchList(&entries);
    return entries;
}

bool IsListed(const SWCNTRL& entry) {
    return entry.uchVisibility & SWL_VISIBLE && entry.hwnd && entry.idProcess && entry.idSession;
}

HPOINTER IconOf(HWND window) {
    static const HPOINTER own = WinLoadPointer(BarModule(), kIconBar);
    if (window == TheBar->Window()) return own;
    // A window of the desktop's own process can crash when it is asked for its icon.
    return Guarded(HPOINTER(0), [=] { return HPOINTER(WinSendMsg(window, WM_QUERYICON, 0, 0)); });
}

// The icon and its size are fetched once, when the menu is built, so QueryIcon itself sends no
// message to another window.
class TaskMenuItem : public MenuItem {
public:
    explicit TaskMenuItem(const SWENTRY& entry)
        : MenuItem(0, entry.hswitch, entry.swctl.szSwtitle), icon_(IconOf(entry.swctl.hwnd)),
          iconSize_(TheBar->Options().iconSize) {}

    HPOINTER QueryIcon() override { return icon_; }
    int32_t IconSize() const override { return iconSize_; }

private:
    HPOINTER icon_;
    int32_t iconSize_;
};

std::unique_ptr<PopupMenu> WindowMenu() {
    auto menu = std::make_unique<PopupMenu>();
    for (const SWENTRY& entry : SwitchList())
        if (IsListed(entry.swctl)) menu->AddItem(std::make_unique<TaskMenuItem>(entry));
    return menu;
}

// Adds the title of the topmost entry that belongs to the process. Without an entry, the text
// stays as it is.
void AppendSwitchTitle(std::string* text, PID process, const std::vector<SWENTRY>& entries) {
    const auto first =
        std::ranges::find(entries, process, [](const SWENTRY& each) { return each.swctl.idProcess; });
    if (first != entries.end()) *text += " (" + first->swctl.szSwtitle + ")";
}

std::unique_ptr<PopupMenu> ProcessMenu() {
    std::vector<ProcessInfo> processes;
    if (DosQuerySysState(&processes) != NO_ERROR) return nullptr;
    const std::vector<SWENTRY> entries = SwitchList();
    auto menu = std::make_unique<PopupMenu>();
    for (const ProcessInfo& process : processes) {
        // For "C:\OS2\E.EXE", the last backslash is at 6, so substr(7) gives "E.EXE". Without a
        // backslash, rfind returns npos, and npos + 1 is 0, which keeps the whole name.
        std::string text = process.program.substr(process.program.rfind('\\') + 1);
        AppendSwitchTitle(&text, process.id, entries);
        menu->AddItem(std::make_unique<MenuItem>(0, process.id, text));
    }
    return menu;
}

// Returns the frontmost window of a program, except for the tray bar, which usually lies above all others.
HWND FrontProgram() {
    for (const auto& [handle, entry] : SwitchList()) {
        SWP place = {};
        WinQueryWindowPos(entry.hwnd, &place);
        if (entry.hwnd != TheBar->Window() && WinIsWindowVisible(entry.hwnd) && !(place.fl & SWP_MINIMIZE))
            return entry.hwnd;
    }
    return 0;
}

// A frame without a FID_MINMAX control counts as having no button. The cast restores the sign of
// the 16-bit position, so that 0xFFFF equals MIT_NONE, which is -1.
bool HasButton(HWND frame, uint16_t command) {
    const HWND buttons = WinWindowFromID(frame, FID_MINMAX);
    return buttons &&
           int16_t(WinSendMsg(buttons, MM_ITEMPOSITIONFROMID, Words(command, false), 0)) != MIT_NONE;
}

// A window that can be neither minimized nor hidden stays where it is.
void PutOthersAway(HWND kept) {
    for (const auto& [handle, entry] : SwitchList()) {
        if (entry.hwnd == kept || !WinIsWindowVisible(entry.hwnd)) continue;
        if (HasButton(entry.hwnd, SC_MINIMIZE))
            WinSwitchToProgram2(handle, SWITCH_MINIMIZE);
        else if (HasButton(entry.hwnd, SC_HIDE))
            WinShowWindow(entry.hwnd, false);
    }
}

void SwitchToProgram(HSWITCH handle) {
    SWCNTRL entry;
    if (!WinQuerySwitchEntry(handle, &entry)) return;
    // Choosing the window that is already in front puts the others away. This test must come
    // before the switch, which can change the window in front.
    if (entry.hwnd == FrontProgram()) PutOthersAway(entry.hwnd);
    WinSwitchToProgram(handle);
}

} // namespace

void TaskWidget::Click() {
    killMode_ =
        StatusBar::clickedWithCtrl && (HasSwitch("KILLFEATUREENABLED") || HasSwitch("TDKILLFEATUREENABLED"));
    // ProcessMenu returns null if the system state cannot be queried. Then no menu opens.
    if (std::unique_ptr<PopupMenu> menu = killMode_ ? ProcessMenu() : WindowMenu()) OpenMenu(std::move(menu));
}

// Switches to the chosen window, or asks whether to kill the chosen process. The question is posted, so that
// it appears after the menu has closed.
void TaskWidget::DoCommand(uintptr_t entryOrProcess) {
    if (killMode_)
        WinPostMsg(TheBar->Window(), WMU_KILLPROCESS, MPARAM(entryOrProcess), 0);
    else
        SwitchToProgram(HSWITCH(entryOrProcess));
}

} // namespace traybar
