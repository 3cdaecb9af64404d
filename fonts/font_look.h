// The appearance of a font, deduced from its name and descriptor without the font program.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"

#include <string>

struct FSFontLook {
    std::string name; // as the system would know it: "Name-Bold" for "ABCDEF+Name,Bold"
    bool bold = false, italic = false, serif = false;
    bool isUnknown = false;     // of an unknown family; only whether it has serifs is known
    const char* face = nullptr; // that of the built-in fonts which comes closest
};
FSFontLook FSLookOf(PDFont& font);

// The character that a font of symbols has at a code, for the well-known symbol fonts;
// 0 for other fonts and codes.
uint32_t FSUnicodeOfSymbol(const PDFont& font, uint8_t code);
