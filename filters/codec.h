// What all decoders and all encoders have in common: the protocol of a filter stream.
//
// A codec only produces the next piece of data. End of data, errors and buffering are handled
// here, once for all codecs.
#pragma once

#include "support/files/stream.h"

#include <span>

namespace filters {

// --- Reading ----------------------------------------------------------------

// The bytes that a stream holds in its buffer, read in place:
//
//     BorrowedBytes in(below);
//     while (in.More()) Use(*in.next++);
//
// What lies between `next` and `end` goes back to the stream at the end of the scope, so that
// the stream's position is exactly after what was used.
class BorrowedBytes {
public:
    explicit BorrowedBytes(RTStm* stm) : stm_(stm) { Borrow(); }
    ~BorrowedBytes() { GiveBack(); }
    BorrowedBytes(const BorrowedBytes&) = delete;
    BorrowedBytes& operator=(const BorrowedBytes&) = delete;

    const uint8_t* next;
    const uint8_t* end;

    // Makes sure that there is a byte at `next`; false at the end of the stream.
    bool More() { return next < end || Refill(); }
    int Get() { return More() ? *next++ : -1; }

    // Steps back over bytes of this buffer. Those of an earlier buffer are gone.
    void Back(int32_t count) { next -= count < next - start_ ? count : next - start_; }

private:
    void Borrow();
    void GiveBack();
    bool Refill();

    RTStm* stm_;
    const uint8_t* start_;
    uint8_t single_; // a byte that the stream handed out without having it in its buffer
};

struct Decoder : RTStmState {
    enum State : uint8_t { Running, Ended, Damaged };
    State state = Running;
    int64_t decoded = 0;       // bytes of plain data so far
    int64_t spare = 512 << 20; // LimitDecoders

    // Returns the next piece of plain data, which may be empty, and sets `state` if it is the
    // last one or if the data after it is damaged. The piece stays valid until the next call.
    virtual std::span<uint8_t> Decode() = 0;

protected:
    // The stream below has no more data: the end, unless it stopped with an error.
    void EndOfInput() { state = below->error ? Damaged : Ended; }

private:
    friend RTStm* OpenDecoder(Decoder* decoder, RTStm* below);
    uint8_t pushedBack_; // room for RTStmUnGetc before the first piece
};

// Takes over the decoder.
RTStm* OpenDecoder(Decoder* decoder, RTStm* below);

// --- Writing ----------------------------------------------------------------

struct Encoder : RTStmState {
    // Takes plain data and returns how many bytes at its end it leaves for the next time.
    // The buffer is full, unless the stream is being flushed.
    virtual int32_t Encode(uint8_t* data, int32_t size) = 0;
    // Writes the remaining data on closing, after the last Encode; `size` bytes were left.
    virtual void Finish(uint8_t* data, int32_t size) = 0;

protected:
    void Write(const void* data, int32_t size) {
        if (RTStmWrite(data, 1, size, below) != size) stream.error = 1;
    }
};

// Takes over the encoder. Callers write into the buffer, which belongs to the encoder.
RTStm* OpenEncoder(Encoder* encoder, RTStm* below, std::span<uint8_t> buffer);

} // namespace filters
