// Tests that extended attributes follow their files, also on full drives and after a process was killed.
#include "platform/attributes/attributes.h"

#include "platform/attributes/file_operations.h"
#include "platform/attributes/file_trees.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/test_full_drive.h"
#include "platform/control/files/test_server_locks.h"
#include "platform/control/files/volumes.h"
#include "platform/control/processes/machine.h"
#include "platform/control/processes/test_process.h"
#include "platform/database/database.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <csignal>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <fstream>
#include <functional>
#include <sched.h>
#include <semaphore>
#include <sys/file.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <thread>

using namespace platform;
namespace fs = std::filesystem;

// Replaces the C library's function, so that a test can make reading a folder fail.
static bool readingFoldersFails;
extern "C" dirent* readdir(DIR* folder) {
    // Null alone also marks the end of a folder, so errno tells the caller that reading failed.
    if (readingFoldersFails) return errno = EIO, nullptr;
    // Looking up the next definition after this one finds the C library's readdir. Calling readdir
    // by name here would call this function again, without end.
    return reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"))(folder);
}

// Replaces the C library's function, so that a test can do something just before a file is locked, and files
// are locked as on a file server.
static std::function<void()> beforeLock;
extern "C" int flock(int file, int operation) noexcept {
    // The hook is cleared before it runs. Calls of flock that the hook makes, directly or in other
    // threads, therefore do not start it again, and the hook can install a new one for a later
    // call.
    if (const auto call = std::exchange(beforeLock, nullptr)) call();
    return LockAsOnServer(file, operation);
}

// Replaces two functions of the C library, so that a test can imitate a drive that is pulled out after a
// number of calls.
static int syncsUntilPulledOut = INT_MAX;
static int Sync(long function, int file) {
    // The counter is compared before it is decreased: with 0 the first call already fails, with 1
    // the first succeeds and the second fails with EIO. The system call is made directly, because
    // both functions of the C library are replaced below.
    return syncsUntilPulledOut-- > 0 ? int(syscall(function, file)) : (errno = EIO, -1);
}
// Both functions use up the same counter, so a test does not depend on which of them the code
// calls.
extern "C" int syncfs(int folder) noexcept { return Sync(SYS_syncfs, folder); }
extern "C" int fsync(int file) { return Sync(SYS_fsync, file); }

namespace {

// The path must have a host path, as the result of HostPath is not checked. An existing file is
// emptied first. The stream is destroyed at the end of the statement, so the data has been handed
// to the system when the function returns.
void Make(const char* path, size_t size = 0) { std::ofstream(*HostPath(path)) << std::string(size, 'x'); }

// "C:\A B" begins like "C:\A" but is not inside it. If attributes were selected by the beginning
// of the path alone, copying or moving A would also affect the file in "A B".
TEST(Attributes, GoWhereTheFileGoes) {
    ASSERT_EQ(DosCreateDir("C:\\A") + DosCreateDir("C:\\A\\B") + DosCreateDir("C:\\A B"), NO_ERROR);
    // With the words for type and length, the value has 60004 bytes, which is still below
    // kLongestAttribute (65535). As it consists of zeros, any step that treated it as a
    // zero-terminated text would lose it.
    const std::string large(60000, '\0');
    for (const char* path : {"C:\\A\\B\\file", "C:\\A B\\file"}) {
        Make(path);
        ASSERT_EQ(SetAttributeData(path, ".Icon", EAT_ICON, large), NO_ERROR);
    }
    // A folder cannot be copied into itself, as the copy would have to contain itself.
    EXPECT_EQ(DosCopy("C:\\A", "C:\\A\\B\\inside", 0), ERROR_ACCESS_DENIED);
    EXPECT_EQ(DosCopy("C:\\A", "C:\\Copy", 0) + DosMove("C:\\A", "C:\\Moved") +
                  DosMove("C:\\Moved", "C:\\MOVED"),
              NO_ERROR);
    // "moved" and the existing "MOVED" are the same name on a drive that ignores case, so the
    // target is occupied.
    EXPECT_EQ(DosMove("C:\\Copy", "C:\\moved"), ERROR_ACCESS_DENIED);
    // The paths and the attribute name are deliberately spelled in another case than when they
    // were stored.
    for (const char* path : {"C:\\copy\\b\\FILE", "C:\\Moved\\B\\file", "C:\\A B\\file"})
        EXPECT_TRUE(AttributeData(path, ".ICON") == large) << path;

    Make("C:\\plain");
    // The source has no attributes. The target must therefore lose its icon when it is replaced,
    // instead of keeping that of the old content.
    EXPECT_EQ(DosCopy("C:\\plain", "C:\\A B\\file", DCPY_EXISTING) + DosDelete("C:\\Copy\\B\\file"),
              NO_ERROR);
    EXPECT_EQ(SetAttribute("C:\\Copy\\B\\file", "A", "value"), ERROR_FILE_NOT_FOUND);
    // A new file with the name of a deleted one must start without attributes. They would reappear
    // here if the deletion had left them in the database.
    Make("C:\\Copy\\B\\file");
    EXPECT_EQ(AttributeData("C:\\A B\\file", ".ICON") + AttributeData("C:\\Copy\\B\\file", ".ICON"), "");
    EXPECT_EQ(DeleteTree("C:\\"), ERROR_ACCESS_DENIED);
}

TEST(Attributes, KeepTheirFileIfTheyCannotFollowItToANewName) {
    Make("C:\\budget");
    ASSERT_EQ(SetAttribute("C:\\budget", "A", "value"), NO_ERROR);
    {
        // The drive is full only within this block, so the checks below read the database under
        // normal conditions again.
        const FullDrive drive(0);
        // The attributes cannot be stored under the new name, so the whole move has to fail, and
        // the file must have its old name afterwards. Otherwise file and attributes would be
        // separated.
        EXPECT_NE(DosMove("C:\\budget", "C:\\new budget"), NO_ERROR);
    }
    std::string value;
    EXPECT_TRUE(QueryAttribute("C:\\budget", "A", &value) == NO_ERROR && value == "value");
    EXPECT_FALSE(FileExists("C:\\new budget"));
}

// The last messages of a desktop shell, or a thread that has waited for a drive, may ask for attributes while
// the process ends.
TEST(Attributes, CanBeAskedWhileTheProcessEnds) {
    const auto end = [] {
        // Static objects are destroyed in reverse order of their creation, so this one must be
        // created before the first use of attributes below. A shared_ptr runs its deleter even for
        // a null pointer, which makes it usable as a mere hook.
        static const std::shared_ptr<void> last(nullptr, [](void*) { // destroyed after the database
            std::string value;
            QueryAttribute("C:\\late", "A", &value);
            // The process is already exiting with code 0. Ending it at once with code 1 is how the
            // failure gets out.
            if (value != "value") std::_Exit(1);
        });
        Make("C:\\late");
        SetAttribute("C:\\late", "A", "value");
        std::exit(0);
    };
    // EXPECT_EXIT runs the call in a child process, so that its exit does not end the tests.
    EXPECT_EXIT(end(), testing::ExitedWithCode(0), "");
}

// An alias for a file name that the code page cannot express. Only a process that has seen the file knows
// what the alias stands for.
constexpr char kOsaka[] = "C:\\~J5V9KAH3";
// The error code becomes the exit code of the process, so 0 means that the attribute was stored.
const Role& describer = Role::Define("describer", [] { return int(SetAttribute(kOsaka, "A", "value")); });

TEST(Attributes, FollowAFileToItsNewNameAfterTheRenamingProcessWasKilled) {
    const std::string top = *HostPath("C:\\");
    std::ofstream(top + "/大阪") << "text";
    ASSERT_EQ(Role::Finish(describer.Start()).codeResult, 0u);
    // Renaming the file directly on the host leaves the attributes under the old name, like a
    // process that is killed between renaming the file and moving its attributes.
    fs::rename(top + "/大阪", top + "/City");
    EXPECT_EQ(CompleteMove(kOsaka, "C:\\City"), Outcome::Done);
    std::string value;
    QueryAttribute("C:\\City", "A", &value);
    EXPECT_EQ(value, "value");

    // After a power failure, the file can have its old name again.
    fs::rename(top + "/City", top + "/大阪");
    // The old name exists again and the new one does not, so the move counts as not done. The
    // attributes, which the call above had given to the new name, must return to the old one.
    EXPECT_EQ(CompleteMove(kOsaka, "C:\\City"), Outcome::NotDone);
    QueryAttribute(kOsaka, "A", &value);
    EXPECT_EQ(value, "value");
}

// Fills a small disk while no process has the database of attributes open, and then uses attributes. Returns
// 2 if this process may not mount a disk.
const Role& userOfFullDisk = Role::Define("user-of-full-disk", [] {
    // The small disk is mounted at the OS2 folder, because the database EA.DB is there. The files
    // themselves stay on the larger disk around it.
    const std::string top = *HostPath("C:\\"), disk = top + "/OS2";
    fs::create_directories(disk);
    // The process gets mounts of its own, and making them private keeps the new one from spreading
    // to the rest of the system. The small disk disappears when the last process that uses it
    // ends.
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("tmpfs", disk.c_str(), "tmpfs", 0, "size=1m") != 0)
        return 2;
    for (const char* name : {"/大阪", "/plain"}) std::ofstream(top + name) << "text";
    // The child process inherits the mounts, so it creates the database on the small disk. It has
    // ended before the disk is filled, so no process has the database open by then.
    EXPECT_EQ(Role::Finish(describer.Start()).codeResult, 0u);
    // Checks the return code as well as the value, because a database that cannot be read must not
    // look like a missing attribute.
    const auto isWhole = [] {
        std::string value;
        return QueryAttribute(kOsaka, "A", &value) == NO_ERROR && value == "value";
    };
    // Two megabytes do not fit on a disk of one megabyte. The stream fails on the way, which is
    // intended: it leaves no free space.
    std::ofstream(disk + "/film") << std::string(2 << 20, 'x');
    EXPECT_TRUE(isWhole());
    // This file has no attributes, so nothing needs to be stored and a full disk is no obstacle.
    EXPECT_EQ(DosMove("C:\\plain", "C:\\plain 2"), NO_ERROR);
    // This file has an attribute that would have to be stored under the new name. The move is
    // refused, so the attribute stays with the old name.
    EXPECT_EQ(DosMove(kOsaka, "C:\\Osaka"), ERROR_DISK_FULL);
    {
        // Locks the bytes that SQLite locks for reading, as if another process had the database open.
        struct flock reading = {.l_type = F_RDLCK, .l_whence = SEEK_SET, .l_start = 0x40000002, .l_len = 510};
        const Descriptor other(open((disk + "/EA.DB").c_str(), O_RDONLY | O_CLOEXEC));
        // A lock of this kind belongs to the open file and not to the process. It therefore
        // conflicts with the locks of SQLite in the same process, which an ordinary fcntl lock
        // would not do.
        EXPECT_EQ(fcntl(*other, F_OFD_SETLK, &reading), 0);
        // With the disk full and a reader present, the attributes cannot be read for the moment.
        // The move below must then be refused as well, instead of treating the file as one without
        // attributes.
        EXPECT_FALSE(isWhole());
        EXPECT_EQ(DosMove(kOsaka, "C:\\Osaka"), ERROR_DISK_FULL);
    }
    // Closing the descriptor has released the lock. The value is readable again, so the failed
    // attempts have not damaged it.
    EXPECT_TRUE(isWhole());
    // Failed expectations in this process are unknown to the test that started it. They reach it
    // as exit code 1, which differs from the 2 for a missing permission.
    return int(testing::Test::HasFailure());
});

