// Keeps the compiled contents of pages, and runs them.
#include "content/drawing.h"
#include "content/errors.h"
#include "content/replay.h"
#include "docmodel/drawing/content_record.h"
#include "docmodel/errors.h"
#include "docmodel/records.h"
#include "docmodel/startup.h"
#include "objects/entry.h"
#include "support/own_atoms.h"

// --- Problems ------------------------------------------------------------------------------

void PDPageReport(PDPage* page, RTErrorCode code, const char* text) {
    // The value is spelled out here only to match incoming codes in the table below.
    constexpr RTErrorCode kDrawProblem = 0x20040002;
    constexpr uint32_t kPageFontMissing = 0x02, kPageManyUnknown = 0x04, kPageSaveInText = 0x08;
    static constexpr struct {
        RTErrorCode code;
        uint32_t pageFlag, documentFlag; // the flag that is set when the problem has been reported
        bool withText;
    } kinds[] = {
        {kContentImageShort, 0, kProblemImageData, false},
        {kErrorBadLookup, 0, kProblemImageData, false},
        {kDrawProblem, 0, kProblemDrawing, false},
        {kContentSaveInText, kPageSaveInText, 0, false},
        {kContentFontMissing, kPageFontMissing, 0, true},
        {kContentManyUnknown, kPageManyUnknown, 0, true},
        {kContentTransparency, 0, kProblemTransparency, false},
        {kContentMaskDropped, 0, kProblemImageMask, false},
        {kContentPatternType, 0, kProblemGradient, false},
        {kContentPatternPlain, 0, kProblemGradient, false},
        {kContentNoGlyph, 0, kProblemNoGlyph, true},
        {kContentHiddenLayer, 0, kProblemLayers, false},
        {kErrorNoAppearance, 0, kProblemAppearance, false},
        {0, 0, kProblemOther, true}, // any other code
    };
    // The last row has the code 0, which ends the search, so a code without a row of its own is
    // treated as kProblemOther and keeps its text.
    const auto* kind = kinds;
    while (kind->code && kind->code != code) kind++;
    // A kind with a page flag is reported once per page, the others once per document. Rows that
    // share a flag silence each other: after kContentImageShort, a kErrorBadLookup in the same
    // document adds nothing, because both use kProblemImageData.
    const bool isFirst = kind->pageFlag ? !(page->flags & kind->pageFlag)
                                        : PDDocReportOnce(page->doc, kind->documentFlag) != 0;
    page->flags |= kind->pageFlag;
    // This comes before the test of isFirst and does not depend on it, so running out of memory
    // marks this page even if the document has already listed such a problem.
    page->hasGaps |= code == kErrorOutOfMemory;
    if (isFirst) PDDocAddError(page->doc, code, kind->withText ? text : nullptr);
}

// Errors can end up in two places, the port and the content machine, so both are asked.
bool PDContentFailedToDraw(PDContent* content, DRWPort* port) {
    return DRWGetError(port) || PDContentMachineGetStatus(content->machine).graphicsError;
}

// --- Acquiring and releasing -----------------------------------------------------------------

static RTBool ReportToPage(RTWord page, RTErrorCode code, const char* text) {
    PDPageReport(reinterpret_cast<PDPage*>(page), code, text);
    return true;
}

PDContent::PDContent(PDPage* owner, LumObj contents, LumObj resources)
    : page(owner), machine(PDContentMachineNew(owner->doc->lumDoc, owner->doc->serialNumber,
                                               owner->doc->fonts, contents, resources)) {
    // The machine keeps the page as a plain number, which ReportToPage casts back. Nothing here
    // holds the page, so it must outlive the content.
    PDContentMachineSetErrorProc(machine, ReportToPage, reinterpret_cast<RTWord>(page));
}

static bool HasContents(PDPage* page) {
    const LumObj contents = LumDictGet(page->dict, atom::Contents);
    // A lost object must not pass for a missing one, or a damaged page would look like a blank
    // one. RTTryRead in HasNothingToRun catches this error.
    if (LumObjIsLost(contents)) Raise(kContentStreamFailed);
    return !LumObjIsNull(contents) && !(LumObjIs(contents, kLumArray) && LumArrayLength(contents) == 0);
}

