// Creates Type 1 charstrings, in two different ways. Each function adds one charstring to `programs.glyphs`.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"
#include "print/compact/type1_code.h"

// Copies a glyph of a Type 1 font with its hints, but with another width. The code of subroutines is copied
// into the glyph. Returns false and adds nothing if the glyph uses unusual operators or wrong operands.
bool FSCopyGlyph(const FERec& font, int glyph, double width, type1::Programs& programs);

// Creates a glyph from the outline of `glyph`, without hints. The outline is transformed by `matrix`. The
// matrix and the advance width are in the units of a glyph. If `program` is null, the new glyph is empty.
void FSTraceGlyph(const FSFontProgram* program, int glyph, const FixedMatrix& matrix, double advanceX,
                  double advanceY, type1::Programs& programs);
