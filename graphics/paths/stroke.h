// Converts the strokes of paths to outlines, with joins, caps, dashes and adjustment to whole pixels.
// Internal to graphics.
#pragma once

#include "graphics/paths/outlines.h"
#include "graphics/paths/path.h"
#include "graphics/paths/pen.h"

namespace graphics {

enum class Join : uint8_t { Miter, Round, Bevel };
enum class Cap : uint8_t { Butt, Round, Square };

struct LineStyle {
    static constexpr int kMaxDashes = 32;

    double width = 1; // in user space, like `dashes`
    Join join = Join::Miter;
    Cap cap = Cap::Butt;
    bool adjust = true;
    double miterLimit = 10;
    double dashPhase = 0;
    int dashCount = 0; // 0 for a solid line
    float dashes[kMaxDashes] = {};
};

// Calculates the outlines of stroked paths. Keeps its buffers for the next path.
class Stroker {
public:
    explicit Stroker(const DRWMemObj* memory);

    // Returns the outlines of the stroked path, which are valid until the next call. `matrix` maps user space
    // to the device. Lines are at least `thinnest` pixels wide. Parts outside `visible` may be missing. If
    // style.adjust is true, this function can move the points of `path`.
    const Outlines& Stroke(Path& path, const Matrix& matrix, const LineStyle& style, double thinnest,
                           const Box& visible);

    CancelCheck cancel; // counts the time for processing the points

private:
    // The estimated time for one step in the processing of a point, in nanoseconds. Such a step measures a
    // segment of the line, for example, or adds a point to the outline.
    static constexpr int64_t kStep = 10;

    struct Segment {
        Point direction;
        double length;
    };

    void Prepare(const Matrix& matrix, const Pen& pen, const Box& visible);
    void Subpath(bool closed);
    void ShortenUnseenRuns();
    void Measure(const Vector<Point>& line, bool closed);
    void Solid(const Vector<Point>& line, bool closed);
    void Corner(Point at, const Segment& in, const Segment& out);
    void End(Point at, Point direction);
    void Dot(Point at, Point direction);
    void Arc(Point at, Point from, Point to);
    void Emit(Point p) {
        cancel.Count(kStep);
        outlines_.Add(round_ ? p : toDevice_(p));
    }

    // The functions from here to NextDash are in dashes.cpp.
    void PrepareDashes(const Matrix& matrix);
    void Dashed(const Vector<Point>& line, bool closed);
    struct Part { // a part of a segment; 0 is the start of the segment, 1 its end
        double first, last;
    };
    Part SeenPart(Point from, Point along) const;
    bool IsTooFine(Point along, double length, Part seen) const;
    void DashSegment(Point from, Point along, double length, Part seen);
    bool IsDash() const { return dash_ % 2 == 0; } // otherwise dash_ is a gap
    void Extend(Point p);
    void EndDash();
    void SkipUnseen(double length);
    void SkipDashes(double length);
    void NextDash();

    Outlines outlines_;
    LineStyle style_;
    bool round_ = true; // whether the pen is a circle on the device; then pen space is device space
    // The matrices from pen space, where the pen is a circle, to device space and back.
    Matrix toDevice_, fromDevice_;
    double radius_ = 0;       // radius of the pen, in pen space
    double deviceRadius_ = 0; // largest radius of the pen, in pixels
    double arcStep_ = 0;      // angle between two points of an arc
    Box visible_ = {};        // `visible` of Stroke(), enlarged by the reach of the pen
    Vector<Point> flat_;      // the current subpath on the device, with lines instead of curves
    Vector<Point> line_;      // the current subpath in pen space
    Vector<Segment> segments_;

    Matrix toUser_;        // maps lengths and directions, but not positions, from pen space to user space
    double pattern_ = 0;   // length of the dash pattern, or 0 for a solid line
    int dash_ = 0;         // even while a dash is drawn, odd in a gap
    double remaining_ = 0; // remaining length of the current dash or gap
    Point direction_ = {}; // direction of the current segment
    Vector<Point> piece_;  // the points of the current dash so far
    // If a closed line begins inside a dash, the first piece of the dash is kept here, and drawn together
    // with the end of the line.
    bool keepFirst_ = false;
    Vector<Point> firstPiece_;
};

inline double Length(Point p) { return std::sqrt(p.x * p.x + p.y * p.y); }

// Points that are closer than this count as one point. The unit is the pen's radius.
inline constexpr double kSamePoint = 1e-4;

} // namespace graphics
