// The interface that receives an outline.
//
// Both scalers deliver outlines in device space by calling this interface. They call Begin first, and End
// after the last contour. For each contour, they call MoveTo, then LineTo or CurveTo for each line or curve,
// and then Close.
#pragma once

#include "support/fixed.h"

class FEPathProcs {
public:
    virtual void Begin() {}
    virtual void MoveTo(FixedPoint to) = 0;
    virtual void LineTo(FixedPoint to) = 0;
    // Adds a cubic curve from `from`, which is the current point, to `to`.
    virtual void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) = 0;
    virtual void Close() = 0;
    virtual void End() {}

protected:
    ~FEPathProcs() = default;
};

// Ignores the outline. Used to run the program of a glyph without drawing it.
class FENoPath final : public FEPathProcs {
    void MoveTo(FixedPoint) override {}
    void LineTo(FixedPoint) override {}
    void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
    void Close() override {}
};
