// Decides which pages are rendered in advance, and when they are removed.
//
// Two pages are candidates for rendering: the visible page, and the page that is expected next. Each page
// that was processed has an entry, even if it needs no bitmap. Rendering the next page never removes the
// visible page from the cache. Otherwise, these two pages could remove each other forever.
//
// The client's procedures may call any function of this file, even during rendering and copying.
#include "docmodel/drawing/page_cache.h"

#include "docmodel/drawing/cached_pages.h"
#include "docmodel/records.h"
#include "graphics/units.h"
#include "support/notifications.h"
#include "support/util.h"

namespace {

constexpr uint32_t kSlowTicks = 12;
constexpr uint32_t kPurgePriority = 300;
constexpr int kContentArea = 7; // the area of errors in page contents

// A page while it is being rendered.
struct Job {
    PDScaledPage target;
    bool isAhead; // whether this is the next page, not the visible one
    PDPollProc cancel;
    RTWord cancelData;
    PDPage* page = nullptr;
    bool canceled = false;
    bool flushed = false; // the page was flushed meanwhile, so the result must not be used
};

struct {
    int32_t budget = 0;
    DRWMemObj memory = {};
    PDBitmapProcs procs;
    PDPageCacheOtherWorkProc otherWork = nullptr;
    PDPageCacheNotifyProc notify = nullptr;

    bool isOff = false;
    int32_t disabled = 0;
    Fixed maxScale = 2 * kFixedOne;
    uint32_t slowTicks = kSlowTicks;
    bool makesNoBitmaps = false;
    int16_t mouseCancel = 1, noCursorChange = 1, delayRetry = 1;
    std::optional<Point16> origin;

