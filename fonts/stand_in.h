// Substitutes for fonts that have no usable font program in the document.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"
#include "fonts/programs/font_program.h"

struct FSStandIn {
    enum Kind {
        kInstalled, // the font that the document names
        kStandard,  // the substitute of a standard font, usually with the same metrics
        kSimilar,
        kImitation, // a multiple-master font with the stems and widths of the named one
    };

    FSProgramPtr program; // null if the system has no fonts
    std::string name;
    Kind kind = kSimilar;
    bool wantsItalic = false; // whether the document's font is italic, but the program is upright
};

// Finds a substitute for a font. This is the first of these fonts that is installed:
// - the font itself, unless it has the name of a standard font
// - for an unknown family, a multiple-master font that can imitate it
// - for an Asian font, a font for the same language
// - the most similar font of a fixed set
// - any other font, if possible in the same style
FSStandIn FSFindStandIn(PDFont& font);

// Finds an installed font that has the character `unicode`, if possible in the style of the document's font.
// Returns null if there is none.
FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode);

// Forgets which fonts are installed.
void FSForgetInstalledFonts();
