// One request to a web server. Only http and https are used, even after a redirection. Posted data goes only
// to the server of the request, and the parts of a document come only from there. Certificates are checked.
// Transfers make progress and call their callbacks only inside AdvanceTransfers.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>

struct curl_slist;

namespace browser {

struct Request {
    std::string url;
    std::optional<std::string> body = {}; // the data to post; without it, the request is a GET
    std::string contentType = "";
    std::string range = ""; // the bytes to fetch, as "FIRST-LAST"
    bool isPart = false;    // whether a part of a document is fetched, for which other servers are refused
};

struct Answer {
    long status = 0;
    std::string url;                            // address after all redirections
    std::map<std::string, std::string> headers; // their names are in lower case
    int64_t length = -1;                        // length of the body; -1 if unknown

    std::string Header(const std::string& name) const;
};

class Transfer {
public:
    // The callbacks of a transfer. If one returns false, the transfer fails.
    struct Procedures {
        std::function<bool(const Answer& answer)>
            begin; // called before the first data, unless the server reports an error
        std::function<bool(std::string_view data)> take;
    };

    Transfer(Request request, Procedures procedures);
    ~Transfer();
    Transfer(const Transfer&) = delete;

    bool IsOver() const { return isOver_; }
    const std::string& Problem() const { return problem_; } // in UTF-8; empty if there is no problem
    // Whether the transfer has failed because of a redirection to another server.
    bool IsSentOn() const { return isSentOn_; }
    // Whether the transfer has failed because the server closed the connection too early.
    bool IsCutShort() const { return isCutShort_; }
    // Whether the transfer has failed because the server is handling too many requests.
    bool IsPutOff() const { return isPutOff_; }

private:
    friend void AdvanceTransfers();
    static size_t TakeHeader(char* data, size_t, size_t count, void* transfer);
    static size_t TakeBody(char* data, size_t, size_t count, void* transfer);
    static int CheckServer(void* transfer, char*, char*, int, int);
    bool Begin();
    void Finish(int code);

    const Request request_;
    const Procedures procedures_;
    void* handle_ = nullptr;
    curl_slist* headers_ = nullptr;
    Answer answer_;
    std::string problem_;
    char details_[256] = "";
    bool hasBegun_ = false, isOver_ = false, isSentOn_ = false, isCutShort_ = false, isPutOff_ = false;
};

// Sends and receives what is possible without blocking.
void AdvanceTransfers();

const char* UserAgent();

// The number of seconds without data after which a transfer fails.
inline long gPatience = 30;

} // namespace browser
