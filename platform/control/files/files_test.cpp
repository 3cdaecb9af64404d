/*
 * Checks the file functions on a real folder of the host. The fixture maps drive X: to a new
 * temporary folder, so a test can use drive paths such as X:\a for the tested functions and reach
 * the same files through `top_` with plain host calls. Its helpers open, write and read through
 * the tested functions too, so a failure there shows up in many tests. The drive, the clock, the
 * handler of SIGIO and TMPDIR belong to the whole process, so whoever changes one must put it
 * back.
 */
#include "platform/control/files/files.h"

#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/test_full_drive.h"
#include "platform/control/files/whole_file.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

using namespace platform;
namespace fs = std::filesystem;

namespace {

class Files : public testing::Test {
protected:
    // mkdtemp replaces the six X in the buffer itself, so `pattern` must be a string that can be
    // changed.
    Files() {
        std::string pattern = fs::temp_directory_path() / "filesXXXXXX";
        top_ = mkdtemp(pattern.data());
        MapDrive('X', {top_});
    }
    ~Files() override {
        UnmapDrive('X');
        fs::remove_all(top_);
    }

    // If opening fails, the test goes on with handle 0. That is descriptor -1, so later calls fail
    // with EBADF and touch no other file.
    FileHandle Open(std::string_view path, Access access) {
        FileHandle file = 0;
        EXPECT_EQ(OpenFile(path, access, &file), 0) << path;
        return file;
    }
    void Put(std::string_view path, std::string_view text) {
        FileHandle file = Open(path, Access::Create);
        size_t done = 0;
        // Access::Create keeps existing contents, so they must be cut off first. Otherwise "new"
        // written over "longer" would leave "newger".
        EXPECT_EQ(SetFileLength(file, 0), 0);
        EXPECT_EQ(WriteFile(file, text.data(), text.size(), &done), 0);
        EXPECT_EQ(done, text.size());
        EXPECT_EQ(CloseFile(file), 0);
    }
    // Returns at most the first 100 bytes of a file. The handle must be closed, or each call would
    // leak a descriptor.
    std::string Get(std::string_view path) {
        FileHandle file = Open(path, Access::Read);
        char text[100];
        size_t done = 0;
        EXPECT_EQ(ReadFile(file, text, sizeof text, &done), 0);
        CloseFile(file);
        return std::string(text, done);
    }
    mode_t Mode(const fs::path& name) {
        struct stat status = {};
        EXPECT_EQ(stat((top_ / name).c_str(), &status), 0) << name;
        return status.st_mode & 0777;
    }

    fs::path top_;
};

// Another user can create a symbolic link in a shared folder such as /tmp, so that this user's programs
// overwrite a wrong file.
TEST_F(Files, AreNeverWrittenThroughLinksOfOtherUsers) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of another user";
    constexpr uid_t kStranger = 65534;
    const fs::path shared = top_ / "shared", own = top_ / "own";
    for (const fs::path& folder : {shared, own, shared / "theirs"}) fs::create_directory(folder);
    // With the sticky bit, as in /tmp, everybody may create files here, but only remove or rename
    // their own.
    chmod(shared.c_str(), 01777);
    Put("X:\\own\\file", "mine");
    // lchown changes the link itself. chown would follow it and give away the target.
    const auto give = [&](const fs::path& file) { ASSERT_EQ(lchown(file.c_str(), kStranger, kStranger), 0); };
    for (const auto& [link, target] : {std::pair(shared / "link", own / "file"),
                                       {shared / "dangling", own / "new"},
                                       {shared / "folder", own},
                                       {shared / "theirs" / "link", own / "file"}}) {
        fs::create_symlink(target, link);
        give(link);
    }
    // This link belongs to the current user but leads to a link of the stranger, so it is not
    // enough to check the first link of a chain.
    fs::create_symlink(shared / "link", own / "detour");
    // This is a regular file and no link. A stranger who planted it could read what is written
    // into it.
    std::ofstream(shared / "waiting") << "to be read";
    give(shared / "waiting");
    give(shared / "theirs");
    for (const std::string path :
         {"shared\\link", "shared\\dangling", "shared\\folder\\file", "shared\\folder\\new",
          "shared\\theirs\\link", "own\\detour", "shared\\waiting"})
        for (const auto write : {AppendToFile, ReplaceWholeFile})
            EXPECT_EQ(write("X:\\" + path, "theirs"), EACCES) << path;
    // Here the foreign link is a folder in the middle of the path, not its last part.
    EXPECT_EQ(RenameFile("X:\\own\\file", "X:\\shared\\folder\\renamed"), EACCES);
    std::ofstream(own / "source") << "theirs";
    EXPECT_EQ(CopyHostFile(own / "source", shared / "folder" / "file"), EACCES);
    EXPECT_EQ(Get("X:\\own\\file"), "mine");
    EXPECT_FALSE(fs::exists(own / "new"));

