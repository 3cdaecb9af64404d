// Substitutes for fonts that documents name but do not embed.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"
#include "fonts/programs/font_program.h"

struct FSStandIn {
    enum Kind {
        kInstalled, // the named font itself
        kStandard,  // one with the same metrics
        kSimilar,
        kImitation, // a multiple-master font with the stems and widths of the named one
    };

    FSProgramPtr program; // null: the system has no fonts at all
    std::string name;
    Kind kind = kSimilar;
    bool wantsItalic = false; // but the program is upright
};

// The standard fonts and similar ones are taken from one set of fonts, others by name if they
// are installed, and Asian fonts by their character collection. A font that resembles none is
// imitated, if a multiple-master font for that purpose is installed.
FSStandIn FSFindStandIn(PDFont& font);

// An installed font with this character, in the style of the document's font; null when there is
// none.
FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode);

void FSForgetInstalledFonts();
