/*
 * Prepares a machine and its port for a run and cleans up after it. PDDrawBegin resets the states,
 * saves the port and works out which pixels to erase. PDDrawFlushErase makes them white later,
 * just once, when the matrix of the port may have changed. PDDrawEnd drops the states that are
 * still open and restores the port. PDDrawIsUpdated compares boxes with the rectangles collected
 * during the run, which PDDrawBegin clears.
 */
#include "content/drawing.h"

#include "content/device_matrix.h"
#include "fonts/pdfont.h"
#include "support/atom.h"

#include <algorithm>
#include <cmath>

namespace {

PDDrawPreferences preferences;

Rect16 PixelsAround(DRWPort* port, const Rect16& rect, const FixedMatrix* matrix) {
    FixedRect area;
    Rect16ToFixedRect(&rect, &area);
    // The port converts from user space, so a box in device space has to go back through the
    // inverse matrix first.
    if (matrix && !FixedMatrixIsIdentity(matrix)) {
        FixedMatrix inverse;
        FixedMatrixInvert(&inverse, matrix);
        FixedMatrixTransformRect(&area, &inverse, &area);
    }
    const DoubleBox box = PDDeviceMatrixOf(port).Around(DoubleBox::From(area));
    return {PDToPixel(std::floor(box.left) - 1), PDToPixel(std::floor(box.bottom) - 1),
            PDToPixel(std::ceil(box.right) + 1), PDToPixel(std::ceil(box.top) + 1)};
}

double PageScale(const PDContentMachine* machine) {
    const auto area = [](const DoubleMatrix& m) { return std::abs(m.a * m.d - m.b * m.c); };
    // The determinant is the factor for areas, so its root is the one for lengths. If the port
    // doubles both directions and the content matrix is the identity, the result is sqrt(4 / 1) =
    // 2. A content matrix without area gives 1, which avoids a division by zero.
    const double inContent = area(machine->initialMatrix);
    return inContent > 0 ? std::sqrt(area(PDDeviceMatrixOf(machine->port)) / inContent) : 1;
}

void PaintWhite(DRWPort* port, const Rect16& box) {
    DRWGSave(port);
    DRWSetGray(port, kFixedOne);
    const DRWFillRecord fill = {0, 0x8000, 0x8000, 2, box.left, box.top, box.right, box.bottom, 16};
    DRWCacheFill(port, &fill);
    DRWGRestore(port);
}

} // namespace

void PDSavedPort::Save(DRWPort* port) {
    port_ = port;
    if (!port) return;
    // The level is read before DRWGSave, so that Restore also removes the state saved here, along
    // with any that the contents left open above it.
    level_ = DRWCurrentGStateLevel(port);
    DRWGSave(port);
}

void PDSavedPort::Restore(DRWPort* port) {
    // A port other than the saved one is left alone. Since `port_` is cleared, a second call does
    // nothing.
    const bool isSaved = port_ && port_ == port;
    port_ = nullptr;
    while (isSaved && DRWCurrentGStateLevel(port) > level_) DRWGRestore(port);
}

PDDrawPreferences* PDGetDrawPreferences() { return &preferences; }

// Also empties both clip boxes, so the caller has to set them afterwards, as PDDrawBegin does.
void PDDrawStateInit(PDContentMachine* machine) {
    PDDrawState& state = machine->State();
    state = PDDrawState();
    state.ctm = machine->initialMatrix;
    state.fillSpace = state.strokeSpace = LumDirectName(atom::DeviceGray);
    state.fillFamily = state.strokeFamily = atom::DeviceGray;
    state.fillColor = state.strokeColor = kDefaultColor;
}

void PDDrawBegin(PDContentMachine* machine, const FixedRect* area) {
    machine->states->Reset();
    machine->stateBase = 1;
    PDDrawStateInit(machine);
    PDDrawState& state = machine->State();
    state.clipBox = state.clipBounds = machine->updateRect;
    if (area) {
        Rect16 box;
        FixedRectToEncRect16(area, &box);
        Rect16Intersect(&state.clipBox, &box, &state.clipBox);
    }

    machine->greekThreshold = IntToFixed(preferences.greekLevel);
    machine->antialiasLevel = IntToFixed(preferences.antialiasLevel);
    machine->calColor = preferences.calColor;
    machine->deviceKind = machine->textServer ? FSTextServerDeviceKind(machine->textServer) & 0xFF : -1;
    machine->updateRects.clear();
    machine->graphicsError = false;

    const DoubleMatrix toOrigin = {1, 0, 0, 1, -machine->origin.h, -machine->origin.v};
    // Runs at both ways out of the function, so the state is moved even without a port. It must
    // not happen earlier, because the erase area below is converted with the matrix before the
    // move.
    const AtExit move([&] { state.ctm = state.ctm.After(toOrigin); });
    // Must come before the matrix of the port is changed, or PDDrawEnd would not undo the move.
    machine->savedPort.Save(machine->port);
    if (!machine->port) return;
    machine->portType = DRWPortType(machine->port);
    machine->pageScale = PageScale(machine);
    // The update area is converted to pixels now, because it may be made white later, when the current matrix
    // is another one.
    if (machine->HasFlag(kRunErase)) {
        const FixedMatrix matrix = state.ctm.ToFixed();
        machine->pendingErase = PixelsAround(machine->port, machine->updateRect, &matrix);
    }
    DRWConcatDouble(machine->port, &toOrigin);
}

void PDDrawEnd(PDContentMachine* machine) {
    machine->states->Reset();
    machine->savedPort.Restore(machine->port);
}

void PDDrawFlushErase(PDContentMachine* machine) {
    if (!machine->pendingErase || !machine->port || machine->portType != 0) return;
    PaintWhite(machine->port, *machine->pendingErase);
    machine->pendingErase.reset();
}

void PDDrawGreekRects(DRWPort* port, const Rect16* rect, const FixedMatrix* matrix) {
    PaintWhite(port, PixelsAround(port, *rect, matrix));
}

bool PDDrawIsUpdated(const PDContentMachine* machine, const Rect16& box) {
    const bool onlyUpdates = machine->HasFlag(kRunUpdateRects) && !machine->HasFlag(kRunSkipXObjects);
    // As long as no XObject has been recorded, a run that draws only updates gets false here. That
    // leaves out whatever comes before the first XObject.
    return !onlyUpdates ||
           std::any_of(machine->updateRects.begin(), machine->updateRects.end(), [&](const Rect16& rect) {
               Rect16 common;
               return Rect16Intersect(&rect, &box, &common);
           });
}
