// Each task works on one file or folder after the other. A small file is handled on the windows' thread if it
// is on a drive of this machine and stays on the same file system. All other files and folders are handled on
// another thread. The windows' thread handles messages meanwhile, and also between two objects.
#include "platform/desktop/pmwp/views/user_task.h"

#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/last_error.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/classes/programs.h"
#include "platform/desktop/pmwp/views/task_failures.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/timer.h"

#include <algorithm>
#include <future>
#include <map>
#include <span>
#include <sys/stat.h>
#include <thread>
#include <utility>

namespace platform::desktop {

namespace {

// Times in milliseconds. A task that takes no longer than kMoment gets no progress window.
constexpr uint64_t kMoment = 300, kBetweenMessages = 50, kBetweenCommits = 500, kPatienceAtEnd = 3000;
constexpr std::chrono::milliseconds kPauseForCancel(200); // the pause after the start of a program

constexpr size_t kMostAtOnce = 10; // the largest number of objects opened or printed without a question

class ProgressDialog;

std::vector<FileProgress::Trouble> troubles; // the files that TakeTroubles returns next
// The number of tasks that have not ended. A task that was canceled does not count.
std::atomic<size_t> unfinished = 0;

// Whether a file is so small that copying, moving or deleting it takes less time than passing the work to
// another thread. Returns false for a symbolic link, which may lead to a large file. Returns false if a path
// is on a remote drive, or if `target` is on another file system, which may be slow.
bool IsQuick(const std::string& path, const std::string& target) {
    constexpr off_t kMostBytes = 256 << 10;
    struct stat file, folder;
    return !IsOnRemoteDrive(path) && !IsOnRemoteDrive(target) &&
           lstat(HostPath(path).value_or("").c_str(), &file) == 0 && S_ISREG(file.st_mode) &&
           file.st_size <= kMostBytes &&
           stat(HostPath(SplitPath(target).first).value_or("").c_str(), &folder) == 0 &&
           folder.st_dev == file.st_dev;
}

// While an object of this class exists, the shell waits for at most 3 s for an answer from a remote drive.
// Create one before messages are handled in the middle of a task. A task waits for its own drives without a
// limit, and the work on these messages would otherwise do the same.
class WithoutTaskDrives {
    const Awaiting nobody_, anybody_ = Awaiting(std::vector<std::string>());
};

class UserTask {
public:
    // The task whose work is being done. This is null while messages are handled during a task, because work
    // that the user starts then is a new task.
    static UserTask* current;
    static std::vector<UserTask*> withWindow; // tasks with a progress window, the latest last

    UserTask(size_t objects, TextId what)
        : objects_(objects), what_(what), manyFiles_(objects > 1 ? new ManyFiles : nullptr) {}
    ~UserTask();

    void Begin(WPObject* object) { Describe(object, what_), begun_++; }
    void Describe(WPObject* object, TextId work) { object_ = object, work_ = work; }
    // Notes the failures of the work on `object`, or cancels the task if the user has canceled that work.
    // `isDone` is what the work has returned, and `text` is the message if it has failed.
    void NoteOutcome(WPObject* object, TextId text, bool isDone);
    bool StartsPrograms() const { return what_ == kTextOpening && objects_ > 1; }

