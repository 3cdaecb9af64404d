// A SQLite database that several processes share without a daemon.
//
//     Database db(hostPath);
//     Transaction change(db);
//     db.Run("INSERT INTO job (queue, size) VALUES (?, ?)", name, size);
//     for (Statement rows = db.Query("SELECT id FROM job WHERE queue = ?", name); rows.Next();)
//         ... rows.Number(0) ...
//     change.Commit();
//
// Values are always bound, never written into the SQL. A committed change survives a killed process.
// One object serves one thread. Every failure throws DatabaseError, which the service that owns the
// database turns into its own error code.
//
// A database that is found damaged when it is opened is set aside, and made again from its last good copy and
// all that can still be read of it (restore.h). Later versions of a program may add columns to its tables, so
// an INSERT names those that it knows.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace platform {

struct VELX_TYPE DatabaseError : std::runtime_error {
    using runtime_error::runtime_error;
    bool isDiskFull = false;
    bool isDamaged = false; // it will be restored when it is opened again
};

class VELX_TYPE Statement {
public:
    // Steps to the next row; false at the end.
    bool Next();

    // Columns of the current row, from 0. NULL reads as 0 or empty.
    int64_t Number(int column) const;
    std::string Text(int column) const;
    std::vector<uint8_t> Bytes(int column) const;

    // For a statement with a varying number of values, before its first step. They count from 1.
    void Bind(int index, int64_t number);
    void Bind(int index, std::string_view text);
    void Bind(int index, std::span<const uint8_t> bytes);
    void BindRow(const Statement& row); // all columns of another statement's current row

private:
    friend class Database;
    Statement(sqlite3* database, std::string_view sql);

    sqlite3* database_;
    std::unique_ptr<sqlite3_stmt, void (*)(sqlite3_stmt*)> statement_;
};

class VELX_TYPE Database {
public:
    // A missing file is made, readable by its owner only. Where nothing can be written it is only read.
    explicit Database(const std::string& hostPath);
    ~Database();

    // False if the file was deleted or replaced since it was opened. Keep a copy then, destroy this object
    // and open the file again: if it was deleted, it comes back whole.
    bool IsCurrent() const;

    // Brings the good copy up to date, if it is at least so many seconds old. Opening does this every hour.
    void KeepCopy(int64_t leastAge = 0);

    std::string Bytes(); // of a file that holds the database as it is now

    // Statements without values, separated by semicolons.
    void Execute(const char* sql);

    template <class... Values> Statement Query(std::string_view sql, const Values&... values) {
        Statement statement(database_.get(), sql);
        [[maybe_unused]] int index = 0;
        (statement.Bind(++index, values), ...);
        return statement;
    }

    // Returns the number of rows that were changed.
    template <class... Values> int Run(std::string_view sql, const Values&... values) {
        Query(sql, values...).Next();
        return Changes();
    }

    // Whether the query has a row.
    template <class... Values> bool Has(std::string_view sql, const Values&... values) {
        return Query(sql, values...).Next();
    }

private:
    friend class Transaction;
    friend class Restoration;
    enum class Mode { Shared, Alone, ReadOnly };
    Database(const std::string& hostPath, Mode mode);
    int Changes();
    bool IsIntact(const char* check = "quick_check");

    std::string host_;
    std::pair<uint64_t, uint64_t> file_; // its device and number there
    std::unique_ptr<sqlite3, void (*)(sqlite3*)> database_;
};

// Keeps other writers out from its start, and is rolled back unless it is committed. One inside
// another is undone or kept by itself, and lasts only if the outer one is committed too.
class VELX_TYPE Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;

    void Commit();

private:
    Database& database_;
    const bool isNested_;
    bool isOpen_ = true;
};

} // namespace platform
