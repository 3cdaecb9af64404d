// The functions that run the dialogs of the viewer's dialog server.
#pragma once

#include "viewer/base/dialog_server.h"

VELX_API UIDialogResult WIN_About();
VELX_API UIDialogResult WIN_Startup(); // the about box, by way of the viewer

VELX_API UIDialogResult WIN_GeneralPrefs(UIGeneralPrefsRec* prefs);
VELX_API UIDialogResult WIN_NotesPrefs(UINotePrefsRec* prefs);
VELX_API UIDialogResult WIN_FullScreenPrefs(UIFullScreenPrefsRec* prefs);

VELX_API UIDialogResult WIN_SecurityInfo(UIDoc* doc, uint32_t permissions, const char* handlerName);

VELX_API UIDialogResult WIN_NoteProps(UIDoc* doc, UINotePropsRec* note);
VELX_API UIDialogResult WIN_ThreadProps(UIDoc* doc, UIThreadPropsRec* thread);

// These two leave their dialog open, in place of an earlier one, and return kDialogCanceled.
VELX_API UIDialogResult WIN_Articles(UIDoc* doc);
VELX_API UIDialogResult WIN_Find(UIDoc* doc, RTWord findRecord, int16_t option);

// Modal, for a document inside another program.
VELX_API UIDialogResult WIN_FindExternal(UIDoc* doc, RTWord findRecord, int16_t option);

// The viewer never offers the choice of a security handler itself; an edition that can save does.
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
