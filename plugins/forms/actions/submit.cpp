// The action SubmitForm. It writes two header lines and the data to a file in the browser's file system. The
// browser sends them when the file is closed.
#include "docmodel/navigation/actions.h"
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fdf/files.h"
#include "plugins/forms/forms.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/texts.h"
#include "viewer/base/alerts.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"

namespace forms {
namespace {

enum { kStringName = 73, kStringInstructions, kStringHelp, kStringNeedsBrowser = 82, kStringButton = 153 };
// These are bits of Flags beside kFlagExclude, and they can be combined: excluding with URL
// encoding gives 1 + 4 = 5.
constexpr int32_t kFlagIncludeEmpty = 2, kFlagURLEncoded = 4;

// Sends the data in `body` to the action's address. Raises an error for a local path, because a document must
// not write to local files.
void FormsPostFormData(PDDoc* doc, RTFile* body, const std::string& contentType, PDAction action) {
    const RTPathPtr target = ResolveFileSpec(doc, Entry(action, names::F));
    const RTFileSys* fileSys = target.get_deleter().fileSys;
    RTFile* opened = nullptr;
    // The order matters: a missing target or a local one raises before anything is opened for
    // writing. All three cases raise the same error.
    if (!target || IsDefaultFileSys(fileSys) || RTFileSysOpenFile(fileSys, target.get(), kFileWrite, &opened))
        Raise(gFDFErrors.cannotOpenURL);
    RTFilePtr request(opened);

    // The length is taken from the end of the body, so the body has to be complete before this
    // call. For 12 bytes the second line is "Content-Length: 12", and the empty line after it ends
    // the header.
    const std::string header =
        "Content-Type: " + contentType + "\nContent-Length: " + std::to_string(RTFileGetEOF(body)) + "\n\n";
    if (RTFileWrite(request.get(), header.data(), int32_t(header.size())) != int32_t(header.size()))
        Raise(kErrorShortWrite);
    // The body has just been written, so its position may be at the end, and without the rewind
    // CopyRest would miss the data.
    RTFileSetPos(body, 0);
    CopyRest(body, request.get());
    // Closing is what sends the request, so it is done by hand here: an error from the deleter of
    // RTFilePtr could not be raised.
    if (const RTErrorCode error = RTFileClose(request.release())) Raise(error);
}

// Returns the open file with the data. Both exporters receive the same choices but in a different
// order, which is easy to mix up: FormsExportURLEncoded takes the field list last but one.
RTFilePtr WriteBody(const SubmitSettings& settings, PDDoc* doc) {
    const TemporaryFile file;
    if (!settings.urlEncoded)
        return FormsSaveFDF(FDFPtr(FormsExportFDF(doc, settings.fields, !settings.exclude,
                                                  settings.includeEmpty, false, true, nullptr)),
                            file.Path());
    RTFilePtr body = CreateFile(file.Path());
    FormsExportURLEncoded(doc, !settings.exclude, settings.includeEmpty, settings.fields, body.get());
    return body;
}

void Submit(PDAction action, PDDoc* doc) {
    const SubmitSettings settings = FormsSubmitActionGet(action);
    // The file from WriteBody is a temporary object that stays open until the whole call has
    // returned.
    FormsPostFormData(doc, WriteBody(settings, doc).get(),
                      settings.urlEncoded ? "application/x-www-form-urlencoded" : "application/vnd.fdf",
                      action);
    // This is reached only if sending raised no error. From here on the form counts as filled in,
    // and no entry is waiting any more; after a failure the marks remain.
    FormsDocRecord& record = FormsDocRecordGet(PDDocGetLumDoc(doc));
    record.hasEntries = false, record.wasFilledIn = true;
    for (FormsNameEntry& entry : record.entries) entry.isEntered = false;
}

void FormsSubmitPerform(RTWord, PDAction action, UIDoc* view) {
    // Outside a browser nothing can be sent, so the user gets a note and the rest of the chain is
    // stopped.
    if (!UIDocIsExternal(view)) {
        UIAlertNote(LoadText(kStringNeedsBrowser).c_str());
        Raise(kErrorChainEnded);
    }
    const ViewWatch doc(view);
    // Text still being edited has to reach its field before the data is collected. This may close
    // the view, hence the test that follows.
    EndFormSelection(view);
    if (!doc) return;
    const UICursor before = UISysGetCursor();
    UISysSetCursor(UISysGetStandardCursor(kCursorWait));
    // RTTry catches the error, so the cursor is restored after a failure too.
    const RTErrorCode error = RTTry([&] { Submit(action, UIDocGetPDDoc(view)); });
    UISysSetCursor(before);
    // An empty required field gets no message here. Unlike ImportPerform, this function does not
    // raise the error again after showing it.
    if (error != gFDFErrors.requiredFieldEmpty) ShowError(error);
}

// Returns what the action does. If the action sends the form, `target` receives the address to which the form
// is sent. Outside a browser, the action only shows a message.
UIActionEffect Effect(PDAction action, UIDoc* view, char* target, int32_t size) {
    if (!UIDocIsExternal(view)) return kEffectUnknown;
    // The address is resolved from F in the same way as in FormsPostFormData, so it is the one
    // that the data would go to.
    HandOut(PathText(ResolveFileSpec(UIDocGetPDDoc(view), Entry(action, names::F))), target, size);
    return kEffectSends;
}

void Edit(PDAction action, UIDoc* doc) {
    SubmitSettings settings = FormsSubmitActionGet(action);
    // Settings are written back only if the dialog was confirmed.
    if (Confirmed(gEditingDialogs.submitSettings, doc, settings)) FormsSubmitActionSet(action, settings);
}

int32_t Describe(PDAction action, char* buffer, int32_t size) {
    return HandOut(PlugSupFormat(LoadText(kStringPlainFormat), {FormsSubmitActionGet(action).url}), buffer,
                   size);
}

} // namespace

SubmitSettings FormsSubmitActionGet(PDAction action) {
    SubmitSettings settings;
    // An action of another type yields the default settings.
    if (PDActionGetSubtype(action) != names::SubmitForm) return settings;
    const int32_t flags = IntegerOf(Entry(action, names::Flags));
    settings.fields = Entry(action, names::Fields);
    // Without Fields the whole form is sent, expressed as excluding an empty list. For example,
    // Flags 4 without Fields gives `exclude` and `urlEncoded` both true.
    settings.exclude = LumObjIsNull(settings.fields) || (flags & kFlagExclude);
    settings.url = FormsFileSpecText(Entry(action, names::F), true);
    settings.includeEmpty = flags & kFlagIncludeEmpty;
    settings.urlEncoded = flags & kFlagURLEncoded;
    return settings;
}

void FormsSubmitActionSet(PDAction action, const SubmitSettings& settings) {
    // The old F is removed first, so that no entry of an earlier file specification survives in
    // the new one. With an empty address the action is left without F.
    RemoveEntry(action, names::F);
    if (!settings.url.empty()) {
        const LumObj spec = FormsDictGetSubDict(action, names::F);
        LumDictPut(spec, names::FS, LumDirectName(names::URL));
        LumDictPut(spec, names::F, NewString(LumObjGetDoc(action), settings.url));
    }
    // This has to come before the other bits are added, because it rewrites Flags with at most the
    // exclude bit. If the list is excluded and the data URL encoded, it leaves 1 and the next
    // statement makes that 5.
    FormsResetActionSet(action, settings);
    const int32_t flags = IntegerOf(Entry(action, names::Flags)) |
                          (settings.includeEmpty ? kFlagIncludeEmpty : 0) |
                          (settings.urlEncoded ? kFlagURLEncoded : 0);
    // Nothing needs to be done for 0, because FormsResetActionSet has already removed the entry.
    if (flags) LumDictPut(action, names::Flags, LumDirectInteger(flags));
}

void RegisterSubmitAction() {
    static UIActionHandlerProcs procs = {
        .perform = FormsSubmitPerform,
        .properties = Edit,
        .fillNewAction = [](PDAction, UIDoc*) {},
        .instructionsText = FixedText<kStringInstructions>,
        .buttonText = FixedText<kStringButton>,
        .helpText = FixedText<kStringHelp>,
        .description = Describe,
        .effect = Effect,
    };
    RegisterAction(procs, names::SubmitForm, kStringName);
}

} // namespace forms
