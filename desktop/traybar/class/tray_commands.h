// What setup strings, the bar's menu and the settings pages do to trays.
#pragma once

#include "platform/desktop/setup_string.h"
#include "platform/windows/types.h"

namespace traybar {

class StatusBar;

void ApplyTrayKeywords(StatusBar* bar, const SetupString& setup); // tray_dock.h lists them
std::string TrayKeywordsOf(const SetupString& setup);             // a setup string of those alone

// Adds the standard objects that the trays lack, shows the first tray, and saves.
void DefaultTrayObjects(StatusBar* bar);

// These ask, say why when they cannot, and schedule a save. They return whether anything has changed.
bool AddTrayForUser(HWND owner);
bool RenameTrayForUser(HWND owner, int tray);
bool DeleteTrayForUser(int tray);

} // namespace traybar
