// The entry points of the shell, for the program that owns the message queue and its loop.
//
//     if (UILInit(arguments))
//         while (WinGetMsg(&message)) WinDispatchMsg(&message);
//     UILShutdown();
//
// All functions must be called on the thread of that message queue. The thread holds the lock of the core
// from UILInit to UILShutdown, except while it waits. The loop ends when the last frame closes.
#pragma once

#include "platform/windows/queue.h"
#include "viewer/base/types.h"

// Starts the viewer in the first call, and opens or prints the file that `arguments` name (see
// command_line.h). Returns 1 if that succeeds, otherwise 0. Also returns 1 if a file to open cannot be
// accessed, because the user can then choose another one. Ends the process with exit code 8 if the viewer
// cannot start.
VELX_API int32_t UILInit(const char* arguments);

// Runs the menu item whose command number is in a WM_COMMAND message, unless the viewer is printing. Returns
// 0 if there is no such menu item.
VELX_API int32_t UILHandleMessage(const QMSG* message);

// Opens the document at `path` in a frame inside the window `*window`, or on the screen if `*window` is 0.
// Stores the frame in `*window`. Returns null if the document was not opened.
VELX_API UIDoc* UILOpenInWindow(const char* path, HWND* window);

VELX_API void UILShutdown();

// Returns the size of the cache for decoded images, in bytes. It depends on the memory and on the setting
// EnableImageCache.
VELX_API int32_t UILImageCacheBytes();
