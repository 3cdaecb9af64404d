// Form data that waits for a form in a browser: what came before its form, what the user had entered when the
// browser left the form, and changes that must be made again when it returns. It is kept for one window of
// the browser, because another one can show the same form for another person, and under the form's URL until
// it has been used, or the plug-in ends.
#pragma once

#include "platform/control/processes/processes.h"
#include "plugins/forms/fdf/files.h"

struct UIDoc;

namespace forms {

struct PendingData {
    FDFPtr fdf;
    std::string source;                    // the address that has sent it; empty if anybody can have made it
    std::vector<std::string> emptied = {}; // fields that the user has left without a value
    bool wasFilledIn = false;              // by the user
};
FDFSender SenderFor(const std::string& form, const std::string& source);

// The view is in the window of the browser that will show the form.
void FormsPendingAdd(UIDoc* view, const std::string& url, PendingData data);
// For a form that is about to be opened: it gets this data alone.
void FormsPendingReplace(UIDoc* view, const std::string& url, PendingData data);
// The browser has been started for this form. If the first one that it shows has another address, as after a
// redirection, the user is asked whether it gets the data.
void FormsPendingExpect(PID browser, const std::string& url, PendingData data);
void FormsPendingFree();

void ImportPendingData(UIDoc* doc);        // it has just been opened
void FormsSaveExternalDocData(UIDoc* doc); // it is about to be closed; passwords are left out

} // namespace forms
