// Who may do what with a resource, and how much a folder may hold. Both apply to all access through a share.
//
// A resource is a full path on a drive of this machine, or begins with \PRINT, \COMM or \PIPE. Its own
// profile applies, or else that of the nearest folder above it; without any there is no access. An entry for
// the user takes precedence; otherwise the permissions of the user's groups are combined. Administrators may
// do everything. A profile may be read and changed by them and by those to whom it gives ACCESS_PERM.
#pragma once

#include "platform/control/files/redirector.h"
#include "platform/network/network.h"

namespace platform::network {

inline constexpr uint16_t ACCESS_GROUP = 0x8000; // the service sets it in the entries of groups
inline constexpr size_t kMostAccessEntries = 64;

// Which accesses go into the audit log.
enum : uint16_t {
    AA_AUDIT_ALL = 0x001,
    AA_S_OPEN = 0x010,
    AA_S_WRITE = 0x020,
    AA_S_DELETE = 0x040,
    AA_S_ACL = 0x080,
    AA_F_OPEN = 0x100,
    AA_F_WRITE = 0x200,
    AA_F_DELETE = 0x400,
    AA_F_ACL = 0x800,
};

struct AccessEntry {
    std::string name; // of a user or group, kept as it is written; of two for one account the later counts
    uint16_t permissions = 0;
};
struct AccessInfo {
    std::string resource;
    uint16_t audit = 0;
    std::vector<AccessEntry> entries;
};

// The resources at or under `base` that have a profile; all if it is empty.
VELX_API APIRET NetAccessEnum(Text server, Text base, Names* resources);
VELX_API APIRET NetAccessGetInfo(Text server, Text resource, AccessInfo* info);
VELX_API APIRET NetAccessAdd(Text server, const AccessInfo& info);
VELX_API APIRET NetAccessSetInfo(Text server, const AccessInfo& info);
VELX_API APIRET NetAccessDel(Text server, Text resource);
VELX_API APIRET NetAccessGetUserPerms(Text server, Text account, Text resource, uint16_t* permissions);
// The result is 0 or ERROR_ACCESS_DENIED.
VELX_API APIRET NetAccessCheck(Text user, Text resource, uint16_t permissions, uint16_t* result);
// Gives a folder's profile to all folders under it. `failed` is the one at which that went wrong.
VELX_API APIRET NetAccessApply(Text server, Text resource, std::string* failed);

// Sizes are kilobytes. Limits are set by administrators.
enum : uint8_t { DASD_VALIDATE_LIMIT = 1 }; // a limit below what the folder holds is refused
struct DirLimit {
    std::string path;
    uint32_t max = 0, use = 0;
    uint8_t flag = 0;
    uint8_t threshold = 0, delta = 0; // percent; only stored
};
VELX_API APIRET NetDASDEnum(Text server, Text path, bool recursive, std::vector<DirLimit>* limits);
VELX_API APIRET NetDASDGetInfo(Text server, Text path, DirLimit* limit);
VELX_API APIRET NetDASDAdd(Text server, const DirLimit& limit);
VELX_API APIRET NetDASDSetInfo(Text server, const DirLimit& limit);
VELX_API APIRET NetDASDDel(Text server, Text path);

// The tightest limit at or above a folder; without one, its drive.
struct DirRoom {
    std::string path;
    uint32_t available = 0, usage = 0;
};
VELX_API APIRET NetDASDCheck(Text server, Text path, DirRoom* room);

enum : uint8_t { DASD_CTL_DISABLE = 0, DASD_CTL_ENABLE = 1 }; // limits hold on every drive initially
VELX_API APIRET NetDASDCtl(Text server, uint8_t control, char drive);

} // namespace platform::network
