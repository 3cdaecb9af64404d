/*
 * Drives the viewer with keys, clicks and print requests, and checks the sheets that come out. A
 * typical test opens generated pages in plain colors, starts a job and waits for its end; then
 * Paper renders the output with Ghostscript and reduces chosen points to letters such as "rrw".
 * The queue FILES takes the PostScript road and PICTURES the raster road, and several tests repeat
 * their steps on both. The last tests run the whole program from a command line.
 */
#include "platform/control/files/shown_names.h"
#include "platform/profile/profile.h"
#include "platform/spooler/printer.h"
#include "platform/spooler/test_spooler.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/question.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "shell/preferences_file.h"
#include "shell/print/print.h"
#include "shell/test_viewer.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/doc/printing.h"

#include <thread>

namespace {

// The pages differ in color, so the letters that Paper returns also tell the order of the sheets:
// "r g b" for the whole document.
const std::vector<std::string> kColors = {"1 0 0 rg 0 0 200 200 re f", "0 1 0 rg 0 0 200 200 re f",
                                          "0 0 1 rg 0 0 200 200 re f BT 0 g /F 20 Tf (text) Tj ET"};

enum : uint32_t {
    kProperties = 1024,
    kFrom = 1152,
    kTo = 1153,
    kToFile = 1156,
    kShrink = 1157,
    kCurrentPage = 1160,
    kPageRange = 1161
};

// The common steps of the tests. A test that starts a job must call Finish before it looks at the
// output, because the job runs on a thread of its own.
class Printing : public ViewerTest {
protected:
    void Confirm() {
        Key("Enter");
        Finish();
    }
    // Calls Idle in the loop because the job ends for the viewer only after the progress dialog
    // has handled its last message. Returns at once if no job is running, so a refused job does
    // not hang the test.
    void Finish() {
        while (UIAppIsPrinting()) {
            std::this_thread::yield();
            Idle();
        }
    }

    void Enter(uint32_t control, const std::string& text) {
        ClickControl(control);
        // Home and Shift+End select the old text, so that typing replaces it.
        Key("Home");
        Key("Shift+End");
        Type(text);
    }

    // Writes a document that is too large to be copied before it is printed. So the job fails if another
    // program overwrites the file.
    std::string WriteLargeFile(const std::string& name) const {
        // The extra object holds 17 MiB of blanks, which makes the file large without changing
        // what the pages show.
        Objects objects = Pages(kColors);
        objects.emplace_back(99, Stream(std::string(17 << 20, ' ')));
        return Write(name, FileText(objects));
    }

    // Writes the entry from which PrintState::RefreshQueues takes the default queue, so it has an
    // effect from the next refresh on. A queue chosen by name still takes precedence.
    static void UseQueue(const char* name) {
        PrfWriteProfileString(HINI_SYSTEMPROFILE, "PM_SPOOLER", "QUEUE", name);
    }

