#include "content/resources/type3.h"

#include "content/drawing.h"
#include "content/nested_run.h"
#include "content/resources/resources.h"
#include "objects/containers.h"

#include <algorithm>
#include <cmath>

namespace {

// Returns the number of units per em in which the glyphs of a font are measured. It is normally 1000. But in
// some bitmap fonts, each pixel of a glyph is as large as an em. The result is then only 10, because the
// boxes of large glyphs would otherwise exceed the range of their 16-bit coordinates.
double MeasureScale(const FloatMatrix& fontMatrix) {
    const auto& [a, b, c, d, h, v] = fontMatrix;
    return std::min(1000.0, 10.0 / std::max({std::abs(a), std::abs(b), std::abs(c), std::abs(d)}));
}

void Require(bool condition) {
    if (!condition) Raise(kContentBadType3Font);
}

void PDType3SetUp(PDType3Rec* rec, PDFont* font) {
    const LumObj dict = PDFontGetLumObj(font);
    Require(LumObjIs(LumDictGet(dict, atom::FontMatrix), kLumArray));
    rec->fontMatrix = PDFontGetExactMatrix(font);
    const char* const* names = PDFontGetGlyphNames(font);
    Require(names && std::any_of(names, names + 256, [](const char* name) { return name != nullptr; }));
    Require(LumObjIs(LumDictGet(dict, atom::CharProcs), kLumDict));

    rec->resources = LumDictGet(dict, atom::Resources);
    rec->usesCallerResources = LumObjIsNull(rec->resources);
    rec->isSetUp = true;
}

FixedMatrix MeasureMatrix(FloatMatrix matrix) {
    const auto scale = float(MeasureScale(matrix));
    for (float* entry : {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.h, &matrix.v}) *entry *= scale;
    FixedMatrix result;
    FloatMatrixToFixedMatrix(&result, &matrix);
    return result;
}

// Enlarges the font's bounding box so that it contains all glyphs, with a small margin.
void GrowFontBox(PDFont* font, const PDType3Rec& rec) {
    const Rect16& marks = rec.marks;
    if (Rect16Empty(&marks)) return;
    const double scale = MeasureScale(rec.fontMatrix);
    auto toEm = [=](double units) { return DoubleToFixed(units / scale); };
    const double h = (marks.right - marks.left) / 10.0, v = (marks.top - marks.bottom) / 10.0;
    FixedRect box = {toEm(marks.left - h), toEm(marks.top + v), toEm(marks.right + h),
                     toEm(marks.bottom - v)};
    FixedRect known;
    PDFontGetCachedBBox(font, &known);
    if (known.left != kNoFontBox) FixedRectUnion(&box, &box, &known);
    PDFontSetCachedBBox(font, &box);
}

// Compiles a glyph. If its content is damaged, uses the part that could be read.
void CompileGlyph(PDType3Rec* rec, PDType3Rec::Glyph* glyph, LumObj stream, PDContentMachine* caller,
                  PDWork runFlags) {
    caller->tools->work.Spend(PDWorkLimit::kGlyphProcedure);
    auto machine = std::make_unique<PDContentMachine>();
    machine->resources.Set(rec->resources, &rec->names);
    {
        PDNestedRun run(*machine, *caller, rec->usesCallerResources);
        run.State().ctm = DoubleMatrix::From(MeasureMatrix(rec->fontMatrix));
        run.State().clipBox = run.State().clipBounds = kWholePlane;
        run.State().textDepth += 2;
        RTTryRead([&] { PDContentMachineCompileAll(machine.get(), stream, &glyph->work); });
        machine->list.Shrink();
        RTTryRead([&] { run.Measure(runFlags); });
    }
    Rect16Union(&rec->marks, &machine->changedRect, &rec->marks);
    glyph->machine = std::move(machine);
}

void CompileGlyphs(PDType3Rec* rec, PDFont* font, PDContentMachine* machine, const uint8_t* codes,
                   int count) {
    const bool measures = PDFontGetBBoxFlag(font);
    const PDWork runFlags = measures ? PDWork::Boxes | PDWork::Marks : PDWork::Nothing;
    const char* const* names = PDFontGetGlyphNames(font);
    const LumObj procedures = LumDictGet(PDFontGetLumObj(font), atom::CharProcs);
    for (int i = 0; i < count; i++) {
        PDType3Rec::Glyph& glyph = rec->glyphs[codes[i]];
        if (glyph.known) continue;
        const char* name = names[codes[i]];
        const LumObj stream = name ? LumDictGet(procedures, RTAtomFromString(name)) : LumObj();
        const bool isStream = LumObjIs(stream, kLumStream); // raises an error if it has not arrived yet
        glyph.known = true; // set before compiling, because the glyph may show itself
        if (!isStream) continue;
        const RTErrorCode error = RTTry([&] { CompileGlyph(rec, &glyph, stream, machine, runFlags); });
        if (!error) continue;
        glyph.known = false;
        Raise(error);
    }
    if (measures) GrowFontBox(font, *rec);
}

} // namespace

PDType3Rec* PDType3GetRec(PDFont* font) {
    std::unique_ptr<PDFontRenderRec>& rec = PDFontGetRenderRec(font);
    if (!rec) rec = std::make_unique<PDType3Rec>();
    return static_cast<PDType3Rec*>(rec.get());
}

bool PDTextLoadFont(PDContentMachine* machine, PDFont* font, const uint8_t* codes, int count) {
    PDType3Rec* rec = PDType3GetRec(font);
    if (rec->failed) return false;
    if (std::all_of(codes, codes + count, [&](uint8_t code) { return rec->glyphs[code].known; })) return true;
    const PDType3Use use(rec);
    const RTErrorCode error = RTTry([&] {
        if (!rec->isSetUp) PDType3SetUp(rec, font);
        CompileGlyphs(rec, font, machine, codes, count);
    });
    if (!error) return true;
    if (RTIsTransient(error) || error == kErrorListFull) Raise(error); // the font is not at fault
    // The glyphs compiled so far are not freed, because one of them may be running.
    rec->failed = true;
    PDContentReport(machine, kContentBadType3Font);
    return false;
}
