#include "desktop/traybar/base/guard.h"

#include "desktop/traybar/base/library.h"
#include "desktop/traybar/base/trace.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace traybar {

namespace {

constexpr uint32_t kCaught[] = {XCPT_ACCESS_VIOLATION, XCPT_ILLEGAL_INSTRUCTION,    XCPT_FLOAT_DIVIDE_BY_ZERO,
                                XCPT_FLOAT_OVERFLOW,   XCPT_INTEGER_DIVIDE_BY_ZERO, XCPT_INTEGER_OVERFLOW};

// These variables have no destructors, because guards are used even after the destructors of the thread's
// objects. The initial-exec model puts them into static thread-local storage, because the leak sanitizer has
// trouble with the dynamic storage of a library that is loaded at run time.
[[gnu::tls_model("initial-exec")]] thread_local bool insideGuard = false;
[[gnu::tls_model("initial-exec")]] thread_local std::vector<std::shared_ptr<void>>* doomed = nullptr;

} // namespace

XPTHandler::~XPTHandler() {
    if (installed_) Uninstall();
}

void XPTHandler::Install() {
    if (installed_) {
        TracePrintf("Attempt to Install INSTALLED XPTHandler.\n");
        Uninstall();
    }
    installed_ = true;
    record_ = {nullptr, Handler};
    Assert(DosSetExceptionHandler(&record_) == NO_ERROR, {"xpt", "XPTHandler::Install()"},
           "DosSetExceptionHandler((REGREC *) &r) == 0");
}

void XPTHandler::Uninstall() {
    if (std::exchange(installed_, false))
        DosUnsetExceptionHandler(&record_);
    else
        TracePrintf("Error: XPTHandler Unwinding but NOT installed.\n");
}

bool XPTHandler::Run(void (*body)(void*), void* data) {
    const bool outermost = !std::exchange(insideGuard, true);
    const bool finished = platform::RunResumable(&record_, body, data);
    if (!finished && HasSwitch("TDTRACEFAULTS")) TracePrintf("XPTHandler: Caught exception\n");
    if (!outermost) return finished;
    // The destructors may fault, so they run under the guard. They may also call DeleteLater, so the loop
    // repeats until no object is left.
    while (doomed) platform::RunResumable(&record_, [] { delete std::exchange(doomed, nullptr); });
    insideGuard = false;
    return finished;
}

uint32_t XPTHandler::Handler(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD* own) {
    const bool fresh = !(report->fHandlerFlags & (EH_UNWINDING | EH_EXIT_UNWIND | EH_NESTED_CALL));
    if (fresh && std::ranges::count(kCaught, report->ExceptionNum)) platform::ResumeAt(own);
    return XCPT_CONTINUE_SEARCH;
}

void DeleteLater(std::shared_ptr<void> thing) {
    if (!insideGuard) return;
    if (!doomed) doomed = new std::vector<std::shared_ptr<void>>;
    doomed->push_back(std::move(thing));
}

} // namespace traybar
