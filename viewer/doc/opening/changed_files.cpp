// Files that another program rewrites while they are open, as a typesetter does all day.
//
// When the host reports a change, the open files are compared with what they were, and then once a second
// until the user has been asked whether to see the new version. That is as soon as the file is complete
// again, or something in it can't be read. The new version then takes the place of the old one, at the same
// page. The same question comes before printing.
#include "docmodel/docmodel_api.h"
#include "support/atom.h"
#include "support/files/host_files.h"
#include "viewer/app/app.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/idle.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"

using namespace viewer;

namespace {

constexpr int kMostLooks = 10; // at a file that does not become complete

// A file that is still being written lacks its end.
bool IsComplete(RTPathName path) {
    return !RTTry([&] { PDDocPtr(PDDocOpen(path, nullptr, nullptr, false)); });
}

// While a form is being filled in, Enter may have been meant for a field, and the new version lacks the
// entries.
bool IsFilledIn(UIDoc* doc) {
    const RTAtom selected = UIDocGetSelectionType(doc);
    return PDDocGetFlags(doc->pdDoc) & kDocChanged ||
           (selected != kNoAtom && selected != atom::Text && selected != atom::Bitmap);
}

bool IsWanted(UIDoc* doc, const std::string& question) {
    constexpr int32_t kSecondButton = 2;
    if (!IsFilledIn(doc)) return UIDocAlertConfirm(doc, question.c_str());
    return UIDocAlert(doc, kAlertCaution, question.c_str(), Text(kTextNo).c_str(), Text(kTextYes).c_str(),
                      nullptr, false) == kSecondButton;
}

// Returns whether the user wants it.
bool OfferNewVersion(UIDoc* doc, RTPathName path) {
    char name[256];
    UIDocGetFileName(doc, name, sizeof name);
    const DocWatch watch(doc);
    const bool wanted = IsWanted(doc, Format(Text(kTextShowNewVersion), {Quoted(name)}));
    if (watch) doc->keptOutdated = true;
    if (watch && wanted) UIDocOpenFromFile(path, nullptr, nullptr);
    return wanted;
}

void Look(RTWord) {
    if (UIAppGetNumDocs() == 0) return UIAppUnregisterIdleProc(Look, 0);
    if (!UIAppIsIdle() || UIDlgAppModalVisP() || UIAppIsPrinting()) return;
    bool mayRest = RTWatchOpenFiles();
    UIDoc* outdated = nullptr;
    ForEachDoc([&](UIDoc* doc) {
        if (doc->opening) mayRest = false;
        if (!doc->keptOutdated && !doc->opening && IsOutdated(doc)) outdated = doc;
    });
    if (!outdated && mayRest) UIAppUnregisterIdleProc(Look, 0);
    if (!outdated) return;
    const RTPathPtr path(RTFileAcquirePathName(PDDocGetFile(outdated->pdDoc)));
    if (IsComplete(path.get()) || ++outdated->looksAtChange >= kMostLooks)
        OfferNewVersion(outdated, path.get());
}

void StartLooking(RTWord) { UIAppRegisterIdleProc(Look, 0, kTicksPerSecond); }

} // namespace

bool viewer::IsOutdated(UIDoc* doc) {
    return !UIDocIsExternal(doc) && RTFileHasChanged(PDDocGetFile(doc->pdDoc));
}

UIDoc* viewer::FindOutdatedDoc(RTPath* path, const RTFileSys* fileSys) {
    UIDoc* found = nullptr;
    ForEachDoc([&](UIDoc* doc) {
        if (!doc->closeIsDue && RTFileIsSame(PDDocGetFile(doc->pdDoc), path, fileSys) && IsOutdated(doc))
            found = doc;
    });
    return found;
}

// The first look comes a second later, too, since the other program may still be writing.
void UIAppLookForChanges() {
    if (!IsIdleProcRegistered(Look, 0) && !IsIdleProcRegistered(StartLooking, 0))
        UIAppRegisterDelayedProc(StartLooking, 0, kTicksPerSecond);
}

bool viewer::MayPrintVersion(UIDoc* doc) {
    if (doc->keptOutdated || !IsOutdated(doc)) return true;
    const DocWatch watch(doc);
    return !OfferNewVersion(doc, RTPathPtr(RTFileAcquirePathName(PDDocGetFile(doc->pdDoc))).get()) && watch;
}

void viewer::OfferNewVersionSoon(UIDoc* doc) { doc->looksAtChange = kMostLooks; }

// Until the user has been asked there is nothing to say.
RTErrorCode viewer::ReasonOf(UIDoc* doc, RTErrorCode error) {
    if (!error || error == kErrorFileRewritten || !IsOutdated(doc)) return error;
    OfferNewVersionSoon(doc);
    return doc->keptOutdated ? kErrorFileRewritten : 0;
}
