// Substitutes for fonts that have no usable font program in the document.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"
#include "fonts/programs/font_program.h"

// The installed font that replaces a font of the document.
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

// Finds a substitute for a font. If the font itself is installed, it is used, except for the standard fonts.
// An Asian font is replaced by a font for the same language. A font of an unknown family is imitated if a
// multiple-master font for this purpose is installed. All others are replaced by the most similar font of a
// fixed set.
FSStandIn FSFindStandIn(PDFont& font);

// Finds an installed font that has a character, in the style of the document's font. Returns null if there is
// none.
FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode);

// Forgets which fonts are installed, so that the system is asked again.
void FSForgetInstalledFonts();
