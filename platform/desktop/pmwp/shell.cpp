// Starts and ends the shell, and serves its clients. Each client has a thread that reads its requests. The
// thread of the windows answers them. Without windows, the clients' threads answer them, one at a time.
#include "platform/desktop/pmwp/shell.h"

#include "platform/attributes/attributes.h"
#include "platform/control/clock.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/last_error.h"
#include "platform/control/notices.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/answers.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/faulty_libraries.h"
#include "platform/desktop/pmwp/workplace/file_tasks.h"
#include "platform/desktop/pmwp/workplace/profile_pair.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/profile/changes.h"
#include "platform/profile/current_pair.h"
#include "platform/spooler/spooler.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <condition_variable>
#include <future>
#include <set>
#include <thread>
#include <utility>

namespace platform::desktop {

namespace {

constexpr uint32_t kMessageRun = WM_USER + 1; // calls a function on the windows' thread
constexpr uint32_t kPrintTimer = 2, kMinute = 60'000;
constexpr uint32_t kHandOverTime = 10'000, kRetryTime = 10;
constexpr std::chrono::seconds kFirstClientTime(10);

// The data that all threads of the shell share. It is never destroyed, because they may still run while the
// process ends.
struct Server {
    std::recursive_mutex turn;
    std::condition_variable_any changed;
    int clients = 0, accepted = 0; // `accepted`: requests for the windows' thread
    bool furnished = false, ends = false;
    std::atomic<bool> isToEnd = false; // a shutdown has begun and was not canceled
    std::optional<std::set<PID>> told; // the programs that know of this shutdown
    HWND window = 0;                   // receives the requests; 0 without windows
    std::thread::id windowThread;
    HPIPE resetter = 0; // the client that waits for the profiles to be switched
    PRFPROFILE nextProfiles;
};
Server& server = *new Server;

struct Job {
    const Message& request;
    std::promise<Message> answer;
    std::vector<std::string> paths; // files whose drives still have to be checked
};
std::vector<Job*> waitingJobs; // requests that wait for a drive
constexpr uint32_t kShutdownTimer = 1;
// The number of documents that were still being printed when the user was asked about them, or 0 if no such
// question is open.
size_t printedInQuestion = 0;

// Returns the handles of the objects whose drives a request may have to wait for.
std::vector<HOBJECT> ObjectsIn(const Message& request) {
    switch (Operation(request.code)) {
    case Operation::SetData:
    case Operation::Open:
    case Operation::Save:
    case Operation::Destroy: return {request.first};
    case Operation::Shadow:
    case Operation::Copy:
    case Operation::Move: return {request.first, request.second};
    default: return {};
    }
}

// Returns the paths whose drives must answer before the shell can work on a request.
std::vector<std::string> PathsFor(const Message& request) {
    const auto operation = Operation(request.code);
    std::vector<std::string> paths;
    for (HOBJECT handle : ObjectsIn(request))
        if (IsOfKind(handle, Kind::FileSystem))
            paths.push_back(TheWorkplace().handles.PathOf(NumberOf(handle)));
        else if (WPObject* object = handle ? wpclsQueryObject(handle) : nullptr)
            std::ranges::copy(operation == Operation::Open ? PathsToOpen(object) : PathsToChange(object),
                              std::back_inserter(paths));
    // A query can name many files. It is enough to wait for the drive of the first one, because programs name
    // several files only if they are in the same folder.
    if (operation == Operation::Query) paths.push_back(request.Text(0));
    if (operation == Operation::Create || operation == Operation::SetData) {
        paths.push_back(request.Text(3));
        std::ranges::copy(PathsIn(SetupString(request.Text(operation == Operation::Create ? 2 : 0))),
                          std::back_inserter(paths));
    }
    std::erase_if(paths, [](const std::string& path) { return path.size() < 2 || path[1] != ':'; });
    return paths;
}

// Whether a request has to wait for a remote drive. If so, the request is posted again when the drive has
// answered. Until then, only the program that has sent the request waits.
bool MustWait(Job* job) {
    const auto answered = [=] { WinPostMsg(server.window, WM_USER, WordOf(job), true); };
    while (!job->paths.empty()) {
        const std::string path = job->paths.back();
        job->paths.pop_back();
        if (WhenDriveAnswers(path, answered)) return waitingJobs.push_back(job), true;
    }
    return false;
}

// Closes the question from AskAboutPrinting if the number of documents that are being printed has changed
// since the question appeared.
void CloseOldQuestion(HWND window) {
    if (!printedInQuestion || PrintsDocument::Paths().size() == printedInQuestion) return;
    printedInQuestion = 0;
    WinPostQueueMsg(HMQ(WinQueryWindowULong(window, QWL_HMQ)), WM_QUIT, true, 0);
}

MRESULT RequestProcedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_TIMER && mp1 == kShutdownTimer) return CloseOldQuestion(window), 0;
    if (message == WM_COMMAND) return AnswerAboutStarts(window, LowWord(mp1) == DID_OK), 0;
    if (message == kMessageRun) {
        const std::unique_ptr<std::function<void()>> work(AddressOf<std::function<void()>>(mp1));
        return (*work)(), 0;
    }
    if (message == WM_TIMER && mp1 == kPrintTimer) return SplSendReadyJobs(), 0;
    if (message != WM_USER) return WinDefWindowProc(window, message, mp1, mp2);
    Job* job = AddressOf<Job>(mp1);
    const bool hasWaited = mp2;
    if (hasWaited && !std::erase(waitingJobs, job)) return 0;
    if (!hasWaited) job->paths = PathsFor(job->request);
    if (MustWait(job)) return 0;
    const Awaiting user(PathsFor(job->request));
    std::promise<Message> answer = std::move(job->answer);
    answer.set_value(Answer(job->request));
    return 0;
}

