/*
 * Sends the program that draws a font to a PostScript printer, in a form that the printer can read
 * as text. A Type 1 program is passed on in its own sections, with the encrypted one as
 * hexadecimal digits. A TrueType program is reduced to the tables for drawing and wrapped in a
 * Type 42 font, which gets its encoding and glyph names from the document. VelxFSDownloadPSFont
 * chooses between the two by the kind of the program and turns raised errors into a result code.
 */
#include "fonts/printer_fonts.h"

#include "fontengine/truetype/reader.h"
#include "fonts/document_font.h"
#include "fonts/font_ref.h"
#include "fonts/font_services.h"
#include "fonts/programs/truetype_program.h"
#include "fonts/programs/type1_sections.h"
#include "objects/syntax/print_stream.h"
#include "platform/control/font_files.h"
#include "support/atom.h"

#include <algorithm>
#include <cstdio>

namespace {

// kDone has the value of kDownloadedForAnyEncoding, so a caller learns from it that the font can
// be encoded by glyph names.
constexpr int32_t kDone = 1, kNoServer = 3, kFailed = 4;

void WriteHexLines(RTStm* out, std::span<const uint8_t> bytes) {
    constexpr size_t kLine = 32;
    for (size_t at = 0; at < bytes.size(); at += kLine) {
        PSWriteHexBytes(out, bytes.data() + at, int32_t(std::min(kLine, bytes.size() - at)));
        PSWriteCString(out, "\n");
    }
}

// --- Type 1 ------------------------------------------------------------------------

// The program as the document or the system has it.
FSType1Sections ReadSections(PDFont* font, const FSFontRef& ref) {
    if (ref.IsStandIn()) {
        const platform::FontFile file = platform::FindFontByName(ref.Name(), true);
        return FSSplitType1({file.data, file.size});
    }
    FSType1Sections sections;
    auto take = [](int32_t kind, const uint8_t* bytes, int32_t length, RTWord data) {
        auto& to = *reinterpret_cast<FSType1Sections*>(data);
        // The callback gets one section at a time. A section that is neither clear text nor
        // encrypted goes to `rest`, which WriteType1 does not use, because it writes its own
        // ending.
        auto& section = kind == kFontClearText ? to.text : kind == kFontEncrypted ? to.secret : to.rest;
        section.assign(bytes, bytes + length);
    };
    PDFontExtractEmbeddedFont(font, 0, take, reinterpret_cast<RTWord>(&sections));
    return sections;
}

// Returns before anything is written if there is no encrypted section. The clear text is sent as
// it is and brings its own font name, so the name in the request is replaced to match.
int32_t WriteType1(PDFont* font, const FSFontRef& ref, FSDownloadRequest* request) {
    const FSType1Sections sections = ReadSections(font, ref);
    if (sections.secret.empty()) return kNoServer; // a compact font
    PSWriteBytes(request->output, sections.text.data(), int32_t(sections.text.size()));
    WriteHexLines(request->output, sections.secret);
    // These are the 512 zeros that end the encrypted part of a Type 1 program, in 8 lines of 64
    // digits. The cleartomark after them removes what is left on the stack.
    WriteHexLines(request->output, std::vector<uint8_t>(256, 0));
    PSWriteCString(request->output, "cleartomark\n");
    std::snprintf(request->name, sizeof request->name, "%s", ref.Name().c_str());
    return kDone;
}

// --- TrueType --------------------------------------------------------------------

// The tables that a printer needs, as a file of their own. Strings hold at most 65535 bytes, so
// the file is cut at the start of a table, or of a glyph.
class PrinterFile {
public:
    explicit PrinterFile(const FERec& rec) {
        const TTSTables tables(rec);
        // The tags are in alphabetical order, as the table directory of a font file requires.
        // Tables that the font lacks are left out of the directory, too.
        constexpr const char kTags[][5] = {"cvt ", "fpgm", "glyf", "head", "hhea",
                                           "hmtx", "loca", "maxp", "prep"};
        std::vector<std::pair<uint32_t, FEBytes>> found;
        for (auto& tag : kTags)
            if (FEBytes table = tables.Read(TTSTag(tag))) found.push_back({TTSTag(tag), std::move(table)});
        auto put = [&](uint64_t value, int bytes) {
            while (bytes-- > 0) file_.push_back(uint8_t(value >> 8 * bytes));
        };
        put(0x10000, 4);
        put(uint32_t(found.size()), 2);
        put(0, 6); // for a search that nobody makes
        // The header has 12 bytes and each directory entry 16, so with 9 tables the first one
        // starts at 156. The directory has the true length of a table, but the next place is
        // rounded up to a multiple of 4: 54 bytes take up 56. The loop that copies the tables must
        // pad them in the same way.
        size_t place = 12 + 16 * found.size();
        for (auto& [tag, table] : found) {
            for (uint32_t value : {tag, 0u, uint32_t(place), uint32_t(table.bytes.size())}) put(value, 4);
            place += (table.bytes.size() + 3) & ~size_t(3);
        }
        for (auto& [tag, table] : found) {
            cuts_.push_back(file_.size());
            // This must come before the table is copied, because AddGlyphCuts takes the current
            // end of file_ as the start of the glyphs.
            if (tag == TTSTag("glyf")) AddGlyphCuts(tables, table.bytes.size());
            file_.insert(file_.end(), table.bytes.begin(), table.bytes.end());
            file_.resize((file_.size() + 3) & ~size_t(3));
        }
        cuts_.push_back(file_.size());
    }