TEST(Attributes, CanBeReadAndAreNotLostOnAFullDisk) {
    const uint32_t result = Role::Finish(userOfFullDisk.Start()).codeResult;
    if (result == 2) GTEST_SKIP() << "only root can mount a disk";
    EXPECT_EQ(result, 0u);
}

TEST(Attributes, OfFilesElsewhereAreNotFoundInAMissingFolder) {
    std::string path;
    ASSERT_EQ(MakeTemporaryFile("Z:\\tmp", "file", &path), 0);
    ASSERT_EQ(SetAttribute(path, "A", "value"), NO_ERROR);
    EXPECT_EQ(FilesWithAttribute("Z:\\tmp", "A"), std::vector{path});
    // A missing folder must give an empty result. It must not be treated like a search without a
    // folder, which would find the file on drive Z:.
    EXPECT_EQ(FilesWithAttribute("C:\\missing", "A"), std::vector<std::string>());
    EXPECT_EQ(DosDelete(path.c_str()), NO_ERROR);
}

class Moved : public testing::Test {
protected:
    // Restores the drive even if an assertion ends the test early. Later tests in this process
    // depend on the original folder of C:.
    ~Moved() override { MapDrive('C', {home}); }
    // Read when the fixture is created, before the test maps the drive to another folder.
    const std::string home = FindDrive('C')->folder;
};

// The test runs a second time with host paths in the database, as in old databases.
TEST_F(Moved, AttributesStayWithFilesWhoseDriveIsMoved) {
    const fs::path places[] = {home + "/here", home + "/there", home + "/again"};
    fs::create_directory(places[0]);
    // The drive now begins in a folder inside the original one. The test can rename that folder,
    // which also moves the database inside it.
    MapDrive('C', {places[0]});
    // The byte \x94 is outside ASCII, so the stored paths must also survive the conversion between
    // drive paths and host names.
    ASSERT_EQ(DosCreateDir("C:\\F\x94lder") + DosCreateDir("C:\\F\x94lder\\B"), NO_ERROR);
    // Each value is the path it belongs to, so a mixed-up record is noticed. The root is included
    // because its record has a different form, as the second UPDATE below shows.
    for (const char* path : {"C:\\F\x94lder", "C:\\F\x94lder\\B", "C:\\"})
        ASSERT_EQ(SetAttribute(path, "A", path), NO_ERROR);
    for (const bool isOld : {false, true}) {
        if (isOld) {
            Database db(places[1] / "OS2/EA.DB");
            const std::string top = places[1];
            // substr counts from 1, so this drops the two characters "C:" and puts the host path
            // of the drive in their place. A record with the folder "C:" alone gets exactly that
            // host path.
            db.Run("UPDATE attribute SET folder = ? || substr(folder, 3) WHERE folder LIKE 'C:%'", top);
            // The root of the drive is stored as a file named "C:". As a host path it is the file
            // "there" in the folder above, so both columns must change together.
            db.Run("UPDATE attribute SET folder = ?, file = 'there' WHERE file = 'C:'", home);
        } else {
            // The database contains drive paths in this round, so it needs no change when the
            // folder gets another name. The round with old data continues with the folder at this
            // place.
            fs::rename(places[0], places[1]);
        }
        MapDrive('C', {places[1]});
        for (const char* path : {"C:\\F\x94lder", "C:\\F\x94lder\\B", "C:\\"}) {
            std::string value;
            EXPECT_TRUE(QueryAttribute(path, "A", &value) == NO_ERROR && value == path) << path << value;
        }
        std::string value; // the query below closes the database on the other drive
        MapDrive('C', {home});
        QueryAttribute("C:\\OS2", "A", &value);
    }
}

