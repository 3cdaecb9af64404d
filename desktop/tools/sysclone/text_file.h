// Text files with CR LF at the end of each line.
#pragma once

#include "platform/control/files/files.h"
#include "platform/control/return_codes.h"

#include <string>
#include <vector>

namespace sysclone {

// Disk space is taken as soon as a line is written, so files copied later cannot use it up.
class TextFile {
public:
    TextFile() = default;
    TextFile(const TextFile&) = delete;
    ~TextFile() { Close(); }

    APIRET Create(const std::string& path); // empty
    bool IsOpen() const { return file_ != 0; }
    APIRET Write(const std::string& text);
    APIRET Close();

private:
    platform::FileHandle file_ = 0;
};

inline TextFile traceFile;

APIRET ReadLines(const std::string& path, std::vector<std::string>* lines); // without their ends

} // namespace sysclone
