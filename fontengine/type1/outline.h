// Records an outline.
//
// The program of a glyph may fail halfway, so the client gets the outline only when it is complete.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/path.h"
#include "fontengine/type1/orientation.h"
#include "support/memory.h"

#include <vector>

class FEOutline final : public FEPathProcs {
public:
    // Starts an empty outline. `orient` is applied to all points that are recorded.
    void Start(const FEOrientation& orient) {
        elements_.clear();
        orient_ = orient;
        offset_ = {};
    }
    // Sets an offset for all points that are recorded from now on. This moves the accent of an accented
    // glyph.
    void SetOffset(FixedPoint offset) { offset_ = offset; }

    void MoveTo(FixedPoint to) override { Add({kMove, {to}}); }
    void LineTo(FixedPoint to) override { Add({kLine, {to}}); }
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override {
        Add({kCurve, {from, control1, control2, to}});
    }
    void Close() override { Add({kClose, {}}); }

    // Sends the outline to `path`, and returns the bounding box of all its points.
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
