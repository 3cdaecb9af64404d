// Draws whole pages: their contents, and on top of them the appearances of their annotations.
#include "content/work_limit.h"
#include "docmodel/drawing/content_record.h"
#include "docmodel/drawing/page_cache.h"
#include "docmodel/errors.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "objects/containers.h"

// Runs a content stream. Records in its page whether the run was canceled or could not draw everything.
static void RunForPage(PDContent* content, const PDContentRun& run) {
    // Holds the error back until the cancellation and the gaps are recorded in the page, so that
    // callers find valid state there even when the run fails.
    const RTErrorCode error = RTTry([&] { PDContentRunWith(content, run); });
    PDPage* page = content->page;
    page->canceled = PDContentWasCancelled(content);
    // Sets the mark but never clears it. The contents and each annotation pass through here, so a
    // gap in one of them stays recorded until PDPageRun starts over.
    if (PDContentFailedToDraw(content, run.port)) {
        page->hasGaps = true;
        // A run for the cache stays silent, but hasGaps still tells the caller that the result is
        // incomplete.
        if (!(run.flags & kDrawForCache)) PDPageReport(page, kErrorDrawing);
    }
    if (error) Raise(error);
}

// --- Annotations -------------------------------------------------------------------------

static bool IsShown(PDAnnot annot, uint8_t flags) {
    const int32_t annotFlags = PDAnnotGetFlags(annot);
    // Hidden always wins. The print flag matters only when printing: an annotation with neither
    // flag appears on the screen but not on paper.
    return !(annotFlags & kAnnotHidden) && (!(flags & kDrawPrinting) || (annotFlags & kAnnotPrint));
}

// The box is in the port's current coordinates, so it matters whether a call comes before or after
// a change of the matrix.
static void ClipTo(DRWPort* port, const DoubleBox& box) {
    DRWMoveTo(port, {box.left, box.bottom});
    DRWLineTo(port, {box.right, box.bottom});
    DRWLineTo(port, {box.right, box.top});
    DRWLineTo(port, {box.left, box.top});
    DRWClosePath(port);
    DRWClip(port);
}

// Takes the run by value, because it replaces the matrix, zoom and flags for this one appearance.
// The next annotation must start from the page's own settings.
static void RunAnnotation(PDPage* page, PDAnnot annot, PDContentRun run) {
    LumObj form;
    if (!PDAnnotGetAppearance(annot, &form)) {
        // Only runs that draw report a missing appearance. Listing text, for example, has no port
        // and skips the annotation silently.
        if (run.port && PDAnnotLacksAppearance(annot)) PDPageReport(page, kErrorNoAppearance);
        return;
    }
    DoubleMatrix matrix;
    PDAnnotGetAppearanceMatrix(annot, &matrix);
    LumObj resources = LumDictGet(form, atom::Resources);
    // An appearance without resources of its own borrows those of the page, which may in turn be
    // inherited.
    if (LumObjIsNull(resources)) resources = PDGetInheritedAttr(page->dict, atom::Resources);
    PDContent content(page, form, resources);

    FixedRect rect;
    PDAnnotGetRect(annot, &rect);
    DRWGSave(run.port);
    // Undoes both clips and the matrix on every way out, also when the run raises an error.
    // Otherwise the next annotation would be clipped to this one's rectangle.
    const AtExit restore([&] { DRWGRestore(run.port); });
    // Must precede the change of the matrix, since the rectangle is in page coordinates while the
    // BBox below is in those of the form.
    ClipTo(run.port, DoubleBox::From(rect));
    DRWConcatDouble(run.port, &matrix);
    DoubleBox box;
    // Clip to the BBox, too, unless the matrix is upright. An upright matrix maps the BBox onto the
    // annotation's rectangle, to which the port is clipped already.
    if (!matrix.IsUpright() && LumGetDoubleRect(form, atom::BBox, &box)) ClipTo(run.port, box);
    // Points to a local variable, which is sufficient because the run ends before this function
    // returns.
    run.matrix = &matrix;
    run.zoom = kFixedOne;
    run.flags &= ~kDrawErase; // the page must show through
    RunForPage(&content, run);
}

// Runs the appearances of those annotations of a page that must be shown. If one of them can't be drawn,
// reports this and continues with the next one.
static void RunAnnotations(PDPage* page, const PDContentRun& run) {
    // Must live as long as the loop, so that the work of the annotations adds up against one
    // limit.
    const PDSharedWork ofAll;
    // A page whose contents were canceled gets no annotations, and a cancellation within one
    // annotation stops the rest. This also keeps a later run from overwriting the canceled state.
    for (int32_t i = 0; i < PDPageGetNumAnnots(page) && !page->canceled; i++) {
        const RTErrorCode error = RTTryRead([&] {
            const PDAnnot annot = PDPageGetAnnot(page, i);
            if (IsShown(annot, run.flags)) RunAnnotation(page, annot, run);
        });
        if (error) PDPageReport(page, error);
        if (error == kErrorListFull) return; // the work limit for all annotations is reached
    }
}

