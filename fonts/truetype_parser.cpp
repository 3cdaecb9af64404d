/*
 * Builds a font record from the bytes of a TrueType program. The bytes are first copied into a
 * source that the record owns, because the tables are read through the record. An error while
 * reading gives up the whole record.
 */
#include "fonts/truetype_parser.h"

#include "fontengine/truetype/char_map.h"
#include "fontengine/truetype/reader.h"

namespace {

struct Source final : FEFontSource {
    std::vector<uint8_t, RTAllocator<uint8_t>> data;

    FEBytes Data(uint32_t offset, uint32_t length) override {
        // The length is compared with what remains after `offset`, because the sum of the two
        // could overflow 32 bits.
        if (offset > data.size() || length > data.size() - offset) return {};
        return {{data.data() + offset, length}, nullptr}; // the record outlives a build
    }
};

void ReadEncoding(const TTSTables& tables, FETTRec* rec) {
    constexpr int kSymbols = 0xF000;
    struct {
        int platform, encoding, firstCode;
    } constexpr kMaps[] = {{3, 1, 0}, {3, 0, kSymbols}, {1, 0, 0}};
    // The first map that the font has is used alone. In a symbol map, the code 0x41 is looked up
    // as 0xF041.
    for (auto& one : kMaps) {
        FECharMap map;
        if (map.Select(tables, one.platform, one.encoding) != 0) continue;
        for (size_t code = 0; code < rec->encoding.size(); code++)
            rec->encoding[code] = map.Glyph(uint16_t(one.firstCode + int(code)));
        return;
    }
}

} // namespace

std::unique_ptr<FETTRec> FSParseTrueType(std::span<const uint8_t> program) {
    auto rec = std::make_unique<FETTRec>();
    auto source = std::make_unique<Source>();
    source->data.assign(program.begin(), program.end());
    rec->source = std::move(source);
    try {
        const TTSTables tables(*rec);
        FEBytes head = tables.Need(TTSTag("head")), maxp = tables.Need(TTSTag("maxp"));
        rec->unitsPerEm = TTSReader(head.bytes, 18).U16();
        if (rec->unitsPerEm == 0) return nullptr;
        TTSReader box(head.bytes, 36);
        // The box is converted to thousandths of an em. With 2048 units per em, 1024 becomes 500.
        for (Fixed& side : rec->bbox) side = FEFixDiv(box.S16() * 1000, rec->unitsPerEm);
        rec->glyphCount = TTSReader(maxp.bytes, 4).U16();
        if (tables.Read(TTSTag("cmap"))) ReadEncoding(tables, rec.get());
    } catch (const FEError&) {
        return nullptr;
    }
    return rec;
}
