/*
 * Runs the file functions on real files in a temporary host folder, which the fixture maps as
 * drive T: and deletes after the test. The tests prepare and check contents with C++ streams, so
 * that they see what is on the host and not what the tested functions report. Some change a file
 * behind the back of its open RTFile, or set PM_REMOTE_DRIVE to have the folder treated as one of
 * another machine. Others copy the record of the default file system and exchange single
 * procedures, to see how the functions deal with a different file system. The last test uses no
 * files, only the registry.
 */
#include "support/files/file.h"

#include "support/atom.h"
#include "support/files/default_file_system.h"
#include "support/files/host_files.h"
#include "support/files/portable_path.h"
#include "support/files/read_mode.h"
#include "support/files/stream.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <sys/stat.h>

namespace {

namespace fs = std::filesystem;

// Drive T: is an empty folder.
class FileTest : public testing::Test {
protected:
    FileTest() {
        // mkdtemp replaces the X characters in place, so the name must be a writable array.
        char name[] = "/tmp/file_testXXXXXX";
        folder_ = mkdtemp(name);
        platform::MapDrive('T', {.folder = folder_});
    }
    ~FileTest() override {
        // The drive goes first, so that T: does not lead to a deleted folder. Files that a test
        // holds in local guards are closed by then, because its body has ended.
        platform::UnmapDrive('T');
        fs::remove_all(folder_);
    }
    // The guard releases the path at the end of the full expression if the result is not stored.
    // Path(...).get() is therefore good for one call, and must not be kept in a variable.
    static RTPathPtr Path(const std::string& text) { return RTPathPtr(RTPathFromPlatformPath(text.c_str())); }
    static RTFilePtr Open(const std::string& path, int16_t mode) {
        return RTFilePtr(RTFileOpen(nullptr, Path(path).get(), mode));
    }
    // Returns the code instead of raising it, and checks that a file comes back exactly when there
    // is no error.
    static RTErrorCode TryOpen(const std::string& path, int16_t mode) {
        RTFile* file = nullptr;
        RTErrorCode error = RTFileSysOpenFile(nullptr, Path(path).get(), mode, &file);
        EXPECT_EQ(error == 0, file != nullptr);
        if (file) RTFileClose(file);
        return error;
    }
    // The stream is closed at the end of the statement, so the text is in the file when this
    // returns. An existing file is emptied and rewritten in place, so an RTFile that is open on it
    // sees the new bytes.
    void Write(const std::string& name, const std::string& text) { std::ofstream(folder_ / name) << text; }
    std::string Read(const std::string& name) {
        std::ifstream in(folder_ / name);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    fs::path folder_;
};

// Takes over the text and frees it. Null becomes "(null)", so that a failed conversion shows up as
// a mismatch and not as a crash.
std::string TextOf(char* text) {
    std::string result = text ? text : "(null)";
    RTfree(text);
    return result;
}

// Relies on the path names of the default file system being C strings that RTfree can free. It
// consumes the path, so pass a copy if a guard owns it.
std::string TextOf(RTPathName path) { return TextOf(reinterpret_cast<char*>(path)); }

} // namespace

TEST_F(FileTest, HasExactlyTheLengthThatWasSet) {
    RTFilePtr file = Open("T:\\A.DAT", kFileRead | kFileWrite | kFileCreate);
    EXPECT_EQ(RTFileWrite(file.get(), std::string(100, 'a').data(), 100), 100);
    RTFileSetEOF(file.get(), 40);
    EXPECT_EQ(RTFileGetEOF(file.get()), 40);
    // Bytes 40 to 99 held 'a' before the cut. They have to come back as zeros when the file grows
    // again, like the bytes from 100 to 199.
    RTFileSetEOF(file.get(), 200);
    EXPECT_EQ(Read("A.DAT"), std::string(40, 'a') + std::string(160, '\0'));
}

TEST_F(FileTest, OpensByMode) {
    Write("A.DAT", "text");
    fs::create_directory(folder_ / "FOLDER");
    std::ofstream(folder_ / "LARGE").put('x');
    // 0x80000000 is 2,147,483,648, one more than the largest int32_t, so this is the smallest
    // length that must be refused.
    fs::resize_file(folder_ / "LARGE", 0x80000000);
    // The order counts, because the row with kFileCreate makes T:\NONE exist. Mode 9 is kFileRead
    // plus 8, a bit that none of the three flags uses. The lower-case path shows that case does
    // not matter in names.
    const struct {
        const char* path;
        int16_t mode;
        RTErrorCode error;
    } cases[] = {
        {"T:\\a.dat", kFileRead, 0},
        {"T:\\A.DAT", kFileRead | kFileWrite, 0},
        {"T:\\A.DAT", 9, kErrorFileOperation},
        {"T:\\NONE", kFileRead, kErrorHost | ENOENT},
        {"T:\\NONE", kFileWrite, kErrorHost | ENOENT},
        {"T:\\NONE", kFileWrite | kFileCreate, 0},
        {"T:\\LARGE", kFileRead, kErrorHost | EFBIG},
    };
    for (auto& c : cases) EXPECT_EQ(TryOpen(c.path, c.mode), c.error) << c.path << ' ' << c.mode;
    // Opening for writing must not empty an existing file.
    EXPECT_EQ(Read("A.DAT"), "text");
}

TEST_F(FileTest, AReplacedFileKeepsNothingOfTheOld) {
    Write("A.DAT", "a long old text");
    RTFilePtr file = Open("T:\\A.DAT", kFileWrite);
    // The old text has 15 bytes and the new one 3, so leftovers would show if the file were only
    // overwritten from its start.
    RTStm* stm = RTFileStmReplaceOpen(file.get(), 0);
    RTStmWrite("new", 1, 3, stm);
    EXPECT_EQ(RTStmClose(stm), 0u);
    EXPECT_EQ(Read("A.DAT"), "new");

    stm = RTFileStmWrOpen(file.get(), 4); // appends to the file
    RTStmWrite(" and more", 1, 9, stm);
    // The 3 bytes that were there and the 9 new ones make 12, so positions count from the start of
    // the file and not from where the stream began.
    EXPECT_EQ(RTStmTell(stm), 12);
    EXPECT_EQ(RTStmGetLength(stm), 12);
    // Offset 4 is the 'a' of "and". Closing the stream at position 7 must not cut off " more"
    // behind it.
    RTStmSeek(stm, 4, 0);
    RTStmWrite("AND", 1, 3, stm);
    EXPECT_EQ(RTStmClose(stm), 0u);
    EXPECT_EQ(Read("A.DAT"), "new AND more");
}

TEST_F(FileTest, AWriteThatFailsIsReportedByTheClose) {
    Write("A.DAT", "");
    RTFilePtr file = Open("T:\\A.DAT", kFileRead); // not for writing
    RTStm* stm = RTFileStmWrOpen(file.get(), 0);
    // The stream accepts all 3 bytes although the file can't be written, because it only buffers
    // them. The error appears when the close passes them on, so callers must check its result.
    EXPECT_EQ(RTStmWrite("new", 1, 3, stm), 3);
    EXPECT_EQ(RTStmClose(stm), kErrorFileData);
}

TEST_F(FileTest, ServesASeekInsideTheWindowFromTheBuffer) {
    Write("A.DAT", "0123456789");
    RTFilePtr file = Open("T:\\A.DAT", kFileRead);
    RTStmPtr stm(RTFileStmRdOpen(file.get(), 8));
    RTStmSeek(stm.get(), 2, 0);
    EXPECT_EQ(RTStmGetc(stm.get()), '2');
    // Changes the file behind the stream, so that each character read from now on tells whether it
    // comes from the buffer or from the file.
    Write("A.DAT", "abcdefghijk");
    // Position 4 lies in the window that was read from position 2 on, so the old '4' is returned.
    // Position 0 lies before that window, which forces a new read and gives 'a'.
    RTStmSeek(stm.get(), 4, 0);
    EXPECT_EQ(RTStmGetc(stm.get()), '4');
    RTStmSeek(stm.get(), 0, 0);
    EXPECT_EQ(RTStmGetc(stm.get()), 'a');
    // One before the end is position 10 of the 11 bytes that the file has now. With the old length
    // of 10, this would find 'j'.
    RTStmSeek(stm.get(), -1, 2);
    EXPECT_EQ(RTStmGetc(stm.get()), 'k');
    EXPECT_EQ(RTStmGetc(stm.get()), -1);
}

TEST_F(FileTest, ARenamedFileStaysOpenAtItsPlace) {
    Write("A.DAT", "0123456789");
    RTFilePtr file = Open("T:\\A.DAT", kFileRead | kFileWrite);
    RTFileSetPos(file.get(), 5);
    EXPECT_EQ(RTFileRename(file.get(), Path("T:\\B.DAT").get()), 0u);
    char byte = 0;
    // The position has to survive the renaming, even if the file system closes and reopens the
    // file for it.
    EXPECT_EQ(RTFileRead(file.get(), &byte, 1), 1);
    EXPECT_EQ(byte, '5');
    EXPECT_EQ(RTTry([&] { RTFileWrite(file.get(), "x", 1); }), kErrorFileData);
    EXPECT_EQ(TextOf(RTFileAcquirePathName(file.get())), "T:\\B.DAT");
    EXPECT_FALSE(fs::exists(folder_ / "A.DAT"));
    // This call closes the file itself, so the guard has to give it up first. The file must be
    // removed under its new name.
    EXPECT_EQ(RTFileCloseRemove(file.release()), 0u);
    EXPECT_FALSE(fs::exists(folder_ / "B.DAT"));
}

// Another program writes into the open file, and then removes it.
TEST_F(FileTest, IsNotIntactOnceItWasRewritten) {
    Write("A.TXT", "first version");
    const RTFilePtr file = Open("T:\\A.TXT", kFileRead);
    char text[5];
    RTFileRead(file.get(), text, sizeof text);
    // Passes before the change, so that the failure below can only come from the rewriting.
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(file.get()); }), 0u);
    Write("A.TXT", "next one");
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(file.get()); }), kErrorFileRewritten);
    fs::remove(folder_ / "A.TXT");
    // Removing the path does not undo the verdict: the open file still has the rewritten contents.
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(file.get()); }), kErrorFileRewritten);
}

