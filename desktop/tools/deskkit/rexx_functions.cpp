#include "desktop/tools/deskkit/rexx_functions.h"

#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/settings.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/bytes.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>
#include <span>

using namespace deskkit;
using namespace platform;
using namespace platform::desktop;

namespace {

constexpr char kModuleName[] = "DESKKIT", kRexxVersion[] = "2.00";

// Starts the library at the first call, because the REXX interpreter does not call DeskKitInitTerm.
bool StartLibrary() {
    static bool started = false;
    return started = started || DeskKitInitTerm(nullptr, kDeskKitLoad);
}

RexxStatus Answer(RexxCall& call, bool success) { return call.Return(success ? "1" : "0"); }

HOBJECT ObjectNamed(std::string_view argument) {
    const std::string name(argument);
    return name.starts_with('#') ? HOBJECT(strtoul(name.c_str() + 1, nullptr, 16))
                                 : WinQueryObject(name.c_str());
}

std::string HandleText(HOBJECT object) { return desktools::Format("#%5X", object); }

void SetIfNamed(std::string_view variable, std::string_view value) {
    if (!variable.empty()) SetRexxVariable(RexxName::Symbolic, variable, value);
}

void SetStem(std::string_view stem, const std::vector<std::string>& elements) {
    const std::string start = std::string(stem) + (stem.ends_with('.') ? "" : ".");
    for (size_t i = 0; i < elements.size(); i++) SetIfNamed(start + std::to_string(i + 1), elements[i]);
    SetIfNamed(start + '0', std::to_string(elements.size()));
}

// Adds the handles of all files in a folder to `objects`. Returns false if a file has no handle and cannot
// get one.
bool AddFilesIn(HOBJECT folder, std::vector<HOBJECT>* objects) {
    constexpr size_t kMaxPath = 4096;
    char path[kMaxPath];
    if (!WinQueryObjectPath(folder, path, sizeof path))
        return MessageBox(kModuleName, "ERROR: WinQueryObjectPath for %X failed!", folder), true;
    const std::string inside = std::string(path) + (std::string_view(path).ends_with('\\') ? "" : "\\");
    if (KindOfFile(path) != FileKind::Folder)
        MessageBox(kModuleName, "DosFindFirst/Next returned %u for %s", ERROR_PATH_NOT_FOUND, path);
    std::vector<std::string> files;
    for (const FolderEntry& entry : FolderEntries(path)) files.push_back(inside + entry.name);
    std::ranges::sort(files);
    const std::vector<HOBJECT> handles = QueryFiles(files);
    for (size_t i = 0; i < files.size(); i++) {
        if (handles[i])
            objects->push_back(handles[i]);
        else if (KindOfFile(files[i]) != FileKind::None)
            return false;
    }
    return true;
}

constexpr const char* kNames[] = {
#define FUNCTION(name, exported, ordinal) #name,
#include "desktop/tools/deskkit/function_list.h"
#undef FUNCTION
};

namespace functions {

RexxStatus DeskKitLoadFuncs(RexxCall& call) {
    if (call.Count() > 0 || !StartLibrary()) return kRexxIncorrectCall;
    for (const char* name : std::span(kNames).subspan(1)) RegisterRexxFunction(name, kModuleName, name);
    return Answer(call, true);
}

RexxStatus DeskKitQueryObject(RexxCall& call) {
    enum { kObject, kClass, kTitle, kSetup, kLocation };
    if (call.Text(kObject).empty() || !StartLibrary()) return kRexxIncorrectCall;
    const HOBJECT object = ObjectNamed(call.Text(kObject));
    ResetBlockBuffer();
    std::string className, location;
    const char* setup = pszGetObjectSettings(object, &className, false);
    if (!setup) return Answer(call, false);
    const SetupString keys(setup);
    const SetupString::Entry* title = keys.Find("TITLE");
    if (!call.Text(kLocation).empty()) GetObjectLocation(object, &location);
    SetIfNamed(call.Text(kClass), className);
    SetIfNamed(call.Text(kTitle), title ? title->written : "");
    SetIfNamed(call.Text(kSetup), setup);
    SetIfNamed(call.Text(kLocation), location);
    return Answer(call, true);
}

RexxStatus DeskKitFolderContent(RexxCall& call) {
    enum { kFolder, kStem, kOption };
    const bool hasOption = call.Count() == kOption + 1;
    if (call.Text(kFolder).empty() || call.Text(kStem).empty() || (hasOption && call.Text(kOption).empty()) ||
        !StartLibrary())
        return kRexxIncorrectCall;
    const HOBJECT folder = WinQueryObject(std::string(call.Text(kFolder)).c_str());
    if (!IsObjectDisk(folder)) return Answer(call, false);

    std::vector<HOBJECT> objects =
        Numbers(ProfileValue(UserProfile(), kFolderContents, HexKey(NumberOf(folder))));
    for (HOBJECT& object : objects) object = MakeAbstractHandle(NumberOf(object));
    if (hasOption && toupper(uint8_t(call.Text(kOption)[0])) == 'F' && !AddFilesIn(folder, &objects))
        return Answer(call, false);
    // AddFilesIn may have given handles to files. The handle table in memory does not contain these new
    // handles, so it must be read again.
    ResetBlockBuffer();
    std::vector<std::string> names;
    for (HOBJECT object : objects) {
        const std::string name = GetObjectIdOrPath(object);
        names.push_back(name.starts_with('<') ? name : HandleText(object));
    }
    SetStem(call.Text(kStem), names);
    return Answer(call, true);
}

RexxStatus DeskKitSetObjectData(RexxCall& call) {
    if (call.Text(0).empty() || call.Text(1).empty()) return kRexxIncorrectCall;
    return Answer(call, WinSetObjectData(ObjectNamed(call.Text(0)), std::string(call.Text(1)).c_str()));
}

RexxStatus DeskKitVersion(RexxCall& call) { return call.Return(kRexxVersion); }

// Writes `kMark`, or as much of it as fits, over the beginning of the fourth argument. Despite its name, the
// function does nothing else.
RexxStatus DeskKitUnloadByTrap(RexxCall& call) {
    constexpr size_t kMarked = 3;
    constexpr char kMark[] = "TRAPJE";
    if (call.Count() <= kMarked) return kRexxIncorrectCall;
    const std::string_view target = call.Text(kMarked);
    std::copy_n(kMark, std::min(sizeof kMark, target.size()), const_cast<char*>(target.data()));
    return kRexxDone;
}

} // namespace functions

} // namespace

// Exports each function again with its name in upper case, for which the REXX interpreter looks.
#define FUNCTION(name, exported, ordinal)                                                                    \
    REXX_EXPORT(name, functions::name)                                                                       \
    VELX_API __attribute__((alias(#name))) RexxEntryPoint exported;
#include "desktop/tools/deskkit/function_list.h"
#undef FUNCTION
