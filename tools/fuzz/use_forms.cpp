// Tests forms and FDF files. The code of the forms plug-in runs without the viewer.
#include "plugins/forms/fdf/files.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/web/support/plug_in.h"
#include "tools/fuzz/use.h"

using namespace forms;

namespace {

void Start() {
    gPlugIn.module = platform::ProgramModule();
    InternNames();
    FormsRegisterAllWidgetTypes();
    FormsRegisterFDFErrors();
}

void Import(PDDoc* doc, RTPathName path) {
    const FDFPtr fdf = OpenFDF(path);
    const LumObj dict = FDFDict(fdf.get()), spec = Entry(dict, names::F);
    TryEach([&] { FormsFileSpecText(spec, false); }, [&] { FormsDocIDMatches(doc, Entry(dict, names::ID)); },
            [&] { FormsImportFDF(doc, fdf.get()); });
}

} // namespace

void UseForm(PDDoc* doc, std::string_view data) {
    Start();
    const AtExit end(DestroyDocRecords);
    if (!FormsDocHasForm(doc)) return;
    const TemporaryFile file;
    RTFileWrite(CreateFile(file.Path()).get(), data.data(), int32_t(data.size()));
    TryEach([&] { FormsDocLoadFields(doc); }, [&] { Import(doc, file.Path()); });
    for (FormField* field : ListFields(doc, true, false)) RTIgnoreErrors([&] { RegenerateWidget(field); });

    TryEach(
        [&] { FormsExportURLEncoded(doc, true, true, {}, CreateFile(file.Path()).get()); },
        [&] { FormsSaveFDF(FDFPtr(FormsExportFDF(doc, {}, true, true, true, true, nullptr)), file.Path()); },
        [&] { FormsResetFields(doc, true, {}); }, [&] { Import(doc, file.Path()); });
}
