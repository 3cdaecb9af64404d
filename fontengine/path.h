// The receiver of an outline.
//
// Both scalers deliver outlines as calls of this interface, in device space: Begin,
// then for each contour MoveTo, lines and curves, Close; End after the last one.
// Everything that takes an outline implements it: a client's callbacks, the shape
// sweep, the recorder and the scan converter of Type 1 glyphs.
#pragma once

#include "support/fixed.h"

class FEPathProcs {
public:
    virtual void Begin() {}
    virtual void MoveTo(FixedPoint to) = 0;
    virtual void LineTo(FixedPoint to) = 0;
    // A cubic curve. `from` is the current point.
    virtual void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) = 0;
    virtual void Close() = 0;
    virtual void End() {}

protected:
    ~FEPathProcs() = default;
};

// For glyphs that are only run, not drawn.
class FENoPath final : public FEPathProcs {
    void MoveTo(FixedPoint) override {}
    void LineTo(FixedPoint) override {}
    void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
    void Close() override {}
};
