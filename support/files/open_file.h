// The record behind an RTFile, shared by the sources of the file layer.
// Internal to support.
#pragma once

#include "platform/control/files/file_versions.h"
#include "support/files/block_cache.h"
#include "support/files/file.h"
#include "support/files/read_parts.h"

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

namespace support {

// The state of a file whose data arrives over time.
struct Arrival : RTAllocated {
    BlockCache cache;
    RTByteRangeSet requested; // ranges that have not arrived yet
    uint64_t lastNews;        // time of the last request or the last data, in ms
    bool aborted = false;     // the transfer can't continue
    int32_t waiting = 0;      // number of reads that are waiting
    int32_t missed = 0;       // number of reads that have failed because they must not wait
};

// A comparison of an open file with the file that is now at its path.
struct Comparison {
    enum State { kBegun, kSame, kOther, kFailed };

    ~Comparison() {
        if (file) platform::CloseFile(file);
    }
    platform::FileVersion with;        // the version at the path when the comparison began
    std::atomic<State> state = kBegun; // the following members are valid when the comparison has ended
    platform::FileVersion version;
    platform::FileHandle file = 0;
    bool isCopy = false; // `file` is a copy of a file on another machine
};

// A copy of an open file of this machine, which is made in the background.
struct Copy {
    ~Copy() {
        if (file) platform::CloseFile(file);
    }
    std::atomic<bool> isFinished = false;
    // The handle of the copy, which is set before `isFinished`. 0 if the copying has failed, or if UseCopy
    // has taken the handle.
    platform::FileHandle file = 0;
};

} // namespace support

// The record of an open file. When the file is closed, `fileSys` becomes null. The record is never freed, so
// this can be checked even with a pointer to a closed file. But a file that is opened later can get the same
// record.
struct RTFile {
    const RTFileSys* fileSys = nullptr;
    RTPathName path = nullptr;
    RTMDFile handle = 0;
    int16_t mode = 0; // without kFileCreate
    int32_t position = 0;
    std::shared_ptr<support::Arrival> arrival; // null if all data is there from the start
    RTBool raiseIfBusy = 0;
    int32_t modeFlags = 0;
    // The version of the file when it was opened, or the latest one that was found to have the same contents.
    // Set only for files of the default file system that are open only for reading.
    std::optional<platform::FileVersion> version;
    support::ReadParts readParts; // what was read of the file, if `version` is set
    // Whether a temporary copy is read instead of the file. For a file on another machine, this is empty
    // until it is decided.
    std::optional<bool> readsCopy;
    std::shared_ptr<support::Comparison> comparison;
    std::shared_ptr<support::Copy> copy; // null if the copying has not begun
};

namespace support {

// The open files, in the order of their opening.
std::vector<RTFile*>& OpenFiles();

void CheckIsOpen(const RTFile* file); // raises kErrorBadFile if it is not
// Lets later reads of `file` use its copy, if one has been completed in the background.
void UseCopy(RTFile* file);
// Raises the error that a file system has returned for a read, unless it is 0. The file system of a plug-in
// can return any code, even one that means damaged contents (see RTIsDamage). Such a code is replaced by
// kErrorFileData.
void RaiseIfUnread(RTErrorCode error);

// Creates a new `file->arrival` if the file is open only for reading and its data arrives over time.
// Otherwise sets `file->arrival` to null.
void StartArrival(RTFile* file);

int32_t ReadArrivingFile(RTFile* file, void* buffer, int32_t count);

inline const RTFileSys* OrDefault(const RTFileSys* fileSys) {
    return fileSys ? fileSys : RTGetDefaultFileSys();
}

} // namespace support

// Closes all files that are still open. Called when the support layer shuts down.
void RTFileShutdown();
