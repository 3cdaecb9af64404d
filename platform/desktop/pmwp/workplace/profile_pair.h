// Checks whether the user profile and the system profile belong together. The user profile says which objects
// are in which folder, and the system profile has the paths of these folders. If a user restores only one of
// them, objects can appear in wrong folders. A startup folder could then start programs that nobody has put
// there.
// Internal to platform/desktop/pmwp.
#pragma once

namespace platform::desktop {

// Checks whether the user profile and the system profile belong together. Call this before the shell changes
// anything in them. If neither has ever been checked, or if the user profile is new, they count as belonging
// together.
void CheckProfilePair();
// Whether CheckProfilePair has found that the two profiles do not belong together. Returns false after a call
// of JoinProfiles.
bool ProfilesDiffer();
// Marks the present user profile and system profile as belonging together, so that CheckProfilePair accepts
// them.
void JoinProfiles();

// Notes in the user profile which handle number was given out last, so that CheckProfilePair can notice a
// system profile that is too old. The table of handles is in the system profile. If this table has not
// reached the noted number, the system profile is older than the user profile. Called at each commit.
void NoteLastHandle();

} // namespace platform::desktop
