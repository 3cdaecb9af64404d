// Sets, for the duration of a scope, whether reads of a file that is still arriving wait for missing data.
#pragma once

#include "support/files/file.h"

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

// Whether all of a range can be read without waiting, as far as the file has it.
bool RTFileIsThere(RTFile* file, int32_t offset, int32_t length);

// For RTFileSetMode: missing data is reported also inside a scope that waits.
inline constexpr int32_t kFileNeverWait = 2;
