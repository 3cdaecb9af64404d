// The commands of the File, Edit, Tools and Help menus.
#include "docmodel/security/security.h"
#include "support/error.h"
#include "viewer/base/alerts.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/icons.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/commands/built_in_commands.h"
#include "viewer/commands/command_target.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/doc/printing.h"
#include "viewer/doc/selection.h"

using namespace viewer;

static constexpr RTErrorCode kErrorExternalDoc = 0x40060006;
static constexpr RTErrorCode kErrorDocBusy = 0x40060008;

void viewer::RefuseExternalDoc(RTWord clientData) {
    if (AskDoc(clientData, UIDocIsExternal)) Raise(kErrorExternalDoc);
}

void viewer::RefuseBusyDoc(RTWord clientData) {
    if (AskDoc(clientData, [](UIDoc* doc) { return doc->performingOpenAction; })) Raise(kErrorDocBusy);
}

RTBool UIDocExistsEnabledProc(RTWord doc) { return UsableDoc(doc) != nullptr; }

void OpenExecuteProc(RTWord) {
    const std::string title = Text(kTextOpenTitle);
    UIOldFileRec request = {.title = title.c_str()};
    if (UIDlgOldFile(&request) != kDialogOK || !request.path) return;
    const RTPathPtr path(request.path);
    UIDocOpenFromFile(path.get(), nullptr, nullptr);
}

// As long as there is an internal document, a file can be opened even if the limit of open documents is
// reached. The internal document can then be closed to make room.
RTBool OpenEnabledProc(RTWord) {
    return UIAppGetNumDocs() < PrefNumber(kPrefMaxOpenDocuments) || UIAppGetNumInternalDocs() > 0;
}

void CloseExecuteProc(RTWord doc) {
    RefuseExternalDoc(doc);
    RefuseBusyDoc(doc);
    UIAppPerformEditOp(kEditClose);
}
RTBool CloseEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditClose); }

void QuitExecuteProc(RTWord doc) {
    RefuseExternalDoc(doc);
    RefuseBusyDoc(doc);
    UIAppQuit();
}
RTBool QuitEnabledProc(RTWord) { return true; }

void GeneralInfoExecuteProc(RTWord doc) { WithDoc(doc, UIDocDoDocInfo); }
void FontsInfoExecuteProc(RTWord doc) { WithDoc(doc, UIDocDoFontsInfo); }
void SecurityInfoExecuteProc(RTWord doc) { WithDoc(doc, UIDocDoSecurityInfo); }
RTBool GeneralInfoEnabledProc(RTWord doc) { return UIDocExistsEnabledProc(doc); }
RTBool FontsInfoEnabledProc(RTWord doc) { return UIDocExistsEnabledProc(doc); }
RTBool SecurityInfoEnabledProc(RTWord doc) { return UIDocExistsEnabledProc(doc); }

void GeneralPrefsExecuteProc(RTWord) { UIAppDoGeneralPrefs(); }
void NotePrefsExecuteProc(RTWord) { UIAppDoNotePrefs(); }
void FullScreenPrefsExecuteProc(RTWord) { UIAppDoFullScreenPrefs(); }
RTBool GeneralPrefsEnabledProc(RTWord) { return true; }
RTBool NotePrefsEnabledProc(RTWord) { return true; }
RTBool FullScreenPrefsEnabledProc(RTWord) { return true; }

void PrintExecuteProc(RTWord doc) { WithDoc(doc, UIDocDoPrint); }

RTBool PrintEnabledProc(RTWord clientData) {
    return AskDoc(clientData, [](UIDoc* doc) { return UIDocCheckPermission(doc, kMayPrint); });
}

void ExternalPrintExeProc(RTWord clientData) {
    const DocWatch doc(UsableDoc(clientData));
    if (!doc) return;
    const UIDocPrintParams params = {.interactive = true, .firstPage = -1, .psLevel = 1};
    const RTErrorCode error = RTTry([&] { UIDocPrintPagesWithParams(doc.Get(), &params); });
    UIDocAlertError(doc.Get(), kAlertContextPrinting, error);
}
RTBool ExternalPrintEnabledProc(RTWord doc) { return PrintEnabledProc(doc); }

void PageSetupExecuteProc(RTWord) { UIAppDoPageSetup(); }
RTBool PageSetupEnabledProc(RTWord) { return UIAppGetNumInternalDocs() > 0; }

