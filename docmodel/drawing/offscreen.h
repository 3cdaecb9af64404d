// The bitmaps behind the page cache and behind bitmap sections.
// Internal to docmodel.
#pragma once

#include "docmodel/drawing/page_cache.h"

// Memory for the graphics library, out of the process's budget.
extern const DRWMemObj pdGraphicsMemory;

struct PDBitmapProcs {
    PDPageCacheDrawProc draw = nullptr;
    PDPageCacheNewBitmapProc newBitmap = nullptr;
    PDPageCacheFreeBitmapProc freeBitmap = nullptr;
    PDPageCacheLockProc lock = nullptr;
    PDPageCacheUnlockProc unlock = nullptr;
    RTWord clientData = 0;
};
extern const PDBitmapProcs pdDefaultBitmapProcs; // memory with pixels like those of the screen
const PDBitmapProcs& PDInstalledBitmapProcs();   // all null before the cache is started

// A bitmap with a port on it. It is locked initially.
class PDOffscreen {
public:
    PDOffscreen(const PDBitmapProcs& procs, const DRWMemObj& memory, RTWord device, int32_t x, int32_t y,
                int32_t width, int32_t height);
    ~PDOffscreen();
    PDOffscreen(const PDOffscreen&) = delete;
    PDOffscreen& operator=(const PDOffscreen&) = delete;

    DRWPort* Port() const { return port_; }
    void ClosePort(); // when nothing more is to be drawn

    // With the port's matrix. False when something is missing.
    bool DrawPage(PDPage* page, Fixed scale, PDPollProc cancel, RTWord cancelData);

    // Calls nest. Returns false when the pixels are not available now.
    bool Lock();
    void Unlock();
    bool IsLocked() const { return locks_ > 0; }

    int64_t Bytes() const; // of the pixels
    // A pixel for each unit of the port's user space, moved by the given offset.
    void CopyTo(DRWPort* port, Fixed x, Fixed y) const;

private:
    const PDBitmapProcs procs_;
    const DRWMemObj memory_;
    DRWRasterDevice* bitmap_ = nullptr;
    RTWord aux_ = 0;
    DRWPort* port_ = nullptr;
    int32_t locks_ = 1;
};
