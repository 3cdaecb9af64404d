// Tests each end of the link between browser and viewer. The test is the other end, or a third process that
// interferes.
#include "companions/browser/test_browser.h"

#include "objects/test_file.h"
#include "platform/ipc/shared_memory.h"
#include "plugins/web/link/instance.h"

namespace {

// Takes the place of the viewer and records what the browser tells it.
struct Notes final : EWHViewerSide {
    int32_t NewInstance() override { return 0; }
    int32_t OpenWindow(HWND, const std::string&, const RECTL&) override { return 0; }
    int32_t SetWindow(const RECTL&) override { return 0; }
    int32_t Command(const std::string&, std::string_view) override { return 0; }
    int32_t OpenStream(const EWHStreamInfo& stream) override { return streams.push_back(stream), 0; }
    // Fills gaps with dots, so the text shows which offsets have arrived. "ab" at offset 3 of an
    // empty stream gives "...ab". Ranges may come in any order, because the text never shrinks and
    // later data overwrites the dots.
    int32_t PushData(uint32_t stream, int32_t, int32_t offset, std::string_view data) override {
        std::string& bytes = pushed[stream];
        bytes.resize(std::max(bytes.size(), size_t(offset) + data.size()), '.');
        return bytes.replace(size_t(offset), data.size(), data), 0;
    }
    int32_t CloseStream(uint32_t stream, int32_t reason) override { return reasons[stream] = reason, 0; }
    int32_t OpenFile(const EWHFileInfo& file) override {
        // Copies the first line during the call, so the tests don't depend on how long the file
        // exists afterwards.
        std::getline(std::ifstream(*platform::HostPath(file.path)), files[file.owner]);
        return 0;
    }
    int32_t SetViewDef(std::string_view) override { return 0; }
    std::string GetViewDef() override { return ""; }
    // Answers from within the call, which needs `browser` to be set. The accept procedure in
    // SetUp() does that.
    int32_t Closing() override { return browser->ClosingDone(); }

    // Empty until the browser connects, because the stub needs that connection to send through.
    std::optional<EWHBrowserStub> browser;
    std::vector<EWHStreamInfo> streams;
    std::map<uint32_t, std::string> pushed;
    std::map<uint32_t, int32_t> reasons;
    std::map<std::string, std::string> files;
};

// The test plays the viewer here. It accepts the browser's connection, lets `viewer` record the
// incoming events, and calls the browser through `viewer.browser`.
class BrowsersEnd : public BrowserTest {
protected:
    void SetUp() override {
        BrowserTest::SetUp();
        const auto accept = [this](EWHConnection connection) {
            viewer.browser.emplace(EWHSenderFor(connection));
            return EWHConnectionProcs{[this](const EWHEvent& event, std::span<char> reply) {
                return EWHDispatch(event, reply, &viewer);
            }};
        };
        ASSERT_EQ(EWHLinkOpen(accept, &link_), 0);
        // Each byte differs from the others, so a misplaced one is noticed. The server stalls
        // after "0123", so later bytes have to come from range requests.
        Browse({server.Put("/a.pdf", {.body = "0123456789abcdefghij", .stallsAt = 4})});
        // The tests read `streams[0]` without a check, so they may start only once the document's
        // data is coming in.
        ASSERT_TRUE(Until([&] { return !viewer.pushed.empty(); }));
    }
    void TearDown() override {
        // The browser closes while the link is still open, so that Closing() can still be received
        // and answered. The link's procedures also use `viewer`, which must outlive them.
        CloseBrowser();
        EWHLinkClose(link_);
        BrowserTest::TearDown();
    }

