// Streams that need no other stream below them: for memory, files and procedures of the client, and for
// discarding or counting data.
//
// The part of the file that is in the buffer of a file stream is its window. After a seek inside the window,
// the file is not read again. Several streams may share a file, so each of them sets the position before it
// reads or writes.
#include "support/error.h"
#include "support/files/file.h"
#include "support/files/stream.h"

#include <algorithm>

namespace {

constexpr int32_t kDefaultBuffer = 4096;
constexpr int32_t kProcedureBuffer = 2048;
constexpr int32_t kCountingBuffer = 512;
constexpr int32_t kLargestMemoryPiece = 16384;

RTBlock<uint8_t> NewBuffer(int32_t size) {
    return RTBlock<uint8_t>(static_cast<uint8_t*>(RTSureMalloc(size)));
}

// Starts a new buffer with `byte`, and returns this byte.
int StartBuffer(RTStm* stm, int32_t size, int byte) {
    stm->current = stm->base;
    *stm->current++ = uint8_t(byte);
    stm->count = size - 1;
    return byte;
}

// Takes the first byte out of a buffer that was just filled with `count` bytes. Returns -1 if there is none,
// or after an error.
int TakeFirst(RTStm* stm, int32_t count) {
    stm->count = count;
    stm->eof = count <= 0;
    if (stm->error || count <= 0) {
        stm->count = 0;
        return -1;
    }
    stm->count--;
    return *stm->current++;
}

int32_t Saturate(int64_t position) { return int32_t(std::clamp<int64_t>(position, INT32_MIN, INT32_MAX)); }

int64_t SeekTarget(int32_t offset, int whence, int64_t position, int64_t length) {
    return offset + (whence == 1 ? position : whence == 2 ? length : 0);
}

// --- Memory ------------------------------------------------------------------

struct MemoryStream : RTStmState {
    uint8_t* data;
    int32_t length;
    int32_t position; // the offset in `data` after the buffered bytes
    uint8_t pushedBack;
};

int MemoryFill(RTStm* stm) {
    auto* self = StateOf<MemoryStream>(stm);
    bool isInside = self->position >= 0 && self->position < self->length;
    int32_t count = isInside ? std::min(kLargestMemoryPiece, self->length - self->position) : 0;
    stm->base = self->data;
    stm->current = self->data + (isInside ? self->position : 0);
    self->position += count;
    return TakeFirst(stm, count);
}

// Drops the buffered bytes, so that they are read again, and makes `pushedBack` the buffer. RTStmUnGetc calls
// this function before it pushes back a byte that differs from the last one that was read. Otherwise, the
// byte would overwrite the caller's memory.
int MemoryDrop(int, RTStm* stm) {
    auto* self = StateOf<MemoryStream>(stm);
    self->position -= stm->count;
    stm->count = 0;
    stm->base = stm->current = &self->pushedBack;
    return 0;
}

int32_t MemoryTell(RTStm* stm) { return StateOf<MemoryStream>(stm)->position - stm->count; }

int MemorySeek(RTStm* stm, int32_t offset, int whence) {
    auto* self = StateOf<MemoryStream>(stm);
    self->position = Saturate(SeekTarget(offset, whence, MemoryTell(stm), self->length));
    stm->count = 0;
    stm->eof = 0;
    return 0;
}

constexpr RTStmProcs kMemoryReader = {
    .put = MemoryDrop, .fill = MemoryFill, .seek = MemorySeek, .tell = MemoryTell};

// --- Files -------------------------------------------------------------------

struct FileStream : RTStmState {
    RTFile* file;
    RTBlock<uint8_t> buffer;
    int32_t size;
    int32_t position; // reading: offset after the buffered data; writing: offset of its start
    int32_t windowStart = 0, windowEnd = 0; // reading: the part of the file in the buffer
};

RTStm* OpenFileStream(RTFile* file, int32_t size, int32_t position, const RTStmProcs* procs) {
    auto state = std::make_unique<FileStream>();
    state->file = file;
    state->size = size ? size : kDefaultBuffer;
    state->buffer = NewBuffer(state->size);
    state->position = position;
    state->stream.base = state->stream.current = state->buffer.get();
    return RTStmNew(state.release(), nullptr, procs);
}

int FileFill(RTStm* stm) {
    auto* self = StateOf<FileStream>(stm);
    if (self->position < self->windowStart || self->position >= self->windowEnd) {
        self->windowStart = self->windowEnd = 0; // remains empty if the read raises an error
        RTFileSetPos(self->file, self->position);
        int32_t count = RTFileRead(self->file, stm->base, self->size);
        self->windowStart = self->position;
        self->windowEnd = self->position + count;
    }
    stm->current = stm->base + (self->position - self->windowStart);
    int32_t count = self->windowEnd - self->position;
    self->position = self->windowEnd;
    return TakeFirst(stm, count);
}

int FileDrop(int, RTStm* stm) {
    auto* self = StateOf<FileStream>(stm);
    self->windowStart = self->windowEnd = 0;
    self->position -= stm->count;
    stm->count = 0;
    stm->current = stm->base;
    return 0;
}

int32_t FileReadTell(RTStm* stm) { return StateOf<FileStream>(stm)->position - stm->count; }

int FileReadSeek(RTStm* stm, int32_t offset, int whence) {
    auto* self = StateOf<FileStream>(stm);
    int32_t length = whence == 2 ? RTFileGetEOF(self->file) : 0;
    self->position = Saturate(SeekTarget(offset, whence, FileReadTell(stm), length));
    stm->count = 0;
    stm->eof = 0;
    return 0;
}

void CloseFileToo(RTStm* stm) {
    RTFile* file = StateOf<FileStream>(stm)->file;
    RTStmStdDispose(stm);
    RTFileClose(file);
}

constexpr RTStmProcs kFileReader = {
    .put = FileDrop, .fill = FileFill, .seek = FileReadSeek, .tell = FileReadTell};
constexpr RTStmProcs kClosableFileReader = {
    .put = FileDrop, .fill = FileFill, .dispose = CloseFileToo, .seek = FileReadSeek, .tell = FileReadTell};

// Writes the buffer to the file. After an error, nothing more is written, because the file would have a gap.
int FilePut(int byte, RTStm* stm) {
    auto* self = StateOf<FileStream>(stm);
    int32_t held = int32_t(stm->current - stm->base);
    if (stm->error) {
        stm->current = stm->base;
        stm->count = 0;
        return -1;
    }
    if (held > 0) {
        stm->error = 1;
        RTFileSetPos(self->file, self->position);
        self->position += RTFileWrite(self->file, stm->base, held);
        stm->error = 0;
    }
    return StartBuffer(stm, self->size, byte);
}

int32_t FileWriteTell(RTStm* stm) {
    return StateOf<FileStream>(stm)->position + int32_t(stm->current - stm->base);
}

int FileWriteSeek(RTStm* stm, int32_t offset, int whence) {
    auto* self = StateOf<FileStream>(stm);
    if (RTStmFlush(stm) != 0) return -1;
    int32_t length = whence == 2 ? RTFileGetEOF(self->file) : 0;
    self->position = Saturate(SeekTarget(offset, whence, self->position, length));
    return 0;
}

constexpr RTStmProcs kFileWriter = {.put = FilePut, .seek = FileWriteSeek, .tell = FileWriteTell};

// --- Procedures --------------------------------------------------------------

struct ProcedureStream : RTStmState {
    RTStmClientProc procedure;
    RTWord clientData;
    uint8_t buffer[kProcedureBuffer];
};

RTStm* OpenProcedureStream(RTStmClientProc procedure, RTWord clientData, const RTStmProcs* procs) {
    auto* state = new ProcedureStream;
    state->procedure = procedure;
    state->clientData = clientData;
    state->stream.base = state->stream.current = state->buffer;
    state->stream.size = kProcedureBuffer;
    return RTStmNew(state, nullptr, procs);
}

int ProcedureFill(RTStm* stm) {
    auto* self = StateOf<ProcedureStream>(stm);
    int32_t count = self->procedure(stm->base, stm->size, self->clientData);
    stm->current = stm->base;
    return TakeFirst(stm, std::min(count, stm->size));
}

int ProcedurePut(int byte, RTStm* stm) {
    auto* self = StateOf<ProcedureStream>(stm);
    int32_t held = int32_t(stm->current - stm->base);
    if (stm->error) return -1;
    if (held > 0) {
        stm->error = 1;
        if (self->procedure(stm->base, held, self->clientData) != held) Raise(kErrorStreamWrite);
        stm->error = 0;
    }
    return StartBuffer(stm, stm->size, byte);
}

constexpr RTStmProcs kProcedureReader = {.fill = ProcedureFill};
constexpr RTStmProcs kProcedureWriter = {.put = ProcedurePut};

// --- Nothing -----------------------------------------------------------------

constexpr RTStmProcs kNothing = {
    .put = [](int, RTStm*) { return 0; },
    .fill = [](RTStm*) { return 0; },
    .close = [](RTStm*) {},
    .seek = [](RTStm*, int32_t, int) { return 0; },
    .tell = [](RTStm*) { return 0; },
};

struct CountingStream : RTStmState {
    int32_t total = 0; // number of bytes in all buffers that were completed
    uint8_t buffer[kCountingBuffer];
};

int CountingPut(int byte, RTStm* stm) {
    StateOf<CountingStream>(stm)->total += int32_t(stm->current - stm->base);
    return StartBuffer(stm, stm->size, byte);
}

constexpr RTStmProcs kCounter = {
    .put = CountingPut,
    .tell = [](RTStm* stm) { return StateOf<CountingStream>(stm)->total; },
};

} // namespace

