// A reference-counted object, such as a canvas or a drawing port. It is created when it is first acquired,
// and destroyed when it has been released as often as it was acquired.
#pragma once

#include <utility>

namespace viewer {

template <class T> class Counted {
public:
    // Returns the object and counts one more use of it. If there is no object yet, calls `make` to create it.
    // Returns null if `make` returns null.
    template <class Make> T* Acquire(Make make) {
        if (!item_) {
            item_ = make();
            uses_ = 0;
        }
        if (item_) uses_++;
        return item_;
    }

    // Ends one use of `item`. Returns true if that was the last use: the caller must then destroy `item`.
    // Does nothing if `item` is not the object that was acquired here.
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
