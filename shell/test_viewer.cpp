// The viewer runs in the real module VIEWER, on a stack of its own. Whenever the viewer is about to wait, the
// test continues. After each user action of the test, the viewer runs until it waits again.
#include "shell/test_viewer.h"

#include "objects/test_file.h"
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/modules/modules.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "shell/frames.h"
#include "shell/test_fiber.h"
#include "support/error.h"
#include "viewer/annots/action_handler.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <set>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace {

// Lets a test play the user of a complete viewer within one thread. Input goes into the platform's
// queue through Feed, and functions go there through Start. Idle then alternates short waits with
// Turn, which resumes the viewer's fiber, until the screen stays unchanged. Waiting is the way
// back: the platform calls it before the viewer waits, and it yields to the test. All this shares
// the global session, which lives from the constructor of TestViewer to its destructor, and Launch
// must come before any input. If several tests are selected, each runs in a child process.
constexpr uint32_t kRound = 50;         // milliseconds: the period of the viewer's idle timer
constexpr uint32_t kAlertText = 0x7011; // the identifier of a message box's text

// A clock with the real time, except that waits of the viewer's thread only move it forward.
class SkippingClock : public platform::Clock {
public:
    uint64_t Milliseconds() override { return Real<std::chrono::steady_clock>() + skipped_; }
    // The skipped time is added before the division, so short waits add up: twenty waits of 50
    // milliseconds make one second.
    int64_t Seconds() override { return int64_t((Real<std::chrono::system_clock>() + skipped_) / 1000); }
    // Only the viewer's thread may skip time. Another thread that waits in a loop would otherwise
    // spin and push the clock far ahead.
    void Wait(uint32_t milliseconds) override {
        if (std::this_thread::get_id() == thread)
            skipped_ += milliseconds;
        else
            std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }
    // The thread that creates the session. The viewer's fiber runs on it too, so waits of the test
    // and of the viewer both skip time.
    const std::thread::id thread = std::this_thread::get_id();

private:
    template <class Clock> static uint64_t Real() {
        return uint64_t(
            std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
    }
    // Atomic, because other threads may read the clock while this thread moves it forward.
    std::atomic<uint64_t> skipped_ = 0;
};

// The data of the running test. It is global, because callbacks of the platform use it.
struct Session {
    SkippingClock clock;
    // Null until Launch has succeeded. Turn, Running and Quit allow for that.
    std::unique_ptr<TestFiber> viewer;
    int exitCode = 0;
    HWND messenger = 0; // its window procedure calls the functions given to Start
    // Holds one entry for each WM_USER message that is on its way to the messenger, in the same
    // order.
    std::deque<std::function<void()>> work;
    std::deque<std::string> answers;
    std::vector<std::string> alerts;
    // Waiting notes alerts at each wait, so the windows already noted are kept here. Otherwise an
    // alert that stays open would be listed many times.
    std::set<HWND> seenAlerts;
    int files = 0;
};
Session* session = nullptr;

void NoteAlert() {
    const std::string text = TestViewer::AlertText();
    if (!text.empty() && session->seenAlerts.insert(TestViewer::Dialog()).second)
        session->alerts.push_back(text);
}

// Ends the wait of a viewer function that the test has called directly. Closes an alert. Leaves the progress
// dialog of a print job open. Any other dialog is an error in the test, because functions that open one must
// be called through Start.
void DismissInDirectCall() {
    // The high bit of the key state means that the button is down. Releasing it ends a loop that
    // follows the pointer.
    if (WinGetKeyState(VK_BUTTON1) & 0x8000) {
        ADD_FAILURE() << "a direct call follows the pointer; make it through Start";
        platform::PlayLine("up 1");
    } else if (!TestViewer::AlertText().empty()) {
        // A question ignores input at first. The key is played only after that time, so that it
        // isn't lost.
        platform::Wait(platform::UntilQuestionsTakeInput());
        platform::PlayLine("key " + (session->answers.empty() ? "Enter" : session->answers.front()));
        if (!session->answers.empty()) session->answers.pop_front();
    } else if (!UIAppIsPrinting()) {
        ADD_FAILURE() << "a direct call waits in \"" << TestViewer::TextOf(WinQueryActiveWindow())
                      << "\"; make it through Start";
        platform::PlayLine("key Esc");
    }
}

// Called when the platform is about to wait. Other threads are ignored, because the session and
// the fiber belong to one thread. If the viewer's fiber is running, control returns to Turn.
// Otherwise the test itself has called a viewer function that waits, and there is no one to yield
// to, so the wait must be ended here.
void Waiting() {
    if (std::this_thread::get_id() != session->clock.thread) return;
    NoteAlert();
    if (session->viewer->Inside())
        session->viewer->Yield();
    else
        DismissInDirectCall();
}

MRESULT MessengerProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_USER) return WinDefWindowProc(window, message, mp1, mp2);
    // The entry is taken out before it runs, because the work may wait in a dialog. A further
    // Start would then enter this procedure again and must find its own entry at the front.
    const std::function<void()> work = std::move(session->work.front());
    session->work.pop_front();
    // Catches errors that the viewer raises, so that they become test failures and don't pass
    // through the platform's message handling.
    if (const RTErrorCode error = RTTry(work))
        ADD_FAILURE() << "the work of Start raised 0x" << std::hex << error;
    return 0;
}

