// Imports FDF data into forms. The data comes from files that are imported or opened, or from a browser.
#pragma once

#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

// Registers everything that handles FDF data, and the actions ResetForm and ImportData. Also registers the
// action SubmitForm if the NetJump plug-in is loaded.
void RegisterFDFServices();

void FormsImportFDFFile(UIDoc* doc, RTPathName path);
// Imports FDF data into the form of an open document. Text that the user is typing is stored first. The other
// parameters and the result are those of ImportFDF.
bool ImportIntoView(UIDoc* doc, LumDoc* fdf, FDFSender sender, bool keepsEntries = false);

void FormsAddFDFMenuItems(); // does nothing unless the host can edit documents

} // namespace forms
