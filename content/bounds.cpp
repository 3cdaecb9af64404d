// The device boxes of elements, and the marked area that they add up to.
#include "content/drawing.h"
#include "content/resources/resources.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Fixed kMiterReach = 92682; // 1.41421: how far the corner of a line can reach out
constexpr Fixed kHairline = kFixedOne / 4;
constexpr FixedRect kUnitSquare = {0, kFixedOne, kFixedOne, 0};

int16_t Limited(double coordinate) { return int16_t(std::clamp(coordinate, -32768.0, 32767.0)); }

// The enclosing box on the device, of an area that reaches out by so much on every side. Contents
// may well name coordinates that 16.16 numbers can't hold once they are transformed.
Rect16 ToDevice(const FixedMatrix& matrix, const FixedRect& area, Fixed reach = 0) {
    double left = INFINITY, right = -INFINITY, bottom = INFINITY, top = -INFINITY;
    for (const double h : {double(area.left) - reach, double(area.right) + reach}) {
        for (const double v : {double(area.bottom) - reach, double(area.top) + reach}) {
            const double x = (matrix.a * h + matrix.c * v) / kFixedOne + matrix.h;
            const double y = (matrix.b * h + matrix.d * v) / kFixedOne + matrix.v;
            left = std::min(left, x);
            right = std::max(right, x);
            bottom = std::min(bottom, y);
            top = std::max(top, y);
        }
    }
    return {Limited(std::floor(left / kFixedOne)), Limited(std::floor(bottom / kFixedOne)),
            Limited(std::ceil(right / kFixedOne)), Limited(std::ceil(top / kFixedOne))};
}

void AddMark(PDContentMachine* machine, const Rect16& box) {
    Rect16 visible;
    if (Rect16Intersect(&box, &machine->State().clipBounds, &visible))
        Rect16Union(&machine->changedRect, &visible, &machine->changedRect);
}

// Around all points that the operands name.
FixedRect BoxOfSegments(const PDPathRec* path) {
    FixedRect box = emptyFixedRect;
    const uint8_t* next = path->Segments();
    const uint8_t* end = next + path->length;
    while (next < end) {
        PDOperator code;
        memcpy(&code, next, sizeof code);
        next += sizeof code;
        const size_t count = strlen(PDContentOperatorRow(code)->operands) / 2;
        FixedPoint points[3];
        memcpy(points, next, count * sizeof(FixedPoint));
        next += count * sizeof(FixedPoint);
        if (code == op::Rectangle)
            points[1] = {FixedAdd(points[0].h, points[1].h), FixedAdd(points[0].v, points[1].v)};
        for (size_t i = 0; i < count; i++) FixedPointFixedRectUnion(&box, &points[i], &box);
    }
    return box;
}

bool IsVisible(const PDDrawState& state, const PDPathRec* path) {
    if (path->flags & (kPathFill | kPathEOFill) && !PDColorIsWhite(state.fillColor)) return true;
    return path->flags & kPathStroke && !PDColorIsWhite(state.strokeColor);
}

} // namespace

void PDBoundsOfPath(PDContentMachine* machine, PDPathRec* path) {
    const PDDrawState& state = machine->State();
    const Fixed reach = state.lineWidth > 0 ? FixedMul(state.lineWidth / 2, kMiterReach) : kHairline;
    const Rect16 box = ToDevice(state.ctm, BoxOfSegments(path), reach);
    if (machine->Does(PDWork::Boxes)) path->box = box;
    const bool isMark = path->flags & kPathPaints && (state.textDepth >= 2 || IsVisible(state, path));
    if (machine->Does(PDWork::Marks) && isMark) AddMark(machine, box);
}

void PDBoundsOfText(PDContentMachine* machine, PDTextShowRec* text, const FixedRect& box) {
    const Rect16 device = ToDevice(machine->State().ctm, box);
    if (machine->Does(PDWork::Boxes)) text->box = device;
    if (machine->Does(PDWork::Marks)) AddMark(machine, device);
}

void PDBoundsOfXObject(PDContentMachine* machine, PDXObjectRec* xobject) {
    FixedMatrix ctm = machine->State().ctm;
    FixedRect box = {};
    if (xobject->kind == atom::Image) {
        box = kUnitSquare;
    } else if (xobject->kind == atom::Form) {
        if (const PDRsrcRef<PDForm> form = PDAcquire<PDForm>(xobject->object, machine)) {
            box = form->box;
            FixedMatrixConcat(&ctm, &ctm, &form->matrix);
        }
    }
    xobject->box = ToDevice(ctm, box);
    if (machine->Does(PDWork::Marks)) AddMark(machine, xobject->box);
}
