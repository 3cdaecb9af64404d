// SYSINSTX writes the boot record of a drive.
//
//     sysinstx TARGET: SOURCE:
//
// The suite's drives are folders without sectors, so the boot record is the file OS2BOOT in the drive's root.
// It is copied from a source drive with the same file system and a boot record. Otherwise it is a short text
// that names the file system and the loader.
#include "platform/control/files/files.h"
#include "platform/control/files/volumes.h"

#include <cstdio>
#include <cstring>

using namespace platform;

namespace {

constexpr char kRecord[] = "\\OS2BOOT";
constexpr size_t kLongestRecord = 64 << 10;

bool IsDrive(const char* word) { return std::strlen(word) == 2 && word[1] == ':'; }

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
    if (count != 3 || !IsDrive(words[1]) || !IsDrive(words[2]))
        return std::fputs("Usage: SYSINSTX TARGET: SOURCE:\n", stderr), 1;
    const std::optional<Volume> target = QueryVolume(words[1][0]), source = QueryVolume(words[2][0]);
    if (!target || !source)
        return std::fprintf(stderr, "SYSINSTX: there is no drive %s\n", words[target ? 2 : 1]), 1;
    std::string record = source->fileSystem == target->fileSystem ? RecordOf(words[2]) : "";
    if (record.empty()) record = "system " + target->fileSystem + "\r\nloader OS2LDR\r\n";
    const int error = WriteRecord(words[1], record);
    if (error) std::fprintf(stderr, "SYSINSTX: %s %s\n", words[1], std::strerror(error));
    return error != 0;
}
