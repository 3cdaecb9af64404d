/*
 * Reads a stream through a block of 65536 bytes. The bytes from `next_` to `end_` are unread, and
 * `position_` is the stream position of the block's start. Refill moves the unread rest to the
 * front and reads more behind it.
 */
#include "objects/files/byte_window.h"

#include "support/files/stream.h"

#include <algorithm>
#include <cstring>

namespace objects {

namespace {

constexpr int32_t kSize = 65536;
constexpr int32_t kFirstPiece = 4096;

} // namespace

ByteWindow::ByteWindow(RTStm* stm, int32_t position)
    : stm_(stm), block_(static_cast<char*>(RTSureMalloc(kSize))), position_(position), piece_(kFirstPiece),
      next_(block_.get()), end_(next_) {}

void ByteWindow::Refill(int32_t count) {
    char* start = block_.get();
    int32_t position = Position(), rest = int32_t(end_ - next_);
    std::memmove(start, next_, size_t(rest));
    position_ = position;
    next_ = start;
    end_ = start + rest;
    RTStmSeek(stm_, position + rest, 0);
    end_ += RTStmRead(start + rest, 1, std::min(std::max(count, piece_), kSize - rest), stm_);
    // Pieces double from 4096 bytes up to the block size, until Seek leaves the block.
    piece_ = std::min(2 * piece_, kSize);
}

void ByteWindow::Seek(int32_t position) {
    int64_t offset = int64_t(position) - position_;
    if (offset >= 0 && offset <= end_ - block_.get()) {
        next_ = block_.get() + offset;
    } else {
        position_ = position;
        next_ = end_ = block_.get();
        piece_ = kFirstPiece;
    }
}

} // namespace objects
