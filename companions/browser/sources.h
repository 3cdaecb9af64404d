// Turns addresses into downloads, and downloads into files and texts. Decides what may be fetched: http,
// https, and the local files that the user has named.
#pragma once

#include "companions/browser/net/download.h"

namespace browser {

using DownloadPtr = std::shared_ptr<Download>;

// Returns the URL for an address or path that the user has typed. `typed` is in UTF-8. Fetch opens a local
// file only if this function has returned its URL before.
std::string NamedByPerson(const std::string& typed);

DownloadPtr Fetch(Request request); // returns null if the URL may not be fetched

std::string Explanation(const Download& download); // describes the failure to the user

// A temporary file with the data of a complete download. The destructor deletes it.
class NamedCopy {
public:
    explicit NamedCopy(Download* download);
    ~NamedCopy();
    NamedCopy(const NamedCopy&) = delete;

    // Returns the drive path of the file, or null if it could not be written.
    const char* Path() const { return isWhole_ ? path_.c_str() : nullptr; }

private:
    std::string path_;
    bool isWhole_ = false;
};

} // namespace browser
