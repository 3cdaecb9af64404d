// Comments of the Open Prepress Interface (OPI) 1.3, by which a prepress server replaces an image or a form
// by its version in full resolution.
// Internal to print.
#pragma once

#include "print/output.h"

namespace print {

// Writes the comments that precede an image or a form. Returns false and writes nothing if `stream` has no
// OPI information, or is the null object.
bool BeginOPIObject(RTStm* stm, LumObj stream);
void EndOPIObject(RTStm* stm);

// Reads the four corners of the image from the OPI information of `stream`. Returns false if there are none.
bool ReadOPIPosition(LumObj stream, Fixed corners[8]);

} // namespace print
