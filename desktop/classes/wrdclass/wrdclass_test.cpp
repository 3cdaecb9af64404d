// Tests word-processor documents in the real desktop, with a small program instead of the word processor.
#include "desktop/classes/wrdclass/docinfo/test_documents.h"
#include "platform/control/files/files.h"
#include "platform/desktop/test_desktop.h"
#include "platform/profile/profile.h"
#include "platform/spooler/spooler.h"

#include <algorithm>

using namespace wrdclass::test;

namespace {

// Runs each test in a desktop with a small program in place of the word processor. That program
// logs one line when it starts and one for each document it opens, so the tests wait for a number
// of lines instead of a fixed time.
class Documents : public DesktopFixture {
protected:
    void SetUp() override {
        Write("TEXTORA\\memo1.txd", "memo");
        Write("TEXTORA\\TRAVEL2.txd", "travel");
        std::filesystem::create_symlink(PROGRAMS "/textora", Host("TEXTORA\\textora.exe"));
        PrfWriteProfileString(HINI_USERPROFILE, "Textora", "INIPath", "C:\\TEXTORA\\");
        const HINI own = PrfOpenProfile("C:\\TEXTORA\\txdocusr.ini");
        PrfWriteProfileString(own, "TextoraUser", "Install Directory", "C:\\TEXTORA");
        // This is why the identifiers in the tests end in EN, as in <Textora97OS2EN>.
        PrfWriteProfileString(own, "TextoraUser", "Language", "EN");
        PrfCloseProfile(own);
        Start("TZ=UTC");
    }

