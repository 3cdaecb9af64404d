// Shows the viewer's menus: the menu bars of frames, and pop-up menus.
#include "shell/servers/menus.h"

#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/queue.h"
#include "shell/frames.h"
#include "shell/preferences_file.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/utilities.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/cause.h"
#include "viewer/commands/commands.h"
#include "viewer/menus/menubar_server.h"
#include "viewer/menus/menus.h"
#include "viewer/view/view.h"

#include <cstring>
#include <map>

namespace shell {

namespace {

constexpr uint16_t kFirstCommand = 6000, kLastCommand = 0x7FFF; // greater numbers belong to the system
constexpr char kFontKey[] = "MenuParams";

// Set and cleared through kServer below. The functions that fill bars and set accelerators read
// it.
UIMenubar* menubar = nullptr;
// NewItem adds an entry and the server's releaseMenuItem erases it, so the plain pointers do not
// outlive their items.
std::map<uint16_t, UIMenuItem*> items; // by command number

struct ActionBar {
    HWND frame;
    PFNWP previousProcedure;
};
// The key is the window of the bar, not the frame. ActionBarProc and FillActionBar use at(), which
// throws if the bar has no entry.
std::map<HWND, ActionBar> actionBars;
std::multimap<UIMenu*, HWND> menuWindows; // some may have been destroyed with their parents

uint16_t CommandOf(UIMenuItem* item) { return uint16_t(UIMenuItemGetServerData(item)); }

// --- Menu windows --------------------------------------------------------------------------

std::vector<HWND> WindowsOf(UIMenu* menu) {
    // Entries of destroyed windows are erased on the way. The result is a copy, so callers can add
    // submenu windows to menuWindows while they loop over it.
    std::vector<HWND> windows;
    for (auto [at, end] = menuWindows.equal_range(menu); at != end;) {
        if (WinIsWindow(at->second))
            windows.push_back(at++->second);
        else
            at = menuWindows.erase(at);
    }
    return windows;
}

// The label is the title, then a tab and the shortcut if there is one. For example, "New" with the
// shortcut Ctrl+J becomes "New\tCtrl+J".
std::string LabelOf(UIMenuItem* item) {
    char title[256];
    UIMenuItemGetTitle(item, title, sizeof title);
    const std::string shortcut = ShortcutText(item);
    return WithMnemonic(title) + (shortcut.empty() ? "" : "\t" + shortcut);
}

HWND NewMenuWindow(UIMenu* menu, HWND owner);

void InsertItem(HWND window, UIMenu* menu, int32_t index) {
    const UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(menu, index));
    const std::string label = LabelOf(item.get());
    // The whole label is compared, so an item titled "-" that also has a shortcut is shown as text
    // and not as a separator.
    MENUITEM record = {.iPosition = int16_t(index),
                       .afStyle = label == "-" ? MIS_SEPARATOR : MIS_TEXT,
                       .id = CommandOf(item.get())};
    // A submenu gets a new window for each window that shows its parent menu. That is why one menu
    // can have many entries in menuWindows.
    if (const UIMenuPtr submenu{UIMenuItemAcquireSubmenu(item.get())}) {
        record.afStyle |= MIS_SUBMENU;
        record.hwndSubMenu = NewMenuWindow(submenu.get(), window);
    }
    WinSendMsg(window, MM_INSERTITEM, WordOf(&record), WordOf(label.c_str()));
}

HWND NewMenuWindow(UIMenu* menu, HWND owner) {
    const HWND window = WinCreateWindow(HWND_OBJECT, WC_MENU, "", 0, 0, 0, 0, 0, owner, HWND_TOP, 0);
    // RefreshStates finds the menu through this pointer. The window does not keep the menu alive,
    // so ReleaseMenu must clear the pointer.
    WinSetWindowPtr(window, 0, menu);
    menuWindows.emplace(menu, window);
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu); i++) InsertItem(window, menu, i);
    return window;
}

// Marks and enabled states are asked for when a menu is about to open, so nothing has to report
// their changes.
void RefreshStates(HWND window) {
    auto* menu = static_cast<UIMenu*>(WinQueryWindowPtr(window, 0));
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu); i++) {
        const UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(menu, i));
        const bool enabled = UIMenuItemIsEnabled(item.get()) && !UIAppIsPrinting();
        const int32_t state =
            (UIMenuItemIsMarked(item.get()) ? MIA_CHECKED : 0) | (enabled ? 0 : MIA_DISABLED);
        // The first word of the second parameter is a mask and the second holds the values. An
        // item that is marked and enabled sends MIA_CHECKED under a mask of both, which also
        // clears an old MIA_DISABLED.
        WinSendMsg(window, MM_SETITEMATTR, Words(CommandOf(item.get()), false),
                   Words(MIA_CHECKED | MIA_DISABLED, state));
    }
}

