// Turns addresses into downloads, and downloads into files and texts. It also decides what may be
// fetched: http, https, and the local files that the user has named.
#pragma once

#include "companions/browser/net/download.h"

namespace browser {

using DownloadPtr = std::shared_ptr<Download>;

// The URL for what the user has typed, in UTF-8. A file is one that may be fetched from then on.
std::string NamedByPerson(const std::string& typed);

DownloadPtr Fetch(Request request); // null if it may not be fetched

std::string Explanation(const Download& download); // of its failure

// A complete download as a file, which is deleted with this object.
class NamedCopy {
public:
    explicit NamedCopy(Download* download);
    ~NamedCopy();
    NamedCopy(const NamedCopy&) = delete;

    const char* Path() const { return isWhole_ ? path_.c_str() : nullptr; } // a drive path; null if it failed

private:
    std::string path_;
    bool isWhole_ = false;
};

} // namespace browser
