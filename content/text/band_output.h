// Text that goes straight onto a presentation space, not through a port of the graphics library.
// Internal to content/text.
#pragma once

#include "platform/control/api.h"

// Tells the font services how such text is drawn.
void PDTextStartBandOutput();
