// The audit log, which the service writes, and the error log, which programs write.
//
// They are read as bytes, in whole entries, and a backup file holds the same bytes. An entry begins and
// ends with its length in two bytes; the constants below are places in it. Everybody may write and read
// the error log; the rest is for administrators.
#pragma once

#include "platform/network/network.h"

namespace platform::network {

inline constexpr size_t kEntryTimeAt = 4;
inline constexpr size_t kErrorCodeAt = 8, kErrorComponentAt = 10, kErrorDataOffsetAt = 26;
inline constexpr size_t kErrorStringCountAt = 28, kErrorStringsAt = 30;
inline constexpr size_t kAuditTypeAt = 8, kAuditDataOffsetAt = 10, kAuditDataAt = 12;

enum AuditType : uint16_t {
    AE_SRVSTATUS = 0,
    AE_SESSLOGON = 1,
    AE_SESSLOGOFF = 2,
    AE_SESSPWERR = 3,
    AE_CONNSTART = 4,
    AE_CONNSTOP = 5,
    AE_CONNREJ = 6,
    AE_RESACCESS = 7,
    AE_RESACCESSREJ = 8,
    AE_CLOSEFILE = 9,
    AE_ACLMOD = 12,
    AE_UASMOD = 13,
    AE_NETLOGON = 14,
    AE_NETLOGOFF = 15,
    AE_NETLOGDENIED = 16,
};

// The fields of an audit entry's data, by its type. W is a number of two bytes and D one of four. T is
// the offset of a text from the start of the data; so is t, but 0 stands for the text before it. The
// first two texts are the computer and the user.
inline constexpr const char* kAuditFields[] = {
    "W", "TtW",     "TtW",  "Tt",    "TtTW", "TtTWW", "TtTW", "TtTWWWW", "TtTW",    "TtTWDW",
    "",  "TtTWDtW", "TtTW", "TtTWW", "TtW",  "Tt",    "TtWW", "TtTW",    "TtTWWWD", "TtTW"};

constexpr size_t AuditFieldBytes(char kind) { return kind == 'D' ? 4 : 2; }

// Where a reader stands. NERR_LogFileChanged tells it that the log has been cleared since.
struct LogPosition {
    uint32_t time = 0, lastFlags = 0, offset = kNoLimit32, recordOffset = kNoLimit32;
};

enum : uint32_t { LOGFLAGS_BACKWARD = 1, LOGFLAGS_SEEK = 2 };
struct LogRequest {
    LogPosition position;
    uint32_t flags = 0;
    uint32_t skip = 0;    // with LOGFLAGS_SEEK: how many entries to pass over from the start, or the end
    uint16_t size = 4096; // NERR_BufTooSmall if not even one entry fits
};
struct LogPage {
    std::string bytes;
    uint16_t available = 0; // bytes after these, as far as 16 bits tell
    LogPosition position;
};
VELX_API APIRET NetAuditRead(Text server, const LogRequest& request, LogPage* page);
VELX_API APIRET NetErrorLogRead(Text server, const LogRequest& request, LogPage* page);

// The backup may be empty. A bare name lies in C:\LAN.
VELX_API APIRET NetAuditClear(Text server, Text backup);
VELX_API APIRET NetErrorLogClear(Text server, Text backup);

VELX_API APIRET NetErrorLogWrite(uint16_t code, Text component, const Names& strings, Text data);

} // namespace platform::network
