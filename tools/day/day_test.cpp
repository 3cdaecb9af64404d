// Tests one day's work with the whole suite, on a new machine. Each step continues from the one before. If
// DAY_PICTURES names a folder, each step saves a picture of the screen there.
#include "companions/browser/test_server.h"
#include "desktop/tools/common/test_tools.h"
#include "objects/test_file.h"
#include "platform/control/clock.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/profiles.h"
#include "platform/desktop/test_desktop.h"
#include "platform/rexx/test_rexx.h"
#include "platform/spooler/spooler.h"
#include "plugins/forms/base/names.h"

namespace {

namespace fs = std::filesystem;

// Plays one long session in which a form, a report and a hostile document are opened, printed,
// browsed, backed up and restored on a single desktop. The documents are generated as PDF text
// with large areas in distinctive colors, and the steps recognize what is on the screen by looking
// for these colors, mostly by polling with Until. The steps share the desktop, its files and the
// members of the class, so they work only in the order of the test at the end. Objects and windows
// left by one step, such as the filled form or the browser object, are the starting point of later
// ones.
constexpr uint32_t kUnticked = 0xFF9999, kTicked = 0x33CC66, kLink = 0x99CCFF;
constexpr uint32_t kFirstPage = 0xFFCC33, kLastPage = 0x9966CC;
constexpr char kAddress[] = "https://example.org/terms", kCustomer[] = "Ann Example";
constexpr char kFont[] = "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>";

// Converts the color to PDF's range from 0 to 1, so 0xFF9999 becomes "1.000000 0.600000 0.600000".
// The pair q and Q keeps the color from affecting the text that follows.
std::string Box(uint32_t color, const std::string& rectangle) {
    std::string content = "q ";
    for (int shift : {16, 8, 0}) content += std::to_string((color >> shift & 0xFF) / 255.0) + ' ';
    return content + "rg " + rectangle + " re f Q ";
}
std::string Label(const std::string& place, const std::string& text) {
    return "BT /Helv 14 Tf " + place + " Td (" + text + ") Tj ET ";
}
// The numbers are fixed: object 2 must be the page tree and object 3 the font in every document
// that uses this.
std::string Page(const std::string& entries) {
    return "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 400 220] /Resources << /Font << /Helv 3 0 R >> >> " +
           entries + " >>";
}

// The text field is object 6 and the check box object 7. The box has one appearance for each
// state, objects 9 and 10, which differ only in color, so a search for kUnticked or kTicked tells
// its state. The link, object 8, lies exactly over the area painted in kLink.
std::string OrderForm() {
    const auto face = [](uint32_t color) { return TestStream("/BBox [0 0 24 24]", Box(color, "0 0 24 24")); };
    return TestFile()
        .Add({{1,
               "<< /Type /Catalog /Pages 2 0 R /" + std::string(forms::kFormKey) +
                   " << /Fields [6 0 R 7 0 R] /DA (/Helv 14 Tf 0 g) /DR << /Font << /Helv 3 0 R >> >> >> >>"},
              {2, "<< /Type /Pages /Count 1 /Kids [4 0 R] >>"},
              {3, kFont},
              {4, Page("/Contents 5 0 R /Annots [6 0 R 7 0 R 8 0 R]")},
              {5, TestStream("", Label("30 167", "Name") + Label("30 117", "Express") +
                                     Box(kLink, "110 60 120 24") + Label("116 67", "Our terms"))},
              {6, "<< /Subtype /Widget /F 4 /Rect [110 160 370 184] /T (name) /FT /Tx /MK << /BC [0] >> >>"},
              {7, "<< /Subtype /Widget /F 4 /Rect [110 110 134 134] /T (express) /FT /Btn /AS /Off "
                  "/AP << /N << /Off 9 0 R /Yes 10 0 R >> >> >>"},
              {8, "<< /Subtype /Link /Rect [110 60 230 84] /A << /S /URI /URI (" + std::string(kAddress) +
                      ") >> >>"},
              {9, face(kUnticked)},
              {10, face(kTicked)}},
             "/Root 1 0 R")
        .text;
}

// Returns a document of two pages. `first` is the object with the contents of the first page.
std::string Report(const std::string& first = TestStream("", Box(kFirstPage, "20 20 360 180") +
                                                                 Label("40 160", "The year's report"))) {
    // The two pages have different colors, so a test can tell which one is shown.
    return TestFile()
        .Add({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
              {2, "<< /Type /Pages /Count 2 /Kids [4 0 R 5 0 R] >>"},
              {3, kFont},
              {4, Page("/Contents 6 0 R")},
              {5, Page("/Contents 7 0 R")},
              {6, first},
              {7, TestStream("", Box(kLastPage, "20 20 360 100") + Label("40 60", "The end"))}},
             "/Root 1 0 R")
        .text;
}

// Returns a document without a cross-reference table, as after an interrupted download, and with a first page
// that cannot be read.
std::string DamagedReport() {
    // The stream claims to be compressed but holds plain text, so decoding fails for the first
    // page while the second remains intact. The cut at "xref" removes the table and all that
    // follows, including the trailer.
    const std::string text = Report(TestStream("/Filter /FlateDecode", "no data"));
    return text.substr(0, text.find("xref"));
}

// Returns a hostile document. When it opens, it tries again and again to print, to start a program, to open
// an address and to send data. A drawing on the page contains itself.
std::string Trap(const std::string& address) {
    // Object 5 lists itself among its successors, so following /Next without a limit would never
    // end. It is reached both by opening the document and by showing the page. Object 8 draws
    // itself twice, so the work would double with each level: ten levels would already mean 1024
    // drawings. The link covers the whole page and starts the program with the object ID <TOOL>.
    const std::string start = "<< /S /Launch /Win << /F (<TOOL>) >>";
    return TestFile()
        .Add({{1, "<< /Type /Catalog /Pages 2 0 R /OpenAction 5 0 R >>"},
              {2, "<< /Type /Pages /Count 1 /Kids [4 0 R] >>"},
              {3, kFont},
              {4, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 400 220] /Contents 7 0 R /AA << /O 5 0 R >> "
                  "/Resources << /XObject << /Again 8 0 R >> >> "
                  "/Annots [<< /Subtype /Link /Rect [0 0 400 220] /A " +
                      start + " >> >>] >>"},
              {5, "<< /S /Named /N /Print /Next [" + start + " /Next 6 0 R >> 5 0 R] >>"},
              {6, "<< /S /URI /URI (" + address + ") /Next << /S /SubmitForm /F << /FS /URL /F (" + address +
                      ") >> >> >>"},
              {7, TestStream("", Box(kLink, "20 20 360 180") + "/Again Do")},
              {8, TestStream("/Type /XObject /Subtype /Form /BBox [0 0 400 220] "
                             "/Resources << /XObject << /Again 8 0 R >> >>",
                             "/Again Do /Again Do")}},
             "/Root 1 0 R")
        .text;
}

