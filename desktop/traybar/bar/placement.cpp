// Places the bar on the screen, and reserves its strip of the work area.
//
// The bar lies at an edge of the work area, so it does not cover the strips of other programs. Its own strip
// is stored as distances from the edge of the screen, which stay valid if the screen's size changes.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/trace.h"
#include "platform/control/bytes.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/paint.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <utility>

namespace traybar {

namespace {

// A shared memory block from which other programs can read the state of the bar. It begins with seven numbers
// of 4 bytes each: the left, bottom, right and top edge of the bar on the screen, and whether the bar is
// enabled, always on top, and always displayed. The last byte is the bar's position. The process keeps the
// block until it ends.
constexpr char kSharedName[] = "\\sharemem\\traybar.mem";
constexpr size_t kSharedSize = 29, kSharedStateSize = 20;
void* shared = nullptr;

POINTL ScreenSize() { return {WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN)}; }

int32_t Margin(const RECTL& area, BarPosition side) {
    return side == kBarAtTop ? ScreenSize().y - area.yTop : area.yBottom;
}

void SetMargin(RECTL* area, BarPosition side, int32_t margin) {
    if (side == kBarAtTop)
        area->yTop = ScreenSize().y - margin;
    else
        area->yBottom = margin;
}

} // namespace

void StatusBar::OpenSharedBlock() {
    if (!shared && DosGetNamedSharedMem(&shared, kSharedName) != NO_ERROR) {
        if (const APIRET error = DosAllocSharedMem(&shared, kSharedName, kSharedSize))
            TracePrintf("Error %d allocating shared memory block.\n", int(error));
        return;
    }
    if (platform::SharedBytesAt(shared) < kSharedSize)
        return void(DosFreeMem(std::exchange(shared, nullptr)));
    platform::ByteReader reader({static_cast<char*>(shared), kSharedSize});
    reader.Take(kSharedStateSize);
    options_.alwaysOnTop = reader.Number(4);
    options_.displayAlways = reader.Number(4);
    options_.position = reader.Number(1) == kBarAtTop ? kBarAtTop : kBarAtBottom;
}

void StatusBar::WriteSharedBlock(const RECTL& place) const {
    if (!shared) return;
    std::string bytes =
        platform::Bytes({uint32_t(place.xLeft), uint32_t(place.yBottom), uint32_t(place.xRight),
                         uint32_t(place.yTop), IsEnabled(), options_.alwaysOnTop, options_.displayAlways});
    bytes += char(options_.position);
    bytes.copy(static_cast<char*>(shared), kSharedSize);
}

// Returns the bar's rectangle on the screen, and updates the work area `area`. First gives back the strip
// that the bar has reserved before, unless another program has moved this edge of the work area since then.
// Then takes the strip that the bar reserves now, if any.
RECTL StatusBar::ComputeBarRect(RECTL* area) {
    if (strip_ && Margin(*area, strip_->side) == strip_->marginAfter)
        SetMargin(area, strip_->side, strip_->marginBefore);
    strip_.reset();

    const BarPosition side = options_.position;
    const int32_t bottom = side == kBarAtTop ? area->yTop - Height() : area->yBottom;
    if (IsEnabled() && options_.displayAlways && options_.alwaysOnTop) {
        const int32_t before = Margin(*area, side);
        strip_ = {side, before, before + Height() + WinQuerySysValue(SV_CYSIZEBORDER)};
        SetMargin(area, side, strip_->marginAfter);
    }
    return {area->xLeft, bottom, area->xRight, bottom + Height()};
}

void StatusBar::Place() {
    RECTL before;
    WinQueryDesktopWorkArea(&before);
    RECTL area = before;
    const RECTL place = ComputeBarRect(&area);
    screenSize_ = ScreenSize();
    if (area != before) WinSetDesktopWorkArea(&area);
    WinSetWindowPos(hwnd_, 0, place.xLeft, place.yBottom, place.xRight - place.xLeft, Height(),
                    SWP_MOVE | SWP_SIZE);
    WriteSharedBlock(place);
}

void StatusBar::FollowScreen() {
    if (screenSize_ == ScreenSize()) return;
    DestroyBubble();
    Place();
    SizeObjects();
}

void StatusBar::Restack() {
    if (options_.displayAlways && IsEnabled())
        WinSetWindowPos(hwnd_, options_.alwaysOnTop ? HWND_TOP : HWND_BOTTOM, 0, 0, 0, 0, SWP_ZORDER);
}

void StatusBar::SetPosition(BarPosition position) {
    if (std::exchange(options_.position, position) != position) Place();
}

void StatusBar::SetIconSize(uint16_t size) {
    if (std::exchange(options_.iconSize, size) == size) return;
    Place();
    SizeObjects();
    ScheduleSave();
}

void StatusBar::SetAlwaysOnTop(bool on) {
    options_.alwaysOnTop = on;
    Place();
    Restack();
}

void StatusBar::SetDisplayAlways(bool on) {
    options_.displayAlways = on;
    Place();
    if (!on) return DestroyBubble();
    Restack();
    WinShowWindow(hwnd_, true);
}

void StatusBar::Enable(bool on) {
    if (!on) {
        CancelPress();
        DestroyBubble();
    }
    if (on != IsEnabled()) {
        WinSetParent(hwnd_, on ? hwndParent_ : HWND_OBJECT);
        FollowScreen();
        Place();
        Restack();
    }
    if (notify) notify(on);
}

bool StatusBar::IsEnabled() const { return WinQueryWindow(hwnd_, QW_PARENT) == hwndParent_; }

} // namespace traybar
