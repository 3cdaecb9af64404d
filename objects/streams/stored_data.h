// The data of a stream object as it is stored, for reading and copying.
// Internal to objects.
#pragma once

#include "objects/security/object_key.h"
#include "objects/storage/bodies.h"

// Returns the key with which the stored data of a stream object is encrypted.
LumKey LumStoredDataKey(LumDoc* doc, uint32_t word, const LumStreamBody& body);

// Opens the stored data of a stream object for reading. The returned stream ends after `length` bytes, or
// after all data if `length` is negative. But while a file is still being downloaded, `length` may be too
// small. The returned stream then looks for the real end of the data after `length` bytes, and continues up
// to this end.
//
// Any number of returned streams can read from the same file, because each read restores the position of the
// file's own stream. But if `body.start` is negative, the data is read from the current position of
// `body.caller`, which is not restored. Closing a returned stream does not close the stream from which it
// reads.
RTStm* LumOpenStoredData(LumDoc* doc, const LumStreamBody& body, int32_t length);
