#include "fonts/font_program.h"

#include "fontengine/truetype/scaler.h"
#include "fontengine/type1/scaler.h"
#include "fonts/alignment_zones.h"
#include "fonts/cff_parser.h"
#include "fonts/truetype_parser.h"
#include "fonts/type1_parser.h"

#include <algorithm>
#include <string_view>

namespace {

// What the advance of every glyph is in each master, found with all weight on that master.
void FindMasterWidths(FET1Rec& rec, FEEngine& engine) {
    FEBlend& blend = *rec.blend;
    std::unique_ptr<FETransform> at;
    constexpr Fixed kAnySize = 10 * kFixedOne;
    const FEDeviceParams device = {kFixedOne, kFixedOne, 1};
    if (engine.NewTransform(rec, 0, {kAnySize, 0, 0, kAnySize, 0, 0}, device, nullptr, &at) != kFEDone)
        return;
    blend.widths.resize(size_t(rec.GlyphCount()));
    for (int master = 0; master < blend.masterCount; master++) {
        std::array<Fixed, kFEMaxMasters> weights = {};
        weights[size_t(master)] = kFixedOne;
        engine.SetWeights(*at, weights.data(), blend.masterCount);
        for (int glyph = 0; glyph < rec.GlyphCount(); glyph++) {
            FEGlyphMetrics metrics;
            FEBuildRequest request = {&metrics};
            if (engine.Metrics(*at, {rec, 0, glyph}, request) == kFECollect) FEEngine::Collect(*at);
            blend.widths[size_t(glyph)][size_t(master)] = int16_t(FixedRound(metrics.width.h));
        }
    }
}

} // namespace

FSFontProgram::FSFontProgram(std::span<const uint8_t> bytes) {
    auto startsWith = [=](std::string_view text) {
        return bytes.size() > text.size() && std::equal(text.begin(), text.end(), bytes.begin(),
                                                        [](char a, uint8_t b) { return uint8_t(a) == b; });
    };
    if (startsWith(std::string_view("\x01\x00", 2)) || startsWith("OTTO")) {
        rec_ = FSParseCFF(bytes);
        engine_ = dynamic_cast<FECIDRec*>(rec_.get()) ? FENewEngineCID() : FENewEngineT1();
    } else if (startsWith(std::string_view("\0\1\0\0", 4)) || startsWith("true")) {
        rec_ = FSParseTrueType(bytes);
        engine_ = FENewEngineTT();
    } else { // Type 1 programs may start with anything
        std::unique_ptr<FET1Rec> rec = FSParseType1(bytes);
        engine_ = FENewEngineT1();
        if (rec && rec->blend) FindMasterWidths(*rec, *engine_);
        rec_ = std::move(rec);
    }
    if (auto* font = dynamic_cast<FET1Rec*>(rec_.get())) FSAddAlignmentZones(*font, *engine_);
}

int FSFontProgram::GlyphCount() const {
    if (auto* font = dynamic_cast<const FET1Rec*>(rec_.get())) return font->GlyphCount();
    if (auto* font = dynamic_cast<const FECIDRec*>(rec_.get())) return font->cidCount;
    if (auto* font = dynamic_cast<const FETTRec*>(rec_.get())) return font->glyphCount;
    return 0;
}

std::string FSFontProgram::GlyphName(int glyph) const {
    auto* font = dynamic_cast<const FET1Rec*>(rec_.get());
    return font ? font->GlyphName(glyph) : std::to_string(glyph);
}

FEGlyph FSFontProgram::Glyph(int glyph) const {
    auto* font = dynamic_cast<const FECIDRec*>(rec_.get());
    return {*rec_, font ? font->PlaceOf(glyph).dict : 0, glyph};
}
