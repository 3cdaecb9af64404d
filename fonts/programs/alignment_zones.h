// Adds alignment zones that a font does not declare.
//
// An alignment zone makes letters end at the same pixel row, for example at the x-height. Otherwise their
// heights can differ by a pixel.
// Internal to fonts.
#pragma once

#include "fontengine/engine.h"

// Measures some letters and adds the alignment zones that are missing. Does nothing for multiple-master
// fonts, Asian fonts, and fonts with an unusual matrix.
void FSAddAlignmentZones(FET1Rec& font, FEEngine& engine);
