// Benchmarks with forms in the viewer.
#include "objects/storage/store.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/test_form.h"
#include "viewer/doc/selection.h"

#include <benchmark/benchmark.h>

namespace forms {
namespace {

// The number of bytes that a document's objects may use in memory. 0 is the viewer's usual limit. With
// kTightBudget, the store moves objects out of memory and back most of the time.
constexpr int kUsualBudget = 0, kTightBudget = 200'000;

// Opens a form of text fields with borders and values, 500 on each page.
void ShowForm(FormViewer& viewer, int pages, int32_t budget = kUsualBudget) {
    // Fields are numbered from 1000, clear of the font (4), the form (5) and the pages (10, 12 and
    // so on). With 20 pages the last field is 10999.
    constexpr int kColumns = 10, kPerPage = 500, kFirstField = 1000;
    viewer.LaunchWithForms();
    if (budget != kUsualBudget) LumSetMaxDocStorage(budget);

    FormViewer::Objects objects = FormViewer::Pages(
        std::vector<std::string>(pages),
        "/" + std::string(RTAtomGetString(names::InteractiveForm)) + " 5 0 R", "/MediaBox [0 0 610 610]");
    std::string fields;
    for (int page = 0; page < pages; page++) {
        std::string annots;
        for (int i = 0; i < kPerPage; i++) {
            // Ten columns of 60 and rows of 12 fill the page: field 0 starts at x 5, y 593, and
            // field 499, in column 9 and row 49, at x 545, y 5.
            const int number = kFirstField + page * kPerPage + i, x = 5 + i % kColumns * 60,
                      y = 593 - i / kColumns * 12;
            char text[200];
            std::snprintf(
                text, sizeof text,
                "<< /T (field%d) /FT /Tx /V (Value) /Subtype /Widget /MK << /BC [0] /BG [1 1 .8] >> "
                "/Rect [%d %d %d %d] >>",
                number, x, y, x + 58, y + 11);
            objects.emplace_back(number, text);
            annots += std::to_string(number) + " 0 R ";
        }
        // Page objects are numbered 10, 12 and so on. Position 2 is just behind the opening
        // brackets of the dictionary.
        std::ranges::find(objects, 10 + 2 * page, &FormViewer::Objects::value_type::first)
            ->second.insert(2, "/Annots [" + annots + "]");
        fields += annots;
    }
    objects.emplace_back(4, "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
    objects.emplace_back(5, "<< /Fields [" + fields + "] " + kNeedAppearances + " >>");
    viewer.Use(viewer.Open(objects));
}

RTPathPtr PathIn(const FormViewer& viewer, const std::string& name) {
    return RTPathPtr(RTPathFromPlatformPath(platform::DrivePath(viewer.folder + "/" + name).c_str()));
}

void KeyToScreen(benchmark::State& state) {
    FormViewer viewer;
    ShowForm(viewer, 1);
    int count = 0;
    // x and Backspace take turns, so the text does not grow with the number of iterations.
    for (auto _ : state) viewer.Key(count++ % 2 ? "Backspace" : "x");
    // Whether the loop ended after an x or a Backspace, the text must now end with y, which shows
    // that the keys arrive in the editor.
    viewer.Key("y");
    if (!FormViewer::TextOf(WinQueryFocus()).ends_with("y")) state.SkipWithError("not typed");
}
BENCHMARK(KeyToScreen)->Unit(benchmark::kMillisecond);

void TypeAndTab(benchmark::State& state) {
    FormViewer viewer;
    ShowForm(viewer, 1);
    int count = 0;
    for (auto _ : state) {
        // Two fields take turns: the first gets x at count 0 and y at 2, the second x at 1 and y
        // at 3. So each visit brings a new value to store.
        viewer.Key(count % 4 < 2 ? "x" : "y");
        viewer.Key(count++ % 2 ? "Shift+Tab" : "Tab");
    }
}
BENCHMARK(TypeAndTab)->Unit(benchmark::kMillisecond);

void Draw500Widgets(benchmark::State& state) {
    FormViewer viewer;
    ShowForm(viewer, 1);
    UIPageView* pageView = UIDocGetPageView(viewer.view);
    for (auto _ : state) {
        UIPageViewInvalidateRect(pageView, nullptr);
        UIPageViewDrawNow(pageView);
    }
    // 1499 is the last of the 500 fields, and 0xFFFFCC is its background, as .8 of 255 is 204, or
    // CC.
    if (FormViewer::Count(viewer.Place(1499), 0xFFFFCC) == 0) state.SkipWithError("not drawn");
}
BENCHMARK(Draw500Widgets)->Unit(benchmark::kMillisecond);

void Export(const FormViewer& viewer, const RTPathPtr& path) {
    FormsSaveFDF(FDFPtr(FormsExportFDF(viewer.doc, {}, true, false, true, true, path.get())), path.get());
}

void Export10000Fields(benchmark::State& state) {
    FormViewer viewer;
    // 20 pages of 500 fields. The benchmark's argument is the budget.
    ShowForm(viewer, 20, int32_t(state.range(0)));
    const RTPathPtr path = PathIn(viewer, "data.fdf");
    for (auto _ : state) Export(viewer, path);
}
BENCHMARK(Export10000Fields)->Arg(kUsualBudget)->Arg(kTightBudget)->Unit(benchmark::kMillisecond);

// Measures the import of an FDF file that changes all values, and thus all appearances.
void Import10000Fields(benchmark::State& state) {
    FormViewer viewer;
    ShowForm(viewer, 20, int32_t(state.range(0)));
    const RTPathPtr paths[] = {PathIn(viewer, "old.fdf"), PathIn(viewer, "new.fdf")};
    Export(viewer, paths[0]);
    for (FormField* field : ListFields(viewer.doc, true, true))
        FormsFieldSetValue(field, viewer.String("Other"));
    Export(viewer, paths[1]);
    int count = 0;
    for (auto _ : state) {
        // The values are Other when the loop starts, so old.fdf goes first and brings back Value.
        // From then on the files alternate, and no import finds its values already there.
        FormsImportFDFFile(viewer.view, paths[count % 2].get());
        if (viewer.Value(10999) != (count++ % 2 ? "Other" : "Value")) state.SkipWithError("not imported");
    }
}
BENCHMARK(Import10000Fields)
    ->Arg(kUsualBudget)
    ->Arg(kTightBudget)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(4);

} // namespace
} // namespace forms