// Returns whether the page has no contents to run, and updates its flags kPageEmpty and kPageDrawError.
static bool HasNothingToRun(PDPage* page) {
    // The page flags stay as they are in this case.
    if (page->isUnreadable) return true;
    bool hasContents = false;
    // If HasContents raises, hasContents keeps its value false. The page then gets both
    // kPageDrawError and kPageEmpty, and nothing is run.
    const RTErrorCode error = RTTryRead([&] { hasContents = HasContents(page); });
    // kPageEmpty is worked out anew each time, while kPageDrawError is only ever added here and
    // stays set after a later success.
    page->flags = (page->flags & ~kPageEmpty) | (error ? kPageDrawError : 0) | (hasContents ? 0 : kPageEmpty);
    return !hasContents;
}

PDContent* PDPageAcquireContent(PDPage* page) {
    PDPageValidate(page);
    const bool isEmpty = HasNothingToRun(page);
    // If another caller uses the compiled contents of the page, compile them again for this caller.
    PDContent* content = page->content;
    // Contents kept by the page have a count of 1 while no caller uses them. The first caller
    // raises it to 2, so a second one gets a separate copy and cannot disturb a drawing in
    // progress. After a release the count is 1 again, and the kept contents are reused.
    if (!content || content->uses > 1) {
        content = new PDContent(page, page->dict, {});
        content->mediaBox = page->mediaBox;
        content->cropBox = page->cropBox;
        content->origin = page->origin;
        if (!page->content) page->content = content;
    }
    // The page and the caller each need a share of the kept contents. A separate copy has only the
    // caller's share, which it was created with, so its release deletes it.
    if (content == page->content) content->uses++;
    // Reused contents need this too, since the answer may have changed since they were compiled.
    content->isEmpty = isEmpty;
    return content;
}

void PDContentRelease(PDContent* content) {
    if (!content) return;
    // The test comes before the decrement, so a count of 0 raises an error instead of going
    // negative.
    if (content->uses <= 0) Raise(kErrorOverReleased);
    if (--content->uses == 0) delete content;
}

// --- Running ------------------------------------------------------------------------------------

static uint32_t MachineFlags(const PDContentRun& run) {
    // kDrawAnnots and kDrawPrinting have no row, so they do not affect how the contents are run.
    static constexpr struct {
        uint8_t draw;
        uint32_t machine;
    } flags[] = {
        {kDrawErase, kRunErase},
        {kDrawBlack, kRunDefaultColor},
        {kDrawSkipXObjects, kRunSkipXObjects},
        {kDrawXObjects, kRunUpdateRects},
        {kDrawForCache, kRunNoImageCache},
        {kDrawArriving, kRunArriving},
    };
    // A run with a time budget must not block on missing data, so it acts as if kDrawArriving were
    // given.
    uint32_t result = run.machineFlags | (run.budget ? kRunArriving : 0);
    for (const auto& flag : flags) result |= run.flags & flag.draw ? flag.machine : 0;
    // This must follow the loop, which may just have set these bits. For example, 0x14
    // (kDrawForCache and kDrawSkipXObjects) first gives kRunNoImageCache and kRunSkipXObjects, and
    // only the former is left.
    if (run.flags & kDrawForCache) result &= ~(kRunSkipXObjects | kRunUpdateRects);
    return result;
}

// Repeats for existing contents what PDPageAcquireContent and the constructor do for new ones, so
// a value added there is needed here as well.
static void FollowPage(PDContent* content) {
    PDPage* page = content->page;
    content->isEmpty = HasNothingToRun(page);
    content->mediaBox = page->mediaBox;
    content->cropBox = page->cropBox;
    content->origin = page->origin;
    PDContentMachineRestart(content->machine, page->doc->lumDoc, page->doc->serialNumber, page->doc->fonts,
                            page->dict, {});
    // Cleared last, so that if a step above raises an error, the contents still count as outdated
    // and the next run tries again.
    content->isOutdated = false;
}

