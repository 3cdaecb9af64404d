// Tests for the names, attributes and values of fields, hooks and repairs of damaged forms.
#include "docmodel/navigation/annotations.h"
#include "docmodel/security/security.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/test_form.h"

#include <fstream>

namespace forms {
namespace {

const std::string kText = "/FT /Tx" + kWidget;

TEST_F(FormTest, FieldsGetTheirNamesAlsoInDamagedForms) {
    const std::string longName(10000, 'x');
    const struct {
        std::vector<std::string> objects;
        std::string listing;
        std::string form = kDefaults;
    } cases[] = {
        {{"/T (a) /Kids [21 0 R 22 0 R]", "/T (b) /Parent 20 0 R /V (1)" + kText,
          "/T 7 /Parent 20 0 R" + kText},
         "a.7= a.b=1"},
        {{"/T (a) /V (1) /Kids [21 0 R 22 0 R]", "/Parent 20 0 R" + kText, "/Parent 20 0 R" + kText},
         "a=1 a=1"},
        {{"/T (a) /AI [5 3 90] /Kids [21 0 R 22 0 R]", "/Parent 20 0 R /V (x)" + kText,
          "/Parent 20 0 R" + kText},
         "a.7= a.8=x"},
        {{"/T (a) /AI [5 3] /Kids [21 0 R 22 0 R]", "/Parent 20 0 R /V (x)" + kText,
          "/Parent 20 0 R" + kText},
         "a.5=x a.6="},
        {{"/T (a.b.c) /V (1)" + kText, "/T (a.b.d) /V (2)" + kText}, "a.b.c=1 a.b.d=2"},
        {{"/T <FEFF00E420AC> /V <FEFF00FC0416>" + kText, "/T <FEFF0416>" + kText, "/T <FEFF0417>" + kText},
         "\1770416= \1770417= \xE4\xA0=\xFC?"},
        // Roots of one name become widgets of one field, which keeps the value that one of them has.
        {{"/T (a) /V (1)" + kText, "/T (a)" + kText, "/T (a)" + kText}, "a=1 a=1 a=1", kNeedAppearances},
        {{"/T (a) /FT /Tx /Kids [21 0 R]", "/T (b) /Parent 20 0 R /V (1)" + kWidget, "/T (a) /Kids [23 0 R]",
          "/T (c) /Parent 22 0 R" + kText},
         "a.b=1 a.c=",
         kNeedAppearances},
        // The default value is only for resetting the form.
        {{"/T (a) /DV (1)" + kText}, "a=", kNeedAppearances},
        // Objects that are not fields do not prevent the others from working.
        {{"/T (a) /Kids [20 0 R 20 0 R 21 0 R 99 0 R 3]", "/T (b) /Parent 20 0 R" + kText}, "a.b="},
        {{"/T (a) /Kids [21 0 R]", "/T (b) /Parent 22 0 R" + kText, "/T (c) /Parent 21 0 R",
          "/T (ok)" + kText},
         "ok=",
         kNeedAppearances},
        {{"/T (" + longName + ")" + kText, "/T (ok)" + kText}, "ok="},
        {{"/T (a) /Kids [21 0 R 22 0 R]", "/T (b.c) /Parent 20 0 R" + kText, "/T (d) /Parent 20 0 R" + kText},
         "a.d="},
    };
    for (const auto& each : cases) {
        OpenForm(each.objects, each.form);
        EXPECT_EQ(Listing(), each.listing) << each.objects[0].substr(0, 60);
        UIDocClose(view, false);
    }
}

TEST_F(FormTest, TheFormMayStandInTheCatalogItself) {
    Objects objects =
        Pages({""}, "/" + std::string(RTAtomGetString(names::InteractiveForm)) + " << /Fields [20 0 R] >>");
    objects.emplace_back(20, "<< /T (a) /V (1)" + kText + ">>");
    Use(Open(objects));
    EXPECT_EQ(Listing(), "a=1");
}

TEST_F(FormTest, RepairsLeaveASoundTreeAndHideWhatFitsNowhere) {
    OpenUndrawn({"/T (a.b) /FT /Btn" + kWidget, "/T (a.b)" + kText});
    EXPECT_EQ(Listing(), "a.b=");
    const LumObj root = LumArrayGet(Entry(Form(), names::Fields), LengthOf(Entry(Form(), names::Fields)) - 1);
    EXPECT_EQ(StringText(Entry(root, names::T)), "a");
    EXPECT_TRUE(LumObjEqual(Entry(Object(21), names::Parent), root));
    EXPECT_EQ(PDAnnotGetFlags(Object(20)), 3);
    EXPECT_TRUE(Has(Form(), names::WasRepaired));

    // The viewer cannot remove the hidden widget, but the other field must stay.
    Save("out.pdf");
    EXPECT_EQ(Listing(), "a.b=");
    EXPECT_FALSE(Has(Form(), names::WasRepaired));
}

TEST_F(FormTest, AttributesAndFlagsAreInherited) {
    OpenForm({"/T (a) /FT /Btn /Ff 2 /F 4 /Q 2 /V /Yes /Kids [21 0 R]", "/T (b) /Parent 20 0 R" + kWidget});
    FormField* kid = Field(21);
    EXPECT_EQ(FormsFieldGetType(kid), names::Btn);
    EXPECT_EQ(FormsFieldGetFlags(kid, kFieldFlagWord), 2u);
    EXPECT_EQ(FormsFieldGetFlags(kid, kAnnotFlagWord), 0u);
    EXPECT_EQ(IntegerOf(FormsGetAttribute(kid, kAttributeQuadding)), 2);
    EXPECT_EQ(StringText(FormsGetAttribute(kid, kAttributeAppearance)), "/Helv 10 Tf 0 g");
    EXPECT_EQ(NameOf(FormsFieldGetValue(kid)), names::Off); // not the value of the parent field
    EXPECT_FALSE(FormsFieldIsTerminal(kid->parent));

    FormsFieldSetFlags(kid->parent, kFieldFlagWord, 1);
    EXPECT_EQ(kid->fieldFlags, 1u);
    FormsFieldSetFlags(kid, kFieldFlagWord, 4);
    EXPECT_TRUE(Has(kid->dict, names::Ff));
    FormsFieldSetFlags(kid, kFieldFlagWord, 1);
    EXPECT_FALSE(Has(kid->dict, names::Ff));
    PDAnnotSetFlags(kid->dict, kAnnotHidden);
    EXPECT_EQ(kid->annotFlags, 2u);
}

TEST_F(FormTest, FieldsAreEnumeratedByBucketsNewestFirst) {
    // The hash buckets of the names: A 15, X 15, AB 11, B 0. The root fields are loaded from the last to the
    // first.
    OpenUndrawn({"/T (B)" + kText, "/T (X)" + kText, "/T (AB)" + kText, "/T (A)" + kText});
    FormsDocLoadFields(doc);
    std::string order;
    for (FormField* field : ListFields(doc, false, false)) order += field->name->text + " ";
    EXPECT_EQ(order, "X A AB B ");
}

std::string journal;
void Note(FormsEvent*, RTWord letter) { journal += char(letter); }
void NoteFailure(RTErrorCode, FormsEvent*, RTWord letter) { journal += char(std::toupper(int(letter))); }

TEST_F(FormTest, HooksSeeChangeAndRefuseValues) {
    OpenForm({"/T (a) /V (old)" + kText});
    FormsAddHook(kHookValueWillChange, Note, NoteFailure, 'a');
    FormsAddHook(kHookValueDidChange, Note, nullptr, 'z');
    const struct {
        FormsHookProc hook;
        const char *value, *journal, *listing;
        RTErrorCode error;
    } cases[] = {
        {nullptr, "old", "ac", "a=old", 0},
        {nullptr, "new", "acz", "a=new", 0},
        {[](FormsEvent* event, RTWord) { event->cancel = 1; }, "x", "ac", "a=new", 0},
        {[](FormsEvent*, RTWord) { Raise(kErrorListFull); }, "x", "aAB", "a=new", kErrorListFull},
        {[](FormsEvent* event, RTWord) { FormsFieldSetValue(event->field, {}); }, "again", "acz", "a=again",
         0},
        {[](FormsEvent* event, RTWord) { event->value = LumDirectInteger(5); }, "x", "acz", "a=5", 0},
        {[](FormsEvent* event, RTWord) { FormsFieldUnregister(event->field); }, "x", "ac", "", 0},
    };
    for (const auto& each : cases) {
        journal.clear();
        const int32_t ids[] = {FormsAddHook(kHookValueWillChange, each.hook, NoteFailure, 'b'),
                               FormsAddHook(kHookValueWillChange, Note, NoteFailure, 'c')};
        EXPECT_EQ(RTTry([&] { FormsFieldSetValue(Field(20), String(each.value)); }), each.error);
        EXPECT_EQ(journal, each.journal);
        EXPECT_EQ(Listing(), each.listing);
        for (int32_t id : ids) FormsRemoveHook(kHookValueWillChange, id);
        EXPECT_EQ(RTTry([&] { FormsRemoveHook(kHookValueWillChange, ids[0]); }), kErrorBadParameter);
    }
}

TEST_F(FormTest, ARadioGroupHasOneValueWhicheverWidgetIsAsked) {
    OpenForm({"/T (r) /FT /Btn /Ff 32768 /Kids [21 0 R 22 0 R]",
              "/Parent 20 0 R /V /A /AS /A /AP << /N << /A 23 0 R >> >>" + kWidget,
              "/Parent 20 0 R /AS /Off /AP << /N << /B 23 0 R >> >>" + kWidget,
              Stream("", "/BBox [0 0 1 1]")});
    FormsFieldSetValue(Field(20), LumDirectName(names::B)); // No widget has a field object yet.
    EXPECT_EQ(NameOf(Entry(Object(20), names::V)), names::B);
    EXPECT_FALSE(Has(Object(21), names::V));
    EXPECT_EQ(FormsWidgetGetState(Object(21)), names::Off);
    EXPECT_EQ(FormsWidgetGetState(Object(22)), names::B);

    FormsFieldSetValue(Field(21), LumDirectName(names::Off));
    EXPECT_FALSE(Has(Object(20), names::V));
    EXPECT_EQ(FormsWidgetGetState(Object(22)), names::Off);
}

TEST_F(FormTest, ADefaultValueMustBeAnOption) {
    OpenForm({"/T (l) /FT /Ch /Opt [[(x) (1)] [null (y)] [(x) (3)]] /Three [(x) (y) (x) (y)] /Two [(y) (x)]" +
              kWidget});
    FormField* list = Field(20);
    FormsFieldSelectOption(list, 0);
    EXPECT_EQ(FormsFieldFindOption(list), 2);
    FormsFieldReset(list);
    EXPECT_EQ(Listing(), "l=");
    EXPECT_FALSE(FormsFieldSetDefaultValue(list, String("z")));
    EXPECT_FALSE(FormsFieldSetDefaultValue(list, Entry(list->dict, RTAtomFromString("Three"))));
    EXPECT_FALSE(Has(list->dict, names::DV));
    EXPECT_TRUE(FormsFieldSetDefaultValue(list, String("y")));
    EXPECT_EQ(Listing(), "l=y");
    const LumObj two = Entry(list->dict, RTAtomFromString("Two"));
    EXPECT_TRUE(FormsFieldSetDefaultValue(list, two));
    EXPECT_TRUE(FormsValuesEqual(FormsFieldGetValue(list), two));
}

TEST_F(FormTest, ASavedFileHasTheValuesButNoPassword) {
    OpenForm({"/T (user)" + kText, "/T (pin) /Ff 8192" + kText});
    FormsFieldSetValue(Field(20), String("Ada"));
    FormsFieldSetValue(Field(21), String("sesame"));
    EXPECT_NE(Content(Normal(21)).find("(******)"), std::string::npos);
    const std::string path = Save("out.pdf");
    std::ifstream file(path);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}).find("sesame"), std::string::npos);
    Use(OpenFile(path));
    EXPECT_EQ(Listing(), "pin= user=Ada");
}