// Gives the tests a folder on another file system. Files cannot be renamed across file systems, so
// a move has to copy them and delete the originals, and much can happen between these steps.
class OtherFileSystem : public testing::Test {
protected:
    void SetUp() override {
        struct stat here, there;
        // Different device numbers prove that there are two file systems. If the folder cannot be
        // created or both are the same, the test is skipped, as a plain rename would not exercise
        // the copying.
        if (!fs::create_directory(memory) || stat(memory.c_str(), &there) != 0 ||
            stat(HostPath("C:\\")->c_str(), &here) != 0 || here.st_dev == there.st_dev)
            GTEST_SKIP() << "there is only one file system";
    }
    ~OtherFileSystem() override { fs::remove_all(memory); }

    // The process number keeps test runs that take place at the same time apart.
    const fs::path memory = "/dev/shm/vellixa" + std::to_string(getpid());
};

TEST_F(OtherFileSystem, KeepsDatesAndPermissions) {
    ASSERT_EQ(DosCreateDir("C:\\Old") + DosCreateDir("C:\\Old\\Inner"), NO_ERROR);
    Make("C:\\Old\\Inner\\file", 20'000'000);
    ASSERT_EQ(SetAttribute("C:\\Old\\Inner\\file", "A", "value"), NO_ERROR);
    // The first is the date of the last access and the second that of the last change. The odd
    // nanoseconds show whether a copy rounds the dates to seconds.
    const timespec dates[] = {{86400, 5}, {2 * 86400, 7}};
    const std::string moved = DrivePath(memory.string()) + "\\Moved";
    chmod(HostPath("C:\\Old\\Inner\\file")->c_str(), 0640);
    chmod(HostPath("C:\\Old\\Inner")->c_str(), 0750);
    // The dates are set after everything has been created, since a new entry changes the date of
    // the folder around it.
    for (const char* path : {"C:\\Old\\Inner\\file", "C:\\Old\\Inner", "C:\\Old"})
        utimensat(AT_FDCWD, HostPath(path)->c_str(), dates, 0);

    EXPECT_EQ(DosMove("C:\\Old", moved.c_str()), NO_ERROR);
    EXPECT_FALSE(FileExists("C:\\Old"));
    // Copying the moved folder back tests both ways across the file systems, and DosCopy as well
    // as DosMove.
    EXPECT_EQ(DosCopy(moved.c_str(), "C:\\Back", 0), NO_ERROR);
    for (const std::string& top : {moved, std::string("C:\\Back")}) {
        std::string value;
        for (const auto& [path, mode] :
             {std::pair("", 0755u), {"\\Inner", 0750u}, {"\\Inner\\file", 0640u}}) {
            struct stat status = {};
            ASSERT_EQ(stat(HostPath(top + path)->c_str(), &status), 0) << top << path;
            EXPECT_TRUE(status.st_mtim.tv_sec == dates[1].tv_sec && status.st_mtim.tv_nsec == 7) << path;
            // The permissions of the top folder are not compared, because the test has not set any
            // for it.
            EXPECT_TRUE(!*path || (status.st_mode & 0777) == mode) << path;
        }
        QueryAttribute(top + "\\Inner\\file", "A", &value);
        EXPECT_EQ(value, "value");
    }
}

TEST_F(OtherFileSystem, LeavesTheOriginalWhereItIsIfTheDriveIsPulledOut) {
    Make("C:\\Letter", 5);
    // Each round uses a target name of its own, so that whatever the first one leaves behind
    // cannot influence the second.
    for (const int syncs : {0, 1}) { // the drive is pulled out before or after the copy gets its final name
        syncsUntilPulledOut = syncs;
        const std::string moved = DrivePath(memory.string()) + "\\Letter" + std::to_string(syncs);
        // A copy that has not been confirmed to be on the disk is no reason to delete the
        // original. The move must report the failure at either point.
        EXPECT_EQ(DosMove("C:\\Letter", moved.c_str()), ERROR_NOT_READY);
        EXPECT_TRUE(FileExists("C:\\Letter"));
    }
    // The counter is shared by all tests in this process, so leaving it used up would make their
    // moves fail too.
    syncsUntilPulledOut = INT_MAX;
}

TEST_F(OtherFileSystem, GetsNoFolderInWhichSomethingIsSavedMeanwhile) {
    ASSERT_EQ(DosCreateDir("C:\\Work") + DosCreateDir("C:\\Work\\Inner"), NO_ERROR);
    // The size makes the copying take long enough for the other thread to save its file in the
    // meantime.
    Make("C:\\Work\\large", 100'000'000);
    Make("C:\\Work\\Inner\\letter", 5);
    // After the clock was set back, or in another time zone, files can have dates in the future.
    const timespec future[] = {{4'000'000'000, 0}, {4'000'000'000, 0}};
    // This date is later than that of the letter saved during the move. Comparing only with the
    // latest date in the folder would therefore miss the change.
    utimensat(AT_FDCWD, HostPath("C:\\Work\\large")->c_str(), future, 0);

    FileProgress progress;
    std::thread writer([&] {
        while (!progress.done) std::this_thread::yield();
        // Waits for the first copied bytes, so that the file is saved during the move and not
        // before it. The new version has 6 bytes instead of 5, which identifies it below.
        Make("C:\\Work\\Inner\\letter", 6);
    });
    EXPECT_EQ(MoveFiles("C:\\Work", DrivePath(memory.string()) + "\\Moved", &progress), ERROR_ACCESS_DENIED);
    writer.join();
    // The caller learns that the move stopped between copying and deleting, so this is different
    // from a move that never began.
    EXPECT_TRUE(progress.isHalfDone);
    // The newer version must survive in the original folder, whichever version has been copied.
    EXPECT_EQ(fs::file_size(*HostPath("C:\\Work\\Inner\\letter")), 6u);
    EXPECT_TRUE(FileExists("C:\\Work\\large"));
}

