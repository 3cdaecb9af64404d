/*
 * Builds Type 1 programs for a PostScript printer from the glyphs that a document's font shows,
 * and answers questions about a font's names, style and encoding there. A ProgramWriter first
 * looks for a program to take hints from, then gets one Add per code and at last one Write. Add
 * copies a glyph with its hints where it can and traces the outline otherwise. Both ways collect
 * in one type1::Programs, whose glyphs run parallel to the lists of names and codes, with .notdef
 * at index 0.
 */
#include "fonts/printer/printer_fonts.h"

#include "fonts/document_font.h"
#include "fonts/encodings.h"
#include "fonts/font_ref.h"
#include "fonts/font_services.h"
#include "fonts/printer/glyph_programs.h"
#include "fonts/stand_in.h"
#include "objects/syntax/print_stream.h"
#include "platform/control/font_files.h"
#include "print/compact/type1_output.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {

using Bytes = std::vector<uint8_t, RTAllocator<uint8_t>>;
using type1::NumberText;

constexpr int kUnits = 1000; // per em, in the font for the printer

// --- Where the hints come from -----------------------------------------------------------------

// Whether a program is a Type 1 font with the usual units, without masters, and with filled outlines.
bool IsPlainType1(const FSFontProgram& program) {
    // Write declares PaintType 0 and a matrix of 0.001 for the new program. Glyphs copied from a
    // source with another matrix would come out at a wrong size, and stroked ones would be filled.
    if (program.Kind() != atom::Type1) return false;
    const FEFontDict& dict = program.Rec().dicts[0];
    return dict.charStringType == 1 && dict.paintType == 0 &&
           std::memcmp(&dict.fontMatrix, &kFontMatrix1000, sizeof dict.fontMatrix) == 0;
}

// Converts a compact font to a Type 1 program. Returns null if this fails.
FSProgramPtr ConvertCompact(std::span<const uint8_t> compact) {
    constexpr uint16_t kChunkSize = 2046;
    const auto append = [](const uint8_t* bytes, uint16_t count, bool, void* all) {
        static_cast<Bytes*>(all)->insert(static_cast<Bytes*>(all)->end(), bytes, bytes + count);
    };
    // A size of 0 frees the block, and other sizes get a new one. The limit is tested first,
    // because RTmalloc takes an int32_t and the cast would change a larger number.
    const auto allocate = [](void** block, size_t size) {
        if (size == 0) return RTfree(*block), true;
        return size <= INT32_MAX && (*block = RTmalloc(int32_t(size))) != nullptr;
    };
    Bytes converted;
    CFFConvState* state;
    if (CFFConvOpen(compact.data(), compact.size(), &state, append, allocate, kChunkSize, &converted))
        return nullptr;
    // The guard comes after the successful open, because `state` may have no value before that. It
    // also closes the converter if the conversion fails.
    const AtExit close([&] { CFFConvClose(&state); });
    CFFConvAcceptAnyKeyOrder(state);
    return CFFConvWriteType1(state, 0, 4, false, true, 1) ? nullptr : FSOpenFontProgram(std::span(converted));
}

// Returns a Type 1 program with the same glyphs as a compact font, or null if there is none. An embedded font
// is converted. For an installed font, returns the Type 1 font with the same name if that is installed, too.
FSProgramPtr FindType1Twin(PDFont* font, const FSFontRef& ref) {
    // The program found here may be compact again or have other units, so the constructor of
    // ProgramWriter tests it with IsPlainType1 before using it.
    if (ref.IsStandIn()) {
        const platform::FontFile file = platform::FindFontByName(ref.Name(), true);
        return file ? FSOpenFontProgram(FEBytes{{file.data, file.size}, file.owner}) : nullptr;
    }
    FSProgramPtr twin;
    const auto convert = [](int32_t, const uint8_t* bytes, int32_t length, RTWord result) {
        *reinterpret_cast<FSProgramPtr*>(result) = ConvertCompact({bytes, size_t(length)});
    };
    PDFontExtractEmbeddedFont(font, 0, convert, reinterpret_cast<RTWord>(&twin));
    return twin;
}

// --- Hints of the whole font ---------------------------------------------------------------------

std::string Text(Fixed number) { return NumberText(FixedToDouble(number)); }

