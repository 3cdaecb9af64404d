#include "platform/database/restore.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/files/whole_file.h"
#include "platform/database/database.h"

#include <fcntl.h>
#include <sys/file.h>

namespace platform {

class Restoration {
public:
    explicit Restoration(const std::string& hostPath)
        : host_(hostPath), path_(DrivePath(hostPath)), copy_(ReadGoodCopy(path_, kLargestCopy)) {}

    bool IsNeeded();
    void Run();

private:
    int64_t SizeOf(const char* part) const { // -1 if it is missing
        struct stat status;
        return stat((host_ + part).c_str(), &status) == 0 ? status.st_size : -1;
    }
    void AddReadableRows(const std::string& draft) const;

    const std::string host_, path_;
    const std::optional<std::string> copy_;
    bool hasLostPages_ = false; // and is the copy apart from them
};

namespace {

constexpr char kLog[] = "-wal", kIndex[] = "-shm";

// The columns of a table as an INSERT names them, and the order that is the reverse of the stored one.
struct Columns {
    Columns(Database& db, const std::string& table) {
        try {
            db.Query("SELECT rowid FROM " + table);
            names = "rowid", marks = "?", backward = "rowid DESC";
        } catch (const DatabaseError&) { // its rows are stored by its key
        }
        for (Statement column =
                 db.Query("SELECT name, pk FROM pragma_table_info(?)", table.substr(1, table.size() - 2));
             column.Next();) {
            const std::string name = '"' + column.Text(0) + '"';
            if (names != "rowid" && column.Number(1))
                backward += (backward.empty() ? "" : ", ") + name + " DESC";
            names += (names.empty() ? "" : ", ") + name;
            marks += marks.empty() ? "?" : ", ?";
        }
    }
    std::string names, marks, backward;
};

// Returns false if not all rows can be read.
bool AddRows(Database& from, Database& to, const std::string& select, const std::string& insert) {
    try {
        for (Statement row = from.Query(select); row.Next();) {
            Statement copy = to.Query(insert);
            copy.BindRow(row);
            copy.Next();
        }
        return true;
    } catch (const DatabaseError& error) {
        if (!error.isDamaged) throw;
        return false;
    }
}

void AddTable(Database& from, Database& to, const std::string& table) {
    const Columns columns(from, table);
    const std::string select = "SELECT " + columns.names + " FROM " + table,
                      insert = "INSERT OR REPLACE INTO " + table + " (" + columns.names + ") VALUES (" +
                               columns.marks + ')';
    {
        Transaction whole(to);
        to.Run("DELETE FROM " + table);
        if (AddRows(from, to, select, insert)) return whole.Commit();
    }
    // Up to the damage from both ends.
    for (const std::string& order : {std::string(), " ORDER BY " + columns.backward})
        AddRows(from, to, select + order, insert);
}

} // namespace

// While a log has newer pages, the file alone says nothing.
bool Restoration::IsNeeded() {
    if (SizeOf("") <= 0) return copy_.has_value();
    if (access(host_.c_str(), R_OK) != 0) return true;
    if (copy_ && SizeOf(kLog) <= 0) {
        const std::string bytes = ReadWholeFile(path_, kLargestCopy);
        if (bytes == *copy_) return false;
        hasLostPages_ = HasLostPages(bytes, *copy_);
    }
    return hasLostPages_ || !Database(host_, Database::Mode::ReadOnly).IsIntact();
}

void Restoration::Run() {
    const std::string draft = host_ + ".new";
    for (const char* part : {"", kLog, kIndex}) unlink((draft + part).c_str());
    if (ReplaceWholeFile(DrivePath(draft), copy_.value_or("")) != 0)
        throw DatabaseError(path_ + " is damaged. To restore it, the drive needs more room.");
    if (!hasLostPages_ && SizeOf("") > 0)
        AddReadableRows(draft); // opening an empty file would delete its log

    const std::string kept = SizeOf("") >= 0 ? SetAsideFile(path_) : "";
    if (SizeOf("") >= 0) throw DatabaseError(path_ + " is damaged, and cannot be renamed.");
    for (const char* part : {kLog, kIndex})
        if (rename((host_ + part).c_str(),
                   (HostPath(kept.empty() ? path_ + ".damaged" : kept).value_or("") + part).c_str()) != 0)
            unlink((host_ + part).c_str());
    if (rename(draft.c_str(), host_.c_str()) != 0) throw DatabaseError(path_ + " cannot be restored.");
    NoteDamage({path_, kept, copy_.has_value()});
}

void Restoration::AddReadableRows(const std::string& draft) const {
    try {
        Database from(host_, Database::Mode::ReadOnly), to(draft, Database::Mode::Alone);
        Transaction change(to);
        std::vector<std::string> tables;
        for (Statement row = from.Query("SELECT name, sql, type FROM sqlite_schema WHERE sql IS NOT NULL"
                                        " AND name NOT LIKE 'sqlite_%' ORDER BY type <> 'table'");
             row.Next();) {
            if (!to.Has("SELECT 1 FROM sqlite_schema WHERE name = ?", row.Text(0))) to.Run(row.Text(1));
            if (row.Text(2) == "table") tables.push_back('"' + row.Text(0) + '"');
        }
        for (const std::string& table : tables) AddTable(from, to, table);
        if (Statement version = from.Query("PRAGMA user_version"); version.Next())
            to.Run("PRAGMA user_version = " + version.Text(0));
        change.Commit();
    } catch (const DatabaseError&) { // what the copy holds remains
    }
}

void RestoreIfDamaged(const std::string& hostPath) {
    if (!Restoration(hostPath).IsNeeded()) return;
    // Another process may have noticed the damage too.
    const std::string folder = hostPath.substr(0, hostPath.rfind('/') + 1);
    const Descriptor alone(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    flock(*alone, LOCK_EX);
    if (Restoration restoration(hostPath); restoration.IsNeeded()) restoration.Run();
}

} // namespace platform
