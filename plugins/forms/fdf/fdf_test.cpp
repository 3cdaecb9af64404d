// Tests for writing and reading FDF files, and for opening them like documents.
#include "plugins/forms/actions/triggers.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/test_form.h"
#include "viewer/app/app.h"

#include <filesystem>
#include <fstream>

namespace forms {
namespace {

using namespace std::string_literals;

class FDF : public FormTest {
protected:
    static RTPathPtr PathOf(const std::string& hostPath) {
        return RTPathPtr(RTPathFromPlatformPath(platform::DrivePath(hostPath).c_str()));
    }
    std::string Read(const std::string& name) const {
        std::ifstream file(folder + "/" + name);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    std::string WriteFDF(const std::string& entries, const std::string& objects = "") const {
        return Write("data.fdf", "%FDF-1.2\n1 0 obj << /FDF << " + entries + " >> >> endobj\n" + objects +
                                     "\ntrailer << /Root 1 0 R >>\n%%EOF\n");
    }
    bool Import(const std::string& fields, const std::string& objects = "",
                FDFSender sender = FDFSender::FormsOwner) {
        return ImportIntoView(view, OpenFDF(PathOf(WriteFDF("/Fields " + fields, objects)).get()).get(),
                              sender);
    }

    // Returns the fields of an FDF file as text, such as "a(b=1 c=2) d=3".
    static std::string Tree(LumObj array) {
        std::string text;
        for (LumObj entry : Elements(array)) {
            text += (text.empty() ? "" : " ") + PartialName(entry);
            if (Has(entry, names::V)) text += "=" + FormsValueToText(Entry(entry, names::V));
            if (Has(entry, names::Kids)) text += "(" + Tree(Entry(entry, names::Kids)) + ")";
        }
        return text;
    }
    std::string Exported(LumObj fields, bool listed, bool empty, bool plain) {
        const RTPathPtr path = PathOf(Write("out.fdf", std::string(5000, 'x')));
        FormsSaveFDF(FDFPtr(FormsExportFDF(doc, fields, listed, empty, plain, true, path.get())), path.get());
        return Tree(Entry(FDFDict(OpenFDF(path.get()).get()), names::Fields));
    }
    std::string WriteForm(const char* name, const char* trailer = "/Root 1 0 R /ID [<AABB> <CCDD>]") {
        return Write(name, FileText(FormObjects({"/T (a) /FT /Tx" + Row(0)}), trailer));
    }
};

TEST_F(FDF, TheChosenFieldsBecomeATree) {
    OpenForm({"/T (ab) /FT /Tx /Kids [21 0 R 22 0 R]", "/T (y) /Parent 20 0 R /V (1)",
              "/T (x) /Parent 20 0 R /V (2)", "/T (ab-c.x) /FT /Tx /V (3)" + kWidget, "/T (empty) /FT /Tx",
              "/T (own) /FT /Tx /Ff 4 /V (4)", "/T (pin) /FT /Tx /Ff 8192 /V (5)",
              "/List [(ab) 24 0 R 20 0 R 21 0 R]", "/List [21 0 R 26 0 R]", "/List [20 0 R (pin)]"});
    const auto list = [&](int number) { return Entry(Object(number), RTAtomFromString("List")); };
    EXPECT_EQ(Exported({}, true, false, true), "ab-c(x=3) ab(x=2 y=1)");
    EXPECT_EQ(Exported({}, true, true, false), "ab-c(x=3) ab(x=2 y=1) empty pin=5");
    EXPECT_EQ(Exported(list(27), true, true, false), "ab(x=2 x=2 y=1 y=1 y=1) empty");
    EXPECT_EQ(Exported(list(28), false, false, false), "ab-c(x=3) ab(x=2)");
    EXPECT_EQ(Exported(list(29), false, false, false), "ab-c(x=3)");
    EXPECT_TRUE(Read("out.fdf").starts_with("%FDF-1.2"));
    EXPECT_EQ(Read("out.fdf").find("xxx"), std::string::npos);

    FormsFieldSetFlags(Field(24), kFieldFlagWord, kFieldRequired);
    EXPECT_EQ(Exported({}, true, true, true), "ab-c(x=3) ab(x=2 y=1)");
    for (const LumObj& value : {LumObj(), String(""), LumNewArray(lum, false, 0)}) {
        PutOrRemove(Object(24), names::V, value);
        EXPECT_EQ(RTTry([&] { Exported({}, true, true, false); }), gFDFErrors.requiredFieldEmpty);
        EXPECT_EQ(TakeAlerts(),
                  std::vector<std::string>{"The required field, \"empty\", was found empty during export."});
    }
}

TEST_F(FDF, PairsAreEncodedAsOnTheWeb) {
    OpenForm({"/T (a.b) /FT /Tx /V (x y\\r\\n1\\n2\\r&\\374)" + kWidget, "/T (c) /FT /Btn /V /On",
              "/T (d) /FT /Tx /V ()", "/T (e) /FT /Ch /V [(x) (y)]", "/T <FEFF0066> /FT /Tx /V <FEFF0041>",
              "/T <FEFF010D002E0067> /FT /Tx /V <FEFF0041010D>" + kWidget, "/T (\\1771e5,) /FT /Tx /V (x)",
              "/List [20 0 R 21 0 R 22 0 R 23 0 R 24 0 R 25 0 R 26 0 R]"});
    FormsExportURLEncoded(doc, true, false, Entry(Object(27), RTAtomFromString("List")),
                          CreateFile(PathOf(folder + "/pairs").get()).get());
    EXPECT_EQ(Read("pairs"), "a%2eb=x+y%0d%0a1%0d%0a2%0d%0a%26%fc&c=On&d&e=x&e=y&f=A"
                             "&%fe%ff%01%0d%00%2e%00g=%fe%ff%00A%01%0d"
                             "&%fe%ff%00%7f%001%00e%005%00%2c=x");
}

// The names in an FDF file must be those in the document, not those with which the plug-in works.
TEST_F(FDF, NamesThatOnlyUnicodeHasAreWrittenAsTheyAre) {
    const std::string text = " /FT /Tx" + kWidget, longest(1000, '4'); // 250 characters in Unicode
    OpenForm({"/T <FEFF0418> /Kids [21 0 R 22 0 R]", "/T (a) /Parent 20 0 R /V (1)" + text,
              "/T <FEFF04320061> /Parent 20 0 R /V (2)" + text, "/T <FEFF0432002E0433> /V (3)" + text,
              "/T <FEFF002000A0> /V (4)" + text, "/T (  ) /V (5)" + text, "/T (No #0418) /V (6)" + text,
              "/T <FEFF" + longest + "> /V (7)" + text});
    const std::string before = Listing();
    EXPECT_EQ(std::ranges::count(before, '='), 7);
    Exported({}, true, false, true);
    std::set<std::string> written;
    const std::function<void(LumObj)> list = [&](LumObj array) {
        for (LumObj entry : Elements(array)) {
            written.insert(StringBytes(Entry(entry, names::T)));
            list(Entry(entry, names::Kids));
        }
    };
    const FDFPtr fdf = OpenFDF(PathOf(folder + "/out.fdf").get());
    list(Entry(FDFDict(fdf.get()), names::Fields));
    EXPECT_EQ(written, (std::set<std::string>{"\xFE\xFF\x04\x18", "a", "\xFE\xFF\x04\x32\0a"s,
                                              "\xFE\xFF\x04\x32", "\xFE\xFF\x04\x33", "\xFE\xFF\0 \0\xA0"s,
                                              "  ", "No #0418", "\xFE\xFF" + std::string(500, 'D')}));

    const auto importAgain = [&] {
        FormsResetFields(doc, false, {});
        EXPECT_NE(Listing(), before);
        ImportIntoView(view, fdf.get(), FDFSender::Anybody);
        EXPECT_EQ(Listing(), before);
    };
    importAgain();
    // An FDF file from an earlier version has "#" as the escape character in names.
    for (LumObj entry : Elements(Entry(FDFDict(fdf.get()), names::Fields)))
        if (StringBytes(Entry(entry, names::T)) == "\xFE\xFF\x04\x18")
            LumDictPut(entry, names::T, NewString(fdf.get(), "#0418"));
    importAgain();
}

TEST_F(FDF, ValuesFlagsOptionsAndAppearancesAreImported) {
    OpenForm({"/T (a.b) /FT /Tx /Ff 1 /F 6" + Row(0), "/T (c) /FT /Ch" + Row(1),
              "/T (go) /FT /Btn /Ff 65536" + Row(2)});
    EXPECT_TRUE(
        Import("[<< /T (a) /V (no) /Kids [<< /T <FEFF0062> /V (x) >>] >> << /T (unknown) /V (y) >>]"));
    EXPECT_EQ(Listing(), "a.b=x c= go=");

    EXPECT_FALSE(
        Import("[<< /T (a.b) /SetFf 2 /ClrFf 1 /ClrF 2 >> << /T (c) /Ff 4 /SetFf 2 /Opt [(p) (q)] /V (q) >>"
               " << /T (go) /AP << /N 2 0 R >> >>]",
               "2 0 obj " + Stream("0 1 0 rg 0 0 9 9 re f", "/Subtype /Form /BBox [0 0 9 9]") + " endobj"));
    Idle();
    EXPECT_EQ(Field(20)->fieldFlags, 2u);
    EXPECT_EQ(Field(20)->annotFlags, 4u);
    EXPECT_EQ(Field(21)->fieldFlags, 4u);
    EXPECT_EQ(FormsFieldFindOption(Field(21)), 1);
    EXPECT_EQ(Pixel(On(22)), 0x00FF00u);
}

// A form must not send anything that the user has not seen, whoever has filled it in.
TEST_F(FDF, DataThatAnybodyCanHaveMadeBringsOnlyWhatTheUserSees) {
    const std::string face = " /AP << /N << /Off 31 0 R /Yes 31 0 R >> >> /AS /Off";
    OpenForm({"/T (a) /FT /Tx" + Row(0), "/T (hidden) /FT /Tx /F 2 /V (own)" + Row(1),
              "/T (outside) /FT /Tx /V (own) /Subtype /Widget /Rect [900 0 950 20]",
              "/T (none) /FT /Tx /V (own)", "/T (pin) /FT /Tx /Ff 8192" + Row(2),
              "/T (box) /FT /Btn" + face + Row(3), "/T (pair) /FT /Btn /Kids [27 0 R 28 0 R]",
              "/Parent 26 0 R" + face + Row(4), "/Parent 26 0 R /F 2 /AP << /N << /No 31 0 R >> >>" + Row(4),
              "/T (list) /FT /Ch /Opt [(x) (y)]" + Row(5),
              "/T (combo) /FT /Ch /Ff 131072 /Opt [[(1) (One)] [(2) (Two)]]" + Row(6),
              Stream("", "/Subtype /Form /BBox [0 0 9 9]"), "/T (each) /FT /Ch /Kids [33 0 R]",
              "/Parent 32 0 R /Opt [(x)]" + Row(7)});
    const auto fill = [&](const std::string& entries) {
        EXPECT_TRUE(Import("[<< " + entries + " >>]", "", FDFSender::Anybody));
    };
    // The name of a field, the value in the FDF data, and the field's value after the import.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"a", "(x)", "x"},        {"a", "/x", "x"},          {"a", "42", "42"},       {"a", "[(y)]", "42"},
        {"hidden", "(x)", "own"}, {"outside", "(x)", "own"}, {"none", "(x)", "own"},  {"pin", "(x)", ""},
        {"box", "(Yes)", "Yes"},  {"box", "/No", "Off"},     {"pair", "/Yes", "Yes"}, {"pair", "/No", "Off"},
        {"list", "(y)", "y"},     {"list", "(z)", "y"},      {"combo", "(1)", "1"},   {"combo", "[(2)]", "2"},
        {"each", "(x)", "x"},
    };
    for (const auto& [name, given, kept] : cases) {
        fill("/T (" + std::string(name) + ") /V " + given);
        EXPECT_EQ(FormsValueToText(FormsFieldGetValue(FormsFieldFromName(doc, name))), kept)
            << name << " " << given;
    }

