// Tests PDF files on the real desktop, with the real viewer and spooler.
#include "platform/desktop/test_desktop.h"

#include "platform/attributes/attributes.h"
#include "platform/control/clock.h"
#include "platform/control/files/files.h"
#include "platform/spooler/spooler.h"

namespace {

// Gives each test a desktop with one PDF file and one printer. The printer's queue is held, so
// jobs stay in it and can be counted. Most tests drop the document on the printer, then call
// ExpectJobs or await the message from ShowFailure; SetViewer and BreakViewer decide beforehand
// which program the drop finds.
class PdfFiles : public DesktopFixture {
protected:
    // Names with characters that could be taken for a switch or for the end of an argument.
    static constexpr char kName[] = "a 'b' $c; -p.pdf", kQueue[] = "Room'2/p";

    void SetUp() override {
        Write(std::string("Desktop\\") + kName,
              (std::ostringstream() << std::ifstream(TOP "/docs/sample.pdf").rdbuf()).str());
        Start("SOM_TRACELEVEL=1");
        const std::string setup = std::string("OUTPUTTOFILE=YES;QUEUENAME=") + kQueue;
        printer = PutAt(WinCreateObject("WPPrinter", "Hall", setup.c_str(), "<WP_DESKTOP>", CO_FAILIFEXISTS),
                        80, 40);
        document = PutAt(WinQueryObject(path.c_str()), 80, 80);
        ASSERT_EQ(SplHoldQueue(nullptr, kQueue), SPLERR_NONE);
    }

    static void SetViewer(const char* setup) {
        ASSERT_TRUE(WinSetObjectData(WinQueryObject("<VELLIXA_PERUSA>"), setup));
    }

    // The program exists while the object is set up and is gone afterwards. Print doesn't take a
    // missing file for another program, so it tries to run it, fails and turns to the viewer's own
    // object.
    void BreakViewer() {
        Write("GONE.EXE", "");
        SetViewer("EXENAME=C:\\GONE.EXE");
        platform::RemoveFile("C:\\GONE.EXE");
    }

    // `count` is the total in the queue, not the number of new jobs, and must be at least 1 for
    // back(). The wait also lasts until the viewer's processes have ended.
    void ExpectJobs(size_t count) {
        std::vector<PrintJobInfo> jobs;
        const auto isDone = [&] {
            std::vector<ProcessInfo> processes;
            DosQuerySysState(&processes);
            SplEnumJob(nullptr, kQueue, &jobs);
            return jobs.size() == count && std::ranges::none_of(processes, [](auto& each) {
                       return each.program.ends_with("vellixa");
                   });
        };
        for (int tries = 0; tries < 3000 && !isDone(); tries++) platform::Wait(20);
        ASSERT_EQ(jobs.size(), count);
        EXPECT_EQ(jobs.back().status, PRJ_QS_QUEUED);
        EXPECT_GT(jobs.back().size, 1000u);
    }

