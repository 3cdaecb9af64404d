// Hash values of everything that has been read of an open file. They show whether a file with a new date
// still has the same contents, for example after `touch`.
// Internal to support.
#pragma once

#include "platform/control/files/files.h"

#include <map>

namespace support {

class ReadParts {
public:
    void Add(int32_t position, const void* data, int32_t count);
    // Whether all parts that were read have the same contents in the file `other`. Returns false if there
    // were too many parts to record.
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
