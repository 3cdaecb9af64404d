// Message names, messages, and the only NetBIOS network, a loopback on which these names can be found.
//
// The name of the server is always a message name. A message is added to the message log file, so none can be
// sent while this log is off (NERR_PausedRemote). Everybody may send messages, but only administrators may
// change message names and the log file.
#pragma once

#include "platform/network/network.h"

namespace platform::network {

enum : uint8_t { MSGNAME_NOT_FORWARDED = 0, MSGNAME_FORWARDED_TO = 4, MSGNAME_FORWARDED_FROM = 16 };
struct MessageName {
    std::string name;
    uint8_t forwarding = MSGNAME_NOT_FORWARDED;
    std::string forward;
};
VELX_API APIRET NetMessageNameEnum(Text server, Names* names);
VELX_API APIRET NetMessageNameGetInfo(Text server, Text name, MessageName* info);
// Adds, deletes or forwards a message name. If the name is already forwarded, these three functions return
// NERR_AlreadyForwarded, unless `force` is true.
VELX_API APIRET NetMessageNameAdd(Text server, Text name, bool force);
VELX_API APIRET NetMessageNameDel(Text server, Text name, bool force);
VELX_API APIRET NetMessageNameFwd(Text server, Text name, Text forward, bool force);
VELX_API APIRET NetMessageNameUnFwd(Text server, Text name);

// Sends a message. `recipient` is the message name of the recipient, or "*" for everybody.
VELX_API APIRET NetMessageBufferSend(Text server, Text recipient, Text message);
VELX_API APIRET NetMessageFileSend(Text server, Text recipient, Text file);

struct MessageLog {
    std::string file;
    uint16_t isOn = 0;
};
VELX_API APIRET NetMessageLogFileGet(Text server, MessageLog* log);
VELX_API APIRET NetMessageLogFileSet(Text server, const MessageLog& log);

enum : uint16_t { NB_LAN_MANAGED = 0x0001, NB_LAN_LOOPBACK = 0x0002, NB_OPEN_REGULAR = 0x4000 };
struct NetBiosInfo {
    std::string name = "LOOPBACK", driver = "LOOPDRV$";
    uint8_t adapter = 0;
    uint16_t driverType = 1, status = NB_LAN_MANAGED | NB_LAN_LOOPBACK | NB_OPEN_REGULAR;
    uint32_t bandwidth = 0;
    uint16_t maxSessions = 254, maxControlBlocks = 255, maxNames = 254;
};
VELX_API APIRET NetBiosEnum(Text server, std::vector<NetBiosInfo>* networks);
VELX_API APIRET NetBiosGetInfo(Text server, Text network, NetBiosInfo* info);

// The length of a NetBIOS name. The last character says what the name stands for.
inline constexpr size_t kNetBiosNameLength = 16;
enum : char { NB_NAME_REQUESTER = 0x00, NB_NAME_MESSENGER = 0x03, NB_NAME_SERVER = 0x20 };

// The only command that NetBiosSubmit supports. It finds the stations that have the NetBIOS name
// NCB::callName. NCB::answer receives the number of stations in two bytes, two unused bytes, and the LAN
// header of each station.
enum : uint8_t { NCB_FIND_NAME = 0x78 };
enum : uint8_t {
    NRC_GOODRET = 0,
    NRC_ILLCMD = 3,
    NRC_CMDTMO = 5,
    NRC_BRIDGE = 0x23
}; // NRC_BRIDGE: there is no such adapter
inline constexpr size_t kFindNameHeaderBytes = 4, kLanHeaderBytes = 33;
// A network control block: a command for the NetBIOS network, and its result.
struct NCB {
    uint8_t command = 0, adapter = 0;
    std::string callName;
    uint8_t returnCode = NRC_GOODRET;
    std::string answer;
};
VELX_API APIRET NetBiosOpen(Text network, uint32_t* handle);
VELX_API APIRET NetBiosSubmit(uint32_t handle, NCB* block);
VELX_API APIRET NetBiosClose(uint32_t handle);

} // namespace platform::network
