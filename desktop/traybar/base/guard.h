// Keeps the desktop running if the bar, or an object that it calls, crashes.
//
//     if (!Guarded([&] { object->wpSetup(setup); })) ...          a fault ends only this call
//     return Guarded(0, [&] { return bar->CurrentTray(); });      and returns the first value
//
// No destructor runs for what a fault leaves behind, so a guarded body must not hold a lock.
#pragma once

#include "platform/control/processes/faults.h"

#include <memory>

namespace traybar {

// A handler on the thread's chain for as long as it lives. It takes bad addresses, illegal
// instructions, and divisions by zero and overflows; everything else is passed on.
class XPTHandler {
public:
    XPTHandler() { Install(); }
    ~XPTHandler();
    XPTHandler(const XPTHandler&) = delete;
    XPTHandler& operator=(const XPTHandler&) = delete;

    void Install();
    void Uninstall();

    // Returns false if a fault ended the body.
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

// Menus and widgets can be closed while one of their own functions is running. This keeps such an
// object in memory until the thread's outermost guard has returned; outside any guard it is
// deleted at once.
void DeleteLater(std::shared_ptr<void> thing);

} // namespace traybar
