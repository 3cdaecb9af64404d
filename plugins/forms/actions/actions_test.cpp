// Tests for the actions of forms.
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/test_form.h"
#include "plugins/forms/tool/dialogs.h"
#include "viewer/app/app.h"

#include <filesystem>

namespace forms {
namespace {

// The current directory is a subfolder made for the test, so a file found relative to the document
// and one found in the current directory cannot be mixed up. It is set before the launch, and
// ImportDataFindsItsFileOrAsksForIt depends on it.
class Actions : public FormTest {
protected:
    void SetUp() override {
        std::filesystem::create_directory(folder + "/here");
        std::filesystem::current_path(folder + "/here");
        LaunchWithForms();
    }

    // Opens a form with a button that performs `action`. The button is object 20, followed by `others`.
    void OpenWithButton(const std::string& action, std::vector<std::string> others) {
        // A test may open several forms in turn, so the one still open is closed first.
        if (view) UIDocClose(view, true);
        // The button goes in front of the caller's objects, so these are numbered from 21. Ff
        // 65536 makes the button a push button.
        others.insert(others.begin(), "/T (go) /FT /Btn /Ff 65536 /A << " + action + " >>" + Row(8));
        OpenForm(others);
    }
    LumObj Action() const { return Entry(Object(20), names::A); }
    const UIActionHandlerProcs& Procs() const {
        return *UIActionHandlerGetProcs(UIAppGetActionHandlerByType(NameOf(Entry(Action(), names::S))));
    }
    std::string Description() const {
        char text[100] = "";
        Procs().description(Action(), text, sizeof text);
        return text;
    }
};

// Without Fields, each field is reset: a returns to its DV, and b.c and d, which have none, become
// empty. With Flags 1 the list names the exceptions, so a keeps the typed text. In the last case
// the list names only the parent field 22, which resets its child b.c and leaves a and d alone.
TEST_F(Actions, ResetReturnsTheChosenFieldsToTheirDefaults) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "a=first b.c= d= go="},
        {"/Fields [21 0 R] /Flags 1", "a=typed b.c= d= go="},
        {"/Fields [22 0 R]", "a=typed b.c= d=y go="},
    };
    for (const auto& [entries, values] : cases) {
        OpenWithButton(std::string("/S /ResetForm ") + entries,
                       {"/T (a) /FT /Tx /DV (first)" + Row(0), "/T (b) /FT /Tx /Kids [23 0 R]",
                        "/T (c) /Parent 22 0 R /V (old)" + Row(1),
                        "/T (d) /FT /Ch /Opt [(x) (y)] /V (y)" + Row(2)});
        Type("typed");
        Press(20);
        EXPECT_EQ(Listing(), values);
    }
}

// The chain has three steps. Hide by the name a hides both widgets, 22 and 23. SetState reaches
// the push button 24 by name, passes over the check box 25, which keeps its state A, and skips the
// number 7. The last Hide has H false and shows 25, which starts hidden through F 2.
TEST_F(Actions, HideAndSetStateLeaveTheDocumentUnchanged) {
    const std::string face = " /AS /A /AP << /N << /A 26 0 R /B 26 0 R >> >> ";
    OpenWithButton("/S /Hide /T (a) /Next [<< /S /SetState /AS /B /T [(push) 25 0 R 7] >> << /S /Hide /H "
                   "false /T 25 0 R >>]",
                   {"/T (a) /FT /Btn /Kids [22 0 R 23 0 R]", "/Parent 21 0 R" + face + Row(0),
                    "/Parent 21 0 R" + face + Row(1), "/T (push) /FT /Btn /Ff 65536" + face + Row(2),
                    "/T (box) /FT /Btn /F 2" + face + Row(3),
                    Stream("0 1 0 rg 0 0 9 9 re f", "/Subtype /Form /BBox [0 0 9 9]")});
    Press(20);
    // A hidden widget leaves the white page, and a visible one shows the green of its appearance
    // stream.
    for (int number : {22, 23, 24, 25})
        EXPECT_EQ(Pixel(On(number)), number < 24 ? 0xFFFFFFu : 0x00FF00u) << number;
    EXPECT_EQ(FormsWidgetGetState(Object(24)), names::B);
    EXPECT_EQ(FormsWidgetGetState(Object(25)), names::A);
    EXPECT_FALSE(PDDocGetFlags(doc) & kDocChanged);
}

