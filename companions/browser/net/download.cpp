#include "companions/browser/net/download.h"

#include "platform/control/clock.h"

#include <cerrno>
#include <cstring>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace browser {
namespace {

constexpr int64_t kLargest = INT32_MAX; // the plug-in interface has 32-bit offsets
// The greatest length, in bytes, to which a shorter range is enlarged if the plug-in reads in order. The
// plug-in often asks for single kilobytes, and each request takes at least one round trip to the server.
constexpr int64_t kReadAhead = 32 << 10;
constexpr long kPartialContent = 206;

// Returns the number of bytes that a download may write to `file`: a quarter of the free disk space. A server
// may send data without end, and the viewer keeps another copy.
int64_t RoomFor(FILE* file) {
    struct statvfs disk;
    return fstatvfs(fileno(file), &disk) == 0 ? int64_t(disk.f_bavail * disk.f_frsize / 4) : kLargest;
}

// Whether `other` belongs to the same version of a document as the answer `first`. One header that has stayed
// the same is enough, because several servers that share an address may have different ETags for the same
// file. Last-Modified is ignored if it is just the time of the answer, which some servers send. A header that
// only one answer has is ignored, because some servers omit it when they send a range.
bool IsSameVersion(const Answer& first, const Answer& other) {
    bool hasChanged = false;
    for (const char* name : {"etag", "last-modified"}) {
        const std::string before = first.Header(name), after = other.Header(name);
        const bool isCurrentTime = before == first.Header("date");
        if (before.empty() || after.empty() || isCurrentTime) continue;
        if (before == after) return true;
        hasChanged = true;
    }
    return !hasChanged;
}

} // namespace

Download::Download(Request request) : request_(std::move(request)), file_(std::tmpfile()) {
    if (file_) {
        room_ = RoomFor(file_.get());
        Start({0, kLargest}, false);
    } else {
        Fail(kFile, std::strerror(errno));
    }
}

Download::Download(std::string url, const std::string& hostPath) : request_{url}, url_(url) {
    struct stat status = {};
    if (stat(hostPath.c_str(), &status) == 0) {
        errno = S_ISDIR(status.st_mode) ? EISDIR : ESPIPE;
        if (S_ISREG(status.st_mode)) file_.reset(std::fopen(hostPath.c_str(), "rbe"));
    }
    if (!file_) Fail(kFile, std::strerror(errno));
    if (status.st_size > kLargest) Fail(kTooLarge);
    hasAnswer_ = !failure_;
    held_.Add({0, received_ = length_ = status.st_size});
}

bool Download::Fail(Failure failure, std::string problem) {
    if (!failure_) failure_ = failure, problem_ = std::move(problem);
    return false;
}

void Download::Start(Span span, bool isRange) {
    Request request = request_;
    if (isRange)
        request = {.url = url_,
                   .range = std::to_string(span.begin) + "-" + std::to_string(span.end - 1),
                   .isPart = true};
    Part* part = &parts_.emplace_back(span, isRange);
    part->transfer = std::make_unique<Transfer>(
        request, Transfer::Procedures{[=, this](const Answer& answer) { return Begin(part, answer); },
                                      [=, this](std::string_view data) { return Take(part, data); }});
}

bool Download::Begin(Part* part, const Answer& answer) {
    if (part->isRange) return BeginRange(part, answer);
    if (answer.length > kLargest) return Fail(kTooLarge);
    if (answer.length > room_) return Fail(kFile, std::strerror(ENOSPC));
    url_ = answer.url, length_ = answer.length, first_ = answer;
    type_ = answer.Header("content-type");
    type_ = type_.substr(0, type_.find_first_of("; "));
    for (char& c : type_) c = char(std::tolower(uint8_t(c)));
    takesRanges_ = !request_.body && length_ > 0 && answer.Header("accept-ranges") == "bytes";
    return hasAnswer_ = true;
}

// Checks the answer to a request for a range. If the server sends the whole document instead, accepts the
// document and drops all other transfers of this download.
bool Download::BeginRange(Part* part, const Answer& answer) {
    if (part->isDropped) return true;
    if (!IsSameVersion(first_, answer)) return Fail(kChanged);
    if (answer.status == kPartialContent) {
        const std::string asked =
            "bytes " + std::to_string(part->rest.begin) + "-" + std::to_string(part->rest.end - 1) + "/";
        const std::string given = answer.Header("content-range");
        if (!given.starts_with(asked)) return Fail(kBadRange);
        return given == asked + std::to_string(length_) || given == asked + "*" || Fail(kChanged);
    }
    if (answer.length != length_) return Fail(kChanged);
    for (Part& other : parts_) other.isDropped = &other != part;
    part->rest = {0, length_};
    takesRanges_ = false;
    wanted_.clear();
    return true;
}

