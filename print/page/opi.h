// Comments of the Open Prepress Interface (OPI) 1.3, by which a server replaces an image or a form by one in
// full resolution.
// Internal to print.
#pragma once

#include "print/output.h"

namespace print {

// Writes the comments that precede an image or a form. Returns false and writes nothing if `stream` is null
// or has no OPI information.
bool BeginOPIObject(RTStm* stm, LumObj stream);
void EndOPIObject(RTStm* stm);

// Reads the corners of the image from the OPI information of `stream`. Returns false if there are none.
bool ReadOPIPosition(LumObj stream, Fixed corners[8]);

} // namespace print
