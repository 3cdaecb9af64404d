// Makes a clip from the mask of an image.
// Internal to content/draw.
#pragma once

#include "content/machine.h"

#include <functional>

// Intersects the clip of the machine's port with a mask that fills the unit square of user space.
//
// Calls draw(port) to draw the mask. This port is black at first, and has the same matrix as the machine's
// port. The clip hides what stays black, shows what `draw` paints white, and makes what it paints gray partly
// transparent. If `draw` raises an error, the whole unit square stays visible, and the error is raised again.
void PDDrawClipToMask(PDContentMachine* machine, const std::function<void(DRWPort* port)>& draw);