void Furnish() {
    if (std::exchange(server.furnished, true)) return;
    CheckProfilePair();
    CompleteTasks();
    MakeStandardObjects();
    InstallLibraries();
    TheWorkplace().Commit();
}

Message AnswerInTurn(const Message& request) {
    if (!server.window) {
        std::lock_guard lock(server.turn);
        // ListClasses is requested by the program that checks the profiles. That program must find the
        // profiles unchanged, so this request does not create the standard objects.
        if (Operation(request.code) != Operation::ListClasses) Furnish();
        return Answer(request);
    }
    if (std::this_thread::get_id() == server.windowThread) return Answer(request);
    Job job = {request};
    std::future<Message> answer = job.answer.get_future();
    return WinPostMsg(server.window, WM_USER, WordOf(&job), 0) ? answer.get() : Message{WPERR_NOT_WORKPLACE};
}

void BeginReset(HPIPE pipe, const Message& request) {
    server.ends = true;
    server.resetter = pipe;
    server.nextProfiles = {request.Text(0), request.Text(1)};
    if (server.window) WinPostMsg(server.window, WM_QUIT, 0, 0);
    server.changed.notify_all();
}

// Saves everything when the shell ends. If it ends because a program has called PrfReset, also switches to
// the new profiles, answers that program, and returns true. `anotherFollows` is a part of the answer. It
// means that another shell will be started.
bool Finish(bool anotherFollows) {
    KeepAttributes();
    SyncProfilesForGood();
    if (!server.resetter) return false;
    Send(server.resetter, {SwitchProfiles(server.nextProfiles) ? 0 : TakeLastError(), anotherFollows});
    return true;
}

// Waits before a reset until all tasks of the user are done, all documents are printed, and no shutdown is
// under way. The next shell would not continue this work. Returns false if the client has gone.
bool AwaitTasks(HPIPE pipe) {
    const auto mustWait = [] {
        return HasUnfinishedTask() || !PrintsDocument::Paths().empty() || server.isToEnd;
    };
    uint32_t state = NP_STATE_CONNECTED;
    while (state == NP_STATE_CONNECTED && mustWait()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(kRetryTime));
        uint32_t done;
        AVAILDATA available;
        DosPeekNPipe(pipe, nullptr, 0, &done, &available, &state);
    }
    return state == NP_STATE_CONNECTED;
}

