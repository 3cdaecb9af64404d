// The user profile and the system profile belong together: the objects in the one are in folders whose paths
// are in the other. A user who restores only one of them, or each from another day, gets objects in wrong
// folders, and a startup folder with programs that nobody put there.
// Internal to platform/desktop/pmwp.
#pragma once

namespace platform::desktop {

// Called before anything is changed. Profiles that have never been joined are.
void CheckProfilePair();
bool ProfilesDiffer(); // they did not fit when they were checked, and have not been joined since
void JoinProfiles();

// For each commit: the user profile may now refer to all handles that there are.
void NoteLastHandle();

} // namespace platform::desktop