    // A link of the current user is followed even in the shared folder, and remains a link when
    // the file behind it is replaced.
    fs::create_symlink("../own/file", shared / "mine");
    EXPECT_EQ(ReplaceWholeFile("X:\\shared\\mine", "new"), 0);
    EXPECT_EQ(Get("X:\\own\\file"), "new");
    EXPECT_TRUE(fs::is_symlink(shared / "mine"));

    // Links of other users are followed in a folder that a group shares, and in a folder that these users
    // own.
    const auto writes = [&](const char* text) {
        // Both paths lead to own\file. The second call replaces what the first one appended to, so
        // exactly `text` remains.
        EXPECT_EQ(AppendToFile("X:\\shared\\link", text), 0);
        EXPECT_EQ(ReplaceWholeFile("X:\\shared\\folder\\file", text), 0);
        EXPECT_EQ(Get("X:\\own\\file"), text);
    };
    chmod(shared.c_str(), 0777);
    writes("of a group");
    chmod(shared.c_str(), 01777);
    // The sticky bit is set again, but now the owner of the links also owns the folder.
    give(shared);
    writes("of the owner");
}

TEST_F(Files, ReadAndWriteAnywhere) {
    FileHandle file = Open("X:\\a.dat", Access::Create);
    // 3 GiB is more than the 2,147,483,647 that fit into 31 bits, so a position cut to 32 bits
    // anywhere would fail here. The part before it is never written and usually takes no space on
    // the disk.
    const int64_t far = int64_t(3) << 30;
    size_t done = 0;
    int64_t number = 0;
    EXPECT_EQ(SeekFile(file, far), 0);
    EXPECT_EQ(WriteFile(file, "end", 3, &done), 0);
    EXPECT_EQ(TellFile(file, &number), 0);
    EXPECT_EQ(number, far + 3);
    // Leaves only the "e" of "end". The file position stays at far + 3, now behind the end, so the
    // test must seek before it reads.
    EXPECT_EQ(SetFileLength(file, far + 1), 0);
    EXPECT_EQ(FileLength(file, &number), 0);
    EXPECT_EQ(number, far + 1);
    char text[4] = {};
    EXPECT_EQ(SeekFile(file, far), 0);
    // Asks for 3 bytes and gets 1. Reaching the end of the file is no error, and only `done` tells
    // how much was read.
    EXPECT_EQ(ReadFile(file, text, 3, &done), 0);
    EXPECT_EQ(std::string(text, done), "e");
    EXPECT_EQ(CloseFile(file), 0);

    // The name in another case finds the same file, and Access::Create does not empty it.
    file = Open("X:\\A.DAT", Access::Create);
    EXPECT_EQ(FileLength(file, &number), 0);
    EXPECT_EQ(number, far + 1);
    CloseFile(file);
    file = Open("X:\\A.DAT", Access::Read);
    EXPECT_EQ(WriteFile(file, "x", 1, &done), EBADF);
    CloseFile(file);
    // Handle 0 becomes descriptor -1, which the host never gives to an open file.
    EXPECT_EQ(CloseFile(0), EBADF);
}

TEST_F(Files, RefuseWhatIsNoFile) {
    fs::create_directory(top_ / "folder");
    ASSERT_EQ(mkfifo((top_ / "pipe").c_str(), 0600), 0);
    const struct {
        const char* path;
        Access access;
        int error;
    } cases[] = {
        {"X:\\none", Access::Read, ENOENT},      {"X:\\none", Access::Write, ENOENT},
        {"X:\\none\\a", Access::Create, ENOENT}, {"X:\\..\\a", Access::Create, ENOENT},
        {"X:\\folder", Access::Read, EISDIR},    {"X:\\pipe", Access::Read, ESPIPE},
    };
    for (const auto& c : cases) {
        // Starts with a value other than 0, to show that OpenFile resets the handle when it fails.
        FileHandle file = 1;
        EXPECT_EQ(OpenFile(c.path, c.access, &file), c.error) << c.path;
        EXPECT_EQ(file, 0);
    }
}