// Each step is a method, and the members carry results from one step to a later one. The steps use
// fatal assertions, which leave only the method they are in, so the caller has to check for
// failure after each step.
class Day : public DesktopFixture {
protected:
    // --- The steps ---

    void StartTheDesktop() {
        Write("Desktop\\Letters\\Order.pdf", OrderForm());
        Write("Desktop\\Report.pdf", Report());
        // Stands in for the system's program that opens addresses. It appends its first argument
        // to a file, so later steps can compare exactly what was opened and how often.
        Write("HOST\\xdg-open", "#!/bin/sh\necho \"$1\" >>" + Host("HOST\\opened") + '\n');
        fs::permissions(Host("HOST\\xdg-open"), fs::perms::owner_all);
        fs::create_directory(Host("TMP"));
        // The folder with the script goes to the front of PATH, so the script is found before a
        // real xdg-open. The environment has to be complete before Start, because child processes
        // inherit it.
        setenv("PATH", (Host("HOST") + ':' + getenv("PATH")).c_str(), 1);
        // With a temporary folder of its own, ShutDown can demand that nothing is left in it.
        setenv("TMPDIR", Host("TMP").c_str(), 1), unsetenv("TMP");
        // Keeps CUPS away from the printers of the machine on which the test runs, and requests to
        // the test server away from a proxy.
        setenv("CUPS_SERVER", Host("HOST\\no-printers").c_str(), 1), setenv("no_proxy", "*", 1);
        // Processes whose parent ends are handed to this process instead of init. Without this,
        // AllHaveEnded would not see them.
        prctl(PR_SET_CHILD_SUBREAPER, 1);
        Start();
        Play({"await OS/2 Dockline"});
        // Both positions are kept, because later steps double-click or drag these objects there.
        letters_ = PutAt(WinQueryObject("C:\\Desktop\\Letters"), 85, 80);
        report_ = PutAt(WinQueryObject("C:\\Desktop\\Report.pdf"), 85, 40);
        Picture("desktop");
    }

