// The internal record of a font.
// Internal to fonts.
#pragma once

#include "fonts/cmap/cmap.h"
#include "fonts/cmap/text_procs.h"
#include "fonts/encodings.h"
#include "fonts/programs/font_program.h"
#include "objects/containers.h"
#include "support/memory.h"

#include <optional>
#include <string>
#include <vector>

struct PDFont : RTAllocated {
    PDFont(PDDocFonts* owner, int32_t number, LumObj dictionary, RTAtom baseFont, RTAtom kind)
        : table(owner), index(number), dict(dictionary), name(baseFont), subtype(kind) {}

    PDDocFonts* const table;
    const int32_t index;
    const LumObj dict;
    const RTAtom name, subtype;
    int32_t uses = 0;
    PDFontMarks marks;

    // What was read from the dictionary so far.
    std::optional<std::vector<PDFont*>> descendants;
    std::optional<PDFontMetrics> metrics;

    struct Names {
        int16_t index = kFontNoEncoding;
        bool complete = true; // false: the program has not arrived
        PDGlyphNames byCode = {};
        std::vector<std::unique_ptr<std::string>> own; // that are not atoms
    };
    std::unique_ptr<Names> names;

    // Composite fonts.
    std::shared_ptr<const PDCMap> codes;
    bool codesAreUnicode = false, vertical = false;
    std::unique_ptr<PDCodeDecoder> byteCodes; // of others
    std::unique_ptr<PDTextProcs> procs;

    std::shared_ptr<const PDCMap> toUnicode;
    bool readToUnicode = false;

    std::unique_ptr<PDFontWidths> widths;
    std::unique_ptr<int16_t[]> xlate;
    FixedRect box = {kNoFontBox, 0, 0, 0};

    FSProgramPtr program; // the embedded one
    LumObj programStream; // where it came from
    bool broken = false;  // and it could not be used
    std::shared_ptr<const FSFontRef> ref;
    bool refInUse = false;
    bool fetched = false; // the embedded program has arrived since the font was bound
    std::string alias;

    std::unique_ptr<PDFontRenderRec> renderRec;

    bool IsComposite() const { return subtype == atom::Type0; }
    bool IsCIDFont() const { return subtype == atom::CIDFontType0 || subtype == atom::CIDFontType2; }
};

const PDDocFontProcs* PDDocFontsGetProcs(const PDDocFonts* fonts); // may be null

// Entries of an untrusted dictionary: one of the wrong type counts as missing.
Fixed PDNumber(LumObj value, Fixed missing);
Fixed PDNumberEntry(LumObj dict, RTAtom key, Fixed missing);
RTAtom PDNameEntry(LumObj dict, RTAtom key); // kNoAtom

// The font that describes the glyphs: the first descendant of a composite font, otherwise the font itself.
const PDFont& PDFontWithGlyphs(const PDFont& font);
LumObj PDFontDescriptor(const PDFont& font);
// The stream with the font program, null for none.
LumObj PDFontProgramStream(const PDFont& font);
// Null when there is none, or none that can be used, or when it has not arrived.
FSProgramPtr PDFontEmbeddedProgram(PDFont& font);
// What the dictionary says of the text behind codes; null when it says nothing.
const PDCMap* PDFontToUnicode(PDFont& font);
// A character map in a stream; what can be read of a damaged one.
std::shared_ptr<const PDCMap> PDFontReadCMap(const PDFont& font, LumObj stream);
// Notifies the document of a problem with the font.
void PDFontReport(const PDFont& font, RTErrorCode error);
// For code that draws with it: holds the program even if the font evicts it.
std::shared_ptr<const FSFontRef> PDFontHoldRef(PDFont& font);
// 0 to 13 for a standard font, otherwise -1.
int32_t PDStandardFontOf(const PDFont& font);
