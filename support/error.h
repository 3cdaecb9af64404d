// Raising, catching and ignoring errors.
//
// An error is a 32-bit code. Raise throws it. RTTry catches it and returns the code, or 0 if there was no
// error:
//
//     RTErrorCode error = RTTry([&] { file = OpenIt(path); });
//     if (error) ...
//
// Hold everything that the work acquires in guards, so that there is nothing to clean up after an error.
//
// Code that can continue without damaged data uses RTTryRead, which raises transient errors again. Code that
// must continue after any error uses RTIgnoreErrors.
//
// RTTry also keeps a stack of up to 300 exception frames for each thread, which plug-ins can use. An error
// that is raised outside of all frames is passed to the top handler (see RTSetTopHandler).
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <cstdio>
#include <cstdlib>
#include <new>
#include <stdexcept>

// The exception that is thrown when an error is raised.
struct VELX_TYPE RTError {
    RTErrorCode code;
};

inline constexpr int kSeverityContent = 2; // a problem in the contents of a file
inline constexpr int kSeveritySilent = 3;  // the work was stopped on purpose; not shown to the user
inline constexpr int kSeverityError = 4;

constexpr RTErrorCode RTMakeError(int severity, int area, int code) {
    return RTErrorCode(severity) << 28 | RTErrorCode(area) << 16 | RTErrorCode(code);
}
constexpr int RTErrorSeverity(RTErrorCode code) { return int(code >> 28); }
constexpr int RTErrorArea(RTErrorCode code) { return int(code >> 16 & 0xFF); }

// Error codes that all layers use.
inline constexpr RTErrorCode kErrorNotAvailable = 1; // the object does not support the operation
inline constexpr RTErrorCode kErrorOutOfMemory = 2;
inline constexpr RTErrorCode kErrorFramesFull = 6;
inline constexpr RTErrorCode kErrorContainer = 0x40000002;
inline constexpr RTErrorCode kErrorBadParameter = 0x40000003;
inline constexpr RTErrorCode kErrorListFull = 0x40000004;
inline constexpr RTErrorCode kErrorOverReleased = 0x40000005;
inline constexpr RTErrorCode kErrorNoResource = 0x40000007;
inline constexpr RTErrorCode kErrorNameTaken = 0x40000008;
inline constexpr RTErrorCode kErrorNoOperation = 0x40000009;
inline constexpr RTErrorCode kErrorForeign = 0x4000000A; // an exception of an unknown type

// The requested data has not arrived yet, because its file is still being transferred. Any read can raise
// this error, so it must be possible to repeat the interrupted work.
inline constexpr RTErrorCode kErrorNotThereYet = 0x400A0013;

// A file that a document refers to does not exist.
inline constexpr RTErrorCode kErrorNoSuchFile = 0x400A0011;

// Whether an error has another cause than damaged data, such as too little memory or a cancellation. The same
// work may succeed later, so pass such an error on, and don't cache the failure or mark the data as damaged.
constexpr bool RTIsTransient(RTErrorCode code) {
    constexpr int kFileArea = 10;
    return code == kErrorOutOfMemory || code == kErrorFramesFull ||
           RTErrorSeverity(code) == kSeveritySilent ||
           (RTErrorArea(code) == kFileArea && code != kErrorNoSuchFile);
}
constexpr bool RTIsDamage(RTErrorCode code) { return code != 0 && !RTIsTransient(code); }

// Throws an RTError with `code` if this thread is inside an exception frame. Otherwise calls the top handler
// (see RTSetTopHandler), and returns if this handler returns. Aborts the process if there is no top handler.
// Call Raise instead, which never returns.
VELX_API void RTRaise(RTErrorCode code);
[[noreturn]] inline void Raise(RTErrorCode code) {
    RTRaise(code);
    std::abort();
}

