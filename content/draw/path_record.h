// Functions for painted paths: whether a path is a rectangle, and access to its segments for clients.
#pragma once

#include "content/machine.h"
#include "content/path_reader.h"

// Returns whether a path is one closed upright rectangle in user space, and stores it in `rect`.
bool PDDrawPathIsRect(const PDPathRec* path, DoubleBox* rect);

// Called for each segment of a path. Missing points are null. If the procedure returns false, the machine's
// `stopRequested` is set, and no more segments follow. Coordinates are limited to the range of 16.16 numbers.
using PDPathSegmentProc = RTBool (*)(PDContentMachine* machine, PDOperator code, const FixedPoint* p1,
                                     const FixedPoint* p2, const FixedPoint* p3, RTWord clientData);
void PDPathEnumSegments(PDContentMachine* machine, const PDPathRec* path, PDPathSegmentProc procedure,
                        RTWord clientData);
