/*
 * Turns handles into the names that setup strings use, by combining an object's saved record, the
 * user profile and the paths of files. Identifiers are preferred, and paths are the fallback.
 * Folders and shadow targets are first resolved to a handle, which then takes the same way through
 * GetObjectIdOrPath.
 */
#include "desktop/tools/deskkit/names.h"

#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/control/bytes.h"
#include "platform/desktop/handle_table.h"

#include <algorithm>

using namespace deskkit;
using namespace platform;
using namespace platform::desktop;

namespace {

// Abstract objects have no path, so the folder is the first one whose list in the user profile
// contains the object's number. For other objects, or if no list contains it, PathFromObject
// supplies the parent, and 0 means none.
uint16_t FolderOf(HOBJECT object) {
    if (IsObjectAbstract(object))
        for (const std::string& key : ProfileKeys(UserProfile(), kFolderContents))
            if (std::ranges::count(Numbers(ProfileValue(UserProfile(), kFolderContents, key)),
                                   NumberOf(object)))
                return NumberOfKey(key);
    std::string path;
    uint16_t parent = 0;
    PathFromObject(HINI_PROFILE, object, &path, &parent);
    return parent;
}

} // namespace

bool GetObjectLocation(HOBJECT object, std::string* name) {
    const uint16_t folder = FolderOf(object);
    *name = folder ? GetObjectIdOrPath(MakeDiskHandle(folder)) : "";
    // Also false if a folder was found but has neither an identifier nor a path.
    return !name->empty();
}

std::string deskkit::GetObjectIdOrPath(HOBJECT object) {
    SavedObjectData record;
    std::string name;
    if (GetClassInfo(HINI_PROFILE, object, &record) && GetObjectID(record, &name)) return name;
    PathFromObject(SystemProfile(), object, &name);
    return FilePath(name);
}

HOBJECT deskkit::GetShadowTarget(HOBJECT shadow) {
    constexpr uint16_t kLinkTag = 104;
    SavedObjectData record;
    char link[sizeof(HOBJECT)];
    GetClassInfo(HINI_PROFILE, shadow, &record);
    GetGenObjectValue(record, "WPShadow", kLinkTag, link, sizeof link);
    return ByteReader({link, sizeof link}).Number(sizeof link);
}

std::string deskkit::GetShadowTargetName(HOBJECT shadow) {
    return GetObjectIdOrPath(GetShadowTarget(shadow));
}

std::string deskkit::GetFileSystemTitle(HOBJECT object) {
    std::string path, longName;
    if (!PathFromObject(HINI_PROFILE, object, &path)) return "";
    // The stored long name takes precedence, then a kept copy of it, and last the name in the
    // path. A path without a folder part gives an empty title.
    if (GetEAValue(FilePath(path).c_str(), ".LONGNAME", &longName)) return longName.c_str();
    if (const std::string kept = KeptAttributeData(FilePath(path), ".LONGNAME"); !kept.empty()) return kept;
    const auto [folder, name] = SplitPath(path);
    return folder.empty() ? "" : name;
}
