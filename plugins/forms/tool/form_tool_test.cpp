// Tests for the form tool and the menu items for FDF.
#include "docmodel/navigation/file_spec.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/test_form.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/tool/widget_editing.h"
#include "plugins/forms/widgets/kind_properties.h"
#include "support/startup.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/app.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/tools/tool.h"

namespace forms {
namespace {

// --- What such a host has --------------------------------------------------------------------------

LumObj Annots(PDPage* page) { return SubArray(PDPageGetLumObj(page), atom::Annots); }

// Creates the annotation without putting it on the page, which is left to HostInsert. The
// broadcast comes last, so its receivers can already read the type and the rectangle.
LumObj HostCreate(PDPage* page, RTAtom subtype, const FixedRect* rect) {
    const LumObj annot = LumNewDict(PDDocGetLumDoc(PDPageGetDoc(page)), true, 4);
    LumDictPut(annot, names::Subtype, LumDirectName(subtype));
    FormsDictPutRect(annot, names::Rect, *rect);
    PDAnnotWasCreatedBROADCAST(annot, page);
    return annot;
}

void HostInsert(PDPage* page, int32_t behind, LumObj annot) {
    // The new annotation comes directly after the one at `behind`: 0 gives index 1, and the -1
    // that MoveInList passes for the first place gives index 0. For the last place, the index is
    // far beyond the end.
    LumArrayInsert(Annots(page), behind == kBehindLastAnnot ? INT16_MAX : behind + 1, annot);
    PDPageDidAddAnnotBROADCAST(page, annot, 0);
}

LumObj HostAddNew(PDPage* page, int32_t behind, RTAtom subtype, const FixedRect* rect) {
    const LumObj annot = HostCreate(page, subtype, rect);
    HostInsert(page, behind, annot);
    return annot;
}

// The first broadcast is sent while the annotation is still in the array, the second when it is
// gone. The array removes by object, so the index is looked up first.
void HostRemove(PDPage* page, int32_t index) {
    PDPageWillRemoveAnnotBROADCAST(page, index);
    LumArrayRemove(Annots(page), LumArrayGet(Annots(page), index));
    PDPageDidRemoveAnnotBROADCAST(page, index, 0);
}

// Fills the entries of the document model's function table that editing needs. A test that does
// not call this sees a host whose forms can be edited but whose annotations cannot be changed.
void FillEditingEntries() {
    const HFT model = RTGetHFTByNameAndVersion(atom::PDModel, 0x20002);
    model[kEntryCreateAnnot] = reinterpret_cast<void*>(HostCreate);
    model[kEntrySetAnnotRect] = reinterpret_cast<void*>(PDAnnotSetRect);
    model[kEntryAddNewAnnot] = reinterpret_cast<void*>(HostAddNew);
    model[kEntryInsertAnnot] = reinterpret_cast<void*>(HostInsert);
    model[kEntryRemoveAnnot] = reinterpret_cast<void*>(HostRemove);
    model[kEntryNewFileSpec] = reinterpret_cast<void*>(PDFileSpecNewFromRTPath);

    // A copy of the present server in which only the properties command differs, so that it
    // reaches the handler for widgets. It is static because it stays registered after this
    // function returns.
    static UIDocSelectionServer server = *UIDocGetSelectionServerByType(atom::Annotation);
    server.showProperties = [](UIDoc* doc, RTWord) {
        UIAnnotHandlerDoProperties(UIAppGetAnnotHandlerByName(names::Widget), SelectedAnnot(doc), doc);
    };
    UIDocRegisterSelectionServer(&server);
}

// A host that can edit, with the form tool active. The first page has the text fields a, b and c
// as objects 20 to 22, of which b is hidden by its flags; the second page is empty.
class FormTool : public testing::Test, public FormViewer {
protected:
    void SetUp() override {
        // Set before the start, because the plug-in adds its button and menu items only if it
        // learns at registration that the host can edit.
        RTSetConfiguration(atom::CanEdit, 1);
        Launch();
        // These menus are added before StartForms, so that they exist when the plug-in adds its
        // items.
        for (const char* name : {"Import", "Export"})
            UIMenubarAddMenu(UIAppGetMenubar(), UIMenuPtr(UIMenuNew(name, name, gRTExtension)).get(),
                             kMenuAppend);
        StartForms();
        Objects objects = FormObjects(
            {"/T (a) /FT /Tx /V (x)" + Row(0), "/T (b) /FT /Tx /F 2" + Row(1), "/T (c) /FT /Tx" + Row(2)});
        // Object 2 is the page tree. It is replaced to list a second page, object 30, which
        // inherits its size from the MediaBox given here.
        for (auto& [number, text] : objects) {
            if (number == 2)
                text = "<< /Type /Pages /Count 2 /Kids [10 0 R 30 0 R] /MediaBox [0 0 200 200] >>";
        }
        objects.emplace_back(30, "<< /Type /Page /Parent 2 0 R >>");
        Use(Open(objects));
        Menu("ActualSize");
        Menu("VelxForm:Tool");
    }

