// Sends and posts messages inside this library, and tells whether the threads have work left (queue.cpp).
//
// Call these functions with the desk's lock. A function with a parameter for the lock may release it.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Sends a message to a window and returns the answer. The window's procedure runs on its own thread. Returns
// 0 if the window does not exist.
MRESULT Tell(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
// Waits until `answered` is true, or for `timeout` milliseconds. Meanwhile, handles messages that are sent to
// this thread. Whoever sets `answered` must also call Signal for this thread.
void WaitForAnswer(Lock& lock, const bool& answered, uint32_t timeout = ~0u);
void Signal(Thread* thread);
void Post(Queue* queue, const QMSG& message);
// Posts a message to a window of any process.
bool PostTo(const Window* window, uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0);
void Wake(Queue* queue);
void EndQueue(Lock& lock, Thread& thread, bool tellWindows);
bool Painting(); // whether a thread is painting, or may have to paint soon
bool Idle();     // whether no thread has anything left to draw or to handle, and all questions accept input

struct Filter {
    HWND window;
    uint32_t first, last;
};
bool Wanted(const Filter& filter, HWND handle, uint32_t message);

} // namespace platform
