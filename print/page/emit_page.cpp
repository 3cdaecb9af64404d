// Writes a whole page: its position on the paper, its contents and its annotations.
#include "docmodel/drawing/page_contents.h"
#include "print/page/appearances.h"
#include "print/page/content_writer.h"

#include <utility>

namespace print {
namespace {

// The smallest rectangle in whole points that contains `rect`.
struct Box {
    explicit Box(const FixedRect& rect)
        : left(FixedFloor(rect.left)), bottom(FixedFloor(rect.bottom)), right(FixedCeil(rect.right)),
          top(FixedCeil(rect.top)), width(right - left), height(top - bottom) {}

    // Members are initialized in the order of this declaration, so `width` and `height` must stay
    // behind the edges they are computed from. Edges at 0.5 and 99.2 become 0 and 100, which gives
    // a width of 100.
    const int32_t left, bottom, right, top, width, height;
};

Box CropBoxOf(PDPage* page) {
    FixedRect rect;
    PDPageGetCropBox(page, &rect);
    return Box(rect);
}

void WriteClip(RTStm* stm, const Box& box) {
    PSPrintf(stm, "%d %d %d %d RC\n", box.left, box.bottom, box.width, box.height);
}

void WriteMarks(const PageJob& job) {
    PSPrintf(job.stm, "PB\n");
    ContentWriter(job, {}).Write();
}

void WriteAppearance(const PageJob& job, const PrintedAppearance& appearance) {
    PSPrintf(job.stm, "q\n");
    // The rectangle is in page coordinates, so the clip must be set before the matrix changes
    // them.
    WriteClip(job.stm, Box(appearance.rect));
    WriteConcat(job.stm, appearance.matrix);
    WriteMarks(job);
    PSPrintf(job.stm, "Q\n");
}

// Turns the page and moves it back onto the paper. With 90 and a height of 792, the page's point
// (x, y) lands at (y, 792 - x). Other angles write nothing.
void WriteRotation(RTStm* stm, int32_t rotate, int32_t paperWidth, int32_t paperHeight) {
    if (rotate == 90) PSPrintf(stm, "-90 rotate %d 0 translate\n", -paperHeight);
    if (rotate == 180) PSPrintf(stm, "180 rotate %d %d translate\n", -paperWidth, -paperHeight);
    if (rotate == 270) PSPrintf(stm, "90 rotate 0 %d translate\n", -paperWidth);
}

} // namespace
} // namespace print

void PDPageEmitPS(PDPage* page, RTStm* stm, PDContent* content, const PDPrintParams* params,
                  PDResTree* tree) {
    using namespace print;
    const PageJob job = {stm, *params, tree, PDContentBeginReplay(content)};
    if (!params->eps) WriteClip(stm, CropBoxOf(page));
    const bool hasAnnots = params->annotations && PDPageGetNumAnnots(page) > 0;
    if (!PDContentIsEmpty(content)) {
        PDContentMachineCompile(job.machine);
        // Annotations must not inherit the graphics state of the contents, nor the shift of the
        // origin below.
        if (hasAnnots) PSPrintf(stm, "save %% Annots\n");
        const DoublePoint origin = job.machine->origin;
        WriteConcat(stm, {1, 0, 0, 1, -origin.h, -origin.v});
        WriteMarks(job);
        if (hasAnnots) PSPrintf(stm, "restore %% Annots\n");
    }
    if (!hasAnnots) return;
    ForEachPrintedAppearance(page, job.machine, [&](const PrintedAppearance& appearance) {
        WriteAppearance(job.With(appearance.machine), appearance);
    });
}

// Takes the height of the paper before its width, unlike WriteRotation.
void PDPageEmitPSOrient(PDPage* page, int16_t paperHeight, int16_t paperWidth, RTStm* stm, RTBool fit,
                        RTBool center) {
    using namespace print;
    constexpr int32_t kMargins = 72;
    const Box box = CropBoxOf(page);
    const int32_t rotate = PDPageGetRotate(page);
    WriteRotation(stm, rotate, paperWidth, paperHeight);

    // The size of the paper along the axes of the unrotated page.
    int32_t across = paperWidth, up = paperHeight;
    if (rotate == 90 || rotate == 270) std::swap(across, up);
    const bool isTight = across - box.width < kMargins || up - box.height < kMargins;
    // Turns the page only if space is short and the shapes differ. A box of 792 by 612 on paper of
    // 612 by 792 is turned.
    const bool isTurned = isTight && (up >= across) != (box.height >= box.width);
    int32_t x = 0, y = 0;
    if (isTurned) {
        PSPrintf(stm, "90 rotate\n");
        // After the turn, the page would lie left of the paper; this shift brings it back.
        y = -box.height;
    }
    if (center) {
        x = -box.left;
        y = isTurned ? y - box.bottom : up - box.top;
        if (isTurned) std::swap(across, up);
        // A box of 500 by 700 at the origin, on paper of 612 by 792, gets x = 56 and y = 92 - 46 =
        // 46. A box larger than the paper is not shifted by a negative half.
        x += std::max(across - box.width, 0) / 2;
        y -= std::max(up - box.height, 0) / 2;
    }
    if (x != 0 || y != 0) PSPrintf(stm, "%d %d translate\n", x, y);
    if (fit)
        PSPrintf(stm, "%d %d %d %d true PDF begin PDFVars begin AS end end\n", box.left, box.bottom,
                 box.right, box.top);
}
