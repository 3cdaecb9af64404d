// A thread reads one piece of the file after the other. The functions of RemoteFile are called inside the
// core lock. The file handle belongs to the thread, because closing a file can take as long as reading it.
#include "support/files/remote_file.h"

#include "platform/control/files/remote_drives.h"
#include "support/core_lock.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

namespace support {

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr milliseconds kPatience(100), kStep(10);

constexpr int kOnlyInOrder = EOPNOTSUPP; // the drive can't seek to this offset

constexpr int32_t kBlock = 4096;
constexpr int32_t kLeastReadAhead = 4, kMostReadAhead = 128; // blocks
constexpr milliseconds kSoon(20);                            // after faster reads, more is read ahead

constexpr int32_t kMostKept = 100'000'000; // bytes of a file that are stored here

std::atomic<Clock::time_point> lastRead; // when a read of any file last began or ended

} // namespace

bool AwaitDrive(std::string_view path, std::function<void()> work) {
    if (RTWaitLimit::IsReached()) return platform::AskDrive(path, std::move(work));
    return platform::AwaitDrive(path, std::move(work), [] {
        { const CoreBreak letOthersIn; }
        return RTWaitLimit::IsReached() != 0;
    });
}

void LetRemoteFilesRead() {
    constexpr milliseconds kQuiet(1000); // a page may need several reads
    while (Clock::now() < lastRead.load() + kQuiet) std::this_thread::sleep_for(kPatience);
}

// --- The thread ----------------------------------------------------------------------------

// The result of reading a range. `data` is shorter than the range after an error, or if another program has
// shortened the file.
struct RemoteFile::Piece {
    RTByteRange range;
    std::string data;
    int error = 0;
    milliseconds time = {};
};

struct RemoteFile::Reader {
    Reader(platform::FileHandle handle, const RemoteFile& owner)
        : file(handle), reopen(owner.reopen_), read(owner.read_) {
        platform::ReadPastCache(file);
    }

    static void Run(const std::shared_ptr<Reader>& self) {
        std::unique_lock lock(self->mutex);
        for (;;) {
            self->changed.wait(lock, [&] { return self->hasEnded || !self->wanted.empty(); });
            if (self->hasEnded) break;
            const RTByteRange next = self->wanted.front();
            self->wanted.pop_front();
            lock.unlock();
            self->Read(next);
            lock.lock();
        }
        lock.unlock();
        platform::CloseFile(self->file);
    }

    std::atomic<platform::FileHandle> file;
    const std::function<platform::FileHandle()> reopen;
    const ReadProc read;
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<RTByteRange> wanted;
    std::deque<Piece> pieces;
    bool hasEnded = false;

private:
    Piece ReadPiece(const RTByteRange& range) const {
        Piece piece = {range, std::string(size_t(range.length), '\0')};
        const Clock::time_point start = Clock::now();
        lastRead = start;
        size_t done = 0;
        piece.error = read(file, range.offset, piece.data.data(), piece.data.size(), &done);
        if (piece.error == ESPIPE) // the host can only read on from the last position
            piece.error = range.offset == orderedEnd
                              ? platform::ReadFile(file, piece.data.data(), piece.data.size(), &done)
                              : kOnlyInOrder;
        piece.data.resize(done);
        const Clock::time_point end = Clock::now();
        lastRead = end;
        piece.time = std::chrono::duration_cast<milliseconds>(end - start);
        return piece;
    }

    void HandOver(Piece piece) {
        const std::lock_guard lock(mutex);
        pieces.push_back(std::move(piece));
        changed.notify_all();
    }

    // Reads a range. On some drives, such as that of an FTP server, files can be read only from start to end.
    // In this case, the data in front of the range is read first.
    Piece ReadInAnyOrder(const RTByteRange& range) {
        Piece piece = ReadPiece(range);
        while (piece.error == kOnlyInOrder && orderedEnd < range.offset) {
            Piece next =
                ReadPiece({orderedEnd, std::min(kMostReadAhead * kBlock, range.offset - orderedEnd)});
            if (next.data.empty()) break;
            orderedEnd += int32_t(next.data.size());
            HandOver(std::move(next));
            if (orderedEnd == range.offset) piece = ReadPiece(range);
        }
        if (range.offset == orderedEnd) orderedEnd += int32_t(piece.data.size());
        return piece;
    }

    bool Reopen() {
        const platform::FileHandle again = reopen ? reopen() : 0;
        if (!again) return false;
        platform::ReadPastCache(again);
        platform::CloseFile(file.exchange(again));
        orderedEnd = 0;
        return true;
    }

