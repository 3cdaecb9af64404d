// Tests of files that arrive over time. A server in another process delivers the requested data in pieces, in
// random order.
#include "support/files/file.h"

#include "support/atom.h"
#include "support/files/block_cache.h"
#include "support/files/read_mode.h"

#include "platform/control/clock.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

using namespace support;

namespace {

// Returns the byte at an offset. All test files have the same contents.
uint8_t ByteAt(int32_t offset) { return uint8_t(uint32_t(offset) * 2654435761u >> 24); }

// One call of `read` or `write` may move fewer bytes than asked, so this repeats until `size` is
// used up. It returns false on an error or at the end of the stream.
bool Transfer(ssize_t (*move)(int, void*, size_t), int socket, void* data, size_t size) {
    for (auto* at = static_cast<char*>(data); size > 0;) {
        ssize_t done = move(socket, at, size);
        if (done <= 0) return false;
        at += done;
        size -= size_t(done);
    }
    return true;
}
// `write` takes a `const void*`, so its type does not fit the `move` parameter without this
// wrapper.
ssize_t Send(int socket, void* data, size_t size) { return write(socket, data, size); }
ssize_t Receive(int socket, void* data, size_t size) { return read(socket, data, size); }

// The server process. It reads ranges up to one with the length 0, and then sends the data of all these
// ranges.
[[noreturn]] void Serve(int socket) {
    // The fixed seed gives the same order of pieces in each run.
    std::mt19937 random(1);
    std::vector<RTByteRange> pieces;
    RTByteRange range;
    // The loop ends when the test closes its socket, because `read` then returns 0.
    while (Transfer(Receive, socket, &range, sizeof range)) {
        // A range of 4096 bytes becomes four pieces of 1000 and one of 96. The closing range with
        // the length 0 adds none.
        for (int32_t done = 0; done < range.length; done += 1000) {
            pieces.push_back({range.offset + done, std::min(1000, range.length - done)});
        }
        // Sending starts only after the closing range, so pieces of all ranges in one request are
        // mixed. Different requests are still answered in order.
        if (range.length > 0) continue;
        std::shuffle(pieces.begin(), pieces.end(), random);
        for (RTByteRange& piece : pieces) {
            uint8_t data[1000];
            for (int32_t i = 0; i < piece.length; i++) data[i] = ByteAt(piece.offset + i);
            // The range goes ahead of its data, since ReceivePiece takes the length from it.
            Transfer(Send, socket, &piece, sizeof piece);
            Transfer(Send, socket, data, size_t(piece.length));
        }
        pieces.clear();
    }
    // This process is a copy of the test process. `_exit` ends it without running exit handlers or
    // flushing output buffers that it inherited.
    _exit(0);
}

// The state of the file system that gets its data from the server. Only one file is open at a time.
struct Server {
    int32_t length;
    int socket = -1;
    pid_t process = 0;
    RTFile* file = nullptr;
    // All requested ranges, in the order of the requests and without the closing ranges.
    std::vector<RTByteRange> asked;
    // Counts messages, not ranges: one request may carry several.
    int requests = 0;
    int32_t status = 0;
    int32_t position = 0;
    bool isSilent = false;
    bool failsOnce = false;
};
// The procedures in `serverFiles` are lambdas without captures, so they can share state only
// through a global variable.
Server server;

void Request(const RTByteRange* ranges, int32_t count) {
    server.requests++;
    server.asked.insert(server.asked.end(), ranges, ranges + count);
    std::vector<RTByteRange> message(ranges, ranges + count);
    // The count is not sent. This empty range tells Serve that the request is complete.
    message.push_back({0, 0});
    Transfer(Send, server.socket, message.data(), message.size() * sizeof(RTByteRange));
}

// Blocks until a whole piece has come, so a request must still have unreceived pieces. The buffer
// is large enough because Serve sends at most 1000 bytes at once.
void ReceivePiece() {
    RTByteRange piece;
    uint8_t data[1000];
    Transfer(Receive, server.socket, &piece, sizeof piece);
    Transfer(Receive, server.socket, data, size_t(piece.length));
    RTFilePushData(server.file, data, piece.offset, piece.length);
}

const RTFileSys serverFiles = {
    .open = [](RTPathName, int16_t, RTMDFile* file) -> RTErrorCode { return *file = 1, 0; },
    .close = [](RTMDFile) -> RTErrorCode { return 0; },
    .setPos = [](RTMDFile, int32_t position) -> RTErrorCode { return server.position = position, 0; },
    .getEOF = [](RTMDFile, int32_t* length) -> RTErrorCode { return *length = server.length, 0; },
    .copyPath = [](RTPathName path) { return path; },
    .releasePath = [](RTPathName) {},
    .getFileSysName = [] { return RTAtomFromString("Server"); },
    .getFlags = [](RTMDFile) { return kFileIsArriving | kFileIsSlow; },
    .yield =
        [](RTMDFile) {
            if (!server.isSilent) ReceivePiece();
        },
    .requestRanges = [](RTMDFile, RTFile* file, const RTByteRange* ranges, int32_t count) -> RTErrorCode {
        server.file = file;
        // The flag is cleared before the error is raised, so just one request fails. Nothing was
        // sent or counted for it.
        if (std::exchange(server.failsOnce, false)) Raise(kErrorOutOfMemory);
        if (count > 0) Request(ranges, count);
        return 0;
    },
    .getStatus = [](RTMDFile) { return server.status; },
};

class ArrivalTest : public testing::Test {
protected:
    void Start(int32_t length) {
        int sockets[2];
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, sockets), 0);
        // Fields that are not named here get their defaults, so nothing is left over from an
        // earlier test.
        server = {.length = length, .socket = sockets[0]};
        server.process = fork();
        if (server.process == 0) {
            // If the server kept its copy of this end, its `read` would never see the end of the
            // stream, and the destructor would wait forever.
            close(sockets[0]);
            Serve(sockets[1]);
        }
        close(sockets[1]);
        file_.reset(RTFileOpen(&serverFiles, nullptr, kFileRead));
    }
    // The socket must be closed before `waitpid`, because that is what ends Serve. The shutdown
    // deletes the shared backing store, so the next test starts without one.
    ~ArrivalTest() override {
        file_.reset();
        close(server.socket);
        waitpid(server.process, nullptr, 0);
        BlockCacheShutdown();
    }
    // Reads `count` bytes, checks them, and returns how many there were.
    int32_t ReadAt(int32_t offset, int32_t count) {
        std::vector<uint8_t> data(static_cast<size_t>(count));
        RTFileSetPos(file_.get(), offset);
        int32_t done = RTFileRead(file_.get(), data.data(), count);
        // Counts the correct bytes up to the first wrong one, so a mismatch is reported once, with
        // its place.
        int32_t right = 0;
        while (right < done && data[size_t(right)] == ByteAt(offset + right)) right++;
        EXPECT_EQ(right, done) << "at " << offset;
        EXPECT_EQ(RTFileGetPos(file_.get()), offset + done);
        return done;
    }
    RTFilePtr file_;
};

} // namespace

