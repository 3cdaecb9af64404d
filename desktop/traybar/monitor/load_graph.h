// LoadGraph draws the load of the processors over time, with a line for each. Each sample adds one column. A
// full graph scrolls to the left.
#pragma once

#include "desktop/traybar/base/offscreen.h"
#include "platform/control/meters/meters.h"

namespace traybar {

class LoadGraph {
public:
    // Clears the graph and sets its size.
    void SetUpLoad(HWND window, POINTL size);
    // Adds a sample to the graph, unless the last one is less than half a second old. Returns whether the
    // graph has changed.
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
