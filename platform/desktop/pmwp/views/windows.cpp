// The desktop's own window, the frame windows of all views and their stored positions, and the window list.
#include "platform/control/bytes.h"
#include "platform/desktop/pmwp/views/folder_view.h"
#include "platform/desktop/pmwp/workplace/own_starts.h"
#include "platform/desktop/pmwp/workplace/profile_pair.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/dialogs/lockup.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"
#include "platform/windows/window_list.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr size_t kPlaceOffset = 18, kPlaceSize = 26; // x, y, width and height, 16 bits each
constexpr POINTL kFolderSize = {660, 440}, kLeastSize = {160, 120}, kFirstCorner = {140, 40};
constexpr int32_t kCascadeStep = 28, kCascadeSteps = 8;

POINTL ScreenSize() {
    if (TheWorkplace().hasWindows) return {WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN)};
    const ScreenExtent last = StoredScreenSize(TheWorkplace().user);
    return {last.width, last.height};
}

std::string PlaceKey(WPObject* object) { return std::to_string(object->wpQueryHandle()) + "@10"; }

// Opens an object as soon as the drives of the files in `needed` have answered. The desktop does not wait for
// them. `notify` is passed to AskAboutStarts.
void OpenWhenDrivesAnswer(WPObject* object, std::vector<std::string> needed, HWND notify) {
    while (!needed.empty()) {
        const std::string path = needed.back();
        needed.pop_back();
        const auto answered = [=] {
            RunOnWindowThread([=] {
                const StartsByItself scope;
                OpenWhenDrivesAnswer(object, needed, notify);
                AskAboutStarts(notify);
            });
        };
        if (WhenDriveAnswers(path, answered)) return;
    }
    if (!object->IsFreed()) object->wpViewObject(OPEN_DEFAULT);
}

void OpenStartupFolders(HWND notify) {
    if (ProfilesDiffer()) return;
    const StartsByItself scope;
    const auto needed = [](WPObject* object) {
        const Awaiting nobody;
        return PathsToOpen(object);
    };
    for (const std::string& key : TheWorkplace().user.Keys(kStartupFolders))
        if (WPFolder* folder = AsFolder(
                wpclsQueryObject(MakeHandle(Kind::FileSystem, uint16_t(strtoul(key.c_str(), nullptr, 16))))))
            for (WPObject* object : folder->wpQueryContent())
                OpenWhenDrivesAnswer(object, needed(object), notify);
}

class WindowListDialog : public DialogWindow {
public:
    static inline HWND shown = 0; // there is only one, which may be behind other windows
    HSWITCH chosen = 0;

private:
    enum : uint32_t { kList = 10 };

    void Init() override {
        shown = Window();
        std::vector<SWENTRY> entries;
        WinQuerySwitchList(&entries);
        for (const auto& [handle, entry] : entries)
            if (entry.uchVisibility == SWL_VISIBLE) Item(kList).Append(entry.szSwtitle, handle);
        Item(kList).Select(0);
    }
    void ListEnter(int, uint32_t) override { PressOK(); }
    void OK() override {
        chosen = HSWITCH(Item(kList).SelectedHandle().value_or(0));
        // If the dialog were still active when it closes, the window below it would be activated. This could
        // happen after the chosen window was activated, which would then lose the focus. So the desktop,
        // which is the window at the bottom, is activated first.
        WinSetActiveWindow(WinQueryWindow(HWND_DESKTOP, QW_BOTTOM));
        Dismiss(DID_OK);
    }
};

} // namespace

POINTL PointOfPercents(const std::string& x, const std::string& y) {
    const auto part = [](const std::string& percent, int32_t whole) {
        return (int32_t(std::clamp(strtol(percent.c_str(), nullptr, 10), 0L, 100L)) * whole + 99) / 100;
    };
    return {part(x, ScreenSize().x), part(y, ScreenSize().y)};
}

void StoreViewPlace(WPObject* object, POINTL corner, POINTL size) {
    std::string bytes = Bytes(kPlaceSize, 2);
    bytes.resize(kPlaceOffset);
    for (int32_t value : {corner.x, corner.y, size.x, size.y}) bytes += Bytes(value, 2);
    if (object->wpQueryHandle()) TheWorkplace().user.Write(kFolderPlaces, PlaceKey(object), bytes);
}

std::optional<RECTL> StoredViewPlace(WPObject* object) {
    const std::string stored = TheWorkplace().user.Read(kFolderPlaces, PlaceKey(object));
    ByteReader reader(stored);
    reader.Take(kPlaceOffset);
    const auto next = [&] { return int32_t(int16_t(reader.Number(2))); };
    const POINTL corner = {next(), next()}, size = {next(), next()};
    if (!reader) return std::nullopt;
    return RECTL{corner.x, corner.y, corner.x + std::max(size.x, kLeastSize.x),
                 corner.y + std::max(size.y, kLeastSize.y)};
}

void RememberViewPlace(WPObject* object, HWND frame) {
    if (SWP place; !object->IsFreed() && WinQueryNormalPos(frame, &place))
        StoreViewPlace(object, {place.x, place.y}, {place.cx, place.cy});
}

POINTL NextViewCorner(POINTL size) {
    static int32_t opened = 0;
    const int32_t step = kCascadeStep * (opened++ % kCascadeSteps);
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    return {area.xLeft + kFirstCorner.x + step, area.yTop - kFirstCorner.y - step - size.y};
}

