// Two programs that share one screen, to be tried out by hand or with a script.
//
//     sessiondemo            opens a frame with a field and an empty area; starts the second program
//     sessiondemo WINDOW     the second program: opens a frame of its own, and a field in that area
//
// Copy and paste text between the three fields, and drag with the right mouse button from the background of
// one frame to that of the other. The programs print each drop, and the contents of the fields at the end.
#include "platform/ipc/shared_memory.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/session.h"
#include "tools/sessiondemo/messages.h"

#include <cstdio>
#include <cstdlib>
#include <numeric>

namespace {

constexpr char kClass[] = "Demo";
constexpr int32_t kWidth = 360, kHeight = 240;

const char* name = "";

void DragName(HWND source) {
    DRAGINFO* info = DrgAllocDraginfo(1);
    DrgQueryDragitemPtr(info, 0)->hstrSourceName = DrgAddStrHandle(name);
    if (!DrgDrag(source, info, nullptr)) DrgDeleteDraginfoStrHandles(info), DrgFreeDraginfo(info);
}

void TakeDrop(DRAGINFO* info) {
    char dropped[64];
    DrgQueryStrName(DrgQueryDragitemPtr(info, 0)->hstrSourceName, sizeof dropped, dropped);
    std::printf("%s got %s\n", name, dropped);
    DrgDeleteDraginfoStrHandles(info), DrgFreeDraginfo(info);
}

MRESULT SumBlock(const uint64_t* block) {
    if (DosGetSharedMem(block) != NO_ERROR) return 0;
    const uint64_t sum =
        std::accumulate(block, block + platform::SharedBytesAt(block) / sizeof *block, uint64_t(0));
    DosFreeMem(block);
    return MRESULT(sum);
}

MRESULT ClientProc(HWND client, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_BEGINDRAG: return DragName(client), 1;
    case DM_DRAGOVER: return Words(DOR_DROP, DO_COPY);
    case DM_DROP: return TakeDrop(AddressOf<DRAGINFO>(mp1)), 0;
    case kEchoMessage: return mp1;
    case kSumMessage: return SumBlock(AddressOf<const uint64_t>(mp1));
    }
    return WinDefWindowProc(client, message, mp1, mp2);
}

HWND NewField(HWND parent, int32_t x, int32_t y) {
    return WinCreateWindow(parent, WC_MLE, "", WS_VISIBLE | MLS_BORDER | MLS_WORDWRAP, x, y, 200, 50, 0,
                           HWND_TOP, 0);
}

void PrintField(const char* which, HWND field) {
    char text[256];
    WinQueryWindowText(field, text, sizeof text);
    std::printf("%s: %s\n", which, text);
}

void StartGuest(HWND client) {
    const HWND pane = WinCreateWindow(client, kClass, "", WS_VISIBLE, 10, 10, 220, 70, 0, HWND_TOP, 0);
    const std::string block = platform::ArgumentBlock("sessiondemo", std::to_string(pane));
    RESULTCODES started;
    DosExecPgm(nullptr, 0, EXEC_ASYNC, block.c_str(), nullptr, &started, "sessiondemo");
}

} // namespace

int main(int count, char** arguments) {
    const HWND foreign = count > 1 ? HWND(std::atoi(arguments[1])) : 0;
    name = foreign ? "Guest" : "Host";
    WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinRegisterClass(kClass, ClientProc, 0, 0);
    const uint32_t flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_SIZEBORDER | FCF_TASKLIST;
    HWND client = 0;
    const HWND frame = WinCreateStdWindow(HWND_DESKTOP, 0, &flags, kClass, name, 0, nullptr, 0, &client);
    const HWND field = NewField(client, 20, 140), inside = foreign ? NewField(foreign, 10, 10) : 0;
    const POINTL corner = foreign ? POINTL{260, 120} : POINTL{20, 20}; // measured from the top
    WinSetWindowPos(frame, HWND_TOP, corner.x, WinQuerySysValue(SV_CYSCREEN) - corner.y - kHeight, kWidth,
                    kHeight, SWP_MOVE | SWP_SIZE | SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
    if (foreign)
        WinPostMsg(foreign, kReadyMessage, client, 0);
    else
        StartGuest(client);
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    PrintField(name, field);
    if (WinIsWindow(inside)) PrintField("Inside", inside);
    WinDestroyMsgQueue(queue);
    return 0;
}
