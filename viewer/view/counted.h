// A reference-counted object of the shell, created when it is first acquired and destroyed at the last
// release.
#pragma once

#include <utility>

namespace viewer {

template <class T> class Counted {
public:
    // Null when there is none and `make` gives none.
    template <class Make> T* Acquire(Make make) {
        if (!item_) {
            item_ = make();
            uses_ = 0;
        }
        if (item_) uses_++;
        return item_;
    }

    // Returns true after the last use; the caller then gives the item back. Other items are ignored.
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
