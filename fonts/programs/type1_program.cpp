/*
 * Turns the bytes of a Type 1 font into a program whose glyphs are found by name, Unicode value,
 * code or index. The server parses the bytes and passes on null if that fails; otherwise the
 * constructor completes the record before the base class takes it. Failed lookups give kNoGlyph.
 */
#include "fonts/programs/type1_program.h"

#include "fontengine/type1/scaler.h"
#include "fonts/encodings.h"
#include "fonts/programs/alignment_zones.h"
#include "fonts/programs/font_servers.h"
#include "fonts/programs/type1_parser.h"
#include "support/atom.h"

namespace {

std::unique_ptr<FET1Rec> Finish(std::unique_ptr<FET1Rec> rec) {
    FSAddAlignmentZones(*rec, *FENewEngineT1());
    return rec;
}

class Type1Server final : public FSFontServer {
    // A Type 1 program can begin with any text, so there is no signature to check.
    FSProgramPtr Open(const FEBytes& program, int) const override {
        std::unique_ptr<FET1Rec> rec = FSParseType1(program.bytes);
        return rec ? std::make_shared<FSNamedProgram>(std::move(rec)) : nullptr;
    }
};

} // namespace

FSNamedProgram::FSNamedProgram(std::unique_ptr<FET1Rec> rec)
    : FSFontProgram(Finish(std::move(rec)), FENewEngineT1()) {}

// Changes the record although it is const. Filled widths also mark the work as done, so a second
// call returns at once; if no transform can be made, they stay empty and a later call tries again.
void FSNamedProgram::FindMasterWidths() const {
    auto& rec = static_cast<FET1Rec&>(*rec_);
    if (!rec.blend || !rec.blend->widths.empty()) return;
    FEBlend& blend = *rec.blend;
    std::unique_ptr<FETransform> at;
    constexpr Fixed kAnySize = 10 * kFixedOne;
    const FEDeviceParams device = {kFixedOne, kFixedOne, 1};
    if (engine_->NewTransform(rec, 0, {kAnySize, 0, 0, kAnySize, 0, 0}, device, nullptr, &at) != kFEDone)
        return;
    blend.widths.resize(size_t(rec.GlyphCount()));
    for (int master = 0; master < blend.masterCount; master++) {
        // Give all the weight to one master, so that the glyphs have their widths in this master.
        std::array<Fixed, kFEMaxMasters> weights = {};
        // With four masters, master 2 gets the weights 0, 0, 1, 0, so the blended width is its
        // own.
        weights[size_t(master)] = kFixedOne;
        engine_->SetWeights(*at, weights.data(), blend.masterCount);
        for (int glyph = 0; glyph < rec.GlyphCount(); glyph++) {
            FEGlyphMetrics metrics;
            FEBuildRequest request = {&metrics};
            if (engine_->Metrics(*at, {rec, 0, glyph}, request) == kFECollect) FEEngine::Collect(*at);
            blend.widths[size_t(glyph)][size_t(master)] = int16_t(FixedRound(metrics.width.h));
        }
    }
}

RTAtom FSNamedProgram::Kind() const { return Font().blend ? atom::MMType1 : atom::Type1; }

int FSNamedProgram::ByName(const char* name) const {
    const uint16_t glyph = Font().FindCharName(name, FET1Rec::kNoGlyph);
    return glyph == FET1Rec::kNoGlyph ? kNoGlyph : glyph;
}

// Tries the listed name first, then one made from the number: for U+0041, "A" and then "uni0041".
// Eight digits at most still fit in the buffer.
int FSNamedProgram::ByUnicode(uint32_t unicode) const {
    if (const char* name = PDGlyphNameOfUnicode(unicode))
        if (const int glyph = ByName(name); glyph != kNoGlyph) return glyph;
    char name[16];
    std::snprintf(name, sizeof name, "uni%04X", unicode);
    return ByName(name);
}

int FSNamedProgram::ByCode(int code) const {
    const uint16_t glyph = Font().encoding[size_t(code)];
    return glyph == Font().notdef ? kNoGlyph : glyph;
}

// Compares without a sign before the cast, so a huge CID cannot turn into a negative index.
int FSNamedProgram::ByCID(uint32_t cid) const { return cid < uint32_t(GlyphCount()) ? int(cid) : kNoGlyph; }

const FSFontServer* FSType1Server() {
    static const Type1Server server;
    return &server;
}
