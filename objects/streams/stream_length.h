// Finds the end of a stream's data. Many files state a wrong Length, or none.
// Internal to objects.
#pragma once

#include "objects/object.h"

namespace objects {
class ByteWindow;
}

// Returns the Length in a stream's dictionary, or -1 if it is missing, unreadable or not an integer.
int32_t LumStatedLength(LumObj dict);

// Moves `window` from the start of a stream's data to its end, and returns the length of the data. This can
// include the line end before "endstream". `statedLength` is the Length in the stream's dictionary, or -1 if
// it is unknown. It is accepted if "endstream" follows there. Otherwise the data is searched for its end,
// which is at the keyword "endstream", or if that was lost, at "endobj" or at the next object. Returns -1 if
// no end is found before the position `limit`.
int32_t LumFindStreamEnd(objects::ByteWindow& window, int32_t statedLength, int32_t limit = INT32_MAX);

// Returns the real length of a stream's data that begins at the position `start` in the document's file.
// `stated` is the Length in the dictionary, which may be wrong.
int32_t LumMeasureData(LumDoc* doc, int32_t start, int32_t stated);

// Returns false if the data at the stated end is still being downloaded, so that LumMeasureData would have to
// wait for it. Returns true if no length is stated. LumMeasureData must then be called even if it has to
// wait, because only a search can find the end.
bool LumCanMeasureData(LumDoc* doc, int32_t start, int32_t stated);

// Corrects the Length in the dictionary of a stream object. Must be called before the object is written.
void LumStreamCorrectLength(LumObj stream);
