// What a painted path is, and its segments for clients.
#pragma once

#include "content/machine.h"
#include "content/path_reader.h"

// Whether a path is one upright rectangle in user space, closed.
bool PDDrawPathIsRect(const PDPathRec* path, DoubleBox* rect);

// Calls the procedure for each segment, with null for the points that it doesn't have, until it
// returns false; then the machine's stopRequested is set. Coordinates that are too far away saturate.
using PDPathSegmentProc = RTBool (*)(PDContentMachine* machine, PDOperator code, const FixedPoint* p1,
                                     const FixedPoint* p2, const FixedPoint* p3, RTWord clientData);
void PDPathEnumSegments(PDContentMachine* machine, const PDPathRec* path, PDPathSegmentProc procedure,
                        RTWord clientData);