// --- Pages ------------------------------------------------------------------------------------

void PDPageRun(PDPage* page, PDContentRun run) {
    const PDContentPtr content(PDPageAcquireContent(page));
    if (PDPCacheDrawingPage(page)) run.flags |= kDrawForCache;
    // Cleared once for contents and annotations together, not before each of them.
    page->hasGaps = false;
    // An error in the contents is kept rather than raised at once, so that the marks are still
    // taken over and the annotations can still be drawn.
    RTErrorCode error = RTTry([&] { RunForPage(content.get(), run); });
    // A run that yields no marks leaves those of an earlier run in place.
    if (content->marks) page->marks = content->marks;
    // After a lasting error in the contents the annotations are still worth drawing. After a
    // transient one they are skipped.
    if ((run.flags & kDrawAnnots) && !RTIsTransient(error)) {
        const RTErrorCode annotError = RTTry([&] { RunAnnotations(page, run); });
        // If both parts fail, the caller gets the error of the contents.
        if (!error) error = annotError;
    }
    if (error) Raise(error);
}

void PDPageDrawContents(PDPage* page, DRWPort* port, FSTextServer* textServer, Fixed zoom, uint8_t flags,
                        const FixedRect* update, PDPollProc cancel, RTWord cancelData) {
    PDPageRun(page, {.port = port,
                     .textServer = textServer,
                     .zoom = zoom,
                     .update = update,
                     .flags = flags,
                     .cancel = cancel,
                     .cancelData = cancelData});
}

// Has neither a port nor a procedure for elements or words, so its result is what PDPageRun
// records in the page. PDPageGetBBox uses it to obtain the marks.
void PDPageRunWithProc(PDPage* page, PDPollProc cancel, RTWord cancelData) {
    PDPageRun(page, {.cancel = cancel, .cancelData = cancelData});
}

void PDPageRunWithElementProc(PDPage* page, PDElementProc procedure, RTWord clientData) {
    PDPageRun(page, {.element = procedure, .procData = clientData});
}

// Tells about the latest run only, as each one overwrites the state. A null page counts as
// canceled.
RTBool PDPageWasCancelled(PDPage* page) { return !page || page->canceled; }

void PDPageEnumTextWithAnnots(PDPage* page, PDPageTextProc procedure, RTWord clientData) {
    PDPageEnumTextUnlessCanceled(page, procedure, clientData, nullptr, 0);
}

void PDPageEnumTextUnlessCanceled(PDPage* page, PDWordProc procedure, RTWord clientData, PDPollProc cancel,
                                  RTWord cancelData) {
    const PDContentRun run = {.flags = kDrawAnnots,
                              .cancel = cancel,
                              .cancelData = cancelData,
                              .word = procedure,
                              .procData = clientData};
    const LumObj resources = PDPageGetLumResources(page);
    // Without fonts the contents can show no text themselves, but a form among the XObjects may
    // bring its own. If both are missing, running the contents is pointless and only the
    // annotations are searched.
    const bool canHaveText = !LumObjIs(resources, kLumDict) || // the resources may be damaged
                             LumDictKnown(resources, atom::Font) || LumDictKnown(resources, atom::XObject);
    // RunAnnotations stops at once if this is still set from an earlier run, and when it is called
    // directly nothing else resets it first.
    page->canceled = false;
    canHaveText ? PDPageRun(page, run) : RunAnnotations(page, run);
}

// --- The marked area ------------------------------------------------------------------------------

void PDPageGetBBox(PDPage* page, FixedRect* box) {
    PDPageValidate(page);
    // Runs the page only if no earlier run has left its marks, so repeated calls are cheap.
    if (!page->marks) PDPageRunWithProc(page, nullptr, 0);
    // Falls back to the crop box if even the run yielded no marks.
    const Rect16 marks = page->marks.value_or(page->cropBox);
    Rect16ToFixedRect(&marks, box);
}

// Starts with the marked area and enlarges it by the rectangle of each annotation that counts. The
// rectangles are used as they are, without running the appearances.
void PDPageGetBBoxWithAnnots(PDPage* page, FixedRect* box, RTBool includeHidden) {
    PDPageGetBBox(page, box);
    const int32_t count = PDPageGetNumAnnots(page);
    if (count == 0) return;
    for (int32_t i = 0; i < count; i++) {
        // The error is dropped on purpose: an annotation that can't be read adds nothing to the
        // box, and the loop goes on. The return inside leaves only this annotation.
        RTTryRead([&] {
            const PDAnnot annot = PDPageGetAnnot(page, i);
            FixedRect rect;
            if ((PDAnnotGetFlags(annot) & kAnnotHidden) && !includeHidden) return;
            if (PDAnnotGetRect(annot, &rect)) FixedRectUnion(box, box, &rect);
        });
    }
    FixedRect crop;
    PDPageGetCropBox(page, &crop);
    // Annotations may reach beyond the visible page. If one extends to 700 and the crop box ends
    // at 612, the result ends at 612.
    FixedRectIntersect(box, box, &crop);
}
