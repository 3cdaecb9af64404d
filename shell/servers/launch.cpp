// Launch actions. A PDF file is opened by the viewer itself. Anything else is for the desktop to
// open, and there is no desktop to ask yet: the user is told that it could not be started.
#include "docmodel/navigation/actions.h"
#include "docmodel/navigation/file_spec.h"
#include "objects/containers.h"
#include "shell/language.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "support/atom.h"
#include "support/files/file.h"
#include "viewer/annots/action_handler.h"
#include "viewer/base/strings.h"
#include "viewer/doc/doc.h"

#include <strings.h>

namespace shell {

namespace {

constexpr RTErrorCode kErrorBadLaunch = 0x2003002E;
constexpr int kTextCannotStart = 152;  // the shell's own, with the name
constexpr int kStringNoSuchFile = 152; // the viewer's

void ReportNotStarted(const std::string& name) {
    UIAlertNote(viewer::Format(Text(kTextCannotStart), {name}).c_str());
}

// The entry "Win" names a file, and perhaps a folder, an operation and parameters.
void LaunchProgram(LumObj entry) {
    if (LumObjGetType(entry) != kLumDict || !LumDictKnown(entry, atom::F)) Raise(kErrorBadLaunch);
    for (RTAtom key : {atom::F, atom::D, atom::O, atom::P})
        if (LumDictKnown(entry, key) && LumObjGetType(LumDictGet(entry, key)) != kLumString)
            Raise(kErrorBadLaunch);
    int32_t length = 0;
    const uint8_t* name = LumStringValue(LumDictGet(entry, atom::F), &length);
    ReportNotStarted(std::string(name, name + std::min(length, 255)));
}

bool CanBeRead(const RTFileSys* fileSys, RTPathName path) {
    return RTTry([&] { RTFilePtr(RTFileOpen(fileSys, path, kFileRead)); }) == 0;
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
    else
        ReportNotStarted(name);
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