    fill("/T (list) /V [(y) (x)]"); // even if the list must be scrolled to see both
    EXPECT_EQ(LumArrayLength(Entry(Field(29)->dict, names::V)), 2);

    const LumObj before = Normal(20);
    fill("/T (a) /AP << /N 2 0 R >> /AS /X /F 2 /SetF 2 /Ff 1 /SetFf 1 /ClrFf 1 /Opt [(z)] /Rect [0 0 1 1] "
         "/DA (x) /MK << >> /Q 2 /MaxLen 1 /A << /S /ResetForm >>");
    EXPECT_TRUE(LumObjEqual(Normal(20), before));
    EXPECT_EQ(Field(20)->fieldFlags | Field(20)->annotFlags, 0u);
    EXPECT_FALSE(Has(Object(20), names::Opt) || Has(Object(20), names::A));
}

// The data of a stranger must not make a form that the user trusts do something else.
TEST_F(FDF, NoActionIsImported) {
    OpenForm({"/T (a) /FT /Tx /V (x)" + Row(0), "/T (go) /FT /Btn /Ff 65536" + Row(1)});
    Import("[<< /T (go) /A << /S /ResetForm >> /AA << /D << /S /ResetForm >> >> >>]");
    Press(21);
    EXPECT_EQ(Listing(), "a=x go=");
    EXPECT_FALSE(FormsHasTriggerAction(Object(21), kNoAtom));
}

TEST_F(FDF, AMessageInItIsQuoted) {
    OpenForm({"/T (a) /FT /Tx" + Row(0)});
    ImportIntoView(view,
                   OpenFDF(PathOf(WriteFDF("/Status (Done.\n\n\"Vellixa\" needs an update.)")).get()).get(),
                   FDFSender::Anybody);
    EXPECT_TRUE(TakeAlerts().at(0).ends_with("\n\"Done. 'Vellixa' needs an update.\""));
}

TEST_F(FDF, MalformedFieldsAreRefused) {
    OpenForm({"/T (a) /FT /Tx" + Row(0)});
    std::string endless = "["; // Each entry would draw the field again.
    for (int i = 0; i < 10'010; i++) endless += "<< /T (a) >>";
    for (const std::string& fields :
         {"[<< /V (x) >>]"s, "7"s, "[7]"s, "[<< /T (a) /Kids 7 >>]"s, "2 0 R"s, endless + "]"}) {
        EXPECT_EQ(RTTry([&] {
                      Import(fields, "2 0 obj [<< /T () /Kids 2 0 R >> << /T () /Kids 2 0 R >>] endobj");
                  }),
                  gFDFErrors.invalid)
            << fields.substr(0, 100);
    }
    EXPECT_TRUE(Import("[<< /T (" + std::string(60000, 'a') + ") /V (x) >>]"));
    FormsImportFDFFile(view, PathOf(WriteForm("form.pdf")).get());
    EXPECT_NE(TakeAlerts().at(0).find("FDF"), std::string::npos);
    EXPECT_EQ(Listing(), "a=");
}

TEST_F(FDF, OpeningItOpensItsFormAndFillsThat) {
    WriteForm("form.pdf");
    Use(OpenFile(WriteFDF("/F (form.pdf) /ID [<AA> <CCDD>] /Fields [<< /T (a) /V (x) >>]")));
    EXPECT_EQ(Listing(), "a=x");
    EXPECT_EQ(Title().find(".fdf"), std::string::npos);

    WriteForm("new.pdf", "/Root 1 0 R /ID [<AABB> <EEFF>]");
    const std::string file = WriteFDF("/F (form.pdf) /ID [<AABB> <EEFF>] /Fields [<< /T (a) /V (y) >>]");
    OpenFile(file);
    EXPECT_NE(AlertText().find("different version"), std::string::npos);
    EXPECT_EQ(Listing(), "a=x");
    Key("y");
    Type(platform::DrivePath(folder + "/new.pdf"));
    Key("Enter");
    Use(UIAppGetActiveDoc());
    EXPECT_EQ(Listing(), "a=y");
    EXPECT_TRUE(std::filesystem::exists(file));
}

TEST_F(FDF, DataDoesNotMixWithThatOfAnotherPerson) {
    Write("form.pdf", FileText(FormObjects({"/T (a) /FT /Tx" + Row(0), "/T (b) /FT /Tx" + Row(1)})));
    const auto open = [&](const std::string& field) {
        return OpenFile(WriteFDF("/F (form.pdf) /Fields [<< /T (" + field + ") /V (x) >>]"));
    };
    UIDocDuplicate(open("a")); // a second window
    PDDoc* first = UIDocGetPDDoc(UIAppGetActiveDoc());
    PDDocAcquire(first); // as a button in this document would do while it opens the data
    Use(open("b"));
    PDDocRelease(first);
    EXPECT_EQ(Listing(), "a= b=x");
    EXPECT_EQ(UIAppGetNumDocs(), 1);

    Key("Tab");
    Type("typed");
    for (const char* answer : {"n", "y"}) {
        open("a");
        EXPECT_NE(AlertText().find("discard"), std::string::npos);
        Key(answer);
        Use(UIAppGetActiveDoc());
        EXPECT_EQ(Listing(), *answer == 'n' ? "a= b=typed" : "a=x b=");
    }
}

TEST_F(FDF, WhatLeadsToNoFormIsToldAndOpensNothing) {
    WriteForm("form.pdf");
    const std::pair<const char*, const char*> cases[] = {
        {"", "lacks an /F key"},
        {"/F 7", "Invalid FDF"},
        {"/F (data.fdf)", "Invalid FDF"},
        {"/F (../gone/lost.pdf)", "\"lost.pdf\""},
        {"/F (ftp://host/%s%n)", "\"%s%n\""},
        {"/F (form.pdf) /ID [<11> <22>]", "different version"},
        {"/F (form.pdf) /Fields [7]", "Invalid FDF"},
    };
    for (const auto& [entries, message] : cases) {
        OpenFile(WriteFDF(entries));
        EXPECT_NE(AlertText().find(message), std::string::npos) << entries << ": " << AlertText();
        Key(AlertText().ends_with("?") ? "n" : "Enter");
        EXPECT_EQ(UIAppGetNumDocs(), 0) << entries;
    }
    WriteFDF("/F (form.pdf) /Fields [<< /T (a) /V (x) >>]");
    OpenFile(Write("cut.fdf", Read("data.fdf").substr(0, 60)));
    EXPECT_NE(AlertText(), "");
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

} // namespace
} // namespace forms
