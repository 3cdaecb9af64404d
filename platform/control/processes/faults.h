// Processor faults and break signals, offered to a chain of handlers that each thread has.
//
// The handler registered last is asked first. A fault that no handler accepts is handled by the
// host as usual, and ends the process. A handler runs on the faulting thread, on a stack of its
// own, so a full stack can be handled too. It has nothing to do with C++ exceptions.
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
    XCPT_SIGNAL = 0xC0010003, // Ctrl+C or Ctrl+Break
};
enum : uint32_t {
    XCPT_UNKNOWN_ACCESS = 0,
    XCPT_READ_ACCESS = 1,
    XCPT_WRITE_ACCESS = 2,
    XCPT_EXECUTE_ACCESS = 4,
    XCPT_SPACE_ACCESS = 8,
    XCPT_LIMIT_ACCESS = 16,
};
inline constexpr uintptr_t XCPT_DATA_UNKNOWN = 0xFFFFFFFF; // in place of the address

enum : uint32_t { EH_UNWINDING = 0x02, EH_EXIT_UNWIND = 0x04, EH_NESTED_CALL = 0x10 };
enum : uint32_t { XCPT_CONTINUE_SEARCH = 0, XCPT_CONTINUE_EXECUTION = 0xFFFFFFFF };

struct EXCEPTIONREPORTRECORD {
    uint32_t ExceptionNum;
    uint32_t fHandlerFlags; // EH_
    uint32_t cParameters;
    uintptr_t ExceptionInfo[2];
};

// Stays where it is for as long as it is registered.
struct EXCEPTIONREGISTRATIONRECORD {
    EXCEPTIONREGISTRATIONRECORD* prev_structure = nullptr;
    uint32_t (*ExceptionHandler)(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD* own) = nullptr;
    void* resumePoint = nullptr; // set by RunResumable
};

VELX_API APIRET DosSetExceptionHandler(EXCEPTIONREGISTRATIONRECORD* record);
// ERROR_INVALID_PARAMETER when it is not on this thread's chain.
VELX_API APIRET DosUnsetExceptionHandler(EXCEPTIONREGISTRATIONRECORD* record);
// Removes the handlers registered after `target` (null: all), and tells each with EH_UNWINDING.
VELX_API APIRET DosUnwindException(EXCEPTIONREGISTRATIONRECORD* target);

// Between these two, break signals wait. They nest; `depth` may be null.
VELX_API APIRET DosEnterMustComplete(uint32_t* depth);
VELX_API APIRET DosExitMustComplete(uint32_t* depth);

// Whether a fault that no handler takes is reported on the standard error stream. The host never
// asks the user about a drive, so FERR_ENABLEHARDERR changes nothing.
enum : uint32_t { FERR_ENABLEHARDERR = 1, FERR_DISABLEEXCEPTION = 2 };
VELX_API APIRET DosError(uint32_t flags);

namespace platform {

// Runs `body` and returns true, or false if the handler of `record` called ResumeAt meanwhile.
// In that case no destructors run, so the body must not own locks or files.
VELX_TYPE bool RunResumable(EXCEPTIONREGISTRATIONRECORD* record, void (*body)(void*), void* data);

template <class Body> bool RunResumable(EXCEPTIONREGISTRATIONRECORD* record, Body body) {
    return RunResumable(
        record, [](void* data) { (*static_cast<Body*>(data))(); }, std::addressof(body));
}

// For a handler: unwinds the chain to `record`, which stays registered, and leaves its RunResumable.
// Returns only if none is under way.
VELX_TYPE void ResumeAt(EXCEPTIONREGISTRATIONRECORD* record);

} // namespace platform