// Another program changes only the date of the open file, and then removes or replaces it.
TEST_F(FileTest, StaysIntactWhenItsPathNoLongerLeadsToIt) {
    // Both ways take the path away from the open file, but leave its bytes alone. The host keeps
    // such a file until it is closed.
    const std::function<void()> ways[] = {
        [&] { fs::remove(folder_ / "A.TXT"); },
        [&] { fs::rename(folder_ / "B.TXT", folder_ / "A.TXT"); },
    };
    for (const auto& lose : ways) {
        // Both files are written anew in each round, because the first way leaves no A.TXT and the
        // second no B.TXT.
        Write("A.TXT", "first version");
        Write("B.TXT", "next one");
        const RTFilePtr file = Open("T:\\A.TXT", kFileRead);
        char text[5];
        RTFileRead(file.get(), text, sizeof text);
        // A full hour makes the date differ however coarse the clock of the host's file system is.
        fs::last_write_time(folder_ / "A.TXT", fs::file_time_type::clock::now() + std::chrono::hours(1));
        lose();
        // The difference of the addresses is the index of the way, which a failure then prints.
        EXPECT_EQ(RTTry([&] { RTFileRequireIntact(file.get()); }), 0u) << &lose - ways;
    }
}

// A document does not change while it is being printed, even if its file on another machine does.
TEST_F(FileTest, OfAnotherMachineStaysAsItWasOnceItWasIntact) {
    setenv("PM_REMOTE_DRIVE", folder_.c_str(), 1);
    // The environment belongs to the whole process, so the variable has to go before other tests
    // run.
    const AtExit forget([] { unsetenv("PM_REMOTE_DRIVE"); });
    // Only 5 bytes of the 1,048,576 are read before the change, so the rest can't come from an
    // earlier read.
    const std::string before(1 << 20, 'a'), after(1000, 'b');
    Write("A.DAT", before);
    const RTFilePtr first = Open("T:\\A.DAT", kFileRead), second = Open("T:\\A.DAT", kFileRead);
    char text[5];
    for (RTFile* file : {first.get(), second.get()}) RTFileRead(file, text, sizeof text);
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(first.get()); }), 0u);
    Write("A.DAT", after);
    // The first file passed the check before the change and keeps its contents from then on. The
    // second one was open as well, but was not checked in time, so it counts as rewritten.
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(first.get()); }), 0u);
    EXPECT_EQ(RTTry([&] { RTFileRequireIntact(second.get()); }), kErrorFileRewritten);
    // Being intact does not hide the change: this function still reports that the file on the
    // drive is a different one now.
    EXPECT_TRUE(RTFileHasChanged(first.get()));
    std::string read = before;
    RTFileSetPos(first.get(), 0);
    // The file on the drive has only 1000 bytes left, so the full length can only come from
    // contents that were kept.
    EXPECT_EQ(RTFileRead(first.get(), read.data(), int32_t(read.size())), int32_t(read.size()));
    EXPECT_EQ(read, before);
}

