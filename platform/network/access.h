// Access control for files on shares, and limits for the size of folders.
//
// A resource is a full path on a drive of this machine, or begins with \PRINT, \COMM or \PIPE. An access
// profile lists who may do what with a resource. If a resource has no profile, the nearest folder above it
// that has a profile decides. If there is no such folder, ordinary users have no access.
//
// An entry for the user takes precedence over the entries of the user's groups, which are combined.
// Administrators may do everything. Users to whom a profile gives ACCESS_PERM can read and change it.
#pragma once

#include "platform/control/files/redirector.h"
#include "platform/network/network.h"

namespace platform::network {

inline constexpr uint16_t ACCESS_GROUP = 0x8000; // the service sets this flag in the entries of groups
inline constexpr size_t kMostAccessEntries = 64;

// The kinds of access that are recorded in the audit log. The flags that begin with AA_S stand for successful
// access, and those with AA_F for failed access.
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
    // The name of a user or group. If several entries have the same name (case is ignored), the last one is
    // used.
    std::string name;
    uint16_t permissions = 0;
};
struct AccessInfo {
    std::string resource;
    uint16_t audit = 0;
    std::vector<AccessEntry> entries;
};

// Lists the resources at or under `base` that have an access profile. Omits those whose profile the caller
// may not read. An empty `base` stands for all resources.
VELX_API APIRET NetAccessEnum(Text server, Text base, Names* resources);
VELX_API APIRET NetAccessGetInfo(Text server, Text resource, AccessInfo* info);
VELX_API APIRET NetAccessAdd(Text server, const AccessInfo& info);
VELX_API APIRET NetAccessSetInfo(Text server, const AccessInfo& info);
VELX_API APIRET NetAccessDel(Text server, Text resource);
VELX_API APIRET NetAccessGetUserPerms(Text server, Text account, Text resource, uint16_t* permissions);
// Checks whether a user has these permissions for a resource. `result` is 0 or ERROR_ACCESS_DENIED.
VELX_API APIRET NetAccessCheck(Text user, Text resource, uint16_t permissions, uint16_t* result);
// Gives the access profile of a folder to all folders under it. After an error, `failed` is the folder that
// caused it.
VELX_API APIRET NetAccessApply(Text server, Text resource, std::string* failed);

// The limit for the size of a folder and its contents, in kilobytes. Only administrators can set limits.
enum : uint8_t { DASD_VALIDATE_LIMIT = 1 }; // refuse a limit that the folder already exceeds
struct DirLimit {
    std::string path;
    uint32_t max = 0, use = 0;
    uint8_t flag = 0;
    uint8_t threshold = 0, delta = 0; // percentages that are stored, but not used
};
VELX_API APIRET NetDASDEnum(Text server, Text path, bool recursive, std::vector<DirLimit>* limits);
VELX_API APIRET NetDASDGetInfo(Text server, Text path, DirLimit* limit);
VELX_API APIRET NetDASDAdd(Text server, const DirLimit& limit);
VELX_API APIRET NetDASDSetInfo(Text server, const DirLimit& limit);
VELX_API APIRET NetDASDDel(Text server, Text path);

// The room that is left in a folder, in kilobytes. `path` is the folder whose limit leaves the least room:
// the folder itself or one above it. If no limit applies, `path` is the drive.
struct DirRoom {
    std::string path;
    uint32_t available = 0, usage = 0;
};
VELX_API APIRET NetDASDCheck(Text server, Text path, DirRoom* room);

enum : uint8_t { DASD_CTL_DISABLE = 0, DASD_CTL_ENABLE = 1 }; // initially, limits are enabled on every drive
VELX_API APIRET NetDASDCtl(Text server, uint8_t control, char drive);

} // namespace platform::network
