// The LAN service: a domain with a single server, which is this machine, without a real network.
//
// All processes that use the same data folder share the service's database, without a daemon. The first call
// creates it, with the host's user as administrator. A process acts as this user, unless it or the program
// that started it has logged on another user (accounts.h). Every call checks what its user may do. After an
// error, the service's data is unchanged, except for logs and counters.
//
// `server` is empty or "\\NAME". Names are stored in upper case, and found in any case. Times are in seconds
// since 1970. Each function returns 0, one of the codes below, or a code from return_codes.h or
// platform/spooler/spooler.h.
#pragma once

#include "platform/control/return_codes.h"
#include "platform/network/member.h"

#include <functional>

namespace platform::network {

enum : APIRET {
    NERR_UnknownDevDir = 2116,
    NERR_RedirectedPath = 2117,
    NERR_DuplicateShare = 2118,
    NERR_BufTooSmall = 2123,
    NERR_InternalError = 2140, // the service's database cannot be used
    NERR_BadServiceName = 2185,
    NERR_NotLoggedOn = 2201,
    NERR_BadUsername = 2202,
    NERR_BadPassword = 2203,
    NERR_GroupNotFound = 2220,
    NERR_UserNotFound = 2221,
    NERR_ResourceNotFound = 2222,
    NERR_GroupExists = 2223,
    NERR_UserExists = 2224,
    NERR_ResourceExists = 2225,
    NERR_ACFNoRoom = 2228,
    NERR_SpeGroupOp = 2234,
    NERR_UserInGroup = 2236,
    NERR_UserNotInGroup = 2237,
    NERR_AccountExpired = 2239,
    NERR_InvalidWorkstation = 2240,
    NERR_InvalidLogonHours = 2241,
    NERR_PasswordExpired = 2242,
    NERR_PasswordCantChange = 2243,
    NERR_PasswordHistConflict = 2244,
    NERR_PasswordTooShort = 2245,
    NERR_PasswordTooRecent = 2246,
    NERR_UseNotFound = 2250,
    NERR_NameNotFound = 2273,
    NERR_AlreadyForwarded = 2274,
    NERR_AlreadyExists = 2276,
    NERR_DelComputerName = 2278,
    NERR_LocalForward = 2279,
    NERR_PausedRemote = 2281,
    NERR_NameNotForwarded = 2286,
    NERR_NetNameNotFound = 2310,
    NERR_DeviceNotShared = 2311,
    NERR_ClientNameNotFound = 2312,
    NERR_FileIdNotFound = 2314,
    NERR_BadDev = 2341,
    NERR_OpenFiles = 2401,
    NERR_LogFileChanged = 2440,
    NERR_LogFileCorrupt = 2441,
    NERR_LastAdmin = 2452,
    NERR_DCNotFound = 2453,
    NERR_AliasExists = 2782,
    NERR_AliasNotFound = 2783,
    NERR_AppExists = 2792,
    NERR_AppNotFound = 2793,
};

using Text = const std::string&;
using Names = std::vector<std::string>;

inline constexpr uint16_t kNoLimit16 = 0xFFFF;
inline constexpr uint32_t kNoLimit32 = 0xFFFFFFFF;

// A field of a record and its new value, for the functions that change a record. They return
// ERROR_INVALID_PARAMETER if the field cannot be changed.
template <class Record> struct Item {
    Member<Record> field;
    Value value;
};

// Combines the calls in `work` into a single change, which other processes cannot interrupt. If `work` throws
// an exception or the process dies, the whole change is undone. If the exception is a Refusal (refusal.h),
// returns its code.
VELX_API APIRET NetChangeTogether(const std::function<void()>& work);

VELX_TYPE bool IsThisServer(Text server);

} // namespace platform::network
