// Functions for the shell's windows. The classes of objects and shell.cpp call them.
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

void RunOnWindowThread(std::function<void()> work); // runs `work` later; any thread can call this
void ShowLateAnswers();                             // updates all views after a slow drive has answered
// Opens the desktop and the objects in the startup folders. An object on a slow drive is opened later, when
// the drive has answered. If it is a program that the desktop may not start by itself, the user is then
// asked, and the window `notify` gets the answer (see AskAboutStarts).
bool OpenDesktop(HWND notify);
void CloseAllViews();
// Ends the shell although a thread that works on files still waits for a drive.
[[noreturn]] void EndDespiteTask();
// Tells whether the shell has to end after a WM_QUIT, whose first parameter is `isShutdown`. Returns Done if
// the shell has to end, and Declined if it must continue. Returns Waits while other programs have not ended
// yet. In this case, call the function again. Programs that were started during the shutdown are told of it
// as soon as all others have ended and no document is being printed.
platform::ShutdownState FollowEnd(bool isShutdown);
HWND OpenSettings(WPObject* object);
void EnterInWindowList(HWND frame);
void ShowWindowList();
// Closes `window`. If it was active, activates `before`, the window that was active before it, unless that is
// minimized. `before` can be the desktop. If another window became active instead, the next Del key would
// delete what is selected in that window.
void CloseAndReturn(HWND window, HWND before);
void ShowFindDialog(WPFolder* folder);
void ShutDown(HWND owner); // asks the user first

// Asks the user about the programs and libraries that the desktop may not start by itself. Does nothing if
// there are none. Returns at once, without waiting for the answer. The window `notify` gets the answer as
// WM_COMMAND with DID_OK or DID_CANCEL, and must pass it to AnswerAboutStarts. If such a question is already
// open, the next one is shown after it.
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