    void OpenTheFormFromItsFolder() {
        DoubleClick(letters_);
        // Typing the beginning of the name selects the form, and Enter in the next script opens
        // it.
        Play({"await Letters", "text Ord"});
        Picture("folder");
        Play({"key Enter", "await Vellixa - Order.pdf"});
        ASSERT_TRUE(Until([&] { return Find(kUnticked); }));
        Picture("form");
    }

    void FillItIn() {
        // No click comes before the text, so this relies on the open form taking the keyboard by
        // itself.
        Play({std::string("text ") + kCustomer, "key Enter"});
        Click(*Find(kUnticked));
        ASSERT_TRUE(Until([&] { return Find(kTicked); }));
        Picture("filled");
    }

    // Drops the report onto the window of the form and then switches between the two documents.
    // The form counts as being in front when the first page's color is gone and the ticked box is
    // visible, which also shows that the tick survives the switching.
    void ReadAnotherDocumentBesideIt() {
        Drag(report_, *Find(kTicked));
        ASSERT_TRUE(Until([&] { return Find(kFirstPage); }));
        Picture("dropped");
        Keys({"Ctrl+Tab"});
        ASSERT_TRUE(Until([&] { return !Find(kFirstPage) && Find(kTicked); }));
        Keys({"Alt+w"});
        Picture("window-menu");
        Keys({"2"});
        ASSERT_TRUE(Until([&] { return Find(kFirstPage); }));
        Keys({"Ctrl+w"});
        ASSERT_TRUE(Until([&] { return !Find(kFirstPage) && Find(kTicked); }));
    }

    // Page 1 is reported as unreadable, but the viewer must still be able to go on to page 2.
    void ReadWhatIsLeftOfADamagedDocument() {
        Write("Desktop\\Letters\\Damaged.pdf", DamagedReport());
        ASSERT_TRUE(WinOpenObject(WinQueryObject("C:\\Desktop\\Letters\\Damaged.pdf"), OPEN_DEFAULT));
        Play({"await The contents of the page cannot be read"});
        Picture("damaged-page");
        Keys({"Enter", "Right"});
        ASSERT_TRUE(Until([&] { return Find(kLastPage); }));
        Picture("page-that-is-left");
        Keys({"Alt+F4"});
    }

    void PrintIt() {
        // The queue is held first. Otherwise the job could be printed and gone before its status
        // is checked.
        ASSERT_EQ(Rexx("say RxSplHoldQueue('', 'FILES')"), "0\n");
        Play({"key Ctrl+p", "await Print"});
        Picture("print");
        Keys({"Enter"});
        ASSERT_TRUE(Until([] {
            std::vector<PrintJobInfo> jobs;
            SplEnumJob(nullptr, "FILES", &jobs);
            return jobs.size() == 1 && jobs[0].status == PRJ_QS_QUEUED;
        }));
        Picture("printed");
    }

