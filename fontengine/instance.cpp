#include "fontengine/instance.h"

#include "fontengine/arena.h"
#include "fontengine/mm_fit.h"

#include <algorithm>
#include <utility>

namespace {

using Weights = std::array<Fixed, kFEMaxMasters>;

// The coordinate on each design axis where the search for a suitable design starts.
constexpr Fixed kMiddle = kFixedHalf;

// Calculates the weights that bring a glyph as close as possible to the wanted stem width and advance width.
// For this, the coordinates on the first two design axes are changed. The coordinates on all other axes stay
// in the middle.
bool MMFitDesignToMetrics(const FET1Rec& rec, int glyph, Fixed stem, Fixed width, Weights* weights) {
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
    // With a single design axis, only the advance width can be reached, so the stem width is ignored.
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

// Converts a coordinate on a design axis, such as a weight of 400, to the range from 0 to 1.0. Between the
// points of `map`, the result is interpolated linearly.
Fixed NormalizeAxis(const std::vector<FEBlend::MapPoint>& map, Fixed design) {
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

// Calculates the weights of the master designs for a design in the font's own coordinates. Returns false if
// `design` does not suit the font.
bool MMNormalizeDesignVector(const FEBlend& blend, std::span<const Fixed> design, Weights* weights) {
    if (design.size() != size_t(blend.axisCount)) return false;
    std::vector<Fixed> normal(design.size());
    for (size_t axis = 0; axis < design.size(); axis++) {
        if (blend.designMaps[axis].empty()) return false;
        normal[axis] = NormalizeAxis(blend.designMaps[axis], design[axis]);
    }
    return MMDesignToWeights(blend.cornerTable, normal, *weights);
}

bool MMBlendFontBBox(const FEBlend& blend, const Weights& weights, std::array<Fixed, 4>* box) {
    if (blend.masterBoxes.size() != size_t(blend.masterCount)) return false;
    *box = {};
    for (int master = 0; master < blend.masterCount; master++)
        for (int side = 0; side < 4; side++)
            (*box)[side] = FixedAdd((*box)[side], FEFixMul(weights[master], blend.masterBoxes[master][side]));
    return true;
}

Fixed AdvanceOf(const FEBlend& blend, int glyph, const Weights& weights) {
    if (size_t(glyph) >= blend.widths.size()) return 0;
    int64_t advance = 0;
    for (size_t i = 0; i < size_t(blend.masterCount); i++)
        advance += int64_t(weights[i]) * blend.widths[size_t(glyph)][i];
    return fixed_detail::Saturate(advance);
}

// --- The weights of substitutions ---------------------------------------------------

constexpr FEArenaLayout kMetricsLayout = {
    .areaBytes = 55120, .entryMax = 20, .keyData = {{{.offset = 0, .length = sizeof(int32_t)}}}};
FEArena* metricsArena = nullptr;

// A block in `metricsArena` has the id of a font, and then a row for each glyph. A row has the advance width
// for which the weights were calculated (kNotFitted if they were not), and the weight of each master design.
constexpr Fixed kNotFitted = kFixedMin;
size_t RowWords(const FET1Rec& rec) { return 1 + size_t(rec.blend->masterCount); }

// Returns the cached weights of the master designs for the font `id`, with a row for each glyph. Creates rows
// without weights if nothing is cached. The span is valid until the next call. Returns an empty span if there
// is no arena, or if the font has too many glyphs for it.
std::span<Fixed> FEInstLoadMetrics(const FET1Rec& rec, int32_t id) {
    const size_t words = 1 + size_t(rec.GlyphCount()) * RowWords(rec), bytes = words * sizeof(Fixed);
    if (!metricsArena || bytes > kMetricsLayout.areaBytes) return {};
    std::span<uint8_t> block =
        FEArenaFind(*metricsArena, int16_t(id), {reinterpret_cast<const uint8_t*>(&id), sizeof id});
    if (block.empty()) {
        std::vector<Fixed> fresh(words, kNotFitted);
        fresh[0] = id;
        block = FEArenaStore(*metricsArena, int16_t(id), {reinterpret_cast<uint8_t*>(fresh.data()), bytes});
    }
    if (block.size() != bytes) return {};
    return {reinterpret_cast<Fixed*>(block.data()) + 1, words - 1};
}

} // namespace

bool FEInstTableInit() {
    if (!metricsArena) metricsArena = FEArenaCreate(kMetricsLayout);
    return metricsArena != nullptr;
}

void FEInstTableShutdown() { FEArenaDestroy(std::exchange(metricsArena, nullptr)); }

FEInst::FEInst(const FEKey& key, RTAtom name, const FEInst* source) : name_(name) {
    baseID_ = FEFontLookup(key, name);
    currentID_ = baseID_;
    if (!source) return;
    state_ = source->state_;
    design_ = source->design_;
    glyphMap_ = source->glyphMap_;
    widths_ = source->widths_;
    wanted_ = source->wanted_;
    Show(source->currentID_);
}

FEInst::~FEInst() {
    Show(baseID_);
    FEKeyRelease(baseID_);
}

// Changes the current font id of the instance. The instance always holds a reference to `baseID_`. If
// `currentID_` is another id, it also holds a reference to `currentID_`.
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
    FEGlyphFit fit;
    if (!rec.blend || !MMNormalizeDesignVector(*rec.blend, design, &fit.weights)) return false;
    design_ = fit;
    state_ = kDesign;
    Show(id);
    return true;
}

void FEInst::SelectRec(const FET1Rec& rec, int32_t id, RTAtom name, const FESubstitution& wanted) {
    Show(id);
    state_ = kSubstitution;
    wanted_ = wanted;
    name_ = name;
    widths_.assign(size_t(rec.GlyphCount()), 0);
    SetWidths(glyphMap_.empty() ? std::span<const uint16_t>(rec.encoding) : glyphMap_, wanted.widths);
}

void FEInst::SetWidths(std::span<const uint16_t> glyphs, std::span<const int16_t> widths) {
    for (size_t code = 0; code < std::min(glyphs.size(), widths.size()); code++)
        if (glyphs[code] < widths_.size() && widths[code] != 0) widths_[glyphs[code]] = widths[code];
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

std::optional<FEGlyphFit> FEInst::GetGlyphMetrics(const FET1Rec& rec, int glyph) const {
    if (!rec.blend) return {};
    if (state_ == kDesign) return design_;
    if (state_ != kSubstitution || glyph < 0 || size_t(glyph) >= widths_.size()) return {};
    const FEBlend& blend = *rec.blend;
    // A glyph whose width in the imitated font is unknown keeps the width of the default design.
    const int16_t given = widths_[size_t(glyph)];
    const Fixed width = given > 0 ? IntToFixed(given) : AdvanceOf(blend, glyph, blend.defaultWeights);

    const std::span<Fixed> rows = FEInstLoadMetrics(rec, currentID_);
    Fixed* row = rows.empty() ? nullptr : &rows[size_t(glyph) * RowWords(rec)];
    FEGlyphFit fit;
    if (row && row[0] == width) {
        std::copy_n(row + 1, blend.masterCount, fit.weights.begin());
    } else {
        if (!MMFitDesignToMetrics(rec, glyph, wanted_.stem, width, &fit.weights))
            fit.weights = blend.defaultWeights;
        if (row) {
            row[0] = width;
            std::copy_n(fit.weights.begin(), blend.masterCount, row + 1);
        }
    }
    fit.width = AdvanceOf(blend, glyph, fit.weights);
    return fit;
}

bool FEInst::GetFontBBox(const FERec& rec, std::array<Fixed, 4>* box) const {
    auto* font = dynamic_cast<const FET1Rec*>(&rec);
    switch (state_) {
    case kNew: return false;
    case kSubstitution: *box = wanted_.bbox; return true;
    case kBase: *box = rec.dicts[0].fontBBox; return true;
    case kDesign: break;
    }
    return font && font->blend && MMBlendFontBBox(*font->blend, design_.weights, box);
}
