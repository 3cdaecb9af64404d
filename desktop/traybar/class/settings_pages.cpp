/*
 * Runs the three settings pages of the bar, for display, monitors and trays. A change is applied
 * to the bar at once, so each page keeps or requests a record of the earlier state when it is
 * created, and Undo goes back to that. Page handles what the pages share: a button goes to Press,
 * and then Refresh calls Show, which sets the controls from the bar again. The pages therefore
 * change the bar first and let the controls follow.
 */
#include "desktop/traybar/class/settings_pages.h"

#include "desktop/traybar/api/bar_api.h"
#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/class/tray_commands.h"
#include "desktop/traybar/monitor/disk_widget.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/desktop/pmwp/classes/object.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

namespace traybar {

using platform::DialogItem;

namespace {

enum : uint32_t { kUndo = 201, kDefault, kHelp, kList = 313 };

// The base class of the settings pages. A page object exists as long as its window. If the page still shows a
// question when the window is closed, the object exists until the question has been answered.
class Page : public platform::DialogWindow {
public:
    explicit Page(TextId help) : help_(help) {}

protected:
    virtual void Show() = 0; // sets the controls to the bar's current options
    virtual void Press(uint32_t button) = 0;
    // Runs when the settings are canceled. By default this equals the Undo button, but a page can
    // restrict it, as TraysPage does.
    virtual void Undo() { Press(kUndo); }

    void Init() override {
        LiveWithWindow();
        Refresh();
    }

    void Refresh() {
        refreshing_ = true;
        Show();
        refreshing_ = false;
    }

    void Command(uint32_t button) override {
        if (button == kHelp) return ShowHelp();
        const HWND focus = WinQueryFocus(); // a question that Press asks takes the focus away
        Press(button);
        Refresh();
        if (WinIsWindow(focus)) WinSetFocus(focus);
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message == WM_PAGECANCELED) return Undo(), true;
        // Drops the notifications that Show itself causes. Otherwise, while MonitorsPage::Show
        // selects the rows one after another, ListSelect could store a half-finished set of drives
        // in the bar.
        const bool isOwnChange = message == WM_CONTROL && refreshing_;
        return isOwnChange || DialogWindow::Handle(message, mp1, mp2);
    }

private:
    void ShowHelp() const {
        const HWND notebookDialog = WinQueryWindow(WinQueryWindow(Window(), QW_PARENT), QW_PARENT);
        WinMessageBox(HWND_DESKTOP, notebookDialog, platform::LoadText(BarModule(), help_).c_str(),
                      LoadText(kTextTitle).c_str(), 0, MB_OK | MB_INFORMATION);
    }

    const TextId help_;
    bool refreshing_ = false; // true while Show sets the controls, which send WM_CONTROL for that, too
};

// Creates the page object at WM_INITDLG and passes its address on in place of mp2. The local
// shared_ptr ends with this call, so Page::Init has to call LiveWithWindow to keep the object. For
// other messages, mp2 passes through unchanged.
template <class Kind> MRESULT PageProcedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const std::shared_ptr<platform::DialogWindow> page =
        message == WM_INITDLG ? std::make_shared<Kind>() : nullptr;
    return platform::DialogWindow::Procedure(window, message, mp1, page ? WordOf(page.get()) : mp2);
}

// --- Display ---

// An option on the page Display: a check box or a pair of radio buttons.
struct Option {
    uint32_t whenOn, whenOff; // the controls that are checked if the option is on or off; 0: none
    bool (*get)(StatusBar*);
    void (*set)(StatusBar*, bool);
    bool standard;
};
// Show, ButtonClicked, Press and before_ all work through this table by index or by control, so a
// further option needs only a further row.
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
    DisplayPage() : Page(kHelpDisplay) {
        // Read once, before the user can change a control. So Undo returns to the state at the
        // creation of the page, however many changes followed.
        for (size_t i = 0; i < std::size(kOptions); i++) before_[i] = kOptions[i].get(TheBar);
    }

