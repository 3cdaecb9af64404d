#include "companions/browser/object.h"

#include "companions/browser/address/address.h"
#include "companions/browser/texts.h"
#include "platform/control/files/drives.h"
#include "platform/control/text/web_server.h"
#include "platform/windows/window.h"

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <strings.h>
#include <utility>

namespace browser {
namespace {

constexpr char kObjectClass[] = "BrowserObject";

std::optional<std::string> PostedFile(std::string_view name) {
    constexpr std::string_view kPrefix = "file:///";
    const auto path =
        name.starts_with(kPrefix) ? platform::HostPath(name.substr(kPrefix.size())) : std::nullopt;
    const std::ifstream file(path.value_or(""), std::ios::binary);
    if (!file) return {};
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

// Makes a POST request from a plug-in's data, which begins with header lines. Of these lines, only the
// content type is used.
Request PostRequest(const char* url, std::string_view data) {
    constexpr std::string_view kTypeHeader = "Content-Type: ";
    Request request = {.url = url, .contentType = "application/octet-stream"};
    for (std::string_view rest = data; rest.find('\n') != rest.npos;) {
        const std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
        rest.remove_prefix(rest.find('\n') + 1);
        if (line.empty()) return request.body = rest, request;
        if (line.size() > kTypeHeader.size() &&
            strncasecmp(line.data(), kTypeHeader.data(), kTypeHeader.size()) == 0)
            request.contentType = line.substr(kTypeHeader.size());
    }
    return request.body = data, request;
}

} // namespace

// --- What the plug-in calls ------------------------------------------------------------------

const NPBrowserFunctions Object::kFunctions = {
    .NPN_GetURL = [](NPP instance, const char* url,
                     const char* target) { return Of(instance)->Ask({url}, target); },
    .NPN_PostURL =
        [](NPP instance, const char* url, const char* target, uint32_t length, const char* data,
           bool isFile) {
            const std::optional<std::string> bytes =
                isFile ? PostedFile({data, length}) : std::string(data, length);
            return bytes ? Of(instance)->Ask(PostRequest(url, *bytes), target) : kNPGenericError;
        },
    .NPN_RequestRead = RequestRead,
    .NPN_Status = [](NPP instance, const char* text) { Of(instance)->host_->Tell(text); },
    .NPN_UserAgent = [](NPP) { return UserAgent(); },
    .NPN_MemAlloc = [](uint32_t size) { return std::malloc(size); },
    .NPN_MemFree = std::free,
};

// Carries out a request of the plug-in. Data must not be posted twice, so a repeated POST gets the reply to
// the first one, if this reply is still available. A POST is repeated if the user clicks a form's button
// again. The plug-in also repeats a POST, with a `target`, if the browser's window must show the reply.
NPError Object::Ask(Request request, const char* target) {
    AdvanceSoon();
    request.isPart = !request.body && !target;
    const std::string url = request.url;
    const bool isPosted = request.body.has_value();
    const auto isSame = [&](const std::string& other, const DownloadPtr& asked) {
        return isPosted && asked && !asked->Failed() && other == url && asked->Asked().body == request.body;
    };
    const DownloadPtr latest = posted_.lock();
    const DownloadPtr download = offered_ && isSame(offered_->url, offered_->download) ? offered_->download
                                 : isSame(postedTo_, latest)                           ? latest
                                                             : Fetch(std::move(request));
    if (isPosted) posted_ = download, postedTo_ = url;
    // Data cannot be posted to an e-mail address, because the user's mail program would get only the address,
    // without the data.
    if (isPosted && !download && AddressForHost(url)) return host_->Refuse(Text(kTextNoFormData)), kNPNoError;
    if (target) return host_->GoTo(url, download), kNPNoError;
    if (!download) return host_->Tell(Text(kTextNotFetched, Escaped(url))), kNPGenericError;
    Feed(url, download);
    return kNPNoError;
}

NPError Object::RequestRead(NPStream* record, NPByteRange* ranges) {
    auto* stream = static_cast<Stream*>(record->browserData);
    const int64_t length = stream->download->Length();
    if (stream->type != kNPSeekableStream || length <= 0) return kNPGenericError;
    stream->rest.end = 0;
    for (const NPByteRange* range = ranges; range; range = range->next) {
        const int64_t offset = range->offset < 0 ? length + range->offset : range->offset;
        const Span span = {std::clamp<int64_t>(offset, 0, length),
                           std::clamp<int64_t>(offset + range->length, 0, length)};
        stream->download->Want(span);
        stream->ranges.push_back(span);
    }
    AdvanceSoon();
    return kNPNoError;
}

// --- The instance ------------------------------------------------------------------------------

bool Object::Open(HWND parent, const RECTL& place, const std::optional<Embedding>& embedding,
                  const std::string& saved, bool isReturn) {
    if (!Start(plugIn_, &kFunctions)) return false;
    NPSavedData* record = nullptr;
    if (!saved.empty()) {
        record = static_cast<NPSavedData*>(std::malloc(sizeof *record));
        *record = {int32_t(saved.size()), std::malloc(saved.size())};
        saved.copy(static_cast<char*>(record->buffer), saved.size());
    }
    const char *names[] = {embedding ? "href" : "return"}, *values[] = {embedding  ? embedding->href.c_str()
                                                                        : isReturn ? "yes"
                                                                                   : ""};
    if (plugIn_->functions.newInstance(plugIn_->type.c_str(), &instance_,
                                       embedding ? kNPEmbedded : kNPFullPage, *values[0] ? 1 : 0, names,
                                       values, record))
        return false;
    hasInstance_ = true;
    WinRegisterClass(kObjectClass, WinDefWindowProc, 0, 0);
    window_ = WinCreateWindow(parent, kObjectClass, "", WS_VISIBLE, 0, 0, 0, 0, 0, HWND_TOP, 0);
    Place(place);
    return true;
}

// Moves the plug-in's window to `place`, and tells the plug-in its position, measured from the top.
void Object::Place(const RECTL& place) {
    if (!window_) return;
    RECTL page;
    WinQueryWindowRect(WinQueryWindow(window_, QW_PARENT), &page);
    const int32_t x = place.xLeft, y = page.yTop - place.yTop, width = place.xRight - x,
                  height = place.yTop - place.yBottom;
    WinSetWindowPos(window_, 0, x, place.yBottom, width, height, SWP_MOVE | SWP_SIZE);
    placed_ = {window_, x, y, width, height, {x, y, x + width, y + height}};
    plugIn_->functions.setWindow(&instance_, &placed_);
}

// Closes the plug-in's instance, and returns the data that it saves. The streams are deleted after the
// instance, because the instance uses them until it is closed.
std::string Object::Close() {
    if (!std::exchange(hasInstance_, false)) return "";
    NPSavedData* record = nullptr;
    plugIn_->functions.destroyInstance(&instance_, &record);
    streams_.clear();
    WinDestroyWindow(std::exchange(window_, 0));
    if (!record) return "";
    const std::string saved(static_cast<const char*>(record->buffer), size_t(record->length));
    std::free(record->buffer), std::free(record);
    return saved;
}

bool Object::Print(NPPrint* request) {
    plugIn_->functions.print(&instance_, request);
    return request->plugInPrinted;
}

bool Object::ShowsSomething() const {
    const HWND inner = WinQueryWindow(window_, QW_TOP);
    return inner && WinQueryWindowULong(inner, QWL_STYLE) & WS_VISIBLE;
}

// --- Streams -----------------------------------------------------------------------------------

void Object::Feed(const std::string& url, DownloadPtr download) {
    streams_.push_back({url, std::move(download)});
}

bool Object::IsBusy() const {
    return std::ranges::any_of(streams_, [](const Stream& stream) { return stream.download->IsBusy(); });
}

bool Object::Advance() {
    bool hasDone = false;
    for (Stream& stream : streams_) hasDone |= Advance(&stream);
    std::erase_if(streams_, [](const Stream& stream) { return stream.isOver; });
    return hasDone;
}

void Object::Stop() {
    for (Stream& stream : streams_)
        if (stream.download->IsBusy()) End(&stream, kNPUserBreak);
}

bool Object::Advance(Stream* stream) {
    constexpr int kMostWrites = 16; // then user input is handled before more is written
    Download& download = *stream->download;
    download.Advance();
    if (stream->isOver || (!download.HasAnswer() && !download.Failed())) return false;
    // A failed stream is opened, too, so that its end tells the plug-in about the failure. But the reply to a
    // failed POST is not opened, because the plug-in would send the POST again.
    if (!stream->isOpen && !(download.Failed() && download.Asked().body)) Begin(stream);
    if (download.Failed()) {
        End(stream, kNPNetworkError);
        if (download.Asked().body)
            host_->Refuse(Explanation(download));
        else
            host_->Tell(Explanation(download));
    }

    int writes = 0;
    while (writes < kMostWrites && Write(stream, &stream->rest)) writes++;
    for (Span& range : stream->ranges)
        while (writes < kMostWrites && Write(stream, &range)) writes++;
    std::erase_if(stream->ranges, [](const Span& range) { return range.begin >= range.end; });

    const bool staysOpen = stream->type == kNPSeekableStream && stream->record.end > 0;
    if (!stream->isOver && !staysOpen && download.IsComplete() && stream->rest.begin >= download.Length()) {
        if (stream->type == kNPStreamAsFile)
            plugIn_->functions.streamAsFile(&instance_, &stream->record, NamedCopy(&download).Path());
        End(stream, kNPDone);
    }
    return writes > 0 || stream->isOver;
}

// Offers a stream to the plug-in. The plug-in assumes that the reply to a POST comes from the server that it
// has asked. If a redirection has led to another server, the reply gets no type. Then the plug-in does not
// use the reply, and the browser shows it.
void Object::Begin(Stream* stream) {
    const Download& download = *stream->download;
    const bool isForeign =
        download.Asked().body && !platform::IsSameServer(download.Asked().url, download.URL());
    const int64_t length = download.Length();
    stream->record = {nullptr, stream, stream->url.c_str(), uint32_t(std::max<int64_t>(length, 0))};
    offered_ = stream;
    stream->isOver = plugIn_->functions.newStream(&instance_, isForeign ? "" : download.Type().c_str(),
                                                  &stream->record, length > 0, &stream->type) != kNPNoError;
    stream->isOpen = !stream->isOver;
    offered_ = nullptr;
}

// Writes data from the beginning of `span` to the plug-in, and removes the bytes that the plug-in has taken
// from `span`. Returns whether it has taken any.
bool Object::Write(Stream* stream, Span* span) {
    static std::vector<char> buffer(256 << 10);
    if (stream->isOver || span->begin >= span->end) return false;
    const int64_t room = std::min<int64_t>({plugIn_->functions.writeReady(&instance_, &stream->record),
                                            span->end - span->begin, int64_t(buffer.size())});
    const size_t count = room > 0 ? stream->download->Read(span->begin, {buffer.data(), size_t(room)}) : 0;
    if (count == 0) return false;
    const int32_t taken = plugIn_->functions.write(&instance_, &stream->record, int32_t(span->begin),
                                                   int32_t(count), buffer.data());
    if (taken < 0) End(stream, kNPNetworkError);
    span->begin += std::clamp<int64_t>(taken, 0, int64_t(count));
    return taken > 0;
}

void Object::End(Stream* stream, NPReason reason) {
    stream->isOver = true;
    if (std::exchange(stream->isOpen, false))
        plugIn_->functions.destroyStream(&instance_, &stream->record, reason);
}

} // namespace browser
