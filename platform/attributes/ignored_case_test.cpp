// Tests that change only the case of a file name, on a normal drive and on one that ignores case, such as
// FAT. Few machines let a test mount a FAT drive, so functions of the C library are replaced to imitate one.
#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/test_full_drive.h"
#include "platform/control/processes/test_process.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace platform;
namespace fs = std::filesystem;

static bool ignoresCase = false, storesSmallLetters = false;
// Called when a file that has the hidden name of a draft is about to get a proper name.
static void (*beforeDraftIsNamed)() = nullptr;
static std::atomic<int> foldersRead = 0;

extern "C" DIR* opendir(const char* path) {
    foldersRead++;
    const int folder = open(path, O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    return folder < 0 ? nullptr : fdopendir(folder);
}

extern "C" int lstat(const char* path, struct stat* status) noexcept {
    const int result = fstatat(AT_FDCWD, path, status, AT_SYMLINK_NOFOLLOW);
    if (result == 0 || errno != ENOENT || !ignoresCase) return result;
    const fs::path wanted = path;
    for (const std::string& name : ListFolder(wanted.parent_path()))
        if (strcasecmp(name.c_str(), wanted.filename().c_str()) == 0)
            return fstatat(AT_FDCWD, (wanted.parent_path() / name).c_str(), status, AT_SYMLINK_NOFOLLOW);
    errno = ENOENT;
    return -1;
}

extern "C" int renameat2(int oldFolder, const char* path, int folder, const char* newPath,
                         unsigned flags) noexcept {
    struct stat status;
    const bool isDraft = fs::path(path).filename().string().starts_with(".copy");
    if (const auto call = isDraft ? std::exchange(beforeDraftIsNamed, nullptr) : nullptr) call();
    if (ignoresCase && flags & RENAME_NOREPLACE && lstat(newPath, &status) == 0) return errno = EEXIST, -1;
    std::string stored = newPath;
    if (storesSmallLetters)
        std::transform(stored.begin() + stored.rfind('/'), stored.end(), stored.begin() + stored.rfind('/'),
                       tolower);
    return int(syscall(SYS_renameat2, oldFolder, path, folder, stored.c_str(), flags));
}

namespace {

class NamesInOtherCase : public testing::TestWithParam<bool> {
protected:
    void SetUp() override {
        ASSERT_EQ(DosCreateDir("C:\\Names"), NO_ERROR);
        for (const char* name : {"/letter", "/other"}) std::ofstream(folder + name) << "text";
        ASSERT_EQ(SetAttribute("C:\\Names\\letter", "A", "value"), NO_ERROR);
        ignoresCase = GetParam();
    }
    void TearDown() override {
        ignoresCase = false;
        DeleteTree("C:\\Names");
    }

    // Whether the folder has a file of exactly this name, and the file still has its attribute.
    bool IsWhole(const std::string& name) const {
        std::string value;
        QueryAttribute("C:\\Names\\" + name, "A", &value);
        return std::ranges::count(ListFolder(folder), name) && value == "value";
    }

    const std::string folder = *HostPath("C:\\Names");
};

TEST_P(NamesInOtherCase, AreGivenToTheirFileOnly) {
    // On a full disk, the file is not renamed at all. With room for 1000 bytes, it is renamed, but its
    // attributes cannot be stored under the new name, so it gets the old one back.
    for (const rlim_t room : {0, 1000}) {
        {
            const FullDrive drive(room);
            EXPECT_NE(DosMove("C:\\Names\\letter", "C:\\Names\\Letter"), NO_ERROR) << room;
        }
        EXPECT_TRUE(IsWhole("letter")) << room;
    }
    EXPECT_EQ(DosMove("C:\\Names\\letter", "C:\\Names\\Letter"), NO_ERROR);
    EXPECT_TRUE(IsWhole("Letter"));
    EXPECT_EQ(DosMove("C:\\Names\\other", "C:\\Names\\LETTER"), ERROR_ACCESS_DENIED);
    EXPECT_EQ(ListFolder(folder), (std::vector<std::string>{"Letter", "other"}));
}

TEST_P(NamesInOtherCase, AreCompletedAfterAKill) {
    EXPECT_EQ(CompleteMove("C:\\Names\\letter", "C:\\Names\\Letter"), Outcome::NotDone);
    EXPECT_TRUE(IsWhole("letter"));
    fs::rename(folder + "/letter", folder + "/Letter");
    EXPECT_EQ(CompleteMove("C:\\Names\\letter", "C:\\Names\\Letter"), Outcome::Done);
    EXPECT_TRUE(IsWhole("Letter"));
}

// The names of photos are often in capitals, as if they had been found on a drive that ignores case.
TEST(ManyFiles, WithNamesInCapitalsAreMovedWithoutReadingTheFolderForEach) {
    constexpr int kFiles = 100;
    ASSERT_EQ(DosCreateDir("C:\\Photos"), NO_ERROR);
    const auto path = [](const std::string& begin, int i) { return begin + std::to_string(i) + ".JPG"; };
    const std::string start = *HostPath("C:\\") + "/IMG"; // addressed by drive Z:, like the user's own files
    for (int i = 0; i < kFiles; i++) std::ofstream(path(start, i)) << "picture";
    const ManyFiles manyFiles;
    foldersRead = 0;
    for (int i = 0; i < kFiles; i++)
        EXPECT_EQ(DosMove(path("Z:" + start, i).c_str(), path("C:\\Photos\\IMG", i).c_str()), NO_ERROR);
    EXPECT_LT(foldersRead, kFiles);
    DeleteTree("C:\\Photos");
}

// While the case of its name is being changed, a file has a hidden name for a moment.
class HiddenFile : public NamesInOtherCase {};

TEST_P(HiddenFile, DoesNotReplaceAFileThatAnotherProgramSavesMeanwhile) {
    std::ofstream(folder + "/plan.txt") << "text";
    beforeDraftIsNamed = [] { std::ofstream(*HostPath("C:\\Names") + "/plan.txt") << "new text"; };
    EXPECT_EQ(DosMove("C:\\Names\\plan.txt", "C:\\Names\\Plan.txt"), ERROR_ACCESS_DENIED);
    EXPECT_EQ(ListFolder(folder), (std::vector<std::string>{"letter", "other", "plan 2.txt", "plan.txt"}));
    EXPECT_EQ(fs::file_size(folder + "/plan.txt"), 8u);
}

TEST_P(HiddenFile, KeepsItsAttributesOnADriveThatStoresOnlySmallLetters) {
    storesSmallLetters = true;
    EXPECT_EQ(DosMove("C:\\Names\\letter", "C:\\Names\\Letter"), NO_ERROR);
    EXPECT_TRUE(IsWhole("letter"));
    EXPECT_EQ(DosMove("C:\\Names\\letter", "C:\\Names\\Report"), NO_ERROR);
    EXPECT_TRUE(IsWhole("report"));
    storesSmallLetters = false;
}

// Renames a file, and is killed while the file has its hidden name.
int RenameAndDie() {
    ignoresCase = true;
    beforeDraftIsNamed = [] { raise(SIGKILL); };
    DosMove("C:\\Names\\letter", "C:\\Names\\Letter");
    return 0;
}
const Role& renamer = Role::Define("renamer", RenameAndDie);
const Role& renamerOnFullDrive = Role::Define("renamer-on-full-drive", [] {
    const FullDrive drive(0);
    return RenameAndDie();
});

TEST_P(HiddenFile, GetsItsNameBackAfterAKill) {
    for (const Role* role : {&renamer, &renamerOnFullDrive}) {
        Role::Finish(role->Start());
        DeleteAbandonedDrafts();
        EXPECT_TRUE(IsWhole("letter"));
    }
}

INSTANTIATE_TEST_SUITE_P(Drive, HiddenFile, testing::Values(true));
INSTANTIATE_TEST_SUITE_P(Drive, NamesInOtherCase, testing::Bool());

} // namespace
