// The text state: what the operators between BT and ET change, and the matrix that follows from
// it.
//
// Text is measured in ems: multiples of the font size. The rendering matrix maps ems to user
// space and includes the font size and Tz.
#pragma once

#include "content/machine.h"
#include "fonts/pdfont.h"

// What the render mode does with glyphs; the sum of:
inline constexpr uint8_t kTextFills = 1;
inline constexpr uint8_t kTextStrokes = 2;
inline constexpr uint8_t kTextClips = 4;
inline constexpr int16_t kTextInvisible = 3; // the mode that draws nothing
uint8_t PDTextModeOf(const PDDrawState& state);

// The font of the text that follows. When there is none, that is reported, and it gets a usual one.
PDFont* PDTextGetFont(PDContentMachine* machine);

// With the text position as its translation.
DoubleMatrix PDTextComputeRenderMatrix(const PDDrawState& state);

// Moves the text position by a distance in ems.
inline void PDTextAdvance(PDDrawState& state, const DoubleMatrix& renderMatrix, FixedPoint distance) {
    state.textPos = state.textPos + renderMatrix.Delta(distance);
}

// Reports an operator that stands outside a text object.
void PDTextCheckInside(PDContentMachine* machine, const char* name);

void PDTextNextLine(PDContentMachine* machine); // T*

void PDSetTextStateOperators();
