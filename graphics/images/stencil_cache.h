// A cache of small stencils at their last scaled size.
//
// A bitmap font draws each of its letters as a stencil, the same few again and again. Upright
// pictures fill whole pixels, so what a stencil covers depends on its samples and its size only.
// Internal to graphics.
#pragma once

#include "graphics/memory.h"

#include <map>
#include <string>

namespace graphics {

class StencilCache {
public:
    // What becomes of the samples.
    struct Use {
        int32_t width, height; // pixels
        bool columnsBack, linesBack;
        uint8_t paper;
    };

    explicit StencilCache(const DRWMemObj* memory);

    static bool IsSmall(const DRWPixelMap& image, const Use& use);

    // The coverage values of a small stencil, row after row. Empty for one that is new: the caller fills them
    // in. Valid until the next call.
    Vector<uint8_t>& Covers(const DRWPixelMap& image, const Use& use);

private:
    using Key = std::basic_string<char, std::char_traits<char>, Allocator<char>>; // form and samples

    std::map<Key, Vector<uint8_t>, std::less<>, Allocator<std::pair<const Key, Vector<uint8_t>>>> covers_;
    Key key_;         // kept for its memory
    size_t size_ = 0; // of all keys and coverage values
};

} // namespace graphics
