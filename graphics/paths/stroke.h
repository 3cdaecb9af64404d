// Lines with a width: joins, caps, dashes and adjustment to whole pixels.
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

    double width = 1; // user space, as the dashes
    Join join = Join::Miter;
    Cap cap = Cap::Butt;
    bool adjust = true;
    double miterLimit = 10;
    double dashPhase = 0;
    int dashCount = 0; // 0: a solid line
    float dashes[kMaxDashes] = {};
};

// Makes the outlines of stroked paths. Its memory is used again for the next one.
class Stroker {
public:
    explicit Stroker(const DRWMemObj* memory);

    // `matrix` is the one from user space; it decides about the pen. Parts that can't be seen in
    // the box may be left out. The path's points are moved when lines are adjusted.
    const Outlines& Stroke(Path& path, const Matrix& matrix, const LineStyle& style, const Box& visible);

    CancelCheck cancel; // counts the points

private:
    static constexpr int64_t kStep = 10; // nanoseconds for one of several steps to a point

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

    // In dashes.cpp.
    void PrepareDashes(const Matrix& matrix);
    void Dashed(const Vector<Point>& line, bool closed);
    struct Part { // of a segment, as fractions of it
        double first, last;
    };
    Part SeenPart(Point from, Point along) const;
    bool IsTooFine(Point along, double length, Part seen) const;
    void DashSegment(Point from, Point along, double length, Part seen);
    bool IsDash() const { return dash_ % 2 == 0; } // or a gap
    void Extend(Point p);
    void EndDash();
    void SkipUnseen(double length);
    void SkipDashes(double length);
    void NextDash();

    Outlines outlines_;
    LineStyle style_;
    bool round_ = true; // the pen is a circle on the device, no mapping is needed
    Matrix toDevice_, fromDevice_;
    double radius_ = 0;       // of the pen
    double deviceRadius_ = 0; // the same in pixels
    double arcStep_ = 0;      // angle between two points of an arc
    Box visible_ = {};        // on the device, with room for the pen around it
    Vector<Point> flat_;      // a subpath without curves
    Vector<Point> line_;      // the same in pen space
    Vector<Segment> segments_;

    Matrix toUser_;        // lengths in pen space to those of the dashes
    double pattern_ = 0;   // length of the whole pattern; 0: no dashes
    int dash_ = 0;         // the present dash or gap
    double left_ = 0;      // what is left of it
    Point direction_ = {}; // of the present segment
    Vector<Point> piece_;  // the present dash, as far as it has come
    // On a closed line a dash that continues past the beginning is one dash, drawn at the end.
    bool keepFirst_ = false;
    Vector<Point> firstPiece_;
};

// Lengths and directions.
inline double Length(Point p) { return std::sqrt(p.x * p.x + p.y * p.y); }

// Nearer points, in parts of the pen's radius, have no direction.
inline constexpr double kSamePoint = 1e-4;

} // namespace graphics