    const std::string path = std::string("C:\\Desktop\\") + kName;
    POINTL printer, document;
};

TEST_F(PdfFiles, HaveTheirClassAndOpenInTheViewer) {
    EXPECT_STREQ(platform::AttributeData(path, ".CLASSINFO").c_str() + 8, "DocClass");
    EXPECT_NE(Read("errors").find(":\tIn DocClass:pdf_wpSetup \n"), std::string::npos);
    Play({"click 1 " + Place(document) + "\nclick 1 " + Place(document),
          std::string("await Vellixa - ") + kName});
}

TEST_F(PdfFiles, OpenBehindTheMessageAboutOthers) {
    Write("Desktop\\Both\\letter", "text");
    std::filesystem::copy_file(TOP "/docs/sample.pdf", Host("Desktop\\Both\\report.pdf"));
    ASSERT_TRUE(WinOpenObject(WinQueryObject("C:\\Desktop\\Both"), OPEN_DEFAULT));
    Play({"await Both", "key Ctrl+a", "key Enter", "await Vellixa - report"});
    const auto middle = [&] { return Pixels({kWidth / 4, kHeight / 4}, {kWidth / 2, kHeight / 2}); };
    const std::vector<uint32_t> before = middle();
    Play({"key Esc"}); // closes the message about the other file
    // Had the viewer's window covered the message, closing it would change nothing here.
    EXPECT_NE(middle(), before);
}

TEST_F(PdfFiles, PrintWhenDroppedAlsoWithABrokenAssociation) {
    Drag(document, printer);
    ExpectJobs(1);
    BreakViewer();
    // The viewer has run by now, so RunViewerObject finds its object and prints in place of the
    // missing program.
    Drag(document, printer);
    ExpectJobs(2);
    SetViewer("EXENAME=Z:\\bin\\true"); // another program is now associated with PDF files
    // Print replaces this program by kViewer; `true` itself would succeed without leaving a job.
    Drag(document, printer);
    ExpectJobs(3);
}

TEST_F(PdfFiles, AreAllPrintedBeforeTheDesktopEnds) {
    std::string steps;
    for (int i = 0; i < 3; i++)
        steps += "click 3 " + Place(document) + "\ndown 1\nwait 50\nmove " +
                 Place({document.x + 10, document.y}) + "\nwait 50\nmove 500 500\nwait 50\nmove " +
                 Place(printer) + "\nwait 50\nup 1\nwait 200\n";
    // The desktop is closed right after the drops, without waiting for jobs. Requests are printed
    // one by one on a detached thread, which would die with its process and lose the rest.
    Play({steps + "close\nwait 1000\nkey Alt+y"}, "wait 1");
    Stop();
    ExpectJobs(3);
}

TEST_F(PdfFiles, PrintEvenIfMovedWhileTheyWait) {
    BreakViewer();
    Drag(document, printer);
    Play({"await Unable to start"}); // later requests wait until this message is closed
    SetViewer("EXENAME=VELLIXA.EXE");
    Drag(document, printer);
    const HOBJECT folder = WinCreateObject("WPFolder", "Done", "", "<WP_DESKTOP>", CO_FAILIFEXISTS);
    // Print asks the waiting request's document for its path only when its turn comes, after the
    // move and the new title.
    ASSERT_TRUE(WinMoveObject(WinQueryObject(path.c_str()), folder));
    ASSERT_TRUE(WinSetObjectData(folder, "TITLE=Printed"));
    EXPECT_FALSE(WinDestroyObject(folder));
    // The first request shows two messages, for reasons 486 and 497. Only then does the second
    // start, with the program that was set when it was dropped, and leave the one job.
    Play({"click 1 " + Place({kWidth / 2, kHeight / 2}), "key Enter", "await Unable to start", "key Enter"});
    ExpectJobs(1);
}

TEST_F(PdfFiles, LeaveTheKeysToTheDesktopAfterPrinting) {
    Write("Desktop\\Files\\1", "text");
    const HOBJECT folder = WinQueryObject("C:\\Desktop\\Files");
    ASSERT_TRUE(WinSetObjectData(folder, "ICONVIEWPOS=0,0,50,90;OPEN=DEFAULT"));
    Play({"await Files", "key Ctrl+a"});
    Drag(document, printer);
    ExpectJobs(1);
    // These keys must delete the document on the desktop, not the file selected earlier in the
    // open folder.
    Keys({"Delete", "Alt+y"});
    EXPECT_TRUE(std::filesystem::exists(Host("Desktop\\Files\\1")));
    EXPECT_FALSE(WinQueryObject(path.c_str()));
}

TEST_F(PdfFiles, SayWhyNothingStarted) {
    const auto expectBox = [&](const std::string& end) {
        Play({"await Unable to start Vellixa Perusa; reason = " + end});
        // A file that is still being printed can't be deleted.
        EXPECT_FALSE(WinDestroyObject(WinQueryObject(path.c_str())));
        Play({"key Enter"});
    };
    // The viewer has never run here, so its object has no identifier yet either.
    BreakViewer();
    // One drop brings two messages: RunViewerObject reports the missing object and returns the
    // first code, 2, so Print reports a failure as well.
    Drag(document, printer);
    expectBox("486, rc = 0x2");
    expectBox("497, rc = 0x2");
    SetViewer("EXENAME=");
    Drag(document, printer);
    expectBox("507, rc = 0x0");

    SetViewer("EXENAME=VELLIXA.EXE");
    SetViewer("ASSOCTYPE=;ASSOCFILTER=");
    // Without an association the request has no program, and Print stops before running anything,
    // hence the code 0.
    Drag(document, printer);
    expectBox("517, rc = 0x0");
}

} // namespace
