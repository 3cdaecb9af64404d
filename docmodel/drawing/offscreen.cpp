// Off-screen bitmaps, and the default procedures that create, draw and free them.
#include "docmodel/drawing/offscreen.h"

#include "docmodel/records.h"
#include "fonts/glyphs/text_server.h"

#include <algorithm>
#include <cstring>

// Keeps bitmaps in memory, into which pages are drawn and from which they are copied to other
// ports. PDOffscreen owns one bitmap and reaches it through a table of procedures, and the
// defaults here create it, draw on it and free it. The port, bitmap and auxiliary value obtained
// at creation are handed to the later calls. Drawing must come before ClosePort, after which the
// pixels can still be copied.
const DRWMemObj pdGraphicsMemory = {[](int32_t size, RTWord) { return RTInsistentMalloc(size); },
                                    [](void* block, RTWord) { RTfree(block); }, 0};

// Rounds each row up to whole units of 32 bits. Five pixels of 8 bits give (40 + 31) / 32 = 2
// units, or 8 bytes. The 64-bit width keeps the product from overflowing.
static int64_t RowBytes(int depth, int64_t width) { return (depth * width + 31) / 32 * 4; }

// --- The default procedures ------------------------------------------------------------

namespace {

// Returns the number of bits for each pixel of a new bitmap: 8, 16 or 32. This is enough for the screen with
// the most colors.
int16_t ScreenDepth() {
    DRWGlobalRasDevIter* screens = DRWNewGlobalRasDevIter();
    int depth = 0;
    while (const DRWRasterDevice* screen = DRWNextGlobalRasDev(screens))
        depth = std::max<int>(depth, screen->data->bitsPerPixel);
    DRWDeleteGlobalRasDevIter(screens);
    // A depth of 0 means that no screen was found and gets the full 32 bits, as 24 does. 15
    // becomes 16, and 4 becomes 8.
    return depth == 0 || depth > 16 ? 32 : depth > 8 ? 16 : 8;
}

void* Allocate(const DRWMemObj* memory, int64_t size) {
    // The allocator takes a 32-bit size, so larger ones must be refused before the cast. 20000 by
    // 30000 pixels of 32 bits need 2,400,000,000 bytes and fail here.
    void* block = size > 0 && size <= INT32_MAX ? memory->allocate(int32_t(size), memory->word) : nullptr;
    if (!block) Raise(kErrorOutOfMemory);
    return block;
}

// Accepts incomplete sets, because NewBitmap calls it after a failure halfway and ClosePort passes
// nothing but a port.
void FreeBitmap(RTWord, DRWPort* port, DRWRasterDevice* bitmap, RTWord, DRWPixelMap* map, void* pixels,
                const DRWMemObj* memory) {
    DRWDeletePort(port);
    // The map and the pixels are looked up before anything is freed, as the pointers to them lie
    // in the blocks released below.
    if (bitmap && !map) map = bitmap->data;
    if (map && !pixels) pixels = map->data;
    DRWCleanupRasterDev(bitmap);
    for (void* block : std::initializer_list<void*>{bitmap, map, pixels}) {
        if (block) memory->free(block, memory->word);
    }
}

DRWPort* NewBitmap(RTWord, RTWord, int32_t, int32_t, int32_t width, int32_t height, DRWRasterDevice** result,
                   RTWord*, const DRWMemObj* memory) {
    DRWPixelMap* map = nullptr;
    DRWRasterDevice* bitmap = nullptr;
    DRWPort* port = nullptr;
    // Frees whatever exists so far if the function is left without a port. Once there is a port,
    // the blocks belong to the caller.
    const AtExit undo([&] {
        if (!port) FreeBitmap(0, nullptr, bitmap, 0, map, nullptr, memory);
    });
    const int16_t depth = ScreenDepth(), kind = depth == 8 ? kDRWGray : kDRWRGB;
    const int64_t rowBytes = RowBytes(depth, width);
    // The pixel pointer starts as null, so the clean-up finds nothing to free there if the next
    // allocation fails.
    map = new (Allocate(memory, sizeof *map))
        DRWPixelMap{0, 0, width, height, nullptr, int32_t(rowBytes), kind, depth};
    map->data = Allocate(memory, rowBytes * height);
    memset(map->data, 0xFF, size_t(rowBytes * height)); // white
    bitmap = new (Allocate(memory, sizeof *bitmap)) DRWRasterDevice{};
    // The port stays null if either step fails, which leads to the error below and to the
    // clean-up.
    if (DRWInstallRasterDev(bitmap, "TARVO_LowResMemDevice", memory, map, nullptr))
        port = DRWNewRasterPort(memory, 0, 0, bitmap);
    if (!port) Raise(kErrorOutOfMemory);
    DRWSetAntiAliasPolicy(port, 1, 1);
    *result = bitmap;
    return port;
}

// Returns true only for a complete drawing. A canceled page or one with gaps gives false, although
// the bitmap may hold part of it.
RTBool DrawPage(RTWord, PDPage* page, DRWPort* port, DRWRasterDevice*, RTWord, Fixed scale, PDPollProc cancel,
                RTWord cancelData) {
    const FSTextServerPtr text(FSTextServerCreateBitmap());
    DRWSetPortModalUpdate(port, kDRWUpdateBegin);
    // Declared after the text server, so the update ends before the text server is destroyed, also
    // on an error.
    const AtExit end([=] { DRWSetPortModalUpdate(port, kDRWUpdateEnd); });
    // Without kDrawAnnots the bitmap receives the contents alone.
    PDPageDrawContents(page, port, text.get(), scale, kDrawErase, nullptr, cancel, cancelData);
    return !page->canceled && !page->hasGaps;
}

} // namespace

