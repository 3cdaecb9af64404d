#include "fontengine/type1/stem_place.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr Fixed kTopGhost = -20 * kFixedOne, kBottomGhost = -21 * kFixedOne;
constexpr Fixed kWholePixel = ~0xFFFF;

Fixed WholePixels(Fixed x) { return IntToFixed(FixedRound(x)); }

// Returns a correction for the width of stems, in pixels. For each pixel, the device paints a dot that is
// usually larger than the pixel, so stems would become too wide. If the dots are 1.41 pixels wide, the
// correction is minus an eighth of a pixel.
Fixed Trim(const FEHintAxis& axis) { return Fixed(-int64_t(axis.darken - kFixedOne) * 19777 / 65536); }

} // namespace

FEStem FEStem::FromHint(Fixed edge, Fixed width) {
    Ghost ghost = width == kTopGhost ? kTop : width == kBottomGhost ? kBottom : kNone;
    auto inside = [](int64_t x) { return Fixed(std::clamp<int64_t>(x, -kFarthestHint, kFarthestHint)); };
    Fixed first = inside(edge), second = inside(int64_t(edge) + width);
    return {std::min(first, second), std::max(first, second), ghost};
}

Fixed FEStemPlacer::SnappedWidth(const FEHintAxis& axis, const FEStem& stem) const {
    return axis.snap.Snap(stem.Width(), axis.ToDevice(stem.Width()));
}

// Returns the width that the outline of a stem needs, so that the device paints `snappedWidth`, rounded to
// whole pixels. The stem's own width is kept if it is almost right.
Fixed FEStemPlacer::PaintedWidth(const FEHintAxis& axis, Fixed width, Fixed snappedWidth) const {
    constexpr Fixed kNear = 0x3000; // three sixteenths of a pixel
    if (context_.stroked) return width;
    Fixed pixels = WholePixels(snappedWidth);
    if (pixels <= kFixedOne) return kFixedOne + Trim(axis);
    Fixed wanted = pixels + Trim(axis);
    if (width >= wanted - kNear && width <= wanted) return width;
    return wanted >= snappedWidth ? std::max(snappedWidth, wanted - kNear) : wanted;
}

Fixed FEStemPlacer::Center(const FEStem& stem, Fixed snappedWidth, Fixed center) const {
    if (context_.grayMode != 1) return GrayCenter(stem, snappedWidth, center);
    int pixels = FixedRound(snappedWidth);
    if (pixels == 0) {
        if (!context_.stroked) return (center & kWholePixel) + kFixedHalf;
        pixels = 1;
    }
    bool odd = pixels % 2 != 0;
    if (context_.stroked && context_.evenStroke) odd = !odd;
    return odd ? (center & kWholePixel) + kFixedHalf : WholePixels(center);
}

// Returns the position for the center of a stem in the gray modes, where each gray pixel is the average of
// several device pixels. With this position, one edge of a stem of this `width` is on the boundary of a gray
// pixel.
Fixed FEStemPlacer::GrayCenter(const FEStem& stem, Fixed width, Fixed center) const {
    constexpr Fixed kFar = 200 * kFixedOne; // units from the baseline or the left edge
    const Fixed grid = Grid(), half = grid / 2, reach = width / 2;
    auto floor = [=](Fixed x) { return Fixed(x & -grid); };
    Fixed pixels = floor(width + half);
    bool far = stem.low >= kFar;

    if (stem.low == 0 || stem.ghost == FEStem::kBottom || (pixels <= grid && !far))
        return reach + floor(center - reach + half);
    if (stem.ghost == FEStem::kTop) return floor(center + reach + half) - reach;
    if (pixels / grid % 2 != 0) {
        if (far) return floor(center) + (width & -2 * grid) / 2 - reach + grid;
        return floor(floor(center) + half - reach + half) + reach;
    }
    Fixed boundary = floor(center + half);
    if (far) return floor(reach + boundary + half) - reach;
    return reach + boundary - floor(reach + half - 1);
}