// Reports a problem if the document has hidden layers. They are drawn like visible ones, because this program
// does not support layers, which belong to later versions of PDF.
static void ReportHiddenLayers(PDPage* page) {
    // Saves the lookups below on every further run once the problem is listed.
    if (page->doc->reported & kProblemLayers) return;
    const LumObj shown = LumGetEntry(LumGetEntry(page->doc->catalog, atom::OCProperties), atom::D);
    const LumObj base = LumGetEntry(shown, atom::BaseState), hidden = LumGetEntry(shown, atom::OFF);
    // Layers can be hidden by default, through the base state, or one by one, through the list.
    // Only the document's settings are examined, not whether this page uses a hidden layer.
    if ((LumObjIs(base, kLumName) && LumNameValue(base) == atom::OFF) ||
        (LumObjIs(hidden, kLumArray) && LumArrayLength(hidden) > 0))
        PDPageReport(page, kContentHiddenLayer);
}

// The number of bytes of memory that should be free before PDContentRunWith runs the contents. If less memory
// is available, the caches are first asked to free some.
static constexpr uint32_t kMemoryToRun = 4 << 20;

void PDContentRunWith(PDContent* content, const PDContentRun& run) {
    // This has to come first, because it can change isEmpty and the boxes used below.
    if (content->isOutdated) FollowPage(content);
    if (content->isEmpty) {
        if (run.port) PDDrawGreekRects(run.port, &content->cropBox, nullptr);
        // Nothing is run, so the whole crop box stands in for the marks. The machine is not
        // touched either, and its status says nothing about this call.
        content->marks = content->cropBox;
        return;
    }
    ReportHiddenLayers(content->page);
    PDDoc* doc = content->page->doc;
    PDContentMachine* machine = content->machine;
    const uint32_t flags = MachineFlags(run);
    while (RTMemAvail() < kMemoryToRun && PDFreeMemory(kMemoryToRun) > 0) continue;
    // With a budget, the machine goes on where the last slice ended. Without one, it starts from
    // the beginning.
    if (!run.budget) PDContentMachineReset(machine);
    // Attached anew for every slice, since the port and the callbacks may differ from call to
    // call. The two rectangles are passed as pointers into the content, which must therefore stay
    // alive during the run.
    PDContentMachineAttach(machine, {.file = doc->file,
                                     .cancel = run.cancel,
                                     .cancelData = run.cancelData,
                                     .yield = run.stop,
                                     .yieldData = run.stopData,
                                     .port = run.port,
                                     .textServer = run.textServer,
                                     .clipRect = &content->mediaBox,
                                     .updateRect = &content->cropBox,
                                     .matrix = run.matrix,
                                     .origin = content->origin,
                                     .scale = run.zoom,
                                     .tickBudget = uint32_t(run.budget),
                                     .flags = flags});
    // Set on every run, so that a limit from an earlier PDContentDrawForXObject does not carry
    // over.
    PDContentMachineSetStop(machine, run.stopAt);
    // A word procedure takes precedence: if both are given, the element procedure is not set.
    if (run.word) {
        PDContentMachineSetWordProc(machine, run.word, run.procData);
    } else if (run.element) {
        PDContentMachineSetElementProc(machine, run.element, run.procData);
    }
    PDContentMachineRun(machine, run.update);

    const PDContentStatus status = PDContentMachineGetStatus(machine);
    // Marks of a partial run would be too small, and those of a page that changed during the run
    // would be wrong, so the earlier value is kept in these cases.
    if (!status.finished || status.canceled || !status.marksKnown || content->isOutdated) return;
    Rect16 marks;
    // Marks from -10 to 700 on a crop box from 0 to 612 become 0 to 612. If the two do not overlap
    // at all, the whole crop box is used rather than an empty rectangle.
    content->marks = Rect16Intersect(&status.marks, &content->cropBox, &marks) ? marks : content->cropBox;
}

static bool IsDone(PDContent* content) {
    // Empty contents never reach the machine, so its status cannot tell that they are done.
    // Without the first test, a caller that draws in slices could loop forever.
    return content->isEmpty || PDContentMachineGetStatus(content->machine).finished;
}

