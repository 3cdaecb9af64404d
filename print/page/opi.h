// The comments of the Open Prepress Interface 1.3, by which a server puts the picture of full resolution in
// the place of an image or a form.
// Internal to print.
#pragma once

#include "print/output.h"

namespace print {

// False, and nothing is written, for a stream without such information, and for the null object.
bool BeginOPIObject(RTStm* stm, LumObj stream);
void EndOPIObject(RTStm* stm);

bool ReadOPIPosition(LumObj stream, Fixed corners[8]); // false if it has none

} // namespace print
