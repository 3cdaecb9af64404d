// Painted paths: filled, stroked, and made into clips.
#include "content/device_matrix.h"
#include "content/draw/colors.h"
#include "content/draw/culling.h"
#include "content/draw/operators.h"
#include "content/draw/path_record.h"
#include "content/draw/port_state.h"

namespace {

constexpr uint16_t kClips = kPathClip | kPathEOClip;
constexpr uint16_t kFills = kPathFill | kPathEOFill;

// --- Onto the port ---------------------------------------------------------------------

void ReplayRectangle(DRWPort* port, FixedPoint corner, FixedPoint size) {
    const Fixed right = FixedAdd(corner.h, size.h), top = FixedAdd(corner.v, size.v);
    const FixedPoint corners[] = {corner, {right, corner.v}, {right, top}, {corner.h, top}};
    DRWMoveTo(port, &corners[0]);
    for (int i = 1; i < 4; i++) DRWLineTo(port, &corners[i]);
    DRWClosePath(port);
}

// The port's path stays empty when the run is canceled meanwhile.
void PDDrawReplayPath(PDContentMachine* machine, const PDPathRec* path) {
    constexpr uint32_t kSegmentsBetweenPolls = 4096;
    DRWPort* port = machine->port;
    DRWNewPath(port);
    uint32_t count = 0;
    for (PDPathReader reader(path); reader.Next();) {
        if (++count % kSegmentsBetweenPolls == 0 && PDContentMachinePollCancel(machine, false))
            return DRWNewPath(port);
        const FixedPoint* p = reader.segment.points;
        switch (reader.segment.code) {
        case op::MoveTo: DRWMoveTo(port, &p[0]); break;
        case op::LineTo: DRWLineTo(port, &p[0]); break;
        case op::CurveTo: DRWCurveTo(port, &p[0], &p[1], &p[2]); break;
        case op::CurveToV: DRWCurveToV(port, &p[0], &p[1]); break;
        case op::CurveToY: DRWCurveTo(port, &p[0], &p[1], &p[1]); break;
        case op::Rectangle: ReplayRectangle(port, p[0], p[1]); break;
        case op::ClosePath: DRWClosePath(port); break;
        }
    }
    if (path->flags & kPathClose) DRWClosePath(port);
}

// The whole pixels for a side of a box. Rules keep their size wherever they lie, so that equal ones
// are equally thick; larger boxes end where their neighbors begin.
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

// Paints upright rectangles straight onto the device.
bool PDDrawFastFillRect(PDContentMachine* machine, const PDPathRec* path) {
    FixedRect rect;
    if (machine->portType != 0 || !PDDrawPathIsRect(path, &rect)) return false;
    const PDDeviceMatrix matrix = PDDeviceMatrix::Of(machine->port);
    if (!matrix.IsUpright()) return false;
    const auto box = matrix.Around(FixedToDouble(rect.left), FixedToDouble(rect.bottom),
                                   FixedToDouble(rect.right), FixedToDouble(rect.top));
    FillPixels(machine->port, Align(box.left, box.right), Align(box.bottom, box.top));
    return true;
}

// Whether the path is a move, a line and a close, and nothing else.
bool IsClosedLine(const PDPathRec* path, FixedPoint* from, FixedPoint* to) {
    PDPathReader reader(path);
    const auto nextIs = [&](PDOperator code, FixedPoint* point) {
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

// Paints upright lines with flat ends straight onto the device. The ends of a closed line are joins.
bool PDDrawFastStrokeLine(PDContentMachine* machine, const PDPathRec* path) {
    constexpr int16_t kButtCap = 0, kRoundJoin = 1;
    const PDDrawState& state = machine->State();
    FixedPoint from, to;
    if (machine->portType != 0 || state.lineCap != kButtCap || state.lineJoin == kRoundJoin ||
        state.dashCount != 0 || !IsClosedLine(path, &from, &to))
        return false;
    const bool isVertical = from.h == to.h, isHorizontal = from.v == to.v;
    const PDDeviceMatrix matrix = PDDeviceMatrix::Of(machine->port);
    if (isVertical == isHorizontal || !matrix.IsUpright()) return false;
    const double half = FixedToDouble(state.lineWidth) / 2;
    const double dx = isVertical ? half : 0, dy = isHorizontal ? half : 0;
    const auto box = matrix.Around(FixedToDouble(from.h) - dx, FixedToDouble(from.v) - dy,
                                   FixedToDouble(to.h) + dx, FixedToDouble(to.v) + dy);
    FillPixels(machine->port, Rounded(box.left, box.right), Rounded(box.bottom, box.top));
    return true;
}

// --- The steps -------------------------------------------------------------------------

// Whether the path will paint all of the update area, so that it needn't be white before.
bool CoversUpdateArea(PDContentMachine* machine, const PDPathRec* path) {
    FixedRect rect, area;
    const FixedMatrix& ctm = machine->State().ctm;
    if (!PDDrawPathIsRect(path, &rect) || !PDDeviceMatrix(ctm).IsUpright()) return false;
    Rect16ToFixedRect(&machine->updateRect, &area);
    FixedMatrixTransformRect(&rect, &ctm, &rect);
    return FixedRectInFixedRect(&area, &rect);
}

// In place of paint that would let the page shine through. False when it is solid.
bool StandIn(PDContentMachine* machine, const PDPathRec* path, bool fills) {
    const PDSeeThrough seeThrough = machine->State().seeThrough;
    const PDSeeThrough::Paint paint = fills ? seeThrough.Shapes() : seeThrough.Lines();
    if (paint != PDSeeThrough::Paint::Hairline) return paint == PDSeeThrough::Paint::None;
    PDDrawFlushErase(machine);
    const PDPortState state(machine->port);
    fills ? PDDrawSetFillColor(machine) : PDDrawSetStrokeColor(machine);
    DRWSetLineWidth(machine->port, 0);
    PDDrawReplayPath(machine, path);
    if (fills) DRWClosePath(machine->port);
    DRWStroke(machine->port);
    return true;
}

void Fill(PDContentMachine* machine, const PDPathRec* path) {
    if (StandIn(machine, path, true)) return;
    if (machine->eraseState == PDRunContext::ErasePending) {
        if (!CoversUpdateArea(machine, path)) PDDrawFlushErase(machine);
        machine->eraseState = PDRunContext::Erased;
    }
    PDDrawSetFillColor(machine);
    if (PDDrawFastFillRect(machine, path)) return;
    PDDrawReplayPath(machine, path);
    const auto fill = path->flags & kPathFill ? DRWFill : DRWEOFill;
    fill(machine->port);
}

void Stroke(PDContentMachine* machine, const PDPathRec* path) {
    if (StandIn(machine, path, false)) return;
    PDDrawFlushErase(machine);
    PDDrawSetStrokeColor(machine);
    if (PDDrawFastStrokeLine(machine, path)) return;
    PDDrawReplayPath(machine, path);
    DRWStroke(machine->port);
}

void Clip(PDContentMachine* machine, const PDPathRec* path) {
    PDDrawState& state = machine->State();
    state.clipCount++;
    Rect16Intersect(&state.clipBox, &path->box, &state.clipBox);
    Rect16Intersect(&state.clipBounds, &path->box, &state.clipBounds);
    if (!machine->IsDrawing()) return;
    PDDrawFlushErase(machine);
    PDDrawReplayPath(machine, path);
    const auto clip = path->flags & kPathClip ? DRWClip : DRWEOClip;
    clip(machine->port);
}

void DrawPath(PDContentMachine* machine, PDOperator) {
    const int16_t element = machine->NextInt16();
    PDPathRec* path = machine->segment->At<PDPathRec>(uint16_t(element));
    if (machine->Does(PDWork::Boxes | PDWork::Marks) && path->flags & (kPathPaints | kClips))
        PDBoundsOfPath(machine, path);
    if (machine->Does(PDWork::Elements) &&
        !machine->elementProc(machine, kElementPath, uint16_t(element), nullptr, machine->elementData))
        machine->stopRequested = true;
    const bool clips = path->flags & kClips;
    if (machine->IsDrawing()) {
        if (machine->State().textClipPending) Raise(kContentClipPending);
        if (!clips && !PDDrawIsWanted(machine, path->box)) return;
        if (path->flags & kFills) Fill(machine, path);
        if (path->flags & kPathStroke) Stroke(machine, path);
    }
    if (clips) Clip(machine, path);
}

} // namespace

void PDSetPathOperators() { PDContentSetExecute({{op::Path, DrawPath}}); }