RTBool PDContentDraw(PDContent* content, DRWPort* port, FSTextServer* textServer, Fixed zoom, uint8_t flags,
                     int32_t budget, const FixedRect* update, PDPollProc cancel, RTWord cancelData,
                     PDPollProc stop, RTWord stopData) {
    PDContentRunWith(content, {.port = port,
                               .textServer = textServer,
                               .zoom = zoom,
                               .update = update,
                               .flags = flags,
                               .budget = budget,
                               .cancel = cancel,
                               .cancelData = cancelData,
                               .stop = stop,
                               .stopData = stopData});
    // Drawing errors are looked at only after the last slice, so an unfinished drawing does not
    // report them yet.
    if (!IsDone(content)) return false;
    if (PDContentFailedToDraw(content, port)) PDPageReport(content->page, kErrorDrawing);
    return true;
}

RTBool PDContentDrawForXObject(PDContent* content, int32_t xobject, DRWPort* port, FSTextServer* textServer,
                               Fixed zoom, uint8_t flags, int32_t budget, const FixedRect* update,
                               PDPollProc cancel, RTWord cancelData, PDPollProc stop, RTWord stopData,
                               RTBool* reached, RTBool* drawn) {
    PDContentRunWith(content, {.port = port,
                               .textServer = textServer,
                               .zoom = zoom,
                               .update = update,
                               .flags = flags,
                               .budget = budget,
                               .stopAt = xobject,
                               .cancel = cancel,
                               .cancelData = cancelData,
                               .stop = stop,
                               .stopData = stopData});
    // Read even if the drawing is unfinished, so the caller can follow the XObject from slice to
    // slice.
    const PDContentStatus status = PDContentMachineGetStatus(content->machine);
    if (reached) *reached = status.reachedStop;
    if (drawn) *drawn = status.drewStop;
    // Unlike PDContentDraw, this does not report kErrorDrawing. A caller that needs to know can
    // ask PDContentFailedToDraw.
    return IsDone(content);
}

void PDContentRunWithProc(PDContent* content, RTBool keep, RTBool collectFonts, RTBool collectCharacters,
                          PDPollProc cancel, RTWord cancelData) {
    const uint32_t flags = (keep ? kRunKeepList : 0) | (collectFonts ? kRunCollectFonts : 0) |
                           (collectCharacters ? kRunCollectType0 : 0);
    // No port is passed, so nothing is drawn. These flags are already those of the machine and
    // bypass the table in MachineFlags.
    PDContentRunWith(content, {.machineFlags = flags, .cancel = cancel, .cancelData = cancelData});
}

PDContentMachine* PDContentBeginReplay(PDContent* content) {
    // A replay does not go through PDContentRunWith, so the steps that it takes for outdated
    // contents and hidden layers are repeated here.
    if (content->isOutdated) FollowPage(content);
    ReportHiddenLayers(content->page);
    PDContentMachineBeginReplay(content->machine, content->page->doc->file);
    // A normal run passes the origin when it attaches the machine. A replay has to set it
    // directly.
    content->machine->origin = content->origin;
    return content->machine;
}

// The answer dates from the last time the contents were acquired or brought up to date, so ask
// after PDContentBeginReplay, which may change it.
bool PDContentIsEmpty(const PDContent* content) { return content->isEmpty; }

void PDContentResetDrawing(PDContent* content) { PDContentMachineReset(content->machine); }

void PDContentResetImageTicks(PDContent* content) { PDContentMachineResetImageTime(content->machine); }

RTBool PDContentWasCancelled(PDContent* content) {
    // Null counts as cancelled, and PDContentWasDrawn returns false for it, so a caller without
    // contents sees a drawing that did not happen.
    return !content || PDContentMachineGetStatus(content->machine).canceled;
}

RTBool PDContentWasDrawn(PDContent* content) {
    if (!content) return false;
    // Takes the machine's marks, not content->marks, which can be the whole crop box even if
    // nothing was drawn.
    const Rect16 marks = PDContentMachineGetStatus(content->machine).marks;
    return !Rect16Empty(&marks);
}
