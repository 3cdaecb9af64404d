// Plain functions that control the tray bar, for its desktop class and for other libraries in the desktop's
// shell.
//
// A crash in one of these functions, except for NewStatusBar, does not end the desktop. After a crash, or if
// `bar` is null, a function returns 0 or the default value in its comment. Trays are numbered from 0. Any
// other number is treated like a missing tray.
#pragma once

#include "desktop/traybar/bar/config.h"
#include "platform/desktop/object_handle.h"

#include <span>

class WPObject;

namespace traybar {

class StatusBar;

VELX_API StatusBar* NewStatusBar(HWND parent); // returns null if the window cannot be created
VELX_API void DeleteStatusBar(StatusBar* bar);
// Sets the function that is called at the end of each call of Enable.
VELX_API void RegisterNotify(void (*notify)(uint32_t enabled));
VELX_API HWND StatusWindow(StatusBar* bar);
VELX_API void Save(StatusBar* bar); // saves the bar in ten seconds
VELX_API void SaveNow(StatusBar* bar);

// --- Options ---
VELX_API void Enable(StatusBar* bar, bool on);
VELX_API bool IsEnabled(StatusBar* bar);
VELX_API void SetPosition(StatusBar* bar, BarPosition position);
VELX_API BarPosition Position(StatusBar* bar); // default: kBarAtBottom
VELX_API void SetAlwaysOnTop(StatusBar* bar, bool on);
VELX_API bool AlwaysOnTop(StatusBar* bar); // default: true
VELX_API void DisplayAlways(StatusBar* bar, bool on);
VELX_API bool IsDisplayAlways(StatusBar* bar); // default: true
VELX_API void EnableBubbleHelp(StatusBar* bar, bool on);
VELX_API bool BubbleHelpEnabled(StatusBar* bar); // default: true
VELX_API void EnableLargeIcons(StatusBar* bar, bool on);
VELX_API bool LargeIcons(StatusBar* bar);
VELX_API void SetLockupShutdown(StatusBar* bar, bool confirm);
VELX_API bool ConfirmLockupShutdown(StatusBar* bar); // default: true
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
int AddTray(StatusBar* bar, const char* name); // see StatusBar::AddTray; default: -1
// Removes a tray and its buttons. If it is the current tray, the next tray in use becomes the current one.
void DeleteTray(StatusBar* bar, int tray);
void RenameCurrentTray(StatusBar* bar);

int GetTrayObjectCount(StatusBar* bar, int tray);
// Copies the handles of the shadow objects behind the buttons of a tray to `shadows`, as many as fit. Returns
// the number of copied handles.
int QueryTrayObjects(StatusBar* bar, int tray, std::span<HOBJECT> shadows);
void SetTrayObjects(StatusBar* bar, int tray, std::span<const HOBJECT> objects); // replaces all objects
void AddObjectsToCurrentTray(StatusBar* bar, std::span<const HOBJECT> objects);
// Adds a button to the current tray for each of `objects` that has none there yet.
void AddNewObjectsToCurrentTray(StatusBar* bar, std::span<const HOBJECT> objects);
void PruneTrays(StatusBar* bar); // removes the buttons of objects that no longer exist

// SaveTraySettings takes a snapshot of all trays for the button Undo. It does nothing if there is a snapshot
// already. RestoreTraySettings can be called repeatedly, until DiscardTraySettings deletes the snapshot.
void SaveTraySettings(StatusBar* bar);
void RestoreTraySettings(StatusBar* bar);
void DiscardTraySettings();

} // namespace traybar
