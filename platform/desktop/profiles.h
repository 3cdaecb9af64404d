// What the desktop keeps in the two profiles, and the kinds of handles.
#pragma once

#include "platform/desktop/objects.h"
#include "platform/profile/changes.h"

#include <map>

namespace platform::desktop {

// Applications of the user profile. A "number" is the lower half of a handle, in hexadecimal.
inline constexpr char kBaseClasses[] = "PM_Workplace:BaseClass";
inline constexpr char kAbstractObjects[] = "PM_Abstract:Objects";    // number: its record
inline constexpr char kFolderContents[] = "PM_Abstract:FldrContent"; // number: those in it, 32 bits each
inline constexpr char kAbstractIcons[] = "PM_Abstract:Icons";        // number: a PNG file
inline constexpr char kIdentifiers[] = "PM_Workplace:Location";      // identifier: handle
inline constexpr char kFolderPlaces[] = "PM_Workplace:FolderPos";    // "HANDLE@10": its window's place
inline constexpr char kStartupFolders[] = "PM_Workplace:Startup";    // number: "Y"
inline constexpr char kTypeAssociations[] = "PMWP_ASSOC_TYPE";       // type: handles as decimal texts
inline constexpr char kFilterAssociations[] = "PMWP_ASSOC_FILTER";   // pattern: the same
// Of the system profile.
inline constexpr char kClassModules[] = "PM_Objects"; // class: its module

// A profile with changes that its reader sees at once, and that reach the disk together.
class VELX_TYPE Profile {
public:
    // With PRF_SYNC_LATER a thread syncs both profiles a moment after a commit.
    explicit Profile(HINI profile, PrfSync sync = PRF_SYNC_NOW) : profile_(profile), sync_(sync) {}

    std::string Read(const std::string& application, const std::string& key) const; // empty if none
    std::vector<std::string> Keys(const std::string& application) const;
    void Write(const std::string& application, const std::string& key, std::string value); // empty removes
    bool Commit(); // the changes are gone even if it fails
    void Discard() { changes_.clear(); }
    bool HasChanges() const { return !changes_.empty(); }

private:
    HINI profile_;
    PrfSync sync_;
    std::map<std::pair<std::string, std::string>, std::string> changes_;
};

// Syncs at once, and stops that thread: for the end of the process.
VELX_TYPE void SyncProfilesForGood();

// The upper half of a handle is the place of its base class in a list in the user profile.
enum class Kind { Transient, Abstract, FileSystem };
VELX_TYPE HOBJECT MakeHandle(Kind kind, uint16_t number);
inline uint16_t NumberOf(HOBJECT handle) { return uint16_t(handle); }
inline bool IsOfKind(HOBJECT handle, Kind kind) { return MakeHandle(kind, NumberOf(handle)) == handle; }
VELX_TYPE void EnterBaseClasses(Profile* user); // unless the list is there

// The size of the screen that the desktop was last shown on. Places are kept in its pixels, and setup
// strings give them in percent of it, even while no desktop is shown.
struct ScreenExtent {
    int32_t width = 1024, height = 768;
};
VELX_TYPE ScreenExtent StoredScreenSize(const Profile& user);
VELX_TYPE void StoreScreenSize(Profile* user, ScreenExtent size);

VELX_TYPE std::string HexKey(uint32_t number);

} // namespace platform::desktop
