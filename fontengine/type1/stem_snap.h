// Gives stems of similar width the same width on the device.
//
// A font lists its common stem widths. A stem whose width is close to one of them gets the width in pixels of
// this common one. Otherwise stems that differ by only a unit or two could come out differently.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/font_record.h"

#include <span>

class FEStemSnap {
public:
    FEStemSnap() = default;
    // `snaps` has the common stem widths of the font in ascending order, and `device` the same widths in
    // pixels. `standard` is the font's standard stem width, and `deviceStandard` the same in pixels.
    // `standardOnly` is set at small sizes. Every stem is then compared only with the standard width.
    FEStemSnap(std::span<const Fixed> snaps, std::span<const Fixed> device, Fixed standard,
               Fixed deviceStandard, bool standardOnly);

    // Returns the width in pixels for a stem of the given `width` in character space. `device` is its width
    // in pixels before this adjustment.
    Fixed Snap(Fixed width, Fixed device) const;

private:
    // A common stem width. If its `pull` is not 0, other stems do not get this width, because another common
    // width is too close to it. The entry then only limits how far other stems are changed.
    struct Entry {
        Fixed width, device;
        Fixed ratio, pull;
    };
    static constexpr int kUnset = -1;

    void SetRatiosBetween(int lower, int upper);

    int count_ = 0;
    std::array<Entry, kFEMaxStemSnaps> entries_ = {};
};
