// Finds the objects that DESKSAVE has to save, and the positions of their icons on the desktop.
#pragma once

#include "platform/desktop/object_handle.h"
#include "platform/desktop/profiles.h"

#include <map>
#include <optional>

namespace desktools {

struct ObjectEntry {
    HOBJECT folder = 0, object = 0; // `folder` is 0 if no folder contains the object
    std::string className;
    auto operator<=>(const ObjectEntry&) const = default;
};

// Returns all abstract objects, which have no files, and all web addresses (files of the class WPUrl) that
// have a handle. The list is sorted by folder. Throws BackupFailure if the user profile does not list the
// abstract objects or the contents of folders.
std::vector<ObjectEntry> BuildObjectArray();

class IconPositions {
public:
    explicit IconPositions(HOBJECT desktop);

    // Returns the position of an icon as "x,y" in percent of the screen, or nullopt if none is stored.
    std::optional<std::string> GetIconPos(const std::string& className, HOBJECT object) const;

private:
    std::map<std::string, std::string> places_; // by the name of the icon, in upper case
};

} // namespace desktools
