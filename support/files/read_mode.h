// Sets, for the duration of a scope, whether reads of a file that is still arriving wait for missing data.
#pragma once

#include "support/error.h"
#include "support/files/file.h"

// A flag of a file on the drive of another machine, which is open only to be read. While that drive keeps its
// readers waiting, the file is slow and arriving, too.
inline constexpr int32_t kFileIsRemote = 8;

class RTReadMode {
public:
    enum Missing { Wait, RaiseNotThereYet };

    // Without a file it does nothing.
    RTReadMode(RTFile* file, Missing missing)
        : file_(file), raised_(file && RTFileRaiseIfBusy(file, missing == RaiseNotThereYet)) {}
    ~RTReadMode() {
        if (file_) RTFileRaiseIfBusy(file_, raised_);
    }
    RTReadMode(const RTReadMode&) = delete;
    RTReadMode& operator=(const RTReadMode&) = delete;

private:
    RTFile* file_;
    bool raised_; // before
};

// While it lives, a read of this thread that waits for missing data asks the test every few milliseconds, and
// ends with kErrorTransferAborted when that returns true.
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

// For what nobody has asked for, such as a regular look at a file: while it lives, this thread waits for no
// server, and for a drive that does not answer only a moment. With a file, only if that is on such a drive.
class RTNoWaiting : RTWaitLimit {
public:
    explicit RTNoWaiting(RTFile* file = nullptr)
        : RTWaitLimit([](RTWord applies) -> RTBool { return applies != 0; },
                      !file || RTFileGetFlags(file) & kFileIsRemote) {}
};

// Whether all of a range can be read without waiting, as far as the file has it.
bool RTFileIsThere(RTFile* file, int32_t offset, int32_t length);

// Whether a server delivers the file, which may be null, so that a document can be opened before all of it
// has come.
inline bool RTFileIsServed(RTFile* file) {
    return file && (RTFileGetFlags(file) & kFileIsSlow) && !(RTFileGetFlags(file) & kFileIsRemote);
}

// How many reads of a file have reported missing data so far; if it is null, of all files on the drives of
// other machines. Code that ignores errors finds out by this that it has to try again.
VELX_API int32_t RTFileCountMissed(RTFile* file);

// For RTFileSetMode: missing data is reported also inside a scope that waits.
inline constexpr int32_t kFileNeverWait = 2;
// A read that waits ends with the next key or click, as for RTWaitLimit. Plug-ins have only this.
inline constexpr int32_t kFileGiveWay = 4;
VELX_API bool RTFileGivesWay(); // the one that a read is waiting for

// Sets one of these for the duration of a scope. Without a file it does nothing.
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
