// Draws images.
// Internal to content/draw.
#pragma once

#include "content/draw/image_record.h"

// Draws an image into the unit square of user space. A large image is drawn in bands. If the time slice ends
// between two bands, this function stores its progress in the machine's `continuation`, and the machine calls
// the operator again in the next slice.
void PDDrawImage(PDContentMachine* machine, PDImageRec* image);

// Returns whether the file is still arriving, and the current XObject is the last one that the run has to
// draw (PDContentMachineSetStop).
bool PDDrawIsRangeStop(const PDContentMachine* machine);

void PDImageCacheDispose();
