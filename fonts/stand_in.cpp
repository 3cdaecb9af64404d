#include "fonts/stand_in.h"

#include "fonts/font_look.h"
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
    if (!isStandard)
        if (FSProgramPtr program = OpenNamed(look.name)) return {program, look.name, FSStandIn::kInstalled};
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
