/*
 * Runs the spooler through the calls a program would make, and checks what ends up in the queues
 * and in the folder for printed files. Each test works on a drive C of its own in a temporary
 * folder, so no queue or job passes from one test to the next. Jobs go through Print or through
 * the device calls that it wraps, and Waiting, SpoolFiles and PrintedFiles show the three places
 * where a job can be found. Tests of host printers put a HostServer in the place of the print
 * system. Several tests fork, because processes share the spooler through files alone.
 */
#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/test_server_locks.h"
#include "platform/spooler/printer.h"
#include "platform/spooler/test_spooler.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>

namespace fs = std::filesystem;

// Replaces the C library's function, because the data folder can be on a file server.
extern "C" int flock(int file, int operation) noexcept { return platform::LockAsOnServer(file, operation); }

namespace {

using Files = std::map<std::string, std::string>;

// The constructor sets up the drive and the environment again for each test, so a test may change
// the variables that are set here.
class Spooler : public testing::Test {
protected:
    Spooler() {
        // mkdtemp writes the folder's final name over the six X characters, so it needs a string
        // that can be changed.
        std::string pattern = fs::temp_directory_path() / "spoolerXXXXXX";
        top = mkdtemp(pattern.data());
        platform::MapDrive('C', {top});
        // No server listens at this path, so the host has no printers until a test calls Use of
        // its HostServer.
        setenv("CUPS_SERVER", (top / "none").c_str(), 1);
        // The developer's own printer settings must not change the results.
        setenv("HOME", (top / "none").c_str(), 1);
        for (const char* defaultPrinter : {"LPDEST", "PRINTER"}) unsetenv(defaultPrinter);
        // The default paper depends on the locale. The tests below expect A4 where no printer or
        // option names another one.
        setenv("LC_ALL", "C", 1);
        setenv("PM_SCREEN", "64x64", 1);
    }
    // Removes the folder by its present name, so a test that renames it must change `top` as well.
    ~Spooler() override { fs::remove_all(top); }

    static HDC Open(const char* address = "FILES", const char* driver = "PSCRIPT",
                    DeviceKind kind = OD_QUEUED) {
        const DEVOPENSTRUC open = {address, driver};
        return DevOpenPrinterDC(kind, &open);
    }
    static bool Send(HDC printer, std::string_view data) {
        return DevRawData(printer, data.data(), data.size());
    }

    // Prints a whole job and returns its number, or 0 if DevEndDoc fails, so that the result also
    // serves as a truth value. A job that stays in a held queue counts as done. The result of Send
    // is not looked at, because DevEndDoc also fails after data could not be stored.
    static uint32_t Print(const char* title, std::string_view data = "%!", const char* queue = "FILES") {
        const HDC printer = Open(queue);
        const int32_t job = DevStartDoc(printer, title);
        Send(printer, data);
        const bool isDone = DevEndDoc(printer);
        DevCloseDC(printer);
        return isDone ? uint32_t(job) : 0;
    }

    // Joins the titles of a queue's jobs in their order, so that one comparison checks both which
    // jobs are there and where they stand: "cadb" means that c is next. A job that is still being
    // written is included.
    static std::string Waiting(const char* queue = "FILES") {
        std::vector<PrintJobInfo> jobs;
        EXPECT_EQ(SplEnumJob(nullptr, queue, &jobs), 0u);
        std::string titles;
        for (const PrintJobInfo& job : jobs) titles += job.document;
        return titles;
    }

    // Counts the files that hold the data of jobs. The folder must exist, otherwise the iterator
    // throws.
    size_t SpoolFiles() const {
        return size_t(std::ranges::count_if(fs::directory_iterator(top / "SPOOL"),
                                            [](const fs::path& path) { return path.extension() == ".SPL"; }));
    }

    // The device has to come first, because SplCreateQueue refuses a queue whose device does not
    // exist.
    static void CreateOfficeQueue() {
        const PrintQueueInfo queue = {.name = "OFFICE", .printers = "LASER"};
        const PrintDeviceInfo device = {.name = "LASER", .logicalAddress = "HOST:laser"};
        EXPECT_EQ(SplCreateDevice(nullptr, &device), 0u);
        EXPECT_EQ(SplCreateQueue(nullptr, &queue), 0u);
    }
    // Returns the status of the first job only. An empty queue gives 0, which is also
    // PRJ_QS_QUEUED, so a caller should compare with another status or know that there is a job.
    static uint16_t StatusInOffice() {
        std::vector<PrintJobInfo> jobs;
        EXPECT_EQ(SplEnumJob(nullptr, "OFFICE", &jobs), 0u);
        return jobs.empty() ? uint16_t(0) : jobs[0].status;
    }

