// Several processes that share one screen.
//
// A program joins a screen when it first needs one, usually with its first message queue. It joins the screen
// of the program that started it (PM_SESSION). If there is none, it joins the screen of a desktop on the same
// display, unless PM_SCREEN is set. If it cannot join any screen, it creates its own.
//
// The process that created the screen owns it. After its `main` has returned, it stays until the other
// processes have left. If they show no window, it asks them to end. If the owner is killed, they get
// WM_SAVEAPPLICATION and WM_QUIT.
//
// These functions also accept windows of other processes:
//  - Functions that list windows, or return their relations, class, text, position, style or identifier. They
//    wait for the other process only if they return the text of a window that is not a frame.
//  - WinSendMsg and WinPostMsg, for messages from WM_USER on and some system messages, such as WM_COMMAND and
//    WM_CLOSE. Larger data must be in shared memory. WinSendMsg returns 0 if the receiver ends, and waits if
//    it hangs. Only questions such as WM_QUERYICON and DM_DRAGOVER get a default answer after 3 s.
//  - Functions that move, show, enable, activate or destroy a window, give it the focus, or set its text.
//  - WinSetParent and WinSetOwner, but only as the new parent or owner.
//
// Window words, subclassing, drawing and timers work only within a process. All processes share the
// clipboard, the system atoms, the work area and the window list.
#pragma once

#include "platform/control/processes/processes.h"
#include "platform/windows/types.h"

#include <string>
#include <vector>

// Stores the process and the thread of a window. Either pointer may be null. The thread is the handle from
// WinInitialize, or 0 if the window belongs to another process.
VELX_API bool WinQueryWindowProcess(HWND window, PID* process, TID* thread);

// Shuts the system down: posts WM_SAVEAPPLICATION to the frames and WM_QUIT to the queues of all processes.
VELX_API bool WinShutdownSystem();
// Excludes `queue` from shutdowns, or declines the current shutdown. If `always` is true, `queue` gets no
// WM_QUIT when the system shuts down. If such a WM_QUIT already waits in `queue`, it is removed. If `always`
// is false, the program declines the current shutdown.
VELX_API bool WinCancelShutdown(HMQ queue, bool always);

namespace platform {

// Returns the children of a window, the topmost first. The list is complete even if windows are destroyed
// meanwhile.
VELX_TYPE std::vector<HWND> ChildWindows(HWND parent);

VELX_TYPE bool IsOwnWindow(HWND window); // whether it belongs to this process
VELX_TYPE bool OwnsScreen();             // whether this process created the screen

// The state of a shutdown, for a process that waits until the others have ended. Waits: another process still
// shows a window. Declined: a program has declined the shutdown with WinCancelShutdown. Done: no other
// process shows a window.
enum class ShutdownState { Waits, Declined, Done };
VELX_TYPE ShutdownState StateOfShutdown();

// Whether the message that is being handled was sent by another process, and `window` belongs to that
// process. The sender cannot forge this, unlike a handle in the message. Works only for messages whose
// parameters are plain numbers.
VELX_TYPE bool MessageIsFrom(HWND window);

// Makes the screen of this process the desktop's screen, which other programs can join. Returns false if
// another desktop is running, or if this process does not own its screen.
VELX_TYPE bool OfferScreen();
VELX_TYPE bool DesktopIsRunning();
// Whether the desktop is on the display of this process.
VELX_TYPE bool DesktopIsHere();
// Brings the host's window that shows the desktop in front of the windows of other programs on the host. Has
// no effect if this process has not joined the desktop's screen.
VELX_TYPE void RaiseDesktop();

} // namespace platform
