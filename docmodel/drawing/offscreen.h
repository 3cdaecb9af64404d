// Off-screen bitmaps, for the page cache and for bitmap sections.
// Internal to docmodel.
#pragma once

#include "docmodel/drawing/page_cache.h"

// The allocator for the graphics library. It takes memory from the budget of the process.
extern const DRWMemObj pdGraphicsMemory;

struct PDBitmapProcs {
    PDPageCacheDrawProc draw = nullptr;
    PDPageCacheNewBitmapProc newBitmap = nullptr;
    PDPageCacheFreeBitmapProc freeBitmap = nullptr;
    PDPageCacheLockProc lock = nullptr;
    PDPageCacheUnlockProc unlock = nullptr;
    RTWord clientData = 0;
};
extern const PDBitmapProcs pdDefaultBitmapProcs; // bitmaps in memory, with the color depth of the screen
const PDBitmapProcs& PDInstalledBitmapProcs();   // all null before PDPageCacheInit

// A bitmap, and the port that draws on it. A new bitmap is locked, so its pixels are available until Unlock
// is called.
class PDOffscreen {
public:
    PDOffscreen(const PDBitmapProcs& procs, const DRWMemObj& memory, RTWord device, int32_t x, int32_t y,
                int32_t width, int32_t height);
    ~PDOffscreen();
    PDOffscreen(const PDOffscreen&) = delete;
    PDOffscreen& operator=(const PDOffscreen&) = delete;

    DRWPort* Port() const { return port_; }
    void ClosePort(); // to be called when the drawing is complete

    // Draws the page with the port's current matrix. Returns false if the drawing was canceled or is
    // incomplete.
    bool DrawPage(PDPage* page, Fixed scale, PDPollProc cancel, RTWord cancelData);

    // Makes the pixels available until Unlock is called, or returns false. Each successful call needs its own
    // call of Unlock.
    bool Lock();
    void Unlock();
    bool IsLocked() const { return locks_ > 0; }

    int64_t Bytes() const;
    // Copies the bitmap to `port`, moved by `x` and `y`. Each pixel of the bitmap covers one unit of the
    // port's user space.
    void CopyTo(DRWPort* port, Fixed x, Fixed y) const;

private:
    const PDBitmapProcs procs_;
    const DRWMemObj memory_;
    DRWRasterDevice* bitmap_ = nullptr;
    RTWord aux_ = 0;
    DRWPort* port_ = nullptr;
    int32_t locks_ = 1;
};
