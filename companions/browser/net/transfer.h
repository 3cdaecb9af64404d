// One request to a web server, by http or https and nothing else, even after a redirection. What is posted,
// and the parts of a document, go to or come from no other server than that of the request. Certificates are
// checked. Transfers make progress only inside AdvanceTransfers, and call their callbacks from there.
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
    std::optional<std::string> body = {}; // to be posted
    std::string contentType = "";
    std::string range = ""; // "FIRST-LAST"
    bool isPart = false;    // of a document
};

struct Answer {
    long status = 0;
    std::string url;                            // where the redirections have led
    std::map<std::string, std::string> headers; // by names in lower case
    int64_t length = -1;                        // of the body; not known

    std::string Header(const std::string& name) const;
};

class Transfer {
public:
    // The first two return false to end the transfer, which then counts as failed.
    struct Procedures {
        std::function<bool(const Answer& answer)>
            begin; // before the body, unless the server reports an error
        std::function<bool(std::string_view data)> take;
    };

    Transfer(Request request, Procedures procedures);
    ~Transfer();
    Transfer(const Transfer&) = delete;

    bool IsOver() const { return isOver_; }
    const std::string& Problem() const { return problem_; } // in UTF-8; empty if none
    bool IsSentOn() const { return isSentOn_; } // it has failed, because it was redirected to another server
    bool IsCutShort() const { return isCutShort_; } // it has failed, because the server closed the connection

private:
    friend bool AdvanceTransfers();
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
    bool hasBegun_ = false, isOver_ = false, isSentOn_ = false, isCutShort_ = false;
};

bool AdvanceTransfers(); // never blocks; returns whether any is still running

const char* UserAgent();

inline long gPatience = 30; // seconds without a byte, after which a transfer fails

} // namespace browser
