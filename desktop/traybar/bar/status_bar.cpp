// Creates the bar from its files, saves it and ends it.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/base/trace.h"
#include "desktop/traybar/widgets/factory.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/files/whole_file.h"
#include "platform/desktop/objects.h"
#include "platform/windows/controls/classes.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"
#include "platform/windows/window_list.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <exception>
#include <mutex>
#include <utility>

namespace traybar {

StatusBar* TheBar = nullptr;

namespace {

constexpr uint32_t kSaveDelay = 10'000;

std::terminate_handler terminateBefore = nullptr;

void SigHandler() {
    Trace({"sbar", "SigHandler(int)"});
    if (terminateBefore) terminateBefore();
    std::abort();
}

// Whether the identifier in `record` fits the type of the widget. Only a tray may have a tray's identifier,
// which must match the number of the tray. Otherwise two trays could use the same file.
bool IsPlausible(const WidgetRecord& record) {
    const uint32_t tray = uint32_t(record.id - kIdFirstTray);
    return record.type == WidgetType::Dock ? tray < kTrayCount && tray == record.data : tray >= kTrayCount;
}

// Fills `tray` with the objects in the file TRAYBAR.CFI. Each line is the identifier of a desktop object.
void AddInitObjects(Tray* tray) {
    std::string text = platform::ReadWholeFile(BarFilePath("TRAYBAR.CFI"), kLargestBarFile);
    text = text.substr(0, text.find('\x1A'));
    std::erase(text, '\r');
    for (size_t start = 0, end; start < text.size(); start = end + 1) {
        end = std::min(text.find('\n', start), text.size());
        const std::string line = text.substr(start, end - start);
        if (line.empty()) continue;
        TracePrintf("%s: Trying to add object with ID '%s'\n", "AddInitObjects(DockWidget*)", line.c_str());
        tray->AddObject(WinQueryObject(line.c_str()), nullptr);
    }
}

// Whether `frame` is the window of an open view of a desktop object, and neither hidden nor minimized.
bool ShowsObject(HWND frame) {
    SWP place = {};
    if (!WinIsWindowVisible(frame) || !WinQueryWindowPos(frame, &place) || place.fl & SWP_MINIMIZE)
        return false;
    char name[16] = "";
    if (const HWND client = WinWindowFromID(frame, FID_CLIENT)) WinQueryClassName(client, name, sizeof name);
    return name == std::string_view("View");
}

} // namespace

StatusBar::StatusBar(HWND parent) : hwndParent_(parent), lastMoveTime_(WinGetCurrentTime()) {
    static std::once_flag once;
    std::call_once(once, [] {
        terminateBefore = std::set_terminate(SigHandler);
        DosExitList(EXLST_ADD, AtExit);
    });
    TheBar = this;
    SetDefaults();
    CreateStatusWindow();
    if (!hwnd_) return;
    OpenSharedBlock();
    const bool configured = ReadConfig();
    Place();
    SizeObjects();
    if (!configured) FillTrays();
    Restack();
    ScheduleSave();
    AttachWindow();
}

void StatusBar::SetDefaults() {
    options_ = {};
    options_.iconSize = uint16_t(WinQuerySysValue(SV_CYICON) / 2);
    if (HasSwitch("TDCPUMETERDISABLED")) options_.resourceMask &= ~kMonitorProcessor;
}

bool StatusBar::ReadConfig() {
    std::string bytes;
    StatusBarConfig config;
    const auto isWhole = [&](std::string_view all) {
        return DecodeConfig(all, &config) != ConfigState::Corrupt;
    };
    const int error = platform::ReadStoredFile(ConfigFilePath(), kLargestBarFile, isWhole, &bytes);
    if (error && error != ENOENT) Complain(kTextCannotRead);
    if (error) return false;

    if (const ConfigState state = DecodeConfig(bytes, &config); state != ConfigState::Sound) {
        Complain(state == ConfigState::OldVersion ? kTextOldFile : kTextFileCorrupt);
        platform::SetAsideFile(ConfigFilePath());
        return false;
    }
    options_ = config.options;
    FitToScreen(&config, uint16_t(WinQuerySysValue(SV_CXSCREEN)));
    for (const WidgetRecord& record : config.records) {
        const bool isSecondTray = FindTray(record.id - kIdFirstTray);
        if (IsPlausible(record) && !isSecondTray) PushObject(CreateWidgetFromRecord(record));
    }
    CreateMissingTrays();
    SelectTray(config.currentTray < kTrayCount ? int(config.currentTray) : 0);
    return true;
}

// Prepares the first tray. Must be called only if the bar has no valid configuration file. The buttons of the
// tray are in another file, which may still exist. So the initial objects are added only if the tray has no
// buttons.
void StatusBar::FillTrays() {
    Tray* first = FindTray(0);
    if (!Assert(first, {"sbar", "StatusBar::StatusBar(HWND)"}, "d")) return;
    if (first->buttons.empty()) AddInitObjects(first);
    first->flags |= DOCK_INUSE;
}

void StatusBar::ScheduleSave() { saveDue_ = WinGetCurrentTime() + kSaveDelay; }

void StatusBar::WriteConfig() {
    saveDue_.reset();
    StatusBarConfig config = {options_, uint32_t(CurrentTray()), uint16_t(WinQuerySysValue(SV_CXSCREEN)), {}};
    for (size_t i = 0; i < objects_.size(); i++) {
        StatusObject* widget = objects_[i].get();
        WidgetRecord record = {widget->rect, 0, widget->Type(), widget->clicked, widget->id};
        Guarded([&] { widget->SaveRecord(&record); });
        config.records.push_back(record);
    }
    if (!SaveBarFile(ConfigFilePath(), EncodeConfig(config))) Complain(kTextCannotWrite);
}

void StatusBar::End() {
    Trace({"sbar", "StatusBar::~StatusBar()"});
    WriteConfig();
    Enable(false);
    for (auto& widget : std::exchange(objects_, {})) Guarded([&] { Retire(std::move(widget)); });
    hwnd_ = 0;
    if (TheBar == this) TheBar = nullptr;
    DeleteLater(std::shared_ptr<StatusBar>(this));
}

void StatusBar::AtExit(uint32_t) {
    if (const HSWITCH entry = listedWindow ? WinQuerySwitchHandle(listedWindow) : 0)
        WinRemoveSwitchEntry(entry);
    if (TheBar && TheBar->saveDue_) Guarded([] { TheBar->WriteConfig(); });
}

void StatusBar::EnableBubbleHelp(bool on) {
    options_.bubbleHelp = on;
    if (!on) DestroyBubble();
}

void StatusBar::SetResourceMask(uint32_t mask) {
    if (std::exchange(options_.resourceMask, mask) == mask) return;
    if (StatusObject* monitor = FindObject(objects_, kIdMonitor)) {
        monitor->SizeChanged();
        monitor->Invalidate();
    }
}

int32_t StatusBar::TextWidth(const std::string& text) const { return WidthOfText(WindowSpace(hwnd_), text); }

void PostCommandToTopWindow(uint16_t id) {
    const std::vector<HWND> windows = platform::ChildWindows(HWND_DESKTOP);
    const auto front = std::ranges::find_if(windows, ShowsObject);
    TheBar->MenuOpened(nullptr); // otherwise a button whose menu was canceled would get this command
    WinPostMsg(front == windows.end() ? TheBar->Window() : WinWindowFromID(*front, FID_CLIENT), WM_COMMAND,
               id, Words(CMDSRC_OTHER, true));
}

} // namespace traybar
