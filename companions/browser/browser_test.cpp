// Tests the browser, its plug-in and the viewer together, as a user sees them.
#include "companions/browser/test_browser.h"

#include "objects/test_file.h"
#include "platform/spooler/test_spooler.h"
#include "platform/windows/controls/clipboard.h"

#include <sched.h>
#include <sys/mount.h>

namespace {

constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF, kYellow = 0xFFFF00;
constexpr uint32_t kGray = 0x808080; // the background around a page that fills the window

// Makes a document with a red first page, a blue last page with the word "zebra", and green ones between
// them. The whole first page is a link with the `action`, if there is one.
std::string Pages(int count, size_t padding = 0, const std::string& action = "") {
    // The first two places are for the catalog and the page tree. They are filled after the loop,
    // when the list of pages is complete.
    std::vector<std::pair<int, std::string>> objects(2);
    std::string kids;
    for (int page = 0; page < count; page++) {
        // Page 0 gets object 3 and its contents object 4, page 1 gets 5 and 6, and so on.
        const int number = 3 + 2 * page;
        const bool isLast = page == count - 1;
        // The rectangle equals the MediaBox, so a click anywhere on the page meets the link. The
        // text is built for each page, but used for page 0 alone.
        const std::string link = "/Annots [<< /Subtype /Link /Rect [0 0 300 200] /A << " + action + " >> >>]";
        kids += std::to_string(number) + " 0 R ";
        objects.emplace_back(
            number, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 200] /Resources << /Font << /F << "
                    "/Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> >> /Contents " +
                        std::to_string(number + 1) + " 0 R " + (page || action.empty() ? "" : link) + " >>");
        // The colour fills the lower 120 of the 200 points, and the word stands in black above it.
        // The padding is blanks after the last operator, which make the file longer without
        // changing the picture. A document with one page is red and has the word "zebra", because
        // the colour tests for the first page and the word for the last.
        objects.emplace_back(number + 1,
                             TestStream("", std::string(page == 0 ? "1 0 0"
                                                        : isLast  ? "0 0 1"
                                                                  : "0 1 0") +
                                                " rg 0 0 300 120 re f 0 g BT /F 40 Tf 20 140 Td (" +
                                                (isLast ? "zebra" : "horse") + ") Tj ET" +
                                                std::string(padding, ' ')));
    }
    // The last page is object 1 + 2 * count, for example 41 of 20 pages.
    const std::string end = " [" + std::to_string(1 + 2 * count) + " 0 R /Fit] ";
    // In a PDF name, # and two digits stand for one byte, so the second destination is called "at
    // #%41". FollowsLinksAndComesBackToTheSameView uses it to check that such signs survive the
    // way through an address.
    objects[0] = {1,
                  "<< /Type /Catalog /Pages 2 0 R /Dests << /end" + end + "/at#20#23#2541" + end + ">> >>"};
    objects[1] = {2, "<< /Type /Pages /Count " + std::to_string(count) + " /Kids [" + kids + "] >>"};
    return TestFile().Add(objects, "/Root 1 0 R").text;
}

// Returns the path on the host, which programs such as qpdf need. The stream is a temporary
// object, so the file is completely written before the function returns. A file with the same name
// is replaced.
std::string Save(const std::string& name, const std::string& bytes) {
    const std::string path = *platform::HostPath("C:\\" + name);
    std::ofstream(path, std::ios::binary) << bytes;
    return path;
}

