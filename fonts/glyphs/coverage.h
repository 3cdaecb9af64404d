// Calculates how much of each pixel the area inside an outline covers.
//
// Gray text is made in this way, usually without hints. Hints move stems to whole pixels. This is useless
// with anti-aliasing, and makes some fonts a tenth lighter than others.
// Internal to fonts.
#pragma once

#include "fontengine/path.h"
#include "support/memory.h"

#include <span>
#include <vector>

// A position on the device, in pixels.
struct FSPoint {
    float x, y;
};
struct FSEdge {
    FSPoint from, to;
};

// Collects an outline as straight edges. Curves are divided into short lines.
class FSPolygon final : public FEPathProcs {
public:
    // Begins a new outline. `matrix` maps ems to pixels, and an em has `units` units of the outline.
    void Start(const FixedMatrix& matrix, int units);

    void MoveTo(FixedPoint to) override;
    void LineTo(FixedPoint to) override;
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override;
    void Close() override;
    void End() override { Close(); }

    std::span<const FSEdge> Edges() const { return edges_; } // without horizontal edges, which cover nothing

private:
    FSPoint Place(FixedPoint point) const;
    void EdgeTo(FSPoint to);

    float a_ = 0, b_ = 0, c_ = 0, d_ = 0;
    FSPoint start_ = {}, current_ = {};
    std::vector<FSEdge, RTAllocator<FSEdge>> edges_;
};

// The covered part of each pixel in a box. A pixel is covered where it is inside a closed outline, whose
// edges are passed to Add. The outline may extend beyond the box.
class FSCoverage {
public:
    void Start(int width, int height);
    void Add(FSEdge edge); // relative to the top left corner of the box

    // Writes a gray level for each pixel to `rows`. The first of `levels` is for uncovered pixels, and the
    // last one for completely covered ones.
    void Paint(std::span<const uint8_t> levels, uint8_t* rows, int rowBytes) const;

private:
    void AddInside(FSEdge edge);

    int width_ = 0, height_ = 0;
    // For each pixel, how much more of it is covered than of the pixel on its left. Each row has two
    // additional entries at its end, for edges on the right side of the box.
    std::vector<float, RTAllocator<float>> steps_;
};
