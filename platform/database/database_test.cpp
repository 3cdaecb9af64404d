// Tests databases whose files are damaged or cannot be written.
#include "platform/database/database.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/modules/late_library.h"

#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <set>
#include <sqlite3.h>
#include <unistd.h>

using namespace platform;
namespace fs = std::filesystem;

namespace {

// Damages SQLite databases in a temporary folder, opens them again and compares the rows that are
// left with those written before. The fixture maps the folder as drive C, and its helpers fill two
// tables, turn their rows into a set of texts and overwrite single pages. Opening a database is
// what restores it, so a test closes its objects or lets them go out of scope before it looks at
// the result. Failing writes are simulated by replacing system calls inside SQLite, which affects
// the whole process.
constinit LateLibrary sqlite("libsqlite3.so.0");
LATE_FUNCTION(sqlite, sqlite3_vfs_find);

constexpr size_t kPage = 4096;
// The first table has no rowid, so its rows can only be copied backward by key. The second has
// one, and its UNIQUE column adds an index with pages of its own.
constexpr char kTables[] =
    "CREATE TABLE keyed (folder, name, value, PRIMARY KEY (folder, name)) WITHOUT ROWID;"
    "CREATE TABLE job (id INTEGER PRIMARY KEY, title UNIQUE)";

class DamagedDatabase : public testing::Test {
protected:
    DamagedDatabase() {
        std::string pattern = fs::temp_directory_path() / "databaseXXXXXX";
        top = mkdtemp(pattern.data());
        // Restoration names files by drive paths, so the folder must belong to a drive.
        MapDrive('C', {top});
        file = top / "A.DB";
    }
    ~DamagedDatabase() override {
        UnmapDrive('C');
        fs::remove_all(top);
    }

