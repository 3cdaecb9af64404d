// Where the data of a stream ends in a file whose Length entries can't be trusted.
// Internal to objects.
#pragma once

#include "objects/object.h"

namespace objects {
class ByteWindow;
}
struct RTStm;

// What a stream's dictionary says; -1 when there is no number, or one that can't be read.
int32_t LumStatedLength(LumObj dict);

// Whether stream data that ends at this position ends where it should: "endstream" follows.
bool LumDataEndsAt(RTStm* stm, int32_t position);

// Moves a window that stands where stream data begins to the keyword "endstream" after it. The
// stated length is taken when the keyword is there; -1: unknown. Returns the length of the data,
// or -1 when it has no end.
int32_t LumFindStreamEnd(objects::ByteWindow& window, int32_t statedLength);

// Corrects the dictionary's Length for data that begins at `start`, if it is wrong. Data without an end
// goes on to the end of the file.
void LumCorrectLength(LumObj dict, RTStm* stm, int32_t start);

// The same for a stream object, before its data is copied. Filters detect the end of their data,
// so a wrong Length does not matter when a stream is read; but a copy uses the stated length.
void LumStreamCheckLength(LumObj stream);
