/*
 * Drives the dialogs for general, note and full-screen preferences as a user would and checks what
 * the changes lead to: values in the settings file, the look of a page, the start, full-screen
 * mode and refused numbers. The table kChanges describes one change per control, and the tests
 * take their changes from it, by row or by control number. Apply makes a change and closes the
 * dialog with OK, while StateOf opens the dialog, reads the control and leaves with Esc. Restart
 * comes between the changes and the checks where a setting has to survive the end of the program
 * or takes effect only at the next start.
 */
#include "platform/windows/host/user.h"
#include "shell/dialogs/test_dialogs.h"
#include "shell/preferences_file.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"

namespace {

constexpr uint32_t kGreekText = 1504, kGreekThreshold = 1505, kZoom = 1514, kArticleZoom = 1515;
constexpr uint32_t kBackground = 324, kSeconds = 342, kUseTimer = 405;

// A change of one control, after which `key` in the settings file must have the value `stored`.
struct Change {
    const char* item;
    uint32_t control;
    // A click needs no text, so the rows with kClick leave it empty.
    enum { kClick, kChoose, kType } how;
    // Where the key is null, only the state of the control in the dialog is compared, not the
    // file.
    const char *text, *key;
    // Zoom factors and color components are stored in units of 1/0x10000: 150 percent is 1.5 *
    // 0x10000 = 0x18000, and full blue is 0x10000.
    int32_t stored;
};
// The order matters, because the changes add up. The row for kUseTimer comes before the one for
// kSeconds, whose entry is disabled while the timer is off.
constexpr Change kChanges[] = {
    {"GeneralPrefs", 1502, Change::kClick, "", "ShowLargeDIBS", 0},
    {"GeneralPrefs", 1503, Change::kClick, "", "UsePageCache", 1},
    {"GeneralPrefs", kGreekThreshold, Change::kType, "9", "GreekThreshold", 9},
    {"GeneralPrefs", kGreekText, Change::kClick, "", "GreekText", 0},
    {"GeneralPrefs", 1507, Change::kChoose, "Serif only", "Chameleons", 2},
    {"GeneralPrefs", 1508, Change::kChoose, "Millimeters", "PageUnits", 2},
    {"GeneralPrefs", 1509, Change::kClick, "", "AntialiasText", 0},
    {"GeneralPrefs", 1511, Change::kClick, "", "DisplayAboutDialog", 0},
    {"GeneralPrefs", 1512, Change::kClick, "", "SkipOpenDialog", 0},
    {"GeneralPrefs", kZoom, Change::kType, "150", "DefaultZoomScale", 0x18000},
    {"GeneralPrefs", kArticleZoom, Change::kChoose, "200", "DefaultMaxThreadZoom", 0x20000},
    {"GeneralPrefs", 1516, Change::kChoose, "Facing Pages", "PageViewLayoutMode", 4},
    {"GeneralPrefs", 1517, Change::kClick, "", "OpenInPlace", 0},
    {"GeneralPrefs", 1518, Change::kClick, "", "gReuseWindow", 1},
    {"GeneralPrefs", 1519, Change::kClick, "", "DownloadEntireFile", 0},
    {"NotePrefs", 2101, Change::kType, "Ann", nullptr, 0},
    {"NotePrefs", 2103, Change::kChoose, "Courier", nullptr, 0},
    {"NotePrefs", 2104, Change::kChoose, "24", "NotePointSize", 24},
    {"FullScreenPrefs", kUseTimer, Change::kClick, "", "UseSlideTimer", 1},
    {"FullScreenPrefs", kSeconds, Change::kType, "60", "DefaultSlideTimer", 60},
    {"FullScreenPrefs", 376, Change::kClick, "", "FullScreenClick", 1},
    {"FullScreenPrefs", 404, Change::kClick, "", "WrapSlideShowPages", 1},
    {"FullScreenPrefs", 408, Change::kClick, "", "FullScreenEscape", 0},
    {"FullScreenPrefs", kBackground, Change::kChoose, "Blue", "FullScreenColorBlue", 0x10000},
    {"FullScreenPrefs", 406, Change::kChoose, "Dissolve", nullptr, 0},
    {"FullScreenPrefs", 407, Change::kChoose, "Always hidden", "FullScreenCursor", 1},
};

class PreferencesTest : public DialogTest {
protected:
    // Exactly one of the three conditions holds for a row. A dialog that is still there after OK
    // means that the change was refused, and the message then shows the alert. ASSERT_FALSE leaves
    // only this method, so the calling test goes on.
    void Apply(const Change& change) {
        Menu(change.item);
        if (change.how == Change::kClick) ClickControl(change.control);
        if (change.how == Change::kChoose) Choose(change.control, change.text);
        if (change.how == Change::kType) Enter(change.control, change.text);
        ClickControl(DID_OK);
        ASSERT_FALSE(Dialog()) << change.control << ": " << AlertText();
    }
    // The control must be in kChanges, since the result of the search is used without a check. The
    // number alone identifies a row because no number occurs twice, not even in different dialogs.
    void Apply(uint32_t control) { Apply(*std::ranges::find(kChanges, control, &Change::control)); }
    void Restart() {
        Quit();
        Launch("/s /o");
    }
    // For a check box the text is the same in both states, so a "+" is added when it is checked.
    // Without it the test could not tell the states apart.
    std::string StateOf(const Change& change) {
        Menu(change.item);
        const std::string state =
            Shown(change.control) + (change.how == Change::kClick && Checked(change.control) ? "+" : "");
        Key("Esc");
        return state;
    }
};

TEST_F(PreferencesTest, EveryControlReachesTheFileAndComesBackAfterARestart) {
    std::vector<std::string> states;
    for (const Change& change : kChanges) {
        // The state is read right before the change. If the control already had the new value, the
        // row would prove nothing, and EXPECT_NE reports that.
        const std::string before = StateOf(change);
        Apply(change);
        states.push_back(StateOf(change));
        EXPECT_NE(states.back(), before) << change.control;
    }
    // One restart follows after the whole table, so the second loop also notices a change that was
    // undone by a later one.
    Restart();
    for (size_t i = 0; const Change& change : kChanges) {
        EXPECT_EQ(StateOf(change), states[i++]) << change.control;
        if (!change.key) continue;
        // No row expects -1, so the fallback value cannot pass for a stored one.
        EXPECT_EQ(UILPrefGetInt(change.key, -1), change.stored) << change.key;
    }
}

TEST_F(PreferencesTest, WhatChangesTheLookOfAPageDoesSoAfterARestart) {
    // The matrix puts the image at 90 to 190 in both directions. The note lies to the left of it
    // at the top, and the texts start at heights 10 and 10 + 30 = 40, so the parts of the page do
    // not hide each other.
    const std::string image = "q 100 0 0 100 90 90 cm /I Do Q ";
    // Whether a text becomes a gray bar depends on its size in device pixels.
    const std::string small = std::to_string(7 / platform::ScreenScale());
    // The page has something for each setting to act on: a large image, a small and a large text
    // in a font that is not embedded, an open note and a second page for the layout with facing
    // pages.
    Objects objects = {
        {1, "<< /Type /Catalog /Pages 2 0 R >>"},
        {2, "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 200 200] >>"},
        {3, "<< /Type /Page /Parent 2 0 R /Contents 5 0 R /Annots [9 0 R] /Resources << /Font << /F 6 0 R >> "
            "/XObject << /I 7 0 R >> >> >>"},
        {4, "<< /Type /Page /Parent 2 0 R >>"},
        {5, Stream(image + "BT /F " + small + " Tf 10 10 Td (small) Tj /F 20 Tf 0 30 Td (Large) Tj ET")},
        {6, "<< /Type /Font /Subtype /Type1 /BaseFont /NoSuchSans >>"},
        {7, Stream(std::string(1000 * 1000, 'A'),
                   "/Subtype /Image /Width 1000 /Height 1000 /BitsPerComponent 8 /ColorSpace /DeviceGray")},
        {9, "<< /Type /Annot /Subtype /Text /Rect [5 110 85 195] /Open true /Contents (Note) >>"}};
    const std::string path = Write("look.pdf", FileText(objects));
    // The picture covers the whole frame and not only the page, so changes in the parts around the
    // page count too.
    auto look = [&] {
        Restart();
        OpenFile(path);
        return Pixels(Bounds(Frame()));
    };
    std::vector<uint32_t> before = look();
    // Each picture is compared with the one before it, as the changes add up. The threshold must
    // change before kGreekText is switched off, because it has an effect only while small text may
    // become gray bars: 7 pixels are below the new threshold of 9.
    for (uint32_t control :
         {1502u, kGreekThreshold, kGreekText, 1507u, 1508u, 1509u, kZoom, 1516u, 2103u, 2104u}) {
        Apply(control);
        const std::vector<uint32_t> after = look();
        EXPECT_FALSE(after == before) << control;
        before = after;
    }
}

TEST_F(PreferencesTest, TheStartAndTheWindowsFollowTheSettings) {
    for (uint32_t control : {1512u, 1518u}) Apply(control);
    // Restart is not used here, because its switches would change the start that this test looks
    // at.
    Quit();
    Launch();
    EXPECT_EQ(TextOf(Dialog()), "Open");
    Key("Esc");
    OpenPages({""});
    OpenPages({""});
    // With gReuseWindow on, the second document takes the place of the first, so one is left of
    // the two.
    EXPECT_EQ(UIAppGetNumDocs(), 1);
}

TEST_F(PreferencesTest, FullScreenFollowsTheSettingsAfterARestart) {
    for (uint32_t control : {kUseTimer, 376u, 404u, 408u, kBackground}) Apply(control);
    Restart();
    OpenPages({"1 0 0 rg 0 0 200 200 re f", "0 1 0 rg 0 0 200 200 re f"});
    // The second point has the same height but lies near the left edge, where the background is
    // expected beside the page.
    const Point middle = {512, 384}, margin = {20, 384};
    Key("F5");
    EXPECT_EQ(Pixel(middle), 0xFF0000u);
    Click(middle);
    EXPECT_EQ(Pixel(middle), 0x00FF00u);
    // The time must be enough for one step of the timer but not for two, since with two pages a
    // second step would show green again.
    Pass(6000);
    EXPECT_EQ(Pixel(middle), 0xFF0000u) << "the timer leads from the last page to the first";
    // FullScreenEscape was switched off, so Esc must not end full-screen mode and the blue
    // background is still there.
    Key("Esc");
    EXPECT_EQ(Pixel(margin), 0x0000FFu);
}

// Most numbers lie just outside the range, such as 0 and 100 for 1 to 99. The text "big" stands
// for input that is no number.
TEST_F(PreferencesTest, NumbersOutsideTheirRangeAreRefused) {
    const struct {
        const char* item;
        uint32_t control;
        const char *text, *range;
    } cases[] = {
        {"GeneralPrefs", kGreekThreshold, "0", "1 to 99"},
        {"GeneralPrefs", kGreekThreshold, "100", "1 to 99"},
        {"GeneralPrefs", kZoom, "801", "12 to 800"},
        {"GeneralPrefs", kZoom, "big", "12 to 800"},
        {"GeneralPrefs", kArticleZoom, "5", "12 to 800"},
        {"FullScreenPrefs", kSeconds, "61", "1 to 60"},
    };
    for (const auto& each : cases) {
        Menu(each.item);
        const std::string before = Shown(each.control);
        // The entry for the seconds can be used only while the timer is on.
        if (!Enabled(each.control)) ClickControl(kUseTimer);
        Enter(each.control, each.text);
        ExpectRefusal(each.range, each.control);
        Key("Esc");
        // The dialog is opened anew to show that the refused number did not reach the setting.
        Menu(each.item);
        EXPECT_EQ(Shown(each.control), before);
        Key("Esc");
    }
}

TEST_F(PreferencesTest, AnotherColorIsAskedForOnce) {
    Menu("FullScreenPrefs");
    const HWND dialog = Dialog();
    WinSetFocus(Control(kBackground));
    // The keys open the list, go to its last entry and take it, which brings up a second dialog
    // for the color.
    for (const char* key : {"Alt+Down", "End", "Enter"}) Key(key);
    ASSERT_NE(Dialog(), dialog);
    Key("Esc");
    // If the color had been asked for twice, another dialog would now be in front instead of the
    // first one.
    EXPECT_EQ(Dialog(), dialog);
    EXPECT_EQ(Shown(kBackground), "Black");
}

} // namespace