private:
    void Show() override {
        for (const Option& option : kOptions) {
            if (option.whenOn) Item(option.whenOn).Check(option.get(TheBar));
            if (option.whenOff) Item(option.whenOff).Check(!option.get(TheBar));
        }
    }
    void ButtonClicked(uint32_t id) override {
        for (const Option& option : kOptions)
            if (id == option.whenOn || id == option.whenOff)
                option.set(TheBar, Item(id).Checked() == (id == option.whenOn));
        Save(TheBar);
    }
    void Press(uint32_t button) override {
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
    MonitorsPage() : Page(kHelpMonitors) {}

private:
    enum : uint32_t { kProcessor = 204, kBattery, kDisks, kAllDisks, kSomeDisks };

    void Init() override {
        for (uint32_t drive = kFirstDrive; drive <= kLastDrive; drive++) {
            if (!IsFixedDrive(drive)) continue;
            // The handle of a row is the bit of its drive in the resource mask; drive number 5
            // gets 32. So Show can test handles against the mask, and SelectedDrives can join them
            // with |.
            Item(kList).Append({DriveLetter(drive), ':'}, 1 << drive);
            listed_ |= 1u << drive;
        }
        Item(kBattery).Enable(PowerDevicePresent());
        // Begin needs the finished listed_, and Show, which Page::Init calls, needs the flags that
        // Begin sets. So this order matters.
        Begin();
        Page::Init();
    }

    // Derives the mode from the mask. With listed_ = 0x1C, drives = 0x1C means all disks, 0x0C
    // means some disks, and 0 means that no drives are shown.
    void Begin() {
        const uint32_t drives = QueryResourceMask(TheBar) & listed_;
        showsDisks_ = drives != 0;
        choosing_ = drives != listed_;
    }

    void Show() override {
        const uint32_t mask = QueryResourceMask(TheBar);
        Item(kProcessor).Check(mask & kMonitorProcessor);
        Item(kBattery).Check(mask & kMonitorBattery);
        Item(kDisks).Check(showsDisks_);
        Item(kAllDisks).Check(!choosing_);
        Item(kSomeDisks).Check(choosing_);
        Item(kAllDisks).Enable(showsDisks_);
        Item(kSomeDisks).Enable(showsDisks_);
        const DialogItem list = Item(kList);
        list.Enable(showsDisks_ && choosing_);
        for (int row = list.Count(); row-- > 0;)
            list.Send(LM_SELECTITEM, row, bool(mask & list.Send(LM_QUERYITEMHANDLE, row)));
    }

    uint32_t SelectedDrives() const {
        const DialogItem list = Item(kList);
        uint32_t drives = 0;
        // Each query continues after the row that it is given. A negative result, LIT_NONE, ends
        // the loop.
        for (MRESULT row = LIT_FIRST; (row = list.Send(LM_QUERYSELECTION, row)) >= 0;)
            drives |= uint32_t(list.Send(LM_QUERYITEMHANDLE, row));
        return drives;
    }

    // Changes only the bits in `which`, so callers can pass ~0u to set all of these. With a mask
    // of 0x11, which = 0x0C and values = ~0u, the result is 0x1D.
    void SetBits(uint32_t which, uint32_t values) {
        SetResourceMask(TheBar, (QueryResourceMask(TheBar) & ~which) | (values & which));
        Save(TheBar);
    }

    void ShowDisks(bool on) {
        // The list still shows the old selection here, because Refresh runs later. When the
        // display is switched on again, this selection returns; if it was empty, all listed drives
        // are shown.
        if (!on) hidden_ = SelectedDrives();
        SetBits(listed_, !on ? 0 : hidden_ ? hidden_ : listed_);
        Begin();
    }

    // Does not call Begin, so the list stays enabled even when the user deselects the last drive
    // or selects every one.
    void ListSelect(int, uint32_t) override { SetBits(listed_, SelectedDrives()); }

    void ButtonClicked(uint32_t id) override {
        const bool on = Item(id).Checked();
        if (id == kProcessor) SetBits(kMonitorProcessor, on ? ~0u : 0);
        if (id == kBattery) SetBits(kMonitorBattery, on ? ~0u : 0);
        if (id == kDisks) ShowDisks(on);
        if (id == kAllDisks) SetBits(listed_, listed_);
        // Choosing kSomeDisks leaves the mask alone and just enables the list, whose selection
        // then starts from the drives shown so far.
        if (id == kAllDisks || id == kSomeDisks) choosing_ = id == kSomeDisks;
        Refresh();
    }

    void Press(uint32_t button) override {
        // Undo restores the whole mask, whereas Default sets only the bits that this page offers
        // and keeps the others.
        if (button == kUndo) SetBits(~0u, before_);
        if (button == kDefault) SetBits(listed_ | kMonitorProcessor | kMonitorBattery, ~0u);
        Begin();
    }

    const uint32_t before_ = QueryResourceMask(TheBar);
    // Two sets of drives, as bits of BarOptions::resourceMask. `listed_` contains the drives in the list.
    // `hidden_` contains the drives that were selected in the list when the user last switched off the
    // display of drives.
    uint32_t listed_ = 0, hidden_ = 0;
    // Kept apart from the mask, which cannot tell "all disks" from "some disks" with every drive
    // selected.
    bool showsDisks_ = false, choosing_ = false;
};

