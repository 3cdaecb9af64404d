// The shell's windows, as the classes and the shell's life need them.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/windows/message.h"

#include <functional>

namespace platform::desktop {

inline constexpr uint32_t kMessageRefresh = WM_USER, kMessageFilesChanged = WM_USER + 1; // to a view

inline bool IsFolderView(uint32_t view) {
    return view == OPEN_CONTENTS || view == OPEN_TREE || view == OPEN_DETAILS;
}

bool OpenDesktop(); // and what the startup folders hold
void CloseAllViews();
HWND OpenSettings(WPObject* object);
void EnterInWindowList(HWND frame);
void ShowWindowList();
void ShowFindDialog(WPFolder* folder);
void ShutDown(HWND owner); // asks first

// As OpenForUser and DropForUser in dragging.h.
void DeleteForUser(const std::vector<WPObject*>& objects, HWND owner);
void Complain(HWND owner, TextId text, WPObject* object);
void Tell(HWND owner, const std::string& warning);
bool Confirm(HWND owner, const std::string& question);

// Does work on the files of an object. If it takes longer than a moment, the shell's windows work meanwhile,
// and one of them shows the progress and can cancel it. So anything may have changed when this returns, but
// an object stays in memory. After a failure the last error is the code of the work, or kWorkHalfDone.
using FileWork = std::function<APIRET(FileProgress*)>;
bool WorkOnFiles(TextId what, const std::string& title, const FileWork& work);
inline constexpr uint32_t kWorkHalfDone = ~0u;
std::vector<FileProgress::Trouble> TakeTroubles(); // what the works since the last call could not copy
std::string RunningWork();                         // such as: Copying "Letters"; empty if there is none

// Places in setup strings are percents of the screen, or of a usual one when there is none.
POINTL PointOfPercents(const std::string& x, const std::string& y);
void StoreViewPlace(WPObject* object, POINTL corner, POINTL size);

std::string OneLine(std::string title);

} // namespace platform::desktop
