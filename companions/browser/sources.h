// From addresses to downloads, and from those to files and texts. This is where it is decided what may be
// fetched: http, https, and the local files that the person has named.
#pragma once

#include "companions/browser/net/download.h"

namespace browser {

using DownloadPtr = std::shared_ptr<Download>;

// The URL for what the person has typed, in UTF-8. A file is one that may be fetched from then on.
std::string NamedByPerson(const std::string& typed);

DownloadPtr Fetch(Request request); // null: it may not be fetched

std::string Explanation(const Download& download); // of its failure

// All of a complete download in a file, which goes with this object.
class NamedCopy {
public:
    explicit NamedCopy(Download* download);
    ~NamedCopy();
    NamedCopy(const NamedCopy&) = delete;

    const char* Path() const { return isWhole_ ? path_.c_str() : nullptr; } // a drive path; null: it failed

private:
    std::string path_;
    bool isWhole_ = false;
};

} // namespace browser