TEST_F(OtherFileSystem, LeavesWhatAProgramSavesInItsCurrentFolder) {
    ASSERT_EQ(DosCreateDir("C:\\Build"), NO_ERROR);
    // An open descriptor leads to the folder itself and not to its name, like the current folder
    // of a program. Renaming the folder does not keep the program from creating files in it.
    const Descriptor current(open(HostPath("C:\\Build")->c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    FileProgress progress;
    // At this moment the original already has a hidden name, so the path would no longer reach it.
    // The temporary Descriptor closes the new file at once.
    progress.onCopied = [&] { Descriptor(openat(*current, "result", O_WRONLY | O_CREAT | O_CLOEXEC, 0600)); };
    EXPECT_EQ(MoveFiles("C:\\Build", DrivePath(memory.string()) + "\\Moved", &progress), ERROR_ACCESS_DENIED);
    // The folder must have its proper name again, together with the new file that has no copy.
    EXPECT_TRUE(FileExists("C:\\Build\\result"));
}

TEST_F(OtherFileSystem, LeavesTheOriginalsIfTheirCopiesAreDeletedMeanwhile) {
    ASSERT_EQ(DosCreateDir("C:\\Mail"), NO_ERROR);
    for (int i = 0; i < 2000; i++) Make(("C:\\Mail\\" + std::to_string(i)).c_str(), 5000);
    FileProgress progress;
    std::thread colleague([&] {
        while (!progress.done) std::this_thread::yield();
        // Searches the whole target, including a copy that does not have its final name yet, and
        // deletes the first regular file found.
        for (const auto& copy : fs::recursive_directory_iterator(memory))
            if (copy.is_regular_file()) return void(fs::remove(copy));
    });
    EXPECT_EQ(MoveFiles("C:\\Mail", DrivePath(memory.string()) + "\\Moved", &progress), ERROR_ACCESS_DENIED);
    colleague.join();
    EXPECT_TRUE(progress.isHalfDone);
    // The copy is incomplete, so none of the originals may be deleted, not even those whose copies
    // are still there.
    EXPECT_EQ(std::distance(fs::directory_iterator(*HostPath("C:\\Mail")), {}), 2000);
}

// Moves a folder. After the folder was copied, a file is saved in the original. The process is killed as soon
// as the original folder has lost its name.
const Role& mover = Role::Define("mover", [] {
    FileProgress progress;
    // Making the file in this callback places it after the copying but before the originals are
    // deleted. The callback must return true, or the move would be given up.
    progress.keepsTarget = [] { return Make("C:\\Post\\saved", 5), true; };
    // SIGKILL ends the entire process, although only this thread raises it. The thread is detached
    // because nothing waits for it.
    std::thread([] {
        while (FileExists("C:\\Post")) std::this_thread::yield();
        raise(SIGKILL);
    }).detach();
    MoveFiles("C:\\Post", "C:\\Memory\\Moved", &progress);
    return 0;
});

TEST_F(OtherFileSystem, LeavesWhatWasNotCopiedWhenTheProcessIsKilled) {
    const fs::path link = *HostPath("C:\\") + "/Memory";
    // The name of the folder in memory contains the number of the test process. The link gives the
    // other process a fixed path to it.
    fs::create_directory_symlink(memory, link);
    ASSERT_EQ(DosCreateDir("C:\\Post"), NO_ERROR);
    for (int i = 0; i < 2000; i++) Make(("C:\\Post\\" + std::to_string(i)).c_str(), 5);
    Role::Finish(mover.Start());
    fs::remove(link);
    // The hidden original contains a file that was never copied. Cleaning up must therefore give
    // the folder its name back instead of deleting it.
    DeleteAbandonedDrafts();
    EXPECT_TRUE(FileExists("C:\\Post\\saved"));
}

// Moves a folder, and is killed when the original has the hidden name of a draft. The code page cannot
// express the folder's proper name, so later processes know only its alias.
constexpr char kTokyo[] = "C:\\~32JHS1EB.pdf";
const Role& copyingMover = Role::Define("copying-mover", [] {
    FileProgress progress;
    // Killing the process here leaves a finished copy and a hidden original that nobody has
    // deleted yet.
    progress.onCopied = [] { raise(SIGKILL); };
    MoveFiles(kTokyo, "C:\\Memory\\Moved", &progress);
    return 0;
});

TEST_F(OtherFileSystem, HasTheOnlyFolderIfTheProcessIsKilledBeforeItDeletesTheOriginal) {
    const fs::path link = *HostPath("C:\\") + "/Memory", tokyo = *HostPath("C:\\") + "/東京.pdf";
    fs::create_directory_symlink(memory, link);
    fs::create_directory(tokyo);
    std::ofstream(tokyo / "letter") << "text";
    // FAT stores the date of a change in steps of two seconds. 86401 seconds and 5 nanoseconds
    // thus become 86400 seconds, and the two files no longer have equal dates.
    const timespec date[] = {{86401, 5}, {86401, 5}}, dateOnFat[] = {{86400, 0}, {86400, 0}};
    utimensat(AT_FDCWD, (tokyo / "letter").c_str(), date, 0);
    Role::Finish(copyingMover.Start());
    EXPECT_FALSE(fs::exists(tokyo));
    // Also proves that the copy was complete and had its final name before the process was killed.
    ASSERT_EQ(utimensat(AT_FDCWD, (memory / "Moved/letter").c_str(), dateOnFat, 0), 0);
    // Must recognize the copy in spite of its rounded date. If it did not, the cleanup would bring
    // back the original, and there would be two folders.
    EXPECT_EQ(CompleteMove(kTokyo, "C:\\Memory\\Moved"), Outcome::Done);
    DeleteAbandonedDrafts();
    EXPECT_FALSE(fs::exists(tokyo));
    EXPECT_TRUE(fs::exists(memory / "Moved/letter"));
    // Other tests create a link of the same name, which would fail if this one remained.
    fs::remove(link);
}

TEST_F(OtherFileSystem, IsNotTakenForTheTargetOfAnInterruptedMoveIfItHasAnOlderBackup) {
    const std::string backup = DrivePath(memory.string()) + "\\Notes";
    ASSERT_EQ(DosCreateDir("C:\\Notes"), NO_ERROR);
    for (const char* file : {"C:\\Notes\\old", "C:\\Notes\\new"}) Make(file);
    ASSERT_EQ(DosCopy("C:\\Notes", backup.c_str(), 0) + DosDelete("C:\\Notes\\old"), NO_ERROR);
    // The backup contains every file that is left in the source, as it would after a move that was
    // killed while deleting. This alone must not count as a finished move, or the source would be
    // deleted.
    EXPECT_EQ(CompleteMove("C:\\Notes", backup), Outcome::NotDone);
    EXPECT_TRUE(FileExists("C:\\Notes\\new"));
}

// Works on a file system like that of a live system, where the folders of the image cannot be renamed.
// Returns 2 if this process may not mount one.
const Role& liveSystem = Role::Define("live-system", [] {
    const std::string top = *HostPath("C:\\Live") + '/';
    for (const char* folder : {"image/Work", "image/Rest", "changes", "rest", "all"})
        fs::create_directories(top + folder);
    for (const char* file : {"a", "b", "c"}) std::ofstream(top + "image/Work/" + file) << "text";
    // The folder "image" is the unchangeable lower layer, and changes go to "changes". The overlay
    // file system needs "rest" as an empty working folder on the same file system.
    const std::string layers =
        "lowerdir=" + top + "image,upperdir=" + top + "changes,workdir=" + top + "rest";
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("overlay", (top + "all").c_str(), "overlay", 0, layers.c_str()) != 0)
        return 2;

    // RemoveTree gets this as its callback. It overwrites a file that exists and adds one that was
    // not there when the deletion began, to cover both cases.
    const auto saveMeanwhile = [](const std::string& folder) {
        std::ofstream(folder + "/b") << "new text";
        std::ofstream(folder + "/b2") << "new";
        return true;
    };
    // The folder cannot be hidden by renaming it first, so saved files have to be noticed while it
    // has its usual name. RemoveTree returns a host error and not an APIRET.
    EXPECT_EQ(RemoveTree(top + "all/Work", nullptr, saveMeanwhile), EACCES);
    // "new text" has 8 bytes and "new" has 3, so the sum of 11 shows that both files have their
    // new content.
    EXPECT_EQ(fs::file_size(top + "all/Work/b") + fs::file_size(top + "all/Work/b2"), 11u);
    // Since the folder cannot be renamed, even a change of case has to be made by other means. The
    // old spelling must be gone afterwards.
    EXPECT_EQ(DosMove("C:\\Live\\all\\Work", "C:\\Live\\all\\WORK"), NO_ERROR);
    EXPECT_TRUE(fs::exists(top + "all/WORK/b") && !fs::exists(top + "all/Work"));
    // "Rest" is empty, as if a process had been killed after it had deleted all files of that folder.
    EXPECT_EQ(CompleteMove("C:\\Live\\all\\Rest", "C:\\Live\\all\\WORK"), Outcome::Done);
    EXPECT_FALSE(fs::exists(top + "all/Rest"));
    return int(testing::Test::HasFailure());
});

TEST(Files, OfALiveSystemAreKeptIfTheyAreSavedWhileTheirFolderIsBeingDeleted) {
    const uint32_t result = Role::Finish(liveSystem.Start()).codeResult;
    if (result == 2) GTEST_SKIP() << "only root can mount such a file system";
    EXPECT_EQ(result, 0u);
}

TEST_F(OtherFileSystem, TakesFilesFromAFullDisk) {
    Make("C:\\tape");
    ASSERT_EQ(SetAttribute("C:\\tape", "A", "value"), NO_ERROR);
    {
        const FullDrive drive(0); // no attribute can be stored
        // Unlike a move to a new name on the full drive, this one succeeds although the attribute
        // cannot be stored. Otherwise nothing with attributes could be moved away to make room.
        EXPECT_EQ(DosMove("C:\\tape", (DrivePath(memory.string()) + "\\tape").c_str()), NO_ERROR);
    }
    EXPECT_TRUE(fs::exists(memory / "tape"));
    EXPECT_FALSE(FileExists("C:\\tape"));
}

TEST(Files, ALinkThatIsMovedOrCopiedLeadsToTheSameFile) {
    ASSERT_EQ(DosCreateDir("C:\\Real") + DosCreateDir("C:\\Deep") + DosCreateDir("C:\\Deep\\er"), NO_ERROR);
    Make("C:\\Real\\file", 5);
    // The targets are relative to the folder of the link. Unchanged, "Real/file" would lead from
    // C:\Deep\er to Deep/er/Real/file, which does not exist. A file and a folder are tried, as
    // links to folders can be mistaken for folders.
    for (const char* target : {"Real/file", "Real"}) {
        ASSERT_EQ(symlink(target, HostPath("C:\\Link")->c_str()), 0);
        EXPECT_EQ(DosMove("C:\\Link", "C:\\Deep\\er\\Link"), NO_ERROR);
        EXPECT_EQ(DosCopy("C:\\Deep\\er\\Link", "C:\\Deep\\Copy", 0), NO_ERROR);
        for (const char* link : {"C:\\Deep\\er\\Link", "C:\\Deep\\Copy"}) {
            EXPECT_TRUE(FileExists(link)) << target;
            // Deletes the link and not what it leads to. The check after the loop confirms that
            // the file still exists.
            EXPECT_EQ(DosDelete(link), NO_ERROR);
        }
    }
    EXPECT_TRUE(FileExists("C:\\Real\\file"));
}

TEST(Files, ThatCannotBeReadAreSkippedAndNamed) {
    ASSERT_EQ(DosCreateDir("C:\\Mixed") + DosCreateDir("C:\\Mixed\\Inner"), NO_ERROR);
    const std::string inner = *HostPath("C:\\Mixed\\Inner");
    // A pipe has no content to copy, and opening it for reading could wait forever for a writer.
    ASSERT_EQ(mkfifo((inner + "/pipe").c_str(), 0600), 0);
    Make("C:\\Mixed\\Inner\\a", 10);
    Make("C:\\Mixed\\z", 20);
    FileProgress progress;
    // The copy succeeds because `progress` can name what was skipped. The files beside the pipe
    // and in the folder above must still be copied.
    EXPECT_EQ(CopyFiles("C:\\Mixed", "C:\\Most", 0, &progress), NO_ERROR);
    ASSERT_EQ(progress.troubles.size(), 1u);
    EXPECT_EQ(progress.troubles[0].hostPath, inner + "/pipe");
    EXPECT_EQ(progress.troubles[0].hostError, ENOTSUP);
    EXPECT_TRUE(FileExists("C:\\Most\\Inner\\a") && FileExists("C:\\Most\\z"));
    EXPECT_FALSE(FileExists("C:\\Most\\Inner\\pipe"));
    // Both numbers count the 10 and 20 bytes of the two files. The pipe is in neither, so the
    // progress still reaches its total.
    EXPECT_EQ(progress.done, 30u);
    EXPECT_EQ(progress.total, 30u);
    EXPECT_NE(DosCopy("C:\\Mixed", "C:\\None", 0), NO_ERROR); // DosCopy cannot report skipped files
    EXPECT_FALSE(FileExists("C:\\None"));
}

TEST(Files, ThatTheDriveCannotStoreAreSkippedAndNamed) {
    ASSERT_EQ(DosCreateDir("C:\\Film") + DosCreateDir("C:\\Film\\Inner"), NO_ERROR);
    Make("C:\\Film\\Inner\\large", 5000);
    for (const char* small : {"C:\\Film\\Inner\\a", "C:\\Film\\Inner\\z", "C:\\Film\\z"}) Make(small, 10);
    FileProgress copied;
    {
        // With this limit the file of 5000 bytes cannot be stored, while those of 10 bytes can.
        // They come before and after it in the alphabet and in the folder above, so giving up
        // early would be noticed.
        const FullDrive drive(1000);
        EXPECT_EQ(CopyFiles("C:\\Film", "C:\\Stick", 0, &copied), NO_ERROR);
    }
    ASSERT_EQ(copied.troubles.size(), 1u);
    EXPECT_EQ(copied.troubles[0].hostPath, *HostPath("C:\\Film\\Inner\\large"));
    EXPECT_EQ(copied.troubles[0].hostError, EINVAL);
    EXPECT_FALSE(FileExists("C:\\Stick\\Inner\\large"));
    for (const char* small : {"C:\\Stick\\Inner\\a", "C:\\Stick\\Inner\\z", "C:\\Stick\\z"})
        EXPECT_TRUE(FileExists(small)) << small;
}

TEST(Files, GoNowhereIfTheirTargetHasGoneMeanwhile) {
    Make("C:\\Letter", 5);
    FileProgress progress;
    // A callback that returns false means that the target is gone. Copying and moving must both
    // stop, without leaving a copy and without touching the original.
    progress.keepsTarget = [] { return false; };
    EXPECT_EQ(CopyFiles("C:\\Letter", "C:\\Hidden", 0, &progress), ERROR_NOT_READY);
    EXPECT_EQ(MoveFiles("C:\\Letter", "C:\\Hidden", &progress), ERROR_NOT_READY);
    EXPECT_TRUE(FileExists("C:\\Letter"));
    EXPECT_FALSE(FileExists("C:\\Hidden"));
}

TEST(Files, AreCopiedAlthoughAFileServerHoldsOne) {
    // Static, because a signal handler can have no captures and needs the descriptor to give up
    // the lease.
    static int held;
    ASSERT_EQ(DosCreateDir("C:\\Shared"), NO_ERROR);
    Make("C:\\Shared\\report", 5);
    held = open(HostPath("C:\\Shared\\report")->c_str(), O_RDWR | O_CLOEXEC);
    // When another open call conflicts with the lease, the kernel sends SIGIO to its holder and
    // lets the opener wait until the lease is given up. The handler must exist before the lease
    // does, since SIGIO ends a process by default.
    signal(SIGIO, [](int) { fcntl(held, F_SETLEASE, F_UNLCK); });
    ASSERT_EQ(fcntl(held, F_SETLEASE, F_WRLCK), 0);
    EXPECT_EQ(DosCopy("C:\\Shared", "C:\\Taken", 0), NO_ERROR);
    EXPECT_TRUE(FileExists("C:\\Taken\\report"));
    close(held);
    signal(SIGIO, SIG_DFL);
}

// Alternates between copying and deleting until it is killed, so a kill can hit either of them.
const Role& copier = Role::Define("copier", [] {
    for (;;) {
        DosCopy("C:\\Many", "C:\\Copy", 0);
        DeleteTree("C:\\Copy");
    }
    // Never reached, but it gives the function the return type int, like the other roles.
    return 0;
});

TEST(Files, ThatAreNamedLikeDocumentsAreNoPrograms) {
    const auto kindOf = [](const char* name) {
        const std::string host = *HostPath("C:\\") + "/" + name;
        // All the names get the same executable content, so differences in the result can come
        // only from the name.
        fs::copy_file("/bin/true", host);
        return KindOfFile(DrivePath(host));
    };
    // A dot does not make a document: versions, processor names and unknown endings are accepted.
    // So are other scripts, and a middle dot between two Japanese words.
    for (const char* name : {"tool", "TOOL.EXE", "a.b.Run", "python3.11", "tool-1.2", "Game.x86_64",
                             "menu.ps2", "libtool.so.1", "Größe – Игра™", "txt", "App.Desktop", "ПросмотрPDF",
                             "囲碁AI", "St. Größe.v2", "1.AI囲碁.run", "ゲーム\u30FBマスター"})
        EXPECT_EQ(kindOf(name), FileKind::Program) << name;
    for (const char* name : {"invoice.pdf", "Photo.JPG", "tool.exe.txt", "invoice.pdf.", "invoice.Doc.x86_64",
                             "invoice\u2024pdf", "invoice.pdf (1)", "invoice.PDF_old", "invoice.pdf~",
                             "Holiday.mts", "invoice\u0387PDF", "invoice\u30FBPDF", "invoice\u318DPDF",
                             "invoice.\u0440df", "invoice.pd\u200Bf", "fdp.\u202Eeciovni"})
        EXPECT_EQ(kindOf(name), FileKind::Data) << name;
    std::ofstream(*HostPath("C:\\") + "/script") << "#!/bin/sh\n";
    // Even with permission to execute it, a script counts as data.
    chmod(HostPath("C:\\script")->c_str(), 0755);
    EXPECT_EQ(KindOfFile("C:\\script"), FileKind::Data);
}

TEST(Files, DoNotReplacePipesOrDevices) {
    const std::string pipe = *HostPath("C:\\") + "/pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    Make("C:\\new");
    // DCPY_EXISTING allows replacing a file, but a pipe is not one. Writing to it could also wait
    // forever for a reader.
    EXPECT_EQ(DosCopy("C:\\new", "C:\\pipe", DCPY_EXISTING), ERROR_ACCESS_DENIED);
    EXPECT_TRUE(fs::is_fifo(pipe));
}

TEST(Files, LeaveNothingOfThemselvesBehindKilledProcesses) {
    ASSERT_EQ(DosCreateDir("C:\\Many"), NO_ERROR);
    for (int i = 0; i < 300; i++) Make(("C:\\Many\\" + std::to_string(i)).c_str(), 5000);
    const fs::path top = *HostPath("C:\\");
    // Counts the hidden entries in the root of the drive, beside the target, where a copy is made
    // before it gets its final name.
    const auto drafts = [&] {
        return std::count_if(fs::directory_iterator(top), {}, [](const fs::directory_entry& entry) {
            return entry.path().filename().string().starts_with(".copy");
        });
    };
    long seen = 0;
    for (int round = 0; round < 10; round++) {
        const PID process = copier.Start();
        while (!drafts()) std::this_thread::yield();
        if (round == 0) DeleteAbandonedDrafts(); // must not delete the draft of a running process
        Role::Crash(process);
        // The process may finish its draft just before it is killed, so a single round can leave
        // none. The sum of all rounds must be positive, or the test would have proved nothing.
        seen += drafts();
        DeleteAbandonedDrafts();
        EXPECT_EQ(drafts(), 0);
        const fs::path copy = top / "Copy";
        // Under its final name the folder is either missing or complete with its 300 files. A kill
        // during copying or deleting must not leave a part of it there.
        EXPECT_TRUE(!fs::exists(copy) || std::distance(fs::directory_iterator(copy), {}) == 300);
        DeleteTree("C:\\Copy");
    }
    EXPECT_GT(seen, 0);
}

TEST(Files, AreListedAsDraftsEvenIfAnotherProcessDeletesAbandonedDraftsMeanwhile) {
    const std::string target = *HostPath("C:\\") + "/new";
    const Draft first(target); // without it, the list could be empty, and would itself be deleted
    std::atomic<bool> isOver = false;
    std::thread other([&] {
        while (!isOver) DeleteAbandonedDrafts();
    });
    int unlisted = 0;
    for (int i = 0; i < 2000; i++) {
        // Each round creates and removes a draft, so its entry in the list is made while the other
        // thread is deleting abandoned ones.
        const Draft draft(target);
        const std::string name = fs::path(draft.Path()).filename(); // ".copy" and a number
        // The entry is named by the number alone: ".copy12" is listed as "12", as the first five
        // characters are cut off.
        unlisted += !fs::exists(RunFolder() + "/drafts/" + name.substr(5));
    }
    isOver = true;
    other.join();
    EXPECT_EQ(unlisted, 0);
}

// Two other processes open the entry of a draft before the draft has locked it. One deletes the entry, so the
// draft creates another. The second process locks the deleted entry only after that.
TEST(Files, StayListedAsDraftsIfADeletedEntryIsLockedLate) {
    std::binary_semaphore isOpen(0), mayLock(0);
    std::thread late;
    // Runs in this thread when the draft below is about to lock its entry. At this point the entry
    // exists but looks abandoned, as nobody holds its lock.
    beforeLock = [&] {
        // Applies to the next call of flock, which is made by the thread `late`. That thread
        // reports that it has opened the entry and then waits before locking it.
        beforeLock = [&] { isOpen.release(), mayLock.acquire(); };
        late = std::thread(DeleteAbandonedDrafts);
        // Without waiting, the call below could use up the second hook itself and would then wait
        // for a release that comes only later.
        isOpen.acquire();
        DeleteAbandonedDrafts();
    };
    const Draft draft(*HostPath("C:\\") + "/new");
    // The draft now has its second entry, so the late thread may lock the first one, which is
    // already deleted. It must not delete the new entry of the same draft.
    mayLock.release();
    late.join();
    EXPECT_EQ(ListFolder(RunFolder() + "/drafts").size(), 1u);
}

TEST(Files, LeaveNothingHiddenWhenTheFolderAroundIsRenamedMeanwhile) {
    ASSERT_EQ(DosCreateDir("C:\\Source") + DosCreateDir("C:\\Around"), NO_ERROR);
    for (int i = 0; i < 2000; i++) Make(("C:\\Source\\" + std::to_string(i)).c_str(), 5000);
    const fs::path around = *HostPath("C:\\Around"), renamed = around.string() + " 2";
    // Runs `work` while another thread renames the folder around its target, then restores the
    // name so that the next step can use the same paths. Returns the code of `work`.
    const auto renameDuring = [&](const auto& work) {
        FileProgress progress;
        std::thread user([&] {
            while (!progress.done) std::this_thread::yield();
            fs::rename(around, renamed);
        });
        const APIRET code = work(&progress);
        user.join();
        EXPECT_TRUE(progress.troubles.empty()); // the files themselves could be copied
        // Paths kept from before the renaming no longer lead to the draft. It must be removed all
        // the same, or it would stay hidden in the renamed folder.
        EXPECT_TRUE(fs::is_empty(renamed));
        fs::rename(renamed, around);
        return code;
    };
    const auto copy = [](FileProgress* progress) {
        return CopyFiles("C:\\Source", "C:\\Around\\Copy", 0, progress);
    };
    EXPECT_NE(renameDuring(copy), NO_ERROR);
    // Repeats the copy undisturbed, which provides the folder for the deletion below and shows
    // that the failed attempt left nothing in the way.
    EXPECT_EQ(copy(nullptr), NO_ERROR);
    EXPECT_EQ(renameDuring([](FileProgress* progress) { return DeleteTree("C:\\Around\\Copy", progress); }),
              NO_ERROR);
}

// Makes a folder of 5000 files and deletes it. Meanwhile, another folder gets the same name, and then the
// deletion is canceled.
void CancelDeletion(const std::string& path) {
    ASSERT_EQ(DosCreateDir(path.c_str()), NO_ERROR);
    const std::string folder = *HostPath(path);
    for (int i = 0; i < 5000; i++) std::ofstream(folder + '/' + std::to_string(i));
    FileProgress progress;
    std::thread colleague([&] {
        while (!progress.done) std::this_thread::yield();
        // The deletion has hidden the old folder by now, so its name is free. The cancellation
        // comes last, so that the remaining files find the name occupied.
        fs::create_directory(folder);
        std::ofstream(folder + "/new").close();
        progress.isCanceled = true;
    });
    EXPECT_NE(DeleteTree(path, &progress), NO_ERROR);
    colleague.join();
    EXPECT_TRUE(FileExists(path + "\\new"));
}

TEST(Files, OfACanceledDeletionStayBesideANewFolderOfTheSameName) {
    CancelDeletion("C:\\Letters");
    // The remaining files come back beside the new folder, under its name with a number. They must
    // not be mixed with the files of the new one.
    EXPECT_TRUE(FileExists("C:\\Letters 2\\999"));
}

// The name is so long that the host accepts no number behind it.
TEST(Files, OfACanceledDeletionReturnAsSoonAsTheirFolderCanGetItsNameBack) {
    // A host name can have at most 255 bytes. The 254 letters fit, but " 2" behind them would make
    // 256.
    const std::string path = "C:\\" + std::string(254, 'x');
    CancelDeletion(path);
    // The name is still occupied, so this call can neither return the files nor may it delete
    // them.
    DeleteAbandonedDrafts();
    ASSERT_EQ(DosDelete((path + "\\new").c_str()) + DosDeleteDir(path.c_str()), NO_ERROR);
    // Now that the new folder is gone, the same call gives the old one its name back.
    DeleteAbandonedDrafts();
    EXPECT_TRUE(FileExists(path + "\\999"));
}

TEST(Files, ThatGetTheNameOfADeletedFolderKeepTheirAttributes) {
    ASSERT_EQ(DosCreateDir("C:\\Plan") + DosCreateDir("C:\\Plan 2"), NO_ERROR);
    ASSERT_EQ(SetAttribute("C:\\Plan 2", "A", "value"), NO_ERROR);
    for (int i = 0; i < 5000; i++) std::ofstream(*HostPath("C:\\Plan") + '/' + std::to_string(i));
    FileProgress progress;
    std::thread user([&] {
        while (!progress.done) std::this_thread::yield();
        // The deletion has already freed the name, so another folder can take it. If the
        // attributes were removed by name at the end of the deletion, those of this folder would
        // be lost.
        EXPECT_EQ(DosMove("C:\\Plan 2", "C:\\Plan"), NO_ERROR);
    });
    EXPECT_EQ(DeleteTree("C:\\Plan", &progress), NO_ERROR);
    user.join();
    std::string value;
    QueryAttribute("C:\\Plan", "A", &value);
    EXPECT_EQ(value, "value");
}

TEST(Files, ThatAreCopiedIntoAFolderOfAGroupBelongToTheGroup) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make folders of a group that it is not in";
    constexpr gid_t kTeam = 60003;
    ASSERT_EQ(DosCreateDir("C:\\Team") + DosCreateDir("C:\\Own") + DosCreateDir("C:\\Own\\Inner"), NO_ERROR);
    Make("C:\\Own\\Inner\\file");
    chmod(HostPath("C:\\Own\\Inner\\file")->c_str(), 0660);
    const std::string team = *HostPath("C:\\Team");
    ASSERT_EQ(chown(team.c_str(), uid_t(-1), kTeam), 0);
    // The leading 2 sets the bit that gives new entries the group of the folder. New folders
    // inherit the bit itself as well.
    chmod(team.c_str(), 02775);
    EXPECT_EQ(DosCopy("C:\\Own", "C:\\Team\\Copy", 0), NO_ERROR);
    // The folder has the inherited bit in addition to its permissions, whereas the file has just
    // those of the original. Keeping the group of the source would shut out the rest of the team.
    for (const auto& [name, mode] : {std::pair("/Copy/Inner", 02755u), {"/Copy/Inner/file", 0660u}}) {
        struct stat status = {};
        EXPECT_EQ(stat((team + name).c_str(), &status), 0);
        EXPECT_EQ(status.st_gid, kTeam) << name;
        EXPECT_EQ(status.st_mode & 07777, mode) << name;
    }
}

