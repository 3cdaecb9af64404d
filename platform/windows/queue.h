// Message queues: each thread with windows has one, and only that thread runs the
// procedures of its windows.
//
// A sent message is handled before the call returns, even by a window of another thread;
// meanwhile the sender continues to handle messages sent to its own windows. A message that is
// posted waits in the queue. When nothing is posted the queue gives keys and pointer, then what
// is to be painted, then timers.
#pragma once

#include "platform/windows/types.h"

struct QMSG {
    HWND hwnd;
    uint32_t msg;
    MPARAM mp1, mp2;
    uint32_t time; // milliseconds
    POINTL ptl;    // the pointer's place on the screen
};

// A thread starts with these two, in this order, and ends with the other two. The queue
// takes the thread's windows with it.
VELX_API HAB WinInitialize();
VELX_API HMQ WinCreateMsgQueue();
VELX_API void WinDestroyMsgQueue(HMQ queue);
VELX_API void WinTerminate(HAB thread);

// The thread of a window, and its queue in QWL_HMQ.
VELX_API HAB WinQueryAnchorBlock(HWND window);

// Waits for a message to the window or its children (0: any) whose number lies within
// first..last (both 0: any), and takes it out. False for WM_QUIT.
VELX_API bool WinGetMsg(QMSG* message, HWND window = 0, uint32_t first = 0, uint32_t last = 0);

// Looks for such a message without waiting. A loop that only polls for pointer moves or a
// button release is throttled, so that it does not waste processor time.
enum PeekMode { PM_NOREMOVE, PM_REMOVE };
VELX_API bool WinPeekMsg(QMSG* message, HWND window, uint32_t first, uint32_t last, PeekMode mode);

VELX_API MRESULT WinDispatchMsg(const QMSG* message);

// False, and 0, for a window that is not there.
VELX_API bool WinPostMsg(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
VELX_API MRESULT WinSendMsg(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
VELX_API bool WinPostQueueMsg(HMQ queue, uint32_t message, MPARAM mp1, MPARAM mp2);

// Where the pointer was when the message last taken was made, and when that was.
VELX_API bool WinQueryMsgPos(POINTL* at);
VELX_API uint32_t WinQueryMsgTime();

VELX_API uint32_t WinGetCurrentTime(); // milliseconds; compare differences as signed numbers

// Procedures called before a thread waits for messages, answers or a moment in a polling
// loop, and after; `after` gets what `before` answered. The holder of a lock gives it up
// there.
VELX_API void WinSetWaitProcedures(int (*before)(), void (*after)(int));

// Why the last window or drawing call of this thread failed. Reading the code clears it.
enum : uint32_t {
    PMERR_INVALID_HWND = 1,
    PMERR_NO_MSG_QUEUE = 2,
    PMERR_INVALID_PARAMETER = 3,
    PMERR_INVALID_HANDLE = 4, // of a presentation space, region, bitmap, font...
    PMERR_REGION_IS_CLIP_REGION = 0x20F8,
    PMERR_BITMAP_IN_USE = 5,
    PMERR_NOT_RECORDED = 6, // a metafile keeps pictures only
};
VELX_API uint32_t WinGetLastError();