    // Returns the colors of the printed pages at `points`, counted from the top left corner. Each color is
    // one letter, and a blank separates the pages.
    std::string Paper(const std::vector<Point>& points = {{297, 421}}, std::string file = "") {
        // Without a name, takes the one file in PRINTED. A test that prints more than once must
        // empty that folder between the jobs, or pass a name.
        if (file.empty() && PrintedFiles().size() == 1)
            file = data + "/PRINTED/" + PrintedFiles().begin()->first;
        // At 72 dots per inch a pixel is one point, so `points` can be given in the units of the
        // page. The pictures of all sheets arrive one after the other in the same stream.
        const std::string command =
            "gs -q -dSAFER -dBATCH -dNOPAUSE -sDEVICE=ppmraw -r72 -o - '" + file + "'";
        FILE* pictures = popen(command.c_str(), "r");
        std::string seen;
        // The format skips the comment line in the header of a picture, reads the size, and takes
        // exactly one character after 255, because the pixels begin right behind it. The loop ends
        // when no further header can be read.
        for (int width, height; fscanf(pictures, "P6 #%*[^\n] %d %d 255%*c", &width, &height) == 2;) {
            std::vector<uint8_t> pixels(size_t(width * height * 3));
            EXPECT_EQ(fread(pixels.data(), 1, pixels.size(), pictures), pixels.size());
            if (!seen.empty()) seen += ' ';
            for (const Point at : points) {
                // There are three bytes to a pixel, row by row from the top. On a sheet 595 pixels
                // wide, the point (297, 421) is at byte (421 * 595 + 297) * 3 = 752376.
                const uint8_t* pixel = &pixels[size_t((at.y * width + at.x) * 3)];
                // Each channel counts as on from 128. Red adds 4, green 2 and blue 1 to the index:
                // pure red gives 4, the letter r, and white gives 7, the letter w.
                seen += "kbgcrmyw"[pixel[0] / 128 * 4 + pixel[1] / 128 * 2 + pixel[2] / 128];
            }
        }
        EXPECT_EQ(pclose(pictures), 0);
        return seen;
    }
};

// A user may click a link twice. If the first click opens the print dialog, the second one must not start the
// job.
TEST_F(Printing, OnlyADialogThatTheDocumentOpensWaitsUntilItHasBeenSeen) {
    // The link covers the page, so a click in the middle of the view hits it.
    OpenPages({kColors[0]}, "",
              "/Annots [<< /Subtype /Link /Rect [0 0 200 200] /A << /S /Named /N /Print >> >>]");
    const auto waits = [] { return (WinQueryWindowULong(Dialog(), QWL_STYLE) & WS_QUESTION) != 0; };
    Click(Middle(ViewOfType("UIPageView")));
    ASSERT_TRUE(Dialog());
    EXPECT_TRUE(waits());
    Key("Esc");
    // The same dialog, but now opened by a key. It must take input at once, so it lacks the style.
    Key("Ctrl+p");
    ASSERT_TRUE(Dialog());
    EXPECT_FALSE(waits());
}

TEST_F(Printing, AllPagesReachThePrinterInTheMiddleOfThePaper) {
    OpenPages(kColors);
    Key("Ctrl+p");
    Confirm();
    // A square of 200 points in the middle of a sheet of 595 by 842 begins 197.5 points from the
    // left and 321 from the top. So (205, 330) is just inside the page and (190, 330) just
    // outside.
    EXPECT_EQ(Paper({{297, 421}, {205, 330}, {190, 330}}), "rrw ggw bbw");
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(Printing, IsCompletedWhenTheDesktopShutsDown) {
    std::vector<std::string> pages;
    for (int i = 0; i < 100; i++) pages.push_back(kColors[size_t(i % 3)]);
    OpenPages(pages);
    Key("Ctrl+p");
    Key("Enter");
    WinShutdownSystem();
    // The message has no `mp1`, which PrintProgressDialog::WaitForEnd takes as the sign that the
    // screen is gone. It goes on waiting for the job nevertheless.
    WinPostMsg(Frame(), WM_QUIT, 0, 0); // as if a log-out had closed the screen
    Idle();
    WinDestroyWindow(Dialog()); // a dialog in the window of a browser is destroyed when the browser ends
    Finish();
    // 100 letters and the 99 blanks between them: no sheet is missing.
    EXPECT_EQ(Paper().size(), 199u);
}

// If the viewer stayed open, the shutdown would wait for its windows.
TEST_F(Printing, DoesNotKeepTheViewerOpenAfterAShutdownThatHasClosedTheBrowser) {
    OpenPages(std::vector<std::string>(100, kColors[0]));
    Key("Ctrl+p");
    Key("Enter");
    WinShutdownSystem();
    Idle();
    WinDestroyWindow(Dialog()); // a dialog in the window of a browser is destroyed when the browser ends
    Finish();
    // Lets the viewer handle the WM_QUIT message that WaitForEnd has posted again. For a destroyed
    // dialog, WinProcessDlg does not do so.
    Idle();
    EXPECT_FALSE(Running());
}

TEST_F(Printing, IsCompletedBeforeTheWindowCloses) {
    OpenPages({kColors[1]}); // closes together with the other document
    OpenPages(std::vector<std::string>(100, kColors[0]));
    Key("Ctrl+p");
    Key("Enter");
    // While the owner is visible, the progress dialog just notes the request in `closesWindows`.
    // PrintDocument closes the windows after the job, the one of the other document included.
    platform::PlayLine("close");
    Finish();
    EXPECT_EQ(Paper().size(), 199u);
    Idle();
    EXPECT_FALSE(Running());
}

TEST_F(Printing, FromTheCommandLineIsCanceledIfItsWindowIsClosed) {
    OpenPages(std::vector<std::string>(1000, kColors[0]));
    Key("Ctrl+p");
    Key("Enter");
    // With a hidden owner, the progress dialog does not postpone the request to close, and the job
    // is canceled. The many pages keep the job running until then.
    WinShowWindow(Frame(), false);
    platform::PlayLine("close");
    Finish();
    EXPECT_TRUE(PrintedFiles().empty());
}

TEST_F(Printing, NamesWhatThePaperLacksEvenIfTheDesktopShutsDown) {
    // "foo" is not an operator of PDF, so each page has something to report, while the red square
    // is still drawn.
    std::vector<std::string> pages(100, "foo 1 0 0 rg 0 0 200 200 re f");
    OpenPages(pages);
    Key("Esc");
    Key("Ctrl+p");
    Key("Enter");
    UIAppInvalidateAllDocs(); // as if a window in front of the page had closed
    Idle();
    WinShutdownSystem();
    Finish();
    // The first pass finds the message although the shutdown began during the job. The shutdown at
    // the end of a pass closes the open message, and ReportProblemsBeforeShutdown puts the errors
    // back and shows it again.
    for (const char* moment : {"before it is shown", "before it is read"}) {
        EXPECT_NE(AlertText().find("\"foo\""), std::string::npos) << moment << AlertText();
        EXPECT_EQ(UIAppGetNumDocs(), 1) << "A message can name its document, and offer a command for it.";
        WinShutdownSystem();
        Idle();
    }
    // Once the message has been read, the shutdown that was held back is posted again, and the
    // viewer ends.
    Key("Esc");
    EXPECT_FALSE(Running());
}

TEST_F(Printing, NamesWhatThePaperLacksEvenIfTheScreenHasDoneSo) {
    OpenPages({"foo 1 0 0 rg 0 0 200 200 re f"});
    // A document does not repeat a problem that it has already reported, unless PDDocReportAgain
    // is called. PrintDocument does that before a job, so the second and the third pass get the
    // message, too.
    for (const char* medium : {"screen", "paper", "the next paper"}) {
        EXPECT_NE(AlertText().find("\"foo\""), std::string::npos) << medium << AlertText();
        Key("Esc");
        Key("Ctrl+p");
        Confirm();
    }
}

TEST_F(Printing, ABackwardRangeIsTurnedOnlyForPostScript) {
    OpenPages(kColors);
    // Pages 3 to 2 come out as 2, 3 on the PostScript road, but as 3, 2 on the raster road. The
    // semicolons check that the name of the default queue is cut there.
    for (const auto& [queue, expected] : {std::pair{"FILES;", "g b"}, {"PICTURES;", "b g"}}) {
        std::filesystem::remove_all(data + "/PRINTED");
        UseQueue(queue);
        Menu("Print");
        ClickControl(kPageRange);
        Enter(kFrom, "3");
        Enter(kTo, "2");
        Confirm();
        EXPECT_EQ(Paper(), expected);
    }
}

TEST_F(Printing, ARangeWithoutAnEndReachesTheLastPage) {
    OpenPages(kColors);
    Menu("Print");
    ClickControl(kPageRange);
    // The blank behind the number must not make it invalid.
    Enter(kFrom, "2 ");
    // The digit is typed and then deleted, which leaves the field empty. The range then runs from
    // page 2 to the last page, 3.
    Enter(kTo, "1");
    Key("Backspace");
    Confirm();
    EXPECT_EQ(Paper(), "g b");
}

TEST_F(Printing, AFieldForOnePageRefusesSeveral) {
    OpenPages(kColors);
    Menu("Print");
    ClickControl(kPageRange);
    Enter(kFrom, "1,3");
    // The message leaves the dialog open behind it, so the number can be corrected after the next
    // Enter has closed the message.
    Key("Enter");
    EXPECT_NE(AlertText(), "");
    Key("Enter");
    Enter(kFrom, "3");
    Confirm();
    EXPECT_EQ(Paper(), "b");
}

TEST_F(Printing, TextReachesThePaperInItsColorOnBothRoads) {
    OpenPages({"BT 1 0 0 rg /F 200 Tf 72 20 Td (I) Tj ET"});
    for (const char* queue : {"FILES", "PICTURES"}) {
        std::filesystem::remove_all(data + "/PRINTED");
        UseQueue(queue);
        Menu("Print");
        Confirm();
        // The stem of the letter crosses the middle of the sheet, and the second point lies to the
        // right of it. So the test fails if the text is missing, has another color or fills its
        // surroundings.
        EXPECT_EQ(Paper({{297, 421}, {330, 421}}), "rw") << queue;
    }
}

TEST_F(Printing, TheDriversCopiesAndTheCurrentPageGoToAFile) {
    OpenPages(kColors);
    Menu("NextPage");
    Menu("Print");
    ClickControl(kCurrentPage);
    ClickControl(kToFile);
    ClickControl(kProperties);
    // Control 12 of the properties holds the number of copies.
    Enter(12, "3");
    Key("Enter");
    Key("Enter"); // answers that later jobs do not need three copies
    ClickControl(1);
    Type(folder + "/out.ps");
    Confirm();
    // The second page, three times. The count from the driver's properties must reach a job that
    // goes straight to a file, too.
    EXPECT_EQ(Paper({{297, 421}}, folder + "/out.ps"), "g g g");
    EXPECT_TRUE(PrintedFiles().empty());
    EXPECT_EQ(UILPrefGetInt("PrintToFile", 0), 1)
        << "The choice is stored even if the viewer is killed later.";
}

TEST_F(Printing, AScaledPageIsWholeAndInTheMiddleOfThePaper) {
    OpenPages({"1 0 0 rg 0 0 842 1191 re f"}, "", "/MediaBox [0 0 842 1191]");
    Menu("Print");
    ClickControl(kProperties);
    // Control 13 of the properties holds the scale in percent.
    Enter(13, "50");
    Key("Enter");
    Key("Enter"); // answers No to the question whether later jobs need this scale
    ClickControl(1);
    Finish();
    // At 50 percent the page is 421 by 595.5 points. On a sheet 842 points high it reaches from
    // 123.25 to 718.75, so 120 and 722 are blank, and 128 and 714 are red.
    EXPECT_EQ(Paper({{297, 120}, {297, 128}, {297, 714}, {297, 722}}), "wrrw");
}

TEST_F(Printing, ARequestMayNameTheFileToPrintTo) {
    UIDoc* doc = OpenFile(Write("letter.pdf", FileText(Pages(kColors))));
    const auto bytes = [](const std::string& file) {
        return (std::ostringstream() << std::ifstream(file).rdbuf()).str();
    };
    const std::string own = bytes(folder + "/letter.pdf");
    // The link leads to the open document itself. Printing to it would overwrite the file that is
    // being read, so PrintDocument must recognize the file under its other name.
    std::filesystem::create_symlink("letter.pdf", folder + "/link.ps");
    // The ending selects the format in any case of letters: ".PDF" gives a PDF file, and ".ps"
    // gives PostScript. The last two names are refused.
    const struct {
        std::string name, beginning, pages; // empty if the file must stay as it is
    } cases[] = {{"asked.ps", "%!PS", "g b"}, {"asked.PDF", "%PDF", "g b"}, {"letter.pdf"}, {"link.ps"}};
    for (const auto& [name, beginning, pages] : cases) {
        const std::string file = folder + "/" + name;
        const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(file).c_str()));
        Start([&] {
            // A request counts pages from 0, so 1 to 2 are the green and the blue page.
            const UIDocPrintParams params = {.firstPage = 1,
                                             .lastPage = 2,
                                             .fileSysName = RTFileSysGetName(RTGetDefaultFileSys()),
                                             .outputFile = path.get(),
                                             .print = true};
            EXPECT_EQ(UIDocPrintPagesWithParams(doc, &params), !pages.empty());
        });
        Finish();
        if (pages.empty()) {
            Key("Enter"); // closes the message
            EXPECT_EQ(bytes(file), own) << name;
        } else {
            EXPECT_TRUE(bytes(file).starts_with(beginning)) << name;
            EXPECT_EQ(Paper({{297, 421}}, file), pages) << name;
        }
    }
    EXPECT_TRUE(PrintedFiles().empty());
}

