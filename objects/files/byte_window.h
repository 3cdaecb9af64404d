// A look-ahead buffer over a stream, for searching a whole file.
// Internal to objects.
#pragma once

#include "support/memory.h"

#include <string_view>

struct RTStm;

namespace objects {

class ByteWindow {
public:
    ByteWindow(RTStm* stm, int32_t position);

    // The bytes from here on: as many as are in the window, and at least `count` (up to 4096)
    // unless the stream ends before. They last until the next call.
    std::string_view Ahead(int32_t count) {
        if (end_ - next_ < count) Refill(count);
        return {next_, size_t(end_ - next_)};
    }
    void Skip(size_t count) { next_ += count; } // of the bytes ahead
    void Seek(int32_t position);
    int32_t Position() const { return position_ + int32_t(next_ - block_.get()); }

private:
    void Refill(int32_t count);

    RTStm* stm_;
    RTBlock<char> block_;
    int32_t position_; // of the block
    int32_t piece_;    // how much is read at once: more and more, until the next seek
    const char *next_, *end_;
};

} // namespace objects
