// The two ways of making a Type 1 charstring for a glyph. Both add one to `programs.glyphs`.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"
#include "print/compact/type1_code.h"

// From a Type 1 font, with its hints and another width; its subroutines are written out. False, and nothing
// is added, unless the glyph is made of the usual operators, each with the operands that it takes.
bool FSCopyGlyph(const FERec& font, int glyph, double width, type1::Programs& programs);

// From its outline. The matrix and the advance are in the units of a glyph. No program: it is empty.
void FSTraceGlyph(const FSFontProgram* program, int glyph, const FixedMatrix& matrix, double advanceX,
                  double advanceY, type1::Programs& programs);
