// Colours of the graphics state, and how they get to the port.
#pragma once

#include "content/machine.h"
#include "content/resources/resources.h"

// In place of coloured patterns, and of images that can't be drawn.
inline constexpr DRWColor kHalfGray = {0, kFixedOne, kDRWGray, 0, {kFixedHalf}};

// --- Painting --------------------------------------------------------------------------
//
// To be called before each mark: the port gets the colour that fills or strokes. Does nothing
// when the run doesn't draw, or in a glyph that is only a mask.

void PDDrawSetFillColor(PDContentMachine* machine);
void PDDrawSetStrokeColor(PDContentMachine* machine);

// A colour, and the space that it was given in.
void PDDrawSendColor(PDContentMachine* machine, const DRWColor& color, LumObj space);

// Tells the port what the numbers of a calibrated space mean, or of the one that an Indexed or
// Separation space is built on. False, and reported, when the space can't be used. Unless
// calibrated colours are drawn as such, only Lab matters: its numbers mean nothing by themselves.
bool PDDrawApplyCalibration(PDContentMachine* machine, LumObj space);

// --- Colour spaces -----------------------------------------------------------------------

// By the name of the family, or its abbreviation in an inline image. 0: Pattern, or no family.
int PDColorSpaceNumComps(RTAtom family);

// kDRWGray and so on, for a family whose colours a port knows.
int PDColorSpacePortKind(RTAtom family);

// What a component of a space goes from and to.
struct PDComponentRange {
    Fixed low, high;
};
PDComponentRange PDColorSpaceRange(const PDColorSpace& space, int component);

// The components of a tint in the alternate space of its ink. Where the transform can't be used, more ink is
// at least darker.
void PDTintToAlternate(PDContentMachine* machine, LumObj transform, const PDColorSpace& alternate, Fixed tint,
                       Fixed values[4]);

// The colour that these components mean. Those of Indexed and Separation spaces are looked up.
// Patterns are plain colours: the one they are given, or gray.
void PDColorFromOperands(PDContentMachine* machine, LumObj object, const PDColorSpace& space,
                         const Fixed* operands, DRWColor* color);
