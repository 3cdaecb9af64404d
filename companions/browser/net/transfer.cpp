#include "companions/browser/net/transfer.h"

#include "companions/browser/net/late_curl.h"
#include "companions/browser/texts.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/web_server.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <utility>

namespace browser {
namespace {

constexpr char kProtocols[] = "http,https";
constexpr long kMostRedirections = 10, kBufferSize = 256 << 10;
constexpr size_t kMostHeaders = 200;

// Transfers that post data do not share connections with the others. If the server closes a connection that
// was used before, libcurl sends the request again by itself, although the server may have handled the data
// already.
CURLM *fetching = nullptr, *posting = nullptr;

std::string Trimmed(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    return std::string(text.substr(0, text.find_last_not_of(" \t\r\n") + 1));
}

// Returns a message for the user about a failed transfer. For a rare problem, this is the error text of
// libcurl.
std::string Explained(int code, long status, const std::string& url, const char* details) {
    constexpr std::pair<int, TextId> kProblems[] = {
        {CURLE_COULDNT_RESOLVE_HOST, kTextNoSuchServer}, {CURLE_COULDNT_CONNECT, kTextNoConnection},
        {CURLE_OPERATION_TIMEDOUT, kTextNoResponse},     {CURLE_GOT_NOTHING, kTextNoResponse},
        {CURLE_PARTIAL_FILE, kTextNoResponse},           {CURLE_PEER_FAILED_VERIFICATION, kTextNotProven}};
    constexpr std::pair<long, TextId> kRefusals[] = {
        {401, kTextNotAllowed}, {403, kTextNotAllowed}, {404, kTextNoSuchPage}, {410, kTextNoSuchPage}};
    const auto text = [&url](const auto& table, auto key) -> std::string {
        const auto found = std::ranges::find(table, key, [](const auto& row) { return row.first; });
        return found == std::end(table) ? "" : platform::ToUtf8(Text(found->second, platform::ServerOf(url)));
    };
    std::string known = text(kProblems, code);
    if (code == CURLE_HTTP_RETURNED_ERROR) {
        known = text(kRefusals, status);
        if (known.empty()) known = platform::ToUtf8(Text(kTextServerError, std::to_string(status)));
    }
    return !known.empty() ? known : *details ? details : curl_easy_strerror(CURLcode(code));
}

} // namespace

const char* UserAgent() { return "Mozilla/2.02 [en] (Vellixa)"; }

std::string Answer::Header(const std::string& name) const {
    const auto found = headers.find(name);
    return found == headers.end() ? "" : found->second;
}

Transfer::Transfer(Request request, Procedures procedures)
    : request_(std::move(request)), procedures_(std::move(procedures)) {
    static_assert(sizeof details_ >= CURL_ERROR_SIZE);
    if (!posting && libcurl.Load() && curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK)
        fetching = curl_multi_init(), posting = curl_multi_init();
    if (!fetching || !posting || !(handle_ = curl_easy_init())) {
        isOver_ = true, problem_ = "libcurl: " + platform::LateLibraryProblem();
        return;
    }
    CURLcode code = CURLE_OK;
    const auto set = [&](CURLoption option, auto value) {
        if (code == CURLE_OK) code = curl_easy_setopt(handle_, option, value);
    };
    set(CURLOPT_URL, request_.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, kProtocols), set(CURLOPT_REDIR_PROTOCOLS_STR, kProtocols);
    set(CURLOPT_FOLLOWLOCATION, 1L), set(CURLOPT_MAXREDIRS, kMostRedirections);
    set(CURLOPT_SSL_VERIFYPEER, 1L), set(CURLOPT_SSL_VERIFYHOST, 2L);
    if (const char* authorities = std::getenv("SSL_CERT_FILE")) set(CURLOPT_CAINFO, authorities);
    set(CURLOPT_CONNECTTIMEOUT, gPatience), set(CURLOPT_LOW_SPEED_LIMIT, 1L),
        set(CURLOPT_LOW_SPEED_TIME, gPatience);
    set(CURLOPT_FAILONERROR, 1L), set(CURLOPT_NOSIGNAL, 1L), set(CURLOPT_BUFFERSIZE, kBufferSize);
    set(CURLOPT_USERAGENT, UserAgent());
    set(CURLOPT_ERRORBUFFER, details_), set(CURLOPT_PRIVATE, this);
    set(CURLOPT_HEADERFUNCTION, TakeHeader), set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, TakeBody), set(CURLOPT_WRITEDATA, this);
    if (!request_.range.empty()) set(CURLOPT_RANGE, request_.range.c_str());
    if (request_.body || request_.isPart)
        set(CURLOPT_PREREQFUNCTION, CheckServer), set(CURLOPT_PREREQDATA, this);
    if (request_.body) {
        headers_ = curl_slist_append(nullptr, "Expect:");
        headers_ = curl_slist_append(headers_, ("Content-Type: " + request_.contentType).c_str());
        set(CURLOPT_HTTPHEADER, headers_);
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request_.body->size()));
        set(CURLOPT_POSTFIELDS, request_.body->data());
        set(CURLOPT_FORBID_REUSE, 1L);
        // With HTTP/2, two transfers could share a connection at the same time. If the server then closed it,
        // libcurl would send one of them again.
        set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    }
    if (code == CURLE_OK && curl_multi_add_handle(request_.body ? posting : fetching, handle_) != CURLM_OK)
        code = CURLE_FAILED_INIT;
    if (code != CURLE_OK) Finish(code);
}

