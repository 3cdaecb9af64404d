// The settings of a print job. The print dialogs share one record. A request without a dialog has its own.
// Internal to shell.
#pragma once

#include "platform/spooler/printer.h"
#include "shell/language.h"

namespace shell {

struct PrintState {
    std::vector<PrintQueueInfo> queues;
    size_t defaultQueue = 0;
    std::string chosenQueue; // the name of the queue; empty for the default queue

    int32_t copies = 1;
    int32_t firstPage = 1, lastPage = 1; // counted from 1; the last page can be smaller
    bool shrinkToFit = false;
    int32_t psLevel = 1;
    bool halftones = false;
    bool toFile = false;
    std::string outputPath;
    bool isFromDialog = false; // whether the user has chosen these settings in the Print dialog

    // Reads the list of print queues again. Shows a message and returns false if there is no print queue.
    bool RefreshQueues();
    PrintQueueInfo* FindQueue(const std::string& name);
    PrintQueueInfo& Queue(); // the queue to print to; `queues` must not be empty
};

// Returns the description of a print queue, or its name if it has no description.
const std::string& NameForUser(const PrintQueueInfo& queue);
bool IsPostScriptQueue(const PrintQueueInfo& queue);
// Returns whether the spooler still has the queue. Shows a message if not.
bool CheckQueue(const PrintQueueInfo& queue, HWND owner);
// Whether the jobs of the queue become files in the folder C:\PRINTED, and no printer gets them.
bool MakesFiles(const PrintQueueInfo& queue);
HDC OpenPrinterDC(PrintState& state); // 0 if the printer cannot be opened

// Shows an error message with a text of the language library, followed by `detail`.
void PrintAlert(TextId text, HWND owner, const std::string& detail = "");

} // namespace shell
