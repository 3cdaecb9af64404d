// Tests forms that are filled in and submitted in the browser.
#include "companions/browser/test_browser.h"

#include "objects/test_file.h"
#include "platform/profile/profile.h"
#include "plugins/forms/base/names.h"

namespace {

// The two faces of the check box "lamp" in Form. Green on the screen means that its value is /Yes,
// red that it is /Off.
constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00;
// Two ways to submit a form. If the address ends with "#FDF", a reply with form data goes to the submitted
// document.
const std::string kAsFDF = "/F (script#FDF)", kURLEncoded = "/F (script) /Flags 4";

// Makes a form with a text field, a button that submits the form as `submission` says, and a check box that
// is red when off and green when on.
std::string Form(const std::string& submission, const std::string& catalog = "",
                 const std::string& name = "") {
    // Fills the whole check box with one color, so that a test can read its state from the screen.
    const auto face = [](const std::string& color) {
        return TestStream("/BBox [0 0 300 60]", color + " rg 0 0 300 60 re f");
    };
    // From top to bottom, the page has the text field, the button and the check box. In the tests,
    // a click at 50, 50 hits the button and one at 50, 64 the check box. `catalog` and `name` are
    // inserted as they are into the dictionaries of the catalog and the text field.
    return TestFile()
        .Add({{1, "<< /Type /Catalog /Pages 2 0 R " + catalog + " /" + std::string(forms::kFormKey) +
                      " << /Fields [4 0 R 5 0 R 6 0 R] /DA (/Helv 10 Tf 0 g) >> >>"},
              {2, "<< /Type /Pages /Count 1 /Kids [3 0 R] >>"},
              {3, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 200] /Annots [4 0 R 5 0 R 6 0 R] >>"},
              {4, "<< /Subtype /Widget /Rect [0 170 300 200] /T (name) /FT /Tx " + name + " >>"},
              {5, "<< /Subtype /Widget /Rect [0 62 300 168] /T (go) /FT /Btn /Ff 65536 "
                  "/A << /S /SubmitForm " +
                      submission + " >> >>"},
              {6, "<< /Subtype /Widget /Rect [0 0 300 60] /T (lamp) /FT /Btn /AS /Off "
                  "/AP << /N << /Off 7 0 R /Yes 8 0 R >> >> >>"},
              {7, face("1 0 0")},
              {8, face("0 1 0")}},
             "/Root 1 0 R")
        .text;
}

// Makes form data that turns the check box on, because /Yes is the name of its green face.
// `entries` goes into the FDF dictionary, for example /F with the address of the form to fill.
TestServer::Resource LampOn(const std::string& entries = "") {
    return {"%FDF-1.2\n1 0 obj\n<< /FDF << /Fields [<< /T (lamp) /V /Yes >>] " + entries +
                " >> >>\nendobj\ntrailer\n<< /Root 1 0 R >>\n%%EOF\n",
            "application/vnd.fdf"};
}

// The steps that the tests share. What happens in the browser takes time, so a test waits with
// Until for a visible state before it sends the next key or click.
class WebForm : public BrowserTest {
protected:
    // Waits for the focus before typing, since earlier keys would miss the field. A failed ASSERT
    // leaves only this function, so callers wrap it in ASSERT_NO_FATAL_FAILURE.
    void FillIn(const std::string& submission) {
        Browse({server.Put("/form.pdf", {Form(submission)})});
        ASSERT_TRUE(Until([] { return Shows(kRed) && Typed() == ""; }));
        Play({"text Ann & Bo"});
        ASSERT_TRUE(Until([] { return Typed() == "Ann & Bo"; }));
    }
    // Class "#6" is the entry field of the Presentation Manager. No value means that no such field
    // of the document has the focus, while an empty string means that an empty field has it.
    static std::optional<std::string> Typed() {
        const HWND focus = WinQueryFocus();
        return DocumentHasFocus() && ClassOf(focus) == "#6" ? std::optional(TextOf(focus)) : std::nullopt;
    }
    // Returns the text of a field that already has an entry. Such a field does not get the focus by itself,
    // but by Tab.
    static std::optional<std::string> Entered() {
        // Inside Until this runs again and again, so Tab is repeated until an entry field has the
        // focus.
        if (!Typed()) Play({"key Tab"});
        return Typed();
    }

