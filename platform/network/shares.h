// What the server shares, the uses that connect to it, and what is open through them.
//
// A use belongs to a user, and its drive letter holds in all of that user's processes
// (platform/control/files/redirector.h). Opening a file by the name of its share makes a use that lasts while
// files are open. Seen from the server a connected use is a connection, and those of one user are a
// session. A disconnected use connects again when it is next needed.
//
// Shares are changed by the operators of their kind. Sessions, connections and open files are for
// server operators.
#pragma once

#include "platform/network/domain.h"

namespace platform::network {

enum : uint16_t { STYPE_DISKTREE, STYPE_PRINTQ, STYPE_DEVICE, STYPE_IPC, USE_WILDCARD = 0xFFFF };

struct ShareInfo {
    std::string name;
    uint16_t type = STYPE_DISKTREE;
    std::string remark;
    uint16_t permissions = 0, maxUses = kNoLimit16, currentUses = 0;
    std::string path; // a folder of this machine, a print queue, or devices such as "COM1 COM2"
};
VELX_TYPE ShareInfo ShareOfAlias(const AliasInfo& alias); // that would offer its resource

VELX_API APIRET NetShareEnum(Text server, Names* shares);
VELX_API APIRET NetShareGetInfo(Text server, Text share, ShareInfo* info);
VELX_API APIRET NetShareAdd(Text server, const ShareInfo& info);
VELX_API APIRET NetShareSetInfo(Text server, Text share, const Item<ShareInfo>& item);
VELX_API APIRET NetShareDel(Text server, Text share); // closes its files
// How a drive, a serial device, or a print queue, device or port is shared.
VELX_API APIRET NetShareCheck(Text server, Text device, uint16_t* type);

// The devices of serial shares, and the shares as their queues. Nothing opens such a device.
struct CharDevInfo {
    std::string name;
    uint16_t status = 0;
    std::string user;
    uint32_t time = 0;
};
struct CharDevQInfo {
    std::string name;
    uint16_t priority = 5;
    std::string devices;
    uint16_t users = 0, ahead = kNoLimit16;
};
VELX_API APIRET NetCharDevEnum(Text server, Names* devices);
VELX_API APIRET NetCharDevGetInfo(Text server, Text device, CharDevInfo* info);
VELX_API APIRET NetCharDevQEnum(Text server, Names* queues);
VELX_API APIRET NetCharDevQGetInfo(Text server, Text queue, Text user, CharDevQInfo* info);

enum : uint16_t { USE_OK = 0, USE_DISCONN = 2 };
struct UseInfo {
    std::string local;  // "X:", "LPT1", "COM1", or empty
    std::string remote; // "\\SERVER\SHARE", or when it is added the name of an alias
    uint16_t status = USE_OK, type = STYPE_DISKTREE;
    uint16_t openFiles = 0, uses = 0; // the latter: of this user to that share
};
VELX_API APIRET NetUseEnum(Text server, std::vector<UseInfo>* uses);
VELX_API APIRET NetUseGetInfo(Text server, Text localOrRemote, UseInfo* info);
// A password is not needed. One that is given must be the user's.
VELX_API APIRET NetUseAdd(Text server, const UseInfo& info, Text password);
enum : uint16_t { USE_LOTS_OF_FORCE = 2 }; // closes open files; with less they give NERR_OpenFiles
VELX_API APIRET NetUseDel(Text server, Text localOrRemote, uint16_t force);

struct ConnectionInfo {
    uint16_t id = 0, type = 0, opens = 0, users = 1;
    uint32_t time = 0; // seconds for which it has lasted
    std::string user;
    std::string netName; // the computer if a share was asked for, and the share for a computer
};
VELX_API APIRET NetConnectionEnum(Text server, Text shareOrComputer,
                                  std::vector<ConnectionInfo>* connections);

enum : uint32_t { SESS_GUEST = 1, SESS_NOENCRYPTION = 2 };
struct SessionInfo {
    std::string computer, user;
    uint16_t connections = 0, opens = 0, users = 1;
    uint32_t time = 0, idleTime = 0, flags = 0;
    std::string clientType;
};
VELX_API APIRET NetSessionEnum(Text server, std::vector<SessionInfo>* sessions);
VELX_API APIRET NetSessionGetInfo(Text server, Text computer, SessionInfo* info); // its first
VELX_API APIRET NetSessionDel(Text server, Text computer);                        // all of them

struct FileInfo {
    uint32_t id = 0;
    uint16_t permissions = 0, locks = 0;
    std::string path, user; // the path is the server's own
};
// The files at or under `base` that `user` has open, in the order of their numbers, which start above
// `after`. The texts may be empty.
VELX_API APIRET NetFileEnum2(Text server, Text base, Text user, uint32_t after, std::vector<FileInfo>* files);
VELX_API APIRET NetFileGetInfo2(Text server, uint32_t id, FileInfo* info);
// Takes the file, and its lock, from the process that has it open. That one's handle is invalid then.
VELX_API APIRET NetFileClose2(Text server, uint32_t id);

} // namespace platform::network