// Reorders the file so that the first page can be shown before the rest has arrived. Streams stay
// uncompressed, because the padding would otherwise shrink to almost nothing and the sizes in the
// tests would no longer hold. Both files have fixed names, so the next call overwrites them.
std::string Linearized(const std::string& bytes) {
    const std::string plain = Save("plain.pdf", bytes), linear = plain + ".linear";
    EXPECT_EQ(std::system(("qpdf --linearize --compress-streams=n '" + plain + "' '" + linear + "'").c_str()),
              0);
    std::ifstream file(linear, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Adds the steps that many tests share. The browser and the viewer are processes of their own and
// react some time after a key, so the checks here poll with Until instead of looking once.
class Browser : public BrowserTest {
protected:
    // Puts a document with 20 pages on the server. Unless asked for ranges, the server sends only the first
    // 50,000 bytes, which hold two pages.
    std::string PutStalling(const std::string& path, bool hasRanges = true) {
        return server.Put(
            path, {.body = Linearized(Pages(20, 20'000)), .offersRanges = hasRanges, .stallsAt = 50'000});
    }
    // Waits for the focus too, because the keys that a test plays next would otherwise go to
    // another window. The colour alone does not tell documents apart, so tests change the colour
    // between two steps that expect the same one.
    bool Sees(uint32_t color) {
        return Until([=] { return Shows(color) && DocumentHasFocus(); });
    }
    bool IsTold(const std::string& words) {
        return Until([&] { return StatusHas(words); });
    }
    // Returns when the dialog has closed, which may be before the new document appears. A failed
    // ASSERT_TRUE leaves just this function, and the test goes on.
    void Open(const std::string& address) {
        Play({"key Ctrl+o"});
        ASSERT_TRUE(Until([] { return IsAsking("Open Address"); }));
        Play({"text " + address, "key Enter"});
        ASSERT_TRUE(Until([] { return !IsAsking("Open Address"); }));
    }
    // Returns the number of bytes that were requested from the server as ranges.
    size_t BytesInRanges() {
        // Requests without two numbers in their range add nothing. Both ends are included, so
        // "0-499" counts as 500 bytes. The sum is what was asked for, even if the server sent
        // less.
        size_t bytes = 0;
        for (const TestServer::Request& request : server.Requests())
            if (size_t first, last; std::sscanf(request.range.c_str(), "%zu-%zu", &first, &last) == 2)
                bytes += last - first + 1;
        return bytes;
    }
    // Mounts a small drive on the folder for temporary files. `size` is an option of mount, such as
    // "size=1m". Returns false if this process is not allowed to mount drives.
    bool MountTemporary(const char* size) {
        // The order matters: the process first gets its own view of the mounted drives, then cuts
        // the link to the host's view, and only then mounts, so the host never sees the drive.
        // Programs inherit this view when they start, so a test must call this before Browse.
        return unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
               mount("none", temporary.c_str(), "tmpfs", 0, size) == 0;
    }
    static void ClickOnPage(int button = 1) { Click(button, WindowOfClass("BrowserObject"), 50, 50); }
};

TEST_F(Browser, ShowsTheFirstPageAtOnceAndFetchesOthersByRanges) {
    Browse({PutStalling("/a.pdf")});
    ASSERT_TRUE(Sees(kRed));
    Play({"key End"});
    ASSERT_TRUE(Sees(kBlue));
    // The last page alone has 20,000 bytes of padding, so less would mean that it came from
    // elsewhere. The upper limit is about a quarter of the file, which shows that the pages
    // between were skipped.
    EXPECT_GT(BytesInRanges(), 20'000u);
    EXPECT_LT(BytesInRanges(), 100'000u);

    // The search starts from the red page, so that blue proves that it has found something.
    Play({"key Home"});
    ASSERT_TRUE(Sees(kRed));
    Play({"key Ctrl+f"});
    ASSERT_TRUE(Until([] { return IsAsking("Find"); }));
    Play({"text zebra", "key Enter"});
    ASSERT_TRUE(Sees(kBlue));
    // The search leaves its hit selected, and copying it shows that the text was found and not
    // just the page.
    Play({"key Ctrl+c"});
    EXPECT_TRUE(Until([] { return platform::ClipboardText().starts_with("zebra"); }));
}

TEST_F(Browser, FetchesMoreThanItNeedsOnlyWhileItReadsInOrder) {
    // At first, the viewer fetches the last 2,000,000 bytes.
    Browse({server.Put("/a.pdf", {.body = Pages(120, 20'000), .stallsAt = 50'000})});
    // The document has about 2.4 MB, so some 400,000 bytes at its start remain after the first
    // large request.
    ASSERT_TRUE(Sees(kRed));
    Play({"key End"}); // reads just one kilobyte for each page in the rest of the file
    ASSERT_TRUE(Sees(kBlue));
    // Leaves 100,000 bytes for the remaining pages. There are about 20 of them, and at a kilobyte
    // for each they need far less, but fetching them whole would exceed the limit.
    EXPECT_LT(BytesInRanges(), 2'100'000u);

    Play({"key Home"});
    ASSERT_TRUE(Sees(kRed));
    Play({"key Ctrl+f"});
    ASSERT_TRUE(Until([] { return IsAsking("Find"); }));
    Play({"text zebra", "key Enter"}); // reads all pages in order, a kilobyte at a time
    ASSERT_TRUE(Sees(kBlue));
    // About 350,000 bytes are still missing when the search begins. Fetched by single kilobytes,
    // they would take some 350 requests, so the limit holds only if the requests grow while the
    // viewer reads in order.
    EXPECT_LT(server.Requests().size(), 150u);
}

TEST_F(Browser, FetchesOnlyAFewRecordsForASmallPage) {
    const std::string plain = Pages(2500, 700);
    // The plain file has its table of objects at the end, while the linearized one has a part of
    // it at the front, so the viewer finds a page in two different ways.
    for (const std::string& body : {plain, Linearized(plain)}) {
        const std::string address = server.Put("/a.pdf", {.body = body, .stallsAt = 50'000});
        // The first round starts the browser, and the second uses the one that is running. The
        // page from the first round is green by then, so red means that the new document has
        // arrived.
        browser ? Open(address) : Browse({address});
        ASSERT_TRUE(Sees(kRed));
        // Taken after the first page is visible, so that the cost of opening the document is not
        // counted.
        const size_t before = BytesInRanges();
        Play({"key Ctrl+l"});
        ASSERT_TRUE(Until([] { return IsAsking("Go to Page"); }));
        Play({"text 60", "key Enter"});
        ASSERT_TRUE(Sees(kGreen));
        EXPECT_LT(BytesInRanges() - before, 8'000u);
    }
}

TEST_F(Browser, NeedsNoNewCopyOfItsPlugInAfterAnUpgrade) {
    // Must be there before the browser starts. The text is no library at all, so the test fails if
    // the browser relies on this file.
    Save("NETSCAPE/PLUGINS/brwsplug.dll", "of an older version");
    Browse({server.Put("/a.pdf", {Pages(2)})});
    EXPECT_TRUE(Sees(kRed));
}

TEST_F(Browser, TheKeysAreForADocumentThatHasAskedForItsPassword) {
    // The empty file just provides a path, which qpdf then writes to.
    const std::string plain = Save("plain.pdf", Pages(20, 20'000)), secret = Save("secret.pdf", "");
    // qpdf expects the user's password, the owner's password and the length of the key, in this
    // order. It refuses such a short key without the first option.
    const std::string encrypt = "qpdf --allow-weak-crypto --encrypt abc owner 40 -- ";
    ASSERT_EQ(std::system((encrypt + "'" + plain + "' '" + secret + "'").c_str()), 0);
    std::ifstream file(secret, std::ios::binary);
    Browse({server.Put("/a.pdf", {{std::istreambuf_iterator<char>(file), {}}})});
    ASSERT_TRUE(Until([] { return IsAsking("Password"); }));
    Play({"text abc", "key Enter"});
    EXPECT_TRUE(Sees(kRed));
}

TEST_F(Browser, GoesToThePlaceThatAnAddressNames) {
    const std::string address = server.Put("/a.pdf", {.body = Pages(9)});
    Browse({address + "#end"});
    ASSERT_TRUE(Sees(kBlue));
    // Without a fragment, the document opens at its first page. This step is also needed to tell
    // the next blue page from the one before.
    Open(address);
    ASSERT_TRUE(Sees(kRed));
    Open(address + "#nameddest=end");
    EXPECT_TRUE(Sees(kBlue));
}

// The viewer keeps only the last 4 MB of the data that it has received. Earlier pages are in the cache file
// of its plug-in EMBEDWIN.
TEST_F(Browser, ComesBackToWhatTheViewerHasDropped) {
    // The server neither offers nor serves ranges, so dropped data cannot be requested again. The
    // six pages have 6 MB, which is more than the viewer keeps, so the first page is gone when the
    // last one has been read.
    Browse(
        {server.Put("/a.pdf", {.body = Pages(6, 1'000'000), .offersRanges = false, .servesRanges = false})});
    ASSERT_TRUE(Sees(kRed));
    for (uint32_t color : {kGreen, kBlue, kRed}) {
        Play({color == kGreen ? "key Right" : color == kBlue ? "key End" : "key Home"});
        ASSERT_TRUE(Sees(color));
    }
}

TEST_F(Browser, ReadsFromAnyKindOfServerAndFromNamedFiles) {
    // Five pages exceed the 50,000 bytes after which some of these servers stall, so the last page
    // needs more than the first answer.
    const std::string linear = Linearized(Pages(5, 20'000));
    // Reached through "/moved" below. Its type does not say that it is a PDF file, and its
    // extension is in capitals.
    server.Put("/plain.PDF", {.body = Pages(3, 20'000), .type = "application/octet-stream"});
    const std::string named = server.Put("/named.pdf", {.body = linear});
    // The tags and dates show when a document counts as unchanged. A tag may be missing from the
    // later answer, or differ while Last-Modified is the same, as with two servers that share the
    // work. A Last-Modified that equals Date merely follows the clock, so its change means
    // nothing. SaysWhatIsWrongWithAServer has the opposite case, a different tag without any date.
    const std::string addresses[] = {
        "http://bücher.localhost" + named.substr(named.rfind(':')),
        server.Put("/ignores-ranges", {.body = linear, .servesRanges = false, .stallsAt = 50'000}),
        server.Put("/no-length", {.body = linear, .tellsLength = false}),
        server.Put("/no-tag-with-ranges", {.body = linear, .stallsAt = 50'000, .headers = "ETag: \"1\"\r\n"}),
        server.Put("/two-servers", {.body = linear,
                                    .stallsAt = 50'000,
                                    .headers = "ETag: \"1\"\r\nLast-Modified: noon\r\n",
                                    .rangeHeaders = "ETag: \"2\"\r\nLast-Modified: noon\r\n"}),
        server.Put("/current-time", {.body = linear,
                                     .stallsAt = 50'000,
                                     .headers = "Date: noon\r\nLast-Modified: noon\r\n",
                                     .rangeHeaders = "Date: later\r\nLast-Modified: later\r\n"}),
        server.Put("/moved", {.status = "302 Found", .headers = "Location: /plain.PDF\r\n"}),
        Save("a b.pdf", linear)};
    // Each round ends at the blue page, so the red one at the start of the next round belongs to
    // the next document.
    for (const std::string& address : addresses) {
        SCOPED_TRACE(address);
        browser ? Open(address) : Browse({address});
        ASSERT_TRUE(Sees(kRed));
        Play({"key End"});
        ASSERT_TRUE(Sees(kBlue));
    }
}

TEST_F(Browser, SaysWhatIsWrongWithAServer) {
    // The local file is a proper document, so the redirection to it must fail because of its
    // scheme and not because there is nothing to show.
    const std::string pages = Pages(20, 20'000), local = Save("secret.pdf", pages);
    const std::pair<std::string, const char*> cases[] = {
        {server.Put("/error", {.status = "500 Oops"}), "500"},
        {server.Put("/gone", {.status = "404 Not Found"}), "nothing at this address"},
        {server.Put("/short", {.body = pages, .offersRanges = false, .endsAt = 5000}), "only a part"},
        {server.Put("/junk", {std::string(3000, 'x')}),
         "An error has occurred while trying to use this document."},
        {server.Put("/to-file", {.status = "302 Found", .headers = "Location: file://" + local + "\r\n"}),
         "\"file\""},
        {server.Put("/empty", {""}), "An error has occurred"},
        {"ftp://127.0.0.1/a.pdf", "This address was not opened"}};
    for (const auto& [address, words] : cases) {
        SCOPED_TRACE(address);
        browser ? Open(address) : Browse({address});
        ASSERT_TRUE(IsTold(words));
        // With no document open, the focus returns to the browser's own page. The next round needs
        // this, as its Ctrl+o would otherwise be lost.
        ASSERT_TRUE(Until([] { return WinQueryFocus() == WindowOfClass("BrowserPage"); }));
    }

    const std::string linear = Linearized(pages);
    // The first replacement has another length and other contents. The second has the same bytes,
    // and only the tag in the answers to ranges tells that it is different.
    for (const TestServer::Resource& changed : {TestServer::Resource{Linearized(Pages(21, 20'000))},
                                                {.body = linear, .rangeHeaders = "ETag: \"2\"\r\n"}}) {
        Open(server.Put("/changes", {.body = linear, .stallsAt = 50'000, .headers = "ETag: \"1\"\r\n"}));
        ASSERT_TRUE(Sees(kRed));
        // The document is replaced after its first page is visible, so the viewer already holds
        // old data when it asks for the last page.
        server.Put("/changes", changed);
        Play({"key End"});
        EXPECT_TRUE(IsTold("has changed"));
        // Pages of two versions must not be mixed, so the old page has to disappear too.
        EXPECT_TRUE(Until([] { return !Shows(kRed); }));
    }
}

TEST_F(Browser, AsksAgainIfTheServerIsTooBusyForARange) {
    Browse({PutStalling("/a.pdf")});
    ASSERT_TRUE(Sees(kRed));
    const size_t before = server.Requests().size();
    server.Put("/a.pdf", {.servesRanges = false, .status = "503 Busy"});
    Play({"key End"});
    // Makes sure that the busy server was really asked before it recovers. Otherwise, the first
    // range might meet the restored document, and nothing would be tested.
    ASSERT_TRUE(Until([&] { return server.Requests().size() > before; }));
    PutStalling("/a.pdf");
    // No further key is played, so the browser must have repeated the request by itself.
    EXPECT_TRUE(Sees(kBlue));
}

TEST_F(Browser, SaysThatThereIsNoRoomForADocument) {
    if (!MountTemporary("size=16k")) GTEST_SKIP() << "only root can mount a drive";
    const std::string pages = Pages(3, 20'000);
    const std::string address = server.Put("/a.pdf", {pages}), filler = temporary + "/filler";
    // 16 << 10 is 16,384 bytes, the size of the drive, so nothing is left when the browser starts.
    std::ofstream(filler) << std::string(16 << 10, ' ');
    Browse({address});
    EXPECT_TRUE(IsTold("Check that the disk is not full"));
    // The second start finds 16 KB free. That is enough to begin, but the document has more than
    // 60,000 bytes, so the failure comes later and has another message.
    CloseBrowser();
    std::filesystem::remove(filler);
    Browse({address});
    EXPECT_TRUE(IsTold("An error has occurred while trying to use this document."));
    // The viewer gets a document of unknown length as a file, once the browser has all of it. If that is so
    // at the start, the length is known, and the message is the first one.
    Open(server.Put("/b.pdf", {.body = pages, .tellsLength = false, .stallsAt = pages.size()}));
    ASSERT_TRUE(Until([] { return StatusHas("Loading"); }));
    EXPECT_TRUE(Until([&] {
        server.EndStalled();
        return StatusHas("An internal error has occurred.") || StatusHas("could not be read or written");
    }));
}

TEST_F(Browser, SaysThatThereIsNoRoomForTheRestOfADocument) {
    // If the programs are built with the thread sanitizer, each process needs half a megabyte of this drive.
    // 8 MB are enough for all of them.
    if (!MountTemporary("size=8m")) GTEST_SKIP() << "only root can mount a drive";
    Browse({PutStalling("/a.pdf")});
    ASSERT_TRUE(Sees(kRed));
    const std::string filler = temporary + "/filler";
    // The drive is filled after the first page has appeared, so that opening the document still
    // succeeds. The stream stops without an exception when the drive is full, which is what the
    // test wants.
    std::ofstream(filler) << std::string(8 << 20, ' ');
    Play({"key Right", "key Right"}); // to the first page that has not arrived completely
    EXPECT_TRUE(IsTold("could not be read or written"));
    std::filesystem::remove(filler);
}

TEST_F(Browser, SaysAtOnceThatTheViewerHasNotStarted) {
    // EXEC_SYNC waits until pluginst has ended, so the setting is in place when the next program
    // starts.
    const auto setViewer = [](const char* program) {
        Run("pluginst", {program, "OBJECTID=<VELLIXA_PERUSA_EXE>"}, EXEC_SYNC);
    };
    // This program exists and ends at once without an error, so starting it succeeds, but no
    // viewer ever answers.
    setViewer("/bin/true");
    Browse({server.Put("/a.pdf", {Pages(1)})});
    // Not an ASSERT_TRUE, so that the real viewer is set again even if the message does not
    // appear.
    EXPECT_TRUE(Until([] { return IsAsking("Vellixa plug-in."); }));
    setViewer(PROGRAMS "/vellixa");
    Play({"key Enter"});
    EXPECT_TRUE(IsTold("The plug-in could not be started."));
}

// Without run-time files in the data folder, for example if it is read-only, the browser and the viewer
// cannot find each other.
TEST_F(Browser, SaysAtOnceThatTheDataFolderCannotBeUsed) {
    const std::string data = temporary + "/data", script = data + "/script";
    std::filesystem::create_directory(data);
    // A file in the place of the folder makes it unusable even for root, whom a read-only folder
    // would not stop.
    std::ofstream(data + "/.run") << "not a folder";
    std::ofstream(script) << "await The data folder cannot be used\nkey Enter\n";
    // The browser runs outside the session of the test, with its own script that waits for the
    // message and confirms it. If the message never comes, timeout ends the browser with status
    // 124 instead of the expected 1.
    const std::string command = "VELLIXA_DATA=" + data + " PM_SCRIPT=" + script +
                                " timeout 60 env -u PM_SESSION " PROGRAMS "/netscape a.pdf";
    EXPECT_EQ(WEXITSTATUS(system(command.c_str())), 1);
    std::filesystem::remove_all(data);
}

TEST_F(Browser, GivesUpOnAServerThatStalls) {
    // 100 bytes are too few for any page, so this document fails as a whole. The second one below
    // stalls after two pages.
    Browse({"--patience=1",
            server.Put("/a.pdf", {.body = Pages(3, 2000), .offersRanges = false, .stallsAt = 100})});
    EXPECT_TRUE(IsTold("could not be fetched"));
    Open(PutStalling("/b.pdf", false));
    ASSERT_TRUE(Sees(kRed));
    ASSERT_TRUE(IsTold("could not be fetched"));
    EXPECT_TRUE(Until([] { return Shows(kRed); })); // the data that has arrived can still be read
}

TEST_F(Browser, KeepsThePageWhenTheServerBreaksOff) {
    Browse({PutStalling("/a.pdf", false)});
    ASSERT_TRUE(Sees(kRed));
    // Ends the answer after 50,000 bytes of a document with more than 400,000.
    server.EndStalled();
    ASSERT_TRUE(IsTold("only a part"));
    Open(server.Put("/gone", {.status = "404 Not Found"}));
    // The message appears in front of the page, which stays visible.
    ASSERT_TRUE(Until([] { return IsAsking("Web Browser"); }));
    EXPECT_TRUE(Until([] { return Shows(kRed); }));
}

// The table with the positions of the second page's contents has not arrived, so each command here has to
// wait for the server.
TEST_F(Browser, AServerThatStallsHoldsUpNoWindow) {
    const auto isAsking = [](const char* title) { return Until([=] { return IsAsking(title); }); };
    Browse({PutStalling("/a.pdf", false)});
    ASSERT_TRUE(Sees(kRed));
    // Both keys turn to the second page. The red page must go although nothing can replace it yet,
    // and Home must work while that page is still awaited.
    for (const char* turn : {"key Right", "key Enter"}) {
        Play({turn});
        ASSERT_TRUE(Until([] { return !Shows(kRed); }));
        Play({"key Home"});
        ASSERT_TRUE(Sees(kRed));
    }

    Play({"key Ctrl+f"});
    ASSERT_TRUE(isAsking("Find"));
    // The search cannot finish, because the word is on the last page. The Esc keys must therefore
    // be handled while the viewer waits for data.
    Play({"text zebra", "key Enter", "key Esc", "key Esc"});
    ASSERT_TRUE(Until([] { return !IsAsking("Find") && DocumentHasFocus(); }));

    Play({"key Ctrl+p"});
    ASSERT_TRUE(isAsking("Print"));
    Play({"key Enter"});
    ASSERT_TRUE(
        // None of the buttons of the dialog "Printing" has the focus, so IsAsking would be false.
        Until([] { return TextOf(WinQueryActiveWindow()) == "Printing"; }));
    Play({"key Esc"});
    ASSERT_TRUE(Until([] { return DocumentHasFocus(); }));
    // A job that was cancelled while it waited must not leave a part of itself at the printer.
    EXPECT_TRUE(PrintedFiles().empty());
}

TEST_F(Browser, ClosesOneOfTwoDocumentsWhileTheViewerWaitsForIt) {
    // The second document opens at its blue last page, so the colours tell the two apart.
    Browse({PutStalling("/a.pdf", false), server.Put("/b.pdf", {Pages(3)}) + "#end"});
    HWND first = 0, second = 0;
    // "#1" is the class of frame windows. The title of a document's inner window begins with its
    // address, while the browser's window has other words in front, so `inner` chooses between the
    // two.
    const auto find = [](const char* name, bool inner) {
        return FindWindow(HWND_DESKTOP, [=](HWND window) {
            return ClassOf(window) == "#1" && WinIsWindowVisible(window) &&
                   TextOf(window).starts_with("http") == inner &&
                   TextOf(window).find(name) != std::string::npos;
        });
    };
    ASSERT_TRUE(Until([&] { return (first = find("a.pdf", true)) && (second = find("b.pdf", true)); }));
    WinSetFocus(first);
    ASSERT_TRUE(Sees(kRed));
    Play({"key End"});
    ASSERT_TRUE(Until([] { return !Shows(kRed); }));
    // The first document is still waiting for its last page here. The second must turn pages
    // meanwhile, and the first must then come back to a page that it has.
    WinSetFocus(second);
    ASSERT_TRUE(Sees(kBlue));
    Play({"key Home"});
    ASSERT_TRUE(Sees(kRed));
    WinSetFocus(first);
    ASSERT_TRUE(Until([] { return !Shows(kRed); }));
    Play({"key Home"});
    ASSERT_TRUE(Sees(kRed));

    // A search, unlike turning a page, keeps the viewer waiting until the data arrives.
    Play({"key Ctrl+f"});
    ASSERT_TRUE(Until([] { return IsAsking("Find"); }));
    Play({"text zebra", "key Enter"});
    // The message goes to the browser's outer window, and is posted so that the test itself does
    // not wait for a window that may be busy.
    WinPostMsg(find("a.pdf", false), WM_CLOSE, 0, 0);
    ASSERT_TRUE(Until([&] { return !find("a.pdf", false) && !WinIsWindow(first) && DocumentHasFocus(); }));
    // The "Enter" above may have come too late for the Find dialog, and have turned a page.
    Play({"key End"});
    EXPECT_TRUE(Sees(kBlue));
}

TEST_F(Browser, ADialogOfOneWindowHoldsUpNoOther) {
    Browse({PutStalling("/a.pdf"), server.Put("/b.pdf", {Pages(1)})});
    // Finds the inner window of the first document, which need not be the active one.
    const auto page = [] {
        return FindWindow(HWND_DESKTOP, [](HWND window) {
            return TextOf(window).starts_with("http") && TextOf(window).ends_with("/a.pdf");
        });
    };
    ASSERT_TRUE(Until(page) && Sees(kRed));
    Play({"key Ctrl+o"});
    ASSERT_TRUE(Until([] { return IsAsking("Open Address"); }));
    WinSetFocus(page());
    ASSERT_TRUE(Sees(kRed));
    Play({"key End"});
    // The other document has just one page, which is red, so the blue page can only come from the
    // window without the dialog.
    EXPECT_TRUE(Sees(kBlue));
}

TEST_F(Browser, EndsOnlyWhenItsDocumentHasBeenPrinted) {
    // 2,000 pages keep the printing busy long enough to close the browser in the middle of it.
    const std::string address = server.Put("/a.pdf", {Pages(2000)});
    for (const bool isLogOut : {false, true}) {
        SCOPED_TRACE(isLogOut ? "a log-out closes the screen" : "the user closes the host's window");
        Browse({address});
        ASSERT_TRUE(Sees(kRed));
        Play({"key Ctrl+p"});
        ASSERT_TRUE(Until([] { return IsAsking("Print"); }));
        Play({"key Enter"});
        // The browser's window is disabled a moment after the dialog has appeared. Before that, the command
        // "close" would close the browser's window at once.
        const HWND frame = WinQueryWindow(WindowOfClass("BrowserPage"), QW_PARENT);
        ASSERT_TRUE(Until(
            [=] { return TextOf(WinQueryActiveWindow()) == "Printing" && !WinIsWindowEnabled(frame); }));
        if (isLogOut) {
            WinSetWindowPos(frame, 0, 0, 0, 0, 0, SWP_MINIMIZE); // the user works with another program
            WinShutdownSystem();
            // Both processes lose their message queues in this case, the viewer through its
            // transport window and the browser through its page. The job must be finished
            // nevertheless.
            for (const char* name : {kEWHTransportClass, "BrowserPage"})
                WinPostMsg(WindowOfClass(name), WM_QUIT, 0, 0); // as if a log-out had closed the screen
        } else {
            platform::PlayLine("close");
        }
        RESULTCODES result = {};
        // With `false`, DosWaitChild returns at once and reports ERROR_CHILD_NOT_COMPLETE while
        // the browser runs. Any other result ends the wait.
        ASSERT_TRUE(Until([&] { return DosWaitChild(browser, false, &result) != ERROR_CHILD_NOT_COMPLETE; }));
        // The process has ended, so its number must not be used again.
        browser = 0;
        // Checked without waiting, because the job has to be complete when the browser ends. The
        // files of both rounds add up.
        EXPECT_EQ(PrintedFiles().size(), isLogOut ? 2u : 1u);
    }
}

TEST_F(Browser, EitherSideOutlivesTheOther) {
    const std::string url = PutStalling("/a.pdf", false);
    Browse({url});
    ASSERT_TRUE(Sees(kRed));
    Kill(Viewer());
    ASSERT_TRUE(IsTold("An internal error has occurred."));
    ASSERT_TRUE(Until([] { return WinQueryFocus() == WindowOfClass("BrowserPage") && !Shows(kRed); }));
    // Loading the page again must start a new viewer, since the old one was killed.
    Play({"key F5"});
    ASSERT_TRUE(Sees(kRed));

    // The viewer waits for data inside a dialog when the browser is killed.
    const PID viewer = Viewer();
    Play({"key Ctrl+f"});
    ASSERT_TRUE(Until([] { return IsAsking("Find"); }));
    Play({"text zebra", "key Enter"});
    Kill(browser);
    ASSERT_TRUE(Until([] { return !WindowOfClass(kEWHSessionClass) && !Shows(kRed); }));
    Browse({url});
    ASSERT_TRUE(Sees(kRed));
    EXPECT_EQ(Viewer(), viewer);

    // Here the viewer ends in an orderly way and can say goodbye, so the message differs from the
    // one after Kill.
    WinPostMsg(WindowOfClass(kEWHTransportClass), WM_QUIT, 0, 0);
    EXPECT_TRUE(IsTold("This document has been closed by Vellixa"));
}

TEST_F(Browser, FollowsLinksAndComesBackToTheSameView) {
    const std::string local = Save("secret.pdf", Pages(1));
    const std::string target = server.Put("/dir/b.pdf", {Pages(4)});
    server.Put("/dir/moved.pdf", {.status = "302 Found", .headers = "Location: " + target + "\r\n"});
    // The link names its file relative to the document, and the server redirects it. Pages count
    // from 0 in /D, so [1 /Fit] is the second page, which is green.
    Browse({server.Put("/dir/a.pdf", {Pages(2, 0, "/S /GoToR /F (moved.pdf) /D [1 /Fit]")})});
    ASSERT_TRUE(Sees(kRed));
    ClickOnPage();
    ASSERT_TRUE(Sees(kGreen));
    Open(server.Put("/uri.pdf", {Pages(2, 0, "/S /URI /URI (dir/b.pdf#nameddest=end)")}));
    ASSERT_TRUE(Sees(kRed));
    ClickOnPage();
    ASSERT_TRUE(Sees(kBlue));
    // The name contains a blank, # and %41. If the browser cut it at the # or unescaped it once
    // too often, to "at #A", the destination would not be found and the page would not be blue.
    Open(server.Put("/named.pdf", {Pages(2, 0, "/S /GoToR /F (dir/b.pdf) /D (at #%41)")}));
    ASSERT_TRUE(Sees(kRed));
    ClickOnPage();
    ASSERT_TRUE(Sees(kBlue));
    // Goes back through named.pdf (red), b.pdf at its end (blue), uri.pdf (red) and b.pdf at its
    // second page (green). The document b.pdf was visited three times, and each visit keeps its
    // own place.
    for (uint32_t color : {kRed, kBlue, kRed, kGreen}) {
        Play({"key Alt+Left"});
        ASSERT_TRUE(Sees(color));
    }

    Open(server.Put("/spy.pdf", {Pages(2, 0, "/S /Launch /F << /FS /URL /F (file://" + local + ") >>")}));
    ASSERT_TRUE(Sees(kRed));
    ClickOnPage();
    EXPECT_TRUE(IsTold("This address was not opened"));
}

// The second content stream is at an address with another server name, which leads to the test server too.
// The third redirects to that address. The browser must fetch neither.
TEST_F(Browser, ADocumentFetchesItsStreamsFromItsOwnServerOnly) {
    // This stream would paint the whole page blue, over the green of the permitted one.
    std::string elsewhere = server.Put("/spy", {"0 0 1 rg 0 0 300 200 re f", "text/plain"});
    elsewhere.replace(elsewhere.find("127.0.0.1"), 9, "localhost");
    server.Put("/contents", {"0 1 0 rg 0 0 300 200 re f", "text/plain"});
    server.Put("/moved", {.status = "302 Found", .headers = "Location: " + elsewhere + "\r\n"});
    Browse({server.Put("/a.pdf", {TestFile()
                                      .Add({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                                            {2, "<< /Type /Pages /Count 1 /Kids [3 0 R] >>"},
                                            {3, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 200] "
                                                "/Contents [4 0 R 5 0 R 6 0 R] >>"},
                                            {4, TestStream("/F (contents)", "")},
                                            {5, TestStream("/F (" + elsewhere + ")", "")},
                                            {6, TestStream("/F (moved)", "")}},
                                           "/Root 1 0 R")
                                      .text})});
    ASSERT_TRUE(Until([] { return Shows(kGreen) && IsAsking("Vellixa"); }));
    Play({"key Enter"});
    // The colour alone would not be enough, because a request reaches the other server even if its
    // answer is thrown away. "/moved" may be requested, as it is on the document's own server.
    for (const TestServer::Request& request : server.Requests()) EXPECT_NE(request.path, "/spy");
}

TEST_F(Browser, TheTitleNamesTheServerThatHasAnswered) {
    const std::string address = server.Put("/a.pdf", {Pages(1)});
    std::string asked =
        server.Put("/moved", {.status = "302 Found", .headers = "Location: " + address + "\r\n"});
    // What stands before the @ is a user name and not a server, although it looks like one. The
    // title has to show the address after the redirection instead.
    asked.replace(asked.find("127.0.0.1"), 9, "www.bank.example&session=1@localhost");
    Browse({asked});
    ASSERT_TRUE(Sees(kRed));
    EXPECT_EQ(TextOf(WinQueryWindow(WindowOfClass("BrowserPage"), QW_PARENT)), "Web Browser - " + address);
}

TEST_F(Browser, HandsHighlightsToTheViewer) {
    // Pages count from 0 in this list, so the first hit is on the second page, and the document
    // must open there instead of at its red first page.
    const std::string hits = server.Put("/hits", {.body = "<XML> <Body units=words mode=active> <Highlight> "
                                                          "<loc pg=1 pos=0 len=1> <loc pg=3 pos=0 len=1> "
                                                          "</Highlight> </Body> </XML>",
                                                  .type = "text/plain",
                                                  .tellsLength = false});
    // The first parameter is unknown and holds an address too, so the viewer has to find "xml" by
    // its name and not take the first address.
    Browse({server.Put("/a.pdf", {Pages(4)}) + "#lost=" + hits + "-not#xml=" + hits});
    ASSERT_TRUE(Sees(kGreen));
    // The pages contain no yellow, so it can only come from the highlights.
    EXPECT_TRUE(Until([] { return Shows(kYellow, 500); }));
}

TEST_F(Browser, EmbedsAPageThatCanBePrintedAndClicked) {
    // The embedded document is a.pdf. A click on it leads to the address in the option, the blue
    // end of b.pdf.
    Browse({"--embed=" + server.Put("/b.pdf", {Pages(3)}) + "#end", PutStalling("/a.pdf")});
    ASSERT_TRUE(Sees(kRed));
    Play({"key Ctrl+p"});
    ASSERT_TRUE(IsTold("sent to the printer"));
    // Must stop the test if there is no file, because the next statement reads the first one.
    ASSERT_EQ(PrintedFiles().size(), 1u);
    // The margins must be empty, and the red part of the page is below the middle.
    const std::string printed = Save("printed.pdf", PrintedFiles().begin()->second),
                      pixels = printed + ".raw";
    // Ghostscript draws the sheet with 20 by 20 pixels of three bytes each, without compression.
    ASSERT_EQ(std::system(
                  ("gs -q -dFitPage -g20x20 -sDEVICE=ppmraw -o '" + pixels + "' '" + printed + "'").c_str()),
              0);
    std::ifstream file(pixels, std::ios::binary);
    const std::string sheet(std::istreambuf_iterator<char>(file), {});
    // Counts from the end of the file, so the length of the header does not matter. For (10, 11),
    // the pixel begins 3 * (400 - 220 - 10) = 510 bytes before the end.
    const auto at = [&](size_t x, size_t y) {
        return sheet.substr(sheet.size() - 3 * (400 - 20 * y - x), 3);
    };
    // The length is given because the text contains zero bytes, at which it would otherwise end.
    EXPECT_EQ(at(10, 11), std::string("\xFF\0\0", 3));
    EXPECT_EQ(at(10, 0) + at(10, 19), std::string(6, '\xFF'));

    ClickOnPage();
    ASSERT_TRUE(Sees(kBlue));
    Play({"key Alt+Left"});
    ASSERT_TRUE(Sees(kRed));
    ClickOnPage(2);
    // "#4" is the class of menus. An open menu captures the mouse, so this finds it without
    // knowing its owner.
    ASSERT_TRUE(
        Until([] { return ClassOf(WinQueryCapture()) == "#4" && WinIsWindowShowing(WinQueryCapture()); }));
    Click(1, WinQueryCapture(), 50, 25); // "Open this", which shows the embedded document as a full page
    // Gray surrounds a page only in the full view, so it shows that the document is no longer
    // embedded.
    ASSERT_TRUE(Sees(kGray));
    ASSERT_TRUE(Sees(kRed));

    Play({"key Ctrl+p"});
    ASSERT_TRUE(Until([] { return IsAsking("Print"); }));
    Play({"key Enter"});
    ASSERT_TRUE(Until([] { return PrintedFiles().size() == 2 && DocumentHasFocus(); }));
    // The job from the full view contains the whole document of 20 pages. Searching all jobs
    // avoids relying on their order.
    EXPECT_TRUE(std::ranges::any_of(
        PrintedFiles(), [](auto& job) { return job.second.find("%%Pages: 20") != std::string::npos; }));
}

} // namespace