// Reads a request and answers it. Returns false if this shell reads no more requests from the client.
bool ServeRequest(HPIPE pipe) {
    const std::optional<Message> request = Receive(pipe);
    Operation operation = request ? Operation(request->code) : Operation::Leave;
    if (operation == Operation::Reset && !AwaitTasks(pipe)) operation = Operation::Leave;
    // A shell without windows keeps the lock until it has sent the answer. Otherwise, the shell could end
    // without sending it.
    std::unique_lock lock(server.turn);
    if (operation != Operation::Leave && operation != Operation::Retire) {
        if (server.ends) return false;
        if (operation == Operation::Reset) return BeginReset(pipe, *request), false;
        const bool isForWindows = server.window;
        if (isForWindows) server.accepted++, lock.unlock();
        Send(pipe, {});
        Send(pipe, AnswerInTurn(*request));
        if (isForWindows) lock.lock(), server.accepted--;
        return true;
    }
    server.clients--;
    server.ends |= !server.window && (operation == Operation::Retire || server.clients == 0);
    if (server.ends) SyncProfiles(); // the client may now read the profiles as plain files
    Send(pipe, {0, server.ends});
    server.changed.notify_all();
    return false;
}

bool Admit(HPIPE pipe) {
    std::lock_guard lock(server.turn);
    if (server.ends) return false;
    server.clients++;
    Send(pipe, {});
    return true;
}

HPIPE NewInstance() {
    std::lock_guard lock(server.turn);
    HPIPE pipe = 0;
    DosCreateNPipe(kShellPipe, &pipe, NP_ACCESS_DUPLEX,
                   NP_UNLIMITED_INSTANCES | NP_TYPE_MESSAGE | NP_READMODE_MESSAGE, 0, 0, 0);
    return pipe;
}

// Serves one client. The pipe for the next client is created before this one is closed, so that the name of
// the pipe always exists.
void Serve(HPIPE pipe) {
    const bool connected = DosConnectNPipe(pipe) == NO_ERROR;
    HPIPE next;
    while (!(next = NewInstance())) std::this_thread::sleep_for(std::chrono::milliseconds(kRetryTime));
    std::thread(Serve, next).detach();
    const FaultWitness witness;
    if (connected && Admit(pipe))
        while (ServeRequest(pipe)) {
        }
    std::lock_guard lock(server.turn);
    if (pipe != server.resetter) DosClose(pipe);
}

// If a selected profile is missing, selects the standard profiles instead. PrfQueryProfile already returns
// the standard profiles then, but only as long as the file is missing. Without this function, a program that
// is started after the file has come back would use other profiles than the shell.
//
// Also syncs both profiles. This renews their backup copies, which is necessary if somebody has replaced the
// files.
void SettleProfiles() {
    PRFPROFILE pair;
    if (PrfQueryProfile(&pair)) SwitchProfiles(pair);
    SyncProfiles();
}

enum class Rival { None, Retires, Stays };

Rival AskRival(bool toRetire) {
    bool isElsewhere = false;
    const HPIPE pipe = OpenShellPipe(&isElsewhere);
    if (!pipe) return isElsewhere ? Rival::Stays : Rival::None;
    // If the other shell cannot answer, it has just ended.
    const bool retires = toRetire && (!Send(pipe, {uint32_t(Operation::Retire)}) ||
                                      Receive(pipe).value_or(Message{0, true}).first);
    DosClose(pipe);
    return retires ? Rival::Retires : Rival::Stays;
}

// Makes this process the only shell: takes the mutex that a shell owns, and keeps it until the process ends.
// Tries for some time, because another shell that owns the mutex may be about to end, or may not accept
// requests yet.
bool BecomeTheShell(bool withWindows) {
    for (uint32_t waited = 0; waited < kHandOverTime; waited += kRetryTime) {
        if (TakeShellMutex(kRetryTime)) return true;
        if (AskRival(withWindows) == Rival::Stays) break;
    }
    return false;
}

[[noreturn]] void EndWithLastClient() {
    std::unique_lock lock(server.turn);
    server.changed.wait_for(lock, kFirstClientTime, [] { return server.ends; });
    server.ends |= server.clients == 0;
    server.changed.wait(lock, [] { return server.ends; });
    Finish(false);
    // The threads of the clients still run, so static objects must not be destroyed.
    std::fflush(nullptr);
    std::_Exit(kShellEnded);
}

