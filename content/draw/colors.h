// The colors of the graphics state, and functions that send them to the port.
#pragma once

#include "content/machine.h"
#include "content/resources/resources.h"

// The gray that is drawn instead of colored patterns and of images that are left out.
inline constexpr DRWColor kHalfGray = {0, kFixedOne, kDRWGray, 0, {kFixedHalf}};

// --- Painting --------------------------------------------------------------------------
//
// These functions send the color for filling or stroking to the port. Call one of them before each drawing
// operation. They do nothing if the machine does not draw, or inside a Type 3 glyph that has no colors of its
// own. Transparent paint gets the color that it has on white paper. If its opacity is less than
// `leastOpacity`, that is used instead, so that the paint remains visible.

void PDDrawSetFillColor(PDContentMachine* machine, Fixed leastOpacity = 0);
void PDDrawSetStrokeColor(PDContentMachine* machine, Fixed leastOpacity = 0);

// Sends a color to the port. If the color is calibrated, first sends the calibration of `space`, its color
// space in the document.
void PDDrawSendColor(PDContentMachine* machine, const DRWColor& color, LumObj space);

// Sends the calibration of a color space to the port. For an Indexed or Separation space, this is the
// calibration of its base space. If the user has not switched calibrated colors on, only Lab spaces have an
// effect. If the space cannot be used, reports that and returns false.
bool PDDrawApplyCalibration(PDContentMachine* machine, LumObj space);

// --- Color spaces ------------------------------------------------------------------------

// Returns the number of components of a color space family, or 0 for Pattern and unknown families. The name
// may be abbreviated as in an inline image.
int PDColorSpaceNumComps(RTAtom family);

// Returns the number that the graphics library has for a color space family: kDRWGray, kDRWRGB, kDRWCMYK or
// kDRWLab.
int PDColorSpacePortKind(RTAtom family);

struct PDComponentRange {
    Fixed low, high;
};
PDComponentRange PDColorSpaceRange(const PDColorSpace& space, int component);

// Converts a tint of a Separation space to its alternate color space. If there is no usable tint transform,
// the result is a gray that gets darker with a higher tint.
void PDTintToAlternate(PDContentMachine* machine, LumObj transform, const PDColorSpace& alternate, Fixed tint,
                       Fixed values[4]);

// Converts the components `operands` of a color to a color for the machine's port. `object` is the color
// space in the document, and `space` is what was decoded from it. Colors of Indexed and Separation spaces are
// converted to their base space. A pattern becomes its underlying color if it has one, otherwise gray.
void PDColorFromOperands(PDContentMachine* machine, LumObj object, const PDColorSpace& space,
                         const Fixed* operands, DRWColor* color);
