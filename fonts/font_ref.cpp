#include "fonts/font_ref.h"

#include "fonts/collections.h"
#include "fonts/document_font.h"
#include "fonts/font_look.h"
#include "fonts/masters/instances.h"
#include "fonts/programs/truetype_program.h"
#include "fonts/stand_in.h"
#include "fonts/standard_fonts.h"
#include "objects/streams/stream_data.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int kNoGlyph = FSFontProgram::kNoGlyph;
constexpr size_t kMostPrograms = 16;
constexpr int kMostSearches = 200; // searches for a character in all installed fonts, which are slow

// The horizontal scales of substitute glyphs are multiples of 1/64.
constexpr int kFitSteps = 64;
constexpr Fixed kNarrowest = kFixedOne / 4, kWidest = kFixedOne * 5 / 4;
constexpr Fixed kSameWidth = kFixedOne / 50; // a difference in width that nobody sees

std::vector<uint8_t> ReadGlyphMap(const PDFont& font) {
    const LumObj stream = font.IsCIDFont() ? LumDictGet(font.dict, atom::CIDToGIDMap) : LumObj();
    if (!LumObjIs(stream, kLumStream)) return {};
    std::vector<uint8_t> map(2 * 65536);
    int32_t length = 0;
    const RTErrorCode error = RTTryRead([&] {
        const RTStmPtr data(LumStreamOpenStm(stream, kDataDecoded));
        length = RTStmRead(map.data(), 1, int32_t(map.size()), data.get());
        if (length == 0 && data->error) Raise(kErrorEmbeddedFont); // the filter cannot decode the data
    });
    if (error) PDFontReport(font, kErrorEmbeddedFont);
    // An entry of the map has two bytes. If the stream cannot be read, the map gets only one byte, so that no
    // CID has a glyph. With an empty map, CIDs would be used as glyph numbers, which would show wrong glyphs.
    map.resize(error ? 1 : size_t(std::max(length, 0)));
    return map;
}

struct CodeBytes {
    explicit CodeBytes(const PDCode& code) : length(code.length) {
        for (int32_t i = 0; i < length; i++) bytes[i] = uint8_t(code.code >> 8 * (length - 1 - i));
    }
    int32_t length;
    uint8_t bytes[4];
};

Fixed WidthOf(PDFont& font, const PDCode& code) {
    CodeBytes text(code);
    const uint8_t* bytes = text.bytes;
    return PDFontGetWidthObj(&font)->Next(&bytes, &text.length);
}

// Ligatures. Unicode has a single character for each of them, beginning with kFirstLigature.
constexpr std::u16string_view kLigatures[] = {u"ff", u"fi", u"fl", u"ffi", u"ffl"};
constexpr uint32_t kFirstLigature = 0xFB00;

// Returns the character that a code stands for, or 0 if it is unknown. If the code stands for several
// characters, returns the ligature of these or, if there is none, the first one.
uint32_t TextOf(PDFont& font, const PDCode& code) {
    const CodeBytes text(code);
    char16_t buffer[4];
    const int32_t length = PDFontGetUnicode(&font, text.bytes, text.length, buffer, 4);
    const std::u16string_view unicode(buffer, size_t(length));
    if (length == 0) return 0;
    if (length == 2 && (buffer[0] & 0xFC00) == 0xD800)
        return 0x10000 + ((buffer[0] & 0x3FFu) << 10) + (buffer[1] & 0x3FFu);
    const auto ligature = std::find(std::begin(kLigatures), std::end(kLigatures), unicode);
    return ligature == std::end(kLigatures) ? buffer[0] : kFirstLigature + uint32_t(ligature - kLigatures);
}

// Whether a character is invisible: a space of any width, a control character or a formatting mark.
bool IsBlank(uint32_t unicode) {
    constexpr std::pair<uint32_t, uint32_t> kBlanks[] = {{0, ' '},         {0x7F, 0xA0},     {0x2000, 0x200F},
                                                         {0x2028, 0x202F}, {0x205F, 0x2064}, {0x3000, 0x3000},
                                                         {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}};
    return std::any_of(std::begin(kBlanks), std::end(kBlanks),
                       [=](auto& range) { return range.first <= unicode && unicode <= range.second; });
}

// Returns the character that a code shows, or 0 if it shows nothing or is unknown. The text of a symbol font
// often consists of private characters (U+F000 to U+F0FF), whose last byte is the code.
uint32_t UnicodeOf(PDFont& font, const PDCode& code) {
    const uint32_t unicode = TextOf(font, code);
    const bool isPrivate = unicode >> 8 == 0xF0;
    const bool isByName = PDStandardFontOf(font) >= 0 || PDFontIsCIDFont(&font);
    if (isPrivate || !isByName)
        if (const uint32_t symbol = FSUnicodeOfSymbol(font, uint8_t(isPrivate ? unicode : code.code)))
            return symbol == ' ' ? 0 : symbol;
    return IsBlank(unicode) ? 0 : unicode;
}

} // namespace