void TellNews() {
    for (std::string library; !(library = TakeNewsOfFault()).empty();)
        Tell(0, Text(kTextClassFaulted, SplitPath(library).second));
    std::string news;
    for (const Damage& damage : TakeNewsOfDamage()) {
        const bool isKept = !damage.keptAs.empty();
        const TextId text = damage.restored ? isKept ? kTextRestored : kTextMissingRestored
                            : isKept        ? kTextPartlyRestored
                                            : kTextMissing;
        news += (news.empty() ? "" : "\n\n") + Text(text, isKept ? damage.keptAs : damage.path);
    }
    if (!news.empty()) Tell(0, news);
    if (ProfilesDiffer() && Confirm(0, Text(kTextProfilesDiffer))) JoinProfiles();
}

// Asks the user whether to end the desktop although documents are still being printed. The printing may never
// end, because the drive of a document may not answer.
platform::ShutdownState AskAboutPrinting(const std::vector<std::string>& documents) {
    printedInQuestion = documents.size();
    const std::string work = Text(kTextPrinting, platform::OneLine(SplitPath(documents[0]).second));
    const bool isCanceled = Confirm(0, Text(kTextConfirmCancel, work));
    if (!std::exchange(printedInQuestion, 0)) return platform::ShutdownState::Waits;
    return isCanceled ? platform::ShutdownState::Done : platform::ShutdownState::Declined;
}

std::set<PID> OtherProgramsWithWindows() {
    std::set<PID> programs;
    for (HWND window : platform::ChildWindows(HWND_DESKTOP))
        if (PID program = 0; !platform::IsOwnWindow(window) && WinIsWindowVisible(window) &&
                             WinQueryWindowProcess(window, &program, nullptr))
            programs.insert(program);
    return programs;
}

// Handles messages until the desktop ends. At a shutdown, the other programs must end first. If the user
// keeps one of their windows open, the desktop stays, too.
void HandleMessages() {
    using platform::ShutdownState;
    constexpr uint32_t kInterval = 50;
    // The time in milliseconds for which a shutdown waits for documents that are still being printed. If none
    // of them is finished in this time, the user is asked whether to end the desktop nevertheless.
    constexpr uint64_t kPatience = 10'000;
    bool isShuttingDown = false;
    size_t left = 0;
    uint64_t unseenSince = 0;
    for (QMSG message; WinGetMsg(&message) || message.mp1;) {
        if (message.msg != WM_QUIT) {
            // A window must be painted quickly, even if it shows files on a remote drive that does not
            // answer. While `nobody` exists, the shell waits for such a drive for at most 0.1 s (see
            // Awaiting). The shell's own windows create such an object themselves, but those of class
            // libraries do not.
            std::optional<Awaiting> nobody;
            if (message.msg == WM_PAINT) nobody.emplace();
            WinDispatchMsg(&message);
            nobody.reset();
            TheWorkplace().Commit();
        } else if (!std::exchange(isShuttingDown, true)) {
            WinStartTimer(server.window, kShutdownTimer, kInterval);
            unseenSince = Milliseconds();
        }
        if (!isShuttingDown) continue;
        ShutdownState state = FollowEnd(true);
        const std::vector<std::string> printed = PrintsDocument::Paths();
        if (state == ShutdownState::Waits || std::exchange(left, printed.size()) != printed.size())
            unseenSince = Milliseconds();
        if (state == ShutdownState::Done && !printed.empty())
            state =
                Milliseconds() < unseenSince + kPatience ? ShutdownState::Waits : AskAboutPrinting(printed);
        if (state == ShutdownState::Waits) continue;
        if (state == ShutdownState::Done) return;
        isShuttingDown = server.isToEnd = false;
        server.told.reset();
        WinStopTimer(server.window, kShutdownTimer);
    }
}

