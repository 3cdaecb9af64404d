#include "content/draw/line_width.h"

#include "content/device_matrix.h"
#include "content/path_reader.h"

namespace {

constexpr double kWholeLine = 1, kFineLine = 0.5, kFaintLine = 0.25; // pixels
constexpr double kNothing = 1.0 / 64;                                // pixels; shorter lengths count as 0

// An edge of a path, in pixels.
struct Edge {
    DoublePoint start; // of the subpath
    DoublePoint from, to;
    bool isDrawn; // false for the edge that would close an open subpath
};

// Calls visit(edge) for each edge of a path. Curves are replaced by the lines between their control points.
template <class Visit> void EachEdge(const DoubleMatrix& matrix, const PDPathRec* path, Visit&& visit) {
    DoublePoint start, last;
    const auto go = [&](DoublePoint to, bool isDrawn = true) {
        visit(Edge{start, last, to, isDrawn});
        last = to;
    };
    for (PDPathReader reader(path); reader.Next();) {
        const PDPathSegment& segment = reader.segment;
        const DoublePoint* p = segment.points;
        if (segment.code == op::MoveTo || segment.code == op::Rectangle) {
            go(start, false);
            start = last = matrix(p[0]);
        }
        if (segment.code == op::Rectangle) {
            const DoublePoint opposite = p[0] + p[1];
            for (DoublePoint corner : {DoublePoint(opposite.h, p[0].v), opposite, {p[0].h, opposite.v}, p[0]})
                go(matrix(corner));
        } else if (segment.code == op::ClosePath) {
            go(start);
        } else if (segment.code != op::MoveTo) {
            for (int i = 0; i < segment.count; i++) go(matrix(p[i]));
        }
    }
    go(start, path->flags & kPathClose);
}

// Measures a path, in pixels. Also finds out whether all its lines are on the sides of its bounding box.
class Shape {
public:
    Shape(const DoubleMatrix& matrix, const PDPathRec* path) : matrix_(matrix), path_(path) {
        EachEdge(matrix, path, [this](const Edge& edge) {
            const DoublePoint start = edge.start, from = edge.from, to = edge.to;
            twiceArea_ +=
                std::abs((from.h - start.h) * (to.v - start.v) - (from.v - start.v) * (to.h - start.h));
            length_ += std::hypot(to.h - from.h, to.v - from.v);
            if (!edge.isDrawn) {
                isOpen_ = isOpen_ || std::hypot(to.h - from.h, to.v - from.v) > kNothing;
                return;
            }
            low_ = {std::min({low_.h, from.h, to.h}), std::min({low_.v, from.v, to.v})};
            high_ = {std::max({high_.h, from.h, to.h}), std::max({high_.v, from.v, to.v})};
        });
    }

    double Longer() const { return std::max(high_.h - low_.h, high_.v - low_.v); }
    double Shorter() const { return std::min(high_.h - low_.h, high_.v - low_.v); }
    // Returns the average thickness: the area, divided by half the length of the outline. The area is the
    // sum of the triangles between each edge and the start of its subpath, all counted as positive. So the
    // area may be too large, but is never too small, even if the outline crosses itself.
    double Thickness() const { return length_ > 0 ? twiceArea_ / length_ : 0; }
    bool IsOpen() const { return isOpen_; } // whether a subpath does not end where it started
    // Returns whether all edges are on the sides of the bounding box. This is true for boxes, corners, and
    // horizontal and vertical lines.
    bool IsFrame() const {
        const auto isSide = [](double from, double to, double low, double high) {
            return std::abs(from - to) < kNothing && std::min(from - low, high - from) < kNothing;
        };
        bool isFrame = true;
        EachEdge(matrix_, path_, [&](const Edge& edge) {
            const DoublePoint from = edge.from, to = edge.to;
            if (edge.isDrawn && !isSide(from.h, to.h, low_.h, high_.h) &&
                !isSide(from.v, to.v, low_.v, high_.v))
                isFrame = false;
        });
        return isFrame;
    }

private:
    DoubleMatrix matrix_; // from user space to pixels
    const PDPathRec* path_;
    DoublePoint low_ = {1e15, 1e15}, high_ = {-1e15, -1e15};
    double twiceArea_ = 0, length_ = 0;
    bool isOpen_ = false;
};

// Returns the length of the largest gap in a dashed line, or 0 if the line is solid.
double LargestGap(const PDDrawState& state) {
    // If the pattern has an odd number of lengths, dashes and gaps swap each time it repeats. So each length
    // is also used for a gap.
    const int step = state.dashCount % 2 == 0 ? 2 : 1;
    Fixed gap = 0;
    for (int i = step - 1; i < state.dashCount; i += step) gap = std::max(gap, state.dashArray[i]);
    return FixedToDouble(gap);
}

} // namespace

