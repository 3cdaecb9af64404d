// Substitutes for fonts that are not embedded in the document.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"
#include "fonts/programs/font_program.h"

// The installed font that replaces a font of the document.
struct FSStandIn {
    enum Kind {
        kInstalled, // the font that the document names
        kStandard,  // a font with the same metrics as a standard font
        kSimilar,
        kImitation, // a multiple-master font with the stems and widths of the named one
    };

    FSProgramPtr program; // null if the system has no fonts
    std::string name;
    Kind kind = kSimilar;
    bool wantsItalic = false; // whether the document's font is italic, but the program is upright
};

// Finds a substitute for a font. The standard fonts and similar ones are replaced by a fixed set of fonts.
// Other fonts are found by name if they are installed, and Asian fonts by their character collection. If a
// font is unlike any of these, it is imitated, provided that a multiple-master font for this purpose is
// installed.
FSStandIn FSFindStandIn(PDFont& font);

// Finds an installed font that has a character, in the style of the document's font. Returns null if there is
// none.
FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode);

// Forgets which fonts are installed, so that the system is asked again.
void FSForgetInstalledFonts();
