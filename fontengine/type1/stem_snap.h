// Standard stem widths on the device.
//
// Stems that differ by a unit or two in the font should come out equally wide. A font
// lists its common widths; a stem near one of them takes its device width.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/font_record.h"

#include <span>

class FEStemSnap {
public:
    FEStemSnap() = default;
    // `snaps` in rising order, `device` the same widths in pixels. `standard` is the font's
    // standard width. At small sizes (`standardOnly`) every stem is compared with it alone.
    FEStemSnap(std::span<const Fixed> snaps, std::span<const Fixed> device, Fixed standard,
               Fixed deviceStandard, bool standardOnly);

    // The device width of a stem of the given width, `device` before snapping.
    Fixed Snap(Fixed width, Fixed device) const;

private:
    // An entry with a pull is not a target itself: it is so close to one that it only limits
    // how far other widths are snapped.
    struct Entry {
        Fixed width, device;
        Fixed ratio, pull;
    };
    static constexpr int kUnset = -1;

    void SetRatiosBetween(int lower, int upper);

    int count_ = 0;
    std::array<Entry, kFEMaxStemSnaps> entries_ = {};
};