TEST(Files, OfOtherPeopleKeepTheirFolderWhole) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of other users";
    constexpr uid_t kAnna = 60001, kBert = 60002;
    ASSERT_EQ(DosCreateDir("C:\\Inbox"), NO_ERROR);
    Make("C:\\Inbox\\letter");
    const std::string inbox = *HostPath("C:\\Inbox");
    ASSERT_EQ(chown((inbox + "/letter").c_str(), kAnna, 0), 0);
    chmod(inbox.c_str(), 01777); // each user can delete only his own files
    const auto canDelete = [&](uid_t user) {
        // Opened while the process is still root. Through the descriptor, the check can reach the
        // folder without passing the folders above it.
        const Descriptor folder(open(inbox.c_str(), O_PATH | O_CLOEXEC)); // the users cannot enter its parent
        EXPECT_TRUE(folder && seteuid(user) == 0);
        // The "/." at the end leads through the link in /proc to the folder itself.
        const int error = CheckRemovable("/proc/self/fd/" + std::to_string(*folder) + "/.");
        // Returning to root comes first in the expression, so it happens whatever the check has
        // found.
        return seteuid(0) == 0 && !error;
    };
    EXPECT_TRUE(canDelete(kAnna));
    // Bert may write to the folder but cannot delete Anna's letter in it. The check must find this
    // out beforehand, before a deletion has removed a part of the folder.
    EXPECT_FALSE(canDelete(kBert));
}

