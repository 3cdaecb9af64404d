// What a font looks like, as far as its name and its descriptor tell without the program.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"

#include <string>

struct FSFontLook {
    std::string name; // as the system would know it: "Name-Bold" for "ABCDEF+Name,Bold"
    bool bold = false, italic = false, serif = false;
    bool isUnknown = false;     // of no family that we have, and only plainly with or without serifs
    const char* face = nullptr; // that of the built-in fonts which comes closest
};
FSFontLook FSLookOf(PDFont& font);

// The character that a font of symbols has at a code, for the well-known symbol fonts;
// 0 for other fonts and codes.
uint32_t FSUnicodeOfSymbol(const PDFont& font, uint8_t code);
