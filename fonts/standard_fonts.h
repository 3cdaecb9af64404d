// The 14 standard fonts. Documents may use them without giving widths, a descriptor or a font program.
// Internal to fonts.
#pragma once

#include "fonts/encodings.h"

#include <string>
#include <string_view>
#include <unordered_map>

std::string FSLettersOf(std::string_view name); // the letters and digits of `name`, in lower case

// The properties of a font that can be deduced from its name.
struct FSNameStyle {
    // The families of the standard fonts. Other names, such as Arial for Helvetica, are recognized.
    enum Family { kCourier, kHelvetica, kTimes, kSymbol, kZapfDingbats, kOther };

    Family family = kOther;
    bool bold = false, italic = false;
    std::string rest; // the rest of the name in lower case, without the words for family and style
};
FSNameStyle FSReadName(std::string_view name); // the name may begin with the tag of a subset

// Returns the number of the standard font with this name, or -1 if there is none. The numbers are: 0 to 3
// Courier, 4 to 7 Helvetica, 8 to 11 Times (each regular, italic, bold, bold italic), 12 Symbol, 13
// ZapfDingbats. Other names for these fonts are also accepted.
int32_t PDStandardFontByName(std::string_view name);
const char* PDStandardFontName(int32_t font);

struct PDStandardFont {
    PDFontMetrics metrics = {};
    PDGlyphNames encoding = {}; // the font's own encoding
    std::unordered_map<std::string_view, int16_t> widths;

    int16_t WidthOf(const char* glyph) const;                      // 0 if there is no such glyph
    std::unique_ptr<char, void (*)(char*)> text{nullptr, nullptr}; // the text that the glyph names point to
};
const PDStandardFont& PDFindStandardFont(int32_t font);
