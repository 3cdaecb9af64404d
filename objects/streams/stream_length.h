// Finds the end of a stream's data. Many files state a wrong Length, or none.
// Internal to objects.
#pragma once

#include "objects/object.h"

namespace objects {
class ByteWindow;
}

// Returns the Length in a stream's dictionary, or -1 if there is no readable integer.
int32_t LumStatedLength(LumObj dict);

// Moves `window` from the start of a stream's data to its end, and returns the length of the data. The length
// can include the line end before "endstream". `statedLength` is the Length in the dictionary, or -1 if it is
// unknown. It is accepted if "endstream" follows. Otherwise the data is searched for "endstream", or if that
// was lost, for "endobj" or the next object. Returns -1 if no end is found before the position `limit`.
int32_t LumFindStreamEnd(objects::ByteWindow& window, int32_t statedLength, int32_t limit = INT32_MAX);

// Returns the real length of a stream's data at the position `start` in the document's file. `stated` is the
// Length in the dictionary, or -1 if it is unknown.
int32_t LumMeasureData(LumDoc* doc, int32_t start, int32_t stated);

// Returns whether the caller should call LumMeasureData with the same parameters. Returns false if
// LumMeasureData would have to wait for the bytes after the stated length, because they have not arrived from
// the server yet. The caller then uses `stated` for now.
//
// If `stated` is -1, there is no length that the caller could use. So this function returns true, even if
// LumMeasureData has to wait.
bool LumCanMeasureData(LumDoc* doc, int32_t start, int32_t stated);

// Corrects the Length of a stream object. Must be called before the object is written.
void LumStreamCorrectLength(LumObj stream);