    RTWord device = 0;
    Fixed pixelsPerUnit = kFixedOne; // of the windows that the bitmaps are made for
    PDScaledPage shown, next;
    uint32_t shownTicks = 0;
    PDCachedPages pages;
    Job* job = nullptr;
} cache;

// --- Dropping pages ----------------------------------------------------------------------

template <class Test> void Flush(Test test) {
    cache.pages.RemoveIf(test);
    if (cache.job && test(cache.job->target)) cache.job->flushed = true;
}

template <class Test> void Unnote(Test test) {
    if (test(cache.shown)) cache.shown = {};
    if (test(cache.next)) cache.next = {};
}

void FlushOtherScale(const PDScaledPage& page) {
    Flush([&](const PDScaledPage& each) { return each.IsSamePage(page) && each.scale != page.scale; });
}

// Removes pages from the cache until a page with a bitmap has been removed. Removing other pages frees hardly
// any memory. Returns false if no bitmap could be removed.
RTBool Purge(int32_t, RTWord) {
    for (int64_t before = cache.pages.Bytes(); PDPageCacheFreeSomeMem(); before = cache.pages.Bytes()) {
        if (before - cache.pages.Bytes() > PDPageCacheEntry().Bytes()) return true;
    }
    return false;
}

void OnPagesChanged(PDDoc* doc, int16_t, int32_t, int32_t, RTErrorCode, RTWord) { PDPageCacheFlushDoc(doc); }

// Removes all bitmaps if the resolution of the windows has changed.
void FollowScreen() {
    const Fixed now = DRWOnDevice(nullptr, kFixedOne);
    if (std::exchange(cache.pixelsPerUnit, now) != now) Flush([](const PDScaledPage&) { return true; });
}

// --- Rendering -----------------------------------------------------------------------------

void* AllocateInBudget(int32_t size, RTWord) {
    while (cache.budget >= 0 && cache.pages.Bytes() + size > cache.budget) {
        if (!PDPageCacheFreeSomeMem()) return nullptr;
    }
    return cache.memory.allocate(size, cache.memory.word);
}

bool NeedsWork(const PDScaledPage& page) {
    return page.Exists() && page.scale <= cache.maxScale && !cache.pages.Find(page);
}

RTBool AskForCancel(RTWord data) {
    Job& job = *reinterpret_cast<Job*>(data);
    if (job.cancel && job.cancel(job.cancelData)) job.canceled = true;
    return job.canceled;
}

// Renders a page. Returns its new entry, or nothing if it could not be drawn completely.
std::optional<PDPageCacheEntry> Render(Job& job) {
    if (cache.makesNoBitmaps || job.page->flags & kPageDrawError) return PDPageCacheEntry{job.target};
    const uint32_t start = RTTicks();
    const Fixed scale = DRWOnDevice(nullptr, job.target.scale);
    Fixed width, height;
    PDPageGetSize(job.page, &width, &height);
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(job.page, &matrix);
    FixedMatrixPostScale(&matrix, scale, scale);

    const DRWMemObj memory = {AllocateInBudget, cache.memory.free, cache.memory.word};
    const auto bitmap = std::make_shared<PDOffscreen>(cache.procs, memory, cache.device, 0, 0,
                                                      FixedRound(FixedMul(width, scale)),
                                                      FixedRound(FixedMul(height, scale)));
    DRWConcat(bitmap->Port(), &matrix, 0);
    if (!bitmap->DrawPage(job.page, scale, AskForCancel, reinterpret_cast<RTWord>(&job)) || job.canceled)
        return {};

    const uint32_t ticks = RTTicks() - start;
    if ((job.isAhead && ticks < cache.slowTicks) || (job.page->flags & kPageEmpty))
        return PDPageCacheEntry{job.target};
    bitmap->ClosePort();
    bitmap->Unlock();
    return PDPageCacheEntry{job.target, bitmap, {matrix.h, matrix.v}, ticks};
}

// Renders a page, and adds its entry to the cache. Returns whether there is an entry now.
bool Work(Job& job) {
    const PDPagePtr page(PDDocAcquirePage(job.target.doc, job.target.number));
    job.page = page.get();
    const AtExit forget([&] { job.page = nullptr; });
    std::optional<PDPageCacheEntry> entry;
    const RTErrorCode error = RTTry([&] { entry = Render(job); });
    if (RTErrorArea(error) == kContentArea) PDDocAddError(job.target.doc, error, nullptr);
    if (!entry || job.flushed) return false;
    cache.pages.Add(std::move(*entry));
    return true;
}

void Notify(bool busy) {
    if (cache.notify) RTIgnoreErrors([=] { cache.notify(busy); });
}

// --- Copying ---------------------------------------------------------------------------------

// Calls work(entry) while the bitmap of the page is locked. Returns false if there is no such bitmap, if it
// can't be locked, or if `work` raises an error.
template <class Work> bool WithBitmap(const PDScaledPage& page, Work work) {
    FlushOtherScale(page);
    const PDPageCacheEntry* found = cache.pages.Find(page);
    if (!found || !found->bitmap) return false;
    const PDPageCacheEntry entry = *found;
    if (!entry.bitmap->Lock()) return false;
    const RTErrorCode error = RTTry([&] { work(entry); });
    entry.bitmap->Unlock();
    return !error;
}

} // namespace

// --- Start ---------------------------------------------------------------------------------

RTBool PDPageCacheInit(int32_t budget, Fixed maxScale, uint32_t slowTicks, PDPageCacheOtherWorkProc otherWork,
                       RTBool on) {
    const PDBitmapProcs& procs = pdDefaultBitmapProcs;
    PDPageCacheInitialize(budget, &pdGraphicsMemory, otherWork, nullptr, procs.draw, procs.newBitmap,
                          procs.freeBitmap, procs.lock, procs.unlock, 0);
    PDPageCacheSetMaxScale(maxScale);
    PDPageCacheSetSlowPagesOnly(slowTicks);
    on ? PDPageCacheOn() : PDPageCacheOff();
    return true;
}

