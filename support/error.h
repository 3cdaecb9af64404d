// Errors.
//
// A failure is a 32-bit code, raised with Raise and caught with RTTry:
//
//     RTErrorCode error = RTTry([&] { file = OpenIt(path); });
//     if (error) ...
//
// RTTry pushes an exception frame, runs the work, pops the frame and returns the
// code, 0 for success. What the work acquired must be held by guards, so that
// nothing is left to clean up; to pass an error on, don't catch it.
//
// The policy for ignoring errors is defined here. Code that continues without damaged data uses
// RTTryRead, which lets transient errors through. Code that must continue whatever happens
// (clean-up, a client's callback) says so with RTIgnoreErrors.
//
// The frames are book-keeping that plug-ins can see: at most 300 are nested on a
// thread, and an error with no frame at all goes to the top handler.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <cstdio>
#include <cstdlib>
#include <new>
#include <stdexcept>

// The one exception type of the system.
struct VELX_TYPE RTError {
    RTErrorCode code;
};

inline constexpr int kSeverityContent = 2; // a problem of a file's content
inline constexpr int kSeveritySilent = 3;  // stopped on request, never shown
inline constexpr int kSeverityError = 4;

constexpr RTErrorCode RTMakeError(int severity, int area, int code) {
    return RTErrorCode(severity) << 28 | RTErrorCode(area) << 16 | RTErrorCode(code);
}
constexpr int RTErrorSeverity(RTErrorCode code) { return int(code >> 28); }
constexpr int RTErrorArea(RTErrorCode code) { return int(code >> 16 & 0xFF); }

// Codes that belong to no layer in particular. Each layer keeps its own in a
// header of its own.
inline constexpr RTErrorCode kErrorNotAvailable = 1; // not possible for this object
inline constexpr RTErrorCode kErrorOutOfMemory = 2;
inline constexpr RTErrorCode kErrorFramesFull = 6;
inline constexpr RTErrorCode kErrorContainer = 0x40000002;
inline constexpr RTErrorCode kErrorBadParameter = 0x40000003;
inline constexpr RTErrorCode kErrorListFull = 0x40000004;
inline constexpr RTErrorCode kErrorOverReleased = 0x40000005;
inline constexpr RTErrorCode kErrorNoResource = 0x40000007;
inline constexpr RTErrorCode kErrorNameTaken = 0x40000008;
inline constexpr RTErrorCode kErrorNoOperation = 0x40000009;
inline constexpr RTErrorCode kErrorForeign = 0x4000000A; // an exception that a plug-in has thrown

// Data of a file that is still arriving. Can come out of any read; whatever it
// interrupts must be repeatable. Never treat it as a fault of the file.
inline constexpr RTErrorCode kErrorNotThereYet = 0x400A0013;

// A file that a document names, such as one with the data of a stream, is not there.
inline constexpr RTErrorCode kErrorNoSuchFile = 0x400A0011;

// Whether an error is unrelated to the data that was being read: memory or frames are short,
// the file did not deliver, or the user canceled. The same work may succeed later, so such an
// error is passed on as it is, and nothing is cached or marked as broken because of it.
constexpr bool RTIsTransient(RTErrorCode code) {
    constexpr int kFileArea = 10;
    return code == kErrorOutOfMemory || code == kErrorFramesFull ||
           RTErrorSeverity(code) == kSeveritySilent ||
           (RTErrorArea(code) == kFileArea && code != kErrorNoSuchFile);
}
constexpr bool RTIsDamage(RTErrorCode code) { return code != 0 && !RTIsTransient(code); }

// Throws RTError when a frame is pushed; otherwise calls the top handler and, when that
// returns or there is none, returns or aborts. Use Raise, which never returns.
VELX_API void RTRaise(RTErrorCode code);
[[noreturn]] inline void Raise(RTErrorCode code) {
    RTRaise(code);
    std::abort();
}

// The frame protocol as plug-ins know it. The restore procedure must throw.
using RTRestoreProc = void (*)(void* place);
VELX_API void RTPushExceptionFrame(void* place, RTRestoreProc restore);
VELX_API void RTPopExceptionFrame();
VELX_API RTErrorCode RTGetExceptionErrorCode();
VELX_API void RestoreFrame(void* place); // throws RTError with the last code

using RTTopHandler = void (*)(RTErrorCode code);
VELX_API RTTopHandler RTSetTopHandler(RTTopHandler handler);

// Message texts.
using RTErrorStringProc = char* (*)(RTErrorCode code, char* buffer, int32_t size);
VELX_API void RTRegisterErrorStringProc(RTErrorStringProc procedure);
VELX_API char* RTGetErrorString(RTErrorCode code, char* buffer, int32_t size);
VELX_API RTErrorCode RTRegisterErrorString(int16_t severity, const char* text);
VELX_API const char* RTGetRegisteredErrorString(RTErrorCode code);

// A pushed frame, popped when it goes out of scope.
class RTFrame {
public:
    RTFrame() { RTPushExceptionFrame(this, RestoreFrame); }
    ~RTFrame() { RTPopExceptionFrame(); }
    RTFrame(const RTFrame&) = delete;
    RTFrame& operator=(const RTFrame&) = delete;
};

// Only inside the handler of an exception.
inline RTErrorCode RTReportForeign() {
    try {
        throw;
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "%s\n", exception.what());
    } catch (...) {
    }
    return kErrorForeign;
}

template <class Work> [[nodiscard]] RTErrorCode RTTry(Work&& work) {
    RTFrame frame;
    try {
        work();
        return 0;
    } catch (const RTError& error) {
        return error.code;
    } catch (const std::bad_alloc&) {
        return kErrorOutOfMemory;
    } catch (const std::length_error&) { // a container asked for more than there can be
        return kErrorOutOfMemory;
    } catch (...) {
        return RTReportForeign();
    }
}

// Returns the error of damaged data, or 0; raises transient errors.
template <class Work> RTErrorCode RTTryRead(Work&& work) {
    const RTErrorCode error = RTTry(work);
    if (RTIsTransient(error)) Raise(error);
    return error;
}

// Drops every error.
template <class Work> void RTIgnoreErrors(Work&& work) { static_cast<void>(RTTry(work)); }

// RTTry for destructors, which must not raise, not even where no frame can be pushed any
// more: the innermost one then serves.
template <class Work> RTErrorCode RTTryInCleanUp(Work&& work) noexcept {
    try {
        return RTTry(work);
    } catch (const RTError&) { // of RTTry's own frame; the work has not begun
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
