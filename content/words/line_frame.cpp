#include "content/words/line_frame.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

// The sine of one degree. Lines with a smaller slant count as horizontal or vertical, because scans and
// rounded positions are not exact.
constexpr double kStraight = 0.0175;
// Coordinates are clamped to this value, so that their distance to any point of a usual page fits a Fixed.
constexpr double kFarthest = 29000;

Fixed ToFixed(double x) { return DoubleToFixed(std::clamp(x, -kFarthest, kFarthest)); }

} // namespace

PDLineFrame PDLineFrame::Along(double dx, double dy) {
    PDLineFrame frame = {dx, dy};
    const bool isFlat = std::abs(dx) >= std::abs(dy);
    frame.turn = isFlat ? (dx > 0 ? kUpright : kUpsideDown) : dy > 0 ? kUpwards : kDownwards;
    frame.isSlanted = std::min(std::abs(dx), std::abs(dy)) > kStraight;
    if (!frame.isSlanted) {
        frame.dx = isFlat ? (dx > 0 ? 1 : -1) : 0;
        frame.dy = isFlat ? 0 : dy > 0 ? 1 : -1;
    }
    return frame;
}

PDLineFrame PDLineFrame::Turned(PDTurn by) const {
    PDLineFrame frame = *this;
    for (int quarter = 0; quarter < by; quarter++)
        std::tie(frame.dx, frame.dy) = std::pair(-frame.dy, frame.dx);
    frame.turn = PDTurn((turn + by) % 4);
    return frame;
}

FixedQuad PDLineFrame::ToPage(double start, double end, double bottom, double top) const {
    auto point = [this](double along, double across) {
        return FixedPoint{ToFixed(along * dx - across * dy), ToFixed(along * dy + across * dx)};
    };
    return {point(start, top), point(end, top), point(start, bottom), point(end, bottom)};
}

FixedRect PDLineFrame::BoxOf(const FixedQuad& area) const {
    FixedQuad placed;
    for (FixedPoint FixedQuad::*corner :
         {&FixedQuad::topLeft, &FixedQuad::topRight, &FixedQuad::bottomLeft, &FixedQuad::bottomRight}) {
        const double x = FixedToDouble((area.*corner).h), y = FixedToDouble((area.*corner).v);
        placed.*corner = {ToFixed(AlongOf(x, y)), ToFixed(AcrossOf(x, y))};
    }
    FixedRect box;
    FixedQuadToEnclosingRect(&placed, &box);
    return box;
}