    void Read(const RTByteRange& range) {
        Piece piece = ReadInAnyOrder(range);
        if (piece.error && piece.data.empty() && Reopen()) piece = ReadInAnyOrder(range);
        HandOver(std::move(piece));
    }

    int32_t orderedEnd = 0;
};

// --- The file ------------------------------------------------------------------------------

static RTByteRange Common(const RTByteRange& a, const RTByteRange& b) {
    const int32_t start = std::max(a.offset, b.offset);
    return {start, std::max(std::min(a.offset + a.length, b.offset + b.length) - start, 0)};
}

RemoteFile::RemoteFile(platform::FileHandle file, int32_t length,
                       std::function<platform::FileHandle()> reopen, ReadProc read)
    : reopen_(std::move(reopen)), read_(read), length_(length),
      blocks_(size_t((int64_t(length) + kBlock - 1) / kBlock)) {
    ContinueWith(file);
}

RemoteFile::~RemoteFile() { EndReader(); }

void RemoteFile::EndReader() {
    if (!reader_) return;
    const std::lock_guard lock(reader_->mutex);
    reader_->hasEnded = true;
    reader_->changed.notify_all();
}

void RemoteFile::ContinueWith(platform::FileHandle file) {
    EndReader();
    reader_ = std::make_shared<Reader>(file, *this);
    std::thread(Reader::Run, reader_).detach();
    std::ranges::fill(blocks_, Block::Missing); // what was only read ahead may be different now
    AskForOwed();
}

RTErrorCode RemoteFile::Request(RTFile* file, const RTByteRange* ranges, int32_t count) {
    file_ = file;
    const auto hasFailed = [&] {
        return error_ && std::any_of(ranges, ranges + count,
                                     [&](const RTByteRange& range) { return Common(range, failed_).length; });
    };
    if (hasFailed()) return std::exchange(error_, 0);
    for (int32_t i = 0; i < count; i++) Owe(ranges[i]);
    AskForOwed();
    const Clock::time_point latest = Clock::now() + kPatience;
    bool isAnswering = false;
    while (!owed_.ranges.empty() && !isLate_ && !hasFailed()) {
        if (TakePieces(latest))
            isAnswering = true;
        else if (isAnswering)
            break;
        else
            isLate_ = true;
    }
    return hasFailed() ? std::exchange(error_, 0) : 0;
}

void RemoteFile::Yield() { TakePieces(Clock::now() + kStep); }

void RemoteFile::Cancel() { RTByteRangeSetClear(&owed_); }

int32_t RemoteFile::Read(void* buffer, int32_t count, RTErrorCode* error) {
    size_t done = 0;
    *error = read_(reader_->file, position, buffer, size_t(count), &done) ? kErrorFileData : 0;
    position += int32_t(done);
    return int32_t(done);
}

// Asks the reader thread to read the missing blocks of a range, and often some blocks after the range. The
// number of these additional blocks grows as long as the file is read in order and the drive is fast.
void RemoteFile::AskFor(const RTByteRange& range) {
    int32_t block = range.offset / kBlock, end = (range.offset + range.length - 1) / kBlock + 1;
    const auto isMissing = [&](int32_t each) { return blocks_[size_t(each)] == Block::Missing; };
    while (block < end && !isMissing(block)) block++;
    if (block == end) return;
    if (block != nextBlock_) readAhead_ = kLeastReadAhead;
    end = nextBlock_ = std::min(std::max(end, block + readAhead_), int32_t(blocks_.size()));
    const std::lock_guard lock(reader_->mutex);
    while (block < end) {
        const int32_t first = block;
        for (; block < end && block - first < kMostReadAhead && isMissing(block); block++)
            blocks_[size_t(block)] = Block::Asked;
        const int32_t offset = first * kBlock,
                      next = int32_t(std::min<int64_t>(int64_t(block) * kBlock, length_));
        if (block > first)
            reader_->wanted.push_back({offset, next - offset});
        else
            block++;
    }
    reader_->changed.notify_all();
}

void RemoteFile::AskForOwed() {
    for (const RTByteRange& range : owed_.ranges) AskFor(range);
}

bool RemoteFile::TakePieces(Clock::time_point latest) {
    std::unique_lock lock(reader_->mutex);
    reader_->changed.wait_until(lock, latest, [&] { return !reader_->pieces.empty(); });
    bool hasTaken = false;
    for (; !reader_->pieces.empty(); hasTaken = true) {
        const Piece piece = std::move(reader_->pieces.front());
        reader_->pieces.pop_front();
        lock.unlock();
        Take(piece);
        lock.lock();
    }
    return hasTaken;
}