TEST_F(Printing, AWidePageIsTurnedAndShrunkOnTheRasterRoad) {
    OpenPages({"1 0 0 rg 0 0 1000 1000 re f 0 1 0 rg 1000 0 1000 1000 re f"}, "",
              "/MediaBox [0 0 2000 1000]");
    UseQueue("PICTURES");
    Menu("Print");
    ClickControl(kShrink);
    Confirm();
    // The scale is 842 / 2000 = 0.421. Turned, the page is 421 points wide and fills the height of
    // the sheet, with blank strips of 87 points at the sides: 80 is blank, and 95 is on the page.
    // The right half of the page, the green one, is at the top.
    EXPECT_EQ(Paper({{297, 5}, {297, 836}, {80, 200}, {95, 200}}), "grwg");
}

TEST_F(Printing, AMessageTellsWhatAPageLosesBecauseOfItsSize) {
    // CheckPage allows 54 points beyond the paper. On A4, that gives limits of about 649 and 896
    // points. Letter, 612 by 792, stays below both, but the long side of 960 does not.
    constexpr struct {
        const char *size, *message;
    } cases[] = {{"612 792", ""},
                 {"960 540", "Pages that are larger than the paper have lost their edges."},
                 {"2384 3370", "Part of the document could not be printed.\n\nA page is smaller than"}};
    for (const char* queue : {"FILES", "PICTURES"}) {
        UseQueue(queue);
        for (const auto& [size, message] : cases) {
            OpenPages({"", ""}, "", ("/MediaBox [0 0 " + std::string(size) + "]").c_str());
            Key("Esc"); // closes the viewer's message about the page that it shows
            Menu("Print");
            Confirm();
            // An empty `message` matches every text here. The next check is the one that makes
            // sure that no message is open in that case.
            EXPECT_EQ(AlertText().substr(0, strlen(message)), message) << queue << size;
            EXPECT_EQ(AlertText().empty(), !*message) << AlertText();
            Key("Esc");
            // Both pages have the same problem, but the user must get one message about it and not
            // one for each page.
            EXPECT_EQ(AlertText(), "");
        }
    }
}

