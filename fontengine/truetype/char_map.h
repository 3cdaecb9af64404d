// Character codes to glyphs, as a TrueType font maps them.
//
// A font may have a map for each platform and encoding: (3, 1) is Unicode, (3, 0) a symbol
// font's own codes, (1, 0) Mac Roman. Formats 0, 2, 4 and 6 are understood.
#pragma once

#include "fontengine/truetype/font_tables.h"

class FECharMap {
public:
    FECharMap() = default; // maps everything to glyph 0

    // Reads the font's first map for a platform and encoding. kTTSNoCharMap without one,
    // kTTSBadCharMap when its format is not supported, else 0. Raises an FEError when the font has
    // no maps at all.
    int Select(const TTSTables& tables, int platform, int encoding);

    // 0 for a code without a glyph.
    //
    // A map in format 2 (Asian text with codes of one or two bytes) takes the next two bytes of
    // the text as its code. `used` tells how many of them belong to it, and is 1 in all other formats.
    uint16_t Glyph(uint16_t code, int* used = nullptr) const;

    // Whether the map has an entry for the code, even one that names glyph 0.
    bool Lists(uint16_t code) const;

private:
    using Map = std::span<const uint8_t>;

    FEBytes table_;
    Map map_; // after format, length and language
    uint16_t (*lookup_)(Map map, uint16_t code, int* used) = nullptr;
};
