// Tests the desktop as its user works with it: with keys and the pointer.
#include "platform/desktop/test_desktop.h"

#include "platform/control/modules/modules.h"
#include "platform/desktop/foreign_objects.h"
#include "platform/desktop/reset.h"
#include "platform/profile/profile.h"
#include "platform/spooler/printer.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"

#include <csignal>
#include <sys/resource.h>

namespace fs = std::filesystem;

namespace {

// Adds the steps that many tests share to the fixture. Paths given to Exists and Object are
// relative to the desktop's folder. Exists looks at the file system of the host, while Object asks
// the running desktop for the handle, so a test can check both sides separately.
class Desktop : public DesktopFixture {
protected:
    // In pixels from the upper left corner. On a screen of 1024 by 768, windows made by Open end
    // at y = 384, so this point lies just below them and a click here still reaches the desktop.
    static constexpr POINTL kBackground = {950, 400};

    static HOBJECT Create(const char* className, const char* title, const std::string& setup = "",
                          const char* location = "<WP_DESKTOP>") {
        // If the object exists, the flag changes its settings instead of failing or making a
        // second one. Tests use this to open a folder that Write has made on the host, or to open
        // the same folder again with another view.
        return WinCreateObject(className, title, setup.c_str(), location, CO_UPDATEIFEXISTS);
    }
    static bool Exists(const std::string& path) { return fs::exists(Host("Desktop\\" + path)); }
    static HOBJECT Object(const std::string& path) {
        return WinQueryObject(("C:\\Desktop\\" + path).c_str());
    }
    // Alt+y is needed because Enter would choose "No". Many tests call this to find out which
    // window has the keys and what is selected in it, and then look at which file is gone.
    void DeleteSelection() { Keys({"Delete", "Alt+y"}); }