    static std::vector<HWND> Pages() { // the frames of all browser windows, the topmost first
        std::vector<HWND> frames;
        for (HWND window : platform::ChildWindows(HWND_DESKTOP))
            if (TextOf(window).starts_with("Web Browser - ")) frames.push_back(window);
        return frames;
    }

    void OpenInViewer(const TestServer::Resource& data) {
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before the viewer starts. Each call overwrites the file of the one before.
        std::ofstream(*platform::HostPath("C:\\DATA.FDF")) << data.body;
        Run("vellixa", {"/s", "C:\\DATA.FDF"}, EXEC_ASYNC);
    }

    void CloseAllBrowsers() {
        for (const auto& [name, message] :
             {std::pair{"BrowserPage", WM_CLOSE}, {kEWHTransportClass, WM_QUIT}}) {
            // WindowOfClass returns one window, so each attempt posts to one that is still there
            // until none is left. The pages are closed before the transport window is told to
            // quit.
            EXPECT_TRUE(Until([&] {
                const HWND window = WindowOfClass(name);
                if (window) WinPostMsg(window, message, 0, 0);
                return !window && !WindowOfClass("Tessa External Window");
            }));
        }
    }

    // The server also records the requests that fetch forms and pages. These are left out here.
    std::vector<TestServer::Request> Posts() {
        std::vector<TestServer::Request> requests = server.Requests();
        std::erase_if(requests, [](const auto& request) { return request.method != "POST"; });
        return requests;
    }