TEST_F(Printing, OneDamagedPageDoesNotStopTheRasterRoad) {
    Objects objects = Pages(kColors);
    objects[5].second = "<< >>"; // damages the second page, whose contents must be a stream
    Open(objects);
    UseQueue("PICTURES");
    Menu("Print");
    Confirm();
    EXPECT_TRUE(AlertText().starts_with("Part of the document could not be printed.")) << AlertText();
    // The damaged page still takes a sheet, which stays blank, so the third page keeps its place.
    EXPECT_EQ(Paper(), "r w b");
}

// The host draws the job on a whole sheet, but the printer cannot print on all of it.
TEST_F(Printing, AShrunkPageKeepsToWhatTheHostsPrinterCanPrint) {
    HostServer server(folder + "/cups");
    server.Use();
    server.StartAnswering();
    UIDoc* doc = OpenPages({"1 0 0 rg 0 0 420 595 re f"}, "", "/MediaBox [0 0 420 595]");
    UILPrintRecord record;
    strcpy(record.printer, "attic,2");
    // While the queue is held, its jobs stay in the spool folder, where Paper can read them.
    ASSERT_EQ(SplHoldQueue(nullptr, record.printer), 0u);
    // The point 9 points from the left edge is on the page at full size. It must be blank when the
    // page is shrunk, while the points at 25 and 410 stay red.
    for (const auto& [shrinks, expected] : {std::pair{false, "rrr"}, {true, "wrr"}}) {
        Start([&] {
            const UIDocPrintParams params = {
                .firstPage = -1, .shrinkToFit = shrinks, .platformRecord = &record, .print = true};
            EXPECT_TRUE(UIDocPrintPagesWithParams(doc, &params));
        });
        Finish();
        std::vector<PrintJobInfo> jobs;
        SplEnumJob(nullptr, record.printer, &jobs);
        ASSERT_FALSE(jobs.empty());
        // The held queue still has the job of the first pass, so the second pass needs the last
        // entry.
        EXPECT_EQ(Paper({{9, 297}, {25, 297}, {410, 297}},
                        data + "/SPOOL/" + std::to_string(jobs.back().id) + ".SPL"),
                  expected);
    }
}

