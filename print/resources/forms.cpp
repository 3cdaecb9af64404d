// Writes forms and tiling patterns as dictionaries with a procedure that paints their content.
#include "content/drawing.h"
#include "content/nested_run.h"
#include "docmodel/resources/resource_tree.h"
#include "print/page/content_writer.h"
#include "print/resources/resources.h"
#include "support/own_atoms.h"

namespace print {
namespace {

constexpr int kUncolored = 2;

// Writes the content of a form or pattern as the body of a procedure. A form begins with the color spaces of
// its caller, which are unknown here.
void WriteProcedureBody(const PageJob& job, const PDCompiledRsrc& resource) {
    PDNestedRun run(*resource.machine, *job.machine, false);
    PDDrawStateInit(resource.machine);
    // Clears the spaces that the initial state has just set. Otherwise the writer could take them
    // for the ones in effect when the procedure runs.
    run.State().fillSpace = run.State().strokeSpace = {};
    // Charges the work of the resource to the limit of the calling machine before anything is
    // written, so that content that repeats through nested resources counts each time.
    job.machine->tools->work.Spend(PDWorkLimit::OfRepetition(resource.work));
    ContentWriter(job.With(resource.machine), {.inProcedure = true}).Write();
}

// Interpreters may treat resources with equal XUIDs as the same one and reuse a cached result. A
// missing, empty or partly non-integer array is left out, and the resource is then written without
// an identity.
void AddIdentity(DictWriter& entries, LumObj stream) {
    const LumObj id = LumDictGetOfType(stream, atom::XUID, kLumArray);
    if (LumObjIsNull(id) || LumArrayLength(id) == 0) return;
    if (LumForEach(id, [](LumObj part, LumObj) { return LumObjIs(part, kLumInteger); }))
        entries.Copy(stream, atom::XUID);
}

void WriteMatrixArray(RTStm* stm, const DoubleMatrix& matrix) {
    PSPutChar(stm, '[');
    WriteMatrix(stm, matrix);
    PSWriteCString(stm, "] ");
}

bool IsForm(LumObj object) {
    if (!LumObjIs(object, kLumStream)) return false;
    LumObj subtype = LumDictGetOfType(object, atom::Subtype2, kLumName);
    // Subtype counts only if there is no name under Subtype2. A stream whose Subtype2 is another
    // name is not a form, whatever its Subtype says.
    if (LumObjIsNull(subtype)) subtype = LumDictGetOfType(object, atom::Subtype, kLumName);
    return LumObjEqual(subtype, LumDirectName(atom::Form));
}

} // namespace

// A form without its own resources is not reusable, because it can look different for each caller.
bool IsReusableForm(LumObj form, PDResTree* tree) {
    constexpr int32_t kMostImageBytes = 4000;
    if (!IsForm(form) || LumDictKnown(form, atom::OPI) || !LumDictKnown(form, atom::Resources)) return false;
    // Without a tree, or without an entry in it, the size of the images is unknown, and the form
    // counts as not reusable.
    const PDRes* entry = tree ? PDResFromLumObj(form, tree) : nullptr;
    return entry && PDResImageBytes(entry) <= kMostImageBytes;
}

void WriteForm(const PageJob& job, LumObj stream) {
    const PDRsrcRef<PDForm> form = PDAcquire<PDForm>(stream, job.machine);
    if (!form) Raise(kContentFormFailed);
    // At most five entries follow: FormType, XUID, BBox, Matrix and PaintProc.
    DictWriter entries(job, 5);
    entries.Copy(stream, atom::FormType);
    AddIdentity(entries, stream);
    if (LumDictKnown(stream, atom::BBox)) entries.Box(atom::BBox, form->box);
    if (LumDictKnown(stream, atom::Matrix))
        entries.Entry(atom::Matrix, [&] { WriteMatrixArray(job.stm, form->matrix); });
    entries.Entry(atom::PaintProc, [&] {
        // The interpreter calls PaintProc with the form dictionary on the stack, which `pop`
        // removes. The object that `save` leaves there is what `restore` takes at the end, so the
        // content between them must leave the stack as it was.
        PSPrintf(job.stm, "{ pop save\n");
        WriteProcedureBody(job, *form);
        PSPrintf(job.stm, "restore } bind\n");
    });
    entries.End();
}

PDRsrcRef<PDPattern> DecodePattern(const PageJob& job, LumObj object) {
    if (!LumObjIs(object, kLumStream)) return {};
    PDRsrcRef<PDPattern> pattern = PDAcquire<PDPattern>(object, job.machine);
    // A pattern whose machine is already executing is being painted with itself, which would never
    // end.
    if (!pattern || pattern->machine->executing) return {};
    const DoubleMatrix& m = pattern->matrix;
    const DoubleBox& box = pattern->box;
    constexpr Fixed kLeastStep = kFixedOne / 1000;
    // Steps may be negative. They are widened to 64 bits first, because the absolute value of the
    // smallest 32-bit number does not fit in 32 bits. The last condition refuses matrices that
    // flatten the cell to a line or point, such as a = 2, b = 4, c = 1, d = 2.
    const bool coversArea = std::abs(int64_t(pattern->xStep)) >= kLeastStep &&
                            std::abs(int64_t(pattern->yStep)) >= kLeastStep && box.left != box.right &&
                            box.bottom != box.top && m.a * m.d != m.b * m.c;
    return coversArea ? std::move(pattern) : PDRsrcRef<PDPattern>();
}

void WritePattern(const PageJob& job, LumObj stream) {
    const PDRsrcRef<PDPattern> pattern = DecodePattern(job, stream);
    if (!pattern) Raise(kContentPatternFailed);
    DictWriter entries(job, 8);
    const auto addNumber = [&](RTAtom key, Fixed value) {
        entries.Entry(key, [&] { PSWriteFixedSpace(job.stm, value); });
    };
    addNumber(atom::PatternType, kFixedOne);
    AddIdentity(entries, stream);
    addNumber(atom::PaintType, IntToFixed(pattern->paintType));
    addNumber(atom::TilingType, IntToFixed(pattern->tilingType));
    const DoubleBox& box = pattern->box;
    // DecodePattern only checks that opposite edges differ, so left can be greater than right
    // here. The box is therefore rebuilt from its two corners.
    entries.Box(atom::BBox, DoubleBox::Around({box.left, box.bottom}, {box.right, box.top}));
    addNumber(atom::XStep, pattern->xStep);
    addNumber(atom::YStep, pattern->yStep);
    entries.Entry(atom::PaintProc, [&] {
        const bool isUncolored = pattern->paintType == kUncolored;
        PSPrintf(job.stm, "{begin\n");
        // An uncolored pattern is painted in the color of its caller, and PostScript forbids it to
        // set colors. Empty procedures replace `sfc` and `ssc` before the content runs.
        if (isUncolored) PSPrintf(job.stm, "q /sfc {} store /ssc {} store\n");
        WriteProcedureBody(job, *pattern);
        PSWriteCString(job.stm, isUncolored ? "Q end} bind " : "end} bind ");
    });
    entries.End();
    // The operator `matrix` pushes an identity matrix, so `makePat` finds a dictionary and a
    // matrix on the stack in both cases.
    pattern->matrix == DoubleMatrix() ? PSWriteCString(job.stm, "matrix ")
                                      : WriteMatrixArray(job.stm, pattern->matrix);
    PSWriteCString(job.stm, "makePat ");
}

} // namespace print
