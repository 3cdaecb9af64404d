// The entry points of the shell, for the program that owns the message queue and its loop.
//
//     if (UILInit(arguments))
//         while (WinGetMsg(&message)) WinDispatchMsg(&message);
//     UILShutdown();
//
// All functions must be called on the thread of that message queue. The thread holds the lock of the core
// from UILInit to UILShutdown, except while it waits, for example for messages. The loop ends when the last
// frame closes.
#pragma once

#include "platform/windows/queue.h"
#include "viewer/base/types.h"

// Starts the viewer in the first call, and opens or prints the file that `arguments` name (see
// command_line.h). Returns 1 if that succeeds, otherwise 0. If a file that was to be opened cannot be
// accessed, also returns 1, because the viewer shows an empty frame then, and the user can choose another
// file. Ends the process with exit code 8 if the viewer cannot start.
VELX_API int32_t UILInit(const char* arguments);

// Runs the menu item whose command number is in a WM_COMMAND message, unless the viewer is printing. Returns
// 0 for any other message, or if there is no such menu item.
VELX_API int32_t UILHandleMessage(const QMSG* message);

// Opens the document at `path` in a frame inside the window `*window`, or on the screen if `*window` is 0.
// Then stores the handle of the frame in `*window`. Returns null if the document was not opened.
VELX_API UIDoc* UILOpenInWindow(const char* path, HWND* window);

VELX_API void UILShutdown();

// Returns the size of the cache for decoded images, in bytes. The size depends on the available memory and on
// the key EnableImageCache in the settings file.
VELX_API int32_t UILImageCacheBytes();
