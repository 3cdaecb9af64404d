/*
 * Keeps checked records in a file, one after another. `end_` ties the methods together: Read moves
 * it past the records that pass their checks and are accepted, and Append writes there and moves
 * it on. Begin and Remove set it to 0, with which Append starts the log over with a new header. So
 * Read has to come between Begin and Append, or Append would delete the records already stored.
 */
#include "platform/profile/change_log.h"

#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/write_place.h"

#include <fcntl.h>
#include <zlib.h>

namespace platform {

namespace {

constexpr size_t kWord = sizeof(uint32_t), kHeaderSize = 2 * kWord, kRecordHeader = 2 * kWord;

uint32_t Crc(std::string_view bytes) {
    return uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

std::string Header(uint32_t check) { return "PLOG" + Bytes(check, kWord); }

// Returns fewer bytes if the file ends before `end`, so a file too short for a header never
// matches one.
std::string ReadFrom(int file, size_t start, size_t end) {
    std::string bytes(end - start, '\0');
    size_t done = 0;
    MoveAll([&](size_t at, size_t left) { return pread(file, &bytes[at], left, off_t(start + at)); },
            bytes.size(), &done);
    bytes.resize(done);
    return bytes;
}

} // namespace

void ChangeLog::Begin(std::string hostPath, uint32_t check) {
    hostPath_ = std::move(hostPath);
    check_ = check;
    end_ = 0;
}

void ChangeLog::Read(const std::function<bool(std::string_view)>& redo) {
    struct stat status;
    if (!check_ || stat(hostPath_.c_str(), &status) != 0 || size_t(status.st_size) <= end_) return;
    const Descriptor file(open(hostPath_.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    if (!file || CheckPlain(*file) != 0 || ReadFrom(*file, 0, kHeaderSize) != Header(check_)) return;

    const size_t start = end_ ? end_ : kHeaderSize;
    const std::string bytes = ReadFrom(*file, start, std::max(start, size_t(status.st_size)));
    std::string_view rest = bytes;
    while (rest.size() > kRecordHeader) {
        ByteReader reader(rest);
        const uint32_t length = reader.Number(kWord), crc = reader.Number(kWord);
        const std::string_view record = reader.Take(length);
        if (!length || !reader || Crc(record) != crc || !redo(record)) break;
        rest.remove_prefix(kRecordHeader + length);
    }
    // From 8, a whole record of 18 bytes and 5 bytes of an unfinished one leave 5 in `rest`, so
    // `end_` becomes 8 + 23 - 5 = 26.
    end_ = start + bytes.size() - rest.size();
}

bool ChangeLog::Append(std::string_view changes, unsigned mode) {
    Descriptor file(-1);
    struct stat status;
    // In a file shorter than `end_`, writing at `end_` would leave a gap of zeros.
    if (!check_ || OpenToWrite(hostPath_, O_RDWR | O_CREAT | O_NONBLOCK, 0600, &file) ||
        CheckPlain(*file) != 0 || fstat(*file, &status) != 0 || size_t(status.st_size) < end_)
        return false;
    std::string bytes = end_ ? "" : Header(check_);
    bytes.append(Bytes(changes.size(), kWord)).append(Bytes(Crc(changes), kWord)).append(changes);
    size_t done = 0;
    const auto move = [&](size_t at, size_t left) {
        return pwrite(*file, &bytes[at], left, off_t(end_ + at));
    };
    // Also runs after a failed write, so that no half-written record stays behind.
    const auto cut = [&] { return ftruncate(*file, off_t(end_)) == 0; };
    // Removes what follows the last record: a part of a record that was never finished.
    if (!cut() || (!end_ && fchmod(*file, mode) != 0) ||
        CheckRoom(*file, int64_t(end_ + bytes.size())) != 0 || MoveAll(move, bytes.size(), &done) != 0)
        return cut(), false;
    // Moves only after the whole write, so another try starts at the same place.
    end_ += bytes.size();
    return true;
}

void ChangeLog::Remove() {
    unlink(hostPath_.c_str());
    end_ = 0;
}

} // namespace platform
