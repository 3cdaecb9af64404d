// Helpers for file descriptors and errno.
#pragma once

#include <cerrno>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace platform {

// Owns a file descriptor, or none if the number is negative.
class Descriptor {
public:
    explicit Descriptor(int number) : number_(number) {}
    ~Descriptor() {
        if (number_ >= 0) close(number_);
    }
    Descriptor(Descriptor&& other) noexcept : number_(other.Release()) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }

    explicit operator bool() const { return number_ >= 0; }
    int operator*() const { return number_; }
    int Release() { return std::exchange(number_, -1); }

private:
    int number_;
};

// Returns 0 or errno. Call this directly after the system call.
inline int Result(bool success) { return success ? 0 : errno; }

// Returns 0 if the descriptor is that of a regular file, otherwise an errno: EISDIR for a folder, ESPIPE for
// a pipe or device. Only regular files have a length and a position.
inline int CheckPlain(int descriptor) {
    struct stat status;
    if (fstat(descriptor, &status) != 0) return errno;
    return S_ISREG(status.st_mode) ? 0 : S_ISDIR(status.st_mode) ? EISDIR : ESPIPE;
}

// Reads or writes `count` bytes. Calls `move` until all bytes are done, the file ends, or an error occurs.
// `move` gets the number of bytes done so far and the number of bytes left, and returns a result like that of
// read(2). `done` receives the number of bytes moved. Returns 0 or errno.
template <class Move> int MoveAll(Move move, size_t count, size_t* done) {
    *done = 0;
    while (*done < count) {
        const ssize_t moved = move(*done, count - *done);
        if (moved == 0) break;
        if (moved > 0)
            *done += size_t(moved);
        else if (errno != EINTR)
            return errno;
    }
    return 0;
}

} // namespace platform
