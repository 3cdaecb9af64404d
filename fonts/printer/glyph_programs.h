// Creates Type 1 charstrings. Each function adds one to `programs.glyphs`.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"
#include "print/compact/type1_code.h"

// Copies a glyph of a Type 1 font with its hints, but with another width. The copy needs no subroutines.
// Returns false and adds nothing if the glyph has unusual operators or wrong operands.
bool FSCopyGlyph(const FERec& font, int glyph, double width, type1::Programs& programs);

// Creates a glyph without hints. Its outline is that of a glyph in `program`, transformed by `matrix`. The
// matrix and the advance are in thousandths of an em. If `program` is null, the new glyph is empty.
void FSTraceGlyph(const FSFontProgram* program, int glyph, const FixedMatrix& matrix, double advanceX,
                  double advanceY, type1::Programs& programs);
