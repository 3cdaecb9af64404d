#include "fontengine/truetype/font.h"

#include "fontengine/truetype/reader.h"

#include <cstdlib>

namespace {
constexpr uint32_t kMagic = 0x5F0F3CF5;
}

TTSFont::TTSFont(const FERec& rec) : serial(rec.serial), tables_(rec) {
    FEBytes head = tables_.Need(TTSTag("head"));
    TTSReader reader(head.bytes, 12);
    if (reader.U32() != kMagic) FERaise(kTTSBadMagic, "sfnt: bad font header");
    wholeSizes = reader.U16() & 8;
    unitsPerEm = reader.U16();
    if (unitsPerEm == 0 || unitsPerEm > INT16_MAX) FERaise(kTTSBadMagic, "sfnt: bad units per em");
    reader.Skip(16); // dates
    extent = 0;
    for (int side = 0; side < 4; side++)
        extent = std::max(extent, IntToFixed(std::min(std::abs(reader.S16()), INT16_MAX)));
    reader.Skip(6);
    longOffsets_ = reader.U16() != 0;

    longMetrics_ = TTSReader(tables_.Need(TTSTag("hhea")).bytes, 34).U16();

    FEBytes maxp = tables_.Need(TTSTag("maxp"));
    reader = TTSReader(maxp.bytes, 4);
    for (int* value : {&profile.glyphs, &profile.points, &profile.contours, &profile.compositePoints,
                       &profile.compositeContours, &profile.zones, &profile.twilightPoints, &profile.storage,
                       &profile.functions, &profile.instructionDefs, &profile.stack, &profile.instructions})
        *value = reader.U16();
}

void TTSFont::LoadPrograms() {
    if (programsLoaded_) return;
    controlValues = tables_.Read(TTSTag("cvt "));
    fontProgram = tables_.Read(TTSTag("fpgm"));
    preProgram = tables_.Read(TTSTag("prep"));
    programsLoaded_ = true;
}

TTSFont::Metrics TTSFont::GlyphMetrics(int glyph) const {
    // The table has an advance width and a side bearing for each of the first `longMetrics_` glyphs. It has
    // only a side bearing for the other glyphs, which share the advance width of the glyph `last`.
    if (longMetrics_ == 0) return {0, 0};
    constexpr uint32_t kTable = TTSTag("hmtx");
    int last = longMetrics_ - 1;
    FEBytes pair = tables_.Need(kTable, uint64_t(std::min(glyph, last)) * 4, 4);
    TTSReader reader(pair.bytes);
    Metrics metrics;
    metrics.advance = reader.U16();
    metrics.sideBearing = reader.S16();
    if (glyph > last) {
        FEBytes single =
            tables_.Need(kTable, uint64_t(longMetrics_) * 4 + uint64_t(glyph - longMetrics_) * 2, 2);
        metrics.sideBearing = TTSReader(single.bytes).S16();
    }
    return metrics;
}

FEBytes TTSFont::GlyphData(int glyph) const {
    uint64_t width = longOffsets_ ? 4 : 2;
    FEBytes places = tables_.Need(TTSTag("loca"), uint64_t(glyph) * width, 2 * width);
    if (places.bytes.size() < width) return {};
    TTSReader reader(places.bytes);
    auto offset = [&]() -> uint64_t { return longOffsets_ ? reader.U32() : 2 * uint64_t(reader.U16()); };
    uint64_t start = offset();
    // If the `loca` table lacks its last entry or is out of order, the end of the glyph is not known. In this
    // case, return everything up to the end of the `glyf` table.
    uint64_t end = places.bytes.size() == 2 * width ? offset() : UINT32_MAX;
    if (end < start) end = UINT32_MAX;
    if (start == end) return {};
    FEBytes data = tables_.Need(TTSTag("glyf"), start, end - start);
    if (data.bytes.empty() && end != UINT32_MAX) FERaise(kTTSBadGlyph, "sfnt: glyph is cut off");
    return data;
}