    // Holds the single job and then releases the queue, so that only the hold on the job itself
    // keeps it from printing. It must be printed as soon as that hold ends too.
    void HoldAndReleaseTheJob() {
        const std::string list = "call RxSplEnumJob 'job', '', 'FILES';";
        // The script prints the two return codes on one line, then the number of jobs and the
        // status. The list is read a second time because the first one does not show the change.
        ASSERT_EQ(Rexx(list + "say RxSplHoldJob('', 'FILES', job.1.jobid) RxSplReleaseQueue('', 'FILES');" +
                       list + "say job.count job.1.status"),
                  "0 0\n1 Paused\n");
        EXPECT_EQ(Files("PRINTED"), Words{});
        ASSERT_EQ(Rexx(list + "say RxSplReleaseJob('', 'FILES', job.1.jobid);" + list + "say job.count"),
                  "0\n0\n");
        ASSERT_EQ(Files("PRINTED").size(), 1u);
        // Extracts the text from the printed file. The label comes from the page and the name from
        // the filled field, so both must have reached the paper.
        const ToolRun paper = RunTool("gs -q -sDEVICE=txtwrite -o - PRINTED/*");
        EXPECT_TRUE(paper.Says("Express"));
        EXPECT_TRUE(paper.Says(kCustomer));
    }

    void FollowTheLink() {
        const std::optional<POINTL> link = Find(kLink);
        ASSERT_TRUE(link);
        Click(*link);
        // The file did not exist before, so equality also proves that the address was opened just
        // once.
        EXPECT_TRUE(Until([] { return Read("HOST\\opened") == std::string(kAddress) + '\n'; }));
        Picture("link");
    }

    // A hostile document can do nothing until the user clicks a link and agrees.
    void OpenAStrangersDocument() {
        const std::string opened = Read("HOST\\opened"), address = server_.Put("/", {""});
        // If the document started this program, the script would append "started" to the file with
        // the opened addresses.
        Create("WPProgram", "Tool", "OBJECTID=<TOOL>;EXENAME=C:\\HOST\\xdg-open;PARAMETERS=started");
        Write("Desktop\\Letters\\Trap.pdf", Trap(address));
        ASSERT_TRUE(WinOpenObject(WinQueryObject("C:\\Desktop\\Letters\\Trap.pdf"), OPEN_DEFAULT));
        Play({"await A drawing on the page contains itself"});
        Picture("trap");
        Keys({"Enter"});
        // The colored area is painted before the drawing that contains itself, so it must appear
        // in spite of the message.
        ASSERT_TRUE(Until([&] { return Find(kLink); }));
        const POINTL link = *Find(kLink);
        Click(link);
        Play({"await You are about to start"});
        Picture("trap-question");
        // Enter has to choose the refusal here. The checks that follow expect no started program,
        // no request to the server and no print job, neither from this click nor from opening the
        // document.
        Keys({"Enter"});
        EXPECT_EQ(Read("HOST\\opened"), opened);
        EXPECT_EQ(server_.Requests().size(), 0u);
        std::vector<PrintJobInfo> jobs;
        SplEnumJob(nullptr, "FILES", &jobs);
        EXPECT_EQ(jobs.size(), 0u);
        // The same click with consent starts the program exactly once. This also shows that the
        // check above would have noticed a start.
        Click(link);
        Keys({"Alt+o"});
        EXPECT_TRUE(Until([&] { return Read("HOST\\opened") == opened + "started\n"; }));
        Keys({"Alt+F4"});
        // Removes the program object again, so it does not remain on the desktop for later steps.
        WinDestroyObject(WinQueryObject("<TOOL>"));
    }

