// The internal record of a document's font.
// Internal to fonts.
#pragma once

#include "fonts/cmap/cmap.h"
#include "fonts/cmap/text_procs.h"
#include "fonts/code_names.h"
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

    // Cached data from the font dictionary.
    std::optional<std::vector<PDFont*>> descendants;
    std::optional<PDFontMetrics> metrics;
    std::optional<bool> lacksBox; // see PDFontGetBBoxFlag

    struct Names {
        int16_t index = kFontNoEncoding;
        bool complete = true; // false while the embedded program is still arriving
        PDGlyphNames byCode = {};
        // The names in `byCode` that come from the font program.
        std::vector<std::unique_ptr<std::string>> own;
        std::optional<PDCodeNames> codeNames;
    };
    std::unique_ptr<Names> names;

    // How the codes of a composite font are interpreted.
    std::shared_ptr<const PDCMap> codes;
    bool codesAreUnicode = false, vertical = false;
    std::unique_ptr<PDCodeDecoder> byteCodes; // the decoder of a font that is not composite
    std::unique_ptr<PDTextProcs> procs;

    std::shared_ptr<const PDCMap> toUnicode;
    bool readToUnicode = false;

    std::unique_ptr<PDFontWidths> widths;
    bool widthsComplete = true; // false while `widths` has those of a substitute for the embedded program
    std::unique_ptr<int16_t[]> xlate;
    FixedRect box = {kNoFontBox, 0, 0, 0};

    FSProgramPtr program; // the embedded font program
    LumObj programStream; // the stream that `program` was read from
    bool broken = false;  // whether the embedded program cannot be used
    std::shared_ptr<const FSFontRef> ref;
    bool refInUse = false;
    bool fetched = false; // whether the embedded program has arrived since the last use of `ref`
    std::string alias;

    std::unique_ptr<PDFontRenderRec> renderRec;

    bool IsComposite() const { return subtype == atom::Type0; }
    bool IsCIDFont() const { return subtype == atom::CIDFontType0 || subtype == atom::CIDFontType2; }
};

const PDDocFontProcs* PDDocFontsGetProcs(const PDDocFonts* fonts); // null if the document has none

// These functions convert a value, or an entry of a dictionary, to a number or a name. If the value is
// missing or has the wrong type, the result is `missing` for a number, and kNoAtom for a name.
Fixed PDNumber(LumObj value, Fixed missing);
Fixed PDNumberEntry(LumObj dict, RTAtom key, Fixed missing);
RTAtom PDNameEntry(LumObj dict, RTAtom key);

// Returns the font that describes the glyphs of `font`: the first descendant of a composite font, otherwise
// `font` itself.
const PDFont& PDFontWithGlyphs(const PDFont& font);
LumObj PDFontDescriptor(const PDFont& font);
LumObj PDFontProgramStream(const PDFont& font);
// Returns the Widths array of a simple font. Returns null if there is none or it is damaged, so that the
// widths must come from the font program.
LumObj PDFontWidthList(const PDFont& font);
// Returns the embedded font program. Returns null if there is none, or if it cannot be used or has not
// arrived yet.
FSProgramPtr PDFontEmbeddedProgram(PDFont& font);
// Returns the font's ToUnicode map, or null if there is none.
const PDCMap* PDFontToUnicode(PDFont& font);
// Reads a CMap from a stream. If it is damaged, notifies the document, and returns what comes before the
// damage.
std::shared_ptr<const PDCMap> PDFontReadCMap(const PDFont& font, LumObj stream);
void PDFontReport(const PDFont& font, RTErrorCode error);
// Returns the same object as PDFontGetRef. The pointer keeps it in memory, even if the font releases it.
std::shared_ptr<const FSFontRef> PDFontHoldRef(PDFont& font);
// Returns the number of a standard font (0 to 13, see standard_fonts.h), or -1 for any other font.
int32_t PDStandardFontOf(const PDFont& font);
