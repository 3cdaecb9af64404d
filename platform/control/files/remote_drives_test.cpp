/*
 * Checks how drive paths are traced to a remote drive and what callers get while that drive is
 * silent. The fixture builds a temporary tree in which PM_REMOTE_DRIVE makes `share` remote while
 * `own` stays local, and maps X: and Y: into it. Creating `share.silent` holds back work for the
 * drive until the file is removed. Work and callbacks run on other threads and can outlast the
 * call that started them, hence the atomic, static and shared data.
 */
#include "platform/control/files/remote_drives.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/file_watch.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <thread>

using namespace platform;
namespace fs = std::filesystem;

namespace {

class RemoteDrives : public testing::Test {
protected:
    RemoteDrives() {
        std::string pattern = fs::temp_directory_path() / "remoteXXXXXX";
        // Mount points are compared as text with paths whose links are already resolved, so a link
        // in the temporary path would keep `share` from being recognized.
        top_ = fs::canonical(mkdtemp(pattern.data()));
        fs::create_directories(top_ / "share/docs/inner");
        fs::create_directories(top_ / "own");
        std::ofstream(top_ / "own/a.pdf").close();
        fs::create_symlink("../share/docs", top_ / "own/link");
        fs::create_symlink(top_ / "own", top_ / "share/back");
        setenv("PM_REMOTE_DRIVE", (top_ / "share").c_str(), 1);
        MapDrive('X', {top_});
        MapDrive('Y', {top_ / "own/link"});
    }
    ~RemoteDrives() override {
        UnmapDrive('X');
        UnmapDrive('Y');
        unsetenv("PM_REMOTE_DRIVE");
        fs::remove_all(top_);
    }

    fs::path top_;
};

TEST_F(RemoteDrives, AreFoundWithoutAskingThem) {
    const std::string share = top_ / "share";
    // `SHARE` is matched with the mount point regardless of case. The names after it are only
    // appended, so `missing.pdf` need not exist. `shares` does not match `share`, because paths
    // are shortened at slashes only.
    const std::pair<const char*, std::string> kCases[] = {
        {"X:\\share", share},
        {"X:\\SHARE\\Docs\\missing.pdf", share}, // case does not matter
        {"X:\\own\\link\\inner", share},
        {"X:\\own\\link\\..\\a.pdf", ""},  // ".." is resolved before the link
        {"X:\\share\\back\\a.pdf", share}, // only the drive knows where this link leads
        {"Y:\\inner", share},
        {"X:\\own\\a.pdf", ""},
        {"X:\\shares", ""},
        {"X:\\", ""},
        {"C:\\OS2", ""},
    };
    for (const auto& [path, drive] : kCases) EXPECT_EQ(RemoteDriveOf(path), drive) << path;
}

TEST_F(RemoteDrives, AreRecognizedInAFolderOfThisMachine) {
    // `share` is found in the table of mounts, and `own/link` is followed because it is a link.
    // The other two are neither, so they are rejected at once.
    for (const auto& [name, isRemote] :
         {std::pair("share", true), {"own/link", true}, {"own", false}, {"own/a.pdf", false}})
        EXPECT_EQ(LeadsToRemoteDrive(top_ / name), isRemote) << name;
}

TEST_F(RemoteDrives, AreWatchedAgainInAFolderThatTheUserReturnsTo) {
    static std::atomic<bool> hasChanged = false;
    FileWatch watch([] { hasChanged = true; });
    for (const char* folder : {"X:\\share\\docs", "X:\\own", "X:\\share\\docs"})
        watch.AddFolder(folder), watch.DropOthers();
    // A new file in each try gives the watch another change to report, for at least 10 s in all.
    for (int tries = 0; tries < 1000 && !hasChanged; tries++) {
        watch.AddFolder("X:\\share\\docs"); // the first call may have had no answer in time
        std::ofstream(top_ / "share/docs" / std::to_string(tries)).close();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_TRUE(hasChanged);
}

TEST_F(RemoteDrives, SilenceCostsNothingThatIsKnown) {
    // The callback stays registered after this test, so it must not refer to local variables. The
    // exchange lets only one call use the promise, which can be set only once.
    static std::atomic<std::promise<void>*> told = nullptr;
    FollowLateAnswers([] {
        if (std::promise<void>* waiting = told.exchange(nullptr)) waiting->set_value();
    });
    LastKnown<int> known;
    std::atomic<int> asked = 0;
    const auto get = [&](const char* path, int answer,
                         std::optional<LastKnown<int>::Clock::time_point> since) {
        return known.Get(
            path, [&asked, answer] { return asked++, answer; }, since);
    };
    const auto start = LastKnown<int>::Clock::now();
    // Even a drive that works can answer too late if the machine is busy.
    while (get("X:\\share\\a", 1, start) != 1) std::this_thread::yield();
    // Repeated calls with the same `since` ask once, even if the first answer was late.
    ASSERT_EQ(asked, 1);

    std::promise<void> answered;
    const auto change = LastKnown<int>::Clock::now();
    std::ofstream(top_ / "share.silent").close();
    EXPECT_EQ(get("X:\\share\\a", 2, change), 1);
    EXPECT_EQ(get("X:\\share\\b", 3, change), std::nullopt);
    EXPECT_EQ(get("X:\\share\\b", 4, change), std::nullopt); // the drive is not asked twice
    EXPECT_EQ(get("X:\\own\\a", 5, change), 5);              // a drive of this machine
    // The drive is already late, so with Patience::Moment this work is dropped, not queued.
    EXPECT_FALSE(AskDrive("X:\\share", [&] { asked = 100; }));
    EXPECT_EQ(asked, 2);
    // This must precede the removal, or the callback could find null and the wait below might
    // never end.
    told = &answered;
    fs::remove(top_ / "share.silent");
    answered.get_future().wait();
    while (get("X:\\share\\b", 6, change) != 3) std::this_thread::yield();
    EXPECT_EQ(get("X:\\share\\a", 7, change), 2);
    // The four are `a` twice, `b` once and the local file once.
    EXPECT_EQ(asked, 4);
}

// If a window is listing a large folder on a slow drive, other work on this drive must not wait for that.
TEST_F(RemoteDrives, AnswerWhoeverWaitsBeforeAllOthers) {
    const auto listed = std::make_shared<std::promise<void>>();
    const auto nothing = [] {};
    AskDrive(
        "X:\\share", [=] { listed->get_future().wait(); }, Patience::Later);
    // The drive's queue is still blocked by the first work, so this succeeds only because
    // Patience::Seconds uses a separate thread.
    EXPECT_TRUE(AskDrive("X:\\share\\docs", nothing, Patience::Seconds));
    listed->set_value();
}

} // namespace
