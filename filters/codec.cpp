/*
 * Connects codecs to the buffered stream interface in both directions. When a reader has used up
 * the buffer of a decoder, DecoderFill asks the codec for a piece and makes this piece itself the
 * new buffer, so nothing is copied. When a writer has filled the buffer of an encoder, EncoderPut
 * hands the bytes to the codec and keeps those that it leaves over. Closing the encoder passes on
 * the rest. The error flag is set while a codec works, or right after it fails, so that a raised
 * error leaves the stream unusable.
 */
#include "filters/codec.h"

#include "filters/filters.h"

#include <cstring>
#include <utility>

using namespace filters;

// --- Reading ----------------------------------------------------------------

void BorrowedBytes::Borrow() {
    start_ = next = stm_->current;
    // A negative count is treated as an empty buffer, because `end` must not lie before `next`.
    end = next + (stm_->count > 0 ? stm_->count : 0);
}

void BorrowedBytes::GiveBack() {
    // Bytes in the stream's own buffer are still there, so moving its position is enough. An
    // unread `single_` lies outside that buffer and has to be pushed back.
    if (start_ != &single_) {
        stm_->count = int32_t(end - next);
        stm_->current = const_cast<uint8_t*>(next);
    } else if (next < end) {
        RTStmUnGetc(single_, stm_);
    }
}

bool BorrowedBytes::Refill() {
    GiveBack();
    start_ = next = end = &single_; // nothing is borrowed while the stream fills its buffer
    int first = stm_->procs->fill(stm_);
    if (first < 0) return false;
    // The stream has already consumed the byte that it returns. If this byte is in the buffer, one
    // step back makes it the first borrowed byte.
    if (stm_->current != stm_->base && stm_->current[-1] == first) {
        stm_->current--;
        stm_->count++;
        Borrow();
    } else {
        single_ = uint8_t(first);
        end = next + 1;
    }
    return true;
}

static bool HasGivenTooMuch(const Decoder& decoder) {
    constexpr int64_t kMostGrowth = 1100;
    if (decoder.decoded <= decoder.spare) return false;
    RTStm* lowest = decoder.below;
    while (lowest->state->below) lowest = lowest->state->below;
    // If the lowest stream has read 1000 bytes, output may exceed `spare` by 1,100,000 bytes.
    // Without a known position, `spare` is the whole limit.
    return !lowest->procs->tell || decoder.decoded - decoder.spare > kMostGrowth * RTStmTell(lowest);
}

static thread_local DecodingMeter* meter = nullptr;
// Meters must be destroyed in reverse order of construction, since each destructor puts back the
// meter that its constructor found.
DecodingMeter::DecodingMeter() : outer_(std::exchange(meter, this)) {}
DecodingMeter::~DecodingMeter() { meter = outer_; }

static int DecoderFill(RTStm* stm) {
    auto* decoder = StateOf<Decoder>(stm);
    if (stm->error) return -1;
    if (decoder->state == Decoder::Running && HasGivenTooMuch(*decoder)) decoder->state = Decoder::Damaged;
    std::span<uint8_t> piece;
    // An empty piece is not the end. A last piece with bytes is delivered first, and the next call
    // reports the end or the damage.
    while (piece.empty() && decoder->state == Decoder::Running) {
        stm->error = 1; // remains set if the stream below raises an error
        piece = decoder->Decode();
        if (meter) meter->Count(int64_t(piece.size()));
        stm->error = 0;
    }
    if (piece.empty()) {
        stm->count = 0;
        (decoder->state == Decoder::Damaged ? stm->error : stm->eof) = 1;
        return -1;
    }
    decoder->decoded += int64_t(piece.size());
    stm->base = piece.data();
    stm->current = stm->base + 1;
    stm->count = int32_t(piece.size()) - 1;
    return piece[0];
}

static int32_t DecoderTell(RTStm* stm) { return int32_t(StateOf<Decoder>(stm)->decoded - stm->count); }

RTStm* filters::OpenDecoder(Decoder* decoder, RTStm* below) {
    static const RTStmProcs procs = {.fill = DecoderFill, .tell = DecoderTell};
    RTStm* stm = RTStmNew(decoder, below, &procs);
    stm->base = stm->current = &decoder->pushedBack_;
    return stm;
}

void LimitDecoders(RTStm* top, const RTStm* stop, int64_t spareBytes) {
    for (RTStm* stm = top; stm != stop; stm = stm->state->below) {
        if (stm->procs->fill == DecoderFill) StateOf<Decoder>(stm)->spare = spareBytes;
    }
}

// --- Writing ----------------------------------------------------------------

static bool TakesData(const RTStm* stm) { return !stm->error && !stm->eof && !stm->state->below->error; }

static int Refuse(RTStm* stm) {
    stm->error = 1;
    stm->count = 0;
    return -1;
}

static int EncoderPut(int byte, RTStm* stm) {
    if (!TakesData(stm)) return Refuse(stm);
    auto* encoder = StateOf<Encoder>(stm);
    int32_t held = int32_t(stm->current - stm->base);
    bool isDone = false;
    AtExit checked([&] { // also runs if the stream below raises an error
        if (!isDone) Refuse(stm);
    });
    int32_t left = encoder->Encode(stm->base, held);
    if (!TakesData(stm) || left >= stm->size) return -1;
    isDone = true;
    // With size 8 and 3 of 8 bytes left over, bytes 5 to 7 move to the front, the new byte becomes
    // number 3, and `count` is 4.
    if (left < held) std::memmove(stm->base, stm->current - left, size_t(left));
    stm->current = stm->base + left;
    stm->count = stm->size - left - 1;
    return *stm->current++ = uint8_t(byte);
}

static void EncoderClose(RTStm* stm) {
    if (TakesData(stm)) {
        StateOf<Encoder>(stm)->Finish(stm->base, int32_t(stm->current - stm->base));
        stm->eof = 1;
    }
    if (stm->state->below->error) stm->error = 1;
    stm->count = 0;
}

RTStm* filters::OpenEncoder(Encoder* encoder, RTStm* below, std::span<uint8_t> buffer) {
    static const RTStmProcs procs = {.put = EncoderPut, .close = EncoderClose};
    RTStm* stm = RTStmNew(encoder, below, &procs);
    stm->base = stm->current = buffer.data();
    stm->size = int32_t(buffer.size());
    stm->count = stm->error ? 0 : stm->size;
    return stm;
}