// Writes the alignment zones. BlueValues has the zone of the baseline and those above it, and OtherBlues
// those below.
void WriteZones(type1::Output& out, const FEZones& zones) {
    constexpr size_t kMostAbove = 6, kMostBelow = 5;
    // The maps sort the zones by their lower edge, whatever their order in the font. If two zones
    // in one map have the same lower edge, the later one wins. Zones with reversed edges are
    // dropped.
    std::map<Fixed, Fixed> top, bottom;
    for (int i = 0; i < zones.count; i++) {
        const FEZones::Zone& zone = zones.zones[size_t(i)];
        if (zone.lower <= zone.upper) (zones.bottomMask >> i & 1 ? bottom : top)[zone.lower] = zone.upper;
    }
    const auto listOf = [](auto first, size_t count) {
        std::string text;
        for (; count-- > 0; ++first) text += Text(first->first) + " " + Text(first->second) + " ";
        return text;
    };
    // The first pair of BlueValues has to be the zone of the baseline. Without a bottom zone there
    // is no such pair, so the top zones are left out, too.
    if (bottom.empty()) return out.Line("/BlueValues [] def");
    // The highest bottom zone is taken for the baseline. With bottom zones -218 to -205 and -14 to
    // 0 and a top zone 524 to 538, this writes [ -14 0 524 538 ], and OtherBlues gets [ -218 -205
    // ]. The limits keep the arrays within the 14 and 10 numbers that the format allows.
    out.Line("/BlueValues [ " + listOf(bottom.rbegin(), 1) +
             listOf(top.begin(), std::min(top.size(), kMostAbove)) + "] def");
    if (bottom.size() > 1)
        out.Line("/OtherBlues [ " + listOf(bottom.begin(), std::min(bottom.size() - 1, kMostBelow)) +
                 "] def");
}

void WriteHints(type1::Output& out, const FEPrivate& hints) {
    WriteZones(out, hints.blues);
    if (hints.blueScale > 0 && hints.blueScale < kFixedOne)
        out.Line("/BlueScale " + Text(hints.blueScale) + " def");
    if (hints.stdHW > 0) out.Line("/StdHW [" + Text(hints.stdHW) + "] def");
    if (hints.stdVW > 0) out.Line("/StdVW [" + Text(hints.stdVW) + "] def");
    if (hints.forceBold) out.Line("/ForceBold true def");
}

// --- The program ---------------------------------------------------------------------------------

class ProgramWriter {
public:
    explicit ProgramWriter(PDFont* font)
        : font_(font), ref_(PDFontHoldRef(*font)), isVertical_(PDFontGetWMode(font)) {
        // This is .notdef, with no outline and no width. It must come first, because names_ and
        // places_ begin with its entries.
        FSTraceGlyph(nullptr, 0, kIdentity, 0, 0, programs_);
        if (!ref_ || isVertical_ || ref_->Program({}).Kind() != atom::Type1) return;
        // Points into the program of ref_ or to twin_, which both live as long as the writer. If
        // it ends up null, Copy refuses each glyph and Add traces them all.
        hinted_ = &ref_->Program({});
        if (hinted_->Rec().dicts[0].charStringType == 2) hinted_ = (twin_ = FindType1Twin(font, *ref_)).get();
        if (hinted_ && !IsPlainType1(*hinted_)) hinted_ = nullptr;
    }

