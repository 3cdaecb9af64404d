/*
 * Checks sharing between real processes. Each Role is a function that a test starts as a child
 * process, and a child reports a failed step by its exit code. A child that has to be alive during
 * the checks posts the event of Done and then sleeps until the test crashes it, while the others
 * run to their end. The tests create the objects that a child opens by name before they start it,
 * and they vary the case of names, because names are compared in upper case.
 */
#include "platform/control/processes/machine.h"
#include "platform/control/processes/test_process.h"
#include "platform/ipc/links.h"
#include "platform/ipc/pipes.h"
#include "platform/ipc/queues.h"
#include "platform/ipc/semaphores.h"
#include "platform/ipc/shared_memory.h"
#include "platform/ipc/sockets.h"

#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <sys/file.h>
#include <sys/socket.h>

using namespace platform;

namespace {

// The longest wait in milliseconds, which is 60 s. It only has to be longer than a slow machine
// needs, because a wait ends as soon as the expected event happens.
constexpr uint32_t kPatience = 60'000;

// The signal by which a child says that its preparations are complete. Create it before the child
// starts, because TellAndStay fails if it cannot open the event by its name.
class Done {
public:
    Done() { EXPECT_EQ(DosCreateEventSem("\\SEM32\\DONE", &event_, 0, false), NO_ERROR); }
    ~Done() { DosCloseEventSem(event_); }
    APIRET Wait() const { return DosWaitEventSem(event_, kPatience); }