TEST_F(FileTest, OfAnotherMachineStaysAtItsPlaceWhenFlushed) {
    setenv("PM_REMOTE_DRIVE", folder_.c_str(), 1);
    const AtExit forget([] { unsetenv("PM_REMOTE_DRIVE"); });
    Write("A.DAT", "text");
    const RTFilePtr file = Open("T:\\A.DAT", kFileRead);
    char text[2];
    RTFileRead(file.get(), text, sizeof text);
    RTFileFlush(file.get());
    EXPECT_EQ(RTFileGetPos(file.get()), 2);
}

TEST_F(FileTest, IsNotMissingWhenItsDriveIsNoLongerWaitedFor) {
    Write("A.DAT", "");
    // The name is that of the folder with a suffix, so this file lies beside the folder. The
    // fixture does not delete it, and the guard below has to.
    const fs::path silence = folder_.string() + ".silent";
    std::ofstream(silence).close();
    setenv("PM_REMOTE_DRIVE", folder_.c_str(), 1);
    const AtExit forget([&] { unsetenv("PM_REMOTE_DRIVE"), fs::remove(silence); });
    const RTNoWaiting canceled;
    // The file exists. A null result would claim that it is missing, so giving up on the drive has
    // to raise an error instead.
    EXPECT_EQ(RTTry([] { RTFileSysPathFromDIPath(nullptr, "/T/A.DAT", nullptr); }), kErrorTransferAborted);
}

