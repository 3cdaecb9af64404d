// Tests with a simulated drive of another machine, which can be silent.
#include "support/files/remote_file.h"

#include "platform/control/clock.h"
#include "support/atom.h"
#include "support/files/block_cache.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"

#include <algorithm>
#include <cerrno>
#include <condition_variable>
#include <deque>
#include <gtest/gtest.h>
#include <mutex>
#include <optional>

using namespace support;

namespace {

constexpr int32_t kLength = 8'000'000; // more than fits into the block cache

uint8_t ByteAt(int64_t offset) { return uint8_t(uint32_t(offset) * 2654435761u >> 24); }

struct TestDrive {
    std::mutex mutex;
    std::condition_variable changed;
    bool isSilent = false;
    int error = 0; // that all reads return
    bool canReopen = false;
    int64_t length = kLength;       // the present length of the file
    std::optional<int64_t> inOrder; // if set, the only offset that can be read next

    void Set(auto change) {
        const std::lock_guard lock(mutex);
        change();
        changed.notify_all();
    }
};
TestDrive* drive; // never destroyed, because a thread may still read from it

int Read(platform::FileHandle, int64_t position, void* buffer, size_t count, size_t* done) {
    std::unique_lock lock(drive->mutex);
    drive->changed.wait(lock, [] { return !drive->isSilent; });
    *done = 0;
    if (drive->error) return drive->error;
    if (drive->inOrder && *drive->inOrder != position) return EOPNOTSUPP;
    *done = size_t(std::clamp<int64_t>(drive->length - position, 0, int64_t(count)));
    for (size_t i = 0; i < *done; i++) static_cast<uint8_t*>(buffer)[i] = ByteAt(position + int64_t(i));
    if (drive->inOrder) *drive->inOrder += int64_t(*done);
    return 0;
}

platform::FileHandle Reopen() {
    const std::lock_guard lock(drive->mutex);
    if (!drive->canReopen) return 0;
    drive->error = 0;
    return INT32_MAX;
}

std::optional<RemoteFile> remote;

const RTFileSys kRemoteFiles = {
    .open = [](RTPathName, int16_t, RTMDFile* file) -> RTErrorCode {
        remote.emplace(0, kLength, Reopen, Read);
        return *file = 1, 0;
    },
    .close = [](RTMDFile) -> RTErrorCode { return remote.reset(), 0; },
    .setPos = [](RTMDFile, int32_t) -> RTErrorCode { return 0; },
    .getEOF = [](RTMDFile, int32_t* length) -> RTErrorCode { return *length = kLength, 0; },
    .rename = [](RTMDFile*, RTPathName, RTPathName) -> RTErrorCode {
        remote.emplace(0, kLength, Reopen, Read);
        return 0;
    },
    .copyPath = [](RTPathName path) { return path; },
    .releasePath = [](RTPathName) {},
    .getFileSysName = [] { return RTAtomFromString("Remote"); },
    .getFlags = [](RTMDFile) { return kFileIsRemote; },
    .yield = [](RTMDFile) { remote->Yield(); },
    .requestRanges = [](RTMDFile, RTFile* file, const RTByteRange* ranges, int32_t count) -> RTErrorCode {
        return remote->Request(file, ranges, count);
    },
    .getStatus = [](RTMDFile) -> int32_t { return 0; },
};

class RemoteFileTest : public testing::Test {
protected:
    RemoteFileTest() {
        static auto& drives = *new std::deque<TestDrive>;
        drive = &drives.emplace_back();
        file_.reset(RTFileOpen(&kRemoteFiles, nullptr, kFileRead));
    }
    ~RemoteFileTest() override {
        drive->Set([] { drive->isSilent = false; });
        file_.reset();
        BlockCacheShutdown();
    }
    // Returns the error, or 0 if all bytes are right.
    RTErrorCode ReadAt(int32_t offset, int32_t count) {
        return RTTry([&] {
            std::vector<uint8_t> data(size_t(count), 0);
            RTFileSetPos(file_.get(), offset);
            EXPECT_EQ(RTFileRead(file_.get(), data.data(), count), count);
            for (int32_t i = 0; i < count; i++)
                if (data[size_t(i)] != ByteAt(offset + i)) return void(ADD_FAILURE() << "at " << offset + i);
        });
    }
    RTErrorCode ReadSoonAt(int32_t offset, int32_t count) {
        const RTNeverWait neverWait(file_.get());
        return ReadAt(offset, count);
    }
    RTFilePtr file_;
};

} // namespace

