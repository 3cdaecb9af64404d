// The characters of bitmap fonts in typeset papers.
//
// Typesetting programs have no names for the glyphs of their bitmap fonts, only codes. When a paper is
// converted to PDF, each glyph is named after its code, such as "a66" for the letter B. So the name tells the
// character, even if the PDF file gives the glyph another code.
//
// Internal to fonts.
#pragma once

#include <array>

struct PDCodeNames {
    // Whether the names are numbers in base 36. Each number is the code plus 360, so that code 14 has the
    // name "AE". A ToUnicode map made from such names is wrong, because it has the letter Æ for this code.
    bool areInBase36 = false;
    // The character for each code in the document, found by the name of its glyph. It is 0 if the name does
    // not have a form such as "a66", and U+FFFD if the name has this form, but its character is unknown.
    std::array<char16_t, 256> unicodes = {};
};

// Finds the character for each code of a font from the name of its glyph, names[code]. In a bitmap font,
// hasBitmap[code] says whether there is such a glyph. In other fonts, it is false for all codes.
PDCodeNames PDReadCodeNames(const char* const* names, const std::array<bool, 256>& hasBitmap);
