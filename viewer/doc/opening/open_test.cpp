// Tests opening and closing: good and bad files, limits, replacing a document, and closes at awkward moments.
#include "objects/test_arriving.h"
#include "platform/windows/controls/clipboard.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"
#include "viewer/annots/action_handler.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/test_docs.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <filesystem>
#include <functional>
#include <thread>

namespace {

// Each test writes small files whose pages have known colors, opens them in the viewer, and lets
// time pass or sends keys and clicks. It then judges the result by the color on the screen, the
// alerts, the number of open documents and a log of lifetime events. Reading the log also empties
// it, so a test discards the events of its preparations before it compares the next ones. Files
// are often rewritten under an open document, and the order of writing, waiting and answering is
// what such a test is about. The later fixtures add helpers for files that change, documents in
// foreign windows, and the recent files.
class Opening : public DocTest {
protected:
    static UIActionEffect Inside(PDAction, UIDoc*, char*, int32_t) { return kEffectInside; }
    // Waits for the next alert, and returns its text.
    std::string NextAlert() {
        // The loop has no limit, so call this only where an alert must come. It returns at once if
        // an alert is still up, so the previous one must be answered first.
        for (; AlertText().empty(); Pass(100)) std::this_thread::yield();
        Idle(); // the question takes no answer until it has been visible for a while
        return AlertText();
    }
    // Lets documents open others without a click, as a plug-in could do.
    static void LetDocumentsOpenOthers() {
        // Only the effect is replaced in this copy of the handler's procedures, so following the
        // link still works as before. The copy is static because the handler is used after this
        // function has returned.
        static UIActionHandlerProcs procs =
            *UIActionHandlerGetProcs(UIAppGetActionHandlerByType(RTAtomFromString("GoToR")));
        procs.effect = Inside;
        UIAppRegisterActionHandler(&procs, 0, "GoToR", "GoToR");
    }
};

TEST_F(Opening, ShowsAFileOnceAndLetsGoOfIt) {
    LogLifetimes();
    const std::string path = File("red.pdf");
    UIDoc* doc = OpenWith(path);
    ASSERT_TRUE(doc);
    EXPECT_EQ(TakeLog(), "file pddoc opened ");
    EXPECT_TRUE(Title().ends_with(" - red.pdf")) << Title();
    EXPECT_EQ(PageColor(), kRed);

    OpenWith(File("green.pdf", greenPage));
    EXPECT_EQ(PageColor(), kGreen);
    // Drops the events of the second opening, so that the next check sees only what opening the
    // first file again causes.
    TakeLog();
    // The same pointer and an empty log show that the open document was activated, and that its
    // file was not even opened a second time.
    EXPECT_EQ(OpenWith(path), doc);
    EXPECT_EQ(TakeLog(), "");
    EXPECT_EQ(UIAppGetActiveDoc(), doc);

    Menu("Close");
    EXPECT_EQ(TakeLog(), "closing closed ");
    EXPECT_EQ(OpenPDDocs(), 1);
    EXPECT_TRUE(NoAlerts());
}

TEST_F(Opening, RepairsWhatItCanAndTellsWhyNotOtherwise) {
    const std::string good = FileText(Pages({redPage}));
    // The first four files are damaged but can be repaired: one lacks everything from "startxref"
    // on, one ends inside its first stream, one has an x as its sixth character, and one has a
    // wrong /Size. The next stops before its second object, which leaves too little. The file with
    // the long key is listed twice to check two parts of its message.
    const struct {
        std::string path, message; // empty if it opens
    } cases[] = {
        {Write("table.pdf", good.substr(0, good.rfind("startxref"))), ""},
        {Write("cut.pdf", good.substr(0, good.find("endstream"))), ""},
        {Write("header.pdf", "%PDF-x" + good.substr(6)), ""},
        {Write("trailer.pdf", std::string(good).replace(good.rfind("/Size ") + 6, 2, "1 ")), ""},
        {Write("start.pdf", good.substr(0, good.find("2 0 obj"))), "damaged beyond repair"},
        {Write("empty.pdf", ""), "not a PDF file"},
        {Write("data.fdf", FileText({{1, "<< /FDF << >> >>"}}).replace(0, 8, "%FDF-1.4")), "not a PDF file"},
        {Write("no-pages.pdf", FileText(Pages({}))), "has no pages"},
        {folder + "/missing.pdf", "was not found"},
        {TEST_FILES "/xref-streams.pdf", "object compression (PDF 1.5)"},
        {TEST_FILES "/long-key.pdf", "more than 40 bits"},
        {TEST_FILES "/long-key.pdf", "--password-file=- --object-streams=disable /"},
    };
    LogLifetimes();
    for (const auto& each : cases) {
        UIDoc* doc = OpenWith(each.path);
        EXPECT_TRUE(Alerted(each.message)) << each.path;
        // A file that is refused gets no further than "file". No document may have been made from
        // it, which the count below confirms.
        EXPECT_EQ(TakeLog(), each.message.empty() ? "file pddoc opened " : "file ") << each.path;
        if (doc) {
            EXPECT_EQ(PageColor(), kRed);
            // Closing the document and emptying the log let the next case start from nothing.
            UIDocClose(doc, false);
            TakeLog();
        }
        EXPECT_EQ(OpenPDDocs(), 0) << each.path;
    }
}

TEST_F(Opening, OffersACommandThatOnlyMakesACopy) {
    const struct {
        // The extension and "-copy" go between the two parts. For "it's" the first argument ends
        // in /it'\''s.pdf' and the second in /it'\''s-copy.pdf'. Names that single quotes can't
        // carry go through printf with octal codes instead, where \374 is the byte FC.
        std::string name, word, end = "'"; // how the word in the shell begins and ends
    } cases[] = {
        {"it's", "'" + folder + "/it'\\''s"},
        {"NEW.pdf OLD.pdf;x", "'" + folder + "/NEW.pdf OLD.pdf;x"}, // as the texts of the messages have it
        {"\xFC", "\"$(printf '" + folder + "/\\374", "')\""},       // is not UTF-8
        {"'\x7F", "\"$(printf '" + folder + "/\\047\\177", "')\""}, // a terminal would delete the quote
        {"\\'", "\"$(printf '" + folder + "/\\134\\047", "')\""},   // some shells do not end the quotes there
    };
    for (const auto& [name, word, end] : cases) {
        const std::string path = folder + "/" + name + ".pdf";
        std::filesystem::copy_file(TEST_FILES "/xref-streams.pdf", path);
        // The answer is prepared first, because the message appears and is answered while OpenWith
        // is still running.
        Answer("Ctrl+c");
        EXPECT_FALSE(OpenWith(path));
        EXPECT_EQ(platform::ClipboardText(), "qpdf --decrypt --object-streams=disable " + word + ".pdf" +
                                                 end + " " + word + "-copy.pdf" + end);
    }
}

// A copy of a page with gradients must be in PDF 1.2, although its text may then no longer be searchable.
TEST_F(Opening, OffersTheCopyThatFitsATransparentPage) {
    // The message must name the PDF level for the copy: 1.3 for plain transparency, and 1.2 once
    // the page also has a shading.
    const std::pair<const char*, const char*> cases[] = {{"", "=1.3 "},
                                                         {"/Shading << /S << /ShadingType 2 >> >>", "=1.2 "}};
    for (const auto& [resources, level] : cases) {
        OpenPages({"/T gs 0 0 99 99 re f"}, "",
                  std::string("/Resources << /ExtGState << /T << /ca 0.5 >> >> ") + resources + " >>");
        const std::string message = NextAlert();
        EXPECT_NE(message.find(level), message.npos) << message;
        // The message must be gone before the next round, or NextAlert would return the old text
        // at once.
        Key("Enter");
        Key("Esc");
    }
}

TEST_F(Opening, OffersTheNewVersionOfAFileAtTheSamePage) {
    const auto write = [&](const std::string& secondPage) {
        return Write("draft.pdf", FileText(Pages({redPage, secondPage})));
    };
    const std::string path = write(greenPage);
    // Pages count from 0, so this is the second page. The first one stays red in all versions, so
    // a new version that opened at its start would show red instead of blue.
    UIPageViewGoTo(UIDocGetPageView(OpenWith(path)), 1);
    Write("draft.pdf", "%PDF-1.2\n"); // another program begins to write
    Pass(3000);
    // A file that holds only a header is not offered yet.
    EXPECT_EQ(AlertText(), "");
    write(bluePage);
    EXPECT_EQ(NextAlert(), "\"draft.pdf\" was changed by another program. Show the new version?");
    Key("Enter");
    EXPECT_EQ(PageColor(), kBlue);

    write(greenPage);
    NextAlert();
    // Declining keeps the old page, and the same version is not offered again.
    Key("Esc");
    Pass(2000);
    EXPECT_EQ(AlertText(), "");
    EXPECT_EQ(PageColor(), kBlue);
    // Opening the file explicitly does show the version that was declined. It replaces the old
    // document, so there is still one frame and one document.
    OpenWith(path);
    EXPECT_EQ(PageColor(), kGreen);
    EXPECT_EQ(UILCountFrames(), 1);
    EXPECT_EQ(OpenPDDocs(), 1);
}

TEST_F(Opening, TheNewVersionWaitsUntilItIsComplete) {
    const std::string whole = FileText(Pages({bluePage, bluePage}));
    const std::string path = File("draft.pdf");
    OpenWith(path);
    File("draft.pdf", greenPage);
    NextAlert();
    // The file becomes incomplete between the question and the answer, so Enter accepts a version
    // that can't be shown at this moment.
    Write("draft.pdf", whole.substr(0, whole.size() / 2)); // the typesetter's next run
    Key("Enter");
    Pass(3000);
    // The old page stays until the file is whole. Nothing has to be pressed again after that.
    EXPECT_EQ(PageColor(), kRed);
    Write("draft.pdf", whole);
    // Gives up after 50 rounds, so that a version that never appears fails the next check instead
    // of blocking the test.
    for (int i = 0; PageColor() == kRed && i < 50; i++) Pass(100);
    EXPECT_EQ(PageColor(), kBlue);
    EXPECT_TRUE(Alerted("was changed"));
}

TEST_F(Opening, EnterReplacesAVersionThatWasRepaired) {
    const std::string whole = FileText(Pages({redPage}));
    // Without its last 20 characters the file lacks its regular end, so the viewer has to repair
    // it to open it.
    OpenWith(Write("draft.pdf", whole.substr(0, whole.size() - 20)));
    File("draft.pdf", greenPage);
    NextAlert();
    Key("Enter");
    EXPECT_EQ(PageColor(), kGreen);
}

TEST_F(Opening, OffersLaterVersionsAfterOneThatIsNotShown) {
    OpenWith(File("draft.pdf"));
    File("draft.pdf", greenPage);
    NextAlert();
    Key("Esc");
    // This version is offered although it can't be opened. That shows only after Enter, as a
    // second alert.
    Write("draft.pdf", "not a document");
    NextAlert();
    Key("Enter");
    EXPECT_NE(AlertText(), ""); // it can't be opened
    Key("Enter");
    // After the failure the viewer must neither ask again about the same version nor give up the
    // old document.
    Pass(15000);
    EXPECT_EQ(AlertText(), "");
    EXPECT_EQ(PageColor(), kRed);
    // A failed version must not end the watching, so the next good one is offered as usual.
    File("draft.pdf", bluePage);
    NextAlert();
    Key("Enter");
    EXPECT_EQ(PageColor(), kBlue);
}

TEST_F(Opening, OffersAVersionOncePerDateForAllWindows) {
    namespace fs = std::filesystem;
    const std::string path = File("draft.pdf");
    // Two windows now show one file. If each of them asked, a second question would follow the Esc
    // below.
    UIDocDuplicate(OpenWith(path));
    File("draft.pdf", greenPage);
    for (int dates = 0; dates < 3; dates++) {
        NextAlert();
        Key("Esc");
        Pass(3000);
        EXPECT_EQ(AlertText(), "");
        // The later date alone makes the declined version count as new, so the next round gets its
        // one question.
        fs::last_write_time(path, fs::last_write_time(path) + std::chrono::hours(1));
    }
}

TEST_F(Opening, NoticesHoweverAFileIsReplaced) {
    namespace fs = std::filesystem;
    const fs::path inside = fs::path(folder) / "out", old = fs::path(folder) / "old";
    const std::string path = inside / "draft.pdf", spare = fs::path(folder) / "spare.pdf";
    // The order matters. Renaming uses up the spare file, which each round writes anew. The link
    // made by the fifth way must still be there for the last one, where writing the spare file is
    // itself the change.
    const std::function<void()> ways[] = {
        [&] { fs::copy_file(spare, path, fs::copy_options::overwrite_existing); },
        [&] { fs::rename(spare, path); },
        [&] { fs::remove(path), Pass(3000), fs::copy_file(spare, path); },
        [&] {
            // The whole directory is moved away and another takes its name. Whatever follows the
            // old directory instead of its path would miss the new file.
            fs::rename(inside, old), Pass(3000), fs::create_directory(inside), fs::copy_file(spare, path);
        },
        [&] { fs::remove(path), fs::create_symlink(spare, path); },
        [] {}, // what the link leads to has changed
    };
    fs::create_directory(inside);
    Write("out/draft.pdf", FileText(Pages({redPage})));
    OpenWith(path);
    std::string page = greenPage;
    for (const auto& replace : ways) {
        Pass(3000); // until the viewer stops checking the files
        // The color alternates between green and blue, so the new version always differs from the
        // one on the screen.
        Write("spare.pdf", FileText(Pages({page, redPage})));
        replace();
        NextAlert();
        Key("Enter");
        // The difference of the pointers is the index of the way that failed.
        EXPECT_EQ(PageColor(), page == greenPage ? kGreen : kBlue) << &replace - ways;
        page = page == greenPage ? bluePage : greenPage;
    }
}

TEST_F(Opening, ANewDateAloneIsNoNewVersion) {
    namespace fs = std::filesystem;
    const std::string path = File("same.pdf"), backup = folder + "/backup.pdf";
    fs::copy_file(path, backup);
    UIDoc* doc = OpenWith(path);
    // Each way changes the date or the file itself, but not one byte of the content. Renaming
    // comes last because it uses up the backup.
    const std::function<void()> ways[] = {
        [&] { fs::last_write_time(path, fs::last_write_time(path) - std::chrono::hours(1)); },
        [&] { fs::copy_file(backup, path, fs::copy_options::overwrite_existing); },
        [&] { fs::rename(backup, path); },
    };
    for (const auto& restore : ways) {
        restore();
        Pass(3000);
        EXPECT_EQ(AlertText(), "");
        // The document must still count its file as intact, or reading further pages could fail
        // for no reason.
        EXPECT_EQ(RTTry([&] { RTFileRequireIntact(PDDocGetFile(UIDocGetPDDoc(doc))); }), 0);
    }
    // After three false alarms, a real change must still be noticed.
    File("same.pdf", greenPage);
    EXPECT_NE(NextAlert(), "");
}

// The data of files on other machines arrive on another thread.
TEST_F(Opening, FilesOfOtherMachinesAreShownAndFollowed) {
    namespace fs = std::filesystem;
    fs::create_directory(folder + "/share");
    // The path is made canonical because the test folder may itself be reached through a link.
    setenv("PM_REMOTE_DRIVE", (fs::canonical(folder) / "share").c_str(), 1);
    // The environment belongs to the whole process, so the variable must not stay set for later
    // tests.
    const AtExit forget([] { unsetenv("PM_REMOTE_DRIVE"); });
    // A page may be blank until its data arrive, so the color is awaited instead of checked once.
    const auto awaitPage = [&](uint32_t color) {
        for (; PageColor() != color; Pass(100)) std::this_thread::yield();
    };
    UIDoc* doc = OpenWith(Write("share/draft.pdf", FileText(Pages({redPage, bluePage}))));
    awaitPage(kRed);
    // Makes sure that the file really counts as remote. Otherwise the test could pass with
    // ordinary reading.
    EXPECT_TRUE(RTFileGetFlags(PDDocGetFile(UIDocGetPDDoc(doc))) & kFileIsRemote);
    Key("Right");
    awaitPage(kBlue);
    Write("share/draft.pdf", FileText(Pages({redPage, greenPage})));
    NextAlert();
    Key("Enter");
    awaitPage(kGreen);
}

TEST_F(Opening, AListenerCanCloseAFileAndOpenItAgain) {
    // These are static because the listener is a lambda without captures.
    static UIDoc *first, *again;
    static std::string path;
    path = File("first.pdf"), first = OpenWith(path), again = nullptr;
    Listen<kUIDocDidOpen>([](UIDoc*, RTErrorCode, RTWord) {
        // Lets the listener act only once. Its own call of UIDocOpenFromFile can bring it back
        // here before "again" is set, but by then the exchange has cleared "first", so the inner
        // call returns.
        if (again || !std::exchange(first, nullptr)) return;
        // This also closes the second document, whose opening is just being reported.
        UIAppCloseAllDocs(true);
        again = UIDocOpenFromFile(Path(path).get(), nullptr, nullptr);
    });
    OpenWith(File("second.pdf", greenPage));
    Pass(1000);
    EXPECT_EQ(UIAppGetNumDocs(), 1);
    EXPECT_TRUE(again && UIAppGetActiveDoc() == again);
    EXPECT_EQ(PageColor(), kRed);
}

TEST_F(Opening, OffersTheNewVersionAsSoonAsAPageCannotBeRead) {
    // With 300 pages, the last one lies far behind the 1000 bytes that remain after the cut, so
    // End has to read something that is gone.
    const std::string path = Write("draft.pdf", FileText(Pages(std::vector<std::string>(300, redPage))));
    OpenWith(path);
    std::filesystem::resize_file(path, 1000);
    Key("End");
    EXPECT_EQ(NextAlert(), "\"draft.pdf\" was changed by another program. Show the new version?");
}

TEST_F(Opening, OffersTheNewVersionEvenIfTheHostHasNotReportedIt) {
    // These are 17 MB of spaces. They make the file too long for a copy, so the last page must
    // come from the file itself.
    const std::string tooLongToBeCopied(17 << 20, ' ');
    const std::string path = Write("draft.pdf", FileText(Pages({redPage, tooLongToBeCopied, redPage})));
    OpenWith(path);
    Pass(3000); // until the viewer stops checking the files
    // Changes reported by the host now lead nowhere, so only the failed reading can reveal the
    // cut.
    RTSetFileChangeProc([] {});
    std::filesystem::resize_file(path, 1000);
    Key("End");
    EXPECT_EQ(NextAlert(), "\"draft.pdf\" was changed by another program. Show the new version?");
}

TEST_F(Opening, TellsOnceWhyPagesAreBlank) {
    // At 72 units to the inch, 5000 units are about 69 inches, well above the limit of 45.
    OpenPages({redPage, redPage}, "", "/MediaBox [0 0 5000 5000]");
    EXPECT_TRUE(Alerted("larger than 45 inches"));
    Key("Enter");
    Menu("NextPage");
    EXPECT_EQ(PageNum(UIAppGetActiveDoc()), 1);
    // The second page is just as large, but the reason has already been given.
    EXPECT_TRUE(NoAlerts());
}

TEST_F(Opening, MakesRoomByClosingTheDocumentUsedLongestAgo) {
    UIAppSetPreference(kPrefMaxOpenDocuments, 2);
    const std::string first = File("1.pdf"), second = File("2.pdf");
    // The first file is used again after the second. When the third one needs room, the second is
    // therefore the one used longest ago.
    for (const std::string& path : {first, second, first, File("3.pdf")}) {
        OpenWith(path);
        Pass(100);
    }
    EXPECT_EQ(UIAppGetNumDocs(), 2);
    EXPECT_TRUE(PDDocAlreadyOpen(Path(first).get(), nullptr));
    EXPECT_FALSE(PDDocAlreadyOpen(Path(second).get(), nullptr));

    UIAppBeginPrinting();
    // Two documents are open, so a third needs one of them closed. That is refused during
    // printing, and the message says so.
    EXPECT_FALSE(OpenWith(second));
    UIAppEndPrinting();
    EXPECT_TRUE(Alerted("being printed"));
}

TEST_F(Opening, InPlaceKeepsTheFrame) {
    // With room for one document only, the new one fits only if the source gives up its place.
    UIAppSetPreference(kPrefMaxOpenDocuments, 1);
    UIDoc* source = OpenWith(File("red.pdf", redPage, "/PageMode /UseThumbs"));
    UIWindow* window = UIDocGetUIWindow(source);
    LogLifetimes();
    UIDocOpenParams params = {
        .useFrame = true, .frame = {0, 0, 50, 50}, .useSourceDoc = true, .sourceDoc = source};
    UIDoc* doc = OpenWith(File("green.pdf", greenPage), &params);
    ASSERT_TRUE(doc);
    // The new file is opened before the source begins to close, and the source is closed before
    // the new document is reported as opened.
    EXPECT_EQ(TakeLog(), "file closing pddoc closed opened ");
    EXPECT_EQ(UIDocGetUIWindow(doc), window);
    EXPECT_EQ(UILCountFrames(), 1);
    EXPECT_EQ(UIAppGetActiveDoc(), doc);
    EXPECT_TRUE(Title().ends_with("green.pdf")) << Title();
    EXPECT_EQ(PageColor(), kGreen);
    EXPECT_EQ(OpenPDDocs(), 1);
}

TEST_F(Opening, SurvivesACloseByAListener) {
    // The document is closed while its opening is still being reported, so OpenWith must return
    // null and not a pointer to a closed document.
    Listen<kUIDocDidOpen>([](UIDoc* doc, RTErrorCode, RTWord) { UIDocClose(doc, false); });
    // A close within a close must be refused, or the document would be torn down twice.
    Listen<kUIDocWillClose>([](UIDoc* doc, RTWord) { EXPECT_FALSE(UIDocClose(doc, true)); });
    EXPECT_FALSE(OpenWith(File("red.pdf")));
    EXPECT_EQ(UIAppGetNumDocs(), 0);
    EXPECT_EQ(OpenPDDocs(), 0);
}

TEST_F(Opening, SurvivesACloseByTheOpenAction) {
    static UIActionHandlerProcs closer = {
        .perform = [](RTWord, PDAction, UIDoc* doc) { UIDocClose(doc, false); }, .effect = Inside};
    UIAppRegisterActionHandler(&closer, 0, "Closer", "Closer");
    LogLifetimes();
    EXPECT_FALSE(OpenWith(File("a.pdf", redPage, "/OpenAction << /S /Closer >>")));
    // "gone" stands where "opened" would be: the open action closed the document before its
    // opening was complete.
    EXPECT_EQ(TakeLog(), "file pddoc closing closed gone ");
    EXPECT_EQ(OpenPDDocs(), 0);

    // An open action that is a link to another file, and opens that in place, closes its own document, too.
    LetDocumentsOpenOthers();
    UIAppSetPreference(kPrefOpenInPlace, true);
    // The target must exist before b.pdf is opened, because its open action runs during the
    // opening.
    File("green.pdf", greenPage);
    OpenWith(File("b.pdf", redPage, "/OpenAction << /S /GoToR /F (green.pdf) /D [0 /Fit] >>"));
    EXPECT_EQ(OpenPDDocs(), 1);
    EXPECT_EQ(PageColor(), kGreen);
    EXPECT_TRUE(NoAlerts());
}

TEST_F(Opening, OpenActionsNestTwoDeep) {
    LetDocumentsOpenOthers();
    // Each file opens the next: 1.pdf opens 2.pdf, whose own action would open 3.pdf. That third
    // level is refused with an alert, so two documents remain.
    for (int i = 4; i > 0; i--) {
        const std::string next = std::to_string(i + 1) + ".pdf";
        File(std::to_string(i) + ".pdf", redPage,
             "/OpenAction << /S /GoToR /F (" + next + ") /D [0 /Fit] /NewWindow true >>");
    }
    EXPECT_TRUE(OpenWith(folder + "/1.pdf"));
    EXPECT_EQ(UIAppGetNumDocs(), 2);
    EXPECT_EQ(OpenPDDocs(), 2);
    EXPECT_FALSE(TakeAlerts().empty());

    // The same limit applies if documents are opened in place. The second document stays open, so listeners
    // must not be told that it will be closed.
    UIAppCloseAllDocs(true);
    UIAppSetPreference(kPrefOpenInPlace, true);
    // The letter after the name is the target, so a leads to b and b to c.
    for (const char* name : {"a", "b", "c"})
        File(name, redPage,
             "/OpenAction << /S /GoToR /F (" + std::string(1, char(*name + 1)) + ") /D [0 /Fit] >>");
    LogLifetimes();
    OpenWith(folder + "/a");
    // The first "file pddoc" is a. Then b opens its file, a begins to close, and b gets its
    // document. The third "file" is c, which is refused without another "closing". At the end a is
    // closed, b is opened, and the opening of a ends as "gone".
    EXPECT_EQ(TakeLog(), "file pddoc file closing pddoc file closed opened gone ");
}

TEST_F(Opening, ADuplicateOutlivesTheOriginal) {
    UIDoc* original = OpenWith(File("red.pdf"));
    UIDoc* twin = UIDocDuplicate(original);
    ASSERT_TRUE(twin);
    // Both windows share one document of the lower layer, so closing the original must leave it
    // open for the twin.
    EXPECT_EQ(UIDocGetPDDoc(twin), UIDocGetPDDoc(original));
    UIDocClose(original, false);
    UIWindowBringToFront(UIDocGetUIWindow(twin));
    Idle();
    EXPECT_EQ(PageColor(), kRed);
    UIDocClose(twin, false);
    // The last user of the shared document takes it along.
    EXPECT_EQ(OpenPDDocs(), 0);
}

// --- Files that change under the viewer ------------------------------------------------------------

class ChangingFile : public DocTest {
protected:
    // Returns the text of a file. Its pages are so long that the last one is not read together with the
    // first.
    static std::string Text(const std::string& last) {
        // Four pages of this length make the file more than 1200000 characters long.
        const std::string filler(300000, ' ');
        return FileText(Pages({redPage + filler, greenPage + filler, greenPage + filler, last + filler}));
    }
    UIDoc* OpenIt(const std::string& last = bluePage) {
        // Without the page cache, a page that is shown again has to be drawn again from the
        // document.
        UIAppSetPreference(kPrefUsePageCache, false);
        path = Write("a.pdf", Text(last));
        return OpenWith(path);
    }
    void Go(UIDoc* doc, int32_t page) {
        UIPageViewGoTo(UIDocGetPageView(doc), page);
        // Idle runs before each look for a dialog, so one that appears late is answered too. The
        // limit of 10 keeps a dialog that won't go away from blocking the test.
        for (int i = 0; Idle(), Dialog() && i < 10; i++) Key("Esc"); // keeps the old version, if asked
    }
    // Whether this process has the file open now. If not, a memory stick with the file can be removed.
    static bool IsOpenOnHost(const std::string& file) {
        std::error_code error; // for descriptors that are closed meanwhile
        // Each entry in this directory is a link to an open file. Its target is a full path, so
        // the file must be given in the same form.
        return std::ranges::any_of(std::filesystem::directory_iterator("/proc/self/fd"), [&](auto& each) {
            return std::filesystem::read_symlink(each, error) == file;
        });
    }
    std::string path;
};

TEST_F(ChangingFile, OneThatIsCutKeepsItsOtherPages) {
    UIDoc* doc = OpenIt();
    // The fillers alone take 300000 characters a page, so at most two of the four pages are still
    // whole.
    std::filesystem::resize_file(path, 700000);
    Go(doc, 3);
    EXPECT_TRUE(NoAlerts()); // it may be complete again soon
    Pass(15000);
    EXPECT_NE(AlertText().find("was changed"), std::string::npos);
    // Once the new version is declined, visiting lost pages brings a hint about opening the file
    // again, not the question.
    Key("Esc");
    TakeAlerts();
    Go(doc, 2);
    Go(doc, 3);
    EXPECT_TRUE(Alerted("Open it again to see the new version"));
    Go(doc, 0);
    EXPECT_EQ(PageColor(), kRed);
    EXPECT_TRUE(NoAlerts());
}

TEST_F(ChangingFile, OneThatIsOverwrittenKeepsThePagesThatWereNotShownYet) {
    // The single byte x is no JPEG data, so this picture is damaged even in an intact file.
    UIDoc* doc = OpenIt(bluePage + " q BI /W 1 /H 1 /BPC 8 /CS /G /F /DCT ID x EI Q");
    while (IsOpenOnHost(path)) Pass(100), std::this_thread::yield(); // until the viewer uses a copy
    // Overwriting destroys the old bytes on the disk, so the blue page below can only come from
    // the viewer's copy.
    Write("a.pdf", Text(redPage + " "));
    for (; AlertText().empty(); Pass(100)) std::this_thread::yield();
    Idle();
    Key("Esc"); // keeps the old version
    TakeAlerts();
    Go(doc, 3);
    EXPECT_EQ(PageColor(), kBlue);
    EXPECT_TRUE(Alerted("A picture on the page is damaged"));
    // The damaged picture must not be taken for a sign that the file has changed.
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(PDDocGetFile(UIDocGetPDDoc(doc))); }), 0);
}