TEST_F(FileTest, IsReplacedByAFinishedOne) {
    Write("A.DAT", "old");
    for (int16_t mode : {kFileRead, kFileCreate}) {
        // A successful replacement uses up NEW.DAT, so each round needs another one.
        Write("NEW.DAT", "a new text");
        RTFilePtr file = Open("T:\\A.DAT", mode);
        EXPECT_EQ(RTFileReplace(file.get(), Path("T:\\NEW.DAT").get()), 0u);
        char text[10];
        EXPECT_EQ(RTFileRead(file.get(), text, sizeof text), int32_t(sizeof text));
        // NEW.DAT is gone now, so this attempt fails. The file must still be open afterwards, with
        // its 10 bytes.
        EXPECT_NE(RTFileReplace(file.get(), Path("T:\\NEW.DAT").get()), 0u);
        EXPECT_EQ(RTFileGetEOF(file.get()), 10);
        // Only the file opened with kFileCreate can be written. Cutting it to 3 bytes shows that
        // the mode has survived, and that `file` now refers to the new A.DAT.
        if (mode == kFileCreate) RTFileSetEOF(file.get(), 3);
    }
    EXPECT_EQ(Read("A.DAT"), "a n");
}

TEST_F(FileTest, StaysOpenWhenItCannotBeReopened) {
    for (int16_t mode : {kFileRead, kFileCreate}) {
        Write("A.DAT", "text");
        RTFilePtr file = Open("T:\\A.DAT", mode);
        char text[4];
        RTFileRead(file.get(), text, 4);
        EXPECT_EQ(RTFileReopen(file.get(), 9), kErrorFileOperation);
        // All 4 bytes were read before, so reading 4 again means that even a failed reopening puts
        // the position back to the start.
        EXPECT_EQ(RTFileRead(file.get(), text, 4), 4);
        EXPECT_EQ(RTFileReopen(file.get(), kFileRead | kFileWrite), 0u);
        // The successful reopening starts at 0 too and keeps the contents, so "TE" replaces only
        // the first two letters.
        EXPECT_EQ(RTFileWrite(file.get(), "TE", 2), 2);
        EXPECT_EQ(Read("A.DAT"), "TExt");
    }
}

