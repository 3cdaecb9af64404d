#include "fonts/stand_in.h"

#include "fonts/standard_fonts.h"
#include "platform/control/font_files.h"
#include "support/atom.h"

#include <map>

namespace {

// --- Installed programs ------------------------------------------------------------

// Kept as long as a document uses them. The list remembers what is not there, too.
struct Installed {
    bool looked = false;
    platform::FontFile file;
    std::weak_ptr<const FSFontProgram> program;
};
std::map<std::string, Installed> installed;

template <class Find> FSProgramPtr Open(const std::string& key, Find find) {
    Installed& font = installed[key];
    if (FSProgramPtr program = font.program.lock()) return program;
    if (!font.looked) font.file = find();
    font.looked = true;
    if (!font.file) return nullptr;
    const FSProgramPtr program =
        FSOpenFontProgram(FEBytes{{font.file.data, font.file.size}, font.file.owner}, font.file.face);
    font.program = program;
    return program;
}

FSProgramPtr OpenNamed(const std::string& name) {
    return Open(name, [&] { return platform::FindFontByName(name); });
}

// --- Families ------------------------------------------------------------------------

struct Family {
    const char* faces[4]; // plain, slanted, bold, both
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

// By a part of the name in lower case; the first that fits.
constexpr std::pair<const char*, const Family*> kByName[] = {
    {"cmtt", &kMono},
    {"cmss", &kSans},
    {"cmr", &kRoman},
    {"cmb", &kRoman},
    {"cmti", &kRoman},
    {"cmmi", &kRoman},
    {"cmsl", &kRoman},
    {"cmcsc", &kRoman},
    {"palatino", &kPalatino},
    {"palladio", &kPalatino},
    {"bookantiqua", &kPalatino},
    {"pagella", &kPalatino},
    {"schoolbook", &kCentury},
    {"centuryold", &kCentury},
    {"schola", &kCentury},
    {"bookman", &kBookman},
    {"avantgarde", &kGothic},
    {"centurygothic", &kGothic},
    {"futura", &kGothic},
    {"chancery", &kChancery},
    {"narrow", &kNarrow},
    {"condensed", &kNarrow},
    {"mono", &kMono},
    {"typewriter", &kMono},
    {"consol", &kMono},
    {"courier", &kMono},
    {"sans", &kSans},
    {"grotesk", &kSans},
    {"gothic", &kSans},
    {"verdana", &kSans},
    {"tahoma", &kSans},
    {"calibri", &kSans},
    {"times", &kRoman},
    {"roman", &kRoman},
    {"serif", &kRoman},
    {"garamond", &kRoman},
    {"georgia", &kRoman},
    {"cambria", &kRoman},
    {"minion", &kRoman},
    {"century", &kCentury},
    {"bodoni", &kRoman},
    {"baskerville", &kRoman},
    {"caslon", &kRoman},
    {"book", &kRoman},
};
constexpr const Family* kStandardFamilies[] = {&kMono, &kSans, &kRoman, &kSymbol,
                                               &kDingbats}; // by FSNameStyle

struct Look {
    FSNameStyle name;
    PDFontMetrics metrics = {};
    bool bold = false, italic = false;
};

Look LookOf(PDFont& font) {
    Look look = {FSReadName(RTAtomGetString(PDFontWithGlyphs(font).name))};
    PDFontGetMetrics(&font, &look.metrics);
    constexpr int16_t kBoldStem = 110;
    const std::string& rest = look.name.rest;
    auto says = [&](const char* word) { return rest.find(word) != rest.npos; };
    look.bold = look.name.bold || says("black") || says("heavy") || says("demi") || says("cmb") ||
                (look.metrics.flags & kFontForceBold) || look.metrics.stemV > kBoldStem;
    look.italic = look.name.italic || (look.metrics.flags & kFontItalic) || look.metrics.italicAngle != 0;
    return look;
}

const Family& FamilyOf(const Look& look) {
    for (auto& [part, family] : kByName)
        if (look.name.rest.find(part) != std::string::npos) return *family;
    if (look.name.family != FSNameStyle::kOther) return *kStandardFamilies[look.name.family];
    const int32_t flags = look.metrics.flags;
    if (flags & kFontFixedPitch) return kMono;
    if (flags & kFontScript) return kChancery;
    return flags & kFontSerif ? kRoman : kSans;
}

// --- Asian fonts -----------------------------------------------------------------------

const char* LanguageOf(PDFont& font) {
    const std::string_view collection =
        PDFontIsCIDFont(&font) ? RTAtomGetString(PDFontGetCIDSystemInfo(&font)) : "";
    for (auto& [part, language] :
         {std::pair("Japan", "ja"), {"GB1", "zh-cn"}, {"CNS1", "zh-tw"}, {"Korea", "ko"}, {"-KR", "ko"}})
        if (collection.find(part) != collection.npos) return language;
    return nullptr;
}

platform::FontWish WishOf(const Look& look) {
    const std::string& name = look.name.rest;
    const bool serif = (look.metrics.flags & kFontSerif) || name.find("min") != name.npos ||
                       name.find("song") != name.npos || name.find("ming") != name.npos;
    return {.language = {}, .character = 0, .serif = serif, .bold = look.bold, .italic = look.italic};
}

FSProgramPtr OpenFor(const platform::FontWish& wish) {
    const std::string key = " " + wish.language + " " + std::to_string(wish.character) +
                            (wish.serif ? " serif" : "") + (wish.bold ? " bold" : "") +
                            (wish.italic ? " italic" : "");
    return Open(key, [&] { return platform::FindFontFor(wish); });
}

} // namespace

FSStandIn FSFindStandIn(PDFont& font) {
    const Look look = LookOf(font);
    if (const char* language = LanguageOf(font)) {
        platform::FontWish wish = WishOf(look);
        wish.language = language;
        if (FSProgramPtr program = OpenFor(wish)) return {program, program->Rec().name, false, look.italic};
    }
    const bool isStandard = PDStandardFontOf(font) >= 0;
    if (!isStandard && look.name.family == FSNameStyle::kOther && !PDFontIsSubset(&font)) {
        const std::string name = RTAtomGetString(font.name);
        if (FSProgramPtr program = OpenNamed(name)) return {program, name, true, false};
    }
    const std::string face = FamilyOf(look).faces[look.bold * 2 + look.italic];
    FSProgramPtr program = OpenNamed(face);
    if (!program) program = OpenFor(WishOf(look));
    return {program, face, isStandard, false};
}

FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode) {
    platform::FontWish wish = WishOf(LookOf(font));
    wish.character = unicode;
    return OpenFor(wish);
}

void FSForgetInstalledFonts() { installed.clear(); }