TEST_F(Files, HaveOneWriterAndManyReaders) {
    Put("X:\\a", "text");
    // The reader takes no lock, so it does not hinder the writer. The lock belongs to each opening
    // of a file, not to the process, so a second writer is refused even within this process.
    FileHandle reader = Open("X:\\a", Access::Read), writer = Open("X:\\a", Access::Write), second = 0;
    EXPECT_EQ(Get("X:\\a"), "text");
    EXPECT_EQ(OpenFile("X:\\a", Access::Write, &second), EBUSY);
    EXPECT_EQ(OpenFile("X:\\a", Access::Create, &second), EBUSY);
    CloseFile(writer);
    // Closing the first writer has released its lock, although the reader is still open.
    CloseFile(Open("X:\\a", Access::Write));
    CloseFile(reader);
}

TEST_F(Files, AreWaitedForWhileAFileServerHoldsThem) {
    // Static, because a signal handler is a plain function, and a lambda without captures can only
    // reach such variables.
    static int held;
    const auto hold = [&](const char* path, void (*whenAsked)(int)) {
        Put(path, "x");
        // The handler must be in place before the file is opened again: the host reports that
        // attempt with SIGIO, which by default ends the process.
        signal(SIGIO, whenAsked);
        held = open(HostPath(path)->c_str(), O_RDWR | O_CLOEXEC);
        // A write lease is granted only while nobody else has the file open. It makes an opening
        // with O_NONBLOCK fail with EWOULDBLOCK, as when a file server holds the file.
        EXPECT_EQ(fcntl(held, F_SETLEASE, F_WRLCK), 0);
    };
    ManualClock clock;
    Clock* const real = SetClock(&clock);
    hold("X:\\a", [](int) { fcntl(held, F_SETLEASE, F_UNLCK); });
    EXPECT_EQ(Get("X:\\a"), "x");
    close(held);
    hold("X:\\b", [](int) {}); // the other computer does not answer
    FileHandle file;
    for (int i = 0; i < 100; i++) EXPECT_EQ(OpenFile("X:\\b", Access::Read, &file), EWOULDBLOCK);
    // Only the first attempt waits, for about 1000 ms. It starts a period of 10,000 ms in which
    // the others return at once. If each of the 100 attempts waited, this would take about 100,000
    // ms.
    EXPECT_LT(clock.Milliseconds(), 2000u);
    close(held);
    SetClock(real);
    signal(SIGIO, SIG_DFL);
}

TEST_F(Files, RenameWithoutLosingAnother) {
    Put("X:\\a", "a");
    Put("X:\\b", "b");
    // X:\B means the existing file "b", so renaming must not overwrite it.
    EXPECT_EQ(RenameFile("X:\\a", "X:\\B"), EEXIST);
    EXPECT_EQ(RenameFile("X:\\none", "X:\\c"), ENOENT);
    // Both names lead to the same file, so a change of case alone must not count as a conflict.
    EXPECT_EQ(RenameFile("X:\\a", "X:\\A"), 0);
    EXPECT_TRUE(fs::exists(top_ / "A"));
    EXPECT_EQ(RenameFile("X:\\a", "X:\\c"), 0);
    EXPECT_EQ(Get("X:\\c"), "a");
    EXPECT_EQ(Get("X:\\b"), "b");
    EXPECT_EQ(RemoveFile("X:\\C"), 0);
    EXPECT_FALSE(FileExists("X:\\c"));
    EXPECT_EQ(RemoveFile("X:\\c"), ENOENT);
}

