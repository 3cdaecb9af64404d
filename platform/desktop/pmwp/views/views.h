// The shell's windows, as the classes and the shell's life need them.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/views/user_task.h"
#include "platform/windows/message.h"
#include "platform/windows/session.h"

namespace platform::desktop {

inline constexpr uint32_t kMessageRefresh = WM_USER, kMessageFilesChanged = WM_USER + 1, // to a view
    kMessageLateAnswers = WM_USER + 2;

inline bool IsFolderView(uint32_t view) {
    return view == OPEN_CONTENTS || view == OPEN_TREE || view == OPEN_DETAILS;
}

void RunOnWindowThread(std::function<void()> work); // later, from any thread
void ShowLateAnswers();                             // of slow drives
bool OpenDesktop();                                 // and what the startup folders hold
void CloseAllViews();
// Ends the shell while a thread that works on files waits for a drive. The next start completes that work.
[[noreturn]] void EndDespiteTask();
// Returns whether the shell has to end now, after a WM_QUIT with `isShutdown` as its first parameter. While a
// shutdown waits for other programs, call this again and again: programs that were started meanwhile do not
// know of the shutdown, and are told as soon as all others have ended.
platform::ShutdownState FollowEnd(bool isShutdown);
HWND OpenSettings(WPObject* object);
void EnterInWindowList(HWND frame);
void ShowWindowList();
// The keys go back to the window that was active before, even if that is the desktop, below all others: the
// next Del is meant for what is selected there. They do not go to a window that has been minimized since.
void CloseAndReturn(HWND window, HWND before);
void ShowFindDialog(WPFolder* folder);
void ShutDown(HWND owner); // asks first

// Shows a question about what was held back when the desktop started, if there is anything, and returns at
// once. `notify` gets the answer as WM_COMMAND, DID_OK or DID_CANCEL, and passes it on.
void AskAboutStarts(HWND notify);
void AnswerAboutStarts(HWND notify, bool yes);

// As OpenForUser and DropForUser in dragging.h.
void OpenForUser(const std::vector<WPObject*>& objects, uint32_t view, HWND owner);
void DeleteForUser(const std::vector<WPObject*>& objects, HWND owner);
bool Confirm(HWND owner, const std::string& question);

// Places in setup strings are percents of the screen, or of a usual one when there is none.
POINTL PointOfPercents(const std::string& x, const std::string& y);
void StoreViewPlace(WPObject* object, POINTL corner, POINTL size);

// For windows. In messages, platform::OneLine also shortens it and keeps its quotes apart from ours.
std::string OneLine(std::string title);

} // namespace platform::desktop
