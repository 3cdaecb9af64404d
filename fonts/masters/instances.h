// Instances of multiple-master fonts. Documents use such a font at the design that the font's name gives. It
// can also imitate a font that is missing.
//
// An instance is a font program like any other. Equal instances share their cached glyphs.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"

// The font and the design in the name of an instance. For example, "ABCDEF+TextMM_400_RG_600_NO" is the font
// TextMM at a weight of 400 and a width of 600.
struct FSInstanceName {
    std::string base;
    std::vector<Fixed> design; // empty if the name does not give a design
};
FSInstanceName FSReadInstanceName(const PDFont& font);

// Creates an instance of `program` with a value of `design` for each axis. Returns null if the program has no
// masters, or another number of axes.
FSProgramPtr FSNewDesign(const FSProgramPtr& program, std::span<const Fixed> design);

// Returns the program with which an embedded font is drawn. `program` is the embedded program of `font`. If
// it is a multiple-master font, and the name of `font` contains a suitable design, returns an instance with
// this design.
//
// Otherwise returns `program` itself. Also does so if `program` is an instance already. This is usual for
// embedded multiple-master fonts.
FSProgramPtr FSAtNamedDesign(const FSProgramPtr& program, const PDFont& font);

// Creates an instance of `program` that imitates a missing simple font. Each glyph gets the design whose stem
// width and advance width come closest to those in the missing font. Returns null if the program has no
// masters.
FSProgramPtr FSNewImitation(const FSProgramPtr& program, PDFont& font, bool bold);
