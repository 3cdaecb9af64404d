// Stores the extended attributes in an SQLite table with a row for each attribute. The folder of the file is
// a path from MovablePath, such as "C:/DOCS", which stays valid when the host folder of the drive is moved.
#include "platform/attributes/attributes.h"

#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/files/whole_file.h"
#include "platform/database/database.h"

#include <fcntl.h>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <unistd.h>

namespace platform {

namespace {

namespace fs = std::filesystem;

constexpr size_t kMaxName = 255, kTypeAndLength = 4;
constexpr char kTable[] = R"(
    CREATE TABLE IF NOT EXISTS attribute (folder TEXT, file TEXT, name TEXT COLLATE NOCASE, value,
                                          PRIMARY KEY (folder, file, name)) WITHOUT ROWID)";
// An SQL condition for the rows whose folder is ?1 or lies inside ?1. In the order of the database, all paths
// inside "C:/DOCS" are between "C:/DOCS/" and "C:/DOCS0", because "0" is the next character after the slash.
const std::string kInside = "(folder = ?1 OR (folder >= ?1 || '/' AND folder < ?1 || '0'))";

// The value in the column `folder` for the top folder of a drive, such as "C:", which has no parent folder.
constexpr char kDrives[] = "drives";

struct Key {
    explicit Key(const fs::path& hostPath) {
        std::error_code error;
        const fs::path parent = fs::weakly_canonical(hostPath.parent_path(), error);
        path = MovablePath(JoinHostPath(parent, hostPath.filename()));
        folder = fs::path(path).parent_path(), file = fs::path(path).filename();
        if (folder.empty()) folder = kDrives;
    }
    std::string path, folder, file;
};

std::string FolderKey(std::string_view path) {
    std::error_code error;
    return MovablePath(fs::canonical(HostPath(path).value_or(""), error));
}

// Changes host paths in the table of attributes to drive paths such as "C:/DOCS", for all files that are on a
// drive now. Z: does not count as a drive here, because it contains all files of the host.
//
// The table contains the host path of a file if the file was on no drive when its attributes were stored. Old
// databases contain only host paths.
void FollowDrives(Database& db) {
    for (const auto& [letter, top] : DriveTops()) {
        const std::string drive = {letter, ':'}, parent = fs::path(top).parent_path(),
                          name = fs::path(top).filename();
        if (!db.Has("SELECT 1 FROM attribute WHERE " + kInside + " OR folder = ?2 AND file = ?3", top, parent,
                    name))
            continue;
        Transaction change(db);
        db.Run("UPDATE OR REPLACE attribute SET folder = ?2 || substr(folder, length(?1) + 1) WHERE " +
                   kInside,
               top, drive);
        db.Run("UPDATE OR REPLACE attribute SET folder = ?, file = ? WHERE folder = ? AND file = ?", kDrives,
               drive, parent, name);
        change.Commit();
    }
}

// Creates the table of attributes if it is missing, and changes host paths in it to drive paths.
void Prepare(Database& db) {
    db.Execute(kTable);
    FollowDrives(db);
}

enum class Missing { Skip, Make };

class Connection {
public:
    // Returns the database, after opening it if necessary. If there is neither a database nor a backup copy,
    // Missing::Make creates a database, and Missing::Skip returns null.
    Database* Open(Missing missing) {
        const std::string path = HostPath(AttributeFiles()[0]).value_or("");
        if (database_ && path == path_ && database_->IsCurrent()) return database_.get();
        if (database_ && path == path_) database_->KeepCopy();
        Close();
        const std::string copy = HostPath(GoodCopyPath(AttributeFiles()[0])).value_or("");
        const bool exists = access(path.c_str(), F_OK) == 0 || access(copy.c_str(), F_OK) == 0;
        if (missing == Missing::Skip && !exists) return nullptr;
        auto fresh = std::make_unique<Database>(path);
        Prepare(*fresh);
        database_ = std::move(fresh);
        path_ = path;
        return database_.get();
    }

    void Close() { database_.reset(); }
    bool IsOpen() const { return bool(database_); }