void Turn() {
    // A fiber whose function has returned must not be resumed.
    if (!session->viewer || session->viewer->Done()) return;
    WinPostMsg(session->messenger, WM_NULL, 0, 0); // ends the viewer's current wait
    session->viewer->Resume();
}

// Only plays the line. The viewer reacts at its next turn, so several lines can be fed without a
// pause between them.
void Feed(const std::string& line) {
    if (!platform::PlayLine(line)) ADD_FAILURE() << "can't play: " << line;
}

std::string Numbers(std::initializer_list<int> numbers) {
    // Each number gets a space before it, so "move" with 50 and 400 becomes "move 50 400".
    std::string text;
    for (int number : numbers) text += " " + std::to_string(number);
    return text;
}

// Runs a program and returns its exit code, or 128 + n if signal n has ended it. Writes its output to the
// file `output` unless that is empty.
int Spawn(std::vector<std::string> arguments, const std::string& folder = "",
          const std::string& output = "") {
    // The pointers lead into the strings of `arguments`, which is therefore a copy that can be
    // changed. The list must end with null.
    std::vector<char*> pointers;
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The child performs these actions in the order in which they are added. So a relative output
    // path would count from the new folder.
    if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    if (!output.empty()) {
        posix_spawn_file_actions_addopen(&actions, 1, output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
        // Sends the error output to the same file, which must be open as the standard output by
        // then.
        posix_spawn_file_actions_adddup2(&actions, 1, 2);
    }
    pid_t child = 0;
    int status = 0;
    const bool started = posix_spawnp(&child, pointers[0], &actions, nullptr, pointers.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    // As in a shell, 127 means that the program could not be started.
    if (!started || waitpid(child, &status, 0) != child) return 127;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

// Runs each test in a process of its own, so that it finds the viewer as after its first start.
class OneProcessEach : public testing::Environment {
    void SetUp() override {
        const testing::UnitTest& all = *testing::UnitTest::GetInstance();
        // A child process gets a filter for one test, so it returns here and runs that test
        // itself. This also ends the recursion.
        if (all.test_to_run_count() <= 1) return;
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        std::vector<std::string> failed;
        for (int s = 0; s < all.total_test_suite_count(); s++)
            for (int t = 0; t < all.GetTestSuite(s)->total_test_count(); t++) {
                const testing::TestInfo& test = *all.GetTestSuite(s)->GetTestInfo(t);
                const std::string name = std::string(test.test_suite_name()) + "." + test.name();
                if (test.should_run() && !Passes(program, name)) failed.push_back(name);
            }
        for (const std::string& name : failed) std::printf("[  FAILED  ] %s\n", name.c_str());
        std::printf("%zu of %d tests failed\n", failed.size(), all.test_to_run_count());
        // _Exit doesn't flush the buffers, so the summary would be lost without this. Ending here
        // also keeps the tests from running again in this process.
        std::fflush(stdout);
        std::_Exit(failed.empty() ? 0 : 1);
    }

    static bool Passes(const std::string& program, const std::string& name) {
        // The process number keeps apart the files of test programs that run at the same time.
        // Within one program the children run one after another and can share the name.
        const std::string output =
            std::filesystem::temp_directory_path() / ("viewer-test." + std::to_string(getpid()));
        const bool passed = Spawn({program, "--gtest_brief=1", "--gtest_filter=" + name}, "", output) == 0;
        if (!passed)
            std::cout << "[ RUN      ] " << name << "\n" << std::ifstream(output).rdbuf() << std::endl;
        // Inserting an empty file sets the stream's fail bit, which would suppress all later
        // output.
        std::cout.clear();
        std::filesystem::remove(output);
        return passed;
    }
};
// Registered before main runs. The test library owns the object from then on and deletes it.
const testing::Environment* const oneProcessEach = testing::AddGlobalTestEnvironment(new OneProcessEach);

} // namespace

// --- Start and end -------------------------------------------------------------------------

TestViewer::TestViewer() {
    std::string name = std::filesystem::temp_directory_path() / "viewer.XXXXXX";
    // mkdtemp replaces the six X in place, so each viewer gets a new folder.
    folder = mkdtemp(name.data());
    data = folder + "/data";
    std::filesystem::create_directories(data + "/OS2");
    setenv("VELLIXA_DATA", data.c_str(), 1);
    platform::MapDrive(platform::BootDrive(), {data});
    // A script from the caller's environment must not play input into this viewer. RunProgram sets
    // the variable for its own child.
    unsetenv("PM_SCRIPT");
    setenv("VELLIXA_PLUG_INS", (folder + "/plug_ins").c_str(), 1); // none, unless the test puts some there
    // Names a socket that doesn't exist, so the printers of the computer don't influence the
    // tests.
    setenv("CUPS_SERVER", (folder + "/no-printers").c_str(), 1);
    session = new Session;
}

TestViewer::~TestViewer() {
    // The viewer must end first, while its clock and observer still work. Both refer to the
    // session, so they are taken away before it is deleted.
    Quit();
    platform::SetWaitingObserver(nullptr);
    platform::SetClock(nullptr);
    delete std::exchange(session, nullptr);
    // With an error code, a failure to remove the folder can't throw out of the destructor.
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
}

void TestViewer::Launch(const std::string& arguments, const char* screen) {
    setenv("PM_SCREEN", screen, 1);
    std::string failure;
    platform::Module* module = platform::LoadModule("VIEWER", &failure);
    ASSERT_TRUE(module) << failure;
    const auto run =
        reinterpret_cast<int (*)(const char*)>(platform::ModuleEntry(module, "processCommand__6ViewerFPCc"));
    // SetClock returns the previous clock. If the test has set a manual clock before Launch, that
    // one is put back, and time moves as the test decides.
    if (platform::Clock* own = platform::SetClock(&session->clock); dynamic_cast<platform::ManualClock*>(own))
        platform::SetClock(own);
    platform::SetWaitingObserver(Waiting);
    WinInitialize();
    WinCreateMsgQueue();
    WinRegisterClass("TestMessenger", MessengerProc, 0, 0);
    // The window belongs to this thread's queue. The viewer's message loop serves the same queue,
    // so the work of Start runs on the viewer's stack.
    session->messenger = WinCreateWindow(HWND_OBJECT, "TestMessenger", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    // The function holds a copy of the arguments, because it runs on after Launch has returned.
    // Nothing runs yet: the first turn in Idle starts the viewer.
    session->viewer = std::make_unique<TestFiber>([=] { session->exitCode = run(arguments.c_str()); });
    Idle();
}

bool TestViewer::Running() const { return session->viewer && !session->viewer->Done(); }

int TestViewer::Quit() {
    // One request may not be enough, for example while a dialog is open, so it is repeated. A held
    // button is released first, because a loop that follows the pointer would not end otherwise.
    // If the viewer was never launched, the loop is skipped and the result is 0.
    for (int tries = 0; Running(); tries++) {
        if (tries == 100) {
            ADD_FAILURE() << "the viewer doesn't end";
            std::abort();
        }
        for (int button : {1, 2})
            if (WinGetKeyState(uint32_t(VK_BUTTON1 + button - 1)) & 0x8000) Feed("up" + Numbers({button}));
        Feed("leave");
        Feed("quit");
        Turn();
    }
    return session->exitCode;
}

// --- Documents -----------------------------------------------------------------------------

std::string TestViewer::FileText(const Objects& objects, const char* trailer) {
    Objects all = objects;
    // The loop below relies on this order. With the objects 1, 2, 10 and 11, it finds 10 in the
    // third place and inserts 3, then 4, and so on up to 9. The size is read anew each time,
    // because it grows with each insertion.
    std::ranges::sort(all);
    // Missing object numbers get the object null, because a new file's cross-reference table has no gaps.
    for (int number = 1; number <= int(all.size()); number++)
        if (all[size_t(number - 1)].first > number) all.insert(all.begin() + number - 1, {number, "null"});
    return TestFile().Add(all, trailer).text;
}

std::string TestViewer::Stream(const std::string& contents, const std::string& entries) {
    return TestStream(entries, contents);
}

TestViewer::Objects TestViewer::Pages(const std::vector<std::string>& contents, const std::string& catalog,
                                      const std::string& page) {
    // The page tree is object 2. Its text stays empty until the list of its pages is complete.
    Objects objects = {{1, "<< /Type /Catalog /Pages 2 0 R " + catalog + " >>"}, {2, ""}};
    std::string kids;
    // Each page takes two numbers: 10 for the first page and 11 for its contents, then 12 and 13.
    // The numbers 3 to 9 are left for objects that a test adds.
    int number = 10;
    for (const std::string& content : contents) {
        objects.push_back({number, "<< /Type /Page /Parent 2 0 R /Contents " + std::to_string(number + 1) +
                                       " 0 R " + page + " >>"});
        objects.push_back({number + 1, Stream(content)});
        kids += std::to_string(number) + " 0 R ";
        number += 2;
    }
    // Pages inherit the media box and the font from here. An entry in `page`, such as a larger
    // /MediaBox, takes precedence.
    objects[1].second = "<< /Type /Pages /Kids [" + kids + "] /Count " + std::to_string(contents.size()) +
                        " /MediaBox [0 0 200 200] /Resources << /Font << /F << /Type /Font /Subtype /Type1"
                        " /BaseFont /Helvetica >> >> >> >>";
    return objects;
}

std::string TestViewer::Write(const std::string& name, const std::string& bytes) const {
    // The stream is a temporary object, so the file is closed and complete before its path is
    // returned.
    std::ofstream(folder + "/" + name, std::ios::binary) << bytes;
    return folder + "/" + name;
}

UIDoc* TestViewer::OpenFile(const std::string& hostPath) {
    // Shared with the work, which may still be waiting in a dialog when Start returns. The result
    // is then null, and the work can store its document later without touching a dead variable.
    const auto document = std::make_shared<UIDoc*>();
    Start([=] {
        const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(hostPath).c_str()));
        *document = UIDocOpenFromFile(path.get(), nullptr, nullptr);
    });
    return *document;
}

UIDoc* TestViewer::Open(const Objects& objects) {
    return OpenFile(Write("test" + std::to_string(++session->files) + ".pdf", FileText(objects)));
}

UIDoc* TestViewer::OpenPages(const std::vector<std::string>& contents, const std::string& catalog,
                             const std::string& page) {
    return Open(Pages(contents, catalog, page));
}

// --- What the user does ----------------------------------------------------------------------

void TestViewer::Play(const std::string& line) {
    Feed(line);
    Idle();
}

void TestViewer::Key(const std::string& name) { Play("key " + name); }
void TestViewer::Type(const std::string& utf8) { Play("text " + utf8); }
void TestViewer::Hold(const std::string& key) { Play("hold " + key); }
void TestViewer::Release(const std::string& key) { Play("release " + key); }
void TestViewer::Move(Point to) { Play("move" + Numbers({to.x, to.y})); }
void TestViewer::Up(int button) { Play("up" + Numbers({button})); }

// Waits first. Otherwise this press and the previous one could count as a double click.
void TestViewer::Down(int button) {
    // With the skipping clock, this wait takes no real time.
    platform::Wait(uint32_t(WinQuerySysValue(SV_DBLCLKTIME)));
    Play("down" + Numbers({button}));
}

void TestViewer::Click(Point at, int button) {
    Move(at);
    Down(button);
    Up(button);
}

void TestViewer::DoubleClick(Point at) {
    Move(at);
    platform::Wait(uint32_t(WinQuerySysValue(SV_DBLCLKTIME)));
    // The lines are fed without Idle between them. Its rounds would move the clock forward, and
    // the two presses could be too far apart for a double click.
    for (const char* line : {"down 1", "up 1", "down 1", "up 1"}) Feed(line);
    Idle();
}

void TestViewer::Drag(Point from, Point to) {
    Move(from);
    Down();
    // Stops halfway, so that the viewer sees the pointer move with the button held before it
    // reaches the end.
    Move({(from.x + to.x) / 2, (from.y + to.y) / 2});
    Move(to);
    Up();
}

void TestViewer::Wheel(Point at, int lines) {
    Move(at);
    Play("wheel" + Numbers({lines}));
}

void TestViewer::Drop(Point at, const std::vector<std::string>& hostPaths) {
    Move(at);
    DRAGINFO* info = DrgAllocDraginfo(uint32_t(hostPaths.size()));
    for (uint32_t i = 0; i < hostPaths.size(); i++) {
        const std::string path = platform::DrivePath(hostPaths[i]);
        // Splits the path after its last backslash: "C:\A\B.PDF" gives the container "C:\A\" and
        // the name "B.PDF".
        const size_t name = path.rfind('\\') + 1;
        const DRAGITEM item = {.hstrContainerName = DrgAddStrHandle(path.substr(0, name).c_str()),
                               .hstrSourceName = DrgAddStrHandle(&path[name])};
        DrgSetDragitem(info, &item, sizeof item, i);
    }
    Start([info] {
        POINTL pointer;
        WinQueryPointerPos(&pointer);
        // The window under the pointer gets the drop, so Move must come first. True includes child
        // windows in the search.
        const HWND target = WinWindowFromPoint(HWND_DESKTOP, &pointer, true);
        // As in a real drag, the target must accept the files before they are dropped. A failed
        // check leaves only this function, not the test.
        ASSERT_EQ(LowWord(WinSendMsg(target, DM_DRAGOVER, WordOf(info), 0)), DOR_DROP);
        WinSendMsg(target, DM_DROP, WordOf(info), 0);
    });
}

void TestViewer::Menu(const char* itemName) {
    const RTWord command = UIMenuItemGetServerData(
        UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), itemName)).get());
    ASSERT_NE(command, 0) << "there is no menu item " << itemName;
    // Posted rather than sent, so that the command runs in the viewer's fiber and may open a
    // dialog.
    WinPostMsg(Frame(), WM_COMMAND, command, Words(CMDSRC_MENU, false));
    Idle();
}

