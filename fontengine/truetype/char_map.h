// Maps character codes to the glyphs of a TrueType font.
//
// A font can have a map for each platform and encoding. The map (3, 1) is for Unicode, (3, 0) for the codes
// of a symbol font, and (1, 0) for Mac Roman. The formats 0, 2, 4 and 6 are supported.
#pragma once

#include "fontengine/truetype/font_tables.h"

class FECharMap {
public:
    FECharMap() = default; // maps everything to glyph 0

    // Selects the font's first map for a platform and encoding. Returns 0, kTTSNoCharMap if there is no such
    // map, or kTTSBadCharMap if its format is not supported. Raises an FEError if the font has no maps.
    int Select(const TTSTables& tables, int platform, int encoding);

    // Returns the glyph for a code, or 0 if there is none.
    //
    // Format 2 is for Asian text, whose codes have one or two bytes. With a map in this format, `code` must
    // contain the next two bytes of the text, and `used` receives the length of the code in bytes. For all
    // other formats, `used` is not needed, and receives 1.
    uint16_t Glyph(uint16_t code, int* used = nullptr) const;

    // Whether the map has an entry for `code`, even if this is for glyph 0. In format 2, entries for glyph 0
    // do not count.
    bool Lists(uint16_t code) const;

private:
    using Map = std::span<const uint8_t>;

    FEBytes table_;
    Map map_; // the selected map, without its format, length and language
    uint16_t (*lookup_)(Map map, uint16_t code, int* used) = nullptr;
};
