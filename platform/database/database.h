// A SQLite database that several processes share without a daemon.
//
//     Database db(hostPath);
//     Transaction change(db);
//     db.Run("INSERT INTO job (queue, size) VALUES (?, ?)", name, size);
//     for (Statement rows = db.Query("SELECT id FROM job WHERE queue = ?", name); rows.Next();)
//         ... rows.Number(0) ...
//     change.Commit();
//
// Always pass values as parameters, never in the SQL text. A committed change survives a crash of the
// process. Only one thread at a time may use an object. Every failure throws DatabaseError.
//
// A database that is damaged when it is opened is replaced by a new one, from its last good copy and the rest
// of the damaged file (restore.h). A later version of a program may add columns, so an INSERT must name those
// that it sets.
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
    bool isBusy = false;    // another process has kept the database locked for too long
    bool isDamaged = false; // the database will be restored when it is opened again
    // Whether the creation of the database was interrupted. SQLite undoes such a creation when the database
    // is opened for writing.
    bool isHalfCreated = false;
};

class VELX_TYPE Statement {
public:
    // Executes the statement up to its next row, or returns false if there is none.
    bool Next();

    // These functions return a column of the current row. The first column is 0. NULL is returned as 0 or as
    // an empty value.
    int64_t Number(int column) const;
    std::string Text(int column) const;
    std::vector<uint8_t> Bytes(int column) const;

    // Sets a parameter of the statement. The first one has the index 1. Call this before the first call of
    // Next.
    void Bind(int index, int64_t number);
    void Bind(int index, std::string_view text);
    void Bind(int index, std::span<const uint8_t> bytes);
    void BindRow(const Statement& row); // sets the parameters to the columns of the current row of `row`

private:
    friend class Database;
    Statement(sqlite3* database, std::string_view sql);

    sqlite3* database_;
    std::unique_ptr<sqlite3_stmt, void (*)(sqlite3_stmt*)> statement_;
};

class VELX_TYPE Database {
public:
    // Opens a database. A missing file is created, and only its owner can read it. If the file or its folder
    // is write-protected, the database can only be read.
    explicit Database(const std::string& hostPath);
    // Opens an existing database, and keeps all other processes out of it until the object is destroyed.
    // Fails if another process has the database open. Unlike the constructor, this works on a full disk.
    static std::unique_ptr<Database> OpenAlone(const std::string& hostPath);
    ~Database();

    // Returns false if the file was deleted or replaced since it was opened. In this case, call KeepCopy,
    // destroy this object and open the file again. A deleted file is then restored from the copy.
    bool IsCurrent() const;

    // Updates the copy from which a damaged database is restored, if the copy is at least `leastAge` seconds
    // old. Opening a database does this if the copy is an hour old.
    void KeepCopy(int64_t leastAge = 0);

    std::string Bytes(); // the contents of a file with the current data of the database

    // Executes SQL statements without parameters, separated by semicolons.
    void Execute(const char* sql);

    template <class... Values> Statement Query(std::string_view sql, const Values&... values) {
        Statement statement(database_.get(), sql);
        [[maybe_unused]] int index = 0;
        (statement.Bind(++index, values), ...);
        return statement;
    }

    // Returns the number of rows that an INSERT, UPDATE, REPLACE or DELETE has changed.
    template <class... Values> int Run(std::string_view sql, const Values&... values) {
        Query(sql, values...).Next();
        return Changes();
    }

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
    std::pair<uint64_t, uint64_t> file_; // the device and the inode number of the opened file
    std::unique_ptr<sqlite3, void (*)(sqlite3*)> database_;
};

// A transaction. While it lasts, nobody else can write to the database. The transaction is rolled back unless
// Commit is called. A nested transaction can be rolled back alone, but its changes last only if the outer
// transaction is committed, too.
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
