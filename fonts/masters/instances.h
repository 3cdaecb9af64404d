// Multiple-master fonts as documents use them: at the design that a name gives, or in place of a
// missing font.
//
// An instance is a program like any other. It shares the record of the font that it was made of,
// and its cached glyphs with every equal instance.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"

// "ABCDEF+TextMM_400_RG_600_NO" is the font TextMM at a weight of 400 and a width of 600.
struct FSInstanceName {
    std::string base;
    std::vector<Fixed> design; // empty for any other name
};
FSInstanceName FSReadInstanceName(const PDFont& font);

// Null when the program has no masters, or other axes.
FSProgramPtr FSNewDesign(const FSProgramPtr& program, std::span<const Fixed> design);

// An embedded program at the design that the font's name gives. Most are instances already, with
// the right weights: these, and programs without masters, are returned as they are.
FSProgramPtr FSAtNamedDesign(const FSProgramPtr& program, const PDFont& font);

// Each glyph gets the design that comes closest to the stems and the width that it has in a simple
// font. Null when the program has no masters.
FSProgramPtr FSNewImitation(const FSProgramPtr& program, PDFont& font, bool bold);
