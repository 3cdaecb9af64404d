/*
 * Draws a rectangle of a page into an off-screen bitmap, slice by slice, and copies that bitmap to
 * a port on request. Creation stores what a run needs, so that successive updates pass the same
 * values. An update either starts over through Begin, which sets up the port's matrix, or goes on
 * with the matrix and the position in the contents that the last update left. The copy relies on
 * the origin that Begin records, so an update has to come before it.
 */
#include "docmodel/drawing/bitmap_section.h"

#include "docmodel/drawing/content_record.h"
#include "docmodel/drawing/offscreen.h"
#include "docmodel/errors.h"
#include "fonts/glyphs/text_server.h"
#include "graphics/units.h"

namespace {

struct Point {
    int32_t x, y;
};

// Converts a length from units (logical pixels) to device pixels, rounded up.
int32_t PixelsFor(int32_t units) {
    // The cap keeps the number within the 16.16 range: a box from -32000 to 32000 is 64000 units
    // wide and counts as 32767.
    return FixedCeil(DRWOnDevice(nullptr, IntToFixed(std::min(units, INT16_MAX))));
}

// Returns where the port's user space has its origin on the device, in pixels.
Point OriginOf(const DRWPort* port) {
    FixedMatrix fixed;
    FloatMatrix floats = {};
    DRWCurrentMatrix(port, &fixed, &floats);
    return {int32_t(std::lround(floats.h)), int32_t(std::lround(floats.v))};
}

} // namespace

struct PDBitmapSection {
    PDOffscreen bitmap;
    Rect16 box;          // in units (logical pixels)
    Fixed pixelsPerUnit; // of the bitmap
    // The origin of the coordinate system in which `box` is defined, in pixels of the bitmap.
    Point origin = {};
    // Borrowed; destroying the section does not release it.
    PDContent* content;
    FixedMatrix matrix;
    // A copy, so the caller's rectangle may go away after the creation.
    std::optional<FixedRect> area;
    Fixed zoom;
    PDPollProc cancel;
    RTWord cancelData;
    bool inProgress = false; // whether the next update continues the drawing
};

PDBitmapSection* PDBitmapSectionCreateFromContent(PDContent* content, const FixedMatrix* matrix,
                                                  const Rect16* box, const FixedRect* area, Fixed zoom,
                                                  RTWord device, PDPollProc cancel, RTWord cancelData) {
    const PDBitmapProcs& procs = PDInstalledBitmapProcs();
    if (!procs.newBitmap || Rect16Empty(box)) Raise(kErrorBadParameter);
    // `inProgress` keeps its default of false, so the first update calls Begin.
    auto* section =
        new PDBitmapSection{{procs, pdGraphicsMemory, device, 0, 0, PixelsFor(box->right - box->left),
                             PixelsFor(box->top - box->bottom)},
                            *box,
                            DRWOnDevice(nullptr, kFixedOne),
                            {},
                            content,
                            *matrix,
                            area ? std::optional(*area) : std::nullopt,
                            zoom,
                            cancel,
                            cancelData};
    PDContentResetImageTicks(content);
    return section;
}

void PDBitmapSectionDestroy(PDBitmapSection* section) { delete section; }

static void Begin(PDBitmapSection* section) {
    DRWPort* port = section->bitmap.Port();
    PDContentResetDrawing(section->content);
    // Drops any states that an aborted drawing left behind, then saves the initial state again.
    // Otherwise the scale and translation below would pile up with each restart.
    DRWGRestoreAll(port);
    DRWGSave(port);
    // The last matrix added acts first on a point. With `box.left` = 30 and 2 pixels per unit, x =
    // 35 is moved to 5 and then scaled to pixel 10.
    DRWScale(port, section->pixelsPerUnit, section->pixelsPerUnit);
    DRWTranslate(port, IntToFixed(-section->box.left), IntToFixed(-section->box.bottom));
    DRWAlignOrigin(port);
    // Read before the contents' matrix is added, because the copy needs the origin of the box's
    // coordinates. In the example above it is at x = -60.
    section->origin = OriginOf(port);
    DRWConcat(port, &section->matrix, 0);
}

RTBool PDBitmapSectionUpdate(PDBitmapSection* section, int32_t budget, int32_t xobject, RTBool* reached,
                             RTBool* drawn) {
    // An update that failed, was canceled or waits for an image leaves `inProgress` false, so the
    // next one begins again as well.
    if (!section->inProgress || budget == 0) Begin(section);
    DRWPort* port = section->bitmap.Port();
    PDContent* content = section->content;
    RTBool isDone = false, wasReached = false, wasDrawn = false;
    // The error is held back so that the results and `inProgress` are set before it is raised
    // again.
    RTErrorCode error = RTTry([&] {
        const FSTextServerPtr text(FSTextServerCreateBitmap());
        isDone = PDContentDrawForXObject(content, xobject, port, text.get(), section->zoom,
                                         kDrawErase | (reached ? kDrawArriving : 0), budget,
                                         section->area ? &*section->area : nullptr, section->cancel,
                                         section->cancelData, nullptr, 0, &wasReached, &wasDrawn);
    });
    if (!error && PDContentFailedToDraw(content, port)) error = kErrorDrawing;
    if (reached) *reached = wasReached;
    if (drawn) *drawn = wasDrawn;
    // The run is at its end, but the image is incomplete. Going on from there would not draw it
    // again, so the next update must start over.
    const bool waitsForImage = isDone && xobject >= 0 && wasReached && !wasDrawn;
    section->inProgress = !error && !waitsForImage && !PDContentWasCancelled(content);
    // Missing data is no failure for a caller that passes `reached`: `isDone` is still false then,
    // and the caller tries again.
    if (error && !(error == kErrorNotThereYet && reached)) Raise(error);
    return isDone;
}

void PDBitmapSectionDrawToPort(PDBitmapSection* section, DRWPort* port, Fixed x, Fixed y) {
    DRWGSave(port);
    DRWTranslate(port, x, y);
    const Point place = OriginOf(port);
    // The bitmap already has device pixels, so the port's own matrix must not scale it. `place` is
    // read before this line because the matrix is lost here. With a section origin of -30 and a
    // place of -25, the bitmap's left edge lands on pixel 5.
    DRWSetMatrix(port, &kIdentity);
    section->bitmap.CopyTo(port, IntToFixed(place.x - section->origin.x),
                           IntToFixed(place.y - section->origin.y));
    DRWGRestore(port);
}
