// Reads and writes text files whose lines end with CR LF.
#pragma once

#include "platform/control/files/files.h"
#include "platform/control/return_codes.h"

#include <string>
#include <vector>

namespace sysclone {

// A text file for writing. Each line is written to the disk immediately. Otherwise, other files could fill
// the disk before the line is written.
class TextFile {
public:
    TextFile() = default;
    TextFile(const TextFile&) = delete;
    ~TextFile() { Close(); }

    APIRET Create(const std::string& path); // creates the file, or empties an existing one
    bool IsOpen() const { return file_ != 0; }
    APIRET Write(const std::string& text);
    APIRET Close();

private:
    platform::FileHandle file_ = 0;
};

inline TextFile traceFile;

APIRET ReadLines(const std::string& path, std::vector<std::string>* lines); // without the line ends

} // namespace sysclone