    // Puts a space after each number, so the expected texts end with one, too.
    std::string Rect(LumObj annot) const {
        std::string text;
        for (LumObj number : Elements(Entry(annot, names::Rect))) text += FormsValueToText(number) + " ";
        return text;
    }
    std::vector<LumObj> Widgets(int page = 0) const {
        return WidgetsOf(PDPagePtr(PDDocAcquirePage(doc, page)).get());
    }
    // The names run together in the order of the page's annotations, which is the tab order: "abc"
    // at the start.
    std::string Order() const {
        std::string text;
        for (LumObj widget : Widgets()) text += FormsGetFieldName(widget);
        return text;
    }
    void DragBy(Point from, int dx, int dy) {
        // Time passes first, because a press soon after the last one could count as a double
        // click, which opens the properties instead of dragging.
        Pass(600);
        Drag(from, {from.x + dx, from.y + dy});
    }
    // A point below the last row, where no widget is in the way.
    Point Free() const { return {Place(22).left, Place(22).bottom + 60}; }
};

TEST_F(FormTest, TheViewerOffersNoneOfIt) {
    for (const char* name : {"VelxForm:Tool", "VelxForm:Fields", "Velxform:ImportFDF"})
        EXPECT_FALSE(PlaceOfItem(name).menu);
    EXPECT_FALSE(UIToolBarGetButtonByName(UIAppGetToolBar(), RTAtomFromString("VelxForm:WidgetTool")));
    // The tool itself is registered in the viewer, too, under the name that its getType returns.
    EXPECT_TRUE(UIAppGetToolByName(names::Widget));
}

TEST_F(FormTool, ChangesNothingWhereTheDocumentModelCannot) {
    DragBy(Free(), 50, 20);
    DragBy(On(20), 30, 0);
    EXPECT_EQ(Order(), "abc");
    EXPECT_EQ(Rect(Object(20)), "10 170 110 188 ");
    EXPECT_TRUE(TakeAlerts().empty());
    // Nudge does not catch the error of the missing entry, so the key leads to an alert, whereas
    // the drags above fail silently.
    Key("Left");
    EXPECT_NE(AlertText(), "");
}

TEST_F(FormTool, MovesSizesCopiesAndRenames) {
    FillEditingEntries();
    EXPECT_EQ(Pixel({Place(21).left, On(21).y}), 0u); // The hidden widget is drawn, too.
    DragBy(On(20), 30, 0);
    EXPECT_EQ(Pixel({Place(20).left, On(20).y}), 0xFF0000u);
    // The drag before has moved the widget from 10..110 to 40..140. Dragging the corner by -20
    // moves only the right edge, to 120.
    DragBy({Place(20).right - 2, Place(20).bottom - 2}, -20, 0);
    EXPECT_EQ(Rect(Object(20)), "40 170 120 188 ");
    // Up raises all of the widget by one unit. With Shift, only the right edge moves, from 120 to
    // 121.
    for (const char* key : {"Up", "Shift+Right"}) Key(key);
    EXPECT_EQ(Rect(Object(20)), "40 171 121 189 ");
    // Resizing makes a new appearance, whose width is 121 - 40 = 81.
    EXPECT_EQ(FormsFormBBox(Normal(20)).right, IntToFixed(81));

    // The first key turns "a" into "a.0", the second into "a.1". Tab skips the hidden b, and c
    // becomes "c.0" and then "c.-1".
    for (const char* key : {"+", "+", "Tab", "-", "-"}) Key(key);
    EXPECT_EQ(Order(), "a.1bc.-1");

    Hold("Ctrl");
    DragBy(On(20), 0, 100);
    Release("Ctrl");
    EXPECT_EQ(Listing(), "a.1=x a.1=x b= c.-1=");
    // The copy is selected and lies 100 units lower: 171 becomes 71 and 189 becomes 89. It belongs
    // to the same field as its original.
    EXPECT_EQ(Rect(SelectedAnnot(view)), "40 71 121 89 ");

    // No dialog is set yet, which counts as canceled, so the second page stays empty.
    Menu("VelxForm:Duplicate");
    EXPECT_EQ(Widgets(1).size(), 0u);
    gEditingDialogs.duplicateOnPages = [](UIDoc*, PageRange&) { return true; };
    Menu("VelxForm:Duplicate");
    // Three widgets and the copy from the drag. The confirmed range includes this page, but the
    // page of the original gets no further copy.
    EXPECT_EQ(Widgets(0).size(), 4u);
    EXPECT_NE(Content(FormsWidgetGetAppearance(names::N, kNoAtom, Widgets(1).at(0))).find("(x)"),
              std::string::npos);
}

TEST_F(FormTool, AWidgetThatIsDraggedBackIsNotCopied) {
    FillEditingEntries();
    // At this zoom, one unit of the page takes four pixels. A distance of one pixel is a quarter
    // of a unit, so snapping brings the rectangle back to its start.
    UIPageViewZoomTo(UIDocGetPageView(view), kZoomFixed, IntToFixed(4));
    Idle();
    const Point start = On(20);
    Hold("Ctrl");
    Move(start);
    Down();
    Move({start.x + 40, start.y});
    Move({start.x + 1, start.y}); // less than one unit of the page
    Up();
    Release("Ctrl");
    EXPECT_EQ(Order(), "abc");
}

TEST_F(FormTool, SetsTheOrderOfTabs) {
    FillEditingEntries();
    Menu("VelxForm:TabOrder");
    // Looks for the black box with the tab number in the corner of the widget. The area has 13 by
    // 12 = 156 pixels, some of which belong to the white number.
    EXPECT_GT(Count({Place(20).left + 2, Place(20).top + 2, Place(20).left + 15, Place(20).top + 14}, 0), 80);
    // c goes to place 0, which gives "cab", and b to place 1, which gives "cba".
    for (int number : {22, 21}) Press(number);
    EXPECT_EQ(Order(), "cba");
    // The click beside the widgets ends the mode, so the next press only selects a.
    Press(Free());
    Press(20);
    EXPECT_EQ(Order(), "cba");
}

TEST_F(FormTool, ANewWidgetStaysOnlyWithConfirmedProperties) {
    FillEditingEntries();
    // Without a dialog the new widget counts as canceled and is removed again.
    DragBy(Free(), 50, 20);
    EXPECT_EQ(Order(), "abc");

    // These are static because the dialog is a plain function pointer, whose lambda cannot capture
    // anything.
    static std::string offered;
    static RTAtom wanted;
    gEditingDialogs.properties = [](UIDoc*, FormsWidgetProps& properties, LumObj, bool isNew) {
        offered = RTAtomGetString(properties.kind);
        if (isNew) properties.name = RTAtomGetString(properties.kind = wanted);
        properties.colors.background = Rgb(0, kFixedOne, 0);
        if (auto* text = dynamic_cast<FormsTextProps*>(&properties)) text->defaultValue = "text";
        if (auto* choice = dynamic_cast<FormsChoiceProps*>(&properties))
            choice->options = {{"p", {}}, {"q", {}}}, choice->defaultIndex = 1;
        if (auto* toggle = dynamic_cast<FormsToggleProps*>(&properties)) toggle->defaultOn = true;
        return true;
    };
    // The first new widget is offered as a text field, since no kind has been stored yet. Each
    // later one is offered with the kind confirmed before it.
    std::string last = "Text";
    int left = 0;
    for (RTAtom kind :
         {names::ListBox, names::ComboBox, names::CheckBox, names::RadioButton, names::Button, names::Text}) {
        wanted = kind;
        // The widgets are 25 wide and start 30 apart, so they do not overlap and no drag begins on
        // an earlier one.
        DragBy({Free().x + 30 * left++, Free().y}, 25, 60);
        EXPECT_EQ(std::exchange(last, RTAtomGetString(kind)), offered);
        // The widget has a kind by now, so the dialog must offer this kind rather than the stored
        // one.
        Key("Enter");
        EXPECT_EQ(offered, last);
    }
    EXPECT_EQ(Listing(), "Button= CheckBox=On ComboBox=q ListBox=q RadioButton=On Text=text a=x b= c=");
    Menu("Hand");
    for (int i = 0; i < left; i++)
        EXPECT_GT(Count({Free().x + 30 * i, Free().y, Free().x + 30 * i + 25, Free().y + 60}, 0x00FF00), 100)
            << i;
}

TEST_F(FormTool, ConfirmedPropertiesChooseNoLine) {
    FillEditingEntries();
    gEditingDialogs.properties = [](UIDoc*, FormsWidgetProps&, LumObj, bool) { return true; };
    // Pairs of the entries of a field and the value it must have after its properties are
    // confirmed unchanged. Without any entry, no line may become chosen.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"/V (e1)", "e1"}, {"/DV (e1)", "e1"}, {"/V [(e1) (e2)]", "e1 e2"}};
    // The second flag value makes the choice field a combo box, the first a list box.
    for (const std::string kind : {"/Ff 0 ", "/Ff 131072 "}) {
        for (const auto& [entries, values] : cases) {
            OpenForm({"/T (a) /FT /Ch /Opt [(e0) (e1) (e2)] " + kind + entries + Row(0)});
            Press(20);
            Key("Enter");
            const LumObj value = FormsFieldGetValue(Field(20));
            std::string found = FormsValueToText(value);
            // A value with several lines is an array, whose elements are joined with spaces. A
            // single value has no elements and is covered by the line above.
            for (LumObj one : Elements(value)) found += (found.empty() ? "" : " ") + FormsValueToText(one);
            EXPECT_EQ(found, values) << kind << entries;
            UIDocClose(view, true);
        }
    }
}

TEST_F(FormTool, AFieldThatCannotHaveItsNewNameKeepsTheOldOne) {
    FillEditingEntries();
    OpenForm({"/T (a) /FT /Tx /V (x)" + Row(0), "/T (b) /FT /Ch /Opt [(e0)] /V (e0)" + Row(1)});
    static const char* name;
    gEditingDialogs.properties = [](UIDoc*, FormsWidgetProps& properties, LumObj, bool) {
        properties.name = name;
        return true;
    };
    // The field "a" has another type. It is a widget itself, so it cannot have a kid "a.b".
    for (const char* taken : {"a", "a.b"}) {
        name = taken;
        Press(21);
        Key("Enter");
        EXPECT_NE(AlertText(), "") << name;
        Key("Enter");
        EXPECT_EQ(Listing(), "a=x b=e0");
    }
}

TEST_F(FormTool, ExportsAndImportsThroughTheMenus) {
    const std::string file = platform::DrivePath(folder + "/data.fdf");
    Menu("Hand");
    for (const char* item : {"Velxform:ExportFDF", "Velxform:ImportFDF"}) {
        Press(22);
        // The import must overwrite this text with the exported one, so both checks below expect
        // the name of the export item in c.
        Type(item);
        Menu(item);
        Type(file);
        Key("Enter");
    }
    EXPECT_EQ(Listing(), "a=x b= c=Velxform:ExportFDF");
    Use(OpenFile(folder + "/data.fdf")); // replaces the form that was open
    EXPECT_EQ(Listing(), "a=x b= c=Velxform:ExportFDF");

    // The action stores its file as a file specification, which needs one of these entries.
    FillEditingEntries();
    const LumObj action = LumNewDict(lum, true, 2);
    Start([&] {
        UIActionHandlerGetProcs(UIAppGetActionHandlerByType(names::ImportData))->properties(action, view);
    });
    Type(file);
    Key("Enter");
    EXPECT_TRUE(Has(action, names::F));
}

} // namespace
} // namespace forms
