/*
 * Keeps a table of the local files that the user has named, and fetches nothing local that is not
 * in it. NamedByPerson adds the entries and Fetch looks them up, so both must bring a URL into the
 * same escaped form without a fragment. A download that has been fetched can then be copied to a
 * temporary file or, if it failed, explained.
 */
#include "companions/browser/sources.h"

#include "companions/browser/address/address.h"
#include "companions/browser/texts.h"
#include "platform/control/files/files.h"
#include "platform/control/text/code_page.h"

#include <filesystem>

namespace browser {
namespace {

constexpr std::string_view kFileScheme = "file://";

std::map<std::string, std::string> namedFiles; // URLs and host paths of the files named by the user

bool Exists(const std::string& path) {
    std::error_code error;
    return std::filesystem::exists(path, error);
}

} // namespace

std::string NamedByPerson(const std::string& typed) {
    if (IsOnTheWeb(typed)) return Escaped(typed);
    const bool isURL = typed.starts_with(kFileScheme);
    const std::string name = typed.substr(isURL ? kFileScheme.size() : 0);
    // A '#' may belong to the file's name or begin a fragment. If no file has the whole name,
    // "a.pdf#page=2" is cut to "a.pdf".
    const std::string path = Exists(name) ? name : name.substr(0, name.find('#'));
    if (!isURL && !Exists(path) && typed.find("://") != typed.npos) return Escaped(typed);

    std::error_code error;
    const std::string full =
        std::filesystem::absolute(isURL && !Exists(path) ? Unescaped(path) : path, error);
    std::string url(kFileScheme);
    // A '#' in the file's own name becomes "%23". Otherwise Fetch would cut the name there as a
    // fragment and miss the entry.
    for (char c : Escaped(full)) url += c == '#' ? "%23" : std::string(1, c);
    namedFiles[url] = full;
    return url + Escaped(name.substr(path.size()));
}

DownloadPtr Fetch(Request request) {
    request.url = Escaped(WithoutFragment(request.url));
    if (IsOnTheWeb(request.url)) return std::make_shared<Download>(std::move(request));
    const auto file = namedFiles.find(request.url);
    return file == namedFiles.end() || request.body ? nullptr
                                                    : std::make_shared<Download>(file->first, file->second);
}

std::string Explanation(const Download& download) {
    const Download::Failure failure = download.Failed();
    // If the connection broke after form data was to be sent, the server may have acted on it, so
    // the user gets a text of its own.
    const bool isUncertain =
        download.Asked().body && (failure == Download::kNetwork || failure == Download::kCutShort);
    return Text(isUncertain ? kTextNotConfirmed : kTextFailures + int(failure),
                platform::FromUtf8(download.Problem()));
}

NamedCopy::NamedCopy(Download* download) {
    platform::FileHandle file = 0;
    if (platform::MakeTemporaryFile("", "Net", &path_) ||
        platform::OpenFile(path_, platform::Access::Write, &file))
        return;
    std::vector<char> buffer(1 << 20);
    int64_t written = 0;
    // After a failed write, `written` stays behind the length of the download, and the copy does
    // not count as whole.
    for (size_t count, done = 0; (count = download->Read(written, buffer)); written += int64_t(count))
        if (platform::WriteFile(file, buffer.data(), count, &done) || done != count) break;
    isWhole_ = platform::CloseFile(file) == 0 && written == download->Length();
}

NamedCopy::~NamedCopy() {
    if (!path_.empty()) platform::RemoveFile(path_);
}

} // namespace browser
