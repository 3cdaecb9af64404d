// LoadGraph draws the load of the processors over time, with one line for each processor. Each sample adds
// one column. When the graph is full, it scrolls to the left.
#pragma once

#include "desktop/traybar/base/offscreen.h"
#include "platform/control/meters/meters.h"

namespace traybar {

class LoadGraph {
public:
    // Clears the graph and sets its size. Nothing is drawn if `size` is too small.
    void SetUpLoad(HWND window, POINTL size);
    // Adds a sample to the graph, and returns whether the graph has changed. Does nothing if the last sample
    // is less than half a second old.
    bool SampleLoad();
    void Draw(HPS ps, POINTL lowerLeft) const;

private:
    void Scroll();

    platform::OffscreenBitmap picture_;
    POINTL size_ = {};
    int32_t column_ = 0; // the x coordinate of the next sample
    std::optional<uint32_t> lastSample_;
    std::vector<platform::ProcessorTimes> counters_;
    std::vector<int32_t> heights_; // the height at which the line of each processor ends
};

} // namespace traybar
