// Users, groups, the rules for passwords, and logging on.
//
// A user and a group cannot have the same name. All users may read the groups, the rules, the names of the
// users and their own account, and change their own password unless UF_PASSWD_CANT_CHANGE is set. Only
// administrators and accounts operators may read other accounts or change anything else. Only administrators
// may change the rules, and accounts with administrator or operator rights. The account of the host's user
// always remains an administrator, and cannot be disabled (NERR_LastAdmin).
#pragma once

#include "platform/network/network.h"

namespace platform::network {

enum : uint16_t { USER_PRIV_GUEST = 0, USER_PRIV_USER = 1, USER_PRIV_ADMIN = 2 };
enum : uint16_t {
    UF_SCRIPT = 0x01,
    UF_ACCOUNTDISABLE = 0x02,
    UF_DELETE_PROHIBITED = 0x04,
    UF_HOMEDIR_REQUIRED = 0x08,
    UF_PASSWD_NOTREQD = 0x20,
    UF_PASSWD_CANT_CHANGE = 0x40,
};
enum : uint32_t { AF_OP_PRINT = 1, AF_OP_COMM = 2, AF_OP_SERVER = 4, AF_OP_ACCOUNTS = 8 };

inline constexpr size_t kLongestAccountName = 20, kLongestPassword = 14, kLogonHoursBytes = 21;
// The largest total size of an account's texts and logon hours, in bytes. The account's name does not count.
// Each other text counts with its terminator.
inline constexpr size_t kAccountTextBytes = 832;

struct UserInfo {
    std::string name;
    uint32_t passwordAge = 0; // seconds
    uint16_t privilege = USER_PRIV_USER;
    std::string homeDirectory, comment;
    uint16_t flags = UF_SCRIPT;
    std::string scriptPath;
    uint32_t operatorRights = 0;
    std::string fullName, userComment, parameters;
    std::string workstations; // the computers from which the user may log on; empty for all
    uint32_t lastLogon = 0, lastLogoff = 0, expires = kNoLimit32;
    uint32_t maxStorage = kNoLimit32;
    uint16_t unitsPerWeek = 168;
    std::string logonHours; // empty, or a bit for each hour from Sunday 0:00 UTC
    uint16_t badPasswords = 0, logons = 0;
    std::string logonServer;
    uint16_t country = 0, codePage = 0;
};

// A new password and its salted hash. Only the hash is stored. Calculating it takes a long time. Passwords
// are not case-sensitive. A character that the code page lacks counts as a similar one: "ř" counts as "r". An
// account with an empty password can log on only if it has UF_PASSWD_NOTREQD.
class VELX_TYPE Password {
public:
    explicit Password(Text text);

    bool Matches(Text hash) const { return Matches(text_, hash); }
    static bool Matches(Text text, Text hash);
    size_t Length() const { return text_.size(); }
    bool CanBeTyped() const { return canBeTyped_; }
    Text Hash() const { return hash_; } // empty if the password is empty, too long or could not be hashed

private:
    bool canBeTyped_ = true;
    std::string text_, hash_;
};

VELX_API APIRET NetUserEnum(Text server, Names* users);
VELX_API APIRET NetUserGetInfo(Text server, Text user, UserInfo* info);
VELX_API APIRET NetUserAdd(Text server, const UserInfo& info, const Password& password);
VELX_API APIRET NetUserSetInfo(Text server, Text user, const Item<UserInfo>& item);
// Deletes a user's account. This also deletes the user's permissions, private applications, and lists of
// applications and aliases (domain.h), and ends the user's connections to shares. The user's files are kept.
VELX_API APIRET NetUserDel(Text server, Text user);

VELX_API APIRET NetUserPasswordSet(Text server, Text user, Text old, const Password& password);
VELX_API APIRET NetUserPasswordReset(Text server, Text user, const Password& password);
VELX_API APIRET NetUserPasswordExpire(Text server, Text user);

// The groups ADMINS, USERS and GUESTS always exist. Their members are the users with the corresponding
// privilege (UserInfo::privilege). The functions that change a group return NERR_SpeGroupOp for them.
struct GroupInfo {
    std::string name, comment;
};
VELX_API APIRET NetGroupEnum(Text server, Names* groups);
VELX_API APIRET NetGroupGetInfo(Text server, Text group, GroupInfo* info);
VELX_API APIRET NetGroupAdd(Text server, const GroupInfo& info);
VELX_API APIRET NetGroupSetInfo(Text server, Text group, const Item<GroupInfo>& item);
VELX_API APIRET NetGroupDel(Text server, Text group);

VELX_API APIRET NetGroupAddUser(Text server, Text group, Text user);
VELX_API APIRET NetGroupDelUser(Text server, Text group, Text user);
VELX_API APIRET NetGroupGetUsers(Text server, Text group, Names* users);
VELX_API APIRET NetGroupSetUsers(Text server, Text group, const Names& users);
VELX_API APIRET NetUserGetGroups(Text server, Text user, Names* groups);
VELX_API APIRET NetUserSetGroups(Text server, Text user, const Names& groups);

enum : uint16_t { UAS_ROLE_STANDALONE, UAS_ROLE_MEMBER, UAS_ROLE_BACKUP, UAS_ROLE_PRIMARY };

struct UserModals {
    uint16_t minPasswordLength = 0;
    uint32_t maxPasswordAge = kNoLimit32, minPasswordAge = 0; // seconds
    uint32_t forceLogoff = kNoLimit32; // seconds for which a logon outlasts the end of its account
    uint16_t passwordHistory = 0;      // how many of a user's passwords cannot be chosen again
    uint16_t role = UAS_ROLE_PRIMARY;
    std::string primary;
};
VELX_API APIRET NetUserModalsGet(Text server, UserModals* modals);
VELX_API APIRET NetUserModalsSet(Text server, const Item<UserModals>& item);

// The result of NetUserValidate2, which checks whether a user could log on now. If so, the function returns
// 0. If the name or the password is wrong, it returns ERROR_ACCESS_DENIED. If both are correct, but the user
// cannot log on, its return code gives the reason, such as NERR_PasswordExpired.
struct Validation {
    uint16_t code = 0, privilege = USER_PRIV_GUEST;
};
VELX_API APIRET NetUserValidate2(Text server, Text user, Text password, Validation* result);

// Logs a user on until this process calls NetLogoff or ends, and connects the devices that are assigned to
// the user. Meanwhile, this process and the programs that it starts act as this user. They identify the logon
// by a random key in the environment variable LAN_LOGON. If the logon has ended, calls with its key return
// NERR_NotLoggedOn.
VELX_API APIRET NetLogon(Text user, Text password);
VELX_API APIRET NetLogoff();

struct LogonInfo {
    std::string user, computer, fullName, comment;
    uint32_t time = 0;
};
VELX_API APIRET NetLogonEnum(Text server, std::vector<LogonInfo>* logons); // the host's user comes first

} // namespace platform::network
