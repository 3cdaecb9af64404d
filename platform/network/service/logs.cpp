// The audit log and the error log. Each entry is a row of the database. Its position is the number of bytes
// written before it since the log was last cleared, so a reader's position remains valid when old entries are
// deleted.
#include "platform/control/bytes.h"
#include "platform/control/files/whole_file.h"
#include "platform/network/service/shared.h"

namespace platform::network {

namespace {

// Stores entries in two logs and reads them back page by page. Audit and NetErrorLogWrite each
// build the body of an entry, and Append adds the time and the lengths and drops old entries. Read
// returns as many whole entries as fit, with a position from which the next call continues. Clear
// restarts the positions at 0 and changes the `cleared` value, by which Read recognizes a position
// from before the clearing.
constexpr char kAuditLog[] = "audit", kErrorLog[] = "error";
// An entry states its length in two bytes, so it cannot be longer than 0xFFFF.
constexpr size_t kLengthBytes = 2, kLongestEntry = 0xFFFF,
                 kComponentBytes = kErrorDataOffsetAt - kErrorComponentAt;

struct Extent {
    uint32_t cleared; // when the log was last cleared; this value never occurs twice
    // The position that the next entry will get. It does not shrink when old entries are deleted.
    int64_t end;
};

Extent ExtentOf(Store& store, const char* log) {
    Statement row = store.Query("SELECT cleared, size FROM logs WHERE name = ?", log);
    Require(row.Next(), NERR_InternalError);
    return {uint32_t(row.Number(0)), row.Number(1)};
}

// Adds an entry to a log, and deletes the oldest entries if the log is larger than `kilobytes`. `body` is the
// part of the entry between its time and its last field, the length.
void Append(Store& store, const char* log, Text body, int64_t kilobytes) {
    const size_t size = kEntryTimeAt + sizeof(uint32_t) + body.size() + kLengthBytes;
    Require(size <= kLongestEntry, ERROR_INVALID_PARAMETER);
    // The length stands at both ends of the entry, so a reader can step through a page forward or
    // backward.
    const std::string entry =
        Bytes(size, kEntryTimeAt) + Bytes(Now(), sizeof(uint32_t)) + body + Bytes(size, kLengthBytes);
    const int64_t position = ExtentOf(store, log).end, end = position + int64_t(size);
    store.Run("INSERT INTO log_entries VALUES (?, ?, ?)", log, position, entry);
    store.Run("UPDATE logs SET size = ? WHERE name = ?", end, log);
    // With a limit of 1 KB, a position of 2900 and an end of 3000, entries that start before 3000
    // - 1024 = 1976 are deleted. The min protects the new entry, which stays even if it alone is
    // larger than the limit.
    if (end > kilobytes * 1024)
        store.Run("DELETE FROM log_entries WHERE log = ? AND position < ?", log,
                  std::min(position, end - kilobytes * 1024));
}

LogPage Read(Store& store, const char* log, const LogRequest& request) {
    const Extent extent = ExtentOf(store, log);
    const LogPosition& given = request.position;
    const bool isBackward = request.flags & LOGFLAGS_BACKWARD, seeks = request.flags & LOGFLAGS_SEEK;
    // A fresh read starts at one end of the log. Any other read continues from a position that an
    // earlier page returned.
    const bool isFresh = seeks || (given.offset == kNoLimit32 && given.recordOffset == kNoLimit32);
    Require(isFresh || given.time == extent.cleared, NERR_LogFileChanged);
    // `recordOffset` holds the upper 32 bits and `offset` the lower ones, so 1 and 16 give
    // 4294967312. For a backward read, `place` is the first position that is no longer included.
    int64_t place = !isFresh     ? int64_t(uint64_t(given.recordOffset) << 32 | given.offset)
                    : isBackward ? extent.end
                                 : 0;

    LogPage page;
    size_t available = 0;
    const std::string range =
        isBackward ? "position < ? ORDER BY position DESC" : "position >= ? ORDER BY position";
    // OFFSET needs a LIMIT before it, and -1 means no limit. `skip` counts entries, not bytes.
    for (Statement row = store.Query("SELECT position, bytes FROM log_entries WHERE log = ? AND " + range +
                                         " LIMIT -1 OFFSET ?",
                                     log, place, seeks ? request.skip : 0);
         available < kLongestEntry && row.Next();) {
        const std::string entry = row.Text(1);
        // Once an entry did not fit, later ones are only counted, even if they are small enough,
        // because the page would otherwise have a gap. With room for 300 bytes and entries of 200,
        // 150 and 50, the page gets 200 bytes and `available` becomes 200.
        if (available || page.bytes.size() + entry.size() > request.size) {
            available += entry.size();
        } else {
            page.bytes += entry;
            place = row.Number(0) + (isBackward ? 0 : int64_t(entry.size()));
        }
    }
    // An empty page is an error only if there was an entry to return. At the end of the log it is
    // a normal result.
    Require(!page.bytes.empty() || !available, NERR_BufTooSmall);
    // If a seek skipped all entries, the position moves to the far end. Otherwise the next read
    // would start again at the near end.
    if (seeks && page.bytes.empty()) place = isBackward ? 0 : extent.end;
    page.available = uint16_t(std::min(available, kLongestEntry));
    page.position = {extent.cleared, request.flags, uint32_t(place), uint32_t(place >> 32)};
    return page;
}

APIRET Clear(Text server, const char* log, Text backup) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        if (!backup.empty()) {
            std::string bytes;
            // The backup must be written before the rows are deleted below.
            for (Text entry :
                 store.List("SELECT bytes FROM log_entries WHERE log = ? ORDER BY position", log))
                bytes += entry;
            Check(ReturnCodeOf(ReplaceWholeFile(LogFilePath(backup), bytes)));
        }
        store.Run("DELETE FROM log_entries WHERE log = ?", log);
        // The value grows even if the log is cleared twice within a second: after 1000, a clearing
        // at time 1000 gives 1001.
        store.Run("UPDATE logs SET cleared = max(cleared + 1, ?), size = 0 WHERE name = ?", Now(), log);
    });
}

} // namespace

