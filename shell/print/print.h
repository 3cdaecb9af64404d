// Printing from the viewer: the two dialogs, and the requests that reach the document servers.
#pragma once

#include "viewer/base/dialog_server.h"

#include <string>

struct UIDocPrintParams;

// What UIDocPrintParams::platformRecord points to.
struct UILPrintRecord {
    uint32_t size = sizeof(UILPrintRecord);
    char printer[256] = {}; // the name of a queue; empty: the default one

    // For an embedded request, which draws its first page into a metafile.
    RTBool render = false;
    char metafile[260] = {}; // a path
    int32_t colors = 0;      // below 2: black and white
    int32_t height = 0;      // of the page that the request's rectangle lies on; 0: its y grows upwards
};

VELX_API UIDialogResult WIN_PrintSetup(); // 0 when there is no queue
VELX_API UIDialogResult WIN_Print(UIDoc* doc, RTWord* printState);

namespace shell {

// The slots of the document servers. They return whether the job was made.
RTBool PrintPages(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel, RTBool binaryOK,
                  RTBool shrinkToFit);
RTBool PrintPagesWithParams(UIDoc* doc, UIDocPrintParams* params);

// Whether a job runs or its messages are open. A shutdown closes no document meanwhile.
bool PrintIsUnfinished();

// Returns whether a shutdown has asked this thread to quit, and removes that message, which would close every
// dialog. Printing posts it again when the user has seen them.
bool TakeShutdown();

} // namespace shell
