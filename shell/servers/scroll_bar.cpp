// The view class "UIScrollBar": a scroll bar of the platform. The mouse wheel also scrolls through these
// views.
#include "platform/windows/controls/scroll_bar.h"

#include "platform/windows/queue.h"
#include "shell/frames.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/servers/view_server.h"

namespace shell {

namespace {

constexpr char kClass[] = "UIScrollBar";
constexpr int32_t kLongestRange = 32000;

struct ScrollBar {
    HWND control;
    bool vertical;
    bool enabled = true; // the control shows changes only while this is true
    int32_t minimum = 0, maximum = 0, position = 0, visibleAmount = 0;
    UIScrollProc procedure = nullptr;
    RTWord clientData = 0;

    // Passes the range to the platform's scroll bar. `maximum` includes the visible amount, but the range of
    // the platform's scroll bar does not.
    void ShowRange() const {
        if (!enabled) return;
        const int32_t last = maximum >= kLongestRange ? kLongestRange : maximum - visibleAmount;
        WinSendMsg(control, SBM_SETSCROLLBAR, position, Words(0, last));
        WinSendMsg(control, SBM_SETTHUMBSIZE, Words(visibleAmount, maximum - minimum), 0);
    }
};

ScrollBar* BarOf(UIView* view) {
    return viewer::IsOfType(view, kClass) ? viewer::ClassData<ScrollBar>(view) : nullptr;
}

RTWord Create(UIView* view, RTWord vertical) {
    const HWND window = WindowOf(view);
    const RECTL rect = RectOf(window);
    const HWND control =
        WinCreateWindow(window, WC_SCROLLBAR, "", WS_VISIBLE | (vertical ? SBS_VERT : SBS_HORZ), 0, 0,
                        rect.xRight, rect.yTop, window, HWND_TOP, NewWindowId());
    return WordOf(new ScrollBar{control, vertical != 0});
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    ScrollBar& bar = *BarOf(view);
    switch (tag) {
    case kScrollBarMinimum: bar.minimum = int16_t(value); break;
    case kScrollBarMaximum: bar.maximum = int32_t(value), bar.visibleAmount = 0; break;
    case kScrollBarProc: bar.procedure = reinterpret_cast<UIScrollProc>(value); break;
    case kScrollBarData: bar.clientData = value; break;
    case kScrollBarPosition:
        bar.position = int32_t(value);
        if (bar.enabled) WinSendMsg(bar.control, SBM_SETPOS, bar.position, 0);
        break;
    case kScrollBarEnabled:
        WinEnableWindow(bar.control, value != 0);
        if (std::exchange(bar.enabled, value != 0) != bar.enabled) bar.ShowRange();
        break;
    case kScrollBarVisibleAmount:
        if (bar.maximum < kLongestRange) bar.maximum += int32_t(value) - bar.visibleAmount;
        bar.visibleAmount = int32_t(value);
        bar.ShowRange();
        break;
    }
}

RTWord GetValue(UIView* view, int32_t tag) {
    const ScrollBar& bar = *BarOf(view);
    const RTWord values[] = {bar.minimum,           bar.maximum,    bar.position,
                             WordOf(bar.procedure), bar.clientData, bar.enabled};
    return tag >= 0 && tag <= kScrollBarEnabled ? values[tag] : 0;
}

void Report(UIView* view, MPARAM command) {
    const ScrollBar& bar = *BarOf(view);
    const auto event = ScrollEventOf(HighWord(command));
    if (event && bar.procedure) bar.procedure(view, bar.clientData, *event, int16_t(LowWord(command)));
}

constexpr UIViewHandler kHandler = {.name = kClass,
                                    .CreateHandlerData = Create,
                                    .DestroyHandlerData = viewer::DeleteClassData<ScrollBar>,
                                    .SetValue = SetValue,
                                    .GetValue = GetValue};

} // namespace

std::optional<UIScrollEvent> ScrollEventOf(uint16_t command) {
    constexpr UIScrollEvent kEvents[] = {kScrollLineBack,    kScrollLineForward, kScrollPageBack,
                                         kScrollPageForward, kScrollTracking,    kScrollToPosition};
    if (command < SB_LINEUP || command > SB_SLIDERPOSITION) return std::nullopt;
    return kEvents[command - SB_LINEUP];
}

// Passes `command` to the nearest scroll bar for the direction of `message`, if this scroll bar is enabled.
// Searches the children of `view` first, and then its siblings, where the scroll bar normally is. After that,
// searches the siblings of its parent, and so on.
void ScrollByWheel(UIView* view, uint32_t message, MPARAM command) {
    for (; view; view = UIViewGetParent(view))
        for (int32_t i = 0; UIView* child = UIViewGetNthChild(view, i); i++)
            if (const ScrollBar* bar = BarOf(child); bar && bar->vertical == (message == WM_VSCROLL)) {
                if (bar->enabled) Report(child, command);
                return;
            }
}

MRESULT ScrollBarWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    UIView* view = ViewOf(window);
    const ScrollBar* bar = BarOf(view);
    if (bar && message == WM_SIZE)
        WinSetWindowPos(bar->control, 0, 0, 0, LowWord(mp2), HighWord(mp2), SWP_MOVE | SWP_SIZE);
    if (bar && mp1 && (message == WM_VSCROLL || message == WM_HSCROLL))
        return AnswerSafely([&] { return Report(view, mp2), 0; });
    return WinDefWindowProc(window, message, mp1, mp2);
}

void RegisterScrollBar() {
    static const UIViewServer server =
        PlainViewServer(kClass, [](UIView* view, const UIRect32* rect, RTWord) -> RTWord {
            return NewViewWindow(view, *rect, kScrollBarWindowClass);
        });
    UIViewRegisterHandler(&kHandler);
    UIViewRegisterServer(&server);
}

} // namespace shell
