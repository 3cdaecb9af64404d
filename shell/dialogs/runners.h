// Functions that run the shell's dialogs. The viewer calls most of them through the table UIDialogServer.
#pragma once

#include "viewer/base/dialog_server.h"

VELX_API UIDialogResult WIN_About();
VELX_API UIDialogResult WIN_Startup(); // the About box, opened through the viewer's UIDlgAbout

VELX_API UIDialogResult WIN_GeneralPrefs(UIGeneralPrefsRec* prefs);
VELX_API UIDialogResult WIN_NotesPrefs(UINotePrefsRec* prefs);
VELX_API UIDialogResult WIN_FullScreenPrefs(UIFullScreenPrefsRec* prefs);

VELX_API UIDialogResult WIN_SecurityInfo(UIDoc* doc, uint32_t permissions, const char* handlerName);

VELX_API UIDialogResult WIN_NoteProps(UIDoc* doc, UINotePropsRec* note);
VELX_API UIDialogResult WIN_ThreadProps(UIDoc* doc, UIThreadPropsRec* thread);

// WIN_Articles and WIN_Find open a modeless dialog, which replaces an earlier one of the same kind. They
// return kDialogCanceled at once.
VELX_API UIDialogResult WIN_Articles(UIDoc* doc);
VELX_API UIDialogResult WIN_Find(UIDoc* doc, RTWord findRecord, int16_t option);

// Runs the Find dialog as a modal dialog, for a document inside another program.
VELX_API UIDialogResult WIN_FindExternal(UIDoc* doc, RTWord findRecord, int16_t option);

// Returns the functions that ask for passwords and let the user choose a security handler. Only an edition
// that can save documents lets the user choose one.
struct UICryptServer;
VELX_API const UICryptServer* WIN_GetCryptServer();

namespace shell {

UIDialogResult RunOpenDialog(UIOldFileRec* request);
UIDialogResult RunGoToDialog(UIDoc* doc, UIGoToRec* place);
UIDialogResult RunZoomDialog(UIDoc* doc, UIZoomRec* zoom);
UIDialogResult RunDocInfoDialog(UIDoc* doc, UIDocInfoRecord* info);
UIDialogResult RunFontInfoDialog(UIDoc* doc, UIDocFontInfoList* fonts);
UIDialogResult RunTitleListDialog(UIListSelectionRec* request);

void CloseFindDialog();
void CloseArticlesDialog();

} // namespace shell
