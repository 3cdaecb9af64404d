// The functions that carry out NetGetInfo, and some codes of NetEnumerate and NetMisc. The script's arguments
// are the code, the stem, usually the server, and the name of the object.
// Internal to rexx/lan.
#pragma once

#include "rexx/lan/call.h"

namespace lan {

// Defined in account_info.cpp.
void readAccessProfile(Call& call);
void readUserPermissions(Call& call);
void readAlias(Call& call);
void readApplication(Call& call);
void readAppSelector(Call& call);
void readLogonAssignments(Call& call);
void readGroup(Call& call);
void readUser(Call& call);
void readGroupUsers(Call& call);
void readUserModals(Call& call);
void readServerRole(Call& call);
void readDirLimit(Call& call);

// Defined in server_info.cpp.
void readNetBios(Call& call);
void readServer(Call& call);
void readService(Call& call);
void readStatistics(Call& call);
void readWorkstation(Call& call);
void readNameAddress(Call& call);
void readMessageLog(Call& call);

// Defined in share_info.cpp.
void readLoggedOnUsers(Call& call);
void readOpenFile(Call& call);
void readMessageName(Call& call);
void readCharDevice(Call& call);
void readCharDeviceQueue(Call& call);
void readSession(Call& call);
void readShare(Call& call);
void readShareCheck(Call& call);
void readUse(Call& call);

// Defined in enumerate.cpp.
void listConnections(Call& call);
void listGroupsOfUser(Call& call);
void listPorts(Call& call);
void listDrivers(Call& call);
void listQueueProcessors(Call& call);

// Defined in logs.cpp, and called by NetMisc.
void readAuditLog(Call& call);
void readErrorLog(Call& call);

} // namespace lan
