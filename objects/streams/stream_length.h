// Where the data of a stream ends. Many files state a wrong Length, or none.
// Internal to objects.
#pragma once

#include "objects/object.h"

namespace objects {
class ByteWindow;
}

// What a stream's dictionary says; -1 when there is no number, or one that can't be read.
int32_t LumStatedLength(LumObj dict);

// Moves a window from the start of stream data to its end: to the keyword "endstream", or where another
// object begins. The stated length is accepted if the data ends there; -1 if it is unknown. Returns the
// length of the data, or -1 if it has no end before `limit`.
int32_t LumFindStreamEnd(objects::ByteWindow& window, int32_t statedLength, int32_t limit = INT32_MAX);

// The length of data in the document's file, whatever is stated.
int32_t LumMeasureData(LumDoc* doc, int32_t start, int32_t stated);

// Whether that is possible without waiting for the end of the data. It may still be arriving.
bool LumCanMeasureData(LumDoc* doc, int32_t start, int32_t stated);

// Corrects the dictionary of a stream object, before it is written.
void LumStreamCorrectLength(LumObj stream);