    // Clicks the button and waits for a POST that was not there before the click. If none comes,
    // the result is an empty request, which fails the caller's comparison.
    TestServer::Request Submit() {
        const size_t before = Posts().size();
        Click(1, WindowOfClass("BrowserObject"), 50, 50);
        return Until([&] { return Posts().size() > before; }) ? Posts().back() : TestServer::Request{};
    }
};

TEST_F(WebForm, IsPostedAsFDFAndTakesTheReply) {
    server.Put("/script", LampOn());
    ASSERT_NO_FATAL_FAILURE(FillIn(kAsFDF));
    const TestServer::Request post = Submit();
    EXPECT_EQ(post.path + " " + post.type, "/script application/vnd.fdf");
    EXPECT_TRUE(post.body.starts_with("%FDF-") && post.body.find("(Ann & Bo)") != post.body.npos)
        << post.body;
    // The reply sets only the check box, so green shows that it has reached the form that was
    // submitted.
    EXPECT_TRUE(Until([] { return Shows(kGreen); }));
}

TEST_F(WebForm, KeepsItsEntriesWhileTheReplyIsShown) {
    // The server never ends the reply. The browser shows its beginning.
    server.Put(
        "/script",
        {.body = std::string(1 << 20, 'x'), .type = "text/plain", .tellsLength = false, .stallsAt = 300'000});
    ASSERT_NO_FATAL_FAILURE(FillIn(kURLEncoded));
    const TestServer::Request post = Submit();
    // In this encoding a space becomes "+" and "&" becomes "%26". A bare "&" would begin a new
    // field.
    EXPECT_EQ(post.type + " " + post.body, "application/x-www-form-urlencoded name=Ann+%26+Bo&lamp=Off");
    // The status alone could still be that of the form's page, so this also waits until the form's
    // window is gone.
    ASSERT_TRUE(Until([] { return !WindowOfClass("Tessa External Window") && StatusHas("Done"); }));
    Play({"key Alt+Left"});
    ASSERT_TRUE(Until([] { return Shows(kRed) && Entered() == "Ann & Bo"; }));
    // The second submission must equal the first, so the check box must have come back as well as
    // the text.
    EXPECT_EQ(Submit().body, post.body);
}

TEST_F(WebForm, ADoubleClickSubmitsItOnce) {
    // The reply stalls before its first byte, so the form stays on the screen and can be clicked
    // again.
    server.Put("/script", {.body = "Thank you", .type = "text/plain", .stallsAt = 0});
    ASSERT_NO_FATAL_FAILURE(FillIn(kURLEncoded));
    Submit();
    // The same data is already on its way, so this click must send nothing.
    Click(1, WindowOfClass("BrowserObject"), 50, 50);
    Click(1, WindowOfClass("BrowserObject"), 50, 64);
    // The click on the check box has changed the form's data, so the form may be submitted again.
    ASSERT_TRUE(Until([] { return Shows(kGreen); }));
    Submit();
    // The button was clicked three times, but the second click must not count.
    EXPECT_EQ(Posts().size(), 2u);
}

TEST_F(WebForm, IsSentOnceIfTheServerClosesTheConnectionTooEarly) {
    // The first reply has an empty status. The second breaks off after 5 of the 9 bytes of its
    // text.
    const TestServer::Resource replies[] = {{.status = ""},
                                            {.body = "Thank you", .type = "text/plain", .endsAt = 5}};
    // Status 307 keeps the method, so the form is posted again to /moved. The connections are kept
    // open because a client may repeat a request when a reused connection is closed, which would
    // submit the form twice.
    server.Put(
        "/script",
        {.status = "307 Temporary Redirect", .headers = "Location: /moved\r\n", .keepsConnection = true});
    Browse({server.Put("/form.pdf", {.body = Form(kURLEncoded), .keepsConnection = true})});
    ASSERT_TRUE(Until([] { return Shows(kRed) && Typed() == ""; }));
    for (size_t sent = 0; const TestServer::Resource& reply : replies) {
        server.Put("/moved", reply);
        Submit();
        EXPECT_TRUE(Until([] { return IsAsking("Web Browser"); }));
        EXPECT_TRUE(StatusHas("may not have been submitted"));
        // The total is 2 after the first round and 4 after the second. One repeated request would
        // make it 3 or 5.
        EXPECT_EQ(Posts().size(), sent += 2); // once to each address
        Play({"key Enter"});
    }
}

// Returning to a form must not restore a value that the user has deleted, not even in a required field.
TEST_F(WebForm, LeavesEmptyWhatWasDeleted) {
    server.Put("/script", {"Thank you", "text/plain"});
    // The form submits only "lamp", so the submitted data says nothing about "name". The field
    // starts with the value "Old", which would reappear if the deletion were not remembered.
    Browse({server.Put("/form.pdf", {Form(kURLEncoded + " /Fields [(lamp)]", "", "/V (Old) /Ff 2")})});
    ASSERT_TRUE(Until([] { return Shows(kRed) && Entered() == "Old"; }));
    Play({"key Backspace"});
    ASSERT_TRUE(Until([] { return Typed() == ""; }));
    Submit();
    ASSERT_TRUE(Until([] { return !WindowOfClass("Tessa External Window") && StatusHas("Done"); }));
    Play({"key Alt+Left"});
    // An empty field gets the focus by itself, so no Tab is needed. The wait accepts any text, so
    // that a restored value is reported by the next line and not as a timeout.
    ASSERT_TRUE(Until([] { return Shows(kRed) && Typed(); }));
    EXPECT_EQ(*Typed(), "");
}

TEST_F(WebForm, KeepsItsEntriesIfALinkToItsPageIsClickedAgain) {
    server.Put("/form.pdf", {Form(kURLEncoded)});
    // The link covers the whole page, so a click in the middle of the window hits it.
    const std::string link =
        "<< /Subtype /Link /Rect [0 0 300 200] /A << /S /GoToR /F (form.pdf) /D [0 /Fit] >> >>";
    Browse({server.Put("/a.pdf", {TestFile()
                                      .Add({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                                            {2, "<< /Type /Pages /Count 1 /Kids [3 0 R] >>"},
                                            {3, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 200] "
                                                "/Annots [" +
                                                    link + "] >>"}},
                                           "/Root 1 0 R")
                                      .text})});
    // The page with the link has no check box, so the absence of red tells it from the form.
    const auto showsLink = [] { return DocumentHasFocus() && !Shows(kRed) && StatusHas("Done"); };
    ASSERT_TRUE(Until(showsLink));
    Click(1, WindowOfClass("BrowserObject"), 50, 50);
    ASSERT_TRUE(Until([] { return Shows(kRed) && Typed() == ""; }));
    Play({"text Ann"});
    ASSERT_TRUE(Until([] { return Typed() == "Ann"; }));
    Play({"key Alt+Left"});
    ASSERT_TRUE(Until(showsLink));
    Click(1, WindowOfClass("BrowserObject"), 50, 50);
    // The link opens the form anew instead of going back to it, but in the same window, so the
    // entry must be there.
    EXPECT_TRUE(Until([] { return Shows(kRed) && Entered() == "Ann"; }));
}

// The second window may be used by another person, who must not see the entries made in the first.
TEST_F(WebForm, KeepsItsEntriesForItsOwnWindow) {
    server.Put("/script", {"Thank you", "text/plain"});
    const std::string form = server.Put("/form.pdf", {Form(kURLEncoded)});
    // The same address twice opens two windows with the same form.
    Browse({form, form});
    ASSERT_TRUE(Until([] { return Pages().size() == 2 && Typed() == ""; }));
    // The topmost window comes first in the list, so the last one is the window that was opened
    // first. The text typed below goes to the second.
    const HWND first = Pages().back(), second = Pages().front();
    Play({"text Ann"});
    ASSERT_TRUE(Until([] { return Typed() == "Ann"; }));
    Play({"key Tab"});
    Submit();
    ASSERT_TRUE(Until([] { return StatusHas("Done") && !Typed(); }));
    WinSetActiveWindow(first);
    // Loading the form again in the first window is the moment at which an entry of the second
    // could slip in.
    Play({"key F5"});
    EXPECT_TRUE(Until([] { return Typed() == ""; }));
    WinSetActiveWindow(second);
    Play({"key Alt+Left"});
    EXPECT_TRUE(Until([] { return Entered() == "Ann"; }));
}

// A form must not be submitted to an e-mail address. The user's mail program would open an empty letter.
TEST_F(WebForm, IsNotSentByMail) {
    ASSERT_NO_FATAL_FAILURE(FillIn("/F << /FS /URL /F (mailto:office@example.org) >>"));
    // Submit is not used here because it would wait for a POST that must not come.
    Click(1, WindowOfClass("BrowserObject"), 50, 50);
    ASSERT_TRUE(Until([] { return IsAsking("Vellixa"); }));
    Play({"key Alt+s"});
    // The refusal can appear as a message of the browser or in the status line. Either one ends
    // the wait.
    EXPECT_TRUE(Until([] { return IsAsking("Web Browser") || StatusHas("in your web browser"); }));
    EXPECT_TRUE(StatusHas("not sent"));
    Play({"key Enter"});
}

TEST_F(WebForm, IsNotSentWithoutAClickNorToAnotherServerWithoutAQuestion) {
    std::string elsewhere = server.Put("/script", {"Thank you", "text/plain"});
    // Both names lead to the same test server and are 9 characters long, but for the browser
    // "localhost" is another server.
    elsewhere.replace(elsewhere.find("127.0.0.1"), 9, "localhost");
    const std::string submission = "/F (" + elsewhere + ") /Flags 4";
    // When the form opens, its action tries to import a file and to submit to the form's own
    // server. No question about another server would stop that, so the check for 0 requests below
    // shows that opening alone sends nothing.
    Browse({server.Put("/form.pdf", {Form(submission, "/OpenAction << /S /ImportData /F (private.fdf) "
                                                      "/Next << /S /SubmitForm " +
                                                          kURLEncoded + " >> >>")})});
    ASSERT_TRUE(Until([] { return Shows(kRed) && Typed() == ""; }));
    Play({"text Ann"});
    ASSERT_TRUE(Until([] { return Typed() == "Ann"; }));
    const auto isAsked = [] {
        return FindWindow(WinQueryActiveWindow(), [](HWND window) {
                   return TextOf(window).find("\"localhost") != std::string::npos;
               }) != 0;
    };
    // Enter takes the default answer, which must not send the form. The second round confirms this
    // with its count of 0 before Alt+S agrees.
    for (const char* answer : {"key Enter", "key Alt+s"}) {
        EXPECT_EQ(Posts().size(), 0u);
        ASSERT_TRUE(Until(DocumentHasFocus)); // clicks have no effect while the question is open
        Click(1, WindowOfClass("BrowserObject"), 50, 50);
        ASSERT_TRUE(Until(isAsked));
        Play({answer});
        ASSERT_TRUE(Until([&] { return !isAsked(); }));
    }
    ASSERT_TRUE(Until([&] { return Posts().size() == 1; }));
    EXPECT_EQ(Posts()[0].body, "name=Ann&lamp=Off");
}

// Only the server's name differs, so a redirection leads to another server.
TEST_F(WebForm, ARedirectionSendsItOnOnlyWithinItsServer) {
    const std::string taker = server.Put("/taker", {"Thank you", "text/plain"});
    std::string elsewhere = taker;
    elsewhere.replace(elsewhere.find("127.0.0.1"), 9, "localhost");
    ASSERT_NO_FATAL_FAILURE(FillIn(kURLEncoded));
    // The other server comes first. There the last POST must still be the one to /script, and a
    // message must appear. Within the same server the form goes on to /taker without a message.
    for (const std::string& target : {elsewhere, taker}) {
        server.Put("/script",
                   {.status = "307 Temporary Redirect", .headers = "Location: " + target + "\r\n"});
        Submit();
        EXPECT_TRUE(Until([&] { return StatusHas(target == taker ? "Done" : "another server"); }));
        EXPECT_EQ(Posts().back().path, target == taker ? "/taker" : "/script");
        if (target == taker) continue;
        EXPECT_TRUE(Until([] { return IsAsking("Web Browser"); }));
        Play({"key Enter"});
    }
}

TEST_F(WebForm, AReplyFillsTheFormThatItNames) {
    server.Put("/next.pdf", {Form(kURLEncoded)});
    // The name in the reply is relative, so the form is taken from the same server.
    server.Put("/script", LampOn("/F (next.pdf)"));
    ASSERT_NO_FATAL_FAILURE(FillIn(kAsFDF));
    Submit();
    // The empty field shows that this is the new form, since the first one contains "Ann & Bo".
    ASSERT_TRUE(Until([] { return Shows(kGreen) && Typed() == ""; }));
    server.Put("/script", {"Thank you", "text/plain"});
    // The field "name" of the new form has no value and is left out. The check box has the value
    // from the reply.
    EXPECT_EQ(Submit().body, "lamp=Yes");
}

TEST_F(WebForm, AReplyOpensAFormOfAnotherServerOnlyIfTheUserAgrees) {
    std::string next = server.Put("/next.pdf", {Form(kURLEncoded)});
    next.replace(next.find("127.0.0.1"), 9, "localhost");
    server.Put("/script", LampOn("/F (" + next + ")"));
    ASSERT_NO_FATAL_FAILURE(FillIn(kAsFDF));
    const auto isAsked = [] {
        return FindWindow(WinQueryActiveWindow(), [](HWND window) {
                   return TextOf(window).find("localhost") != std::string::npos;
               }) != 0;
    };
    for (const char* answer : {"key n", "key y"}) {
        Submit();
        ASSERT_TRUE(Until(isAsked));
        // While the question is open, the data must not have been applied to the form that is
        // showing.
        EXPECT_TRUE(Shows(kRed));
        Play({answer});
        ASSERT_TRUE(Until([&] { return !isAsked(); }));
    }
    EXPECT_TRUE(Until([] { return Shows(kGreen); }));
    const auto isForNext = [](const auto& request) { return request.path == "/next.pdf"; };
    const std::vector<TestServer::Request> requests = server.Requests();
    // Requests under both names of the server are counted together. A second one would mean that
    // the form was also fetched without the user's consent.
    EXPECT_EQ(std::ranges::count_if(requests, isForNext), 1);
}

TEST_F(WebForm, AnOpenedFileFillsItsFormFromTheWeb) {
    // The data is opened from a local file, so it names its form by the full address.
    OpenInViewer(LampOn("/F (" + server.Put("/form.pdf", {Form(kAsFDF)}) + ")"));
    ASSERT_TRUE(Until([] { return Shows(kGreen); }));
    WinPostMsg(WindowOfClass("BrowserPage"), WM_CLOSE, 0, 0);
    EXPECT_TRUE(Until([] { return !Viewer(); })); // a viewer without a window could not be closed by the user
}

TEST_F(WebForm, FilesThatAreOpenedTogetherFillAWindowEach) {
    const std::string forms[] = {server.Put("/form.pdf", {Form(kURLEncoded)}),
                                 server.Put("/other.pdf", {Form(kURLEncoded)})};
    std::vector<std::string> files = {"/s"};
    // Ann and Bo share a form and Cy has another. Files for the same form must still get separate
    // windows with their own values.
    for (const auto& [name, form] : {std::pair{"Ann", forms[0]}, {"Bo", forms[0]}, {"Cy", forms[1]}}) {
        TestServer::Resource data = LampOn("/F (" + form + ")");
        // Puts the field "name" before "lamp", so that the data fills both fields of the form.
        data.body.insert(data.body.find("<< /T"), "<< /T (name) /V (" + std::string(name) + ") >> ");
        files.push_back("C:\\" + std::string(name) + ".FDF");
        std::ofstream(*platform::HostPath(files.back())) << data.body;
    }
    Run("vellixa", files, EXEC_ASYNC);
    // A window that is still loading can come to the front, and would get a click that is for another one.
    const auto isDone = [](HWND page) {
        return FindWindow(page, [](HWND window) { return TextOf(window).find("Done") != std::string::npos; });
    };
    ASSERT_TRUE(Until([&] { return Pages().size() == 3 && std::ranges::all_of(Pages(), isDone); }));
    server.Put("/script", {"Thank you", "text/plain"});
    // The order in which the windows come to the front is not fixed, so the bodies are compared
    // without regard to order.
    std::multiset<std::string> sent;
    // Inside the loop, `left` is 2, 1 and 0, which is the number of windows that remain after the
    // front one is closed.
    for (size_t left = 3; left-- > 0;) {
        ASSERT_TRUE(Until([] { return StatusHas("Done") && Shows(kGreen); }));
        sent.insert(Submit().body);
        // The form loses the focus when the reply replaces it. A key would be lost at that moment.
        ASSERT_TRUE(Until([] { return TextOf(Pages()[0]).ends_with("/script") && StatusHas("Done"); }));
        Play({"key Alt+F4"});
        ASSERT_TRUE(Until([&] { return Pages().size() == left; }));
    }
    EXPECT_EQ(sent,
              (std::multiset<std::string>{"name=Ann&lamp=Yes", "name=Bo&lamp=Yes", "name=Cy&lamp=Yes"}));
    CloseAllBrowsers();
}

TEST_F(WebForm, DataFollowsARedirectionIfTheUserAgrees) {
    server.Put("/form.pdf", {Form(kAsFDF)});
    // The data names /moved, but the form comes from /form.pdf. The user must be asked before the
    // data follows.
    const std::string url =
        server.Put("/moved", {.status = "302 Found", .headers = "Location: /form.pdf\r\n"});
    for (const char* answer : {"key n", "key y"}) {
        OpenInViewer(LampOn("/F (" + url + ")"));
        ASSERT_TRUE(Until([] {
            const HWND box = WinQueryActiveWindow();
            // The title of the box does not matter here. The question is recognized by the end of
            // its text.
            return IsAsking(TextOf(box)) &&
                   FindWindow(box, [](HWND window) { return TextOf(window).ends_with("anyway?"); });
        }));
        EXPECT_FALSE(Shows(kGreen));
        Play({answer});
        // After "n" the form must still open, but without the data, so its check box stays red.
        EXPECT_TRUE(Until([=] { return Shows(answer == std::string_view("key y") ? kGreen : kRed); }));
        CloseAllBrowsers();
    }
}

// The reply goes to the helper program, a second viewer, which must show the form. Its registered path is
// wrong, as if the suite had been moved since.
TEST_F(WebForm, AReplyThatIsNotForTheDocumentOpensItsForm) {
    const HINI profile = PrfOpenProfile("C:\\NETSCAPE\\netscape.ini");
    PrfWriteProfileString(profile, "Viewers", "application/vnd.fdf", "C:\\OLD\\novapage.exe");
    PrfCloseProfile(profile);
    server.Put("/script", LampOn("/F (" + server.Put("/next.pdf", {Form(kAsFDF)}) + ")"));
    // This form is submitted to an address without "#FDF", so the reply is not for the document
    // and goes to the helper program for its type.
    ASSERT_NO_FATAL_FAILURE(FillIn(kURLEncoded));
    Submit();
    EXPECT_TRUE(Until([] { return Shows(kGreen); }));
    CloseAllBrowsers();
}

TEST_F(WebForm, DataOfAServerOpensNoLocalFormWithoutTheUser) {
    std::ofstream(*platform::HostPath("C:\\OWN.PDF")) << Form(kAsFDF);
    // In a PDF file name, /C/OWN.PDF stands for C:\OWN.PDF.
    Browse({server.Put("/data.fdf", LampOn("/F (/C/OWN.PDF)"))});
    // Green also ends the wait, so a form that was filled without a question fails at the next
    // line and not by a timeout.
    ASSERT_TRUE(Until([] { return IsAsking("Vellixa Forms") || Shows(kGreen); }));
    EXPECT_FALSE(Shows(kGreen));
    PID viewer = 0;
    // The question belongs to the viewer's process, which is ended without an answer.
    WinQueryWindowProcess(WinQueryActiveWindow(), &viewer, nullptr);
    Kill(viewer);
}

// If the data is from another server, only the values of the fields are used.
TEST_F(WebForm, TheAddressCanNameDataForIt) {
    TestServer::Resource data = LampOn();
    data.body.insert(data.body.find("/V /Yes"), "/SetF 2 "); // would hide the check box if it were used
    std::string elsewhere = server.Put("/data.fdf", data);
    elsewhere.replace(elsewhere.find("127.0.0.1"), 9, "localhost");
    Browse({server.Put("/form.pdf", {Form(kAsFDF)}) + "#FDF=" + elsewhere});
    EXPECT_TRUE(Until([] { return Shows(kGreen); }));
}

TEST_F(WebForm, ReturnsWithItsEntriesThoughTheAddressNamesData) {
    server.Put("/script", {"Thank you", "text/plain"});
    // The flag /Ff 4 keeps "name" out of submissions. The data named in the address turns the
    // check box on as soon as the form opens.
    Browse({server.Put("/form.pdf", {Form(kURLEncoded, "", "/Ff 4")}) +
            "#FDF=" + server.Put("/data.fdf", LampOn())});
    ASSERT_TRUE(Until([] { return Shows(kGreen) && Typed() == ""; }));
    Play({"text Ann"});
    ASSERT_TRUE(Until([] { return Typed() == "Ann"; }));
    // The user turns the check box off again, against the data. This choice must survive the
    // return to the form.
    Click(1, WindowOfClass("BrowserObject"), 50, 64);
    ASSERT_TRUE(Until([] { return Shows(kRed); }));
    Submit();
    ASSERT_TRUE(Until([] { return !WindowOfClass("Tessa External Window") && StatusHas("Done"); }));
    // Counts the requests for the data when it is called, and returns a test for a later one.
    // Without it, a red check box could be seen before the data has arrived, and the test would
    // pass too early.
    const auto hasDataAgain = [this] {
        const auto isForData = [](const auto& request) { return request.path == "/data.fdf"; };
        return [=, this, before = std::ranges::count_if(server.Requests(), isForData)] {
            return std::ranges::count_if(server.Requests(), isForData) > before && StatusHas("Done");
        };
    };
    // The count must be taken before the key is pressed, or the new request could already be
    // included.
    auto isBack = hasDataAgain();
    Play({"key Alt+Left"});
    ASSERT_TRUE(
        // The field "name" is never submitted, but its entry must come back too.
        Until([&] { return isBack() && Shows(kRed) && Entered() == "Ann"; }));
    EXPECT_EQ(Submit().body, "lamp=Off");
    ASSERT_TRUE(Until([] { return !WindowOfClass("Tessa External Window") && StatusHas("Done"); }));
    Play({"key Alt+Left"});
    ASSERT_TRUE(Until([] { return Shows(kRed); }));
    // Unlike going back, loading the page again drops the entries, so the data turns the check box
    // on once more.
    Play({"key F5"});
    EXPECT_TRUE(Until([] { return Shows(kGreen); }));
}

// Form data from the form's own server may also change the appearance of fields.
TEST_F(WebForm, TheDataOfItsServerCanChangeItsLook) {
    TestServer::Resource data = LampOn("/F (" + server.Put("/form.pdf", {Form(kURLEncoded)}) + ")");
    // Gives the check box a new face for /Yes, which is object 2 of the data, a blue rectangle.
    data.body.insert(data.body.find("/V /Yes"), "/AP << /N << /Yes 2 0 R >> >> ");
    data.body.insert(data.body.find("trailer"),
                     "2 0 obj " +
                         TestStream("/Subtype /Form /BBox [0 0 300 60]", "0 0 1 rg 0 0 300 60 re f") +
                         " endobj\n");
    Browse({server.Put("/data.fdf", data)});
    // Blue can come only from the data, since the form's own faces are red and green.
    EXPECT_TRUE(Until([] { return Shows(0x0000FF); }));
    CloseAllBrowsers();
}

} // namespace
