// The items "Form Data..." of the menus Import and Export, which only a host that can edit has.
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/forms.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/widgets/on_screen.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"

namespace forms {

// The document may be closed while the file dialog is open, so `doc` is tested only afterwards.
// Without a path or a document, the command does nothing.
static void ImportExecute(RTWord) {
    const ViewWatch doc(UIAppGetActiveDoc());
    if (const RTPathPtr path = FormsFileDialog(FileChoice::DataToImport); path && doc)
        FormsImportFDFFile(doc.Get(), path.get());
}

static void ExportExecute(RTWord) {
    const ViewWatch doc(UIAppGetActiveDoc());
    const RTPathPtr path = FormsFileDialog(FileChoice::DataToExport);
    // Ends the selection before the form's data is read. This may itself close the document, so
    // `doc` is tested again below.
    if (path && doc) EndFormSelection(doc.Get());
    if (!path || !doc) return;
    FormsSaveFDF(FDFPtr(FormsExportFDF(UIDocGetPDDoc(doc.Get()), {}, true, false, true, true, path.get())),
                 path.get());
}

void FormsAddFDFMenuItems() {
    constexpr int kStringFormData = 146;
    const auto add = [](const char* menuName, const char* name, void (*execute)(RTWord)) {
        // Both items share this test, because each command works on the active document.
        const auto hasDoc = [](RTWord) -> RTBool { return UIAppGetActiveDoc() != nullptr; };
        // If the menu bar has no menu of this name, the item is left out without an error.
        if (const UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), menuName)); menu)
            FormsAddMenuItem(menu.get(), {name, kStringFormData, execute, hasDoc}, kMenuAppend);
    };
    if (!HostCanEdit()) return;
    add("Import", "Velxform:ImportFDF", ImportExecute);
    add("Export", "Velxform:ExportFDF", ExportExecute);
}

} // namespace forms