RTStm* RTMemStmRdOpen(const void* data, int32_t length) {
    auto* state = new MemoryStream;
    state->data = static_cast<uint8_t*>(const_cast<void*>(data));
    state->length = length;
    state->position = 0;
    state->stream.base = state->stream.current = &state->pushedBack;
    return RTStmNew(state, nullptr, &kMemoryReader);
}

RTStm* RTFileStmRdOpen(RTFile* file, uint16_t bufferSize) {
    return OpenFileStream(file, bufferSize, 0, &kFileReader);
}

RTStm* RTFileStmClosableRdOpen(RTFile* file, uint16_t bufferSize) {
    return OpenFileStream(file, bufferSize, 0, &kClosableFileReader);
}

RTFile* RTFileStmGetFile(const RTStm* stm) {
    bool readsFile = stm->procs == &kFileReader || stm->procs == &kClosableFileReader;
    return readsFile ? static_cast<const FileStream*>(stm->state)->file : nullptr;
}

RTStm* RTFileStmWrOpen(RTFile* file, uint16_t bufferSize) {
    RTStm* stm = OpenFileStream(file, bufferSize, RTFileGetEOF(file), &kFileWriter);
    stm->count = StateOf<FileStream>(stm)->size;
    return stm;
}

RTStm* RTFileStmReplaceOpen(RTFile* file, uint16_t bufferSize) {
    RTFileSetEOF(file, 0);
    return RTFileStmWrOpen(file, bufferSize);
}

RTStm* RTProcStmRdOpen(RTStmClientProc procedure, RTWord clientData) {
    return OpenProcedureStream(procedure, clientData, &kProcedureReader);
}

RTStm* RTProcStmWrOpen(RTStmClientProc procedure, RTWord clientData) {
    RTStm* stm = OpenProcedureStream(procedure, clientData, &kProcedureWriter);
    stm->count = stm->size;
    return stm;
}

RTStm* RTNullStmOpen() { return RTStmNew(new RTStmState, nullptr, &kNothing); }

RTStm* RTCountStmWrOpen() {
    auto* state = new CountingStream;
    state->stream.base = state->stream.current = state->buffer;
    state->stream.size = state->stream.count = kCountingBuffer;
    return RTStmNew(state, nullptr, &kCounter);
}
