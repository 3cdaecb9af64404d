// A print job and the thread that prints it.
//
// The main thread creates the job and shows its progress. The print thread writes the pages, as PostScript
// or, for all other printers, as pixels. Both threads use the document only while they hold the lock of the
// core, which the print thread releases again and again. The main thread can then handle messages, so that
// canceling takes effect at once. Pages on the screen that need drawing stay blank until the job has ended.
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
    // Shows the number of the page that is being printed, which counts from 1. Any thread may call this.
    std::function<void(int32_t page)> showPage;

    std::atomic<bool> isCanceled = false;

    // The error and the text that are shown to the user after the job has ended. Either can be missing.
    RTErrorCode error = 0;
    TextId alertText = kNoText;

    // Shows the number of the next page, and lets the main thread handle its messages. Must be called before
    // each page. Returns false if the job must stop.
    bool BeginPage(int32_t page);
    // Lets the main thread handle its messages while a page is being printed. Call this often. Returns false
    // if the job was canceled.
    bool Continues();
    int64_t lastBreak = 0; // when Continues last released the lock, in milliseconds
};

// Prints a document and shows the progress in a dialog. Returns whether the complete job has reached the
// print queue or the output file.
bool PrintDocument(UIDoc* doc, PrintState& state);

// These functions print all pages of a job as PostScript or as pixels. The print thread calls them between
// DevStartDoc and DevEndDoc. If they return false or `isCanceled` is true, the job is incomplete.
bool PrintPostScriptPages(PrintJobShared& job);
bool PrintRasterPages(PrintJobShared& job);

} // namespace shell
