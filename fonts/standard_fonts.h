// The 14 standard fonts: documents may use them without giving widths, a descriptor or a
// program.
// Internal to fonts.
#pragma once

#include "fonts/encodings.h"

#include <string>
#include <string_view>
#include <unordered_map>

std::string FSLettersOf(std::string_view name); // in lower case, without spaces and signs

// The properties of a font that can be deduced from its name.
struct FSNameStyle {
    // Courier, Helvetica, Times, Symbol and ZapfDingbats under their many names; otherwise kOther.
    enum Family { kCourier, kHelvetica, kTimes, kSymbol, kZapfDingbats, kOther };

    Family family = kOther;
    bool bold = false, italic = false;
    std::string rest; // of the name, in lower case, when the words above are taken out
};
FSNameStyle FSReadName(std::string_view name); // with or without a subset's tag

// 0 to 13 for Courier, Helvetica and Times (each plain, slanted, bold, and both), Symbol and
// ZapfDingbats, and for what other systems call these; -1 for others.
int32_t PDStandardFontByName(std::string_view name);
const char* PDStandardFontName(int32_t font);

struct PDStandardFont {
    PDFontMetrics metrics = {};
    PDGlyphNames encoding = {}; // of its own
    std::unordered_map<std::string_view, int16_t> widths;

    int16_t WidthOf(const char* glyph) const;                      // 0 when it has no such glyph
    std::unique_ptr<char, void (*)(char*)> text{nullptr, nullptr}; // where the names are
};
const PDStandardFont& PDFindStandardFont(int32_t font);
