// What all streams have in common: moving data through the buffer, and closing a stack of streams in order.
#include "support/files/stream.h"

#include "support/error.h"

#include <algorithm>
#include <cstring>

namespace {

bool IsReader(const RTStm* stm) { return stm->procs->fill != nullptr; }

// A stream that can be read cannot be written, except for the null stream. Only this one has both `fill` and
// `close`.
bool IsWriter(const RTStm* stm) { return !IsReader(stm) || stm->procs->close; }

// Writes out the buffer of a write stream. The stream does that only when it gets a new byte, so this
// function puts one and removes it again.
bool WriteOut(RTStm* stm) {
    if (stm->procs->put(0, stm) < 0) return false;
    stm->count++;
    stm->current--;
    return true;
}

int32_t WholeItems(int32_t itemSize, int32_t itemCount, int64_t bytesLeft) {
    return int32_t(itemCount - (bytesLeft + itemSize - 1) / itemSize);
}

} // namespace

int32_t RTStmRead(void* buffer, int32_t itemSize, int32_t itemCount, RTStm* stm) {
    auto* to = static_cast<uint8_t*>(buffer);
    for (int64_t left = int64_t(itemSize) * itemCount; left > 0;) {
        if (stm->count <= 0) {
            int byte = stm->procs->fill(stm);
            if (byte < 0) return WholeItems(itemSize, itemCount, left);
            *to++ = uint8_t(byte);
            left--;
        } else {
            int32_t piece = int32_t(std::min<int64_t>(left, stm->count));
            memcpy(to, stm->current, size_t(piece));
            stm->current += piece;
            stm->count -= piece;
            to += piece;
            left -= piece;
        }
    }
    return itemCount;
}

int32_t RTStmWrite(const void* buffer, int32_t itemSize, int32_t itemCount, RTStm* stm) {
    if (!IsWriter(stm)) Raise(kErrorNotAvailable);
    auto* from = static_cast<const uint8_t*>(buffer);
    for (int64_t left = int64_t(itemSize) * itemCount; left > 0;) {
        if (stm->count <= 0) {
            if (stm->procs->put(*from, stm) < 0) return WholeItems(itemSize, itemCount, left);
            from++;
            left--;
        } else {
            int32_t piece = int32_t(std::min<int64_t>(left, stm->count));
            memcpy(stm->current, from, size_t(piece));
            stm->current += piece;
            stm->count -= piece;
            from += piece;
            left -= piece;
        }
    }
    return itemCount;
}

int16_t RTStmFlush(RTStm* stm) {
    for (; stm; stm = stm->state->below) {
        if (!IsReader(stm)) {
            if (!WriteOut(stm)) return -1;
        } else {
            if (stm->procs->put && stm->procs->put(0, stm) < 0) return -1;
            stm->count = 0;
        }
    }
    return 0;
}

int RTStmUnGetc(int byte, RTStm* stm) {
    if (byte < 0 || !stm->base) return -1;
    bool atStart = stm->current <= stm->base;
    bool isFresh = stm->current == stm->base && stm->count == 0;
    if (atStart && !isFresh) return -1;
    if (!atStart && stm->current[-1] == uint8_t(byte)) {
        stm->current--;
    } else {
        // Storing `byte` can overwrite another byte in the buffer. A stream that can seek may need that byte
        // again after a seek. So call `put`, which makes a read stream drop its buffer. The stream later
        // reads the data again.
        if (stm->procs->seek && stm->procs->put) stm->procs->put(0, stm);
        if (stm->current == stm->base && stm->count == 0) stm->current++;
        *--stm->current = uint8_t(byte);
    }
    stm->count++;
    stm->eof = 0;
    return byte;
}

int RTStmSeek(RTStm* stm, int32_t offset, int whence) {
    if (!stm->procs->seek) Raise(kErrorNotAvailable);
    return stm->procs->seek(stm, offset, whence);
}

int32_t RTStmTell(RTStm* stm) {
    if (!stm->procs->tell) Raise(kErrorNotAvailable);
    return stm->procs->tell(stm);
}

int32_t RTStmGetLength(RTStm* stm) {
    int32_t position = RTStmTell(stm);
    RTStmSeek(stm, 0, 2);
    int32_t length = RTStmTell(stm);
    RTStmSeek(stm, position, 0);
    return length;
}

namespace {

// Completes a stream before it is closed. Writes the last bytes and the end marker of a write stream. Reads
// the data of a read filter to the end if `drain` is true. Returns false if a write has failed.
bool Finish(RTStm* stm, bool drain) {
    if (!IsReader(stm)) {
        if (!WriteOut(stm)) return false;
        if (stm->procs->close) stm->procs->close(stm);
        return !stm->error;
    } else if (drain && stm->state->below) {
        while (!stm->eof && !stm->error && stm->procs->fill(stm) >= 0) {
        }
    }
    return true;
}

// Completes and frees the streams from `top` down to `stop`, which remains open. If one of them raises an
// error, those below it are only freed.
RTErrorCode CloseDownTo(RTStm* top, RTStm* stop, bool drain) {
    RTErrorCode raised = 0;
    bool refused = false;
    RTStm* last = nullptr;
    for (RTStm* stm = top; stm && stm != stop; stm = stm->state->below) {
        last = stm;
        if (!raised) raised = RTTryInCleanUp([&] { refused |= !Finish(stm, drain); });
    }
    if (!last) return 0;
    last->state->below = nullptr;
    if (top->procs->dispose) {
        top->procs->dispose(top);
    } else {
        RTStmStdDispose(top);
    }
    return raised || !refused ? raised : kErrorStreamWrite;
}

} // namespace

RTErrorCode RTStmClose(RTStm* stm) { return CloseDownTo(stm, nullptr, false); }

RTErrorCode RTStmClose2(RTStm* stm, RTStm* stop) { return CloseDownTo(stm, stop, false); }

RTErrorCode RTStmDetach(RTStm* stm, RTStm* stop) { return CloseDownTo(stm, stop, true); }

void RTStmStdDispose(RTStm* stm) {
    while (stm) {
        RTStm* below = stm->state->below;
        delete stm->state;
        if (below && below->procs->dispose) {
            below->procs->dispose(below);
            return;
        }
        stm = below;
    }
}