    // Adds the glyph that `code` shows in the document's font. On the printer, this glyph has the code
    // `place`. It gets the name `name` if that is possible, and another name otherwise. Its name does not
    // matter, because the printed text contains only codes.
    void Add(int place, std::string_view code, const char* name) {
        const auto* text = reinterpret_cast<const uint8_t*>(code.data());
        auto length = int32_t(code.size());
        const FSFontRef::Glyph glyph = Find(PDFontGetEncoding(font_).decoder->Decode(text, length));
        const FSFontProgram* program =
            glyph.number == FSFontRef::Glyph::kNone ? nullptr : &ref_->Program(glyph);
        const Fixed unit = IntToFixed(program ? kUnits / program->Units() : 1); // one unit of the outline
        FixedMatrix matrix = {unit, 0, 0, unit, 0, 0};
        if (program) matrix = ref_->MatrixFor(glyph, matrix);

        const PDFontWidths& widths = *PDFontGetWidthObj(font_);
        if (isVertical_) {
            // The origin and the advance are in ems, so both are scaled by 1000. The origin is
            // subtracted: if it is (0.5, 0.88), the outline moves by -500 and -880, which brings
            // that point to (0, 0).
            FixedPoint origin;
            const double down = FixedToDouble(widths.NextVertical(&text, &length, &origin)) * kUnits;
            FixedMatrixPostTranslate(&matrix, FixedMul(origin.h, IntToFixed(-kUnits)),
                                     FixedMul(origin.v, IntToFixed(-kUnits)));
            FSTraceGlyph(program, glyph.number, matrix, 0, std::round(down), programs_);
        } else {
            const double width = double(widths.NextExact(&text, &length).thousandths) / kFixedOne;
            // With no glyph and no width, the code gets no entry and stays .notdef. With a width
            // alone, it gets an empty glyph that still moves the current point.
            if (!program && width == 0) return;
            // Copy takes no matrix, so it suits just those glyphs of the main program that need no
            // scaling, slant or shift.
            const bool isUnchanged = program && glyph.program == 0 && matrix == kIdentity;
            if (!isUnchanged || !Copy(glyph.number, width))
                FSTraceGlyph(program, glyph.number, matrix, width, 0, programs_);
        }
        // Names made here start with an underscore, so such names from the document are refused
        // and cannot clash with them. If codes 65 and 97 are both named "A", the second becomes
        // "_97". This relies on a different `place` in each call.
        const bool isFree = name && PSIsPlainName(name) && *name != '_' && std::strlen(name) < kLongestName &&
                            std::ranges::find(names_, name) == names_.end();
        // Write finds the name, the code and the glyph by the same index. Whatever path leads here
        // must therefore have added exactly one glyph to programs_.
        names_.push_back(isFree ? name : "_" + std::to_string(place));
        places_.push_back(place);
    }

    void Write(const char* name, RTStm* stm) const {
        const auto write = [](const uint8_t* bytes, uint16_t count, bool, void* to) {
            PSWriteBytes(static_cast<RTStm*>(to), bytes, count);
        };
        PSPrintf(stm, "12 dict begin\n/FontName %S cvn def\n", name);
        type1::Output out(write, stm, 0, {.hex = true});
        out.Line(
            "/FontType 1 def /PaintType 0 def /FontMatrix [0.001 0 0 0.001 0 0] def /FontBBox {0 0 0 0} def");
        out.Line(isVertical_ ? "/DocumentEncoding true def /Vertical true def"
                             : "/DocumentEncoding true def");
        out.Line("/Encoding 256 array 0 1 255 {1 index exch /.notdef put} for");
        // The loop skips index 0, because .notdef has the place -1, which is no index of the
        // array. Codes without an entry keep the .notdef from the line above.
        for (size_t i = 1; i < names_.size(); i++)
            out.Line("dup " + std::to_string(places_[i]) + " /" + names_[i] + " put");
        out.Line("readonly def");

        out.BeginPrivate(16);
        WriteHints(out, hinted_ ? hinted_->Rec().dicts[0].masters[0] : FEPrivate());
        out.Line("/MinFeature {16 16} def /password 5839 def");
        out.WriteSubrs(programs_);
        out.BeginCharStrings(int(names_.size()));
        for (size_t i = 0; i < names_.size(); i++) out.WriteGlyph(names_[i], programs_.glyphs[int(i)]);
        out.Finish();
    }

private:
    static constexpr size_t kLongestName = 64;

    // Returns the glyph of a code. Returns no glyph for codes that an embedded subset leaves out.
    FSFontRef::Glyph Find(const PDCode& code) const {
        if (!ref_ || (!PDFontIsCIDFont(font_) && ref_->IsLeftOut(int(code.code)))) return {};
        return ref_->Find(code);
    }

    bool Copy(int glyph, double width) {
        if (!hinted_) return false;
        if (twin_) {
            // The twin may number its glyphs differently, so the number is translated through the
            // name. If glyphs 7 and 9 are both named "A" and ByName finds 7, glyph 9 is refused
            // here, and Add traces it.
            const FSFontProgram& drawn = ref_->Program({});
            const std::string name = drawn.GlyphName(glyph);
            if (drawn.ByName(name.c_str()) != glyph) return false; // the name belongs to another glyph
            glyph = twin_->ByName(name.c_str());
        }
        return glyph != FSFontProgram::kNoGlyph && FSCopyGlyph(hinted_->Rec(), glyph, width, programs_);
    }

    PDFont* const font_;
    const std::shared_ptr<const FSFontRef> ref_;
    const bool isVertical_;
    FSProgramPtr twin_;
    const FSFontProgram* hinted_ = nullptr;

    type1::Programs programs_;
    std::vector<std::string> names_ = {".notdef"}; // the names of the glyphs
    std::vector<int> places_ = {-1};               // the codes of the glyphs in the new program
};

} // namespace

