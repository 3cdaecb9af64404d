#include "desktop/traybar/class/settings_pages.h"

#include "desktop/traybar/api/bar_api.h"
#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/class/tray_commands.h"
#include "desktop/traybar/monitor/disk_widget.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

namespace traybar {

namespace {

enum : uint16_t { kUndo = 201, kDefault, kHelp, kList = 313 };

// What the pages have in common. One lives as long as its window.
class Page {
public:
    Page(HWND page, TextId help) : window(page), help_(help) {}
    virtual ~Page() = default;

    template <class Kind> static MRESULT Procedure(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
        if (message == WM_INITDLG) WinSetWindowPtr(page, QWL_USER, new std::shared_ptr<Page>(new Kind(page)));
        auto* held = static_cast<std::shared_ptr<Page>*>(WinQueryWindowPtr(page, QWL_USER));
        // The notebook may be closed while the page asks something.
        const std::shared_ptr<Page> self = held ? *held : nullptr;
        if (message == WM_DESTROY) WinSetWindowPtr(page, QWL_USER, nullptr), delete held;
        return self && self->Handle(message, mp1) ? 0 : WinDefDlgProc(page, message, mp1, mp2);
    }

protected:
    virtual void Show() = 0; // sets the controls from the bar
    virtual void Changed(uint16_t control, uint16_t notice) = 0;
    virtual void Command(uint16_t button) = 0;

    void Refresh() {
        refreshing_ = true;
        Show();
        refreshing_ = false;
    }
    bool IsChecked(uint16_t control) const { return WinQueryButtonCheckstate(window, control); }
    MRESULT TellList(uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0) const {
        return WinSendDlgItemMsg(window, kList, message, mp1, mp2);
    }
    MRESULT AddRow(const std::string& text, MPARAM handle) const {
        const MRESULT row = TellList(LM_INSERTITEM, LIT_END, WordOf(text.c_str()));
        TellList(LM_SETITEMHANDLE, row, handle);
        return row;
    }

    const HWND window;

private:
    bool Handle(uint32_t message, MPARAM mp1) {
        switch (message) {
        case WM_INITDLG: return Refresh(), true;
        case WM_CONTROL:
            if (!refreshing_) Changed(LowWord(mp1), HighWord(mp1));
            return true;
        case WM_COMMAND: return Pressed(LowWord(mp1)), true;
        default: return false;
        }
    }

    void Pressed(uint16_t button) {
        const HWND notebookDialog = WinQueryWindow(WinQueryWindow(window, QW_PARENT), QW_PARENT);
        if (button == DID_OK || button == DID_CANCEL)
            return void(WinPostMsg(notebookDialog, WM_COMMAND, button, 0));
        if (button == kHelp)
            return void(WinMessageBox(HWND_DESKTOP, notebookDialog,
                                      platform::LoadText(BarModule(), help_).c_str(),
                                      LoadText(kTextTitle).c_str(), 0, MB_OK | MB_INFORMATION));
        const HWND focus = WinQueryFocus(); // a question takes it away
        Command(button);
        Refresh();
        if (WinIsWindow(focus)) WinSetFocus(focus);
    }

    const TextId help_;
    bool refreshing_ = false; // controls report what is set by the program, too
};

bool IsClick(uint16_t notice) { return notice == BN_CLICKED || notice == BN_DBLCLICKED; }

// --- Display ---

// An option is a check box, or a pair of radio buttons.
struct Option {
    uint16_t whenOn, whenOff; // the control that is checked then, or 0
    bool (*get)(StatusBar*);
    void (*set)(StatusBar*, bool);
    bool standard;
};
constexpr Option kOptions[] = {
    {116, 117, [](StatusBar* bar) { return Position(bar) == kBarAtTop; },
     [](StatusBar* bar, bool top) { SetPosition(bar, top ? kBarAtTop : kBarAtBottom); }, true},
    {107, 0, AlwaysOnTop, SetAlwaysOnTop, true},
    {0, 110, IsDisplayAlways, DisplayAlways, true},
    {119, 118, LargeIcons, EnableLargeIcons, false},
    {120, 0, BubbleHelpEnabled, EnableBubbleHelp, true},
    {122, 0, ConfirmLockupShutdown, SetLockupShutdown, true},
};

class DisplayPage : public Page {
public:
    explicit DisplayPage(HWND page) : Page(page, kHelpDisplay) {
        for (size_t i = 0; i < std::size(kOptions); i++) before_[i] = kOptions[i].get(TheBar);
    }

private:
    void Show() override {
        for (const Option& option : kOptions) {
            if (option.whenOn) WinCheckButton(window, option.whenOn, option.get(TheBar));
            if (option.whenOff) WinCheckButton(window, option.whenOff, !option.get(TheBar));
        }
    }
    void Changed(uint16_t control, uint16_t notice) override {
        if (!IsClick(notice)) return;
        for (const Option& option : kOptions)
            if (control == option.whenOn || control == option.whenOff)
                option.set(TheBar, IsChecked(control) == (control == option.whenOn));
        Save(TheBar);
    }
    void Command(uint16_t button) override {
        if (button != kUndo && button != kDefault) return;
        for (size_t i = 0; i < std::size(kOptions); i++)
            kOptions[i].set(TheBar, button == kUndo ? before_[i] : kOptions[i].standard);
        Save(TheBar);
    }

    bool before_[std::size(kOptions)];
};

// --- Monitors ---

class MonitorsPage : public Page {
public:
    explicit MonitorsPage(HWND page) : Page(page, kHelpMonitors) {
        for (uint32_t drive = kFirstDrive; drive <= kLastDrive; drive++) {
            if (!IsFixedDrive(drive)) continue;
            AddRow({DriveLetter(drive), ':'}, 1 << drive);
            listed_ |= 1u << drive;
        }
        WinEnableControl(window, kBattery, PowerDevicePresent());
        Begin();
    }

private:
    enum : uint16_t { kProcessor = 204, kBattery, kDisks, kAllDisks, kSomeDisks };