    // Sends a form as a plug-in does, with the headers written into the stream ahead of the body.
    // The headers take 67 bytes here, so "a=b" goes to offset 67. The stream number is reused, so
    // each call has to close the stream.
    void Post(const std::string& url) {
        constexpr uint32_t kStream = 2;
        const std::string header = "Content-Type: application/x-www-form-urlencoded\nContent-Length: 3\n\n";
        EXPECT_EQ(viewer.browser->OpenStream({kStream, "EWHTarget1", url, kEWHWrite}), 0);
        EXPECT_EQ(viewer.browser->Write(kStream, 0, header), 0);
        EXPECT_EQ(viewer.browser->Write(kStream, int32_t(header.size()), "a=b"), 0);
        EXPECT_EQ(viewer.browser->CloseStream(kStream, 0), 0);
    }
    // Gives one line for each POST in the order of arrival, so that comparing the text also
    // reveals a repeated, missing or reordered request.
    std::string Posts() {
        std::string posts;
        for (const TestServer::Request& request : server.Requests())
            if (request.method == "POST")
                posts += request.path + " " + request.type + " " + request.body + "\n";
        return posts;
    }

    Notes viewer;

private:
    EWHLink* link_ = nullptr;
};

TEST_F(BrowsersEnd, FetchesRangesAndFurtherAddresses) {
    const uint32_t document = viewer.streams[0].id;
    EXPECT_EQ(viewer.streams[0].owner + " " + std::to_string(viewer.streams[0].total), "docstream 20");
    // The document's stream is open for reading, so writing to it must be refused.
    EXPECT_NE(viewer.browser->Write(document, 0, "x"), 0);
    // The bytes of this range would arrive even without a request.
    EXPECT_EQ(viewer.browser->ReadRanges(document, {{4, 2}}), 0);
    // The document has 20 bytes. The range at 17 is therefore cut to "hij", and the one at 5000
    // yields nothing, yet neither makes the call fail.
    EXPECT_EQ(viewer.browser->ReadRanges(document, {{9, 2}, {17, 1000}, {5000, 1}}), 0);
    EXPECT_TRUE(Until([&] { return viewer.pushed[document] == "012345...9a......hij"; }))
        << viewer.pushed[document];

    EXPECT_EQ(viewer.browser->OpenStream(
                  {2, "T1", server.Put("/more", {.body = "more", .tellsLength = false}), kEWHRead}),
              0);
    // Opening succeeds even for a missing document, because the server's answer comes later. The
    // failure is then reported by CloseStream() with reason 1.
    EXPECT_EQ(viewer.browser->OpenStream({4, "T2", server.Put("/gone", {.status = "410 Gone"}), kEWHRead}),
              0);
    // An address of a local file is refused at once, without a stream.
    EXPECT_NE(viewer.browser->OpenStream({6, "T3", "file:///etc/passwd", kEWHRead}), 0);
    EXPECT_TRUE(Until([&] { return viewer.pushed[2] == "more" && viewer.reasons[4] == 1; }));
}

TEST_F(BrowsersEnd, PostsOnceAndPassesRepliesOnByTheirType) {
    // The capital letter and the parameter check that the type is reduced to "application/vnd.fdf"
    // before it is compared. The reply must arrive as a file whose owner is "FDF".
    Post(server.Put("/form", {.body = "%FDF-1.2", .type = "Application/vnd.fdf; x=y"}) + "#FDF");
    ASSERT_TRUE(Until([&] { return viewer.files["FDF"] == "%FDF-1.2"; }));
    Post(server.Put("/broken", {.status = "500 Oops"}) + "#FDF");
    ASSERT_TRUE(Until([] { return StatusHas("500"); }));
    Post(server.Put("/receipt", {"%PDF-1.2"}));
    // The first stream is the document from SetUp(), so the reply is the second. The size is
    // checked first because `streams[1]` may not exist yet.
    ASSERT_TRUE(Until(
        [&] { return viewer.streams.size() == 2 && viewer.pushed[viewer.streams[1].id] == "%PDF-1.2"; }));
    Post(server.Put("/thanks", {.body = "<title>T</title><p>Thank <b>you</b>", .type = "text/html"}) +
         "#FDF");
    // A reply in HTML is shown by the browser itself as plain text, without the tags and the
    // title.
    EXPECT_TRUE(Until([] { return TextOf(WindowOfClass("#10")) == "Thank you"; }));

    std::string expected;
    // The paths lack "#FDF", because a fragment is not sent to the server.
    for (const char* path : {"/form", "/broken", "/receipt", "/thanks"})
        expected += path + std::string(" application/x-www-form-urlencoded a=b\n");
    EXPECT_EQ(Posts(), expected);
}

// --- The viewer's end --------------------------------------------------------------------------

std::string RedPage() {
    // One page of 300 by 200 units, covered entirely by a red rectangle. Finding red on the screen
    // thus proves that the page was drawn.
    return TestFile()
        .Add({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
              {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 >>"},
              {3, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 200] /Contents 4 0 R >>"},
              {4, TestStream("", "1 0 0 rg 0 0 300 200 re f")}},
             "/Root 1 0 R")
        .text;
}

using ViewersEnd = BrowserTest;

// The test plays the browser and calls the viewer directly. The order of the calls matters,
// because several of them must be refused until an earlier step is done.
TEST_F(ViewersEnd, OpensAStreamOfUnknownLengthAtItsEndAndLeavesTheFocus) {
    EWHLink* link = nullptr;
    ASSERT_EQ(EWHLinkOpen(nullptr, &link), 0);
    // Closes the link even if an assertion ends the test early. It is declared before the stub and
    // the viewer, so it is destroyed after them.
    const EWHLinkHandle guard(link);
    std::string calls;
    // Takes the viewer's calls without a connection and joins the names of its commands. If
    // "docready" came twice, `calls` would be "docreadydocready" and the comparison would fail.
    EWHBrowserStub noting(
        [&](EWHEvent event, std::string*) { return calls += event.Text(ewh::Key("PRC ")).value_or(""), 0; });
    WinRegisterClass("Page", WinDefWindowProc, 0, 0);
    const HWND window = WinCreateWindow(HWND_DESKTOP, "Page", "", WS_VISIBLE, 0, 0, 500, 400, 0, HWND_TOP, 0);
    const HWND other = WinCreateWindow(HWND_DESKTOP, "Page", "", WS_VISIBLE, 0, 0, 9, 9, 0, HWND_BOTTOM, 0);
    WinSetFocus(other);
    EWHInstance viewer(&noting, [](int32_t) { ADD_FAILURE(); });
    ASSERT_EQ(viewer.Open(link), 0);

    EXPECT_NE(viewer->OpenWindow(window, "UIDocView", {0, 0, 500, 400}), 0);
    EXPECT_EQ(viewer->OpenWindow(window, kEWHExternalView, {0, 0, 500, 400}), 0);
    // A second window is refused while the first one is open.
    EXPECT_NE(viewer->OpenWindow(window, kEWHExternalView, {0, 0, 500, 400}), 0);
    EXPECT_NE(viewer->PushData(1, -1, 0, "early"), 0);
    // The length is right and just the content is wrong, so the viewer has to check more than the
    // size.
    EXPECT_NE(viewer->SetViewDef(std::string(kEWHViewDefSize, '\x7F')), 0);
    EXPECT_NE(viewer->Command("clip", ""), 0);
    EXPECT_EQ(viewer->OpenStream({1, kEWHDocumentOwner, "http://host/a.pdf", kEWHRead}), 0);
    EXPECT_EQ(viewer->PushData(1, -1, 0, RedPage()), 0);
    // There is no view to describe yet, although all bytes have arrived. As the length is unknown,
    // the viewer learns from CloseStream() that the document is complete.
    EXPECT_EQ(viewer->GetViewDef(), "");
    EXPECT_EQ(viewer->CloseStream(1, 0), 0);
    EXPECT_TRUE(Until([&] { return calls == "docready" && Shows(0xFF0000); })) << calls;
    EXPECT_EQ(viewer->GetViewDef().size(), kEWHViewDefSize);
    EXPECT_EQ(WinQueryFocus(), other); // loading must not take the focus
    // Once the user's focus reaches the viewer's window, it must be passed on to the document.
    WinSetFocus(WinQueryWindow(window, QW_TOP));
    EXPECT_TRUE(Until([] { return DocumentHasFocus(); }));
    viewer.Close();
    // Checked before the parent window is destroyed, which would remove the viewer's window
    // anyway.
    EXPECT_FALSE(WindowOfClass("Tessa External Window"));
    WinDestroyWindow(window), WinDestroyWindow(other);
}

// Sends an event in shared memory, as the link does, and returns the answer. `firstWords`
// overwrites the start of the encoded block to damage it. The block can be freed at once, because
// WinSendMsg() returns after the message has been handled.
MRESULT SendBlock(HWND to, HWND from, const EWHEvent& event, const std::string& firstWords = "") {
    const size_t length = EWHEventSize(event), size = EWHBlockSize(length, 0);
    void* block = nullptr;
    EXPECT_EQ(DosAllocSharedMem(&block, nullptr, size), NO_ERROR);
    EWHEncodeEvent(event, EWHEncodeBlock({static_cast<char*>(block), size}, length, 0));
    firstWords.copy(static_cast<char*>(block), size);
    const MRESULT answer = WinSendMsg(to, EWHM_DATA, from, WordOf(block));
    DosFreeMem(block);
    return answer;
}

TEST_F(ViewersEnd, RefusesWhatAThirdProcessForges) {
    Browse({server.Put("/a.pdf", {RedPage()})});
    ASSERT_TRUE(Until([] { return Shows(0xFF0000); }));
    std::vector<HWND> sessions;
    for (HWND window : platform::ChildWindows(HWND_OBJECT))
        if (ClassOf(window) == kEWHSessionClass) sessions.push_back(window);
    const HWND transport = WindowOfClass(kEWHTransportClass);
    const EWHEvent closing = {{{ewh::Key("CLSG"), ""}}}, closed = {{{ewh::Key("CCLS"), "done"}}};
    for (HWND to : sessions) {
        // Tries all pairs of session windows, including a window paired with itself. The answers
        // are combined with "|", so the result is 0 only if both events were refused.
        for (HWND from : sessions) EXPECT_EQ(SendBlock(to, from, closing) | SendBlock(to, from, closed), 0);
        EXPECT_EQ(WinSendMsg(to, EWHM_DISCONNECT, 0, 0) | WinSendMsg(transport, EWHM_CONNECT, to, 0), 0);
        // A posted message gives no answer and is handled later. Whether it did harm shows in the
        // last check of the test.
        WinPostMsg(to, EWHM_DISCONNECT, 0, 0);
    }

    // The viewer accepts events of a third process on that process's own connection, unless the event's block
    // is damaged.
    WinRegisterClass("Forger", WinDefWindowProc, 0, 0);
    const HWND own = WinCreateWindow(HWND_OBJECT, "Forger", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    const auto session = HWND(WinSendMsg(transport, EWHM_CONNECT, own, 0));
    const EWHEvent hello = {{{ewh::Key("NEW "), ""}}};
    EXPECT_EQ(SendBlock(session, own, hello), 1);
    // The same event was accepted just before, so the refusal must come from the overwritten
    // words.
    EXPECT_EQ(SendBlock(session, own, hello, ewh::Words({0, 1 << 30})), 0);
    // Neither an address on the test's own stack nor a null pointer is a shared block.
    EXPECT_EQ(WinSendMsg(session, EWHM_DATA, own, WordOf(&hello)) | WinSendMsg(session, EWHM_DATA, own, 0),
              0);
    WinDestroyWindow(own);
    // The session must end by itself when the window that it was opened for is gone.
    EXPECT_TRUE(Until([&] { return !WinIsWindow(session); }));
    EXPECT_TRUE(Shows(0xFF0000));
}

} // namespace
