// Handles files that another program rewrites while they are open.
//
// When the host reports a change, all open files are compared with their state at opening. This is repeated
// every second until the user has been asked about each new version.
//
// The user is asked as soon as the new version is complete, or something in the old one can't be read. If the
// user accepts, the new version replaces the old one in its window, at the same page, once it is complete.
// The same question appears before the print dialog, and again for every later version.
#include "docmodel/docmodel_api.h"
#include "docmodel/errors.h"
#include "support/atom.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"
#include "viewer/app/app.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/idle.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"

#include <utility>

using namespace viewer;

namespace {

using NewVersion = UIDoc::NewVersion;

// The number of checks after which a new version is offered or shown to the user even if it is not complete
// yet.
constexpr int kMostLooks = 10;
// The number of checks after which a file counts as complete if its drive takes too long to answer.
constexpr int kMostLooksInVain = 3;

// Whether the new version of the file is complete, so that it can be opened. While another program is still
// writing the file, its end is missing. If the drive takes too long to answer, the file counts as complete
// after kMostLooksInVain checks.
bool IsComplete(UIDoc* doc) {
    const RTPathPtr path(RTFileAcquirePresentPathName(PDDocGetFile(doc->pdDoc)));
    if (!path) return false;
    const RTErrorCode error = RTTry([&] { PDDocPtr(PDDocOpen(path.get(), nullptr, nullptr, false)); });
    if (error == kErrorTransferAborted) return doc->looksAtNewVersion >= kMostLooksInVain;
    return !error || error == kErrorNotAuthorized;
}

// Whether the user may be filling in a form. If so, Enter must not accept the offer to show the new version
// of the file. Otherwise, a user who presses Enter in the form just when the message box appears could lose
// the entries.
//
// A document that was repaired when it was opened has the flag kDocChanged from the start, so this flag does
// not count for it.
bool IsFilledIn(UIDoc* doc) {
    const RTAtom selected = UIDocGetSelectionType(doc);
    return (PDDocGetFlags(doc->pdDoc) & (kDocChanged | kDocRebuilt)) == kDocChanged ||
           (selected != kNoAtom && selected != atom::Text && selected != atom::Bitmap);
}

bool IsWanted(UIDoc* doc, const std::string& question) {
    constexpr int32_t kSecondButton = 2;
    if (!IsFilledIn(doc)) return UIDocAlertConfirm(doc, question.c_str());
    return UIDocAlert(doc, kAlertCaution, question.c_str(), Text(kTextNo).c_str(), Text(kTextYes).c_str(),
                      nullptr, false) == kSecondButton;
}

RTPathPtr PathOf(UIDoc* doc) { return RTPathPtr(RTFileAcquirePathName(PDDocGetFile(doc->pdDoc))); }

void NoteChange(UIDoc* doc) {
    const RTNoWaiting look;
    const int64_t date = RTFileGetPresentDate(PDDocGetFile(doc->pdDoc));
    if (std::exchange(doc->newVersionDate, date) != date) doc->looksAtNewVersion = 0;
}

// Keeps the old version of the file in all windows that show it, so that each new version is offered only
// once.
void KeepOldVersion(UIDoc* doc) {
    const RTPathPtr path = PathOf(doc);
    ForEachDoc([&](UIDoc* each) {
        if (each != doc && !RTFileIsSame(PDDocGetFile(each->pdDoc), path.get(), nullptr)) return;
        each->newVersion = NewVersion::NotShown;
        each->notShownDate = doc->newVersionDate;
    });
}

bool IsFinished(UIDoc* doc) {
    const RTNoWaiting look;
    return IsComplete(doc) || ++doc->looksAtNewVersion >= kMostLooks;
}

// Opens the new version of the file in place of the old one. If that fails, or if a plug-in opens the new
// version in another window, the old document stays open. So the user's entries in a form are not lost.
void ShowNewVersion(UIDoc* doc) {
    KeepOldVersion(doc);
    UIDocOpenFromFile(PathOf(doc).get(), nullptr, nullptr);
}

// Asks the user whether to see the new version of the file, and returns the answer. If the user accepts while
// the file is still being written, the new version is shown later.
bool OfferNewVersion(UIDoc* doc) {
    char name[256];
    UIDocGetFileName(doc, name, sizeof name);
    const DocWatch watch(doc);
    const bool wanted = IsWanted(doc, Format(Text(kTextShowNewVersion), {Quoted(name)}));
    if (!watch) return wanted;
    NoteChange(doc);
    if (!wanted) return KeepOldVersion(doc), false;
    doc->newVersion = NewVersion::Wanted;
    if (IsFinished(doc)) ShowNewVersion(doc);
    return true;
}

// Whether the file has a new version that is still to be offered or shown to the user. Does not wait for a
// slow drive, because the idle procedure calls this function again.
bool MayBeOffered(UIDoc* doc) {
    const RTNoWaiting look;
    if (doc->opening || !IsOutdated(doc)) return false;
    NoteChange(doc);
    PDDoc* present = PDDocAlreadyOpen(PathOf(doc).get(), nullptr);
    if (present && UIAppGetUIDocByPDDoc(present)) // another window shows the new version
        doc->newVersion = NewVersion::NotShown, doc->notShownDate = doc->newVersionDate;
    return doc->newVersion != NewVersion::NotShown || doc->notShownDate != doc->newVersionDate;
}

void Look(RTWord) {
    if (UIAppGetNumDocs() == 0) return UIAppUnregisterIdleProc(Look, 0);
    if (!UIAppIsIdle() || UIDlgAppModalVisP() || UIAppIsPrinting()) return;
    bool mayRest = RTWatchOpenFiles();
    UIDoc* outdated = nullptr;
    ForEachDoc([&](UIDoc* doc) {
        if (MayBeOffered(doc)) outdated = doc;
        if (doc->opening) mayRest = false;
    });
    if (!outdated && mayRest) UIAppUnregisterIdleProc(Look, 0);
    if (!outdated) return;
    const bool isFinished = IsFinished(outdated);
    if (isFinished && outdated->newVersion == NewVersion::Wanted && !IsFilledIn(outdated))
        ShowNewVersion(outdated);
    else if (isFinished || outdated->newVersion == NewVersion::Urgent)
        OfferNewVersion(outdated);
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

void UIAppLookForChanges() {
    // The checks begin after one second, because another program may still be writing the file.
    if (!IsIdleProcRegistered(Look, 0) && !IsIdleProcRegistered(StartLooking, 0))
        UIAppRegisterDelayedProc(StartLooking, 0, kTicksPerSecond);
}

bool viewer::MayPrintVersion(UIDoc* doc) {
    if (!MayBeOffered(doc)) return true;
    const DocWatch watch(doc);
    return !OfferNewVersion(doc) && watch;
}

RTErrorCode viewer::ReasonOf(UIDoc* doc, RTErrorCode error) {
    const RTNoWaiting look;
    if (!error || error == kErrorFileRewritten || !IsOutdated(doc)) return error;
    UIAppLookForChanges(); // the host may not have reported the change if a drive was pulled out and replaced
    if (doc->newVersion == NewVersion::NotOffered) doc->newVersion = NewVersion::Urgent;
    if (doc->newVersion != NewVersion::NotShown) return 0;
    return RTTry([=] { RTFileRequireIntact(PDDocGetFile(doc->pdDoc)); }) ? kErrorFileRewritten : error;
}
