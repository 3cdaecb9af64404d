#include "platform/control/processes/machine.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"

#include <atomic>
#include <fcntl.h>
#include <mutex>

namespace platform {

namespace {

// The process that owns the desktop locks a range in the lock file, beginning at this offset. Its length is
// the owner's ProcessNumber, so other processes can read this number.
constexpr off_t kDesktopByte = 4096;

std::atomic<uint32_t> sessionNumber{0}, desktopClaimed{0};

std::string MakeRunFolder() {
    const std::optional<std::string> data = HostPath(std::string(1, BootDrive()) + ":\\");
    if (!data) return {};
    const std::string folder = *data + "/.run";
    mkdir(folder.c_str(), 0700);
    struct stat status;
    if (lstat(folder.c_str(), &status) != 0 || !S_ISDIR(status.st_mode) || status.st_uid != geteuid())
        return {};
    if ((status.st_mode & 077) && chmod(folder.c_str(), 0700) != 0) return {};
    return folder;
}

// The lock file is never closed, because the host drops all locks of a process on a file when the process
// closes any descriptor of it.
int LockFile() {
    static const int file =
        RunFolder().empty() ? -1
                            : open((RunFolder() + "/processes").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    return file;
}

struct flock Range(off_t start, off_t length) {
    struct flock range = {};
    range.l_type = F_WRLCK, range.l_whence = SEEK_SET, range.l_start = start, range.l_len = length;
    return range;
}

bool Claim(off_t start, off_t length) {
    struct flock range = Range(start, length);
    return fcntl(LockFile(), F_SETLK, &range) == 0;
}

// Stores the position and owner of another process's lock in `range`, or returns false if there is none.
bool FindLock(struct flock* range) {
    return fcntl(LockFile(), F_GETLK, range) == 0 && range->l_type != F_UNLCK;
}

void ListBetween(off_t first, off_t last, std::vector<NumberedProcess>& list) {
    struct flock range = Range(first, last - first + 1);
    if (first > last || !FindLock(&range) || range.l_start < first || range.l_start > last) return;
    ListBetween(first, range.l_start - 1, list);
    if (range.l_pid > 0) list.push_back({uint32_t(range.l_start), PID(range.l_pid)});
    ListBetween(range.l_start + 1, last, list);
}

// Allocates a number for this process. The search begins at a number that depends on the process identifier,
// so that a number is not used again soon, and the window handles of an ended process remain invalid.
uint32_t ClaimNumber() {
    for (uint32_t tries = 0; tries < kLastProcessNumber && LockFile() >= 0; tries++) {
        const uint32_t number = (CurrentProcess() + tries) % kLastProcessNumber + 1;
        if (Claim(number, 1)) return number;
    }
    return 0;
}

} // namespace

const std::string& RunFolder() {
    static const std::string* folder = new std::string(MakeRunFolder());
    return *folder;
}

uint32_t ProcessNumber() {
    static const uint32_t number = ClaimNumber();
    return number;
}

std::vector<NumberedProcess> NumberedProcesses() {
    std::vector<NumberedProcess> list = {{ProcessNumber(), CurrentProcess()}};
    ListBetween(1, kLastProcessNumber, list);
    return list;
}

PID ProcessWithNumber(uint32_t number) {
    if (number == ProcessNumber()) return CurrentProcess();
    struct flock range = Range(number, 1);
    return number <= kLastProcessNumber && FindLock(&range) && range.l_pid > 0 ? PID(range.l_pid) : 0;
}

bool IsNumberTaken(uint32_t number) {
    struct flock range = Range(number, 1);
    return number == ProcessNumber() || FindLock(&range);
}

bool HoldsNumbers(const struct stat& file) {
    struct stat own;
    return fstat(LockFile(), &own) == 0 && own.st_ino == file.st_ino && own.st_dev == file.st_dev;
}

bool ClaimDesktop() {
    if (!ProcessNumber() || !Claim(kDesktopByte, ProcessNumber())) return false;
    desktopClaimed = ProcessNumber();
    return true;
}

uint32_t DesktopNumber() {
    struct flock range = Range(kDesktopByte, 1);
    return FindLock(&range) ? uint32_t(range.l_len) : desktopClaimed.load();
}

void SetSessionNumber(uint32_t number) { sessionNumber = number; }
uint32_t SessionNumber() { return sessionNumber; }

} // namespace platform