TEST_F(Printing, ALabelCanBeChosenAgainAfterA4WasSaved) {
    HostServer server(folder + "/cups");
    server.Use();
    server.StartAnswering();
    // CUPS now looks for `lpoptions` in the folder of this test, and not in the settings of the
    // computer. The label named there becomes the host's default paper.
    setenv("CUPS_SERVERROOT", folder.c_str(), 1);
    std::ofstream(folder + "/lpoptions") << "Default attic,2 media=w154h286\n";
    PrintQueueInfo queue = {.name = "attic,2"};
    DevPostDeviceModes(&queue.driverData, nullptr, DPDM_QUERYJOBPROP);
    // Stores the driver data in the queue, so that the dialog starts from saved settings and not
    // from the host's default.
    ASSERT_EQ(SplSetQueue(nullptr, queue.name.c_str(), &queue, PRQ_DRIVERDATA), 0u);
    ASSERT_EQ(SplHoldQueue(nullptr, queue.name.c_str()), 0u);
    UseQueue(queue.name.c_str());
    OpenPages({"1 0 0 rg 0 0 154 286 re f"}, "", "/MediaBox [0 0 154 286]");
    Menu("Print");
    ClickControl(kProperties);
    Key("End"); // the last paper in the list
    Key("Enter");
    Key("Enter"); // answers No to the question whether later jobs need this paper
    ClickControl(1);
    Finish();
    std::vector<PrintJobInfo> jobs;
    SplEnumJob(nullptr, queue.name.c_str(), &jobs);
    ASSERT_EQ(jobs.size(), 1u);
    // The points lie near opposite corners of a page of 154 by 286 points. Both are red only if
    // the sheet has the size of the label; on A4, a page in the middle would leave the corner
    // blank.
    EXPECT_EQ(Paper({{2, 2}, {150, 283}}, data + "/SPOOL/" + std::to_string(jobs[0].id) + ".SPL"), "rr");
}

