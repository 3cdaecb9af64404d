#include "fontengine/instance.h"

#include "fontengine/mm_fit.h"

#include <algorithm>

namespace {

using Weights = std::array<Fixed, kFEMaxMasters>;

// Where the search for a design starts.
constexpr Fixed kMiddle = kFixedHalf;

// The design that gives a glyph the wanted stems and width. The last axes of a font that
// has more than two stay in the middle.
bool Fit(const FET1Rec& rec, int glyph, Fixed stem, Fixed width, Weights* weights) {
    const FEBlend& blend = *rec.blend;
    const std::vector<FEPrivate>& masters = rec.dicts[0].masters;
    if (size_t(glyph) >= blend.widths.size() || masters.size() != size_t(blend.masterCount)) return false;

    MMTarget targets[2] = {{{}, stem}, {{}, width}};
    for (int i = 0; i < blend.masterCount; i++) {
        targets[0].masters[i] = masters[i].stdVW;
        targets[1].masters[i] = IntToFixed(blend.widths[glyph][i]);
    }
    std::vector<Fixed> design(blend.axisCount, kMiddle);
    const MMAxis axes[2] = {{0}, {1}};
    // With a single axis the width decides.
    size_t fitted = std::min<size_t>(design.size(), 2);
    std::span<const MMTarget> wanted = fitted == 2 ? std::span(targets) : std::span(targets).subspan(1);
    MMLimits limits = {};
    bool limited = size_t(glyph) < blend.limits.size();
    if (limited) limits = MMLimits::FromTable(blend.limits[glyph]);
    if (!MMFitSolve(blend.cornerTable, design, {axes, fitted}, wanted, limited ? &limits : nullptr) &&
        fitted == 2)
        return false;
    return MMDesignToWeights(blend.cornerTable, design, *weights);
}

// From the coordinates of an axis, such as a weight of 400, to 0 .. 1.0. The font gives some
// points; between them the map is straight.
Fixed Normalize(const std::vector<FEBlend::MapPoint>& map, Fixed design) {
    if (map.empty()) return std::clamp(design, 0, kFixedOne);
    if (design <= map.front().design) return map.front().normal;
    for (size_t i = 1; i < map.size(); i++) {
        auto [design0, normal0] = map[i - 1];
        auto [design1, normal1] = map[i];
        if (design < design1) {
            double part = double(int64_t(design) - design0) / double(int64_t(design1) - design0);
            return FEFixedFrom(FixedToDouble(normal0) +
                               part * (FixedToDouble(normal1) - FixedToDouble(normal0)));
        }
    }
    return map.back().normal;
}

Fixed AdvanceOf(const FEBlend& blend, int glyph, const Weights& weights) {
    if (size_t(glyph) >= blend.widths.size()) return 0;
    int64_t advance = 0;
    for (size_t i = 0; i < size_t(blend.masterCount); i++)
        advance += int64_t(weights[i]) * blend.widths[size_t(glyph)][i];
    return fixed_detail::Saturate(advance);
}

} // namespace

FEInst::FEInst(const FEKey& key, RTAtom name, const FEInst* source) : name_(name) {
    baseID_ = FEFontLookup(key, name);
    currentID_ = baseID_;
    if (!source) return;
    state_ = source->state_;
    fits_ = source->fits_;
    glyphMap_ = source->glyphMap_;
    widths_ = source->widths_;
    wanted_ = source->wanted_;
    Show(source->currentID_);
}

FEInst::~FEInst() {
    Show(baseID_);
    FEKeyRelease(baseID_);
}

// An id other than the base font's is held.
void FEInst::Show(int32_t id) {
    if (id != baseID_) FEKeyRetain(id);
    if (currentID_ != baseID_) FEKeyRelease(currentID_);
    currentID_ = id;
}

void FEInst::Reset() {
    state_ = kBase;
    Show(baseID_);
}

bool FEInst::SetDesign(const FET1Rec& rec, std::span<const Fixed> design, int32_t id) {
    if (!rec.blend || design.size() != size_t(rec.blend->axisCount)) return false;
    std::vector<Fixed> normal(design.size());
    for (size_t axis = 0; axis < design.size(); axis++)
        normal[axis] = Normalize(rec.blend->designMaps[axis], design[axis]);
    FEGlyphFit fit;
    if (!MMDesignToWeights(rec.blend->cornerTable, normal, fit.weights)) return false;
    fits_ = {fit};
    state_ = kDesign;
    Show(id);
    return true;
}

void FEInst::SelectRec(const FET1Rec& rec, int32_t id, RTAtom name, const FESubstitution& wanted) {
    Show(id);
    state_ = kSubstitution;
    wanted_ = wanted;
    previousName_ = name_;
    name_ = name;
    fits_.assign(size_t(rec.GlyphCount()), FEGlyphFit());
    widths_.assign(size_t(rec.GlyphCount()), 0);
    SetWidths(glyphMap_.empty() ? std::span<const uint16_t>(rec.encoding) : glyphMap_, wanted.widths);
}

void FEInst::SetWidths(std::span<const uint16_t> glyphs, std::span<const int16_t> widths) {
    for (size_t code = 0; code < std::min(glyphs.size(), widths.size()); code++) {
        if (glyphs[code] >= widths_.size() || widths_[glyphs[code]] == widths[code]) continue;
        widths_[glyphs[code]] = widths[code];
        fits_[glyphs[code]] = {};
    }
}

void FEInst::SetEncoding(const FET1Rec& rec, std::span<const char* const> names,
                         std::span<const int16_t> widths) {
    glyphMap_.clear();
    if (names.empty()) return;
    glyphMap_.assign(rec.encoding.begin(),
                     rec.encoding.begin() + std::min(names.size(), rec.encoding.size()));
    for (size_t code = 0; code < glyphMap_.size(); code++)
        if (names[code]) glyphMap_[code] = rec.FindCharName(names[code], rec.notdef);
    if (state_ == kSubstitution) SetWidths(glyphMap_, widths);
}

const FEGlyphFit* FEInst::GetGlyphMetrics(const FET1Rec& rec, int glyph) {
    if (!rec.blend || fits_.empty()) return nullptr;
    if (state_ == kDesign) return &fits_[0];
    if (state_ != kSubstitution || glyph < 0 || size_t(glyph) >= fits_.size()) return nullptr;
    FEGlyphFit& fit = fits_[size_t(glyph)];
    if (fit.weights == Weights()) {
        if (!Fit(rec, glyph, wanted_.stem, IntToFixed(widths_[size_t(glyph)]), &fit.weights))
            fit.weights = rec.blend->defaultWeights;
        fit.width = AdvanceOf(*rec.blend, glyph, fit.weights);
    }
    return &fit;
}

bool FEInst::GetFontBBox(const FERec& rec, std::array<Fixed, 4>* box) const {
    auto* font = dynamic_cast<const FET1Rec*>(&rec);
    switch (state_) {
    case kNew: return false;
    case kSubstitution: *box = wanted_.bbox; return true;
    case kBase: *box = rec.dicts[0].fontBBox; return true;
    case kDesign: break;
    }
    if (!font || !font->blend || font->blend->masterBoxes.size() != size_t(font->blend->masterCount))
        return false;
    *box = {};
    for (int master = 0; master < font->blend->masterCount; master++)
        for (int side = 0; side < 4; side++)
            (*box)[side] += FEFixMul(fits_[0].weights[master], font->blend->masterBoxes[master][side]);
    return true;
}
