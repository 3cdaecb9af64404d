// Reads little-endian numbers and sequences of bytes from a buffer or from packed data.
// Internal to desktop/classes/wrdclass/docinfo.
#pragma once

#include "desktop/classes/wrdclass/docinfo/explode.h"
#include "platform/control/bytes.h"

namespace wrdclass {

struct Damaged {}; // thrown if data ends too soon or is not valid

class Reader {
public:
    explicit Reader(std::string_view bytes) : bytes_(bytes) {}
    explicit Reader(Exploder* source) : source_(source) {}

    // Returns the next `count` bytes. They are valid until the next call. Throws Damaged if there are fewer
    // bytes.
    std::string_view Take(uint64_t count) {
        if (source_ && count > bytes_.size() - at_) bytes_ = source_->Reach(at_ + count);
        if (count > bytes_.size() - at_) throw Damaged();
        at_ += count;
        return bytes_.substr(at_ - count, count);
    }
    uint32_t Number(size_t width) { return uint32_t(platform::FromBytes(Take(width))); }

    size_t Position() const { return at_; }
    bool AtEnd() const { return at_ == bytes_.size(); } // only for data that is not packed

private:
    std::string_view bytes_;
    Exploder* source_ = nullptr;
    size_t at_ = 0;
};

} // namespace wrdclass
