// The codec for runs of equal bytes. A length byte below 128 is followed by that many bytes and one more,
// which are copied. A length byte above 128 is followed by a single byte, which is repeated 257 - length
// times. The length byte 128 ends the data.

#include "filters/codec.h"
#include "filters/filters.h"

#include <algorithm>
#include <cstring>

using namespace filters;

namespace {

constexpr int kEndOfData = 128;
constexpr int kLongestRun = 128;

struct RunDecoder : Decoder {
    uint8_t buffer[4096];

    std::span<uint8_t> Decode() override {
        BorrowedBytes in(below);
        uint8_t* out = buffer;
        while (state == Running) {
            int length = in.Get();
            if (length < 0) {
                EndOfInput();
            } else if (length == kEndOfData) {
                state = Ended;
            } else {
                int count = length < kEndOfData ? length + 1 : 257 - length;
                if (count > std::end(buffer) - out) { // the run is decoded into the next buffer
                    in.Back(1);
                    break;
                }
                out = length < kEndOfData ? Copy(in, out, count) : Repeat(in, out, count);
            }
        }
        return {buffer, out};
    }

    uint8_t* Copy(BorrowedBytes& in, uint8_t* out, int count) {
        while (count > 0) {
            if (!in.More()) {
                state = Damaged;
                break;
            }
            int piece = int(std::min<ptrdiff_t>(count, in.end - in.next));
            std::memcpy(out, in.next, size_t(piece));
            in.next += piece;
            out += piece;
            count -= piece;
        }
        return out;
    }

    uint8_t* Repeat(BorrowedBytes& in, uint8_t* out, int count) {
        int value = in.Get();
        if (value < 0) {
            state = Damaged;
            return out;
        }
        std::memset(out, value, size_t(count));
        return out + count;
    }
};

// Writes literal runs and runs of equal bytes. The bytes that are not written yet consist of a literal run,
// which ends before the offset `run`, and equal bytes after that.
struct RunEncoder : Encoder {
    uint8_t buffer[4096];
    uint8_t coded[sizeof buffer * 2]; // enough for records of one byte, which become two
    uint8_t* out = coded;
    int32_t run = 0;
    int32_t scanned = 0;
    int32_t recordSize;
    int32_t recordLeft;

    explicit RunEncoder(int32_t record) : recordSize(record), recordLeft(record) {}

    int32_t Encode(uint8_t* data, int32_t size) override {
        int32_t literal = 0;
        for (int32_t i = scanned; i < size; i++) {
            if (data[i] != data[run]) {
                if (i - run >= 2 || run - literal == kLongestRun - 1) {
                    WritePending(data, literal, i);
                    literal = i;
                }
                run = i;
            }
            bool recordEnds = recordSize >= 1 && --recordLeft == 0;
            if (recordEnds || i + 1 - run == kLongestRun) {
                WritePending(data, literal, i + 1);
                literal = run = i + 1;
            }
            if (recordEnds) recordLeft = recordSize;
        }
        Write(coded, int32_t(out - coded));
        out = coded;
        run -= literal;
        scanned = size - literal;
        return scanned;
    }

    void Finish(uint8_t* data, int32_t size) override {
        int32_t left = Encode(data, size);
        WritePending(data + size - left, 0, left);
        *out++ = kEndOfData;
        Write(coded, int32_t(out - coded));
    }

    // Writes the bytes from `literal` to `end`. Those before `run` become a literal run. Those from `run` on
    // are equal, and become a run of equal bytes. But if there is only one, it is added to the literal run.
    void WritePending(const uint8_t* data, int32_t literal, int32_t end) {
        int32_t equal = end - run >= 2 ? run : end;
        if (literal < equal) {
            *out++ = uint8_t(equal - literal - 1);
            out = std::copy(data + literal, data + equal, out);
        }
        if (equal < end) {
            *out++ = uint8_t(257 - (end - equal));
            *out++ = data[equal];
        }
    }
};

} // namespace

RTStm* RunLengthDecodeStmOpen(RTStm* below) { return OpenDecoder(new RunDecoder, below); }

RTStm* RunLengthEncodeStmOpen(RTStm* below, int32_t recordSize) {
    auto* encoder = new RunEncoder(recordSize);
    return OpenEncoder(encoder, below, encoder->buffer);
}
