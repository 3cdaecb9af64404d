// Reads the font programs that are embedded in documents.
#include "fonts/document_font.h"
#include "fonts/font_ref.h"
#include "fonts/font_services.h"
#include "fonts/programs/program_cache.h"
#include "fonts/programs/type1_sections.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t kLargestProgram = 64 << 20;

using Bytes = std::vector<uint8_t, RTAllocator<uint8_t>>;

// Returns the length of a font program according to its stream dictionary, or 0 if the dictionary has no
// length.
int64_t StatedLength(LumObj stream) {
    const LumObj dict = LumStreamDict(stream);
    int64_t length = 0;
    for (const RTAtom part : {atom::Length1, atom::Length2, atom::Length3}) {
        const LumObj number = LumDictGet(dict, part);
        if (LumObjIs(number, kLumInteger)) length += LumIntegerValue(number);
    }
    return length;
}

// Reads an embedded font program. If the stream is damaged, compares the length of the program with the
// length in the stream's dictionary. If they differ, raises kErrorEmbeddedFont, because glyphs could be
// missing or wrong. The text is then drawn with a substitute font.
std::shared_ptr<const Bytes> ReadProgram(LumObj stream) {
    constexpr int32_t kPiece = 1 << 16;
    auto bytes = std::make_shared<Bytes>();
    const RTStmPtr data(LumStreamOpenToKeep(stream));
    for (int32_t got = kPiece; got == kPiece && bytes->size() < kLargestProgram;) {
        const size_t start = bytes->size();
        bytes->resize(start + kPiece);
        got = RTStmRead(bytes->data() + start, 1, kPiece, data.get());
        bytes->resize(start + size_t(std::max(got, 0)));
    }
    const int64_t stated = data->error ? StatedLength(stream) : 0;
    if (stated != 0 && stated != int64_t(bytes->size())) Raise(kErrorEmbeddedFont);
    bytes->shrink_to_fit(); // because the font program keeps them in memory
    return bytes;
}

void MarkBroken(PDFont& font) {
    font.broken = true;
    PDFontReport(font, kErrorEmbeddedFont);
}

// Returns the font program that another font has read from the same stream, or null.
FSProgramPtr ProgramOfAnother(const PDDocFonts* fonts, LumObj stream) {
    for (int32_t i = 0; i < PDDocFontsCount(fonts); i++) {
        const PDFont* other = PDDocFontsGet(fonts, i);
        if (other->program && LumObjEqual(other->programStream, stream)) return other->program;
    }
    return nullptr;
}

} // namespace

void PDFontReport(const PDFont& font, RTErrorCode error) {
    if (const PDDocFontProcs* procs = PDDocFontsGetProcs(font.table))
        procs->report(PDDocFontsGetDoc(font.table), error, RTAtomGetString(font.name));
}

FSProgramPtr PDFontEmbeddedProgram(PDFont& font) {
    if (font.program || font.broken) return font.program;
    const LumObj stream = PDFontProgramStream(font);
    if (LumObjIsNull(stream)) return nullptr;
    font.programStream = stream;
    if ((font.program = ProgramOfAnother(font.table, stream))) return font.program;
    FSInitialize();
    std::shared_ptr<const Bytes> bytes;
    const RTErrorCode error = RTTry([&] { bytes = ReadProgram(stream); });
    if (error == kErrorNotThereYet) return nullptr;
    if (RTIsTransient(error)) Raise(error);
    if (!error) font.program = FSLoadEmbedded({{bytes->data(), bytes->size()}, bytes});
    if (!font.program) MarkBroken(font);
    return font.program;
}

RTBool PDFontIsEmbedded(const PDFont* font) {
    return !LumObjIsNull(PDFontProgramStream(PDFontWithGlyphs(*font)));
}

// --- The reference ---------------------------------------------------------------------

std::shared_ptr<const FSFontRef> PDFontHoldRef(PDFont& font) {
    if (std::exchange(font.fetched, false) && PDFontWasFauxed(&font)) PDFontClearRef(&font);
    if (font.ref || font.subtype == atom::Type3) return font.ref;
    FSInitialize();
    return font.ref = FSFontRef::Bind(font);
}

const FSFontRef* PDFontGetRef(PDFont* font) { return PDFontHoldRef(*font).get(); }

RTBool PDFontHaveRef(const PDFont* font) { return font->ref != nullptr; }

void PDFontClearRef(PDFont* font) {
    font->ref.reset();
    // This function is also called while memory is being freed. It must not read the document or add fonts to
    // the table then, so it ignores descendants that have not been read yet.
    if (font->IsComposite() && !font->descendants) return;
    PDFont& described = const_cast<PDFont&>(PDFontWithGlyphs(*font));
    described.program.reset();
    described.broken = false;
}

RTBool PDFontSetRefInUse(PDFont* font, RTBool on) { return std::exchange(font->refInUse, on != 0); }

RTBool PDFontWasFauxed(const PDFont* font) { return font->ref && font->ref->IsStandIn(); }

int32_t FSGetFontInfo(PDFont* font, char* name, int32_t size, RTAtom* kind) {
    if (size > 0) *name = 0;
    *kind = kNoAtom;
    const FSFontRef* ref = font->ref.get();
    if (!ref) return 0;
    if (size > 0) name[ref->Name().copy(name, size_t(size - 1))] = 0;
    *kind = ref->Program({}).Kind();
    return (ref->IsStandIn() ? kFontInfoSubstitute : kFontInfoEmbedded) |
           (ref->IsStandIn() && ref->IsAdjusted() ? kFontInfoAdjusted : 0) |
           (PDFontIsCIDFont(font) ? kFontInfoCID : 0);
}

RTBool FSGetGlyphWidth(PDFont* font, const uint8_t* codes, int32_t length, Fixed* width) {
    const std::shared_ptr<const FSFontRef> ref = PDFontHoldRef(*font);
    if (!ref || length <= 0) return false;
    const FSFontRef::Glyph glyph = ref->Find(PDFontGetEncoding(font).decoder->Decode(codes, length));
    if (glyph.number == FSFontRef::Glyph::kNone) return false;
    *width = FixedMul(ref->Program(glyph).Advance(glyph.number), ref->MatrixFor(glyph, kIdentity).a);
    return true;
}

// --- The program for others ---------------------------------------------------------------

void PDFontExtractEmbeddedFont(PDFont* font, int32_t, PDFontSectionProc procedure, RTWord clientData) {
    PDFont& described = const_cast<PDFont&>(PDFontWithGlyphs(*font));
    const LumObj stream = PDFontProgramStream(described);
    if (LumObjIsNull(stream)) Raise(kErrorEmbeddedFont);
    std::shared_ptr<const Bytes> bytes;
    const RTErrorCode error = RTTry([&] {
        if (const PDDocFontProcs* procs = PDDocFontsGetProcs(font->table))
            procs->request(PDDocFontsGetDoc(font->table), stream);
        bytes = ReadProgram(stream);
    });
    if (error) {
        if (RTIsDamage(error)) MarkBroken(described);
        Raise(error);
    }
    font->fetched = true;
    if (!procedure) return;
    auto deliver = [&](int32_t kind, std::span<const uint8_t> section) {
        if (!section.empty()) procedure(kind, section.data(), int32_t(section.size()), clientData);
    };
    const FSType1Sections sections = FSSplitType1(*bytes);
    if (sections.secret.empty()) return deliver(kFontOtherSection, *bytes);
    deliver(kFontClearText, sections.text);
    deliver(kFontEncrypted, sections.secret);
    deliver(kFontOtherSection, sections.rest);
}
