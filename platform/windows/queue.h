// Message queues. Each thread with windows has a queue, and only that thread runs the procedures of its
// windows.
//
// A message that is sent has been handled when the call returns. While the sender waits for another thread,
// it handles messages that are sent to its own windows.
//
// A message that is posted waits in the queue. The queue returns posted messages first, then input from
// keyboard and pointer, then WM_PAINT, and then WM_TIMER.
#pragma once

#include "platform/windows/types.h"

struct QMSG {
    HWND hwnd;
    uint32_t msg;
    MPARAM mp1, mp2;
    uint32_t time; // in milliseconds, as from WinGetCurrentTime
    POINTL ptl;    // where the pointer was on the screen
};

// A thread with windows calls WinInitialize and WinCreateMsgQueue when it starts, and WinDestroyMsgQueue and
// WinTerminate when it ends. WinDestroyMsgQueue also destroys the thread's windows.
VELX_API HAB WinInitialize();
VELX_API HMQ WinCreateMsgQueue();
VELX_API void WinDestroyMsgQueue(HMQ queue);
VELX_API void WinTerminate(HAB thread);

// Returns the thread of a window, as WinInitialize returned it, or 0 if the window belongs to another
// process.
VELX_API HAB WinQueryAnchorBlock(HWND window);

// Waits for a message and removes it from the queue. The message must be for `window` or a window inside it,
// unless `window` is 0. Its number must be from `first` to `last`, unless both are 0. Returns false for
// WM_QUIT.
VELX_API bool WinGetMsg(QMSG* message, HWND window = 0, uint32_t first = 0, uint32_t last = 0);

// Looks for a message, and returns false if there is none. `window`, `first` and `last` select messages as in
// WinGetMsg.
//
// This function normally does not wait. But if a program calls it again and again, and looks only for pointer
// moves or for the release of a button, some of the calls wait for up to 10 ms. Otherwise, such a loop would
// keep the processor busy.
enum PeekMode { PM_NOREMOVE, PM_REMOVE };
VELX_API bool WinPeekMsg(QMSG* message, HWND window, uint32_t first, uint32_t last, PeekMode mode);

VELX_API MRESULT WinDispatchMsg(const QMSG* message);

// These functions return false or 0 if the window or queue does not exist.
VELX_API bool WinPostMsg(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
VELX_API MRESULT WinSendMsg(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
VELX_API bool WinPostQueueMsg(HMQ queue, uint32_t message, MPARAM mp1, MPARAM mp2);

// Stores the position of the pointer at the time of the message that this thread took last.
VELX_API bool WinQueryMsgPos(POINTL* at);
// Returns the time of the message that this thread has taken last, in milliseconds.
VELX_API uint32_t WinQueryMsgTime();

// Returns the time in milliseconds. The number wraps around, so compare differences as signed numbers.
VELX_API uint32_t WinGetCurrentTime();

// Sets procedures that are called before and after each wait of a thread, so that a program can release a
// lock of its own meanwhile. `after` gets the result of `before`.
VELX_API void WinSetWaitProcedures(int (*before)(), void (*after)(int));

// Error codes of window and drawing functions. WinGetLastError returns and clears the code of this thread's
// last failure.
enum : uint32_t {
    PMERR_INVALID_HWND = 1,
    PMERR_NO_MSG_QUEUE = 2,
    PMERR_INVALID_PARAMETER = 3,
    PMERR_INVALID_HANDLE = 4, // the handle of a bitmap, region or other object is invalid
    PMERR_REGION_IS_CLIP_REGION = 0x20F8,
    PMERR_BITMAP_IN_USE = 5,
    PMERR_NOT_RECORDED = 6, // the picture for a metafile has no pixels
};
VELX_API uint32_t WinGetLastError();
