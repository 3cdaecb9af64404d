/*
 * Reads, appends to and replaces files in one call each. Reading and appending share a helper that
 * opens the file, measures it and closes it again. Replacing first tries an unnamed file, then a
 * named draft that the append function fills. Only a target that turns out to be a device or a
 * pipe is written to directly.
 */
#include "platform/control/files/whole_file.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/write_place.h"

#include <cerrno>
#include <fcntl.h>

namespace platform {

namespace {

// The guard closes the handle on each return after a successful opening, also if FileLength or
// `work` fails.
template <class Work> int WithFile(std::string_view path, Access access, Work work) {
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

int ReadWholeFile(std::string_view path, size_t limit, std::string* bytes) {
    bytes->clear();
    return WithFile(path, Access::Read, [&](FileHandle file, int64_t length) {
        // Checked before the resize, so a huge file takes no memory. A file of exactly `limit`
        // bytes is still read.
        if (uint64_t(length) > limit) return EMSGSIZE;
        size_t done = 0;
        bytes->resize(size_t(length));
        const int error = ReadFile(file, bytes->data(), bytes->size(), &done);
        // The file may have shrunk since it was measured. If 60 of 100 bytes were read, 60 remain.
        bytes->resize(error ? 0 : done);
        return error;
    });
}

int AppendToFile(std::string_view path, std::string_view bytes) {
    return WithFile(path, Access::Create, [&](FileHandle file, int64_t length) {
        size_t done = 0;
        int error = SeekFile(file, length);
        if (!error) error = WriteFile(file, bytes.data(), bytes.size(), &done);
        // Removes what a failed write has already added. A file that this call created stays, with
        // length 0.
        if (error) SetFileLength(file, length);
        return error;
    });
}

static int ReplaceByDraft(const std::string& target, std::string_view bytes, bool syncs) {
    std::string draft;
    // The draft goes into the target's own folder: for C:\A\B.TXT, this is C:\A\.
    int error = MakeTemporaryFile(target.substr(0, target.rfind('\\') + 1), "new", &draft);
    if (error) return error;
    error = AppendToFile(draft, bytes);
    if (!error) error = syncs ? ReplaceFile(draft, target) : ReplaceFileUnsynced(draft, target);
    if (error) RemoveFile(draft);
    return error;
}

static int WriteToDevice(const std::string& target, std::string_view bytes) {
    Descriptor device(-1);
    // Without O_NONBLOCK, opening a pipe would block until another program reads from it.
    const int flags = O_WRONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;
    if (const int error = OpenToWrite(HostPath(target).value_or(""), flags, 0, &device)) return error;
    // Only the opening must not block. From here on, a write to a full pipe waits instead of
    // failing with EAGAIN.
    fcntl(*device, F_SETFL, 0);
    size_t done = 0;
    const auto write = [&](size_t at, size_t left) { return ::write(*device, bytes.data() + at, left); };
    return MoveAll(write, bytes.size(), &done);
}

static int Replace(std::string_view path, std::string_view bytes, bool syncs) {
    const std::string target = FullPath(path);
    int error = ReplaceByUnnamedFile(target, bytes, syncs);
    if (error == EOPNOTSUPP) error = ReplaceByDraft(target, bytes, syncs);
    return error == ESPIPE ? WriteToDevice(target, bytes) : error;
}

int ReplaceWholeFile(std::string_view path, std::string_view bytes) { return Replace(path, bytes, true); }
int ReplaceWholeFileUnsynced(std::string_view path, std::string_view bytes) {
    return Replace(path, bytes, false);
}

} // namespace platform
