// Sets, for the duration of a scope, whether reads of a file that is still arriving wait for missing data.
#pragma once

#include "support/error.h"
#include "support/files/file.h"

// A flag of an open file: it is on the drive of another machine, and open only for reading. While this drive
// keeps its readers waiting, the file also has the flags kFileIsSlow and kFileIsArriving.
inline constexpr int32_t kFileIsRemote = 8;

class RTReadMode {
public:
    enum Missing { Wait, RaiseNotThereYet };

    // Does nothing if `file` is null.
    RTReadMode(RTFile* file, Missing missing)
        : file_(file), raised_(file && RTFileRaiseIfBusy(file, missing == RaiseNotThereYet)) {}
    ~RTReadMode() {
        if (file_) RTFileRaiseIfBusy(file_, raised_);
    }
    RTReadMode(const RTReadMode&) = delete;
    RTReadMode& operator=(const RTReadMode&) = delete;

private:
    RTFile* file_;
    bool raised_; // the setting before this scope
};

// Limits how long reads on this thread wait for missing data, as long as this object exists. A waiting read
// calls `test` every few milliseconds. When `test` returns true, the read ends with kErrorTransferAborted.
class VELX_TYPE RTWaitLimit {
public:
    using Test = RTBool (*)(RTWord data);

    RTWaitLimit(Test test, RTWord data);
    ~RTWaitLimit();
    RTWaitLimit(const RTWaitLimit&) = delete;
    RTWaitLimit& operator=(const RTWaitLimit&) = delete;

    static bool IsReached();

private:
    Test test_;
    RTWord data_;
    const RTWaitLimit* outer_;
};

// A scope for work that the user has not asked for. As long as this object exists, this thread does not wait
// for servers, and waits only a moment for a drive that does not answer. If a file is given, this applies
// only if it is on the drive of another machine.
class RTNoWaiting : RTWaitLimit {
public:
    explicit RTNoWaiting(RTFile* file = nullptr)
        : RTWaitLimit([](RTWord applies) -> RTBool { return applies != 0; },
                      !file || RTFileGetFlags(file) & kFileIsRemote) {}
};

// Whether a range of a file, as far as it is inside the file, has already arrived from its server. Always
// true for files on a drive.
bool RTFileIsThere(RTFile* file, int32_t offset, int32_t length);

// Whether the data of a file comes from a server. A slow drive of another machine does not count as a server.
// `file` may be null.
inline bool RTFileIsServed(RTFile* file) {
    return file && (RTFileGetFlags(file) & kFileIsSlow) && !(RTFileGetFlags(file) & kFileIsRemote);
}

// Returns how many reads of a file have raised kErrorNotThereYet so far. If `file` is null, counts those of
// all files. Code that ignores errors has to try again if this number has increased.
VELX_API int32_t RTFileCountMissed(RTFile* file);

// A flag for RTFileSetMode: a read raises kErrorNotThereYet instead of waiting, even if an RTReadMode allows
// it to wait.
inline constexpr int32_t kFileNeverWait = 2;
// A flag for RTFileSetMode: a read that waits for data ends when the user presses a key or clicks. It is for
// plug-ins, which can't use RTWaitLimit.
inline constexpr int32_t kFileGiveWay = 4;
VELX_API bool RTFileGivesWay(); // whether a read waits for a file with this flag

// Sets a flag such as kFileNeverWait with RTFileSetMode, for the duration of a scope. Does nothing if the
// file is null.
template <int32_t mode> class RTFileModeScope {
public:
    explicit RTFileModeScope(RTFile* file)
        : file_(file), before_(file ? RTFileSetMode(file, mode, mode) : 0) {}
    ~RTFileModeScope() {
        if (file_) RTFileSetMode(file_, before_, mode);
    }
    RTFileModeScope(const RTFileModeScope&) = delete;
    RTFileModeScope& operator=(const RTFileModeScope&) = delete;

private:
    RTFile* file_;
    int32_t before_;
};
using RTNeverWait = RTFileModeScope<kFileNeverWait>;
using RTGiveWay = RTFileModeScope<kFileGiveWay>;
