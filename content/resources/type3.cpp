#include "content/resources/type3.h"

#include "content/drawing.h"
#include "content/nested_run.h"
#include "content/resources/resources.h"
#include "objects/containers.h"

#include <algorithm>

namespace {

// Glyphs are measured in thousandths of an em, because the boxes of elements have integer coordinates.
constexpr int kMeasureScale = 1000;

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
    for (float* entry : {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.h, &matrix.v})
        *entry *= kMeasureScale;
    FixedMatrix result;
    FloatMatrixToFixedMatrix(&result, &matrix);
    return result;
}

// Enlarges the font's bounding box so that it contains all glyphs, with a small margin.
void GrowFontBox(PDFont* font, const Rect16& marks) {
    if (Rect16Empty(&marks)) return;
    auto toEm = [](int units) { return Fixed(int64_t(units) * kFixedOne / kMeasureScale); };
    FixedRect box = {toEm(marks.left), toEm(marks.top), toEm(marks.right), toEm(marks.bottom)};
    FixedRectInset(&box, -(box.right - box.left) / 10, -(box.top - box.bottom) / 10);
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
        glyph.known = true; // set before compiling, because the glyph may show itself
        if (!LumObjIs(stream, kLumStream)) continue;
        const RTErrorCode error = RTTry([&] { CompileGlyph(rec, &glyph, stream, machine, runFlags); });
        if (!error) continue;
        glyph.known = false;
        Raise(error);
    }
    if (measures) GrowFontBox(font, rec->marks);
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
