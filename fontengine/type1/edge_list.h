// Maps the coordinates of an outline to their hinted positions, for one axis.
//
// Each placed stem adds two edges to the list. An edge is a coordinate in the outline, and the position that
// it should get. Coordinates between two edges are interpolated. All positions are in character space.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/arith.h"

#include <array>
#include <span>

// The two edges of a stem, and the positions that they should get.
struct FEEdgePair {
    Fixed low, placedLow;
    Fixed high, placedHigh; // same as the low edge if there is only one
    bool anchored;          // placed by a zone or together with other stems; has priority in a conflict

    static FEEdgePair Single(Fixed edge, Fixed placed, bool anchored) {
        return {edge, placed, edge, placed, anchored};
    }
    bool IsSingle() const { return low == high; }
    Fixed Middle() const { return low / 2 + high / 2; }
    Fixed PlacedMiddle() const { return placedLow / 2 + placedHigh / 2; }
};

class FEEdgeList {
public:
    static constexpr int kMostPairs = 62;

    void Clear() {
        count_ = 0;
        built_ = false;
    }
    // Adds the edges of a stem. A stem is ignored if its hinted position would be on the other side of a
    // neighbor, or if there are kMostPairs stems already. If two stems would get the same position, only one
    // of them is kept.
    void Insert(const FEEdgePair& pair);

    // Moves two neighboring stems apart if their centers are less than one and a half pixels apart, so that
    // thin stems keep a gap. A stem is not moved if it is anchored or has no room. `pixel` is the size of a
    // pixel in character space.
    void Separate(Fixed pixel);

    bool IsBuilt() const { return built_; }
    void Build();
    // Returns the hinted position of a coordinate. Build must have been called before.
    Fixed Map(Fixed x);

    std::span<const FEEdgePair> Pairs() const { return {pairs_.data(), size_t(count_)}; }

private:
    // Maps coordinates from `from` up to the next segment. The hinted position of x is x * scale + offset.
    struct Segment {
        Fixed from, scale, offset;
    };

    int count_ = 0;
    bool built_ = false;
    std::array<FEEdgePair, kMostPairs> pairs_;
    int segmentCount_ = 0, current_ = 0;
    std::array<Segment, 2 * kMostPairs + 1> segments_;
};
