// The base classes of all decoders and encoders, which are streams on top of other streams.
//
// A codec only has to produce the next piece of data. These classes handle the buffer, errors and the end of
// the data.
#pragma once

#include "support/files/stream.h"

#include <span>

namespace filters {

// --- Reading ----------------------------------------------------------------

// Reads the bytes in the buffer of a stream without copying them:
//
//     BorrowedBytes in(below);
//     while (in.More()) Use(*in.next++);
//
// At the end of the scope, the bytes from `next` to `end` are returned to the stream, so that its position is
// exactly after the used bytes.
class BorrowedBytes {
public:
    explicit BorrowedBytes(RTStm* stm) : stm_(stm) { Borrow(); }
    ~BorrowedBytes() { GiveBack(); }
    BorrowedBytes(const BorrowedBytes&) = delete;
    BorrowedBytes& operator=(const BorrowedBytes&) = delete;

    const uint8_t* next;
    const uint8_t* end;

    // Makes sure that there is a byte at `next`. Returns false at the end of the stream.
    bool More() { return next < end || Refill(); }
    int Get() { return More() ? *next++ : -1; }

    // Goes back by `count` bytes, but not beyond the start of the current buffer.
    void Back(int32_t count) { next -= count < next - start_ ? count : next - start_; }

private:
    void Borrow();
    void GiveBack();
    bool Refill();

    RTStm* stm_;
    const uint8_t* start_;
    uint8_t single_; // a byte that the stream has returned, but not put into its buffer
};

struct Decoder : RTStmState {
    enum State : uint8_t { Running, Ended, Damaged };
    State state = Running;
    int64_t decoded = 0;       // bytes of plain data so far
    int64_t spare = 512 << 20; // the `spareBytes` of LimitDecoders

    // Returns the next piece of plain data, which may be empty. Sets `state` if this piece is the last one,
    // or if the data after it is damaged. The piece stays valid until the next call.
    virtual std::span<uint8_t> Decode() = 0;

protected:
    // Call this when the stream below has no more data. Sets `state` to Ended, or to Damaged if that stream
    // has failed.
    void EndOfInput() { state = below->error ? Damaged : Ended; }

private:
    friend RTStm* OpenDecoder(Decoder* decoder, RTStm* below);
    uint8_t pushedBack_; // room for RTStmUnGetc before the first piece
};

// Opens a stream that decodes the data of the stream `below`. Takes ownership of the decoder.
RTStm* OpenDecoder(Decoder* decoder, RTStm* below);

// --- Writing ----------------------------------------------------------------

struct Encoder : RTStmState {
    // Encodes `size` bytes of plain data. Called when the buffer is full, and when the stream is flushed or
    // closed. Returns how many bytes at the end were not encoded. The next call gets these bytes again,
    // followed by new ones.
    virtual int32_t Encode(uint8_t* data, int32_t size) = 0;
    // Encodes the last `size` bytes of plain data, which Encode has not encoded. Called when the stream is
    // closed.
    virtual void Finish(uint8_t* data, int32_t size) = 0;

protected:
    void Write(const void* data, int32_t size) {
        if (RTStmWrite(data, 1, size, below) != size) stream.error = 1;
    }
};

// Opens a stream that encodes the data written to it, and writes the result to the stream `below`. Takes
// ownership of the encoder. `buffer` is memory of the encoder. It holds the written data until this data is
// encoded.
RTStm* OpenEncoder(Encoder* encoder, RTStm* below, std::span<uint8_t> buffer);

} // namespace filters
