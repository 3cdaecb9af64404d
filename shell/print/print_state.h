// The settings of a print job. The dialogs share one record, which lasts as long as the
// program; a request without a dialog has its own.
// Internal to shell.
#pragma once

#include "platform/spooler/printer.h"
#include "shell/language.h"

namespace shell {

struct PrintState {
    std::vector<PrintQueueInfo> queues;
    size_t defaultQueue = 0;
    std::string chosenQueue; // by name; empty: the default one

    int32_t copies = 1;
    int32_t firstPage = 1, lastPage = 1; // from 1; the last may be below the first
    bool shrinkToFit = false;
    int32_t psLevel = 1;
    bool halftones = false;
    bool toFile = false;
    std::string outputPath;

    // Reads the spooler's queues again. Tells the user and returns false when there is none.
    bool RefreshQueues();
    PrintQueueInfo* FindQueue(const std::string& name);
    PrintQueueInfo& Queue(); // the one to print to; requires that there are queues
};

bool IsPostScriptQueue(const PrintQueueInfo& queue);
bool QueueIsReachable(const PrintQueueInfo& queue);
HDC OpenPrinterDC(PrintState& state); // 0 when it cannot be opened

// An error box with a text of the language library, followed by the host's error message.
void PrintAlert(TextId text, HWND owner, const std::string& detail = "");

} // namespace shell