bool Download::Take(Part* part, std::string_view data) {
    if (part->isDropped) return true;
    const Span span = {part->rest.begin, part->rest.begin + int64_t(data.size())};
    if (span.end > part->rest.end) return Fail(part->isRange ? kBadRange : kTooLarge);
    if (span.end > room_) return Fail(kFile, std::strerror(ENOSPC));
    if (pwrite(fileno(file_.get()), data.data(), data.size(), span.begin) != ssize_t(data.size()))
        return Fail(kFile, std::strerror(errno));
    for (const Span& gap : held_.GapsIn(span)) received_ += gap.end - gap.begin;
    held_.Add(span), promised_.Add(span);
    part->rest.begin = span.end;
    return true;
}

void Download::Want(Span span) {
    if (!takesRanges_) return;
    // Enlarges the range only if the plug-in reads in order, that is, if the bytes before the range have
    // already arrived. After a jump, the plug-in often needs just a few small records, such as the
    // description of a page, and not what follows them. So the new length depends on how much has arrived in
    // order. If the bytes before the range have been requested but have not arrived yet, the plug-in must be
    // requesting several ranges at once. It then knows exactly what it needs, so nothing is added.
    //
    // Even if the plug-in reads in order, nothing is added while at least half of the new length is already
    // requested. If the range were enlarged every time, each kilobyte that the plug-in reads would cause a
    // request for just one more kilobyte.
    constexpr int64_t kGrowth = 4;
    const int64_t ahead = std::min(kReadAhead, kGrowth * (span.begin - held_.BeginBefore(span.begin)));
    if (promised_.EndFrom(span.begin) < span.begin + ahead / 2)
        span.end = std::clamp(span.begin + ahead, span.end, length_);
    std::erase_if(parts_, [](const Part& part) { return !part.isRange; });
    for (const Span& gap : promised_.GapsIn(span)) {
        promised_.Add(gap);
        // Ranges that touch become one request, even if other ranges were requested in the meantime.
        Span whole = gap;
        const auto before = std::ranges::find(wanted_, gap.begin, &Span::end);
        if (before != wanted_.end()) {
            whole.begin = before->begin;
            wanted_.erase(before);
        }
        wanted_.push_back(whole);
    }
}

// Requests a range again a second later if the server is too busy for it. Many servers allow each reader only
// one or two connections. Returns false if the server has stayed too busy.
bool Download::PutOff(const Part& part) {
    constexpr int kMostTimes = 5;
    constexpr uint64_t kPause = 1000;
    if (!part.isRange || !part.transfer->IsPutOff()) return false;
    // Several ranges may be refused at once. That counts as one time.
    const uint64_t now = platform::Milliseconds();
    if (now >= resumesAt_ && timesPutOff_++ >= kMostTimes) return false;
    mostAtOnce_ = 1, resumesAt_ = now + kPause;
    wanted_.push_back(part.rest);
    return true;
}

void Download::Advance() {
    std::erase_if(parts_, [&](const Part& part) {
        if (part.isDropped || !part.transfer->IsOver()) return part.isDropped;
        if (PutOff(part)) return true;
        if (!part.transfer->Problem().empty())
            Fail(part.transfer->IsSentOn()     ? (request_.body ? kSentOn : kElsewhere)
                 : part.transfer->IsCutShort() ? kCutShort
                                               : kNetwork,
                 part.transfer->Problem());
        else if (part.isRange && part.rest.begin < part.rest.end)
            Fail(kBadRange);
        else if (length_ < 0)
            length_ = part.rest.begin;
        timesPutOff_ = 0;
        return true;
    });
    if (failure_) parts_.clear(), wanted_.clear(), file_.reset();
    if (platform::Milliseconds() < resumesAt_) return;
    for (; !wanted_.empty() && parts_.size() < mostAtOnce_; wanted_.pop_back()) Start(wanted_.back(), true);
}

size_t Download::Read(int64_t offset, std::span<char> buffer) {
    const size_t count = std::min(buffer.size(), size_t(held_.EndFrom(offset) - offset));
    if (count == 0 || failure_) return 0;
    const ssize_t done = pread(fileno(file_.get()), buffer.data(), count, offset);
    if (done != ssize_t(count)) return done < 0 ? Fail(kFile, std::strerror(errno)) : Fail(kChanged);
    return count;
}

} // namespace browser
