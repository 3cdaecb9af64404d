#include "fonts/code_names.h"

#include "fonts/encodings.h"
#include "support/util.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <string>

namespace {

using Codes = std::array<bool, 256>;

bool HasAny(const Codes& codes, size_t first, size_t last) {
    return std::any_of(&codes[first], &codes[last] + 1, std::identity());
}

// Whether the name of a glyph contains its own `code`. Some programs call the glyph of code 66 "a66", "MT66",
// "x42" or "#42".
bool IsNamedAfter(std::string_view name, int code) {
    char hexadecimal[3];
    std::snprintf(hexadecimal, sizeof hexadecimal, "%02X", uint8_t(code));
    const bool isHexadecimal = name.starts_with('x') || name.starts_with('#');
    const size_t letters = size_t(std::ranges::find_if_not(name, RTisalpha) - name.begin());
    return (isHexadecimal && name.substr(1) == hexadecimal) ||
           (letters > 0 && name.substr(letters) == std::to_string(code));
}

// Returns the code that a glyph name contains as a number in `base`, or -1 if the name is something else. The
// name of the glyph for code 66 is "66" in base 10. In base 36, the code is increased by 360, so that the
// name is "BU".
int NumberIn(std::string_view name, int base) {
    constexpr std::string_view kDigits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    int number = 0;
    for (char c : name.substr(0, 4)) {
        const size_t digit = kDigits.find(c);
        if (digit >= size_t(base)) return -1;
        number = number * base + int(digit);
    }
    if (base == 36) number -= 360;
    return number >= 0 && number < 256 ? number : -1;
}

// Returns 10 or 36 if all glyphs of a bitmap font are named after codes, as numbers in this base. Otherwise
// returns 0. Some names could also mean something else: "8" can be a character, "BE" a hexadecimal number,
// and "AE" is the letter Æ. If a font has only such names, they count as numbers only if each is the code
// that its glyph has in the document.
int BaseOf(const char* const* names, const Codes& hasBitmap) {
    for (const int base : {10, 36}) {
        bool areNumbers = true, areOwn = HasAny(hasBitmap, 0, 255), isCertain = false;
        for (int code = 0; code < 256; code++) {
            if (!hasBitmap[size_t(code)]) continue;
            const std::string_view name = names[code];
            const int number = NumberIn(name, base);
            areNumbers &= number >= 0;
            areOwn &= number == code;
            isCertain |= name.size() > 1 && name[1] > (base == 36 ? 'F' : 0);
        }
        if (areNumbers && (areOwn || isCertain)) return base;
    }
    return 0;
}

// Returns the code that a glyph had in the typesetting program, or -1 if its name does not tell this. `code`
// is the code of the glyph in the document, and `base` is the result of BaseOf.
int TypesetCode(std::string_view name, int code, int base) {
    if (base) return NumberIn(name, base);
    if (IsNamedAfter(name, code)) return code;
    // The name can also be the ASCII character whose value is the original code. But some programs name the
    // glyph of code 0 ";", and that of the semicolon ";;". Others name the glyph of code 0 "," or "?".
    if (name == ";;") return ';';
    if (name.size() != 1) return -1;
    if ((name == ";" && code != ';') || (code == 0 && (name == "," || name == "?"))) return 0;
    return uint8_t(name[0]);
}

// Whether a font has one of the letters a, l, m, n and o, which nearly all words contain. Most fonts for
// symbols have no glyphs at the codes of these letters.
bool HasWords(const Codes& has) { return has['a'] || HasAny(has, 'l', 'o'); }

// Whether a font has codes above 127, which are mostly letters with accents. The fonts for formulas and the
// older ones for text have none.
bool HasAccents(const Codes& has) { return HasAny(has, 128, 255); }

// Whether a bitmap font is for formulas. Such a font has symbols or Greek letters, but no parentheses. If it
// also has letters (for variables), it has no glyphs at the codes from "(" to "/", because its punctuation
// has other codes.
bool IsForFormulas(const Codes& has) {
    if (HasAccents(has)) return false;
    // Glyphs at the codes below 32 usually mean that the font has symbols. There are two exceptions. Fonts
    // for text have accents, quotation marks, dashes and ligatures there. They are recognized by their "o".
    // Fonts for page numbers can have dashes there. They are recognized by their digits, and have no glyphs
    // at the codes up to 10.
    const bool hasSymbols =
        !has['o'] && (HasAny(has, 0, 10) || (HasAny(has, 16, 31) && !HasAny(has, '0', '9')));
    if (!HasWords(has)) return hasSymbols && !has['('];
    return (hasSymbols || HasAny(has, ';', '<')) && !HasAny(has, '(', '/');
}

// Returns the character that `code` has in the bitmap fonts of typesetting programs, or U+FFFD if it is
// unknown. Some codes have another character in each kind of font. The kind is guessed from `has`, which says
// for which codes the font has glyphs. Fonts for text have one of two encodings, with ligatures from code 11
// or from code 27. In fonts for formulas, only letters, digits and some punctuation are known.
char16_t UnicodeOf(size_t code, const Codes& has) {
    constexpr std::u16string_view kFirst11 = u"ΓΔΘΛΞΠΣΥΦΨΩﬀﬁﬂﬃﬄıȷ`´ˇ˘¯˚¸ßæœøÆŒØ";
    constexpr std::u16string_view kFirst27 = u"`´ˆ˜¨˝˚ˇ˘¯˙¸˛‚‹›“”„«»–—\uFFFD\uFFFDıȷﬀﬁﬂﬃﬄ";
    // The characters from code 128 in fonts for text. Code 223 is a capital ß, but is read as a small one. A
    // search could not find the capital letter, because code page 850 does not have it.
    constexpr std::u16string_view kAccents =
        u"ĂĄĆČĎĚĘĞĹĽŁŃŇŊŐŔŘŚŠŞŤŢŰŮŸŹŽŻĲİđ§ăąćčďěęğĺľłńňŋőŕřśšşťţűůÿźžżĳ¡¿£"
        u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖŒØÙÚÛÜÝÞßàáâãäåæçèéêëìíîïðñòóôõöœøùúûüýþß";
    constexpr std::string_view kOtherCodes = "\"<>\\{|}\x7F";
    constexpr std::u16string_view kOther11 = u"”¡¿“–—˝¨"; // the characters that replace `kOtherCodes`
    if (IsForFormulas(has) && !RTisalpha(int(code))) {
        // At the codes from "0" to "?", only fonts for variables have digits and punctuation. Other fonts for
        // formulas have symbols there.
        const bool hasVariables = HasWords(has) || has['<'];
        return hasVariables && code >= '0' && code <= '?' ? u"0123456789.,</>*"[code - '0'] : 0xFFFD;
    }
    const bool isFirst11 = HasWords(has) && HasAny(has, 11, 15) && !HasAccents(has);
    // The encoding with ligatures from code 27 is recognized by these ligatures. But fonts for headings often
    // have none. Then the quotation marks and dashes from code 16 tell the encoding, if the font also has
    // letters with accents. In fonts without such letters, these codes can have other characters.
    const bool isFirst27 = HasWords(has) && HasAny(has, HasAccents(has) ? 16 : 27, 31);
    if (code < ' ') return isFirst11 ? kFirst11[code] : isFirst27 ? kFirst27[code] : 0xFFFD;
    // In fonts for text, the codes from 128 are letters with accents, even if the font has no ligatures. In
    // fonts for symbols, characters such as ° and © have the codes of WinAnsiEncoding.
    if (code >= 128 && HasWords(has)) return kAccents[code - 128];
    // In most fonts with ligatures from code 11, the codes in `kOtherCodes` do not have their ASCII
    // characters. Typewriter fonts are the exception. They have no "ff" and "fi" (codes 11 and 12).
    if (isFirst11 && (has[11] || has[12]))
        if (const size_t at = kOtherCodes.find(char(code)); at != kOtherCodes.npos) return kOther11[at];
    const char* name = PDEncodeLoadEnc(resource::WinAnsiEncoding)[code];
    return name && code != 0x7F ? char16_t(PDUnicodeOfGlyphName(name)) : 0xFFFD;
}

} // namespace

PDCodeNames PDReadCodeNames(const char* const* names, const std::array<bool, 256>& hasBitmap) {
    const int base = BaseOf(names, hasBitmap);
    std::array<int, 256> codes;
    std::array<bool, 256> has = {};
    for (size_t i = 0; i < 256; i++) {
        codes[i] = names[i] ? TypesetCode(names[i], int(i), base) : -1;
        if (hasBitmap[i]) has[codes[i] < 0 ? i : size_t(codes[i])] = true;
    }
    PDCodeNames result = {.areInBase36 = base == 36};
    // If a font has glyphs at all codes from 1 to 32, a program has probably numbered the glyphs in the order
    // of their use, so that these codes say nothing about the characters. If the glyph names are plain
    // numbers, this is true of all codes. With names such as "a66", the codes above 32 can still be the
    // original ones.
    if (std::all_of(&has[1], &has[' '], std::identity())) {
        if (base) return result;
        has.fill(false);
    }
    for (size_t i = 0; i < 256; i++)
        if (codes[i] >= 0) result.unicodes[i] = UnicodeOf(size_t(codes[i]), has);
    return result;
}
