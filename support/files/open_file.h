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
    RTByteRangeSet requested; // and not yet there
    uint64_t lastNews;        // milliseconds: the last request made or data received
    bool aborted = false;     // for good
    int32_t waiting = 0;      // reads
    int32_t missed = 0;       // reads that did not wait, and so failed
};

// Of what was read of a file with a later version of it.
struct Comparison {
    enum State { kBegun, kSame, kOther, kFailed };

    ~Comparison() {
        if (file) platform::CloseFile(file);
    }
    platform::FileVersion with;        // as it was when it was noticed
    std::atomic<State> state = kBegun; // all that follows is valid when it has ended
    platform::FileVersion version;
    platform::FileHandle file = 0;
    bool isCopy = false; // on this machine, of the file of another
};

} // namespace support

// A closed record has no file system. It stays allocated and serves a later file, so a
// stale handle is detected without reading freed memory.
struct RTFile {
    const RTFileSys* fileSys = nullptr;
    RTPathName path = nullptr;
    RTMDFile handle = 0;
    int16_t mode = 0; // without kFileCreate
    int32_t position = 0;
    std::shared_ptr<support::Arrival> arrival; // null when all data are there from the start
    RTBool raiseIfBusy = 0;
    int32_t modeFlags = 0;
    std::optional<platform::FileVersion> version; // when it was opened; only of a file of the machine to read
    support::ReadParts readParts;                 // of such a file
    std::optional<bool> readsCopy; // of the file of another machine; nothing before a copy was tried
    std::shared_ptr<support::Comparison> comparison;
};

namespace support {

// The open files, in the order of their opening.
std::vector<RTFile*>& OpenFiles();

void CheckIsOpen(const RTFile* file); // raises kErrorBadFile
// For what a file system returns while a file is read, 0 included. The code of a plug-in's file system may be
// any, and must not be taken for damage of the contents.
void RaiseIfUnread(RTErrorCode error);

// Makes the record's arrival when the file system delivers the file over time.
void StartArrival(RTFile* file);

int32_t ReadArrivingFile(RTFile* file, void* buffer, int32_t count);

inline const RTFileSys* OrDefault(const RTFileSys* fileSys) {
    return fileSys ? fileSys : RTGetDefaultFileSys();
}

} // namespace support

// For the shutdown of the layer: closes everything that is still open.
void RTFileShutdown();
