// This machine as a server and as a requester: settings, services, statistics, and functions for clients.
//
// In the records below, only the settings with a comment have an effect.
#pragma once

#include "platform/network/network.h"

namespace platform::network {

enum : uint32_t {
    SV_TYPE_WORKSTATION = 0x01,
    SV_TYPE_SERVER = 0x02,
    SV_TYPE_DOMAIN_CTRL = 0x08,
    SV_TYPE_DOMAIN_BAKCTRL = 0x10,
};

struct ServerInfo {
    std::string name;
    uint8_t versionMajor = 4, versionMinor = 0;
    uint32_t type = 0;
    std::string comment;
    uint32_t usersChanged = 0, groupsChanged = 0, accessChanged = 0;
    uint16_t users = kNoLimit16;
    uint16_t disconnect = 120; // after this many minutes, an idle connection without open files ends
    std::string alerts;
    uint16_t security = 1, auditing = 1, administrators = kNoLimit16, lanMask = 1;
    uint16_t hidden = 0; // if set, only a search for domain controllers finds this server
    uint16_t announce = 60, announceDelta = 3000;
    std::string guestAccount, userPath;
    uint16_t charDevices = 16, charDeviceQueues = 16, charDeviceJobs = 48;
    uint16_t connections = kNoLimit16, shares = kNoLimit16, openFiles = kNoLimit16, sessionOpens = kNoLimit16;
    uint16_t sessionCircuits = 1, sessionRequests = 50, openSearches = 50, activeLocks = 64;
    uint16_t requestBuffers = 36, requestBufferSize = 4096, bigBuffers = 12, fileTasks = 1;
    uint16_t alertSchedule = 5, errorAlert = 5, logonAlert = 5, accessAlert = 5, diskAlert = 5000;
    uint16_t netIoAlert = 5;
    // The largest size of the audit log, in kilobytes. A larger log loses its oldest entries. 0 switches the
    // log off.
    uint16_t maxAuditSize = 1000;
    std::string heuristics = "0";
    uint32_t auditedEvents = 0xFFFFFFFF;
    uint16_t autoProfile = 1;
    std::string autoPath;
};
VELX_API APIRET NetServerEnum2(Text server, uint32_t types, Text domain, Names* servers);
VELX_API APIRET NetServerGetInfo(Text server, ServerInfo* info);
VELX_API APIRET NetServerSetInfo(Text server, const Item<ServerInfo>& item);
VELX_API APIRET NetServerDiskEnum(Text server, Names* drives);
VELX_API APIRET NetGetDCName(Text server, Text domain, std::string* controller); // "\\NAME"

struct WkstaInfo {
    std::string root, computer, user, domain;
    uint8_t versionMajor = 4, versionMinor = 0;
    uint16_t charWait = 3600;
    uint32_t charTime = 250;
    uint16_t charCount = 16, keepConnection = 600, keepSearch = 600, maxThreads = 10, maxCommands = 16;
    uint16_t workBuffers = 15, workBufferSize = 4096, maxWorkCache = 64, sessionTimeout = 45;
    uint16_t errorSize = 1024, alerts = 12, services = 4;
    uint16_t errorLogSize = 100; // kilobytes; if the log grows larger, its oldest entries are deleted
    uint16_t printBufferTime = 90, charBuffers = 10, charBufferSize = 512;
    std::string logonServer, heuristics;
    uint16_t mailslots = 0;
    std::string logonDomain, otherDomains;
    uint16_t datagramBuffers = 14;
};
VELX_API APIRET NetWkstaGetInfo(Text server, WkstaInfo* info);
VELX_API APIRET NetWkstaSetInfo(Text server, const Item<WkstaInfo>& item);

// The state of a service. All services are always in this state, because they cannot be started or stopped.
// They have no process of their own: their code runs inside each process that calls them.
enum : uint16_t { SERVICE_INSTALLED = 3 };
struct ServiceInfo {
    std::string name;
    uint16_t status = SERVICE_INSTALLED;
    uint32_t code = 0, process = 0;
    std::string text;
};
VELX_API APIRET NetServiceEnum(Text server, Names* services);
VELX_API APIRET NetServiceGetInfo(Text server, Text service, ServiceInfo* info);

// The counters of the service "SERVER" or "REQUESTER". The bytes of a file are counted when it is closed.
struct Statistics {
    std::string service;
    uint32_t start = 0;
    uint32_t sessions = 0, timedOut = 0, failedSessions = 0, brokenSessions = 0;
    uint32_t fileOpens = 0, passwordErrors = 0, permissionErrors = 0;
    uint32_t uses = 0, failedUses = 0, reconnections = 0;
    uint32_t controlBlocks = 0, failedControlBlocks = 0;
    uint64_t bytesSent = 0, bytesReceived = 0;
};
VELX_API APIRET NetStatisticsGet2(Text server, Text service, bool clear, Statistics* statistics);

struct TimeOfDay {
    uint32_t elapsed = 0, milliseconds = 0; // since 1970, and since the machine started
    uint8_t hours = 0, minutes = 0, seconds = 0, hundredths = 0;
    uint16_t timeZone = 0; // minutes west of Greenwich, in two's complement
    uint16_t interval = 0; // of the clock, in tenths of a millisecond
    uint8_t day = 0, month = 0;
    uint16_t year = 0;
    uint8_t weekday = 0; // Sunday is 0
};
VELX_API APIRET NetRemoteTOD(Text server, TimeOfDay* time);

// How NetRemoteCopy and NetRemoteMove open the target. If the target is a folder, the files are put into it.
// The source may end in a pattern with * and ?. All files are checked before the first one is copied or
// moved.
enum : uint16_t {
    REM_OPEN_APPEND = 0x01,    // add to an existing target
    REM_OPEN_OVERWRITE = 0x02, // replace an existing target
    REM_OPEN_CREATE = 0x10,    // create a target that does not exist
};
enum : uint16_t { REM_MUST_BE_FILE = 1 };
struct Transfer {
    std::string source, target;
    uint16_t openFlags = REM_OPEN_CREATE | REM_OPEN_OVERWRITE, flags = 0;
};
VELX_API APIRET NetRemoteCopy(const Transfer& transfer, uint16_t* count);
VELX_API APIRET NetRemoteMove(const Transfer& transfer, uint16_t* count);

// The result of NetServerAdminCommand, which only administrators may call. It accepts only the commands in
// docs/lan.md, none of which runs in a shell, and returns ERROR_NOT_SUPPORTED for any other text.
struct CommandResult {
    uint16_t exitCode = 0;
    std::string output;
};
VELX_API APIRET NetServerAdminCommand(Text server, Text command, CommandResult* result);

} // namespace platform::network
