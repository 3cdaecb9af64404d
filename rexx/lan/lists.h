// Changing lists that the service takes whole: a user's applications and logon assignments, and the
// entries of an access control profile.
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

// The codes that reading a list returns for a user who has no room for lists yet.
inline bool HasNoLists(APIRET code) { return code == ERROR_FILE_NOT_FOUND || code == ERROR_PATH_NOT_FOUND; }

void AddToList(const UserList& list, Text server, Text user, const Assignment& entry); // unless it is there
void RemoveFromList(const UserList& list, Text server, Text user, Text name);
void ClearList(const UserList& list, Text server, Text user);

// The entries COUNT, n.UGNAME and n.ACCESS of a stem, without those that have no name.
std::vector<AccessEntry> EntriesIn(const StemState& stem);

// Puts the stem's entries into a profile. Those that find no room are reported after the rest is written.
enum class Merge { kAddOnly, kWithAudit };
void MergeIntoProfile(const StemState& stem, Text server, Text resource, Merge how);

} // namespace lan
