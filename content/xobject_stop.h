// The stop of a run: the last XObject that it draws. The run leaves out all XObjects after the stop.
//
// While a file arrives from a server, the XObjects of a page are drawn one after the other. For each of them,
// the page is run again, with this XObject as the stop.
#pragma once

#include <cstdint>

class PDXObjectStop {
public:
    // Makes the XObject with the index `last` the stop, the last one that is drawn. If `last` is -1, there is
    // no stop. Does not reset the number of counted XObjects, because this function is called before each
    // time slice.
    void Set(int32_t last) { last_ = last; }
    // Removes the stop, so that no XObject is left out, and sets the number of counted XObjects to 0. Does
    // not reset the time limit for images.
    void Reset() {
        last_ = -1;
        count_ = 0;
        wasReached_ = wasDrawn_ = false;
    }
    bool IsSet() const { return last_ >= 0; }

    // Counts the next XObject of the content, and returns whether it must be drawn. Returns false for all
    // XObjects after the stop. If there is no stop, returns true and counts nothing.
    bool Admit() { return !IsSet() || count_++ <= last_; }
    // Returns whether the XObject that Admit has counted last is the stop, the last one that is drawn.
    bool IsHere() const { return IsSet() && count_ == last_ + 1; }

    // Records that the machine has reached the stop, the last XObject that is drawn. `wasDrawn` tells whether
    // this XObject was drawn completely.
    void SetReached(bool wasDrawn) {
        wasReached_ = true;
        wasDrawn_ = wasDrawn;
    }
    bool WasReached() const { return wasReached_; }
    bool WasDrawn() const { return wasDrawn_; }

    // These functions limit the time for drawing the stop (the last XObject that is drawn) if it is an image,
    // because its data may arrive slowly. Each attempt to draw the image may take longer than the one before.
    // All times are in milliseconds.
    void BeginImage(uint64_t now) {
        constexpr uint32_t kTimePerAttempt = 120;
        imageStart_ = now;
        imageTime_ += kTimePerAttempt;
    }
    bool IsImageLate(uint64_t now) const { return now - imageStart_ > imageTime_; }
    void ResetImageTime() { imageTime_ = 0; }

private:
    int32_t last_ = -1; // the index of the stop; -1 if there is none
    int32_t count_ = 0;
    bool wasReached_ = false, wasDrawn_ = false;
    uint64_t imageStart_ = 0;
    uint32_t imageTime_ = 0; // how long the current attempt may take
};
