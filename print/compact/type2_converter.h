// Turns the glyph programs of a compact font (Type 2) into those of a Type 1 font.
//
// Subroutines are written out where they are called. Paths get the moves and closes that Type 2 implies, hint
// masks after the first one become subroutines, and flex becomes the calls of Type 1.
// Internal to print/compact.
#pragma once

#include "print/compact/compact_font.h"
#include "print/compact/type1_code.h"

namespace compact {

struct T2Font {
    CFFIndex localSubrs, globalSubrs;
    double defaultWidth = 0, nominalWidth = 0;
};

// Converts one glyph program and adds it to `programs`. Throws a CFFError if it is damaged.
void ConvertGlyph(const T2Font& font, Bytes charString, type1::Programs* programs);

} // namespace compact