// The end of this file is missing, so most sheets would be empty.
TEST_F(Printing, AFileThatAnotherProgramOverwritesIsNotPrinted) {
    const std::string path = Write("draft.pdf", FileText(Pages(std::vector<std::string>(300, kColors[0]))));
    OpenFile(path);
    // Cuts the file while the viewer has it open, so what was read before no longer matches the
    // file.
    std::filesystem::resize_file(path, 1000);
    Key("Ctrl+p");
    EXPECT_TRUE(AlertText().starts_with("\"draft.pdf\" was changed by another program.")) << AlertText();
    Key("Esc"); // shows the print dialog
    TakeAlerts();
    Confirm();
    EXPECT_NE(AlertText().find("another program"), std::string::npos) << AlertText();
    // The pages are printed under RTTry, and an error there makes RunPrintJob abort the document.
    // So no incomplete file is left behind.
    EXPECT_TRUE(PrintedFiles().empty());
}

TEST_F(Printing, TheNewVersionCanReplaceADocumentWhileAMessageTellsThatItWasNotPrinted) {
    // The listener captures nothing, so it can reach the path only because the variable is static.
    static std::string path;
    path = WriteLargeFile("draft.pdf");
    UIExtensionMgrRegisterNotification(kPDDocWillPrintPages, gRTExtension,
                                       UIListener<kPDDocWillPrintPages>([](auto...) {
                                           // Replaces the file after the job has begun but before
                                           // its pages are printed. This makes the job fail and
                                           // also gives the viewer a new version to offer.
                                           std::ofstream(path) << FileText(Pages({kColors[1], kColors[1]}));
                                       }),
                                       0);
    UIDoc* doc = OpenFile(path);
    Start([doc] { EXPECT_FALSE(UIDocPrintPages(doc, 0, 2, 2, false, false)); });
    Finish();
    // Now two messages are open: the one about the failed job, and the question about the new
    // version that is waited for here.
    for (; AlertText().find("Show the new version?") == std::string::npos; Pass(100))
        std::this_thread::yield();
    Idle();
    Key("Enter"); // answers Yes: the new version of the document covers the other message
    Key("Enter"); // brings this message to the front
    // ReportProblems asks again before each message whether the document is still open, so its
    // message must survive the change of the document behind it.
    EXPECT_NE(AlertText().find("could not be printed"), std::string::npos) << AlertText();
    Key("Enter"); // closes it
    EXPECT_EQ(AlertText(), "");
    // Both pages of the new version are green, and the old first page was red. So this color
    // proves that the new version is shown.
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0x00FF00u);
}

TEST_F(Printing, PlugInsAreToldOfTheEndOfAJobWhoseFileIsOverwritten) {
    static std::string path, told;
    UIExtensionMgrRegisterNotification(kPDDocWillPrintPages, gRTExtension,
                                       UIListener<kPDDocWillPrintPages>([](auto...) {
                                           told += "begun ";
                                           // Damages the file between the first notification and
                                           // the printing of the pages. The error must not skip
                                           // the second notification, because a plug-in may wait
                                           // for it to undo what it did at the first.
                                           std::filesystem::resize_file(path, 1000);
                                       }),
                                       0);
    UIExtensionMgrRegisterNotification(
        kPDDocDidPrintPages, gRTExtension,
        UIListener<kPDDocDidPrintPages>([](PDDoc*, int32_t, int32_t, RTErrorCode error, RTWord) {
            told += error ? "failed " : "ended ";
        }),
        0);
    for (const char* queue : {"PICTURES", "FILES"}) {
        UseQueue(queue);
        // The large file matters: a small one would be copied before the job, and cutting it would
        // not make the job fail.
        path = WriteLargeFile(std::string(queue) + ".pdf");
        OpenFile(path);
        Key("Ctrl+p");
        Confirm();
        Key("Enter"); // closes the message
    }
    EXPECT_EQ(told, "begun failed begun failed ");
}

