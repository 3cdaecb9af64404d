#include "fontengine/type1/context.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr Fixed kSmallestHinted = 4 * kFixedOne;             // pixels per em
constexpr Fixed kMediumFrom = 0x68000, kMediumTo = 0x118000; // 6.5 and 17.5

} // namespace

int FET1Context::SetUp(const FERec& record, int dictIndex, const FixedMatrix& matrix,
                       const FEDeviceParams& device, const Fixed* designWeights) {
    rec = &record;
    font = dynamic_cast<const FET1Rec*>(rec);
    dict = &record.dicts[size_t(dictIndex)];
    masterCount = int(dict->masters.size());
    if (masterCount < 1 || masterCount > kFEMaxMasters) return kFEFailed;
    if (designWeights)
        std::copy_n(designWeights, masterCount, weights.begin());
    else if (font && font->blend)
        weights = font->blend->defaultWeights;
    randomState = uint32_t(dict->initialRandomSeed);
    grayMode = device.grayMode == 2 || device.grayMode == 4 ? device.grayMode : 1;

    if (int result = SetMatrix(matrix, grayMode)) return result;
    x.darken = device.darkenX;
    y.darken = device.darkenY;
    Blend();
    LimitValues();

    Fixed unit = FEMatrixUnitScale(dict->fontMatrix);
    pixelsPerEm = std::max(xform.VectorLength({unit, 0}), xform.VectorLength({0, unit}));
    Fixed growth = std::clamp(pixelsPerEm - 8 * kFixedOne, 0, 42 * kFixedOne) / 42;
    flatness = kFixedHalf + kFixedOne / 16 + growth;
    for (FEHintAxis* axis : {&x, &y}) {
        // Hints are useless for tiny glyphs, and if a unit of character space exceeds a pixel.
        Fixed size = FEFixMul(axis->scale, unit);
        if (pixelsPerEm < kSmallestHinted || size < kFixedOne || axis->scale > kFixedOne)
            axis->canHint = false;
    }
    mediumSize = (x.canHint || y.canHint) && pixelsPerEm > kMediumFrom && pixelsPerEm < kMediumTo;
    SetBox();
    SetStems();
    if (y.canHint) SetZones();
    return kFEDone;
}

bool FET1Context::SetWeights(const Fixed* newWeights, int count) {
    if (!newWeights || count != masterCount) return false;
    std::copy_n(newWeights, count, weights.begin());
    return true;
}

int FET1Context::SetMatrix(const FixedMatrix& matrix, int gray) {
    FixedMatrix m = FEMatrixConcatFrac(dict->fontMatrix, matrix);
    Fixed farthest = gray * kFixedHalf;
    if (std::llabs(m.h) > farthest || std::llabs(m.v) > farthest) return kFEBadTranslation;
    Fixed units = FixedAdd(FEFixMul(FEMatrixUnitScale(dict->fontMatrix), 4 * kFixedOne), 2000 * kFixedOne);
    int64_t largest = FEFixDiv(kFixedMax, units);
    if (std::llabs(m.a) + std::llabs(m.b) > largest || std::llabs(m.c) + std::llabs(m.d) > largest)
        return kFEMatrixTooLarge;

    if (m.a == 0 || m.d == 0) {
        orient.swap = true;
        m = {m.b, m.a, m.d, m.c, m.v, m.h};
    }
    if (m.a < 0) {
        orient.mirrorX = true;
        m = {-m.a, m.b, -m.c, m.d, -m.h, m.v};
    }
    if (m.d < 0) {
        orient.mirrorY = true;
        m = {m.a, -m.b, m.c, -m.d, m.h, -m.v};
    }
    shift = {m.h, m.v};
    if (!xform.Set({m.a, m.b, m.c, m.d, 0, 0})) return kFEFailed;
    x.canHint = m.c == 0;
    y.canHint = m.b == 0;
    x.scale = m.a;
    y.scale = m.d;
    return kFEDone;
}