    std::recursive_mutex mutex;

private:
    std::unique_ptr<Database> database_;
    std::string path_;
};

// Calls `work` with the database, and keeps other processes out of it meanwhile. Unlike a shared database, it
// can then be read even if the disk is full. Returns false if an error occurs.
bool WorkAlone(const std::function<void(Database&)>& work) {
    try {
        const auto database = Database::OpenAlone(HostPath(AttributeFiles()[0]).value_or(""));
        Prepare(*database);
        work(*database);
        return true;
    } catch (const DatabaseError&) {
        return false;
    }
}

// Calls `work` with the database. If there is neither a database nor a backup copy, Missing::Make creates a
// database, and Missing::Skip returns NO_ERROR without calling `work`.
APIRET WithDatabase(Missing missing, const std::function<void(Database&)>& work) {
    // The connection is never destroyed, because other threads may still call this function while the process
    // ends. `atEnd` closes the database and keeps the mutex locked, so that other threads wait here until the
    // process has ended.
    static auto& connection = *new Connection;
    static const std::shared_ptr<void> atEnd(nullptr, [](void*) {
        connection.mutex.lock();
        connection.Close();
    });
    std::lock_guard lock(connection.mutex);
    for (bool isSecondTry = false;; isSecondTry = true) {
        try {
            if (Database* database = connection.Open(missing)) work(*database);
            return NO_ERROR;
        } catch (const DatabaseError& error) {
            if (error.isDiskFull && !connection.IsOpen() && WorkAlone(work)) return NO_ERROR;
            if (!error.isDamaged || isSecondTry)
                return error.isDiskFull ? ERROR_DISK_FULL
                       : error.isBusy   ? ERROR_SHARING_VIOLATION
                                        : ERROR_GEN_FAILURE;
            connection.Close(); // the next call of Open restores the damaged database
        }
    }
}

APIRET WithFile(std::string_view path, Missing missing,
                const std::function<void(Database&, const Key&)>& work) {
    const std::optional<std::string> host = HostPath(path);
    if (!host || access(host->c_str(), F_OK) != 0) return ERROR_FILE_NOT_FOUND;
    // Make the key before the database is locked, because this takes long if the file's drive does not
    // answer.
    const Key key(*host);
    return WithDatabase(missing, [&](Database& db) { work(db, key); });
}

std::string DataOf(const std::string& value) {
    return value.size() < kTypeAndLength ? "" : value.substr(kTypeAndLength, *NumberAt(value, 2, 2));
}

std::string ValueIn(Database& db, const Key& key, std::string_view name) {
    Statement row = db.Query("SELECT value FROM attribute WHERE folder = ? AND file = ? AND name = ?",
                             key.folder, key.file, name);
    return row.Next() ? row.Text(0) : "";
}

void Drop(Database& db, const Key& key) {
    db.Run("DELETE FROM attribute WHERE folder = ? AND file = ?", key.folder, key.file);
    db.Run("DELETE FROM attribute WHERE " + kInside, key.path);
}

void Copy(Database& db, const Key& source, const Key& target) {
    Drop(db, target);
    db.Run("INSERT INTO attribute (folder, file, name, value) SELECT ?, ?, name, value FROM attribute "
           "WHERE folder = ? AND file = ?",
           target.folder, target.file, source.folder, source.file);
    std::vector<std::string> folders;
    for (Statement rows = db.Query("SELECT DISTINCT folder FROM attribute WHERE " + kInside, source.path);
         rows.Next();)
        folders.push_back(rows.Text(0));
    for (const std::string& folder : folders)
        db.Run("INSERT INTO attribute (folder, file, name, value) SELECT ?, file, name, value FROM "
               "attribute WHERE folder = ?",
               target.path + folder.substr(source.path.size()), folder);
}

} // namespace

std::vector<std::string> AttributeFiles() {
    const std::string path = BootDrive() + std::string(":\\OS2\\EA.DB");
    return {path, path + "-wal", path + "-shm"};
}

void KeepAttributes() {
    WithDatabase(Missing::Skip, [](Database& db) { db.KeepCopy(); });
}

// Only the log needs to be synced, because SQLite syncs the database file itself.
void SyncAttributes() {
    const std::string log = HostPath(AttributeFiles()[1]).value_or("");
    const Descriptor file(open(log.c_str(), O_RDONLY | O_CLOEXEC));
    if (file) fsync(*file);
}

APIRET BackUpAttributes(const std::string& path) {
    // The file is written after the database was released, because the file's drive may be slow, and others
    // may wait for the database.
    std::optional<std::string> copy;
    const APIRET code = WithDatabase(Missing::Skip, [&](Database& db) { copy = db.Bytes(); });
    if (code) return code;
    return ReturnCodeOf(copy ? ReplaceWholeFile(path, *copy) : ENOENT);
}

APIRET QueryAttribute(std::string_view path, std::string_view name, std::string* value) {
    value->clear();
    return WithFile(path, Missing::Skip,
                    [&](Database& db, const Key& key) { *value = ValueIn(db, key, name); });
}