void TestViewer::RegisterClosingAction() {
    // Static, because the viewer is given its address and uses it after this method has returned.
    // The action closes the document while the viewer is still performing it.
    static const UIActionHandlerProcs closer = {
        .perform =
            [](RTWord, PDAction, UIDoc*) {
                UIMenuItemExecute(
                    UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), "Close")).get());
            },
        .effect = [](PDAction, UIDoc*, char*, int32_t) { return kEffectInside; }};
    UIAppRegisterActionHandler(&closer, 0, "Closer", "Closer");
}

void TestViewer::ClickControl(uint32_t control) {
    const HWND window = WinWindowFromID(Dialog(), control);
    ASSERT_TRUE(window) << "no dialog with the control " << control << " is active";
    Click({Bounds(window).left + 8, Middle(window).y}); // on the mark of a check box
}

void TestViewer::Start(std::function<void()> work) {
    // The work must be in the list before its message can arrive. Start returns when the viewer is
    // idle, even if the work still waits in a dialog.
    session->work.push_back(std::move(work));
    WinPostMsg(session->messenger, WM_USER, 0, 0);
    Idle();
}

// Lets the viewer run until it draws nothing for several rounds, or up to a maximum, because some work never
// ends. Then waits until questions accept input.
void TestViewer::Idle() {
    constexpr int kQuietRounds = 3, kMostRounds = 400, kMostWhileHeld = 3;
    // A round lasts 50 milliseconds, so the limit is 20 seconds of the viewer's time. While the
    // button is held, three rounds must do.
    const int most = WinGetKeyState(VK_BUTTON1) & 0x8000 ? kMostWhileHeld : kMostRounds;
    Turn();
    for (int round = 0, quiet = 0; Running() && quiet < kQuietRounds && round < most; round++) {
        const uint64_t before = platform::ScreenChanges();
        Pass(kRound);
        // Any drawing or a waiting idle task starts the count again, so the quiet rounds must
        // follow each other directly.
        quiet = Running() && platform::ScreenChanges() == before && UIViewIdleListIsEmpty() ? quiet + 1 : 0;
    }
    if (Running()) Pass(int(platform::UntilQuestionsTakeInput()));
}

