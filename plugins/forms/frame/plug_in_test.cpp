// Tests that load the plug-in as the viewer does, and use it from another plug-in.
#include "plugins/forms/test_form.h"
#include "plugins/web/support/test_plug_ins.h"
#include "viewer/base/aux_data.h"
#include "viewer/doc/full_screen.h"

namespace forms {
namespace {

// Tests the plug-in inside a started viewer. SetUp installs two plug-ins and links the Census
// plug-in into the same folder before Launch, so that they are there when the viewer starts. The
// tests open a form, act as the user with presses, keys and menu commands, and then check
// dictionaries, alerts, dialogs or pixels. The first object passed to OpenForm has the number 20,
// the next one 21, and so on.
class LoadedFormsTest : public testing::Test, public FormViewer {
protected:
    void SetUp() override {
        InstallPlugIn(*this, "formplug");
        InstallPlugIn(*this, "urlplug");
        std::filesystem::create_symlink(PROGRAMS "/libCensusPlugin.so", CensusPath());
        Launch();
        InternNames();
    }

    std::string CensusPath() const { return folder + "/plug_ins/census.api"; }

    // Works only after the viewer has run the Import function of that plug-in, which fetches the
    // function tables. The cast must match the signature in census.cpp, because the compiler
    // cannot check it.
    std::string Census() const {
        platform::Module* module = platform::LoadModule(platform::DrivePath(CensusPath()));
        std::string lines;
        reinterpret_cast<void (*)(PDDoc*, std::string*)>(platform::ModuleEntry(module, "Census"))(doc,
                                                                                                  &lines);
        return lines;
    }
};

TEST_F(LoadedFormsTest, AnotherPlugInListsTheFields) {
    OpenForm({"/T (A) /FT /Tx /Ff 4096 /V (Ulm) /Kids [21 0 R 22 0 R]", "/Parent 20 0 R" + kWidget,
              "/Parent 20 0 R" + kWidget, "/T (B) /FT /Btn" + kWidget});
    // A has two widgets, 21 and 22, but is one field and gives one line. B has neither flags nor a
    // value, and is listed with 0 and Off.
    EXPECT_EQ(Census(), "A Tx 4096 Ulm\nB Btn 0 Off\n");
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(LoadedFormsTest, SubmittingNeedsABrowserAndAReplyThatIsLongEnough) {
    OpenForm({"/T (go) /FT /Btn /Ff 65536 /A << /S /SubmitForm /F (http://host/) >>" + Row(0)});
    const auto told = [&](const char* words) {
        const auto alerts = TakeAlerts();
        return alerts.size() == 1 && alerts[0].find(words) != std::string::npos;
    };
    Press(20);
    EXPECT_TRUE(told("inside a web browser"));
    char reply[] = "%FDF-1.2";
    // `sizeof` counts the closing zero, so 9 bytes are sent: a header and nothing else.
    EXPECT_FALSE(UIDocSendAuxData(view, names::FDF, reply, sizeof reply));
    EXPECT_TRUE(told("Submission of the form failed"));
}

// Otherwise a slow server could change an entry just before it is sent.
TEST_F(LoadedFormsTest, DataThatComesLateChangesNoEntries) {
    OpenForm({"/T (a) /FT /Tx" + Row(0), "/T (b) /FT /Tx" + Row(1)});
    const std::string own = "FDF", elsewhere = own + kAuxDataFromElsewhere, before = own + kAuxDataOfBefore;
    // Sends the same value for both fields, so that a difference between them shows which one kept
    // its entry.
    const auto after = [&](const std::string& type, const std::string& value) {
        std::string fdf = "%FDF-1.2\n1 0 obj << /FDF << /Fields [<< /T (a) /V (" + value +
                          ") >> << /T (b) /V (" + value +
                          ") >>] >> >> endobj\ntrailer << /Root 1 0 R >>\n%%EOF\n";
        UIDocSendAuxData(view, RTAtomFromString(type.c_str()), fdf.data(), int32_t(fdf.size()));
        return Listing();
    };
    EXPECT_EQ(after(before, "1"), "a=1 b=1");
    EXPECT_EQ(after(elsewhere, "2"), "a=2 b=2");
    Press(20);
    Type("mine");
    // Once the user has typed in a, data from elsewhere changes nothing, not even the untouched b.
    // Data of the plain type "FDF" still changes b, but keeps what the user typed in a.
    EXPECT_EQ(after(elsewhere, "3"), "a=mine b=2");
    EXPECT_EQ(after(own, "4"), "a=mine b=4");
    EXPECT_EQ(after(before, "5"), "a=mine b=4");
}

TEST_F(LoadedFormsTest, TheUserTypesOnWhenAReplyArrives) {
    OpenForm({"/T (a) /FT /Tx" + Row(0), "/T (b) /FT /Tx" + Row(1)});
    std::string fdf = "%FDF-1.2\n1 0 obj << /FDF << /Fields [<< /T (b) /V (theirs) >>] >> >> endobj\n"
                      "trailer << /Root 1 0 R >>\n%%EOF\n";
    Press(20);
    Type("Hmburg");
    // Six letters less five steps puts the caret after the H. The missing letter lands there only
    // if the reply moves neither the caret nor the focus.
    for (int i = 0; i < 5; i++) Key("Left");
    UIDocSendAuxData(view, names::FDF, fdf.data(), int32_t(fdf.size()));
    Type("a");
    Key("Enter");
    EXPECT_EQ(StringText(Entry(Object(20), names::V)), "Hamburg");
    EXPECT_EQ(StringText(Entry(Object(21), names::V)), "theirs");
}

TEST_F(LoadedFormsTest, EscEndsTheFullScreenEvenWhenAFieldHasTheKeys) {
    OpenForm({"/T (a) /FT /Tx" + Row(0)});
    Menu("FullScreen");
    Press(20);
    Type("x");
    EXPECT_TRUE(UIAppDoingFullScreen());
    Key("Esc");
    EXPECT_FALSE(UIAppDoingFullScreen());
}

TEST_F(LoadedFormsTest, TheTableHasOneVersionAndCannotBeChanged) {
    const RTAtom name = RTAtomFromString("Forms");
    const HFT table = RTGetHFTByNameAndVersion(name, kFormsTableVersion);
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(RTGetHFTByNameAndVersion(name, kFormsTableVersion), table);
    for (int32_t other : {0xFFFF, 0x10001}) EXPECT_EQ(RTGetHFTByNameAndVersion(name, other), nullptr);
    EXPECT_FALSE(HFTEntryIsReplaceable(table, 13));
}

TEST_F(LoadedFormsTest, AFormWithoutAppearancesIsShownAndClosesWithoutAQuestion) {
    OpenForm({"/T (a) /FT /Tx /V (Ulm) /DA (/HeBo 40 Tf 1 0 0 rg) /MK << /BG [0 1 0] >> /Subtype /Widget "
              "/Rect [0 100 200 200]"},
             kNeedAppearances);
    Key("Esc"); // takes the focus from the field
    const UIRect32 page = Bounds(ViewOfType("UIPageView"));
    // The widget is 200 by 100 units. At one pixel per unit, its green background would have 20000
    // pixels before the red letters cover some, so half of that is enough.
    EXPECT_GT(Count(page, 0x00FF00), 10000);
    EXPECT_GT(Count(page, 0xFF0000), 300);
    Menu("Close");
    // Drawing the missing appearances when the form opens must not lead to a question when it
    // closes.
    EXPECT_EQ(Dialog(), HWND(0));
}

TEST_F(LoadedFormsTest, TheAboutBoxOpens) {
    Menu("VelxForm:About");
    EXPECT_EQ(TextOf(Dialog()), "About Vellixa Forms");
    Key("Enter");
    EXPECT_EQ(Dialog(), HWND(0));
}

} // namespace
} // namespace forms
