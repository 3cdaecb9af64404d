// Runs Launch actions of documents. The viewer opens PDF files itself, except those in the entry "Win" of an
// action. The desktop opens everything else, after the user has agreed. The document only chooses the object,
// not its parameters, folder and operation.
#include "docmodel/navigation/actions.h"
#include "docmodel/navigation/file_spec.h"
#include "objects/containers.h"
#include "platform/attributes/file_operations.h"
#include "platform/desktop/objects.h"
#include "shell/language.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "support/atom.h"
#include "support/files/file.h"
#include "support/files/portable_path.h"
#include "support/memory.h"
#include "viewer/annots/action_handler.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"

#include <algorithm>
#include <strings.h>

namespace shell {

namespace {

constexpr RTErrorCode kErrorBadLaunch = 0x2003002E;
constexpr int32_t kLongestName = 1024;

void ReportNotStarted(const std::string& name) {
    UIAlertNote(viewer::Format(Text(kTextCannotStart), {viewer::Quoted(name)}).c_str());
}

// Asks the user whether to open an object. The answer is not remembered. Otherwise, after one Yes, other
// links could start any program without a question.
bool UserAllows(HOBJECT object, const std::string& name) {
    char path[4096];
    const bool isFile = WinQueryObjectPath(object, path, sizeof path);
    const platform::FileKind kind = isFile ? platform::KindOfFile(path) : platform::FileKind::None;
    const bool isDocument = kind == platform::FileKind::Data || kind == platform::FileKind::Folder;
    const std::string question =
        viewer::Format(viewer::Text(isDocument ? viewer::kTextAllowLaunch : viewer::kTextAllowStart),
                       {viewer::Quoted(isFile ? path : name)});
    return UIAlert(kAlertCaution, question.c_str(), viewer::Text(viewer::kTextOpenIt).c_str(),
                   viewer::Text(viewer::kTextDoNotOpenIt).c_str(), nullptr, false) == 1;
}

// Opens an object of the desktop if the user agrees. `name` is its path or identifier.
void Launch(const std::string& name) {
    const HOBJECT object = WinQueryObject(name.c_str());
    if (UserAllows(object, name) && !WinSetObjectData(object, "OPEN=DEFAULT")) ReportNotStarted(name);
    platform::LeaveDesktop();
}

// Opens the file or the desktop object that the entry "Win" of a Launch action names. The folder, the
// operation and the parameters in this entry are checked but not used.
void LaunchProgram(LumObj entry) {
    if (LumObjGetType(entry) != kLumDict || !LumDictKnown(entry, atom::F)) Raise(kErrorBadLaunch);
    for (RTAtom key : {atom::F, atom::D, atom::O, atom::P})
        if (LumDictKnown(entry, key) && LumObjGetType(LumDictGet(entry, key)) != kLumString)
            Raise(kErrorBadLaunch);
    int32_t length = 0;
    const uint8_t* name = LumStringValue(LumDictGet(entry, atom::F), &length);
    Launch({name, name + std::min(length, kLongestName)});
}

bool CanBeRead(const RTFileSys* fileSys, RTPathName path) {
    return RTTry([&] { RTFilePtr(RTFileOpen(fileSys, path, kFileRead)); }) == 0;
}

std::string DrivePathOfFile(RTPathName path) {
    const std::unique_ptr<char, void (*)(void*)> portable(RTFileSysDIPathFromPath(nullptr, path, nullptr),
                                                          RTfree);
    return portable ? DrivePathOf(portable.get()) : "";
}

void OpenTarget(UIDoc* document, PDAction action) {
    RTPathName found = nullptr;
    const RTFileSys* fileSys = nullptr;
    const PDFileSpec spec = PDActionGetFileSpec(action);
    const bool isAnswered = GetOpenFileInfo(document, action, nullptr, 0, &found, &fileSys);
    if (!isAnswered && PDFileSpecIsValid(spec)) return; // the user has canceled, or has seen the error
    const RTPathPtr path(found, {fileSys});
    if (!path) return void(UIAlertCouldNotOpenFile(spec, 0, 0));
    char buffer[256] = "";
    RTFileSysGetNameFromPath(fileSys, path.get(), buffer, sizeof buffer);
    const std::string name = buffer;
    if (!CanBeRead(fileSys, path.get()))
        UIAlertNote(viewer::Format(viewer::Text(viewer::kTextNoSuchFile), {viewer::Quoted(name)}).c_str());
    else if (name.size() > 4 && strcasecmp(&name[name.size() - 4], ".pdf") == 0)
        UIDocOpenFromFile(path.get(), fileSys, nullptr);
    else if (!fileSys || fileSys == RTGetDefaultFileSys())
        Launch(DrivePathOfFile(path.get()));
    else
        ReportNotStarted(name); // the desktop knows only the files of this machine
}

} // namespace

void PerformLaunch(RTWord, LumObj action, UIDoc* document) {
    AnswerSafely([&] {
        if (LumDictKnown(action, atom::Win))
            LaunchProgram(LumDictGet(action, atom::Win));
        else
            OpenTarget(document, action);
        return 0;
    });
}

} // namespace shell
