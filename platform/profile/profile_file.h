// One INI file on the disk, shared with other processes.
//
// The file is only ever replaced by a complete new one that is on the disk already, so readers need no lock.
// A change that need not wait for the disk is appended to a log beside the file (change_log.h), and every
// reader sees the two as one. Writers take turns by locking the file that has the name; who gets the lock of
// one that was replaced meanwhile begins again.
//
// The files of the system itself, in the folder OS2 of the boot drive, have a copy of their last good state
// (platform/control/files/stored_file.h), which replaces a damaged or missing file.
// Internal to platform/profile.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/profile/change_log.h"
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
    // Puts the logged changes into the file, and brings its copy up to date.
    uint32_t Sync();

    uint64_t ForeignChanges(); // as PrfQueryForeignChanges

private:
    uint32_t Load();
    bool IsUnchanged() const;
    uint32_t ReadFile();
    bool Recover();
    bool HasCopy() const;
    Descriptor Lock();
    uint32_t Save();

    const std::string path_;
    std::mutex mutex_;
    IniFile contents_;
    std::string host_; // the file that the contents are from
    // It is kept open, so that its number on the disk can't become another file's.
    Descriptor version_{-1};
    struct stat status_ = {};
    ChangeLog log_;
    uint64_t asked_ = 0; // when the host was last asked
    std::atomic<uint32_t>* count_ = nullptr;
    uint32_t seen_ = 0;
    uint64_t foreignChanges_ = 0;
};

} // namespace platform
