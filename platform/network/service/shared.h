// Functions that the source files of the service share.
// Internal to platform/network.
#pragma once

#include "platform/network/service/names.h"
#include "platform/network/service/store.h"

namespace platform::network {

// users.cpp
enum AccountKind : uint16_t { AE_UAS_USER = 0, AE_UAS_GROUP = 1, AE_UAS_MODALS = 2 };
enum Action : uint16_t { AE_MOD = 0, AE_DELETE = 1, AE_ADD = 2 };
void AuditAccount(Store& store, AccountKind kind, Text name, Action action);
void RequireFreeName(Store& store, Text name);
// Returns the account of a user, or throws a Refusal if the caller may not change it.
Account UserToChange(Store& store, Text user);

// Checks the length and the characters of a new password, and puts its hash into the record `user`. This
// function is in passwords.cpp.
void SetPassword(Store& store, Account& user, const Password& password);

// domain.cpp
Assignments LogonAssignments(Store& store, Text user);

// Returns the name under which a resource is stored in a table. This can be the one that an earlier version
// of this program has used.
template <class Record> std::string NameIn(const Table<Record>& table, Store& store, Text resource) {
    const std::string former = FormerPath(resource);
    const bool isFormer = former != resource && !table.Find(store, resource) && table.Find(store, former);
    return isFormer ? former : resource;
}

// These functions are in profiles.cpp. Admit returns whether the caller has these permissions, and records
// the access if the resource's access profile says so. IsAudited returns whether successful access is
// recorded.
bool Admit(Store& store, Text resource, uint16_t permissions);
bool IsAudited(Store& store, Text resource, uint16_t permissions);

// Throws the Refusal ERROR_DISK_FULL if `bytes` more bytes at the local path `path` would exceed the size
// limit of a folder (DirLimit). This function is in limits.cpp.
void RequireRoom(Store& store, Text path, uint64_t bytes);

// shares.cpp
void ShareAlias(Store& store, const AliasInfo& alias);
void UnshareAlias(Store& store, Text alias);

// uses.cpp
enum class Ending : uint16_t { Normal = 0, Error = 1, Idle = 2, Administrator = 3 };
ShareInfo ShareBehind(Store& store, Text localOrRemote); // does not connect the caller to the share
Use Connect(Store& store, Text localOrRemote);           // connects the caller to a share
void Disconnect(Store& store, Use use, Ending why);
void DropUses(Store& store, Text user);

// sessions.cpp
void ForgetFile(Store& store, const OpenedFile& file, Ending why);
// Deletes the records of open files and logons whose processes have ended, and disconnects users from shares
// that they no longer use.
void Sweep(Store& store);
// Runs `work` like Change (store.h), but calls Sweep first, so that `work` finds no outdated files, logons or
// connections. Both run in the same transaction.
APIRET Swept(Text server, const Work& work);

// redirector.cpp
VELX_API Redirector* NetRedirector();

// These functions are in logons.cpp. CheckPassword throws a Refusal if the name or password is wrong, and
// counts the attempt.
Account CheckPassword(Store& store, Text name, Text password);
void EndLogon(Store& store, const Logon& logon);

} // namespace platform::network
