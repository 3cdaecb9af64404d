// How much of each pixel an outline covers, by area.
//
// Gray text is made from outlines as they were designed. Hints align stems to whole pixels; with
// anti-aliasing that gains nothing, and makes one font a tenth lighter than the next.
// Internal to fonts.
#pragma once

#include "fontengine/path.h"
#include "support/memory.h"

#include <span>
#include <vector>

// In pixels.
struct FSPoint {
    float x, y;
};
struct FSEdge {
    FSPoint from, to;
};

// Transforms an outline and flattens it into straight edges.
class FSPolygon final : public FEPathProcs {
public:
    // `matrix` leads from ems to pixels; an em of the outline has `units`.
    void Start(const FixedMatrix& matrix, int units);

    void MoveTo(FixedPoint to) override;
    void LineTo(FixedPoint to) override;
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override;
    void Close() override;
    void End() override { Close(); }

    std::span<const FSEdge> Edges() const { return edges_; } // without level ones

private:
    FSPoint Place(FixedPoint point) const;
    void EdgeTo(FSPoint to);

    float a_ = 0, b_ = 0, c_ = 0, d_ = 0;
    FSPoint start_ = {}, current_ = {};
    std::vector<FSEdge, RTAllocator<FSEdge>> edges_;
};

// A box of pixels into which the edges of closed outlines are drawn. They may reach beyond it.
class FSCoverage {
public:
    void Start(int width, int height);
    void Add(FSEdge edge); // counted from the corner of the first pixel

    // Each pixel gets the level for the part of it that is covered: the first for none, the last for
    // all of it.
    void Paint(std::span<const uint8_t> levels, uint8_t* rows, int rowBytes) const;

private:
    void AddInside(FSEdge edge);

    int width_ = 0, height_ = 0;
    // How much more of a pixel is covered than of the one before it. Rows have two to spare.
    std::vector<float, RTAllocator<float>> steps_;
};
