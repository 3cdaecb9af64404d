// Tests for changes to the tree of fields, copies, and text appearances.
#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/text_appearance.h"
#include "plugins/forms/model/tree.h"
#include "plugins/forms/test_form.h"

namespace forms {
namespace {

const std::string kText = "/FT /Tx" + kWidget;

bool Shows(LumObj stream, const std::string& part) {
    return FormViewer::Content(stream).find(part) != std::string::npos;
}

TEST_F(FormTest, ASecondWidgetSplitsTheFieldAndBothShowTheValue) {
    // Objects 20 to 23 are a text field merged with its widget, a bare widget, a widget with its
    // own type Btn, and another bare widget.
    OpenForm({"/T (a) /V (Ulm) /Ff 2 /Q 1" + kText, kWidget, "/FT /Btn" + kWidget, kWidget});
    static int splits;
    FormsAddHook(
        kHookFieldSplit, [](FormsEvent*, RTWord) { splits++; }, nullptr, 0);
    // The widget's type Btn differs from the type Tx of the field a, so it cannot join.
    EXPECT_EQ(FormsWidgetMakeField(Object(22), "a"), nullptr);
    // The empty parts after the dots are dropped, so this widget joins the field a. That splits
    // object 20 into a parent and a widget. The next join only adds a third kid to the parent, so
    // the hook runs once.
    ASSERT_NE(FormsWidgetMakeField(Object(21), "a.."), nullptr);
    ASSERT_NE(FormsWidgetMakeField(Object(23), "a"), nullptr);
    EXPECT_EQ(splits, 1);

    const LumObj parent = Entry(Object(20), names::Parent);
    EXPECT_EQ(LengthOf(Entry(parent, names::Kids)), 3);
    ASSERT_EQ(LengthOf(Entry(Form(), names::Fields)), 1);
    EXPECT_TRUE(LumObjEqual(LumArrayGet(Entry(Form(), names::Fields), 0), parent));
    for (RTAtom key : {names::T, names::FT, names::Ff, names::V, names::Q})
        EXPECT_TRUE(Has(parent, key) && !Has(Object(20), key)) << RTAtomGetString(key);
    EXPECT_TRUE(Shows(Normal(21), "(Ulm)"));
    FormsFieldSetValue(Field(21), String("Graz"));
    EXPECT_TRUE(Shows(Normal(20), "(Graz)") && Shows(Normal(23), "(Graz)"));
}

TEST_F(FormTest, TheFirstFieldMakesTheForm) {
    Objects objects = Pages({""}, "", "/Annots [20 0 R]");
    objects.emplace_back(20, "<<" + kText + ">>");
    Use(Open(objects));
    for (const std::string& name : {std::string("..."), std::string(256, 'x')})
        EXPECT_EQ(FormsFieldCreate(Object(20), name), nullptr);
    ASSERT_NE(FormsFieldCreate(Object(20), "a.b.c"), nullptr);
    EXPECT_EQ(Listing(), "a.b.c=");
    const LumObj form = FormsDocGetFormDict(doc);
    EXPECT_EQ(StringText(Entry(form, names::DA)), "/Helv 0 Tf 0 g ");
    const LumObj font = FontInResources(Entry(form, names::DR), names::Helv);
    EXPECT_EQ(LengthOf(Entry(Entry(font, names::Encoding), names::Differences)), 140);
}

TEST_F(FormTest, RenamingAndRemovingLeaveNoEmptyAncestors) {
    OpenForm({"/T (a.b.c) /V (1)" + kText, "/T (x.y)" + kText});
    Listing();
    // x is already the parent of x.y, so it cannot become the name of a field with a value.
    EXPECT_EQ(RTTry([&] { FormsFieldRename(Field(20), "x"); }), kErrorBadParameter);
    FormsFieldRename(Field(20), "x.z");
    EXPECT_EQ(Listing(), "x.y= x.z=1");
    // The renamed field was the only one below a and a.b, so both must go. The single root is now
    // x, with the kids y and z.
    EXPECT_EQ(FormsFieldFromName(doc, "a"), nullptr);
    EXPECT_EQ(LengthOf(Entry(Form(), names::Fields)), 1);

    const PDPagePtr page(PDDocAcquirePage(doc, 0));
    // Object 21 is the annotation with index 1 in the next line. While it is busy, the notice of
    // its removal must not remove the field x.y.
    FormsWidgetSetBusy(Object(21), true);
    PDPageWillRemoveAnnotBROADCAST(page.get(), 1);
    FormsWidgetDetach(Object(20), true); // The field stays, because it has a value.
    EXPECT_EQ(Listing(), "x.y= x.z=1");
    // Object 20 no longer stands for a field, although x.z is still listed with its value.
    EXPECT_EQ(Field(20), nullptr);
    PDDocWillDeletePagesBROADCAST(doc, 0, 0);
    EXPECT_EQ(Listing(), "x.z=1");
}

TEST_F(FormTest, OnlyTheLastWidgetOfAFieldCanChangeItsType) {
    // The flags 4098 are 4096 + 2. In a text field 4096 means multiline, while 2 means required in
    // a field of any type. So only 2 may survive the change to Ch below.
    OpenForm({"/T (a) /FT /Tx /Ff 4098 /Kids [21 0 R 22 0 R]", "/Parent 20 0 R" + kWidget,
              "/Parent 20 0 R" + kWidget});
    EXPECT_FALSE(FormsFieldSetType(Field(21), names::Ch));
    FormsWidgetDetach(Object(22), false);
    EXPECT_TRUE(FormsFieldSetType(Field(21), names::Ch));
    // With one widget left, the field and the widget become one dictionary. Object 21 takes the
    // place of object 20 among the root fields, and needs neither Parent nor Kids.
    EXPECT_EQ(FormsFieldFromName(doc, "a"), Field(21));
    EXPECT_EQ(Field(21)->fieldFlags, 2u);
    EXPECT_FALSE(Has(Object(21), names::Parent) || Has(Object(21), names::Kids));
    EXPECT_TRUE(LumObjEqual(LumArrayGet(Entry(Form(), names::Fields), 0), Object(21)));
}

TEST_F(FormTest, AWidgetBesideANamedKidKeepsItsType) {
    OpenForm({"/T (a) /FT /Tx /Kids [21 0 R 22 0 R]", "/Parent 20 0 R" + kWidget,
              "/T (b) /Parent 20 0 R" + kWidget});
    Listing();
    EXPECT_FALSE(FormsFieldSetType(Field(21), names::Ch));
    // The listing is sorted as text, and "." comes before "=", so a.b precedes a.
    EXPECT_EQ(Listing(), "a.b= a=");
}

TEST_F(FormTest, ADuplicateSharesTheValueOnlyUnderTheSameName) {
    OpenForm({"/T (a) /V (1) /MK << /BC [1 0 0] >>" + kText, kWidget, "/Note 1"});
    // Object 22 starts as neither a field nor a widget. It receives the type of the source, but
    // not its value, because the name differs, and not its rectangle.
    FormField* plain = FormsFieldDuplicate(Object(22), Field(20), "b");
    EXPECT_EQ(FormsFieldGetType(plain), names::Tx);
    EXPECT_FALSE(Has(Object(22), names::Rect));
    // Without a name, the duplicate keeps the name a. It therefore shares the value 1, and also
    // takes over the red border.
    FormsFieldDuplicate(Object(21), Field(20), nullptr);
    EXPECT_EQ(Listing(), "a=1 a=1 b=");
    EXPECT_TRUE(Shows(Normal(21), "1 0 0 RG") && Shows(Normal(21), "(1)"));
}

TEST_F(FormTest, WidgetsOfNewPagesAndNewWidgetsAreTakenIn) {
    OpenUndrawn({"/T (a)" + kText, kWidget});
    // Makes the field an orphan, so that the notice about new pages has something to find. No page
    // is really inserted.
    RemoveRoot(Form(), Object(20));
    PDDocDidInsertPagesBROADCAST(doc, -1, reinterpret_cast<RTWord>(doc), 0, 0, 0);
    EXPECT_EQ(LengthOf(Entry(Form(), names::Fields)), 1);
    EXPECT_FALSE(Has(Form(), names::NeedAppearances));
    PDAnnotWasCreatedBROADCAST(Object(21), PDPagePtr(PDDocAcquirePage(doc, 0)).get());
    EXPECT_EQ(PDAnnotGetFlags(Object(21)), kAnnotPrint);
}

TEST_F(FormTest, ACopyOutlivesTheDocumentThatItCameFrom) {
    OpenForm({});
    // The next OpenForm replaces `lum`, so the target must be remembered first.
    LumDoc* target = lum;
    // Object 20 refers to itself and twice to object 21, which refers to itself through its
    // resources. The copy must keep this graph: it must neither recurse without end nor copy
    // object 21 twice. The hexadecimal data 616263 is "abc".
    OpenForm({"/A [20 0 R (text) 21 0 R 21 0 R]",
              Stream("616263>", "/Filter /ASCIIHexDecode /Resources << /X 21 0 R >>")});
    const LumObj copy = FormsCopyObject(target, true, Object(20));
    UIDocClose(view, false);
    const std::vector<LumObj> elements = Elements(Entry(copy, names::A));
    ASSERT_EQ(elements.size(), 4u);
    EXPECT_TRUE(LumObjEqual(elements[0], copy));
    EXPECT_EQ(StringText(elements[1]), "text");
    EXPECT_EQ(Content(elements[2]), "abc");
    EXPECT_TRUE(LumObjEqual(elements[3], Entry(Entry(elements[2], names::Resources), names::X)));
}

TEST_F(FormTest, DefaultAppearanceStringsAreReadAndWritten) {
    OpenForm({});
    // Each pair holds a given string and what is written for it, or null if parsing must fail. Tf
    // comes first, and settings with their default value, such as 100 Tz and 0 Tc, are dropped.
    // #20 is a blank in a name, but #2_ is no valid escape, so its # is written as #23. Mode 1
    // only strokes, so the fill colour is dropped; mode 3 paints nothing, so both colours fall
    // back to black. Failures include a missing font, a colour above 1 and a surplus operand.
    const std::pair<const char*, const char*> cases[] = {
        {"0 0 1 rg\n/Helv 12 Tf", "/Helv 12 Tf 0 0 1 rg "},
        {"/F#201 9.5 Tf 100 Tz 0 Tc -1 Tw .5 g", "/F#201 9.5 Tf -1 Tw 0.5 g "},
        {"/F#2_ 9 Tf", "/F#232_ 9 Tf 0 g "},
        {"/TiRo 0 Tf 2 Tr 1 0 0 RG 0 0 0 1 k", "/TiRo 0 Tf 2 Tr 1 0 0 RG 0 0 0 1 k "},
        {"/F 1 Tf 3 Tr 1 g 1 G", "/F 1 Tf 3 Tr 0 G 0 g "},
        {"/F 1 Tf 1 Tr 1 g 1 G", "/F 1 Tf 1 Tr 1 G "},
        {"0 0 0 1 k", nullptr},
        {"/F 1 Tf 2 g", nullptr},
        {"/F 1 Tf 0 0 0 0 0 k", nullptr},
        {"", nullptr},
    };
    for (const auto& [given, written] : cases) {
        std::string result;
        EXPECT_EQ(RTTry([&] { result = FormsWriteDA(FormsParseDA(String(given))); }),
                  written ? 0 : kErrorBadStructure)
            << given;
        EXPECT_EQ(result, written ? written : "");
    }
}

TEST_F(FormTest, ChangingATextAppearanceDrawsTheFieldsThatHaveIt) {
    OpenForm({"/T (a) /V (x)" + kText, "/T (b) /V (y)" + kText});
    FormsTextAppearance own = FormsFieldGetTextAppearance(Field(20));
    own.font = names::Courier;
    FormsFieldSetTextAppearance(Field(20), &own);
    EXPECT_EQ(FormsFieldGetTextAppearance(Field(20)).font, names::Courier);

    FormsFormSetTextAppearance(Form(), {.size = IntToFixed(7), .font = names::Times_Bold});
    // Object 20 keeps its own font, and the size 10 that it had from the form when its appearance
    // was read. Only object 21 follows the form.
    EXPECT_TRUE(Shows(Normal(20), "/Cour 10 Tf"));
    EXPECT_TRUE(Shows(Normal(21), "/TiBo 7 Tf"));
    FormsFieldSetTextAppearance(Field(20), nullptr);
    EXPECT_TRUE(Shows(Normal(20), "/TiBo 7 Tf"));
}

} // namespace
} // namespace forms
