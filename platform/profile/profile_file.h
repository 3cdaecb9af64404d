// One INI file on the disk, which several processes can use at the same time.
//
// The file is never changed in place, but replaced by a complete new file, so readers need no lock. A change
// that does not have to wait for the disk is added to a log beside the file (change_log.h), which every
// reader reads, too. Writers lock the file.
//
// Files in the folder OS2 of the boot drive have a copy of the last good state
// (platform/control/files/stored_file.h), from which they are restored.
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

    // Open, Read, Write and Sync return 0 or a PRFERR_ code.

    // Creates the file if it does not exist.
    uint32_t Open();

    // Calls `use` with the current contents, which are empty if there is no file, and returns its result.
    uint32_t Read(const std::function<uint32_t(const IniFile&)>& use);

    // Calls `change`, which can change the contents, and stores them if `change` returns true.
    uint32_t Write(const std::function<bool(IniFile&)>& change, PrfSync sync = PRF_SYNC_NOW);
    // Writes the logged changes to the file itself, and updates its backup copy.
    uint32_t Sync();

    uint64_t ForeignChanges(); // see PrfQueryForeignChanges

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
    std::string host_; // the host path of the file from which the contents were read
    // The file from which the contents were read. It is kept open, because the host could otherwise give its
    // inode number to a new file, which would then be mistaken for the old one.
    Descriptor source_{-1};
    struct stat status_ = {};
    ChangeLog log_;
    uint64_t asked_ = 0; // when the host was last asked whether the file has changed
    std::atomic<uint32_t>* count_ = nullptr;
    uint32_t seen_ = 0;
    uint64_t foreignChanges_ = 0;
};

} // namespace platform