std::shared_ptr<const FSFontRef> FSFontRef::Bind(PDFont& font) {
    std::shared_ptr<FSFontRef> ref(new FSFontRef(font));
    PDFont& described = const_cast<PDFont&>(PDFontWithGlyphs(font));
    FSProgramPtr program = PDFontEmbeddedProgram(described);
    if (program) {
        ref->name_ = program->Rec().name.empty() ? RTAtomGetString(described.name) : program->Rec().name;
        program = FSAtNamedDesign(program, described);
    } else {
        FSStandIn standIn = FSFindStandIn(font);
        if (!standIn.program) return nullptr;
        program = standIn.program;
        ref->isStandIn_ = true;
        ref->hasOwnCodes_ = standIn.kind == FSStandIn::kInstalled && !PDFontIsSubset(&described);
        ref->isImitation_ = standIn.kind == FSStandIn::kImitation;
        if (standIn.kind == FSStandIn::kSimilar || ref->isImitation_) ref->widest_ = kWidest;
        ref->name_ = standIn.name;
        if (standIn.wantsItalic) ref->slant_ = kFixedOne / 5;
    }
    if (ref->hasOwnCodes_) ref->cidToGlyph_ = ReadGlyphMap(described);
    ref->programs_.push_back(std::move(program));
    return ref;
}

FSFontRef::Glyph FSFontRef::Look(const PDCode& code) const {
    Glyph glyph;
    int number = isStandIn_ ? OfStandIn(code, &glyph.program) : OfEmbedded(code);
    if (number == kNoGlyph && !isStandIn_) number = OfReplacement(code, &glyph.program);
    if (number == kNoGlyph || number >= Glyph::kNone) return {.isMissed = IsMissed(code)};
    glyph.number = uint16_t(number);
    glyph.fit = FitFor(code, glyph);
    return glyph;
}

// Whether `code` should show a visible character. Called if no font has a glyph for `code`, to find out
// whether text is missing.
//
// If the character is known, returns true unless it is invisible, such as a space. If the character is
// unknown, returns true only if the font is drawn with a substitute, and the original font probably has a
// glyph for `code`.
bool FSFontRef::IsMissed(const PDCode& code) const {
    if (TextOf(font_, code)) return UnicodeOf(font_, code) != 0;
    if (!isStandIn_ || PDFontIsCIDFont(&font_)) return isStandIn_ && code.value != 0;
    const char* name = PDFontGetGlyphNames(&font_)[code.code];
    return name && name[0] != '.';
}

int FSFontRef::OfEmbedded(const PDCode& code) const {
    int number = PDFontIsCIDFont(&font_) ? OfCID(code) : OfSimpleFont(int(code.code));
    if (number == kNoGlyph && ShowsGlyphZero(code)) number = 0;
    return number != kNoGlyph && programs_[0]->CanDraw(number) ? number : kNoGlyph;
}

// Whether glyph 0 of a TrueType program is the glyph of `code`. Glyph 0 normally marks a missing character,
// but some subsets of symbolic fonts keep a letter there. Then the program's map contains the code, and the
// document gives it the width of glyph 0. Spaces do not count, because subsets often leave them out.
bool FSFontRef::ShowsGlyphZero(const PDCode& code) const {
    const auto* program = dynamic_cast<const FSTrueTypeProgram*>(programs_[0].get());
    if (!program || PDFontIsCIDFont(&font_) || !(PDFontGetFlags(&font_) & kFontSymbolic)) return false;
    const uint32_t text = TextOf(font_, code);
    const bool isSpace = text ? text == ' ' || text == 0xA0 : code.code == ' ';
    return !isSpace && program->Maps().ListsCode(int(code.code)) &&
           std::abs(WidthOf(font_, code) - program->Advance(0)) < kSameWidth;
}

// Looks in other fonts for a glyph that is damaged or missing in the embedded program. Returns its number, or
// kNoGlyph if it is not found.
int FSFontRef::OfReplacement(const PDCode& code, uint8_t* program) const {
    const uint32_t unicode = UnicodeOf(font_, code);
    if (unicode != 0 && programs_.size() == 1)
        if (FSProgramPtr standIn = FSFindStandIn(font_).program) programs_.push_back(std::move(standIn));
    return OfUnicode(unicode, program);
}

int FSFontRef::OfStandIn(const PDCode& code, uint8_t* program) const {
    const bool tellsText = PDFontToUnicode(font_) != nullptr;
    auto byText = [&] { return OfUnicode(UnicodeOf(font_, code), program); };
    if (PDFontIsCIDFont(&font_)) {
        if (hasOwnCodes_ && !tellsText && !FSIsKnownCollection(PDFontGetCIDSystemInfo(&font_)))
            return OfCID(code);
        const int number = byText();
        return number != kNoGlyph && PDFontGetWMode(&font_) ? programs_[*program]->VerticalForm(number)
                                                            : number;
    }
    // Normally, OfSimpleFont looks for the glyph. Only if it finds none, the glyph is looked up by the
    // character that the code stands for. In two cases, the character comes first:
    // - The document gives no encoding, but a ToUnicode map. Without an encoding, only the font's own program
    //   knows the glyphs of the codes, and this program is not available.
    // - The font is Wingdings, and the substitute may have other glyphs for the codes of Wingdings
    //   (`hasOwnCodes_` is false). These codes stand for symbols, even if the document gives an encoding with
    //   letters.
    const bool isMark =
        !hasOwnCodes_ && PDStandardFontOf(font_) < 0 && FSUnicodeOfSymbol(font_, uint8_t(code.code));
    const bool textFirst = isMark || (tellsText && PDFontGetEncodingIndex(&font_) == kFontNoEncoding);
    int number = textFirst ? byText() : kNoGlyph;
    if (number == kNoGlyph) number = OfSimpleFont(int(code.code));
    return number == kNoGlyph && !textFirst ? byText() : number;
}