    // Gives a folder the settings in `setup`, which can open it, and waits for its window. The window is as
    // wide as the screen and covers its upper half.
    void Open(const char* title, const std::string& setup) {
        // The numbers are left, bottom, width and height in percent, counted from the lower left
        // corner. A bottom of 50 with a height of 50 thus gives the upper half. The settings in
        // `setup` come last, so the position is known by the time they open the window.
        ASSERT_TRUE(Create("WPFolder", title, "ICONVIEWPOS=0,50,100,50;" + setup));
        Play({std::string("await ") + title});
    }
};

// Works with letters that select the object whose name starts with them, so each step depends on
// the window that has the keys at that moment. The names keep, old and inner start with different
// letters for this reason.
TEST_F(Desktop, MakesRenamesOpensAndDeletesFolders) {
    for (const char* name : {"Work\\keep", "Work\\old", "Work\\inner\\deep"})
        Write(std::string("Desktop\\") + name, "text");
    Start();
    Click(kBackground, 2);
    Play({"key f", "await Folder - Properties", "text Letters", "key Enter"});
    EXPECT_TRUE(fs::is_directory(Host("Desktop\\Letters")));
    Click(kBackground);
    // Enter answers the question about keep with its default. The window of Work must then have
    // the keys again, or the letter o would not select old for the next deletion.
    Play({"key w", "key Enter", "await Work", "key k", "key Delete", "key Enter", "key o"});
    DeleteSelection();
    EXPECT_TRUE(Exists("Work\\keep")); // Enter chooses "No"
    EXPECT_FALSE(Exists("Work\\old"));

    // The menu of a folder in its own window has no item that deletes the folder.
    Play({"key i", "key Enter", "await inner"});
    // If d did choose a deletion, Alt+y would confirm it and the check below would fail. Esc
    // closes the menu that is still open.
    Keys({"Shift+F10", "d", "Alt+y", "Esc"});
    EXPECT_TRUE(Exists("Work\\inner"));

    // Backspace leads to the folder above, where the inner folder is selected.
    Play({"key Backspace"});
    DeleteSelection();
    EXPECT_FALSE(Exists("Work\\inner"));
}

// The question names a folder by its title, but the answer must count only for the folder that was
// there when it was asked. While the question is open, the test renames this folder and puts
// another one in its place.
TEST_F(Desktop, AConfirmedDeletionLeavesAFolderThatHasTakenTheNameMeanwhile) {
    Write("Desktop\\Letters\\old", "text");
    Start();
    Click(kBackground);
    Play({"key l", "key Delete", "await Delete the folder"});
    fs::rename(Host("Desktop\\Letters"), Host("Desktop\\Archive"));
    Write("Desktop\\Letters\\new", "text");
    // The first "yes" deletes nothing. It leads to a new question, because the name now belongs to
    // another folder.
    Play({"key Alt+y", "await Delete the folder"});
    EXPECT_TRUE(Exists("Letters\\new") && Exists("Archive\\old"));
    // This answer belongs to the second question, so the new folder goes, and the renamed one
    // stays under its new name.
    Keys({"Alt+y"});
    EXPECT_FALSE(Exists("Letters"));
    EXPECT_TRUE(Exists("Archive\\old"));
}

// Links holds two links of the host and one shadow, all of which lead to Letters. The questions
// must speak of links, and deleting them must not touch the file behind them.
TEST_F(Desktop, QuestionsAboutLinksDoNotSpeakOfFilesThatStay) {
    Write("Desktop\\Letters\\old", "text");
    fs::create_directories(Host("Desktop\\Links"));
    for (const char* name : {"/One", "/Two"})
        fs::create_directory_symlink("../Letters", Host("Desktop\\Links") + name);
    Start();
    ASSERT_TRUE(Create("WPShadow", "", "SHADOWID=C:\\Desktop\\Letters", "C:\\Desktop\\Links"));
    Open("Links", "OPEN=ICON");
    // Counts the entries on the host. The shadow is not among them, so the count begins at 2
    // although the window shows three objects.
    const auto left = [] { return std::distance(fs::directory_iterator(Host("Desktop\\Links")), {}); };
    for (const std::string answer : {"n", "y"}) {
        Play({"key o", "key Delete", "await Delete the link \"One\"?", "key Alt+" + answer, "idle"});
        EXPECT_EQ(left(), answer == "n" ? 2 : 1);
    }
    // Two and the shadow are left, hence "2 links" in the question but only one entry on the host.
    // After "y" both are gone, and the count is 0.
    for (const std::string answer : {"n", "y"}) {
        Play({"key Ctrl+a", "key Delete", "await Delete these 2 links?", "key Alt+" + answer, "idle"});
        EXPECT_EQ(left(), answer == "n" ? 1 : 0);
    }
    EXPECT_TRUE(Exists("Letters\\old"));
}

// A program that creates a new folder with the name of one that is still being moved to another drive, as
// soon as this name is free.
const Role& namesake = Role::Define("namesake", [] {
    const fs::path arrived = std::string(getenv("ARRIVED")), old = RunningDesktop::Host("Desktop\\Work");
    // Talks to the desktop once before the wait, so that the request that matters does not also
    // have to make the first contact.
    WinQueryObject("<WP_DESKTOP>");
    while (!fs::exists(arrived) || fs::exists(old)) std::this_thread::yield();
    const HOBJECT made =
        WinCreateObject("WPFolder", "Work", "OBJECTID=<NEW>", "<WP_DESKTOP>", CO_FAILIFEXISTS);
    // Exits with 0 only if both objects were made. The second one also shows that the identifier
    // <NEW> already leads to a usable folder.
    return int(!made || !WinCreateObject("WPProgram", "New", "", "<NEW>", CO_FAILIFEXISTS));
});

// A move to another file system cannot be a simple renaming: the files are copied, and then the
// original is removed. As soon as the original's name is free, another program takes it. The
// desktop must keep the two folders and their handles apart.
TEST_F(Desktop, AFolderCanGetTheNameOfOneThatIsStillBeingMoved) {
    // /dev/shm is in memory and thus on another file system than the data folder. The process
    // number keeps test runs that overlap apart.
    const fs::path memory = "/dev/shm/vellixa" + std::to_string(getpid());
    const std::string drive = platform::DrivePath(memory.string());
    // Must be set before the role starts, because the new process gets its environment then.
    setenv("ARRIVED", (memory / "Work").c_str(), 1);
    fs::create_directory(memory);
    Write("Desktop\\Work\\only copy", "text");
    // The many folders make the move last long enough for the other program to act while it is
    // still going on.
    for (int i = 0; i < 500; i++) fs::create_directory(Host("Desktop\\Work") + '/' + std::to_string(i));
    Start();
    const HOBJECT moved = Object("Work");
    const PID process = namesake.Start();
    EXPECT_TRUE(WinMoveObject(moved, WinQueryObject(drive.c_str())));
    EXPECT_EQ(Role::Finish(process).codeResult, 0u);
    // The handle follows the folder to its new drive, while the old path now leads to the folder
    // with the identifier <NEW>.
    EXPECT_EQ(WinQueryObject((drive + "\\Work").c_str()), moved);
    char path[260] = "";
    EXPECT_TRUE(WinQueryObjectPath(WinQueryObject("<NEW>"), path, sizeof path));
    EXPECT_EQ(std::string(path), "C:\\Desktop\\Work");
    // Deleting the new folder must not reach the moved one, whose file is checked next.
    EXPECT_TRUE(WinDestroyObject(WinQueryObject("<NEW>")));
    EXPECT_TRUE(fs::exists(memory / "Work/only copy"));
    fs::remove_all(memory);
}

// A program that saves a file in a folder that is being moved, so that the move fails and the original gets
// its name back. Before that, the program sends a request while the original is missing.
const Role& saver = Role::Define("saver", [] {
    const fs::path target = std::string(getenv("TARGET")), old = RunningDesktop::Host("Desktop\\Work");
    WinQueryObject("<WP_DESKTOP>");
    while (fs::is_empty(target)) std::this_thread::yield();
    // Takes whatever entry appears first in the target, so the name of the unfinished copy does
    // not matter.
    const fs::path copy = fs::directory_iterator(target)->path();
    while (!fs::exists(copy / "1")) std::this_thread::yield();
    // Written into the original after the copying has begun. The program then waits until the
    // original's name disappears and sends its request in exactly that interval.
    std::ofstream(old / "0/letter") << "text";
    while (fs::exists(old)) std::this_thread::yield();
    return int(!WinCreateObject("WPFolder", "Other", "", "<WP_DESKTOP>", CO_FAILIFEXISTS));
});

// After a refused move, everything that was tied to the folder must be as before: its handle, its
// open window, and the program object in it, which has no file of its own to be found by.
TEST_F(Desktop, AFolderWhoseMoveIsRefusedKeepsItsWindowAndItsPrograms) {
    const fs::path memory = "/dev/shm/vellixa" + std::to_string(getpid());
    const std::string drive = platform::DrivePath(memory.string());
    setenv("TARGET", memory.c_str(), 1);
    fs::create_directory(memory);
    // With 2000 folders the copy takes long enough for the other program to find it unfinished and
    // to save its file.
    for (int i = 0; i < 2000; i++) fs::create_directories(Host("Desktop\\Work") + '/' + std::to_string(i));
    Start();
    const HOBJECT folder = Object("Work");
    // The program and the window must exist before the move starts, since the test is about
    // whether they survive it.
    ASSERT_TRUE(Create("WPProgram", "Tool", "OBJECTID=<TOOL>", "C:\\Desktop\\Work"));
    ASSERT_TRUE(WinOpenObject(folder, OPEN_DEFAULT));
    Play({"await Work"});
    const PID process = saver.Start();
    EXPECT_FALSE(WinMoveObject(folder, WinQueryObject(drive.c_str())));
    EXPECT_EQ(Role::Finish(process).codeResult, 0u);
    // A copy named Work has stayed on the other drive. It is destroyed through the desktop, and
    // the original must still answer to its old handle afterwards.
    EXPECT_TRUE(WinDestroyObject(WinQueryObject((drive + "\\Work").c_str())));
    EXPECT_EQ(Object("Work"), folder);
    EXPECT_TRUE(WinQueryObject("<TOOL>"));
    Play({"await Work"}); // the window is still open
    fs::remove_all(memory);
}

TEST_F(Desktop, TheQuestionBeforeADeletionMentionsShadowsInOtherFolders) {
    Write("Desktop\\Letters\\old", "text");
    Start();
    // This shadow lies in the folder that is to be deleted, so it would go with the file. The
    // first question therefore looks like any other.
    ASSERT_TRUE(WinCreateShadow(Object("Letters\\old"), Object("Letters")));
    Click(kBackground);
    Play({"key l", "key Delete", "await Delete the folder", "key Esc"});
    // A shadow on the desktop would be left without its original, so now the question has the
    // additional sentence. The last step checks the same for the file itself, selected together
    // with the shadow beside it.
    ASSERT_TRUE(WinCreateShadow(Object("Letters\\old"), WinQueryObject("<WP_DESKTOP>")));
    Play({"key Delete", "await Other places only have shadows", "key Esc"});
    Play({"key Enter", "await Letters", "key Ctrl+a", "key Delete", "await Other places only have shadows"});
}

// Goes through the ways to drag: with Ctrl, without it, with Ctrl pressed only during the drag,
// and from a template. The host's files show what each has done.
TEST_F(Desktop, DraggingMovesAndWithCtrlCopies) {
    for (const char* name : {"A\\inside", "B1", "B2"}) Write(std::string("Desktop\\") + name, "text");
    Start();
    const POINTL folder = PutAt(Object("A"), 80, 80), first = PutAt(Object("B1"), 80, 60),
                 second = PutAt(Object("B2"), 80, 40);
    Click(first); // selects B1, which must not be dragged along
    Play({"hold Ctrl"});
    // B2 is dragged while B1 is selected. Only the object under the pointer may be copied.
    Drag(second, folder);
    Play({"release Ctrl"});
    EXPECT_FALSE(Exists("A\\B1"));
    Drag(first, folder);
    EXPECT_TRUE(Exists("A\\B1") && Exists("A\\B2") && Exists("B2"));
    EXPECT_FALSE(Exists("B1"));

    // These actions are faster than the desktop can follow. What counts is the state at the release of the
    // button.
    Press(second, 1);
    Play({"move " + Place({second.x + 5, second.y}) + "\nhold Ctrl\nmove " + Place(folder) +
          "\nup 1\nrelease Ctrl\nmove 500 500"});
    // A already has a B2 from the first drag, so the copy gets a number. The copy also shows that
    // Ctrl counted, although it was pressed after the drag had begun and released after the
    // button.
    EXPECT_TRUE(Exists("A\\B2 2") && Exists("B2"));

    // A template stays where it is when it is dragged, and the target gets a new object with its
    // name.
    Drag(PutAt(Create("WPFolder", "Pattern", "TEMPLATE=YES"), 60, 80), folder);
    EXPECT_TRUE(Exists("Pattern") && Exists("A\\Pattern"));

    // Positions for PutAt are in percent from the lower left corner. On a screen of 1024 by 768, A
    // at 80, 80 is near x = 819, y = 154, and B2 at 80, 40 near y = 461. Both are inside the
    // lasso, while Pattern at x = 60 percent, or 614, is not.
    Drag({1000, 50}, {800, 500}); // a lasso around A and B2
    DeleteSelection();
    EXPECT_TRUE(!Exists("A") && !Exists("B2") && Exists("Pattern"));
}

TEST_F(Desktop, ADocumentThatIsDroppedOnAShadowMeetsTheProgramItself) {
    Start();
    ASSERT_TRUE(WinRegisterObjectClass("Note", "sample_classes"));
    Write("Desktop\\A.NOTE", "text");
    const HOBJECT program = Create("WPProgram", "Editor", "EXENAME=C:\\E.EXE"),
                  shadow = WinCreateShadow(program, WinQueryObject("<WP_DESKTOP>"));
    // Only the shadow is put at this place. The drop can thus reach the program only if the shadow
    // passes it on.
    const POINTL place = PutAt(shadow, 80, 80);
    Drag(PutAt(Object("A.NOTE"), 80, 40), place);
    EXPECT_TRUE(Exists("Taken.NOTE"));
}

// While one file is being copied and another is waiting, the desktop must answer requests, refuse
// to delete either of them, survive a "No" at the shutdown, and take back the unfinished copy when
// the user cancels.
TEST_F(Desktop, WorksWhileItCopiesAndCancels) {
    constexpr uintmax_t kHuge = 20'000'000'000; // a sparse file, which takes no room before it is copied
    Write("Desktop\\A\\inside", "text");
    Write("Huge", "");
    Write("Desktop\\C", "text");
    fs::resize_file(Host("Huge"), kHuge);
    fs::create_symlink(Host("Huge"), Host("Desktop\\B"));
    Start();
    const POINTL folder = PutAt(Object("A"), 80, 80), file = PutAt(Object("B"), 80, 40),
                 other = PutAt(Object("C"), 60, 80);
    // Selects C and then, with Ctrl, also B. The drag that starts on B takes both along, and Ctrl
    // makes it a copy.
    Click(other);
    Play({"hold Ctrl"});
    Click(file);
    Press(file, 1);
    Play({"move 500 500", "move " + Place(folder)});
    // The second argument lets the test go on while the copy is still running. Later calls pass
    // "handled" for the same purpose.
    Play({"up 1", "release Ctrl", "wait 500"}, "wait 1");
    // If the whole copy is there after half a second, nothing is left that could be interrupted,
    // and the steps below would prove nothing.
    if (Exists("A\\B")) GTEST_SKIP() << "this file system copies at once";
    // The request is answered although the copy has not ended, so the copying does not block the
    // desktop.
    EXPECT_TRUE(Create("WPFolder", "Meanwhile") && !Exists("A\\B"));
    Play({"key Space"}, "handled"); // must not press a button of the progress window
    // B is being copied, and C is waiting to be copied. Neither can be deleted now.
    for (const POINTL at : {other, file}) {
        Play({"click 1 " + Place(at), "key Delete", "wait 1500", "key Alt+y"}, "handled");
        Play({"key Enter"}, "handled"); // closes the message
    }
    EXPECT_TRUE(Exists("B") && Exists("C"));
    // Copying also continues when the user answers "No" to the question before a shutdown.
    Play({"close", "wait 1500", "key n"}, "handled");
    EXPECT_TRUE(Create("WPFolder", "Later") && Exists("Later"));
    // Apart from the file named inside, A contains only what the copy has put there. A count of 1
    // thus means that no copy is under way and that the unfinished file has been removed.
    const auto isCopying = [] { return std::distance(fs::directory_iterator(Host("Desktop\\A")), {}) != 1; };
    EXPECT_TRUE(isCopying());
    // Presses the Cancel button in the second window from the top. The first one is the tray bar.
    Play({"aim 2 85 80", "down 1", "up 1"}, "handled");
    // Bounded, so that a copy that ignores the button makes the next check fail instead of hanging
    // the test.
    for (int tries = 0; tries < 100 && isCopying(); tries++) Play({"wait 50"});
    EXPECT_FALSE(isCopying());
    EXPECT_TRUE(Exists("C") && !Exists("A\\C")); // copying C had not begun
    // Deletes B. This works only after the progress window has closed, and while no message is open.
    for (int tries = 0; tries < 20 && Exists("B"); tries++) DeleteSelection();
    EXPECT_FALSE(Exists("B"));
}

// A folder that belongs to the running system is copied onto the desktop. Afterwards, a new
// connection must still lead to the desktop that is running.
TEST_F(Desktop, CanBeReachedAfterItHasCopiedTheDataFolder) {
    Start();
    EXPECT_TRUE(WinCopyObject(WinQueryObject("C:\\.run"), WinQueryObject("<WP_DESKTOP>")));
    platform::LeaveDesktop(); // connects again, as another program would
    EXPECT_TRUE(Create("WPFolder", "Letters"));
}

TEST_F(Desktop, ADoubleClickOpensAlsoIfItsFirstClickClosesAMenu) {
    Write("Desktop\\Letters\\old", "text");
    Start();
    const std::string click = "click 1 " + Place(PutAt(Object("Letters"), 80, 80));
    Click(PutAt(Create("WPFolder", "Other"), 90, 40));
    // Both clicks are one entry with a line break between them, so that nothing waits in between
    // and they are close enough for a double click. The menu of Other is open when the first one
    // comes.
    Play({"key Shift+F10", click + '\n' + click, "await Letters", "key Alt+F4"});
    DeleteSelection(); // deletes Letters, which was opened and is selected
    // If the first click had only closed the menu, Letters would not have opened, and the deletion
    // would not have met it.
    EXPECT_TRUE(Exists("Other") && !Exists("Letters"));
}

// After a title has been edited, or the window list has been used, the keys must go back to the
// window that is now in use. Each DeleteSelection shows where they go.
TEST_F(Desktop, GetsTheKeysBackFromItsDialogs) {
    Write("Desktop\\Files\\1", "text");
    Start();
    const POINTL old = PutAt(Create("WPFolder", "Old"), 90, 40);
    ASSERT_TRUE(WinOpenObject(Object("Files"), OPEN_DEFAULT));
    Play({"await Files", "key Ctrl+a"});
    // Opens the editor of the title, switches to the window list and back to Files, and minimizes
    // Files through its system menu.
    Keys({"F2", "Ctrl+Esc", "f", "Enter", "Shift+Esc", "n", "Esc"});
    // The keys go to the desktop, because Files is minimized. Nothing is selected there.
    DeleteSelection();
    Keys({"Ctrl+Esc", "f", "Enter"});
    Click(old);
    Keys({"F2", "Esc", "Ctrl+Esc", "Esc"});
    DeleteSelection();
    // Its file was selected all the time, so it would be gone if the keys had still gone to Files
    // during the first deletion.
    EXPECT_TRUE(!Exists("Old") && Exists("Files\\1"));

    // The same with the pointer: the click minimizes Files while the window list is open. New,
    // which was selected before, must then get the Delete key.
    Click(PutAt(Create("WPFolder", "New"), 90, 40));
    Keys({"Ctrl+Esc", "f", "Enter", "Ctrl+Esc"});
    Play({"click 1 694 55", "key Esc"}); // minimizes Files, and closes the window list
    DeleteSelection();
    EXPECT_FALSE(Exists("New"));
}

// The question before the shutdown opens during the first of three copies. The other two must be
// made while nobody answers it.
TEST_F(Desktop, CopiesManyFilesWhileAQuestionIsOpen) {
    constexpr uintmax_t kLarge = 2'000'000'000; // takes longer than the question needs to open
    for (const char* name : {"1", "2", "3"}) Write(std::string("Desktop\\Many\\") + name, "text");
    fs::resize_file(Host("Desktop\\Many\\1"), kLarge);
    Start();
    ASSERT_TRUE(WinOpenObject(Object("Many"), OPEN_DEFAULT));
    Play({"await Many", "key Home", "key Ctrl+a", "key Shift+F10"});
    Play({"key u", "close"}, "handled");
    while (!Exists("Many\\1 2")) Play({"wait 50"}, "handled"); // for as long as the disk needs
    // Waits at least 600 times 50 ms, or 30 seconds, in case the copying has stopped behind the
    // question.
    for (int tries = 0; tries < 600 && !Exists("Many\\3 2"); tries++) Play({"wait 50"}, "handled");
    EXPECT_TRUE(Exists("Many\\2 2") && Exists("Many\\3 2"));
    // Closes the question without a "yes", so the desktop stays.
    Play({"key Esc"});
}

TEST_F(Desktop, ARestartOfTheShellWaitsUntilAFileIsCopied) {
    constexpr uintmax_t kLarge = 2'000'000'000; // takes longer than the request to restart
    Write("Desktop\\Large", "");
    fs::resize_file(Host("Desktop\\Large"), kLarge);
    Start();
    Click(kBackground);
    Play({"key l", "key Shift+F10"});
    Play({"key u"}, "handled");
    PRFPROFILE pair;
    // The profiles in use are passed back unchanged, so the reset does nothing but restart the
    // shell.
    PrfQueryProfile(&pair);
    EXPECT_TRUE(PrfReset(&pair));
    // Checked without any waiting. The file must be complete in the desktop's folder by the time
    // PrfReset returns.
    EXPECT_TRUE(Exists("Large 2"));
}

// A program that shuts the desktop down, but then cancels the shutdown.
const Role& hesitant = Role::Define("hesitant", [] {
    WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinCreateWindow(HWND_DESKTOP, WC_FRAME, "Text", WS_VISIBLE, 0, 0, 200, 100, 0, HWND_TOP, 0);
    WinShutdownSystem();
    // Ends when the shutdown sends this program its quit message. Only then is there a shutdown to
    // cancel.
    for (QMSG message; WinGetMsg(&message);) WinDispatchMsg(&message);
    const bool isTakenBack = WinCancelShutdown(queue, false);
    // The comma destroys the queue first and then returns the result, where 0 means that the
    // shutdown was taken back.
    return WinDestroyMsgQueue(queue), int(!isTakenBack);
});

// The copy hangs on a drive that does not answer, so it is certain to be unfinished when the
// shutdown begins and when it is taken back.
TEST_F(Desktop, AShutdownThatIsTakenBackDoesNotCancelACopy) {
    Write("share\\letter", "text");
    fs::create_directory(Host("Desktop"));
    // The object on the desktop is a link to a file on the remote drive, so copying it has to read
    // from that drive.
    fs::create_symlink(Host("share\\letter"), Host("Desktop\\Letter"));
    Start("PM_REMOTE_DRIVE=" + Host("share"));
    Click(kBackground);
    Play({"key l", "key Shift+F10"});
    Write("share.silent", ""); // the drive does not answer during the shutdown
    Play({"key u"}, "handled");
    // Waits for the whole exchange, from the request to shut down until its cancellation, while
    // the drive is still silent.
    EXPECT_EQ(Role::Finish(hesitant.Start()).codeResult, 0u);
    Play({"wait 500"}, "handled");
    fs::remove(Host("share.silent"));
    Play({"wait 1"}); // until the progress window has closed
    // The copy went on when the drive answered again, and it is complete.
    EXPECT_TRUE(Exists("Letter 2"));
}

// A program that asks at a shutdown whether to keep its window. The environment variable TEXT has the
// window's title.
const Role& author = Role::Define("author", [] {
    WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    const std::string text = getenv("TEXT"), question = "Keep " + text + '?';
    WinCreateWindow(HWND_DESKTOP, WC_FRAME, text.c_str(), WS_VISIBLE, 0, 0, 200, 100, 0, HWND_TOP, 0);
    const auto isKept = [=] {
        return WinMessageBox(HWND_DESKTOP, 0, question.c_str(), "", 0, MB_YESNO) == MBID_YES &&
               WinCancelShutdown(queue, false);
    };
    // A quit message makes WinGetMsg return false. If its mp1 is not zero, the user is asked.
    // "Yes" cancels the shutdown and the loop goes on, and "No" ends the program. With an mp1 of
    // zero it ends without a question.
    for (QMSG message; WinGetMsg(&message) || (message.mp1 && isKept());) WinDispatchMsg(&message);
    return WinDestroyMsgQueue(queue), 0;
});

// The shutdown is waiting for the answer of the first program when the second one starts. It must
// ask the second one too, instead of working through a list that was made at the beginning.
TEST_F(Desktop, AShutdownAlsoReachesAProgramThatWasStartedWhileItWaited) {
    Start();
    // Each program reads TEXT when it starts, so the variable has to be set before each start.
    setenv("TEXT", "Novel", 1);
    const PID first = author.Start();
    // Alt+y confirms the shutdown itself. The question of the program comes only after that.
    Play({"await Novel", "close", "key Alt+y", "await Keep Novel?"});
    setenv("TEXT", "Letter", 1);
    const PID second = author.Start();
    Play({"await Letter", "key Alt+n", "await Keep Letter?", "key Alt+y"});
    Role::Finish(first);
    // The "yes" for Letter has cancelled the shutdown, so this program is asked again when the
    // test finally stops the desktop. Now the answer is "No".
    Stop(false, "await Keep Letter?\nkey Alt+n\n");
    Role::Finish(second);
}

// Two things keep the copy from succeeding: a pipe, which ends up in the list of skipped files,
// and a file on a silent drive, which keeps the copy running until the shutdown cancels it. The
// list must be read before any program is asked to end.
TEST_F(Desktop, AShutdownThatCancelsACopyWaitsUntilTheUserHasReadWhatWasSkipped) {
    Write("share\\letter", "text");
    fs::create_directories(Host("Desktop\\Files\\A"));
    mkfifo(Host("Desktop\\Files\\A\\pipe").c_str(), 0600);
    fs::create_symlink(Host("share\\letter"), Host("Desktop\\Files\\B"));
    Start("PM_REMOTE_DRIVE=" + Host("share"));
    ASSERT_TRUE(WinOpenObject(Object("Files"), OPEN_DEFAULT));
    Play({"await Files", "key Ctrl+a", "key Shift+F10"});
    Write("share.silent", ""); // the drive no longer answers, so copying B does not end
    // Starts the copy, asks for the shutdown and confirms it although the copy is not finished.
    Play({"key u", "close", "wait 1500", "key Alt+y"}, "handled");
    Play({"await These files could not be copied"});
    setenv("TEXT", "Letter", 1);
    const PID program = author.Start();
    // Brings the message back to the front through the window list. It must still be open,
    // although another program now runs that the shutdown has to ask.
    Play({"await Letter", "key Ctrl+Esc", "key f", "key Enter", "await These files could not be copied"});
    Play({"key Enter", "await Keep Letter?", "key Alt+y"});
    // The program has cancelled the shutdown and keeps running, so it is ended by force.
    Role::Crash(program);
}

// Sets a limit on the size of files to imitate a drive that cannot store large ones. The limit is
// 8 << 20, or 8,388,608 bytes, and the file is one byte longer.
TEST_F(Desktop, TellsIfADriveCannotStoreAFile) {
    constexpr rlim_t kLongest = 8 << 20;
    Write("Desktop\\Film", std::string(kLongest + 1, ' '));
    // Going over the limit normally ends a process by this signal. If it is ignored, the write
    // fails with an error instead, which the desktop can report.
    std::signal(SIGXFSZ, SIG_IGN); // the desktop, which this process starts, inherits this
    Start();
    std::vector<ProcessInfo> processes;
    DosQuerySysState(&processes);
    for (const ProcessInfo& each : processes) {
        rlimit limit;
        // Reads the present limits first, so that only the soft one changes below and the hard one
        // is passed back as it was.
        prlimit(pid_t(each.id), RLIMIT_FSIZE, nullptr, &limit);
        limit.rlim_cur = kLongest;
        if (each.id != platform::CurrentProcess()) prlimit(pid_t(each.id), RLIMIT_FSIZE, &limit, nullptr);
    }
    Click(PutAt(Object("Film"), 80, 80));
    Keys({"Shift+F10", "u"});
    Play({"await \"Film\" could not be moved or copied there. The drive cannot store a file", "key Enter"});
}

// Icons must not move when objects are added, when a title changes, or when the screen becomes
// smaller and then larger again. The objects are deleted with the pointer at their expected place,
// so a moved icon shows up as a file that is still there.
TEST_F(Desktop, IconsStayWhereTheUserHasSeenThem) {
    Start();
    // The area at the left edge in which the desktop's own icons stand.
    const auto standardIcons = [&] { return PaintedPixels({0, 0}, {112, 440}); };
    const std::vector<uint32_t> before = standardIcons();
    const HOBJECT first = Create("WPFolder", "A"), second = Create("WPFolder", "B");
    Play({"idle"});
    EXPECT_EQ(standardIcons(), before);

    const POINTL place = PutAt(first, 80, 80);
    ASSERT_TRUE(WinSetObjectData(first, "TITLE=Z"));
    Click(place);
    DeleteSelection();
    // The click went to the place that the icon had under its old title, so the new title has not
    // moved it.
    EXPECT_FALSE(Exists("Z"));

    // On a smaller screen, the icons of B and C would lie on top of each other.
    PutAt(Create("WPFolder", "C"), 80, 80);
    // B is 10 percent of the width to the right of C. That is about 102 pixels on a screen 1024
    // wide, but only 80 on one that is 800 wide.
    PutAt(second, 90, 80);
    Play({"screen 800 600"});
    // Selects with a lasso.
    Play({"click 3 400 400", "move 680 30", "down 1", "move 700 50", "move 790 150", "up 1"});
    DeleteSelection();
    // Exactly one of them must be gone. If the icons lay on top of each other, the lasso would
    // have caught both. Which of the two it catches does not matter.
    EXPECT_NE(Exists("B"), Exists("C"));
    Play({"screen 1024 768"});
    // What was moved for the small screen must not be kept as the new position.
    EXPECT_EQ(standardIcons(), before);
}

// The files are written while no desktop runs, so 200 icons need a place at the next start. None
// of them may be drawn over the icons that the desktop had before.
TEST_F(Desktop, FilesOnAFullDesktopCoverNoneOfItsOwnObjects) {
    Start();
    const auto standardIcons = [&] { return PaintedPixels({0, 0}, {112, 440}); };
    const std::vector<uint32_t> before = standardIcons();
    Stop();
    for (int i = 0; i < 200; i++) Write("Desktop\\A" + std::to_string(i), "text");
    // At the first start the files have no positions yet. At the second one, the positions stored
    // in the first round are used.
    for (int start = 0; start < 2; start++) {
        Start();
        EXPECT_TRUE(standardIcons() == before) << start;
        Create("WPFolder", start ? "B" : "C"); // makes the desktop store the positions of the other icons
        Play({"idle"});
        EXPECT_TRUE(standardIcons() == before) << start;
        Stop();
    }
}

// Twenty folders stand off the usual grid and leave little room. New icons must find the free
// places and not be put on each other.
TEST_F(Desktop, IconsBetweenTheCellsLeaveRoomForNewOnes) {
    constexpr POINTL kLastCell = {874, 630}, kSize = {108, 60};
    Start();
    for (const int x : {6, 27, 48, 69, 89})
        for (const int y : {13, 36, 59, 82})
            PutAt(Create("WPFolder", (std::to_string(x) + ' ' + std::to_string(y)).c_str()), x, y);
    ASSERT_TRUE(Create("WPFolder", "First"));
    // Taken after First was placed. If Second were put into the same cell, the picture would
    // change. The third object has a position of its own, on the first icon, which must not affect
    // the cell either.
    const std::vector<uint32_t> before = PaintedPixels(kLastCell, kSize);
    ASSERT_TRUE(Create("WPFolder", "Second") && Create("WPFolder", "On the first icon", "ICONPOS=1,87"));
    EXPECT_TRUE(PaintedPixels(kLastCell, kSize) == before) << "one lies on the other";
}

// An object that is put between others on purpose must stay there and must not push the others
// away, although the desktop is full.
TEST_F(Desktop, AnIconBetweenOthersOnAFullDesktopStaysThere) {
    Start();
    for (int i = 0; i < 100; i++) {
        const std::string name = "F" + std::to_string(i);
        Create("WPFolder", name.c_str(), ("OBJECTID=<" + name + '>').c_str());
    }
    const auto first = [&] { return PaintedPixels({0, 0}, {112, 80}); };
    // The lower left corner of this area is 50 percent of the width and height of a 1024 by 768
    // screen: x = 512 and y = 296 + 88 = 384. The folder is put exactly there, so this picture
    // must change while that of the first icon stays.
    const auto middle = [&] { return PaintedPixels({512, 296}, {108, 88}); };
    const std::vector<uint32_t> firstBefore = first(), middleBefore = middle();
    PutAt(Create("WPFolder", "Between"), 50, 50);
    EXPECT_TRUE(first() == firstBefore);
    EXPECT_FALSE(middle() == middleBefore);
}

// Long titles are shortened, and the part that tells them apart must remain visible. The test does
// not read the text: it compares the pictures of the titles, so it holds for any way of shortening
// that keeps them different.
TEST_F(Desktop, LongNamesShowWhereTheyDiffer) {
    const struct {
        const char* folder;
        Words names;
    } cases[] = {
        {"Middle", {"Account statement 2026-01 savings.pdf", "Account statement 2026-02 savings.pdf"}},
        {"Word",
         {"Statement_of_2026a1bbbbbbbbbbbbbbbbbbbbbbbbbbbbbb",
          "Statement_of_2026a2bbbbbbbbbbbbbbbbbbbbbbbbbbbbbb"}},
        {"End", {"Account statement of the year 2025", "Account statement of the year 2026"}},
        {"Twice",
         {"Bank statement Savings account 2026 January.pdf", "Bank statement Savings account 2026 March.pdf",
          "Bank statement Checking account 2026 January.pdf",
          "Bank statement Checking account 2026 March.pdf"}},
        {"Number",
         {"Archive 2026 Insurances Loan contract 1", "Archive 2026 Insurances Loan contract 2",
          "Archive 2026 Insurances Work contract 1"}},
        {"Short", {"Archive 2026 Loan contract 11"}},
    };
    for (const auto& [folder, names] : cases)
        for (const std::string& name : names) Write(std::string("Desktop\\") + folder + '\\' + name, "text");
    Start();
    // A set keeps equal pictures only once. Two titles that look the same are thus found by the
    // size of the set.
    std::set<std::vector<uint32_t>> titles;
    for (const auto& [folder, names] : cases) {
        Open(folder, "OPEN=ICON");
        const size_t before = titles.size();
        // The icons stand next to each other in cells 108 pixels wide, so the title of the second
        // one begins at x = 14 + 108 = 122.
        for (size_t i = 0; i < names.size(); i++)
            titles.insert(PaintedPixels({14 + 108 * int32_t(i), 114}, {104, 36}));
        // For example, the two names in Middle must add two pictures. The pictures of all the
        // folders are in one set, so titles must differ between folders too.
        EXPECT_EQ(titles.size(), before + names.size()) << folder;
    }
}

// The sizes, 2, 3, 1 and 0 bytes, are in another order than the names, so that each deletion at
// the start or the end of the list shows by what it is sorted.
TEST_F(Desktop, DetailsSortAndATreeUnfolds) {
    Write("Desktop\\Sizes\\page 10", "12");
    Write("Desktop\\Sizes\\page 9", "123");
    Write("Desktop\\Sizes\\page 11", "1");
    Write("Desktop\\Sizes\\zero", "");
    Write("Desktop\\Branches\\a\\b\\leaf", "");
    fs::create_directories(Host("Desktop\\Names"));
    for (const char* name : {"/А", "/Б", "/В", "/Г"}) std::ofstream(Host("Desktop\\Names") + name) << "text";
    Start();
    Open("Sizes", "OPEN=DETAILS");
    Keys({"Home"});
    DeleteSelection();
    // Numbers in names count as numbers: page 9 comes before page 10, although the character 9
    // sorts after the character 1.
    EXPECT_FALSE(Exists("Sizes\\page 9"));
    Open("Sizes", "DEFAULTSORT=3");
    Keys({"End"});
    DeleteSelection();
    // Of the three files left, page 10 with 2 bytes is the largest, so it is the last one when
    // sorted by size.
    EXPECT_TRUE(!Exists("Sizes\\page 10") && Exists("Sizes\\zero"));
    Open("Sizes", "DEFAULTSORT=-1"); // by type
    Play({"click 1 38 78"});         // the title of the column with the names
    Keys({"Home"});
    DeleteSelection();
    EXPECT_TRUE(!Exists("Sizes\\page 11") && Exists("Sizes\\zero"));

    Open("Names", "OPEN=ICON");
    Keys({"Home"});
    DeleteSelection();
    EXPECT_FALSE(fs::exists(Host("Desktop\\Names") + "/А")); // sorted by the real names, not by their aliases
    // With the first name gone, the list begins with Б, and its copy is called "Б 2".
    Keys({"Home", "Shift+F10", "u"});
    EXPECT_TRUE(fs::exists(Host("Desktop\\Names") + "/Б 2"));
    // Home selects Б, which becomes Бx. After that "Б 2" is the first name, because the space
    // sorts before the x. The next line removes its 2 and adds yz, which gives "Б yz".
    Keys({"Home", "F2", "End", "x", "Enter"});
    EXPECT_TRUE(fs::exists(Host("Desktop\\Names") + "/Бx"));
    Keys({"Home", "F2", "End", "Backspace", "y", "z", "Enter"});
    EXPECT_TRUE(fs::exists(Host("Desktop\\Names") + "/Б yz")); // edited letter by letter

    // The tree shows files too. Home selects a, Right unfolds it, and Down leads to b. The second
    // pair does the same for b and ends on leaf.
    Open("Branches", "SHOWALLINTREEVIEW=YES;OPEN=TREE");
    Keys({"Home", "Right", "Down", "Right", "Down"});
    DeleteSelection();
    EXPECT_TRUE(Exists("Branches\\a\\b") && !Exists("Branches\\a\\b\\leaf"));
}

// While the drive is silent, the folder is deleted on the other machine. The desktop must not notice this
// before the drive answers again.
TEST_F(Desktop, WhatIsOnASilentDriveStaysAsItWasUntilTheDriveAnswers) {
    for (const char* name : {"share\\docs\\letter", "share\\other\\letter"}) Write(name, "text");
    Start("PM_REMOTE_DRIVE=" + Host("share"));
    const HOBJECT shadow = Create("WPShadow", "Docs", "SHADOWID=C:\\share\\docs;");
    // The area around the icon, 30 pixels to each side of its place.
    const POINTL icon = PutAt(shadow, 80, 80), corner = {icon.x - 30, icon.y - 30};
    Click(kBackground);
    const auto look = [&] { return PaintedPixels(corner, {60, 60}); };
    const std::vector<uint32_t> folder = look();

    Write("share.silent", "");
    fs::remove_all(Host("share\\docs"));
    // F5 asks for a refresh while the drive cannot answer. The shadow must keep its picture, and
    // the desktop must not hang.
    Keys({"F5"});
    EXPECT_EQ(look(), folder);
    Click(kBackground, 2);
    // Making a folder shows that the desktop still works normally while it waits for the drive.
    Play({"key f", "await Folder - Properties", "text Letters", "key Enter"});
    EXPECT_TRUE(Exists("Letters"));
    Click(kBackground);
    EXPECT_EQ(look(), folder);

    fs::remove(Host("share.silent"));
    while (look() == folder) Play({"wait 50"});
    // Once the picture has changed, the folder must also have lost its handle.
    EXPECT_EQ(WinQueryObject("C:\\share\\docs"), 0u);

    Write("share.silent", "");
    Keys({"F5"});
    Stop(); // the desktop ends although the drive is silent
}

// Under Wayland, the position of a drop can be unknown. The file must not be given to any object then.
TEST_F(Desktop, FilesThatWereDroppedAtAnUnknownPlaceTouchNoObject) {
    Write("Letter", "text");
    Start();
    // A is in the middle of the screen, where a position that is merely made up might easily fall.
    PutAt(Create("WPFolder", "A"), 50, 50);
    const auto before = Pixels({0, 0}, {kWidth, kHeight});
    Play({"move -1 -1", "drop " + Host("Letter")});
    while (Pixels({0, 0}, {kWidth, kHeight}) == before) continue; // another thread delivers the file
    // The file has become a shadow on the desktop itself. Esc leaves it there, and the last check
    // makes sure that A has not received the file.
    Play({"key l", "key Delete", "await Delete this shadow of \"Letter\"?", "key Esc"});
    EXPECT_FALSE(Exists("A\\Letter"));
}

TEST_F(Desktop, AFolderShowsItsLooksAndFollowsTheHost) {
    // The same colors as in the setup string below: 16, 32, 48 is 0x102030, and 255, 0, 0 is
    // 0xFF0000.
    constexpr uint32_t kGround = 0x102030, kText = 0xFF0000;
    Start();
    Open("Looks", "BACKGROUND=(none),N,1,C,16 32 48;ICONTEXTCOLOR=255 0 0;ICONFONT=24.Helv.Bold;OPEN=ICON");
    // More than 100 pixels in exactly the color of the text. Large bold letters reach this easily,
    // and the empty folder must not.
    const auto showsText = [&] { return std::ranges::count(Pixels({0, 100}, {300, 200}), kText) > 100; };
    EXPECT_EQ(Pixel({800, 300}), kGround);
    EXPECT_FALSE(showsText());
    // The file is written directly on the host, so the open window has to find out about it by
    // itself. The loop gives it at least 10 seconds.
    Write("Desktop\\Looks\\HHH", "");
    for (int tries = 0; tries < 100 && !showsText(); tries++) Play({"wait 100"});
    EXPECT_TRUE(showsText());

    fs::remove_all(Host("Desktop\\Looks"));
    // The folder disappears on the host, and its window with it, so the ground color is no longer
    // at this point.
    for (int tries = 0; tries < 100 && Pixel({800, 300}) == kGround; tries++) Play({"wait 100"});
    EXPECT_NE(Pixel({800, 300}), kGround);

    ASSERT_TRUE(Create("WPColorPalette", "Mine", "COLORS=0x00FF00,0x0000FF;OPEN=DEFAULT"));
    // The keys choose the second color, and Enter gives it to the desktop.
    Play({"await Mine", "key Down", "key Right", "key Enter"});
    EXPECT_EQ(Pixel(kBackground), 0x0000FFu);
}

// Changing one setting in the properties must not reset others that the dialog only shows. The
// font and the color of the text come from the setup string and must survive a new layout and a
// new ground color.
TEST_F(Desktop, AFolderKeepsTheFontAndTheColorThatItsPropertiesShow) {
    Write("Desktop\\Looks\\HHH", "");
    Start();
    Open("Looks", "ICONTEXTCOLOR=255 0 0;ICONFONT=24.Helv.Bold;OPEN=ICON");
    Play({"key Alt+Enter", "await Looks - Properties", "key Alt+v", "key Alt+t", "key Down", // another layout
          "key Alt+b", "key Alt+c", "text 16, 32, 48", "key Enter"});
    EXPECT_GT(std::ranges::count(Pixels({0, 100}, {300, 200}), 0xFF0000u), 100);
    // A part of a color goes up to 255, so 300 is refused with a message. The ground color of the
    // first visit must remain.
    Play({"key Alt+Enter", "await Looks - Properties", "key Alt+b", "key Alt+c", "text 300 0 0", "key Enter",
          "await \"300 0 0\" was not found", "key Enter", "key Esc"});
    EXPECT_EQ(Pixel({800, 300}), 0x102030u);
}

TEST_F(Desktop, KeysOpenTheWindowListInEachWindowAndCloseIt) {
    Write("Desktop\\Work\\old", "text");
    Start();
    ASSERT_TRUE(Create("WPFolder", "Work", "OPEN=DEFAULT"));
    Play({"await Work"});
    ASSERT_TRUE(Create("WPColorPalette", "Mine", "OPEN=DEFAULT"));
    Play({"await Mine", "key Ctrl+Esc", "await Window List"});
    Keys({"Ctrl+Esc", "w", "Enter", "o"}); // the second Ctrl+Esc does not open another list
    DeleteSelection();
    EXPECT_FALSE(Exists("Work\\old"));
    // Selects Work on the desktop.
    Keys({"Shift+Esc", "c", "Ctrl+Esc", "Home", "Enter", "Shift+Esc", "c", "w"});
    DeleteSelection();
    EXPECT_FALSE(Exists("Work"));
}

TEST_F(Desktop, TheLaunchPadOpensItsObjectsAndDrawersAndTakesDrops) {
    Start();
    const POINTL work = PutAt(Create("WPFolder", "Work"), 80, 80);
    ASSERT_TRUE(
        Create("WPLaunchPad", "Pad", "FPOBJECTS=<WP_CONFIG>;LPHIDECTLS=YES;LPACTIONSTYLE=OFF;OPEN=DEFAULT"));
    Play({"await Pad"});
    // The launch pad is at the bottom, in the middle. The handle of its drawer is at its upper edge.
    const std::vector<uint32_t> column = Pixels({kWidth / 2, 0}, {1, kHeight});
    const int32_t top = int32_t(
        std::ranges::find_if(column, [&](uint32_t pixel) { return pixel != column[400]; }) - column.begin());
    // Stops here if something else was found higher up, because the clicks below are all relative
    // to this edge.
    ASSERT_GT(top, 600);
    // The handle is 7 pixels below the edge. The drop puts Work into the drawer, the first click
    // opens the drawer, and the second one, above the edge, meets Work in it.
    Drag(work, {kWidth / 2, top + 7});
    Click({kWidth / 2, top + 7});
    Click({kWidth / 2, top - 20});
    Play({"await Work"});
    const POINTL button = {kWidth / 2, top + 35};
    Click(button);
    Play({"await System Setup"});
    const auto icon = [&] { return Pixels({button.x - 12, button.y - 12}, {24, 24}); };
    const std::vector<uint32_t> before = icon();
    // Dragging an object off the launch pad takes it away, so something else is now at the place
    // of its icon.
    Drag(button, {900, 300});
    EXPECT_NE(icon(), before);
}

TEST_F(Desktop, APrinterShowsItsJobsAndDeletesOne) {
    Start();
    // A held queue prints nothing, so both jobs are still there when the window opens.
    ASSERT_EQ(SplHoldQueue(nullptr, "FILES"), SPLERR_NONE);
    const DEVOPENSTRUC open = {"FILES", "PSCRIPT"};
    for (const char* title : {"First", "Second"}) {
        const HDC printer = DevOpenPrinterDC(OD_QUEUED, &open);
        ASSERT_TRUE(DevStartDoc(printer, title) && DevRawData(printer, "%!\n", 3) && DevEndDoc(printer));
        DevCloseDC(printer);
    }
    ASSERT_TRUE(Create("WPPrinter", "To files", "QUEUENAME=FILES;OPEN=DEFAULT"));
    Play({"await To files", "key Alt+d", "key Alt+d"}); // the second key must not delete the other job
    std::vector<PrintJobInfo> jobs;
    SplEnumJob(nullptr, "FILES", &jobs);
    // The first Alt+d deletes the job named First. Its window must not pass the second one on to
    // the job that moves up.
    ASSERT_EQ(jobs.size(), 1u);
    EXPECT_EQ(jobs[0].document, "Second");
}

TEST_F(Desktop, PropertiesAreThoseOfTheDesktopIfNothingIsSelected) {
    Start();
    for (const char* key : {"key F2", "key Alt+Enter"}) {
        // Removes any selection, so that the keys concern the desktop itself.
        Click(kBackground);
        Play({key, "await Desktop - Properties", "key Esc"});
    }
}

TEST_F(Desktop, PropertiesWriteOnlyWhatTheUserHasChanged) {
    std::string filters; // more than the usual 255 bytes
    // Each part such as "*.T100," has 7 characters, so the list is 700 bytes long.
    for (int i = 100; i < 200; i++) filters += "*.T" + std::to_string(i) + ',';
    Start();
    const HOBJECT editor =
        Create("WPProgram", "Editor", "EXENAME=C:\\E.EXE;OPEN=SETTINGS;ASSOCFILTER=" + filters);
    Play({"await Editor - Properties"});
    // Changes the program while its properties are open. Enter then stores the dialog, which still
    // knows only the old state. The new type must survive this, since the user has not touched
    // that field.
    ASSERT_TRUE(WinSetObjectData(editor, "ASSOCTYPE=Letter"));
    Play({"key Enter"});
    const auto isAssociated = [](const char* list, const char* key) {
        uint32_t size = 0;
        // A size of 1 is only the final zero of an empty text, which means that no handle is
        // listed.
        return PrfQueryProfileSize(HINI_PROFILE, list, key, &size) && size > 1;
    };
    // The first and the last filter are both there, so the long list was not cut off.
    EXPECT_TRUE(isAssociated("PMWP_ASSOC_FILTER", "*.T100") && isAssociated("PMWP_ASSOC_FILTER", "*.T199"));
    EXPECT_TRUE(isAssociated("PMWP_ASSOC_TYPE", "Letter"));
}

TEST_F(Desktop, PropertiesTakePathsOfTheHostAndReportAFolderThatDoesNotExist) {
    Write("Desktop\\In", "text");
    // A pipe as the target makes the read below wait until the program writes into it, so the test
    // needs no loop.
    mkfifo(Host("Desktop\\Out").c_str(), 0600);
    Start();
    const HOBJECT copier = Create("WPProgram", "Copier", "OPEN=SETTINGS");
    // The folder /none is refused with a message, and the field can then be corrected. In and Out
    // are relative names, so the program finds them only if the corrected folder is really used.
    Play({"await Copier - Properties", "key Ctrl+PageDown", "key Tab", "text /bin/cp", "key Tab",
          "text In Out", "key Tab", "text /none", "key Enter", "key Enter", "key Ctrl+a",
          "text " + Host("Desktop"), "key Enter"});
    ASSERT_TRUE(WinOpenObject(copier, OPEN_DEFAULT));
    std::string copied;
    std::ifstream(Host("Desktop\\Out")) >> copied;
    EXPECT_EQ(copied, "text");

    fs::create_directories(Host("Away"));
    const POINTL tool = PutAt(Create("WPProgram", "Tool", "EXENAME=C:\\E.EXE;STARTUPDIR=C:\\Away"), 80, 60);
    // The folder exists when the program object is made and is missing only when it is started.
    // This error can therefore be noticed only at the start.
    fs::remove(Host("Away"));
    Click(tool);
    Play({"key Enter", "await The working folder \"C:\\Away\" was not found", "key Enter"});
}

TEST_F(Desktop, ManyObjectsAreOneTaskWithOneQuestionAndOneMessage) {
    for (int number = 0; number < 11; number++) {
        fs::create_directories(Host("Desktop\\Many\\" + std::to_string(number)));
        Write("Desktop\\Files\\" + std::to_string(number), "text");
    }
    Start();
    ASSERT_TRUE(WinOpenObject(Object("Many"), OPEN_DEFAULT));
    // The letter n refuses, so Enter asks the same question again. After Alt+y, the window named
    // 10 shows that the opening went through to the last folder.
    Play({"await Many", "key Ctrl+a", "key Enter", "await Open these 11 objects?", "key n", "key Enter",
          "await Open these 11 objects?", "key Alt+y", "await 10"});

    ASSERT_TRUE(WinOpenObject(Object("Files"), OPEN_DEFAULT));
    // The message lists eight names and counts the other 3, which makes 11. There is one message
    // for all the files, not one for each.
    Play({"await Files", "key Ctrl+a", "key Enter", "key Alt+y",
          "await No program is associated with \"0\", \"1\", \"2\", \"3\", \"4\", \"5\", \"6\", \"7\" ... "
          "and 3 more",
          "key Enter"});
    // The files are still selected, and a single "yes" deletes them all.
    DeleteSelection();
    EXPECT_TRUE(fs::is_empty(Host("Desktop\\Files")));
}

TEST_F(Desktop, AResetRestartsTheShellOnTheSameScreenAndOpensTheStartupFolder) {
    Start();
    const HOBJECT work = Create("WPFolder", "Work");
    // What is in the startup folder is opened whenever the shell starts, so the window of Work is
    // the sign that it has restarted.
    ASSERT_TRUE(WinCreateShadow(work, WinQueryObject("<WP_START>")));
    PRFPROFILE pair;
    PrfQueryProfile(&pair);
    // The second reset follows at once, so it may come while the shell is still busy with the
    // first.
    ASSERT_TRUE(PrfReset(&pair) && PrfReset(&pair));
    Play({"await Work"});
    EXPECT_EQ(Object("Work"), work);
}

// A program that writes the letters that are typed into its window to a file.
const Role& writer = Role::Define("writer", [] {
    WinInitialize();
    WinCreateMsgQueue();
    const uint32_t flags = FCF_TITLEBAR;
    WinCreateStdWindow(HWND_DESKTOP, WS_VISIBLE, &flags, "", "Writer", 0, nullptr, 0, nullptr);
    for (QMSG message; WinGetMsg(&message); WinDispatchMsg(&message))
        if (message.msg == WM_CHAR && !(LowWord(message.mp1) & KC_KEYUP))
            std::ofstream(RunningDesktop::Host("typed"), std::ios::app) << char(LowWord(message.mp2));
    return 0;
});

// The restarted shell opens a window from the startup folder. This window must not take the keys
// away from the program in which the user is typing.
TEST_F(Desktop, AShellThatRestartsLeavesTheKeysToTheProgramInUse) {
    Start();
    const PID process = writer.Start();
    Play({"await Writer"});
    ASSERT_TRUE(WinCreateShadow(Create("WPFolder", "Work"), WinQueryObject("<WP_START>")));
    PRFPROFILE pair;
    PrfQueryProfile(&pair);
    ASSERT_TRUE(PrfReset(&pair));
    Play({"await Work", "key a"});
    // Exactly one letter has arrived in the program, although the window of Work opened after that
    // of the program.
    EXPECT_EQ(Read("typed"), "a");
    // The program's loop does not end by itself here, so it is ended by force.
    Role::Crash(process);
}

// One thread stops the desktop while this one keeps sending requests until the stop has finished.
// Each request must succeed, no matter at what moment of the shutdown it comes.
TEST_F(Desktop, WhileItShutsDownNoRequestIsLost) {
    Start();
    std::atomic<bool> hasEnded = false;
    std::thread user([&] {
        Stop();
        hasEnded = true;
    });
    // Each program gets another name, so each request has to make a new object and cannot be
    // answered by updating an older one.
    for (int number = 0; !hasEnded; number++)
        EXPECT_TRUE(Create("WPProgram", ("Program " + std::to_string(number)).c_str(), "EXENAME=C:\\A.EXE"));
    user.join();
}

TEST_F(Desktop, ALogOutStartsNoNewShell) {
    const fs::path starts = Host("starts"); // gets a file at each start of the shell
    fs::create_directory(starts);
    Start();
    // The program mktemp makes a new file in the given folder each time it runs. As it is in the
    // startup folder, the number of files is the number of starts.
    const HOBJECT maker = Create("WPProgram", "Maker",
                                 "EXENAME=Z:\\usr\\bin\\mktemp;PROGTYPE=PM;PARAMETERS=-p " + starts.string());
    ASSERT_TRUE(WinCreateShadow(maker, WinQueryObject("<WP_START>")));
    Stop();
    Start();
    while (fs::is_empty(starts)) std::this_thread::yield();
    // Ends the processes by a signal, as a log out does. A shell that came back after that would
    // make a second file.
    EndAll(SIGTERM);
    EXPECT_EQ(std::distance(fs::directory_iterator(starts), {}), 1);
}

// A system profile that is older than the user profile does not know the latest folders. It would give their
// handles to other folders.
TEST_F(Desktop, ProfilesThatDoNotBelongTogetherStartNothing) {
    Start();
    const HOBJECT work = Create("WPFolder", "Work");
    ASSERT_TRUE(WinCreateShadow(work, WinQueryObject("<WP_START>")));
    Stop();
    // Read after the desktop has stopped and before Later exists, so this copy does not know the
    // handle of Later.
    const std::string older = Read("OS2\\OS2SYS.INI");
    Start();
    const HOBJECT later = Create("WPFolder", "Later");
    Stop();
    Write("OS2\\OS2SYS.INI", older);

    Start();
    Play({"await OS2.INI and OS2SYS.INI do not belong together", "key n"});
    // The handle may have another number now, so only its upper half, the kind, is compared. A
    // startup folder that was not found would give 0 here.
    EXPECT_EQ(WinQueryObject("<WP_START>") >> 16, work >> 16);
    EXPECT_NE(WinQueryObject("C:\\Desktop\\Later"), later) << "its number may have meant something else";
    Stop();
    for (int again = 0; again < 2; again++) { // the second time, no handle was given out in between
        Start();
        // After "yes" the next start asks nothing and opens the startup folder again, which is
        // seen by the window of Work. Then the older profile is put back for the second round.
        Play({"await OS2.INI and OS2SYS.INI do not belong together", "key y"});
        Stop();
        Start();
        Play({"await Work"});
        Stop();
        Write("OS2\\OS2SYS.INI", older);
    }
}

// The system profile may come from somebody else, and name a class library. A library runs code as soon as it
// is loaded, so the user must agree first.
TEST_F(Desktop, AClassLibraryThatAProfileHasBroughtWaitsForAYes) {
    const std::string library = platform::FindModuleFile("sample_classes");
    // One start and stop creates the profiles and the standard objects, so that only the class
    // added below is foreign.
    Start();
    Stop();
    ASSERT_TRUE(platform::NoteForeignObjects() &&
                PrfWriteProfileString(HINI_SYSTEMPROFILE, "PM_Objects", "Counter", library.c_str()));
    for (const char* answer : {"key Enter", "key Alt+y"}) {
        Start();
        // Comes before the answer in both rounds. The first time nobody has agreed yet, and the
        // second time the Enter of the first round must not have counted as a "yes".
        EXPECT_FALSE(Create("Counter", "Sheep"));
        Play({"await These programs would start with the desktop", answer});
        Stop();
    }
    Start();
    // The "yes" was stored, so the library may be used at this start without another question.
    EXPECT_TRUE(Create("Counter", "Sheep"));
}

// When the drive answers, the user has already refused what is in the first question. A "yes" to the second
// question must not allow that.
TEST_F(Desktop, AProgramOnARemoteDriveIsAskedAboutWhenTheDriveAnswers) {
    const std::string question = "await These programs would start with the desktop",
                      library = platform::FindModuleFile("sample_classes");
    // The program touch creates a file with the object's title when it runs, so the file shows
    // whether the program was started.
    const auto create = [](const char* title, const std::string& folder) {
        return Create("WPProgram", title,
                      "EXENAME=Z:\\usr\\bin\\touch;STARTUPDIR=" + folder + ";PARAMETERS=" + Host(title),
                      "<WP_START>");
    };
    fs::create_directory(Host("share"));
    Start();
    ASSERT_TRUE(create("Near", "C:\\Desktop") && create("Far", "C:\\share"));
    Stop();
    ASSERT_TRUE(platform::NoteForeignObjects() &&
                PrfWriteProfileString(HINI_SYSTEMPROFILE, "PM_Objects", "Counter", library.c_str()));
    Write("share.silent", "");
    Start("PM_REMOTE_DRIVE=" + Host("share"));
    // Near and the class library are in this first question, and Enter refuses them. Far is not in
    // it, because its working folder is on the silent drive.
    Play({question, "key Enter"});
    fs::remove(Host("share.silent"));
    Play({question, "key Alt+y"});
    // Waits up to about 3 seconds for the file. The "yes" allows only Far, so the file of Near and
    // the class must still be missing afterwards.
    for (int tries = 0; tries < 3000 && !fs::exists(Host("Far")); tries++) usleep(1000);
    EXPECT_TRUE(fs::exists(Host("Far")));
    EXPECT_FALSE(fs::exists(Host("Near")));
    EXPECT_FALSE(Create("Counter", "Sheep"));
}

// A command that is too long for one question is shown in several questions.
TEST_F(Desktop, ANoConcernsOnlyTheProgramsInItsQuestion) {
    const std::string question = "await These programs would start with the desktop";
    const auto create = [](const char* title, const std::string& setup) {
        return Create("WPProgram", title, "EXENAME=Z:\\usr\\bin\\touch;PARAMETERS=" + Host(title) + setup,
                      "<WP_START>");
    };
    ASSERT_TRUE(platform::NoteForeignObjects());
    Start();
    // The 1500 characters make the command of Long too long for one question, while Short fits
    // into one.
    ASSERT_TRUE(create("Long", ";SET X=" + std::string(1500, 'x')) && create("Short", ""));
    Stop();
    const auto startsNow = [](const char* title) {
        for (int tries = 0; tries < 3000 && !fs::exists(Host(title)); tries++) usleep(1000);
        // Removing the file tells whether it was there and also clears it away, so that the next
        // round does not see a file of this one.
        return fs::remove(Host(title));
    };
    // In the first round only the first part of Long is refused, and all later questions get a
    // "yes". Long must still not start, because all of its parts need a "yes", while Short is not
    // affected by the refusal.
    for (const char* answer : {"key Enter", "key Alt+y"}) {
        Start();
        Play({question, answer});
        for (int part = 0; part < 4; part++) Play({"key Alt+y"});
        EXPECT_TRUE(startsNow("Short"));
        // The conversion to a string compares the text and not the addresses of the two literals.
        if (answer == std::string("key Alt+y"))
            EXPECT_TRUE(startsNow("Long"));
        else
            EXPECT_FALSE(fs::exists(Host("Long")));
        Stop();
    }
}

TEST_F(Desktop, AfterAFaultInAClassLibraryItComesBackAndSaysSo) {
    // A class library can fail by a signal or by an exception that it does not catch. The desktop
    // must survive both in the same way.
    for (const char* fault : {"FAULT=SIGNAL", "FAULT=EXCEPTION"}) {
        Start();
        ASSERT_TRUE(WinRegisterObjectClass("Counter", "sample_classes"));
        const HOBJECT counter = Create("Counter", "Sheep");
        EXPECT_FALSE(WinSetObjectData(counter, fault));
        Play({"await The desktop was restarted because of an error in libsample_classes", "key Enter"});
        // The handle from before the fault is still valid after the restart, and the same setup
        // string no longer brings the desktop down.
        EXPECT_TRUE(WinSetObjectData(counter, fault));
        Stop(true);
    }
}

} // namespace