TEST_F(FileTest, KnowsItsFilesByHandleAndByIdentity) {
    Write("A.DAT", "text");
    // A hard link is a second name for the same host file, so comparing path names could not find
    // that they are the same.
    fs::create_hard_link(folder_ / "A.DAT", folder_ / "LINK");
    RTFilePtr file = Open("T:\\A.DAT", kFileRead);
    EXPECT_TRUE(RTFileSysFileIsOpen(nullptr, Path("T:\\a.dat").get()));
    EXPECT_TRUE(RTFileIsSame(file.get(), Path("T:\\LINK").get(), nullptr));
    EXPECT_FALSE(RTFileIsSame(file.get(), Path("T:\\B.DAT").get(), nullptr));

    RTMDFile handle = 0;
    RTFile* found = nullptr;
    EXPECT_TRUE(RTFileGetMDFile(file.get(), &handle, nullptr));
    EXPECT_TRUE(RTFileFromMDFile(handle, nullptr, &found));
    EXPECT_EQ(found, file.get());

    // Keeps the pointer after closing on purpose. Functions must recognize that it is no longer an
    // open file: those without a result code raise kErrorBadFile, the others return it.
    RTFile* stale = file.release();
    RTFileClose(stale);
    EXPECT_FALSE(RTFileFromMDFile(handle, nullptr, &found));
    EXPECT_EQ(RTTry([&] { RTFileGetPos(stale); }), kErrorBadFile);
    EXPECT_EQ(RTFileReopen(stale, kFileRead), kErrorBadFile);
}

TEST_F(FileTest, MakesPrivateTemporaryFilesBesideAnother) {
    // A.DAT does not exist. The sibling only determines the folder.
    RTPathPtr first(RTFileSysGetTempPathName(nullptr, Path("T:\\A.DAT").get()));
    RTPathPtr second(RTFileSysGetTempPathName(nullptr, Path("T:\\A.DAT").get()));
    std::string name = reinterpret_cast<char*>(first.get());
    EXPECT_EQ(name.substr(0, 5), "T:\\vx");
    EXPECT_NE(name, reinterpret_cast<char*>(second.get()));
    struct stat status = {};
    // Stops the test if it fails, because `status` would say nothing about the file then.
    ASSERT_EQ(stat(platform::HostPath(name)->c_str(), &status), 0);
    // The mask leaves the permission bits, and 0600 lets only the owner read and write.
    EXPECT_EQ(status.st_mode & 0777, 0600u);
}

