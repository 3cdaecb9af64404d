// A picture of the processors' load over time, with a line for each. It grows by one column for each
// sample, and scrolls once it is full.
#pragma once

#include "desktop/traybar/base/offscreen.h"
#include "platform/control/meters/meters.h"

namespace traybar {

class LoadGraph {
public:
    void SetUpLoad(HWND window, POINTL size); // starts over; there is no graph if it has no room
    bool SampleLoad();                        // false, and nothing is read, within half a second of the last
    void Draw(HPS ps, POINTL lowerLeft) const;

private:
    void Scroll();

    platform::OffscreenBitmap picture_;
    POINTL size_ = {};
    int32_t column_ = 0; // of the next sample
    std::optional<uint32_t> lastSample_;
    std::vector<platform::ProcessorTimes> counters_;
    std::vector<int32_t> heights_; // where each line ends
};

} // namespace traybar
