/*
 * Merges a letter and an accent that were shown on top of each other into one accented character.
 * PDCombineAccents compares each glyph with the next one, so the two must be neighbors in the
 * list. If they overlap, the name of the accent is appended to the letter, and the result is
 * looked up as a glyph name. No glyph is removed: the letter gets new text, and the accent is only
 * marked.
 */
#include "content/words/accents.h"

#include "fonts/encodings.h"

#include <cstring>
#include <string>

namespace {

// Spacing accents such as 0xB4 and combining ones such as 0x301 give the same name. Returns null
// for other characters.
const char* AccentName(char32_t c) {
    static constexpr struct {
        char32_t unicode;
        const char* name;
    } accents[] = {{'^', "circumflex"},     {'`', "grave"},      {'~', "tilde"},    {0xA8, "dieresis"},
                   {0xAF, "macron"},        {0xB4, "acute"},     {0xB8, "cedilla"}, {0x2C6, "circumflex"},
                   {0x2C7, "caron"},        {0x2C9, "macron"},   {0x2CB, "grave"},  {0x2D8, "breve"},
                   {0x2D9, "dotaccent"},    {0x2DA, "ring"},     {0x2DB, "ogonek"}, {0x2DC, "tilde"},
                   {0x2DD, "hungarumlaut"}, {0x300, "grave"},    {0x301, "acute"},  {0x302, "circumflex"},
                   {0x303, "tilde"},        {0x308, "dieresis"}, {0x30C, "caron"},  {0x327, "cedilla"}};
    for (const auto& accent : accents) {
        if (accent.unicode == c) return accent.name;
    }
    return nullptr;
}

// Builds a glyph name: 'e' and "acute" give "eacute", the name of U+00E9. The dotless i counts as
// 'i', because names such as "iacute" contain the plain letter. Returns 0 if the letter is not an
// ASCII letter.
char32_t Combine(char32_t letter, const char* accent) {
    if (letter == 0x131) letter = 'i';
    const bool isLetter = letter < 0x80 && std::isalpha(int(letter));
    return isLetter ? PDUnicodeOfGlyphName((std::string(1, char(letter)) + accent).c_str()) : 0;
}

// More than half of the narrower glyph must be covered. For a letter from 0 to 10 and an accent
// from 3 to 7, the common part is 4, which is more than 2. Glyphs that are side by side have a
// common part of zero or less.
bool Overlap(const PDTextGlyph& a, const PDTextGlyph& b) {
    const double common = std::min(a.end, b.end) - std::max(a.start, b.start);
    return common > 0.5 * std::min(a.end - a.start, b.end - b.start);
}

} // namespace

void PDCombineAccents(std::vector<PDTextGlyph>& glyphs, const std::vector<PDTextRun>& runs) {
    auto fontOf = [&](const PDTextGlyph& glyph) { return runs[size_t(glyph.run)].font; };
    auto unicodeOf = [&](const PDTextGlyph& glyph) { return fontOf(glyph)->Chars(*glyph.text)[0].unicode; };
    for (size_t i = 0; i + 1 < glyphs.size(); i++) {
        // A glyph that already served as the accent of the one before it must not be combined
        // again.
        if (glyphs[i].isPassedOver || !Overlap(glyphs[i], glyphs[i + 1])) continue;
        // The glyphs `i` and `i + 1` overlap. Either of them can be the accent of the other one.
        for (const size_t accent : {i, i + 1}) {
            // The index is that of the other glyph of the pair: for `i` = 4, accent 4 gives letter
            // 5, and accent 5 gives letter 4.
            PDTextGlyph& letter = glyphs[2 * i + 1 - accent];
            const char* name = AccentName(unicodeOf(glyphs[accent]));
            const char32_t combined = name ? Combine(unicodeOf(letter), name) : 0;
            if (!combined) continue;
            // The glyph keeps only a pointer, so the combined text must stay in the font for as
            // long as the glyphs are used.
            letter.text = &fontOf(letter)->Combined(combined);
            glyphs[accent].isPassedOver = true;
            break;
        }
    }
}
