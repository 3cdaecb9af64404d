// Imports FDF data into forms, from files that are imported or opened, or from a browser.
#pragma once

#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

// Registers the menu items and the callbacks that import and export FDF data. Also registers the actions
// ResetForm and ImportData and, if the NetJump plug-in is loaded, SubmitForm.
void RegisterFDFServices();

void FormsImportFDFFile(UIDoc* doc, RTPathName path);
// Imports `fdf` into the form of an open document by ImportFDF, after storing text that the user is typing.
bool ImportIntoView(UIDoc* doc, LumDoc* fdf, FDFSender sender, bool keepsEntries = false);

void FormsAddFDFMenuItems(); // does nothing unless the host can edit documents

} // namespace forms
