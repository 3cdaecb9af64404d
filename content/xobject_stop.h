// The last XObject that a run of the content draws. The run leaves out all XObjects after this one.
//
// While a file arrives from a server, the XObjects of a page are drawn one after the other. For each of them,
// the page is run again, and this XObject is the last one that is drawn.
#pragma once

#include <cstdint>

class PDXObjectStop {
public:
    // Makes the machine leave out all XObjects after the one with the index `last`. If `last` is -1, no
    // XObject is left out. Does not reset the number of XObjects that were counted so far, because this
    // function is called before each time slice.
    void Set(int32_t last) { last_ = last; }
    // Cancels the effect of Set, so that no XObject is left out, and starts counting the XObjects at 0 again.
    // Does not reset the time limit for images.
    void Reset() {
        last_ = -1;
        count_ = 0;
        wasReached_ = wasDrawn_ = false;
    }
    bool IsSet() const { return last_ >= 0; }

    // Counts the next XObject of the content, and returns whether it must be drawn. If no XObject is to be
    // left out, returns true and counts nothing.
    bool Admit() { return !IsSet() || count_++ <= last_; }
    // Undoes the last call of Admit. Call this if the document lacks the XObject. Missing XObjects do not
    // count, because they have no box, and a client asks for XObjects by their boxes.
    void TakeBack() {
        if (IsSet()) count_--;
    }
    // Returns whether the XObject that Admit counted last has the index that was passed to Set. The XObject
    // with this index is the last one that the run draws.
    bool IsHere() const { return IsSet() && count_ == last_ + 1; }

    // Records that the machine has reached the XObject with the index that was passed to Set. `wasDrawn`
    // tells whether this XObject was drawn completely.
    void SetReached(bool wasDrawn) {
        wasReached_ = true;
        wasDrawn_ = wasDrawn;
    }
    bool WasReached() const { return wasReached_; }
    bool WasDrawn() const { return wasDrawn_; }

    // These functions limit the time for drawing an image whose data may arrive slowly. Call BeginImage when
    // an attempt to draw the image begins. The limit is higher for each new attempt, until ResetImageTime is
    // called. IsImageLate returns whether the current attempt has exceeded its limit. `now` is the current
    // time in milliseconds.
    void BeginImage(uint64_t now) {
        constexpr uint32_t kTimePerAttempt = 120;
        imageStart_ = now;
        imageTime_ += kTimePerAttempt;
    }
    bool IsImageLate(uint64_t now) const { return now - imageStart_ > imageTime_; }
    void ResetImageTime() { imageTime_ = 0; }

private:
    int32_t last_ = -1; // the index that was passed to Set; -1 if no XObject is left out
    int32_t count_ = 0;
    bool wasReached_ = false, wasDrawn_ = false;
    uint64_t imageStart_ = 0;
    uint32_t imageTime_ = 0; // how long the current attempt may take
};
