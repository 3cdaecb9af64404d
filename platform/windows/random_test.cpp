// Two threads call random functions on each other's windows. Every call must return, and the sanitizers must
// report nothing.
#include "platform/windows/test_screen.h"

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/pointer.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <array>
#include <atomic>
#include <random>
#include <thread>

namespace {

// Both threads create, use and replace these windows, so each slot is atomic. A slot is 0 until a
// window is put there, and may name a window that has been destroyed since.
std::array<std::atomic<HWND>, 40> windows;
std::array<std::atomic<HRGN>, 4> regions;

// Random numbers and handles. Some window handles belong to no window, or to one that was destroyed.
struct Chance {
    std::mt19937 random;
    // Returns a number from 0 to n - 1, so `n` must be above 0.
    int operator()(int n) { return int(random() % unsigned(n)); }
    HWND Window() {
        int n = (*this)(50);
        // Of 50 values, 0 to 39 choose a slot, 40 to 43 give the handles 1 to 4, and the other six
        // give any number below 100000.
        return n < 40 ? windows[size_t(n)].load() : n < 44 ? HWND(n - 39) : HWND(random() % 100000);
    }
    HRGN Region() { return regions[size_t((*this)(4))]; }
};

// Points to the generator of the running `Live` call. Without one, the window procedure makes no
// random calls, so the windows can be cleaned up quietly.
thread_local Chance* chance = nullptr;
thread_local int depth = 0;

void DoAnything(Chance& pick);

void Draw(Chance& pick, HPS ps) {
    // The range from -50 to 249 also gives points outside a window, and `a` may lie beyond `b`,
    // which makes the rectangle below inverted.
    POINTL a = {pick(300) - 50, pick(300) - 50}, b = {pick(300) - 50, pick(300) - 50};
    POINTL points[] = {a, b, {pick(99), pick(99)}, {pick(99), pick(99)}};
    POLYGON polygon = {4, points};
    RECTL rect = {a.x, a.y, b.x, b.y};
    GpiSetMix(ps, pick(2) ? FM_OVERPAINT : FM_NOTXORSRC);
    GpiSetColor(ps, pick(16));
    switch (pick(8)) {
    case 0: GpiMove(ps, &a), GpiLine(ps, &b); break;
    case 1: GpiMove(ps, &a), GpiBox(ps, DRO_OUTLINEFILL, &b); break;
    case 2: GpiPolygons(ps, 1, &polygon, POLYGON_BOUNDARY); break;
    case 3: WinDrawText(ps, -1, "Some text that is drawn", &rect, 1, 2, DT_WORDBREAK | DT_ERASERECT); break;
    case 4: GpiBitBlt(ps, ps, 4, points, pick(256), BBO_IGNORE); break;
    case 5: GpiSetClipRegion(ps, pick.Region(), nullptr); break;
    case 6: GpiPaintRegion(ps, pick.Region()); break;
    case 7: WinFillRect(ps, &rect, pick(16)); break;
    }
}

MRESULT Random(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    // A random call may send messages that lead back here on the same thread. The depth ends this
    // at four levels, and the chance of 1 in 6 keeps most messages plain.
    if (chance && depth < 4 && (*chance)(6) == 0) {
        depth++;
        DoAnything(*chance);
        depth--;
    }
    // Three of four paint messages are drawn here. The rest go to WinDefWindowProc, so both ways
    // get tested.
    if (message == WM_PAINT && chance && (*chance)(4)) {
        HPS ps = WinBeginPaint(window);
        for (int i = (*chance)(5); i > 0; i--) Draw(*chance, ps);
        return WinEndPaint(ps);
    }
    // A result of true refuses the window, which happens once in 20 times. WinCreateWindow then
    // has to undo its work.
    if (message == WM_CREATE) return chance && (*chance)(20) == 0;
    return WinDefWindowProc(window, message, mp1, mp2);
}

void DoAnything(Chance& pick) {
    HWND a = pick.Window(), b = pick.Window();
    RECTL rect = {pick(100), pick(100), pick(200), pick(200)};
    POINTL at = {pick(640), pick(480)};
    char text[20];
    int size = 0;
    switch (pick(34)) {
    case 0:
    case 1:
    case 2:
        b = WinCreateWindow(pick(3) ? HWND_DESKTOP : a, pick(2) ? "Random" : "RandomFrame", "Title",
                            uint32_t(pick(8)) << 29, at.x - 50, at.y - 50, pick(300), pick(300),
                            pick(3) ? 0 : b, pick(2) ? HWND_TOP : b, uint32_t(pick(10)));
        // The exchange hands the old handle to just one caller, even if both threads choose the
        // same slot. Destroying the old window keeps the number of windows from growing with each
        // step.
        WinDestroyWindow(windows[size_t(pick(40))].exchange(b));
        break;
    case 3: WinDestroyWindow(a); break;
    case 4: WinSetParent(a, b, pick(2)); break;
    case 5: WinSetOwner(a, b); break;
    case 6:
    // Any mix of the lowest eight flags may occur, including contradictory ones.
    case 7: WinSetWindowPos(a, b, at.x, at.y, pick(300), pick(300), uint32_t(pick(0x100))); break;
    case 8: WinShowWindow(a, pick(2)); break;
    case 9: WinEnableWindow(a, pick(3)); break;
    case 10: WinSetFocus(a); break;
    case 11: WinSetActiveWindow(a); break;
    case 12: WinSetCapture(pick(2) ? a : 0); break;
    case 13: WinInvalidateRect(a, pick(2) ? &rect : nullptr, pick(2)); break;
    case 14: WinInvalidateRegion(a, pick.Region(), pick(2)); break;
    case 15: WinUpdateWindow(a); break;
    case 16:
        WinScrollWindow(a, pick(60) - 30, pick(60) - 30, nullptr, pick.Region(), uint32_t(pick(4)));
        break;
    case 17: WinEnableWindowUpdate(a, pick(3)); break;
    case 18: WinPostMsg(a, WM_USER + uint32_t(pick(9)), 0, 0); break;
    case 19: WinSendMsg(a, WM_USER + uint32_t(pick(9)), 0, 0); break;
    case 20: WinSetWindowText(a, "Another title"); break;
    case 21: WinQueryWindowText(a, text, sizeof text); break;
    case 22: WinStartTimer(a, uint32_t(pick(3)), uint32_t(pick(5))); break;
    case 23: WinStopTimer(a, uint32_t(pick(3))); break;
    case 24: WinWindowFromPoint(a, &at, pick(2)); break;
    case 25: WinSetPresParam(a, PP_FONTNAMESIZE, "12.Courier", 11); break;
    case 26: GpiCombineRegion(pick.Region(), pick.Region(), pick.Region(), CRGN_OR); break;
    case 27: GpiSetRegion(pick.Region(), 1, &rect); break;
    case 28: WinQueryUpdateRegion(a, pick.Region()); break;
    case 29: WinIsWindowShowing(a); break;
    case 30: platform::PointerMoved(at.x, at.y); break;
    case 31: platform::ButtonChanged(1 + pick(3), pick(2)); break;
    case 32: platform::KeyChanged(uint16_t(pick(50)), 'x', pick(2), false); break;
    case 33:
        if (HPS ps = WinGetPS(a)) {
            for (size = pick(4); size > 0; size--) Draw(pick, ps);
            WinReleasePS(ps);
        }
        break;
    }
}

// Each thread gets a fixed seed, but the result still varies, because the threads interleave
// differently.
void Live(unsigned seed, int steps, std::atomic<int>& busy) {
    Chance pick{std::mt19937(seed)};
    chance = &pick;
    QMSG message;
    for (int step = 0; step < steps; step++) {
        DoAnything(pick);
        // Takes at most three messages after each step, so that calls also meet a queue with
        // messages left in it.
        for (int i = pick(4); i > 0 && WinPeekMsg(&message, 0, 0, 0, PM_REMOVE); i--)
            WinDispatchMsg(&message);
    }
    // `pick` ends with this function, but window procedures on this thread still run afterwards.
    chance = nullptr;
    busy--;
}

class RandomCalls : public WindowTest {};

TEST_F(RandomCalls, FromTwoThreads) {
    WinRegisterClass("Random", Random, CS_SIZEREDRAW, 1);
    WinRegisterClass("RandomFrame", Random, CS_FRAME | CS_MOVENOTIFY, 1);
    for (auto& region : regions) region = GpiCreateRegion(0, nullptr);
    const char* wish = getenv("RANDOM_STEPS"); // for a long run
    // A text that is not a number gives 0 steps.
    int steps = wish ? atoi(wish) : 4000;
    // Counts three ends: one for each call of `Live`, and one for the other thread after
    // WinTerminate. Until then, this thread must keep handling messages, since the cleanup over
    // there may also need answers.
    std::atomic<int> busy{3};
    std::thread other([&] {
        HAB thread = WinInitialize();
        HMQ queue = WinCreateMsgQueue();
        Live(1, steps, busy);
        WinDestroyMsgQueue(queue);
        WinTerminate(thread);
        busy--;
    });
    Live(2, steps, busy);
    while (busy > 0) Pump(); // the other thread may still wait for answers
    other.join();
    // Regions are destroyed only after the join, when no other thread can use them.
    for (auto& region : regions) GpiDestroyRegion(region);
    // Random calls may have left keys pressed. These are the 50 keys that DoAnything can choose.
    for (uint16_t key = 0; key < 50; key++) platform::KeyChanged(key, 0, false, false);
}

} // namespace
