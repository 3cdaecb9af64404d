// A font's name is more reliable than its descriptor, because many programs write the same flags for every
// font.
#include "fonts/font_look.h"

#include "fonts/standard_fonts.h"
#include "fonts/substitutes.h"
#include "support/atom.h"

#include <algorithm>

namespace {

// --- Names ---------------------------------------------------------------------------

// Whether a name contains one of `words`, which are separated by spaces. A word after ^ must be at the start
// of the name.
bool Says(std::string_view name, std::string_view words) {
    for (size_t start = 0, end = 0; end != words.npos; start = end + 1) {
        end = words.find(' ', start);
        const std::string_view word = words.substr(start, end - start);
        if (word[0] == '^' ? name.starts_with(word.substr(1)) : name.find(word) != name.npos) return true;
    }
    return false;
}

// Returns the PostScript name that the font would have if it were installed.
std::string SystemName(const PDFont& font) {
    const PDFont& named = PDFontWithGlyphs(font);
    std::string name = RTAtomGetString(named.name);
    if (PDFontIsSubset(&named)) name.erase(0, name.find('+') + 1);
    name.erase(std::min(name.find("-Identity"), name.size()));
    std::erase(name, ' ');
    std::replace(name.begin(), name.end(), ',', '-');
    return name;
}

// --- Families ------------------------------------------------------------------------

struct Family {
    const char* faces[4]; // regular, italic, bold, bold italic
};
constexpr Family kMono = {
    {"NimbusMonoPS-Regular", "NimbusMonoPS-Italic", "NimbusMonoPS-Bold", "NimbusMonoPS-BoldItalic"}};
constexpr Family kSans = {
    {"NimbusSans-Regular", "NimbusSans-Italic", "NimbusSans-Bold", "NimbusSans-BoldItalic"}};
constexpr Family kNarrow = {{"NimbusSansNarrow-Regular", "NimbusSansNarrow-Oblique", "NimbusSansNarrow-Bold",
                             "NimbusSansNarrow-BoldOblique"}};
constexpr Family kRoman = {
    {"NimbusRoman-Regular", "NimbusRoman-Italic", "NimbusRoman-Bold", "NimbusRoman-BoldItalic"}};
constexpr Family kPalatino = {{"P052-Roman", "P052-Italic", "P052-Bold", "P052-BoldItalic"}};
constexpr Family kCentury = {{"C059-Roman", "C059-Italic", "C059-Bold", "C059-BdIta"}};
constexpr Family kBookman = {
    {"URWBookman-Light", "URWBookman-LightItalic", "URWBookman-Demi", "URWBookman-DemiItalic"}};
constexpr Family kGothic = {
    {"URWGothic-Book", "URWGothic-BookOblique", "URWGothic-Demi", "URWGothic-DemiOblique"}};
constexpr Family kChancery = {
    {"Z003-MediumItalic", "Z003-MediumItalic", "Z003-MediumItalic", "Z003-MediumItalic"}};
constexpr Family kSymbol = {
    {"StandardSymbolsPS", "StandardSymbolsPS", "StandardSymbolsPS", "StandardSymbolsPS"}};
constexpr Family kDingbats = {{"D050000L", "D050000L", "D050000L", "D050000L"}};

// A family of substitutes, and words in the names of fonts that resemble it.
struct Relatives {
    const char* words;
    const Family* family;
};

// The first entry with a word that occurs in a font's name determines the family that the font resembles. TeX
// fonts, such as cmr10, are recognized by the first letters of their names.
constexpr Relatives kByName[] = {
    {"courier typewriter consol menlo monaco nimbusmon ^cmtt ^cmitt ^cmsltt ^sftt ^ectt", &kMono},
    {"palatino palladio bookantiqua pagella p052", &kPalatino},
    {"schoolbook schlbk centuryold centurysch schola c059", &kCentury},
    {"bookman bonum", &kBookman},
    {"avantgarde centurygothic urwgothic adventor futura", &kGothic},
    {"chancery corsiva z003", &kChancery},
    {"standardsym", &kSymbol},
    {"dingbats", &kDingbats},
    {"^cmss ^sfss ^sfsx ^sfsi ^ecss", &kSans},
    {"^cmr ^cmb ^cmti ^cmmi ^cmsl ^cmcsc ^cmsy ^sfrm ^sfb ^sfti ^sfsl ^sfcc ^ecrm ^ecb ^ecti ^lmmath",
     &kRoman},
};
// Words in a font's name that show which family the font resembles. They do not show whether the font has a
// fixed pitch, so FamilyOf finds that out first.
constexpr Relatives kByKind[] = {
    {"mincho heiseimin kozmin ming song sung simsun myeongjo myungjo batang", &kRoman},
    {"sans grotesk goth kaku ^arial helvetica nimbussan verdana tahoma calibri segoe simhei heiti gulim "
     "dotum",
     &kSans},
    {"times roman nimbusrom serif garamond georgia cambria minion bodoni baskerville caslon charter utopia",
     &kRoman},
    {"century", &kCentury},
};
constexpr const Family* kStandardFamilies[] = {&kMono, &kSans, &kRoman, &kSymbol,
                                               &kDingbats}; // by FSNameStyle::Family

const Family* FindRelative(std::span<const Relatives> table, std::string_view name) {
    for (const Relatives& relatives : table)
        if (Says(name, relatives.words)) return relatives.family;
    return nullptr;
}

// Returns the substitutes for a font. `name` must not contain a style such as "Roman", which would be
// mistaken for a family.
const Family& FamilyOf(std::string_view name, int32_t flags) {
    if (const Family* family = FindRelative(kByName, name)) return *family;
    if (const FSNameStyle standard = FSReadName(name); standard.family != FSNameStyle::kOther)
        return *kStandardFamilies[standard.family];
    if (flags & kFontFixedPitch || (Says(name, "mono") && !Says(name, "monotype"))) return kMono;
    if (const Family* family = FindRelative(kByKind, name)) return *family;
    if (flags & kFontScript) return kChancery;
    return flags & kFontSerif ? kRoman : kSans;
}

FSSubstitutes chosenSubstitutes = FSSubstitutes::SansAndSerif;

// Returns the family to use instead of `family` if the user wants only sans-serif or only serif substitutes.
const Family* AsChosen(const Family* family) {
    if (family == &kMono || family == &kSymbol || family == &kDingbats) return family;
    if (chosenSubstitutes == FSSubstitutes::SansOnly) return &kSans;
    return chosenSubstitutes == FSSubstitutes::SerifOnly ? &kRoman : family;
}

// --- Styles ------------------------------------------------------------------------------

bool HasBoldStems(const PDFontMetrics& metrics) {
    constexpr int kBoldStem = 110;
    // Some applications do not know the stem width, and calculate it from the font's box. Such a value does
    // not show that the font is bold.
    const bool isMadeUp = metrics.stemV == metrics.right * 15 / 100;
    return metrics.flags & kFontForceBold || (metrics.stemV > kBoldStem && !isMadeUp);
}

} // namespace

