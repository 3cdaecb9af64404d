// Several processes on one screen.
//
// With its first message queue a program joins the screen of the program that started it
// (PM_SESSION), else that of the running desktop, else it makes its own; PM_SCREEN without
// PM_SESSION always makes its own. The process that made the screen stays, after its `main` has
// returned, until the others have left; when they show no window they are asked to. If it is killed
// they get WM_SAVEAPPLICATION and WM_QUIT.
//
// The usual calls take the windows of other processes:
//  - Listing and asking (relations, class, text, place, style, identifier), which never wait for the
//    other program, but for the text of a window that is no frame.
//  - WinSendMsg and WinPostMsg, for messages from WM_USER on and those of the system that carry no
//    address. A send returns 0 as soon as the receiver has ended. Shared memory carries anything larger.
//    If the receiver hangs, the sender waits, but questions such as WM_QUERYICON and DM_DRAGOVER have a
//    default answer after 3 s.
//  - Placing, showing, enabling, activating, destroying, the focus, the text, WM_QUERYICON, dragging.
//  - Being the parent or the owner of a window. A child is destroyed when its parent goes.
// Window words, subclassing, drawing and timers stay within a process. The clipboard, the system
// atoms, the work area and the window list are the same for all.
#pragma once

#include "platform/control/processes/processes.h"
#include "platform/windows/types.h"

#include <string>
#include <vector>

// Either may be null. The thread is its anchor block, and 0 in another process.
VELX_API bool WinQueryWindowProcess(HWND window, PID* process, TID* thread);

// Posts WM_SAVEAPPLICATION to the frames and WM_QUIT to the queues of all processes, this one included.
VELX_API bool WinShutdownSystem();
// With `always`, this queue gets no such WM_QUIT, and one that already waits in it is removed. Otherwise the
// program declines the present shutdown, because its user wants to keep a window.
VELX_API bool WinCancelShutdown(HMQ queue, bool always);

namespace platform {

// The children of a window as they are now, the topmost first. Unlike a walk with WinQueryWindow
// it is not cut short when one of them goes.
VELX_TYPE std::vector<HWND> ChildWindows(HWND parent);

VELX_TYPE bool IsOwnWindow(HWND window); // of this process
VELX_TYPE bool OwnsScreen();             // this process made it

// For a process that ends after the others: whether they are still to be waited for.
enum class ShutdownState { Waits, Declined, Done };
VELX_TYPE ShutdownState StateOfShutdown();

// For a window procedure: whether another process has sent the message, and the window is one of its own. Any
// process can name any window in a message, but none can impersonate another process.
VELX_TYPE bool MessageIsFrom(HWND window);

// Makes this process's screen the desktop's, which programs started from anywhere join. Returns
// false if another desktop runs, or the screen is not this process's.
VELX_TYPE bool OfferScreen();
VELX_TYPE bool DesktopIsRunning();
VELX_TYPE bool DesktopIsHere(); // on this process's display, or else on another one or another computer
VELX_TYPE void RaiseDesktop();  // in front of the host's other windows, for a process on the same display

} // namespace platform
