// Finds out what the codes of a font stand for.
#include "fonts/document_font.h"
#include "fonts/standard_fonts.h"
#include "support/atom.h"

#include <algorithm>
#include <cstring>

namespace {

// --- Glyph names -------------------------------------------------------------------

using Names = PDFont::Names;

// Returns the font's own encoding if it is Symbol or ZapfDingbats, otherwise null.
const PDGlyphNames* StandardEncodingOf(const PDFont& font) {
    const int32_t standard = PDStandardFontOf(font);
    return standard >= 12 ? &PDFindStandardFont(standard).encoding : nullptr; // Symbol and ZapfDingbats
}

// Applies the Differences array of a font to the names of an encoding.
void ReadDifferences(LumObj list, PDGlyphNames* names) {
    int64_t code = 0;
    for (int32_t i = 0; i < LumArrayLength(list); i++) {
        const LumObj entry = LumArrayGet(list, i);
        const LumType type = LumObjGetType(entry);
        if (type == kLumInteger) code = LumIntegerValue(entry);
        if (type != kLumName) continue;
        if (code >= 0 && code < 256) (*names)[size_t(code)] = LumNameString(entry);
        code++;
    }
}

// Whether `glyph` of a TrueType program shows the character with the glyph name `name`. Returns true if the
// program's map for Unicode says so, or if the glyph has the number that this character has in most fonts.
// Most fonts begin with the same glyphs, in the order of their Mac codes, but some leave out the no-break
// space.
bool IsGlyphOf(const char* name, const FSFontProgram& program, int glyph) {
    constexpr int kFirstCode = 0x80, kFirstGlyph = 98, kNoBreakSpace = 0xCA;
    if (!name) return false;
    if (program.ByUnicode(PDUnicodeOfGlyphName(name)) == glyph) return true;
    const PDGlyphNames& mac = PDEncodeLoadEnc(resource::MacRomanEncoding);
    const auto hasCode = [&](int code) {
        return code >= kFirstCode && code < 256 && mac[size_t(code)] &&
               std::strcmp(mac[size_t(code)], name) == 0;
    };
    const int usual = kFirstCode + glyph - kFirstGlyph;
    return hasCode(usual) || (usual >= kNoBreakSpace && hasCode(usual + 1));
}

// Whether the codes of a TrueType program are those of Windows instead of the Mac. At least half of the codes
// from 0x80 must have the glyph that belongs to this code on Windows, because a few can have it by chance.
bool HasWindowsCodes(const FSFontProgram& program) {
    const PDGlyphNames& windows = PDEncodeLoadEnc(resource::WinAnsiEncoding);
    const PDGlyphNames& mac = PDEncodeLoadEnc(resource::MacRomanEncoding);
    int codes = 0, likeWindows = 0, likeMac = 0;
    for (size_t code = 0x80; code < 256; code++) {
        const int glyph = program.ByCode(int(code));
        if (glyph == FSFontProgram::kNoGlyph) continue;
        codes++;
        likeWindows += IsGlyphOf(windows[code], program, glyph);
        likeMac += IsGlyphOf(mac[code], program, glyph);
    }
    return likeWindows > likeMac && 2 * likeWindows >= codes;
}

// Gets the glyph names for the codes of the embedded font program. Returns false if there is no usable
// program. `hasDifferences` says whether the document has a Differences array for the font.
bool ReadProgramNames(PDFont& font, bool hasDifferences, Names* names) {
    const FSProgramPtr program = PDFontEmbeddedProgram(font);
    if (!program) return false;
    const bool trueType = program->Kind() == atom::TrueType;
    // If a TrueType program has no usable name for a glyph, an encoding gives the name. With a Differences
    // array, this is always MacRomanEncoding, because drawing then looks up each glyph by its name or, if the
    // program has no names, by the Mac code of that name.
    if (trueType) {
        const bool isWindows = !hasDifferences && HasWindowsCodes(*program);
        names->byCode = PDEncodeLoadEnc(isWindows ? resource::WinAnsiEncoding : resource::MacRomanEncoding);
    }
    for (int code = 0; code < 256; code++) {
        const char*& name = names->byCode[size_t(code)];
        const int glyph = program->ByCode(code);
        if (glyph == FSFontProgram::kNoGlyph) name = nullptr;
        if (glyph == FSFontProgram::kNoGlyph || program->Kind() == atom::CIDFontType0) continue;
        constexpr size_t kLongest = 127;
        std::string own = program->GlyphName(glyph);
        // The glyph name is read again for each character of a text, so a very long name would take too much
        // time.
        if (own.size() > kLongest) own.resize(kLongest);
        if (trueType && (own[0] == '.' || (own[0] >= '0' && own[0] <= '9'))) continue;
        names->own.push_back(std::make_unique<std::string>(std::move(own)));
        name = names->own.back()->c_str();
    }
    return true;
}

std::unique_ptr<Names> ReadNames(PDFont& font) {
    auto names = std::make_unique<Names>();
    const LumObj encoding = LumObjIsNull(font.dict) ? LumObj() : LumDictGet(font.dict, atom::Encoding);
    const bool isDict = LumObjIs(encoding, kLumDict);
    const RTAtom base = isDict                         ? PDNameEntry(encoding, atom::BaseEncoding)
                        : LumObjIs(encoding, kLumName) ? LumNameValue(encoding)
                                                       : kNoAtom;
    const int32_t resource = PDEncodingByName(base);
    const LumObj differences = isDict ? LumDictGet(encoding, atom::Differences) : LumObj();
    const bool hasDifferences = LumObjIs(differences, kLumArray);
    const PDGlyphNames* own = StandardEncodingOf(font);
    if (own && !PDFontIsEmbedded(&font)) {
        names->byCode = *own; // even if the document names another encoding
    } else if (resource >= 0) {
        names->byCode = PDEncodeLoadEnc(resource);
        names->index = resource == resource::StandardEncoding ? kFontStandard
                       : resource == resource::PDFDocEncoding
                           ? kFontOwnEncoding // PDFDocEncoding has no index of its own
                           : int16_t(resource - resource::MacRomanEncoding);
    } else if (font.subtype != atom::Type3 && !ReadProgramNames(font, hasDifferences, names.get())) {
        names->byCode = own ? *own : PDEncodeLoadEnc(resource::StandardEncoding);
        names->complete = !PDFontIsEmbedded(&font) || font.broken;
    }
    if (!hasDifferences) return names;
    ReadDifferences(differences, &names->byCode);
    names->index = kFontOwnEncoding;
    return names;
}

// Returns the glyph names of a font's codes. Until an embedded program that defines them has arrived, the
// names are those of StandardEncoding, Symbol or ZapfDingbats.
const Names& NamesOf(PDFont& font) {
    if (!font.names) {
        font.names = ReadNames(font);
    } else if (!font.names->complete && font.program) {
        *font.names = std::move(*ReadNames(font)); // other objects point to `font.names`
        font.xlate.reset();
    }
    return *font.names;
}

// --- Composite fonts -----------------------------------------------------------------

// Creates a CMap for codes of two bytes. With `hasCharacters`, each code stands for the character with the
// same number, otherwise for none.
std::shared_ptr<const PDCMap> TwoByteCMap(bool hasCharacters) {
    PDCMapBuilder builder;
    builder.AddCodeSpace(0, 0xFFFF, 2);
    if (hasCharacters) builder.Add(0, 0xFFFF, 2, PDCode::kCID, 0, 2);
    return builder.Finish();
}

// Finds out how the strings of a composite font are split into codes, and what these stand for. If the font's
// CMap is unknown, no characters are shown, which is better than wrong ones. But if the name of an unknown
// CMap says that its codes are Unicode values, each code stands for the character with this value.
void ReadCodes(PDFont& font) {
    const LumObj encoding = LumDictGet(font.dict, atom::Encoding);
    const std::string_view name = LumObjIs(encoding, kLumName) ? LumNameString(encoding) : "";
    const bool isUnicode = name.find("UCS2") != name.npos || name.find("UTF16") != name.npos;
    std::shared_ptr<const PDCMap> codes;
    if (LumObjIs(encoding, kLumStream))
        codes = PDFontReadCMap(font, encoding);
    else if (!name.starts_with("Identity"))
        RTTryRead([&] { codes = PDFontAcquireCMap(encoding); });
    font.codesAreUnicode = !codes && isUnicode;
    if (!codes) {
        const bool isKnown = name.empty() || name.starts_with("Identity") || isUnicode;
        if (!isKnown) PDFontReport(font, kErrorCMap);
        codes = TwoByteCMap(isKnown);
    }
    font.vertical = name == "V" || name.ends_with("-V") || codes->IsVertical() ||
                    (LumObjIs(encoding, kLumStream) && PDNumberEntry(encoding, atom::WMode, 0) == kFixedOne);
    font.procs = PDNewMultiByteTextProcs(codes, PDFontGetCIDSystemInfo(&font));
    font.codes = codes;
}

} // namespace

