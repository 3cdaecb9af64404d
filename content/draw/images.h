// Draws images.
// Internal to content/draw.
#pragma once

#include "content/draw/image_record.h"

// Draws an image into the unit square of user space. If the time slice ends between two bands of a large
// image, the progress is stored in the machine's `continuation`, and the next slice continues.
void PDDrawImage(PDContentMachine* machine, PDImageRec* image);

// Returns true if the file is still arriving, and the current XObject is the last one that must be drawn (see
// PDContentMachineSetStop).
bool PDDrawIsRangeStop(const PDContentMachine* machine);

void PDImageCacheDispose();