void FSSetSubstitutes(FSSubstitutes choice) { chosenSubstitutes = choice; }

FSFontLook FSLookOf(PDFont& font) {
    PDFontMetrics metrics;
    PDFontGetMetrics(&font, &metrics);
    FSFontLook look = {SystemName(font)};
    const std::string all = FSLettersOf(look.name),
                      name = FSLettersOf(look.name.substr(0, look.name.find('-')));
    const std::string style = all.substr(name.size());
    const bool saysBold =
        Says(all, "bold black heavy demi ^cmb ^cmssbx ^sfb ^sfsx ^ecb") || Says(style, "^bd ^blk");
    const bool saysPlain = Says(style, "regu roman book light") || PDStandardFontOf(font) >= 0;
    look.bold = saysBold || (!saysPlain && HasBoldStems(metrics));
    look.italic = Says(all, "italic oblique slant ^cmti ^cmmi ^cmsl ^sfti ^sfsl ^ecti") ||
                  style.ends_with("it") || style.ends_with("ital") || metrics.flags & kFontItalic ||
                  metrics.italicAngle != 0;

    const Family* family = &FamilyOf(name, metrics.flags);
    if (PDStandardFontByName(look.name) < 0) family = AsChosen(family);
    if (family == &kSans && (Says(all, "narrow condensed") || Says(style, "cond"))) family = &kNarrow;
    look.face = family->faces[look.bold * 2 + look.italic];
    const Family* kind = family == &kMono ? FindRelative(kByKind, name) : family;
    look.serif = kind && kind != &kSans && kind != &kNarrow && kind != &kGothic;
    look.isUnknown = (family == &kSans || family == &kNarrow || family == &kRoman) &&
                     FSReadName(name).family == FSNameStyle::kOther;
    return look;
}

uint32_t FSUnicodeOfSymbol(const PDFont& font, uint8_t code) {
    constexpr int32_t kSymbolFont = 12;
    // The characters of Wingdings that are used in lists and forms.
    static constexpr std::pair<uint8_t, char16_t> kMarks[] = {
        {0x21, u'✎'}, {0x22, u'✂'}, {0x28, u'☎'}, {0x2A, u'✉'}, {0x46, u'☞'}, {0x4A, u'☺'}, {0x4C, u'☹'},
        {0x6C, u'●'}, {0x6D, u'❍'}, {0x6E, u'■'}, {0x6F, u'□'}, {0x70, u'□'}, {0x71, u'❑'}, {0x72, u'❒'},
        {0x73, u'⬧'}, {0x75, u'◆'}, {0x76, u'❖'}, {0x77, u'◆'}, {0x78, u'☒'}, {0x9F, u'•'}, {0xA1, u'○'},
        {0xA7, u'▪'}, {0xA8, u'□'}, {0xAB, u'★'}, {0xD8, u'➢'}, {0xDF, u'←'}, {0xE0, u'→'}, {0xE8, u'➔'},
        {0xF0, u'⇨'}, {0xFB, u'✗'}, {0xFC, u'✓'}, {0xFD, u'☒'}, {0xFE, u'☑'},
    };
    const std::string name = SystemName(font);
    if (PDStandardFontByName(name) == kSymbolFont) {
        const char* glyph = PDFindStandardFont(kSymbolFont).encoding[code];
        return glyph ? PDUnicodeOfGlyphName(glyph) : 0;
    }
    if (name.substr(0, name.find('-')) != "Wingdings") return 0;
    for (auto [known, unicode] : kMarks)
        if (known == code) return unicode;
    return 0;
}
