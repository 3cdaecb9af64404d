// The shell's windows, as the classes and the shell's life need them.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/resources.h"

namespace platform::desktop {

bool OpenDesktop(); // and what the startup folders hold
void CloseAllViews();
HWND OpenIconWindow(WPObject* object);
HWND OpenSettings(WPObject* object);
void EnterInWindowList(HWND frame);
void ShowWindowList();
void ShutDown(HWND owner); // asks first

// What the user has asked for. These say so when it fails.
void OpenForUser(WPObject* object, uint32_t view, HWND owner);
void DeleteForUser(const std::vector<WPObject*>& objects, HWND owner);
void Complain(HWND owner, TextId text, WPObject* object);
bool Confirm(HWND owner, const std::string& question);

// Places in setup strings are percents of the screen, or of a usual one when there is none.
POINTL PointOfPercents(const std::string& x, const std::string& y);
void StoreViewPlace(WPObject* object, POINTL corner, POINTL size);

std::string OneLine(std::string title);

} // namespace platform::desktop
