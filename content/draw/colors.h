// Colors of the graphics state, and how they get to the port.
#pragma once

#include "content/machine.h"
#include "content/resources/resources.h"

// In place of colored patterns, and of images that can't be drawn.
inline constexpr DRWColor kHalfGray = {0, kFixedOne, kDRWGray, 0, {kFixedHalf}};

// --- Painting --------------------------------------------------------------------------
//
// To be called before each mark: the port gets the color that fills or strokes. Does nothing
// when the run doesn't draw, or in a glyph that is only a mask.

void PDDrawSetFillColor(PDContentMachine* machine);
void PDDrawSetStrokeColor(PDContentMachine* machine);

// A color, and the space that it was given in.
void PDDrawSendColor(PDContentMachine* machine, const DRWColor& color, LumObj space);

// Tells the port what the numbers of a calibrated space mean, or of the one that an Indexed or
// Separation space is built on. False, and reported, when the space can't be used. Unless
// calibrated colors are drawn as such, only Lab matters: its numbers mean nothing by themselves.
bool PDDrawApplyCalibration(PDContentMachine* machine, LumObj space);

// --- Color spaces ------------------------------------------------------------------------

// By the name of the family, or its abbreviation in an inline image. 0: Pattern, or no family.
int PDColorSpaceNumComps(RTAtom family);

// kDRWGray and so on, for a family whose colors a port knows.
int PDColorSpacePortKind(RTAtom family);

// The range of a component of a color space.
struct PDComponentRange {
    Fixed low, high;
};
PDComponentRange PDColorSpaceRange(const PDColorSpace& space, int component);

// Converts a tint to the alternate color space. If the tint transform can't be used, more ink at least
// gives a darker color.
void PDTintToAlternate(PDContentMachine* machine, LumObj transform, const PDColorSpace& alternate, Fixed tint,
                       Fixed values[4]);

// The color for these components. Indexed and Separation spaces are resolved. A pattern
// becomes a plain color: its underlying color, or gray.
void PDColorFromOperands(PDContentMachine* machine, LumObj object, const PDColorSpace& space,
                         const Fixed* operands, DRWColor* color);
