// Byte streams.
//
// A stream consists of a buffer and six procedures. Readers take bytes from the buffer, and call `fill` when
// it is empty. Writers put bytes into the buffer, and call `put` when it is full.
//
// A filter is a stream on top of another stream.
//
// Each kind of stream is a class derived from RTStmState, with a record of procedures:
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

// The destination of a stream has not accepted all bytes.
inline constexpr RTErrorCode kErrorStreamWrite = 0x40010002;

struct RTStmProcs {
    // For a write stream: called when the buffer has no room for `byte`. Writes out the buffer, and begins a
    // new one with `byte`. Returns `byte`, or -1 after a failure. Also called when the stream is flushed or
    // closed. `byte` is then 0, and the caller removes it from the new buffer.
    //
    // For a read stream that can seek: drops the buffered bytes, so that they are read again. Ignores `byte`.
    // Null for other read streams.
    int (*put)(int byte, RTStm* stm) = nullptr;
    // Fills the buffer of a read stream, and takes the first byte out of it. Returns this byte, or -1 at the
    // end of the data or after an error. Called when the buffer is empty, or when the bytes that are left in
    // it are to be skipped. Null for write streams.
    int (*fill)(RTStm* stm) = nullptr;
    // Writes the end marker of a write stream. Called once when the stream is closed, if the buffer could be
    // written out.
    void (*close)(RTStm* stm) = nullptr;
    // Frees the stream and all streams below it. If `dispose` is null, RTStmStdDispose is called instead.
    void (*dispose)(RTStm* stm) = nullptr;
    // Sets the position, relative to the start (if `whence` is 0), the current position (1) or the end (2).
    // Null if the stream can't seek.
    int (*seek)(RTStm* stm, int32_t offset, int whence) = nullptr;
    int32_t (*tell)(RTStm* stm) = nullptr;
};

struct RTStmState;

struct RTStm {
    int16_t eof = 0;
    int16_t error = 0;
    int32_t count = 0; // read: bytes left in the buffer; write: room left in it
    int32_t size = 0;  // of the buffer, if this kind of stream uses it
    uint8_t* current = nullptr;
    uint8_t* base = nullptr;
    RTStmState* state = nullptr;
    const RTStmProcs* procs = nullptr;
};

// The base class for the state of each kind of stream.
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

// RTStmGetc reads a byte and RTStmPutc writes one. They return the byte, or -1 at the end of the data or
// after a failure.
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

// Fills the buffer of a read stream if it is empty, and returns how many bytes are in it, or 0 at the end of
// the data. A filter can take bytes from this buffer and leave the rest to the next reader:
//     int32_t count = RTStmAvailable(below);
//     int32_t used = Decode(below->current, count);
//     below->current += used, below->count -= used;
inline int32_t RTStmAvailable(RTStm* stm);

// These functions return the number of complete items that were read or written. RTStmWrite raises
// kErrorNotAvailable for a read stream.
VELX_API int32_t RTStmRead(void* buffer, int32_t itemSize, int32_t itemCount, RTStm* stm);
VELX_API int32_t RTStmWrite(const void* buffer, int32_t itemSize, int32_t itemCount, RTStm* stm);

VELX_API int16_t RTStmFlush(RTStm* stm);        // includes the streams below; 0, or -1 after a failure
VELX_API int RTStmUnGetc(int byte, RTStm* stm); // returns the byte, or -1 if there is no room for it
VELX_API int RTStmSeek(RTStm* stm, int32_t offset, int whence);
VELX_API int32_t RTStmTell(RTStm* stm);
int32_t RTStmGetLength(RTStm* stm);

// RTStmClose closes a stream and all streams below it. RTStmClose2 and RTStmDetach close only the streams
// above `stop`. RTStmDetach first reads the filters among them to their end, so that the position of `stop`
// is exactly after their data.
//
// These functions return an error code or 0, and never raise errors. An error can mean that the last bytes
// could not be written, so code that saves a file must check the result.
VELX_API RTErrorCode RTStmClose(RTStm* stm);
VELX_API RTErrorCode RTStmClose2(RTStm* stm, RTStm* stop);
VELX_API RTErrorCode RTStmDetach(RTStm* stm, RTStm* stop);
VELX_API void RTStmStdDispose(RTStm* stm);

// These functions open streams that need no other stream below them. They can raise kErrorOutOfMemory.
VELX_API RTStm* RTMemStmRdOpen(const void* data, int32_t length);   // does not copy the data
VELX_API RTStm* RTFileStmRdOpen(RTFile* file, uint16_t bufferSize); // 0: 4096 bytes; the file stays open
VELX_API RTStm* RTFileStmClosableRdOpen(RTFile* file, uint16_t bufferSize); // closes the file with the stream
RTFile* RTFileStmGetFile(const RTStm* stm);                         // null if the stream does not read a file
VELX_API RTStm* RTFileStmWrOpen(RTFile* file, uint16_t bufferSize); // appends to the file
VELX_API RTStm* RTFileStmReplaceOpen(RTFile* file, uint16_t bufferSize); // empties the file first
// A procedure of the client. For a read stream, it stores up to `count` bytes in `buffer` and returns their
// number, or 0 at the end of the data. For a write stream, it takes `count` bytes from `buffer` and returns
// how many it has accepted.
using RTStmClientProc = int32_t (*)(void* buffer, int32_t count, RTWord clientData);
VELX_API RTStm* RTProcStmRdOpen(RTStmClientProc procedure, RTWord clientData);
VELX_API RTStm* RTProcStmWrOpen(RTStmClientProc procedure, RTWord clientData);
VELX_API RTStm* RTNullStmOpen();
VELX_API RTStm* RTCountStmWrOpen();

inline int32_t RTStmAvailable(RTStm* stm) {
    if (stm->count <= 0 && RTStmUnGetc(stm->procs->fill(stm), stm) < 0) return 0;
    return stm->count;
}

// The deleter of RTStmPtr.
struct RTStmCloser {
    void operator()(RTStm* stm) const { RTStmClose(stm); }
};
using RTStmPtr = std::unique_ptr<RTStm, RTStmCloser>;