    static int TellAndStay() {
        HEV event = 0;
        if (DosOpenEventSem("\\sem32\\done", &event) || DosPostEventSem(event)) return 1;
        // Keeps everything that the child holds in use until Role::Crash ends it. Returning would
        // let the child end in the normal way.
        for (;;) pause();
    }

private:
    HEV event_ = 0;
};

const Role& holder = Role::Define("holder", [] {
    void* block = nullptr;
    HMTX mutex = 0;
    HQUEUE queue = 0;
    if (DosAllocSharedMem(&block, "\\SHAREMEM\\Held", 29) ||
        DosCreateMutexSem("\\SEM32\\Held", &mutex, 0, true) ||
        DosCreateQueue(&queue, QUE_FIFO, "\\QUEUES\\Held"))
        return 1;
    // The block contains its own address, so that the test can check with one comparison that both
    // processes see the same contents at the same address.
    std::memcpy(block, &block, sizeof block);
    return Done::TellAndStay();
});

TEST(Ipc, WhatACrashedProcessHeldIsFree) {
    const Done done;
    const PID child = holder.Start();
    ASSERT_EQ(done.Wait(), NO_ERROR);
    void* block = nullptr;
    EXPECT_EQ(DosAllocSharedMem(&block, "\\sharemem\\held", 1), ERROR_ALREADY_EXISTS);
    ASSERT_EQ(DosGetNamedSharedMem(&block, "\\sharemem\\HELD"), NO_ERROR);
    EXPECT_EQ(*static_cast<void**>(block), block);
    // The block was allocated with 29 bytes, so 20 are left from offset 9.
    EXPECT_EQ(SharedBytesAt(static_cast<char*>(block) + 9), 20u);
    EXPECT_EQ(DosFreeMem(block), NO_ERROR);
    EXPECT_EQ(DosFreeMem(block), ERROR_INVALID_ADDRESS);

    HMTX mutex = 0;
    HQUEUE queue = 0, anew = 0;
    PID owner = 0;
    uint32_t thread = 0, count = 0;
    ASSERT_EQ(DosOpenMutexSem("\\SEM32\\HELD", &mutex), NO_ERROR);
    EXPECT_EQ(DosRequestMutexSem(mutex, 1), ERROR_TIMEOUT);
    EXPECT_EQ(DosReleaseMutexSem(mutex), ERROR_NOT_OWNER);
    DosQueryMutexSem(mutex, &owner, &thread, &count);
    EXPECT_EQ(owner, child);
    ASSERT_EQ(DosOpenQueue(&owner, &queue, "\\QUEUES\\HELD"), NO_ERROR);

    Role::Crash(child);
    // This process has already freed the block, so the crash of the child removed its last user.
    EXPECT_EQ(DosGetNamedSharedMem(&block, "\\SHAREMEM\\HELD"), ERROR_FILE_NOT_FOUND);
    // The error reports the death of the owner, but the request still makes this thread the new
    // owner. So together with the next request, two releases succeed and the third one fails.
    EXPECT_EQ(DosRequestMutexSem(mutex, kPatience), ERROR_SEM_OWNER_DIED);
    EXPECT_EQ(DosRequestMutexSem(mutex, 0), NO_ERROR);
    EXPECT_EQ(DosCloseMutexSem(mutex), ERROR_SEM_BUSY);
    for (APIRET code : {NO_ERROR, NO_ERROR, ERROR_NOT_OWNER}) EXPECT_EQ(DosReleaseMutexSem(mutex), code);
    EXPECT_EQ(DosCloseMutexSem(mutex), NO_ERROR);
    EXPECT_EQ(DosOpenMutexSem(nullptr, &mutex), ERROR_INVALID_HANDLE);
    EXPECT_EQ(DosWriteQueue(queue, 0, 0, nullptr, 0), ERROR_QUE_INVALID_HANDLE);
    // The name is free again although this process still has the dead owner's queue open.
    EXPECT_EQ(DosCreateQueue(&anew, QUE_FIFO, "\\QUEUES\\HELD"), NO_ERROR);
    DosCloseQueue(queue), DosCloseQueue(anew);
}

// Sends three blocks through the queue and ends. The last byte of each block repeats its priority,
// which shows that the whole block arrives and in which order.
const Role& giver = Role::Define("giver", [] {
    PID owner = 0;
    HQUEUE queue = 0;
    if (DosOpenQueue(&owner, &queue, "\\QUEUES\\A\\B.QUE")) return 1;
    for (uint32_t priority : {1, 7, 3}) {
        void* block = nullptr;
        if (DosAllocSharedMem(&block, nullptr, 100'000)) return 2;
        static_cast<char*>(block)[99'999] = char(priority);
        // The block is given away before it is freed. In the opposite order, this process would no
        // longer have a block to give.
        if (DosGiveSharedMem(block, owner) || DosWriteQueue(queue, 5, 100'000, block, priority) ||
            DosFreeMem(block))
            return 3;
    }
    return 0;
});

// One more than the last number that a process can have here, so it does not collide with a real
// process.
constexpr uint32_t kStranger = kLastProcessNumber + 1;

std::string FileOfStranger(char kind) {
    // Follows the pattern KIND.NUMBER.COUNT.NAME. The number has the process in the bits above the
    // lower 20 and the counter 1 below, like the result of FreeHandle.
    return RunFolder() + '/' + kind + '.' + std::to_string(kStranger << 20 | 1) + ".1.FAR";
}
std::string SocketOfStranger() { return RunFolder() + "/socket" + std::to_string(kStranger) + ".links"; }

// Simulates a process on another computer that uses the same data folder. The host does not say who holds the
// kind of lock that is set here, just as for a lock of another computer.
const Role& stranger = Role::Define("stranger", [] {
    const int numbers = open((RunFolder() + "/processes").c_str(), O_RDWR | O_CREAT, 0600);
    struct flock range = {};
    range.l_type = F_WRLCK, range.l_whence = SEEK_SET, range.l_start = kStranger, range.l_len = 1;
    if (fcntl(numbers, F_OFD_SETLK, &range) != 0) return 1;
    for (const char kind : {'m', 'p'}) {
        const int file = open(FileOfStranger(kind).c_str(), O_RDWR | O_CREAT, 0600);
        // The shared lock makes the exclusive lock in RemoveIfUnused fail, so the file counts as
        // in use. The file stays open on purpose, because closing it would release the lock.
        if (ftruncate(file, 4096) != 0 || flock(file, LOCK_SH) != 0) return 1;
    }
    // This is an ordinary file, which accepts no connections. So TakesLinks returns false for the
    // stranger, as it does for a process on another computer.
    std::ofstream(SocketOfStranger()).put('\0');
    return Done::TellAndStay();
});

TEST(Ipc, WhatAnotherComputerHasIsNeitherWaitedForNorRemoved) {
    const Done done;
    const PID child = stranger.Start();
    ASSERT_EQ(done.Wait(), NO_ERROR);
    HPIPE pipe = 0;
    HMTX mutex = 0;
    EXPECT_EQ(DosOpen("\\PIPE\\FAR", &pipe), ERROR_ACCESS_DENIED);
    EXPECT_EQ(DosWaitNPipe("\\PIPE\\FAR", kPatience), ERROR_ACCESS_DENIED);
    EXPECT_EQ(DosOpenMutexSem("\\SEM32\\FAR", &mutex), ERROR_ACCESS_DENIED);
    // The first call must spare the stranger's socket while the stranger lives, and the second
    // one, after the crash, must remove it.
    RemoveAbandonedFiles();
    EXPECT_TRUE(std::filesystem::exists(SocketOfStranger()));
    Role::Crash(child);
    RemoveAbandonedFiles();
    EXPECT_FALSE(std::filesystem::exists(SocketOfStranger()));
    EXPECT_EQ(DosOpen("\\PIPE\\FAR", &pipe), ERROR_FILE_NOT_FOUND);
}

TEST(Ipc, GivenBlocksOutliveTheirGiverAndComeByPriority) {
    HQUEUE queue = 0;
    ASSERT_EQ(DosCreateQueue(&queue, QUE_PRIORITY, "\\queues\\a\\b.que"), NO_ERROR);
    const PID child = giver.Start();
    // The giver has ended before the first block is read, so the blocks must survive without it.
    ASSERT_EQ(Role::Finish(child).codeResult, 0u);
    QueueElement element = {};
    // They were written in the order 1, 7, 3.
    for (char priority : {7, 3, 1}) {
        ASSERT_EQ(DosReadQueue(queue, &element, 0), NO_ERROR);
        EXPECT_EQ(element.writer, child);
        ASSERT_EQ(SharedBytesAt(element.data), element.length);
        EXPECT_EQ(static_cast<char*>(element.data)[element.length - 1], priority);
        EXPECT_EQ(DosGiveSharedMem(element.data, child), ERROR_INVALID_PROCID);
        EXPECT_EQ(DosFreeMem(element.data), NO_ERROR);
        EXPECT_EQ(DosGetSharedMem(element.data), ERROR_INVALID_ADDRESS);
    }
    EXPECT_EQ(DosReadQueue(queue, &element, 1), ERROR_QUE_EMPTY);
    DosCloseQueue(queue);
    const std::string ownSocket = "socket" + std::to_string(ProcessNumber()) + ".links";
    // Blocks and queues must leave no files behind. Only the list of processes and this process's
    // own socket may remain.
    for (const auto& file : std::filesystem::directory_iterator(RunFolder()))
        EXPECT_TRUE(file.path().filename() == "processes" || file.path().filename() == ownSocket) << file;
}

TEST(Ipc, EventsCountTheirPostsAndBadNamesAreRefused) {
    HEV event = 0;
    uint32_t posts = 0;
    for (const char* name : {"", "\\SEM32\\", "\\PIPE\\A", "\\SEM32\\A*"})
        EXPECT_EQ(DosCreateEventSem(name, &event, 0, false), ERROR_INVALID_NAME) << name;
    // ObjectName turns each slash into a backslash, which is an ordinary character in a file name
    // on Linux. So the name cannot lead out of the run folder.
    ASSERT_EQ(DosCreateEventSem("\\SEM32\\../../x", &event, 0, false), NO_ERROR);
    EXPECT_EQ(DosWaitEventSem(event, 1), ERROR_TIMEOUT);
    // The second post returns an error but is still counted, so the reset reports 2 posts.
    for (APIRET code : {NO_ERROR, ERROR_ALREADY_POSTED}) EXPECT_EQ(DosPostEventSem(event), code);
    EXPECT_EQ(DosResetEventSem(event, &posts), NO_ERROR);
    EXPECT_EQ(posts, 2u);
    EXPECT_EQ(DosResetEventSem(event, &posts), ERROR_ALREADY_RESET);
    EXPECT_EQ(DosRequestMutexSem(event, 0), ERROR_INVALID_HANDLE);
    DosCloseEventSem(event);
}

// Returns the number of the step that failed, or 0. The steps must match the reads and writes of
// the test below in their order.
const Role& pipeClient = Role::Define("pipeClient", [] {
    HPIPE pipe = 0, second = 0;
    uint32_t done = 0;
    char answer[8] = {};
    if (DosWaitNPipe("\\PIPE\\TALK", kPatience) || DosOpen("\\pipe\\talk", &pipe)) return 1;
    if (DosOpen("\\PIPE\\TALK", &second) != ERROR_PIPE_BUSY) return 2;
    // A message of length 0 is a message too, and the server reads it as an empty text before
    // "hello".
    if (DosSetNPHState(pipe, NP_READMODE_MESSAGE) || DosWrite(pipe, "", 0, &done)) return 3;
    if (DosTransactNPipe(pipe, "hello", 5, answer, sizeof answer, &done) || std::strcmp(answer, "yes"))
        return 4;
    // The client ends with both messages unread. The sum is 0 only if both writes succeed, because
    // return codes are not negative.
    return int(DosWrite(pipe, "ab", 2, &done) + DosWrite(pipe, "cde", 3, &done));
});

TEST(Ipc, APipeKeepsMessagesApartUnlessItIsReadAsBytes) {
    HPIPE pipe = 0, other = 0;
    // The 1 permits a single instance of the pipe, so a second DosCreateNPipe and a second client
    // are both refused as busy.
    const uint32_t mode = NP_TYPE_MESSAGE | NP_READMODE_MESSAGE | 1;
    EXPECT_EQ(DosOpen("\\PIPE\\TALK", &pipe), ERROR_FILE_NOT_FOUND);
    ASSERT_EQ(DosCreateNPipe("\\PIPE\\TALK", &pipe, NP_ACCESS_DUPLEX, mode, 0, 0, 0), NO_ERROR);
    EXPECT_EQ(DosCreateNPipe("\\PIPE\\TALK", &other, NP_ACCESS_DUPLEX, mode, 0, 0, 0), ERROR_PIPE_BUSY);
    EXPECT_EQ(DosWaitNPipe("\\PIPE\\TALK", 1), ERROR_SEM_TIMEOUT);
    const PID child = pipeClient.Start();
    ASSERT_EQ(DosConnectNPipe(pipe), NO_ERROR);
    char buffer[16];
    uint32_t done = 0, state = 0;
    auto read = [&](uint32_t size, APIRET code) {
        EXPECT_EQ(DosRead(pipe, buffer, size, &done), code);
        return std::string(buffer, done);
    };
    EXPECT_EQ(read(9, NO_ERROR), "");
    // The buffer is shorter than the message "hello", so the rest of the message stays for the
    // next read.
    EXPECT_EQ(read(3, ERROR_MORE_DATA), "hel");
    EXPECT_EQ(read(9, NO_ERROR), "lo");
    DosWrite(pipe, "yes", 3, &done);
    EXPECT_EQ(Role::Finish(child).codeResult, 0u);

    AVAILDATA available = {};
    DosPeekNPipe(pipe, buffer, sizeof buffer, &done, &available, &state);
    // The client has gone, but its data is still there: 2 + 3 bytes in all, of which 2 belong to
    // the first message.
    EXPECT_EQ(std::tuple(state, available.cbpipe, available.cbmessage),
              std::tuple(uint32_t(NP_STATE_CLOSING), 5u, 2u));
    // Turns off the message mode for reading, so one read joins "ab" and "cde". The empty read
    // after it is the end of the data.
    DosSetNPHState(pipe, 0);
    EXPECT_EQ(read(9, NO_ERROR), "abcde");
    EXPECT_EQ(read(9, NO_ERROR), "");
    EXPECT_EQ(DosWrite(pipe, "x", 1, &done), ERROR_BROKEN_PIPE);
    DosDisConnectNPipe(pipe);
    read(9, ERROR_PIPE_NOT_CONNECTED);
    DosClose(pipe);
}

TEST(Ipc, APacketOfAnAbsurdLengthClosesItsLink) {
    ASSERT_TRUE(OpenLinks());
    const Descriptor socket = Connect(ProcessNumber(), "links", SOCK_STREAM);
    // The first four bytes give a length of 4,294,967,295, which is above kLargestPacket. So
    // Receive returns false, and the serving thread closes the link.
    const std::string nonsense(64, '\xFF');
    ASSERT_EQ(write(*socket, nonsense.data(), nonsense.size()), 64);
    EXPECT_TRUE(WaitFor(*socket, POLLHUP, kPatience));

    Packet packet(kFirstFreeKind, 1000); // read as the length of a text that is missing
    std::string text;
    EXPECT_FALSE(packet.Read(text));
}

} // namespace
