// What there is to back up, and where its icons lie on the desktop.
#pragma once

#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"

#include <map>
#include <optional>

namespace desktools {

struct ObjectEntry {
    HOBJECT folder = 0, object = 0; // an object that no folder lists has none
    std::string className;
    auto operator<=>(const ObjectEntry&) const = default;
};

// All abstract objects, and the web addresses, which are files. Sorted. Throws BackupFailure.
std::vector<ObjectEntry> BuildObjectArray();

class IconPositions {
public:
    explicit IconPositions(HOBJECT desktop);

    // "x,y" in percent of the screen; nothing for an icon that the desktop places by itself.
    std::optional<std::string> GetIconPos(const std::string& className, HOBJECT object) const;

private:
    std::map<std::string, std::string> places_; // by name in upper case
};

} // namespace desktools
