// The data of a stream object as it is stored, for reading and copying.
// Internal to objects.
#pragma once

#include "objects/security/object_key.h"
#include "objects/storage/bodies.h"

// Returns the key with which the data of a stream object is encrypted in the place where it is stored.
LumKey LumStoredDataKey(LumDoc* doc, uint32_t word, const LumStreamBody& body);

// Opens the stored data of a stream object for reading. The returned stream ends after `length` bytes, or
// after all data if `length` is negative. But `length` may come from a wrong Length in a file that is still
// being downloaded. So if the real length is not known yet, it is determined after `length` bytes were read,
// and the stream then continues up to the real end of the data.
//
// The stream reads the data in pieces, and restores the position of the underlying stream each time, unless
// `body.start` is negative. So any number of such streams can read the same file. Closing one leaves the
// underlying stream open.
RTStm* LumOpenStoredData(LumDoc* doc, const LumStreamBody& body, int32_t length);
