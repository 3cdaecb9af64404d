// Changes lists that the LAN service can only read and write as a whole: a user's applications and logon
// assignments, and the entries of an access control profile.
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

// Whether `code` means that a user's lists of applications and logon assignments were never initialized (with
// NetUserDCDBInit).
inline bool HasNoLists(APIRET code) { return code == ERROR_FILE_NOT_FOUND || code == ERROR_PATH_NOT_FOUND; }

// Adds an entry to a user's list, unless the list already has an entry with that name.
void AddToList(const UserList& list, Text server, Text user, const Assignment& entry);
void RemoveFromList(const UserList& list, Text server, Text user, Text name);
void ClearList(const UserList& list, Text server, Text user);

// Returns the access entries that a stem contains: COUNT is their number, and n.UGNAME and n.ACCESS describe
// entry n. Entries without a name are omitted.
std::vector<AccessEntry> EntriesIn(const StemState& stem);

// Adds the access entries in a stem to the access control profile of `resource`. An entry replaces the one
// that the profile has for the same name. Writes the entries that fit, and throws NERR_ACFNoRoom if there are
// others. kWithAudit also changes the audit flags. kAddOnly refuses a profile that is already full.
enum class Merge { kAddOnly, kWithAudit };
void MergeIntoProfile(const StemState& stem, Text server, Text resource, Merge how);

} // namespace lan
