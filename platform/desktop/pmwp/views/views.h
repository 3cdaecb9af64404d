// Functions for the shell's windows, which the classes of objects and shell.cpp call.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/views/user_task.h"
#include "platform/windows/message.h"
#include "platform/windows/session.h"

namespace platform::desktop {

inline constexpr uint32_t kMessageRefresh = WM_USER, kMessageFilesChanged = WM_USER + 1, // messages to a view
    kMessageLateAnswers = WM_USER + 2;

inline bool IsFolderView(uint32_t view) {
    return view == OPEN_CONTENTS || view == OPEN_TREE || view == OPEN_DETAILS;
}

void RunOnWindowThread(std::function<void()> work); // later; for any thread
void ShowLateAnswers();                             // from slow drives
// Opens the desktop and the objects in the startup folders. If the drive of such an object answers late,
// AskAboutStarts is called with `notify` after the object has been opened.
bool OpenDesktop(HWND notify);
void CloseAllViews();
// Ends the shell although a thread that works on files still waits for a drive.
[[noreturn]] void EndDespiteTask();
// Returns whether the shell has to end after a WM_QUIT, whose first parameter is `isShutdown`. While a
// shutdown waits for other programs, call this function again and again. Programs that were started during
// the shutdown are told of it as soon as all others have ended and no document is being printed.
platform::ShutdownState FollowEnd(bool isShutdown);
HWND OpenSettings(WPObject* object);
void EnterInWindowList(HWND frame);
void ShowWindowList();
// Closes `window`. If it was active, activates `before`, the window that was active before it, unless that is
// minimized. This matters even for the desktop: the next Del key must delete what is selected there.
void CloseAndReturn(HWND window, HWND before);
void ShowFindDialog(WPFolder* folder);
void ShutDown(HWND owner); // asks the user first

// Shows a question about the programs and libraries, if any, to whose start the user must agree, and returns
// at once. The window `notify` gets the answer as WM_COMMAND with DID_OK or DID_CANCEL, and must pass it to
// AnswerAboutStarts. If a question is already open, the new one follows it.
void AskAboutStarts(HWND notify);
void AnswerAboutStarts(HWND notify, bool yes);

// OpenForUser and DeleteForUser show a message if something fails.
void OpenForUser(const std::vector<WPObject*>& objects, uint32_t view, HWND owner);
void DeleteForUser(const std::vector<WPObject*>& objects, HWND owner);
bool Confirm(HWND owner, const std::string& question);

// Converts a position from a setup string, in percent of the screen, to pixels.
POINTL PointOfPercents(const std::string& x, const std::string& y);
void StoreViewPlace(WPObject* object, POINTL corner, POINTL size);

// Replaces line breaks and other control characters by blanks, to show a title in a window. For messages, use
// platform::OneLine, which also shortens the title and replaces quotes in it.
std::string OneLine(std::string title);

} // namespace platform::desktop
