// A print job and the thread that prints it.
//
// The main thread shows the progress. The print thread writes the pages as PostScript or as pixels. Both
// threads use the document only while they hold the lock of the core. The print thread releases it again and
// again, so that the main thread can handle messages. Pages on the screen that need drawing stay blank until
// the job has ended.
// Internal to shell.
#pragma once

#include "shell/print/print_state.h"
#include "support/types.h"

#include <atomic>
#include <functional>

struct PDDoc;
struct PDPage;
struct UIDoc;

namespace shell {

struct PrintJobShared {
    const PrintState& state;
    PDDoc* doc;
    std::string title;
    HDC printer;
    HPS space;
    // Shows the number of the current page, counted from 1. Any thread may call this.
    std::function<void(int32_t page)> showPage;

    std::atomic<bool> isCanceled = false;
    bool closesWindows = false; // whether to close the viewer's windows after the job
    bool makesFile = false;     // whether the job becomes a file, and no printer gets it

    // The error and the text to show after the job has ended. Either can be missing.
    RTErrorCode error = 0;
    TextId alertText = kNoText;

    // Shows the number of the next page. Must be called before each page. Returns false if the job must stop.
    bool BeginPage(int32_t page);
    // Lets the main thread handle its messages while a page is being printed. Call this often. Returns false
    // if the job was canceled.
    bool Continues();
    int64_t lastBreak = 0; // when Continues last released the lock, in milliseconds

    // Finds out whether a printed page is blank because it cannot be read, or has lost its edges because it
    // is much larger than the paper. The user gets a message about this after the job. Call this for each
    // page after its contents have been acquired, because only then is it known whether they can be read.
    void CheckPage(PDPage* page);
    // Whether to show a message that a page has lost its edges. Always false if the user has chosen a scale,
    // or the option to shrink large pages. Also false for a job without the Print dialog, because a script
    // that prints many files would have to wait until somebody closes the message.
    bool hasLostEdges = false;
};

// Prints a document and shows the progress in a dialog. Returns whether the complete job has reached the
// print queue or the output file.
bool PrintDocument(UIDoc* doc, PrintState& state);

// These functions print all pages of a job. The print thread calls them between DevStartDoc and DevEndDoc.
// The job is incomplete if they return false or `isCanceled` is true.
bool PrintPostScriptPages(PrintJobShared& job);
bool PrintRasterPages(PrintJobShared& job);

} // namespace shell
