// The table of attributes. A file is its folder, with all links resolved, and its name there.
#include "platform/attributes/attributes.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/database/database.h"

#include <filesystem>
#include <mutex>
#include <unistd.h>

namespace platform {

namespace {

namespace fs = std::filesystem;

constexpr size_t kMaxName = 255, kTypeAndLength = 4;
constexpr char kTable[] = R"(
    CREATE TABLE IF NOT EXISTS attribute (folder TEXT, file TEXT, name TEXT COLLATE NOCASE, value,
                                          PRIMARY KEY (folder, file, name)) WITHOUT ROWID)";
// The folder ?1 and those inside it; "0" is the character after the slash.
const std::string kInside = "(folder = ?1 OR (folder >= ?1 || '/' AND folder < ?1 || '0'))";

struct Key {
    explicit Key(const fs::path& hostPath) : file(hostPath.filename()) {
        std::error_code error;
        folder = fs::weakly_canonical(hostPath.parent_path(), error);
    }
    std::string Path() const { return JoinHostPath(folder, file); }
    std::string folder, file;
};

enum class Missing { Skip, Make };

// Runs `work` on the database. Only a new value makes one where there is none.
template <class Work> APIRET WithDatabase(Missing missing, Work work) {
    static std::mutex mutex;
    static std::unique_ptr<Database> database;
    static std::string opened;
    std::lock_guard lock(mutex);
    const std::string path = HostPath(AttributeFiles()[0]).value_or("");
    try {
        if (path != opened) {
            if (missing == Missing::Skip && access(path.c_str(), F_OK) != 0) return NO_ERROR;
            auto fresh = std::make_unique<Database>(path);
            fresh->Execute(kTable);
            database = std::move(fresh);
            opened = path;
        }
        work(*database);
        return NO_ERROR;
    } catch (const DatabaseError& error) {
        return error.isDiskFull ? ERROR_DISK_FULL : ERROR_GEN_FAILURE;
    }
}

template <class Work> APIRET WithFile(std::string_view path, Missing missing, Work work) {
    const std::optional<std::string> host = HostPath(path);
    if (!host || access(host->c_str(), F_OK) != 0) return ERROR_FILE_NOT_FOUND;
    return WithDatabase(missing, [&](Database& db) { work(db, Key(*host)); });
}

std::string DataOf(const std::string& value) {
    return value.size() < kTypeAndLength
               ? ""
               : value.substr(kTypeAndLength, uint8_t(value[2]) | uint8_t(value[3]) << 8);
}

void Drop(Database& db, const Key& key) {
    db.Run("DELETE FROM attribute WHERE folder = ? AND file = ?", key.folder, key.file);
    db.Run("DELETE FROM attribute WHERE " + kInside, key.Path());
}

} // namespace

std::vector<std::string> AttributeFiles() {
    const std::string path = BootDrive() + std::string(":\\OS2\\EA.DB");
    return {path, path + "-wal", path + "-shm"};
}

APIRET QueryAttribute(std::string_view path, std::string_view name, std::string* value) {
    value->clear();
    return WithFile(path, Missing::Skip, [&](Database& db, const Key& key) {
        Statement row = db.Query("SELECT value FROM attribute WHERE folder = ? AND file = ? AND name = ?",
                                 key.folder, key.file, name);
        if (row.Next()) *value = row.Text(0);
    });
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
            db.Run("REPLACE INTO attribute VALUES (?, ?, ?, ?)", key.folder, key.file, name, bytes);
    });
}

std::string AttributeData(std::string_view path, std::string_view name) {
    std::string value;
    return QueryAttribute(path, name, &value) ? "" : DataOf(value);
}

APIRET SetAttributeData(std::string_view path, std::string_view name, uint16_t type, std::string_view data) {
    std::string value = {char(type), char(type >> 8), char(data.size()), char(data.size() >> 8)};
    return SetAttribute(path, name, data.empty() ? std::string() : value.append(data));
}

std::set<std::string> NamesWithAttributes(std::string_view folder) {
    std::set<std::string> names;
    std::error_code error;
    const std::string host = fs::canonical(HostPath(folder).value_or(""), error);
    WithDatabase(Missing::Skip, [&](Database& db) {
        Statement rows = db.Query("SELECT DISTINCT file FROM attribute WHERE folder = ?", host);
        while (rows.Next()) names.insert(DriveName(rows.Text(0)));
    });
    return names;
}

std::map<std::string, std::string> AttributeDataInFolder(std::string_view folder, std::string_view name) {
    std::map<std::string, std::string> data;
    std::error_code error;
    const std::string host = fs::canonical(HostPath(folder).value_or(""), error);
    WithDatabase(Missing::Skip, [&](Database& db) {
        Statement rows =
            db.Query("SELECT file, value FROM attribute WHERE folder = ? AND name = ?", host, name);
        while (rows.Next()) data[DriveName(rows.Text(0))] = DataOf(rows.Text(1));
    });
    return data;
}

APIRET CopyAttributes(const std::string& from, const std::string& to) {
    const Key source(from), target(to);
    return WithDatabase(Missing::Skip, [&](Database& db) {
        Transaction change(db);
        Drop(db, target);
        db.Run("INSERT INTO attribute SELECT ?, ?, name, value FROM attribute WHERE folder = ? AND file = ?",
               target.folder, target.file, source.folder, source.file);
        std::vector<std::string> folders;
        for (Statement rows =
                 db.Query("SELECT DISTINCT folder FROM attribute WHERE " + kInside, source.Path());
             rows.Next();)
            folders.push_back(rows.Text(0));
        for (const std::string& folder : folders)
            db.Run("INSERT INTO attribute SELECT ?, file, name, value FROM attribute WHERE folder = ?",
                   target.Path() + folder.substr(source.Path().size()), folder);
        change.Commit();
    });
}

APIRET DropAttributes(const std::string& hostPath) {
    return WithDatabase(Missing::Skip, [&](Database& db) { Drop(db, Key(hostPath)); });
}

} // namespace platform
