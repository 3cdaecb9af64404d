// Outlines as rows of samples, for glyphs too large for the engine's bitmaps: a sample is
// covered when its middle lies inside the outline.
// Internal to fonts.
#pragma once

#include "fontengine/path.h"
#include "support/memory.h"

#include <vector>

class FSOutlineSampler final : public FEPathProcs {
public:
    void MoveTo(FixedPoint to) override;
    void LineTo(FixedPoint to) override;
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override;
    void Close() override;

    struct Run {
        int from, to; // columns, the last one excluded
    };
    // For the rows in rising order. Valid until the next call.
    const std::vector<Run>& Row(int row);

    // Around all runs; empty when left is not below right.
    int left = INT32_MAX, right = INT32_MIN, top = INT32_MAX, bottom = INT32_MIN;

private:
    struct Edge {
        FixedPoint low, high; // low.v < high.v
        int direction;
    };
    void Add(FixedPoint from, FixedPoint to);

    std::vector<Edge, RTAllocator<Edge>> edges_;
    bool open_ = false, sorted_ = false;
    FixedPoint start_ = {}, current_ = {};

    size_t next_ = 0; // of the edges, the first that was not met
    std::vector<Edge> active_;
    std::vector<std::pair<int, int>> crossings_; // column and direction
    std::vector<Run> runs_;
};