const char* const* PDFontGetGlyphNames(PDFont* font) {
    return PDFontIsCIDFont(font) ? nullptr : NamesOf(*font).byCode.data();
}

int16_t PDFontGetEncodingIndex(PDFont* font) {
    return PDFontIsCIDFont(font) ? kFontMultiByte : NamesOf(*font).index;
}

const char* PDFontGetEncodingName(const PDFont* font) {
    const LumObj encoding = LumObjIsNull(font->dict) ? LumObj() : LumDictGet(font->dict, atom::Encoding);
    return LumObjIs(encoding, kLumName) ? LumNameString(encoding) : nullptr;
}

RTAtom PDFontGetEncodingAtom(const PDFont* font) {
    const char* name = PDFontGetEncodingName(font);
    return name ? RTAtomFromString(name) : RTAtom(0);
}

int32_t PDFontGetCharSize(PDFont* font) { return PDFontIsCIDFont(font) ? 2 : 1; }

int32_t PDFontGetWMode(PDFont* font) {
    if (!font->IsComposite()) return 0;
    if (!font->codes) ReadCodes(*font);
    return font->vertical;
}

PDFontEncoding PDFontGetEncoding(PDFont* font) {
    if (PDFontIsCIDFont(font)) {
        if (!font->codes) ReadCodes(*font);
        return {font->codes.get(), font->procs.get()};
    }
    if (!font->byteCodes) font->byteCodes = std::make_unique<PDByteDecoder>(PDFontGetGlyphNames(font));
    return {font->byteCodes.get(), &PDSingleByteTextProcs()};
}

