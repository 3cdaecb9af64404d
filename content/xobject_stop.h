// The last XObject that a run of the content draws. The run leaves out all XObjects after this one.
//
// While a file arrives from a server, the XObjects of a page are drawn one after the other. For each of them,
// the page is run again, and this XObject is the last one that is drawn.
#pragma once

#include <cstdint>

class PDXObjectStop {
public:
    // Makes the XObject with the index `last` the last one that is drawn. If `last` is -1, all XObjects are
    // drawn. Does not reset the number of counted XObjects, because this function is called before each time
    // slice.
    void Set(int32_t last) { last_ = last; }
    // Makes the run draw all XObjects, and sets the number of counted XObjects to 0. Does not reset the time
    // limit for images.
    void Reset() {
        last_ = -1;
        count_ = 0;
        wasReached_ = wasDrawn_ = false;
    }
    bool IsSet() const { return last_ >= 0; }

    // Counts the next XObject of the content, and returns whether it must be drawn. If all XObjects are
    // drawn, returns true and counts nothing.
    bool Admit() { return !IsSet() || count_++ <= last_; }
    // Returns whether the current XObject, for which Admit was called, is the last one that is drawn.
    bool IsHere() const { return IsSet() && count_ == last_ + 1; }

    // Records that the machine has reached the last XObject that is drawn. `wasDrawn` tells whether this
    // XObject was drawn completely.
    void SetReached(bool wasDrawn) {
        wasReached_ = true;
        wasDrawn_ = wasDrawn;
    }
    bool WasReached() const { return wasReached_; }
    bool WasDrawn() const { return wasDrawn_; }

    // These functions limit the time for drawing the last XObject if it is an image, because its data may
    // arrive slowly. Each attempt to draw the image may take longer than the one before. All times are in
    // milliseconds.
    void BeginImage(uint64_t now) {
        constexpr uint32_t kTimePerAttempt = 120;
        imageStart_ = now;
        imageTime_ += kTimePerAttempt;
    }
    bool IsImageLate(uint64_t now) const { return now - imageStart_ > imageTime_; }
    void ResetImageTime() { imageTime_ = 0; }

private:
    int32_t last_ = -1; // the index of the last XObject that is drawn; -1 if all are drawn
    int32_t count_ = 0;
    bool wasReached_ = false, wasDrawn_ = false;
    uint64_t imageStart_ = 0;
    uint32_t imageTime_ = 0; // how long the current attempt may take
};