    void Begin() {
        const uint32_t drives = QueryResourceMask(TheBar) & listed_;
        showsDisks_ = drives != 0;
        choosing_ = drives != listed_;
    }

    void Show() override {
        const uint32_t mask = QueryResourceMask(TheBar);
        WinCheckButton(window, kProcessor, bool(mask & kMonitorProcessor));
        WinCheckButton(window, kBattery, bool(mask & kMonitorBattery));
        WinCheckButton(window, kDisks, showsDisks_);
        WinCheckButton(window, kAllDisks, !choosing_);
        WinCheckButton(window, kSomeDisks, choosing_);
        WinEnableControl(window, kAllDisks, showsDisks_);
        WinEnableControl(window, kSomeDisks, showsDisks_);
        WinEnableControl(window, kList, showsDisks_ && choosing_);
        for (MRESULT row = TellList(LM_QUERYITEMCOUNT); row-- > 0;)
            TellList(LM_SELECTITEM, row, bool(mask & TellList(LM_QUERYITEMHANDLE, row)));
    }

    uint32_t SelectedDrives() const {
        uint32_t drives = 0;
        for (MRESULT row = LIT_FIRST; (row = TellList(LM_QUERYSELECTION, row)) >= 0;)
            drives |= uint32_t(TellList(LM_QUERYITEMHANDLE, row));
        return drives;
    }

    void SetBits(uint32_t which, uint32_t values) {
        SetResourceMask(TheBar, (QueryResourceMask(TheBar) & ~which) | (values & which));
        Save(TheBar);
    }

    void ShowDisks(bool on) {
        if (!on) hidden_ = SelectedDrives();
        SetBits(listed_, !on ? 0 : hidden_ ? hidden_ : listed_);
        Begin();
    }

    void Changed(uint16_t control, uint16_t notice) override {
        if (control == kList) return notice == LN_SELECT ? SetBits(listed_, SelectedDrives()) : void();
        if (!IsClick(notice)) return;
        const bool on = IsChecked(control);
        if (control == kProcessor) SetBits(kMonitorProcessor, on ? ~0u : 0);
        if (control == kBattery) SetBits(kMonitorBattery, on ? ~0u : 0);
        if (control == kDisks) ShowDisks(on);
        if (control == kAllDisks) SetBits(listed_, listed_);
        if (control == kAllDisks || control == kSomeDisks) choosing_ = control == kSomeDisks;
        Refresh();
    }

    void Command(uint16_t button) override {
        if (button == kUndo) SetBits(~0u, before_);
        if (button == kDefault) SetBits(listed_ | kMonitorProcessor | kMonitorBattery, ~0u);
        Begin();
    }

    const uint32_t before_ = QueryResourceMask(TheBar);
    uint32_t listed_ = 0,
             hidden_ = 0; // drives: those of the list, and those that were chosen before all were hidden
    bool showsDisks_ = false, choosing_ = false;
};

// --- Trays ---

class TraysPage : public Page {
public:
    explicit TraysPage(HWND page) : Page(page, kHelpTrays) { SaveTraySettings(TheBar); }
    ~TraysPage() override { DiscardTraySettings(); }

private:
    enum : uint16_t { kAdd = 314, kRename, kDelete };
    static constexpr int kNone = -1;

    void Show() override {
        TellList(LM_DELETEALL);
        MRESULT selected = 0;
        for (int tray = 0; tray < kTrayCount; tray++) {
            if (!IsTrayEnabled(TheBar, tray)) continue;
            const MRESULT row = AddRow(TheBar->TrayName(tray), tray);
            if (tray == tray_) selected = row;
        }
        TellList(LM_SELECTITEM, selected, true);
        FollowSelection();
    }

    void FollowSelection() {
        const MRESULT row = TellList(LM_QUERYSELECTION, LIT_FIRST);
        tray_ = row < 0 ? kNone : int(TellList(LM_QUERYITEMHANDLE, row));
        for (uint16_t button : {kRename, kDelete}) WinEnableControl(window, button, tray_ != kNone);
    }

    void Changed(uint16_t control, uint16_t notice) override {
        if (control == kList && notice == LN_SELECT) FollowSelection();
        if (control == kList && notice == LN_ENTER) WinPostMsg(window, WM_COMMAND, kRename, 0);
    }

    static void ResetTrays() {
        for (int tray = 0; tray < kTrayCount; tray++) DeleteTray(TheBar, tray);
        EnableTray(TheBar, 0, true);
        SetCurrentTray(TheBar, 0);
        SetTrayText(TheBar, 0, LoadText(kTextFirstTray).c_str());
        DefaultTrayObjects(TheBar);
        SaveNow(TheBar);
    }

    void Command(uint16_t button) override {
        if (button == kAdd && AddTrayForUser(window)) tray_ = CurrentTray(TheBar);
        if (button == kRename) RenameTrayForUser(window, tray_);
        if (button == kDelete) DeleteTrayForUser(tray_);
        if (button == kUndo) RestoreTraySettings(TheBar);
        if (button == kDefault) ResetTrays();
    }

    int tray_ = kNone; // the selected one
};

} // namespace

MRESULT SettingsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return Page::Procedure<DisplayPage>(page, message, mp1, mp2);
}
MRESULT MonitorsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return Page::Procedure<MonitorsPage>(page, message, mp1, mp2);
}
MRESULT TraysDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return Page::Procedure<TraysPage>(page, message, mp1, mp2);
}

} // namespace traybar