void PDPageCacheInitialize(int32_t budget, const DRWMemObj* memory, PDPageCacheOtherWorkProc otherWork,
                           PDPageCacheNotifyProc notify, PDPageCacheDrawProc draw,
                           PDPageCacheNewBitmapProc newBitmap, PDPageCacheFreeBitmapProc freeBitmap,
                           PDPageCacheLockProc lock, PDPageCacheUnlockProc unlock, RTWord clientData) {
    cache.budget = budget;
    cache.memory = *memory;
    cache.procs = {draw, newBitmap, freeBitmap, lock, unlock, clientData};
    cache.otherWork = otherWork;
    cache.notify = notify;
    cache.slowTicks = kSlowTicks;

    // Register the procedures only once, even if the cache is started again.
    void* listener = UIListener<kPDDocDidChangePages>(OnPagesChanged);
    UIExtensionMgrUnregisterNotification(kPDDocDidChangePages, nullptr, listener, 0);
    UIExtensionMgrRegisterNotification(kPDDocDidChangePages, nullptr, listener, 0);
    MemUnregisterClientCallback(Purge, 0);
    MemRegisterClientCallback(Purge, 0, kPurgePriority);
}

void PDPageCacheCleanup() { PDPageCacheFlushAll(); }

const PDBitmapProcs& PDInstalledBitmapProcs() { return cache.procs; }

// --- Filling the cache -----------------------------------------------------------------------

void PDPageCacheSetDevice(RTWord device) {
    if (device != cache.device) PDPageCacheFlushAll();
    cache.device = device;
}

void PDPageCacheNoteRenderedPage(PDDoc* doc, int32_t page, Fixed scale, PDDoc* nextDoc, int32_t nextPage,
                                 Fixed nextScale, uint32_t ticks) {
    if (page < 0) return;
    FollowScreen();
    cache.shown = {doc, page, scale};
    cache.next = {nextDoc, nextPage, nextScale};
    FlushOtherScale(cache.shown);
    FlushOtherScale(cache.next);
    const PDPageCacheEntry* entry = cache.pages.Find(cache.shown);
    cache.shownTicks = std::max(ticks, entry ? entry->drawTicks : 0);
    const bool isWorthIt = cache.shownTicks >= cache.slowTicks && !cache.makesNoBitmaps;
    if (entry && !entry->bitmap && isWorthIt) Flush([](const auto& each) { return each == cache.shown; });
}

RTBool PDPageCacheWorkPending() {
    const bool isReady =
        cache.budget != 0 && cache.procs.draw && cache.device && !cache.isOff && !cache.disabled;
    return isReady && cache.shown.Exists() && (NeedsWork(cache.shown) || NeedsWork(cache.next));
}

RTBool PDPageCacheDoSomething(PDPollProc cancel, RTWord cancelData) {
    if (cache.job || !PDPageCacheWorkPending() || (cache.otherWork && cache.otherWork())) return false;
    if (cache.shownTicks < cache.slowTicks && NeedsWork(cache.shown)) cache.pages.Add({cache.shown});
    const bool isAhead = !NeedsWork(cache.shown);
    if (isAhead && !NeedsWork(cache.next)) return false;

    Job job = {isAhead ? cache.next : cache.shown, isAhead, cancel, cancelData};
    cache.job = &job;
    const AtExit end([] { cache.job = nullptr; });
    bool isDone = false;
    Notify(true);
    RTIgnoreErrors([&] { isDone = Work(job); });
    Notify(false);
    // Forget a page that could not be rendered. Otherwise the cache would try to render it again and again.
    if (!isDone && !job.canceled && !job.flushed)
        Unnote([&](const PDScaledPage& each) { return each == job.target; });
    return job.canceled;
}

RTBool PDPCacheDrawingPage(PDPage* page) { return page && cache.job && cache.job->page == page; }

// --- Using the cache ---------------------------------------------------------------------------

RTBool PDPageCacheIsPageCached(PDDoc* doc, int32_t page, Fixed scale) {
    return WithBitmap({doc, page, scale}, [](const PDPageCacheEntry&) {});
}

