// Converts an outline to the shape of all pixels that it touches.
//
// Nothing is hinted, and nothing vanishes, however thin: a pixel belongs to the shape as soon
// as the outline or its inside reaches into it.
// Internal to fontengine.
#pragma once

#include "fontengine/path.h"
#include "fontengine/run_shape.h"

#include <vector>

class FEPathSweep final : public FEPathProcs {
public:
    explicit FEPathSweep(Fixed flatness) : flatness_(flatness) {}

    void MoveTo(FixedPoint to) override;
    void LineTo(FixedPoint to) override;
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override;
    void Close() override;

    // kFEDone, kFENoShapeRoom, or kFEBadPath when a contour was left open. The bounds are in
    // whole pixels.
    int Sweep(FERunShape* shape, FixedRect* bounds);

private:
    struct FEScanSeg;
    struct Span;

    void Add(FixedPoint from, FixedPoint to);
    static Span SpanIn(const FEScanSeg& segment, int row);

    struct FEScanSeg {
        FixedPoint bottom, top; // bottom.v < top.v: rows are swept in rising order
        int direction;          // 1 when the outline runs upwards here, else -1
    };
    // The columns that a segment touches in one row.
    struct Span {
        int first, last;
        int start;    // where a run that begins with this segment starts
        int crossing; // row boundaries that the segment crosses, signed by its direction
    };

    Fixed flatness_;
    std::vector<FEScanSeg> segments_;
    bool open_ = false;
    FixedPoint start_ = {}, current_ = {};
};