TEST_F(RemoteFileTest, IsReadAsAWholeAndInParts) {
    EXPECT_EQ(ReadAt(1'234'567, 100), 0u);
    EXPECT_EQ(ReadAt(0, kLength), 0u);
    for (int32_t offset = 0; offset < kLength - 5000; offset += 54'321) EXPECT_EQ(ReadAt(offset, 5000), 0u);
}

// A range that was requested arrives when the drive answers again, even if it was silent for longer than a
// server may be.
TEST_F(RemoteFileTest, WhatWasReadStaysWhileTheDriveIsSilent) {
    platform::ManualClock clock;
    platform::SetClock(&clock);
    EXPECT_EQ(ReadAt(0, 5'000'000), 0u);
    drive->Set([] { drive->isSilent = true; });
    EXPECT_EQ(ReadSoonAt(7'000'000, 10), kErrorNotThereYet);
    EXPECT_TRUE(remote->IsLate());
    EXPECT_EQ(ReadSoonAt(100'000, 10'000), 0u);
    {
        const RTNoWaiting canceled;
        EXPECT_EQ(ReadAt(7'000'000, 10), kErrorTransferAborted);
    }
    clock.Wait(600'000);
    EXPECT_EQ(ReadSoonAt(7'000'000, 10), kErrorNotThereYet);
    drive->Set([] { drive->isSilent = false; });
    EXPECT_EQ(ReadAt(7'000'000, 10), 0u);
    EXPECT_EQ(ReadAt(7'900'000, 10), 0u);
    EXPECT_FALSE(remote->IsLate());
    platform::SetClock(nullptr);
}

// Data that was only read ahead was not compared with the later version. So it must be read again.
TEST_F(RemoteFileTest, ALaterVersionIsReadAnew) {
    EXPECT_EQ(ReadAt(0, 10), 0u);
    remote->ContinueWith(0);
    drive->Set([] { drive->isSilent = true; });
    EXPECT_EQ(ReadSoonAt(0, 10), 0u);
    EXPECT_EQ(ReadSoonAt(8000, 10), kErrorNotThereYet);
}

// The file system closes a file to rename it, and forgets the ranges that were requested.
TEST_F(RemoteFileTest, ARenamedFileRequestsItsDataAgain) {
    drive->Set([] { drive->isSilent = true; });
    EXPECT_EQ(ReadSoonAt(1'000'000, 10), kErrorNotThereYet);
    EXPECT_EQ(RTFileRename(file_.get(), nullptr), 0u);
    drive->Set([] { drive->isSilent = false; });
    // Without this limit, a fault would make the read wait forever.
    const auto isThousandth = [](RTWord count) -> RTBool { return ++*reinterpret_cast<int*>(count) == 1000; };
    int count = 0;
    const RTWaitLimit limit(isThousandth, reinterpret_cast<RTWord>(&count));
    EXPECT_EQ(ReadAt(1'000'000, 10), 0u);
}

TEST_F(RemoteFileTest, AnErrorEndsOnlyTheReadsOfThatTime) {
    EXPECT_EQ(ReadAt(0, 10), 0u);
    drive->Set([] { drive->error = EIO; });
    EXPECT_EQ(ReadAt(1'000'000, 10), kErrorFileData);
    EXPECT_EQ(ReadAt(0, 10), 0u);
    drive->Set([] { drive->canReopen = true; });
    EXPECT_EQ(ReadAt(500'000, 10), 0u);
    drive->Set([] { drive->length = 1'500'000; }); // another program has shortened the file
    EXPECT_EQ(ReadAt(1'000'000, 10), 0u);
    EXPECT_EQ(ReadAt(1'499'990, 100), kErrorFileData);
    EXPECT_EQ(ReadAt(1'400'000, 100'000), 0u);
}

TEST_F(RemoteFileTest, ADriveThatReadsOnlyInOrderIsReadInOrder) {
    drive->Set([] { drive->inOrder = 0; });
    EXPECT_EQ(ReadAt(kLength - 1000, 1000), 0u);
    EXPECT_EQ(ReadAt(10, 2'000'000), 0u);
    file_.reset(); // the drive can only continue where this file has ended
    file_.reset(RTFileOpen(&kRemoteFiles, nullptr, kFileRead));
    EXPECT_EQ(ReadAt(1000, 1000), kErrorFileMustBeCopied);
}
