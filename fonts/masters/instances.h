// Instances of multiple-master fonts. Documents use such a font at the design that the font's name gives. It
// can also imitate a font that is missing.
//
// An instance is a font program like any other. It shares the record of the font that it was created from.
// Equal instances share their cached glyphs.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"

// The font and the design that are given by the name of an instance. For example,
// "ABCDEF+TextMM_400_RG_600_NO" is the font TextMM at a weight of 400 and a width of 600.
struct FSInstanceName {
    std::string base;
    std::vector<Fixed> design; // empty if the name does not give a design
};
FSInstanceName FSReadInstanceName(const PDFont& font);

// Creates an instance of `program` with a value of `design` for each axis. Returns null if the program has no
// masters, or another number of axes.
FSProgramPtr FSNewDesign(const FSProgramPtr& program, std::span<const Fixed> design);

// If an embedded program is a multiple-master font, returns an instance of it at the design that the name of
// `font` gives. Returns the program unchanged if it has no masters, if it is an instance already, as most
// embedded ones are, or if the name does not give a suitable design.
FSProgramPtr FSAtNamedDesign(const FSProgramPtr& program, const PDFont& font);

// Creates an instance of `program` that imitates a missing simple font. For each glyph, the design is chosen
// that comes closest to the stems of the missing font and to the glyph's width in it. Returns null if the
// program has no masters.
FSProgramPtr FSNewImitation(const FSProgramPtr& program, PDFont& font, bool bold);
