// The ways in which FDF reaches a form: as a file that is imported or opened, and from a browser.
#pragma once

#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

void RegisterFDFServices(); // with the actions that submit, reset and import

void FormsImportFDFFile(UIDoc* doc, RTPathName path);
// Ends the editing first, and returns as FormsImportFDF does.
bool ImportIntoView(UIDoc* doc, LumDoc* fdf, FDFSender sender, bool keepsEntries = false);

void FormsAddFDFMenuItems(); // only in a host that can edit

} // namespace forms