// The frame gets a size at once, because FrameSizeFor could not measure the width of its borders otherwise.
HWND MakeViewFrame(WPObject* object, uint32_t frameFlags) {
    HWND client = 0;
    const HWND frame = WinCreateStdWindow(HWND_DESKTOP, 0, &frameFlags, View::kClientClass, "", WS_VISIBLE,
                                          nullptr, 0, &client);
    if (!frame) return 0;
    WinSendMsg(frame, WM_SETICON, object->wpQueryIcon(), 0);
    WinSetWindowPos(frame, 0, 0, 0, kFolderSize.x, kFolderSize.y, SWP_SIZE);
    return client;
}

POINTL FrameSizeFor(HWND client, POINTL clientSize) {
    RECTL inner = {}, outer = {};
    WinQueryWindowRect(client, &inner);
    WinQueryWindowRect(WinQueryWindow(client, QW_PARENT), &outer);
    return {clientSize.x + outer.xRight - inner.xRight, clientSize.y + outer.yTop - inner.yTop};
}

void PlaceViewFrame(HWND client, POINTL corner, POINTL size) {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    size = {std::min(size.x, area.xRight - area.xLeft), std::min(size.y, area.yTop - area.yBottom)};
    WinSetWindowPos(
        WinQueryWindow(client, QW_PARENT), 0, std::clamp(corner.x, area.xLeft, area.xRight - size.x),
        std::clamp(corner.y, area.yBottom, area.yTop - size.y), size.x, size.y, SWP_MOVE | SWP_SIZE);
}

void ShowViewFrame(HWND client, POINTL corner, POINTL size) {
    PlaceViewFrame(client, corner, size);
    WinSetWindowPos(WinQueryWindow(client, QW_PARENT), HWND_TOP, 0, 0, 0, 0,
                    SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
    WinSetFocus(client);
}

static bool CanUseKeys(HWND window) {
    SWP place;
    return WinQueryWindowPos(window, &place) && !(place.fl & SWP_MINIMIZE);
}

static void ReturnKeys(HWND before) {
    if (CanUseKeys(before)) WinSetActiveWindow(before);
}

bool OpenDesktop(HWND notify) {
    WPFolder* desktop = FolderNamed(kDesktopId);
    // If the profiles are damaged, the desktop's folder may have no identifier. Then find it by its name.
    if (!desktop) desktop = FolderNamed("C:\\" + Text(kTextDesktop));
    if (!desktop) return false;
    View::Register();
    TheWorkplace().onChange = View::TellAll;
    const HWND window = WinCreateWindow(HWND_DESKTOP, View::kDesktopClass, "", WS_VISIBLE | WS_BACKDROP, 0, 0,
                                        ScreenSize().x, ScreenSize().y, 0, HWND_BOTTOM, 0);
    WinSetWindowPos(window, HWND_BOTTOM, 0, 0, 0, 0, SWP_ZORDER); // also under the windows of other processes
    View::Attach(std::make_shared<FolderView>(window, desktop, OPEN_CONTENTS));
    // If the shell was restarted, the user may be working in another program, which must stay active.
    const HWND inUse = WinQueryActiveWindow();
    if (!CanUseKeys(inUse)) WinSetFocus(window);
    OpenStartupFolders(notify);
    ReturnKeys(inUse);
    if (LocksUpAtStart()) WinLockupSystem();
    return true;
}

void CloseAllViews() {
    for (HWND window : ChildWindows(HWND_DESKTOP))
        if (IsOwnWindow(window) && WinWindowFromID(window, FID_CLIENT)) WinSendMsg(window, WM_CLOSE, 0, 0);
}

void EnterInWindowList(HWND frame) {
    const SWCNTRL entry = {.hwnd = frame};
    WinAddSwitchEntry(&entry);
}

void CloseAndReturn(HWND window, HWND before) {
    const bool hadKeys = WinQueryActiveWindow() == window;
    WinDestroyWindow(window);
    if (hadKeys) ReturnKeys(before);
}

void ShowWindowList() {
    if (WinIsWindow(WindowListDialog::shown)) return void(WinSetActiveWindow(WindowListDialog::shown));
    const HWND active = WinQueryActiveWindow();
    WindowListDialog dialog;
    if (dialog.Run(0, ShellModule(), kDialogWindowList) == DID_OK && dialog.chosen)
        WinSwitchToProgram(dialog.chosen);
    else
        ReturnKeys(active);
}

// Asks the user whether to shut the desktop down. If a shutdown has already begun, and other programs still
// ask the user about it, the answer "No" also cancels that shutdown.
void ShutDown(HWND owner) {
    const HWND active = WinQueryActiveWindow();
    const std::string work = RunningWork();
    if (Confirm(owner, work.empty() ? Text(kTextConfirmShutdown) : Text(kTextConfirmCancel, work)))
        return void(WinShutdownSystem());
    WinCancelShutdown(HMQ(WinQueryWindowULong(owner, QWL_HMQ)), false);
    ReturnKeys(active);
}

} // namespace platform::desktop

HWND WPFolder::wpOpen(uint32_t view) {
    using namespace platform::desktop;
    if (!IsFolderView(view) || !ShellHasWindows() || IsFreed()) return WPFileSystem::wpOpen(view);
    const HWND client = MakeViewFrame(this, FCF_TITLEBAR | FCF_SYSMENU | FCF_SIZEBORDER | FCF_MINBUTTON |
                                                FCF_MAXBUTTON | FCF_TASKLIST);
    if (!client) return 0;
    View::Attach(std::make_shared<FolderView>(client, this, view));
    if (const std::optional<RECTL> place = StoredViewPlace(this))
        ShowViewFrame(client, {place->xLeft, place->yBottom},
                      {place->xRight - place->xLeft, place->yTop - place->yBottom});
    else
        ShowViewFrame(client, NextViewCorner(kFolderSize), kFolderSize);
    return WinQueryWindow(client, QW_PARENT);
}
