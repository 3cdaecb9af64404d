// Converts an outline to the shape of all pixels that it touches.
//
// Hints are not applied. A pixel belongs to the shape if the outline or its inside reaches into it.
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

    // Closes the last contour, and stores the shape and its bounds, which are in whole pixels. Returns
    // kFEDone, kFENoShapeRoom if the shape is too large or too complex, or kFEBadPath if the inside of the
    // outline is undefined.
    int Sweep(FERunShape* shape, FixedRect* bounds);

private:
    struct FEScanSeg;
    struct Span;

    void Add(FixedPoint from, FixedPoint to);
    static Span SpanIn(const FEScanSeg& segment, int row);

    struct FEScanSeg {
        FixedPoint bottom, top; // `bottom` has the smaller v, because rows are visited in ascending order
        int direction;          // 1 if the outline goes from `bottom` to `top`, otherwise -1
    };
    // The columns that a segment touches in one row.
    struct Span {
        int first, last;
        int start;    // first column of a run that begins with this segment
        int crossing; // number of row boundaries that the segment crosses, times its direction
    };

    Fixed flatness_;
    std::vector<FEScanSeg> segments_;
    bool open_ = false;
    FixedPoint start_ = {}, current_ = {};
};