TEST_F(Files, ReplaceInOneStep) {
    Put("X:\\old", "old");
    fs::permissions(top_ / "old", fs::perms(0640));
    fs::create_symlink("old", top_ / "link");
    // The finished file is first in the folder of the target, then on another file system, if there is one.
    std::string probe;
    // The probe is removed at once. If it cannot be created, the second round uses the folder for
    // temporary files, which an empty text stands for.
    const bool other = MakeTemporaryFile("Z:\\dev\\shm", "vx", &probe) == 0 && RemoveFile(probe) == 0;
    for (const char* folder : {"X:\\", other ? "Z:\\dev\\shm" : ""}) {
        std::string finished;
        ASSERT_EQ(MakeTemporaryFile(folder, "vx", &finished), 0);
        Put(finished, "new");
        // Opened before the replacement, this handle keeps the old file alive, although its name
        // then leads to the new one.
        FileHandle reader = Open("X:\\old", Access::Read);
        const std::string before = Get("X:\\old");
        EXPECT_EQ(ReplaceFile(finished, "X:\\link"), 0);
        char text[4] = {};
        size_t done = 0;
        EXPECT_EQ(ReadFile(reader, text, 3, &done), 0); // the old file is still open
        EXPECT_EQ(text, before);
        CloseFile(reader);
        EXPECT_EQ(Get("X:\\old"), "new");
        EXPECT_TRUE(fs::is_symlink(top_ / "link"));
        // The finished file was created with mode 0600, so 0640 must come from the replaced file.
        EXPECT_EQ(Mode("old"), 0640u);
        EXPECT_FALSE(FileExists(finished));
        // Gives the second round old contents that differ from "new", with the 3 characters that
        // the reader expects.
        Put("X:\\old", "abc");
    }

    std::string finished;
    ASSERT_EQ(MakeTemporaryFile("X:\\", "vx", &finished), 0);
    EXPECT_EQ(ReplaceFile("X:\\none", "X:\\old"), ENOENT);
    EXPECT_EQ(ReplaceFile(finished, "X:\\none\\old"), ENOENT);
    // A failed replacement must leave the finished file, which may be the only copy of the data.
    EXPECT_TRUE(FileExists(finished));
    Put("X:\\plain", "");
    EXPECT_EQ(ReplaceFile(finished, "X:\\new"), 0);
    // Without an old file to take permissions from, the target gets those of any newly created
    // file, not the private 0600 of a temporary one.
    EXPECT_EQ(Mode("new"), Mode("plain"));
}

// With an access control list, the group bits of a file's mode are the upper limit for all entries of the
// list.
TEST_F(Files, KeepTheirAccessControlListsWhenReplaced) {
    constexpr char kName[] = "system.posix_acl_access";
    constexpr uint32_t kOwner = 1, kUser = 2, kGroup = 4, kLimit = 16, kOthers = 32, kNobody = ~0u;
    // The owning group has no rights, but the limit is 4, so the mode reads 0640. Copying only the
    // mode would let that group read the file.
    const uint32_t entries[] = {2, // the version, then the kind, the rights << 16 and the identifier
                                kOwner | 6 << 16,
                                kNobody,
                                kUser | 4 << 16,
                                12345,
                                kGroup,
                                kNobody,
                                kLimit | 4 << 16,
                                kNobody,
                                kOthers,
                                kNobody};
    Put("X:\\a", "old");
    if (setxattr((top_ / "a").c_str(), kName, entries, sizeof entries, 0) != 0)
        GTEST_SKIP() << "not supported";
    ASSERT_EQ(ReplaceWholeFile("X:\\a", "new"), 0);
    uint32_t kept[std::size(entries)] = {};
    EXPECT_EQ(getxattr((top_ / "a").c_str(), kName, kept, sizeof kept), ssize_t(sizeof kept));
    EXPECT_TRUE(std::ranges::equal(kept, entries));
}

TEST_F(Files, AreWrittenWholeOrNotAtAll) {
    // Not empty, to show that a failed read clears the text.
    std::string bytes = "before";
    EXPECT_EQ(ReadWholeFile("X:\\a", 9, &bytes), ENOENT);
    EXPECT_EQ(bytes, "");
    EXPECT_EQ(ReplaceWholeFile("X:\\a", "first"), 0);
    EXPECT_EQ(ReplaceWholeFile("X:\\a", "new"), 0);
    EXPECT_EQ(AppendToFile("X:\\a", " text"), 0);
    {
        // Both texts have 16 bytes and exceed the limit of 10. The limit ends with this block,
        // before the file is checked.
        const FullDrive full(10);
        EXPECT_EQ(ReplaceWholeFile("X:\\a", "longer than that"), EFBIG);
        EXPECT_EQ(AppendToFile("X:\\a", "longer than that"), EFBIG);
    }
    EXPECT_EQ(ReadWholeFile("X:\\a", 8, &bytes), 0);
    EXPECT_EQ(bytes, "new text");
    // The file has 8 bytes, so a limit of 8 is just enough and 7 is too small. The text is not cut
    // off.
    EXPECT_EQ(ReadWholeFile("X:\\a", 7, &bytes), EMSGSIZE);
    EXPECT_EQ(ReadWholeFile("X:\\a", 7), "");
    // Only "a" is in the folder, so the failed attempts left no unfinished file behind.
    EXPECT_EQ(std::distance(fs::directory_iterator(top_), {}), 1);
}

