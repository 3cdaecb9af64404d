// The table of all colors, and the system values that do not change.
#include "platform/windows/screen.h"

#include "platform/windows/drawing/space.h"
#include "platform/windows/screen_internals.h"

#include <iterator>

namespace platform {

namespace {

// The values are 0xRRGGBB, so CLR_RED = 2 finds 0xFF0000. SystemColorOf checks the range before it
// uses a number as an index.
constexpr uint32_t kStandard[16] = { // indexed by the CLR_ constants
    0xFFFFFF, 0x0000FF, 0xFF0000, 0xFF00FF, 0x00FF00, 0x00FFFF, 0xFFFF00, 0x000000,
    0x808080, 0x000080, 0x800000, 0x800080, 0x008000, 0x008080, 0x808000, 0xCCCCCC};

struct Named {
    int32_t name;
    uint32_t color;
};
// CLR_BLACK and CLR_WHITE are in this list because they are negative and cannot be an index into
// kStandard.
constexpr Named kSystem[] = {
    {CLR_BLACK, 0x000000},
    {CLR_WHITE, 0xFFFFFF},
    {SYSCLR_HILITEBACKGROUND, 0x2F6FBA},
    {SYSCLR_HILITEFOREGROUND, 0xFFFFFF},
    {SYSCLR_WINDOW, 0xFFFFFF},
    {SYSCLR_WINDOWTEXT, 0x1E1E1E},
    {SYSCLR_WINDOWFRAME, 0x9A9A9A},
    {SYSCLR_SCREEN, 0x3B5F7D},
    {SYSCLR_BUTTONDARK, 0x9A9A9A},
    {SYSCLR_BUTTONMIDDLE, 0xE6E6E6},
    {SYSCLR_BUTTONLIGHT, 0xFFFFFF},
    {SYSCLR_DIALOGBACKGROUND, 0xF5F6F7},
    {SYSCLR_DISABLEDTEXT, 0x9AA0A6},
    {SYSCLR_FAINTTEXT, 0x62686E},
    {SYSCLR_FOCUS, 0x2F6FBA},
    {SYSCLR_FIELDBORDER, 0xB4BAC0},
    {SYSCLR_BUTTON, 0xFFFFFF},
    {SYSCLR_BUTTONHOVER, 0xEAF1F9},
    {SYSCLR_BUTTONPRESSED, 0xD3E2F3},
    {SYSCLR_RESTINGSELECTION, 0xDDE3E9},
    {SYSCLR_LINE, 0xDCE0E4},
    {SYSCLR_SCROLLTHUMB, 0xBCC2C8},
    {SYSCLR_MENU, 0xFCFCFD},
    {SYSCLR_TITLE, 0xDFE7F0},
    {SYSCLR_TITLETEXT, 0x1E1E1E},
    {SYSCLR_RESTINGTITLE, 0xEDEFF1},
    {SYSCLR_RESTINGTITLETEXT, 0x80868C},
    {SYSCLR_CLOSEHOVER, 0xC8372D},
    {SYSCLR_ERROR, 0xC8372D},
    {SYSCLR_WARNING, 0xD9910A},
    {SYSCLR_ACCENTHOVER, 0x245A99},
};

struct Measure {
    SystemValue name;
    int32_t value;
};
constexpr Measure kMeasures[] = {
    {SV_CXBORDER, 1},   {SV_CYBORDER, 1},      {SV_CXSIZEBORDER, 4}, {SV_CYSIZEBORDER, 4},
    {SV_CXICON, 32},    {SV_CYICON, 32},       {SV_DBLCLKTIME, 500}, {SV_CXVSCROLL, 16},
    {SV_CYHSCROLL, 16}, {SV_CXDROPBUTTON, 18}, {SV_CYTITLEBAR, 26},
};

} // namespace

// Searches kSystem first, then kStandard. A number that is in neither gives 0, the same value as
// black, so the result does not show that a number is unknown.
uint32_t SystemColorOf(int32_t color) {
    for (const Named& named : kSystem)
        if (named.name == color) return named.color;
    return color >= 0 && color < int32_t(std::size(kStandard)) ? kStandard[color] : 0;
}

uint32_t Space::Color(int32_t value) const {
    // With an RGB table, 2 is the color 0x000002; without one, it is CLR_RED, 0xFF0000. Negative
    // numbers skip the RGB branch, so CLR_WHITE works in both modes.
    return rgb && value >= 0 ? uint32_t(value) & 0xFFFFFF : SystemColorOf(value);
}

} // namespace platform

using namespace platform;

int32_t WinQuerySysValue(SystemValue which) {
    // The size of the screen is current state, so it is read under the mutex of the desk. The
    // other values are constants and need no lock.
    if (which == SV_CXSCREEN || which == SV_CYSCREEN) {
        OpenScreen();
        Lock lock(TheDesk().mutex);
        const Window* screen = MeasuredDesk().screen;
        return which == SV_CXSCREEN ? screen->cx : screen->cy;
    }
    for (const Measure& measure : kMeasures)
        if (measure.name == which) return measure.value;
    return Fail(PMERR_INVALID_PARAMETER);
}

// No presentation space takes part here, so an RGB color table has no effect on the result.
int32_t WinQuerySysColor(int32_t color) { return int32_t(SystemColorOf(color)); }
