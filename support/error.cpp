// The stack of exception frames of each thread, the top handler, and the texts of error codes.
#include "support/error.h"

#include "support/memory.h"

#include <deque>
#include <string>
#include <utility>

namespace {

constexpr int kMaxFrames = 300;

struct Frame {
    void* place;
    RTRestoreProc restore;
};

struct ThreadState {
    Frame frames[kMaxFrames];
    int depth = 0;
    RTErrorCode lastCode = 0;
};
thread_local ThreadState state;

constexpr int kAreaRegisteredTexts = 12;

RTTopHandler topHandler = nullptr;
RTErrorStringProc errorStringProc = nullptr;
std::deque<std::string> registeredTexts; // a deque, because callers keep the addresses of the texts

} // namespace

void RTRaise(RTErrorCode code) {
    state.lastCode = code;
    if (state.depth > 0) {
        const Frame& frame = state.frames[state.depth - 1];
        // The frame stays on the stack here. `restore` throws, and the destructor of RTFrame pops
        // the frame during unwinding.
        frame.restore(frame.place);
    } else if (topHandler) {
        topHandler(code);
    } else {
        std::abort();
    }
}

void RTPushExceptionFrame(void* place, RTRestoreProc restore) {
    // With 300 frames in place, the error goes to the innermost of them and nothing is pushed. If
    // it leaves the constructor of RTFrame, the destructor does not run, so pushes and pops stay
    // balanced.
    if (state.depth == kMaxFrames) Raise(kErrorFramesFull);
    state.frames[state.depth++] = {place, restore};
}

void RTPopExceptionFrame() {
    if (state.depth > 0) state.depth--;
}

RTErrorCode RTGetExceptionErrorCode() { return state.lastCode; }

// Needs no `place`, since RTRaise has stored the code in this thread's state just before.
void RestoreFrame(void*) { throw RTError{state.lastCode}; }

RTTopHandler RTSetTopHandler(RTTopHandler handler) { return std::exchange(topHandler, handler); }

void RTRegisterErrorStringProc(RTErrorStringProc procedure) { errorStringProc = procedure; }

char* RTGetErrorString(RTErrorCode code, char* buffer, int32_t size) {
    if (errorStringProc) return errorStringProc(code, buffer, size);
    // Leaves an empty string, so that a caller that ignores the null result does not read an unset
    // buffer.
    if (buffer && size > 0) buffer[0] = 0;
    return nullptr;
}

RTErrorCode RTRegisterErrorString(int16_t severity, const char* text) {
    registeredTexts.emplace_back(text);
    // The low 16 bits hold the index of the text. With severity 2, the first text gets 2 << 28 |
    // 12 << 16 | 0 = 0x200C0000.
    return RTMakeError(severity, kAreaRegisteredTexts, int(registeredTexts.size() - 1));
}

const char* RTGetRegisteredErrorString(RTErrorCode code) {
    size_t index = code & 0xFFFF;
    return index < registeredTexts.size() ? registeredTexts[index].c_str() : nullptr;
}
