// Cascades and tiles the frames.
#include "platform/windows/screen.h"
#include "shell/frames.h"
#include "shell/servers/servers.h"

#include <algorithm>

namespace shell {

namespace {

constexpr size_t kMostFrames = 16;

enum class CurrentGoes { First, Last };

// Moves the uppermost frames, at most kMostFrames, to the rectangles that `place` returns. `place` gets the
// index of a frame and the number of frames. `end` selects whether the current frame gets the first or the
// last index.
template <class Place> void Arrange(CurrentGoes end, Place place) {
    std::vector<HWND> frames;
    for (HWND window = WinQueryWindow(HWND_DESKTOP, QW_TOP); window && frames.size() < kMostFrames;
         window = WinQueryWindow(window, QW_NEXT))
        if (UILFindFrame(window)) frames.push_back(window);
    if (frames.empty()) return;
    LetFloat(true);

    const HWND current = CurrentFrameWindow();
    if (auto found = std::ranges::find(frames, current); found != frames.end())
        std::swap(*found, end == CurrentGoes::First ? frames.front() : frames.back());
    for (size_t i = 0; i < frames.size(); i++) {
        const RECTL to = place(int32_t(i), int32_t(frames.size()));
        WinSetWindowPos(frames[i], HWND_TOP, to.xLeft, to.yBottom, to.xRight - to.xLeft, to.yTop - to.yBottom,
                        SWP_SIZE | SWP_MOVE | SWP_ZORDER | SWP_SHOW | SWP_RESTORE);
    }
    if (current) WinSetActiveWindow(current);
}

} // namespace

void CascadeFrames() {
    constexpr int32_t kStep = 20;
    SWP usual;
    WinQueryTaskSizePos(&usual);
    Arrange(CurrentGoes::Last, [&](int32_t index, int32_t) {
        const int32_t left = index * kStep, top = WinQuerySysValue(SV_CYSCREEN) - index * kStep;
        return RECTL{left, top - usual.cy, left + usual.cx, top};
    });
}

void TileFrames(RTBool stacked) {
    const int32_t width = WinQuerySysValue(SV_CXSCREEN), height = WinQuerySysValue(SV_CYSCREEN);
    Arrange(stacked ? CurrentGoes::Last : CurrentGoes::First, [&](int32_t index, int32_t count) {
        const int32_t band = (stacked ? height : width) / count, from = index * band;
        return stacked ? RECTL{0, from, width, from + band} : RECTL{from, 0, from + band, height};
    });
}

} // namespace shell
