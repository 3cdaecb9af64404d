// The table of functions through which the viewer opens the shell's dialogs.
#include "shell/dialogs/servers.h"

#include "platform/windows/question.h"
#include "shell/dialogs/runners.h"
#include "shell/print/print.h"
#include "viewer/base/cause.h"

namespace shell {

namespace {

// The start and the About command share one function. An entry that is left out of this list would
// be a null pointer.
constexpr UIDialogServer kDialogServer = {
    .oldFile = RunOpenDialog,
    .about = WIN_About,
    .startup = WIN_About,
    .prefsGeneral = WIN_GeneralPrefs,
    .prefsNotes = WIN_NotesPrefs,
    .prefsFullScreen = WIN_FullScreenPrefs,
    .getDocInfo = RunDocInfoDialog,
    .articles = WIN_Articles,
    .goTo = RunGoToDialog,
    .zoom = RunZoomDialog,
    .noteProps = WIN_NoteProps,
    .threadProps = WIN_ThreadProps,
    .find = WIN_Find,
    .fontInfo = RunFontInfoDialog,
    .securityInfo = WIN_SecurityInfo,
    .doPageSetup = WIN_PrintSetup,
    .doPrint = WIN_Print,
    .listSelection = RunTitleListDialog,
    .findExternal = WIN_FindExternal,
};

} // namespace

// The server is registered by its address, which stays valid because the table has static storage.
// The callback answers true only while a ByUser object is current and performs an action, and
// false when there is none.
void RegisterDialogServer() {
    UIDialogRegisterServer(&kDialogServer);
    platform::SetDocumentIsCause([] {
        const viewer::ByUser* user = viewer::ByUser::Current();
        return user && user->performsAction;
    });
}

void CloseModelessDialogs() {
    CloseFindDialog();
    CloseArticlesDialog();
}

} // namespace shell
