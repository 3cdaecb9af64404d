// ClipTo clips drawing in a presentation space to a rectangle as long as the ClipTo exists.
#pragma once

#include "platform/windows/drawing/drawing.h"

namespace traybar {

class ClipTo {
public:
    ClipTo(HPS ps, const RECTL& rect) : ps_(ps), region_(GpiCreateRegion(1, &rect)) {
        GpiSetClipRegion(ps_, region_, &before_);
    }
    ~ClipTo() {
        GpiSetClipRegion(ps_, before_, &region_);
        GpiDestroyRegion(region_);
    }
    ClipTo(const ClipTo&) = delete;
    ClipTo& operator=(const ClipTo&) = delete;

private:
    HPS ps_;
    HRGN region_, before_ = 0;
};

} // namespace traybar
