// Tests what the information dialogs show, and which requests to print are passed on.
#include "viewer/doc/info/doc_info.h"

#include "objects/progress.h"
#include "platform/control/clock.h"
#include "platform/windows/controls/lists/container.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/printing.h"
#include "viewer/doc/test_docs.h"

namespace {

// These tests open the information dialogs on documents built in memory and read the texts and
// record counts back from their controls. Others watch the progress bar by comparing pixels of the
// frame, and pass print parameters to a server that accepts whatever reaches it, so that a refusal
// must come from the check before it.
class Information : public DocTest {
protected:
    static HWND Control(uint32_t id) { return WinWindowFromID(Dialog(), id); }
};

TEST_F(Information, ShowsTheEntriesInTheHostsEncoding) {
    constexpr uint32_t kTitle = 245, kSubject = 246, kAuthor = 116, kCreator = 114, kCreated = 117,
                       kModified = 118;
    // The title is in UTF-16 with a byte order mark, and the author uses an octal escape, but both
    // spell the same word. They must therefore look alike in the dialog, whatever the system's
    // encoding is. The subject is longer than the limit, and "soon" is not a date.
    Objects objects = Pages({redPage});
    objects.push_back({5, "<< /Title <FEFF004B00F6006C006E> /Author (K\\366ln) /Subject (" +
                              std::string(600, 's') +
                              ") /CreationDate (D:19970315103000) /ModDate (soon) >>"});
    OpenFile(Write("a.pdf", FileText(objects, "/Root 1 0 R /Info 5 0 R")));
    Menu("GeneralInfo");
    EXPECT_EQ(TextOf(Control(kTitle)), TextOf(Control(kAuthor)));
    EXPECT_TRUE(TextOf(Control(kTitle)).ends_with("ln"));
    EXPECT_EQ(TextOf(Control(kSubject)), std::string(254, 's'));
    EXPECT_EQ(TextOf(Control(kCreator)), "Unknown");
    // Only the year is checked, because the order and separators of a date depend on the system.
    EXPECT_NE(TextOf(Control(kCreated)).find("97"), std::string::npos);
    // The unreadable modification date is replaced by the creation date.
    EXPECT_EQ(TextOf(Control(kModified)), TextOf(Control(kCreated)));
}

TEST_F(Information, ListsEachFontOnce) {
    constexpr uint32_t kList = 118, kListAll = 305;
    for (int count : {50, 51, 3000}) {
        // Only the first page draws text, with one font.
        Objects objects = Pages({"BT /F 10 Tf (a) Tj ET", "", ""});
        std::string fonts;
        // The loop starts at 1, so it adds `count` - 1 fonts. With the font of the first page,
        // this makes `count`: for 50, it is 49 + 1. Their object numbers begin at 101, above those
        // of the pages.
        for (int i = 1; i < count; i++) {
            fonts += "/F" + std::to_string(i) + " " + std::to_string(100 + i) + " 0 R ";
            objects.push_back(
                {100 + i, "<< /Type /Font /Subtype /Type1 /BaseFont /Font" + std::to_string(i) + " >>"});
        }
        // Both replaced pages name the same fonts, so a list without a check for duplicates would
        // have nearly twice as many entries.
        for (auto& [number, text] : objects) {
            if (number == 12 || number == 14)
                text = "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Resources << /Font << " +
                       fonts + ">> >> >>";
        }
        UIAppSetPreference(kPrefUsePageCache, false);
        UIDoc* doc = Open(objects);
        Menu("FontsInfo");
        // At first the list contains only the font of the first page. The button then reads the
        // other pages.
        EXPECT_EQ(WinSendMsg(Control(kList), CM_QUERYRECORDCOUNT, 0, 0), 1);
        ClickControl(kListAll);
        EXPECT_EQ(WinSendMsg(Control(kList), CM_QUERYRECORDCOUNT, 0, 0), count);
        Key("Esc");
        // The document remembers that its list is complete, even after the dialog has closed.
        EXPECT_TRUE(UIDocAreAllFontsEnumed(doc));
    }
}

TEST_F(Information, TheFullProgressBarStaysForASecond) {
    UIDoc* doc = OpenPages({redPage});
    RTWord clientData = 0;
    const RTProgressMonitor* monitor = UIDocGetProgressMonitor(doc, &clientData);
    const std::vector<uint32_t> before = Pixels(Bounds(Frame()));
    const uint64_t start = platform::Milliseconds();
    // The RTProgress object exists only for this statement. Its destructor fills the bar, which is
    // why the value is 10 and not 3.
    RTProgress(monitor, clientData, 10).Set(3);
    EXPECT_EQ(monitor->getCurrValue(clientData), 10);
    // The bar has gone when the frame looks exactly as it did before.
    do Pass(50);
    while (Pixels(Bounds(Frame())) != before);
    EXPECT_GE(platform::Milliseconds() - start, 59 * 16); // 60 ticks, of which the first has begun before

    RTProgress(monitor, clientData, 10).Set(3);
    // The document closes while the full bar is still waiting to be removed. Passing more than a
    // second then lets a leftover timer run without its document.
    UIDocClose(doc, false);
    Pass(1200);
}

TEST_F(Information, PrintRequestsAreCheckedBeforeTheServerSeesThem) {
    // The copy keeps the other callbacks of the default server. It is static, because the viewer
    // is given its address.
    static UIDocServer server = *UIDocGetServerByName("default");
    server.printPagesWithParams = [](UIDoc*, UIDocPrintParams*) -> RTBool { return true; };
    UIDocRegisterServer(&server);
    UIDoc* doc = OpenPages({redPage});
    const RTPathPtr output = Path(folder + "/out.ps");
    const RTAtom ownFiles = RTFileSysGetName(RTGetDefaultFileSys());
    // A request must ask for a dialog, for printing or for embedding, so the empty one fails. The
    // size must reach past `print` and may be at most 0x40000. A rectangle with its second and
    // fourth values exchanged is refused, and so is an output file without a file system.
    const struct {
        UIDocPrintParams params;
        bool accepted;
    } cases[] = {
        {{}, false},
        {{.interactive = true}, true},
        {{.size = offsetof(UIDocPrintParams, print), .interactive = true}, false},
        {{.size = 0x40000, .print = true}, true},
        {{.size = 0x40001, .print = true}, false},
        {{.embedded = true, .rect = {0, 0, 10, 10}}, true},
        {{.embedded = true, .rect = {0, 10, 10, 0}}, false},
        {{.fileSysName = ownFiles, .outputFile = output.get(), .print = true}, true},
        {{.fileSysName = kNoAtom, .outputFile = output.get(), .print = true}, false},
    };
    for (const auto& each : cases) {
        // The inner check shows that the result of the server is passed on. It is skipped if the
        // call raises an error.
        const RTErrorCode error = RTTry([&] { EXPECT_TRUE(UIDocPrintPagesWithParams(doc, &each.params)); });
        // `each` is a reference into the array, so the difference of the addresses is the index of
        // the failed case.
        EXPECT_EQ(error, each.accepted ? 0 : kErrorBadParameter) << &each - cases;
    }
}

} // namespace
