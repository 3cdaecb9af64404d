// Benchmarks with large forms.
#include "plugins/forms/model/values.h"
#include "plugins/forms/test_form.h"

#include <benchmark/benchmark.h>

namespace forms {
namespace {

// A large form that is opened without a window. A window would read a part of the form before the time is
// measured.
class LargeForm {
public:
    LargeForm(int count, const std::string& form) {
        static FormViewer& viewer = Started();
        std::vector<std::string> fields;
        for (int i = 0; i < count; i++) {
            fields.push_back("/T (field" + std::to_string(i) +
                             ") /FT /Tx /V (Some value) /MK << /BC [0] /BG [1 1 .8] >>" + kWidget);
        }
        const std::string path =
            viewer.Write("large.pdf", FormViewer::FileText(FormViewer::FormObjects(fields, form)));
        path_.reset(RTPathFromPlatformPath(platform::DrivePath(path).c_str()));
    }
    ~LargeForm() { Close(); }

    PDDoc* Open() {
        Close();
        doc_.reset(PDDocOpen(path_.get(), nullptr, nullptr, false));
        return doc_.get();
    }

private:
    static FormViewer& Started() {
        static FormViewer viewer;
        viewer.LaunchWithForms();
        return viewer;
    }
    void Close() {
        doc_.reset();
        FormsDocRecordsPurge();
    }

    RTPathPtr path_;
    PDDocPtr doc_;
};

void Load10000Fields(benchmark::State& state) {
    LargeForm form(10000, kDefaults);
    for (auto _ : state) {
        state.PauseTiming();
        PDDoc* doc = form.Open();
        state.ResumeTiming();
        FormsDocLoadFields(doc);
        if (!FormsFieldFromName(doc, "field0")) state.SkipWithError("not loaded");
    }
}
BENCHMARK(Load10000Fields)->Unit(benchmark::kMillisecond);

void FindByName(benchmark::State& state) {
    LargeForm form(10000, kDefaults);
    PDDoc* doc = form.Open();
    FormsDocLoadFields(doc);
    const std::vector<FormField*> fields = ListFields(doc, true, false);
    size_t next = 0;
    for (auto _ : state) {
        FormField* wanted = fields[next++ * 7919 % fields.size()];
        if (FormsFieldFromName(doc, FormsFieldGetName(wanted)) != wanted) state.SkipWithError("not found");
    }
}
BENCHMARK(FindByName);

// Measures loading a form with NeedAppearances and drawing all its widgets.
void Rebuild1000Appearances(benchmark::State& state) {
    LargeForm form(1000, kNeedAppearances);
    for (auto _ : state) {
        state.PauseTiming();
        PDDoc* doc = form.Open();
        state.ResumeTiming();
        FormsDocLoadFields(doc);
        for (FormField* field : ListFields(doc, true, false)) RegenerateWidget(field);
        if (!Has(FormsFieldGetLumObj(FormsFieldFromName(doc, "field0")), names::AP))
            state.SkipWithError("not drawn");
    }
}
BENCHMARK(Rebuild1000Appearances)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace forms
