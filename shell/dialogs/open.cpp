// The system's file dialog as the Open dialog. It opens in the folder of the file that the user last chose in
// it, and at its last position on the screen.
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/file_dialog.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/servers.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "viewer/base/strings.h"

namespace shell {

namespace {

std::string lastFolder; // including the last backslash
POINTL lastPlace;

} // namespace

MRESULT FileDialogProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_ACTIVATE && mp1)
        WinSendMsg(WinQueryWindow(dialog, QW_OWNER), kMessageDialogActive, 0, 0);
    return WinDefFileDlgProc(dialog, message, mp1, mp2);
}

UIDialogResult RunOpenDialog(UIOldFileRec* request) {
    FILEDLG dialog = {.cbSize = sizeof dialog,
                      .fl = FDS_OPEN_DIALOG | (lastPlace == POINTL{} ? uint32_t(FDS_CENTER) : 0),
                      .pszTitle = request->title,
                      .pszOKButton = request->okText,
                      .pfnDlgProc = FileDialogProc,
                      .x = lastPlace.x,
                      .y = lastPlace.y};
    const std::string pattern = request->allFiles ? "*.*" : Text(kTextDocumentPattern);
    viewer::CopyText(lastFolder + pattern, dialog.szFullFile, sizeof dialog.szFullFile);

    const HWND frame = CurrentFrameWindow();
    const bool shown = WinFileDlg(HWND_DESKTOP, frame ? frame : HWND_DESKTOP, &dialog);
    lastPlace = {dialog.x, dialog.y};
    if (!shown || dialog.lReturn != DID_OK) return kDialogCanceled;

    const std::string_view chosen = dialog.szFullFile;
    lastFolder = chosen.substr(0, chosen.rfind('\\') + 1);
    request->path = RTPathFromPlatformPath(dialog.szFullFile);
    return kDialogOK;
}

} // namespace shell