// --- Action bars ---------------------------------------------------------------------------

// Fills a menu bar with the viewer's current menus. The identifier of each menu is its position in the bar.
void FillActionBar(HWND bar) {
    // Identifiers are positions from the last filling, so a bar with three menus loses 2, 1 and 0.
    // A new bar has none, and the loop does nothing.
    for (MRESULT count = WinSendMsg(bar, MM_QUERYITEMCOUNT, 0, 0); count > 0; count--)
        WinSendMsg(bar, MM_DELETEITEM, Words(int32_t(count - 1), false), 0);
    for (int32_t i = 0; i < UIMenubarGetNumMenus(menubar); i++) {
        const UIMenuPtr menu(UIMenubarAcquireMenuByIndex(menubar, i));
        char title[256];
        UIMenuGetTitle(menu.get(), title, sizeof title);
        // These identifiers count from 0 and so stay apart from the command numbers of items,
        // which start at kFirstCommand.
        const MENUITEM record = {MIT_END, MIS_TEXT | MIS_SUBMENU, 0, uint16_t(i),
                                 NewMenuWindow(menu.get(), bar)};
        WinSendMsg(bar, MM_INSERTITEM, WordOf(&record), WordOf(WithMnemonic(title).c_str()));
    }
    const HWND frame = actionBars.at(bar).frame;
    SetAccelerators(frame, menubar);
    // Makes the frame arrange its bar again, because other titles can need a different number of
    // rows.
    WinSendMsg(frame, WM_UPDATEFRAME, FCF_MENU, 0);
}

// WM_INITMENU arrives before a menu opens, with its window in `mp2`. The states are set first,
// then the previous procedure handles this message like all others.
MRESULT ActionBarProc(HWND bar, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_INITMENU) AnswerSafely([&] { return RefreshStates(HWND(mp2)), 0; });
    return actionBars.at(bar).previousProcedure(bar, message, mp1, mp2);
}

std::string StoredFont() {
    char font[100];
    UILPrefGetString(kFontKey, "", font, sizeof font);
    return font;
}

RTWord CreateActionBar(UIView*, const UIRect32*, RTWord creationData) {
    const HWND frame = *AddressOf<const HWND>(creationData);
    // The frame finds its bar by FID_MENU, so an earlier bar must give up its place. It is only
    // moved away here. DestroyActionBar destroys it together with its own view.
    if (const HWND before = WinWindowFromID(frame, FID_MENU)) {
        WinSetParent(before, HWND_OBJECT);
        WinSetOwner(before, HWND_OBJECT);
    }
    const HWND bar =
        WinCreateWindow(frame, WC_MENU, "", WS_VISIBLE | MS_ACTIONBAR, 0, 0, 0, 0, frame, HWND_TOP, FID_MENU);
    // This entry must exist before FillActionBar runs, which looks up the frame in it, and before
    // the bar gets further messages.
    actionBars[bar] = {frame, WinSubclassWindow(bar, ActionBarProc)};
    // The size includes the final zero: "14.Courier" has 10 characters and is passed as 11 bytes.
    if (const std::string font = StoredFont(); !font.empty())
        WinSetPresParam(bar, PP_FONTNAMESIZE, font.c_str(), int(font.size() + 1));
    FillActionBar(bar);
    return bar;
}

// Saves the font of the bar, so that CreateActionBar can give it to the next one. An empty font
// means that none was set, and then the stored one stays.
void DestroyActionBar(UIView* view) {
    const HWND bar = WindowOf(view);
    char font[200] = "";
    WinQueryPresParam(bar, PP_FONTNAMESIZE, font, sizeof font - 1);
    if (*font && StoredFont() != font) UILPrefSetData(kFontKey, font, int32_t(std::strlen(font) + 1));
    // Destroying the window still sends messages to ActionBarProc, which needs the entry. So the
    // entry is erased afterwards.
    WinDestroyWindow(bar);
    actionBars.erase(bar);
}

// --- The server ----------------------------------------------------------------------------

void MenusChanged(UIMenubar*, UIMenu*, int32_t) {
    // A menu added or removed in the middle shifts the positions of those after it, and positions
    // are identifiers. So each bar is filled again from the start.
    for (const auto& [bar, record] : actionBars) FillActionBar(bar);
}