const PDBitmapProcs pdDefaultBitmapProcs = {DrawPage, NewBitmap, FreeBitmap,
                                            [](RTWord, DRWRasterDevice*, RTWord) -> RTBool { return true; },
                                            [](RTWord, DRWRasterDevice*, RTWord) {}};

// --- A bitmap ------------------------------------------------------------------------------

PDOffscreen::PDOffscreen(const PDBitmapProcs& procs, const DRWMemObj& memory, RTWord device, int32_t x,
                         int32_t y, int32_t width, int32_t height)
    : procs_(procs), memory_(memory) {
    // The same memory procedures go to freeBitmap later, so each block returns to the allocator it
    // came from.
    port_ = procs_.newBitmap(procs_.clientData, device, x, y, width, height, &bitmap_, &aux_, &memory_);
}

PDOffscreen::~PDOffscreen() {
    // Keeps an error in the procedure from leaving the destructor. After ClosePort the port is
    // null here and only the bitmap remains to be freed.
    RTTryInCleanUp(
        [this] { procs_.freeBitmap(procs_.clientData, port_, bitmap_, aux_, nullptr, nullptr, &memory_); });
}

void PDOffscreen::ClosePort() {
    // Clears the member before the call, so the destructor can't delete the port a second time.
    // The null bitmap makes the default procedure leave the pixels alone.
    procs_.freeBitmap(procs_.clientData, std::exchange(port_, nullptr), nullptr, 0, nullptr, nullptr,
                      &memory_);
}

bool PDOffscreen::DrawPage(PDPage* page, Fixed scale, PDPollProc cancel, RTWord cancelData) {
    // Checks the port before and after, since an error during drawing may show only in the port
    // and not in the procedure's result.
    return !DRWGetError(port_) &&
           procs_.draw(procs_.clientData, page, port_, bitmap_, aux_, scale, cancel, cancelData) &&
           !DRWGetError(port_);
}

// Calls can be nested, and only the first reaches the procedure. A failed one isn't counted and
// must not be followed by Unlock.
bool PDOffscreen::Lock() {
    if (locks_ == 0 && !procs_.lock(procs_.clientData, bitmap_, aux_)) return false;
    locks_++;
    return true;
}

void PDOffscreen::Unlock() {
    // Two locks need two unlocks, and only the second releases the pixels.
    if (--locks_ == 0) procs_.unlock(procs_.clientData, bitmap_, aux_);
}

// Counts the pixels only. A bitmap of 100 by 50 with 32 bits has rows of 400 bytes and yields
// 20000.
int64_t PDOffscreen::Bytes() const {
    const DRWPixelMap& map = *bitmap_->data;
    return RowBytes(map.bitsPerPixel, map.right - map.left) * (map.bottom - map.top);
}

void PDOffscreen::CopyTo(DRWPort* port, Fixed x, Fixed y) const {
    // Saves the state because the translation would otherwise shift whatever is drawn on the port
    // next.
    DRWGSave(port);
    DRWTranslate(port, x, y);
    DRWImage(port, bitmap_->data, &kIdentity, 0);
    DRWGRestore(port);
}
