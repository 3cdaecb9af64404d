// Tests what happens from a click on a link to the request that the browser gets.
#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/profile/profile.h"
#include "platform/windows/pointer.h"
#include "plugins/web/urlplug/test_links.h"
#include "viewer/menus/toolbar.h"

#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <sys/stat.h>

namespace {

TEST_F(WebLinks, AClickActivatesTheBrowserAndSendsTheAddress) {
    Launch();
    StartBrowser();
    UIDoc* doc = Open(WithLink("/A << /S /URI /URI (http://h/a?b=c) >>"));
    Click(OnPage(doc, 100, 100));
    // The browser gets "-1,0" first and the address in a second request. The exchange empties the
    // list, so that the next part starts afresh.
    EXPECT_EQ(std::exchange(requests, {}), (Texts{"-1,0", R"("http://h/a?b=c","",-1,4,"","","","")"}));

    doc = Open(WithLink("/A << /S /URI /URI (http://h/map) /IsMap true >>"));
    UIPageViewZoomTo(UIDocGetPageView(doc), kZoomFixed, 2 * kFixedOne);
    Idle();
    Click(OnPage(doc, 61, 147));
    // For an action with /IsMap true, the position of the click follows the address: the point
    // 61,147 of the page, shown at double size, is sent as 11,3.
    EXPECT_EQ(Outcome(), "http://h/map?11,3");

    UIToolButtonExecute(UIToolBarGetButtonByName(UIAppGetToolBar(), RTAtomFromString("Netjump:Mosaic")));
    Idle();
    // The button sends the same first request as a click, but no address after it.
    EXPECT_EQ(requests, Texts{"-1,0"});
}

TEST_F(WebLinks, OpenOneAddressForAClickAndNoneWithout) {
    Launch();
    StartBrowser();
    const std::string visit = "<< /S /URI /URI (http://h/) /Next [100 0 R 100 0 R 100 0 R] >>";
    Objects objects = WithLink("/A " + visit, "/OpenAction " + visit);
    objects.push_back({100, "<< /S /URI /URI (http://i/) >>"});
    // The position 2 lies just behind the "<<" of the object's text, so the new entry becomes the
    // first of its dictionary. /AA with /O names an action for the opening of a page.
    objects[4].second.insert(2, "/AA << /O 100 0 R >> ");
    UIDoc* doc = Open(objects);
    // Leaving the page and coming back opens it again, which gives its /O action another chance to
    // run.
    Key("Right");
    Key("Left");
    // Neither the opening of the document nor that of a page may reach the browser, because nobody
    // has clicked yet.
    EXPECT_EQ(Outcome(), "nothing");
    Click(OnPage(doc, 100, 100));
    Idle();
    // An address starts at position 1, behind the opening quote of the request, so "-1,0" is not
    // counted. The result 1 shows that the click opens its own address but none of those under
    // /Next.
    EXPECT_EQ(std::ranges::count_if(requests, [](const std::string& text) { return text.find("http") == 1; }),
              1);
}

TEST_F(WebLinks, QuotesAddNoArguments) {
    Launch();
    StartBrowser();
    // The address and the form data each contain a quote and a comma that would end the argument
    // and begin another one. In the request, the quotes have become %22, while commas and
    // backslashes are unchanged.
    Entry<decltype(NetJumpOpenURL)>(kNetJumpOpenURL)(nullptr, R"(http://h/","C:\OS2\OS2.INI)", R"(a=",b)");
    Idle();
    EXPECT_EQ(requests.at(1), R"("http://h/%22,%22C:\OS2\OS2.INI","",-1,4,"a=%22,b","","","")");
}

TEST_F(WebLinks, AreResolvedAgainstTheBase) {
    Launch();
    StartBrowser();
    UIDoc* doc = Open(WithLink("", "/URI << /Base (http://h/a/b/) >>"));
    // The scheme has the greatest length that NetJumpHasScheme accepts. With one more letter, the
    // text counts as a relative link and is joined to the base, as two of the cases show.
    const std::string longOne = "http://h/" + std::string(10000, 'x'), scheme(29, 's');
    const std::pair<std::string, std::string> cases[] = {
        {"page2.pdf", "http://h/a/b/page2.pdf"},
        {"../c.pdf", "http://h/a/c.pdf"},
        {"/c.pdf", "http://h/c.pdf"},
        {"http://h/a b ", "http://h/a b"},
        {"./d", "http://h/a/b/d"},
        {"../../../../evil/", "http://h/evil/"},
        {"mailto:a@b", "mailto:a@b"},
        {scheme + ":x", scheme + ":x"},
        {scheme + "s:x", "http://h/a/b/" + scheme + "s:x"},
        {"1a:x", "http://h/a/b/1a:x"},
        {longOne, longOne},
        {"http://h/" + std::string(70000, 'x'),
         "The Web browser would not open this link. It may be busy performing other tasks."},
        {"", "There is no URL specified. Please enter a valid URL."},
    };
    // Follow returns either the address that was opened or the text of the message, so successes
    // and failures fit in one table. Surplus ".." steps end at the root of the server.
    for (const auto& [link, outcome] : cases) EXPECT_EQ(Follow(doc, link), outcome);
    // This document has no base, so the link stays relative. The "%s" in it must appear unchanged
    // in the message and not be taken for a format.
    EXPECT_EQ(Follow(Open(WithLink("")), "a%s.pdf"), "Cannot follow this relative link: \"a%s.pdf\"");
}

TEST_F(WebLinks, LeadToNamedDestinationsEvenWithABase) {
    Launch();
    // The name "both" is defined twice: in the dictionary /Dests for the second page, and in the
    // name tree for the first. The name "tree" is only in the name tree.
    UIDoc* doc =
        Open(WithLink("", "/URI << /Base (http://h/) >> /Dests << /both << /D [12 0 R /Fit] >> >> /Names << "
                          "/Dests << /Names [(both) [10 0 R /Fit] (tree) [10 0 R /Fit]] >> >>"));
    // The first link must move from page 0 to page 1, which proves that the dictionary comes
    // before the name tree. The second link leads back to page 0, so neither check can pass by
    // standing still.
    for (const auto& [link, page] : {std::pair{"#both", 1}, {"#nameddest=tree", 0}}) {
        EXPECT_EQ(Follow(doc, link), "nothing");
        EXPECT_EQ(UIPageViewGetPageNum(UIDocGetPageView(doc)), page);
    }
    // The base must not turn a local link into a web address, even if its destination is missing.
    EXPECT_EQ(Follow(doc, "#none"), "Cannot follow this local link: \"none\"");
    Open(WithLink("", "/OpenAction << /S /URI /URI (#none) >>"));
    EXPECT_EQ(Outcome(), "nothing"); // a link that a document opens by itself shows no messages
}

TEST_F(WebLinks, TellWhenThereIsNoBrowser) {
    PlugSupPrefs(kPlugSupGeneral).Write("Application", "s", {"C:\\OS2\\NONE.EXE"});
    Launch();
    StartBrowser("ANOTHER");
    // The address is complete, so it needs no base and can be followed without a document.
    EXPECT_EQ(Follow(nullptr, "http://h/"), "Vellixa could not run the Web browser. File was not found.");
}

// The profile may name a browser that no longer exists, for example in a deleted build folder.
TEST_F(WebLinks, UseTheBrowserBesideTheViewerIfTheInstalledOneIsGone) {
    constexpr char kFile[] = "C:\\OLD\\Netscape.exe";
    PrfWriteProfileString(HINI_USERPROFILE, "Netscape", "2.02", "C:\\OLD");
    const std::filesystem::path link = *platform::HostPath(kFile);
    std::filesystem::create_directory(link.parent_path());
    Launch();
    // The first target does not exist, so the link dangles and the installed browser counts as
    // gone. The second target exists, and the path from the profile is used again.
    for (const auto& [target, expected] :
         {std::pair{"/none/netscape", "Netscape.exe"}, {"/bin/true", kFile}}) {
        // The old link must go first, because create_symlink fails if the name is taken. This
        // removes the link and not its target.
        std::filesystem::remove(link);
        std::filesystem::create_symlink(target, link);
        EXPECT_STREQ(Entry<decltype(NetJumpGetApplication)>(kNetJumpGetApplication)(false), expected);
    }
    // A null key deletes all entries of this application, so that later tests do not find the
    // browser in the profile.
    PrfWriteProfileString(HINI_USERPROFILE, "Netscape", nullptr, nullptr);
}

TEST_F(WebLinks, GoToPreHandlersFirstAndSurviveTheirErrors) {
    Launch();
    StartBrowser();
    // The procedures below are lambdas without captures, as function pointers require, so they can
    // reach this string only because it is static.
    static std::string offers;
    static const NetJumpDriverProcs ordinary = {},
                                    preHandler = {.type = kNetJumpPreHandler,
                                                  .openURL = [](RTWord name, UIDoc*, const char*url,
                                                                const char*) -> RTBool {
                                                      offers += char(name);
                                                      if (std::string_view(url) == "http://fails/")
                                                          Raise(kErrorBadParameter);
                                                      return std::string_view(url).ends_with(char(name));
                                                  }};
    const auto add = Entry<decltype(NetJumpRegisterDriver)>(kNetJumpRegisterDriver);
    // The name is already taken for an ordinary driver, but the next line shows that a handler of
    // the other type may share it.
    EXPECT_FALSE(add("Standard", 0, &ordinary));
    EXPECT_TRUE(add("Standard", 'a', &preHandler));
    EXPECT_TRUE(add("Other", 'b', &preHandler));
    EXPECT_FALSE(RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion + 1));

    UIDoc* doc = Open(WithLink("/A << /S /URI /URI (http://fails/) >>"));
    Click(OnPage(doc, 100, 100));
    Outcome();
    EXPECT_EQ(Follow(doc, "http://h/a"), "nothing");
    // Both handlers decline this address, so it goes on to the browser.
    EXPECT_EQ(Follow(doc, "http://h/c"), "http://h/c");
    EXPECT_EQ(offers, "bbaba");
}

TEST_F(WebLinks, GoToADriverUntilItKnowsThatItIsReplaced) {
    Launch();
    static std::string opened;
    static const NetJumpDriverProcs procs = {
        .openURL = [](RTWord, UIDoc*, const char* url, const char*) -> RTBool { return opened = url, true; },
        .activate =
            [](RTWord, RTBool on) {
                // A driver that is being switched off opens one last address. The test passes only
                // if this call still arrives at its own openURL and not at that of its successor.
                if (!on) Entry<decltype(NetJumpOpenURL)>(kNetJumpOpenURL)(nullptr, "http://bye/", nullptr);
            }};
    Entry<decltype(NetJumpRegisterDriver)>(kNetJumpRegisterDriver)("Another", 0, &procs);
    Menu("Netjump:Prefs");
    WinSetFocus(WinWindowFromID(Dialog(), 1107));
    Key("Up");
    Key("Enter");
    UIAppWillQuitBROADCAST();
    EXPECT_EQ(opened, "http://bye/");
}

TEST_F(WebLinks, ShowWhereTheyLeadUnderThePointer) {
    Launch();
    // The code page lacks this letter, so the function returns an alias for it.
    const std::string alias = platform::TextShownAs("ж");
    // This link uses /Action and /Subtype in place of /A and /S and must work all the same. The
    // string contains an escaped line feed, which the status line shows as %0a.
    UIDoc* doc = Open(WithLink("/Action << /Subtype /URI /URI (http://h/a\\nb" + alias + ") >>"));
    const auto statusLine = [] {
        const POINTL bottom = {500, 10};
        // With false, only direct children of the desktop are searched. The point lies near the
        // lower edge, since y counts from the bottom, and belongs to the frame unless a status
        // line covers it.
        const HWND window = WinWindowFromPoint(HWND_DESKTOP, &bottom, false);
        return window == Frame() ? "hidden" : platform::ShownUtf8(TextOf(window));
    };
    Move(OnPage(doc, 20, 100));
    // The shape away from the link is kept for comparison with the one above it.
    const HPOINTER hand = WinQueryPointer();
    Move(OnPage(doc, 100, 100));
    EXPECT_EQ(statusLine(), "http://h/a%0ab" + alias);
    EXPECT_NE(WinQueryPointer(), hand);
    Move(OnPage(doc, 20, 100));
    EXPECT_EQ(statusLine(), "hidden");
    Move(OnPage(doc, 100, 100));
    // The address must also vanish if the page moves away under a pointer that stays where it is.
    Key("End");
    EXPECT_EQ(statusLine(), "hidden");
}

// Tests the whole way of a web link, with all plug-ins and the viewer's own browser, to a script in place of
// xdg-open.
TEST_F(WebLinks, ReachTheHostsBrowserWithoutAnySetting) {
    const std::string pipe = folder + "/opened";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Opening the pipe for reading and writing does not wait for a writer on Linux, and the script
    // in turn finds a reader.
    pollfd opened = {open(pipe.c_str(), O_RDWR | O_CLOEXEC), POLLIN};
    chmod(Write("xdg-open", "#!/bin/sh\nprintf '%s|%s' $# \"$1\" > " + pipe).c_str(), 0700);
    // The folder goes in front, so that the script is found before a real xdg-open.
    setenv("PATH", (folder + ":" + getenv("PATH")).c_str(), 1);
    unsetenv("VELLIXA_PLUG_INS");

    const std::string file =
        Write("a.pdf", FileText(Pages({""}, "",
                                      "/Annots [<< /Subtype /Link /Rect [0 0 200 200] "
                                      "/A << /S /URI /URI (https://h/a b;$x&y=\"z) >> >>]")));
    const auto run = RunProgram({"/s", file}, "idle\nclick 1 512 384\nidle\nquit\n");
    ASSERT_EQ(run.exitCode, 0) << run.output;
    char text[100] = "";
    // The viewer has already quit, but the script may still be running, so this waits up to 60
    // seconds for its output.
    ASSERT_EQ(poll(&opened, 1, 60000), 1);
    ASSERT_GT(read(opened.fd, text, sizeof text - 1), 0);
    // The script writes the number of its arguments first. A single one shows that no shell has
    // split the address at ";" or "&", and "$x" was not expanded either. The blank and the quote
    // arrive escaped.
    EXPECT_STREQ(text, "1|https://h/a%20b;$x&y=%22z");
    close(opened.fd);
}

} // namespace