TEST_F(FormTest, TheFormIsSilentDuringASaveAndAnswersAfterAFailedOne) {
    OpenForm({"/T (a)" + kText});
    FormField* before = Field(20);
    PDDocSaveParams params = {.flags = kSaveFull | kSaveBecomesFile};
    PDDocWillSaveExBROADCAST(doc, reinterpret_cast<RTWord>(&params));
    EXPECT_EQ(Listing(), "");
    PDDocDidSaveBROADCAST(doc, kErrorSaveCanceled);
    EXPECT_FALSE(FormsFieldIsValid(before));
    EXPECT_EQ(Listing(), "a=");
}

TEST_F(FormTest, SomeDocumentsHaveNoFieldsAndStayAsTheyAre) {
    Use(OpenPages({""}));
    EXPECT_FALSE(FormsDocHasForm(doc));
    EXPECT_EQ(Listing(), "");
    EXPECT_EQ(FindDocRecord(doc), nullptr);
    EXPECT_FALSE(PDDocGetFlags(doc) & kDocChanged);

    OpenForm({"/T (a)" + kText}, "/" + std::string(RTAtomGetString(names::InteractiveForm)) + " 0.7");
    EXPECT_EQ(Field(20), nullptr);

    const std::string path =
        platform::DrivePath(Write("locked.pdf", FileText(FormObjects({"/T (a)" + kText}))));
    const PDDocPtr locked(
        PDDocOpen(RTPathPtr(RTPathFromPlatformPath(path.c_str())).get(), nullptr, nullptr, true));
    PDDocRemovePermissions(locked.get(), kMayChange);
    EXPECT_FALSE(FormsDocHasForm(locked.get()));
    EXPECT_EQ(FormsFieldFromLumObj(LumDocGetObject(PDDocGetLumDoc(locked.get()), 20)), nullptr);
}

} // namespace
} // namespace forms