void ReleaseMenu(UIMenu* menu) {
    // The windows can live longer than the menu. They must be looked up before the entries are
    // erased.
    for (HWND window : WindowsOf(menu)) WinSetWindowPtr(window, 0, nullptr);
    menuWindows.erase(menu);
}

// Returns an unused command number for a new menu item. Old numbers are used again as late as possible.
RTWord NewItem(UIMenuItem* item) {
    // Starts at the end of the range, so that the first item wraps around and gets kFirstCommand.
    static uint16_t last = kLastCommand;
    // The range has 32767 - 6000 + 1 = 26768 numbers. With that many items none is free, and the
    // loop below would not end.
    if (items.size() > kLastCommand - kFirstCommand) Raise(kErrorListFull);
    do last = last == kLastCommand ? kFirstCommand : last + 1;
    while (items.contains(last));
    items[last] = item;

    char key = 0;
    int16_t modifiers = 0;
    // Shortcuts with Control become shortcuts with Option, which appear as Ctrl in the menus.
    // Other modifiers stay, so Control and Shift become Option and Shift.
    if (UIMenuItemGetShortcut(item, &key, &modifiers) && modifiers & kModifierControl)
        UIMenuItemSetShortcutModifiers(item, int16_t((modifiers & ~kModifierControl) | kModifierOption));
    return last;
}

// Replaces the procedures of some commands. For example, Quit and CloseAll must close frames, but the viewer
// does not know the frames.
void TakeOver(UIMenuItem* item) {
    // An item without a name gives an empty string, which matches none of the commands below.
    const std::string_view name =
        UIMenuItemGetName(item) == kNoAtom ? "" : RTAtomGetString(UIMenuItemGetName(item));
    // The message is posted, not sent, so the frame closes only after the item's procedure has
    // returned.
    if (name == "Quit") // closing the last frame ends the program
        UIMenuItemSetExecuteProc(
            item, [](RTWord) { WinPostMsg(CurrentFrameWindow(), WM_CLOSE, 0, 0); }, 0);
    if (name == "CloseAll") {
        UIMenuItemSetExecuteProc(
            item, [](RTWord) { WinPostMsg(CurrentFrameWindow(), kMessageTellAllFrames, WM_CLOSE, 0); }, 0);
        UIMenuItemSetComputeEnabledProc(item, nullptr, 0);
    }
    if (name == "Print") UIMenuItemSetComputeEnabledProc(item, PrintEnabledProc, 0);
    if (name == "PageSetup")
        UIMenuItemSetComputeEnabledProc(
            item, [](RTWord) -> RTBool { return UIAppGetActiveDoc() != nullptr; }, 0);
}

void ItemAdded(UIMenu* menu, int32_t index) {
    const UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(menu, index));
    TakeOver(item.get());
    for (HWND window : WindowsOf(menu)) InsertItem(window, menu, index);
    // Only an item with a shortcut, or with a submenu whose items may have some, can change the
    // accelerator tables.
    if (UIMenuItemHasSubmenu(item.get()) || !ShortcutText(item.get()).empty()) RefreshAccelerators();
}

// Removes an item from all windows that show its menu. The accelerator may stay, because it does nothing
// without an item.
void ItemRemoved(UIMenu* menu, int32_t index) {
    // The item is looked up by its index, so this must run while the item is still in the menu.
    const UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(menu, index));
    for (HWND window : WindowsOf(menu))
        WinSendMsg(window, MM_DELETEITEM, Words(CommandOf(item.get()), false), 0);
}

void TitleChanged(UIMenuItem* item) {
    for (HWND window : WindowsOf(UIMenuItemGetParentMenu(item)))
        WinSendMsg(window, MM_SETITEMTEXT, Words(CommandOf(item), false), WordOf(LabelOf(item).c_str()));
}

// Handles messages while a pop-up menu is open. Returns the chosen command number, or 0.
uint16_t AwaitChoice(HWND window, HWND owner) {
    QMSG message;
    // The platform hides the menu when the user chooses or cancels. Until then this loop
    // dispatches the messages of the whole thread, so other windows keep working.
    while (WinIsWindowVisible(window)) {
        if (!WinGetMsg(&message)) {
            // The outer message loop must get the WM_QUIT message, too. `mp1` tells why the program must end.
            WinPostQueueMsg(HMQ(WinQueryWindowULong(window, QWL_HMQ)), WM_QUIT, message.mp1, 0);
            return 0;
        }
        WinDispatchMsg(&message);
    }
    // A choice is waiting as a WM_COMMAND message for the owner. It is removed here, so that the
    // frame does not run the item a second time. Without a choice there is no such message.
    return WinPeekMsg(&message, owner, WM_COMMAND, WM_COMMAND, PM_REMOVE) ? LowWord(message.mp1) : 0;
}