// These functions push and pop an exception frame of this thread. If an error is raised while the frame is
// the innermost one, RTRaise calls `restore` with `place`, which can be any pointer. `restore` must throw an
// exception.
using RTRestoreProc = void (*)(void* place);
VELX_API void RTPushExceptionFrame(void* place, RTRestoreProc restore);
VELX_API void RTPopExceptionFrame();
VELX_API RTErrorCode RTGetExceptionErrorCode(); // returns the code that this thread has raised last
VELX_API void RestoreFrame(void* place);        // throws an RTError with the code that was raised last

// Sets the top handler, which gets the errors that are raised outside of all exception frames. Returns the
// previous one.
using RTTopHandler = void (*)(RTErrorCode code);
VELX_API RTTopHandler RTSetTopHandler(RTTopHandler handler);

// RTGetErrorString calls the procedure that was registered with RTRegisterErrorStringProc, and returns null
// if there is none. RTRegisterErrorString creates an error code for a text, and RTGetRegisteredErrorString
// returns this text.
using RTErrorStringProc = char* (*)(RTErrorCode code, char* buffer, int32_t size);
VELX_API void RTRegisterErrorStringProc(RTErrorStringProc procedure);
VELX_API char* RTGetErrorString(RTErrorCode code, char* buffer, int32_t size);
VELX_API RTErrorCode RTRegisterErrorString(int16_t severity, const char* text);
VELX_API const char* RTGetRegisteredErrorString(RTErrorCode code);

// Pushes an exception frame, and pops it at the end of the scope.
class RTFrame {
public:
    RTFrame() { RTPushExceptionFrame(this, RestoreFrame); }
    ~RTFrame() { RTPopExceptionFrame(); }
    RTFrame(const RTFrame&) = delete;
    RTFrame& operator=(const RTFrame&) = delete;
};

// Prints the message of the current exception, if it has one, to stderr. Returns kErrorForeign. Call this
// only in a catch block.
inline RTErrorCode RTReportForeign() {
    try {
        throw;
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "%s\n", exception.what());
    } catch (...) {
    }
    return kErrorForeign;
}

// Runs `work` inside an exception frame. Returns the code of the error that `work` has raised, or 0. Raises
// kErrorFramesFull if this thread has too many exception frames.
template <class Work> [[nodiscard]] RTErrorCode RTTry(Work&& work) {
    RTFrame frame;
    try {
        work();
        return 0;
    } catch (const RTError& error) {
        return error.code;
    } catch (const std::bad_alloc&) {
        return kErrorOutOfMemory;
    } catch (const std::length_error&) { // a container would have exceeded its maximum size
        return kErrorOutOfMemory;
    } catch (...) {
        return RTReportForeign();
    }
}

// Runs `work`, which reads data. Returns 0, or the error if the data is damaged. Raises transient errors
// again.
template <class Work> RTErrorCode RTTryRead(Work&& work) {
    const RTErrorCode error = RTTry(work);
    if (RTIsTransient(error)) Raise(error);
    return error;
}

// Runs `work` and ignores any error that it raises. Raises kErrorFramesFull if this thread has too many
// exception frames.
template <class Work> void RTIgnoreErrors(Work&& work) { static_cast<void>(RTTry(work)); }

// Does the same as RTTry, but never raises an error, so that destructors can call it. If no further exception
// frame can be pushed, runs `work` without a frame of its own.
template <class Work> RTErrorCode RTTryInCleanUp(Work&& work) noexcept {
    try {
        return RTTry(work);
    } catch (const RTError&) { // RTTry could not push its frame, and has not run `work`
    }
    try {
        work();
        return 0;
    } catch (const RTError& error) {
        return error.code;
    }
}

// Runs a piece of clean-up at the end of a scope, however the scope is left.
template <class Work> class AtExit {
public:
    explicit AtExit(Work work) : work_(work) {}
    ~AtExit() { work_(); }
    AtExit(const AtExit&) = delete;
    AtExit& operator=(const AtExit&) = delete;

private:
    Work work_;
};
