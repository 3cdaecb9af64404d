#include "fonts/stand_in.h"

#include "fonts/font_look.h"
#include "fonts/masters/instances.h"
#include "fonts/programs/program_cache.h"
#include "fonts/standard_fonts.h"
#include "platform/control/font_files.h"
#include "support/atom.h"

#include <map>

namespace {

// --- Installed programs ------------------------------------------------------------

// The results of searches for installed fonts. The key says what was searched for. If no font was found, the
// entry is empty.
std::map<std::string, platform::FontFile> installed;

template <class Find> FSProgramPtr Open(const std::string& key, Find find) {
    auto known = installed.find(key);
    if (known == installed.end()) known = installed.emplace(key, find()).first;
    const platform::FontFile& file = known->second;
    return file ? FSLoadInstalled({{file.data, file.size}, file.owner}, file.face) : nullptr;
}

FSProgramPtr OpenNamed(const std::string& name) {
    return Open(name, [&] { return platform::FindFontByName(name); });
}

// --- Multiple-master fonts ---------------------------------------------------------------------

// Opens a multiple-master font with a certain design, if the name of `font` is that of such a design. For
// example, "TextMM_400_600" is the font TextMM with a weight of 400 and a width of 600. Returns null if the
// name gives no suitable design, or if the multiple-master font is not installed.
FSProgramPtr OpenDesign(const PDFont& font) {
    const FSInstanceName name = FSReadInstanceName(font);
    const FSProgramPtr program = name.design.empty() ? nullptr : OpenNamed(name.base);
    return program ? FSNewDesign(program, name.design) : nullptr;
}

// Imitates a font of an unknown family with a multiple-master font. Returns null for all other fonts, and if
// no suitable multiple-master font is installed.
FSProgramPtr OpenImitation(PDFont& font, const FSFontLook& look) {
    if (!look.isUnknown || PDFontIsCIDFont(&font)) return nullptr;
    const std::string ending = look.serif ? "SerifMM" : "SansMM";
    const FSProgramPtr program = Open(" " + ending, [&] { return platform::FindType1FontByEnding(ending); });
    return program ? FSNewImitation(program, font, look.bold) : nullptr;
}

// --- By their characters -----------------------------------------------------------------------

const char* LanguageOf(PDFont& font) {
    const std::string_view collection =
        PDFontIsCIDFont(&font) ? RTAtomGetString(PDFontGetCIDSystemInfo(&font)) : "";
    for (auto& [part, language] :
         {std::pair("Japan", "ja"), {"GB1", "zh-cn"}, {"CNS1", "zh-tw"}, {"Korea", "ko"}, {"-KR", "ko"}})
        if (collection.find(part) != collection.npos) return language;
    return nullptr;
}

platform::FontWish WishOf(const FSFontLook& look) {
    return {.language = {}, .character = 0, .serif = look.serif, .bold = look.bold, .italic = look.italic};
}

FSProgramPtr OpenFor(const platform::FontWish& wish) {
    const std::string key = " " + wish.language + " " + std::to_string(wish.character) +
                            (wish.serif ? " serif" : "") + (wish.bold ? " bold" : "") +
                            (wish.italic ? " italic" : "");
    return Open(key, [&] { return platform::FindFontFor(wish); });
}

} // namespace

FSStandIn FSFindStandIn(PDFont& font) {
    const FSFontLook look = FSLookOf(font);
    const bool isStandard = PDStandardFontByName(look.name) >= 0;
    if (!isStandard) {
        FSProgramPtr program = OpenNamed(look.name);
        if (!program) program = OpenDesign(font);
        if (program) return {program, look.name, FSStandIn::kInstalled};
    }
    if (FSProgramPtr program = OpenImitation(font, look))
        return {program, program->Rec().name, FSStandIn::kImitation, look.italic};
    if (const char* language = LanguageOf(font)) {
        platform::FontWish wish = WishOf(look);
        wish.language = language;
        if (FSProgramPtr program = OpenFor(wish))
            return {program, program->Rec().name, FSStandIn::kSimilar, look.italic};
    }
    FSProgramPtr program = OpenNamed(look.face);
    if (!program) program = OpenFor(WishOf(look));
    return {program, look.face, isStandard ? FSStandIn::kStandard : FSStandIn::kSimilar};
}

FSProgramPtr FSFindFontWith(PDFont& font, uint32_t unicode) {
    platform::FontWish wish = WishOf(FSLookOf(font));
    wish.character = unicode;
    return OpenFor(wish);
}

void FSForgetInstalledFonts() { installed.clear(); }
