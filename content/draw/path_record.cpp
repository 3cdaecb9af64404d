/*
 * Walks the segments of a path with PDPathReader, either to recognize a rectangle or to hand them
 * to a client. PDDrawPathIsRect accepts a single rectangle segment, or lines whose corners pass
 * GoRoundARectangle. Coordinates are compared exactly, before any matrix is applied.
 */
#include "content/draw/path_record.h"

namespace {

bool IsClosed(const PDPathRec* path) { return path->flags & kPathClose; }

// Returns whether four points are the corners of an upright rectangle, in either direction.
bool GoRoundARectangle(const DoublePoint* p) {
    // If the first two corners are equal, both flags are false and the path is refused. The
    // corners 1 1, 4 1, 4 3, 1 3 go across first.
    const bool across = p[1].v == p[0].v && p[1].h != p[0].h;
    const bool down = p[1].h == p[0].h && p[1].v != p[0].v;
    if (across) return p[2].h == p[1].h && p[2].v != p[1].v && p[3].v == p[2].v && p[3].h == p[0].h;
    return down && p[2].v == p[1].v && p[2].h != p[1].h && p[3].h == p[2].h && p[3].v == p[0].v;
}

} // namespace

bool PDDrawPathIsRect(const PDPathRec* path, DoubleBox* rect) {
    PDPathReader reader(path);
    if (!reader.Next()) return false;
    const DoublePoint first = reader.segment.points[0];
    if (reader.segment.code == op::Rectangle) {
        *rect = DoubleBox::Around(first, first + reader.segment.points[1]);
        // One ClosePath may follow, but a further subpath would make the path more than this
        // rectangle.
        return !reader.Next() || (reader.segment.code == op::ClosePath && !reader.Next());
    }
    if (reader.segment.code != op::MoveTo) return false;

    // A fifth point may lead back to the first corner, instead of closing the path.
    DoublePoint corners[5] = {first};
    int count = 1;
    bool closed = IsClosed(path);
    while (reader.Next()) {
        if (reader.segment.code == op::ClosePath) {
            closed = true;
            if (reader.Next()) return false;
            break;
        }
        // A sixth point is refused here, before it could be written behind the end of `corners`.
        if (reader.segment.code != op::LineTo || count == 5) return false;
        corners[count++] = reader.segment.points[0];
    }
    // Four corners need a close. Five do not, if the last one repeats the first.
    const bool isBack = count == 5 && corners[4] == first;
    if (!isBack && !(count == 4 && closed)) return false;
    *rect = DoubleBox::Around(corners[0], corners[2]);
    return GoRoundARectangle(corners);
}

void PDPathEnumSegments(PDContentMachine* machine, const PDPathRec* path, PDPathSegmentProc procedure,
                        RTWord clientData) {
    machine->stopRequested = false;
    for (PDPathReader reader(path); reader.Next() && !machine->stopRequested;) {
        const PDPathSegment& segment = reader.segment;
        FixedPoint points[3];
        std::transform(segment.points, segment.points + segment.count, points, [](DoublePoint p) {
            return FixedPoint{NearestFixed(p.h), NearestFixed(p.v)};
        });
        // The pointers lead into the local `points`, so they are valid only during the call. For a
        // rectangle, the second point is its size, not a corner.
        auto point = [&](int index) { return index < segment.count ? &points[index] : nullptr; };
        machine->stopRequested = !procedure(machine, segment.code, point(0), point(1), point(2), clientData);
    }
}
