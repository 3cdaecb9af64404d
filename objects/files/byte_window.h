// A look-ahead buffer over a stream, for searching a file.
// Internal to objects.
#pragma once

#include "support/memory.h"

#include <string_view>

struct RTStm;

namespace objects {

class ByteWindow {
public:
    ByteWindow(RTStm* stm, int32_t position);

    // Returns the bytes after the current position without skipping them: at least `count` (up to 65536)
    // unless the stream ends before, and often more. They are valid until the next call of Ahead.
    std::string_view Ahead(int32_t count) {
        if (end_ - next_ < count) Refill(count);
        return {next_, size_t(end_ - next_)};
    }
    void Skip(size_t count) { next_ += count; } // moves the position forward
    void Seek(int32_t position);
    int32_t Position() const { return position_ + int32_t(next_ - block_.get()); }

private:
    void Refill(int32_t count);

    RTStm* stm_;
    RTBlock<char> block_;
    int32_t position_; // the stream position of the start of `block_`
    // The number of bytes to read next. It doubles with each read, up to the size of `block_`, until a seek
    // to another part of the file resets it.
    int32_t piece_;
    const char *next_, *end_;
};

} // namespace objects
