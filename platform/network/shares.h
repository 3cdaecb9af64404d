// The shares of the server, the users' connections to them, and the files that are open through them.
//
// A use connects a user to a share. If it has a drive letter, this letter is valid in all processes of the
// user (platform/control/files/redirector.h). Opening a file by the name of its share can create a use that
// lasts while files are open. A connected use is a connection, and all connections of a user are a session. A
// disconnected use is connected again when needed.
//
// Server operators can change all shares, print operators those of print queues, and comm operators those of
// serial devices. Only server operators can query and end sessions, connections and open files.
// Administrators can do all of this.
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
VELX_TYPE ShareInfo ShareOfAlias(const AliasInfo& alias); // the share that offers the alias's resource

VELX_API APIRET NetShareEnum(Text server, Names* shares);
VELX_API APIRET NetShareGetInfo(Text server, Text share, ShareInfo* info);
VELX_API APIRET NetShareAdd(Text server, const ShareInfo& info);
VELX_API APIRET NetShareSetInfo(Text server, Text share, const Item<ShareInfo>& item);
VELX_API APIRET NetShareDel(Text server, Text share); // also closes the files that are open through it
// Gets the type of the share that offers a device. `device` can be a drive, a serial device, a print queue,
// or a queue's printer or port. Returns NERR_DeviceNotShared if there is no such share.
VELX_API APIRET NetShareCheck(Text server, Text device, uint16_t* type);

// CharDevInfo describes a shared serial device. CharDevQInfo describes the share, which is a queue for one or
// more such devices. The service never opens a serial device.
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
    std::string remote; // "\\SERVER\SHARE"; NetUseAdd also accepts the name of an alias
    uint16_t status = USE_OK, type = STYPE_DISKTREE;
    uint16_t openFiles = 0, uses = 0; // `uses`: the user's uses of this share that NetUseAdd made
};
VELX_API APIRET NetUseEnum(Text server, std::vector<UseInfo>* uses);
VELX_API APIRET NetUseGetInfo(Text server, Text localOrRemote, UseInfo* info);
// Connects the user to a share. `password` must be empty or the user's password.
VELX_API APIRET NetUseAdd(Text server, const UseInfo& info, Text password);
enum : uint16_t { USE_LOTS_OF_FORCE = 2 }; // also closes open files, which cause NERR_OpenFiles otherwise
VELX_API APIRET NetUseDel(Text server, Text localOrRemote, uint16_t force);

struct ConnectionInfo {
    uint16_t id = 0, type = 0, opens = 0, users = 1;
    uint32_t time = 0; // seconds since the connection was made
    std::string user;
    // The name of the computer if the connections of a share are listed. The name of the share if the
    // connections of a computer are listed.
    std::string netName;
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
// Gets the first session of a computer.
VELX_API APIRET NetSessionGetInfo(Text server, Text computer, SessionInfo* info);
// Ends all sessions of a computer.
VELX_API APIRET NetSessionDel(Text server, Text computer);

struct FileInfo {
    uint32_t id = 0;
    uint16_t permissions = 0, locks = 0;
    std::string path, user; // `path` is the path on the server
};
// Lists the files at or under `base` that `user` has open, in the order of their numbers. Only numbers above
// `after` are included. An empty `base` or `user` stands for all folders or users.
VELX_API APIRET NetFileEnum2(Text server, Text base, Text user, uint32_t after, std::vector<FileInfo>* files);
VELX_API APIRET NetFileGetInfo2(Text server, uint32_t id, FileInfo* info);
// Closes a file that any process has open through a share. The process's handle is then invalid.
VELX_API APIRET NetFileClose2(Text server, uint32_t id);

} // namespace platform::network