void UndoExecuteProc(RTWord) { UIAppPerformEditOp(kEditUndo); }
void CutExecuteProc(RTWord) { UIAppPerformEditOp(kEditCut); }
void CopyExecuteProc(RTWord) { UIAppPerformEditOp(kEditCopy); }
void PasteExecuteProc(RTWord) { UIAppPerformEditOp(kEditPaste); }
void ClearExecuteProc(RTWord) { UIAppPerformEditOp(kEditClear); }
void SelectAllExecuteProc(RTWord) { UIAppPerformEditOp(kEditSelectAll); }
RTBool UndoEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditUndo); }
RTBool CutEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditCut); }
RTBool CopyEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditCopy); }
RTBool PasteEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditPaste); }
RTBool ClearEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditClear); }
RTBool SelectAllEnabledProc(RTWord) { return UIAppCanPerformEditOp(kEditSelectAll); }

void PropertiesExecuteProc(RTWord doc) { WithDoc(doc, UIDocDoSelectionProperties); }
RTBool PropertiesEnabledProc(RTWord doc) { return AskDoc(doc, UIDocCanDoSelectionProperties); }

void FindExecuteProc(RTWord clientData) {
    WithDoc(clientData, [](UIDoc* doc) { UIDlgFind(doc, 0, 1); });
}
void FindAgainExecuteProc(RTWord doc) { WithDoc(doc, UIDlgFindAgain); }
void FindNextNoteExecuteProc(RTWord doc) { WithDoc(doc, UIDocFindNextTextNote); }
RTBool FindEnabledProc(RTWord doc) { return AskDoc(doc, UIDocCanChangeSelection); }
RTBool FindAgainEnabledProc(RTWord doc) { return FindEnabledProc(doc) && UIAppGetFindAgainFlag(); }
RTBool FindNextNoteEnabledProc(RTWord doc) { return FindEnabledProc(doc); }

void UsingViewerExecuteProc(RTWord helpDocument) { UIAppDoHelpMenu(uint8_t(helpDocument)); }
RTBool UsingViewerEnabledProc(RTWord) { return OpenEnabledProc(0); }

void AboutExecuteProc(RTWord) { UIDlgAbout(); }
RTBool AboutEnabledProc(RTWord) { return true; }

static constexpr BuiltInCommand kFileCommands[] = {
    {"Open", 202, 92, OpenExecuteProc, OpenEnabledProc},
    {"Close", 203, 117, CloseExecuteProc, CloseEnabledProc},
    {"Quit", 211, 118, QuitExecuteProc, QuitEnabledProc},

    {"GeneralInfo", 205, 8, GeneralInfoExecuteProc, GeneralInfoEnabledProc},
    {"FontsInfo", 206, 9, FontsInfoExecuteProc, FontsInfoEnabledProc},
    {"SecurityInfo", 208, 12, SecurityInfoExecuteProc, SecurityInfoEnabledProc},
    {"GeneralPrefs", 221, 33, GeneralPrefsExecuteProc, GeneralPrefsEnabledProc},
    {"NotePrefs", 222, 34, NotePrefsExecuteProc, NotePrefsEnabledProc},
    {"FullScreenPrefs", 223, 35, FullScreenPrefsExecuteProc, FullScreenPrefsEnabledProc},
    {"Print", 209, 93, PrintExecuteProc, PrintEnabledProc},
    {"ExternalPrint", 0, 93, ExternalPrintExeProc, ExternalPrintEnabledProc, nullptr, 0, kEffectCommand,
     kIconPrint},
    {"PageSetup", 210, 13, PageSetupExecuteProc, PageSetupEnabledProc},

    {"Undo", 213, 14, UndoExecuteProc, UndoEnabledProc},
    {"Cut", 214, 15, CutExecuteProc, CutEnabledProc, nullptr, kInFullScreen, kEffectClipboard},
    {"Copy", 215, 16, CopyExecuteProc, CopyEnabledProc, nullptr, kInFullScreen | kInBrowser, kEffectClipboard,
     kIconCopy},
    {"Paste", 216, 17, PasteExecuteProc, PasteEnabledProc, nullptr, kInFullScreen, kEffectClipboard},
    {"Clear", 217, 18, ClearExecuteProc, ClearEnabledProc},
    {"SelectAll", 218, 19, SelectAllExecuteProc, SelectAllEnabledProc, nullptr, kInBrowser},
    {"Properties", 219, 32, PropertiesExecuteProc, PropertiesEnabledProc},

    {"Find", 244, 106, FindExecuteProc, FindEnabledProc, nullptr, kInBrowser, kEffectCommand, kIconFind},
    {"FindAgain", 245, 39, FindAgainExecuteProc, FindAgainEnabledProc, nullptr, kInBrowser, kEffectCommand,
     kIconFindAgain},
    {"FindNextNote", 246, 40, FindNextNoteExecuteProc, FindNextNoteEnabledProc},
    {"About", 259, 48, AboutExecuteProc, AboutEnabledProc},
};

std::span<const BuiltInCommand> viewer::FileCommands() { return kFileCommands; }
