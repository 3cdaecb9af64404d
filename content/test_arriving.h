// For the tests: a document whose file is still arriving. Whenever somebody has asked for more than
// there is, a little more comes.
#pragma once

#include "objects/document.h"
#include "support/stream.h"

#include <algorithm>
#include <string>

class ArrivingFile {
public:
    explicit ArrivingFile(const std::string& text) {
        // The text is not copied, so the string must live longer than this object.
        state_->text = &text;
        LumDocOpen(doc, RTStmNew(state_, nullptr, &kProcs), nullptr, false, 0, 0);
    }
    ~ArrivingFile() { LumDocClose(doc); }
    ArrivingFile(const ArrivingFile&) = delete;
    ArrivingFile& operator=(const ArrivingFile&) = delete;

    // Nothing is there any more.
    void Lose() { state_->arrived = 0; }

    LumDoc* const doc = LumNewDoc(true);

private:
    struct State : RTStmState {
        const std::string* text;
        int32_t arrived = INT32_MAX;
        int32_t position = 0; // of the end of the buffer
        uint8_t buffer[64];
    };

    static int Fill(RTStm* stm) {
        auto* self = StateOf<State>(stm);
        const int32_t count = std::clamp(int32_t(self->text->size()) - self->position, 0, 64);
        // `position` stays as it is when the error is raised, so the same read can be tried again.
        // After Lose, the first 64 bytes of a longer file fail twice, while `arrived` grows to 50
        // and then 100, and come at the third attempt.
        if (self->position + count > self->arrived) {
            self->arrived += 50;
            Raise(kErrorNotThereYet);
        }
        stm->base = stm->current = self->buffer;
        stm->count = int32_t(
            self->text->copy(reinterpret_cast<char*>(self->buffer), size_t(count), size_t(self->position)));
        self->position += count;
        return stm->count-- > 0 ? *stm->current++ : (stm->count = 0, -1);
    }
    static int Seek(RTStm* stm, int32_t offset, int whence) {
        auto* self = StateOf<State>(stm);
        self->position = whence == 2 ? int32_t(self->text->size()) : offset;
        stm->count = 0;
        return 0;
    }
    // `position` is already at the end of the buffer, so the unread bytes are subtracted. After a
    // full first buffer and one byte read, this is 64 - 63 = 1.
    static int32_t Tell(RTStm* stm) { return StateOf<State>(stm)->position - stm->count; }
    static constexpr RTStmProcs kProcs = {.fill = Fill, .seek = Seek, .tell = Tell};

    State* state_ = new State;
};
