// Lets handlers react to processor faults and break signals.
//
// Each thread has a chain of handlers, of which the newest is called first. If no handler accepts a fault, it
// has its usual effect: normally, the process ends. A handler runs on the thread with the fault, but on a
// separate stack, so it can also handle a stack overflow.
#pragma once

#include "platform/control/return_codes.h"

#include <cstdint>
#include <memory>
#include <type_traits>

enum : uint32_t {
    XCPT_GUARD_PAGE_VIOLATION = 0x80000001,
    XCPT_ACCESS_VIOLATION = 0xC0000005, // parameters: the kind of access, and the address
    XCPT_ILLEGAL_INSTRUCTION = 0xC000001C,
    XCPT_UNWIND = 0xC0000026,
    XCPT_FLOAT_DIVIDE_BY_ZERO = 0xC0000095,
    XCPT_FLOAT_INEXACT_RESULT = 0xC0000096,
    XCPT_FLOAT_INVALID_OPERATION = 0xC0000097,
    XCPT_FLOAT_OVERFLOW = 0xC0000098,
    XCPT_FLOAT_UNDERFLOW = 0xC000009A,
    XCPT_INTEGER_DIVIDE_BY_ZERO = 0xC000009B,
    XCPT_INTEGER_OVERFLOW = 0xC000009C,
    XCPT_PROCESS_TERMINATE = 0xC0010001,
    XCPT_ASYNC_PROCESS_TERMINATE = 0xC0010002,
    XCPT_SIGNAL = 0xC0010003, // SIGINT (Ctrl+C) or SIGQUIT
};
enum : uint32_t {
    XCPT_UNKNOWN_ACCESS = 0,
    XCPT_READ_ACCESS = 1,
    XCPT_WRITE_ACCESS = 2,
    XCPT_EXECUTE_ACCESS = 4,
    XCPT_SPACE_ACCESS = 8,
    XCPT_LIMIT_ACCESS = 16,
};
inline constexpr uintptr_t XCPT_DATA_UNKNOWN = 0xFFFFFFFF; // reported if the address is unknown

enum : uint32_t { EH_UNWINDING = 0x02, EH_EXIT_UNWIND = 0x04, EH_NESTED_CALL = 0x10 };
enum : uint32_t { XCPT_CONTINUE_SEARCH = 0, XCPT_CONTINUE_EXECUTION = 0xFFFFFFFF };

struct EXCEPTIONREPORTRECORD {
    uint32_t ExceptionNum;
    uint32_t fHandlerFlags; // EH_ flags
    uint32_t cParameters;
    uintptr_t ExceptionInfo[2];
};

// A handler in the chain of a thread. The record must not be moved or freed while it is registered.
struct EXCEPTIONREGISTRATIONRECORD {
    EXCEPTIONREGISTRATIONRECORD* prev_structure = nullptr;
    uint32_t (*ExceptionHandler)(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD* own) = nullptr;
    void* resumePoint = nullptr; // set by RunResumable
};

VELX_API APIRET DosSetExceptionHandler(EXCEPTIONREGISTRATIONRECORD* record);
// Removes a handler from the chain of this thread. Returns ERROR_INVALID_PARAMETER if the handler is not in
// the chain.
VELX_API APIRET DosUnsetExceptionHandler(EXCEPTIONREGISTRATIONRECORD* record);
// Removes all handlers that this thread has registered after `target`, or all its handlers if `target` is
// null. Each of them is called with the flag EH_UNWINDING.
VELX_API APIRET DosUnwindException(EXCEPTIONREGISTRATIONRECORD* target);

// DosEnterMustComplete delays break signals on this thread until DosExitMustComplete is called. The calls can
// be nested, and `depth`, which may be null, receives the number of calls that are still open.
VELX_API APIRET DosEnterMustComplete(uint32_t* depth);
VELX_API APIRET DosExitMustComplete(uint32_t* depth);

// Sets whether a fault is reported on the standard error if no handler accepts it. FERR_DISABLEEXCEPTION
// switches these reports off. FERR_ENABLEHARDERR has no effect, because the host never asks the user what to
// do when a drive is not ready.
enum : uint32_t { FERR_ENABLEHARDERR = 1, FERR_DISABLEEXCEPTION = 2 };
VELX_API APIRET DosError(uint32_t flags);

namespace platform {

// Runs `body` and returns true, or false if the handler of `record` has called ResumeAt meanwhile. In that
// case, no destructors run for the objects in `body`, so it must not own locks or files.
VELX_TYPE bool RunResumable(EXCEPTIONREGISTRATIONRECORD* record, void (*body)(void*), void* data);

template <class Body> bool RunResumable(EXCEPTIONREGISTRATIONRECORD* record, Body body) {
    return RunResumable(
        record, [](void* data) { (*static_cast<Body*>(data))(); }, std::addressof(body));
}

// A handler calls this to leave the `body` of RunResumable, which then returns false. All handlers that were
// registered after `record` are removed. ResumeAt returns only if no RunResumable is running for `record`, or
// `record` is not registered.
VELX_TYPE void ResumeAt(EXCEPTIONREGISTRATIONRECORD* record);

} // namespace platform