TEST_F(ArrivalTest, AReadWaitsForPiecesOutOfOrder) {
    Start(100'000);
    EXPECT_EQ(ReadAt(50'000, 4096), 4096);
    EXPECT_EQ(ReadAt(40'000, 40'000), 40'000);
    // Only 1000 bytes are left between 99,000 and the end of the file.
    EXPECT_EQ(ReadAt(99'000, 4096), 1000);
    EXPECT_EQ(ReadAt(0, 100'000), 100'000);
    EXPECT_EQ(ReadAt(20'000, 70'000), 70'000);
    // Every byte must have been requested once.
    std::ranges::sort(server.asked, {}, &RTByteRange::offset);
    int32_t end = 0;
    // Sorted by offset, each range must start where the one before it ended. A gap or a byte
    // requested twice breaks this chain.
    for (const RTByteRange& range : server.asked) {
        EXPECT_EQ(range.offset, end);
        EXPECT_LE(range.length, kLongestByteRange);
        end = range.offset + range.length;
    }
    EXPECT_EQ(end, 100'000);
}

TEST_F(ArrivalTest, AReaderThatMustNotWaitIsToldToComeBack) {
    Start(10'000);
    EXPECT_FALSE(RTFileRaiseIfBusy(file_.get(), true));
    int attempts = 0;
    RTErrorCode error = 0;
    // Pieces received in a failed attempt must be kept, or the loop would never end. 4096 bytes
    // need at least five pieces.
    do {
        attempts++;
        error = RTTry([&] { EXPECT_EQ(ReadAt(1000, 4096), 4096); });
    } while (error == kErrorNotThereYet);
    EXPECT_EQ(error, 0u);
    EXPECT_GT(attempts, 3); // each of them receives one piece
    // The repeated attempts must not request the same data again.
    EXPECT_EQ(server.requests, 1);
}

// The file is larger than the cache. Most of its data is evicted before it is read again.
TEST_F(ArrivalTest, DataStayRightWhenThereIsMoreThanTheCacheHolds) {
    // The temporary file of the block cache grows to at most 4,196,000 bytes, about a fifth of
    // this length.
    constexpr int32_t kLength = 20'000'000;
    Start(kLength);
    EXPECT_EQ(ReadAt(0, kLength), kLength);
    // Taken after the first pass, so that the last check counts only requests for evicted data.
    int requests = server.requests;
    std::mt19937 random(2);
    for (int i = 0; i < 200; i++) ReadAt(int32_t(random() % kLength), 50'000);
    EXPECT_GT(server.requests, requests + 100);
}

TEST_F(ArrivalTest, GivesUpWhenNothingComes) {
    platform::ManualClock clock;
    platform::SetClock(&clock);
    Start(10'000);
    RTFileRaiseIfBusy(file_.get(), true);
    // A yield would receive a piece, and then the read could succeed.
    RTFileSetMode(file_.get(), kFileDontYield, kFileDontYield);
    // The cases build on each other, because the waits add up: 0, then 299,000, then 300,000,
    // where the read times out.
    const struct {
        uint32_t wait;
        int32_t status;
        RTErrorCode error;
    } cases[] = {
        {0, 0, kErrorNotThereYet},     {299'000, 0, kErrorNotThereYet},
        {1000, 0, kErrorTimeOut},      {0, kStatusAborted, kErrorTransferAborted},
        {0, 0, kErrorTransferAborted}, // remains aborted
    };
    for (auto& c : cases) {
        clock.Wait(c.wait);
        server.status = c.status;
        EXPECT_EQ(RTTry([&] { ReadAt(0, 10); }), c.error);
    }
    // `clock` is a local variable, so it must not stay installed after the test.
    platform::SetClock(nullptr);
}

TEST_F(ArrivalTest, AReadThatWaitsEndsAtItsLimit) {
    Start(10'000);
    server.isSilent = true;
    int asked = 0;
    // Ends the wait at its third call. The client data is the address of the counter.
    const auto thirdTime = [](RTWord count) -> RTBool { return ++*reinterpret_cast<int*>(count) == 3; };
    {
        const RTWaitLimit limit(thirdTime, reinterpret_cast<RTWord>(&asked));
        // This inner limit never ends the wait. The outer one must still be consulted while both
        // exist.
        const RTWaitLimit unlimited([](RTWord) -> RTBool { return false; }, 0);
        EXPECT_EQ(RTTry([&] { ReadAt(0, 10); }), kErrorTransferAborted);
    }
    server.isSilent = false;
    EXPECT_EQ(ReadAt(0, 10), 10); // the file can still be read
    EXPECT_EQ(asked, 3);
}

TEST_F(ArrivalTest, AsksAgainForWhatWasForgotten) {
    Start(10'000);
    // The second range reaches beyond the end at 10,000, so only 1000 of its 5000 bytes are
    // requested.
    RTByteRange ranges[] = {{0, 100}, {9000, 5000}};
    RTFileMReadRequest(file_.get(), ranges, 2);
    // Both ranges are already outstanding, so this call must send nothing.
    RTFileMReadRequest(file_.get(), ranges, 2);
    EXPECT_EQ(server.asked, (std::vector<RTByteRange>{{0, 100}, {9000, 1000}}));
    RTFileClearOutstandingMReads(file_.get());
    // The first range counts as missing again, which makes this the second request.
    RTFileMReadRequest(file_.get(), ranges, 1);
    EXPECT_EQ(server.requests, 2);
}

TEST_F(ArrivalTest, AsksAgainAfterAFailedRequest) {
    Start(10'000);
    // The error comes before anything is sent. If the file still took the range as requested, the
    // second read would wait for data that never come.
    server.failsOnce = true;
    EXPECT_EQ(RTTry([&] { ReadAt(0, 10); }), kErrorOutOfMemory);
    EXPECT_EQ(ReadAt(0, 10), 10);
}

TEST(ByteRangeSet, AddsRemovesAndSubtracts) {
    using Ranges = std::vector<RTByteRange>;
    auto rangesOf = [](const RTByteRangeSet& set) { return Ranges(set.ranges.begin(), set.ranges.end()); };
    RTByteRangeSet set, wanted, missing;
    // Append splits a long range into parts of at most 30,000 bytes.
    RTByteRangeSetAppend(&set, 0, 70'000);
    EXPECT_EQ(rangesOf(set), (Ranges{{0, 30'000}, {30'000, 30'000}, {60'000, 10'000}}));

    RTByteRangeSetClear(&set);
    RTByteRangeSetAppend(&set, 0, 30);
    // Adjacent ranges are not merged: {0, 30} and {30, 30} stay separate.
    RTByteRangeSetAppend(&set, 30, 30);
    // Removing byte 20 from the middle of {0, 30} leaves {0, 20} and {21, 9}.
    RTByteRangeSetRemove(&set, 20, 1);
    EXPECT_EQ(rangesOf(set), (Ranges{{0, 20}, {21, 9}, {30, 30}}));

    RTByteRangeSetAppend(&wanted, 10, 90);
    // Subtracts the first set from the second. Of the bytes 10 to 99, `set` lacks only 20 and 60
    // to 99.
    RTByteRangeSetDifference(&set, &wanted, &missing);
    EXPECT_EQ(rangesOf(missing), (Ranges{{20, 1}, {60, 40}}));
    // The source may also be the destination. Only the missing parts are added, at the end, so the
    // set is not sorted by offset.
    RTByteRangeSetAdd(&set, &set, 10, 90);
    EXPECT_EQ(rangesOf(set), (Ranges{{0, 20}, {21, 9}, {30, 30}, {20, 1}, {60, 40}}));
    // The set now covers 0 to 99 completely, so nothing is added.
    RTByteRangeSetAdd(&set, &set, 0, 100);
    EXPECT_EQ(RTByteRangeSetCount(&set), 5);
}