    // Adds rows to both tables. Some of their values are longer than a page.
    static void Fill(Database& db, int from, int to) {
        Transaction change(db);
        for (int i = from; i < to; i++) {
            // The name alone keeps the key unique, so ranges filled into one database must not
            // overlap. Every twentieth value has 9000 bytes and needs more than two pages.
            db.Run("INSERT INTO keyed VALUES (?, ?, ?)", i % 7, i,
                   std::string(i % 20 ? 50 : 9000, char('a' + i % 26)));
            db.Run("INSERT INTO job VALUES (?, ?)", i, "job " + std::to_string(i));
        }
        change.Commit();
    }
    using Rows = std::set<std::string>;
    // Each row becomes one distinct text, so filling n numbers adds 2n texts.
    static Rows All(Database& db) {
        Rows rows;
        for (const char* sql : {"SELECT folder || ' ' || name || ' ' || value FROM keyed",
                                "SELECT id || ' ' || title FROM job"})
            for (Statement row = db.Query(sql); row.Next();) rows.insert(row.Text(0));
        return rows;
    }
    Rows Reopened() const {
        Database db(file);
        return All(db);
    }
    std::string Bytes(const fs::path& path) const {
        std::ifstream in(path, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    }
    // Counts pages from 0, while SQLite counts from 1. The default mode of fstream keeps the rest
    // of the file.
    void ZeroPage(size_t page) const {
        std::fstream(file).seekp(std::streamoff(page * kPage)) << std::string(kPage, '\0') << std::flush;
    }

    fs::path top, file;
};

TEST_F(DamagedDatabase, ComesBackWhole) {
    Rows all;
    {
        Database db(file);
        db.Execute(kTables);
        Fill(db, 0, 100);
        all = All(db);
        db.KeepCopy();
    }
    std::vector<std::function<void()>> damages = {
        [&] { fs::resize_file(file, 0); },
        [&] { fs::resize_file(file, fs::file_size(file) / 2); },
        [&] { fs::remove(file); },
        [&] { fs::remove(file), fs::create_directory(file); },
        [&] { fs::permissions(file, fs::perms::none); }, // has no effect on the superuser
    };
    // The size is read here, before any damage is done. Each function keeps its own copy of the
    // page number.
    for (size_t page = 0; page < fs::file_size(file) / kPage; page++)
        damages.push_back([=, this] { ZeroPage(page); });
    ASSERT_GT(damages.size(), 20u);
    for (size_t i = 0; i < damages.size(); i++) {
        damages[i]();
        // Read this before reopening, which moves the damaged file away.
        const std::string damaged = fs::is_regular_file(file) ? Bytes(file) : "";
        EXPECT_TRUE(Reopened() == all) << i;
        // The second opening must find nothing to restore, so both together may report only one
        // damage.
        EXPECT_TRUE(Reopened() == all) << i;
        const std::vector<Damage> news = TakeNewsOfDamage();
        // The superuser can still read the file, so nothing was restored. Later rounds need the
        // normal permissions back.
        if (news.empty() && fs::status(file).permissions() == fs::perms::none) {
            fs::permissions(file, fs::perms::owner_read | fs::perms::owner_write);
            continue;
        }
        ASSERT_EQ(news.size(), 1u) << i;
        EXPECT_TRUE(news[0].restored);
        EXPECT_TRUE(damaged.empty() || Bytes(*HostPath(news[0].keptAs)) == damaged) << i;
    }
}

TEST_F(DamagedDatabase, KeepsTheRowsThatItsCopyLacks) {
    constexpr int kOld = 100, kAll = 200;
    constexpr size_t kMostInPage = 120;
    // Counts the cases in which most of the new rows are lost. This can only happen if the damaged page is
    // newer than the copy, and the top page of a table or index.
    int mostlyLost = 0;
    // The page count is known only after the first round has built a database, so it starts at 1
    // to let that round run.
    for (size_t page = 0, pages = 1; page < pages; page++) {
        // A copy left from the previous round would be restored in place of the missing file.
        for (const auto& old : fs::directory_iterator(top)) fs::remove_all(old);
        Rows old, all;
        {
            Database db(file);
            db.Execute(kTables);
            Fill(db, 0, kOld);
            old = All(db);
            db.KeepCopy();
            Fill(db, kOld, kAll);
            // The copy still has this row, so it may return if its table is damaged. The check
            // below accepts both outcomes.
            db.Run("DELETE FROM job WHERE id = 5");
            all = All(db);
        }
        pages = fs::file_size(file) / kPage;
        ZeroPage(page);
        const Rows left = Reopened();
        for (const std::string& row : old)
            EXPECT_TRUE(left.contains(row) || !all.contains(row)) << page << ": " << row.substr(0, 20);
        // There are 399 rows in all, so a case counts if fewer than 279 are left.
        mostlyLost += left.size() + kMostInPage < all.size();
    }
    EXPECT_LE(mostlyLost, 4);
}

TEST_F(DamagedDatabase, RenewsItsCopyAfterTheClockWasWrong) {
    Database(file).Execute(kTables);
    Database(file).KeepCopy();
    const fs::path copy = top / ".A.DB.good";
    const auto tomorrow = fs::file_time_type::clock::now() + std::chrono::hours(24);
    // With this date the copy seems younger than an hour until tomorrow has passed.
    fs::last_write_time(copy, tomorrow);
    // Fill needs an lvalue, which the pointer provides. The database is closed at the end of the
    // statement.
    Fill(*std::make_unique<Database>(file), 0, 10);
    Database reopened(file);
    EXPECT_LT(fs::last_write_time(copy), tomorrow);
}

TEST_F(DamagedDatabase, CanDisappearWhileItIsOpen) {
    auto db = std::make_unique<Database>(file);
    db->Execute(kTables);
    Fill(*db, 0, 50);
    const Rows all = All(*db);
    EXPECT_TRUE(db->IsCurrent());
    for (const char* part : {"", "-wal", "-shm"}) fs::remove(file.string() + part);
    EXPECT_FALSE(db->IsCurrent());
    // The open connection can still read the deleted file, so the copy must be made before it is
    // closed.
    db->KeepCopy();
    db.reset();
    EXPECT_TRUE(Reopened() == all);

    db = std::make_unique<Database>(file);
    for (const char* part : {"", "-wal", "-shm"}) fs::remove(file.string() + part);
    Database fresh(file);
    Fill(fresh, 70, 80);
    // The old connection closes after the new file has got its rows. The expected 120 texts, 100
    // restored and 20 new, show that this takes nothing from the new file.
    db.reset();
    EXPECT_EQ(Reopened().size(), all.size() + 20);
}

TEST_F(DamagedDatabase, IsCreatedAgainAfterAnInterruption) {
    // The journal begins with a fixed signature. The numbers after it say that the file had 0 pages of 4096
    // bytes before its creation was interrupted.
    const std::string start("\xD9\xD5\x05\xF9\x20\xA1\x63\xD7\0\0\0\0\0\0\0\1\0\0\0\0\0\0\2\0\0\0\x10\0", 28);
    for (const std::string& written : {start, std::string()}) { // a power failure can leave only zeros
        std::string journal = written;
        journal.resize(512);
        std::ofstream(file) << std::string(kPage, 'a');
        std::ofstream(file.string() + "-journal") << journal;
        EXPECT_NO_THROW(Database(file).Execute(kTables));
        // Reading a missing table would throw, so an empty result also shows that both tables
        // exist.
        EXPECT_TRUE(Reopened().empty());
        for (const auto& old : fs::directory_iterator(top)) fs::remove_all(old);
    }
}

// While this object exists, everything that SQLite writes fails with `error`.
class Refusal {
public:
    explicit Refusal(int error) { error_ = error, Use(Refuse); }
    ~Refusal() { Use(nullptr); }

private:
    // SQLite calls this without an object, so the error is static, and only one Refusal may exist
    // at a time.
    static ssize_t Refuse(int, const void*, size_t, off_t) { return errno = error_, -1; }
    // A null pointer brings back SQLite's own default call.
    static void Use(ssize_t (*write)(int, const void*, size_t, off_t)) {
        sqlite3_vfs* host = sqlite3_vfs_find(nullptr);
        for (const char* call : {"pwrite", "pwrite64"})
            host->xSetSystemCall(host, call, reinterpret_cast<sqlite3_syscall_ptr>(write));
    }
    static inline int error_;
};

TEST_F(DamagedDatabase, TellsWhetherThereWasNoRoom) {
    Database db(file);
    db.Execute(kTables);
    const auto findsNoRoom = [&](int error, size_t size) {
        const Refusal refusal(error);
        try {
            // Each case inserts the same id, so a row left by a failed attempt would make the next
            // one fail for another reason.
            db.Run("INSERT INTO job VALUES (1, ?)", std::string(size, 'a'));
        } catch (const DatabaseError& problem) {
            return problem.isDiskFull;
        }
        return ADD_FAILURE() << "it was written", false;
    };
    for (const size_t size : {1, 5 << 20}) { // the small text is written by the commit, the large one before
        EXPECT_TRUE(findsNoRoom(ENOSPC, size));
        EXPECT_TRUE(findsNoRoom(EDQUOT, size)) << "a quota that is used up";
        EXPECT_FALSE(findsNoRoom(EIO, size));
    }
    // The same connection must be able to write again once the refusal has ended.
    Fill(db, 0, 1);
}

} // namespace