    static HOBJECT Put(const std::string& name, const std::string& bytes = "") {
        Write("Desktop\\" + name, bytes);
        return WinQueryObject(("C:\\Desktop\\" + name).c_str());
    }
    static HOBJECT Make(const char* className, const char* title, const char* setup) {
        return WinCreateObject(className, title, setup, "<WP_DESKTOP>", CO_FAILIFEXISTS);
    }
    // Returns the log of the word processor as soon as it has `lines` lines.
    std::string Log(long lines) {
        // After 3000 waits the log is returned as it is, so a missing line makes the caller's
        // check fail instead of blocking the test.
        for (int tries = 0; tries < 3000 && std::ranges::count(Read("TEXTORA.LOG"), '\n') < lines; tries++)
            Play({"wait 20"});
        return Read("TEXTORA.LOG");
    }
    // The program ends at a document with QUIT in its name and does not log it as opened, so the
    // log grows by just one line, "ended".
    void EndProgram(long linesBefore) {
        EXPECT_TRUE(WinOpenObject(Put("QUIT.txd"), OPEN_DEFAULT));
        EXPECT_TRUE(Log(linesBefore + 1).ends_with("ended\n"));
    }
    long CountOf(uint32_t color) { return std::ranges::count(Pixels({0, 0}, {kWidth, kHeight}), color); }
};

// Expects three lines, one for the start and two for the documents. The second document is opened
// while the program may still be starting, and must wait for its queue instead of starting it
// again.
TEST_F(Documents, OneStartOfTheProgramObjectTakesAllThatAreOpened) {
    Make("WPProgram", "Textora", "OBJECTID=<Textora97OS2EN>;EXENAME=C:\\TEXTORA\\textora.exe");
    const HOBJECT first = Put("a.txd");
    EXPECT_TRUE(WinOpenObject(first, OPEN_DEFAULT) && WinOpenObject(Put("b.QSD"), OPEN_DEFAULT));
    const std::string log = Log(3);
    EXPECT_TRUE(log.starts_with("started\nopened C:\\Desktop\\")) << log;
    // The order is left open, because each waiting document has its own thread.
    EXPECT_TRUE(log.find("a.txd\n") != log.npos && log.find("b.QSD\n") != log.npos) << log;
    EndProgram(3);
}

TEST_F(Documents, WithoutAProgramObjectTheAssociationStartsItAlsoAfterAFailure) {
    const HOBJECT document = Put("a.txd");
    // Nothing can start the program yet. The failure must also clear the pending start, or the
    // next attempt would only wait for a queue that nobody creates.
    EXPECT_FALSE(WinOpenObject(document, OPEN_DEFAULT));
    Make("WPProgram", "Other", "ASSOCFILTER=*.TXD;EXENAME=C:\\TEXTORA\\textora.exe");
    EXPECT_TRUE(WinOpenObject(document, OPEN_DEFAULT));
    // The association passes the path as an argument, not through the queue, so there is one line
    // "started [...]" and none with "opened".
    EXPECT_TRUE(Log(1).ends_with("a.txd]\n"));
    EndProgram(1);
}

TEST_F(Documents, TheMenuOpensThemInTheProgramWhateverTheirDefaultView) {
    Make("WPProgram", "Textora", "OBJECTID=<Textora97OS2EN>;EXENAME=C:\\TEXTORA\\textora.exe");
    const HOBJECT document = Put("a.txd");
    // With another default view, the menu item has to request the view of the word processor
    // itself instead of using the standard command.
    EXPECT_TRUE(WinSetObjectData(document, "DEFAULTVIEW=SETTINGS"));
    Click(PutAt(document, 50, 80), 2);
    Keys({"o", "Enter"});
    EXPECT_EQ(Log(2), "started\nopened C:\\Desktop\\a.txd\n");
    EndProgram(2);
}

// The count of open reports goes from 0 to 0 at the unmatched close, then to 1. The combined
// string raises it to 2 and lowers it to 1, so the icon still looks open, and the last close
// brings it to 0.
TEST_F(Documents, ShowAsOpenUntilEachReportIsMatched) {
    const HOBJECT document = Put("a.txd");
    const POINTL at = PutAt(document, 80, 80);
    const auto after = [&](const char* setup) {
        EXPECT_TRUE(WinSetObjectData(document, setup));
        return PaintedPixels({at.x - 40, at.y - 40}, {80, 80});
    };
    const std::vector<uint32_t> closed = after("LTX_CLOSE_FILE=1"), open = after("LTX_OPEN_FILE_HWND=1");
    EXPECT_TRUE(open != closed);
    EXPECT_TRUE(after("LTX_OPEN_FILE_HWND=1;LTX_CLOSE_FILE=1") == open);
    EXPECT_TRUE(after("LTX_CLOSE_FILE=1") == closed);
}

// The printer's title contains a quotation mark and text that looks like a second /P argument. The
// log puts each argument in brackets, which shows that exactly three arrive and that the names are
// unchanged.
TEST_F(Documents, PrintWithNamesThatCannotChangeTheCommand) {
    const POINTL printer =
        PutAt(Make("WPPrinter", "Hall\" /P=\"x", "OUTPUTTOFILE=YES;QUEUENAME=HALL"), 80, 40);
    Drag(PutAt(Put("a 'b' $c;.txd"), 80, 80), printer);
    EXPECT_EQ(Log(1), "started [/R=Hall\" /P=\"x] [/P=C:\\Desktop\\a 'b' $c;.txd] [/x]\n");

    // The link is removed first, because writing to it could overwrite the test program that it
    // points to. The new file exists, so it is found, but it cannot be executed, and printing must
    // report that.
    std::filesystem::remove(Host("TEXTORA\\textora.exe"));
    Write("TEXTORA\\textora.exe", "no program");
    Drag(PutAt(Put("b.txd"), 60, 80), printer);
    Play({"await \"b.txd\" could not be printed", "key Enter"});
}

TEST_F(Documents, TheMenuOfAShadowOffersPrintIfThatOfTheDocumentDoes) {
    const HOBJECT document = Put("a.txd");
    const POINTL shadow = PutAt(WinCreateShadow(document, WinQueryObject("<WP_DESKTOP>")), 50, 80);
    Click(shadow, 2);
    Keys({"p"});
    EXPECT_TRUE(Log(1).ends_with("] [/P=C:\\Desktop\\a.txd] [/x]\n"));
    // Without Print in the menu, the key p does nothing and r still reaches Properties.
    EXPECT_TRUE(WinSetObjectData(document, "NOPRINT=YES"));
    Click(shadow, 2);
    Play({"key p", "key r", "await a.txd - Properties"}); // the menu is still open after the first key
}

TEST_F(Documents, TheirSettingsShowThePreviewAndOutliveEachOther) {
    const std::string rows = "\x40\1\x40\1\x40\1";
    const HOBJECT document =
        Put("a.txd", Document{.imploded = true, .preview = Bitmap(64, 3, 8, 0x8002, rows)}.File());
    // The document with the preview comes last, so that its window is in front and receives Alt+p.
    for (HOBJECT other :
         {Put("old.qsd", OlderDocument(kAllSections)), Put("p.txd", Document{.isProtected = true}.File()),
          Put("none.txd", "text"), document}) {
        EXPECT_TRUE(WinOpenObject(other, OPEN_SETTINGS));
        Play({"idle"});
    }
    // The colour is counted on the whole screen. It must be absent until the preview page is
    // selected, and then fill 64 * 3 = 192 pixels, the whole picture.
    EXPECT_EQ(CountOf(0x123456), 0);
    Keys({"Alt+p"});
    EXPECT_EQ(CountOf(0x123456), 64 * 3);
    Keys({"Esc", "Esc", "Esc", "Esc"});
}

TEST_F(Documents, InstalledTemplatesAreMovedIntoATreeOnce) {
    const auto registerAnew = [] {
        EXPECT_TRUE(WinDeregisterObjectClass("TextoraDocObj") &&
                    WinRegisterObjectClass("TextoraDocObj", "WRDCLASS"));
    };
    // The word processor's own template folder must exist before the class is registered, because
    // without it no folders are created.
    Make("WPFolder", "Own", "OBJECTID=<ORVTMP97EN>");
    registerAnew();
    const auto fileIn = [](const char* id, const char* name) {
        char path[300] = "";
        WinQueryObjectPath(WinQueryObject(id), path, sizeof path);
        // Read takes paths without the drive, so the first three characters, "C:\", are skipped.
        return path[0] ? Read(path + 3 + ("\\" + std::string(name))) : "no folder";
    };
    EXPECT_EQ(fileIn("<TX97TemplFolderMemo>", "Memo1.TXD"), "memo");
    EXPECT_EQ(fileIn("<TX97TemplFolderInternetPersonal>", "Travel2.TXD"), "travel");
    // The templates are moved, not copied, so the installed file must be gone.
    EXPECT_FALSE(platform::FileExists("C:\\TEXTORA\\memo1.txd"));

    // The root folder exists by now, so registering again must stop before it touches any
    // installed file.
    Write("TEXTORA\\memo2.txd", "later");
    registerAnew();
    EXPECT_EQ(Read("TEXTORA\\memo2.txd"), "later");
}

} // namespace
