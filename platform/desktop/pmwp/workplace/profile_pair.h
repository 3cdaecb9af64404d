// Checks whether the user profile and the system profile belong together. The user profile says which objects
// are in which folder, and the system profile has the paths of these folders. If a user restores only one of
// them, objects can appear in wrong folders. A startup folder could then start programs that nobody has put
// there.
// Internal to platform/desktop/pmwp.
#pragma once

namespace platform::desktop {

// Checks the profiles, before the shell changes anything in them. Profiles that have no mark yet are marked
// as belonging together.
void CheckProfilePair();
// Whether the check has found that the profiles do not belong together, and JoinProfiles has not been called
// since.
bool ProfilesDiffer();
// Marks the profiles as belonging together.
void JoinProfiles();

// Stores the last number of the table of handles in the user profile. By this number, CheckProfilePair
// notices a system profile that is too old. Called at each commit.
void NoteLastHandle();

} // namespace platform::desktop
