#include "fontengine/truetype/char_map.h"

#include "fontengine/truetype/reader.h"

namespace {

using Map = std::span<const uint8_t>;

// Returns a number in the map. Beyond the end of the map it is 0, which also stands for the missing glyph.
uint16_t At(Map map, size_t offset) { return uint16_t(TTSReader(map, offset).U16()); }

// Returns an entry of the map's array of glyphs, plus `delta`. An entry of 0 stays 0.
uint16_t GlyphAt(Map map, size_t offset, uint16_t delta) {
    uint16_t glyph = At(map, offset);
    return glyph ? uint16_t(glyph + delta) : 0;
}

// Format 0 has a glyph number of one byte for each code.
uint16_t TTSMapFormat0(Map map, uint16_t code, int*) {
    return code < map.size() && code < 256 ? map[code] : 0;
}

// Format 2 has codes of one and of two bytes, and `code` contains the next two bytes of the text. The map has
// a key for each first byte. If the key is 0, the first byte alone is the code. Otherwise, the key leads to
// the table for the second byte.
uint16_t TTSMapFormat2(Map map, uint16_t code, int* used) {
    constexpr size_t kRanges = 512;
    uint16_t key = At(map, size_t(code >> 8) * 2);
    *used = key ? 2 : 1;
    size_t range = kRanges + key;
    uint16_t place = uint16_t((key ? code & 0xFF : code >> 8) - At(map, range));
    if (place >= At(map, range + 2)) return 0;
    size_t offsetAt = range + 6;
    return GlyphAt(map, offsetAt + At(map, offsetAt) + 2 * size_t(place), At(map, range + 4));
}

constexpr size_t kEnds = 8;

// Returns the first segment of a map in format 4 whose last code is not less than `code`.
size_t FindSegment(Map map, size_t size, uint16_t code) {
    size_t low = 0, high = size / 2;
    while (low < high) {
        size_t middle = (low + high) / 2;
        if (At(map, kEnds + 2 * middle) < code)
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

// Format 4 has segments of consecutive codes, in ascending order.
uint16_t TTSMapFormat4(Map map, uint16_t code, int*) {
    const size_t size = At(map, 0) & ~1u, low = FindSegment(map, size, code);
    if (low == size / 2) return 0;
    size_t startAt = kEnds + size + 2 + 2 * low, deltaAt = startAt + size, offsetAt = deltaAt + size;
    uint16_t start = At(map, startAt), delta = At(map, deltaAt), offset = At(map, offsetAt);
    if (code < start) return 0;
    return offset ? GlyphAt(map, offsetAt + offset + 2 * size_t(code - start), delta)
                  : uint16_t(code + delta);
}

// Format 6 has a single range of codes.
uint16_t TTSMapFormat6(Map map, uint16_t code, int*) {
    uint16_t place = uint16_t(code - At(map, 0));
    return place < At(map, 2) ? At(map, 4 + 2 * size_t(place)) : 0;
}

constexpr uint16_t (*kLookups[])(Map, uint16_t, int*) = {TTSMapFormat0, nullptr, TTSMapFormat2, nullptr,
                                                         TTSMapFormat4, nullptr, TTSMapFormat6};

} // namespace

int FECharMap::Select(const TTSTables& tables, int platform, int encoding) {
    *this = {};
    FEBytes table = tables.Need(TTSTag("cmap"));
    TTSReader reader(table.bytes);
    int version = reader.U16(), count = version == 0 ? reader.U16() : 0;
    for (; count > 0; count--) {
        int itsPlatform = reader.U16(), itsEncoding = reader.U16();
        size_t offset = reader.U32();
        if (itsPlatform != platform || itsEncoding != encoding) continue;
        TTSReader map(table.bytes, offset);
        size_t format = size_t(map.U16());
        if (format >= std::size(kLookups) || !kLookups[format]) return kTTSBadCharMap;
        // Skip the length and the language of the map. The length has only 16 bits, which is not enough for
        // large maps, so the map gets all bytes up to the end of the table.
        map.Skip(4);
        map_ = map.Bytes(table.bytes.size());
        table_ = table;
        lookup_ = kLookups[format];
        return 0;
    }
    return kTTSNoCharMap;
}

uint16_t FECharMap::Glyph(uint16_t code, int* used) const {
    int ignored;
    if (!used) used = &ignored;
    *used = 1;
    return lookup_ ? lookup_(map_, code, used) : 0;
}

bool FECharMap::Lists(uint16_t code) const {
    if (lookup_ == TTSMapFormat0) return code < 256;
    if (lookup_ == TTSMapFormat6) return uint16_t(code - At(map_, 0)) < At(map_, 2);
    if (lookup_ != TTSMapFormat4) return Glyph(code) != 0;
    const size_t size = At(map_, 0) & ~1u, segment = FindSegment(map_, size, code);
    return segment < size / 2 && code >= At(map_, kEnds + size + 2 + 2 * segment);
}
