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
    // `standardOnly` is set at small sizes. Stems are then compared only with the standard width.
    FEStemSnap(std::span<const Fixed> snaps, std::span<const Fixed> device, Fixed standard,
               Fixed deviceStandard, bool standardOnly);

    // Returns the width in pixels that a stem should get. `width` is its width in character space, and
    // `device` is the same width converted to pixels.
    Fixed Snap(Fixed width, Fixed device) const;

private:
    // A common stem width of the font, in character space (`width`) and in pixels (`device`). There are two
    // kinds of entries:
    //
    // - An entry whose `pull` is 0 is a target: stems of similar width can get its width. The standard width
    //   is a target, and so is each width that is far enough from the other entries.
    // - Any other entry is too close to another one to be a target. Its `pull` is a width in pixels. If the
    //   entry is between the width of a stem and a target, the stem can get the width `pull` instead of the
    //   target's width.
    //
    // `ratio` is `pull` divided by `device`.
    struct Entry {
        Fixed width, device;
        Fixed ratio, pull;
    };
    static constexpr int kUnset = -1;

    void SetRatiosBetween(int lower, int upper);

    int count_ = 0;
    std::array<Entry, kFEMaxStemSnaps> entries_ = {};
};
