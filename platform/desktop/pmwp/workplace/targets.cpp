#include "platform/desktop/pmwp/workplace/targets.h"

#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/redirector.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <utility>

using namespace platform::desktop;

namespace {

size_t missingTargets = 0;
std::string lastMissing;
bool isCreating = false;

bool IsFullPath(const std::string& path) {
    return path.starts_with("\\\\") || (path.size() > 1 && path[1] == ':');
}

// Returns the full path without a backslash at its end, like the paths in the table of handles.
std::string WholePath(const std::string& path) {
    std::string whole = platform::FullPath(path);
    while (whole.size() > 2 && whole.ends_with('\\')) whole.pop_back();
    return whole;
}

// Returns an object for a file that is missing, but probably only for now. Either the file has a handle,
// which shows that it existed once. Or its drive is missing, or its network share is not connected, so that
// any file may exist there. Returns null in all other cases.
WPObject* AwayFile(const std::string& name) {
    if (!IsFullPath(name)) return nullptr;
    Workplace& workplace = TheWorkplace();
    const std::string path = WholePath(name);
    if (const uint16_t known = workplace.handles.FindInAnyCase(path))
        return workplace.Away(workplace.handles.PathOf(known));
    const std::optional<platform::RemotePath> remote = platform::AsRemotePath(path);
    const std::string top = remote ? remote->use : path.substr(0, 2);
    return platform::FileExists(top + '\\') ? nullptr : workplace.Away(path);
}

WPObject* Noted(WPObject* target, const std::string& name) {
    if (!target) NoteMissingTarget(name);
    return target;
}

} // namespace

WPObject* TargetNamed(const std::string& name) { return Noted(FindTarget(name), name); }

WPObject* TargetWithHandle(HOBJECT handle) {
    return Noted(TheWorkplace().Known(handle), std::to_string(handle));
}
WPObject* wpclsQueryKnownObject(HOBJECT handle) { return TheWorkplace().Known(handle); }
WPObject* wpclsQueryKnownTarget(HOBJECT handle) {
    WPObject* object = TheWorkplace().Known(handle);
    return object ? TheWorkplace().KnownTarget(object) : nullptr;
}

namespace platform::desktop {

WPObject* FindTarget(const std::string& name) {
    Workplace& workplace = TheWorkplace();
    if (name.starts_with('<'))
        return workplace.Known(ByteReader(workplace.user.Read(kIdentifiers, name)).Number(4));
    // If a remote drive has not answered yet, the file may exist although ByPath does not find it. Check this
    // before the call of ByPath, because the drive may answer during that call. A later check would then find
    // nothing unusual, and the file would seem to be missing.
    const bool isUnknown = IsOnRemoteDrive(name) && !LookAtFile(name);
    if (WPObject* file = workplace.ByPath(name)) return file;
    return isUnknown ? workplace.Away(WholePath(name)) : AwayFile(name);
}

WPObject* TargetOfSetting(const std::string& path) {
    WPObject* target = TargetNamed(path);
    return target || !isCreating || !IsFullPath(path) ? target : TheWorkplace().Away(WholePath(path));
}

bool AcceptsPath(const std::string& path) { return path.empty() || TargetOfSetting(path) || isCreating; }
bool AcceptsProgram(const std::string& name) {
    return name.find_first_of("\\:") == name.npos || AcceptsPath(name);
}

void NoteMissingTarget(const std::string& name) { missingTargets++, lastMissing = name; }

TargetWatch::TargetWatch() : before_(missingTargets) {}
bool TargetWatch::HasFoundAll() const { return before_ == missingTargets; }
std::string TargetWatch::LastMissing() const { return HasFoundAll() ? "" : lastMissing; }

CreationMark::CreationMark() : before_(std::exchange(isCreating, true)) {}
CreationMark::~CreationMark() { isCreating = before_; }

} // namespace platform::desktop
