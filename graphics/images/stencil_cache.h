// A cache of small stencils (images that are painted in the current color), scaled to their size on the
// device.
//
// Bitmap fonts draw their letters as stencils. Unless they are tilted, stencils fill whole pixels. So their
// coverage does not depend on their position.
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

    // Returns the cache entry for a small stencil. The entry has the coverage values of the stencil, row by
    // row. If the stencil was not in the cache yet, the entry is empty, and the caller must fill it. The
    // reference is valid until the next call.
    Vector<uint8_t>& Covers(const DRWPixelMap& image, const Use& use);

private:
    // The key of an entry: the format, size and samples of a stencil.
    using Key = std::basic_string<char, std::char_traits<char>, Allocator<char>>;

    std::map<Key, Vector<uint8_t>, std::less<>, Allocator<std::pair<const Key, Vector<uint8_t>>>> covers_;
    Key key_;         // the key of the last call; kept to reuse its memory
    size_t size_ = 0; // estimated bytes of all entries
};

} // namespace graphics
