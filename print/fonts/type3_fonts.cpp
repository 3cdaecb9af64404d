// Writes Type 3 fonts, with a procedure for each glyph that is shown.
#include "content/drawing.h"
#include "content/nested_run.h"
#include "content/resources/type3.h"
#include "print/job/survey.h"
#include "print/page/content_writer.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

namespace print {
namespace {

using CodeList = std::vector<uint8_t>; // in ascending order

// Returns the name of the glyph procedure for `code`. Each code needs its own procedure, because it has its
// own width.
std::string NameOfCode(const char* const* names, uint8_t code) {
    const char* name = names[code];
    const auto isName = [=](const char* other) { return other && std::strcmp(name, other) == 0; };
    const bool hasOwn = name && !isName(".notdef") && std::none_of(names, names + code, isName);
    return hasOwn ? name : ".code" + std::to_string(code);
}

void WriteEncoding(RTStm* stm, const char* const* names, const CodeList& codes) {
    constexpr size_t kLineLength = 64;
    PSWriteCString(stm, "/Encoding [");
    int next = 0;
    size_t column = 0;
    for (const uint8_t code : codes) {
        if (code > next) {
            PSPrintf(stm, "\n%d nND\n", code - next);
            column = 0;
        }
        const std::string name = NameOfCode(names, code);
        const size_t length = 1 + name.size();
        if (column > 0 && column + length > kLineLength) {
            PSWriteCRLF(stm);
            column = 0;
        }
        WriteName(stm, name);
        column += length;
        next = code + 1;
    }
    if (next < 256) PSPrintf(stm, "\n%d nND", 256 - next);
    PSPrintf(stm, "] def\n");
}

void WriteGlyph(const PageJob& job, const PDType3Rec& rec, const PDType3Rec::Glyph& glyph, float width) {
    if (!glyph.machine) return void(PSPrintf(job.stm, " {%f 0 d0} bind def\n", FloatToFixed(width)));
    PSPrintf(job.stm, " { save\n");
    PDContentMachine* machine = glyph.machine.get();
    PDNestedRun run(*machine, *job.machine, rec.usesCallerResources);
    PDDrawStateInit(machine);
    run.State().fillSpace = run.State().strokeSpace = {};
    ContentWriter(job.With(machine), {.inProcedure = true, .glyphWidth = width, .isGlyph = true}).Write();
    PSPrintf(job.stm, " restore } bind def\n");
}

void WriteGlyphs(const PageJob& job, PDFont* font, const PDType3Rec& rec, const CodeList& codes) {
    const char* const* names = PDFontGetGlyphNames(font);
    const PDTextDistance* widths = PDFontGetWidthObj(font)->byCode;
    const float unit = rec.fontMatrix.a;
    PSPrintf(job.stm, "/GlyphProcs %d dict begin\n/.notdef {250 0 d0} bind def\n", int(codes.size()) + 1);
    for (const uint8_t code : codes) {
        const double ems = double(widths[code].thousandths) / kFixedOne / 1000;
        WriteName(job.stm, NameOfCode(names, code));
        WriteGlyph(job, rec, rec.glyphs[code], unit == 0 ? 0 : float(ems / unit));
    }
    PSPrintf(job.stm, "currentdict end def\n");
}

// Returns the codes of `font` whose glyphs must be defined. In the setup of a page, these are the codes that
// the page shows. In the setup of the document, these are the codes that at least one of the printed pages
// shows. If PDDocPrintPages is not running, these are the codes that the content of `job.machine` shows.
CodeList ShownCodes(const PageJob& job, PDFont* font) {
    const Survey* survey = Survey::Of(job.tree);
    Usage own;
    if (!survey) {
        PDContentMachineCompile(job.machine);
        own.Add(job.machine);
    }
    CodeList codes;
    for (const Code code : (survey ? survey->Shown() : own).CodesOf(font)) codes.push_back(uint8_t(code));
    return codes;
}

} // namespace

void DefineType3Font(const PageJob& job, PDFont* font) {
    if (!font || PDFontGetSubtype(font) != atom::Type3) return;
    const CodeList codes = ShownCodes(job, font);
    if (codes.empty()) return;
    const bool isLoaded = PDTextLoadFont(job.machine, font, codes.data(), int(codes.size()));
    PDType3Rec* rec = PDType3GetRec(font);
    const PDType3Use use(rec);
    const PDType3Rec widthsOnly; // for a damaged font, which keeps only its widths
    const bool isFlat = rec->fontMatrix.a * rec->fontMatrix.d == rec->fontMatrix.b * rec->fontMatrix.c;
    const PDType3Rec& written = isLoaded && !isFlat ? *rec : widthsOnly;

    const LumObj dict = PDFontGetLumObj(font);
    FixedRect box = {};
    RTTryRead([&] { LumGetRect(dict, atom::FontBBox, &box); });
    PSPrintf(job.stm, "9 dict begin\nT3Defs\n/FontType 3 def\n/FontName /%s def\n/FontMatrix [",
             NameOf(dict).c_str());
    WriteMatrix(job.stm, written.fontMatrix);
    PSPrintf(job.stm, "] def\n/FontBBox [%f %f %f %f] def\n", box.left, box.bottom, box.right, box.top);
    WriteEncoding(job.stm, PDFontGetGlyphNames(font), codes);
    WriteGlyphs(job, font, written, codes);
    PSPrintf(job.stm, "FontName currentdict end\ndefinefont pop\n");
}

} // namespace print
