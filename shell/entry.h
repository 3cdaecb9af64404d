// The entry points of the shell, for the program that owns the message queue and its loop.
//
//     if (UILInit(arguments))
//         while (WinGetMsg(&message)) WinDispatchMsg(&message);
//     UILShutdown();
//
// All are called on the thread of that queue. It holds the lock of the core from UILInit to
// UILShutdown, except while it waits for messages. The loop ends with the last frame.
#pragma once

#include "platform/windows/queue.h"
#include "viewer/base/types.h"

// Starts the viewer at the first call, and opens or prints what the arguments name (see
// command_line.h). Returns 0 if the viewer has nothing to stay for, or could not print. A
// viewer that can't start ends the process with code 8.
VELX_API int32_t UILInit(const char* arguments);

// Runs the menu item of a WM_COMMAND. Returns 0 for any other message, or an unknown command.
VELX_API int32_t UILHandleMessage(const QMSG* message);

// Opens a document in a frame inside `*window`, or on the screen if that is 0. `*window`
// becomes the frame. Returns null after reporting why the file did not open.
VELX_API UIDoc* UILOpenInWindow(const char* path, HWND* window);

VELX_API void UILShutdown();

// How much memory decoded images may keep, by what is free and by the key EnableImageCache.
VELX_API int32_t UILImageCacheBytes();
