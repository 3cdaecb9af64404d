// Aliases and applications of the domain, and users' lists of them. An alias is a short name for a shared
// folder, printer or serial device.
//
// Everybody may read aliases and public applications, but only administrators may change them. Private
// applications and lists are for their user, accounts operators and administrators.
#pragma once

#include "platform/network/network.h"

namespace platform::network {

inline constexpr size_t kLongestAlias = 8; // also the limit for names of applications and devices

enum : uint16_t { ALIAS_TYPE_FILE = 1, ALIAS_TYPE_PRINTER = 2, ALIAS_TYPE_SERIAL = 4, ALIAS_TYPE_ALL = 7 };
enum : uint16_t { ALIAS_LOCATION_INTERNAL, ALIAS_LOCATION_DOS, ALIAS_LOCATION_OS2, ALIAS_LOCATION_BOTH };
// When the resource of an alias is shared: immediately, by an administrator, or at its first use. A share
// that was made for an alias is deleted when the alias is deleted or gets another resource.
enum : uint16_t { ALIAS_MODE_STARTUP, ALIAS_MODE_BYADMIN, ALIAS_MODE_DYNAMIC };

struct AliasInfo {
    std::string name, remark;
    uint16_t type = ALIAS_TYPE_FILE, location = ALIAS_LOCATION_INTERNAL;
    // The computer name, without backslashes, of the server that has the resource. An empty name stands for
    // the server that stores the alias. If `location` is ALIAS_LOCATION_INTERNAL, no other server is allowed.
    std::string server;
    uint16_t mode = ALIAS_MODE_DYNAMIC, maxUses = kNoLimit16;
    // The name of the share that gives access to the resource. The service sets this name: to `name` for a
    // folder, and to `queue` for a printer or serial device.
    std::string netName;
    std::string queue, path;
    uint16_t priority = 9;
    std::string devicePool;
};
VELX_API APIRET NetAliasEnum(Text server, uint16_t types, Names* aliases);
VELX_API APIRET NetAliasGetInfo(Text server, Text alias, AliasInfo* info);
VELX_API APIRET NetAliasAdd(Text server, const AliasInfo& info);
VELX_API APIRET NetAliasSetInfo(Text server, Text alias, const Item<AliasInfo>& item);
VELX_API APIRET NetAliasDel(Text server, Text alias); // does not remove the alias from the lists of users

enum : uint8_t { APP_DOS_PUBLIC = 1, APP_OS2_PUBLIC = 2, APP_OS2_PRIVATE = 4, APP_ALL = 7 };
enum : uint8_t { APP_PM = 1, APP_FULLSCREEN = 2, APP_WINDOWED = 4 };

// An entry in one of these lists: the applications of a user, the aliases that are connected when a user logs
// on, and the aliases that an application needs. `device` is the device that is connected to the alias.
struct Assignment {
    std::string name;
    uint16_t type = 0;
    std::string device;
};
using Assignments = std::vector<Assignment>;

struct AppInfo {
    std::string name, remark, command, parameters;
    std::string programAlias; // or a drive such as "C:"
    uint8_t programDrive = 0;
    std::string programPath, workAlias;
    uint8_t workDrive = 0;
    std::string workPath;
    uint8_t prompts = 0, interface = APP_PM, type = APP_OS2_PUBLIC;
    Assignments resources;
};

// Allows a user to have private applications, a list of applications (NetUserSetAppSel) and a list of aliases
// (NetUserSetLogonAsn). Before this call, the functions that read or change them return ERROR_FILE_NOT_FOUND.
VELX_API APIRET NetUserDCDBInit(Text server, Text user);

// These functions read and change the descriptions of applications (AppInfo) that a server stores. `user` is
// the owner of a private application, and empty for public ones. NetAppEnum lists the public applications
// and, if `user` is not empty, also the private ones of this user. `types` selects among them.
VELX_API APIRET NetAppEnum(Text server, Text user, uint16_t types, Names* applications);
VELX_API APIRET NetAppGetInfo(Text server, Text user, Text application, AppInfo* info);
VELX_API APIRET NetAppAdd(Text server, Text user, const AppInfo& info);
VELX_API APIRET NetAppSetInfo(Text server, Text user, Text application, const Item<AppInfo>& item);
VELX_API APIRET NetAppDel(Text server, Text user, Text application);

// Each user can have a list of selected applications (AppSel), and a list of aliases that are connected when
// the user logs on (LogonAsn). These functions read and replace the two lists. A list is refused if a name
// occurs twice in it, or if a new entry names an application or alias that does not exist.
VELX_API APIRET NetUserGetAppSel(Text server, Text user, Assignments* applications);
VELX_API APIRET NetUserSetAppSel(Text server, Text user, const Assignments& applications);
VELX_API APIRET NetUserGetLogonAsn(Text server, Text user, Assignments* aliases);
VELX_API APIRET NetUserSetLogonAsn(Text server, Text user, const Assignments& aliases);

} // namespace platform::network
