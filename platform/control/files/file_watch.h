// Reports when other programs change files. Until then it costs nothing.
#pragma once

#include "platform/control/api.h"
#include "platform/control/files/remote_drives.h"

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace platform {

class VELX_TYPE FileWatch {
public:
    // Called on a thread of its own, after any number of changes, and perhaps once more when the watch has
    // ended.
    using Changed = std::function<void()>;

    explicit FileWatch(Changed changed) : changed_(std::move(changed)) {}
    ~FileWatch() { round_++, DropOthers(); }
    FileWatch(const FileWatch&) = delete;
    FileWatch& operator=(const FileWatch&) = delete;

    // Drive paths. They are added before the files are read, so that no change is missed. A remote drive that
    // does not answer is watched when the folder is added again later.
    void AddFolder(const std::string& path); // what is in it, except hidden files
    // What is at this path, even if that is nothing now. False if not every change is noticed, as on network
    // drives, behind symbolic links, and when the host can watch no more files. Then the caller has to look.
    bool AddFile(const std::string& path);

    void DropOthers(); // all that were not added since the last call

private:
    friend struct Notices;

    const Changed changed_;
    int round_ = 0;
    LastKnown<std::vector<int>> remoteFolders_; // the host's numbers for them, and for those above them
};

} // namespace platform