// Takes the name from the request and does not change it. All glyphs are collected before the
// first byte is written, so an error in Add leaves the output untouched, while an error in Write
// can leave a part of the program there.
int32_t VelxFSDownloadPSFont(PDFont* font, FSDownloadRequest* request) {
    if (font->subtype == atom::Type3) return kDownloadFailed;
    if (PDFontIsCIDFont(font) || !PDFontHoldRef(*font)) return kDownloadNoServer;
    const RTErrorCode error = RTTry([&] {
        ProgramWriter writer(font);
        const char* const* names = PDFontGetGlyphNames(font);
        for (int code = 0; code < 256; code++) writer.Add(code, std::string(1, char(code)), names[code]);
        writer.Write(request->name, request->output);
    });
    return error ? kDownloadFailed : kDownloaded;
}

// Places with an empty code stay .notdef. As no names are passed, the glyph for place 65 is named
// "_65".
void FSDownloadGlyphs(PDFont* font, const FSCodeTable& codes, const char* name, RTStm* output) {
    ProgramWriter writer(font);
    for (int place = 0; place < 256; place++)
        if (!codes[size_t(place)].empty()) writer.Add(place, codes[size_t(place)], nullptr);
    writer.Write(name, output);
}

// The program that is sent contains the document's widths, so fonts with the same outlines but one
// different width do not match. A missing glyph name counts as equal to an empty one.
bool FSFontsPrintAlike(PDFont* one, PDFont* other) {
    const auto entry = [](const PDFont* font) { return LumDictGet(font->dict, atom::ToUnicode); };
    if (one->name != other->name || one->subtype != other->subtype || PDFontIsCIDFont(one) ||
        PDFontGetFlags(one) != PDFontGetFlags(other) ||
        PDFontGetEncodingIndex(one) != PDFontGetEncodingIndex(other) ||
        !LumObjEqual(PDFontProgramStream(*one), PDFontProgramStream(*other)) ||
        (!PDFontIsEmbedded(one) && !LumObjEqual(entry(one), entry(other))))
        return false;
    const char *const *names = PDFontGetGlyphNames(one), *const *otherNames = PDFontGetGlyphNames(other);
    const PDTextDistance *widths = PDFontGetWidthObj(one)->byCode,
                         *otherWidths = PDFontGetWidthObj(other)->byCode;
    for (int code = 0; code < 256; code++) {
        if (widths[code].thousandths != otherWidths[code].thousandths ||
            std::strcmp(names[code] ? names[code] : "", otherNames[code] ? otherNames[code] : "") != 0)
            return false;
    }
    return true;
}

std::string FSNameOnPrinter(PDFont* font, const char* glyph) {
    const uint32_t unicode = PDUnicodeOfGlyphName(glyph);
    const char* usual = PDGlyphNameOfUnicode(unicode);
    if (!usual) return glyph;
    char code[16];
    std::snprintf(code, sizeof code, "uni%04X", unicode);
    const FSProgramPtr known = FSFindStandIn(*font).program;
    // Without a substitute this is false for both names, so the usual name is returned. The same
    // happens if the substitute has both.
    const auto has = [&](const char* name) {
        return known && known->ByName(name) != FSFontProgram::kNoGlyph;
    };
    return has(code) && !has(usual) ? code : usual;
}

// PostScript printers find all glyphs by their names, so kEncodeByCodes is never returned. If the document
// gives no encoding, the printer's fonts keep their own encoding.
int32_t VelxFSGetEncodingAction(PDFont* font, RTBool downloaded) {
    return downloaded || PDFontGetEncodingIndex(font) != kFontNoEncoding ? kEncodeByNames : kEncodeNot;
}

RTBool VelxFSGetPlatformFontInfo(PDFont* font, char* name, int32_t size, uint32_t* style) {
    RTAtom kind;
    if (!PDFontHaveRef(font)) return false;
    FSGetFontInfo(font, name, size, &kind);
    PDFontMetrics metrics;
    PDFontGetMetrics(font, &metrics);
    // A stem of exactly 100 is still regular. Italic is added to either weight, so a slanted font
    // with a stem of 140 gets 1 | 2 = 3.
    constexpr int16_t kBoldStem = 100;
    *style = (metrics.italicAngle != 0 ? kStyleItalic : 0) |
             (metrics.stemV > kBoldStem ? kStyleBold : kStyleRegular);
    return true;
}

RTBool FSGetSystemRasterizerFlag() { return false; }