int16_t PDFontGetCharSet(PDFont* font) {
    if (PDFontIsCIDFont(font) || font->subtype == atom::Type3 || StandardEncodingOf(*font)) return 0;
    return !(PDFontGetFlags(font) & kFontSymbolic);
}

// --- Translation -----------------------------------------------------------------------

// Fills `table`, which translates the 256 codes of a font to those of another encoding. `names` has the glyph
// names of the font's codes. A code is translated to the code that has the same glyph name in `encoding`, or
// to -1 if there is none.
static void FillXlateTable(const char* const* names, int32_t encoding, int16_t* table) {
    const PDGlyphNames& wanted = PDEncodeLoadEnc(encoding);
    for (size_t code = 0; code < 256; code++) {
        auto same = std::find_if(wanted.begin(), wanted.end(), [&](const char* name) {
            return name && names[code] && std::strcmp(name, names[code]) == 0;
        });
        table[code] = same == wanted.end() ? int16_t(-1) : int16_t(same - wanted.begin());
    }
}

const int16_t* PDFontGetXlateTable(PDFont* font) {
    const char* const* names = PDFontGetGlyphNames(font);
    if (names && !font->xlate) {
        auto table = std::make_unique<int16_t[]>(256);
        FillXlateTable(names, resource::HostEncoding, table.get());
        font->xlate = std::move(table);
    }
    return font->xlate.get();
}

static RTBool Translate(const int16_t* table, const uint8_t* in, uint8_t* out, int32_t count) {
    for (int32_t i = 0; table && i < count; i++) out[i] = uint8_t(table[in[i]] < 0 ? ' ' : table[in[i]]);
    return table != nullptr;
}

RTBool PDFontXlateString(PDFont* font, const uint8_t* in, uint8_t* out, int32_t count) {
    return Translate(PDFontGetXlateTable(font), in, out, count);
}

RTBool PDFontXlateStringToPDFDocEnc(PDFont* font, const uint8_t* in, uint8_t* out, int32_t count) {
    const char* const* names = PDFontGetGlyphNames(font);
    int16_t table[256];
    if (names) FillXlateTable(names, resource::PDFDocEncoding, table);
    return Translate(names ? table : nullptr, in, out, count);
}

RTBool PDFontXlateWidths(PDFont* font, const int16_t* in, int16_t* out) {
    const int16_t* table = PDFontGetXlateTable(font);
    if (!table) return false;
    std::fill_n(out, 256, int16_t(0));
    for (int code = 0; code < 256; code++)
        if (table[code] >= 0) out[table[code]] = in[code];
    return true;
}

// --- Control characters -------------------------------------------------------------------

// Returns flags that say how line ends, tabs and zero bytes in a string are treated. Some applications write
// these control characters into their text. If the font has no glyph for such a character, the width of the
// character tells what it means:
// - A line end without a width is left out at the end of a string.
// - A tab or a zero byte that is as wide as a space becomes a space.
uint16_t PDFontGetStateFlags(PDFont* font) {
    if (PDFontIsCIDFont(font) || font->subtype == atom::Type3) return 0;
    const char* const* names = PDFontGetGlyphNames(font);
    const PDTextDistance* widths = PDFontGetWidthObj(font)->byCode;
    auto is = [&](int code, PDTextDistance width, uint16_t flag) {
        return !names[code] && widths[code].thousandths == width.thousandths ? flag : uint16_t(0);
    };
    const uint16_t lineEnds = is('\r', {}, kFontDropsReturns) | is('\n', {}, kFontDropsLineFeeds);
    // The codes of a font subset have no fixed meaning, so a tab or zero can be an ordinary glyph.
    if (PDFontIsSubset(font)) return lineEnds;
    return lineEnds | is('\t', widths[' '], kFontTabsAreSpaces) | is(0, widths[' '], kFontNulsAreSpaces);
}
