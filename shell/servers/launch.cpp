// Launch actions. A PDF file is opened by the viewer itself. Anything else is for the desktop to
// open, after the user has seen what it is and agreed. The desktop gets the object and nothing else of
// the document: no parameters, no folder, no operation.
#include "docmodel/navigation/actions.h"
#include "docmodel/navigation/file_spec.h"
#include "objects/containers.h"
#include "platform/desktop/objects.h"
#include "shell/language.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "support/atom.h"
#include "support/files/file.h"
#include "support/files/portable_path.h"
#include "support/memory.h"
#include "viewer/annots/action_handler.h"
#include "viewer/base/strings.h"
#include "viewer/doc/doc.h"

#include <algorithm>
#include <strings.h>

namespace shell {

namespace {

constexpr RTErrorCode kErrorBadLaunch = 0x2003002E;
constexpr int kTextCannotStart = 152;  // the shell's own, with the name
constexpr int kStringNoSuchFile = 152; // the viewer's, like the following
constexpr int kStringQuestion = 393, kStringYes = 124, kStringNo = 125, kStringAllowAll = 394;

void ReportNotStarted(const std::string& name) {
    UIAlertNote(viewer::Format(Text(kTextCannotStart), {name}).c_str());
}

// No text of a document can add lines of its own to the question.
std::string Printable(std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return uint8_t(c) < ' '; }, ' ');
    return text;
}

bool UserAllows(HOBJECT object, const std::string& name, const std::string& parameters) {
    enum { kYes = 1, kAll = 3 };
    static bool allAllowed = false;
    if (allAllowed) return true;
    char path[4096];
    std::string what = WinQueryObjectPath(object, path, sizeof path) ? path : name;
    if (!parameters.empty()) what += ' ' + parameters;
    const std::string question = viewer::Format(viewer::Text(kStringQuestion), {Printable(what)});
    const int32_t answer =
        UIAlert(kAlertCaution, question.c_str(), ('&' + viewer::Text(kStringYes)).c_str(),
                ('&' + viewer::Text(kStringNo)).c_str(), viewer::Text(kStringAllowAll).c_str(), false);
    allAllowed = answer == kAll;
    return answer == kYes || allAllowed;
}

// `name` is a path or an object's identifier.
void Launch(const std::string& name, const std::string& parameters) {
    const HOBJECT object = WinQueryObject(name.c_str());
    if (UserAllows(object, name, parameters) && !WinSetObjectData(object, "OPEN=DEFAULT"))
        ReportNotStarted(Printable(name));
    platform::LeaveDesktop();
}

std::string StringOf(LumObj entry, RTAtom key) {
    constexpr int32_t kMaxLength = 1024;
    if (!LumDictKnown(entry, key)) return "";
    int32_t length = 0;
    const uint8_t* text = LumStringValue(LumDictGet(entry, key), &length);
    return {text, text + std::min(length, kMaxLength)};
}

// The entry "Win" names a file, and perhaps a folder, an operation and parameters.
void LaunchProgram(LumObj entry) {
    if (LumObjGetType(entry) != kLumDict || !LumDictKnown(entry, atom::F)) Raise(kErrorBadLaunch);
    for (RTAtom key : {atom::F, atom::D, atom::O, atom::P})
        if (LumDictKnown(entry, key) && LumObjGetType(LumDictGet(entry, key)) != kLumString)
            Raise(kErrorBadLaunch);
    Launch(StringOf(entry, atom::F), StringOf(entry, atom::P));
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
    GetOpenFileInfo(document, action, nullptr, 0, &found, &fileSys);
    const RTPathPtr path(found, {fileSys});
    if (!path) return void(UIAlertCouldNotOpenFile(PDActionGetFileSpec(action), 0, 0));
    if (!CanBeRead(fileSys, path.get())) return UIAlertNoteCode(kStringNoSuchFile);
    char buffer[256] = "";
    RTFileSysGetNameFromPath(fileSys, path.get(), buffer, sizeof buffer);
    const std::string name = buffer;
    if (name.size() > 4 && strcasecmp(&name[name.size() - 4], ".pdf") == 0)
        UIDocOpenFromFile(path.get(), fileSys, nullptr);
    else if (!fileSys || fileSys == RTGetDefaultFileSys())
        Launch(DrivePathOfFile(path.get()), "");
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
