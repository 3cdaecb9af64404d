#include "print/job/survey.h"

#include "content/draw/colors.h"
#include "fonts/printer/printer_fonts.h"
#include "print/resources/resources.h"

#include <algorithm>
#include <cctype>
#include <utility>

namespace print {
namespace {

thread_local Survey* current = nullptr;

// Whether a font has the name of a standard font, but is an embedded TrueType font. Its codes can stand for
// other glyphs than those of the standard font.
bool IsNamesake(const PDFont* font) {
    return PDFontIsBase13Font(font) && PDFontGetSubtype(font) == atom::TrueType && PDFontIsEmbedded(font);
}

int16_t PlacementOf(PDFont* font, const PDPrintParams& params) {
    const RTAtom subtype = PDFontGetSubtype(font);
    if (subtype == atom::Type3) return params.type3Fonts == kFontsNowhere ? kFontsInPages : params.type3Fonts;
    if (PDFontIsCIDFont(font)) return PDFontIsEmbedded(font) ? params.embeddedFonts : params.cidFonts;
    if (PDFontIsBase13Font(font) && !IsNamesake(font)) return params.base13Fonts;
    if (PDFontIsEmbedded(font)) return params.embeddedFonts;
    return subtype == atom::TrueType ? params.trueTypeFonts : params.type1Fonts;
}

std::string InLowerCase(std::string text) {
    for (char& letter : text) letter = char(std::tolower(uint8_t(letter)));
    return text;
}

// Whether a font's name looks like "N5" or "D7", the names of fonts that the job defines.
bool LooksLikeObjectName(const std::string& name) {
    return name.size() > 1 && (name[0] == 'N' || name[0] == 'D') && std::isdigit(uint8_t(name[1]));
}

} // namespace

std::string JobFont::ResourceName() const {
    const std::string name = PrinterNameOf(font);
    return name.empty() ? NameOf(PDFontGetLumObj(font)) : name;
}

PDContentMachine* ContextPage::MachineOf(int32_t index) {
    if (!page_ || PDPageGetNumber(page_.get()) != index) {
        content_.reset();
        page_.reset(PDDocAcquirePage(doc_, index));
        content_.reset(PDPageAcquireContent(page_.get()));
    }
    return PDContentBeginReplay(content_.get());
}

Survey::Survey(PDPrintClient* client, std::span<const int32_t> pages) : client_(client) {
    BuildTree(pages);
    ContextPage context(client->doc);
    auto note = [&](PDRes* entry) { Note(entry, context); };
    PDResTreeEnum(tree.get(), kNoAtom, VisitResource<decltype(note)>, reinterpret_cast<RTWord>(&note));
    if (client->params->emitPostScript) {
        CollectGlyphs(pages);
        GiveDistinctNames();
    }
    outer_ = std::exchange(current, this);
}

Survey::~Survey() {
    for (const auto& [font, alias] : oldAliases_) PDFontSetAlias(font, alias.c_str());
    current = outer_;
}

Survey* Survey::Of(const PDResTree* tree) {
    return current && current->tree.get() == tree ? current : nullptr;
}

const JobFont* Survey::FindFont(LumObj dict) const {
    const auto found = fontIndices_.find(PDDocGetFont(PDDocGetFonts(client_->doc), dict));
    return found == fontIndices_.end() ? nullptr : &fonts[found->second];
}

const PrinterCodes* Survey::PrinterCodesOf(const PDFont* font) const {
    const auto found = printerCodes_.find(font);
    return found == printerCodes_.end() ? nullptr : &found->second;
}

void Survey::BuildTree(std::span<const int32_t> pages) {
    for (const int32_t index : pages) {
        const PDPagePtr acquired(PDDocAcquirePage(client_->doc, index));
        tree ? PDResTreeAdd(tree.get(), acquired.get()) : tree.reset(PDResTreeCreate(acquired.get()));
        if (client_->params->annotations) PDResTreeAddAnnots(tree.get(), acquired.get());
    }
}

// Records the procedure sets, fonts and custom colors that a resource requires. Fonts and images always
// require their procedure sets, which many documents do not list.
void Survey::Note(PDRes* entry, ContextPage& context) {
    const LumObj object = PDResGetLumObj(entry);
    switch (PDResGetCategoryName(entry)) {
    case atom::ProcSet: return NoteProcSet(object);
    case atom::Font: return NoteFont(object);
    case atom::ColorSpace: return NoteColorSpace(object, context.MachineOf(PDResGetPageNum(entry)));
    case atom::XObject:
        if (LumObjIs(object, kLumStream) && LumDictKnown(object, atom::Width)) procSets |= kAllImageProcSets;
    }
}

void Survey::NoteProcSet(LumObj name) {
    switch (LumObjIs(name, kLumName) ? LumNameValue(name) : kNoAtom) {
    case atom::PDF: break;
    case atom::Text: procSets |= kProcSetText; break;
    case atom::ImageI: procSets |= kProcSetImageI; [[fallthrough]];
    case atom::ImageC: procSets |= kProcSetImageC; [[fallthrough]];
    case atom::ImageB: procSets |= kProcSetImageB | kProcSetImage; break;
    // The name of the procedure set is misspelled or from a later version of PDF, so any procedure set could
    // be needed.
    default: procSets |= kProcSetText | kAllImageProcSets;
    }
}

void Survey::NoteFont(LumObj dict) {
    PDFont* font = PDDocGetFont(PDDocGetFonts(client_->doc), dict);
    if (!font || !fontIndices_.emplace(font, fonts.size()).second) return;
    const bool isType3 = PDFontGetSubtype(font) == atom::Type3;
    const bool isSupplied = isType3 || !client_->supplyFont || client_->supplyFont(font, client_);
    fonts.push_back({font, PlacementOf(font, *client_->params), isSupplied});
    procSets |= kProcSetText;
}

void Survey::NoteColorSpace(LumObj object, PDContentMachine* machine) {
    constexpr RTAtom kNoCustomColors[] = {atom::Cyan,  atom::Magenta, atom::Yellow,
                                          atom::Black, atom::All,     atom::None};
    const PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, machine);
    if (!space || space->family != atom::Separation || std::ranges::count(kNoCustomColors, space->colorant) ||
        std::ranges::count(customColors, space->colorant, &CustomColor::colorant))
        return;
    const PDRsrcRef<PDColorSpace> alternate = PDAcquire<PDColorSpace>(LumArrayGet(object, 2), machine);
    if (!alternate) return;
    CustomColor color = {space->colorant, alternate->components, {}};
    const auto evaluate = [&] {
        PDTintToAlternate(machine, LumArrayGet(object, 3), *alternate, kFixedOne, color.values);
    };
    if (RTTryRead(evaluate)) return;
    if (color.components == 1) color = {color.colorant, 4, {0, 0, 0, kFixedOne - color.values[0]}};
    customColors.push_back(color);
}

