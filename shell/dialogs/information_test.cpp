/*
 * Opens small documents that the tests write themselves, and reads the controls of the information
 * dialogs and the About box by number. The numbers must agree with the dialog templates. Another
 * test follows the Help menu to the documents that it opens.
 */
#include "platform/windows/controls/lists/container.h"
#include "shell/dialogs/test_dialogs.h"
#include "shell/preferences_file.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"

#include <set>

namespace {

TEST_F(DialogTest, DocumentInfoShowsTheEntriesAndCannotChangeThem) {
    Objects objects = Pages({""});
    // There is no Creator entry, so its field must show "Unknown". The tilde, which marks a
    // shortcut letter in Presentation Manager labels, must appear as it is.
    objects.emplace_back(50,
                         "<< /Title (Caf\\351 ~1) /Subject (S) /Author (A) /Keywords (K) /Producer (P) >>");
    const std::string bytes = FileText(objects, "/Root 1 0 R /Info 50 0 R");
    OpenFile(Write("a-name-that-makes-the-path-too-long.pdf", bytes));
    Key("Ctrl+d");
    // Tries to overwrite the title, which must have no effect.
    Enter(245, "other");
    EXPECT_EQ(Shown(245), "Caf\x82 ~1");
    EXPECT_EQ(Shown(246) + Shown(116) + Shown(250) + Shown(114) + Shown(115), "SAKUnknownP");
    EXPECT_TRUE(Shown(101).ends_with("too-long.pdf")) << Shown(101);
    EXPECT_EQ(Shown(119), std::to_string(bytes.size()));
    Key("Enter");
    EXPECT_FALSE(Dialog());

    Menu("SecurityInfo");
    // A document without encryption has no handler and no password, and may be printed.
    EXPECT_EQ(Shown(297) + " " + Shown(298) + " " + Shown(128), "None No Allowed");
}

// The viewer's list has room for 50 fonts at first, and must grow for more.
TEST_F(DialogTest, TheFontListHasEveryFontOfEveryPage) {
    constexpr uint32_t kList = 118, kListAll = 305;
    // 50 fonts fill the first list exactly and leave no empty entry at its end, 51 are the first
    // that need more room, and 3000 need far more.
    for (int count : {50, 51, 3000}) {
        std::string fonts;
        Objects objects = {{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                           {2, "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 200 200] >>"},
                           {3, "<< /Type /Page /Parent 2 0 R >>"}};
        for (int i = 0; i < count; i++) {
            const std::string number = std::to_string(10 + i);
            fonts += "/F" + number + " " + number + " 0 R ";
            // Numbers from 10 upwards keep the fonts clear of objects 1 to 4.
            objects.emplace_back(10 + i, "<< /Type /Font /Subtype /Type1 /BaseFont /Face" + number +
                                             " /Encoding /WinAnsiEncoding >>");
        }
        // Only the second page has fonts, so they are missed unless the search goes beyond the
        // first page.
        objects.emplace_back(4, "<< /Type /Page /Parent 2 0 R /Resources << /Font << " + fonts + ">> >> >>");
        Open(objects);
        Menu("FontsInfo");
        ClickControl(kListAll);
        EXPECT_EQ(WinSendMsg(Control(kList), CM_QUERYRECORDCOUNT, 0, 0), count);
        EXPECT_FALSE(Enabled(kListAll));
        char encoding[256];
        // Reads column 2, the encoding, of the last row, to check that the last font arrived with
        // its columns in place.
        WinSendMsg(Control(kList), CM_QUERYRECORDTEXT, Words(count - 1, 2), WordOf(encoding));
        EXPECT_STREQ(encoding, "Windows");
        Key("Esc");
    }
}

TEST_F(DialogTest, TheAboutBoxGoesRoundFourVersions) {
    constexpr uint32_t kSecondOwnLine = 229, kNextVersion = 240, kVersion = 254;
    // The length 11 is ten characters and the terminator.
    UILPrefSetData("AboutLine2", "Our office", 11);
    Menu("About");
    EXPECT_EQ(Shown(kSecondOwnLine), "Our office");
    EXPECT_GT(Count(Bounds(Control(DID_OK)), 0x2F6FBA), 1000) << "the emblem";
    EXPECT_EQ(Shown(kVersion), "");
    std::vector<std::string> lines;
    // The fifth press must lead back to the first version, and not to the empty line shown at the
    // start.
    for (int press = 0; press < 5; press++) {
        ClickControl(kNextVersion);
        lines.push_back(Shown(kVersion));
    }
    EXPECT_EQ(std::set(lines.begin(), lines.end()).size(), 4u);
    EXPECT_EQ(lines[4], lines[0]);
    ClickControl(DID_OK);
    EXPECT_FALSE(Dialog());
}

TEST_F(DialogTest, TheHelpMenuOpensTheGuideAndTheShortcuts) {
    Menu("HelpPerusa");
    EXPECT_NE(Title().find("guide.pdf"), std::string::npos) << Title();
    // The guide must open with its bookmarks showing.
    EXPECT_TRUE(ViewOfType("UIBookmarkView"));
    Menu("BuyVelx");
    EXPECT_NE(Title().find("keys.pdf"), std::string::npos) << Title();
    EXPECT_EQ(TakeAlerts(), std::vector<std::string>());
}

} // namespace
