// Reads the segments of a path from the display list.
#pragma once

#include "content/compile/records.h"
#include "content/operators.h"

#include <cstring>

struct PDPathSegment {
    PDOperator code;
    int count;
    DoublePoint points[3]; // of `re`: a corner, and the width and height
};

// Reads the segments of a path one after the other:
//
//     for (PDPathReader reader(path); reader.Next();) Use(reader.segment);
class PDPathReader {
public:
    explicit PDPathReader(const PDPathRec* path) : next_(path->Segments()), end_(next_ + path->length) {}

    bool Next() {
        if (next_ >= end_) return false;
        memcpy(&segment.code, next_, sizeof segment.code);
        segment.count = PointsOf(segment.code);
        next_ += sizeof segment.code;
        memcpy(static_cast<void*>(segment.points), next_, size_t(segment.count) * sizeof(DoublePoint));
        next_ += size_t(segment.count) * sizeof(DoublePoint);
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
