/*
 * Keeps the load history as an off-screen picture, so that Draw only has to copy a bitmap.
 * SetUpLoad must run first, because SampleLoad and Draw do nothing without a picture. A sample is
 * the difference between two sets of counters, so the first set read after SetUpLoad only serves
 * as a basis and changes nothing in the graph.
 */
#include "desktop/traybar/monitor/load_graph.h"

#include "desktop/traybar/base/library.h"
#include "desktop/traybar/base/look.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <utility>

namespace traybar {

namespace {

using platform::ProcessorTimes;

constexpr int32_t kSamplePeriod = 500;

constexpr int32_t kLineColors[] = {0x2F6FBA, 0xC8372D, 0x2E9E5B, 0xD9910A,
                                   0x8456C4, 0x1A9BA8, 0xC9508F, 0x62686E};

// If time goes from 1000 to 1500 and busy from 200 to 325, the share is 125 / 500 = 0.25. Returns
// 0 if no time has passed, which also avoids a division by zero.
double BusyShare(const ProcessorTimes& before, const ProcessorTimes& now) {
    const double time = double(now.time) - double(before.time), busy = double(now.busy) - double(before.busy);
    return time > 0 ? std::clamp(busy / time, 0.0, 1.0) : 0;
}

} // namespace

void LoadGraph::SetUpLoad(HWND window, POINTL size) {
    size_ = size;
    column_ = 0;
    counters_.clear();
    heights_.clear();
    picture_ = size.x < 2 || size.y < 2 ? platform::OffscreenBitmap() : PictureFor(window, size.x, size.y);
    if (!picture_) return;
    // Makes the space take colors as RGB values, which the fill below and the lines in SampleLoad
    // rely on.
    GpiCreateLogColorTable(picture_.Space(), LCOL_RESET, LCOLF_RGB);
    const RECTL all = {0, 0, size.x, size.y};
    WinFillRect(picture_.Space(), &all, kFieldColor);
}

void LoadGraph::Scroll() {
    const POINTL corners[] = {{0, 0}, {size_.x - 1, size_.y}, {1, 0}};
    // Copies the picture onto itself from x = 1 to x = 0. The last column then holds old pixels
    // and must be cleared before the next sample.
    GpiBitBlt(picture_.Space(), picture_.Space(), 3, corners, ROP_SRCCOPY, 0);
    const RECTL last = {size_.x - 1, 0, size_.x, size_.y};
    WinFillRect(picture_.Space(), &last, kFieldColor);
    column_--;
}

bool LoadGraph::SampleLoad() {
    const uint32_t now = WinGetCurrentTime();
    if (!picture_ || (lastSample_ && uint32_t(TimeSince(*lastSample_, now)) < kSamplePeriod)) return false;
    lastSample_ = now;
    const std::vector<ProcessorTimes> before = std::exchange(counters_, platform::QueryProcessorTimes());
    if (before.size() != counters_.size()) return false; // the first sample, or a processor was switched
    if (column_ == size_.x) Scroll();
    for (size_t i = 0; i < counters_.size(); i++) {
        // In a picture 21 pixels high, a share of 0.5 gives y = 10. An idle processor gets 1
        // instead of 0.
        const POINTL to = {column_, std::max(1, int32_t(BusyShare(before[i], counters_[i]) * (size_.y - 1)))};
        // A processor without an earlier height starts with a level line.
        if (i == heights_.size()) heights_.push_back(to.y);
        const POINTL from = {column_ - 1, std::exchange(heights_[i], to.y)};
        GpiSetColor(picture_.Space(), kLineColors[i % std::size(kLineColors)]);
        GpiMove(picture_.Space(), &from);
        GpiLine(picture_.Space(), &to);
    }
    column_++;
    return true;
}

void LoadGraph::Draw(HPS ps, POINTL lowerLeft) const {
    if (picture_) WinDrawBitmap(ps, picture_.Bitmap(), nullptr, &lowerLeft);
}

} // namespace traybar