// Combines the values of the master designs by their weights. Counts and masks are those of the first design.
void FET1Context::Blend() {
    values = dict->masters[0];
    if (masterCount == 1) return;
    auto blend = [&](auto value) {
        int64_t sum = 0;
        for (int i = 0; i < masterCount; i++) sum += FEFixMul(weights[i], value(dict->masters[i]));
        return fixed_detail::Saturate(sum);
    };
    for (Fixed FEPrivate::*field :
         {&FEPrivate::stdHW, &FEPrivate::stdVW, &FEPrivate::blueScale, &FEPrivate::blueFuzz,
          &FEPrivate::blueShift, &FEPrivate::defaultSidebearingX, &FEPrivate::defaultSidebearingY,
          &FEPrivate::defaultWidthX, &FEPrivate::defaultWidthY, &FEPrivate::nominalWidthX})
        values.*field = blend([=](const FEPrivate& master) { return master.*field; });
    values.stdHW = std::max(values.stdHW, 0);
    values.stdVW = std::max(values.stdVW, 0);
    for (FEStemSnaps FEPrivate::*list : {&FEPrivate::stemSnapH, &FEPrivate::stemSnapV})
        for (int i = 0; i < (values.*list).count; i++)
            (values.*list).widths[i] =
                blend([=](const FEPrivate& master) { return (master.*list).widths[i]; });
    for (FEZones FEPrivate::*list : {&FEPrivate::blues, &FEPrivate::familyBlues})
        for (int i = 0; i < (values.*list).count; i++)
            for (Fixed FEZones::Zone::*edge : {&FEZones::Zone::upper, &FEZones::Zone::lower})
                (values.*list).zones[i].*edge =
                    blend([=](const FEPrivate& m) { return (m.*list).zones[i].*edge; });
    Fixed bold = blend([](const FEPrivate& master) { return master.forceBold ? kFixedOne : 0; });
    values.forceBold = values.forceBold || bold > dict->forceBoldThreshold;
}

// Limits the hinting values to a range where stems can be placed exactly.
void FET1Context::LimitValues() {
    auto limit = [](Fixed& value, Fixed low, Fixed high) { value = std::clamp(value, low, high); };
    for (FEStemSnaps* snaps : {&values.stemSnapH, &values.stemSnapV}) {
        snaps->count = std::clamp(snaps->count, 0, kFEMaxStemSnaps);
        for (Fixed& width : snaps->widths) limit(width, 0, kFarthestHint);
    }
    for (FEZones* list : {&values.blues, &values.familyBlues}) {
        list->count = std::clamp(list->count, 0, kFEMaxZones);
        for (FEZones::Zone& zone : list->zones) {
            limit(zone.upper, -kFarthestHint, kFarthestHint);
            limit(zone.lower, -kFarthestHint, kFarthestHint);
        }
    }
    limit(values.stdHW, 0, kFarthestHint);
    limit(values.stdVW, 0, kFarthestHint);
    limit(values.blueScale, 0, kFixedOne);
    limit(values.blueFuzz, 0, 100 * kFixedOne);
    limit(values.blueShift, 0, kFarthestHint);
}

// Calculates the font's bounding box on the device. When the gaps between stems are made even, a glyph can
// become larger than designed. So the box is extended on all sides.
void FET1Context::SetBox() {
    auto [left, bottom, right, top] = dict->fontBBox;
    if (!left && !bottom && !right && !top) {
        right = top = FEFixMul(FEMatrixUnitScale(dict->fontMatrix), 5 * kFixedHalf);
        left = bottom = -right;
    }
    auto grow = [&](Fixed low, Fixed high) {
        Fixed room = FEFixMul(fixed_detail::Saturate(int64_t(high) - low), dict->expansionFactor);
        return std::min(FixedRound(room), 31) * kFixedOne;
    };
    Fixed dx = grow(left, right), dy = grow(bottom, top);
    x.boxLow = x.ToDevice(FixedAdd(left, -dx));
    x.boxHigh = x.ToDevice(FixedAdd(right, dx));
    y.boxLow = y.ToDevice(FixedAdd(bottom, -dy));
    y.boxHigh = y.ToDevice(FixedAdd(top, dy));
}

