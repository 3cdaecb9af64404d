// Tests of the bar in the running desktop.
#include "desktop/traybar/class/test_desktop.h"

#include "platform/control/bytes.h"
#include "platform/desktop/profiles.h"
#include "platform/desktop/reset.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <thread>

namespace traybar {
namespace {

using namespace std::string_literals;
namespace fs = std::filesystem;

// Sets up the trays and checks them through their files. InUse and Name read fixed positions: bit
// 0 of byte 1, and the name from byte 5 up to its first zero. A new file layout has to change them
// too.
class Trays : public DesktopTest {
protected:
    // Starts the desktop with a tray "Work" with buttons for the files A, B and C.
    void StartWithWork() {
        for (const char* name : {"A", "B", "C"}) Write("Work\\"s + name, "text");
        Start();
        // <MISSING> names no object, so Tell answers false, but A, B and C still get their
        // buttons, in that order.
        EXPECT_FALSE(Tell("ADDTRAY=Work,C:\\Work\\A,<MISSING>,C:\\Work\\B,C:\\Work\\C"));
        Play({"idle"});
    }
    static Words AllDockFiles() {
        Words files;
        for (int tray = 0; tray < 16; tray++) files.push_back(DockFile(tray));
        return files;
    }
    static bool InUse(int tray) { return DockFile(tray).at(1) & 1; }
    static std::string Name(int tray) { return DockFile(tray).substr(5).c_str(); }
    // With 0 tabs the notebook stays on its first page. A failed ASSERT_TRUE ends only this
    // helper, and the calling test goes on.
    void OpenPage(int tabs) {
        ASSERT_TRUE(Tell("OPEN=SETTINGS"));
        Play({"await OS/2 Dockline - Properties"});
        while (tabs--) Keys({"Ctrl+Tab"});
    }
};

// This happens if a backup is restored while a drive is not available.
TEST_F(Trays, AMissingFileGetsItsButtonAllTheSame) {
    StartWithWork();
    // A is already away when SETTRAY names it, yet its button appears with its title, and nothing
    // changes when the file returns.
    fs::rename(Host("Work\\A"), Host("Work\\Away"));
    EXPECT_TRUE(Tell("SETTRAY=Work,C:\\Work\\B,C:\\Work\\A"));
    EXPECT_EQ(Titles(1), Words({"B", "A"}));
    fs::rename(Host("Work\\Away"), Host("Work\\A"));
    EXPECT_EQ(Titles(1), Words({"B", "A"}));
}

TEST_F(Trays, ASetupStringMakesATrayThatOutlastsTheDesktop) {
    Start();
    EXPECT_EQ(Titles(0).at(0), "Vellixa");
    ASSERT_TRUE(Tell("ADDTRAY=Work,<WP_DRIVES>,<WP_CONFIG>"));
    const std::vector<HOBJECT> shadows = Shadows(1);
    // The file byte by byte: a header of five bytes, the name padded with zeros to 33 bytes (4
    // letters and 29 zeros here), the number of buttons in four bytes at offset 38, and the
    // handles of the shadows from offset 42.
    const std::string file = "\1\1\0\0\0Work"s + std::string(29, '\0') + "\2\0\0\0"s +
                             platform::Bytes(shadows) + std::string(36, '\0');
    EXPECT_EQ(DockFile(1), file);
    EXPECT_EQ(Titles(1), (Words{"Drives", "System Setup"}));
    EXPECT_NE(shadows[0], WinQueryObject("<WP_DRIVES>"));
    const std::vector<uint32_t> row = RowPixels();
    Stop();
    Start();
    EXPECT_EQ(RowPixels(), row);
    EXPECT_EQ(DockFile(1), file);

    // The tray has only the buttons 0 and 1, so this click lands behind them and switches from
    // tray 1 to tray 0.
    Click(Button(8));
    EXPECT_EQ(Config().currentTray, 0u);
    EXPECT_NE(RowPixels(), row);
    Click(Middle(kIdTrayMenu));
    Keys({"Down", "Enter"});
    EXPECT_EQ(RowPixels(), row);
}

TEST_F(Trays, KeywordsKeepToTheTraysThatAreInUse) {
    Start();
    const std::string drives = std::to_string(WinQueryObject("<WP_DRIVES>"));
    // The 40 letters are cut to 32, which leaves a zero at the end of the 33 bytes for the name.
    // 4294967297 is 2^32 + 1 and would mean tray 1 if it were cut to 32 bits; a second Drives
    // there would show it.
    Tell("ADDTRAY=" + std::string(40, 'x') +
         ";ADDTRAY=,<WP_CONFIG>;ADDTOTRAY=3,<WP_DRIVES>;ADDTOTRAY=4294967297,<WP_DRIVES>");
    // A SETTRAY that replaced the buttons would leave System Setup alone in the tray, so the
    // titles below show that the empty name has replaced nothing.
    Tell("ADDOBJECT=0;ADDOBJECT=" + drives + ";SETTRAY=,<WP_CONFIG>");
    EXPECT_EQ(Titles(0).at(0), "Vellixa");
    EXPECT_EQ(Name(1), std::string(32, 'x'));
    EXPECT_EQ(Titles(1), (Words{"System Setup", "Drives"}));
    EXPECT_FALSE(InUse(2));
    EXPECT_EQ(Shadows(3).size(), 0u);
    // T2 to T15 fill the places 2 to 15, and T16 finds none left: place 15 must still hold T15
    // with its single button.
    for (int i = 2; i <= 16; i++) Tell("ADDTRAY=T" + std::to_string(i) + ",<WP_DRIVES>");
    EXPECT_EQ(Name(15), "T15");
    EXPECT_EQ(Shadows(15).size(), 1u);
}

TEST_F(Trays, WhatAShellWithoutWindowsWasToldIsDoneAtTheNextStart) {
    ASSERT_TRUE(WinCreateObject("TrayDock", "", "OBJECTID=<WP_TRAYDOCK>;ADDTRAY=A^;1,<WP_DRIVES>",
                                "<WP_CONFIG>", CO_FAILIFEXISTS));
    platform::LeaveDesktop();
    ASSERT_TRUE(Tell("ADDTRAY=B"));
    platform::LeaveDesktop();
    // The second start checks that the waiting keywords were carried out only once: a repetition
    // would put another tray in place 3.
    Start();
    Stop();
    Start();
    EXPECT_EQ((Words{Titles(0).at(0), Name(1), Titles(1).at(0), Name(2)}),
              (Words{"Vellixa", "A;1", "Drives", "B"}));
    EXPECT_FALSE(InUse(3));
}

TEST_F(Trays, ADamagedFileIsReplacedByItsLastGoodState) {
    StartWithWork();
    Tell("ADDTRAY=Cut,C:\\Work\\A,C:\\Work\\B;ADDTRAY=Wild,C:\\Work\\A;ADDTRAY=Folder");
    const Words before = AllDockFiles();
    const auto damage = [&] {
        // 48 bytes hold the 42 bytes before the handles, the whole handle of A and half of that of
        // B.
        Write(DockPath(2), before[2].substr(0, 48));
        // Overwrites the number of buttons at offset 38 and the first handle behind it, but leaves
        // the name intact.
        Write(DockPath(3), std::string(before[3]).replace(38, 8, 8, '\xFF'));
    };
    Stop();
    fs::remove(Host("OS2\\DLL\\TRAYBAR.CFG"));
    damage();
    fs::remove(Host(DockPath(4)));
    // A directory cannot be read or overwritten as a file, so it has to be moved aside before the
    // tray can be written again.
    fs::create_directory(Host(DockPath(4)));
    Start();
    Keys({"Esc"});
    EXPECT_EQ(AllDockFiles(), before);
    EXPECT_TRUE(fs::is_directory(Host("OS2\\DLL\\dock4.cfg.damaged1")));

    Stop();
    damage();
    // Without the good copies only the damaged files are left to go by: Cut keeps A, whose handle
    // is whole, and Wild keeps its name but no button.
    for (const char* copy : {".dock2.cfg.good", ".dock3.cfg.good"}) fs::remove(Host("OS2\\DLL\\"s + copy));
    Start();
    Keys({"Esc"});
    EXPECT_EQ(Titles(2), Words{"A"});
    EXPECT_EQ(Name(3), "Wild");
    EXPECT_EQ(Titles(3), Words{});
    EXPECT_EQ(DockFile(1), before[1]);
    EXPECT_EQ(Read("OS2\\DLL\\dock2.cfg.damaged2"), before[2].substr(0, 48));
}

TEST_F(Trays, ObjectsAreDraggedInAlongAndOut) {
    for (const char* name : {"A", "B", "C"}) Write("Work\\"s + name, "text");
    Start();
    Tell("ADDTRAY=Work,<WP_DRIVES>");
    // The folder opens in the upper left quarter of the screen, where the drags below start.
    // Ctrl+a makes the first one carry all three files.
    WinSetObjectData(WinQueryObject("C:\\Work"), "ICONVIEWPOS=0,50,50,50;OPEN=DEFAULT");
    Play({"await Work", "key Ctrl+a"});
    Drag({60, 95}, Button(0, 1), 1);
    ASSERT_EQ(Titles(1), (Words{"A", "B", "C", "Drives"}));

    const std::vector<HOBJECT> shadows = Shadows(1);
    const std::vector<uint32_t> row = RowPixels();
    // Drives goes between A and B, which gives the order 0, 3, 1, 2. The handles stay the same, so
    // moving a button makes no new shadow.
    Drag(Button(3), Button(1, 0), 2);
    EXPECT_EQ(Shadows(1), (std::vector{shadows[0], shadows[3], shadows[1], shadows[2]}));
    EXPECT_NE(RowPixels(), row);
    Drag(Button(1), Button(7), 2);
    EXPECT_EQ(RowPixels(), row);

    // Dropped on the desktop, the shadow of B itself moves there with its handle, and the file
    // stays in its folder.
    Drag(Button(1), {800, 300}, 2);
    EXPECT_EQ(Titles(1), (Words{"A", "C", "Drives"}));
    char path[64] = "";
    WinQueryObjectPath(shadows[1], path, sizeof path);
    EXPECT_STREQ(path, "C:\\Desktop\\B");
    EXPECT_TRUE(fs::exists(Host("Work\\B")));

    // The new object becomes button 3, behind A, C and Drives. The drop on it goes into the object
    // instead of adding a button to the tray.
    Tell("ADDTOTRAY=1,<WP_ASSISTANCE>");
    Click({400, 300});
    Drag({60, 95}, Button(3), 1);
    EXPECT_TRUE(fs::exists(Host("Desktop\\Help\\A")));
}

TEST_F(Trays, AllButtonsOfAFullTrayCanBeClickedAndDragged) {
    constexpr int kCount = 70; // three times as many as the tray can show as squares
    std::string setup = "ADDTRAY=Work";
    for (int i = 0; i < kCount; i++) {
        Write("Work\\" + std::to_string(i), "text");
        setup += ",C:\\Work\\" + std::to_string(i);
    }
    Start();
    ASSERT_TRUE(Tell(setup));
    const RECTL tray = Record(kIdFirstTray).rect;
    const int32_t length = tray.xRight - tray.xLeft - kSquare;
    // Finds the middle of a button when all 70 share the length. Multiplying before dividing keeps
    // rounding errors from adding up: with a length of 700, button 41 is at 83 * 700 / 140 = 415.
    const auto button = [&](int index) -> POINTL {
        return {tray.xLeft + 1 + (2 * index + 1) * length / (2 * kCount), kHeight - kSquare / 2};
    };
    for (const int index : {0, 41, kCount - 1}) {
        Play({"hold Ctrl"});
        Click(button(index));
        Play({"release Ctrl", "await " + std::to_string(index) + " - Properties", "key Esc"});
    }
    // After the first drop the row is 69, 0, 1 and so on up to 68. So the last button is now 68,
    // and the second drop puts it at index 41.
    for (const int index : {0, 41}) // drops the last button onto the left half of this one
        Drag(button(kCount - 1), {button(index).x - 2, button(index).y}, 2);
    const Words titles = Titles(1);
    EXPECT_EQ(std::pair(titles.at(0), titles.at(41)), std::pair(std::string("69"), std::string("68")));
    Click({tray.xRight - kSquare / 2, kHeight - kSquare / 2});
    EXPECT_EQ(Config().currentTray, 0u);
}

TEST_F(Trays, WhatCannotBeCopiedToAButtonIsNamedAndTheRestIsCopied) {
    Write("Work\\Folder\\file", "text");
    Write("Work\\Last", "text");
    mkfifo((Host("Work\\Folder") + "/pipe").c_str(), 0600);
    Start();
    Tell("ADDTRAY=Work,<WP_ASSISTANCE>");
    WinSetObjectData(WinQueryObject("C:\\Work"), "ICONVIEWPOS=0,50,50,50;OPEN=DEFAULT");
    Play({"await Work", "key Ctrl+a"});
    Press({60, 95}, 1);
    // Ctrl goes down only during the drag, where it asks for a copy instead of a move. That is why
    // Work\Last must still exist at the end.
    Play({"move 70 95", "move 500 500", "hold Ctrl", "move " + Place(Button(0))});
    Release(1);
    Play({"release Ctrl", "await These files could not be copied", "key Enter"});
    for (const char* copy : {"Desktop\\Help\\Folder\\file", "Desktop\\Help\\Last", "Work\\Last"})
        EXPECT_TRUE(fs::exists(Host(copy))) << copy;
}

TEST_F(Trays, AButtonGoesWithItsObjectButNotTheOtherWayRound) {
    StartWithWork();
    const std::vector<uint32_t> row = RowPixels();
    // The mouse button stays down on B while another thread deletes B. join() makes sure that the
    // release comes when the object is already gone.
    Press(Button(1), 1);
    std::thread([] { EXPECT_TRUE(WinDestroyObject(WinQueryObject("C:\\Work\\B"))); }).join();
    Release(1);
    EXPECT_NE(RowPixels(), row);
    EXPECT_EQ(Titles(1), (Words{"A", "C"}));

    Click(Button(0), 2);
    Keys({"d", "Alt+y"});
    EXPECT_EQ(Titles(1), Words{"C"});
    EXPECT_TRUE(fs::exists(Host("Work\\A")));

    fs::remove(Host("Work\\C")); // the desktop does not learn of this
    Click(Button(0));
    Click(Button(0), 2);
    Play({"key d", "await Delete this shadow of \"C\"?", "key Alt+y"});
    EXPECT_EQ(Titles(1), Words{});
}

TEST_F(Trays, WhatIsDeletedWhileNoDesktopRunsLeavesTheFileAndWhatIsAwayStays) {
    StartWithWork();
    std::vector<HOBJECT> shadows = Shadows(1);
    Stop();
    ASSERT_TRUE(WinDestroyObject(WinQueryObject("C:\\Work\\B")));
    platform::LeaveDesktop();
    // This move does not go through the desktop, so C counts as missing and not as deleted: its
    // shadow must stay while that of B goes.
    fs::rename(Host("Work\\C"), Host("Away"));
    Start();
    shadows.erase(shadows.begin() + 1);
    EXPECT_EQ(Shadows(1), shadows);
    fs::rename(Host("Away"), Host("Work\\C"));
    EXPECT_EQ(Titles(1), (Words{"A", "C"}));
}

TEST_F(Trays, AnObjectThatFaultsLeavesTheDesktopAlive) {
    StartWithWork();
    ASSERT_TRUE(WinRegisterObjectClass("Brittle", "sample_classes"));
    const HOBJECT object = WinCreateObject("Brittle", "Z", "OBJECTID=<Z>", "C:\\Work", CO_FAILIFEXISTS);
    Tell("ADDTRAY=Faults,<Z>,C:\\Work");
    WinOpenObject(WinQueryObject("<WP_DRIVES>"),
                  OPEN_DEFAULT); // if the shell crashed and started again, this window would be gone
    WinSetObjectData(object, "BREAK=YES");
    // The faulty object is opened in two ways: by its own button, and from the menu of the Work
    // folder, where Z sorts behind A, B and C and is therefore reached with End.
    Click(Button(0));
    Click(Button(1));
    Keys({"End", "Enter"});
    Play({"await Drives"});
    EXPECT_EQ(Titles(2), (Words{"Z", "Work"}));
}

// Runs without the fixture and so without a desktop. Each function must be the same entry under
// its ordinal and its name, and must give a fixed answer although no bar exists.
TEST(BarInterface, AnswersWithoutABar) {
    platform::Module* library = platform::LoadModule("TRAYBAR");
    const std::tuple<int, const char*, int> getters[] = {
        {36, "Position", kBarAtBottom}, {7, "AlwaysOnTop", 1},           {23, "IsDisplayAlways", 1},
        {24, "BubbleHelpEnabled", 1},   {1, "ConfirmLockupShutdown", 1}, {35, "IsEnabled", 0},
        {37, "LargeIcons", 0}};
    for (const auto& [ordinal, name, answer] : getters) {
        void* entry = platform::ModuleEntry(library, ordinal);
        ASSERT_TRUE(entry && entry == platform::ModuleEntry(library, name)) << name;
        EXPECT_EQ(reinterpret_cast<uint8_t (*)(void*)>(entry)(nullptr), answer) << name;
    }
}

TEST_F(Trays, AFolderButtonListsItsObjectsInOrder) {
    // Even numbers get a capital F, so f101 follows F100 only if the order ignores the case.
    for (int i = 100; i < 400; i++) Write("Many\\"s + (i % 2 ? "f" : "F") + std::to_string(i), "text");
    Write("Many\\zoo\\inner", "text");
    Write("Many\\aaa", "text");
    std::ofstream(Host("Many") + "/f398 – copy") << "text"; // the code page lacks the dash
    Start();
    WinSetObjectData(WinQueryObject("C:\\Many\\aaa"), "NOTVISIBLE=YES");
    Tell("ADDTRAY=Work,C:\\Many,<WP_TRAYDOCK>");
    // The menu opens with its first item chosen, the folder zoo. Two Downs pass F100 and reach
    // f101; if the hidden aaa were listed, they would end at F100. Right goes into zoo.
    const std::pair<Words, const char*> cases[] = {
        {{"Down", "Down"}, "f101"}, {{"End"}, "f399"}, {{"Right"}, "inner"}};
    for (const auto& [keys, title] : cases) {
        Click(Button(0));
        Keys(keys);
        // Ctrl is released before the object opens.
        Play({"hold Ctrl", "key Enter\nrelease Ctrl", "await "s + title + " - Properties", "key Esc"});
    }
    WinCreateObject("WPLaunchPad", "Pad", "", "C:\\Many", CO_FAILIFEXISTS);
    Click(Button(0));
    Play({"key End", "key Enter", "await Pad"});
    Click(Button(1));
    Play({"await OS/2 Dockline - Properties", "key Esc"});
}

TEST_F(Trays, TheTraysPageChangesThemAndUndoesAllOfIt) {
    StartWithWork();
    const Words before = AllDockFiles();
    Tell("ADDTOTRAY=1,<WP_DRIVES>"); // this change is not saved yet when the notebook opens
    OpenPage(2);
    Play({"key Alt+a", "await Add tray", "text New", "key Enter"});
    EXPECT_EQ(Name(2), "New");
    Play({"key Alt+r", "await Rename tray", "text Newer", "key Enter"});
    EXPECT_EQ(Name(2), "Newer");
    Keys({"Alt+l", "Alt+y"});
    EXPECT_FALSE(InUse(2));
    Keys({"Alt+f", "Enter"}); // the default answer is No
    EXPECT_TRUE(InUse(1));
    Keys({"Alt+f", "Alt+y"});
    EXPECT_FALSE(InUse(1));
    EXPECT_EQ(Titles(0).at(0), "Vellixa");
    Keys({"Alt+l", "Esc"}); // the only tray cannot be deleted
    EXPECT_TRUE(InUse(0));

    for (const Words& undo : {Words{"Alt+u"}, Words{"Alt+f", "Alt+y", "Esc"}}) {
        Keys(undo);
        EXPECT_EQ(Titles(1), (Words{"A", "B", "C", "Drives"}));
        EXPECT_EQ(Config().currentTray, 1u);
        Words after = AllDockFiles();
        // Tray 1 has gained Drives since `before` was taken, so its file is left out of the
        // comparison. The others must match byte for byte, down to the handles.
        after[1] = before[1];
        EXPECT_EQ(after, before);
    }
}

TEST_F(Trays, CancelLeavesAloneWhatTheTraysPageHasNotChanged) {
    StartWithWork();
    OpenPage(2);
    // The dialog is cancelled, so the page itself has changed nothing. The keyword then changes
    // tray 1 while the page is open, and Esc must not put the older state back over it.
    Play({"key Alt+a", "await Add tray", "key Esc"});
    Tell("ADDTOTRAY=1,<WP_DRIVES>");
    Keys({"Esc"});
    EXPECT_EQ(Titles(1), (Words{"A", "B", "C", "Drives"}));
}

TEST_F(Trays, TheShadowsOfADeletedTrayGoToo) {
    const auto objects = [] {
        return platform::desktop::Profile(HINI_USERPROFILE).Keys("PM_Abstract:Objects").size();
    };
    StartWithWork();
    const size_t before = objects();
    OpenPage(2);
    Keys({"Tab"});
    for (int i = 0; i < 3; i++) Keys({"Alt+f", "Alt+y"});
    EXPECT_GT(objects(), before); // the old shadows still exist, because Undo may need them
    Keys({"Ctrl+Tab", "Enter"});
    EXPECT_EQ(objects(), before - 3); // the shadows behind the three buttons of the deleted tray are gone
    EXPECT_EQ(Titles(0).at(0), "Vellixa");
}

TEST_F(Trays, WhatWasDraggedOutAfterUndoStaysWhenThePageIsClosed) {
    StartWithWork();
    const HOBJECT shadow = Shadows(1).at(0);
    OpenPage(2);
    Keys({"Alt+u"});
    // Undo could still claim this shadow for the tray. Once the user has dragged it out, closing
    // the page must neither fetch it back nor delete it.
    Drag(Button(0), {900, 300}, 2);
    Tell("OPEN=SETTINGS"); // brings the page to the front again
    Keys({"Esc"});
    char path[64] = "";
    WinQueryObjectPath(shadow, path, sizeof path);
    EXPECT_STREQ(path, "C:\\Desktop\\A");
}

// The files of the trays belong to the computer, but the shadows behind the buttons to the user's profiles.
TEST_F(Trays, OtherProfilesForATimeCostNoButton) {
    PRFPROFILE own, earlier = {"C:\\USER.INI", "C:\\SYSTEM.INI"};
    Start();
    Stop();
    PrfQueryProfile(&own);
    // The copies are made before the tray Work exists, so the earlier profiles know nothing of its
    // three shadows.
    fs::copy(Host("OS2\\OS2.INI"), Host("USER.INI"));
    fs::copy(Host("OS2\\OS2SYS.INI"), Host("SYSTEM.INI"));
    StartWithWork();
    const Words files = AllDockFiles();
    // Switches to the earlier profiles and back. The handles of Work lead to no shadow there, but
    // must stay in the files all the same.
    for (const PRFPROFILE& pair : {earlier, own}) {
        ASSERT_TRUE(PrfReset(&pair));
        Play({"await OS/2 Dockline"});
        EXPECT_EQ(AllDockFiles(), files);
    }
    EXPECT_EQ(Titles(1), (Words{"A", "B", "C"}));

    Words first = Titles(0);
    ASSERT_TRUE(PrfReset(&earlier));
    Play({"await OS/2 Dockline"});
    ASSERT_TRUE(Tell("ADDTOTRAY=1,<WP_DRIVES>;ADDTOTRAY=0,<WP_CONFIG>"));
    EXPECT_EQ(Titles(1), (Words{"", "", "", "Drives"}));
    ASSERT_TRUE(PrfReset(&own));
    Play({"await OS/2 Dockline"});
    // Now the button added under the earlier profiles is the one without a title. If its handle
    // were also in use in these profiles, the title of another object could appear.
    EXPECT_EQ(Titles(1), (Words{"A", "B", "C", ""}));
    first.push_back("");
    EXPECT_EQ(Titles(0), first);
}

TEST_F(Trays, TheOtherPagesSetOptionsAtOnce) {
    Start();
    const uint32_t before = Config().options.resourceMask;
    OpenPage(0);
    Keys({"Alt+o", "Alt+l", "Alt+c", "Alt+w"});
    BarOptions options = Config().options;
    EXPECT_EQ(
        std::tuple(options.position, options.iconSize, options.confirmLockupShutdown, options.displayAlways),
        std::tuple(kBarAtTop, kLargeIcons, false, false));
    Keys({"Alt+u"});
    options = Config().options;
    EXPECT_EQ(
        std::tuple(options.position, options.iconSize, options.confirmLockupShutdown, options.displayAlways),
        std::tuple(kBarAtBottom, kSmallIcons, true, true));

    // Bit n belongs to the monitor with the number n; the test of the gauge below meets the number
    // 26 once drive D is gone.
    constexpr uint32_t kDrives = 1 << 3 | 1 << 26;
    Keys({"Ctrl+Tab", "Alt+i"});
    EXPECT_EQ(Config().options.resourceMask, ~kDrives);
    // Monitor 2 is the processor. Monitor 1 is the battery, which some machines have.
    EXPECT_EQ(Record(kIdMonitor).data == 1 ? 2 : Record(kIdMonitor).data, 2u);
    Keys({"Alt+i", "Alt+s"});
    EXPECT_EQ(Config().options.resourceMask, ~kMonitorProcessor);
    Keys({"Alt+f"});
    EXPECT_EQ(Config().options.resourceMask, ~0u);
    // Esc returns to the mask from before the notebook was opened, not to the one that Alt+f has
    // set.
    Keys({"Alt+i", "Esc"});
    EXPECT_EQ(Config().options.resourceMask, before);
}

TEST_F(Trays, TheGaugeShowsTheUsedPartAndLeavesADriveThatIsGone) {
    Write("MACHINE.CFG", "drive D disk\nD size 4000\n");
    // 3000 of 4000 bytes fill three quarters of the drive. Cutting the file to 1000 leaves one
    // quarter, hence the ratio of 3; the tolerance allows for whole pixels.
    Write("disk\\file", std::string(3000, 'x'));
    Start();
    const POINTL middle = Middle(kIdMonitor);
    Click(middle);
    ASSERT_EQ(Record(kIdMonitor).data, 4u);
    const RECTL rect = Record(kIdMonitor).rect;
    const auto usedWidth = [&] { // in the lowest row of the gauge, which has no text
        constexpr uint32_t kUsed = 0x2F6FBA;
        return double(
            std::ranges::count(Pixels({rect.xLeft, kHeight - 5}, {rect.xRight - rect.xLeft, 1}), kUsed));
    };
    const double threeQuarters = usedWidth();
    fs::resize_file(Host("disk\\file"), 1000);
    while (usedWidth() == threeQuarters) std::this_thread::yield();
    EXPECT_NEAR(threeQuarters / usedWidth(), 3, 0.2);
    fs::remove_all(Host("disk"));
    while (Record(kIdMonitor).data == 4) std::this_thread::yield();
    EXPECT_EQ(Record(kIdMonitor).data, 26u);
}

TEST_F(Trays, TheClockKeepsItsModeAndItsStopwatchRuns) {
    Start();
    const POINTL clock = Middle(kIdClock), timer = {Record(kIdClock).rect.xLeft + kSquare / 2, clock.y};
    Click(clock), Click(clock);
    const auto face = [&] { return Pixels({timer.x - kSquare / 2, kHeight - kSquare}, {80, kSquare}); };
    const std::vector<uint32_t> dashes = face();
    // Enter takes the first item, which starts the stopwatch. The dashes give way to digits only
    // after a full second.
    Click(timer), Keys({"Enter"});
    while (face() == dashes) std::this_thread::yield();
    Click(timer), Keys({"Enter"});
    Click(timer), Keys({"End", "Enter"});
    while (face() != dashes) std::this_thread::yield();
    Stop();
    Start();
    EXPECT_EQ(face(), dashes);
}

TEST_F(Trays, ChoosingTheWindowInFrontPutsTheOthersAway) {
    Start();
    const auto left = [&] { return Pixels({300, 600}, {1, 1}); };
    const std::vector<uint32_t> uncovered = left();
    WinSetObjectData(WinQueryObject("<WP_CONFIG>"), "ICONVIEWPOS=10,10,30,40;OPEN=DEFAULT");
    WinSetObjectData(WinQueryObject("<WP_DRIVES>"), "ICONVIEWPOS=60,10,30,40;OPEN=DEFAULT");
    Play({"idle"}); // until both windows have been painted
    EXPECT_NE(left(), uncovered);
    Click(Middle(kIdWindowList)); // the menu lists the bar first, and then the windows from front to back
    // Drives was opened last and is in front, so the first Down reaches it, and choosing it hides
    // the window on the left. End reaches that hidden window, and choosing it brings it back.
    Keys({"Down", "Enter"});
    EXPECT_EQ(left(), uncovered);
    Click(Middle(kIdWindowList));
    Keys({"End", "Enter"});
    EXPECT_NE(left(), uncovered);
}

// Shows a window and handles messages until it is killed. Leaving the loop would be a normal end,
// which the test tells apart by TC_KILLPROCESS.
const Role& victim = Role::Define("victim", [] {
    unsetenv("PM_SCREEN"), unsetenv("PM_SESSION");
    WinInitialize(), WinCreateMsgQueue();
    WinOpenObject(WinQueryObject("<WP_DRIVES>"), OPEN_DEFAULT);
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    return 0;
});

TEST_F(Trays, AProcessIsKilledOnlyAfterTheQuestion) {
    Start("KILLFEATUREENABLED= KILLCONFIRMDISABLED=");
    const POINTL button = Middle(kIdWindowList);
    const PID process = victim.Start();
    Play({"await Drives"});
    for (const char* answer : {"Alt+n", "Alt+y"}) {
        RESULTCODES result;
        // In the second round this proves that the answer Alt+n has left the process alive.
        ASSERT_EQ(DosWaitChild(process, false, &result), ERROR_CHILD_NOT_COMPLETE);
        Play({"hold Ctrl"}), Click(button), Play({"release Ctrl"});
        // The menu has the order of DosQuerySysState, so the index of the process is the number of
        // Downs; index 0 needs none.
        std::vector<ProcessInfo> all;
        DosQuerySysState(&all);
        Keys(Words(std::ranges::find(all, process, &ProcessInfo::id) - all.begin(), "Down"));
        Keys({"Enter", answer});
    }
    EXPECT_EQ(Role::Finish(process).codeTerminate, TC_KILLPROCESS);
}

} // namespace
} // namespace traybar
