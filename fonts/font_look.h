// The appearance of a font, deduced from its name and descriptor.
// Internal to fonts.
#pragma once

#include "fonts/document_font.h"

#include <string>

struct FSFontLook {
    std::string name; // the PostScript name: "Name-Bold" for "ABCDEF+Name,Bold"
    bool bold = false, italic = false, serif = false;
    bool isUnknown = false;     // whether a multiple-master font may be more similar than `face`
    const char* face = nullptr; // the name of the most similar font in the fixed set of substitutes
};
FSFontLook FSLookOf(PDFont& font);

// Returns the character that a code shows in Symbol or Wingdings. Returns 0 for other fonts and unknown
// codes.
uint32_t FSUnicodeOfSymbol(const PDFont& font, uint8_t code);
