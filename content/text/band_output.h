// Draws text directly on a presentation space, without a port of the graphics library.
// Internal to content/text.
#pragma once

#include "platform/control/api.h"

// Registers the procedures that draw text on a presentation space with the font services.
void PDTextRegisterBandOutput();
