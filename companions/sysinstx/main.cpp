// SYSINSTX gives a drive its boot record.
//
//     sysinstx TARGET: SOURCE:
//
// Our drives have no sectors, so the record is the file OS2BOOT at the top: the source's if it has one
// for the same file system, else a short text that names the file system and the loader.
#include "platform/control/files/files.h"
#include "platform/control/files/volumes.h"

#include <cstdio>
#include <cstring>

using namespace platform;

namespace {

constexpr char kRecord[] = "\\OS2BOOT";
constexpr size_t kLongestRecord = 64 << 10;

std::optional<Volume> VolumeOf(const char* word) {
    return std::strlen(word) == 2 && word[1] == ':' ? QueryVolume(word[0]) : std::nullopt;
}

std::string RecordOf(const std::string& drive) {
    std::string record(kLongestRecord, '\0');
    FileHandle file = 0;
    size_t length = 0;
    if (OpenFile(drive + kRecord, Access::Read, &file) != 0) return "";
    if (ReadFile(file, record.data(), record.size(), &length) != 0) length = 0;
    CloseFile(file);
    return record.substr(0, length);
}

int WriteRecord(const std::string& drive, const std::string& record) {
    FileHandle file = 0;
    size_t written = 0;
    int error = OpenFile(drive + kRecord, Access::Create, &file);
    if (error) return error;
    if (!(error = SetFileLength(file, 0))) error = WriteFile(file, record.data(), record.size(), &written);
    const int closing = CloseFile(file);
    return error ? error : closing;
}

} // namespace

int main(int count, char** words) {
    const std::optional<Volume> target = count == 3 ? VolumeOf(words[1]) : std::nullopt;
    const std::optional<Volume> source = count == 3 ? VolumeOf(words[2]) : std::nullopt;
    if (!target || !source) return std::fputs("Usage: SYSINSTX TARGET: SOURCE:\n", stderr), 1;
    std::string record = source->fileSystem == target->fileSystem ? RecordOf(words[2]) : "";
    if (record.empty()) record = "system " + target->fileSystem + "\r\nloader OS2LDR\r\n";
    const int error = WriteRecord(words[1], record);
    if (error) std::fprintf(stderr, "SYSINSTX: %s %s\n", words[1], std::strerror(error));
    return error != 0;
}
