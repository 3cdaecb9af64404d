/*
 * Measures how long common work with windows takes: scrolling, creating and destroying windows,
 * drawing, and answering a key. All benchmarks share one page that fills the screen and is made on
 * first use. Those that measure up to the finished picture let the page paint first and then
 * compose the damaged area, so that the new pixels are part of the picture.
 */
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/host/host.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace {

// Shows a page of text.
MRESULT Page(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_PAINT) return WinDefWindowProc(window, message, mp1, mp2);
    RECTL part;
    HPS ps = WinBeginPaint(window, &part);
    WinFillRect(ps, &part, CLR_WHITE);
    // Rounds down to a multiple of 20, so that the lines stand at the same places whichever part
    // is painted: 47 gives 40.
    for (int32_t y = part.yBottom / 20 * 20; y < part.yTop; y += 20) {
        RECTL line = {10, y, 1600, y + 20};
        WinDrawText(ps, -1, "Some text that stands on the page, and a little more of it", &line, CLR_BLACK, 0,
                    DT_VCENTER);
    }
    return WinEndPaint(ps);
}

struct Screen {
    Screen() {
        setenv("PM_SCREEN", "1600x1200", 1);
        WinInitialize();
        WinCreateMsgQueue();
        WinRegisterClass("Page", Page, CS_FRAME, 1);
        page = WinCreateWindow(HWND_DESKTOP, "Page", "", WS_VISIBLE, 0, 0, 1600, 1200, 0, HWND_TOP, 0);
        // Paints the page now, so that no benchmark has to pay for its first painting.
        WinUpdateWindow(page);
        WinSetFocus(page);
    }
    // Composes the changed part of the screen, as the host's thread does.
    void Show() {
        // The lock covers both steps, so that the desk cannot change between taking the damage and
        // composing it.
        platform::Lock lock(platform::TheDesk().mutex);
        platform::Area changed = platform::TheDesk().damage.Take();
        platform::Compose(changed, shown.data.get(), shown.width);
    }
    HWND page;
    platform::Pixmap shown{1600, 1200};
};
Screen& TheScreen() {
    static Screen screen;
    return screen;
}

void ScrollStep(benchmark::State& state) {
    Screen& screen = TheScreen();
    for (auto _ : state) {
        // Scrolls by 20, the height of one line of the page, so that the moved text lines up with
        // the strip that is painted anew.
        WinScrollWindow(screen.page, 0, 20, nullptr, 0, SW_SCROLLCHILDREN | SW_INVALIDATERGN);
        WinUpdateWindow(screen.page);
        screen.Show();
    }
}
BENCHMARK(ScrollStep)->Unit(benchmark::kMillisecond);

void ThousandWindows(benchmark::State& state) {
    Screen& screen = TheScreen();
    std::vector<HWND> made(1000);
    for (auto _ : state) {
        // Places 40 windows in a row, 40 pixels apart. The last one, 999, stands at 1560, 960, so
        // all of them fit on the page.
        for (int i = 0; i < 1000; i++)
            made[size_t(i)] = WinCreateWindow(screen.page, "Page", "", WS_VISIBLE | WS_CLIPCHILDREN,
                                              i % 40 * 40, i / 40 * 40, 38, 38, screen.page, HWND_TOP, 1);
        for (HWND window : made) WinDestroyWindow(window);
    }
    // Repaints what the windows have left invalid on the page, outside the measured loop.
    WinUpdateWindow(screen.page);
}
BENCHMARK(ThousandWindows)->Unit(benchmark::kMillisecond);

void TenThousand(benchmark::State& state, bool boxes) {
    HPS ps = WinGetPS(TheScreen().page);
    for (auto _ : state)
        for (int32_t i = 0; i < 10000; i++) {
            // The end points reach at most 1399 + 100 and 1099 + 79, so all shapes stay inside the
            // page.
            POINTL from = {i % 1400, i * 7 % 1100}, to = {from.x + 100, from.y + i % 80};
            GpiMove(ps, &from);
            if (boxes)
                GpiBox(ps, DRO_OUTLINEFILL, &to);
            else
                GpiLine(ps, &to);
        }
    WinReleasePS(ps);
}
BENCHMARK_CAPTURE(TenThousand, lines, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TenThousand, boxes, true)->Unit(benchmark::kMillisecond);

void KeyToScreen(benchmark::State& state) {
    Screen& screen = TheScreen();
    for (auto _ : state) {
        platform::KeyChanged(0, 'a', true, false);
        QMSG message;
        // WinPeekMsg does not wait, so the loop ends when the key and the repainting that it
        // caused are done.
        while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE)) {
            if (message.msg == WM_CHAR) {
                RECTL field = {10, 10, 300, 40};
                WinInvalidateRect(screen.page, &field, false);
            }
            WinDispatchMsg(&message);
        }
        screen.Show();
    }
}
BENCHMARK(KeyToScreen)->Unit(benchmark::kMillisecond);

} // namespace
