/*
 * Reduces a glyph name step by step until the encoding or the ligature list knows it. A name is
 * first tried whole, then with its style and accent suffixes cut off one after the other, and
 * finally through a table of interchangeable glyphs. A separate exact lookup tells whether a name
 * ends a word. It looks at the name it is given, so a caller that passes the full name gets an
 * answer that does not depend on how the name was shortened.
 */
#include "content/words/glyph_names.h"

#include <algorithm>
#include <string>
#include <unordered_set>

// The null at the end stops the search in IsLigature, so it must stay last. Each name has at most
// three letters, because PDWordCharMap has room for three and a zero.
const char* const kPDLigatures[17] = {"fi", "fl", "ff", "ffi", "ffl", "ch", "cl", "ct",   "ll",
                                      "ss", "fs", "st", "oe",  "ae",  "OE", "AE", nullptr};

// The order matters, because the first suffix of this list that occurs in a name is cut. Styles
// come before accents, so "Aacutesmall" is first tried as "Aacute", and becomes "A" only if the
// encoding lacks that too.
static constexpr std::string_view kSuffixes[] = {
    "superior", "inferior",   "small",        "oldstyle", "swash", "alt",       "grave",
    "acute",    "circumflex", "tilde",        "macron",   "breve", "dotaccent", "dieresis",
    "ring",     "cedilla",    "hungarumlaut", "ogonek",   "caron", "slash"};

// Glyphs in the same group can replace each other. The first one that the encoding has is taken.
static constexpr struct {
    std::string_view name;
    int group;
} kEquivalents[] = {
    {"quotesingle", 1},    {"quoteright", 1}, {"quoteleft", 1},  {"quotedbl", 2}, {"quotedblright", 2},
    {"quotedblleft", 2},   {"tilde", 3},      {"asciitilde", 3}, {"dotlessi", 4}, {"i", 4},
    {"hungarumlaut", 5},   {"dieresis", 5},   {"ring", 6},       {"degree", 6},   {"bullet", 7},
    {"periodcentered", 7}, {"period", 7},     {"dagger", 8},     {"asterisk", 8}, {"daggerdbl", 8},
    {"hyphen", 9},
};

static int32_t Find(std::string_view name, const char* const* encoding, int32_t code) {
    // An encoding can have the same name at two codes. Trying `code` first keeps the one that the
    // font uses, where the loop would return the lowest.
    if (encoding[code] && name == encoding[code]) return code;
    for (int32_t i = 0; i < 256; i++) {
        if (encoding[i] && name == encoding[i]) return i;
    }
    return kNoGlyphCode;
}

static bool IsLigature(std::string_view name, const char* const* ligatures) {
    if (name.size() >= 6) return false;
    while (*ligatures && name != *ligatures) ligatures++;
    return *ligatures != nullptr;
}

int32_t PDWFMapGlyphName(std::string_view name, const char* const* encoding, int32_t code,
                         const char* const* ligatures, std::string_view* letters) {
    // This loop ends because each pass makes the name shorter.
    for (bool wasCut = true; wasCut;) {
        // Ligatures are tested before the encoding, so "fi" is split into letters even if the
        // encoding has a glyph for it. "OEsmall" gets here in the second pass, as "OE".
        if (IsLigature(name, ligatures)) {
            *letters = name;
            // `letters` points into the characters of the caller's name, so these must outlive it.
            return kLigatureCode;
        }
        if (const int32_t found = Find(name, encoding, code); found != kNoGlyphCode) return found;
        wasCut = false;
        for (const std::string_view suffix : kSuffixes) {
            const size_t at = name.find(suffix);
            // A suffix at the start is the glyph itself, such as "grave", and cutting there would
            // leave an empty name.
            if (at == 0 || at == name.npos) continue;
            name = name.substr(0, at);
            // The code belonged to the full name and says nothing about the shortened one.
            code = 0;
            wasCut = true;
            break;
        }
    }
    // If the encoding has neither "bullet" nor "periodcentered", for example, a bullet becomes
    // "period".
    for (const auto& own : kEquivalents) {
        if (own.name != name) continue;
        for (const auto& other : kEquivalents) {
            if (other.group != own.group) continue;
            if (const int32_t found = Find(other.name, encoding, 0); found != kNoGlyphCode) return found;
        }
    }
    return kNoGlyphCode;
}

bool PDWFEndsWord(std::string_view name) {
    static const std::unordered_set<std::string_view> names = {
        "space",          "exclam",         "quotedbl",      "numbersign",    "dollar",
        "percent",        "ampersand",      "parenleft",     "parenright",    "plus",
        "comma",          "period",         "slash",         "colon",         "semicolon",
        "less",           "equal",          "greater",       "question",      "at",
        "bracketleft",    "braceright",     "bar",           "bullet",        "florin",
        "quotedblbase",   "ellipsis",       "perthousand",   "quotedblleft",  "emdash",
        "quotedblright",  "endash",         "trademark",     "tilda",         "exclamdown",
        "cent",           "sterling",       "currency",      "yen",           "brokenbar",
        "section",        "copyright",      "ordfeminine",   "registered",    "guillemotleft",
        "logicalnot",     "degree",         "plusminus",     "twosuperior",   "threesuperior",
        "paragraph",      "periodcentered", "onesuperior",   "ordmasculine",  "onequarter",
        "guillemotright", "onehalf",        "threequarters", "questiondown",  "multiply",
        "hyphen",         "divide",         "tilde",         "asciitilde",    "circumflex",
        "asciicircum",    "quoteleft",      "underscore",    "guilsinglleft", "quotesinglbase",
        "guilsinglright", "fraction",       "asterisk",      "backslash",     "dagger",
        "braceleft",      "bracketright",   "daggerdbl"};
    return names.contains(name);
}
