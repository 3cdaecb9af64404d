// A reference-counted object, such as a canvas or a drawing port, which is created when it is first acquired.
#pragma once

#include <utility>

namespace viewer {

template <class T> class Counted {
public:
    // Returns the object, and counts one more use. If there is no object yet, `make` creates it.
    template <class Make> T* Acquire(Make make) {
        if (!item_) {
            item_ = make();
            uses_ = 0;
        }
        if (item_) uses_++;
        return item_;
    }

    // Ends one use of `item`. If that was the last use, returns true, and the caller must destroy `item`. If
    // `item` does not come from Acquire, returns false and does nothing.
    bool Release(T* item) {
        if (!item || item != item_ || --uses_ > 0) return false;
        item_ = nullptr;
        return true;
    }

    T* Get() const { return item_; }

private:
    T* item_ = nullptr;
    int uses_ = 0;
};

} // namespace viewer
