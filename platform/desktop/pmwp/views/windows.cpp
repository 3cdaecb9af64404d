// The desktop's own window, the frames of folders with their stored places, and the window list.
#include "platform/desktop/bytes.h"
#include "platform/desktop/pmwp/classes/workplace.h"
#include "platform/desktop/pmwp/views/icon_view.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"
#include "platform/windows/window_list.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr size_t kPlaceOffset = 18, kPlaceSize = 26; // x, y, width and height, 16 bits each
constexpr POINTL kUsualScreen = {1024, 768}, kFolderSize = {570, 400}, kLeastSize = {160, 120};
constexpr int32_t kCascadeStep = 28, kCascadeSteps = 8;
constexpr uint32_t kListOfWindows = 10;

POINTL ScreenSize() {
    return TheWorkplace().hasWindows ? POINTL{WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN)}
                                     : kUsualScreen;
}

std::string PlaceKey(WPObject* object) { return std::to_string(object->wpQueryHandle()) + "@10"; }

// Where it was when it was closed, else a step further than the last one; and always within reach.
SWP ViewPlace(WPObject* object) {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    const std::string stored = TheWorkplace().user.Read(kFolderPlaces, PlaceKey(object));
    ByteReader reader(stored);
    reader.Take(kPlaceOffset);
    SWP place = {};
    for (int32_t* value : {&place.x, &place.y, &place.cx, &place.cy}) *value = int16_t(reader.Number(2));
    if (!reader) {
        static int32_t opened = 0;
        const int32_t step = kCascadeStep * (opened++ % kCascadeSteps);
        place = {0, kFolderSize.x, kFolderSize.y, area.xLeft + 140 + step,
                 area.yTop - 40 - step - kFolderSize.y};
    }
    place.cx = std::min(std::max(place.cx, kLeastSize.x), area.xRight - area.xLeft);
    place.cy = std::min(std::max(place.cy, kLeastSize.y), area.yTop - area.yBottom);
    place.x = std::clamp(place.x, area.xLeft, area.xRight - place.cx);
    place.y = std::clamp(place.y, area.yBottom, area.yTop - place.cy);
    return place;
}

void OpenStartupFolders() {
    for (const std::string& key : TheWorkplace().user.Keys(kStartupFolders))
        if (WPFolder* folder = AsFolder(wpclsQueryObject(HOBJECT(strtoul(key.c_str(), nullptr, 16)))))
            for (WPObject* object : folder->wpQueryContent()) object->wpViewObject(OPEN_DEFAULT);
}

void FillWindowList(HWND list) {
    std::vector<SWENTRY> entries;
    WinQuerySwitchList(&entries);
    for (const auto& [handle, entry] : entries) {
        if (entry.uchVisibility != SWL_VISIBLE) continue;
        const MRESULT row = WinSendMsg(list, LM_INSERTITEM, LIT_END, WordOf(entry.szSwtitle.c_str()));
        WinSendMsg(list, LM_SETITEMHANDLE, row, handle);
    }
    WinSendMsg(list, LM_SELECTITEM, 0, true);
}

MRESULT WindowListProcedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_CONTROL && mp1 == Words(kListOfWindows, LN_ENTER)) return WinDismissDlg(dialog, DID_OK);
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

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

HWND OpenIconWindow(WPObject* object) {
    const uint32_t flags =
        FCF_TITLEBAR | FCF_SYSMENU | FCF_SIZEBORDER | FCF_MINBUTTON | FCF_MAXBUTTON | FCF_TASKLIST;
    HWND client = 0;
    const HWND frame = WinCreateStdWindow(HWND_DESKTOP, 0, &flags, IconView::kFolderClass, "", WS_VISIBLE,
                                          nullptr, 0, &client);
    if (!frame) return 0;
    WinSendMsg(frame, WM_SETICON, object->wpQueryIcon(), 0);
    IconView::Attach(client, object);
    const SWP place = ViewPlace(object);
    WinSetWindowPos(frame, HWND_TOP, place.x, place.y, place.cx, place.cy,
                    SWP_MOVE | SWP_SIZE | SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
    return WinSetFocus(client) ? frame : 0;
}

// With damaged profiles the identifier cannot be stored, but the folder is there.
bool OpenDesktop() {
    WPFolder* desktop = FolderNamed(kDesktopId);
    if (!desktop) desktop = FolderNamed("C:\\" + Text(kTextDesktop));
    if (!desktop) return false;
    IconView::Register();
    TheWorkplace().onChange = IconView::TellAll;
    const HWND window = WinCreateWindow(HWND_DESKTOP, IconView::kDesktopClass, "", WS_VISIBLE | WS_BACKDROP,
                                        0, 0, ScreenSize().x, ScreenSize().y, 0, HWND_BOTTOM, 0);
    WinSetWindowPos(window, HWND_BOTTOM, 0, 0, 0, 0, SWP_ZORDER); // also under the windows of other processes
    IconView::Attach(window, desktop);
    WinSetFocus(window);
    OpenStartupFolders();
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

void ShowWindowList() {
    const HWND dialog =
        WinLoadDlg(HWND_DESKTOP, 0, WindowListProcedure, ShellModule(), kDialogWindowList, nullptr);
    const HWND list = WinWindowFromID(dialog, kListOfWindows);
    FillWindowList(list);
    const bool chosen = WinProcessDlg(dialog) == DID_OK;
    const MRESULT row = WinSendMsg(list, LM_QUERYSELECTION, LIT_FIRST, 0);
    const HSWITCH entry = chosen && row >= 0 ? HSWITCH(WinSendMsg(list, LM_QUERYITEMHANDLE, row, 0)) : 0;
    WinDestroyWindow(dialog);
    if (entry) WinSwitchToProgram(entry);
}

void ShutDown(HWND owner) {
    if (Confirm(owner, Text(kTextConfirmShutdown))) WinShutdownSystem();
}

} // namespace platform::desktop