// Answers the requests that the shell has already accepted. All others go to the next shell. At the end, the
// lock `server.turn` is never released. So the threads that serve clients do nothing more while the process
// ends.
void AnswerTheLastRequests() {
    // The pause before the next check for messages, and the time limit for requests that wait for remote
    // drives.
    constexpr std::chrono::milliseconds kPause(1), kPatienceAtEnd(1000);
    std::unique_lock lock(server.turn);
    server.ends = true;
    const auto latest = std::chrono::steady_clock::now() + kPatienceAtEnd;
    while (server.accepted) {
        lock.unlock();
        if (std::chrono::steady_clock::now() > latest)
            for (Job* job : std::exchange(waitingJobs, {})) job->answer.set_value({WPERR_NOT_WORKPLACE});
        for (QMSG message; WinPeekMsg(&message, server.window, WM_USER, WM_USER, PM_REMOVE);)
            WinDispatchMsg(&message);
        lock.lock();
        server.changed.wait_for(lock, kPause);
    }
    lock.release();
}

} // namespace

void EndDespiteTask() {
    CloseAllViews();
    TheWorkplace().Commit();
    const bool isReset = Finish(!platform::OwnsScreen());
    platform::ReleaseFiles();
    std::_Exit(isReset ? kShellRestarts : kShellEnded);
}

platform::ShutdownState FollowEnd(bool isShutdown) {
    using platform::ShutdownState;
    const ShutdownState state = isShutdown ? platform::StateOfShutdown() : ShutdownState::Done;
    server.isToEnd = state != ShutdownState::Declined;
    if (state == ShutdownState::Declined) return server.told.reset(), state;
    const std::set<PID> left = OtherProgramsWithWindows();
    if (!server.told) server.told = left;
    const bool isAnyTold =
        std::ranges::any_of(left, [](PID program) { return server.told->contains(program); });
    // WinShutdownSystem also ends programs that were started during the shutdown. It is not called while a
    // document is being printed, because it would also end the viewer that prints for the desktop. This
    // viewer ends by itself.
    if (state == ShutdownState::Waits && !left.empty() && !isAnyTold && PrintsDocument::Paths().empty())
        server.told = left, WinShutdownSystem();
    return state;
}

void RunOnWindowThread(std::function<void()> work) {
    auto own = std::make_unique<std::function<void()>>(std::move(work));
    if (WinPostMsg(server.window, kMessageRun, WordOf(own.get()), 0)) own.release();
}

} // namespace platform::desktop

void ForgiveClassLibraries() { platform::desktop::Forgive(nullptr); }

ShellEnd RunDesktopShell(bool withWindows) {
    using namespace platform::desktop;
    if (!BecomeTheShell(withWindows)) {
        if (ShellMutexExists()) return kShellAlreadyRuns;
        if (withWindows) WinInitialize(), WinCreateMsgQueue(); // for the error message
        platform::ShowError(platform::DataFolderProblem().c_str());
        return kShellFailed;
    }
    SettleProfiles();
    std::thread(platform::DeleteAbandonedDrafts).detach(); // left by processes that were killed
    const FaultWitness witness;
    SetLocalShell(AnswerInTurn);
    TheWorkplace().hasWindows = withWindows;
    const HAB thread = withWindows ? WinInitialize() : 0;
    const HMQ queue = withWindows ? WinCreateMsgQueue() : 0;
    if (withWindows) {
        if (!queue) return kShellFailed;
        WinRegisterClass("Requests", RequestProcedure, 0, 0);
        server.window = WinCreateWindow(HWND_OBJECT, "Requests", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
        server.windowThread = std::this_thread::get_id();
        platform::FollowLateAnswers([] { RunOnWindowThread(ShowLateAnswers); });
        Furnish();
    }
    const HPIPE pipe = NewInstance();
    if (!pipe) {
        platform::ShowError(platform::DataFolderProblem().c_str());
        return kShellFailed;
    }
    std::thread(Serve, pipe).detach();
    if (!withWindows) EndWithLastClient();

    if (!OpenDesktop(server.window)) return kShellFailed;
    TellNews();
    AskAboutStarts(server.window);
    WinStartTimer(server.window, kPrintTimer, kMinute);
    HandleMessages();
    AnswerTheLastRequests();
    CloseAllViews();
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
    TheWorkplace().Commit();
    return Finish(!platform::OwnsScreen()) ? kShellRestarts : kShellEnded;
}