APIRET SetAttribute(std::string_view path, std::string_view name, std::string_view value) {
    if (name.empty() || name.size() > kMaxName || value.size() > kLongestAttribute)
        return ERROR_INVALID_PARAMETER;
    const std::span bytes(reinterpret_cast<const uint8_t*>(value.data()), value.size());
    return WithFile(path, value.empty() ? Missing::Skip : Missing::Make, [&](Database& db, const Key& key) {
        if (value.empty())
            db.Run("DELETE FROM attribute WHERE folder = ? AND file = ? AND name = ?", key.folder, key.file,
                   name);
        else
            db.Run("REPLACE INTO attribute (folder, file, name, value) VALUES (?, ?, ?, ?)", key.folder,
                   key.file, name, bytes);
    });
}

std::string KeptAttributeData(std::string_view path, std::string_view name) {
    std::string value;
    if (const std::optional<std::string> host = HostPath(path)) {
        const Key key(*host);
        WithDatabase(Missing::Skip, [&](Database& db) { value = ValueIn(db, key, name); });
    }
    return DataOf(value);
}

std::string AttributeData(std::string_view path, std::string_view name) {
    std::string value;
    return QueryAttribute(path, name, &value) ? "" : DataOf(value);
}

APIRET SetAttributeData(std::string_view path, std::string_view name, uint16_t type, std::string_view data) {
    std::string value = Bytes(type, 2) + Bytes(data.size(), 2);
    return SetAttribute(path, name, data.empty() ? std::string() : value.append(data));
}

std::set<std::string> NamesWithAttributes(std::string_view folder) {
    std::set<std::string> names;
    const std::string key = FolderKey(folder);
    WithDatabase(Missing::Skip, [&](Database& db) {
        Statement rows = db.Query("SELECT DISTINCT file FROM attribute WHERE folder = ?", key);
        while (rows.Next()) names.insert(DriveName(rows.Text(0)));
    });
    return names;
}

std::map<std::string, std::string> AttributeDataInFolder(std::string_view folder, std::string_view name) {
    std::map<std::string, std::string> data;
    const std::string key = FolderKey(folder);
    WithDatabase(Missing::Skip, [&](Database& db) {
        Statement rows =
            db.Query("SELECT file, value FROM attribute WHERE folder = ? AND name = ?", key, name);
        while (rows.Next()) data[DriveName(rows.Text(0))] = DataOf(rows.Text(1));
    });
    return data;
}

std::vector<std::string> FilesWithAttribute(std::string_view folder, std::string_view name) {
    std::vector<std::string> paths;
    const std::string key = FolderKey(folder);
    if (key.empty()) return paths; // the query would find the files of all host paths
    WithDatabase(Missing::Skip, [&](Database& db) {
        Statement rows =
            db.Query("SELECT folder, file FROM attribute WHERE " + kInside + " AND name = ?2", key, name);
        while (rows.Next())
            paths.push_back(DrivePath(JoinHostPath(HostPathOfMovable(rows.Text(0)), rows.Text(1))));
    });
    return paths;
}

APIRET CopyAttributes(const std::string& from, const std::string& to) {
    const Key source(from), target(to);
    return WithDatabase(Missing::Skip, [&](Database& db) {
        Transaction change(db);
        Copy(db, source, target);
        change.Commit();
    });
}

APIRET MoveAttributes(const std::string& from, const std::string& to) {
    const Key source(from), target(to);
    return WithDatabase(Missing::Skip, [&](Database& db) {
        Transaction change(db);
        Copy(db, source, target);
        Drop(db, source);
        change.Commit();
    });
}

bool HasAttributes(const std::string& hostPath) {
    const Key key(hostPath);
    bool hasAny = false;
    const APIRET code = WithDatabase(Missing::Skip, [&](Database& db) {
        hasAny = db.Has("SELECT 1 FROM attribute WHERE (folder = ?2 AND file = ?3) OR " + kInside, key.path,
                        key.folder, key.file);
    });
    return hasAny || code == ERROR_DISK_FULL || code == ERROR_SHARING_VIOLATION;
}

APIRET DropAttributes(const std::string& hostPath) {
    const Key key(hostPath);
    return WithDatabase(Missing::Skip, [&](Database& db) {
        // Use a transaction, because a process that is killed could otherwise leave a part of the attributes.
        // This part would later be taken for all attributes of the file.
        Transaction change(db);
        Drop(db, key);
        change.Commit();
    });
}

} // namespace platform
