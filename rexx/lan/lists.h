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

// Whether `code` means that a user's lists were never initialized (with NetUserDCDBInit).
inline bool HasNoLists(APIRET code) { return code == ERROR_FILE_NOT_FOUND || code == ERROR_PATH_NOT_FOUND; }

// Adds `entry` to a user's list, unless the list already has an entry with the same name.
void AddToList(const UserList& list, Text server, Text user, const Assignment& entry);
void RemoveFromList(const UserList& list, Text server, Text user, Text name);
void ClearList(const UserList& list, Text server, Text user);

// Returns the access entries in a stem: COUNT is their number, and n.UGNAME and n.ACCESS describe entry n.
// Omits entries without a name.
std::vector<AccessEntry> EntriesIn(const StemState& stem);

// How MergeIntoProfile changes a profile. `AddOnly` refuses a profile that is already full. `WithAudit` also
// changes the audit flags.
enum class Merge { AddOnly, WithAudit };
// Adds the access entries in a stem to the access control profile of `resource`, or replaces those with the
// same names (case matters). If not all entries fit, writes those that do, and then throws NERR_ACFNoRoom.
void MergeIntoProfile(const StemState& stem, Text server, Text resource, Merge how);

} // namespace lan