    // The viewer that already shows the form also serves the browser.
    void ReadInTheBrowser() {
        for (const char* command :
             {"netscape --install", "pluginst " SHELL_PROGRAMS "/vellixa 'OBJECTID=<VELLIXA_PERUSA_EXE>'",
              "pluginst " SHELL_PROGRAMS "/browser/brwsplug.dll '\\PLUGINS' 2.02"})
            Run(command);
        const std::string address = server_.Put("/report.pdf", {Report()});
        // The object ID <REPORT> is used by most of the later steps, and BackUp looks for the
        // address in the saved data.
        ASSERT_TRUE(WinOpenObject(
            Create("WPProgram", "Report", "OBJECTID=<REPORT>;EXENAME=NETSCAPE.EXE;PARAMETERS=" + address),
            OPEN_DEFAULT));
        ASSERT_TRUE(Until([&] { return Find(kFirstPage); }));
        Picture("browser");
        // The click gives the document the keyboard, so that End reaches it and not the browser
        // around it.
        Click(*Find(kFirstPage));
        Keys({"End"});
        ASSERT_TRUE(Until([&] { return Find(kLastPage); }));
        Picture("last-page");
        Keys({"Alt+F4"});
        // The form must have stayed open with its tick while the browser was in use.
        ASSERT_TRUE(Until([&] { return !Find(kLastPage) && Find(kTicked); }));
        Picture("browser-closed");
    }

    // The form has unsaved changes, so closing it leads to a question. After consent, the viewer's
    // process must end. The file keeps its old state: ShutDown opens it again and finds the box
    // unticked.
    void CloseTheForm() {
        Play({"key Alt+F4", "await Vellixa Forms"});
        Picture("question");
        Keys({"Alt+y"});
        ASSERT_TRUE(Until([] { return !Runs("vellixa"); }));
        Picture("form-closed");
    }

