/*
 * The tests run a real bar, feed it pointer moves, clicks, keys and timer ticks, and compare
 * window places, screen pixels, the work area and the bytes of the configuration file with
 * expected values. Many of them stop and start the bar to see what it reads back from its file.
 * Questions that the bar asks are collected in `asked`, which has to be emptied before the next
 * check, and `answer` holds the key that replies to them. Coordinates count upwards from the lower
 * edge of the screen.
 */
#include "desktop/traybar/bar/test_bar.h"
#include "desktop/traybar/base/test_fault.h"
#include "desktop/traybar/widgets/command_widget.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/control/files/test_full_drive.h"
#include "platform/control/files/whole_file.h"
#include "platform/ipc/semaphores.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/window_list.h"

#include <functional>

using namespace traybar;

namespace {

// The counters go up before the callbacks run, so a callback can see which call it is in: `ticks`
// is 1 during the first tick.
struct Probe : ButtonWidget {
    Probe(int32_t left, const std::string& help) : ButtonWidget({left, 0, left + 20, 22}, help) {}
    void Tick() override { ticks++, onTick(); }
    void Click() override { clicks++, onClick(); }
    TextRef HelpTextId() override { return text; }
    int ticks = 0, clicks = 0;
    std::function<void()> onTick = [] {}, onClick = [] {};
};

class Bar : public BarTest {
protected:
    // Adds a Probe before all other widgets, so that it gets the clicks.
    Probe* AddProbe(int32_t left, const std::string& help = "") {
        auto* probe = static_cast<Probe*>(bar->PushObject(std::make_unique<Probe>(left, help)));
        // PushObject puts the probe last. The rotation moves it to the front and keeps the order
        // of the others, so of two probes the one added later comes first.
        std::rotate(bar->Objects().begin(), bar->Objects().end() - 1, bar->Objects().end());
        return probe;
    }
    StatusObject* Widget(int id) { return FindObject(bar->Objects(), id); }
    POINTL MiddleOf(int id) { return {(Widget(id)->rect.xLeft + Widget(id)->rect.xRight) / 2, 10}; }
    static HWND Bubble() { return WinWindowFromID(HWND_DESKTOP, 0x6668); }
    static RECTL WorkArea() {
        RECTL area;
        return WinQueryDesktopWorkArea(&area), area;
    }
    static std::string File() { return platform::ReadWholeFile(ConfigFilePath(), kLargestBarFile); }
};

// --- Its place ---

TEST_F(Bar, KeepsItsStripOnlyWhileItIsEnabledShownAndOnTop) {
    const RECTL whole = {0, 0, kWidth, kHeight};
    // Each step starts from the state that the steps before it left, so their order matters. The
    // bar is six pixels higher than its icons (16 gives 22, 20 gives 26), and the work area keeps
    // another four pixels away from it: 26 and 30 at the bottom, or 574 - 4 = 570 at the top.
    const struct {
        std::function<void()> change;
        RECTL place, area;
    } steps[] = {
        {[] {}, {0, 0, 800, 22}, {0, 26, 800, 600}},
        {[&] { bar->SetIconSize(20); }, {0, 0, 800, 26}, {0, 30, 800, 600}},
        {[&] { bar->SetPosition(kBarAtTop); }, {0, 574, 800, 600}, {0, 0, 800, 570}},
        {[&] { bar->SetAlwaysOnTop(false); }, {0, 574, 800, 600}, whole},
        {[&] { bar->SetAlwaysOnTop(true), bar->SetDisplayAlways(false); }, {0, 574, 800, 600}, whole},
        {[&] { bar->SetDisplayAlways(true), bar->SetPosition(kBarAtBottom); },
         {0, 0, 800, 26},
         {0, 30, 800, 600}},
        {[&] { WinSendMsg(bar->Window(), WM_CLOSE, 0, 0); }, {0, 0, 800, 26}, whole},
        {[&] { bar->Enable(true), Play("screen 900 500"); }, {0, 0, 900, 26}, {0, 30, 900, 500}},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(&step - steps);
        step.change();
        Pump();
        EXPECT_EQ(PlaceOf(bar->Window()), step.place);
        EXPECT_EQ(WorkArea(), step.area);
        // This also holds for the step that turns off the permanent display, because the bar hides
        // only when it ticks, as the test with the hidden bar shows.
        EXPECT_EQ(Shows({600, step.place.yBottom + 10}, kBarColor), bar->IsEnabled());
    }
    EXPECT_EQ(Widget(kIdClock)->rect.xRight, 900);
    Stop();
    EXPECT_EQ(WorkArea(), (RECTL{0, 0, 900, 500}));
}

TEST_F(Bar, StacksWithAnotherProgramAndTellsWhereItIs) {
    Stop();
    // The lowest 40 pixels count as reserved by another program, so the bar has to stand on top of
    // them.
    const RECTL reduced = {0, 40, kWidth, kHeight}, whole = {0, 0, kWidth, kHeight};
    WinSetDesktopWorkArea(&reduced);
    Start();
    bar->SetIconSize(20);
    void* block = nullptr;
    ASSERT_EQ(DosGetNamedSharedMem(&block, "\\SHAREMEM\\TRAYBAR.MEM"), NO_ERROR);
    // The block starts with the bar's rectangle as four little-endian numbers: left 0, bottom 0x28
    // = 40, right 0x320 = 800 and top 0x42 = 66, which is 40 plus the height of 26. The length is
    // passed explicitly because the literal contains zeros.
    EXPECT_EQ(std::string(static_cast<char*>(block), 29),
              std::string("\0\0\0\0\x28\0\0\0\x20\3\0\0\x42\0\0\0\1\0\0\0\1\0\0\0\1\0\0\0\2", 29));
    DosFreeMem(block);
    Stop();
    EXPECT_EQ(WorkArea(), reduced);
    // The work area belongs to the desktop and outlives the bar, so the test has to put it back
    // itself.
    WinSetDesktopWorkArea(&whole);
}

TEST_F(Bar, UnderOtherWindowsStillLiesOverTheDesktop) {
    // The backdrop covers the whole screen. A bar that is not on top must lie below `other` but
    // above this window, or nothing of it would be visible.
    WinCreateWindow(HWND_DESKTOP, WC_STATIC, "", WS_VISIBLE | WS_BACKDROP, 0, 0, 800, 600, 0, HWND_BOTTOM, 0);
    const HWND other = WinCreateWindow(HWND_DESKTOP, WC_STATIC, "", WS_VISIBLE, 0, 0, 99, 99, 0, HWND_TOP, 0);
    bar->SetAlwaysOnTop(false);
    EXPECT_EQ(WinQueryWindow(HWND_DESKTOP, QW_TOP), other);
    EXPECT_TRUE(WinIsWindowShowing(bar->Window()));
}

TEST_F(Bar, HidesUntilThePointerComesButNotOverTheLockup) {
    bar->SetDisplayAlways(false);
    Ticks(1);
    EXPECT_FALSE(Shows({600, 10}, kBarColor));
    MoveTo({600, 5});
    Ticks(1);
    EXPECT_TRUE(Shows({600, 10}, kBarColor));
    Click(MiddleOf(kIdLockup));
    // The pointer still rests at the bar's place after the click, which would normally bring the
    // bar up. Black pixels show that the lockup stays in front.
    Ticks(2);
    EXPECT_TRUE(Shows({600, 10}, CLR_BLACK));
    Play("key a");
}

TEST_F(Bar, LaysItsWidgetsOutInOneRow) {
    // All places are measured from the right edge of the desktop menu, so that the test does not
    // depend on the width of that widget.
    const int32_t x = Widget(kIdDesktopMenu)->rect.xRight;
    const struct {
        int id;
        int32_t left, right;
    } places[] = {{kIdWindowList, 1, 24}, {kIdLockup, 24, 47},   {kIdFind, 47, 70},
                  {kIdShutdown, 70, 93},  {kIdMonitor, 93, 270}, {kIdTrayMenu, 271, 293}};
    for (const auto& [id, left, right] : places)
        EXPECT_EQ(Widget(id)->rect, (RECTL{x + left, 0, x + right, 22})) << id;
    // Tray 15 has its place even though it is not in use. A tray fills the space between the tray
    // menu and the assistance widget, with one pixel free on either side.
    EXPECT_EQ(bar->FindTray(15)->rect, (RECTL{x + 294, 0, Widget(kIdAssistance)->rect.xLeft - 1, 22}));
    EXPECT_EQ(Widget(kIdAssistance)->rect.xRight + 1, Widget(kIdClock)->rect.xLeft);
    EXPECT_FALSE(Widget(kIdInbox)->IsVisible());
    EXPECT_EQ(std::pair(bar->CurrentTray(), bar->TrayCount()), std::pair(0, 1));
}

TEST_F(Bar, AddsTraysUntilAllAreInUse) {
    EXPECT_EQ(bar->AddTray(""), 0);
    for (int tray = 1; tray < kTrayCount; tray++) EXPECT_EQ(bar->AddTray("More"), tray);
    EXPECT_EQ(bar->AddTray(nullptr), -1);
    bar->EnableTray(4, false);
    EXPECT_EQ(bar->AddTray("Again"), 4);
    // Trays are numbered from 0 to 15, so 16 is just past the end. The call must leave tray 4
    // selected, which AddTray has made the current one.
    bar->SelectTray(16);
    EXPECT_EQ(bar->TrayName(bar->CurrentTray()), "Again");
}

// --- Its file ---

TEST_F(Bar, SavesTenSecondsAfterTheLastChange) {
    Ticks(20);
    bar->SetPosition(kBarAtTop);
    MoveTo({600, kHeight - 10}); // the bar ticks three times a second if the pointer is on it
    bar->SetResourceMask(0x10000008);
    bar->AddTray("Work");
    // At 333 milliseconds per tick, 30 ticks are 9.99 seconds, just too few for the delayed save.
    // The next tick passes ten seconds.
    Ticks(30);
    EXPECT_EQ(File(), "");
    Ticks(1);
    const std::string file = File();
    ASSERT_EQ(file.size(), 233u + 20 * 26);
    EXPECT_EQ(file.substr(0, 4), "TDC2");
    // These bytes follow the signature and the CRC: version 4, the resource mask with its lowest
    // byte first, current tray 1, four options that are on, position 1 (top), icon size 16, screen
    // width 0x320 = 800, 0x1A = 26 records, and one byte of the padding.
    EXPECT_EQ(file.substr(8, 24),
              std::string("\4\0\0\0\x08\0\0\x10\1\0\0\0\1\1\1\1\1\x10\0\x20\3\x1A\0\0", 24));
    // The fourth record: left 94, top 22, right 117, bottom 0, data 13, four zeros, type 6
    // (Command), not clicked, identifier 0x3EA = 1002.
    EXPECT_EQ(file.substr(233 + 20 * 3, 20),
              std::string("\x5E\0\x16\0\x75\0\0\0\x0D\0\0\0\0\0\0\0\6\0\xEA\3", 20));
    // This is the well-known check value of the standard CRC-32.
    EXPECT_EQ(Crc32("123456789"), 0xCBF43926);

    Stop();
    Start();
    EXPECT_EQ(std::pair(bar->CurrentTray(), bar->Options().resourceMask), std::pair(1, 0x10000008u));
    Stop();
    // Reading the file and stopping again must reproduce it byte for byte, so no field may get
    // lost or change on the way.
    EXPECT_EQ(File(), file);
    Start();
}

TEST_F(Bar, AWiderScreenMovesWhatLiesBehindTheTraysAndOddRecordsAreSkipped) {
    Stop();
    // The current tray 99 does not exist, and the width of 600 is 200 less than that of the
    // screen. The tray record therefore grows by 200, and the text behind it moves from 510 to
    // 710, while the text before it stays at 10.
    StatusBarConfig config = {{}, 99, 600, {}};
    config.records = {{{10, 0, 30, 22}, 0, WidgetType::Text, true, 1},
                      {{40, 0, 500, 22}, 0, WidgetType::Dock, false, kIdFirstTray},
                      {{510, 0, 530, 22}, 0, WidgetType::Text, false, 2},
                      {{}, 0, WidgetType::Timer, false, 3},
                      {{}, 0, WidgetType(200), false, 4},
                      {{}, 0, WidgetType::Dock, false, 5},
                      {{}, 0, WidgetType::Text, false, kIdFirstTray + 1}};
    SaveBarFile(ConfigFilePath(), EncodeConfig(config));
    Start();
    EXPECT_EQ(std::pair(Widget(1)->rect.xLeft, Widget(1)->clicked), std::pair(10, true));
    EXPECT_EQ(Widget(2)->rect, (RECTL{710, 0, 730, 22}));
    EXPECT_FALSE(Widget(3) || Widget(4) || Widget(5));
    // The last record claims the identifier of tray 1 for a text widget. The bar must still have a
    // real tray 1, and must show tray 0 instead of tray 99.
    EXPECT_TRUE(bar->FindTray(1) && bar->FindTray(0)->IsVisible());
    EXPECT_EQ(asked, "");
}

TEST_F(Bar, ADamagedFileIsReportedAndDeletedButCostsNoTray) {
    bar->AddTray("Work");
    bar->SetIconSize(20);
    Stop();
    const std::string good = File();
    // Turns the version into 3 and clears the CRC, which is calculated with zeros in its own
    // place. With the new CRC stored, only the version is wrong, so the file gets as far as the
    // version check.
    std::string old = std::string(good).replace(4, 5, std::string("\0\0\0\0\3", 5));
    const uint32_t crc = Crc32(old);
    for (size_t i = 0; i < 4; i++) old[4 + i] = char(crc >> 8 * i);
    // Byte 100 lies in the padding of the header, where only the CRC can reveal a change. 252
    // bytes are one less than a header and one record (233 + 20), so the length alone rules that
    // file out. 400 bytes are long enough, but fail the CRC.
    const std::pair<std::string, const char*> cases[] = {
        {std::string(good).replace(100, 1, "x"), "is corrupt"},
        {good.substr(0, 252), "is corrupt"},
        {good.substr(0, 400), "is corrupt"},
        {old, "Old file version"}};
    for (const auto& [bytes, complaint] : cases) {
        SaveBarFile(ConfigFilePath(), bytes);
        Start();
        EXPECT_NE(std::exchange(asked, "").find(complaint), std::string::npos);
        EXPECT_FALSE(platform::FileExists(ConfigFilePath()));
        // The options fall back to their defaults, but the tray and its name must survive, so they
        // cannot depend on this file.
        EXPECT_EQ(bar->Options().iconSize, 16);
        EXPECT_TRUE(bar->IsTrayEnabled(1) && bar->TrayName(1) == "Work");
        Stop();
    }
}

TEST_F(Bar, AFileThatCannotBeWrittenIsReportedAndKept) {
    MoveTo({600, 10});
    bar->WriteConfig();
    const std::string before = File();
    bar->SetIconSize(20);
    {
        // The drive is full only in this block, in which the delayed save falls due. The failed
        // attempt must not harm the file that was written before.
        const platform::FullDrive full(100);
        Ticks(31);
    }
    EXPECT_NE(asked.find("Error writing"), std::string::npos);
    EXPECT_EQ(File(), before);
}

// --- Its widgets ---

TEST_F(Bar, AButtonClicksOnlyWhenItIsReleasedInside) {
    Probe* probe = AddProbe(500);
    const auto looksPressed = [] { return Shows({505, 10}, kPressedColor); };
    MoveTo({510, 10});
    Play("down 1");
    EXPECT_TRUE(looksPressed());
    MoveTo({510, 90});
    EXPECT_FALSE(looksPressed());
    Play("up 1");
    EXPECT_EQ(std::pair(probe->clicks, WinQueryCapture()), std::pair(0, 0u));
    // The probe ends at 520, so this point lies on its right edge, which has to count as inside.
    Click({520, 10});
    EXPECT_EQ(probe->clicks, 1);
}

TEST_F(Bar, SurvivesWidgetsThatFaultOrRemoveThemselves) {
    MoveTo({600, 10});
    Probe *later = AddProbe(540), *faulty = AddProbe(500);
    faulty->onTick = [&] {
        if (faulty->ticks == 1) TouchForbiddenMemory();
    };
    Ticks(2);
    // `faulty` comes before `later`. Its fault ends the first tick for the widgets behind it, so
    // `later` gets only the second one.
    EXPECT_EQ(std::pair(faulty->ticks, later->ticks), std::pair(2, 1));

    faulty->onClick = TouchForbiddenMemory;
    Click({510, 10});
    EXPECT_FALSE(faulty->pressed || WinQueryCapture());

    // The callback still writes to the probe after removing it, so a removed widget must stay
    // allocated until its click has been handled. The same applies below, where the callback stops
    // the whole bar.
    faulty->onClick = [&] { bar->RemoveObject(faulty), faulty->clicks++; };
    Click({510, 10});
    EXPECT_EQ(later->rect.xLeft, 500); // `later` has moved to the place of `faulty`

    later->onClick = [&] { Stop(), later->clicks++; };
    Click({510, 10});
    EXPECT_FALSE(TheBar);
}

TEST_F(Bar, TheWindowListShowsAWindowThatFaultsWhenAskedForItsIcon) {
    const PFNWP procedure = [](HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) -> MRESULT {
        if (message == WM_QUERYICON) TouchForbiddenMemory();
        return WinDefWindowProc(window, message, mp1, mp2);
    };
    WinRegisterClass("Faulty", procedure, 0, 0);
    const HWND window = WinCreateWindow(HWND_DESKTOP, "Faulty", "", WS_VISIBLE, 0, 99, 9, 9, 0, HWND_TOP, 0);
    const SWCNTRL entry = {.hwnd = window};
    WinAddSwitchEntry(&entry);
    Click(MiddleOf(kIdWindowList));
    // The new entry is expected at the end of the list, so End selects it and Enter switches to
    // its window.
    Play("key End"), Play("key Enter");
    EXPECT_EQ(WinQueryActiveWindow(), window);
}

// A button for an object, which is represented by `text`. BeginDrag drops it at the horizontal position
// `target`.
struct ObjectButton : ButtonWidget {
    using ButtonWidget::ButtonWidget;
    WidgetType Type() const override { return WidgetType::App; }
    // Only the objects change places. The buttons keep their rectangles and their positions in the
    // list.
    void SwapObject(StatusObject& other) override { std::swap(text, static_cast<ObjectButton&>(other).text); }
    TextRef HelpTextId() override { return text; }
    void BeginDrag(POINTL) override {
        WidgetDragActive = true;
        WinSendMsg(TheBar->Window(), DM_DROP, WordOf(DrgAllocDraginfo(1)), Words(target, 10));
    }
    static inline int32_t target;
};

TEST_F(Bar, ButtonsThatLieDirectlyOnItAreReorderedByDragging) {
    // The buttons A to D are 20 pixels wide and start at 500. A dropped at 545 takes the place of
    // C, and B and C move up. For D, the half of B matters: at 525 it lands before B, at 535
    // behind it. Targets beyond either end of the row mean the first or last place.
    const struct {
        int32_t from, to;
        const char* order;
    } drags[] = {
        {505, 545, "BCAD"}, {565, 525, "ADBC"}, {565, 535, "ABDC"}, {505, 700, "BCDA"}, {525, 9, "BACD"}};
    for (const auto& [from, to, order] : drags) {
        // The four buttons replace the widgets in these places, before the trays.
        for (int32_t i = 0; i < 4; i++)
            bar->Objects()[size_t(1 + i)] = std::make_unique<ObjectButton>(
                RECTL{500 + 20 * i, 0, 520 + 20 * i, 22}, std::string(1, char('A' + i)));
        ObjectButton::target = to;
        WinSendMsg(bar->Window(), WM_BEGINDRAG, Words(from, 10), 0);
        std::string row;
        for (size_t i = 1; i <= 4; i++) row += bar->Objects()[i]->HelpTextId().text;
        EXPECT_EQ(row, order) << from << ' ' << to;
    }
}

TEST_F(Bar, ABubbleDescribesTheWidgetOnWhichThePointerRests) {
    Stop();
    MoveTo({0, 0}); // the pointer's position before the user has moved it
    Start();
    Probe* probe = AddProbe(0, "Two\nlines");
    // The probe lies under the pointer, but no bubble may appear before the pointer has really
    // moved.
    Ticks(5);
    EXPECT_FALSE(Bubble());
    MoveTo({5, 10});
    // The first tick notices the move and starts the rest time of 750 milliseconds. The third tick
    // comes only 666 milliseconds later, the fourth 999.
    Ticks(3);
    EXPECT_FALSE(Bubble());
    Ticks(1);
    EXPECT_EQ(TextOf(Bubble()), "Two lines");
    EXPECT_EQ(std::pair(PlaceOf(Bubble()).xLeft, PlaceOf(Bubble()).yBottom), std::pair(4, 23));
    const RECTL bubble = PlaceOf(Bubble()); // light edges at the left and top, dark ones opposite
    EXPECT_EQ(ColorAt({bubble.xLeft + 1, 26}), 0xFFFFFFu);
    EXPECT_EQ(ColorAt({bubble.xLeft + 2, 26}), 0xFFFF00u);
    EXPECT_EQ(ColorAt({bubble.xRight - 2, 26}), 0x808080u);
    EXPECT_EQ(ColorAt({bubble.xRight - 1, 26}), 0u);

    // While a bubble is shown, the one for the next widget appears at once, without a new rest
    // time.
    MoveTo(MiddleOf(kIdFind));
    EXPECT_EQ(TextOf(Bubble()), "Find Objects");
    MoveTo({kWidth - 1, 10});
    EXPECT_EQ(PlaceOf(Bubble()).xRight, kWidth);
    MoveTo({400, 300});
    Ticks(1);
    EXPECT_FALSE(Bubble());

    probe->onClick = [&] { bar->PostponeBubble(); };
    Click({5, 10});
    // 30 ticks (9.99 seconds) lie within the postponement of ten seconds. 33 ticks (10.99 seconds)
    // also cover the rest time after it.
    Ticks(30);
    EXPECT_FALSE(Bubble());
    Ticks(3);
    EXPECT_TRUE(Bubble());
    probe->SetText(std::string(200, 'w')); // wider than the screen
    Ticks(1);
    EXPECT_GE(PlaceOf(Bubble()).xLeft, 0);
    // The bubble must vanish together with its widget, without waiting for a tick.
    bar->RemoveObject(probe);
    EXPECT_FALSE(Bubble());
}

TEST_F(Bar, AsksBeforeItShutsDown) {
    for (const char* key : {"Alt+n", "Alt+y"}) {
        answer = key;
        Click(MiddleOf(kIdShutdown));
        EXPECT_NE(std::exchange(asked, "").find("shut down the system?"), std::string::npos);
        EXPECT_EQ(std::exchange(quit, false), answer == "Alt+y");
    }
}

// Stands in for a mail program: reports three new messages, and runs until it is killed.
constexpr char kMailReady[] = "\\SEM32\\MAIL";
// Runs as a process of its own, so that it can be killed. The event is posted after the count is
// written, so the test never looks at the memory too early.
const Role& mailer = Role::Define("mailer", [] {
    void* block = nullptr;
    DosAllocSharedMem(&block, "\\sharemem\\inbox.mem", 4);
    *static_cast<char*>(block) = 3;
    HEV ready = 0;
    DosOpenEventSem(kMailReady, &ready);
    DosPostEventSem(ready);
    return pause();
});

PID StartMailer() {
    HEV ready = 0;
    // The event must exist before the process starts, because the mailer only opens it.
    DosCreateEventSem(kMailReady, &ready, DC_SEM_SHARED, false);
    const PID process = mailer.Start();
    DosWaitEventSem(ready, SEM_INDEFINITE_WAIT);
    DosCloseEventSem(ready);
    return process;
}

TEST_F(Bar, TheInboxFollowsAMailProgramThatIsKilledOnlyAfterTheQuestion) {
    bar->PushObject(std::make_unique<CommandWidget>(RECTL{500, 0, 522, 22}, kBitmapNoMail));
    // ScreenPixels counts rows from the top, unlike the window coordinates, hence the conversion
    // with kHeight.
    const auto picture = [] { return platform::ScreenPixels({500, kHeight - 22, 522, kHeight}); };
    MoveTo({600, 10});
    Ticks(1);
    const std::vector<uint32_t> empty = picture();
    const PID process = StartMailer();
    Ticks(1);
    EXPECT_NE(picture(), empty);
    EXPECT_EQ(Widget(kIdInbox)->HelpTextId().id, kTextNewMail);

    answer = "Alt+n";
    WinSendMsg(bar->Window(), WMU_KILLPROCESS, process, 0);
    RESULTCODES result;
    // `false` means not to wait, so the error code proves that the process is still running after
    // the answer no.
    EXPECT_EQ(DosWaitChild(process, false, &result), ERROR_CHILD_NOT_COMPLETE);
    answer = "Alt+y";
    // Even with the answer yes, process 0 must be left alone, and the bar must go on to handle the
    // next message.
    for (PID victim : {PID(0), process}) WinSendMsg(bar->Window(), WMU_KILLPROCESS, victim, 0);
    EXPECT_EQ(Role::Finish(process).codeTerminate, TC_KILLPROCESS);
    Ticks(1);
    EXPECT_EQ(picture(), empty);
}

} // namespace
