#include "platform/database/database.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/modules/late_library.h"
#include "platform/database/restore.h"

#include <ctime>
#include <fcntl.h>
#include <sqlite3.h>

namespace platform {

namespace {

constinit LateLibrary sqlite("libsqlite3.so.0");
LATE_FUNCTION(sqlite, sqlite3_bind_blob64);
LATE_FUNCTION(sqlite, sqlite3_bind_int64);
LATE_FUNCTION(sqlite, sqlite3_bind_text64);
LATE_FUNCTION(sqlite, sqlite3_bind_value);
LATE_FUNCTION(sqlite, sqlite3_busy_timeout);
LATE_FUNCTION(sqlite, sqlite3_changes);
LATE_FUNCTION(sqlite, sqlite3_close_v2);
LATE_FUNCTION(sqlite, sqlite3_column_blob);
LATE_FUNCTION(sqlite, sqlite3_column_bytes);
LATE_FUNCTION(sqlite, sqlite3_column_count);
LATE_FUNCTION(sqlite, sqlite3_column_int64);
LATE_FUNCTION(sqlite, sqlite3_column_value);
LATE_FUNCTION(sqlite, sqlite3_db_config);
LATE_FUNCTION(sqlite, sqlite3_errmsg);
LATE_FUNCTION(sqlite, sqlite3_exec);
LATE_FUNCTION(sqlite, sqlite3_extended_errcode);
LATE_FUNCTION(sqlite, sqlite3_finalize);
LATE_FUNCTION(sqlite, sqlite3_free);
LATE_FUNCTION(sqlite, sqlite3_get_autocommit);
LATE_FUNCTION(sqlite, sqlite3_open_v2);
LATE_FUNCTION(sqlite, sqlite3_prepare_v2);
LATE_FUNCTION(sqlite, sqlite3_serialize);
LATE_FUNCTION(sqlite, sqlite3_sleep);
LATE_FUNCTION(sqlite, sqlite3_step);

constexpr int kPatience = 20000;     // milliseconds to wait for another process's transaction
constexpr int kPatienceAlone = 1000; // milliseconds to wait until no other process has the database open

// Whether an operation has failed for lack of room, although SQLite did not return SQLITE_FULL. The error
// number comes from errno, because a commit does not set sqlite3_system_errno.
bool HadNoRoom(int result, int hostError) {
    return (result == SQLITE_IOERR || result == SQLITE_CANTOPEN) &&
           (hostError == ENOSPC || hostError == EDQUOT);
}

void Check(sqlite3* database, int result) {
    if (result == SQLITE_OK) return;
    const int hostError = errno;
    DatabaseError error(sqlite3_errmsg(database));
    const int exact = sqlite3_extended_errcode(database);
    error.isDamaged = result == SQLITE_CORRUPT || result == SQLITE_NOTADB || exact == SQLITE_IOERR_READ ||
                      exact == SQLITE_IOERR_SHORT_READ;
    error.isBusy = result == SQLITE_BUSY;
    error.isHalfCreated = exact == SQLITE_READONLY_ROLLBACK;
    error.isDiskFull = result == SQLITE_FULL || (!error.isDamaged && HadNoRoom(result, hostError));
    throw error;
}

// Switches a database to a write-ahead log. If another process is doing the same for a new file, SQLite
// returns SQLITE_BUSY at once, so this function tries again.
void UseWriteAheadLog(sqlite3* database) {
    constexpr int kPause = 5;
    int result = SQLITE_BUSY;
    for (int waited = 0; result == SQLITE_BUSY && waited < kPatience; waited += kPause) {
        result = sqlite3_exec(database, "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr);
        if (result == SQLITE_BUSY) sqlite3_sleep(kPause);
    }
    Check(database, result);
}

// Creates a missing database file, which only its owner can read. An existing file is not opened here,
// because closing it would release this process's locks on it.
void CreatePrivately(const std::string& hostPath) {
    const Descriptor file(open(hostPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
}

std::pair<uint64_t, uint64_t> NumberOfFile(const std::string& hostPath) {
    struct stat status = {};
    stat(hostPath.c_str(), &status);
    return {status.st_dev, status.st_ino};
}

bool CanWrite(const std::string& hostPath) {
    const std::string folder = hostPath.substr(0, hostPath.rfind('/') + 1);
    if (access(folder.c_str(), W_OK) != 0) return false;
    if (access(hostPath.c_str(), W_OK) == 0 || errno == ENOENT) return true;
    // A write-protected file that cannot be read counts as damaged, and RestoreIfDamaged will replace it by
    // one that can be written.
    return access(hostPath.c_str(), R_OK) != 0;
}

// Returns the name for opening a database in a place where SQLite cannot create a file for its locks. The
// name tells SQLite that nobody changes the database.
std::string NameOnReadOnlyDrive(const std::string& hostPath) {
    std::string name = "file:";
    for (const char c : hostPath) {
        const std::string_view escaped = c == '%' ? "%25" : c == '?' ? "%3F" : c == '#' ? "%23" : "";
        name += escaped.empty() ? std::string(1, c) : std::string(escaped);
    }
    return name + "?immutable=1";
}

} // namespace

Statement::Statement(sqlite3* database, std::string_view sql)
    : database_(database), statement_(nullptr, [](sqlite3_stmt* statement) { sqlite3_finalize(statement); }) {
    sqlite3_stmt* prepared = nullptr;
    Check(database, sqlite3_prepare_v2(database, sql.data(), int(sql.size()), &prepared, nullptr));
    statement_.reset(prepared);
}

void Statement::Bind(int index, int64_t number) {
    Check(database_, sqlite3_bind_int64(statement_.get(), index, number));
}

// Sets a parameter to a text. An empty text must not be passed as a null pointer, because SQLite would then
// store NULL.
void Statement::Bind(int index, std::string_view text) {
    Check(database_, sqlite3_bind_text64(statement_.get(), index, text.empty() ? "" : text.data(),
                                         text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

void Statement::Bind(int index, std::span<const uint8_t> bytes) {
    const void* data = bytes.empty() ? static_cast<const void*>("") : bytes.data();
    Check(database_, sqlite3_bind_blob64(statement_.get(), index, data, bytes.size(), SQLITE_TRANSIENT));
}

void Statement::BindRow(const Statement& row) {
    for (int i = 0; i < sqlite3_column_count(row.statement_.get()); i++)
        Check(database_,
              sqlite3_bind_value(statement_.get(), i + 1, sqlite3_column_value(row.statement_.get(), i)));
}

bool Statement::Next() {
    const int result = sqlite3_step(statement_.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE) Check(database_, result);
    return result == SQLITE_ROW;
}

int64_t Statement::Number(int column) const { return sqlite3_column_int64(statement_.get(), column); }

std::string Statement::Text(int column) const {
    const auto* data = static_cast<const char*>(sqlite3_column_blob(statement_.get(), column));
    return {data, data + sqlite3_column_bytes(statement_.get(), column)};
}

std::vector<uint8_t> Statement::Bytes(int column) const {
    const auto* data = static_cast<const uint8_t*>(sqlite3_column_blob(statement_.get(), column));
    return {data, data + sqlite3_column_bytes(statement_.get(), column)};
}

Database::Database(const std::string& hostPath)
    : Database(hostPath, CanWrite(hostPath) ? Mode::Shared : Mode::ReadOnly) {
    constexpr int64_t kHour = 3600;
    if (CanWrite(hostPath) && Has("SELECT 1 FROM sqlite_schema")) KeepCopy(kHour);
}

Database::Database(const std::string& hostPath, Mode mode)
    : host_(hostPath), database_(nullptr, [](sqlite3* database) { sqlite3_close_v2(database); }) {
    if (!sqlite.Load()) throw DatabaseError(LateLibraryProblem());
    if (mode == Mode::Shared) {
        RestoreIfDamaged(hostPath);
        CreatePrivately(hostPath);
    }
    const std::string name = CanWrite(hostPath) ? hostPath : NameOnReadOnlyDrive(hostPath);
    const int access = mode == Mode::ReadOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE;
    sqlite3* opened = nullptr;
    // With "unix-excl", SQLite locks the whole file and keeps the index of the log in memory. Normally the
    // index is a file, because processes share it.
    const char* system = mode == Mode::Alone ? "unix-excl" : nullptr;
    const int result = sqlite3_open_v2(name.c_str(), &opened, access | SQLITE_OPEN_URI, system);
    database_.reset(opened);
    Check(opened, result);
    file_ = NumberOfFile(hostPath);
    sqlite3_busy_timeout(opened, mode == Mode::Alone ? kPatienceAlone : kPatience);
    if (mode != Mode::Shared) return;
    UseWriteAheadLog(opened);
    Execute("PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON");
}

std::unique_ptr<Database> Database::OpenAlone(const std::string& hostPath) {
    return std::unique_ptr<Database>(new Database(hostPath, Mode::Alone));
}

// If the file was replaced, SQLite must not clean up when it closes the old file. It would delete the log of
// the new database, which has the same name.
Database::~Database() {
    if (database_ && !IsCurrent())
        sqlite3_db_config(database_.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
}

bool Database::IsCurrent() const { return NumberOfFile(host_) == file_; }

bool Database::IsIntact(const char* check) {
    try {
        Statement result = Query("PRAGMA " + std::string(check) + "(1)");
        return result.Next() && result.Text(0) == "ok";
    } catch (const DatabaseError& error) {
        if (!error.isDamaged) throw;
        return false;
    }
}

void Database::KeepCopy(int64_t leastAge) {
    const std::string path = DrivePath(host_);
    struct stat copy;
    if (stat(HostPath(GoodCopyPath(path)).value_or("").c_str(), &copy) == 0) {
        const int64_t age = time(nullptr) - copy.st_mtim.tv_sec; // negative if the clock was wrong
        if (age >= 0 && age < leastAge) return;
    }
    const std::string now = Bytes();
    if (now.size() <= kLargestCopy && ReadGoodCopy(path, kLargestCopy) != now && IsIntact())
        WriteGoodCopy(path, now);
}

std::string Database::Bytes() {
    Has("PRAGMA page_count"); // fails if the header is damaged
    sqlite3_int64 size = 0;
    const std::unique_ptr<unsigned char, void (*)(void*)> bytes(
        sqlite3_serialize(database_.get(), "main", &size, 0), [](void* memory) { sqlite3_free(memory); });
    if (!bytes) throw DatabaseError("There is not enough memory for " + DrivePath(host_));
    return {reinterpret_cast<const char*>(bytes.get()), size_t(size)};
}

void Database::Execute(const char* sql) {
    Check(database_.get(), sqlite3_exec(database_.get(), sql, nullptr, nullptr, nullptr));
}

int Database::Changes() { return sqlite3_changes(database_.get()); }

Transaction::Transaction(Database& database)
    : database_(database), isNested_(!sqlite3_get_autocommit(database.database_.get())) {
    database.Execute(isNested_ ? "SAVEPOINT nested" : "BEGIN IMMEDIATE");
}

Transaction::~Transaction() {
    try {
        if (isOpen_) database_.Execute(isNested_ ? "ROLLBACK TO nested; RELEASE nested" : "ROLLBACK");
    } catch (const DatabaseError&) { // after some errors, SQLite has rolled back by itself
    }
}

void Transaction::Commit() {
    database_.Execute(isNested_ ? "RELEASE nested" : "COMMIT");
    isOpen_ = false;
}

} // namespace platform
