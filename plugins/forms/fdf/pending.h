// Form data that waits until a browser shows its form: data that arrived before the form, or entries and
// changes to restore when the browser returns to the form. It is kept by browser window and URL, because
// another window can show the same form for another person. It is deleted after use, or when the plug-in
// ends.
#pragma once

#include "platform/control/processes/processes.h"
#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

struct PendingData {
    FDFPtr fdf;
    std::string source;                    // the address that has sent it; empty if anybody can have made it
    std::vector<std::string> emptied = {}; // the names of fields that were emptied
    bool wasFilledIn = false;              // The user has filled in the form.
};
FDFSender SenderFor(const std::string& form, const std::string& source);

// Stores `data` until the browser window of `view` shows the form at `url`, which then gets the data.
void FormsPendingAdd(UIDoc* view, const std::string& url, PendingData data);
// Makes `data` the only data that the form at `url` gets when the browser window of `view` opens it. Deletes
// the data that was stored for this form before.
void FormsPendingReplace(UIDoc* view, const std::string& url, PendingData data);
// Stores data for the first form that the new process `browser` shows. This should be the form at `url`. If
// the form has another address, for example after a redirection, the user is asked whether it may have the
// data.
void FormsPendingExpect(PID browser, const std::string& url, PendingData data);
void FormsPendingFree();

// Imports the data that was stored for a form before it was opened, for example by FormsPendingAdd. Call this
// when the form has just been opened.
void ImportPendingData(UIDoc* doc);
// Stores the values of a form that is shown in a browser window, except passwords. If the browser returns to
// the form, ImportPendingData restores them. Call this before closing the form. Does nothing if the document
// was not changed, or if FormsPendingReplace has already stored new data for it.
void FormsSaveExternalDocData(UIDoc* doc);

} // namespace forms