void TestViewer::Pass(int milliseconds) {
    // The time passes in steps with a turn after each, so that timers fire on the way: 120 becomes
    // 50, 50 and 20.
    for (int left = milliseconds; left > 0; left -= int(kRound)) {
        platform::Wait(std::min(uint32_t(left), kRound));
        Turn();
    }
}

// --- What the user sees ----------------------------------------------------------------------

std::vector<uint32_t> TestViewer::Pixels(const UIRect32& area) {
    return platform::ScreenPixels({area.left, area.top, area.right, area.bottom});
}

uint32_t TestViewer::Pixel(Point at) { return Pixels({at.x, at.y, at.x + 1, at.y + 1})[0]; }
int TestViewer::Count(const UIRect32& area, uint32_t color) {
    return int(std::ranges::count(Pixels(area), color));
}
void TestViewer::Shot(const std::string& hostPath) { EXPECT_TRUE(platform::SaveScreen(hostPath)); }

HWND TestViewer::Frame() { return UILCurrentFrame() ? HWND(UIWindowGetServerData(UILCurrentFrame())) : 0; }
std::string TestViewer::Title() { return TextOf(Frame()); }

// The viewer's frames have a client window and dialogs don't. So an active frame gives 0 here.
HWND TestViewer::Dialog() {
    const HWND active = WinQueryActiveWindow();
    return WinIsWindowVisible(active) && !WinWindowFromID(active, FID_CLIENT) ? active : 0;
}

