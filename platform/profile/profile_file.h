// One INI file on the disk, shared with other processes.
//
// Every change writes a complete new file that replaces the old one, so readers never see a
// partial file and need no lock. Writers take turns by locking the file that has the name; who
// gets the lock of one that was replaced meanwhile begins again.
//
// While changes may not be on the disk yet, the last synced file is kept under a hidden name. It replaces a
// profile that a power failure has left empty or incomplete.
// Internal to platform/profile.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/profile/changes.h"
#include "platform/profile/ini_file.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <string>

namespace platform {

class ProfileFile {
public:
    explicit ProfileFile(std::string path) : path_(std::move(path)) {}

    // All of these return 0 or PRFERR_...

    // Makes the file when there is none.
    uint32_t Open();

    // Runs with the contents as they are now. A file that isn't there is an empty one.
    uint32_t Read(const std::function<uint32_t(const IniFile&)>& use);

    // `change` returns whether there is something to write.
    uint32_t Write(const std::function<bool(IniFile&)>& change, PrfSync sync = PRF_SYNC_NOW);
    uint32_t Sync();

private:
    bool Current();
    uint32_t Load();
    uint32_t Save(PrfSync sync);

    const std::string path_;
    std::mutex mutex_;
    IniFile contents_;
    std::string host_; // the file that the contents are from
    // It is kept open, so that its number on the disk can't become another file's.
    Descriptor version_{-1};
    struct stat status_ = {};
    uint64_t asked_ = 0; // when the host was last asked
    std::atomic<uint32_t>* count_ = nullptr;
    uint32_t seen_ = 0;
};

} // namespace platform
