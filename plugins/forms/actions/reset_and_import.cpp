// The actions ResetForm and ImportData.
#include "docmodel/navigation/actions.h"
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/forms.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/texts.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"

namespace forms {
namespace {

enum {
    kStringResetName = 77,
    kStringDataNotFound = 85,
    kStringResetInstructions = 89,
    kStringResetHelp,
    kStringImportName,
    kStringImportInstructions,
    kStringImportHelp,
    kStringImportButton = 151,
    kStringResetButton
};

// The selection is ended before the reset, so that text still being edited cannot come back over a
// default. Ending it may close the view, so `doc` is tested before the view is used again.
void ResetPerform(RTWord, PDAction action, UIDoc* view) {
    const ViewWatch doc(view);
    const FieldChoice choice = FormsResetActionGet(action);
    EndFormSelection(view);
    if (doc) FormsResetFields(UIDocGetPDDoc(view), !choice.exclude, choice.fields);
}

void ResetEdit(PDAction action, UIDoc* doc) {
    FieldChoice choice = FormsResetActionGet(action);
    if (Confirmed(gEditingDialogs.resetFields, doc, choice)) FormsResetActionSet(action, choice);
}

// For another type of action the result is null, which FormsResolveFDFPath turns into no path.
LumObj FormsImportActionGetFile(PDAction action) {
    return PDActionGetSubtype(action) == names::ImportData ? Entry(action, names::F) : LumObj();
}

// Returns the path of the FDF file that an action imports. Outside a browser, `spec` is resolved relative to
// the document. If this gives no local path, looks for the file name in the current directory.
RTPathPtr FormsResolveFDFPath(UIDoc* doc, LumObj spec) {
    if (!doc || !PDFileSpecIsValid(spec)) return nullptr;
    // In a browser this step is skipped, and only the current directory is searched.
    RTPathPtr path = UIDocIsExternal(doc) ? nullptr : ResolveFileSpec(UIDocGetPDDoc(doc), spec);
    // The deleter of a path carries its file system, which tells whether the path is local. A path
    // on another file system is dropped here.
    if (path && IsDefaultFileSys(path.get_deleter().fileSys)) return path;
    return FindInCurrentDirectory(FormsFileSpecText(spec, false));
}

// Performs the action ImportData. Shows errors itself, because the callers ignore them.
void ImportPerform(RTWord, PDAction action, UIDoc* view) {
    const ViewWatch doc(view);
    const LumObj spec = FormsImportActionGetFile(action);
    RTPathPtr path = FormsResolveFDFPath(view, spec);
    // The question appears only if the file was not found. After a no, or a cancelled dialog,
    // `path` stays null and the error ends the chain, so a following import does not ask again.
    if (!path && AskYesOrNo(kStringDataNotFound, FormsFileSpecText(spec, false)))
        path = FormsFileDialog(FileChoice::DataToImport);
    if (!path) Raise(kErrorChainEnded);
    // The question or the dialog may outlast the view, so the import takes the view from the
    // watch. The opened FDF is a temporary object that lives until ImportIntoView has returned.
    const RTErrorCode error =
        RTTry([&] { ImportIntoView(doc.Get(), OpenFDF(path.get()).get(), FDFSender::FormsOwner); });
    if (!error) return;
    ShowError(FormsReportFDFError(error));
    // The real error has been shown by now, so a different one is raised, whose purpose is to stop
    // the actions that follow.
    Raise(kErrorChainEnded);
}

// `target` receives the file as written in the action and not the resolved path, so the file need
// not exist.
UIActionEffect ImportEffect(PDAction action, UIDoc*, char* target, int32_t size) {
    HandOut(FormsFileSpecText(FormsImportActionGetFile(action), false), target, size);
    return kEffectReads;
}

void ImportEdit(PDAction action, UIDoc* view) {
    RTPathPtr path;
    // A chosen file that is not FDF is reported and the dialog opens again, until a proper file is
    // chosen or the user cancels, which gives a null path.
    while ((path = FormsFileDialog(FileChoice::DataToImport)) && !FormsIsFDFFile(path.get()))
        FormsReportFDFError(kSyntaxNoHeader);
    if (!path) return;
    PDDoc* doc = UIDocGetPDDoc(view);
    const RTPathPtr base = PathOfDoc(doc);
    // The document's path serves as the base only if it is local, since a local file cannot be
    // expressed relative to a document elsewhere.
    const bool isLocal = IsDefaultFileSys(base.get_deleter().fileSys);
    const LumObj spec = PDFileSpecNewFromPath(doc, nullptr, path.get(), isLocal ? base.get() : nullptr);
    // If no valid specification results, the action keeps its previous file.
    if (PDFileSpecIsValid(spec)) LumDictPut(action, names::F, spec);
}

int32_t ImportDescribe(PDAction action, char* buffer, int32_t size) {
    // No view is passed in, so the path is resolved against the active document. A file that
    // cannot be found gives no description and the length 0.
    const RTPathPtr path = FormsResolveFDFPath(UIAppGetActiveDoc(), FormsImportActionGetFile(action));
    return path ? HandOut(PlugSupFormat(LoadText(kStringPlainFormat), {PathText(path)}), buffer, size) : 0;
}

} // namespace

FieldChoice FormsResetActionGet(PDAction action) {
    // Without Fields there is nothing to exclude from, so Flags is not even read.
    if (PDActionGetSubtype(action) != names::ResetForm || !Has(action, names::Fields)) return {};
    return {Entry(action, names::Fields), (IntegerOf(Entry(action, names::Flags)) & kFlagExclude) != 0};
}

// FormsSubmitActionSet also calls this. Flags is replaced as a whole by the exclude bit or
// removed, so a caller with further bits has to add them afterwards.
void FormsResetActionSet(PDAction action, const FieldChoice& choice) {
    // An equal list is not written again.
    if (!LumObjEqual(choice.fields, Entry(action, names::Fields)))
        PutOrRemove(action, names::Fields, choice.fields);
    // Excluding without a list has no meaning, so the bit is dropped along with the list.
    const bool excludes = choice.exclude && !LumObjIsNull(choice.fields);
    PutOrRemove(action, names::Flags, excludes ? LumDirectInteger(kFlagExclude) : LumObj());
}

// Registers both handlers. The tables are static so that they remain after the call.
void RegisterResetAndImportActions() {
    static UIActionHandlerProcs reset = {
        .perform = ResetPerform,
        .properties = ResetEdit,
        .fillNewAction = [](PDAction, UIDoc*) {},
        .instructionsText = FixedText<kStringResetInstructions>,
        .buttonText = FixedText<kStringResetButton>,
        .helpText = FixedText<kStringResetHelp>,
        .effect = StaysInside,
    };
    static UIActionHandlerProcs import = {
        .perform = ImportPerform,
        .properties = ImportEdit,
        .fillNewAction = [](PDAction, UIDoc*) {},
        .instructionsText = FixedText<kStringImportInstructions>,
        .buttonText = FixedText<kStringImportButton>,
        .helpText = FixedText<kStringImportHelp>,
        .description = ImportDescribe,
        .effect = ImportEffect,
    };
    RegisterAction(reset, names::ResetForm, kStringResetName);
    RegisterAction(import, names::ImportData, kStringImportName);
}

} // namespace forms
