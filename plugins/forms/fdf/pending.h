// FDF files that wait for a form in a browser: data that came before its form, what the user had entered when
// the browser left the form, and changes that must be made again when it returns. They are stored under the
// form's URL, and deleted after use or when the plug-in ends.
#pragma once

#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

void FormsPendingAdd(const std::string& url, TemporaryFile file);
// For a form that is about to be opened: it gets this data alone.
void FormsPendingReplace(const std::string& url, TemporaryFile file);
// A browser has been started for this form. If the next one to arrive has another address, as after a
// redirection, the user is asked whether it gets the data.
void FormsPendingExpect(const std::string& url);
void FormsPendingFree();

void ImportPendingData(UIDoc* doc);        // it has just been opened
void FormsSaveExternalDocData(UIDoc* doc); // it is about to be closed; passwords are left out

} // namespace forms