TEST_F(ChangingFile, OneThatIsReplacedStaysReadableUntilItIsClosed) {
    UIDoc* doc = OpenIt();
    // Renaming gives the path to another file, while the old one lives on for as long as it is
    // open.
    std::filesystem::rename(File("new.pdf", greenPage), path);
    Go(doc, 3);
    EXPECT_EQ(PageColor(), kBlue);
    UIDocClose(doc, false);
    OpenWith(path);
    EXPECT_EQ(PageColor(), kGreen);
}

TEST_F(ChangingFile, OneThatIsArrivingOpensWhenEnoughIsThere) {
    source.text = FileText(Pages({redPage}));
    source.length = int32_t(source.text.size());
    // This file system takes a pointer to the source in place of a path.
    const RTFilePtr file(RTFileOpen(&served, reinterpret_cast<RTPathName>(&source), kFileRead));
    UIDoc* doc = nullptr;
    for (int i = 0; !doc && i < 20; i++) {
        const RTErrorCode error =
            RTTry([&] { doc = UIDocOpenFromRTFileWithParams(file.get(), "Arriving", nullptr); });
        // An attempt either opens the document or reports that data are missing. Any other error
        // ends the test.
        ASSERT_EQ(error, doc ? 0 : kErrorNotThereYet);
        // An attempt that came too early must not leave a half-made document behind.
        EXPECT_EQ(OpenPDDocs(), doc ? 1 : 0);
        source.Deliver();
    }
    ASSERT_TRUE(doc);
    Pass(500);
    EXPECT_EQ(PageColor(), kRed);
    EXPECT_TRUE(UIDocGetFileFlags(doc));
    UIDocClose(doc, false);
    EXPECT_TRUE(NoAlerts());
}

