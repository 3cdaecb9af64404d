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

// Finds a substitute for a font. This is the font itself if it is installed, except for the standard fonts.
// An Asian font is replaced by a font for the same language. An unknown family is imitated if a
// multiple-master font is installed for this. All others are replaced by the most similar font of a fixed
// set.
FSStandIn FSFindStandIn(PDFont& font);

// Finds an installed font that has a character, in the style of the document's font. Returns null if there is
// none.
FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode);

// Forgets which fonts are installed.
void FSForgetInstalledFonts();
