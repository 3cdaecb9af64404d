#include "plugins/web/embedwin/stream_node.h"

#include "platform/control/clock.h"
#include "support/atom.h"
#include "viewer/base/preferences.h"

#include <algorithm>
#include <map>

namespace embedwin {
namespace {

constexpr int16_t kOpenNormal = 0x08, kOpenAsFile = 0x10; // flags for Open that select the stream's mode
constexpr RTErrorCode kReadPending = RTErrorCode(-2), kReadStopped = RTErrorCode(-1);
constexpr RTErrorCode kErrorNotWritable = 0x400A0010;
constexpr int32_t kPieceSize = 64 << 10;

// All nodes that were not freed, by their numbers. The file system EWHFileSys uses the number of a node as
// its path (StreamNode::Path). A number is never used again, so the path of a freed node leads to no other
// node.
std::map<uintptr_t, NodePtr> liveNodes;
uintptr_t lastNumber = 0;

RTPathPtr NewTemporaryFile() {
    RTPathPtr path(RTGetDefaultFileSys()->getTempPath(nullptr));
    if (!path) Raise(kErrorFileOperation);
    return path;
}

RTFilePtr NewCache() {
    const RTPathPtr path = NewTemporaryFile();
    const AtExit remove([&] { RTFileSysRemove(nullptr, path.get()); });
    return RTFilePtr(RTFileOpen(nullptr, path.get(), kFileRead | kFileWrite | kFileCreate));
}

} // namespace

// --- Life ------------------------------------------------------------------------------

StreamNode::StreamNode(std::shared_ptr<Channel> itsChannel, std::string itsOwner, std::string itsURL)
    : channel(std::move(itsChannel)), owner(std::move(itsOwner)), url(std::move(itsURL)),
      number_(++lastNumber) {}

StreamNode::~StreamNode() {
    if (copy_) RTFileSysRemove(nullptr, copy_.get());
}

NodePtr StreamNode::New(std::shared_ptr<Channel> channel, std::string owner, std::string url) {
    const NodePtr node(new StreamNode(std::move(channel), std::move(owner), std::move(url)));
    return liveNodes[node->number_] = node;
}

NodePtr StreamNode::Of(RTPathName path) {
    const auto found = liveNodes.find(reinterpret_cast<uintptr_t>(path));
    return found == liveNodes.end() ? nullptr : found->second;
}

std::vector<NodePtr> StreamNode::AllOf(const Channel* channel) {
    std::vector<NodePtr> nodes;
    for (const auto& [number, node] : liveNodes)
        if (node->channel.get() == channel) nodes.push_back(node);
    return nodes;
}

void StreamNode::Free() {
    const NodePtr self = Of(Path());
    liveNodes.erase(number_);
    const bool wasArriving = state == kArriving;
    End(true);
    for (NodeFile* file : std::vector(files_))
        if (std::ranges::count(files_, file)) EndReads(file);
    cache_.reset();
    if (const uint32_t id = std::exchange(stream, 0); wasArriving) channel->browser.CloseStream(id, 1);
}

bool StreamNode::CanBeOpened() const {
    constexpr int32_t kHeaderSize = 1024;
    return HasAll() || (total_ > 0 && cachedEnd_ >= std::min(total_, kHeaderSize));
}

bool StreamNode::IsAtRest() const {
    return state != kAskedFor &&
           std::ranges::all_of(files_, [](const NodeFile* file) { return file->pendingReads.empty(); });
}

int32_t StreamNode::Flags(const NodeFile& file) const {
    RTMDFile handle = 0;
    const RTFileSys* fileSys = nullptr;
    if (HasAll() && RTFileGetMDFile(cache_.get(), &handle, &fileSys))
        return RT_HAS(fileSys, getFlags) ? fileSys->getFlags(handle) : 0;
    return file.flags == kFileRead ? kFileIsSlow | kFileIsArriving : 0;
}

// --- From the browser ----------------------------------------------------------------------

void StreamNode::Begin(const EWHStreamInfo& info) {
    cache_ = NewCache();
    stream = info.id, total_ = info.total, mode = info.mode, state = kArriving;
}

void StreamNode::Push(int32_t total, int32_t offset, std::string_view data) {
    if (total > 0) total_ = total;
    const int32_t end = offset + int32_t(data.size());
    highestEnd_ = std::max(highestEnd_, end);
    if (cache_ && offset <= cachedEnd_ && end > cachedEnd_) {
        RTFileSetPos(cache_.get(), offset);
        RTFileWrite(cache_.get(), data.data(), int32_t(data.size()));
        cachedEnd_ = end;
    }
    Deliver(offset, data);
}

void StreamNode::Deliver(int32_t offset, std::string_view data) {
    for (NodeFile* file : files_) {
        if (file->pushFile) RTFilePushData(file->pushFile, data.data(), offset, int32_t(data.size()));
        for (RTAsyncRequest* read : file->pendingReads) {
            const int64_t skipped = int64_t(read->offset) + read->done - offset;
            if (skipped < 0 || size_t(skipped) >= data.size()) continue;
            read->done += int32_t(data.copy(static_cast<char*>(read->buffer) + read->done,
                                            size_t(read->count - read->done), size_t(skipped)));
        }
    }
}

// Ends the stream. If the length was unknown, a reader may still be waiting for the next byte, so a zero byte
// is delivered.
void StreamNode::End(bool isBroken) {
    if (state == kArriving && !isBroken && total_ <= 0 && highestEnd_ < INT32_MAX) {
        total_ = highestEnd_ + 1;
        isBroken = RTTry([&] { Deliver(highestEnd_, {"\0", 1}); }) != 0;
    }
    broken_ |= isBroken;
    state = isBroken ? kFinished : kComplete;
}

// Opens the file from the browser at once, because the browser may delete it after this call.
void StreamNode::TakeFile(const EWHFileInfo& file) {
    const RTFileSys* fileSys = file.fileSystem.empty()
                                   ? RTGetDefaultFileSys()
                                   : RTFileGetFileSysByName(RTAtomFromString(file.fileSystem.c_str()));
    if (!fileSys) Raise(kErrorBadParameter);
    const RTPathPtr path(
        RTFileSysCreatePathName(fileSys, RTAtomFromString(file.pathType.c_str()), file.path.c_str(), 0),
        {fileSys});
    if (!path) Raise(kErrorBadParameter);
    cache_.reset(RTFileOpen(fileSys, path.get(), kFileRead));
    total_ = highestEnd_ = cachedEnd_ = RTFileGetEOF(cache_.get());
    mode = kEWHAsFile, state = kComplete;
}

// --- From the viewer -----------------------------------------------------------------------

void StreamNode::Open(NodeFile* file) {
    if (state == kNew) {
        static uint32_t lastStream = 0;
        mode = file->flags & kFileWrite    ? kEWHWrite
               : file->flags & kOpenAsFile ? kEWHAsFile
               : file->flags & kOpenNormal ? kEWHNormal
                                           : kEWHRead;
        // A document can make the viewer request a stream without any action of the user. So the viewer may
        // read such a stream only if it is on the document's own server.
        if (isElsewhere && mode != kEWHWrite) Raise(kErrorFileOperation);
        state = kAskedFor;
        if (channel->browser.OpenStream({stream = lastStream += 2, owner, url, mode})) End(true);
        if (mode == kEWHWrite && !broken_) state = kArriving;
    }
    if (broken_) Raise(kErrorFileOperation);
    files_.push_back(file);
}

// Removes `file`, which is being closed, from this node. If it was the last file for writing, tells the
// browser to post the data.
void StreamNode::Close(NodeFile* file) {
    EndReads(file);
    std::erase(files_, file);
    if (!files_.empty()) return;
    const bool wasArriving = std::exchange(state, kFinished) == kArriving;
    if (mode == kEWHWrite) channel->hasNewerData = true;
    if (mode == kEWHWrite && wasArriving && channel->browser.CloseStream(std::exchange(stream, 0), 0))
        Raise(kErrorFileOperation);
}

void StreamNode::Yield() {
    // The longest wait in milliseconds. The caller may have other things to do.
    constexpr uint32_t kLongest = 10;
    if (channel->answering) Raise(kErrorNotThereYet);
    if (IsBroken()) return;
    channel->waiting++;
    EWHAwaitMessages(channel->link, kLongest);
    channel->waiting--;
}

template <class Condition> void StreamNode::AwaitUntil(Condition isMet) {
    constexpr uint64_t kPatience = 300'000; // milliseconds without new data
    uint64_t lastNews = platform::Milliseconds();
    while (!isMet()) {
        if (IsBroken() || HasAll()) Raise(kErrorFileOperation);
        if (platform::Milliseconds() - lastNews >= kPatience) Raise(kErrorTimeOut);
        const int32_t before = cachedEnd_;
        Yield();
        if (cachedEnd_ != before) lastNews = platform::Milliseconds();
    }
}

int32_t StreamNode::ReadCache(int32_t position, void* buffer, int32_t count) {
    count = int32_t(std::min<int64_t>(count, int64_t(cachedEnd_) - position));
    if (!cache_ || count <= 0) return 0;
    RTFileSetPos(cache_.get(), position);
    return RTFileRead(cache_.get(), buffer, count);
}

int32_t StreamNode::Read(int32_t position, void* buffer, int32_t count) {
    AwaitUntil([&] { return state != kAskedFor; });
    if (!cache_) Raise(kErrorFileData);
    AwaitUntil([&] {
        return (HasAll() && !broken_) || cachedEnd_ >= int64_t(position) + count ||
               (total_ > 0 && cachedEnd_ >= total_);
    });
    return ReadCache(position, buffer, count);
}

void StreamNode::ReadLater(NodeFile* file, RTAsyncRequest* request) {
    AwaitUntil([&] { return state != kAskedFor; });
    request->done = ReadCache(request->offset, request->buffer, request->count);
    request->error = kReadPending;
    const RTByteRange rest = {request->offset + request->done, request->count - request->done};
    if (rest.length > 0 && file->pushFile && !HasAll()) RequestRanges(file, {&rest, 1});
    request->done += ReadCache(rest.offset, static_cast<char*>(request->buffer) + request->done, rest.length);
    file->pendingReads.push_front(request);
}

// The completion procedures of the reads are called last, because they may close files and thus change
// `files_`.
void StreamNode::EndReads(NodeFile* stopped) {
    std::list<RTAsyncRequest*> over;
    for (NodeFile* file : files_) {
        if (stopped && file != stopped) continue;
        file->pendingReads.remove_if([&](RTAsyncRequest* read) {
            const bool atEnd = HasAll() || (total_ > 0 && read->done >= total_ - read->offset);
            if (!stopped && !atEnd && read->done < read->count) return false;
            read->error = stopped || broken_ ? kReadStopped : 0;
            if (read->error) read->done = 0;
            over.push_back(read);
            return true;
        });
    }
    for (RTAsyncRequest* read : over) RTIgnoreErrors([=] { read->complete(read); });
}

void StreamNode::PushFromCache(RTFile* file, RTByteRange range) {
    std::string piece(size_t(std::min(range.length, kPieceSize)), '\0');
    while (const int32_t count = ReadCache(range.offset, piece.data(), std::min(range.length, kPieceSize))) {
        RTFilePushData(file, piece.data(), range.offset, count);
        range = {range.offset + count, range.length - count};
    }
}

// Passes ranges that are in the cache file to the viewer at once, and requests the rest from the browser. The
// viewer keeps only the last few megabytes, so it may request the same range several times.
void StreamNode::RequestRanges(NodeFile* file, std::span<const RTByteRange> ranges) {
    if (state == kArriving && mode == kEWHRead && !std::exchange(hasAskedForRanges_, true) &&
        !viewer::PrefFlag(kPrefDownloadEntireFile))
        channel->browser.ProcedureCall("downloadfirst", "");
    if (ranges.empty()) return;
    AwaitUntil([&] { return state != kAskedFor; });

    std::vector<EWHRange> missing;
    for (const auto [offset, length] : ranges) {
        const int32_t held = std::clamp(cachedEnd_ - offset, 0, length);
        if (file->pushFile) PushFromCache(file->pushFile, {offset, held});
        if (held < length) missing.push_back({offset + held, length - held});
    }
    if (missing.empty()) return;
    // A print job, which has its own thread, reads a kilobyte at a time. A larger range is requested, so that
    // the job need not wait for each kilobyte.
    if (missing.size() == 1 && !EWHIsOnThread(channel->link))
        missing[0].length = std::max(missing[0].length, std::min(kPieceSize, total_ - missing[0].offset));
    if (!HasAll()) {
        if (mode == kEWHRead && channel->browser.ReadRanges(stream, missing)) Raise(kErrorFileOperation);
    } else if (cachedEnd_ == highestEnd_ && total_ - 1 == highestEnd_ && file->pushFile) {
        RTFilePushData(file->pushFile, "", highestEnd_, 1); // the same additional byte as in End
    } else if (missing[0].offset < total_) {
        Raise(kErrorFileData);
    }
}

void StreamNode::CancelRanges() {
    if (state == kArriving && mode == kEWHRead) channel->browser.ProcedureCall("clearout", "");
}

void StreamNode::Write(std::string_view data) {
    if (mode != kEWHWrite) Raise(kErrorNotWritable);
    for (; !data.empty(); data.remove_prefix(std::min<size_t>(data.size(), kPieceSize))) {
        const std::string_view piece = data.substr(0, kPieceSize);
        if (state != kArriving || channel->browser.Write(stream, writtenEnd_, piece))
            Raise(kErrorFileOperation);
        writtenEnd_ += int32_t(piece.size());
    }
}

RTErrorCode StreamNode::Flush() {
    if (state != kComplete || !cache_ || mode == kEWHAsFile) return kErrorNotWritable;
    return RTTry([&] { RTFileFlush(cache_.get()); });
}

RTPathName StreamNode::NamedCopy() {
    if (!copy_) {
        NodeFile reader = {Of(Path()), kFileRead | kOpenAsFile};
        Open(&reader);
        const AtExit close([&] { std::erase(files_, &reader); });
        RTPathPtr path = NewTemporaryFile();
        const AtExit removeUnfinished([&] {
            if (path) RTFileSysRemove(nullptr, path.get());
        });
        const RTFilePtr file(RTFileOpen(nullptr, path.get(), kFileWrite));
        std::string piece(kPieceSize, '\0');
        while (const int32_t count = Read(reader.position, piece.data(), kPieceSize))
            reader.position += RTFileWrite(file.get(), piece.data(), count);
        copy_ = std::move(path);
    }
    return copy_.get();
}

} // namespace embedwin
