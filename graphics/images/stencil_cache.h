// A cache of small stencils, scaled to the size that they have on the device. A stencil is an image that is
// painted in the current color.
//
// Bitmap fonts draw their letters as stencils, so the same ones are drawn again and again. Unless they are
// tilted, stencils fill whole pixels. So their coverage depends on their samples and size, but not on their
// position.
// Internal to graphics.
#pragma once

#include "graphics/memory.h"

#include <map>
#include <string>

namespace graphics {

class StencilCache {
public:
    // The size and the direction in which a stencil is drawn.
    struct Use {
        int32_t width, height; // pixels
        bool columnsBack, linesBack;
        uint8_t paper; // the byte of samples that are not painted
    };

    explicit StencilCache(const DRWMemObj* memory);

    static bool IsSmall(const DRWPixelMap& image, const Use& use);

    // Returns the coverage values of a small stencil, row by row. If the vector is empty, the stencil is new,
    // and the caller must fill the vector. The reference is valid until the next call.
    Vector<uint8_t>& Covers(const DRWPixelMap& image, const Use& use);

private:
    // The key of a cache entry, which consists of the format, size and samples of a stencil.
    using Key = std::basic_string<char, std::char_traits<char>, Allocator<char>>;

    std::map<Key, Vector<uint8_t>, std::less<>, Allocator<std::pair<const Key, Vector<uint8_t>>>> covers_;
    Key key_;         // the key of the last call; kept to reuse its memory
    size_t size_ = 0; // estimated bytes of all entries
};

} // namespace graphics
