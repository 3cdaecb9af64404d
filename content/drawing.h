// What all drawing operators have in common: preparing the port, making the area white, and calculating the
// bounding boxes of elements.
#pragma once

#include "content/machine.h"

// --- Graphics states -------------------------------------------------------------

// Sets the graphics state to the values that it has at the beginning of a content stream.
void PDDrawStateInit(PDContentMachine* machine);

// Transforms the coordinates of the content that follows by `matrix`, as the operator cm does. This changes
// `state`, and the port if the run draws.
void PDDrawConcat(PDContentMachine* machine, PDDrawState& state, const DoubleMatrix& matrix);

// Call PDDrawBegin before drawing a content stream, and PDDrawEnd afterwards. `area` is the part of device
// space that has to be drawn, or null for everything. PDDrawEnd restores the graphics state that the port had
// before.
void PDDrawBegin(PDContentMachine* machine, const FixedRect* area);
void PDDrawEnd(PDContentMachine* machine);

// --- The update area ---------------------------------------------------------------

// Makes the update area white if the run was asked to do so (kRunErase) and has not done it yet. Call this
// function before each mark that does not cover the whole area. An operator that covers the area sets
// `eraseState` to Erased instead.
void PDDrawFlushErase(PDContentMachine* machine);

// Paints the rectangle `rect` white, and one more pixel on each side. `rect` is in device space. `matrix`
// converts from the port's user space to device space, and may be null if these are the same.
VELX_API void PDDrawGreekRects(DRWPort* port, const Rect16* rect, const FixedMatrix* matrix);

// Returns whether `box` touches one of the XObjects that the run has met so far. In a run with
// kRunUpdateRects, such a box has to be drawn.
bool PDDrawUpdateRectsHit(const PDContentMachine* machine, const Rect16& box);
inline void PDDrawUpdateRectsAdd(PDContentMachine* machine, const Rect16& box) {
    machine->updateRects.push_back(box);
}

// --- Boxes of elements -----------------------------------------------------------------
//
// These functions calculate the box of an element in device space. With PDWork::Boxes they store it in the
// element's record. With PDWork::Marks they add it to the marked area of the page, unless the element is a
// path that paints nothing or only white.

void PDBoundsOfPath(PDContentMachine* machine, PDPathRec* path); // for paths that paint or clip
// Calculates the box of a text in device space. `box` is its box in user space.
void PDBoundsOfText(PDContentMachine* machine, PDTextShowRec* text, const DoubleBox& box);
void PDBoundsOfXObject(PDContentMachine* machine, PDXObjectRec* xobject);
