// The tables of the service's database, and the records that are used only inside the service.
// Internal to platform/network.
#pragma once

#include "platform/network/access.h"
#include "platform/network/accounts.h"
#include "platform/network/domain.h"
#include "platform/network/messages.h"
#include "platform/network/server.h"
#include "platform/network/service/table.h"
#include "platform/network/shares.h"

namespace platform::network {

// The names of this machine and its domain, and some settings of the service. Most of them are set when the
// service is first started.
struct Machine {
    std::string name, domain;
    std::string owner;   // the account of the host's user
    std::string address; // six bytes
    uint32_t started = 0;
    std::string messageFile;
    uint16_t logsMessages = 1;
    std::string unlimitedDrives; // the letters of the drives on which limits are disabled
};

struct Account : UserInfo {
    std::string hash;
    uint32_t passwordSet = 0;
    uint8_t isPasswordExpired = 0, hasLists = 0;
};

struct Application : AppInfo {
    std::string owner;
};

struct Share : ShareInfo {
    std::string alias; // the alias for which the share was made, if any
};

struct Use : UseInfo {
    uint32_t id = 0;
    std::string user, share;
    uint8_t isImplicit = 0; // 1 if the use was made for access to a file, not by NetUseAdd
    uint32_t connected = 0, lastUsed = 0;
};

struct OpenedFile : FileInfo {
    uint32_t use = 0, opened = 0;
    uint8_t isAudited = 0;
};

struct Logon {
    uint32_t id = 0;
    std::string user, key;
    uint32_t time = 0;
};

extern const Table<Machine> kMachine;
extern const Table<ServerInfo> kServer;
extern const Table<WkstaInfo> kRequester;
extern const Table<UserModals> kModals;
extern const Table<Statistics> kStatistics;
extern const Table<Account> kUsers;
extern const Table<GroupInfo> kGroups;
extern const Table<AliasInfo> kAliases;
extern const Table<Application> kApplications;
extern const Table<AccessInfo> kProfiles; // access profiles, without their entries
extern const Table<DirLimit> kLimits;
extern const Table<Share> kShares;
extern const Table<Use> kUses;
extern const Table<OpenedFile> kOpenFiles;
extern const Table<Logon> kLogons;
extern const Table<MessageName> kMessageNames;

inline constexpr const char* kSpecialGroups[] = {"GUESTS", "USERS", "ADMINS"}; // the index is the privilege
inline constexpr char kServerService[] = "SERVER", kRequesterService[] = "REQUESTER";
inline constexpr char kLanFolder[] = "C:\\LAN"; // the folder for log files that people read

// Creates the tables of a new database, and their first rows.
void CreateTables(Database& db);

} // namespace platform::network
