// Where a single stem goes on the device's grid.
//
// A stem gets a whole number of pixels and a center that fits: on a pixel's center when the
// number is odd, on a boundary when it is even. Horizontal stems that end in an alignment
// zone go where the zone puts them. The result is a pair of edges for the edge list.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/type1/context.h"
#include "fontengine/type1/edge_list.h"

// In character space, from the glyph's origin.
struct FEStem {
    enum Ghost { kNone, kBottom, kTop }; // a single edge, given by a width of -21 or -20

    Fixed low, high;
    Ghost ghost = kNone;

    // From the operands of a hint.
    static FEStem FromHint(Fixed edge, Fixed width);
    Fixed Width() const { return high - low; }
    Fixed Middle() const { return low + (high - low) / 2; }
};

class FEStemPlacer {
public:
    explicit FEStemPlacer(const FET1Context& context) : context_(context) {}

    // All in device space: how wide a stem will be, and where its center goes, given where the
    // design has it.
    Fixed SnappedWidth(const FEHintAxis& axis, const FEStem& stem) const;
    Fixed Center(const FEStem& stem, Fixed snappedWidth, Fixed center) const;
    // Where an alignment zone puts the center of a horizontal stem; false when none catches it.
    bool ZoneCenter(const FEStem& stem, Fixed snappedWidth, Fixed* center) const;

    // The pair of a stem whose center goes to a place on the device.
    FEEdgePair PairAt(const FEHintAxis& axis, const FEStem& stem, Fixed snappedWidth, Fixed center,
                      bool anchored) const;
    // The single edge of a ghost stem.
    FEEdgePair PlaceGhost(const FEHintAxis& axis, const FEStem& stem) const;

private:
    bool ZoneEdge(const FEStem& stem, bool* bottom, Fixed* edge) const;
    bool EdgeInZone(const FEStem& stem, const FEDeviceZone& zone, Fixed margin, Fixed* edge) const;
    Fixed GrayCenter(const FEStem& stem, Fixed width, Fixed center) const;
    Fixed PaintedWidth(const FEHintAxis& axis, Fixed width, Fixed snappedWidth) const;
    Fixed Round(Fixed x) const { return Fixed((int64_t(x) + Grid() / 2) & -int64_t(Grid())); }
    Fixed Grid() const { return context_.grayMode * kFixedOne; }

    const FET1Context& context_;
};