// --- Trays ---

class TraysPage : public Page {
public:
    TraysPage() : Page(kHelpTrays) { SaveTraySettings(TheBar); }
    ~TraysPage() override { DiscardTraySettings(); }

private:
    enum : uint32_t { kAdd = 314, kRename, kDelete };
    static constexpr int kNone = -1;

    void Show() override {
        const DialogItem list = Item(kList);
        list.Clear();
        // If tray_ is no longer enabled, for example after its deletion, the first row is
        // selected.
        int selected = 0;
        for (int tray = 0; tray < kTrayCount; tray++) {
            if (!IsTrayEnabled(TheBar, tray)) continue;
            // Rows and tray numbers differ when a tray is skipped. If only trays 0 and 3 are
            // enabled, they get rows 0 and 1, and the handles keep the numbers 0 and 3.
            const int row = list.Append(TheBar->TrayName(tray), tray);
            if (tray == tray_) selected = row;
        }
        list.Select(selected);
        FollowSelection();
    }

    void FollowSelection() {
        tray_ = int(Item(kList).SelectedHandle().value_or(kNone));
        for (uint32_t button : {kRename, kDelete}) Item(button).Enable(tray_ != kNone);
    }

    void ListSelect(int, uint32_t) override { FollowSelection(); }
    // Posted as if the Rename button had been pressed, so the list box can finish with the double
    // click first, and Command refreshes the page afterwards.
    void ListEnter(int, uint32_t) override { WinPostMsg(Window(), WM_COMMAND, kRename, 0); }

    static void ResetTrays() {
        // This deletes tray 0 as well, so it has to be enabled again before it becomes the current
        // tray and gets its title and objects.
        for (int tray = 0; tray < kTrayCount; tray++) DeleteTray(TheBar, tray);
        EnableTray(TheBar, 0, true);
        SetCurrentTray(TheBar, 0);
        SetTrayText(TheBar, 0, LoadText(kTextFirstTray).c_str());
        DefaultTrayObjects(TheBar);
        SaveNow(TheBar);
    }

    void Press(uint32_t button) override {
        // tray_ takes the number of the current tray, so that the Refresh after Press selects it
        // in the list.
        if (button == kAdd && AddTrayForUser(Window())) tray_ = CurrentTray(TheBar), hasChanged_ = true;
        // The operator |= calls the function in any case and keeps an earlier change marked, even
        // if this call returns false.
        if (button == kRename) hasChanged_ |= RenameTrayForUser(Window(), tray_);
        if (button == kDelete) hasChanged_ |= DeleteTrayForUser(tray_);
        if (button == kUndo) RestoreTraySettings(TheBar), hasChanged_ = false;
        if (button == kDefault && ConfirmBox(kTextConfirmDefaultTrays)) ResetTrays(), hasChanged_ = true;
    }

    // Cancel restores the trays only if this page has changed them. Otherwise it would remove buttons that
    // the user has dragged into a tray in the meantime.
    void Undo() override {
        if (hasChanged_) Press(kUndo);
    }

    int tray_ = kNone; // the tray that is selected in the list
    bool hasChanged_ = false;
};

} // namespace

MRESULT SettingsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return PageProcedure<DisplayPage>(page, message, mp1, mp2);
}
MRESULT MonitorsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return PageProcedure<MonitorsPage>(page, message, mp1, mp2);
}
MRESULT TraysDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return PageProcedure<TraysPage>(page, message, mp1, mp2);
}

} // namespace traybar
