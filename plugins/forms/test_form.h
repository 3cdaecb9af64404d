// A viewer for tests and benchmarks with forms. The plug-in's code is linked in, so that tests can call its
// functions.
//
//     OpenForm({"/FT /Tx /T (city) /V (Ulm)" + kWidget});
//     EXPECT_EQ(Listing(), "city=Ulm");
#pragma once

#include "docmodel/docmodel_api.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/streams/stream_data.h"
#include "platform/control/files/drives.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fillin/controls.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/plug_in.h"
#include "shell/test_viewer.h"
#include "support/files/stream.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

#include <set>

namespace forms {

inline const std::string kWidget = " /Subtype /Widget /Rect [10 10 110 30] ";
inline const std::string kDefaults = " /DA (/Helv 10 Tf 0 g) /DR << /Font << /Helv 4 0 R >> >> ";
inline const std::string kNeedAppearances = kDefaults + "/NeedAppearances true";

// Returns the entries of a widget in one of nine rows on the page. Row 0 is at the top.
inline std::string Row(int row) {
    return " /Subtype /Widget /MK << /BC [0] >> /Rect [10 " + std::to_string(170 - 20 * row) + " 110 " +
           std::to_string(188 - 20 * row) + "] ";
}

class FormViewer : public TestViewer {
public:
    void LaunchWithForms() {
        Launch();
        StartForms();
    }
    void StartForms() {
        gPlugIn.module = platform::LoadModule(platform::DrivePath(PROGRAMS "/plug_ins/formplug.api"));
        gPlugIn.extension = gRTExtension;
        kPlugIn.exportTables();
        kPlugIn.initialize();
    }

    // Returns the objects of a document with one page and a form. `objects` are streams or the entries of
    // dictionaries, numbered from 20 on. Widgets are put on the page. Objects with a name (/T) and no parent
    // become root fields. Object 4 is the font Helvetica.
    static Objects FormObjects(const std::vector<std::string>& objects, const std::string& form = kDefaults) {
        Objects own;
        std::string roots, annots;
        for (const std::string& text : objects) {
            const auto has = [&](const char* part) { return text.find(part) != text.npos; };
            const int number = kFirstObject + int(own.size());
            own.emplace_back(number, has("endstream") ? text : "<< " + text + " >>");
            if (has("/T ") && !has("/Parent")) roots += std::to_string(number) + " 0 R ";
            if (has("/Widget")) annots += std::to_string(number) + " 0 R ";
        }
        own.emplace_back(4, "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
        own.emplace_back(5, "<< /Fields [" + roots + "] " + form + " >>");
        Objects all = Pages({""}, "/" + std::string(RTAtomGetString(names::InteractiveForm)) + " 5 0 R",
                            "/Annots [" + annots + "]");
        all.insert(all.end(), own.begin(), own.end());
        return all;
    }

    void Use(UIDoc* opened) {
        view = opened;
        doc = UIDocGetPDDoc(view);
        lum = PDDocGetLumDoc(doc);
    }
    void OpenForm(const std::vector<std::string>& objects, const std::string& form = kDefaults) {
        Use(Open(FormObjects(objects, form)));
    }

    // Opens a form without drawing its page. Drawing would create the field objects before the test does.
    void OpenUndrawn(const std::vector<std::string>& objects) {
        const std::string file = Write("undrawn.pdf", FileText(FormObjects(objects)));
        Use(UIDocOpenFromFile(RTPathPtr(RTPathFromPlatformPath(platform::DrivePath(file).c_str())).get(),
                              nullptr, nullptr));
    }

    LumObj Object(int number) const { return LumDocGetObject(lum, number); }
    LumObj Form() const { return Object(5); }
    LumObj String(std::string_view text) const { return NewString(lum, text); }
    FormField* Field(int number) const { return FormsFieldFromLumObj(Object(number)); }

    std::string Value(int number) const { return FormsValueToText(FormsFieldGetValue(Field(number))); }

    // Returns the rectangle on the screen of a widget on the current page.
    UIRect32 Place(int number) const {
        UIPageView* pageView = UIDocGetPageView(view);
        const UIRect rect = InWindow(pageView, WidgetRect(pageView, Object(number)));
        const Point corner = In(UIPageViewGetUIView(pageView), rect.left, rect.top);
        return {corner.x, corner.y, corner.x + rect.right - rect.left, corner.y + rect.bottom - rect.top};
    }
    Point On(int number) const {
        const UIRect32 place = Place(number);
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }
    // Clicks at `at`. The pause prevents a double click.
    void Press(Point at) {
        Pass(600);
        Click(at);
    }
    void Press(int number) { Press(On(number)); }

    // Returns "name=value" for each field object without kids, sorted and separated by blanks.
    std::string Listing() const {
        FormsDocLoadFields(doc);
        std::multiset<std::string> lines;
        for (FormField* field : ListFields(doc, true, false))
            lines.insert(field->name->text + "=" + FormsValueToText(FormsFieldGetValue(field)));
        std::string text;
        for (const std::string& line : lines) text += (text.empty() ? "" : " ") + line;
        return text;
    }

    static std::string Content(LumObj stream) {
        if (!IsStream(stream)) return "no stream";
        std::string text(1 << 16, 0);
        const RTStmPtr source(LumStreamOpenStm(stream, kDataDecoded));
        text.resize(RTStmRead(text.data(), 1, int32_t(text.size()), source.get()));
        return text;
    }
    LumObj Normal(int number) const { return Entry(Entry(Object(number), names::AP), names::N); }

    // Saves the document, with the notifications of a Save command. Returns the file's path.
    std::string Save(const std::string& name) const {
        const std::string path = folder + "/" + name;
        const RTPathPtr own(RTPathFromPlatformPath(platform::DrivePath(path).c_str()));
        const RTFilePtr file(RTFileOpen(nullptr, own.get(), kFileRead | kFileWrite | kFileCreate));
        PDDocSaveParams params = {.flags = kSaveFull};
        PDDocWillSaveExBROADCAST(doc, reinterpret_cast<RTWord>(&params));
        LumDocSaveFile(lum, file.get(), {.flags = params.flags});
        PDDocDidSaveBROADCAST(doc, 0);
        return path;
    }

    static constexpr int kFirstObject = 20;
    UIDoc* view = nullptr;
    PDDoc* doc = nullptr;
    LumDoc* lum = nullptr;
};

class FormTest : public testing::Test, public FormViewer {
protected:
    void SetUp() override { LaunchWithForms(); }
};

} // namespace forms