void RemoteFile::Take(const Piece& piece) {
    const RTByteRange there = {piece.range.offset, int32_t(piece.data.size())};
    isLate_ = piece.time >= kPatience;
    readAhead_ =
        piece.time < kSoon ? std::clamp(2 * readAhead_, kLeastReadAhead, kMostReadAhead) : kLeastReadAhead;

    const bool isStored = there.length && Store(piece);
    if (!isStored) readAhead_ = 0;
    const int32_t end = there.offset + there.length, askedEnd = piece.range.offset + piece.range.length;
    for (int32_t block = there.offset / kBlock; int64_t(block) * kBlock < askedEnd; block++) {
        const bool isWhole = end == length_ || int64_t(block + 1) * kBlock <= end;
        blocks_[size_t(block)] = isStored && isWhole ? Block::Here : Block::Missing;
    }
    if (end < askedEnd) Fail({end, askedEnd - end}, piece.error);
    const std::vector owed(owed_.ranges.begin(), owed_.ranges.end());
    for (const RTByteRange& range : owed) {
        const auto [offset, length] = Common(range, there);
        if (!length) continue;
        RTByteRangeSetRemove(&owed_, offset, length);
        RTFilePushData(file_, piece.data.data() + (offset - there.offset), offset, length);
    }
}

// Records that a range can't be read, so that the current or the next request for its data returns the error.
// Does nothing if the range was only read ahead.
void RemoteFile::Fail(const RTByteRange& range, int error) {
    if (std::ranges::none_of(owed_.ranges,
                             [&](const RTByteRange& each) { return Common(each, range).length; }))
        return;
    failed_ = range;
    error_ = error == kOnlyInOrder ? kErrorFileMustBeCopied : kErrorFileData;
    RTByteRangeSetRemove(&owed_, range.offset, range.length);
    RTFileClearUL(file_);
}

// --- What has come -------------------------------------------------------------------------

bool RemoteFile::Store(const Piece& piece) {
    return !RTTry([&] {
        if (!store_) {
            const RTPathPtr path(RTFileSysGetTempPathName(nullptr, nullptr));
            if (!path) Raise(kErrorNotAvailable);
            const AtExit unname([&] { RTFileSysRemove(nullptr, path.get()); }); // a crash then leaves no file
            store_.reset(RTFileOpen(nullptr, path.get(), kFileCreate));
            mostKept_ = std::min(RTFileSysGetStorageFreeSpace(nullptr, path.get()) / 4, kMostKept);
        }
        const auto size = int32_t(piece.data.size());
        if (size > mostKept_ - kept_) EmptyStore();
        if (size > mostKept_) Raise(kErrorNotAvailable);
        RTFileSetPos(store_.get(), piece.range.offset);
        RTFileWrite(store_.get(), piece.data.data(), size);
        kept_ += size;
    });
}

void RemoteFile::EmptyStore() {
    std::ranges::replace(blocks_, Block::Here, Block::Missing);
    kept_ = 0;
    RTFileSetEOF(store_.get(), 0);
}

// Delivers the part of a range that is already stored on this machine, and adds the rest to `owed_`.
void RemoteFile::Owe(const RTByteRange& range) {
    const int32_t end = range.offset + range.length;
    const auto isHere = [&](int32_t place) { return blocks_[size_t(place / kBlock)] == Block::Here; };
    for (int32_t place = range.offset, next; place < end; place = next) {
        next = place;
        while (next < end && isHere(next) == isHere(place))
            next = int32_t(std::min<int64_t>(int64_t(next / kBlock + 1) * kBlock, end));
        if (!isHere(place) || !PushFromStore({place, next - place}))
            RTByteRangeSetAdd(&owed_, &owed_, place, next - place);
    }
}

bool RemoteFile::PushFromStore(const RTByteRange& range) {
    std::string data(size_t(range.length), '\0');
    const RTErrorCode error = RTTry([&] {
        RTFileSetPos(store_.get(), range.offset);
        if (RTFileRead(store_.get(), data.data(), range.length) != range.length) Raise(kErrorFileData);
    });
    if (error)
        std::ranges::replace(blocks_, Block::Here, Block::Missing);
    else
        RTFilePushData(file_, data.data(), range.offset, range.length);
    return !error;
}

} // namespace support
