// What all drawing operators share: setting up the port, clearing the area below, and the
// bounding boxes of what is marked.
#pragma once

#include "content/machine.h"

// --- Graphics states -------------------------------------------------------------

// The state with which a content stream begins.
void PDDrawStateInit(PDContentMachine* machine);

// Applies a matrix of the document before that of the state, and of the port when the run draws.
void PDDrawConcat(PDContentMachine* machine, PDDrawState& state, const DoubleMatrix& matrix);

// To be called before and after drawing a content stream; the area is in device space, null for everything.
// The port ends as it began.
void PDDrawBegin(PDContentMachine* machine, const FixedRect* area);
void PDDrawEnd(PDContentMachine* machine);

// --- The update area ---------------------------------------------------------------

// Makes the update area white if that is still to be done (kRunErase). To be called before each
// mark that doesn't itself cover the whole area; an operator that covers it sets eraseState to Erased.
void PDDrawFlushErase(PDContentMachine* machine);

// Paints a rectangle white, one pixel larger on each side. It is in device space; the matrix, if
// there is one, leads there from the space that the port starts from.
VELX_API void PDDrawGreekRects(DRWPort* port, const Rect16* rect, const FixedMatrix* matrix);

// Whether a box has to be drawn in a run with kRunUpdateRects.
bool PDDrawUpdateRectsHit(const PDContentMachine* machine, const Rect16& box);
inline void PDDrawUpdateRectsAdd(PDContentMachine* machine, const Rect16& box) {
    machine->updateRects.push_back(box);
}

// --- Boxes of elements -----------------------------------------------------------------
//
// With PDWork::Boxes the device box of an element is kept in its record. With PDWork::Marks the
// element counts for the marked area.

void PDBoundsOfPath(PDContentMachine* machine, PDPathRec* path); // one that paints or clips
// The box in user space comes from the text layer, which has just measured the text.
void PDBoundsOfText(PDContentMachine* machine, PDTextShowRec* text, const DoubleBox& box);
void PDBoundsOfXObject(PDContentMachine* machine, PDXObjectRec* xobject);
