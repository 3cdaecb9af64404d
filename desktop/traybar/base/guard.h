// Guards against processor faults, such as an access to a bad address. If the guarded code crashes, only the
// guarded call ends.
//
//     if (!Guarded([&] { object->wpSetup(setup); })) ...          // returns false after a fault
//     return Guarded(0, [&] { return bar->CurrentTray(); });      // returns 0 after a fault
//
// After a fault, the destructors of the guarded code's local objects do not run. So the guarded code must not
// hold a lock.
#pragma once

#include "platform/control/processes/faults.h"

#include <memory>

namespace traybar {

// An exception handler for bad addresses, illegal instructions, divisions by zero and overflows. It is
// installed on the current thread as long as the object exists.
class XPTHandler {
public:
    XPTHandler() { Install(); }
    ~XPTHandler();
    XPTHandler(const XPTHandler&) = delete;
    XPTHandler& operator=(const XPTHandler&) = delete;

    void Install();
    void Uninstall();

    // Calls `body` with `data`. Returns false if a processor fault ended the call.
    bool Run(void (*body)(void*), void* data);

private:
    static uint32_t Handler(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD* own);

    EXCEPTIONREGISTRATIONRECORD record_;
    bool installed_ = false;
};

template <class Body> bool Guarded(Body body) {
    return XPTHandler().Run([](void* data) { (*static_cast<Body*>(data))(); }, std::addressof(body));
}

template <class Result, class Body> Result Guarded(Result result, Body body) {
    Guarded([&] { result = body(); });
    return result;
}

// Keeps `thing` in memory until the outermost call of Guarded on this thread has ended, if there is one.
// Menus and widgets need this because they can be closed while one of their own functions is running.
void DeleteLater(std::shared_ptr<void> thing);

} // namespace traybar
