// Downloads the data of an address into an unnamed temporary file, from which it can be read while more is
// arriving.
//
// The bytes arrive in order until Want asks for a range. From then on only requested ranges are fetched, the
// latest request first. If a short range follows data that has already arrived, it is enlarged, so that the
// data behind it is fetched in advance. If the server does not support ranges, the bytes keep arriving in
// order. If the server is too busy for a range, the range is requested again a little later, and from then on
// only one at a time.
#pragma once

#include "companions/browser/net/spans.h"
#include "companions/browser/net/transfer.h"

#include <cstdio>
#include <list>
#include <memory>
#include <span>

namespace browser {

class Download {
public:
    enum Failure { kNone, kNetwork, kTooLarge, kChanged, kBadRange, kFile, kSentOn, kCutShort, kElsewhere };

    explicit Download(Request request);
    Download(std::string url, const std::string& hostPath); // reads a local file instead
    Download(const Download&) = delete;

    void Advance(); // call this after AdvanceTransfers

    const Request& Asked() const { return request_; }
    Failure Failed() const { return failure_; }
    const std::string& Problem() const { return problem_; } // details of the failure for the user, in UTF-8

    // Whether the server has answered. URL, Type and Length return valid data only after that.
    bool HasAnswer() const { return hasAnswer_; }
    const std::string& URL() const { return url_; }
    const std::string& Type() const { return type_; } // MIME type in lower case, without parameters
    int64_t Length() const { return length_; }        // -1 if unknown until the end

    bool IsComplete() const { return length_ >= 0 && held_.EndFrom(0) >= length_; }
    bool IsBusy() const { return !parts_.empty() || !wanted_.empty(); }
    int64_t Received() const { return received_; }

    void Want(Span span); // must lie inside Length()
    // Reads the bytes from `offset` that have arrived without a gap, and returns their number.
    size_t Read(int64_t offset, std::span<char> buffer);

private:
    struct Part {
        Span rest;
        bool isRange;
        std::unique_ptr<Transfer> transfer = {};
        bool isDropped = false;
    };
    struct FileCloser {
        void operator()(FILE* file) const { std::fclose(file); }
    };

    void Start(Span span, bool isRange);
    bool PutOff(const Part& part);
    bool Begin(Part* part, const Answer& answer);
    bool BeginRange(Part* part, const Answer& answer);
    bool Take(Part* part, std::string_view data);
    bool Fail(Failure failure, std::string problem = "");

    const Request request_;
    std::unique_ptr<FILE, FileCloser> file_;
    Failure failure_ = kNone;
    std::string problem_, url_, type_;
    Answer first_;                                  // the answer to the request for the whole document
    int64_t length_ = -1, received_ = 0, room_ = 0; // room_: bytes that may be written to the disk
    bool hasAnswer_ = false, takesRanges_ = false;

    std::list<Part> parts_;
    std::vector<Span> wanted_; // ranges that are not requested from the server yet
    size_t mostAtOnce_ = 4;
    int timesPutOff_ = 0;     // how often ranges were put off since one last arrived
    uint64_t resumesAt_ = 0;  // when the next range may be requested, in milliseconds
    SpanSet held_, promised_; // promised_: all bytes that have arrived, are requested or are in wanted_
};

} // namespace browser
