// Byte streams.
//
// A stream is a buffer and six procedures. Reading takes bytes from the buffer
// and calls `fill` when it is empty; writing puts bytes into it and calls `put`
// when it is full. Filters are streams on top of other streams: closing the top
// one closes all below it, unless it is closed down to a stop stream.
//
// A kind of stream is a class derived from RTStmState with a procedure record:
//
//     struct Inverter : RTStmState { uint8_t buffer[512]; };
//     int InverterFill(RTStm* stm) { auto* self = StateOf<Inverter>(stm); ... }
//     const RTStmProcs inverterProcs = {.fill = InverterFill};
//     RTStm* OpenInverter(RTStm* below) { return RTStmNew(new Inverter, below, &inverterProcs); }
#pragma once

#include "support/memory.h"
#include "support/types.h"

struct RTFile;
struct RTStm;

// The stream's destination did not take all bytes.
inline constexpr RTErrorCode kErrorStreamWrite = 0x40010002;

struct RTStmProcs {
    // Write stream: the buffer is full. Writes it out, starts a new one with the
    // byte in it and returns the byte, or -1. Read stream that can seek: drops what
    // is buffered, to read it again.
    int (*put)(int byte, RTStm* stm) = nullptr;
    // Read stream: the buffer is empty. Fills it, takes the first byte out and
    // returns it, or -1 at the end or after an error. A stream with no fill is a
    // write stream.
    int (*fill)(RTStm* stm) = nullptr;
    // Called once at the close of a write stream, after its last flush: end markers.
    void (*close)(RTStm* stm) = nullptr;
    // Frees the stream and those below; null: RTStmStdDispose.
    void (*dispose)(RTStm* stm) = nullptr;
    // From the start (0), the position (1) or the end (2). Null: cannot seek.
    int (*seek)(RTStm* stm, int32_t offset, int whence) = nullptr;
    int32_t (*tell)(RTStm* stm) = nullptr;
};

struct RTStmState;

struct RTStm {
    int16_t eof = 0;
    int16_t error = 0;
    int32_t count = 0; // read: bytes left in the buffer; write: room left in it
    int32_t size = 0;  // of the buffer, where the kind keeps it here
    uint8_t* current = nullptr;
    uint8_t* base = nullptr;
    RTStmState* state = nullptr;
    const RTStmProcs* procs = nullptr;
};

// The state of a kind of stream; the stream itself is part of it.
struct RTStmState : RTAllocated {
    RTStm* below = nullptr;
    RTStm stream;
    virtual ~RTStmState() = default;
};

template <class State> State* StateOf(RTStm* stm) { return static_cast<State*>(stm->state); }

inline RTStm* RTStmNew(RTStmState* state, RTStm* below, const RTStmProcs* procs) {
    state->below = below;
    state->stream.state = state;
    state->stream.procs = procs;
    return &state->stream;
}

// One byte, without a call as long as the buffer serves; -1 at the end or on failure.
inline int RTStmGetc(RTStm* stm) {
    if (stm->count > 0) {
        stm->count--;
        return *stm->current++;
    }
    return stm->procs->fill(stm);
}
inline int RTStmPutc(int byte, RTStm* stm) {
    if (stm->count > 0) {
        stm->count--;
        return *stm->current++ = uint8_t(byte);
    }
    return stm->procs->put(byte & 0xFF, stm);
}

// How many bytes there are in the buffer, after filling it when it is empty; 0 at the end.
// A filter may take them from there and leave the rest to the next reader:
//     int32_t count = RTStmAvailable(below);
//     int32_t used = Decode(below->current, count);
//     below->current += used, below->count -= used;
inline int32_t RTStmAvailable(RTStm* stm);

// The number of whole items moved.
VELX_API int32_t RTStmRead(void* buffer, int32_t itemSize, int32_t itemCount, RTStm* stm);
VELX_API int32_t RTStmWrite(const void* buffer, int32_t itemSize, int32_t itemCount, RTStm* stm);

VELX_API int16_t RTStmFlush(RTStm* stm);        // all the way down; 0, or -1 when it failed
VELX_API int RTStmUnGetc(int byte, RTStm* stm); // the byte, or -1 when there is no room for it
VELX_API int RTStmSeek(RTStm* stm, int32_t offset, int whence);
VELX_API int32_t RTStmTell(RTStm* stm);
int32_t RTStmGetLength(RTStm* stm);

// Close a stream and all below it; or down to a stop stream, which stays open. The detaching
// form first reads the filters above the stop stream to their end, so that its position is just
// after their data. Closing never raises; it returns 0, or the first error met (a last flush
// that failed is one), so that a save can tell.
VELX_API RTErrorCode RTStmClose(RTStm* stm);
VELX_API RTErrorCode RTStmClose2(RTStm* stm, RTStm* stop);
VELX_API RTErrorCode RTStmDetach(RTStm* stm, RTStm* stop);
VELX_API void RTStmStdDispose(RTStm* stm);

// The streams at the bottom. All raise kErrorOutOfMemory.
VELX_API RTStm* RTMemStmRdOpen(const void* data, int32_t length);   // the caller keeps the data
VELX_API RTStm* RTFileStmRdOpen(RTFile* file, uint16_t bufferSize); // 0: 4096 bytes; the file stays open
VELX_API RTStm* RTFileStmClosableRdOpen(RTFile* file, uint16_t bufferSize); // closes the file with the stream
RTFile* RTFileStmGetFile(const RTStm* stm); // of a stream that reads a file, otherwise null
VELX_API RTStm* RTFileStmWrOpen(RTFile* file, uint16_t bufferSize);      // appends to what is there
VELX_API RTStm* RTFileStmReplaceOpen(RTFile* file, uint16_t bufferSize); // empties the file first
// The client procedure returns how many bytes it has put into the buffer (0 at the end)
// or taken from it.
using RTStmClientProc = int32_t (*)(void* buffer, int32_t count, RTWord clientData);
VELX_API RTStm* RTProcStmRdOpen(RTStmClientProc procedure, RTWord clientData);
VELX_API RTStm* RTProcStmWrOpen(RTStmClientProc procedure, RTWord clientData);
VELX_API RTStm* RTNullStmOpen();
VELX_API RTStm* RTCountStmWrOpen();

inline int32_t RTStmAvailable(RTStm* stm) {
    if (stm->count <= 0 && RTStmUnGetc(stm->procs->fill(stm), stm) < 0) return 0;
    return stm->count;
}

// Holds an open stream and closes it at the end of the scope.
struct RTStmCloser {
    void operator()(RTStm* stm) const { RTStmClose(stm); }
};
using RTStmPtr = std::unique_ptr<RTStm, RTStmCloser>;
