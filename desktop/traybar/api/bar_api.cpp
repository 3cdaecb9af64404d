/*
 * Offers the status bar and its trays as plain functions that take a StatusBar pointer. Do, Ask
 * and WithDock carry the calls to the bar or to a tray; without a bar or tray they do nothing or
 * return a fixed answer. Two pieces of state connect the tray functions: the snapshot for Undo,
 * and the set of shadows whose buttons are gone. SaveTraySettings takes the snapshot before
 * changes, RestoreTraySettings goes back to it, and DiscardTraySettings ends it and lets the
 * leftover shadows be deleted. The table at the end binds a selection of the functions to
 * ordinals.
 */
#include "desktop/traybar/api/bar_api.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/trace.h"
#include "desktop/traybar/buttons/object_menu.h"
#include "desktop/traybar/docks/app_widget.h"
#include "desktop/traybar/docks/dock_widget.h"
#include "platform/control/files/stored_file.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <cstring>
#include <set>
#include <utility>

namespace traybar {

namespace {

template <class Work> void Do(StatusBar* bar, Work work) {
    if (bar) Guarded(work);
}
template <class Result, class Work> Result Ask(StatusBar* bar, Result otherwise, Work work) {
    return bar ? Guarded(otherwise, work) : otherwise;
}
template <class Work> void WithDock(StatusBar* bar, int tray, Work work) {
    Do(bar, [&] {
        if (DockWidget* dock = FindDock(tray)) work(dock);
    });
}

// The contents of all trays when SaveTraySettings was called. They come from the trays themselves, because
// their files may lack the latest changes.
struct Snapshot {
    int currentTray;
    DockWidgetConfig trays[kTrayCount];
};
std::optional<Snapshot> snapshot;

// The shadows whose buttons were removed when a tray was emptied. They are kept as long as Undo can bring the
// buttons back. After that, those that are in no tray are deleted, unless the user has dragged them out of a
// tray into a visible folder.
std::set<HOBJECT> leftShadows;

// Must run before the tray is cleared or refilled, because it reads the shadows from the current
// contents.
void LeaveShadows(DockWidget* dock) {
    const std::vector<HOBJECT> shadows = dock->Contents().shadows;
    leftShadows.insert(shadows.begin(), shadows.end());
}

void DeleteLeftShadows() {
    // While a snapshot exists, Undo may still need the shadows, so nothing is deleted. The set
    // also stays as it is when there is no bar whose trays could be compared with it.
    if (snapshot || !TheBar) return;
    std::set<HOBJECT> left = std::exchange(leftShadows, {});
    for (int tray = 0; tray < kTrayCount; tray++)
        WithDock(TheBar, tray, [&](DockWidget* dock) {
            // A shadow can have returned to a tray, through Undo or SetTrayObjects, and must then
            // survive.
            for (HOBJECT shadow : dock->Contents().shadows) left.erase(shadow);
        });
    for (HOBJECT shadow : left)
        Guarded([&] {
            // The handle may be stale by now, so the object has to exist, be a shadow and still
            // lie in the kNowhereId folder before it is freed.
            WPObject* object = wpclsQueryObject(shadow);
            if (object && object->somIsA(kShadowClass) &&
                object->wpQueryFolder() == wpclsQueryObjectFromName(kNowhereId))
                object->wpFree();
        });
}

} // namespace

StatusBar* NewStatusBar(HWND parent) {
    // The unique_ptr deletes the bar if it has no window, so TheBar is cleared to keep it from
    // pointing to a deleted object. On success, the caller gets the bare pointer.
    auto bar = std::make_unique<StatusBar>(parent);
    if (bar->Window()) return bar.release();
    TheBar = nullptr;
    return nullptr;
}

void DeleteStatusBar(StatusBar* bar) {
    if (!bar) return;
    Trace({"sbarapi", "DeleteStatusBar(void*)"});
    // Disables the bar while its window still exists. After WinDestroyWindow, `bar` is not used
    // again.
    Enable(bar, false);
    TracePrintf("Destroying StatusBar, HWND=%x\n", bar->Window());
    WinDestroyWindow(bar->Window());
    Trace({"sbarapi", "DeleteStatusBar(void*)"});
}

// The callback belongs to the class, not to one bar, so it can be set before a bar exists, and a
// new one replaces the old.
void RegisterNotify(void (*notify)(uint32_t)) { StatusBar::notify = notify; }
HWND StatusWindow(StatusBar* bar) {
    return Ask(bar, HWND(0), [&] { return bar->Window(); });
}
void SetBarOwner(StatusBar* bar, WPObject* owner) {
    Do(bar, [&] { bar->ownerObject = owner; });
}
void Save(StatusBar* bar) {
    Do(bar, [&] { bar->ScheduleSave(); });
}
void SaveNow(StatusBar* bar) {
    Do(bar, [&] { bar->WriteConfig(); });
}

void Enable(StatusBar* bar, bool on) {
    Do(bar, [&] { bar->Enable(on); });
}
void SetPosition(StatusBar* bar, BarPosition position) {
    Do(bar, [&] { bar->SetPosition(position); });
}
void SetAlwaysOnTop(StatusBar* bar, bool on) {
    Do(bar, [&] { bar->SetAlwaysOnTop(on); });
}
void DisplayAlways(StatusBar* bar, bool on) {
    Do(bar, [&] { bar->SetDisplayAlways(on); });
}
void EnableBubbleHelp(StatusBar* bar, bool on) {
    Do(bar, [&] { bar->EnableBubbleHelp(on); });
}
void EnableLargeIcons(StatusBar* bar, bool on) {
    Do(bar, [&] { bar->SetIconSize(on ? kLargeIcons : kSmallIcons); });
}
void SetLockupShutdown(StatusBar* bar, bool confirm) {
    Do(bar, [&] { bar->SetLockupShutdown(confirm); });
}
void SetResourceMask(StatusBar* bar, uint32_t mask) {
    Do(bar, [&] { bar->SetResourceMask(mask); });
}

bool IsEnabled(StatusBar* bar) {
    return Ask(bar, false, [&] { return bar->IsEnabled(); });
}
BarPosition Position(StatusBar* bar) {
    return Ask(bar, kBarAtBottom, [&] { return bar->Options().position; });
}
bool AlwaysOnTop(StatusBar* bar) {
    return Ask(bar, true, [&] { return bar->Options().alwaysOnTop; });
}
bool IsDisplayAlways(StatusBar* bar) {
    return Ask(bar, true, [&] { return bar->Options().displayAlways; });
}
bool BubbleHelpEnabled(StatusBar* bar) {
    return Ask(bar, true, [&] { return bar->Options().bubbleHelp; });
}
bool LargeIcons(StatusBar* bar) {
    // Any size other than kSmallIcons counts as large.
    return Ask(bar, false, [&] { return bar->Options().iconSize != kSmallIcons; });
}
bool ConfirmLockupShutdown(StatusBar* bar) {
    return Ask(bar, true, [&] { return bar->Options().confirmLockupShutdown; });
}
uint32_t QueryResourceMask(StatusBar* bar) {
    return Ask(bar, 0u, [&] { return bar->Options().resourceMask; });
}

void EnableTray(StatusBar* bar, int tray, bool inUse) {
    Do(bar, [&] { bar->EnableTray(tray, inUse); });
}
bool IsTrayEnabled(StatusBar* bar, int tray) {
    return Ask(bar, false, [&] { return bar->IsTrayEnabled(tray); });
}
void SetTrayText(StatusBar* bar, int tray, const char* name) {
    if (Assert(name, {"dock", "DockWidget::SetName(char*)"}, "newName"))
        Do(bar, [&] { bar->SetTrayName(tray, name); });
}
void QueryTrayText(StatusBar* bar, int tray, char name[33]) {
    // Without a bar, `name` keeps its old contents.
    Do(bar, [&] { strcpy(name, bar->TrayName(tray).c_str()); });
}
int CurrentTray(StatusBar* bar) {
    return Ask(bar, 0, [&] { return bar->CurrentTray(); });
}
void SetCurrentTray(StatusBar* bar, int tray) {
    Do(bar, [&] { bar->SelectTray(tray); });
}
int AddTray(StatusBar* bar, const char* name) {
    return Ask(bar, -1, [&] { return bar->AddTray(name); });
}
void RenameCurrentTray(StatusBar* bar) {
    Do(bar, [&] { bar->RenameCurrentTray(); });
}

void DeleteTray(StatusBar* bar, int tray) {
    WithDock(bar, tray, [&](DockWidget* dock) {
        dock->flags &= ~DOCK_INUSE;
        LeaveShadows(dock);
        dock->Clear();
        platform::RemoveStoredFile(DockFileName(tray));
        if (tray == bar->CurrentTray()) dock->ShowNextTray();
    });
    // Runs after the tray is empty; otherwise, its shadows would still be found in a tray and be
    // kept.
    DeleteLeftShadows();
}

int GetTrayObjectCount(StatusBar* bar, int tray) {
    int count = 0;
    WithDock(bar, tray, [&](DockWidget* dock) { count = int(dock->buttons.size()); });
    return count;
}

int QueryTrayObjects(StatusBar* bar, int tray, std::span<HOBJECT> shadows) {
    size_t count = 0;
    WithDock(bar, tray, [&](DockWidget* dock) {
        // Fills no more than the caller's span: 5 buttons and room for 3 give 3.
        // GetTrayObjectCount tells how much room is needed.
        count = std::min(dock->buttons.size(), shadows.size());
        for (size_t i = 0; i < count; i++)
            shadows[i] = static_cast<AppWidget*>(dock->buttons[i].get())->Handle();
    });
    return int(count);
}

void SetTrayObjects(StatusBar* bar, int tray, std::span<const HOBJECT> objects) {
    WithDock(bar, tray, [&](DockWidget* dock) {
        LeaveShadows(dock);
        dock->Clear();
        for (HOBJECT object : objects) dock->AddObject(object, nullptr);
        bar->ScheduleSave();
    });
    // Comes after the new objects are added, so a shadow that is in both the old and the new
    // contents is kept.
    DeleteLeftShadows();
}

void AddObjectsToCurrentTray(StatusBar* bar, std::span<const HOBJECT> objects) {
    WithDock(bar, CurrentTray(bar), [&](DockWidget* dock) {
        for (HOBJECT object : objects) dock->AddObject(object, nullptr);
    });
}

void AddNewObjectsToCurrentTray(StatusBar* bar, std::span<const HOBJECT> objects) {
    WithDock(bar, CurrentTray(bar), [&](DockWidget* dock) {
        for (HOBJECT object : objects) dock->AddUniqueObject(object, nullptr);
    });
}

void PruneTrays(StatusBar* bar) {
    for (int tray = 0; tray < kTrayCount; tray++)
        if (IsTrayEnabled(bar, tray))
            WithDock(bar, tray, [](DockWidget* dock) { dock->RemoveDeadObjects(); });
}

void SaveTraySettings(StatusBar* bar) {
    // A second call keeps the first snapshot, so Undo goes back to the state at the first call
    // until DiscardTraySettings is called.
    if (!bar || snapshot) return;
    snapshot = Snapshot{CurrentTray(bar), {}};
    for (int tray = 0; tray < kTrayCount; tray++)
        WithDock(bar, tray, [&](DockWidget* dock) { snapshot->trays[tray] = dock->Contents(); });
}

void RestoreTraySettings(StatusBar* bar) {
    // The snapshot is kept, so the settings can be restored again until they are discarded.
    if (!snapshot) return;
    for (int tray = 0; tray < kTrayCount; tray++)
        WithDock(bar, tray, [&](DockWidget* dock) {
            // For example, a tray with the shadows A and B is changed to hold only the shadow C,
            // and is then restored. The set now has A, B and C. After DiscardTraySettings, A and B
            // are found in the tray again, and only C is deleted, if it still lies in the
            // kNowhereId folder.
            LeaveShadows(dock);
            dock->SetContents(snapshot->trays[tray]);
        });
    SetCurrentTray(bar, snapshot->currentTray);
    SaveNow(bar);
}

void DiscardTraySettings() {
    // The snapshot must go first, since DeleteLeftShadows does nothing while one exists.
    snapshot.reset();
    DeleteLeftShadows();
}

template <class Function> static platform::OrdinalEntry Export(int ordinal, Function* function) {
    return {ordinal, reinterpret_cast<void*>(function)};
}

} // namespace traybar

using namespace traybar;

// Callers link by number, so a function must keep its ordinal. The empty entry ends the table.
VELX_ORDINALS = {
    Export(1, ConfirmLockupShutdown),
    Export(3, WinNavigate),
    Export(5, SetPosition),
    Export(6, NewStatusBar),
    Export(7, AlwaysOnTop),
    Export(8, StatusWindow),
    Export(9, SetTrayText),
    Export(10, IsTrayEnabled),
    Export(11, DisplayAlways),
    Export(12, QueryTrayText),
    Export(13, RegisterNotify),
    Export(14, SetAlwaysOnTop),
    Export(16, Save),
    Export(17, EnableBubbleHelp),
    Export(18, Enable),
    Export(19, EnableLargeIcons),
    Export(21, SetResourceMask),
    Export(23, IsDisplayAlways),
    Export(24, BubbleHelpEnabled),
    Export(25, DeleteStatusBar),
    Export(28, QueryResourceMask),
    Export(29, SetLockupShutdown),
    Export(33, SaveNow),
    Export(35, IsEnabled),
    Export(36, Position),
    Export(37, LargeIcons),
    Export(39, EnableTray),
    {},
};