// The first file is found relative to the document. The second gives no usable path, so its bare
// name is looked up in the current directory. The third matches no file, so the import asks and
// the value stays empty.
TEST_F(Actions, ImportDataFindsItsFileOrAsksForIt) {
    for (const std::string name : {"beside", "here/current"}) {
        Write(name + ".fdf", "%FDF-1.2\n1 0 obj << /FDF << /Fields [<< /T (a) /V (" + name +
                                 ") >>] >> >> endobj\n"
                                 "trailer << /Root 1 0 R >>\n%%EOF\n");
    }
    const std::pair<std::string, std::string> cases[] = {
        {"beside.fdf", "beside"}, {"/C/gone/current.fdf", "here/current"}, {"*.fdf", ""}};
    for (const auto& [file, value] : cases) {
        const std::string import = "/S /ImportData /F (" + file + ")";
        // The same import follows as Next, which shows whether the chain goes on after the first
        // one.
        OpenWithButton(import + " /Next << " + import + " >>", {"/T (a) /FT /Tx" + Row(0)});
        Press(20);
        EXPECT_EQ(Value(21), value);
    }
    Key("n");
    EXPECT_EQ(AlertText(), ""); // the rest of the chain does not ask again
    Press(20);
    EXPECT_EQ(AlertText(), "FDF \"*.fdf\" was not found. Would you like to browse for it?");
    // After a yes the first import succeeds, so the chain goes on and the second import asks its
    // own question.
    Key("y");
    Type("current.fdf");
    Key("Enter");
    EXPECT_EQ(Value(21), "here/current");
    Key("n"); // answers the question of the second import
}

TEST_F(Actions, AnEditorOfActionsGetsTextsAndWritesWhatWasConfirmed) {
    OpenWithButton("/S /Hide /T 21 0 R /H false", {"/T (a) /FT /Tx" + Row(0)});
    Procs().properties(Action(), view);
    EXPECT_EQ(Description(), "Show the \"a\" field.");
    gEditingDialogs.showOrHide = [](UIDoc*, HideSettings& settings) { return settings = {"b", true}, true; };
    Procs().properties(Action(), view);
    EXPECT_EQ(Description(), "Hide the \"b\" field.");
    // Hiding is the default, so it is stored by leaving H out.
    EXPECT_FALSE(Has(Action(), names::H));

    char cut[5];
    // A buffer of 5 bytes takes 4 characters, and a null buffer yields the full length.
    EXPECT_EQ(Procs().instructionsText(cut, sizeof cut), 4);
    EXPECT_EQ(Procs().instructionsText(nullptr, 0), 37);

    OpenWithButton("/S /SubmitForm /Fields [20 0 R] /Flags 1", {});
    SubmitSettings settings = FormsSubmitActionGet(Action());
    settings.url = "http://host/", settings.urlEncoded = true;
    FormsSubmitActionSet(Action(), settings);
    // Flags 5 is 1 for excluding the listed fields plus 4 for URL encoding. Once the list is gone,
    // the 1 is dropped as well and 4 remains.
    EXPECT_EQ(IntegerOf(Entry(Action(), names::Flags)), 5);
    settings.fields = {};
    FormsSubmitActionSet(Action(), settings);
    EXPECT_EQ(IntegerOf(Entry(Action(), names::Flags)), 4);
    EXPECT_EQ(FormsSubmitActionGet(Action()).url, "http://host/");
}

} // namespace
} // namespace forms
