// What has been read of an open file, as check values. A file whose date is new may still have the contents
// that a document was made from: after `touch`, from a backup, or on a drive that rounds times.
// Internal to support.
#pragma once

#include "platform/control/files/files.h"

#include <map>

namespace support {

class ReadParts {
public:
    void Add(int32_t position, const void* data, int32_t count);
    // Whether all that has been read is the same in another file. False if that was too much to remember.
    bool AreIn(platform::FileHandle other) const;
    bool AreComplete() const { return isComplete_; }

private:
    struct Part {
        int32_t count;
        size_t check;
    };
    std::map<int32_t, Part> parts_; // by their positions
    bool isComplete_ = true;
};

} // namespace support
