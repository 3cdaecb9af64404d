// Form data that waits until a browser shows the form to which it belongs. This can be data that arrived
// before its form, what the user had entered when the browser left the form, or changes that must be made
// again when the browser returns to it. The data is kept by browser window and URL, because another window
// can show the same form for another person. It is deleted when it has been used, or when the plug-in ends.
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

// Stores data for the form at `url`. `view` must be in the browser window that will show the form.
void FormsPendingAdd(UIDoc* view, const std::string& url, PendingData data);
// Stores data for the form at `url`, which is about to be opened in the browser window of `view`. The form
// gets only this data. Other data that waits for it is deleted.
void FormsPendingReplace(UIDoc* view, const std::string& url, PendingData data);
// Stores data for a form for which the process `browser` has been started. If the first form that this
// browser shows has another address, for example after a redirection, the user is asked whether that form
// gets the data.
void FormsPendingExpect(PID browser, const std::string& url, PendingData data);
void FormsPendingFree();

// Imports the data that FormsPendingAdd or a similar function has stored for a form. Call this when the form
// has just been opened.
void ImportPendingData(UIDoc* doc);
// Keeps the values of a form that is shown in a browser, except passwords, in memory until the browser
// returns to the form. Call this before the form is closed.
void FormsSaveExternalDocData(UIDoc* doc);

} // namespace forms
