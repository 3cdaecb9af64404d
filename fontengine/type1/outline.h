// A recorded outline.
//
// A glyph's program may fail half-way, so its outline is kept here until it is complete and
// then handed to the client.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/path.h"
#include "fontengine/type1/orientation.h"
#include "support/memory.h"

#include <vector>

class FEOutline final : public FEPathProcs {
public:
    // Empty, for points that are yet to be oriented.
    void Start(const FEOrientation& orient) {
        elements_.clear();
        orient_ = orient;
        offset_ = {};
    }
    // What follows is moved by a vector; the parts of an accented glyph are recorded so.
    void SetOffset(FixedPoint offset) { offset_ = offset; }

    void MoveTo(FixedPoint to) override { Add({kMove, {to}}); }
    void LineTo(FixedPoint to) override { Add({kLine, {to}}); }
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override {
        Add({kCurve, {from, control1, control2, to}});
    }
    void Close() override { Add({kClose, {}}); }

    // Draws it, and returns the box of all its points.
    FixedRect Replay(FEPathProcs& path) const;

private:
    enum Kind : uint8_t { kMove, kLine, kCurve, kClose };
    struct Element {
        Kind kind;
        FixedPoint points[4];
    };
    void Add(Element element);

    FEOrientation orient_;
    FixedPoint offset_ = {};
    std::vector<Element, RTAllocator<Element>> elements_;
};