TEST_F(FileTest, ConvertsPathsForDocuments) {
    fs::create_directories(folder_ / "a/b");
    fs::create_directories(folder_ / "a/c");
    for (const char* name : {"a/x.pdf", "a/b/y.pdf", "a/c/z.pdf", "top.pdf"}) Write(name, "");
    // S: leads to the same host folder as T:\a, but as a network share. Paths on S: therefore
    // begin with the server and the share, and a base on S: does not make a path on T: relative.
    platform::MapDrive('S', {.folder = folder_ / "a", .remote = true, .share = "\\\\SRV\\DOCS"});
    const struct {
        const char *path, *relativeTo, *text;
    } cases[] = {
        {"T:\\a\\x.pdf", nullptr, "/T/a/x.pdf"},
        {"T:\\a\\x.pdf", "S:\\b\\y.pdf", "/T/a/x.pdf"},
        {"T:\\a\\b\\y.pdf", "T:\\a\\x.pdf", "b/y.pdf"},
        {"T:\\a\\c\\z.pdf", "T:\\a\\b\\y.pdf", "../c/z.pdf"},
        {"T:\\top.pdf", "T:\\a\\b\\y.pdf", "../../top.pdf"},
        {"S:\\b\\y.pdf", nullptr, "/SRV/DOCS/b/y.pdf"},
    };
    for (auto& c : cases) {
        RTPathPtr base(c.relativeTo ? RTPathFromPlatformPath(c.relativeTo) : nullptr);
        // From T:\a\b\y.pdf to T:\a\c\z.pdf, the text leaves the folder b with "..", and then
        // names c/z.pdf. The next line converts each text back with the same base.
        EXPECT_EQ(TextOf(RTFileSysDIPathFromPath(nullptr, Path(c.path).get(), base.get())), c.text);
        EXPECT_EQ(TextOf(RTFileSysPathFromDIPath(nullptr, c.text, base.get())), c.path);
    }
    EXPECT_EQ(RTFileSysPathFromDIPath(nullptr, "/T/a/none.pdf", nullptr), nullptr);
    char component[20];
    const char* parts = "one\\/half/two";
    // The backslash keeps the first slash in the component and is dropped itself. The result
    // points at the separator, which is at index 9. After the last component it is null, although
    // the component is still filled in.
    EXPECT_EQ(ExtractPathStringComponent(parts, component), parts + 9);
    EXPECT_STREQ(component, "one/half");
    EXPECT_EQ(ExtractPathStringComponent("two", component), nullptr);
    EXPECT_STREQ(component, "two");
    // An absolute host path that fits no mapped drive or share ends up on Z:, and the base on T:
    // has no influence. canonical() resolves links in the folder's path first.
    const std::string onHost = fs::canonical(folder_) / "top.pdf";
    std::string path = "Z:" + onHost;
    std::ranges::replace(path, '/', '\\');
    EXPECT_EQ(TextOf(RTFileSysPathFromDIPath(nullptr, onHost.c_str(), Path("T:\\a\\x.pdf").get())), path);
    // The fixture unmaps only T:.
    platform::UnmapDrive('S');
}