// Finds out which glyphs the pages of the job show. Does nothing if no font needs this, because reading all
// these pages can take long.
void Survey::CollectGlyphs(std::span<const int32_t> pages) {
    const auto isTranslated = [](const JobFont& each) {
        return PDFontGetSubtype(each.font) == atom::Type0 && (each.IsSent() || NeedsShiftJIS(each.font));
    };
    const auto isType3InSetup = [](const JobFont& each) {
        return PDFontGetSubtype(each.font) == atom::Type3 && each.placement == kFontsInSetup;
    };
    if (std::ranges::none_of(fonts, isTranslated) && std::ranges::none_of(fonts, isType3InSetup)) return;
    for (const int32_t index : pages) {
        const PDPagePtr acquired(PDDocAcquirePage(client_->doc, index));
        const PDContentPtr content(PDPageAcquireContent(acquired.get()));
        job_.usage.AddPage(acquired.get(), content.get(), client_->params->annotations);
    }
    for (const JobFont& each : fonts) {
        if (!isTranslated(each)) continue;
        const Codes& shown = job_.usage.CodesOf(each.font);
        printerCodes_[each.font] = each.IsSent() ? NumberGlyphs(shown) : ToShiftJIS(each.font, shown);
    }
}

// Gives different fonts of the same name different aliases, because a printer knows fonts only by their
// names. Fonts that can use the same font program share a name, so that only one is sent.
void Survey::GiveDistinctNames() {
    constexpr size_t kLongestName = 48;
    // The fonts of each name. The names are in lower case. Of several fonts that can use the same font
    // program, only one is listed.
    std::unordered_map<std::string, std::vector<const JobFont*>> namesakes;
    for (const JobFont& each : fonts)
        if (!each.IsSent()) namesakes[InLowerCase(PrinterNameOf(each.font))].assign(1, &each);

    for (const JobFont& each : fonts) {
        const RTAtom subtype = PDFontGetSubtype(each.font);
        if (!each.IsSent() || subtype == atom::Type3 || subtype == atom::Type0) continue;
        const std::string name = PrinterNameOf(each.font);
        std::vector<const JobFont*>& others = namesakes[InLowerCase(name)];
        const auto twin = std::ranges::find_if(others, [&](const JobFont* other) {
            return other->IsSent() && other->placement == each.placement &&
                   FSFontsPrintAlike(other->font, each.font);
        });
        std::string alias = name;
        if (twin != others.end()) {
            alias = PrinterNameOf((*twin)->font);
        } else {
            if (!others.empty() || name.empty() || name.size() > kLongestName || LooksLikeObjectName(name) ||
                IsNamesake(each.font))
                alias = name.substr(0, kLongestName) + "-" + NameOf(PDFontGetLumObj(each.font));
            others.push_back(&each);
        }
        if (alias == name) continue;
        char old[100] = "";
        PDFontGetAlias(each.font, old, sizeof old);
        oldAliases_.emplace_back(each.font, old);
        PDFontSetAlias(each.font, alias.c_str());
    }
}

} // namespace print
