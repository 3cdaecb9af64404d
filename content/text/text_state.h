// The text state, which the operators between BT and ET change, and the matrix that results from it.
//
// Text is measured in ems. The rendering matrix converts ems to user space, and includes the font size and
// the horizontal scaling (Tz).
#pragma once

#include "content/machine.h"
#include "fonts/pdfont.h"

// What a render mode does with glyphs, as flags.
inline constexpr uint8_t kTextFills = 1;
inline constexpr uint8_t kTextStrokes = 2;
inline constexpr uint8_t kTextClips = 4;
inline constexpr int16_t kTextInvisible = 3; // the render mode that draws nothing
uint8_t PDTextModeOf(const PDDrawState& state);

// Returns the current font. If none is set, reports that and selects Helvetica.
PDFont* PDTextGetFont(PDContentMachine* machine);

// Returns the matrix from ems to user space, with the text position as its translation.
DoubleMatrix PDTextComputeRenderMatrix(const PDDrawState& state);

// Moves the text position by a distance in ems.
inline void PDTextAdvance(PDDrawState& state, const DoubleMatrix& renderMatrix, FixedPoint distance) {
    state.textPos = state.textPos + renderMatrix.Delta(distance);
}

// Reports the operator `name` if it is outside a text object.
void PDTextCheckInside(PDContentMachine* machine, const char* name);

void PDTextNextLine(PDContentMachine* machine); // the operator T*

void PDSetTextStateOperators();