double PDThicknessOf(PDContentMachine* machine, const PDPathRec* path) {
    return Shape(PDDeviceMatrixOf(machine->port), path).Thickness();
}

double PDThinnestStroke(PDContentMachine* machine, const PDPathRec* path) {
    constexpr double kLetter = 16; // the largest path that may be a tiny letter, in pixels
    const PDDrawState& state = machine->State();
    const DoubleMatrix matrix = PDDeviceMatrixOf(machine->port);
    const double scale = std::sqrt(std::abs(matrix.a * matrix.d - matrix.b * matrix.c));
    if (FixedToDouble(state.lineWidth) * scale >= kWholeLine) return kWholeLine;

    const Shape shape(matrix, path);
    // Some printer drivers draw each line, or each letter, as a shape that is filled and then stroked. The
    // stroke must not make it much thicker. But the stroke must remain visible, because other shapes, such as
    // arrows, have parts that are only a line.
    const bool isFilled = (path->isOutline || path->flags & (kPathFill | kPathEOFill)) &&
                          state.seeThrough.Shapes() == PDSeeThrough::Paint::Solid;
    if (isFilled && shape.Thickness() > kNothing && PDStrokesLikeFill(state))
        return std::max(kFineLine - shape.Thickness(), kFaintLine);

    // Some drawings have tiny letters that consist of lines. Only these lines may be thinner than a pixel.
    // The following lines never are:
    // - Lines of width 0. By definition, this is the thinnest line that the device can draw.
    // - White lines. They often erase parts of other lines, and must cover them completely.
    // - Lines of paths that are too large for a tiny letter.
    // - Dashed lines. Their dashes would hardly be visible. Gaps of less than a pixel do not count, because
    //   the letters of some printer drivers have such gaps, which are closed by the caps of the dashes.
    // - Paths without a length. They are dots, usually of a dotted line.
    if (state.lineWidth == 0 || PDColorIsWhite(state.strokeColor) || shape.Longer() > kLetter ||
        LargestGap(state) * scale >= kWholeLine || shape.Longer() < kNothing)
        return kWholeLine;
    // Small boxes, corners, and horizontal and vertical lines are often check boxes, cells of a table, or
    // pieces of wires in a circuit diagram. These must not look paler than the larger ones beside them. Most
    // letters have slanted or curved lines, or lines in their middle, so such paths are taken for letters.
    if (!shape.IsFrame()) return kFineLine;
    // Many drawing programs draw letters such as L, C and E as open lines with round or square ends. Such
    // letters get fine lines. Parallel lines, such as the symbol of a capacitor, are not taken for letters.
    // Their Thickness is 0.
    constexpr int16_t kButtCap = 0;
    const bool hasCaps = state.lineCap != kButtCap;
    if (hasCaps && shape.IsOpen() && shape.Thickness() > kNothing) return kFineLine;
    // DRAWLIB moves lines to whole pixels, so that they look sharp, but not the lines of a very small box or
    // corner. If those were a whole pixel wide, they would look blurred and too thick. A single short line is
    // moved only if it has no caps.
    constexpr double kShort = 5; // pixels
    const bool isAligned = shape.Longer() >= kShort || (shape.Shorter() < kNothing && !hasCaps);
    return isAligned ? kWholeLine : kFineLine;
}
