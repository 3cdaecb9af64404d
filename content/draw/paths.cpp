// Draws paths: fills and strokes them, or makes them the clip.
#include "content/device_matrix.h"
#include "content/draw/colors.h"
#include "content/draw/culling.h"
#include "content/draw/line_width.h"
#include "content/draw/operators.h"
#include "content/draw/path_record.h"
#include "content/draw/port_state.h"

namespace {

constexpr uint16_t kClips = kPathClip | kPathEOClip;
constexpr uint16_t kFills = kPathFill | kPathEOFill;

// Lines and shapes that are mostly transparent are drawn with at least this opacity. Such a shape is replaced
// by its outline, which would hardly be visible in the same pale color. The points in a chart are often so
// transparent that a single one would hardly be visible, either.
constexpr Fixed kLeastOpacity = kFixedHalf;

void ReplayRectangle(DRWPort* port, DoublePoint corner, DoublePoint size) {
    const DoublePoint opposite = corner + size;
    DRWMoveTo(port, corner);
    DRWLineTo(port, {opposite.h, corner.v});
    DRWLineTo(port, opposite);
    DRWLineTo(port, {corner.h, opposite.v});
    DRWClosePath(port);
}

// Sets the current path of the port to a path from the display list. If the client cancels in the meantime,
// the port's path is left empty.
void PDDrawReplayPath(PDContentMachine* machine, const PDPathRec* path) {
    constexpr uint32_t kSegmentsBetweenPolls = 4096;
    machine->tools->work.Spend(PDWorkLimit::OfPath(path->length));
    DRWPort* port = machine->port;
    DRWNewPath(port);
    uint32_t count = 0;
    for (PDPathReader reader(path); reader.Next();) {
        if (++count % kSegmentsBetweenPolls == 0 && PDContentMachinePollCancel(machine, false))
            return DRWNewPath(port);
        const DoublePoint* p = reader.segment.points;
        switch (reader.segment.code) {
        case op::MoveTo: DRWMoveTo(port, p[0]); break;
        case op::LineTo: DRWLineTo(port, p[0]); break;
        case op::CurveTo: DRWCurveTo(port, p[0], p[1], p[2]); break;
        case op::CurveToV: DRWCurveToV(port, p[0], p[1]); break;
        case op::CurveToY: DRWCurveTo(port, p[0], p[1], p[1]); break;
        case op::Rectangle: ReplayRectangle(port, p[0], p[1]); break;
        case op::ClosePath: DRWClosePath(port); break;
        }
    }
    if (path->flags & kPathClose) DRWClosePath(port);
}

// The pixels that a box covers in one direction, across or down. A thin rule gets the same number of pixels
// wherever it is. The edges of larger boxes are rounded, so that adjoining boxes have no gap and do not
// overlap.
struct Side {
    int16_t from, to;
};
Side Align(double low, double high) {
    constexpr double kRule = 3, kRounding = 1.0 / 64;
    const double from = std::floor(low + 0.5), size = high - low;
    const double to = size < kRule ? std::ceil(from + size - kRounding) : std::floor(high + 0.5);
    return {PDToPixel(from), PDToPixel(std::max(to, from + 1))};
}

void FillPixels(DRWPort* port, Side across, Side down) {
    const DRWFillRecord fill = {0, 0x8000, 0x8000, 2, across.from, down.to, across.to, down.from, 16};
    DRWCacheFill(port, &fill);
}

// Fills the path directly on the pixels if it is an upright rectangle. Otherwise returns false.
bool PDDrawFastFillRect(PDContentMachine* machine, const PDPathRec* path) {
    DoubleBox rect;
    if (machine->portType != 0 || !PDDrawPathIsRect(path, &rect)) return false;
    const DoubleMatrix matrix = PDDeviceMatrixOf(machine->port);
    if (!matrix.IsUpright()) return false;
    const DoubleBox box = matrix.Around(rect);
    FillPixels(machine->port, Align(box.left, box.right), Align(box.bottom, box.top));
    return true;
}

bool IsClosedLine(const PDPathRec* path, DoublePoint* from, DoublePoint* to) {
    PDPathReader reader(path);
    const auto nextIs = [&](PDOperator code, DoublePoint* point) {
        if (!reader.Next() || reader.segment.code != code) return false;
        if (point) *point = reader.segment.points[0];
        return true;
    };
    return nextIs(op::MoveTo, from) && nextIs(op::LineTo, to) && nextIs(op::ClosePath, nullptr) &&
           !reader.Next();
}

Side Rounded(double low, double high) {
    const double from = std::floor(low + 0.5);
    return {PDToPixel(from), PDToPixel(std::max(std::floor(high + 0.5), from + 1))};
}

// Strokes the path directly on the pixels if it is a horizontal or vertical line, closed and without dashes.
// Otherwise returns false. Also returns false for round joins, because the ends of a closed line are joins.
bool PDDrawFastStrokeLine(PDContentMachine* machine, const PDPathRec* path) {
    constexpr int16_t kButtCap = 0, kRoundJoin = 1;
    const PDDrawState& state = machine->State();
    DoublePoint from, to;
    if (machine->portType != 0 || state.lineCap != kButtCap || state.lineJoin == kRoundJoin ||
        state.dashCount != 0 || !IsClosedLine(path, &from, &to))
        return false;
    const bool isVertical = from.h == to.h, isHorizontal = from.v == to.v;
    const DoubleMatrix matrix = PDDeviceMatrixOf(machine->port);
    if (isVertical == isHorizontal || !matrix.IsUpright()) return false;
    const double half = FixedToDouble(state.lineWidth) / 2;
    const double dx = isVertical ? half : 0, dy = isHorizontal ? half : 0;
    const DoubleBox box = matrix.Around({from.h - dx, from.v - dy, to.h + dx, to.v + dy});
    FillPixels(machine->port, Rounded(box.left, box.right), Rounded(box.bottom, box.top));
    return true;
}

bool CoversUpdateArea(PDContentMachine* machine, const PDPathRec* path) {
    DoubleBox rect;
    const DoubleMatrix& ctm = machine->State().ctm;
    if (!PDDrawPathIsRect(path, &rect) || !ctm.IsUpright()) return false;
    const DoubleBox box = ctm.Around(rect);
    const Rect16& area = machine->updateRect;
    return area.left >= box.left && area.right <= box.right && area.bottom >= box.bottom &&
           area.top <= box.top;
}

// Draws an outline instead of a path that is mostly transparent, and nothing instead of an invisible one.
// Returns false if the path must be painted normally.
bool StandIn(PDContentMachine* machine, const PDPathRec* path, bool fills) {
    const PDSeeThrough seeThrough = machine->State().seeThrough;
    const PDSeeThrough::Paint paint = fills ? seeThrough.Shapes() : seeThrough.Lines();
    if (paint != PDSeeThrough::Paint::Hairline) return paint == PDSeeThrough::Paint::None;
    constexpr double kThin = 2;                                      // pixels
    if (fills && PDThicknessOf(machine, path) < kThin) return false; // its outline would be thicker
    PDDrawFlushErase(machine);
    const PDPortState state(machine->port);
    fills ? PDDrawSetFillColor(machine, kLeastOpacity) : PDDrawSetStrokeColor(machine, kLeastOpacity);
    DRWSetLineWidth(machine->port, 0);
    PDDrawReplayPath(machine, path);
    if (fills) DRWClosePath(machine->port);
    DRWStroke(machine->port);
    return true;
}

void Fill(PDContentMachine* machine, const PDPathRec* path) {
    if (StandIn(machine, path, true)) return;
    if (machine->pendingErase && CoversUpdateArea(machine, path)) machine->pendingErase.reset();
    PDDrawFlushErase(machine);
    const bool isFaint = machine->State().seeThrough.Shapes() == PDSeeThrough::Paint::Hairline;
    PDDrawSetFillColor(machine, isFaint ? kLeastOpacity : 0);
    // The letters of a Type 3 font must be equally bold. If rectangles such as l were rounded to whole
    // pixels, they could be twice as thick as the other letters.
    const bool isGlyph = machine->State().inGlyph;
    if (!isGlyph && PDDrawFastFillRect(machine, path)) return;
    PDDrawReplayPath(machine, path);
    const auto fill =
        path->flags & kPathFill ? (isGlyph ? DRWFillFine : DRWFill) : (isGlyph ? DRWEOFillFine : DRWEOFill);
    fill(machine->port);
}

void Stroke(PDContentMachine* machine, const PDPathRec* path) {
    if (StandIn(machine, path, false)) return;
    PDDrawFlushErase(machine);
    PDDrawSetStrokeColor(machine);
    if (PDDrawFastStrokeLine(machine, path)) return;
    PDDrawReplayPath(machine, path);
    DRWStrokeFine(machine->port, DoubleToFixed(PDThinnestStroke(machine, path)));
}

void Clip(PDContentMachine* machine, const PDPathRec* path) {
    PDDrawState& state = machine->State();
    Rect16Intersect(&state.clipBox, &path->box, &state.clipBox);
    Rect16Intersect(&state.clipBounds, &path->box, &state.clipBounds);
    if (!machine->IsDrawing()) return;
    PDDrawFlushErase(machine);
    PDDrawReplayPath(machine, path);
    const auto clip = path->flags & kPathClip ? DRWClip : DRWEOClip;
    clip(machine->port);
}

// Returns the box of a path in device space, including the tips of sharp corners. The box in the path's
// record does not include them.
Rect16 BoxWithTips(const PDDrawState& state, const PDPathRec* path) {
    constexpr int16_t kMiterJoin = 0;
    const Rect16& box = path->box;
    if (!(path->flags & kPathStroke) || state.lineJoin != kMiterJoin) return box;
    const double length = FixedToDouble(state.lineWidth) / 2 * FixedToDouble(state.miterLimit);
    const double across = length * (std::abs(state.ctm.a) + std::abs(state.ctm.c)),
                 down = length * (std::abs(state.ctm.b) + std::abs(state.ctm.d));
    return {PDToPixel(std::floor(box.left - across)), PDToPixel(std::floor(box.bottom - down)),
            PDToPixel(std::ceil(box.right + across)), PDToPixel(std::ceil(box.top + down))};
}

void DrawPath(PDContentMachine* machine, PDOperator) {
    const int16_t element = machine->NextInt16();
    PDPathRec* path = machine->segment->At<PDPathRec>(uint16_t(element));
    if (machine->Does(PDWork::Boxes) && path->flags & (kPathPaints | kClips)) PDBoundsOfPath(machine, path);
    PDContentReportElement(machine, kElementPath, uint16_t(element));
    const bool clips = path->flags & kClips;
    if (machine->IsDrawing()) {
        if (machine->State().textClipPending) Raise(kContentClipPending);
        // The XObjects of a page can be drawn last. The elements on top of them are then drawn again.
        // PDDrawIsUpdated returns false for a path that need not be drawn again. It must not get the larger
        // box from BoxWithTips: a path beside an XObject could then be drawn again, too, and hide text that
        // was already drawn on top of the path.
        const bool isWanted = PDDrawIsVisible(machine, BoxWithTips(machine->State(), path)) &&
                              PDDrawIsUpdated(machine, path->box);
        if (!clips && !isWanted) return;
        if (path->flags & kFills) Fill(machine, path);
        if (path->flags & kPathStroke) Stroke(machine, path);
        machine->tools->work.Spend(0); // raises an error if the path was too much work
    }
    if (clips) Clip(machine, path);
}

} // namespace

void PDSetPathOperators() { PDContentSetExecute({{op::Path, DrawPath}}); }