RTBool PDPageCacheDrawPage(DRWPort* port, PDDoc* doc, int32_t page, Fixed scale) {
    FixedMatrix matrix;
    FloatMatrix floats;
    if (cache.job || cache.isOff || DRWCurrentMatrix(port, &matrix, &floats) != 1) return false;
    FollowScreen();
    // The cached bitmaps have the resolution of the windows, so they can't be drawn on a port with another
    // resolution.
    if (DRWOnDevice(port, kFixedOne) != cache.pixelsPerUnit) return false;
    return WithBitmap({doc, page, scale}, [&](const PDPageCacheEntry& entry) {
        FixedPoint corner = {matrix.h, matrix.v};
        FixedPointSubtract(&corner, &corner, &entry.origin);
        corner = {IntToFixed(FixedRound(corner.h)), IntToFixed(FixedRound(corner.v))};
        if (cache.origin) corner = {IntToFixed(-cache.origin->h), IntToFixed(-cache.origin->v)};
        DRWGSave(port);
        DRWSetMatrix(port, &kIdentity);
        entry.bitmap->CopyTo(port, corner.h, corner.v);
        DRWGRestore(port);
    });
}

void PDPageCacheSetOrigin(int16_t x, int16_t y) { cache.origin = {x, y}; }

void PDPageCacheFlushPage(PDDoc* doc, int32_t page) {
    const auto isIt = [=](const PDScaledPage& each) { return each.IsSamePage({doc, page}); };
    Flush(isIt);
    Unnote(isIt);
}

void PDPageCacheFlushDoc(PDDoc* doc) {
    const auto isOfIt = [=](const PDScaledPage& each) { return each.doc == doc; };
    Flush(isOfIt);
    Unnote(isOfIt);
}

void PDPageCacheFlushAll() {
    Flush([](const PDScaledPage&) { return true; });
    cache.device = 0;
}

RTBool PDPageCacheFreeSomeMem() {
    return cache.pages.Evict(cache.job && cache.job->isAhead ? cache.shown : PDScaledPage());
}

// --- Switches and settings -----------------------------------------------------------------------

void PDPageCacheOn() { cache.isOff = false; }
void PDPageCacheOff() {
    PDPageCacheFlushAll();
    cache.isOff = true;
}
RTBool PDPageCacheIsOff() { return cache.isOff; }

void PDPageCacheDisable() { cache.disabled++; }
void PDPageCacheEnable() { cache.disabled = std::max(cache.disabled - 1, 0); }
RTBool PDPageCacheIsDisabled() { return cache.disabled > 0; }

void PDPageCacheSetMaxScale(Fixed scale) { cache.maxScale = scale; }
Fixed PDPageCacheGetMaxScale() { return cache.maxScale; }
void PDPageCacheSetSlowPagesOnly(uint32_t ticks) {
    if (ticks != cache.slowTicks) PDPageCacheFlushAll();
    cache.slowTicks = ticks;
}
uint32_t PDPageCacheGetSlowPagesOnly() { return cache.slowTicks; }
void PDPageCacheSetDLOnly(RTBool on) { cache.makesNoBitmaps = on; }
RTBool PDPageCacheGetDLOnly() { return cache.makesNoBitmaps; }
void PDPageCacheSetNotifyProc(PDPageCacheNotifyProc notify) { cache.notify = notify; }

void PDPageCacheSetMouseCancel(int16_t value) { cache.mouseCancel = value; }
int16_t PDPageCacheGetMouseCancel() { return cache.mouseCancel; }
void PDPageCacheSetNoCursorChange(int16_t value) { cache.noCursorChange = value; }
int16_t PDPageCacheGetNoCursorChange() { return cache.noCursorChange; }
void PDPageCacheSetDelayRetry(int16_t value) { cache.delayRetry = value; }
int16_t PDPageCacheGetDelayRetry() { return cache.delayRetry; }
