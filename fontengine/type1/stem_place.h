// Places a single stem on the pixel grid of the device.
//
// Most stems get a whole number of pixels. If this number is odd, the center of the stem is placed on the
// center of a pixel, and otherwise on the boundary between two pixels. Stroked fonts and gray modes have
// other rules. A horizontal stem that ends in an alignment zone is placed by this zone.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/type1/context.h"
#include "fontengine/type1/edge_list.h"

// A stem in character space, relative to the glyph's origin.
struct FEStem {
    // A ghost stem is a single edge. In a hint, it has the width -21 (a bottom edge) or -20 (a top edge).
    enum Ghost { kNone, kBottom, kTop };

    Fixed low, high;
    Ghost ghost = kNone;

    static FEStem FromHint(Fixed edge, Fixed width);
    Fixed Width() const { return high - low; }
    Fixed Middle() const { return low + (high - low) / 2; }
};

class FEStemPlacer {
public:
    explicit FEStemPlacer(const FET1Context& context) : context_(context) {}

    // Returns the width that a stem should get, in device pixels, before rounding to whole pixels.
    Fixed SnappedWidth(const FEHintAxis& axis, const FEStem& stem) const;
    // Returns the position for the center of a stem, in device pixels. `center` is the ideal position.
    Fixed Center(const FEStem& stem, Fixed snappedWidth, Fixed center) const;
    // Finds the center of a horizontal stem whose position is determined by an alignment zone. Returns false
    // if no edge of the stem is in a zone.
    bool ZoneCenter(const FEStem& stem, Fixed snappedWidth, Fixed* center) const;

    // Returns the two edges of a stem and their hinted positions. `center` is the hinted position of the
    // stem's center, in device pixels.
    FEEdgePair PairAt(const FEHintAxis& axis, const FEStem& stem, Fixed snappedWidth, Fixed center,
                      bool anchored) const;
    // Returns the single edge of a ghost stem and its hinted position.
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