    void Write(RTStm* out) const {
        constexpr size_t kLongest = 65534;
        // Each string takes as many whole pieces as fit. With cuts at 156, 40000, 60000 and 70000,
        // the first string ends at 60000 and the second at 70000. The limit is 65534 and not
        // 65535, to leave room for the extra byte at the end.
        for (size_t start = 0, cut = 0; start < file_.size();) {
            size_t end = start;
            while (cut < cuts_.size() && cuts_[cut] - start <= kLongest) end = cuts_[cut++];
            if (end == start) end = std::min(start + kLongest, file_.size()); // one very large table
            while (cut < cuts_.size() && cuts_[cut] <= end) cut++;
            PSWriteCString(out, "<\n");
            WriteHexLines(out, std::span(file_).subspan(start, end - start));
            PSWriteCString(out, "00>\n"); // every string ends with one more byte
            start = end;
        }
    }

private:
    void AddGlyphCuts(const TTSTables& tables, size_t length) {
        const FEBytes head = tables.Need(TTSTag("head")), places = tables.Need(TTSTag("loca"));
        const bool isLong = TTSReader(head.bytes, 50).U16() != 0;
        const size_t start = file_.size();
        TTSReader reader(places.bytes);
        while (reader.Position() + (isLong ? 4 : 2) <= places.bytes.size()) {
            // The short form of the table stores half of each offset.
            const size_t place = isLong ? reader.U32() : 2 * size_t(reader.U16());
            // Empty glyphs repeat an offset, and the last entry is the end of the table. Both are
            // skipped, as is an offset that goes back, so cuts_ keeps rising.
            if (place < length && start + place > cuts_.back()) cuts_.push_back(start + place);
        }
    }

