// Tests how the viewer starts with a command line. The tests in launcher/ run the complete program.
#include "shell/entry.h"

#include "platform/control/files/drives.h"
#include "platform/control/memory.h"
#include "platform/spooler/test_spooler.h"
#include "platform/windows/message.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "shell/frames.h"
#include "shell/preferences_file.h"
#include "shell/test_viewer.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"

#include <algorithm>
#include <filesystem>
#include <thread>

namespace {

class Start : public UnstartedViewerTest {
protected:
    // The page's content sets a red fill color and fills the square from (0, 0) to (200, 200).
    // ShowsRed depends on this, because it looks at one pixel in the middle of the page view.
    std::string RedFile(const std::string& name) {
        return Write(name, FileText(Pages({"1 0 0 rg 0 0 200 200 re f"})));
    }
    // Idle must run in the loop, because this thread also does the viewer's idle work. The yield
    // lets other threads go on in between.
    void FinishPrinting() {
        while (UIAppIsPrinting()) {
            std::this_thread::yield();
            Idle();
        }
    }
    static bool ShowsRed() { return Pixel(Middle(ViewOfType("UIPageView"))) == 0xFF0000; }
    // Must be called before Launch, because OpenNothing decides about the dialog during the start.
    static void AskForOpenDialog() {
        const uint8_t skip[2] = {};
        UILPrefSetData("SkipOpenDialog", skip, sizeof skip);
    }
};

TEST_F(Start, WithoutAFileAnEmptyFrameFillsTheScreen) {
    Launch("");
    EXPECT_EQ(Title(), "Vellixa");
    EXPECT_EQ(Bounds(Frame()), (UIRect32{0, 0, 1024, 768}));
    EXPECT_EQ(Pixel({500, 400}), 0xCCCCCCu);
    EXPECT_FALSE(Dialog()); // the start-up screen has closed, too
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Start, TheOpenDialogComesIfItIsWantedAndTakesPathsOfTheHost) {
    AskForOpenDialog();
    Launch("/s");
    ASSERT_TRUE(Dialog());
    Type(RedFile("a.pdf"));
    Key("Enter");
    EXPECT_EQ(Title(), "Vellixa - a.pdf");
    // The file has not left the empty frame of the start beside its own.
    EXPECT_EQ(UILCountFrames(), 1);
}

TEST_F(Start, SwitchesKeepFrameAndDialogAway) {
    AskForOpenDialog();
    Launch("/s /o /h");
    EXPECT_TRUE(Running());
    // The frame exists although it is hidden. Without a frame, the message loop would end.
    EXPECT_FALSE(WinIsWindowVisible(Frame()));
    EXPECT_FALSE(Dialog());
}

TEST_F(Start, PathsOfTheHostSurviveTheSwitches) {
    std::filesystem::create_directories(folder + "/home/some docs/p");
    RedFile("home/some docs/p/報告 \"1\".pdf");
    // Within the outer quotes, each doubled quote stands for one quote of the file's name. The
    // path also has parts such as "/home" and "/p", which begin like the switches /h and /p but
    // must stay in the path.
    Launch("/s /d \"" + folder + "/home/some docs/p/報告 \"\"1\"\".pdf\"");
    EXPECT_TRUE(TakeAlerts().empty());
    EXPECT_TRUE(ShowsRed());
}

TEST_F(Start, LaterCommandLinesAreReadAsTheShellReadsThem) {
    Launch();
    for (const char* name : {"ab.pdf", "a b.pdf"}) RedFile(name);
    const std::string path = platform::DrivePath(folder) + "\\";
    // Without quotes, "a b.pdf" becomes "ab.pdf", and in "a/hb.pdf" the part "/h" is taken out as
    // a switch, which leaves "ab.pdf" too. Within quotes, the blank stays.
    const std::pair<std::string, const char*> cases[] = {
        {"/s " + path + "ab.pdf", "ab.pdf"},    {path + "a b.pdf", "ab.pdf"}, // the blanks are removed
        {"\"" + path + "a b.pdf\"", "a b.pdf"}, {"/s /o /D \"" + path + "a b.pdf\"", "a b.pdf"},
        {path + "a/hb.pdf", "ab.pdf"},
    };
    for (const auto& [arguments, name] : cases) {
        EXPECT_EQ(UILInit(arguments.c_str()), 1) << arguments;
        EXPECT_EQ(Title(), std::string("Vellixa - ") + name) << arguments;
    }
    // One frame comes from Launch, one from "ab.pdf" and one from "a b.pdf". For the other three
    // command lines, UILOpenFromCommandLine creates a frame, finds that it got no document, and
    // destroys it.
    EXPECT_EQ(UILCountFrames(), 3); // a file that is open already gets no second frame
}

TEST_F(Start, AMissingFileLeavesAFrameToGoOnWith) {
    Launch("/s " + folder + "/" + std::string(600, 'x') + ".pdf");
    EXPECT_NE(AlertText(), "");
    Key("Enter");
    // UILOpenFromCommandLine has hidden the only frame after the failure. OpenFile shows it again,
    // because the file cannot be accessed.
    EXPECT_TRUE(WinIsWindowVisible(Frame()));
    OpenFile(RedFile("a.pdf"));
    EXPECT_TRUE(ShowsRed());
}

TEST_F(Start, AFileThatIsNoDocumentEndsTheViewer) {
    Launch("/s " + Write("empty.pdf", ""));
    EXPECT_NE(AlertText(), "");
    Key("Enter");
    // Unlike a missing file, this one can be read, so IsAccessible is true and UILInit returns 0.
    EXPECT_FALSE(Running());
    EXPECT_EQ(Quit(), 3);
}

TEST_F(Start, AFileThatIsNoDocumentLeavesNoHiddenFrameBesideTheNext) {
    Launch("/s " + Write("empty.pdf", "") + " " + RedFile("a.pdf"));
    Key("Enter");
    EXPECT_TRUE(ShowsRed());
    // The viewer ends when its last frame is destroyed. A hidden frame left over from empty.pdf
    // would keep it running here.
    Key("F3");
    EXPECT_FALSE(Running());
}

TEST_F(Start, APrinterThatIsNotThereIsNamedAndTheViewerEnds) {
    // The two \xFF characters enclose the printer's name. It contains a blank and "/h", which
    // would otherwise be read as a separator and a switch.
    Launch("/s /p \xFFRoom 2/hall\xFF \"" + RedFile("a b.pdf") + "\"");
    EXPECT_NE(AlertText().find("Room 2/hall"), std::string::npos) << AlertText();
    // A frame for printing is a child of HWND_OBJECT, so it stays invisible even while its message
    // is shown.
    EXPECT_FALSE(WinIsWindowVisible(Frame()));
    Key("Enter");
    EXPECT_FALSE(Running());
    EXPECT_EQ(Quit(), 3);
}

TEST_F(Start, AFileThatIsOnlyPrintedIsNamedAndAsksNothingMore) {
    const std::string page = "foo 1 0 0 rg 0 0 200 200 re f";
    // The three characters after "%PDF-" are replaced, so the file declares version 1.4. The word
    // "foo" is no PDF operator, which gives the viewer something to report after printing.
    Launch("/s /p " + Write("new.pdf", FileText(Pages({page})).replace(5, 3, "1.4")));
    FinishPrinting();
    EXPECT_TRUE(AlertText().starts_with("\"new.pdf\"\n\n")) << AlertText();
    Key("Enter");
    // A second message or question would still be open now and keep the viewer running. Its text
    // then appears in the failure.
    EXPECT_FALSE(Running()) << AlertText();
}

TEST_F(Start, AShutdownWaitsUntilAllFilesArePrinted) {
    Launch("/s /p " + Write("foo.pdf", FileText(Pages({"foo"}))) + " " + RedFile("a.pdf"));
    FinishPrinting();
    WinShutdownSystem();
    Idle();
    Key("Enter"); // closes the message about the first file
    FinishPrinting();
    EXPECT_FALSE(Running());
    // The shutdown came while the message about the first file was open. The second file must be
    // printed all the same.
    EXPECT_EQ(PrintedFiles().size(), 2u);
}

TEST_F(Start, AShutdownClosesNoMessageAboutALaterFile) {
    Launch("/s /p \xFFRoom 2\xFF " + RedFile("a.pdf") + " " + RedFile("b.pdf"));
    WinShutdownSystem(); // closes the message about the first file, which the user has seen
    Idle();
    EXPECT_EQ(TakeAlerts().size(), 2u);
    // The second message is still open, although the shutdown closed the first.
    EXPECT_NE(AlertText(), "");
    Key("Enter");
    EXPECT_FALSE(Running());
}

TEST_F(Start, AShutdownWaitsUntilItIsReadWhyAFileIsNotPrinted) {
    Launch("/s /p " + Write("empty.pdf", ""));
    const std::string message = AlertText();
    EXPECT_NE(message, "");
    WinShutdownSystem();
    Idle();
    // The shutdown has closed the message. OpenToPrint then sees that no document opened and that
    // a shutdown is waiting, so it opens the file again, and the same message returns.
    EXPECT_EQ(AlertText(), message);
    Key("Enter");
    EXPECT_FALSE(Running());
}

// The viewer has no visible window, as when it shows documents only in a browser.
TEST_F(Start, AnInstallerCanEndTheViewerAfterAShutdownThatTheUserHasTakenBack) {
    Launch("/s /o /h missing.pdf");
    EXPECT_NE(AlertText(), ""); // its message loop gets the WM_QUIT first
    // With false, this drops only the WM_QUIT of the present shutdown. The queue still accepts
    // later ones.
    WinCancelShutdown(HMQ(WinQueryWindowULong(Frame(), QWL_HMQ)), false);
    // The start creates a view window directly below HWND_OBJECT, where it can be found even if no
    // frame is visible.
    const std::vector<HWND> objects = platform::ChildWindows(HWND_OBJECT);
    const auto isView = [](HWND window) {
        char name[20] = "";
        return WinQueryClassName(window, name, sizeof name) && name == std::string_view("UIL_UIView");
    };
    const auto view = std::ranges::find_if(objects, isView);
    ASSERT_NE(view, objects.end());
    WinPostMsg(*view, WM_QUIT, QUIT_PROGRAM, 0);
    Idle();
    EXPECT_FALSE(Running());
}

TEST_F(Start, AnInstallerCanEndTheViewerWhileAFileIsPrinted) {
    Launch("/s /o /h");
    const HMQ queue = HMQ(WinQueryWindowULong(Frame(), QWL_HMQ));
    WinCancelShutdown(queue, false);
    const std::string command = "/p " + platform::DrivePath(RedFile("a.pdf"));
    // The class name is needed, because plain `Start` means this fixture here and not the
    // inherited function.
    TestViewer::Start([&] { UILInit(command.c_str()); });
    // PrintFile holds this message back and posts it again after the job, so the file is printed
    // completely before the viewer ends.
    WinPostQueueMsg(queue, WM_QUIT, QUIT_PROGRAM, 0);
    FinishPrinting();
    EXPECT_FALSE(Running());
    EXPECT_EQ(PrintedFiles().size(), 1u);
}

TEST_F(Start, APrintersNameComesThroughWhole) {
    const std::string name = "\"Hall\" /h \xFF 2";
    // The outer quotes hold the argument together, and the doubled ones stand for single quotes.
    // The \xFF between "/h" and "2" belongs to the name, so the name ends only at the last \xFF.
    Launch("/p \"\xFF\"\"Hall\"\" /h \xFF 2\xFF\" " + RedFile("a.pdf"));
    EXPECT_NE(AlertText().find(name), std::string::npos) << AlertText();
}

TEST_F(Start, NothingOpensWhilePrinting) {
    Launch();
    UIAppBeginPrinting();
    // RunCommandLine raises an error before it looks at the file, so no frame is added.
    EXPECT_EQ(UILInit(platform::DrivePath(RedFile("a.pdf")).c_str()), 0);
    Play("close");
    UIAppEndPrinting();
    EXPECT_EQ(TakeAlerts().size(), 1u);
    EXPECT_EQ(UIAppGetNumDocs(), 0);
    EXPECT_EQ(UILCountFrames(), 1);
}

TEST_F(Start, TheImageCacheFollowsTheMemoryThatIsLeft) {
    const uint8_t off = 0, on = 1;
    UILPrefSetData("EnableImageCache", &off, 1);
    EXPECT_EQ(UILImageCacheBytes(), 0);
    UILPrefSetData("EnableImageCache", &on, 1);
    // With 0x380000 bytes left, the first 0x180000 give 0x180000 - 0xA0000 = 0xE0000, and a
    // quarter of the other 0x200000 adds 0x80000, which makes 0x160000. With 0xF00000 the sum is
    // 0x440000, which is cut to 0x400000. One byte less than 0xC0000 gives no cache.
    for (auto [left, cache] : {std::pair{0xBFFFF, 0},
                               {0xC0000, 0x20000},
                               {0x180000, 0xE0000},
                               {0x380000, 0x160000},
                               {0xF00000, 0x400000}}) {
        // The budget includes the memory in use, so this is added to leave exactly `left` bytes.
        platform::SetMemoryBudget(platform::MemoryUsed() + uint64_t(left));
        EXPECT_EQ(UILImageCacheBytes(), cache) << left;
    }
}

TEST_F(Start, AHostCanPassCommandsOn) {
    Launch();
    OpenFile(RedFile("a.pdf"));
    const RTWord close = UIMenuItemGetServerData(
        UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), "Close")).get());
    // The first message has the right number but is no WM_COMMAND. The second is a WM_COMMAND
    // whose number belongs to no menu item.
    for (const QMSG& message : {QMSG{0, WM_CHAR, close}, QMSG{0, WM_COMMAND, 5999}})
        EXPECT_EQ(UILHandleMessage(&message), 0);
    const QMSG command = {0, WM_COMMAND, close};
    EXPECT_EQ(UILHandleMessage(&command), 1);
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(Start, ADocumentOpensInsideAWindowOfTheHostAndGoesWithIt) {
    Launch();
    WinRegisterClass("Outside", WinDefWindowProc, 0, 0);
    const HWND outside =
        WinCreateWindow(HWND_DESKTOP, "Outside", "", WS_VISIBLE, 100, 100, 500, 400, 0, HWND_TOP, 0);
    // The variable passes the host's window in and gets the new frame back.
    HWND frame = outside;
    ASSERT_TRUE(UILOpenInWindow(platform::DrivePath(RedFile("a.pdf")).c_str(), &frame));
    Idle();
    EXPECT_EQ(WinQueryWindow(frame, QW_PARENT), outside);
    EXPECT_EQ(Bounds(frame), Bounds(outside));
    EXPECT_TRUE(ShowsRed());
    WinDestroyWindow(outside);
    // The frame is destroyed with its parent, and Forget then closes the document. The frame that
    // remains is the one from Launch.
    EXPECT_EQ(UIAppGetNumDocs(), 0);
    EXPECT_EQ(UILCountFrames(), 1);
}

} // namespace
