#include "platform/database/restore.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/files/whole_file.h"
#include "platform/database/database.h"

#include <algorithm>
#include <fcntl.h>
#include <set>
#include <sys/file.h>

namespace platform {

class Restoration {
public:
    explicit Restoration(const std::string& hostPath)
        : host_(hostPath), path_(DrivePath(hostPath)), copy_(ReadGoodCopy(path_, kLargestCopy)) {}

    bool IsNeeded(); // also reads what is left of the database
    void Run();

private:
    int64_t SizeOf(const char* part) const { // -1 if it is missing
        struct stat status;
        return stat((host_ + part).c_str(), &status) == 0 ? status.st_size : -1;
    }
    void Draft(const std::string& bytes) const;
    void AddReadableRows() const;

    const std::string host_, path_, draft_ = host_ + ".new";
    const std::optional<std::string> copy_;
    std::string left_;
};

namespace {

constexpr char kLog[] = "-wal", kIndex[] = "-shm", kJournal[] = "-journal";
constexpr size_t kPage = 4096;

uint32_t NumberAt(std::string_view file, size_t at) {
    uint32_t number = 0;
    for (size_t i = at; i < at + 4 && at + 4 <= file.size(); i++) number = number << 8 | uint8_t(file[i]);
    return number;
}

// Returns the numbers of the unused pages, which SQLite can fill with zeros. They are listed in trunk pages.
// A trunk page contains the number of the next trunk page, the length of its list, and the list.
std::set<size_t> FreePages(std::string_view file) {
    constexpr size_t kFirstTrunk = 32, kMostInTrunk = kPage / 4 - 2;
    std::set<size_t> free;
    for (size_t trunk = NumberAt(file, kFirstTrunk); trunk && free.insert(trunk).second;) {
        const size_t start = (trunk - 1) * kPage, count = NumberAt(file, start + 4);
        for (size_t i = 0; i < std::min(count, kMostInTrunk); i++)
            free.insert(NumberAt(file, start + 8 + 4 * i));
        trunk = NumberAt(file, start);
    }
    return free;
}

// Replaces lost pages of the database `file` by those of its backup `copy`. A page is lost if it is in use
// but contains only zeros, or if it is behind the end of the file. Returns whether any page was replaced.
// SQLite's own check would not notice the loss of a page that contained only a part of a long value.
bool PutBackLostPages(std::string* file, std::string_view copy) {
    constexpr size_t kPageCount = 28;
    const std::set<size_t> free = FreePages(*file);
    const size_t size = NumberAt(*file, kPageCount) * kPage;
    file->resize(file->size() / kPage * kPage);
    if (file->size() < (size ? size : copy.size()))
        file->resize(std::min(size ? size : copy.size(), copy.size()));
    bool hasAny = false;
    for (size_t at = 0; at < std::min(file->size(), copy.size()); at += kPage) {
        const std::string_view page = std::string_view(*file).substr(at, kPage),
                               good = copy.substr(at, kPage);
        if (page == good || page.find_first_not_of('\0') != page.npos || free.contains(at / kPage + 1))
            continue;
        file->replace(at, kPage, good);
        hasAny = true;
    }
    return hasAny;
}

// The parts of the SQL statements that copy a table. `names` lists its columns, `marks` has a question mark
// for each of them, and `backward` is the ORDER BY term for the reverse order.
struct Columns {
    Columns(Database& db, const std::string& table) {
        try {
            db.Query("SELECT rowid FROM " + table);
            names = "rowid", marks = "?", backward = "rowid DESC";
        } catch (const DatabaseError&) { // the table has no rowid, and is stored by its key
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

// Copies the rows that `select` finds, by the statement `insert`. Returns false if not all rows can be read.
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
    // The table is damaged. Copy its rows from the beginning up to the damage, and then from the end
    // backward.
    for (const std::string& order : {std::string(), " ORDER BY " + columns.backward})
        AddRows(from, to, select + order, insert);
}

} // namespace

bool Restoration::IsNeeded() {
    struct stat status;
    if (stat(host_.c_str(), &status) != 0) return copy_.has_value();
    if (!S_ISREG(status.st_mode) || access(host_.c_str(), R_OK) != 0) return true;
    if (status.st_size == 0) return copy_.has_value();
    try {
        Database db(host_, Database::Mode::ReadOnly);
        left_ = db.Bytes();
        return left_ != copy_ && (PutBackLostPages(&left_, copy_.value_or("")) || !db.IsIntact());
    } catch (const DatabaseError& error) {
        if (error.isHalfCreated) return false;
        if (!error.isDamaged) throw;
        left_ = ReadWholeFile(path_, kLargestCopy);
        return true;
    }
}

void Restoration::Run() {
    PutBackLostPages(&left_, copy_.value_or(""));
    Draft(left_);
    if (!Database(draft_, Database::Mode::Alone).IsIntact("integrity_check")) {
        Draft(copy_.value_or(""));
        AddReadableRows();
    }
    const std::string kept = SizeOf("") >= 0 ? SetAsideFile(path_) : "";
    if (SizeOf("") >= 0) throw DatabaseError(path_ + " is damaged, and cannot be renamed.");
    const std::string keptOnHost = kept.empty() ? host_ + ".damaged" : HostPath(kept).value_or("");
    for (const char* part : {kLog, kIndex, kJournal})
        if (rename((host_ + part).c_str(), (keptOnHost + part).c_str()) != 0) unlink((host_ + part).c_str());
    if (rename(draft_.c_str(), host_.c_str()) != 0) throw DatabaseError(path_ + " cannot be restored.");
    NoteDamage({path_, kept, copy_.has_value()});
}

void Restoration::Draft(const std::string& bytes) const {
    for (const char* part : {kLog, kIndex, kJournal}) unlink((draft_ + part).c_str());
    if (ReplaceWholeFile(DrivePath(draft_), bytes) != 0)
        throw DatabaseError(path_ + " is damaged. To restore it, the drive needs more room.");
}

// Adds all readable rows of the damaged database to the new one. If the file of the damaged database is
// empty, it is not opened, because SQLite would delete the log that belongs to it.
void Restoration::AddReadableRows() const {
    if (SizeOf("") <= 0) return;
    try {
        Database from(host_, Database::Mode::ReadOnly), to(draft_, Database::Mode::Alone);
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
    } catch (const DatabaseError&) { // the new database keeps the data of the copy
    }
}

void RestoreIfDamaged(const std::string& hostPath) {
    if (!Restoration(hostPath).IsNeeded()) return;
    // Another process may already be restoring the database, so wait for it and check again.
    const std::string folder = hostPath.substr(0, hostPath.rfind('/') + 1);
    const Descriptor alone(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    flock(*alone, LOCK_EX);
    if (Restoration restoration(hostPath); restoration.IsNeeded()) restoration.Run();
}

} // namespace platform
