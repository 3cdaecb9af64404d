// The segments of a painted path, as the display list keeps them.
#pragma once

#include "content/machine.h"

#include <cstring>

// One path construction operator, with as many points as it has.
struct PDPathSegment {
    PDOperator code;
    int count;
    FixedPoint points[3]; // of re: a corner and the size
};

//     for (PDPathReader reader(path); reader.Next();) Use(reader.segment);
class PDPathReader {
public:
    explicit PDPathReader(const PDPathRec* path) : next_(path->Segments()), end_(next_ + path->length) {}

    bool Next() {
        if (next_ >= end_) return false;
        memcpy(&segment.code, next_, sizeof segment.code);
        segment.count = PointsOf(segment.code);
        next_ += sizeof segment.code;
        memcpy(segment.points, next_, size_t(segment.count) * sizeof(FixedPoint));
        next_ += size_t(segment.count) * sizeof(FixedPoint);
        return true;
    }

    PDPathSegment segment;

private:
    static int PointsOf(PDOperator code) {
        switch (code) {
        case op::ClosePath: return 0;
        case op::MoveTo:
        case op::LineTo: return 1;
        case op::CurveTo: return 3;
        default: return 2; // v y re
        }
    }

    const uint8_t *next_, *end_;
};

// Whether a path is one upright rectangle in user space, closed.
bool PDDrawPathIsRect(const PDPathRec* path, FixedRect* rect);

// Calls the procedure for each segment, with null for the points that it doesn't have, until it
// returns false; then the machine's stopRequested is set.
using PDPathSegmentProc = RTBool (*)(PDContentMachine* machine, PDOperator code, const FixedPoint* p1,
                                     const FixedPoint* p2, const FixedPoint* p3, RTWord clientData);
void PDPathEnumSegments(PDContentMachine* machine, const PDPathRec* path, PDPathSegmentProc procedure,
                        RTWord clientData);