// --- Servers -----------------------------------------------------------------------------------------

using Servers = DocTest;

TEST_F(Servers, AreChosenByTheirExactNameAndOnlyByCoveredFields) {
    const std::string path = File("red.pdf");
    // "Default" fails because the case of the letters counts.
    for (const char* name : {"Default", "UIWindow", "EXTERNAL"}) { // the last two need creation data
        UIDocOpenParams params = {.useServerType = true, .serverType = name};
        EXPECT_FALSE(OpenWith(path, &params)) << name;
        EXPECT_EQ(OpenPDDocs(), 0);
    }
    // The size ends two bytes into serverType, so that field is not fully covered. The name "none"
    // must be ignored although useServerType is set, and the default server is chosen.
    UIDocOpenParams old = {
        .size = offsetof(UIDocOpenParams, serverType) + 2, .useServerType = true, .serverType = "none"};
    EXPECT_STREQ(UIDocGetServerType(OpenWith(path, &old)), "default");
}

TEST_F(Servers, ASetUpThatFailsLeavesNothingBehind) {
    // The regular setup runs to its end before the error is raised, so everything it made has to
    // be undone.
    static const UIDocServer failing = {
        .name = "default",
        .openFromPDDocWithParams = DEFAULT_OpenFromPDDocWithParams,
        .setupUIDoc = [](UIDoc* doc) { DEFAULT_SetupUIDoc(doc), Raise(kErrorOutOfMemory); },
    };
    UIDocRegisterServer(&failing);
    LogLifetimes();
    EXPECT_FALSE(OpenWith(File("red.pdf")));
    EXPECT_TRUE(Alerted("memory"));
    EXPECT_EQ(TakeLog(), "file pddoc failed ");
    // Neither count can be negative, so a sum of 0 means that both are 0.
    EXPECT_EQ(UIAppGetNumDocs() + OpenPDDocs(), 0);
}