Transfer::~Transfer() {
    if (!handle_) return;
    curl_multi_remove_handle(request_.body ? posting : fetching, handle_);
    curl_easy_cleanup(handle_);
    curl_slist_free_all(headers_);
}

// Receives one header line. After a redirection, libcurl passes the headers of several answers. The status
// line of each clears the earlier headers.
size_t Transfer::TakeHeader(char* data, size_t, size_t count, void* transfer) {
    auto& headers = static_cast<Transfer*>(transfer)->answer_.headers;
    const std::string_view line(data, count);
    if (line.starts_with("HTTP/")) headers.clear();
    if (const size_t colon = line.find(':'); colon != line.npos && headers.size() < kMostHeaders) {
        std::string name(line.substr(0, colon));
        for (char& c : name) c = char(std::tolower(uint8_t(c)));
        headers[name] = Trimmed(line.substr(colon + 1));
    }
    return count;
}

// Refuses to post data to another server after a redirection, or to fetch a part of a document there.
// Otherwise a server could have the data sent to any address, or replace a part by data from anywhere.
int Transfer::CheckServer(void* transfer, char*, char*, int, int) {
    auto* self = static_cast<Transfer*>(transfer);
    const char *url = nullptr, *method = nullptr;
    curl_easy_getinfo(self->handle_, CURLINFO_EFFECTIVE_URL, &url);
    curl_easy_getinfo(self->handle_, CURLINFO_EFFECTIVE_METHOD, &method);
    self->isSentOn_ = (self->request_.isPart || std::string_view(method) == "POST") &&
                      url != self->request_.url && !platform::IsSameServer(self->request_.url, url);
    return self->isSentOn_ ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
}

size_t Transfer::TakeBody(char* data, size_t, size_t count, void* transfer) {
    auto* self = static_cast<Transfer*>(transfer);
    return self->Begin() && self->procedures_.take({data, count}) ? count : 0;
}

bool Transfer::Begin() {
    if (std::exchange(hasBegun_, true)) return true;
    const char* url = nullptr;
    curl_off_t length = -1;
    curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &answer_.status);
    curl_easy_getinfo(handle_, CURLINFO_EFFECTIVE_URL, &url);
    curl_easy_getinfo(handle_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    answer_.url = url ? url : request_.url, answer_.length = length;
    return procedures_.begin(answer_);
}

void Transfer::Finish(int code) {
    if (code == CURLE_OK && !Begin()) code = CURLE_WRITE_ERROR;
    if (code != CURLE_OK) {
        long status = 0;
        curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
        problem_ = Explained(code, status, request_.url, details_);
        isPutOff_ = code == CURLE_HTTP_RETURNED_ERROR && (status == 429 || status == 503);
    }
    isCutShort_ = code == CURLE_PARTIAL_FILE;
    isOver_ = true;
}

void AdvanceTransfers() {
    // libcurl reads the name of a server, such as bücher.example, in the encoding of the thread's locale.
    static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    for (CURLM* transfers : {fetching, posting}) {
        int count = 0;
        if (!transfers) continue;
        const locale_t own = uselocale(utf8);
        curl_multi_perform(transfers, &count);
        uselocale(own);
        while (const CURLMsg* message = curl_multi_info_read(transfers, &count)) {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            if (message->msg == CURLMSG_DONE) transfer->Finish(message->data.result);
        }
    }
}

} // namespace browser
