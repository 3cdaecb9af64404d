#include "content/resources/type3.h"

#include "content/drawing.h"
#include "content/nested_run.h"
#include "content/resources/resources.h"
#include "objects/containers.h"

#include <algorithm>

namespace {

// Boxes are whole numbers, so glyphs are measured in thousandths of the em.
constexpr int kMeasureScale = 1000;

void Require(bool condition) {
    if (!condition) Raise(kContentBadType3Font);
}

void PDType3SetUp(PDType3Rec* rec, PDFont* font, PDContentMachine* machine) {
    const LumObj dict = PDFontGetLumObj(font);
    Require(LumObjIs(LumDictGet(dict, atom::FontMatrix), kLumArray));
    rec->fontMatrix = PDFontGetExactMatrix(font);
    const char* const* names = PDFontGetGlyphNames(font);
    Require(names && std::any_of(names, names + 256, [](const char* name) { return name != nullptr; }));
    Require(LumObjIs(LumDictGet(dict, atom::CharProcs), kLumDict));

    auto glyphs = std::make_unique<PDContentMachine>();
    glyphs->ownNames = std::make_unique<PDResourceNames>();
    glyphs->names = glyphs->ownNames.get();
    glyphs->resources = LumDictGet(dict, atom::Resources);
    rec->usesCallerResources = LumObjIsNull(glyphs->resources);
    if (rec->usesCallerResources) glyphs->resources = machine->resources;
    rec->machine = glyphs.release();
}

FixedMatrix MeasureMatrix(FloatMatrix matrix) {
    for (float* entry : {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.h, &matrix.v})
        *entry *= kMeasureScale;
    FixedMatrix result;
    FloatMatrixToFixedMatrix(&result, &matrix);
    return result;
}

// Makes the font's box large enough for what the glyphs have marked, and a little more.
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

// A damaged glyph is as much as could be read of it.
void CompileGlyph(PDType3Rec* rec, PDType3Rec::Glyph* glyph, LumObj stream, PDContentMachine* machine,
                  PDWork runFlags) {
    PDContentMachine& glyphs = *rec->machine;
    PDNestedRun run(glyphs, *machine, rec->usesCallerResources);
    run.State().ctm = DoubleMatrix::From(MeasureMatrix(rec->fontMatrix));
    run.State().clipBox = run.State().clipBounds = kWholePlane;
    run.State().textDepth += 2;
    const PDContentPos start = glyphs.list.End();
    RTErrorCode error = RTTryRead([&] { PDContentMachineCompileAll(&glyphs, stream, &glyph->work); });
    glyphs.list.PutOperator(op::None);
    error = RTTry([&] { run.Measure(start, runFlags); });
    if (RTIsTransient(error)) Raise(error);
    glyph->compiled = true;
    glyph->start = start;
}

void CompileGlyphs(PDType3Rec* rec, PDFont* font, PDContentMachine* machine, const uint8_t* codes,
                   int count) {
    const bool measures = PDFontGetBBoxFlag(font);
    const PDWork runFlags = measures ? PDWork::Boxes | PDWork::Measure | PDWork::Marks : PDWork::Measure;
    const char* const* names = PDFontGetGlyphNames(font);
    const LumObj procedures = LumDictGet(PDFontGetLumObj(font), atom::CharProcs);
    for (int i = 0; i < count; i++) {
        PDType3Rec::Glyph& glyph = rec->glyphs[codes[i]];
        if (glyph.known) continue;
        const char* name = names[codes[i]];
        const LumObj stream = name ? LumDictGet(procedures, RTAtomFromString(name)) : LumObj();
        if (LumObjIs(stream, kLumStream)) CompileGlyph(rec, &glyph, stream, machine, runFlags);
        glyph.known = true;
    }
    if (measures) GrowFontBox(font, rec->machine->changedRect);
}

} // namespace

PDType3Rec::~PDType3Rec() { delete machine; }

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
        if (!rec->machine) PDType3SetUp(rec, font, machine);
        CompileGlyphs(rec, font, machine, codes, count);
    });
    if (!error) return true;
    if (RTIsTransient(error)) Raise(error);
    if (error == kContentReentered) { // a glyph that shows text in its own font
        PDContentReport(machine, error);
        return false;
    }
    rec->failed = true; // its machine stays: one of its glyphs may be what is running
    PDContentReport(machine, kContentBadType3Font);
    return false;
}
