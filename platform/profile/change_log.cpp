#include "platform/profile/change_log.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/volumes.h"

#include <cstring>
#include <fcntl.h>
#include <zlib.h>

namespace platform {

namespace {

constexpr size_t kWord = sizeof(uint32_t), kHeaderSize = 2 * kWord, kRecordHeader = 2 * kWord;

std::string TwoWords(uint32_t first, uint32_t second) {
    std::string bytes(2 * kWord, '\0');
    memcpy(bytes.data(), &first, kWord);
    memcpy(bytes.data() + kWord, &second, kWord);
    return bytes;
}

uint32_t Word(std::string_view bytes, size_t index) {
    uint32_t word;
    memcpy(&word, bytes.data() + index * kWord, kWord);
    return word;
}

uint32_t Crc(std::string_view bytes) {
    return uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

std::string Header(uint32_t check) { return "PLOG" + TwoWords(check, 0).substr(0, kWord); }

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
        const size_t length = Word(rest, 0);
        const std::string_view record = rest.substr(kRecordHeader, length);
        if (!length || record.size() < length || Crc(record) != Word(rest, 1) || !redo(record)) break;
        rest.remove_prefix(kRecordHeader + length);
    }
    end_ = start + bytes.size() - rest.size();
}

bool ChangeLog::Append(std::string_view changes, unsigned mode) {
    const Descriptor file(open(hostPath_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0600));
    struct stat status;
    if (!check_ || !file || CheckPlain(*file) != 0 || fstat(*file, &status) != 0 ||
        size_t(status.st_size) < end_)
        return false;
    std::string bytes = end_ ? "" : Header(check_);
    bytes.append(TwoWords(uint32_t(changes.size()), Crc(changes))).append(changes);
    size_t done = 0;
    const auto move = [&](size_t at, size_t left) {
        return pwrite(*file, &bytes[at], left, off_t(end_ + at));
    };
    // What may be behind the last record is part of one that was never finished.
    if (ftruncate(*file, off_t(end_)) != 0 || (!end_ && fchmod(*file, mode) != 0) ||
        CheckRoom(*file, int64_t(end_ + bytes.size())) != 0 || MoveAll(move, bytes.size(), &done) != 0)
        return ftruncate(*file, off_t(end_)), false;
    end_ += bytes.size();
    return true;
}

void ChangeLog::Remove() {
    unlink(hostPath_.c_str());
    end_ = 0;
}

} // namespace platform