int FSFontRef::OfSimpleFont(int code) const {
    const FSFontProgram& program = *programs_[0];
    const char* const* names = PDFontGetGlyphNames(&font_);
    auto byName = [&] {
        if (!names[code]) return kNoGlyph;
        const uint32_t unicode = PDUnicodeOfGlyphName(names[code]);
        if (program.Kind() == atom::TrueType && unicode != 0)
            if (const int glyph = program.ByUnicode(unicode); glyph != kNoGlyph) return glyph;
        if (const int glyph = program.ByName(names[code]); glyph != kNoGlyph) return glyph;
        return unicode ? program.ByUnicode(unicode) : kNoGlyph;
    };
    // In a TrueType symbol font, look for the code in the font program first, even if the document names an
    // encoding.
    const auto* trueType = dynamic_cast<const FSTrueTypeProgram*>(&program);
    const bool ownCodes = trueType && hasOwnCodes_ &&
                          ((PDFontGetEncodingIndex(&font_) == kFontNoEncoding && !isStandIn_) ||
                           ((PDFontGetFlags(&font_) & kFontSymbolic) && trueType->Maps().HasSymbols()));
    if (!ownCodes)
        if (const int glyph = byName(); glyph != kNoGlyph) return glyph;
    if (isStandIn_ && !ownCodes) return kNoGlyph;
    const int glyph = program.ByCode(code);
    return glyph == kNoGlyph && ownCodes ? byName() : glyph;
}

int FSFontRef::OfCID(const PDCode& code) const {
    uint32_t cid = code.value;
    if (!cidToGlyph_.empty()) {
        if (2 * size_t(cid) + 1 >= cidToGlyph_.size()) return kNoGlyph;
        cid = uint32_t(cidToGlyph_[2 * cid] << 8 | cidToGlyph_[2 * cid + 1]);
    }
    return programs_[0]->ByCID(cid);
}

// Finds the glyph of a character in the substitutes that are used already. If none of them has the character,
// adds an installed font that has it.
int FSFontRef::OfUnicode(uint32_t unicode, uint8_t* program) const {
    if (unicode == 0) return kNoGlyph;
    for (size_t i = isStandIn_ ? 0 : 1; i < programs_.size(); i++) {
        const int glyph = programs_[i]->ByUnicode(unicode);
        if (glyph == kNoGlyph) continue;
        *program = uint8_t(i);
        return glyph;
    }
    if (programs_.size() >= kMostPrograms || searches_ >= kMostSearches) return kNoGlyph;
    searches_++;
    FSProgramPtr found = FSFindFontWith(font_, unicode);
    const int glyph = found ? found->ByUnicode(unicode) : kNoGlyph;
    if (glyph == kNoGlyph) return kNoGlyph;
    *program = uint8_t(programs_.size());
    programs_.push_back(std::move(found));
    return glyph;
}

uint8_t FSFontRef::FitFor(const PDCode& code, const Glyph& glyph) const {
    if ((!isStandIn_ && glyph.program == 0) || PDFontGetWMode(&font_)) return 0;
    const Fixed wanted = WidthOf(font_, code);
    const Fixed natural = Program(glyph).Advance(glyph.number);
    if (wanted <= 0 || natural <= 0 || std::abs(wanted - natural) < kSameWidth) return 0;
    const Fixed exact = std::clamp(FixedDiv(wanted, natural), kNarrowest, widest_);
    const Fixed fit = exact / (kFixedOne / kFitSteps) * (kFixedOne / kFitSteps);
    const auto known = std::find(fits_.begin(), fits_.end(), fit);
    if (known == fits_.end()) fits_.push_back(fit);
    return uint8_t(std::find(fits_.begin(), fits_.end(), fit) - fits_.begin());
}

FixedMatrix FSFontRef::MatrixFor(const Glyph& glyph, const FixedMatrix& matrix) const {
    FixedMatrix m = matrix;
    if (slant_ != 0 && !FSReadName(Program(glyph).Rec().name).italic) {
        m.c = fixed_detail::Add(m.c, FixedMul(m.a, slant_));
        m.d = fixed_detail::Add(m.d, FixedMul(m.b, slant_));
    }
    m.a = FixedMul(m.a, fits_[glyph.fit]);
    m.b = FixedMul(m.b, fits_[glyph.fit]);
    return m;
}

Fixed FSFontRef::NaturalWidth(uint32_t code) const {
    const int glyph = OfSimpleFont(int(code));
    return glyph == kNoGlyph ? 0 : programs_[0]->Advance(glyph);
}