    void FillATray() {
        // Creates the second tray with the drives in it. The two drags then append the browser
        // object and the folder, which gives the order in kTray.
        ASSERT_TRUE(WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), "ADDTRAY=Work,<WP_DRIVES>"));
        Drag(PutAt(WinQueryObject("<REPORT>"), 85, 55), kEmptyPartOfTray);
        Drag(letters_, kEmptyPartOfTray);
        Picture("tray");
        ASSERT_EQ(Tray(), kTray);
    }

    // All programs are killed, and the profile that was written last is empty on the disk.
    void LoseThePower() {
        EndAll(SIGKILL);
        Write("OS2\\OS2.INI", "");
        Start();
        Play({"await OS/2 Dockline", "await A damaged file was renamed to C:\\OS2\\OS2.INI.damaged1"});
        Picture("power-is-back");
        Keys({"Enter"});
        // Keeps the messages up to this point. ShutDown compares them with the final ones, so any
        // later message makes the test fail.
        told_ = Read("errors");
        // The tray and the browser object were made before the power failure and must be back,
        // although the profile on the disk was empty.
        EXPECT_EQ(Tray(), kTray);
        EXPECT_TRUE(WinQueryObject("<REPORT>"));
    }

    void BackUp() {
        fs::create_directory(Host("Safe"));
        // The desktop must have no faults before the backup, or Restore would bring them back and
        // its own check would fail.
        EXPECT_EQ(Findings(), "");
        Run("desksave Safe /Y");
        EXPECT_NE(Read("Safe\\DESKSAVE.DAT").find("/report.pdf"), std::string::npos);
    }

    // Deletes the record of an object to which others still refer. Then repairs the desktop.
    void DamageAndRepair() {
        char key[8];
        // The key is the lower 16 bits of the handle in hexadecimal, so a handle 0x2001A would
        // give "1A". At most four digits and the final zero have to fit.
        std::snprintf(key, sizeof key, "%X", WinQueryObject("<REPORT>") & 0xFFFF);
        // A null pointer as data deletes the key.
        ASSERT_TRUE(
            PrfWriteProfileData(HINI_USERPROFILE, platform::desktop::kAbstractObjects, key, nullptr, 0));
        platform::LeaveDesktop();
        Run("shrestrt /Y");
        Play({"await OS/2 Dockline"});
        Picture("damaged");
        EXPECT_NE(Findings().find("NOT FOUND"), std::string::npos);
        // The many "y" characters answer the questions of the program.
        Run("prfaudit /C /Y:2 /S", std::string(100, 'y'));
        Play({"await OS/2 Dockline"});
        Picture("repaired");
        EXPECT_EQ(Findings(), "");
        // The repair removes what refers to the lost object but does not bring the object back.
        // That is left to Restore, which takes it from the backup.
        EXPECT_FALSE(WinQueryObject("<REPORT>"));
    }

    // Returns to the state saved by BackUp, so the tray again has the object that was deleted
    // since. The browser window stays open at the end, because ShutDown begins with it.
    void Restore() {
        Run("deskload Safe/DESKSAVE.DAT /Y");
        Picture("restored");
        EXPECT_EQ(Tray(), kTray);
        EXPECT_EQ(Findings(), "");
        ASSERT_TRUE(WinOpenObject(WinQueryObject("<REPORT>"), OPEN_DEFAULT));
        ASSERT_TRUE(Until([&] { return Find(kFirstPage); }));
        Picture("browser-again");
    }

    // A document in the browser or a changed form keeps the desktop open until the user agrees to close it.
    // In the end, no process, socket or temporary file may be left.
    void ShutDown() {
        constexpr char kQuestion[] = "await Vellixa Windows are open in Netscape Browser!";
        Play({"close", "key Alt+y", kQuestion});
        Picture("browser-question");
        // Esc refuses to close the browser, so the report must still be visible. Only then is the
        // browser closed by hand.
        Keys({"Esc"});
        ASSERT_TRUE(Find(kFirstPage));
        Click(*Find(kFirstPage));
        Keys({"Alt+F4"});
        ASSERT_TRUE(Until([&] { return !Find(kFirstPage); }));

        ASSERT_TRUE(WinOpenObject(WinQueryObject("C:\\Desktop\\Letters\\Order.pdf"), OPEN_DEFAULT));
        // The text changes the form, so each attempt to close the viewer has to ask first.
        Play({"await Vellixa - Order.pdf", std::string("text ") + kCustomer});
        Run("pluginst /new/module"); // an installer that closes the viewer
        // Refuses the installer's request, then starts a shutdown that runs into the form's
        // question. That question is left open here.
        Play({"await Vellixa Forms", "key Alt+n", "close", "key Alt+y", "await Vellixa Forms"});
        Play({"close", "key Alt+n"}); // afterwards, the form's question is in front again
        Picture("shutdown");
        // Answers the form's question that was left open. The desktop must still work afterwards
        // and the form must still be there.
        Keys({"Alt+n"});
        EXPECT_TRUE(WinQueryObject("C:\\Desktop\\Letters\\Order.pdf"));
        ASSERT_TRUE(Find(kUnticked)); // the form is in front and has the focus
        Picture("kept");
        Keys({"Alt+F4", "Alt+y"});
        // Opens the browser once more, so the final shutdown meets the question again. This time
        // Enter agrees.
        ASSERT_TRUE(WinOpenObject(WinQueryObject("<REPORT>"), OPEN_DEFAULT));
        ASSERT_TRUE(Until([&] { return Find(kFirstPage); }));
        Stop(false, std::string(kQuestion) + "\nkey Enter\n");
        EXPECT_TRUE(Until(AllHaveEnded)) << "a process is left";
        EXPECT_EQ(Files("TMP"), Words{});
        EXPECT_EQ(Files(".run"), Words{"processes"}); // this file always exists
        // The exception for names ending in ".good" applies to hidden files only, since "and"
        // binds more tightly than -o in find. Sockets and files ending in ".tmp" are reported in
        // any case.
        EXPECT_EQ(Run("find . -type s -o -iname '*.tmp' -o -type f -name '.*' ! -name '*.good'"), "");
        EXPECT_EQ(Read("errors"), told_);
    }

    // --- Helper functions ---

    void Picture(const std::string& name) {
        const char* folder = getenv("DAY_PICTURES");
        if (!folder) return;
        char number[16];
        std::snprintf(number, sizeof number, "%02d-", ++pictures_);
        fs::create_directories(folder);
        Play({"idle", "shot " + (fs::absolute(folder) / (number + name + ".png")).string()});
    }