    fs::path top;
};

TEST_F(Spooler, QueuesNameTheFolderWhereItIsNow) {
    // The first round uses the folder as it was made, and the second one renames it and maps the
    // drive again. The queue's comment must follow, so the path cannot be one that was stored when
    // the queue was first used.
    for (const char* place : {"", " moved"}) {
        if (*place) fs::rename(top, top.string() + place);
        top += place;
        platform::MapDrive('C', {top});
        PrintQueueInfo queue;
        EXPECT_EQ(SplQueryQueue(nullptr, "FILES", &queue), 0u);
        EXPECT_EQ(queue.comment, "PostScript files in " + (top / "PRINTED").string());
    }
}

TEST_F(Spooler, TitlesChooseNoFolderAndReplaceNoFile) {
    // The extension of the title gives way to that of the driver, and a name that is taken gets a
    // number. Dots at the start are dropped and slashes become underscores, so "../../up" turns
    // into "_.._up" and stays in the folder.
    for (const char* title : {"report.pdf", "report.pdf", "../../up", ".hidden", ""})
        EXPECT_TRUE(Print(title));
    EXPECT_EQ(PrintedFiles(), (Files{{"report.ps", "%!"},
                                     {"report 2.ps", "%!"},
                                     {"_.._up.ps", "%!"},
                                     {"hidden.ps", "%!"},
                                     {"Untitled.ps", "%!"}}));
    EXPECT_EQ(Waiting(), "");
    EXPECT_EQ(SpoolFiles(), 0u);
}

TEST_F(Spooler, AFileHasTheNameThatPeopleSeeWhoeverSendsIt) {
    SplHoldQueue(nullptr, "FILES");
    // The child makes the job and the parent sends it, so the name must come from what is kept
    // with the job and not from the child's memory. _exit skips the fixture's destructor, which
    // would delete the folder under the parent.
    if (fork() == 0) _exit(!Print(platform::TextShownAs("Отчёт 2024.pdf").c_str()));
    wait(nullptr);
    SplReleaseQueue(nullptr, "FILES");
    EXPECT_EQ(PrintedFiles(), (Files{{"Отчёт 2024.ps", "%!"}}));
}

TEST_F(Spooler, ThePaperIsNamedAndAskedForOnce) {
    const HDC printer = Open();
    DevStartDoc(printer, "job");
    // The pieces break in awkward places: between "\r" and "\n", and inside "%%BeginSetup". The
    // paper must still be named after the first line and asked for after the first real
    // "%%BeginSetup" line. The one inside the title does not start a line, and the one at the end
    // comes too late.
    for (const char* data :
         {"%!PS-Adobe-3.0\r", "\n%%Title: (%%BeginSetup)\n%%Begin", "Setup", "\nsetup\n%%BeginSetup\n"})
        Send(printer, data);
    EXPECT_TRUE(DevEndDoc(printer));
    DevCloseDC(printer);
    EXPECT_EQ(PrintedFiles()["job.ps"],
              "%!PS-Adobe-3.0\r\n%%DocumentMedia: A4 595 842 0 () ()\n%%Title: (%%BeginSetup)\n"
              "%%BeginSetup\n\n[{\n%%BeginFeature: *PageSize A4\n"
              "1 dict dup /PageSize [595 842] put setpagedevice\n%%EndFeature\n"
              "} stopped cleartomark\nsetup\n%%BeginSetup\n");
}

TEST_F(Spooler, JobsAreHeldMovedDeletedAndReleased) {
    ASSERT_EQ(SplHoldQueue(nullptr, "files"), 0u);
    const uint32_t a = Print("a"), b = Print("b"), c = Print("c"), d = Print("d");
    EXPECT_EQ(Waiting(), "abcd");
    const PrintJobInfo change = {.priority = 99, .position = 2};
    // The last argument picks the field that counts, so one structure serves both calls. Moving d
    // to position 2 turns abcd into adbc, and priority 99 then puts c in front: cadb.
    EXPECT_EQ(SplSetJob(nullptr, "FILES", d, &change, PRJ_POSITION), 0u);
    EXPECT_EQ(SplSetJob(nullptr, "FILES", c, &change, PRJ_PRIORITY), 0u);
    EXPECT_EQ(Waiting(), "cadb");
    // A position beyond the end means the last place: there are four jobs, so 9 puts a behind b.
    const PrintJobInfo behindAll = {.position = 9};
    EXPECT_EQ(SplSetJob(nullptr, "FILES", a, &behindAll, PRJ_POSITION), 0u);
    EXPECT_EQ(Waiting(), "cdba");
    EXPECT_EQ(SplDeleteJob(nullptr, "FILES", a), 0u);
    EXPECT_EQ(SplDeleteJob(nullptr, "FILES", a), SPLERR_NO_JOB);
    EXPECT_EQ(SplHoldJob(nullptr, "FILES", b), 0u);
    EXPECT_TRUE(PrintedFiles().empty());

    EXPECT_EQ(SplReleaseQueue(nullptr, "FILES"), 0u);
    // No waiting is needed here, because in a thread without windows SplReleaseQueue returns after
    // the jobs are sent.
    EXPECT_EQ(PrintedFiles(), (Files{{"c.ps", "%!"}, {"d.ps", "%!"}}));
    EXPECT_EQ(Waiting(), "b");
    EXPECT_EQ(SplReleaseJob(nullptr, "FILES", b), 0u);
    EXPECT_TRUE(PrintedFiles().contains("b.ps"));
}

TEST_F(Spooler, AQueueStartsAtItsTimeOnTheUsersClock) {
    // When there is no spooler yet, looking for jobs that are ready must not create its folder.
    SplSendReadyJobs();
    EXPECT_FALSE(fs::exists(top / "SPOOL"));
    setenv("TZ", "HOME0", 1);
    platform::ManualClock clock; // the time of this clock is 1:46
    platform::Clock* const real = platform::SetClock(&clock);
    PrintQueueInfo queue;
    ASSERT_EQ(SplQueryQueue(nullptr, "FILES", &queue), 0u);
    // From 22:00 to 1:00, so the period runs over midnight. In the zone HOME0 it is 1:46, which is
    // outside, and the job has to wait.
    queue.startTime = 22 * 60, queue.untilTime = 60;
    ASSERT_EQ(SplSetQueue(nullptr, "FILES", &queue, PRQ_ALL), 0u);
    Print("a");
    EXPECT_EQ(Waiting(), "a");
    // In TZ a minus sign means east of Greenwich, so local time is now 21 hours ahead: 1:46
    // becomes 22:46, which is inside the period. The clock itself has not moved.
    setenv("TZ", "AWAY-21", 1);
    // This call returns before the job is sent, so the loop below waits until the queue is empty.
    SplSendReadyJobs();
    while (!Waiting().empty()) std::this_thread::yield();
    EXPECT_TRUE(PrintedFiles().contains("a.ps"));
    // `clock` is a local variable, so the real clock must be back before the test returns.
    platform::SetClock(real);
    unsetenv("TZ");
}

TEST_F(Spooler, APortThatRefusesFailsTheSenderOrPausesTheJob) {
    PrintDeviceInfo device = {.name = "LASER", .logicalAddress = "HOST:gone"};
    const PrintQueueInfo queue = {.name = "OFFICE", .printers = "LASER"};
    EXPECT_EQ(SplCreateQueue(nullptr, &queue), SPLERR_NO_DEVICE);
    ASSERT_EQ(SplCreateDevice(nullptr, &device), 0u);
    ASSERT_EQ(SplCreateQueue(nullptr, &queue), 0u);
    // The device is free, so DevEndDoc sends the job itself and can report the refusal. Print
    // returns 0, and the job does not stay in the queue.
    EXPECT_EQ(Print("now", "%!", "OFFICE"), 0u);
    EXPECT_EQ(Waiting("OFFICE"), "");

    // While the device is paused, Print only stores the job and succeeds. The refusal comes when
    // the device continues, with no sender left to tell, so the job stays and carries the error.
    SplControlDevice(nullptr, "LASER", PRD_PAUSE);
    const uint32_t later = Print("later", "%!", "OFFICE");
    SplControlDevice(nullptr, "LASER", PRD_CONT);
    PrintJobInfo job;
    ASSERT_EQ(SplQueryJob(nullptr, "OFFICE", later, &job), 0u);
    EXPECT_EQ(job.status, PRJ_QS_PAUSED | PRJ_ERROR);
    EXPECT_EQ(SplDeleteQueue(nullptr, "OFFICE"), SPLERR_QUEUE_STATE);
    EXPECT_EQ(SplDeleteDevice(nullptr, "LASER"), SPLERR_DEVICE_STATE);

    // With a port that accepts the job, releasing it is enough to send the stored data again.
    device.logicalAddress = "FILE";
    SplSetDevice(nullptr, "LASER", &device);
    SplReleaseJob(nullptr, "OFFICE", later);
    EXPECT_EQ(PrintedFiles(), (Files{{"later.ps", "%!"}}));
    EXPECT_EQ(SplDeleteQueue(nullptr, "OFFICE"), 0u);
    EXPECT_EQ(SplDeleteQueue(nullptr, "FILES"), SPLERR_ACCESS_DENIED);
}

TEST_F(Spooler, NoHalfJobIsSent) {
    const std::string much = "%!" + std::string(2 << 20, ' ');
    const std::function<void(HDC)> mishaps[] = {
        DevAbortDoc,
        [](HDC) { SplPurgeQueue(nullptr, "FILES"); },
        [&](HDC printer) { // the disk is full
            signal(SIGXFSZ, SIG_IGN);
            // The first 2 MiB fit below this limit of 3 MiB, and the second 2 MiB do not. The
            // write then fails instead of ending the process, because SIGXFSZ is ignored. Only the
            // soft limit is lowered, so it can be raised again afterwards.
            rlimit limit = {3 << 20, RLIM_INFINITY};
            setrlimit(RLIMIT_FSIZE, &limit);
            EXPECT_FALSE(Send(printer, much));
            limit.rlim_cur = RLIM_INFINITY;
            setrlimit(RLIMIT_FSIZE, &limit);
        },
    };
    for (const auto& mishap : mishaps) {
        const HDC printer = Open();
        DevStartDoc(printer, "half");
        EXPECT_TRUE(Send(printer, much));
        EXPECT_EQ(Waiting(), "half");
        mishap(printer);
        EXPECT_FALSE(DevEndDoc(printer));
        DevCloseDC(printer);
        EXPECT_EQ(Waiting(), "");
    }
    // SIGKILL leaves the child no chance to clean up, so its unfinished job stays on the disk.
    if (fork() == 0) {
        const HDC printer = Open();
        DevStartDoc(printer, "killed");
        Send(printer, much);
        raise(SIGKILL);
    }
    wait(nullptr);
    // This count must come before Waiting, because listing the jobs is what removes the one of the
    // dead process. The count of 1 also shows that the mishaps above left no files.
    EXPECT_EQ(SpoolFiles(), 1u);
    EXPECT_EQ(Waiting(), "");
    EXPECT_EQ(SpoolFiles(), 0u);
    EXPECT_TRUE(PrintedFiles().empty());
}

// The process that waits for the print system, which does not answer, is killed.
TEST_F(Spooler, AJobOutlastsTheProcessThatSendsIt) {
    HostServer server(top / "cups");
    CreateOfficeQueue();

    // Only the child calls Use, so the parent still has no print system to send to.
    const pid_t sender = fork();
    if (sender == 0) {
        server.Use();
        std::thread([] { Print("letter", "%!", "OFFICE"); }).join(); // each thread reads the server's address
        _exit(0);
    }
    const int connection = server.Accept();
    EXPECT_EQ(StatusInOffice(), PRJ_QS_PRINTING);
    kill(sender, SIGKILL);
    wait(nullptr);
    close(connection);

    EXPECT_EQ(Waiting("OFFICE"), "letter");
    const PrintDeviceInfo device = {.name = "LASER", .logicalAddress = "FILE"};
    EXPECT_EQ(SplSetDevice(nullptr, "LASER", &device), 0u);
    std::vector<PrintJobInfo> jobs;
    SplEnumJob(nullptr, "OFFICE", &jobs);
    // The job got its number in the child, so the parent has to take it from the list.
    for (const PrintJobInfo& each : jobs) SplReleaseJob(nullptr, "OFFICE", each.id);
    EXPECT_EQ(PrintedFiles(), (Files{{"letter.ps", "%!"}}));
}

TEST_F(Spooler, TheHostsDefaultPrinterComesFirstAndPrintsOnItsOwnPaper) {
    HostServer server(top / "cups");
    server.Use();
    server.StartAnswering();
    setenv("CUPS_SERVERROOT", top.c_str(), 1);
    const auto seen = [&](const char* options) {
        // The temporary stream is closed at the end of this statement, so the options are
        // completely written before SplEnumQueue reads them.
        std::ofstream(top / "lpoptions") << options;
        std::vector<PrintQueueInfo> queues;
        EXPECT_EQ(SplEnumQueue(nullptr, &queues), 0u);
        return queues[0];
    };
    const auto paper = [&](const PrintQueueInfo& queue) {
        const DEVOPENSTRUC open = {queue.name, queue.driverName};
        const HDC printer = DevOpenPrinterDC(OD_QUEUED, &open);
        JobProperties properties;
        EXPECT_TRUE(DevQueryJobProperties(printer, &properties));
        EXPECT_EQ(properties.margins.left, 18);
        std::string found = platform::ShownUtf8(queue.name);
        for (const HCINFO& form : DevQueryHardcopyCaps(printer))
            if (form.isCurrent) found += std::string(" ") + form.name;
        DevCloseDC(printer);
        return found;
    };
    EXPECT_EQ(paper(seen("Default 紙\n")), "紙 Letter");
    server.knowsPaper = false;
    EXPECT_EQ(paper(seen("Default 紙\nDest 紙 media=A3\n")), "紙 A3");
    EXPECT_EQ(paper(seen("Default 紙\n")), "紙 Letter") << "the last known paper";
    server.knowsPaper = true;
    EXPECT_EQ(paper(seen("Default 紙/two sides=two-sided-long-edge\n")), "紙 Letter");
    // The value of media can be a list. The paper size counts, and "Manual" does not change it.
    EXPECT_EQ(paper(seen("Default 紙/two media=A3,Manual\n")), "紙 A3");
    // A Dest line only gives options for a printer and does not make it the default.
    EXPECT_EQ(paper(seen("Dest attic,2 media=A3\nDest 紙 media=A4\n")),
              "attic,2 A3"); // the print system's default
    setenv("LPDEST", "紙/two", 1);
    EXPECT_EQ(paper(seen("Dest 紙/two media=A3\n")), "紙 A3");
    unsetenv("LPDEST");

    server.description = "Window";
    PrintQueueInfo queue = seen("Default 紙\n");
    EXPECT_EQ(queue.comment, "Window");
    DevPostDeviceModes(&queue.driverData, nullptr, DPDM_QUERYJOBPROP); // as if the user had saved it
    EXPECT_EQ(SplSetQueue(nullptr, queue.name.c_str(), &queue, PRQ_DRIVERDATA), 0u);
    // Settings that were saved for the queue win over the host's options: the same line gave A3
    // above.
    EXPECT_EQ(paper(seen("Default 紙/two media=A3,Manual\n")), "紙 Letter");
    server.hangsUp = true;
    EXPECT_EQ(paper(seen("Default 紙\n")), "紙 Letter") << "as in the last answer";
}

TEST_F(Spooler, AHostsPrinterCanBeSetUpForALabel) {
    HostServer server(top / "cups");
    server.Use();
    server.StartAnswering();
    setenv("CUPS_SERVERROOT", top.c_str(), 1);
    std::vector<PrintQueueInfo> queues;
    // Three spellings of one size, 154 by 286 points. In the last one, 54.33 mm * 72 / 25.4 is
    // 154.0 points, and 100.89 mm is 286.0. In pixels, (154 * 300 + 36) / 72 is 642.
    for (const char* label : {"w154h286", "Custom.154x286", "om_label_54.33x100.89mm"}) {
        std::ofstream(top / "lpoptions") << "Default 紙 media=" << label << "\n";
        ASSERT_EQ(SplEnumQueue(nullptr, &queues), 0u);
        const DEVOPENSTRUC open = {queues[0].name, queues[0].driverName};
        const HDC printer = DevOpenPrinterDC(OD_QUEUED, &open);
        EXPECT_EQ(DevQueryCaps(printer, CAPS_WIDTH), 642) << label; // 154 points with 300 dots per inch
        EXPECT_EQ(DevQueryCaps(printer, CAPS_HEIGHT), 1192) << label;
        DevCloseDC(printer);
    }

    // The user has saved the label in the job properties of this printer. Later, the user has removed it from
    // the settings of the host, where the printer's usual paper is Letter.
    DevPostDeviceModes(&queues[0].driverData, nullptr, DPDM_QUERYJOBPROP);
    EXPECT_EQ(SplSetQueue(nullptr, queues[0].name.c_str(), &queues[0], PRQ_DRIVERDATA), 0u);
    std::ofstream(top / "lpoptions") << "Default 紙\n";
    // The options no longer name the label, so its size can reach the print system only through
    // the saved driver data.
    EXPECT_TRUE(Print("label", "%!", queues[0].name.c_str()));
    server.Close();
    EXPECT_NE(server.lastJob.find("Custom.154x286"), std::string::npos);
}

TEST_F(Spooler, AJobTellsThePaperOfANetworkPrinter) {
    HostServer server(top / "cups");
    server.Use();
    server.StartAnswering();
    const std::string name = platform::TextShownAs("紙");
    PrintQueueInfo queue;
    // In both rounds the print system does not know the paper when the queues are listed. The
    // first round finds no driver data and then prints. The second one finds the paper that was
    // learned after that job.
    for (const bool hasPrinted : {false, true}) {
        server.knowsPaper = false;
        std::vector<PrintQueueInfo> queues;
        EXPECT_EQ(SplEnumQueue(nullptr, &queues), 0u);
        EXPECT_EQ(SplQueryQueue(nullptr, name.c_str(), &queue), 0u);
        EXPECT_EQ(queue.driverData.empty(), !hasPrinted);
        // The spooler asks for the paper right after the job, because a real print system knows it only then.
        server.knowsPaper = true;
        EXPECT_TRUE(Print("letter", "%!", name.c_str()));
    }
}

TEST_F(Spooler, AHostsPrinterCanHaveACommaInItsName) {
    HostServer server(top / "cups");
    server.Use();
    server.StartAnswering();
    std::vector<PrintQueueInfo> queues;
    ASSERT_EQ(SplEnumQueue(nullptr, &queues), 0u);
    const PrintDeviceInfo other = {.name = "attic", .logicalAddress = "FILE"};
    ASSERT_EQ(SplCreateDevice(nullptr, &other), 0u);
    // A comma can separate two names or belong to one. "attic,2,attic" starts with the names of
    // two devices, and the longer one is taken. "attic,attic,2" starts only with "attic", as there
    // is no device "attic,attic".
    for (const auto& [printers, expected] :
         {std::pair("attic,2", "attic,2"), {"attic,2,attic", "attic,2"}, {"attic,attic,2", "attic"}}) {
        const PrintQueueInfo queue = {.name = "OWN", .printers = printers};
        PrintDeviceInfo device;
        EXPECT_EQ(SplQueryDeviceOfQueue(nullptr, &queue, &device), 0u);
        EXPECT_EQ(device.name, expected);
    }
}

TEST_F(Spooler, ListsThePrintersOfAHostThatIsAlwaysSlow) {
    HostServer server(top / "cups");
    server.delay = std::chrono::milliseconds(800);
    server.Use();
    server.StartAnswering();
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    std::vector<PrintQueueInfo> queues;
    // The list may come back without the host's printers while the answers are still on their way,
    // and that is not an error. So the test asks again, for at most 20 seconds.
    while (std::ranges::count(queues, "attic,2", &PrintQueueInfo::name) == 0) {
        ASSERT_LT(std::chrono::steady_clock::now(), end);
        EXPECT_EQ(SplEnumQueue(nullptr, &queues), 0u);
    }
}

// The host's print system accepts every connection, but does not answer.
TEST_F(Spooler, AWaitForThePrintSystemCanBeGivenUp) {
    HostServer server(top / "cups");
    CreateOfficeQueue();
    server.Use();
    std::atomic<bool> isCanceled = false;
    int connection = -1;
    // Cancels only after the connection has arrived, so that DevEndDoc is already busy with the
    // print system.
    std::thread user([&] {
        connection = server.Accept();
        isCanceled = true;
    });
    const HDC printer = Open("OFFICE");
    DevStartDoc(printer, "canceled");
    Send(printer, "%!");
    EXPECT_FALSE(DevEndDoc(printer, &isCanceled));
    EXPECT_EQ(DevQueryProblem(printer), "");
    DevCloseDC(printer);
    // The thread sets `connection`, so it must be joined before the value is used.
    user.join(), close(connection);
    EXPECT_EQ(Waiting("OFFICE"), "");

    // A thread with windows does not wait until the print system answers.
    SplHoldQueue(nullptr, "OFFICE");
    // The queue must be held here: this thread has no windows yet, so otherwise Print would wait
    // for a server that does not answer.
    Print("late", "%!", "OFFICE");
    const HAB anchor = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    // The message queue makes this a thread with windows. The call returns at once, and the job is
    // still being sent in the background.
    EXPECT_EQ(SplReleaseQueue(nullptr, "OFFICE"), 0u);
    EXPECT_EQ(StatusInOffice(), PRJ_QS_PRINTING);
    WinDestroyMsgQueue(queue);
    WinTerminate(anchor);
    // Closing the server ends the wait in the background. The job then fails, and since nobody
    // canceled it, it stays with an error.
    server.Close();
    while (StatusInOffice() == PRJ_QS_PRINTING) std::this_thread::yield();
    EXPECT_EQ(StatusInOffice(), PRJ_QS_PAUSED | PRJ_ERROR);
}

TEST_F(Spooler, NoPrinterIsCalledMissingIfThePrintSystemDoesNotAnswer) {
    HostServer server(top / "cups");
    server.hangsUp = true;
    server.StartAnswering();
    CreateOfficeQueue();
    // First there is no server at the address, then one that hangs up. Both must give the same
    // message, and neither may claim that the printer does not exist.
    for (const bool isRunning : {false, true}) {
        if (isRunning) server.Use();
        const HDC printer = Open("OFFICE");
        DevStartDoc(printer, "letter");
        Send(printer, "%!");
        EXPECT_FALSE(DevEndDoc(printer));
        EXPECT_EQ(DevQueryProblem(printer), "The print system (CUPS) is not running or does not answer.");
        DevCloseDC(printer);
    }
}

TEST_F(Spooler, ACanceledJobHoldsUpNoOther) {
    HostServer server(top / "cups");
    CreateOfficeQueue();
    server.Use();
    std::atomic<bool> isCanceled = false;
    int connection = -1;
    // Adds a second job while the first one occupies the device. "next" can only wait, so Print
    // returns at once and both jobs are in the queue.
    std::thread user([&] {
        connection = server.Accept();
        while (StatusInOffice() != PRJ_QS_PRINTING) std::this_thread::yield();
        Print("next", "%!", "OFFICE");
        EXPECT_EQ(Waiting("OFFICE"), "cancelednext");
        // The server goes before the cancellation, so "next" fails quickly when its turn comes.
        // The connection of the first job stays open until DevEndDoc has returned, so that only
        // the cancellation can end that wait.
        server.Close();
        isCanceled = true;
    });
    const HDC printer = Open("OFFICE");
    DevStartDoc(printer, "canceled");
    Send(printer, "%!");
    EXPECT_FALSE(DevEndDoc(printer, &isCanceled));
    DevCloseDC(printer);
    user.join(), close(connection);
    EXPECT_EQ(Waiting("OFFICE"), "next");
    EXPECT_EQ(StatusInOffice(), PRJ_QS_PAUSED | PRJ_ERROR); // it was sent, but the print system had gone
}

TEST_F(Spooler, ProcessesShareItFromItsFirstUse) {
    constexpr int kProcesses = 4, kJobs = 10;
    for (int i = 0; i < kProcesses; i++) {
        // The parent goes on to start the next child. A child never does, because it leaves with
        // _exit after its jobs. No queue has been used before, so the children also compete to
        // create the spooler's files.
        if (fork() != 0) continue;
        for (int job = 0; job < kJobs; job++)
            if (!Print("same")) _exit(1);
        _exit(0);
    }
    for (int status; wait(&status) > 0;) EXPECT_EQ(status, 0);
    EXPECT_EQ(PrintedFiles().size(), size_t(kProcesses * kJobs));
    EXPECT_EQ(Waiting(), "");
}

TEST_F(Spooler, BeginsAnewOnlyWhenNothingIsLeftOfItsDatabase) {
    constexpr int kPage = 4096;
    SplHoldQueue(nullptr, "FILES");
    EXPECT_TRUE(Print("kept"));
    const std::string waiting = Waiting();
    const auto damage = [&](int place) {
        // Opening for reading and writing keeps the rest of the file, so exactly one page of 4096
        // bytes is overwritten.
        std::fstream(top / "SPOOL/SPOOLER.DB").seekp(place) << std::string(kPage, 'x') << std::flush;
    };
    damage(2 * kPage);
    EXPECT_EQ(Waiting(), waiting);
    // While this copy exists, the damage above does no harm. Without it, the spooler starts empty:
    // the job and its file are gone, and so is the hold on the queue, which is why "new" is
    // printed at once.
    std::filesystem::remove(top / "SPOOL/.SPOOLER.DB.good");
    damage(0);
    EXPECT_EQ(Waiting(), "");
    EXPECT_EQ(SpoolFiles(), 0u);
    EXPECT_TRUE(Print("new"));
    EXPECT_EQ(PrintedFiles(), (Files{{"new.ps", "%!"}}));
}

TEST_F(Spooler, AFileIsReplacedOnlyByAWholeJob) {
    fs::create_directory(top / "PRINTED");
    // 252 letters and ".ps" make 255 bytes, the longest name that common file systems allow. A
    // temporary file whose name is this one with something added could not be created.
    const std::string longest = std::string(252, 'n') + ".ps";
    std::ofstream(top / "PRINTED" / longest) << "old";
    const HDC printer = Open(("C:\\PRINTED\\" + longest).c_str(), "PSCRIPT", OD_DIRECT);
    // The aborted job has to come first, while the old content is still there to be kept.
    for (const bool isWhole : {false, true}) {
        DevStartDoc(printer, "");
        Send(printer, "%!new");
        isWhole ? void(DevEndDoc(printer)) : DevAbortDoc(printer);
        EXPECT_EQ(PrintedFiles(), (Files{{longest, isWhole ? "%!new" : "old"}}));
    }
    DevCloseDC(printer);
}

TEST_F(Spooler, RasterPagesComeOutPixelForPixel) {
    const HDC printer = Open("PICTURES", "RASTER");
    const HPS space = GpiCreatePS(printer);
    DevStartDoc(printer, "dots");
    const platform::Pixels page = platform::SurfaceOf(space)->Map();
    ASSERT_EQ(std::pair(page.width, page.height), std::pair(2479, 3508));
    auto* pixels = reinterpret_cast<uint32_t*>(page.data);
    const size_t count = size_t(page.width) * size_t(page.height);
    std::string expected[2];
    // The first page has only shades of gray and needs one byte per pixel, the second one has
    // colors and needs three. `colors / 2` gives the index 0 for 1 and 1 for 3.
    for (const int colors : {1, 3}) {
        // Only the first 9000 pixels are set, and the rest of the page stays white. The gray
        // divisor grows from 1 to 7 in steps of 100 pixels, so the data has both quick changes and
        // runs of equal values. For i = 650 it is 7, and the shade is 92.
        for (size_t i = 0; i < 9000; i++)
            pixels[i] =
                colors == 1 ? uint32_t(i / (1 + i % 700 / 100) & 0xFF) * 0x010101 : uint32_t(i * i / 7);
        // Takes the highest of the used bytes first, so 0x112233 gives 11, 22, 33 on the color
        // page. A gray pixel has three equal bytes, and the lowest one is enough.
        for (size_t i = 0; i < count; i++)
            for (int c = colors - 1; c >= 0; c--) expected[colors / 2] += char(pixels[i] >> 8 * c);
        EXPECT_TRUE(DevNewFrame(printer));
        // DevNewFrame makes the page white again, and the pointer from Map can still be used for
        // the next page.
        EXPECT_EQ(pixels[5] & 0xFFFFFF, 0xFFFFFFu);
    }
    EXPECT_TRUE(DevEndDoc(printer));
    GpiDestroyPS(space);
    DevCloseDC(printer);

    // Needs the program qpdf. It checks the file and then writes the unpacked data of objects 3
    // and 7, the pictures of the two pages, to files with these names. They lie in the same
    // folder, so PrintedFiles reads them too.
    const std::string command =
        "cd " + (top / "PRINTED").string() +
        " && qpdf --check dots.pdf >/dev/null && for n in 3 7; do qpdf --show-object=$n "
        "--filtered-stream-data dots.pdf >$n; done";
    ASSERT_EQ(system(command.c_str()), 0);
    Files files = PrintedFiles();
    // A plain comparison, because EXPECT_EQ would print both strings if they differ, and the one
    // for the color page has 26 million bytes.
    EXPECT_TRUE(files["3"] == expected[0]);
    EXPECT_TRUE(files["7"] == expected[1]);
}

} // namespace