// Shows a pop-up menu, and runs the item that the user chooses. Returns false if the user chooses none.
int32_t PopUp(UIMenu* menu, int16_t x, int16_t y, RTBool rightButton, int32_t initialIndex) {
    const HWND owner = CurrentFrame() ? CurrentFrameWindow() : WinQueryActiveWindow();
    const HWND window = NewMenuWindow(menu, owner);
    // The window of a pop-up menu does not have ActionBarProc, so its states and those of its
    // submenus are set before it is shown.
    RefreshStates(window);
    for (int32_t i = 0; i < UIMenuGetNumMenuItems(menu); i++) {
        const UIMenuItemPtr item(UIMenuAcquireMenuItemByIndex(menu, i));
        // An item without a submenu gives a null menu, for which WindowsOf finds no windows.
        for (HWND inner : WindowsOf(UIMenuPtr(UIMenuItemAcquireSubmenu(item.get())).get()))
            RefreshStates(inner);
    }
    const UIMenuItemPtr initial(UIMenuAcquireMenuItemByIndex(menu, initialIndex));
    // The menu accepts both mouse buttons and the keyboard. The initial item is selected only if
    // the menu was not opened with the right button.
    const uint32_t options = PU_HCONSTRAIN | PU_VCONSTRAIN | PU_MOUSEBUTTON1 | PU_MOUSEBUTTON2 | PU_KEYBOARD |
                             (rightButton ? PU_MOUSEBUTTON2DOWN : PU_MOUSEBUTTON1DOWN) |
                             (initial && !rightButton ? uint32_t(PU_SELECTITEM) : 0);
    // The viewer counts `y` from the top of the screen, the platform from the bottom. On a screen
    // 768 high, 200 becomes 568.
    WinPopupMenu(HWND_DESKTOP, owner, window, x, WindowHeight(HWND_DESKTOP) - y, CommandOf(initial.get()),
                 options);
    UIMenuItem* chosen = ItemOfCommand(AwaitChoice(window, owner));
    // The window goes before the item runs, because the item's procedure may open other windows or
    // change the menus.
    WinDestroyWindow(window);
    if (chosen) UIMenuItemExecute(chosen);
    return chosen != nullptr;
}

// Adding or removing a menu fills all bars again, while changes of single items only touch the
// windows of their menu. Destroying a menu bar clears `menubar` only if no other bar has replaced
// it.
constexpr UIMenubarServer kServer = {
    .newMenubar = [](UIMenubar* bar) { return WordOf(menubar = bar); },
    .destroyMenubar = [](UIMenubar* bar) { menubar = menubar == bar ? nullptr : menubar; },
    .hideMenubar = [](UIMenubar*) { ShowBar(kClientAreaMenubarShown, false); },
    .showMenubar = [](UIMenubar*) { ShowBar(kClientAreaMenubarShown, true); },
    .releaseMenu = ReleaseMenu,
    .menuAdded = MenusChanged,
    .menuRemoved = MenusChanged,
    .newMenuItem = NewItem,
    .menuItemAdded = ItemAdded,
    .menuItemRemoved = ItemRemoved,
    .releaseMenuItem = [](UIMenuItem* item) { items.erase(CommandOf(item)); },
    .menuItemTitleChanged = TitleChanged,
    .popUp = PopUp,
};

constexpr UIViewServer kViewServer = {
    .name = kMenubarViewClass, .Create = CreateActionBar, .Destroy = DestroyActionBar};

} // namespace

// Searches all items that have a number, including those of pop-up menus. ExecuteCommand finds
// only items of the menu bar.
UIMenuItem* ItemOfCommand(uint16_t command) {
    const auto found = items.find(command);
    return found == items.end() ? nullptr : found->second;
}

bool ExecuteCommand(uint16_t command) {
    const UIMenuItemPtr item(command >= kFirstCommand ? UIMenubarAcquireMenuItemByServerData(menubar, command)
                                                      : nullptr);
    const viewer::ByUser cause;
    if (item && !UIAppIsPrinting()) UIMenuItemExecute(item.get());
    // Tells whether the item exists, not whether it ran. During printing the result is true,
    // although nothing is executed.
    return item != nullptr;
}

void RefreshAccelerators() {
    // Reaches the frames through their menu bars, so a frame without one is left as it is.
    for (const auto& [bar, record] : actionBars) SetAccelerators(record.frame, menubar);
}

void RegisterMenubarServer() { UIMenubarRegisterServer(&kServer); }
void RegisterMenubarView() { UIViewRegisterServer(&kViewServer); }

} // namespace shell
