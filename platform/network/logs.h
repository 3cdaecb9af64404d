// The audit log, which the service writes, and the error log, which programs write.
//
// Logs and their backup files are read as bytes with complete entries. An entry begins and ends with its
// length in two bytes. The constants below are offsets in an entry. Everybody may read the error log and
// write to it. Everything else is only for administrators.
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

// The fields in the data of an audit entry, by the type of the entry. W is a number of two bytes, and D one
// of four bytes. T is the offset of a text from the start of the data. t is such an offset, too, but 0 stands
// for the same text as in the text field before it. The first two texts are the computer and the user.
inline constexpr const char* kAuditFields[] = {
    "W", "TtW",     "TtW",  "Tt",    "TtTW", "TtTWW", "TtTW", "TtTWWWW", "TtTW",    "TtTWDW",
    "",  "TtTWDtW", "TtTW", "TtTWW", "TtW",  "Tt",    "TtWW", "TtTW",    "TtTWWWD", "TtTW"};

constexpr size_t AuditFieldBytes(char kind) { return kind == 'D' ? 4 : 2; }

// The position at which a program continues to read a log. If the log has been cleared since the last call,
// reading from this position returns NERR_LogFileChanged.
struct LogPosition {
    uint32_t time = 0, lastFlags = 0, offset = kNoLimit32, recordOffset = kNoLimit32;
};

enum : uint32_t { LOGFLAGS_BACKWARD = 1, LOGFLAGS_SEEK = 2 };
struct LogRequest {
    LogPosition position;
    uint32_t flags = 0;
    // The number of entries to skip, if LOGFLAGS_SEEK is set. They are counted from the beginning of the log,
    // or from its end if LOGFLAGS_BACKWARD is also set.
    uint32_t skip = 0;
    uint16_t size = 4096; // the most bytes to return; NERR_BufTooSmall if the next entry is larger
};
struct LogPage {
    std::string bytes;
    uint16_t available = 0; // the number of bytes that follow these, but at most 65,535
    LogPosition position;
};
VELX_API APIRET NetAuditRead(Text server, const LogRequest& request, LogPage* page);
VELX_API APIRET NetErrorLogRead(Text server, const LogRequest& request, LogPage* page);

// These functions clear a log. If `backup` is not empty, they first save the entries to the file with this
// name. A name without a folder means a file in C:\LAN.
VELX_API APIRET NetAuditClear(Text server, Text backup);
VELX_API APIRET NetErrorLogClear(Text server, Text backup);

VELX_API APIRET NetErrorLogWrite(uint16_t code, Text component, const Names& strings, Text data);

} // namespace platform::network
