// Files on the drives of other machines, which may stop answering at any time and for minutes.
//
// The data of such a file arrive as those of a file from a server do (arrival.cpp): a thread of its own reads
// what is asked for. While the drive answers soon, they are there when the request returns. All that has come
// is kept in a temporary file of this machine, so that it can be read again whatever becomes of the drive.
// It begins anew when it has grown large.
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

// Does `work`, which asks the drive of a path. If that is the drive of another machine, it waits for it as
// long as an RTWaitLimit allows. Returns false if the work is not done by then. It may be done later or
// never, so it must own all that it uses.
bool AwaitDrive(std::string_view path, std::function<void()> work);

// For a thread that reads much which nobody waits for: returns when no RemoteFile has begun or ended a read
// for a second, so that the pages that are turned do not share a slow line with it.
void LetRemoteFilesRead();

class RemoteFile {
public:
    using ReadProc = int (*)(platform::FileHandle file, int64_t position, void* buffer, size_t count,
                             size_t* done);

    // Takes over an open file. After an error, such as a lost connection, `reopen` is called on another
    // thread. It returns a new handle, or 0 if the same contents cannot be opened. Tests read by a procedure
    // of their own.
    RemoteFile(platform::FileHandle file, int32_t length, std::function<platform::FileHandle()> reopen,
               ReadProc read = platform::ReadFileAt);
    ~RemoteFile(); // without waiting
    RemoteFile(const RemoteFile&) = delete;
    RemoteFile& operator=(const RemoteFile&) = delete;

    // Another handle of the same contents, which is taken over, too.
    void ContinueWith(platform::FileHandle file);

    int32_t Length() const { return length_; } // when it was opened
    bool IsLate() const { return isLate_; }    // whether the drive has kept its last reader waiting

    // Delivers ranges with RTFilePushData: at once what has come or comes soon, and the rest in Yield.
    // Returns the error of an earlier request for the same data, too.
    RTErrorCode Request(RTFile* file, const RTByteRange* ranges, int32_t count);
    void Yield();
    void Cancel();

    // For readers that use the file system itself: waits for the drive.
    int32_t position = 0;
    int32_t Read(void* buffer, int32_t count, RTErrorCode* error);

private:
    struct Reader;
    struct Piece;
    enum class Block : uint8_t { Missing, Asked, Here };

    void EndReader();
    void AskFor(const RTByteRange& range);
    void AskForOwed();
    bool TakePieces(std::chrono::steady_clock::time_point latest); // returns whether any has come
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
    RTFilePtr store_; // what is here is at the same place as in the file
    int32_t kept_ = 0, mostKept_ = 0;
    RTByteRangeSet owed_; // asked for and not yet delivered
    RTByteRange failed_ = {0, 0};
    RTErrorCode error_ = 0; // of the range that has failed, until that is asked for again
    int32_t nextBlock_ = 0, readAhead_ = 0;
    bool isLate_ = false;
};

} // namespace support