TEST_F(Files, DoNotReplacePipesOrDevices) {
    const fs::path pipe = top_ / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Nobody reads the pipe yet, so opening it for writing without blocking fails with ENXIO.
    EXPECT_EQ(ReplaceWholeFile("X:\\pipe", "lost"), ENXIO);
    const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    Put("X:\\finished", "two");
    EXPECT_EQ(ReplaceWholeFile("X:\\pipe", "one"), 0);
    EXPECT_EQ(ReplaceFile("X:\\finished", "X:\\pipe"), ESPIPE);
    char text[20] = {};
    // Exactly 3 bytes arrive: neither "lost" nor "two" got into the pipe.
    EXPECT_EQ(read(reader, text, sizeof text), 3);
    EXPECT_STREQ(text, "one");
    close(reader);
    EXPECT_TRUE(fs::is_fifo(pipe));
}

TEST_F(Files, TemporaryFilesAreNewAndPrivate) {
    std::string first, second;
    ASSERT_EQ(MakeTemporaryFile("X:\\", "vx", &first), 0);
    ASSERT_EQ(MakeTemporaryFile("X:\\", "vx", &second), 0);
    EXPECT_NE(first, second);
    EXPECT_EQ(first.substr(0, 5), "X:\\vx");
    // Without its first 3 characters, X:\, the drive path is the name in `top_`.
    EXPECT_EQ(Mode(first.substr(3)), 0600u);
    EXPECT_EQ(MakeTemporaryFile("X:\\none", "vx", &first), ENOENT);
    // A prefix must not lead out of the chosen folder.
    EXPECT_EQ(MakeTemporaryFile("X:\\", "..\\vx", &first), ENOENT);

    const char* const chosen = getenv("TMPDIR");
    // A copy, because setenv may make the text behind `chosen` invalid. Later, `chosen` only tells
    // whether the variable was set.
    const std::string before = chosen ? chosen : "";
    for (const std::string& folder : {before, std::string("/proc")}) { // nobody can create files in /proc
        if (!folder.empty()) setenv("TMPDIR", folder.c_str(), 1);
        ASSERT_EQ(MakeTemporaryFile("", "Velx", &first), 0);
        EXPECT_TRUE(FileExists(first));
        EXPECT_EQ(RemoveFile(first), 0);
    }
    chosen ? setenv("TMPDIR", before.c_str(), 1) : unsetenv("TMPDIR");
}

TEST_F(Files, AreTheSameBehindTwoNames) {
    Put("X:\\a", "");
    Put("X:\\b", "");
    fs::create_hard_link(top_ / "a", top_ / "c");
    // The same file through another drive, with slashes and in another case.
    EXPECT_TRUE(SameFile("X:\\a", "Z:" + std::string(top_) + "/A"));
    EXPECT_TRUE(SameFile("X:\\a", "X:\\c"));
    EXPECT_FALSE(SameFile("X:\\a", "X:\\b"));
    EXPECT_FALSE(SameFile("X:\\a", "X:\\none"));
}

TEST_F(Files, AreFoundByPattern) {
    // Created through DrivePath, because the code page may lack the characters of the last name,
    // which then gets an alias.
    for (const char* name : {"a.pdf", "B.PDF", "ab.txt", "abcab", ".hidden", "日本.pdf"})
        Put(DrivePath((top_ / name).string()), "");
    fs::create_directory(top_ / "folder.pdf");
    const struct {
        const char* pattern;
        // Five files count: .hidden and the folder are left out. "*.*" also finds "abcab", which
        // has no dot, and "*~*" finds the alias of the Japanese name.
        size_t count;
    } cases[] = {{"*", 5},    {"*.*", 5}, {"*.pdf", 3}, {"?.pdf", 2},
                 {"A*AB", 1}, {"a*b", 1}, {"ab", 0},    {"*~*", 1}};
    for (const auto& c : cases) {
        const std::vector<std::string> found = FindFiles("X:\\" + std::string(c.pattern));
        EXPECT_EQ(found.size(), c.count) << c.pattern;
        for (const std::string& name : found) EXPECT_TRUE(FileExists("X:\\" + name)) << name;
    }
    EXPECT_TRUE(FindFiles("X:\\none\\*").empty());
}

TEST_F(Files, KnowTheRoomThatIsLeft) {
    uint64_t here = 0, later = 0;
    EXPECT_EQ(FreeSpace("X:\\", &here), 0);
    EXPECT_GT(here, 0u);
    // Neither the folder nor the file exists, yet the free space can be asked for before they are
    // created.
    EXPECT_EQ(FreeSpace("X:\\none\\none.txt", &later), 0);
    EXPECT_GT(later, 0u);
    EXPECT_EQ(FreeSpace("Y:\\", &here), ENOENT);
}

} // namespace
