// The host's descriptors and errors, for the inside of this folder.
#pragma once

#include <cerrno>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace platform {

// A descriptor that closes itself.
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

// 0 or errno.
inline int Result(bool success) { return success ? 0 : errno; }

// Whether it is a plain file: the only kind that has a length and a position.
inline int CheckPlain(int descriptor) {
    struct stat status;
    if (fstat(descriptor, &status) != 0) return errno;
    return S_ISREG(status.st_mode) ? 0 : S_ISDIR(status.st_mode) ? EISDIR : ESPIPE;
}

// Moves bytes until all are, the file ends or the host refuses.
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
