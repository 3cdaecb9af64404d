/*
 * Recognizes the standard fonts by name and supplies their metrics, encodings and glyph widths. A
 * name is reduced to lower-case letters and digits, then the words for family and style are cut
 * out of it. It stands for a standard font only if nothing is left over. The resulting number
 * selects a resource with the metrics as text, which is parsed when the font is first asked for
 * and then kept.
 */
#include "fonts/standard_fonts.h"

#include "support/util.h"

#include <cstdlib>
#include <cstring>

namespace {

// The position in this list is the number of the font. PDStandardFontByName calculates the same
// numbers and Read adds them to a resource number, so the order must not change on its own.
constexpr const char* kNames[] = {
    "Courier",     "Courier-Oblique",   "Courier-Bold",   "Courier-BoldOblique",
    "Helvetica",   "Helvetica-Oblique", "Helvetica-Bold", "Helvetica-BoldOblique",
    "Times-Roman", "Times-Italic",      "Times-Bold",     "Times-BoldItalic",
    "Symbol",      "ZapfDingbats"};
constexpr int32_t kCount = int32_t(std::size(kNames));

struct FamilyName {
    const char* name;
    FSNameStyle::Family family;
};
// The first entry that a name begins with is taken, so a longer name must stand before its own
// beginning. If "courier" came first, "couriernew" would leave "new" behind and not count as a
// standard font.
constexpr FamilyName kFamilies[] = {
    {"couriernew", FSNameStyle::kCourier},
    {"courier", FSNameStyle::kCourier},
    {"arial", FSNameStyle::kHelvetica},
    {"helvetica", FSNameStyle::kHelvetica},
    {"timesnewroman", FSNameStyle::kTimes},
    {"times", FSNameStyle::kTimes},
    {"symbol", FSNameStyle::kSymbol},
    {"zapfdingbats", FSNameStyle::kZapfDingbats},
    {"itczapfdingbats", FSNameStyle::kZapfDingbats},
    {"monotypesorts", FSNameStyle::kZapfDingbats},
};

// Removes `word` from a name. Returns false if the name does not contain it.
bool Take(std::string& name, const char* word) {
    const size_t at = name.find(word);
    if (at == name.npos) return false;
    name.erase(at, std::strlen(word));
    return true;
}

PDStandardFont Read(int32_t font) {
    PDStandardFont result;
    int32_t size = 0;
    // The text is split in place, and the glyph names in `encoding` and `widths` point into it.
    // The result must therefore own it.
    result.text = {static_cast<char*>(RTLoadOwnResourceData(resource::Metrics + font, &size)),
                   [](char* text) { RTFreeResourceData(text); }};
    struct {
        const char* key;
        int16_t PDFontMetrics::*field;
    } static constexpr kFields[] = {{"Ascender", &PDFontMetrics::ascent},
                                    {"Descender", &PDFontMetrics::descent},
                                    {"CapHeight", &PDFontMetrics::capHeight},
                                    {"XHeight", &PDFontMetrics::xHeight},
                                    {"StemV", &PDFontMetrics::stemV}};
    PDFontMetrics& metrics = result.metrics;
    char* lines = nullptr;
    for (char* line = result.text ? strtok_r(result.text.get(), "\n", &lines) : nullptr; line;
         line = strtok_r(nullptr, "\n", &lines)) {
        char* words = nullptr;
        const char* first = strtok_r(line, " ", &words);
        auto number = [&] {
            const char* word = strtok_r(nullptr, " ", &words);
            return int16_t(word ? std::atoi(word) : 0);
        };
        if (RTisalpha(*first)) {
            const std::string_view key = first;
            if (key == "Flags") metrics.flags = number();
            if (key == "ItalicAngle") metrics.italicAngle = IntToFixed(number());
            if (key == "FontBBox")
                for (int16_t* side : {&metrics.left, &metrics.bottom, &metrics.right, &metrics.top})
                    *side = number();
            for (auto& field : kFields)
                if (key == field.key) metrics.*field.field = number();
            continue;
        }
        // All other lines hold a code, a width and a glyph name. For example, "65 722 A" gives the
        // glyph A a width of 722 and the code 65.
        const int16_t width = number();
        const char* name = strtok_r(nullptr, " ", &words);
        if (!name) continue;
        result.widths.emplace(name, width);
        // A code such as -1 gives the glyph a width, but no place in the encoding.
        if (const int code = std::atoi(first); code >= 0 && code < 256) result.encoding[size_t(code)] = name;
    }
    return result;
}

} // namespace

std::string FSLettersOf(std::string_view name) {
    std::string letters;
    for (char c : name)
        if (RTisalnum(uint8_t(c))) letters += char(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c);
    return letters;
}

FSNameStyle FSReadName(std::string_view name) {
    FSNameStyle style;
    // The tag of a subset is six characters and a plus sign, as in "ABCDEF+Arial".
    if (name.size() > 7 && name[6] == '+') name.remove_prefix(7);
    style.rest = FSLettersOf(name);
    for (const FamilyName& known : kFamilies) {
        if (!style.rest.starts_with(known.name)) continue;
        style.family = known.family;
        Take(style.rest, known.name);
        break;
    }
    style.bold = Take(style.rest, "bold");
    // Take is called before `style.italic` is tested, so that both words are removed even if the
    // first was found.
    for (const char* word : {"italic", "oblique"}) style.italic = Take(style.rest, word) || style.italic;
    // These words are dropped only after a known family; in other names they stay in `rest`. For
    // example, "TimesNewRomanPS-BoldItalicMT" has "psmt" left at this point, ends up empty, and so
    // is font 2 * 4 + 2 + 1 = 11.
    if (style.family != FSNameStyle::kOther)
        for (const char* word : {"psmt", "ps", "mt", "roman", "regular", "normal"}) Take(style.rest, word);
    return style;
}

int32_t PDStandardFontByName(std::string_view name) {
    const FSNameStyle style = FSReadName(name);
    if (style.family == FSNameStyle::kOther || !style.rest.empty()) return -1;
    // Symbol and ZapfDingbats have a single style, so bold and italic are ignored.
    if (style.family >= FSNameStyle::kSymbol) return 12 + (style.family - FSNameStyle::kSymbol);
    return style.family * 4 + style.bold * 2 + style.italic;
}

const char* PDStandardFontName(int32_t font) { return kNames[font]; }

int16_t PDStandardFont::WidthOf(const char* glyph) const {
    auto found = widths.find(glyph);
    return found == widths.end() ? int16_t(0) : found->second;
}

// `font` must be from 0 to 13, so callers have to rule out the -1 of PDStandardFontByName first.
// The reference stays valid, because an entry is never replaced.
const PDStandardFont& PDFindStandardFont(int32_t font) {
    static std::unique_ptr<PDStandardFont> fonts[kCount];
    if (!fonts[font]) fonts[font] = std::make_unique<PDStandardFont>(Read(font));
    return *fonts[font];
}