TEST_F(Printing, CancelLeavesNoJobAndNoMessage) {
    // With so many pages, the job is still running when the Esc arrives.
    OpenPages(std::vector<std::string>(2000, kColors[0]));
    for (const char* queue : {"PICTURES", "FILES"}) {
        UseQueue(queue);
        Menu("Print");
        Key("Enter");
        Key("Esc");
        Finish();
        std::vector<PrintJobInfo> jobs;
        SplEnumJob(nullptr, queue, &jobs);
        EXPECT_TRUE(jobs.empty());
        EXPECT_TRUE(PrintedFiles().empty());
        EXPECT_TRUE(TakeAlerts().empty());
    }
    // A command must work again at once, and no dialog may be left over.
    Menu("NextPage");
    EXPECT_EQ(Dialog(), 0u);
}

TEST_F(Printing, ASecondEnterDoesNotCancelTheJob) {
    OpenPages(std::vector<std::string>(2000, kColors[0]));
    Menu("Print");
    Key("Enter");
    // This Enter reaches the progress dialog. Nothing happens, because its OK does nothing and its
    // Cancel button does not get the focus when the dialog opens.
    Key("Enter");
    Finish();
    EXPECT_EQ(PrintedFiles().size(), 1u);
}

TEST_F(Printing, APageThatStayedBlankDuringAJobIsDrawnAfterIt) {
    UIDoc* doc = OpenPages(std::vector<std::string>(2000, kColors[0]));
    UseQueue("PICTURES");
    Start([&] {
        const UIDocPrintParams params = {.firstPage = -1, .print = true};
        UIDocPrintPagesWithParams(doc, &params);
    });
    // Requests a drawing that the running job holds back. EndPrinting must notice this and redraw
    // the documents.
    UIAppInvalidateAllDocs();
    Idle();
    // Cancels the job, so that the test does not have to wait for 2000 pages.
    Key("Esc");
    Finish();
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0xFF0000u);
}

TEST_F(Printing, APrinterThatIsGoneIsToldOf) {
    const PrintDeviceInfo device = {.name = "LASER", .logicalAddress = "HOST:gone"};
    const PrintQueueInfo queue = {.name = "LASER", .printers = "LASER"};
    SplCreateDevice(nullptr, &device);
    SplCreateQueue(nullptr, &queue);
    UIDoc* doc = OpenPages(kColors);
    // The first name has a queue whose printer does not exist on the host; the second one has no
    // queue at all. The user gets the same message for both.
    for (const char* name : {"LASER", "unknown"}) {
        UILPrintRecord record;
        strcpy(record.printer, name);
        // Starts as true, so the check below fails if the request has not returned. It can return
        // only after its message has been closed.
        RTBool isMade = true;
        Start([&] {
            const UIDocPrintParams params = {.firstPage = -1, .platformRecord = &record, .print = true};
            isMade = UIDocPrintPagesWithParams(doc, &params);
        });
        Finish();
        EXPECT_NE(AlertText().find("cannot be reached"), std::string::npos) << name;
        Key("Enter");
        EXPECT_FALSE(isMade);
    }
    EXPECT_TRUE(PrintedFiles().empty());
}

TEST_F(Printing, AFileThatCannotBeWrittenIsNotBlamedOnThePrinter) {
    UIDoc* doc = OpenPages(kColors);
    // A file with the name of the folder makes it impossible to create output there.
    std::ofstream(data + "/PRINTED") << "not a folder";
    const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(folder + "/none/out.ps").c_str()));
    // Without a path, the file is created in the folder PRINTED.
    for (RTPath* target : {path.get(), static_cast<RTPath*>(nullptr)}) {
        Start([&] {
            const UIDocPrintParams params = {.firstPage = 1,
                                             .lastPage = 1,
                                             .fileSysName = RTFileSysGetName(RTGetDefaultFileSys()),
                                             .outputFile = target,
                                             .print = true};
            EXPECT_FALSE(UIDocPrintPagesWithParams(doc, &params));
        });
        Finish();
        // PrintJobShared::makesFile selects this text. It is true for a given path, and also for a
        // queue whose device has the address FILE.
        EXPECT_TRUE(AlertText().starts_with("The document could not be printed to a file.")) << AlertText();
        Key("Enter");
    }
}

TEST_F(Printing, WithoutASpoolerThereIsAMessageAndNoDialog) {
    // With a file in place of its folder, the spooler cannot list the queues. RefreshQueues then
    // tells of the data folder, and not of a missing printer.
    std::ofstream(data + "/SPOOL") << "not a folder";
    OpenPages(kColors);
    Menu("Print");
    EXPECT_TRUE(AlertText().starts_with("The data folder"));
    Key("Enter");
    EXPECT_EQ(Dialog(), 0u);
}