// Writes an entry to the audit log, unless ServerInfo::maxAuditSize is 0. Missing fields are 0.
void Store::Audit(AuditType type, Text user, std::vector<Value> fields) {
    const std::string_view kinds = kAuditFields[type];
    if (kinds.starts_with('T')) fields.insert(fields.begin(), {machine.name, user});
    // Also cuts off fields for which this type has no place.
    fields.resize(kinds.size(), uint64_t(0));

    size_t fixedSize = 0;
    for (const char kind : kinds) fixedSize += AuditFieldBytes(kind);
    std::string fixed, texts;
    for (size_t i = 0; i < kinds.size(); i++) {
        // A text is stored as its offset, and the texts follow the fixed part. If that part has 8
        // bytes, "PC" is at 8 and the next text at 11, after the closing zero byte.
        fixed += platform::Bytes(fields[i].isText ? fixedSize + texts.size() : fields[i].number,
                                 AuditFieldBytes(kinds[i]));
        if (fields[i].isText) texts += fields[i].text + '\0';
    }
    if (const uint16_t kilobytes = Settings(kServer).maxAuditSize)
        Append(*this, kAuditLog, platform::Bytes(type, 2) + platform::Bytes(kAuditDataAt, 2) + fixed + texts,
               kilobytes);
}

APIRET NetAuditRead(Text server, const LogRequest& request, LogPage* page) {
    return Ask(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        *page = Read(store, kAuditLog, request);
    });
}

APIRET NetErrorLogRead(Text server, const LogRequest& request, LogPage* page) {
    return Ask(server, [&](Store& store) { *page = Read(store, kErrorLog, request); });
}

APIRET NetAuditClear(Text server, Text backup) { return Clear(server, kAuditLog, backup); }
APIRET NetErrorLogClear(Text server, Text backup) { return Clear(server, kErrorLog, backup); }

APIRET NetErrorLogWrite(uint16_t code, Text component, const Names& strings, Text data) {
    return Change("", [&](Store& store) {
        // The name must be shorter than its field, so that at least one zero byte follows it.
        Require(component.size() < kComponentBytes, ERROR_INVALID_PARAMETER);
        std::string name = component, packed;
        name.resize(kComponentBytes);
        // c_str() ends a text at its first zero byte, so the number of zero bytes in `packed`
        // matches the number of strings.
        for (Text text : strings) packed.append(text.c_str()).push_back('\0');
        Append(store, kErrorLog,
               platform::Bytes(code, 2) + name + platform::Bytes(kErrorStringsAt + packed.size(), 2) +
                   platform::Bytes(strings.size(), 2) + packed + data,
               store.Settings(kRequester).errorLogSize);
    });
}

} // namespace platform::network