TEST_F(Servers, ADocumentInTheCallersWindowClosesWithIt) {
    UIWindow* window = UIWindowNew(1, 0xE0000000, nullptr, 0);
    UIDocOpenParams params = {.useVisible = true,
                              .visible = true,
                              .useServerType = true,
                              .serverType = "UIWindow",
                              .serverCreationData = RTWord(window)};
    UIDoc* doc = OpenWith(File("red.pdf"), &params);
    ASSERT_TRUE(doc);
    EXPECT_GT(Count(Bounds(UIDocGetMainView(doc)), kRed), 10000);
    // The document closes with the window, so neither pointer may be used after this.
    EXPECT_TRUE(UIWindowUserClose(window, false));
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

class External : public DocTest {
protected:
    UIDoc* OpenInside(const char* viewType, const std::string& catalog = "") {
        // The creation data live on the stack, so their address is good only until this function
        // returns. The button's procedure logs its word, which makes a press appear as "7".
        UIDocExternalCreateData creation = {.platformWindow = RTWord(WinWindowFromID(Frame(), FID_CLIENT)),
                                            .buttonProc = [](RTWord word) { log += std::to_string(word); },
                                            .buttonData = 7};
        UIDocOpenParams params = {.useFrame = true,
                                  .frame = {0, 0, 700, 400},
                                  .useServerType = true,
                                  .serverType = "EXTERNAL",
                                  .serverCreationData = RTWord(&creation),
                                  .useViewType = true,
                                  .viewType = viewType};
        return OpenWith(Write("a.pdf", FileText(Pages({redPage, greenPage}, catalog))), &params);
    }
};

TEST_F(External, HasAToolbarAButtonAndAHistoryOfItsOwn) {
    // The document asks for a hidden menu bar, but it is only a guest in the window and must not
    // change the viewer's own bar.
    UIDoc* doc = OpenInside(nullptr, "/ViewerPreferences << /HideMenubar true >>");
    ASSERT_TRUE(doc && UIDocIsExternal(doc));
    EXPECT_TRUE(UIMenubarIsVisible(UIAppGetMenubar()));
    const UIRect32 bar = Bounds(UIDocGetToolBarView(doc));
    EXPECT_EQ(bar.bottom - bar.top, 29);
    // This point is 16 from the right end and halfway down the bar of 29, on the button that calls
    // buttonProc.
    Click({bar.right - 16, bar.top + 14});
    EXPECT_EQ(TakeLog(), "7");

    UIPageViewGoTo(UIDocGetPageView(doc), 1);
    Idle();
    ASSERT_TRUE(UIDocCanGoBack(doc));
    UIDocGoBack(doc);
    EXPECT_EQ(PageNum(doc), 0);
    UIDocClose(doc, false);
}

TEST_F(External, CanBeClosedWhileItsToolbarIsPressed) {
    for (const int x : {15, 620, 684}) { // a button, a free place, and the button at the far end
        SCOPED_TRACE(x);
        UIDoc* doc = OpenInside(nullptr);
        ASSERT_TRUE(doc);
        const UIRect32 bar = Bounds(UIDocGetToolBarView(doc));
        Move({bar.left + x, bar.top + 14});
        Down();
        // The toolbar goes away while the mouse button is down, so the release must not reach it
        // any more. The empty log shows that buttonProc isn't called either, even for 684, which
        // is on its button.
        UIDocClose(doc, true);
        Up();
        EXPECT_TRUE(Running());
        EXPECT_EQ(TakeLog(), "");
    }
}

TEST_F(External, AnEmbeddedPageFillsItsWindow) {
    UIDoc* doc = OpenInside("UIEmbeddedView");
    ASSERT_TRUE(doc);
    Pass(200);
    const UIRect32 area = Bounds(UIDocGetMainView(doc));
    // Multiplying before dividing keeps the integer result exact: an area of 700 by 400 needs more
    // than 274400 red pixels.
    EXPECT_GT(Count(area, kRed), (area.right - area.left) * (area.bottom - area.top) * 98 / 100);
    UIDocClose(doc, false);
}

// --- Recent files ------------------------------------------------------------------------------------

class RecentFiles : public DocTest {
protected:
    // Returns the names of the files in the File menu, such as "c b a".
    static std::string Listed() {
        std::string names;
        // Looks for one item more than the list may hold, so that a fifth file would show up.
        for (int i = 1; i <= 5; i++) {
            char buffer[200] = "";
            UIMenuItemGetTitle(Item("RecentFile" + std::to_string(i)).get(), buffer, sizeof buffer);
            const std::string title = buffer;
            // The first item without its number ends the list, which also leaves out a
            // placeholder.
            if (!title.starts_with("&" + std::to_string(i) + " ")) break;
            names += title.substr(title.rfind('/') + 1) + " ";
        }
        return names;
    }
};

TEST_F(RecentFiles, MoveToTheTopAndDropOffTheEnd) {
    // Opening b again moves it from third place to the top without a second entry. With e&f there
    // would be five files, so a drops off. The & is doubled in the title because a single one
    // marks the access key.
    const std::pair<const char*, const char*> steps[] = {
        {"a", "a "},       {"a", "a "},       {"b", "b a "},          {"c", "c b a "},
        {"d", "d c b a "}, {"b", "b d c a "}, {"e&f", "e&&f b d c "},
    };
    for (const auto& [name, listed] : steps) {
        UIDocClose(OpenWith(File(name)), false);
        EXPECT_EQ(Listed(), listed);
    }
    // A document opened under a title of its own is not recorded.
    UIDocClose(OpenWith(File("g"), nullptr, "With a title"), false);
    EXPECT_EQ(Listed(), "e&&f b d c ");
}

using Restart = UnstartedViewerTest;

TEST_F(Restart, KeepsTheRecentFiles) {
    for (const char* name : {"red.pdf", "green.pdf"}) {
        const std::string path = Write(name, FileText(Pages({*name == 'r' ? redPage : greenPage})));
        // Each file gets a run of its own, so the second run must add to the list that the first
        // one saved.
        const Outcome outcome = RunProgram({"/s", path}, "idle\nquit\n");
        ASSERT_EQ(outcome.exitCode, 0) << outcome.output;
    }
    Launch();
    // The file opened last comes first, so the second item is the red one.
    Menu("RecentFile2");
    EXPECT_TRUE(Title().ends_with("red.pdf")) << Title();
}

} // namespace