TEST(Files, AreNotCopiedIntoAFolderThatTheUserCannotChange) {
    // Root may write everywhere, so under root the test takes on the rights of an ordinary user
    // for the copy.
    const uid_t user = geteuid(), other = user ? user : 60001;
    const std::string data = FindDrive('C')->folder; // this folder must belong to the user
    ASSERT_EQ(chown(data.c_str(), other, gid_t(-1)) + seteuid(other), 0);
    // The target is in the root folder of the host, which ordinary users cannot change. The result
    // is examined only after the rights have been restored.
    const APIRET code = DosCopy(DrivePath("/etc/passwd").c_str(), DrivePath("/copy").c_str(), 0);
    ASSERT_EQ(seteuid(user) + chown(data.c_str(), user, gid_t(-1)), 0);
    EXPECT_EQ(code, ERROR_ACCESS_DENIED);
}

// Checks drives that are configured in MACHINE.CFG. Running processes do not notice a change of this file.
const Role& diskette = Role::Define("diskette", [] {
    // Drives are numbered from 1 for A:, while the map of drives has bit 0 for A:.
    constexpr uint32_t kA = 1, kB = 2, kD = 4;
    uint32_t map = 0;
    FSALLOCATE space = {};
    std::string label;
    bool removable = false;
    DosQueryCurrentDisk(nullptr, &map);
    // The four lowest bits stand for A: to D:, and bit 25 for Z:. Drive B: is included although
    // its folder is missing.
    EXPECT_EQ(map, 0x200000Fu);
    // B: is configured but its folder does not exist, like a drive without a diskette. Number 5,
    // E:, is not configured at all and gives a different error.
    EXPECT_EQ(DosQueryFSInfo(kB, &space), ERROR_NOT_READY);
    EXPECT_EQ(DosQueryFSInfo(5, &space), ERROR_INVALID_DRIVE);
    EXPECT_TRUE(DosQueryRemovable(kA, &removable) == NO_ERROR && removable);

    Make("C:\\big", 600);
    // The size of the drive is 1536 bytes, and the results fit units of 512. The 600 bytes occupy
    // two units, so one remains.
    EXPECT_EQ(DosCopy("C:\\big", "A:\\one", 0), NO_ERROR);
    EXPECT_EQ(symlink("big", HostPath("C:\\alias")->c_str()), 0);
    // A second copy would need two units again. The link must be counted by the size of the file
    // it leads to, not by its own few bytes.
    for (const char* source : {"C:\\big", "C:\\alias"})
        EXPECT_EQ(DosCopy(source, "A:\\two", 0), ERROR_DISK_FULL);
    // The space of the replaced file has to count as free, or this copy would not fit either.
    EXPECT_EQ(DosCopy("C:\\big", "A:\\one", DCPY_EXISTING), NO_ERROR);
    FileHandle file = 0;
    size_t done = 0;
    const std::string bytes(300, 'x');
    EXPECT_EQ(OpenFile("A:\\three", Access::Create, &file), 0);
    EXPECT_EQ(WriteFile(file, bytes.data(), 300, &done), 0);
    // The first 300 bytes took the last unit. With 600 bytes the file would need another one. Even
    // the folder below needs space of its own.
    EXPECT_EQ(WriteFile(file, bytes.data(), 300, &done), ENOSPC);
    EXPECT_EQ(DosCreateDir("A:\\four"), ERROR_DISK_FULL);
    EXPECT_TRUE(DosQueryVolumeLabel(kA, &label) == NO_ERROR && label == "MY DISK");
    // The label has 12 characters, one more than a FAT label can have.
    EXPECT_EQ(DosSetVolumeLabel(kA, "TWELVE SIGNS"), ERROR_LABEL_TOO_LONG);
    EXPECT_EQ(DosSetVolumeLabel(kA, "FIRST"), NO_ERROR);

    // Changes the diskette in drive A: by renaming folders.
    const auto change = [](const char* out, const char* in) {
        EXPECT_EQ(DosMove("C:\\disk one", out), NO_ERROR);
        EXPECT_EQ(DosMove(in, "C:\\disk one"), NO_ERROR);
    };
    change("C:\\first", "C:\\blank");
    EXPECT_EQ(DosQueryVolumeLabel(kA, &label), ERROR_NOT_DOS_DISK);
    EXPECT_EQ(DosCreateDir("A:\\OS2"), ERROR_NOT_DOS_DISK);
    EXPECT_EQ(FormatVolume('A', "FAT", "SECOND"), NO_ERROR);
    EXPECT_TRUE(DosQueryFSInfo(kA, &space) == NO_ERROR && space.cUnit == space.cUnitAvail);
    // The three factors multiply to the size that the file .volume of this diskette states, not to
    // the one for the drive in MACHINE.CFG.
    EXPECT_EQ(space.cUnit * space.cSectorUnit * space.cbSector, 1457664u);
    FSQBUFFER attached;
    EXPECT_TRUE(DosQueryFSAttach("A:", &attached) == NO_ERROR && attached.szFSDName == "FAT");
    change("C:\\blank", "C:\\first");
    // The label is stored with the diskette, so the first one still has it after the exchange.
    EXPECT_TRUE(DosQueryVolumeLabel(kA, &label) == NO_ERROR && label == "FIRST");
    // The path without a drive letter is looked up on the new default drive.
    EXPECT_TRUE(DosSetDefaultDisk(kA) == NO_ERROR && FileExists("one"));

    std::ofstream(*HostPath("A:\\.volume"), std::ios::app) << "protected\n";
    EXPECT_EQ(DosDelete("A:\\one"), ERROR_WRITE_PROTECT);
    EXPECT_EQ(FormatVolume('A', "FAT", ""), ERROR_WRITE_PROTECT);
    for (bool fails : {false, true}) {
        // In the second round the folders cannot be read. A folder whose content is unknown must
        // be refused like one with files, not taken for an empty one.
        readingFoldersFails = fails;
        for (char usersOwn : {'C', 'D'}) EXPECT_EQ(FormatVolume(usersOwn, "FAT", ""), ERROR_ACCESS_DENIED);
    }
    // The replaced function serves the entire process, so reading folders must work again for what
    // follows.
    readingFoldersFails = false;
    EXPECT_EQ(DosQueryFSInfo(kD, &space), NO_ERROR);
    return int(testing::Test::HasFailure());
});

TEST(Drives, AreConfiguredFillUpAndHaveMediaThatChange) {
    for (const char* folder : {"C:\\disk one", "C:\\blank", "C:\\papers"})
        ASSERT_EQ(DosCreateDir(folder), NO_ERROR);
    // Describes a diskette without a format. It stays unusable until FormatVolume is called, and
    // its size is the one that is checked after that.
    std::ofstream(*HostPath("C:\\blank\\.volume")) << "size 1457664\nunformatted\n";
    std::ofstream(*HostPath("C:\\papers\\mine")) << "mine";
    // The file must be complete before the process starts. The folder "gone" is deliberately not
    // created.
    std::ofstream(*HostPath("C:\\MACHINE.CFG"))
        << "drive A disk one\nA size 1536\nA label MY DISK\nA removable\ndrive B gone\ndrive D papers\n";
    EXPECT_EQ(Role::Finish(diskette.Start()).codeResult, 0u);
}

} // namespace
