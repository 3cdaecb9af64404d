// Calculates the boxes of elements in device space, and the marked area of the page.
#include "content/device_matrix.h"
#include "content/drawing.h"
#include "content/path_reader.h"
#include "content/resources/resources.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Fixed kMiterReach = 92682; // 1.41421: the reach of a right-angled corner, per half line width
// Stands in for half the line width where the width is 0 or less, so a thin line still gets a box
// with some area.
constexpr Fixed kHairline = kFixedOne / 4;
constexpr DoubleBox kUnitSquare = {0, 0, 1, 1};

// Rounds outward, so that partly covered pixels belong to the box: 10.2 to 11.7 becomes 10 to 12.
Rect16 ToDevice(const DoubleMatrix& matrix, const DoubleBox& area) {
    const DoubleBox box = matrix.Around(area);
    return {PDToPixel(std::floor(box.left)), PDToPixel(std::floor(box.bottom)),
            PDToPixel(std::ceil(box.right)), PDToPixel(std::ceil(box.top))};
}

// Cuts the box to the clip before the union. A box wholly outside the clip leaves changedRect as
// it is.
void AddMark(PDContentMachine* machine, const Rect16& box) {
    Rect16 visible;
    if (Rect16Intersect(&box, &machine->State().clipBounds, &visible))
        Rect16Union(&machine->changedRect, &visible, &machine->changedRect);
}

DoubleBox BoxOfSegments(const PDPathRec* path) {
    constexpr double kFarthest = 1e15; // not infinity, because infinity times 0 is not a number
    // The box starts inside out, so the first point replaces all four sides.
    DoubleBox box = {kFarthest, kFarthest, -kFarthest, -kFarthest};
    for (PDPathReader reader(path); reader.Next();) {
        DoublePoint* points = reader.segment.points;
        // The second point of a rectangle is its width and height. Adding the origin gives the
        // opposite corner: origin (10, 20) with size (-5, 8) gives (5, 28), and min and max then
        // cope with the negative width.
        if (reader.segment.code == op::Rectangle) points[1] = points[0] + points[1];
        for (int i = 0; i < reader.segment.count; i++)
            box = {std::min(box.left, points[i].h), std::min(box.bottom, points[i].v),
                   std::max(box.right, points[i].h), std::max(box.top, points[i].v)};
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
    const Rect16 box = ToDevice(state.ctm, BoxOfSegments(path).Grown(FixedToDouble(reach)));
    if (machine->Does(PDWork::Boxes)) path->box = box;
    // White paint leaves no mark, except where textDepth is 2 or more. A path without a painting
    // flag never counts.
    const bool isMark = path->flags & kPathPaints && (state.textDepth >= 2 || IsVisible(state, path));
    if (machine->Does(PDWork::Marks) && isMark) AddMark(machine, box);
}

void PDBoundsOfText(PDContentMachine* machine, PDTextShowRec* text, const DoubleBox& box) {
    const Rect16 device = ToDevice(machine->State().ctm, box);
    if (machine->Does(PDWork::Boxes)) text->box = device;
    if (machine->Does(PDWork::Marks)) AddMark(machine, device);
}

void PDBoundsOfXObject(PDContentMachine* machine, PDXObjectRec* xobject) {
    DoubleMatrix ctm = machine->State().ctm;
    // This zero box remains if the object is neither image nor form, or if the form cannot be
    // acquired.
    DoubleBox box = {};
    if (xobject->kind == atom::Image) {
        box = kUnitSquare;
    } else if (xobject->kind == atom::Form) {
        if (const PDRsrcRef<PDForm> form = PDAcquire<PDForm>(xobject->object, machine)) {
            box = form->box;
            // The form's matrix applies first and the page's matrix after it, because form->box is
            // in the form's own space.
            ctm = ctm.After(form->matrix);
        }
    }
    xobject->box = ToDevice(ctm, box);
    if (machine->Does(PDWork::Marks)) AddMark(machine, xobject->box);
}
