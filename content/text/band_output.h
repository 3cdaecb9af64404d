// Draws text directly on a presentation space, without a port of the graphics library.
// Internal to content/text.
#pragma once

#include "platform/control/api.h"

// Tells the font services which procedures draw text on a presentation space.
void PDTextRegisterBandOutput();
