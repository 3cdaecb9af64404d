#include "fontengine/type1/stem_snap.h"

#include <algorithm>

namespace {

// To get a common width, a stem can grow by up to a third of a pixel, or shrink by up to two thirds.
constexpr Fixed kGrowth = 0x5700;
constexpr Fixed kShrinkage = 0xAE00;
constexpr Fixed kWidest = 255 * kFixedOne;

Fixed RatioFor(Fixed reach, Fixed gap) { return gap > reach ? 0 : FEFixDiv(reach, gap); }

} // namespace

FEStemSnap::FEStemSnap(std::span<const Fixed> snaps, std::span<const Fixed> device, Fixed standard,
                       Fixed deviceStandard, bool standardOnly) {
    if (standardOnly || snaps.size() < 2) {
        count_ = standard > 0 && deviceStandard <= kWidest;
        entries_[0] = {standard, deviceStandard, 0, 0};
        return;
    }
    int last = int(snaps.size()) - 1, standardEntry = 0;
    for (int i = 0; i <= last; i++) {
        entries_[i] = {snaps[i], device[i], kUnset, 0};
        if (snaps[i] == standard) standardEntry = i;
    }
    Fixed middle = device[standardEntry];
    entries_[0].ratio = RatioFor(kGrowth, middle - device[0]);
    entries_[last].ratio = RatioFor(kShrinkage, device[last] - middle);
    entries_[standardEntry].ratio = 0;
    int lower = 0;
    for (int upper = 1; upper <= last; upper++) {
        if (entries_[upper].ratio == kUnset) continue;
        SetRatiosBetween(lower, upper);
        lower = upper;
    }

    while (count_ <= last && device[count_] < kWidest) count_++;
    bool target = false;
    for (int i = 0; i < count_; i++) {
        entries_[i].pull = FEFixMul(entries_[i].device, entries_[i].ratio);
        target = target || entries_[i].pull == 0;
    }
    if (!target) count_ = 0;
}

// Sets `ratio` (see Entry) for all entries between `lower` and `upper`. The ratios of these two must be set
// already. The entry that is farthest from both is set first, and then those on each side of it.
void FEStemSnap::SetRatiosBetween(int lower, int upper) {
    int best = -1;
    Fixed bestDistance = -1;
    for (int i = lower + 1; i < upper; i++) {
        Fixed distance = std::min(2 * (entries_[upper].width - entries_[i].width),
                                  entries_[i].width - entries_[lower].width);
        if (distance <= bestDistance) continue;
        best = i;
        bestDistance = distance;
    }
    if (best < 0) return;
    Fixed above = entries_[upper].device - entries_[best].device;
    Fixed below = entries_[best].device - entries_[lower].device;
    entries_[best].ratio = above < below / 2 ? RatioFor(kGrowth, above) : RatioFor(kShrinkage, below);
    SetRatiosBetween(lower, best);
    SetRatiosBetween(best, upper);
}

Fixed FEStemSnap::Snap(Fixed width, Fixed device) const {
    // Find the next entry below `width` whose `pull` is 0. The next such entry above `width` is used instead
    // if it is less than half as far away.
    int below = -1, above = -1;
    for (int i = 0; i < count_ && above < 0; i++) {
        if (entries_[i].pull != 0) continue;
        if (entries_[i].width == width) return device;
        (entries_[i].width < width ? below : above) = i;
    }
    int target = below;
    if (above >= 0 && (below < 0 || 2 * (entries_[above].width - width) < width - entries_[below].width))
        target = above;
    if (target < 0) return device;

    const Entry& entry = entries_[target];
    Fixed distance = std::abs(entry.width - width);
    // Looks for an entry between `entry` and the old width of the stem. The stem can get the `pull` of this
    // entry instead of the width of `entry`. If there are several such entries, returns the one with the
    // smallest `ratio`. Returns null if there is none. `step` is -1 to search the entries that are narrower
    // than `entry`, and 1 to search the wider ones.
    auto puller = [&](int step) -> const Entry* {
        const Entry* found = nullptr;
        for (int i = target + step; i >= 0 && i < count_ && entries_[i].pull != 0; i += step) {
            if (std::abs(entries_[i].width - entry.width) > distance) break;
            if (!found || entries_[i].ratio < found->ratio) found = &entries_[i];
        }
        return found;
    };

    if (entry.device >= device) {
        const Entry* held = puller(-1);
        Fixed most = held ? held->pull : kFixedMax;
        Fixed gap = entry.device - device;
        if (gap < kGrowth) return std::min(most, entry.device);
        Fixed limit = FEFixMul(kGrowth, FixedAdd(FEFixDiv(device, gap), kFixedOne));
        return device < limit ? std::min(most, limit) : device;
    }
    if (device - entry.device < kShrinkage) return entry.device;
    const Entry* held = puller(1);
    return held && held->pull < device && device - held->device <= kShrinkage ? held->pull : device;
}
