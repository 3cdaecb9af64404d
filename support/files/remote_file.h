// Files on the drives of other machines. Such a drive can stop answering at any time, often for minutes.
//
// A separate thread reads the requested data from the drive. The data then arrives like that of a file from a
// server (see arrival.cpp).
//
// The data is also stored in a temporary file on this machine, if there is room. So it can be read again even
// if the drive does not answer any more.
// Internal to support.
#pragma once

#include "platform/control/files/file_versions.h"
#include "support/files/file.h"

#include <chrono>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

namespace support {

// Runs `work`, which uses files on the drive of a path. If the drive belongs to another machine, waits for
// the work until an RTWaitLimit ends the wait. Returns false if the work was not done by then. It may still
// be done later, so `work` must own all data that it uses.
bool AwaitDrive(std::string_view path, std::function<void()> work);

// Waits until one second has passed since a RemoteFile last began or ended a read. Copying in the background
// calls this function before each piece, so that it does not slow down the user's reading.
void LetRemoteFilesRead();

class RemoteFile {
public:
    using ReadProc = int (*)(platform::FileHandle file, int64_t position, void* buffer, size_t count,
                             size_t* done);

    // Takes ownership of an open file. If a read fails, `reopen` is called on another thread. It returns a
    // new handle, or 0 if a file with the same contents can't be opened. Tests pass their own `read`.
    RemoteFile(platform::FileHandle file, int32_t length, std::function<platform::FileHandle()> reopen,
               ReadProc read = platform::ReadFileAt);
    ~RemoteFile(); // does not wait for the drive
    RemoteFile(const RemoteFile&) = delete;
    RemoteFile& operator=(const RemoteFile&) = delete;

    // Takes ownership of the handle `file`, and uses it for all later reads. The new file must have the same
    // contents as the old one, at least in the parts that were already read.
    void ContinueWith(platform::FileHandle file);

    int32_t Length() const { return length_; } // when the file was opened
    bool IsLate() const { return isLate_; }    // whether the drive has kept its last reader waiting

    // Requests ranges of the file, and waits a moment for the drive. The data that is available by then is
    // delivered with RTFilePushData, and the rest by later calls of Yield. Returns 0, or the error of this or
    // an earlier request for the same data.
    RTErrorCode Request(RTFile* file, const RTByteRange* ranges, int32_t count);
    void Yield();
    void Cancel();

    // Read gets `count` bytes at `position` directly from the drive, and moves `position` to their end. It
    // waits until the drive answers.
    int32_t position = 0;
    int32_t Read(void* buffer, int32_t count, RTErrorCode* error);

private:
    struct Reader;
    struct Piece;
    enum class Block : uint8_t { Missing, Asked, Here };

    void EndReader();
    void AskFor(const RTByteRange& range);
    void AskForOwed();
    bool TakePieces(std::chrono::steady_clock::time_point latest); // returns whether the drive has answered
    void Take(const Piece& piece);
    void Fail(const RTByteRange& range, int error);
    bool Store(const Piece& piece);
    void EmptyStore();
    void Owe(const RTByteRange& range);
    bool PushFromStore(const RTByteRange& range);

    const std::function<platform::FileHandle()> reopen_;
    const ReadProc read_;
    std::shared_ptr<Reader> reader_;
    const int32_t length_;
    RTFile* file_ = nullptr;
    std::vector<Block> blocks_;
    RTFilePtr store_; // data that was read, at the same offsets as in the file
    int32_t kept_ = 0, mostKept_ = 0;
    RTByteRangeSet owed_; // requested and not yet delivered
    RTByteRange failed_ = {0, 0};
    RTErrorCode error_ = 0; // the error of `failed_`, until that range is requested again
    int32_t nextBlock_ = 0, readAhead_ = 0;
    bool isLate_ = false;
};

} // namespace support