TEST_F(Printing, ASpoolerThatFailsBehindTheDialogIsNotBlamedOnThePrinter) {
    OpenPages(kColors);
    Menu("Print");
    // The dialog has already read the queues, so the failure first shows when Enter starts the
    // job. CheckQueue tells this error apart from a queue that is gone.
    std::filesystem::remove_all(data + "/SPOOL");
    std::ofstream(data + "/SPOOL") << "not a folder";
    Key("Enter");
    EXPECT_TRUE(AlertText().starts_with("The data folder")) << AlertText();
    // Closes the message. The print dialog is still open behind it and needs the Esc.
    Key("Enter");
    Key("Esc");
}

TEST_F(Printing, AnEmbeddedPageGoesIntoAMetafileAtItsPlace) {
    UIDoc* doc = OpenPages({"1 0 0 rg 0 100 200 100 re f"});
    UILPrintRecord record = {.render = true, .metafile = "C:\\PAGE.MET", .colors = 256, .height = 768};
    const UIDocPrintParams params = {
        .platformRecord = &record, .embedded = true, .rect = {20, 100, 120, 200}};
    ASSERT_TRUE(UIDocPrintPagesWithParams(doc, &params));
    const HMF metafile = GpiLoadMetaFile(record.metafile);
    // Without this change, the frame's child windows would be left out of the drawing, and the
    // pixels counted below would not be drawn.
    WinSetWindowULong(Frame(), QWL_STYLE,
                      WinQueryWindowULong(Frame(), QWL_STYLE) & ~intptr_t(WS_CLIPCHILDREN));
    const HPS space = WinGetPS(Frame());
    EXPECT_TRUE(GpiPlayMetaFile(space, metafile, nullptr));
    WinReleasePS(space);
    GpiDeleteMetaFile(metafile);
    // The page of 200 by 200 points is drawn at half its size in a square of 100 by 100. The red
    // area is the upper half of the page, so it fills the upper 50 rows, and the rest is white.
    EXPECT_EQ(Count({20, 100, 120, 150}, 0xFF0000), 100 * 50);
    EXPECT_EQ(Count({20, 150, 120, 200}, 0xFFFFFF), 100 * 50);
}

using PrintingProgram = UnstartedViewerTest;

TEST_F(PrintingProgram, PrintsFromTheCommandLineAndEnds) {
    // The pages are larger than the paper, but no message about this may stop a script.
    const std::string path = Write("three.pdf", FileText(Pages(kColors, "", "/MediaBox [0 0 960 540]")));
    const Outcome outcome = RunProgram({"/s", "/p", path}, "");
    EXPECT_EQ(outcome.exitCode, 0) << outcome.output;
    EXPECT_GT(std::filesystem::file_size(data + "/PRINTED/three.ps"), 0u);
}

TEST_F(PrintingProgram, PrintsOnAPrinterWhoseNameTheCodePageLacks) {
    HostServer server(folder + "/cups");
    server.Use();
    server.StartAnswering();
    // The spooler knows the queue by this form of the name, in which the character is replaced.
    // The command line below passes the character itself.
    const std::string queue = platform::TextShownAs("紙");
    ASSERT_EQ(SplHoldQueue(nullptr, queue.c_str()), 0u);
    // A shell inserts the marks around the printer's name, because Ubuntu's timeout command refuses arguments
    // that are not UTF-8.
    const Outcome outcome =
        RunProgram({"-c", "exec " SHELL_PROGRAMS "/vellixa /s /p \"$(printf '\\377紙\\377')\" \"$0\"",
                    Write("three.pdf", FileText(Pages(kColors)))},
                   "", "sh");
    EXPECT_EQ(outcome.exitCode, 0) << outcome.output;
    std::vector<PrintJobInfo> jobs;
    SplEnumJob(nullptr, queue.c_str(), &jobs);
    EXPECT_EQ(jobs.size(), 1u);
}

TEST_F(PrintingProgram, PrintsEachOfSeveralFilesAndTellsOfOneThatFails) {
    const std::string text = FileText(Pages(kColors));
    const Outcome outcome =
        RunProgram({"/s", "/p", Write("a.pdf", text), "missing.pdf", Write("b.pdf", text)},
                   "await Vellixa\nkey Enter\n");
    // The missing file makes the exit code differ from 0, but the file after it must still be
    // printed. The Enter in the script closes the message about the failure.
    EXPECT_EQ(outcome.exitCode, 3) << outcome.output;
    for (const char* name : {"a.ps", "b.ps"}) EXPECT_TRUE(std::filesystem::exists(data + "/PRINTED/" + name));
}

} // namespace
