// The streams of an instance. The browser delivers the data of a stream, and the viewer may request ranges of
// it. The viewer can also write a stream, whose data is then posted to a server.
#include "plugins/web/brwsplug/instance.h"

#include "platform/control/bytes.h"
#include "plugins/web/brwsplug/fragments.h"

#include <algorithm>
#include <utility>

namespace brwsplug {
namespace {

constexpr char kFormDataType[] = "application/vnd.fdf";
constexpr int32_t kShortRange = 2;

int32_t TotalOf(const NPStream* source) { return source->end ? int32_t(source->end) : -1; }

// Requests ranges of a stream from the browser. For a local file, the browser expects a single list with at
// least two ranges, so a short range is added if necessary.
bool Request(const Stream& stream, std::span<const EWHRange> ranges) {
    std::vector<NPByteRange> list;
    for (const EWHRange& range : ranges) list.push_back({range.offset, uint32_t(range.length), nullptr});
    if (!stream.url.starts_with("file:/"))
        return std::ranges::none_of(
            list, [&](NPByteRange& range) { return Browser().NPN_RequestRead(stream.source, &range); });
    if (const int64_t end = ranges[0].End(); list.size() == 1)
        list.push_back(
            {end < stream.source->end ? int32_t(end + 1) : ranges[0].offset, kShortRange, nullptr});
    for (size_t i = 1; i < list.size(); i++) list[i - 1].next = &list[i];
    return Browser().NPN_RequestRead(stream.source, list.data()) == kNPNoError;
}

bool HasNoGaps(const std::vector<EWHRange>& ranges) {
    return std::ranges::adjacent_find(ranges, [](EWHRange a, EWHRange b) { return a.End() != b.offset; }) ==
           ranges.end();
}

// Returns the beginning of `data`, up to the end of the requested range that contains `offset`. `data` begins
// at `offset`. If `offset` is in no requested range, returns all of `data`.
std::string_view AskedFor(const Stream& stream, int32_t offset, std::string_view data) {
    int64_t end = offset;
    for (const EWHRange& range : stream.ranges)
        if (range.offset <= offset) end = std::max(end, range.End());
    return end > offset ? data.substr(0, size_t(end - offset)) : data;
}

} // namespace

template <class Test> StreamPtr Instance::FindStream(Test test) const {
    const auto found = std::ranges::find_if(streams_, [&](const StreamPtr& stream) { return test(*stream); });
    return found == streams_.end() ? nullptr : *found;
}

StreamPtr Instance::StreamOf(const NPStream* source) const {
    return FindStream([=](const Stream& stream) { return source && stream.source == source; });
}

StreamPtr Instance::StreamOf(uint32_t id) const {
    return FindStream([=](const Stream& stream) { return id && stream.id == id; });
}

// --- From the browser ----------------------------------------------------------------------

NPError Instance::NewStream(const char* type, NPStream* source, bool isSeekable, NPStreamType* how) {
    static uint32_t lastId = uint32_t(-1);
    StreamPtr stream =
        FindStream([=](const Stream& other) { return other.isWaiting && other.url == source->url; });
    if (!main_ && !wasDeliveredAsFile_) stream = NewMainStream(source->url, isSeekable);
    if (!stream && isRefetching_ && url_ == source->url) stream = main_;
    if (!stream) return kNPInvalidInstance;
    stream->source = source, stream->isSeekable = isSeekable, stream->isWaiting = false;
    *how = kNPSeekableStream;
    if (isRefetching_ && stream == main_) {
        refetched_ = std::make_unique<TemporaryFile>();
        return refetched_->Path().empty() ? kNPInvalidInstance : kNPNoError;
    }

    if (stream->mode == kEWHWrite) TakeReply(stream.get(), type);
    if (stream->mode == kEWHAsFile) return *how = kNPStreamAsFile, kNPNoError;
    if (!stream->id) stream->id = lastId += 2;
    if (stream->mode != kEWHWrite &&
        viewer_->OpenStream({stream->id, stream->owner, stream->url, stream->mode, TotalOf(source)}) == 0)
        return kNPNoError;
    streams_.remove(stream);
    if (stream == main_) main_.reset();
    return kNPGenericError;
}

StreamPtr Instance::NewMainStream(const std::string& url, bool isSeekable) {
    const Fragments fragments = CutFragments(url);
    url_ = fragments.url;
    main_ = streams_.emplace_back(new Stream{kEWHDocumentOwner, url, isSeekable ? kEWHRead : kEWHAsFile});
    for (const auto& [type, address] : fragments.auxiliary)
        streams_.emplace_back(new Stream{type, address, kEWHAsFile})->waitsForDocument = true;
    if (fragments.destination) viewer_->Command("nameddest", platform::Terminated(*fragments.destination));
    return main_;
}

void Instance::FetchAuxiliaryData() {
    for (const StreamPtr& stream : streams_)
        if (std::exchange(stream->waitsForDocument, false))
            stream->isWaiting = Browser().NPN_GetURL(handle_, stream->url.c_str(), nullptr) == kNPNoError;
}

// Handles the reply to posted data. If the reply is form data, and the URL has a fragment ("#..."), the
// viewer gets the reply as auxiliary data for the document. The fragment is the type of this data, such as
// "FDF".
//
// The browser shows any other reply in its window. For this, the request is repeated with the window as its
// target. The browser then shows the reply that it already has, and does not post the data a second time.
void Instance::TakeReply(Stream* stream, std::string_view type) {
    const size_t mark = stream->url.find('#');
    if (mark != std::string::npos && type == kFormDataType) {
        stream->owner = stream->url.substr(mark + 1);
        stream->mode = kEWHAsFile;
    } else {
        Post(*stream, kNPCurrentWindow);
    }
    stream->body.clear();
}

int32_t Instance::Forward(NPStream* source, int32_t offset, std::string_view data) {
    constexpr int64_t kHeaderSize = 1024; // the viewer always reads this much first
    const StreamPtr stream = StreamOf(source);
    if (!stream) return -1;
    const auto length = int32_t(data.size());
    if (isRefetching_ && stream == main_) {
        if (!refetched_ || !refetched_->Write(offset, data)) return -1;
        if (int64_t(offset) + length == source->end) StreamAsFile(source, refetched_->Path().c_str());
        return length;
    }
    if (stream->mode == kEWHAsFile) return length;

    // `receivedEnd` is set first, because the viewer may request the next bytes before PushData returns.
    if (!stream->readsRanges) stream->receivedEnd = int64_t(offset) + length;
    if (viewer_->PushData(stream->id, TotalOf(source), offset, AskedFor(*stream, offset, data))) return -1;
    stream->isComplete |= stream->receivedEnd == source->end;

    // The viewer now has the part that it was waiting for. Requesting any range makes the browser stop the
    // download of the rest.
    if ((isEmbedded_ || downloadsFirst_) && stream->isSeekable && !stream->isComplete &&
        !stream->readsRanges && stream->wantedEnd > kHeaderSize && stream->receivedEnd > stream->wantedEnd) {
        NPByteRange any = {int32_t(stream->receivedEnd), kShortRange, nullptr};
        stream->readsRanges = Browser().NPN_RequestRead(source, &any) == kNPNoError;
        stream->isComplete = true;
        downloadsFirst_ = false;
    }
    return length;
}

void Instance::StreamAsFile(NPStream* source, const char* path) {
    const StreamPtr stream = StreamOf(source);
    if (!stream) return;
    if (stream == main_ && !path) {
        isRefetching_ = Browser().NPN_GetURL(handle_, url_.c_str(), nullptr) == kNPNoError;
        return;
    }
    if (stream == main_) wasDeliveredAsFile_ = true, isRefetching_ = false;
    viewer_->OpenFile({stream->owner, path ? path : "", stream->url});
}

void Instance::DestroyStream(NPStream* source, NPReason reason) {
    const StreamPtr stream = StreamOf(source);
    if (!stream) return;
    if (isRefetching_ && stream == main_) {
        // If the length of the stream is unknown, the file is complete only now.
        if (refetched_ && reason == kNPDone) StreamAsFile(source, refetched_->Path().c_str());
        // Reports an error if the download has failed, or if the file could not be written, for example
        // because the disk is full.
        if (refetched_ && reason == kNPNetworkError)
            Browser().NPN_Status(handle_, Text(kTextInternalError).c_str());
        stream->source = nullptr;
        if (isRefetching_) return;
    }
    streams_.remove(stream);
    if (stream->id) viewer_->CloseStream(stream->id, reason != kNPDone);
    if (stream != main_) return;
    if (reason == kNPUserBreak) viewer_->Command("deactivate", "");
    main_.reset();
}

// --- From the viewer -----------------------------------------------------------------------

int32_t Instance::ReadRanges(uint32_t id, const std::vector<EWHRange>& wanted) {
    constexpr size_t kMostAtOnce = 100;
    const StreamPtr stream = StreamOf(id);
    if (!stream || !stream->source) return kEWHFailed;
    if (!stream->readsRanges &&
        (!stream->isSeekable || (HasNoGaps(wanted) && stream->receivedEnd >= wanted[0].offset))) {
        stream->wantedEnd = std::max(stream->wantedEnd, wanted.back().End());
        return 0;
    }
    std::vector<EWHRange> ranges = wanted;
    if (!std::exchange(stream->readsRanges, true) && stream->receivedEnd < stream->wantedEnd)
        ranges.push_back({int32_t(stream->receivedEnd), int32_t(stream->wantedEnd - stream->receivedEnd)});
    stream->ranges.insert(stream->ranges.end(), ranges.begin(), ranges.end());
    for (size_t at = 0; at < ranges.size(); at += kMostAtOnce)
        if (!Request(*stream, std::span(ranges).subspan(at, std::min(kMostAtOnce, ranges.size() - at))))
            return kEWHFailed;
    return 0;
}

int32_t Instance::CancelRanges(uint32_t id) {
    const StreamPtr stream = StreamOf(id);
    if (!stream) return kEWHFailed;
    stream->ranges.clear();
    stream->wantedEnd = 0;
    return 0;
}

int32_t Instance::OpenStream(const EWHStreamInfo& info) {
    const StreamPtr stream(new Stream{info.owner, info.url, info.mode, info.id});
    if (info.mode != kEWHWrite) {
        if (const NPError error = Browser().NPN_GetURL(handle_, info.url.c_str(), nullptr)) return error;
        stream->isWaiting = true;
    }
    streams_.push_back(stream);
    return 0;
}

int32_t Instance::Write(uint32_t id, int32_t offset, std::string_view data) {
    const StreamPtr stream = StreamOf(id);
    if (!stream || stream->mode != kEWHWrite || offset < 0 || size_t(offset) > stream->body.size())
        return kEWHFailed;
    stream->body.replace(size_t(offset), data.size(), data);
    return 0;
}

// Posts the data of a stream that the viewer has written. If the URL has a fragment, the reply comes back as
// a stream. Otherwise the browser shows it in its window.
int32_t Instance::CloseStream(uint32_t id, int32_t reason) {
    const StreamPtr stream = StreamOf(id);
    if (!stream || stream->mode != kEWHWrite) return kEWHFailed;
    stream->id = 0;
    const bool isPosted = reason == 0 && !stream->body.empty(),
               wantsReply = stream->url.find('#') != std::string::npos;
    const NPError error = isPosted ? Post(*stream, wantsReply ? nullptr : kNPCurrentWindow) : kNPNoError;
    stream->isWaiting = isPosted && wantsReply && !error;
    if (!stream->isWaiting) streams_.remove(stream);
    return error;
}

// Posts the data of a stream by means of a temporary file, which is deleted at once, because it has what the
// user has entered.
NPError Instance::Post(const Stream& stream, const char* target) {
    TemporaryFile file;
    if (!file.Write(0, stream.body)) return kNPGenericError;
    file.Close();
    const std::string name = "file:///" + file.Path();
    return Browser().NPN_PostURL(handle_, stream.url.c_str(), target, uint32_t(name.size()), name.c_str(),
                                 true);
}

} // namespace brwsplug
