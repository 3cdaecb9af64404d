/*
 * Keeps the pair of profiles that the library reads, and prepares the library for a tool. Starting
 * it and switching profiles both discard the block buffer before they load the base classes, and
 * return whether that worked. The other functions check the release of the system and change
 * settings of objects.
 */
#include "desktop/tools/deskkit/library.h"

#include "desktop/tools/deskkit/base_classes.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/control/files/volumes.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"
#include "platform/desktop/setup_string.h"

#include <cstdlib>

using namespace deskkit;
using namespace platform::desktop;

namespace {

HINI userProfile = HINI_USERPROFILE, systemProfile = HINI_SYSTEMPROFILE;

int MinorVersion() {
    constexpr int kSupportedMajor = 20;
    const auto [major, minor] = platform::QuerySystemVersion();
    if (major == kSupportedMajor) return minor;
    MessageBox("ERROR!", "Unsupported version of OS/2 (%d.%d)", major / 10, minor);
    std::exit(EXIT_FAILURE);
}

// Starts the shell if it has never run with this user profile. Only the shell writes the list of base
// classes.
void AwaitFirstStart() {
    // One of the two lists is enough to show that the shell has run.
    if (ProfileKeys(userProfile, kBaseClasses).empty() && ProfileKeys(userProfile, kIdentifiers).empty())
        WinQueryObject("<WP_DESKTOP>");
}

} // namespace

HINI deskkit::UserProfile() { return userProfile; }
HINI deskkit::SystemProfile() { return systemProfile; }

bool DeskKitInitTerm(platform::Module*, DeskKitEvent event) {
    ResetBlockBuffer();
    // Unloading only needs the buffer reset, so it succeeds without a list of base classes.
    if (event == kDeskKitUnload) return true;
    AwaitFirstStart();
    return GetBaseClasses();
}

bool SetInis(HINI user, HINI system) {
    // Both handles must be replaced before GetBaseClasses runs, so that it finds the new profiles.
    userProfile = user;
    systemProfile = system;
    ResetBlockBuffer();
    return GetBaseClasses();
}

const char* GetDeskKitVersion() { return "2.12"; }

bool Is21() { return MinorVersion() != 0; }
bool IsKite() { return MinorVersion() >= 30; }
bool IsKite4() { return MinorVersion() == 40; }

bool MySetObjectData(HOBJECT object, const char* setup) {
    std::string className, keys = setup;
    // For example, A=B becomes A=B;AUTOSETUP=YES. If the class cannot be found, the settings are
    // passed on unchanged.
    if (fGetObjectClass(object, &className) && SameWord(className, "WPSchemePalette"))
        keys += keys.ends_with(';') ? "AUTOSETUP=YES" : ";AUTOSETUP=YES";
    return WinSetObjectData(object, keys.c_str());
}
