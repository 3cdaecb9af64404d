#include "platform/database/database.h"

#include "platform/control/descriptor.h"
#include "platform/control/modules/late_library.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/file.h>

namespace platform {

namespace {

constinit LateLibrary sqlite("libsqlite3.so.0");
LATE_FUNCTION(sqlite, sqlite3_bind_blob64);
LATE_FUNCTION(sqlite, sqlite3_bind_int64);
LATE_FUNCTION(sqlite, sqlite3_bind_text64);
LATE_FUNCTION(sqlite, sqlite3_busy_timeout);
LATE_FUNCTION(sqlite, sqlite3_changes);
LATE_FUNCTION(sqlite, sqlite3_close_v2);
LATE_FUNCTION(sqlite, sqlite3_column_blob);
LATE_FUNCTION(sqlite, sqlite3_column_bytes);
LATE_FUNCTION(sqlite, sqlite3_column_int64);
LATE_FUNCTION(sqlite, sqlite3_db_config);
LATE_FUNCTION(sqlite, sqlite3_errmsg);
LATE_FUNCTION(sqlite, sqlite3_exec);
LATE_FUNCTION(sqlite, sqlite3_finalize);
LATE_FUNCTION(sqlite, sqlite3_get_autocommit);
LATE_FUNCTION(sqlite, sqlite3_open_v2);
LATE_FUNCTION(sqlite, sqlite3_prepare_v2);
LATE_FUNCTION(sqlite, sqlite3_sleep);
LATE_FUNCTION(sqlite, sqlite3_step);

constexpr int kPatience = 20000; // milliseconds to wait for another process's transaction

void Check(sqlite3* database, int result) {
    if (result == SQLITE_OK) return;
    DatabaseError error(sqlite3_errmsg(database));
    error.isDiskFull = result == SQLITE_FULL;
    error.isDamaged = result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
    throw error;
}

// Changing the journal mode of a new file fails at once while another process does the same.
void UseWriteAheadLog(sqlite3* database) {
    constexpr int kPause = 5;
    int result = SQLITE_BUSY;
    for (int waited = 0; result == SQLITE_BUSY && waited < kPatience; waited += kPause) {
        result = sqlite3_exec(database, "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr);
        if (result == SQLITE_BUSY) sqlite3_sleep(kPause);
    }
    Check(database, result);
}

// An existing file is not opened here: closing it would drop the locks of this process.
void CreatePrivately(const std::string& hostPath) {
    const Descriptor file(open(hostPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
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

// A null address would bind NULL in place of an empty value.
void Statement::Bind(int index, std::string_view text) {
    Check(database_, sqlite3_bind_text64(statement_.get(), index, text.empty() ? "" : text.data(),
                                         text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

void Statement::Bind(int index, std::span<const uint8_t> bytes) {
    const void* data = bytes.empty() ? static_cast<const void*>("") : bytes.data();
    Check(database_, sqlite3_bind_blob64(statement_.get(), index, data, bytes.size(), SQLITE_TRANSIENT));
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

Database::Database(const std::string& hostPath, IfDamaged ifDamaged)
    : database_(nullptr, [](sqlite3* database) { sqlite3_close_v2(database); }) {
    if (!sqlite.Load()) throw DatabaseError(LateLibraryProblem());
    CreatePrivately(hostPath);
    sqlite3* opened = nullptr;
    const int result = sqlite3_open_v2(hostPath.c_str(), &opened, SQLITE_OPEN_READWRITE, nullptr);
    database_.reset(opened);
    Check(opened, result);
    sqlite3_busy_timeout(opened, kPatience);
    if (ifDamaged == IfDamaged::Empty && !IsSound()) {
        // Another process may have noticed the damage too, and must not empty what this one rebuilds.
        const std::string folder = hostPath.substr(0, hostPath.rfind('/') + 1);
        const Descriptor alone(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
        flock(*alone, LOCK_EX);
        if (!IsSound()) Empty();
    }
    UseWriteAheadLog(opened);
    Execute("PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON");
}

bool Database::IsSound() {
    try {
        Statement check = Query("PRAGMA quick_check(1)");
        return check.Next() && check.Text(0) == "ok";
    } catch (const DatabaseError& error) {
        if (!error.isDamaged) throw;
        return false;
    }
}

// In place, for other processes may have it open.
void Database::Empty() {
    const auto setReset = [this](int isOn) {
        Check(database_.get(),
              sqlite3_db_config(database_.get(), SQLITE_DBCONFIG_RESET_DATABASE, isOn, nullptr));
    };
    setReset(1);
    Execute("VACUUM");
    setReset(0);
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
    } catch (const DatabaseError&) { // after some errors SQLite has rolled back by itself
    }
}

void Transaction::Commit() {
    database_.Execute(isNested_ ? "RELEASE nested" : "COMMIT");
    isOpen_ = false;
}

} // namespace platform
