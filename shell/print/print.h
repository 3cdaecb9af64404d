// Printing from the viewer: the two dialogs, and the functions that the viewer calls to print a document.
#pragma once

#include "platform/windows/types.h"
#include "viewer/base/dialog_server.h"

#include <string>

struct UIDocPrintParams;

// The record to which UIDocPrintParams::platformRecord points.
struct UILPrintRecord {
    uint32_t size = sizeof(UILPrintRecord);
    char printer[256] = {}; // the name of a print queue; empty for the default queue

    // Whether to draw the page UIDocPrintParams::firstPage into a metafile instead of printing. This field
    // and the next ones are used if the document is embedded in a document of another program.
    RTBool render = false;
    char metafile[260] = {}; // a path
    int32_t colors = 0;      // fewer than 2: black and white
    // The height of the page in which the document is embedded. If `height` is 0, the y coordinates of
    // UIDocPrintParams::rect grow upwards, otherwise downwards.
    int32_t height = 0;
};

VELX_API UIDialogResult WIN_PrintSetup(); // returns 0 if there is no print queue
VELX_API UIDialogResult WIN_Print(UIDoc* doc, RTWord* printState);

namespace shell {

// The viewer calls these functions through UIDocServer. They return whether the print job was completed.
RTBool PrintPages(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel, RTBool binaryOK,
                  RTBool shrinkToFit);
RTBool PrintPagesWithParams(UIDoc* doc, UIDocPrintParams* params);

// Whether a print job is running, or messages about it are open. A shutdown must not close any document then.
bool PrintIsUnfinished();

// Removes the WM_QUIT messages by which an installer or a shutdown of the desktop has asked this thread to
// quit, because they would close every dialog. Returns `mp1` of these messages, or 0 if there are none. If
// both have asked, returns that of the installer (QUIT_PROGRAM), whose request remains valid even if the user
// declines the shutdown. The caller must post the message again later.
MPARAM TakeShutdown();

} // namespace shell
