// Drawing images.
// Internal to content/draw.
#pragma once

#include "content/draw/image_record.h"

// Draws an image into the unit square of user space. A large one is drawn in bands; if the time slice
// ends between two bands, the machine's continuation is set, so that the operator is called again.
void PDDrawImage(PDContentMachine* machine, PDImageRec* image);

// Whether the XObject that was counted last is the one at which the run stops, in a file that is still
// arriving.
bool PDDrawIsRangeStop(const PDContentMachine* machine);

void PDImageCacheDispose();
