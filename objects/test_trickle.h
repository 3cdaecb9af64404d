// For tests: a text that arrives slowly. Whenever a read fails because of missing data, a little more
// arrives.
#pragma once

#include "objects/document.h"
#include "support/files/stream.h"

#include <algorithm>
#include <string>
#include <vector>

class Trickle : public RTStmState {
public:
    // `block` bytes are read at once, and `step` bytes arrive at once. The text must exist as long as this
    // object.
    Trickle(const std::string& text, int32_t block, int32_t step)
        : text_(text), step_(step), buffer_(size_t(block)) {}

    RTStm* Open() { return RTStmNew(this, nullptr, &kProcs); } // the stream then owns this object

    int32_t arrived = 0;

private:
    static int Fill(RTStm* stm) {
        auto* self = StateOf<Trickle>(stm);
        const auto block = int32_t(self->buffer_.size());
        const int32_t count =
            std::clamp(int32_t(self->text_.size()) - self->position_, 0, block - self->position_ % block);
        if (self->position_ + count > self->arrived) {
            self->arrived += self->step_;
            Raise(kErrorNotThereYet);
        }
        stm->base = stm->current = self->buffer_.data();
        stm->count = count;
        if (count == 0) return -1;
        std::copy_n(self->text_.begin() + self->position_, count, stm->base);
        self->position_ += count;
        stm->count--;
        return *stm->current++;
    }
    static int Seek(RTStm* stm, int32_t offset, int whence) {
        auto* self = StateOf<Trickle>(stm);
        self->position_ = whence == 2 ? int32_t(self->text_.size()) : offset;
        stm->count = 0;
        return 0;
    }
    static int32_t Tell(RTStm* stm) { return StateOf<Trickle>(stm)->position_ - stm->count; }
    static constexpr RTStmProcs kProcs = {.fill = Fill, .seek = Seek, .tell = Tell};

    const std::string& text_;
    const int32_t step_;
    std::vector<uint8_t> buffer_;
    int32_t position_ = 0; // the position at the end of the buffer
};

// A document that was opened when its file had arrived completely.
class ArrivingFile {
public:
    explicit ArrivingFile(const std::string& text) : trickle_(new Trickle(text, 64, 50)) {
        trickle_->arrived = INT32_MAX;
        LumDocOpen(doc, trickle_->Open(), nullptr, false, 0, 0);
    }
    ~ArrivingFile() { LumDocClose(doc); }
    ArrivingFile(const ArrivingFile&) = delete;
    ArrivingFile& operator=(const ArrivingFile&) = delete;

    void Lose() { trickle_->arrived = 0; } // from now on, the file has to arrive again

    LumDoc* const doc = LumNewDoc(true);

private:
    Trickle* trickle_;
};
