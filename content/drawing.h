// What all drawing operators have in common: preparing the port, making the area white, and calculating the
// boxes of elements.
#pragma once

#include "content/machine.h"

// --- Graphics states -------------------------------------------------------------

// Sets the graphics state to its values at the beginning of a content stream.
void PDDrawStateInit(PDContentMachine* machine);

// Changes the current matrix as the operator cm does: in `state` and, if the machine draws, on the port.
void PDDrawConcat(PDContentMachine* machine, PDDrawState& state, const DoubleMatrix& matrix);

// Call PDDrawBegin before drawing a content stream, and PDDrawEnd afterwards. `area` is the part of device
// space to be drawn, or null for everything. PDDrawEnd restores the graphics state of the port.
void PDDrawBegin(PDContentMachine* machine, const FixedRect* area);
void PDDrawEnd(PDContentMachine* machine);

// Makes whatever is drawn on `port` count toward the work limit of `machine`. If the machine's run is
// canceled or exceeds the limit, drawing on `port` stops, too.
void PDDrawCountWork(const PDContentMachine* machine, DRWPort* port);

// --- The update area ---------------------------------------------------------------

// Makes the update area white if the flag kRunErase is set and nothing has been drawn yet. Call this before
// each drawing operation. If the operation covers the whole area, reset `pendingErase` instead.
void PDDrawFlushErase(PDContentMachine* machine);

// Paints `rect` and a border of one pixel around it white. `rect` is in device space. `matrix` is the matrix
// from user space to device space, or null if they are the same. It is needed to convert `rect` back to user
// space, because the port can only convert user space to pixels.
VELX_API void PDDrawGreekRects(DRWPort* port, const Rect16* rect, const FixedMatrix* matrix);

// Returns whether an element with this box has to be drawn. If the machine draws only XObjects and later
// elements that touch them (kRunUpdateRects without kRunSkipXObjects), returns whether `box` touches an
// earlier XObject. Otherwise returns true.
bool PDDrawIsUpdated(const PDContentMachine* machine, const Rect16& box);
inline void PDDrawUpdateRectsAdd(PDContentMachine* machine, const Rect16& box) {
    machine->updateRects.push_back(box);
}

// --- Boxes of elements -----------------------------------------------------------------
//
// These functions calculate the box of an element in device space. With PDWork::Boxes they store it in the
// element's record. With PDWork::Marks they add it to the marked area of the page, unless the element is a
// path that paints nothing or only white.

void PDBoundsOfPath(PDContentMachine* machine, PDPathRec* path); // for paths that paint or clip
// Calculates the box of a text in device space from its box in user space.
void PDBoundsOfText(PDContentMachine* machine, PDTextShowRec* text, const DoubleBox& box);
void PDBoundsOfXObject(PDContentMachine* machine, PDXObjectRec* xobject);