    // Calls `work` on another thread if the shell has windows, and returns its result. If this takes longer
    // than a moment, opens the progress window and handles messages meanwhile.
    APIRET Run(const FileWork& work, FileProgress* progress);
    // Waits for a moment after a program was started, so that the user can cancel the task before the next
    // one is started.
    void PauseForCancel();
    // Opens the progress window and handles the messages that are waiting. Does nothing if the task has just
    // begun or has just handled messages, or if the shell has no windows.
    void HandleMessagesInTime();
    // Saves the changes to the desktop's objects and settings. Returns false if this call or an earlier one
    // for the same task has lost a change.
    bool Store() { return isStored_ &= TheWorkplace().CommitLosesNothing(); }
    // Whether the folder that contains `path` is still on the same file system as before. The first call for
    // a folder stores its file system, and returns true. Also returns true if the folder cannot be read.
    bool KeepsDrive(const std::string& path);
    void Cancel();
    bool IsCanceled() const { return isCanceled_; }
    // Whether the shell must not end yet, because this task is still working. Returns false if the work is
    // done, or if a drive that it needs does not answer.
    bool MustBeAwaited() const;
    // Whether the task has taken the WM_QUIT of a shutdown from the message queue. Returns false for that of
    // a log-out.
    bool IsInShutdown() const { return quit_.value_or(0) != 0; }
    // Returns a function to call after this task has ended. If the task has taken a WM_QUIT from the message
    // queue, the function posts it again, so that the message loop outside the task ends, too. Otherwise, it
    // does nothing.
    std::function<void()> QuitForOuterLoop() const;

    // Whether the task still has to work on `object`, on something inside it, or on a folder that contains
    // it. Also returns true for a folder into which the task copies or moves files.
    bool Needs(WPObject* object) const;
    // The objects on which this task will work later. They must not be deleted before that. Empty if the task
    // itself deletes objects.
    std::span<WPObject* const> waiting;
    std::string target; // the target path of the latest WorkOnFiles
    TaskFailures failures;

    // Works on the next object if that is a small file. Otherwise returns false.
    std::function<bool()> doNextSmall;
    void ContinueBehindQuestion();

    std::string Description() const; // such as: Copying "Letters"
    std::string HowFar() const;      // the numbers of objects, files and bytes so far

private:
    void OpenWindow();
    void HandleMessages(const std::function<bool()>& isOver);
    void PrepareForEnd();

    const size_t objects_;
    const TextId what_;
    WPObject* object_ = nullptr;       // the object on which the task is working
    TextId work_ = {};                 // the text in the progress window
    size_t begun_ = 0;                 // the number of objects on which work has begun
    FileProgress* progress_ = nullptr; // the progress of the work on another thread, or null
    bool isCanceled_ = false, isStored_ = true;
    std::optional<MPARAM> quit_; // the first parameter of the WM_QUIT that was taken from the queue
    uint64_t quitAt_ = 0;
    const std::function<bool()>* isOver_ = nullptr; // the condition for which HandleMessages waits
    const HWND active_ = ShellHasWindows() ? WinQueryActiveWindow() : 0;
    const uint64_t started_ = Milliseconds();
    uint64_t handled_ = started_, stored_ = started_;
    const std::unique_ptr<ManyFiles> manyFiles_; // null if there is only one object
    std::map<std::string, dev_t> drives_;        // the file systems of the target folders
    std::unique_ptr<ProgressDialog> dialog_;
};

UserTask* UserTask::current = nullptr;
std::vector<UserTask*> UserTask::withWindow;

class ProgressDialog : public DialogWindow {
public:
    explicit ProgressDialog(UserTask* task) : task_(*task) {}

    // Starts a timer. Its message comes after all others that are waiting, and IsAllHandled then returns
    // true.
    void NoticeWhenAllIsHandled() {
        isAllHandled_ = false;
        WinStartTimer(Window(), kLastTimer, 1);
    }
    bool IsAllHandled() const { return isAllHandled_ || !WinIsWindow(Window()); }

private:
    enum : uint32_t { kWhat = 10, kHowFar };
    enum : uint32_t { kLookTimer = 1, kLastTimer };
    static constexpr uint32_t kLookPeriod = 100;

    void Init() override {
        Show();
        WinStartTimer(Window(), kLookTimer, kLookPeriod);
    }

    void Show() {
        Item(kWhat).SetText(task_.Description());
        Item(kHowFar).SetText(task_.IsCanceled() ? Text(kTextCanceling) : task_.HowFar());
        Item(DID_CANCEL).Enable(!task_.IsCanceled());
    }