std::string TestViewer::TextOf(HWND window) { return platform::DialogItem(window).Text(); }

std::string TestViewer::AlertText() { return Dialog() ? TextOf(WinWindowFromID(Dialog(), kAlertText)) : ""; }

UIView* TestViewer::ViewOfType(const char* type, int nth) {
    if (!UILCurrentFrame()) return nullptr;
    // Searches level by level, and `nth` counts the matches from 0. Children are taken from the
    // last to the first. A hidden view is skipped together with all views inside it.
    for (std::deque<UIView*> views = {UIWindowGetMainView(UILCurrentFrame())}; !views.empty();
         views.pop_front()) {
        UIView* view = views.front();
        if (!view || !UIViewIsVisible(view)) continue;
        if (std::string_view(UIViewGetType(view)) == type && nth-- == 0) return view;
        for (int32_t i = UIViewGetNumChildren(view); i-- > 0;) views.push_back(UIViewGetNthChild(view, i));
    }
    return nullptr;
}

UIRect32 TestViewer::Bounds(HWND window) {
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    POINTL corner = {0, rect.yTop};
    WinMapWindowPoints(window, HWND_DESKTOP, &corner, 1);
    // The platform measures upwards from the bottom of the screen, but tests measure downwards. On
    // a screen 768 high, an upper edge at 700 becomes 68.
    const int32_t top = WinQuerySysValue(SV_CYSCREEN) - corner.y;
    return {corner.x, top, corner.x + rect.xRight, top + rect.yTop};
}

UIRect32 TestViewer::Bounds(UIView* view) { return Bounds(HWND(UIViewGetServerData(view))); }

// Empties the list, so the next call returns only later alerts.
std::vector<std::string> TestViewer::TakeAlerts() { return std::exchange(session->alerts, {}); }
// Each key answers one alert of a direct call, in the order given. Without a key, the alert gets
// Enter.
void TestViewer::Answer(const std::string& key) { session->answers.push_back(key); }

// --- The program from outside ------------------------------------------------------------------

TestViewer::Outcome TestViewer::RunProgram(const std::vector<std::string>& arguments,
                                           const std::string& script, const std::string& program) const {
    // A program that hangs is ended after 100 seconds, and the exit code is then 124.
    std::vector<std::string> command = {"timeout",
                                        "100",
                                        "env",
                                        "PM_SCREEN=1024x768",
                                        "PM_SCRIPT=" + Write("script.txt", script),
                                        program.empty() ? PROGRAMS "/vellixa" : program};
    command.insert(command.end(), arguments.begin(), arguments.end());
    const int exitCode = Spawn(command, folder, folder + "/output.txt");
    std::ifstream output(folder + "/output.txt");
    return {exitCode, {std::istreambuf_iterator<char>(output), {}}};
}
