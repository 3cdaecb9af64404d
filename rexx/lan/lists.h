// Changes lists that the LAN service reads and writes as a whole: a user's applications and logon
// assignments, and the entries of access control profiles.
// Internal to rexx/lan.
#pragma once

#include "platform/network/access.h"
#include "platform/network/domain.h"
#include "rexx/lan/call.h"

namespace lan {

struct UserList {
    APIRET (*get)(Text server, Text user, Assignments* entries);
    APIRET (*set)(Text server, Text user, const Assignments& entries);
    APIRET notInList;
};
inline constexpr UserList kSelector = {NetUserGetAppSel, NetUserSetAppSel, NERR_AppNotFound};
inline constexpr UserList kLogonList = {NetUserGetLogonAsn, NetUserSetLogonAsn, ERROR_FILE_NOT_FOUND};

// Whether a function that reads or writes a user's lists has returned `code` because the user has no lists
// yet. NetUserDCDBInit creates them.
inline bool HasNoLists(APIRET code) { return code == ERROR_FILE_NOT_FOUND || code == ERROR_PATH_NOT_FOUND; }

// Adds `entry` to a user's list, unless the list already has an entry with the same name.
void AddToList(const UserList& list, Text server, Text user, const Assignment& entry);
void RemoveFromList(const UserList& list, Text server, Text user, Text name);
void ClearList(const UserList& list, Text server, Text user);

// Returns the access entries that a script has stored in a stem variable: COUNT is their number, and n.UGNAME
// and n.ACCESS describe entry n. Omits entries without a name.
std::vector<AccessEntry> EntriesIn(const StemState& stem);

// A special rule for MergeIntoProfile. `AddOnly` is for scripts that add entries: the function throws
// NERR_ACFNoRoom if the profile is already full, even if no entry would have to be added. `WithAudit` is for
// scripts that change the profile: the function also sets the audit flags if the script has stored new ones
// in the element AUDIT.
enum class Merge { AddOnly, WithAudit };
// Merges the access entries that a script has stored in a stem variable into the access control profile of
// `resource`. If the profile already has an entry with the same name (case matters), the new one replaces it.
// Otherwise, the new entry is added. If not all entries fit, writes those that do, and then throws
// NERR_ACFNoRoom.
void MergeIntoProfile(const StemState& stem, Text server, Text resource, Merge how);

} // namespace lan
