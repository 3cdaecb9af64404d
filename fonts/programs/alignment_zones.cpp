#include "fonts/programs/alignment_zones.h"

#include <algorithm>

namespace {

// Letters whose edges differ by more units than this are not meant to be aligned.
constexpr Fixed kHighestZone = 25 * kFixedOne;

// The lowest and the highest top edge of several letters, or their lowest and highest bottom edge.
struct Edges {
    Fixed low = kFixedMax, high = kFixedMin;
    int letters = 0;

    void Add(Fixed edge) {
        low = std::min(low, edge);
        high = std::max(high, edge);
        letters++;
    }
    bool MakeZone() const { return letters >= 2 && int64_t(high) - low <= kHighestZone; }
};

bool HasZone(const FEZones& zones, const Edges& edges) {
    return std::any_of(zones.zones.begin(), zones.zones.begin() + zones.count,
                       [&](const FEZones::Zone& zone) {
                           return int64_t(zone.lower) - kFixedOne <= edges.high &&
                                  int64_t(zone.upper) + kFixedOne >= edges.low;
                       });
}

} // namespace

void FSAddAlignmentZones(FET1Rec& font, FEEngine& engine) {
    FEFontDict& dict = font.dicts[0];
    FEZones& zones = dict.masters[0].blues;
    if (dict.masters.size() != 1 || dict.languageGroup != 0 || dict.fontMatrix.a != kThousandth) return;
    std::unique_ptr<FETransform> at;
    constexpr Fixed kUnits = 1000 * kFixedOne;
    if (engine.NewTransform(font, 0, {kUnits, 0, 0, kUnits, 0, 0}, {kFixedOne, kFixedOne, 1}, nullptr, &at))
        return;

    Edges bottom, small, capital;
    for (char letter : std::string("acemnorsuvwxzEHIOSTZ")) {
        uint16_t glyph = font.FindCharName(std::string(1, letter), FET1Rec::kNoGlyph);
        if (glyph == FET1Rec::kNoGlyph) continue;
        FEBuildRequest request;
        FENoPath path;
        if (engine.BuildPath(*at, {font, 0, glyph}, request, path, false) != kFECollect) continue;
        FEEngine::Collect(*at);
        bottom.Add(request.bounds.top); // the y axis points up here, so this is the bottom edge
        (letter >= 'a' ? small : capital).Add(request.bounds.bottom);
    }
    // The zone of the baseline must be the first one. It is missing only if the font has no zones at all.
    if (zones.count == 0) {
        if (!bottom.MakeZone()) return;
        zones.bottomMask = 1;
        zones.zones[size_t(zones.count++)] = {bottom.high, bottom.low};
    }
    for (const Edges& tops : {small, capital}) {
        if (!tops.MakeZone() || HasZone(zones, tops) || zones.count == kFEMaxZones) continue;
        // The new zone is inserted before the zones of the descenders.
        int place = 1;
        while (place < zones.count && !(zones.bottomMask >> place & 1)) place++;
        auto first = zones.zones.begin();
        std::copy_backward(first + place, first + zones.count, first + zones.count + 1);
        zones.zones[size_t(place)] = {tops.high, tops.low};
        uint32_t below = (1u << place) - 1;
        zones.bottomMask = (zones.bottomMask & below) | (zones.bottomMask & ~below) << 1;
        zones.count++;
    }
}
