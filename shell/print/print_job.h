// One job, on its way through the print thread.
//
// The main thread makes the job and shows its progress; the print thread uses one of two methods,
// for PostScript printers or for all others. Both threads touch the job only while they hold the
// lock of the core, which the print thread releases again and again. The viewer handles its windows then, but
// draw while a page is half printed, and a cancel takes effect at once.
// Internal to shell.
#pragma once

#include "shell/print/print_state.h"
#include "support/types.h"

#include <atomic>
#include <functional>

struct PDDoc;
struct UIDoc;

namespace shell {

struct PrintJobShared {
    const PrintState& state;
    PDDoc* doc;
    std::string title;
    HDC printer;
    HPS space;
    std::function<void(int32_t page)> showPage; // from 1; for any thread

    std::atomic<bool> isCanceled = false;

    // The message for the user after the job has ended.
    RTErrorCode error = 0;
    TextId alertText = kNoText;

    // Shows the page's number and lets the main thread work. False: the job is to stop.
    bool BeginPage(int32_t page);
    // The same inside a page, as often as one likes.
    bool Continues();
    int64_t lastBreak = 0; // milliseconds
};

// Runs the job with its progress dialog, and returns whether it has reached the queue or its file.
bool PrintDocument(UIDoc* doc, PrintState& state);

// The two methods, on the print thread, between the start and the end of the device's document.
// They return false if the job is incomplete.
bool PrintPostScriptPages(PrintJobShared& job);
bool PrintRasterPages(PrintJobShared& job);

} // namespace shell