void FET1Context::SetStems() {
    bool hinted = x.canHint || y.canHint;
    auto deviceWidth = [&](const FEHintAxis& axis, Fixed width) {
        return hinted ? axis.ToDevice(width) : xform.VectorLength({width, 0});
    };
    auto prepare = [&](FEHintAxis& axis, FEStemSnaps& snaps, Fixed& standard) {
        auto start = snaps.widths.begin(), end = start + snaps.count;
        std::sort(start, end);
        end = std::unique(start, end);
        auto first = std::upper_bound(start, end, 0);
        if (standard <= 0) standard = first < end ? *first : 0;

        std::array<Fixed, kFEMaxStemSnaps> device = {};
        std::transform(first, end, device.begin(), [&](Fixed width) { return deviceWidth(axis, width); });
        Fixed deviceStandard = deviceWidth(axis, standard);
        bool standardOnly = deviceStandard > 0 && deviceStandard < grayMode * 3 * kFixedHalf;
        axis.snap = FEStemSnap({first, end}, device, standard, deviceStandard, standardOnly);
        return deviceStandard;
    };
    Fixed horizontal = prepare(y, values.stemSnapH, values.stdHW);
    Fixed vertical = prepare(x, values.stemSnapV, values.stdVW);

    widerStem = std::max(horizontal, vertical);
    // Fonts with the paint type 2 are stroked. The width of the stroke decides whether lines should be on the
    // centers of pixels or between them.
    if (dict->paintType == 2) {
        stroked = true;
        evenStroke = (std::max(FixedRound(xform.VectorLength({dict->strokeWidth, 0})) - 1, 0) & 1) == 0;
    }
    Fixed mean = std::max(horizontal, kFixedOne) / 2 + std::max(vertical, kFixedOne) / 2;
    thinStems = FixedRound(mean) <= 1 && FixedRound(vertical) <= 1 && widerStem != 0;
}

void FET1Context::SetZones() {
    auto toDevice = [&](const FEZones& list, FEDeviceZone* result) {
        for (int i = 0; i < list.count; i++) {
            auto [upper, lower] = list.zones[i];
            result[i] = {(list.bottomMask >> i & 1) != 0, upper, lower, y.ToDevice(upper), y.ToDevice(lower)};
        }
    };
    zoneCount = values.blues.count;
    toDevice(values.blues, zones.data());

    if (int familyCount = values.familyBlues.count) {
        // Move each edge of the font's zones to the nearest corresponding edge of the family's zones, if the
        // distance is less than a pixel.
        std::array<FEDeviceZone, kFEMaxZones> family;
        toDevice(values.familyBlues, family.data());
        for (int i = 0; i < zoneCount; i++) {
            for (Fixed FEDeviceZone::*edge : {&FEDeviceZone::deviceUpper, &FEDeviceZone::deviceLower}) {
                Fixed own = zones[i].*edge, nearest = kFixedOne;
                for (int j = 0; j < familyCount; j++) {
                    Fixed distance = std::abs(family[j].*edge - own);
                    if (family[j].bottom != zones[i].bottom || distance >= nearest) continue;
                    nearest = distance;
                    zones[i].*edge = family[j].*edge;
                }
            }
        }
        // At small sizes, a stem in a top zone ends at the upper edge of this zone, rounded to whole pixels.
        // If the edge is rounded down, the stem does not cover the row of pixels that contains the edge. But
        // a thin stem should cover this row if the middle of the stem is in it. So in this case, the edge is
        // moved to the top of the row. An edge that is already close to the boundary of two rows is not
        // moved.
        Fixed stem = y.ToDevice(values.stdHW);
        Fixed cell = grayMode * kFixedOne;
        for (int i = 1; i < zoneCount && !zones[i].bottom && stem < 2 * cell; i++) {
            bool upright = zones[i].lower < zones[i].upper;
            Fixed& edge = zones[i].deviceUpper;
            Fixed inner = upright ? edge - stem / 2 : edge + stem / 2;
            Fixed floor = edge & -cell;
            Fixed margin = std::min(edge - floor, floor + cell - edge);
            if ((inner & -cell) == floor && margin > cell / 8) edge = upright ? floor + cell : floor;
        }
    }

    // Descenders that are 1 to 1.5 pixels long should get 2 pixels. So move their edge just beyond 1.5
    // pixels, which is rounded to 2.
    constexpr Fixed kJustTwo = 3 * kFixedHalf + 1;
    if (zoneCount <= 2 || zones[0].deviceUpper != 0) return;
    for (int i = 1; i < zoneCount; i++) {
        Fixed& edge = zones[i].deviceUpper;
        if (!zones[i].bottom || std::abs(edge) <= kFixedOne || std::abs(edge) >= kJustTwo - 1) continue;
        edge = edge < 0 ? -kJustTwo : kJustTwo;
    }
}
