// The desktop's data in the user profile and the system profile, and the kinds of handles.
#pragma once

#include "platform/desktop/object_handle.h"
#include "platform/profile/changes.h"

#include <map>

namespace platform::desktop {

// Applications (sections) of the user profile. The comments behind them describe the keys and their values. A
// "number" is the lower half of a handle, in hexadecimal.
inline constexpr char kBaseClasses[] = "PM_Workplace:BaseClass";
inline constexpr char kAbstractObjects[] = "PM_Abstract:Objects";    // number: record of the object
inline constexpr char kFolderContents[] = "PM_Abstract:FldrContent"; // number: its objects, 32 bits each
inline constexpr char kAbstractIcons[] = "PM_Abstract:Icons";        // number: an icon file
inline constexpr char kIdentifiers[] = "PM_Workplace:Location";      // identifier: handle
inline constexpr char kFolderPlaces[] = "PM_Workplace:FolderPos";    // "HANDLE@10": position of its window
inline constexpr char kStartupFolders[] = "PM_Workplace:Startup";    // number of a startup folder: "Y"
inline constexpr char kTypeAssociations[] = "PMWP_ASSOC_TYPE";       // type: handles as decimal texts
inline constexpr char kFilterAssociations[] = "PMWP_ASSOC_FILTER";   // pattern: handles as decimal texts
// The application (section) of the system profile that lists the registered classes. Each key is the name of
// a class, and its value is the name of the class's library.
inline constexpr char kClassModules[] = "PM_Objects";

// A profile with changes that are not written yet. Read and Keys already include these changes. Commit writes
// all of them together.
class VELX_TYPE Profile {
public:
    // With PRF_SYNC_LATER, a commit does not wait until the changes are on the disk. A second later, another
    // thread writes the changes of the user profile and the system profile to the disk.
    explicit Profile(HINI profile, PrfSync sync = PRF_SYNC_NOW) : profile_(profile), sync_(sync) {}

    std::string Read(const std::string& application, const std::string& key) const; // empty if none
    std::vector<std::string> Keys(const std::string& application) const;
    void Write(const std::string& application, const std::string& key, std::string value); // "" removes it
    bool Commit(); // forgets the changes even if it fails
    void Discard() { changes_.clear(); }
    bool HasChanges() const { return !changes_.empty(); }

private:
    HINI profile_;
    PrfSync sync_;
    std::map<std::pair<std::string, std::string>, std::string> changes_;
};

// Syncs the user profile, the system profile and the attributes of files to the disk at once.
VELX_TYPE void SyncProfiles();
// Like SyncProfiles, but also stops the thread that syncs them after a commit. Called when the process is
// about to end.
VELX_TYPE void SyncProfilesForGood();

// The kind of an object. The upper half of an object's handle stands for its kind. The user profile has a
// list with a base class for each kind, and the upper half is the position of this class in the list, counted
// from 1.
enum class Kind { Transient, Abstract, FileSystem };
VELX_TYPE HOBJECT MakeHandle(Kind kind, uint16_t number);
inline uint16_t NumberOf(HOBJECT handle) { return uint16_t(handle); }
inline bool IsOfKind(HOBJECT handle, Kind kind) { return MakeHandle(kind, NumberOf(handle)) == handle; }
VELX_TYPE void EnterBaseClasses(Profile* user); // does nothing if the list exists

// The size in pixels of the screen on which the desktop was last shown. While no desktop is shown, positions
// in setup strings are in percent of this size.
struct ScreenExtent {
    int32_t width = 1024, height = 768;
};
VELX_TYPE ScreenExtent StoredScreenSize(const Profile& user);
VELX_TYPE void StoreScreenSize(Profile* user, ScreenExtent size);

VELX_TYPE std::string HexKey(uint32_t number);

} // namespace platform::desktop
