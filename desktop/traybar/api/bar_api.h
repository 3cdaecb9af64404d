// The bar as plain functions, for its desktop class and for other libraries in the shell.
//
// Each runs under a guard. With a null bar, or after a fault, a setter does nothing and a getter returns
// 0, or the value in its comment. Trays are numbered from 0; any other number is a tray that is absent.
// WinNavigate is in buttons/object_menu.h.
#pragma once

#include "desktop/traybar/bar/config.h"
#include "platform/desktop/objects.h"

#include <span>

class WPObject;

namespace traybar {

class StatusBar;

VELX_API StatusBar* NewStatusBar(HWND parent); // null if it can have no window
VELX_API void DeleteStatusBar(StatusBar* bar);
VELX_API void RegisterNotify(void (*notify)(uint32_t enabled)); // is called by every Enable
VELX_API HWND StatusWindow(StatusBar* bar);
VELX_API void Save(StatusBar* bar); // in ten seconds
VELX_API void SaveNow(StatusBar* bar);

// --- Options ---
VELX_API void Enable(StatusBar* bar, bool on);
VELX_API bool IsEnabled(StatusBar* bar);
VELX_API void SetPosition(StatusBar* bar, BarPosition position);
VELX_API BarPosition Position(StatusBar* bar); // or the bottom
VELX_API void SetAlwaysOnTop(StatusBar* bar, bool on);
VELX_API bool AlwaysOnTop(StatusBar* bar); // or true
VELX_API void DisplayAlways(StatusBar* bar, bool on);
VELX_API bool IsDisplayAlways(StatusBar* bar); // or true
VELX_API void EnableBubbleHelp(StatusBar* bar, bool on);
VELX_API bool BubbleHelpEnabled(StatusBar* bar); // or true
VELX_API void EnableLargeIcons(StatusBar* bar, bool on);
VELX_API bool LargeIcons(StatusBar* bar);
VELX_API void SetLockupShutdown(StatusBar* bar, bool confirm);
VELX_API bool ConfirmLockupShutdown(StatusBar* bar); // or true
VELX_API void SetResourceMask(StatusBar* bar, uint32_t mask);
VELX_API uint32_t QueryResourceMask(StatusBar* bar);

// --- Trays ---
VELX_API void EnableTray(StatusBar* bar, int tray, bool inUse);
VELX_API bool IsTrayEnabled(StatusBar* bar, int tray);
VELX_API void SetTrayText(StatusBar* bar, int tray, const char* name);
VELX_API void QueryTrayText(StatusBar* bar, int tray, char name[33]);

// --- Only for this library ---
void SetBarOwner(StatusBar* bar, WPObject* owner);
int CurrentTray(StatusBar* bar);
void SetCurrentTray(StatusBar* bar, int tray);
int AddTray(StatusBar* bar, const char* name); // as StatusBar::AddTray, or -1
void DeleteTray(StatusBar* bar, int tray);     // if it is the current one, the next in use takes its place
void RenameCurrentTray(StatusBar* bar);

int GetTrayObjectCount(StatusBar* bar, int tray);
int QueryTrayObjects(StatusBar* bar, int tray, std::span<HOBJECT> shadows); // returns how many it has copied
void SetTrayObjects(StatusBar* bar, int tray, std::span<const HOBJECT> objects); // and no others
void AddObjectsToCurrentTray(StatusBar* bar, std::span<const HOBJECT> objects);
void AddNewObjectsToCurrentTray(StatusBar* bar, std::span<const HOBJECT> objects); // that it lacks
void PruneTrays(StatusBar* bar); // drops the buttons of objects that are gone

// One snapshot of all trays, for Undo. It is not taken again, and can be restored, until it is discarded.
void SaveTraySettings(StatusBar* bar);
void RestoreTraySettings(StatusBar* bar);
void DiscardTraySettings();

} // namespace traybar
