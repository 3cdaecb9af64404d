// Sends and posts messages inside the library, and tells whether its threads have anything left to do
// (queue.cpp).
//
// Call these functions with the desk's lock. A function with a parameter for the lock may release the lock
// for some time.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Sends a message to a window and returns the answer. The window procedure runs on the thread that owns the
// window. Returns 0 if the window does not exist.
MRESULT Tell(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
// Waits until `answered` is true, or for `timeout` milliseconds. Meanwhile, handles messages that are sent to
// this thread. Whoever sets `answered` must also call Signal for this thread.
void WaitForAnswer(Lock& lock, const bool& answered, uint32_t timeout = ~0u);
// Wakes a thread that waits for messages or for an answer.
void Signal(Thread* thread);
void Post(Queue* queue, const QMSG& message);
// Posts a message to a window of any process.
bool PostTo(const Window* window, uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0);
// Wakes the thread of a queue, so that it looks for messages again.
void Wake(Queue* queue);
// Ends the queue of a thread, and destroys its windows. These get WM_DESTROY only if `tellWindows` is true.
void EndQueue(Lock& lock, Thread& thread, bool tellWindows);
// Whether a thread is painting, or may have to paint soon.
bool Painting();
// Whether this process is idle, which means that its threads have nothing left to draw or to handle. Returns
// false if no thread has a message queue. Also returns false while a visible question window ignores input,
// to give the user time to read it (question.h).
bool Idle();

// The messages that a caller of WinGetMsg or WinPeekMsg wants to get. The members have the meaning of the
// parameters of WinGetMsg.
struct Filter {
    HWND window;
    uint32_t first, last;
};
// Whether the filter accepts a message for the window `handle`.
bool Wanted(const Filter& filter, HWND handle, uint32_t message);

} // namespace platform
