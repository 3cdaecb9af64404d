#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <string>

namespace {

void Pump() {
    QMSG message;
    while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE)) WinDispatchMsg(&message);
}

void Start() {
    setenv("PM_SCREEN", "1600x1200", 1);
    platform::RegisterControls();
    WinInitialize();
    WinCreateMsgQueue();
}

void OpenDialog(benchmark::State& state) {
    Start();
    std::string text = "dialog \"Forty\"\n grid 4\n";
    for (int i = 0; i < 10; i++)
        text += "  text \"Name:\"\n  entry 1 \"text\"\n  check 2 \"Option\"\n  combo 3 \"choice\"\n";
    for (auto _ : state) {
        HWND dialog = WinCreateDlg(HWND_DESKTOP, 0, nullptr, text.c_str(), nullptr);
        WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE);
        Pump();
        state.PauseTiming();
        WinDestroyWindow(dialog);
        Pump();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenDialog)->Unit(benchmark::kMillisecond);

void OpenMenu(benchmark::State& state) {
    Start();
    std::string text;
    for (int i = 1; i <= 50; i++)
        text += "item " + std::to_string(i) + " \"~Item " + std::to_string(i) + "\\tCtrl+X\"\n";
    HWND owner = WinCreateWindow(HWND_DESKTOP, WC_STATIC, "", WS_VISIBLE, 0, 0, 100, 100, 0, HWND_TOP, 1);
    HWND menu = WinCreateMenu(owner, text.c_str());
    for (auto _ : state) {
        WinPopupMenu(HWND_DESKTOP, owner, menu, 10, 1100, 0, 0);
        Pump();
        state.PauseTiming();
        WinSendMsg(menu, MM_ENDMENUMODE, 0, 0);
        Pump();
        state.ResumeTiming();
    }
    WinDestroyWindow(owner);
}
BENCHMARK(OpenMenu)->Unit(benchmark::kMillisecond);

void FillList(HWND list) {
    for (int i = 0; i < 10000; i++)
        WinSendMsg(list, LM_INSERTITEM, LIT_END,
                   WordOf(("Line " + std::to_string(i) + " of ten thousand").c_str()));
}

void FillTenThousandLines(benchmark::State& state) {
    Start();
    for (auto _ : state) {
        HWND list =
            WinCreateWindow(HWND_DESKTOP, WC_LISTBOX, "", WS_VISIBLE, 0, 0, 600, 1000, 0, HWND_TOP, 1);
        FillList(list);
        Pump();
        WinDestroyWindow(list);
    }
}
BENCHMARK(FillTenThousandLines)->Unit(benchmark::kMillisecond);

void ScrollList(benchmark::State& state) {
    Start();
    HWND list = WinCreateWindow(HWND_DESKTOP, WC_LISTBOX, "", WS_VISIBLE, 0, 0, 600, 1000, 0, HWND_TOP, 1);
    FillList(list);
    Pump();
    int row = 0, step = int(state.range(0));
    for (auto _ : state) {
        row = (row + step) % 9900;
        WinSendMsg(list, LM_SETTOPINDEX, row, 0);
        Pump();
    }
    WinDestroyWindow(list);
}
BENCHMARK(ScrollList)->Arg(3)->Arg(1000)->Unit(benchmark::kMicrosecond);

} // namespace