private:
    // A place on the bar at the bottom edge, to the right of the tray's buttons. Objects dropped
    // here are added behind the last button.
    static constexpr POINTL kEmptyPartOfTray = {kWidth * 3 / 5, kHeight - 11};
    static inline const Words kTray = {"Drives", "Report", "Letters"};

    // Tests the condition about every 20 milliseconds and gives up after 100 seconds. It also
    // stops after a fatal failure, so a broken step does not use up the whole time.
    template <class Condition> [[nodiscard]] static bool Until(Condition isMet) {
        constexpr uint64_t kPatience = 100'000;
        for (const uint64_t start = platform::Milliseconds(); !isMet(); platform::Wait(20))
            if (HasFatalFailure() || platform::Milliseconds() - start > kPatience) return false;
        return true;
    }

    // Returns the center of all pixels with the given color, or nothing if there are fewer than 200.
    std::optional<POINTL> Find(uint32_t color) {
        // The pixels are in rows from the top, so the remainder of the index is the column and the
        // quotient the row. An area of 24 by 24 pixels at (100, 50) has 576 pixels and gives the
        // center (111, 61), rounded down. The threshold ignores stray pixels and also prevents a
        // division by zero.
        const std::vector<uint32_t> pixels = Pixels({0, 0}, {kWidth, kHeight});
        int64_t x = 0, y = 0, count = 0;
        for (int32_t at = 0; at < kWidth * kHeight; at++)
            if (pixels[at] == color) x += at % kWidth, y += at / kWidth, count++;
        return count < 200 ? std::nullopt : std::optional(POINTL{int32_t(x / count), int32_t(y / count)});
    }

    // Both clicks go into one script, so that little time passes between them and they count as a
    // double click.
    void DoubleClick(POINTL at) { Play({"click 1 " + Place(at) + "\nclick 1 " + Place(at)}); }

    // A wrong exit code is recorded with the output, but the step continues.
    static std::string Run(const std::string& command, const std::string& keys = "") {
        const ToolRun run = RunTool(command, keys);
        EXPECT_EQ(run.exitCode, 0) << command << '\n' << run.output;
        return run.output;
    }

    // Compares only the end of the name, so the folder of the program does not matter.
    static bool Runs(const char* program) {
        std::vector<ProcessInfo> processes;
        DosQuerySysState(&processes);
        return std::ranges::any_of(processes, [&](auto& each) { return each.program.ends_with(program); });
    }

    // Returns whether all child processes have ended, and checks their exit codes.
    static bool AllHaveEnded() {
        for (;;) {
            siginfo_t child = {};
            // WNOWAIT leaves the ended process in the process table, so its name can still be read
            // from /proc. The waitpid below then removes it. An error means that there are no
            // children left, and a process number of 0 that some are still running.
            if (waitid(P_ALL, 0, &child, WEXITED | WNOHANG | WNOWAIT) != 0) return true;
            if (!child.si_pid) return false;
            std::string name;
            std::ifstream("/proc/" + std::to_string(child.si_pid) + "/comm") >> name;
            // For a process killed by a signal, the status is the signal's number, so this check
            // reports it as well.
            EXPECT_EQ(child.si_status, 0) << name;
            waitpid(child.si_pid, nullptr, 0);
        }
    }

    static std::string Rexx(const std::string& source) {
        // The functions for the spooler come from a library, so each script has to load it first.
        return RunScript("call RxFuncAdd 'LoadNetRxFnFuncs', 'NETRXFN', 'LoadNetRxFnFuncs'\n"
                         "call LoadNetRxFnFuncs\n" +
                         source);
    }

    static Words Files(const std::string& folder) {
        Words names;
        std::error_code error;
        // With an error code, a folder that does not exist gives an empty list instead of an
        // exception. The order of the names is not defined.
        for (const auto& entry : fs::directory_iterator(Host(folder), error))
            names.push_back(entry.path().filename());
        return names;
    }

    // Returns the log of prfaudit without the lines that every run writes.
    static std::string Findings() {
        constexpr const char* kRoutine[] = {"=====",         " Checking ",      " PM_Abstract:Objects & ",
                                            " Scanning",     "Scanning ",       "Querying ",
                                            "Desktop found", "Desktop location"};
        // An empty result means that the check found nothing to report. It runs without the
        // options that DamageAndRepair uses for the repair.
        Run("prfaudit /S", std::string(100, 'y'));
        std::istringstream lines(Read("PRFAUDIT.LOG"));
        std::string findings;
        for (std::string line; std::getline(lines, line);)
            if (!line.empty() && line.find("STARTUP.CLS") == line.npos && !line.ends_with(" handles) ") &&
                std::ranges::none_of(kRoutine, [&](const char* start) { return line.starts_with(start); }))
                findings += line + '\n';
        return findings;
    }

    // Returns the titles of the buttons in the second tray.
    static Words Tray() {
        constexpr size_t kCountAt = 38, kShadowsAt = 42;
        // Makes the bar write its state to the disk now, so that the file read below is current.
        EXPECT_TRUE(WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), "SAVENOW=YES"));
        const std::string file = Read("OS2\\DLL\\dock1.cfg");
        Words titles;
        for (size_t button = 0; button < uint8_t(file.at(kCountAt)); button++) {
            HOBJECT shadow = 0;
            for (size_t byte = 0; byte < sizeof shadow; byte++)
                shadow |= HOBJECT(uint8_t(file.at(kShadowsAt + button * sizeof shadow + byte))) << 8 * byte;
            char path[260] = "";
            WinQueryObjectPath(shadow, path, sizeof path);
            // The last part of the object's path serves as its title.
            titles.push_back(platform::desktop::SplitPath(path).second);
        }
        return titles;
    }

    TestServer server_;
    POINTL letters_, report_;
    std::string told_; // the messages about the damage after the power failure
    int pictures_ = 0;
};

