// What the domain offers by name, aliases and applications, and the lists in which users have them.
//
// Everybody may read aliases and public applications; changing them needs an administrator. Private
// applications and the lists belong to their user, and to the accounts operators.
#pragma once

#include "platform/network/network.h"

namespace platform::network {

inline constexpr size_t kLongestAlias = 8; // of applications and devices too

enum : uint16_t { ALIAS_TYPE_FILE = 1, ALIAS_TYPE_PRINTER = 2, ALIAS_TYPE_SERIAL = 4, ALIAS_TYPE_ALL = 7 };
enum : uint16_t { ALIAS_LOCATION_INTERNAL, ALIAS_LOCATION_DOS, ALIAS_LOCATION_OS2, ALIAS_LOCATION_BOTH };
// When the resource is shared: from now on, by hand, or at its first use. A share that an alias has
// made goes when the alias goes or names another resource.
enum : uint16_t { ALIAS_MODE_STARTUP, ALIAS_MODE_BYADMIN, ALIAS_MODE_DYNAMIC };

struct AliasInfo {
    std::string name, remark;
    uint16_t type = ALIAS_TYPE_FILE, location = ALIAS_LOCATION_INTERNAL;
    std::string server; // without backslashes; this one unless the location is external
    uint16_t mode = ALIAS_MODE_DYNAMIC, maxUses = kNoLimit16;
    std::string netName; // set by the service: the queue if there is one, otherwise the name
    std::string queue, path;
    uint16_t priority = 9;
    std::string devicePool;
};
VELX_API APIRET NetAliasEnum(Text server, uint16_t types, Names* aliases);
VELX_API APIRET NetAliasGetInfo(Text server, Text alias, AliasInfo* info);
VELX_API APIRET NetAliasAdd(Text server, const AliasInfo& info);
VELX_API APIRET NetAliasSetInfo(Text server, Text alias, const Item<AliasInfo>& item);
VELX_API APIRET NetAliasDel(Text server, Text alias); // it stays in the lists of users

enum : uint8_t { APP_DOS_PUBLIC = 1, APP_OS2_PUBLIC = 2, APP_OS2_PRIVATE = 4, APP_ALL = 7 };
enum : uint8_t { APP_PM = 1, APP_FULLSCREEN = 2, APP_WINDOWED = 4 };

// An entry of a list: an alias with the device that is connected to it, or an application.
struct Assignment {
    std::string name;
    uint16_t type = 0;
    std::string device;
};
using Assignments = std::vector<Assignment>;

struct AppInfo {
    std::string name, remark, command, parameters;
    std::string programAlias; // or a drive, with its colon
    uint8_t programDrive = 0;
    std::string programPath, workAlias;
    uint8_t workDrive = 0;
    std::string workPath;
    uint8_t prompts = 0, interface = APP_PM, type = APP_OS2_PUBLIC;
    Assignments resources;
};

// Makes room for a user's private applications and lists. Until then the calls that need it return
// ERROR_FILE_NOT_FOUND.
VELX_API APIRET NetUserDCDBInit(Text server, Text user);

// `user` is empty for public applications, and the owner for private ones.
VELX_API APIRET NetAppEnum(Text server, Text user, uint16_t types, Names* applications);
VELX_API APIRET NetAppGetInfo(Text server, Text user, Text application, AppInfo* info);
VELX_API APIRET NetAppAdd(Text server, Text user, const AppInfo& info);
VELX_API APIRET NetAppSetInfo(Text server, Text user, Text application, const Item<AppInfo>& item);
VELX_API APIRET NetAppDel(Text server, Text user, Text application);

// New entries of a list must refer to something that exists, and no entry may occur twice.
VELX_API APIRET NetUserGetAppSel(Text server, Text user, Assignments* applications);
VELX_API APIRET NetUserSetAppSel(Text server, Text user, const Assignments& applications);
VELX_API APIRET NetUserGetLogonAsn(Text server, Text user, Assignments* aliases);
VELX_API APIRET NetUserSetLogonAsn(Text server, Text user, const Assignments& aliases);

} // namespace platform::network
