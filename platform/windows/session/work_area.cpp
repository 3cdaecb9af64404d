// The size of the screen, and its work area. Any process may change the work area.
//
// Processes tell each other the distances of the work area from the edges of the screen, which remain right
// if the size of the screen changes at the same moment. The screen's owner records the space that each
// process has reserved, and releases it when that process leaves.
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"

#include <algorithm>
#include <array>

namespace platform {

namespace {

using Margins = std::array<int32_t, 4>; // left, bottom, right, top

std::map<uint32_t, Margins>& Taken() {
    static auto* byProcess = new std::map<uint32_t, Margins>;
    return *byProcess;
}

Margins MarginsNow() {
    const Desk& desk = MeasuredDesk();
    const RECTL& area = desk.workArea;
    return {area.xLeft, area.yBottom, desk.screen->cx - area.xRight, desk.screen->cy - area.yTop};
}

// Sets the work area. Returns false if no room would be left.
bool SetMargins(const Margins& margins) {
    if (std::ranges::any_of(margins, [](int32_t margin) { return margin < -kLargest || margin > kLargest; }))
        return false;
    Desk& desk = TheDesk();
    const RECTL area = {margins[0], margins[1], desk.screen->cx - margins[2], desk.screen->cy - margins[3]};
    if (area.xLeft >= area.xRight || area.yBottom >= area.yTop) return false;
    desk.workArea = area;
    return true;
}

void TellEverybody() {
    Broadcast(ScreenPacket());
    SystemValueChanged(SV_CXSCREEN, SV_CYSCREEN);
}

const SessionHandler onScreen(kScreenPacket, [](Lock&, Packet& packet) {
    Desk& desk = TheDesk();
    int32_t cx = 0, cy = 0, quarters = 0;
    Margins margins = {};
    if (!packet.Read(cx, cy, quarters, margins[0], margins[1], margins[2], margins[3])) return;
    if (packet.sender == desk.screenOwner && (cx != desk.screen->cx || cy != desk.screen->cy))
        SetScreenSize(cx, cy);
    if (packet.sender == desk.screenOwner) SetScreenScale(Scale(quarters));
    const Margins before = MarginsNow();
    if (SetMargins(margins) && !desk.screenOwner)
        for (size_t side = 0; side < margins.size(); side++)
            Taken()[packet.sender][side] += margins[side] - before[side];
    SystemValueChanged(SV_CXSCREEN, SV_CYSCREEN);
});

} // namespace

Packet ScreenPacket() {
    const Margins margins = MarginsNow();
    const Desk& desk = TheDesk();
    return Packet(kScreenPacket, desk.screen->cx, desk.screen->cy, desk.scale.Quarters(), margins[0],
                  margins[1], margins[2], margins[3]);
}

void GiveBackWorkArea(uint32_t process) {
    const auto entry = Taken().extract(process);
    if (!entry) return;
    Margins margins = MarginsNow();
    for (size_t side = 0; side < margins.size(); side++)
        if (const int32_t taken = entry.mapped()[side]; taken > 0)
            margins[side] = std::max(0, margins[side] - taken);
    if (margins != MarginsNow() && SetMargins(margins)) TellEverybody();
}

} // namespace platform

using namespace platform;

bool WinQueryDesktopWorkArea(RECTL* area) {
    Lock lock(TheDesk().mutex);
    *area = MeasuredDesk().workArea;
    return true;
}

bool WinSetDesktopWorkArea(const RECTL* area) {
    Lock lock(TheDesk().mutex);
    if (area->xLeft >= area->xRight || area->yBottom >= area->yTop) return Fail(PMERR_INVALID_PARAMETER);
    MeasuredDesk().workArea = *area;
    TellEverybody();
    return true;
}
