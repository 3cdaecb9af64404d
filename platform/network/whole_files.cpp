/*
 * Reads, extends and replaces files in single calls. Reading and appending both go through a
 * helper that opens the file, measures it and closes it again. A replacement is first appended in
 * full to a temporary file, which then takes the target's place, so a failed write leaves the
 * target alone.
 */
#include "platform/network/whole_files.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"

namespace platform::network {

namespace {

template <class Work> int WithFile(Text path, Access access, Work work) {
    struct Guard {
        ~Guard() {
            if (file) CloseFile(file);
        }
        FileHandle file = 0;
    } guard;
    int64_t length = 0;
    if (const int error = OpenFile(path, access, &guard.file)) return error;
    if (const int error = FileLength(guard.file, &length)) return error;
    return work(guard.file, length);
}

} // namespace

APIRET ReadWholeFile(Text path, size_t most, std::string* bytes) {
    bool hasMore = false;
    const int error = WithFile(path, Access::Read, [&](FileHandle file, int64_t length) {
        size_t done = 0;
        // With `most` at 100, a file of 250 bytes gives its first 100 and ERROR_MORE_DATA; one of
        // exactly 100 gives no error.
        hasMore = size_t(length) > most;
        bytes->resize(hasMore ? most : size_t(length));
        const int failure = ReadFile(file, bytes->data(), bytes->size(), &done);
        bytes->resize(done);
        return failure;
    });
    return !error && hasMore ? ERROR_MORE_DATA : ReturnCodeOf(error);
}

APIRET AppendToFile(Text path, Text bytes) {
    return ReturnCodeOf(WithFile(path, Access::Create, [&](FileHandle file, int64_t length) {
        size_t done = 0;
        int error = SeekFile(file, length);
        if (!error) error = WriteFile(file, bytes.data(), bytes.size(), &done);
        // Cuts off what a failed write may have added, back to the length at opening.
        if (error) SetFileLength(file, length);
        return error;
    }));
}

APIRET ReplaceWholeFile(Text path, Text bytes) {
    const std::string full = FullPath(path);
    std::string finished;
    // For C:\A\B.INI, the folder passed is C:\A\, the target's own.
    if (const int error = MakeTemporaryFile(full.substr(0, full.rfind('\\') + 1), "LAN", &finished))
        return ReturnCodeOf(error);
    APIRET code = AppendToFile(finished, bytes);
    if (!code) code = ReturnCodeOf(ReplaceFile(finished, path));
    if (code) RemoveFile(finished);
    return code;
}

} // namespace platform::network