// A step that fails ends the test at once, because the next one would start from a state that was
// never reached. The form stays open from the second step until CloseTheForm, and the browser
// object made in ReadInTheBrowser is needed up to the end.
TEST_F(Day, FromTheFirstStartToTheShutdownNothingIsLeft) {
    ASSERT_NO_FATAL_FAILURE(StartTheDesktop());
    ASSERT_NO_FATAL_FAILURE(OpenTheFormFromItsFolder());
    ASSERT_NO_FATAL_FAILURE(FillItIn());
    ASSERT_NO_FATAL_FAILURE(ReadAnotherDocumentBesideIt());
    ASSERT_NO_FATAL_FAILURE(ReadWhatIsLeftOfADamagedDocument());
    ASSERT_NO_FATAL_FAILURE(PrintIt());
    ASSERT_NO_FATAL_FAILURE(HoldAndReleaseTheJob());
    ASSERT_NO_FATAL_FAILURE(FollowTheLink());
    ASSERT_NO_FATAL_FAILURE(OpenAStrangersDocument());
    ASSERT_NO_FATAL_FAILURE(ReadInTheBrowser());
    ASSERT_NO_FATAL_FAILURE(CloseTheForm());
    ASSERT_NO_FATAL_FAILURE(FillATray());
    ASSERT_NO_FATAL_FAILURE(LoseThePower());
    ASSERT_NO_FATAL_FAILURE(BackUp());
    ASSERT_NO_FATAL_FAILURE(DamageAndRepair());
    ASSERT_NO_FATAL_FAILURE(Restore());
    ASSERT_NO_FATAL_FAILURE(ShutDown());
}

} // namespace
