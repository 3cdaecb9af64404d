// Reports when any program changes files. While no file changes, a watch needs no processor time.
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
    // The callback for changes. It runs on a separate thread, and may run once for several changes. A last
    // call may come after the FileWatch has been destroyed.
    using Changed = std::function<void()>;

    explicit FileWatch(Changed changed) : changed_(std::move(changed)) {}
    ~FileWatch() { round_++, DropOthers(); }
    FileWatch(const FileWatch&) = delete;
    FileWatch& operator=(const FileWatch&) = delete;

    // Watches the contents of a folder, except for hidden files. Add a folder before you read its files, or
    // else you may miss a change. If the folder is on a remote drive that does not answer, it is not watched
    // until you add it again.
    void AddFolder(const std::string& path);
    // Watches the file at the drive path `path`, which need not exist yet. Returns false if the host cannot
    // report every change, as on network drives, behind symbolic links, and if too many files are watched.
    // The caller then has to check the file from time to time.
    bool AddFile(const std::string& path);

    // Stops watching all files and folders that were not added since the last call of DropOthers.
    void DropOthers();

private:
    friend struct FileNotices;

    const Changed changed_;
    int round_ = 0;
    // The inotify watch descriptors of folders on remote drives and of their parent folders, by path.
    LastKnown<std::vector<int>> remoteFolders_;
};

} // namespace platform
