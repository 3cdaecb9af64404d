// Form data that waits for a form in a browser: what came before its form, what the user had entered when the
// browser left the form, and changes that must be made again when it returns. It is kept under the form's URL
// until it has been used, or the plug-in ends.
#pragma once

#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

struct PendingData {
    FDFPtr fdf;
    std::string source;                    // the address that has sent it; empty if anybody can have made it
    std::vector<std::string> emptied = {}; // fields that the user has left without a value
};
FDFSender SenderFor(const std::string& form, const std::string& source);

void FormsPendingAdd(const std::string& url, PendingData data);
// For a form that is about to be opened: it gets this data alone.
void FormsPendingReplace(const std::string& url, PendingData data);
// A browser has been started for this form. If the next one to arrive has another address, as after a
// redirection, the user is asked whether it gets the data.
void FormsPendingExpect(const std::string& url);
void FormsPendingFree();

void ImportPendingData(UIDoc* doc);        // it has just been opened
void FormsSaveExternalDocData(UIDoc* doc); // it is about to be closed; passwords are left out

} // namespace forms
