#include "content/draw/line_width.h"

#include "content/device_matrix.h"
#include "content/draw/path_record.h"
#include "content/path_reader.h"

namespace {

constexpr double kWholeLine = 1, kFineLine = 0.5, kFaintLine = 0.25; // pixels

// The size of a path in pixels. Curves are replaced by the lines between their control points.
class Shape {
public:
    Shape(const DoubleMatrix& matrix, const PDPathRec* path) {
        for (PDPathReader reader(path); reader.Next();) {
            const PDPathSegment& segment = reader.segment;
            const DoublePoint* p = segment.points;
            if (segment.code == op::MoveTo || segment.code == op::Rectangle) {
                GoTo(start_);
                start_ = last_ = matrix(p[0]);
            }
            if (segment.code == op::Rectangle) {
                const DoublePoint opposite = p[0] + p[1];
                for (DoublePoint corner : {p[0], {opposite.h, p[0].v}, opposite, {p[0].h, opposite.v}})
                    Add(matrix(corner));
            } else {
                for (int i = 0; i < segment.count; i++) Add(matrix(p[i]));
            }
        }
        GoTo(start_);
    }

    double Longer() const { return std::max(high_.h - low_.h, high_.v - low_.v); }
    double Shorter() const { return std::min(high_.h - low_.h, high_.v - low_.v); }
    // Returns the average thickness: the area, divided by half the length of the outline. The area is the
    // sum of the triangles between each edge and the start of its subpath, all counted as positive. So the
    // area may be too large, but is never too small, even if the outline crosses itself.
    double Thickness() const { return length_ > 0 ? twiceArea_ / length_ : 0; }

private:
    void Add(DoublePoint point) {
        low_ = {std::min(low_.h, point.h), std::min(low_.v, point.v)};
        high_ = {std::max(high_.h, point.h), std::max(high_.v, point.v)};
        GoTo(point);
    }
    void GoTo(DoublePoint to) {
        twiceArea_ +=
            std::abs((last_.h - start_.h) * (to.v - start_.v) - (last_.v - start_.v) * (to.h - start_.h));
        length_ += std::hypot(to.h - last_.h, to.v - last_.v);
        last_ = to;
    }

    DoublePoint start_, last_;
    DoublePoint low_ = {1e15, 1e15}, high_ = {-1e15, -1e15};
    double twiceArea_ = 0, length_ = 0;
};

} // namespace

double PDThicknessOf(PDContentMachine* machine, const PDPathRec* path) {
    return Shape(PDDeviceMatrixOf(machine->port), path).Thickness();
}

double PDThinnestStroke(PDContentMachine* machine, const PDPathRec* path) {
    constexpr double kNothing = 1.0 / 64, kLetter = 16; // pixels
    const PDDrawState& state = machine->State();
    const DoubleMatrix matrix = PDDeviceMatrixOf(machine->port);
    const double width =
        FixedToDouble(state.lineWidth) * std::sqrt(std::abs(matrix.a * matrix.d - matrix.b * matrix.c));
    if (width >= kWholeLine) return kWholeLine;

    const Shape shape(matrix, path);
    // Some printer drivers draw each line, or each letter, as a shape that is filled and then stroked. The
    // stroke must not make it much thicker. But the stroke must remain visible, because other shapes, such as
    // arrows, have parts that are only a line.
    const bool isFilled = (path->isOutline || path->flags & (kPathFill | kPathEOFill)) &&
                          state.seeThrough.Shapes() == PDSeeThrough::Paint::Solid;
    if (isFilled && shape.Thickness() > kNothing && PDStrokesLikeFill(state))
        return std::max(kFineLine - shape.Thickness(), kFaintLine);

    // Only the lines of tiny letters may be thinner than a pixel. These lines never are:
    // - Lines of width 0. By definition, this is the thinnest line that the device can draw.
    // - White lines. They often erase parts of other lines, and must cover them completely.
    // - Lines of paths that are too large for a tiny letter.
    // - Paths without a length. They are dots, usually of a dotted line.
    if (state.lineWidth == 0 || PDColorIsWhite(state.strokeColor) || shape.Longer() > kLetter ||
        shape.Longer() < kNothing)
        return kWholeLine;
    // Boxes are not letters, but cells of a table or bars of a chart. Small ones must not look paler than the
    // larger ones beside them.
    constexpr double kBox = 3; // pixels
    DoubleBox box;
    if (shape.Shorter() >= kBox && PDDrawPathIsRect(path, &box)) return kWholeLine;
    // Horizontal and vertical lines are aligned with the pixels, unless they are very short and have caps.
    constexpr int16_t kButtCap = 0;
    constexpr double kShort = 5; // pixels
    const bool isAligned =
        shape.Shorter() < kNothing && (state.lineCap == kButtCap || shape.Longer() >= kShort);
    return isAligned ? kWholeLine : kFineLine;
}
