// Maps outline coordinates to their hinted positions.
//
// Hinting does not move points one by one. Every placed stem adds two edges to its axis,
// each a coordinate of the outline and the place that it should get. All other coordinates
// follow between them. Everything is in character space; the placed edges fall on the
// device's grid after the transform.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/arith.h"

#include <array>
#include <span>

struct FEEdgePair {
    Fixed low, placedLow;
    Fixed high, placedHigh; // equal to the low edge for a single edge
    bool anchored;          // placed by a zone or together with other stems: stays when others conflict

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
    // Stems keep their order: one that would pass a neighbor is left out, as is one too many.
    void Insert(const FEEdgePair& pair);

    // Moves free stems apart that would leave no gap of a pixel between them.
    void Separate(Fixed pixel);

    bool IsBuilt() const { return built_; }
    void Build();
    Fixed Map(Fixed x); // after Build

    std::span<const FEEdgePair> Pairs() const { return {pairs_.data(), size_t(count_)}; }

private:
    // From `from` on, x becomes x * scale + offset.
    struct Segment {
        Fixed from, scale, offset;
    };

    int count_ = 0;
    bool built_ = false;
    std::array<FEEdgePair, kMostPairs> pairs_;
    int segmentCount_ = 0, current_ = 0;
    std::array<Segment, 2 * kMostPairs + 1> segments_;
};