    void Cancel() override {
        task_.Cancel();
        Show();
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message == WM_TIMER && mp1 == kLastTimer) {
            WinStopTimer(Window(), kLastTimer);
            isAllHandled_ = true;
        } else if (message == WM_BUTTON1DOWN) {
            Item(DID_CANCEL).Focus();
        } else if (message == WM_TIMER) {
            FollowMovedFiles();
            Show();
            task_.ContinueBehindQuestion();
        }
        return DialogWindow::Handle(message, mp1, mp2) || message == WM_INITDLG; // no button gets the focus
    }

    UserTask& task_;
    bool isAllHandled_ = false;
};

UserTask::~UserTask() {
    if (!dialog_) return;
    std::erase(withWindow, this);
    CloseAndReturn(dialog_->Window(), StartsPrograms() ? 0 : active_);
    TheWorkplace().onChange(true); // refreshes the views, which show changes only rarely during a task
}

std::string UserTask::Description() const {
    const std::string title = object_ ? platform::OneLine(object_->wpQueryTitle()) : "";
    return work_ ? Text(work_, title) : title;
}

std::string UserTask::HowFar() const {
    const uint64_t done = progress_ ? progress_->done.load() : 0,
                   total = progress_ ? progress_->total.load() : 0;
    const std::string ofFiles = total  ? Text(kTextCopiedSoFar, SizeText(done) + " / " + SizeText(total))
                                : done ? Text(kTextDeletedSoFar, std::to_string(done))
                                       : "";
    if (objects_ < 2) return ofFiles;
    const std::string ofObjects =
        Text(kTextObjectsSoFar, std::to_string(begun_) + " / " + std::to_string(objects_));
    return ofFiles.empty() ? ofObjects : ofObjects + "   " + ofFiles;
}

bool UserTask::Needs(WPObject* object) const {
    const auto isIn = [](WPObject* inner, WPObject* outer) {
        while (inner && inner != outer) inner = inner->wpQueryFolder();
        return inner != nullptr;
    };
    const auto isNeeded = [&](WPObject* other) {
        return !other->IsFreed() && (isIn(object, other) || isIn(other, object));
    };
    const bool isBusy = progress_ && work_ != kTextDeleting;
    const auto* file = dynamic_cast<WPFileSystem*>(object);
    const bool isTarget = file && IsIn(target, file->wpQueryRealName());
    // If the original of a move is already being deleted, the copy must be kept, even if the task was
    // canceled.
    if (isBusy && isTarget) return true;
    return !isCanceled_ && ((isBusy && isNeeded(object_)) || std::ranges::any_of(waiting, isNeeded) ||
                            (isTarget && !waiting.empty()));
}

// A network drive can be disconnected during a task. Files would then be saved in its empty mount point, and
// would be hidden as soon as the drive is back. So the folder must keep the device number that it had at the
// first call for this folder.
bool UserTask::KeepsDrive(const std::string& path) {
    const std::string folder = SplitPath(path).first;
    struct stat status;
    // The dot makes the host mount a drive that is mounted on demand. If the folder cannot be read, return
    // true, because the task then fails by itself, with a better error.
    if (stat((HostPath(folder).value_or("") + "/.").c_str(), &status) != 0) return true;
    return drives_.try_emplace(folder, status.st_dev).first->second == status.st_dev;
}

void UserTask::Cancel() {
    if (!std::exchange(isCanceled_, true)) unfinished--;
    if (progress_) progress_->isCanceled = true;
}

bool UserTask::MustBeAwaited() const {
    if (!isOver_ || (*isOver_)()) return false;
    std::vector<std::string> paths = object_ ? PathsToOpen(object_) : std::vector<std::string>();
    if (!target.empty()) paths.push_back(target);
    return std::ranges::all_of(paths, AnswersSoon);
}

// Opens the progress window and activates it, so that Esc cancels the task. The window is not activated if
// the shell had no active window when the task began, or if the user has activated another one since then.
// The Cancel button gets the focus only when the user returns to the progress window, so that nobody presses
// it by mistake.
void UserTask::OpenWindow() {
    if (dialog_) return;
    dialog_ = std::make_unique<ProgressDialog>(this);
    dialog_->Load(0, ShellModule(), kDialogFileWork);
    withWindow.push_back(this);
    EnterInWindowList(dialog_->Window());
    const bool hasGone = WinQueryActiveWindow() != active_ || !IsOwnWindow(active_);
    WinSetWindowPos(dialog_->Window(), HWND_TOP, 0, 0, 0, 0,
                    SWP_ZORDER | SWP_SHOW | (hasGone ? 0u : SWP_ACTIVATE));
    platform::SetFirstFocus(dialog_->Window(), dialog_->Item(DID_CANCEL).Window());
}

void UserTask::HandleMessages(const std::function<bool()>& isOver) {
    UserTask* const own = std::exchange(current, nullptr);
    const WithoutTaskDrives meanwhile;
    const auto* const outer = std::exchange(isOver_, &isOver);
    while (!isOver()) {
        if (const uint64_t now = Milliseconds(); now >= stored_ + kBetweenCommits) {
            Store();
            stored_ = Milliseconds();
        }
        QMSG message;
        if (WinGetMsg(&message))
            WinDispatchMsg(&message);
        else if (!quit_ || *quit_) // after a log-out (0), a shutdown changes nothing
            quit_ = message.mp1, quitAt_ = Milliseconds();
        if (quit_) PrepareForEnd();
    }
    isOver_ = outer;
    current = own;
    handled_ = Milliseconds();
}

// Cancels the task after a WM_QUIT, so that the shell can end. In a shutdown, the task continues until all
// other programs have ended, because the user can still stop the shutdown in one of them. If the canceled
// task has not ended after 3 s, all other tasks are canceled, too. From then on, the shell waits only for
// tasks whose drives answer.
void UserTask::PrepareForEnd() {
    using platform::ShutdownState;
    const ShutdownState state = FollowEnd(*quit_);
    if (state == ShutdownState::Waits) return void(quitAt_ = Milliseconds());
    if (state == ShutdownState::Declined) return quit_.reset();
    Cancel();
    if (Milliseconds() <= quitAt_ + kPatienceAtEnd) return;
    for (UserTask* task : withWindow) task->Cancel();
    if (std::ranges::none_of(withWindow, &UserTask::MustBeAwaited)) EndDespiteTask();
    quitAt_ = Milliseconds();
}

std::function<void()> UserTask::QuitForOuterLoop() const {
    if (!quit_) return [] {};
    const HMQ queue = HMQ(WinQueryWindowULong(dialog_->Window(), QWL_HMQ));
    return [queue, quit = *quit_] { WinPostQueueMsg(queue, WM_QUIT, quit, 0); };
}

// Works on the next objects of the task while a dialog is open, as long as they are small files.
//
// A task regularly calls HandleMessages. If one of the messages opens a dialog, HandleMessages returns only
// after the user has closed the dialog. The task would stand still until then. So the timer of the progress
// window calls this function.
//
// If the work on a file handles messages, the timer can call this function again in the middle of that work.
// Then the next file must not be begun. So `doNextSmall` is null during the work.
void UserTask::ContinueBehindQuestion() {
    if (!doNextSmall || !isOver_ || !(*isOver_)()) return;
    const std::function<bool()> doNext = std::exchange(doNextSmall, nullptr);
    UserTask* const other = std::exchange(current, this);
    const uint64_t start = Milliseconds();
    while (!isCanceled_ && Milliseconds() < start + kBetweenMessages && doNext()) continue;
    doNextSmall = doNext;
    current = other;
}

void UserTask::HandleMessagesInTime() {
    const uint64_t now = Milliseconds();
    if (!ShellHasWindows() || now < started_ + kMoment || now < handled_ + kBetweenMessages) return;
    OpenWindow();
    dialog_->NoticeWhenAllIsHandled();
    HandleMessages([&] { return dialog_->IsAllHandled(); });
}

APIRET UserTask::Run(const FileWork& work, FileProgress* progress) {
    if (!ShellHasWindows()) return work(progress);
    progress_ = progress;
    progress->isCanceled = isCanceled_;
    std::atomic<HMQ> queue = 0;
    std::atomic<bool> isDone = false;
    std::future<APIRET> result = std::async(std::launch::async, [&] {
        const APIRET code = work(progress);
        isDone = true;
        if (queue) WinPostQueueMsg(queue, WM_NULL, 0, 0);
        return code;
    });
    const uint64_t now = Milliseconds(),
                   patience = std::max(started_ + kMoment, now + kBetweenMessages) - now;
    if (result.wait_for(std::chrono::milliseconds(patience)) != std::future_status::ready) {
        OpenWindow();
        queue = HMQ(WinQueryWindowULong(dialog_->Window(), QWL_HMQ));
        HandleMessages(
            [&] { return isDone || result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    }
    progress_ = nullptr;
    return result.get();
}

void UserTask::PauseForCancel() {
    OpenWindow();
    WinSetWindowPos(dialog_->Window(), HWND_TOP, 0, 0, 0, 0, SWP_ZORDER);
    if (StartsPrograms()) WinSetSysModalWindow(dialog_->Window()); // other programs' windows stay below
    FileProgress progress;
    Run([](FileProgress*) { return std::this_thread::sleep_for(kPauseForCancel), APIRET(NO_ERROR); },
        &progress);
}

void UserTask::NoteOutcome(WPObject* object, TextId text, bool isDone) {
    const uint32_t error = TakeLastError();
    const std::vector<FileProgress::Trouble> missed = TakeTroubles();
    if (error == ERROR_INTERRUPT) {
        if (!isDone) Cancel();
    } else if (!missed.empty()) {
        failures.AddFiles(missed, isDone);
    } else if (!isDone) {
        failures.Add(text, platform::OneLine(object->wpQueryTitle()), error);
    }
}

// Makes the work in a scope a part of the present task. If there is no task, creates one that ends with the
// scope. The destructor then shows the message about the task's failures.
class TaskScope {
public:
    TaskScope(HWND owner, size_t objects, TextId what)
        : owner_(owner), own_(UserTask::current ? nullptr : std::make_unique<UserTask>(objects, what)) {
        if (own_) UserTask::current = own_.get(), unfinished++;
    }
    ~TaskScope() {
        if (!own_) return;
        UserTask::current = nullptr;
        const bool isCanceled = own_->IsCanceled(), isShutdown = own_->IsInShutdown();
        const std::function<void()> passOnQuit = own_->QuitForOuterLoop();
        std::string failures = own_->failures.Message();
        if (isShutdown && !failures.empty()) failures += "\n\n" + Text(kTextShutdownWaits);
        // Programs that were just started open their windows below this empty system-modal window, and so do
        // not cover the message.
        HWND floor = 0;
        if (own_->StartsPrograms() && !failures.empty()) {
            floor = WinCreateWindow(HWND_DESKTOP, WC_FRAME, "", WS_VISIBLE, 0, 0, 0, 0, 0, HWND_TOP, 0);
            WinSetSysModalWindow(floor);
            WinSetActiveWindow(floor);
        }
        own_.reset(); // closes the progress window
        // A WM_QUIT closes the message box with the failures. In a shutdown, it is posted only when the user
        // has closed that box. At a log-out, the shell must end without waiting for the user.
        if (!isShutdown) passOnQuit();
        if (!failures.empty()) Tell(floor ? 0 : owner_, failures);
        if (floor) WinDestroyWindow(floor); // activates the program that was started last
        if (!isCanceled) unfinished--;
        if (isShutdown) passOnQuit();
    }
    TaskScope(const TaskScope&) = delete;

    bool IsNew() const { return own_ != nullptr; }

private:
    const HWND owner_;
    std::unique_ptr<UserTask> own_;
};

} // namespace

void DoForUser(const std::vector<WPObject*>& objects, HWND owner, const TaskTexts& texts,
               const std::function<bool(WPObject*)>& work) {
    const bool startsMany = texts.question && objects.size() > kMostAtOnce;
    const auto isConfirmed = [&] {
        return Confirm(owner, Text(texts.question, std::to_string(objects.size())));
    };
    if (startsMany && !AskWithinTask(isConfirmed)) return;
    const TaskScope scope(owner, objects.size(), texts.name);
    UserTask& task = *UserTask::current;
    auto next = objects.begin();
    const auto doNext = [&] {
        WPObject* object = *next++;
        if (scope.IsNew()) task.Begin(object);
        if (scope.IsNew() && texts.name != kTextDeleting) task.waiting = {next, objects.end()};
        if (object->IsFreed()) return;
        const AwaitedFiles files(object, texts.question ? PathsToOpen(object) : PathsToChange(object));
        if (!files) return task.Cancel();
        if (object->IsFreed()) return;
        TakeLastError(), TakeTroubles(); // clears errors from earlier work
        const bool isDone = work(object);
        task.NoteOutcome(object, texts.failure, isDone);
    };
    if (scope.IsNew() && !texts.question)
        task.doNextSmall = [&] {
            const auto* file = next == objects.end() ? nullptr : dynamic_cast<WPFileSystem*>(*next);
            const std::string path = file ? file->wpQueryRealName() : "";
            return IsQuick(path, path) && (doNext(), true);
        };
    while (next != objects.end() && !task.IsCanceled()) {
        doNext();
        if (startsMany) task.PauseForCancel();
        if (scope.IsNew() && next != objects.end()) task.HandleMessagesInTime();
    }
    if (scope.IsNew() && !texts.question && !task.Store()) task.failures.AddWarning(Text(kTextNotSaved));
}

Startable* ProgramFor(WPObject* target) {
    auto* program = dynamic_cast<Startable*>(target);
    auto* file = program ? nullptr : dynamic_cast<WPDataFile*>(target);
    return file ? dynamic_cast<Startable*>(file->wpQueryAssociatedProgram()) : program;
}

std::vector<std::string> PathsToOpen(WPObject* object) {
    std::vector<std::string> paths;
    if (auto* shadow = dynamic_cast<WPShadow*>(object);
        shadow && IsOfKind(shadow->LinkHandle(), Kind::FileSystem))
        paths.push_back(TheWorkplace().handles.PathOf(NumberOf(shadow->LinkHandle())));
    WPObject* target = object->Target();
    if (auto* file = dynamic_cast<WPFileSystem*>(target)) paths.push_back(file->wpQueryRealName());
    if (auto* disk = dynamic_cast<WPDisk*>(target))
        paths.push_back({char('A' + disk->wpQueryLogicalDrive() - 1), ':'});
    if (Startable* program = ProgramFor(target)) {
        const PROGDETAILS details = program->wpQueryProgDetails();
        paths.insert(paths.end(), {details.executable, details.startupDirectory});
    }
    std::erase_if(paths, [](const std::string& path) { return path.size() < 2 || path[1] != ':'; });
    return paths;
}

std::vector<std::string> PathsToChange(WPObject* object) {
    const auto* file = dynamic_cast<WPFileSystem*>(object);
    return file ? std::vector{file->wpQueryRealName()} : std::vector<std::string>();
}

std::vector<std::string> PathsIn(const SetupString& setup) {
    std::vector<std::string> paths;
    for (const SetupString::Entry& entry : setup.Entries())
        for (const std::string& value : entry.List())
            if (value.size() > 1 && value[1] == ':') paths.push_back(value);
    return paths;
}

AwaitedFiles::AwaitedFiles(WPObject* object, const std::vector<std::string>& paths, TextId what) {
    constexpr std::chrono::milliseconds kPause(10);
    for (const std::string& path : paths) {
        const auto hasAnswered = std::make_shared<std::atomic<bool>>(false);
        if (!WhenDriveAnswers(path, [=] { *hasAnswered = true; }) || *hasAnswered) continue;
        const TaskScope scope(0, 1, what);
        if (scope.IsNew()) UserTask::current->Describe(object, what);
        const auto wait = [=](FileProgress* progress) {
            while (!*hasAnswered && !progress->isCanceled) std::this_thread::sleep_for(kPause);
            return APIRET(progress->isCanceled ? ERROR_INTERRUPT : NO_ERROR);
        };
        FileProgress progress;
        if (UserTask::current->Run(wait, &progress) != NO_ERROR) return;
    }
    awaiting_.emplace(paths);
}

bool AskWithinTask(const std::function<bool()>& dialog) {
    UserTask* const task = std::exchange(UserTask::current, nullptr);
    const WithoutTaskDrives meanwhile;
    const bool answer = dialog();
    UserTask::current = task;
    return answer;
}

bool WorkOnFiles(TextId what, WPFileSystem* object, const std::string& target, const FileWork& work) {
    const TaskScope scope(0, 1, what);
    UserTask::current->Describe(object, what);
    UserTask::current->target = target;
    FileProgress progress;
    const auto keepsDrive = [&, task = UserTask::current] { return task->KeepsDrive(target); };
    if (what != kTextDeleting) progress.keepsTarget = keepsDrive;
    const auto workThere = [&](FileProgress* own) {
        return what == kTextDeleting || keepsDrive() ? work(own) : APIRET(ERROR_NOT_READY);
    };
    const bool isQuick = IsQuick(object->wpQueryRealName(), target);
    const APIRET code = isQuick ? workThere(&progress) : UserTask::current->Run(workThere, &progress);
    troubles.insert(troubles.end(), progress.troubles.begin(), progress.troubles.end());
    if (code) SetLastError(progress.isHalfDone ? kWorkHalfDone : code);
    return code == NO_ERROR;
}

std::vector<FileProgress::Trouble> TakeTroubles() { return std::exchange(troubles, {}); }

bool IsNeededByTask(WPObject* object) {
    const auto* file = dynamic_cast<WPFileSystem*>(object);
    return (file && PrintsDocument::Needs(file->wpQueryRealName())) ||
           std::ranges::any_of(UserTask::withWindow, [=](UserTask* task) { return task->Needs(object); });
}

bool HasUnfinishedTask() { return unfinished > 0; }
bool IsWorking() { return !UserTask::withWindow.empty(); }
std::string RunningWork() { return IsWorking() ? UserTask::withWindow.back()->Description() : ""; }

void Tell(HWND owner, const std::string& warning) {
    if (UserTask::current) return UserTask::current->failures.AddWarning(warning);
    TheWorkplace().Commit();
    if (!WinIsWindow(owner)) owner = 0; // the user may have closed that window
    const WithoutTaskDrives meanwhile;
    WinMessageBox(HWND_DESKTOP, owner, warning.c_str(), Text(kTextDesktop).c_str(), 0, MB_OK | MB_WARNING);
}

void Complain(HWND owner, TextId text, WPObject* object) {
    const std::string title = platform::OneLine(object->wpQueryTitle());
    UserTask::current ? UserTask::current->failures.Add(text, title) : Tell(owner, Text(text, title));
}

} // namespace platform::desktop

bool IsWorkingOnFiles() { return platform::desktop::IsWorking(); }
