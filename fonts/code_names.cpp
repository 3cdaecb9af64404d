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

// Returns the character of a typesetter's code, or U+FFFD if it is unknown. `has` says for which codes the
// font has glyphs. Most characters are those of WinAnsiEncoding. The others depend on the font. Fonts for
// text have five ligatures, beginning at code 11 or 27. Fonts for formulas have many symbols, which are
// unknown.
char16_t UnicodeOf(size_t code, const Codes& has) {
    if (IsForFormulas(has) && !RTisalpha(int(code))) {
        // Only fonts with variables have digits and punctuation. The other fonts have symbols instead.
        const bool hasVariables = HasWords(has) || has['<'];
        return hasVariables && code >= '0' && code <= '?' ? u"0123456789.,</>*"[code - '0'] : 0xFFFD;
    }
    const size_t first = HasAny(has, 11, 15) ? 11 : 27;
    const bool isLigature = HasWords(has) && code >= first && code < first + 5;
    if (code < ' ') return isLigature ? char16_t(0xFB00 + code - first) : 0xFFFD;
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
