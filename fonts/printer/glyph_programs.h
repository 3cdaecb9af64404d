// The two ways of making a Type 1 charstring for a glyph. Both add one to `programs.glyphs`.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"
#include "print/compact/type1_code.h"

// From a Type 1 font, with its hints and another width; its subroutines are written out. Returns false and
// adds nothing if the glyph uses unusual operators or wrong operands.
bool FSCopyGlyph(const FERec& font, int glyph, double width, type1::Programs& programs);

// From its outline. The matrix and the advance are in the units of a glyph. No program: it is empty.
void FSTraceGlyph(const FSFontProgram* program, int glyph, const FixedMatrix& matrix, double advanceX,
                  double advanceY, type1::Programs& programs);
