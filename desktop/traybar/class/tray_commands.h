// Changes the trays for setup strings, for the bar's menu and for the settings pages.
#pragma once

#include "platform/desktop/setup_string.h"
#include "platform/windows/types.h"

namespace traybar {

class StatusBar;

// Carries out the keywords for trays in `setup` (see tray_dock.h).
void ApplyTrayKeywords(StatusBar* bar, const SetupString& setup);
// Returns a setup string with the keywords for trays from `setup`.
std::string TrayKeywordsOf(const SetupString& setup);

// Adds the standard objects to the trays, unless they have buttons there. Removes the buttons of objects that
// no longer exist, makes the first tray the current one, and saves the bar.
void DefaultTrayObjects(StatusBar* bar);

// These functions add, rename or delete a tray at the user's request. They may ask questions and show
// messages, and schedule a save. They return true if something has changed.
bool AddTrayForUser(HWND owner);
bool RenameTrayForUser(HWND owner, int tray);
bool DeleteTrayForUser(int tray);

} // namespace traybar