FEEdgePair FEStemPlacer::PairAt(const FEHintAxis& axis, const FEStem& stem, Fixed snappedWidth, Fixed center,
                                bool anchored) const {
    Fixed width = axis.ToDevice(stem.Width());
    Fixed half = PaintedWidth(axis, width, snappedWidth) / 2;
    return {stem.low, axis.ToCharacter(center - half), stem.high, axis.ToCharacter(center + half), anchored};
}

FEEdgePair FEStemPlacer::PlaceGhost(const FEHintAxis& axis, const FEStem& stem) const {
    bool bottom = stem.ghost == FEStem::kBottom;
    Fixed edge = bottom ? stem.low : stem.high, placed;
    bool zone = &axis == &context_.y && ZoneEdge(stem, &bottom, &placed);
    if (!zone) placed = Round(axis.ToDevice(edge));
    Fixed trim = Trim(axis) / 2;
    return FEEdgePair::Single(edge, axis.ToCharacter(placed + (bottom ? -trim : trim)), zone);
}

// Whether a stem can be aligned to `zone`. For this, its lower edge (for a bottom zone) or its upper edge
// (for a top zone) must be in the zone, or at most `margin` outside. `edge` receives this edge.
bool FEStemPlacer::EdgeInZone(const FEStem& stem, const FEDeviceZone& zone, Fixed margin, Fixed* edge) const {
    if (stem.ghost == (zone.bottom ? FEStem::kTop : FEStem::kBottom)) return false;
    *edge = zone.bottom ? stem.low : stem.high;
    return *edge >= zone.lower - margin && *edge <= zone.upper + margin;
}

// Finds the alignment zone of the stem, and stores where the edge in this zone is placed. At small sizes,
// round letters have no overshoot. From the size that BlueScale defines, an overshoot of at least BlueShift
// units gets at least a pixel. Returns false if the stem is not in a zone.
bool FEStemPlacer::ZoneEdge(const FEStem& stem, bool* bottom, Fixed* placed) const {
    const FEPrivate& font = context_.values;
    for (Fixed margin : {0, font.blueFuzz}) {
        for (int i = 0; i < context_.zoneCount; i++) {
            const FEDeviceZone& zone = context_.zones[i];
            Fixed edge;
            if (!EdgeInZone(stem, zone, margin, &edge)) continue;
            *bottom = zone.bottom;
            Fixed flat = zone.bottom ? zone.upper : zone.lower;
            Fixed deviceFlat = zone.bottom ? zone.deviceUpper : zone.deviceLower;
            if (std::abs(edge - flat) <= font.blueFuzz) edge = flat;

            Fixed scale = FEFixMul(font.blueScale, Grid());
            if (!zone.bottom && FixedRound(deviceFlat) < FixedRound(std::abs(FEFixMul(scale, zone.upper)))) {
                *placed = Round(zone.deviceUpper);
                return true;
            }
            Fixed beyond = zone.bottom ? flat - edge : edge - flat;
            Fixed overshoot = context_.y.ToDevice(beyond);
            if (beyond >= font.blueShift) {
                Fixed most = Grid() / 2 - 1;
                overshoot -= std::clamp(FEFixMul(beyond, scale) - kFixedHalf, -most, most);
            }
            overshoot = Round(overshoot);
            *placed = Round(deviceFlat) + (zone.bottom ? -overshoot : overshoot);
            return true;
        }
    }
    return false;
}

bool FEStemPlacer::ZoneCenter(const FEStem& stem, Fixed snappedWidth, Fixed* center) const {
    bool bottom;
    Fixed edge;
    if (!ZoneEdge(stem, &bottom, &edge)) return false;
    Fixed half = std::max(WholePixels(snappedWidth), kFixedOne) / 2;
    if (context_.stroked && context_.evenStroke) half += kFixedHalf;
    *center = bottom ? edge + half : edge - half;
    if (context_.grayMode != 1) *center = Center(stem, snappedWidth, *center);
    return true;
}
