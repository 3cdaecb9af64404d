// The bar's functions for its trays.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/trace.h"
#include "desktop/traybar/widgets/tray.h"

namespace traybar {

// The trays' widgets have consecutive ids, so tray 2 is the widget with the id kIdFirstTray + 2.
// The result is null for a number out of range, for a missing widget and for a widget of another
// class, so callers must check it.
Tray* StatusBar::FindTray(int tray) const {
    if (tray < 0 || tray >= kTrayCount) return nullptr;
    for (const auto& widget : objects_)
        if (widget->id == kIdFirstTray + tray) return dynamic_cast<Tray*>(widget.get());
    return nullptr;
}

// Also returns 0 if no tray is visible, so the result does not prove that tray 0 exists.
int StatusBar::CurrentTray() const {
    for (int number = 0; number < kTrayCount; number++)
        if (const Tray* tray = FindTray(number); tray && tray->IsVisible()) return number;
    return 0;
}

int StatusBar::TrayCount() const {
    int count = 0;
    for (int number = 0; number < kTrayCount; number++) count += IsTrayEnabled(number);
    return count;
}

void StatusBar::SelectTray(int selected) {
    if (selected < 0 || selected >= kTrayCount) return TraceRaise({"sbar", "StatusBar::SelectTray(int)"});
    for (int number = 0; number < kTrayCount; number++) {
        Tray* tray = FindTray(number);
        if (!tray) continue;
        // This hides the other trays even if the selected one does not exist.
        tray->visible = number == selected;
        if (tray->visible) tray->Invalidate();
    }
}

// Returns the new tray's number, -1 if no tray is free, or 0 if the name is empty. Without a given
// name, the user is asked for one.
int StatusBar::AddTray(const char* given) {
    if (TrayCount() == kTrayCount) return -1;
    const std::string name = given ? given : TrayNameDialog(HWND_DESKTOP, "", false);
    if (name.empty()) return 0;
    // The search for a free tray begins only now, because the user may have added other trays while the
    // dialog was open.
    for (int number = 0; number < kTrayCount; number++) {
        Tray* tray = FindTray(number);
        if (!tray || tray->flags & DOCK_INUSE) continue;
        tray->flags |= DOCK_INUSE;
        tray->SetName(name);
        SelectTray(number);
        ScheduleSave();
        return number;
    }
    return -1;
}

std::string StatusBar::TrayName(int number) const {
    Tray* tray = FindTray(number);
    return tray ? tray->Name() : "";
}

void StatusBar::SetTrayName(int number, const std::string& name) {
    if (Tray* tray = FindTray(number)) tray->SetName(name);
}

// The number is read before the dialog opens, so the new name goes to the tray that was current
// then. An empty name changes nothing.
void StatusBar::RenameCurrentTray() {
    const int current = CurrentTray();
    const std::string name = TrayNameDialog(HWND_DESKTOP, TrayName(current), true);
    if (name.empty()) return;
    SetTrayName(current, name);
    // SetTrayName does not schedule this itself.
    ScheduleSave();
}

void StatusBar::EnableTray(int number, bool inUse) {
    if (Tray* tray = FindTray(number))
        tray->flags = inUse ? tray->flags | DOCK_INUSE : tray->flags & ~DOCK_INUSE;
}

bool StatusBar::IsTrayEnabled(int number) const {
    const Tray* tray = FindTray(number);
    return tray && tray->flags & DOCK_INUSE;
}

} // namespace traybar