TEST_F(FileTest, CopiesWhatAnotherFileSystemCannotName) {
    RTFileSys other = *RTGetDefaultFileSys(); // a copy of the record is another file system
    other.getFileSysName = [] { return RTAtomFromString("Other"); };
    // More than two buffers of 4096 bytes, so the copying loop has to run several times.
    std::string text(10'000, 'x');
    Write("A.DAT", text);
    RTPathPtr copy(RTFileSysAcquireFileSysPath(&other, Path("T:\\A.DAT").get(), nullptr));
    // TextOf frees what it gets, so it receives a copy while the guard keeps its own path.
    EXPECT_NE(TextOf(RTFileSysCopyPathName(nullptr, copy.get())), "T:\\A.DAT");
    char buffer[20'000];
    RTFilePtr file(RTFileOpen(nullptr, copy.get(), kFileRead));
    EXPECT_EQ(std::string(buffer, size_t(RTFileRead(file.get(), buffer, sizeof buffer))), text);
    // The copy was made without a sibling and so does not lie in the folder of the test, which
    // means that the fixture would not delete it.
    EXPECT_EQ(RTFileCloseRemove(file.release()), 0u);
}

TEST_F(FileTest, TransfersInTheBackgroundOrAtOnce) {
    // These variables are static so that the lambdas can use them without captures. Only lambdas
    // without captures convert to the function pointers needed here.
    static RTAsyncRequest* pending;
    static std::string log;
    auto done = [](RTFile* file, void* buffer, int32_t offset, int32_t count, int32_t moved,
                   RTErrorCode error, RTWord clientData) {
        log += std::to_string(offset) + " " + std::to_string(count) + " " + std::to_string(moved) + " " +
               std::string(static_cast<char*>(buffer), size_t(moved)) + " " + std::to_string(error) + "\n";
        // The client data points to the number of callbacks still expected. The first callback
        // calls RTFileStopIO, which has to work from inside a callback.
        if (--*reinterpret_cast<int*>(clientData) > 0) RTFileStopIO(file);
    };
    int left = 2;
    Write("A.DAT", "0123456789");
    char buffer[20];
    RTFilePtr file = Open("T:\\A.DAT", kFileRead);
    // From offset 8, the file has only 2 of the 20 bytes. That is no error, and the callback has
    // already run when the call returns.
    RTFileReadA(file.get(), buffer, 8, 20, done, reinterpret_cast<RTWord>(&left));
    EXPECT_EQ(log, "8 20 2 89 0\n");

    RTFileSys slow = *RTGetDefaultFileSys();
    // Only remembers the request and reports success, so the transfer stays open until the test
    // ends it.
    slow.readAsync = [](RTAsyncRequest* request) -> RTErrorCode { return pending = request, 0; };
    file.reset(RTFileOpen(&slow, Path("T:\\A.DAT").get(), kFileRead));
    RTFileReadA(file.get(), buffer, 0, 4, done, reinterpret_cast<RTWord>(&left));
    // The count has not changed since the first transfer, so the second callback has not run yet.
    EXPECT_EQ(left, 1);
    EXPECT_EQ(pending->count, 4);
    // The test now plays the file system and delivers 3 of 4 bytes with an error. `done` and
    // `error` must be set before `complete` is called, since the callback receives them.
    memcpy(pending->buffer, "abc", 3);
    pending->done = 3;
    pending->error = 7;
    pending->complete(pending);
    EXPECT_EQ(log, "8 20 2 89 0\n0 4 3 abc 7\n");
}

TEST_F(FileTest, AFileSystemThatCannotReadIsNoDamage) {
    Write("A.DAT", "text");
    RTFileSys other = *RTGetDefaultFileSys();
    // The file system reports a code of its own, but the caller must get kErrorFileData.
    other.read = [](void*, int32_t, int32_t, RTMDFile, RTErrorCode* error) -> int32_t {
        *error = RTMakeError(kSeverityError, 200, 1);
        return 0;
    };
    RTFilePtr file(RTFileOpen(&other, Path("T:\\A.DAT").get(), kFileRead));
    char text[4];
    EXPECT_EQ(RTTry([&] { RTFileRead(file.get(), text, 4); }), kErrorFileData);
}

TEST(FileSystems, AreKnownByName) {
    // All other procedures stay null, since the registry calls only getFileSysName.
    RTFileSys one = {.getFileSysName = [] { return RTAtomFromString("One"); }};
    // The copy has the same name at another address, so it is refused because of its name.
    RTFileSys same = one;
    EXPECT_TRUE(RTFileRegisterFileSys(nullptr, &one));
    EXPECT_FALSE(RTFileRegisterFileSys(nullptr, &same));
    EXPECT_EQ(RTFileGetFileSysByName(RTAtomFromString("One")), &one);
    // The registry holds the address of a local variable, which must be taken out before the test
    // ends.
    EXPECT_TRUE(RTFileUnregisterFileSys(nullptr, &one));
    EXPECT_FALSE(RTFileUnregisterFileSys(nullptr, &one));
    EXPECT_EQ(RTFileGetFileSysByName(RTAtomFromString("One")), nullptr);
}