    std::vector<uint8_t> file_;
    std::vector<size_t> cuts_; // in rising order
};

// The glyphs of the document's codes get the names that the document has for them.
int32_t WriteTrueType(PDFont* font, const FSFontRef& ref, FSDownloadRequest* request) {
    if (PDFontIsCIDFont(font)) return kNoServer;
    const char* const* names = PDFontGetGlyphNames(font);
    std::string encoding, glyphs;
    RTStm* out = request->output;
    const FERec& rec = ref.Program({}).Rec();
    const PrinterFile file(rec);
    // Runs twice, for the encoding and for CharStrings, so that both get the same names. If code
    // 65 shows glyph 36 and has no name, they get "dup 65 /c65 put" and "/c65 36 def". Codes
    // without a glyph in the main program are skipped and stay .notdef.
    auto forEachCode = [&](auto write) {
        for (int code = 0; code < 256; code++) {
            const FSFontRef::Glyph glyph = ref.Find({.code = uint32_t(code), .kind = PDCode::kByte});
            if (glyph.number == FSFontRef::Glyph::kNone || glyph.program != 0) continue;
            const std::string name = names[code] ? names[code] : "c" + std::to_string(code);
            write(code, RTAtomFromString(name.c_str()), glyph.number);
        }
    };
    PSWriteCString(out, "%!PS-TrueTypeFont\n11 dict begin\n/FontName ");
    // Unlike WriteType1, this uses the name that the caller has put into the request.
    PSWriteName(out, RTAtomFromString(request->name), false, false);
    PSWriteCString(out, "def\n/FontType 42 def /PaintType 0 def /FontMatrix [1 0 0 1 0 0] def\n/FontBBox [");
    // The font matrix is the identity, so the box must be in ems: a side at 750 becomes 0.75.
    for (Fixed side : static_cast<const FETTRec&>(rec).bbox) PSWriteFixedSpace(out, side / 1000);
    PSWriteCString(out, "] def\n/Encoding 256 array 0 1 255 {1 index exch /.notdef put} for\n");
    forEachCode([&](int code, RTAtom name, int) {
        PSWriteCString(out, "dup ");
        PSWriteIntSpace(out, code);
        PSWriteName(out, name, false, false);
        PSWriteCString(out, "put\n");
    });
    // The first `def` belongs to /Encoding, whose array has stayed on the stack while the codes
    // were put into it. The dictionary has room for 256 codes and .notdef.
    PSWriteCString(out, "def\n/CharStrings 257 dict dup begin\n/.notdef 0 def\n");
    forEachCode([&](int, RTAtom name, int glyph) {
        PSWriteName(out, name, false, true);
        PSWriteIntSpace(out, glyph);
        PSWriteCString(out, "def\n");
    });
    PSWriteCString(out, "end def\n/sfnts [\n");
    file.Write(out);
    PSWriteCString(out, "] def\nFontName currentdict end definefont pop\n");
    return kDone;
}

} // namespace

// A compact font also goes to WriteType1, which finds no encrypted section and returns kNoServer.
// After an error, the output may already contain a part of the program.
int32_t VelxFSDownloadPSFont(PDFont* font, FSDownloadRequest* request) {
    if (font->subtype == atom::Type3) return kFailed;
    const std::shared_ptr<const FSFontRef> ref = PDFontHoldRef(*font);
    if (!ref) return kNoServer;
    int32_t result = kFailed;
    const RTErrorCode error = RTTry([&] {
        const RTAtom kind = ref->Program({}).Kind();
        if (kind == atom::TrueType)
            result = WriteTrueType(font, *ref, request);
        else
            result = kind == atom::CIDFontType0 ? kNoServer : WriteType1(font, *ref, request);
    });
    return error ? kFailed : result;
}

// The order matters: a true `downloaded` leads to names even if the document gives no encoding.
// Codes are the choice for the encodings that remain.
int32_t VelxFSGetEncodingAction(PDFont* font, RTBool downloaded) {
    if (downloaded || PDFontGetEncodingIndex(font) == kFontOwnEncoding) return kEncodeByNames;
    return PDFontGetEncodingIndex(font) == kFontNoEncoding ? kEncodeNot : kEncodeByCodes;
}

RTBool VelxFSGetPlatformFontInfo(PDFont* font, char* name, int32_t size, uint32_t* style) {
    RTAtom kind;
    // If there is no program, `name` and `style` are left as they were.
    if (!PDFontHaveRef(font)) return false;
    FSGetFontInfo(font, name, size, &kind);
    PDFontMetrics metrics;
    PDFontGetMetrics(font, &metrics);
    constexpr int16_t kBoldStem = 100;
    *style = (metrics.italicAngle != 0 ? kStyleItalic : 0) |
             (metrics.stemV > kBoldStem ? kStyleBold : kStyleRegular);
    return true;
}

RTBool FSGetSystemRasterizerFlag() { return false; }
