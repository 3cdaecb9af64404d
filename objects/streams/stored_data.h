// The data of a stream object as it is stored, for reading and copying.
// Internal to objects.
#pragma once

#include "objects/security/object_key.h"
#include "objects/storage/bodies.h"

// What the body's data is encrypted with where it lies.
LumKey LumStoredDataKey(LumDoc* doc, uint32_t word, const LumStreamBody& body);

// A stream over `length` bytes of the body's data (all there is below 0). It reads its source in pieces, from
// its own position, and puts the source's position back each time, so that any number of them can share one
// file. Closing it leaves the source open. If the body doesn't know its length yet, the given one is checked
// when these bytes have been read.
RTStm* LumOpenStoredData(LumDoc* doc, const LumStreamBody& body, int32_t length);
