// Tests the shell's functions for alerts, links that start programs, help, dates, icons and the clipboard.
#include "docmodel/dates.h"
#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/pointer.h"
#include "shell/frames.h"
#include "shell/test_viewer.h"
#include "support/atom.h"
#include "support/memory.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/doc/selection.h"

#include <filesystem>

namespace {

using Servers = ViewerTest;

// Each row gives up to three buttons, the key that answers, and the expected number, which counts
// the buttons from 1. Enter and Esc have no fixed position: with OK and Cancel they give 1 and 2,
// but with Keep, Drop and All both give 2.
TEST_F(Servers, AlertsAnswerWithTheNumberOfTheButton) {
    const struct {
        const char *first, *second, *third, *key;
        int32_t number;
    } cases[] = {
        {"OK", nullptr, nullptr, "Esc", 1},      {"Yes", "No", nullptr, "Alt+n", 2},
        {"OK", "Cancel", nullptr, "Enter", 1},   {"OK", "Cancel", nullptr, "Esc", 2},
        {"Yes", "No", "Cancel", "Esc", 3},       {"Yes", "No", "Cancel", "Alt+y", 1},
        {"&Keep", "&Drop", "A&ll", "Enter", 2},  {"&Keep", "&Drop", "A&ll", "Alt+l", 3},
        {"&Keep", "&Drop", nullptr, "Alt+d", 2}, {"&Keep", "&Drop", "A&ll", "Esc", 2},
    };
    for (const auto& [first, second, third, key, number] : cases) {
        Answer(key);
        // The message contains a format specifier, so an alert that used the text as a format
        // string would fail the comparison below.
        EXPECT_EQ(UIAlert(kAlertCaution, "100%s", first, second, third, false), number)
            << first << " " << key;
        EXPECT_EQ(TakeAlerts(), std::vector<std::string>{"100%s"});
    }
}

class Launching : public ViewerTest {
protected:
    // Puts `entries` unchanged into the dictionary of a launch action, so callers write PDF
    // syntax. The link lies over the place that is clicked. Each call opens one more document and
    // closes none.
    void Follow(const std::string& entries) {
        OpenPages({""}, "",
                  "/Annots [<< /Subtype /Link /Rect [0 0 200 200] /A << /S /Launch " + entries + " >> >>]");
        Pass(600);
        Click(Middle(ViewOfType("UIPageView")));
    }
};

TEST_F(Launching, OpensDocumentsAndRunsNoScript) {
    Write("other.PDF", FileText(Pages({""})));
    // The script is executable and would leave the file "ran" behind, which the check after the
    // loop looks for.
    std::filesystem::permissions(Write("run.sh", "#!/bin/sh\ntouch " + folder + "/ran\n"),
                                 std::filesystem::perms::owner_all);
    std::filesystem::copy("/bin/true", folder + "/photo.png"); // a program that looks like a picture
    std::filesystem::copy("/bin/true", folder + "/tool");
    Follow("/F (tool)");
    EXPECT_NE(AlertText().find("program:\n"), std::string::npos) << AlertText();
    Key("Esc");
    // `question` is a part of the text that asks for consent, or null if the error must come
    // without a question. In the third row, the two line breaks in the name become one space and
    // the double quotes become single ones, so a name cannot pose as other lines of the alert.
    const struct {
        std::string entries;
        const char *question, *message;
    } cases[] = {
        {"/F (run.sh)", "file:\n", "run.sh\" could not be opened"},
        {"/F (photo.png)", "file:\n", "photo.png\" could not be opened"},
        {"/Win << /F (nothing\n\nis \"here\") /P (;\ntouch ran) >>", "\n\"nothing is 'here'\"\n",
         "\"nothing is 'here'\" could not be opened"},
        {"/Win << /P (x) >>", nullptr, "link"},
        {"/F (nothing.pdf)", nullptr, "nothing.pdf\" could not be opened"},
    };
    for (const auto& [entries, question, message] : cases) {
        Follow(entries);
        if (question) {
            EXPECT_NE(AlertText().find(question), std::string::npos) << AlertText();
            // Consents to the opening, after which the error message takes the place of the
            // question.
            Key("Alt+o");
        }
        EXPECT_NE(AlertText().find(message), std::string::npos) << entries << ": " << AlertText();
        Key("Enter");
    }
    EXPECT_FALSE(std::filesystem::exists(folder + "/ran"));
    Follow("/F (other.PDF)");
    // Follow has opened 7 documents: one for the tool, five in the loop and one for the last link.
    // The eighth is other.PDF, so its extension in capitals was accepted without a question.
    EXPECT_EQ(UIAppGetNumDocs(), 8);
}

// The program of this object does not exist, so an error message shows that the desktop was asked to start
// it.
TEST_F(Launching, AsksEachTime) {
    ASSERT_TRUE(WinCreateObject("WPProgram", "Tool", "OBJECTID=<TOOL>;EXENAME=C:\\GONE", "<WP_DESKTOP>", 0));
    // Only Alt+o starts the object. The last Enter comes after that consent and must be asked for
    // again, so consent is not remembered.
    for (const auto& [key, isStarted] :
         {std::pair{"Enter", false}, {"Esc", false}, {"Alt+d", false}, {"Alt+o", true}, {"Enter", false}}) {
        Follow("/Win << /F (<TOOL>) >>");
        // The question shows where the object lies, not the identifier that the link used.
        ASSERT_NE(AlertText().find("\"C:\\Desktop\\Tool\""), std::string::npos) << key << ": " << AlertText();
        Key(key);
        ASSERT_EQ(AlertText().starts_with("\"<TOOL>\" could not be opened"), isStarted) << AlertText();
        if (isStarted) Key("Enter");
    }
}

TEST_F(Servers, F1OpensTheGuideBesideTheDocument) {
    OpenPages({""});
    Key("F1");
    EXPECT_EQ(Title(), "Vellixa - guide.pdf");
    EXPECT_EQ(UILCountFrames(), 2);
}

// Midnight tells the two clocks apart: the 12-hour clock writes it as 12 with AM, the 24-hour
// clock as 00. The country changes between calls, so the setting must be read anew for each
// string.
TEST_F(Servers, DatesAreWrittenAsInTheCountry) {
    const PDTimeRec time = {1998, 3, 7, 0, 5, 9};
    for (auto [country, text] : {std::pair{"1", "03/07/1998    12:05:09  AM"},
                                 {"49", "07.03.1998    00:05:09  "},
                                 {"46", "1998-03-07    00:05:09  "}}) {
        PrfWriteProfileString(HINI_USERPROFILE, "PM_National", "iCountry", country);
        char* written = UISysAllocTimeStringFromTimeRec(&time);
        EXPECT_STREQ(written, text);
        RTfree(written);
    }
}

TEST_F(Servers, EveryIconIsThereAndAnUnknownCursorIsTold) {
    for (int32_t id = 0; id < viewer::kNumStandardIcons; id++) EXPECT_TRUE(UISysGetStandardIcon(id)) << id;
    for (int32_t id : {1, 35, 1002, 1119, 1213}) EXPECT_TRUE(UISysGetStandardCursor(id)) << id;
    EXPECT_EQ(UISysGetStandardCursor(kCursorWait), WinQuerySysPointer(SPTR_WAIT));
    EXPECT_EQ(UISysGetStandardCursor(2), 0);
    // One alert in all: the unknown number 2 caused it, and none of the valid numbers did.
    EXPECT_EQ(TakeAlerts().size(), 1u);
}

TEST_F(Servers, TheClipboardKnowsWhoseSelectionItHolds) {
    const UIDocSelectionServer* text = UIDocGetSelectionServerByType(RTAtomFromString("Text"));
    EXPECT_FALSE(UIAppGetClipboardServer());
    UIAppSetClipboardServer(const_cast<UIDocSelectionServer*>(text));
    EXPECT_EQ(UIAppGetClipboardServer(), text);
    // Empties the clipboard through the platform, not through the viewer. The server set before
    // must then be forgotten, because its selection is no longer there.
    WinOpenClipbrd(), WinEmptyClipbrd(), WinCloseClipbrd();
    EXPECT_FALSE(UIAppGetClipboardServer());
}

} // namespace
