/*
 * Writes text with CR LF line ends, and reads text files back as separate lines.
 */
#include "desktop/tools/sysclone/text_file.h"

#include "platform/control/files/whole_file.h"

#include <utility>

namespace sysclone {

namespace {

constexpr size_t kLongestFile = 1 << 20;
constexpr char kEndOfText = '\x1A';

} // namespace

APIRET TextFile::Create(const std::string& path) {
    const int error = platform::OpenFile(path, platform::Access::Create, &file_);
    return platform::ReturnCodeOf(error ? error : platform::SetFileLength(file_, 0));
}

APIRET TextFile::Write(const std::string& text) {
    std::string bytes;
    for (char c : text) c == '\n' ? bytes += "\r\n" : bytes += c;
    size_t written = 0;
    return platform::ReturnCodeOf(platform::WriteFile(file_, bytes.data(), bytes.size(), &written));
}

APIRET TextFile::Close() {
    // The handle is cleared as it is passed on, so the destructor does not close the same file
    // twice.
    return platform::ReturnCodeOf(file_ ? platform::CloseFile(std::exchange(file_, 0)) : 0);
}

APIRET ReadLines(const std::string& path, std::vector<std::string>* lines) {
    std::string text;
    const int error = platform::ReadWholeFile(path, kLongestFile, &text);
    text = text.substr(0, text.find(kEndOfText));
    // A line feed at the end of the text adds no empty last line: `A\n\nB\n` gives A, an empty
    // line and B.
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const std::string line = text.substr(start, end - start);
        // The length of 2 keeps the zero byte in the set of characters that end a line.
        lines->push_back(line.substr(0, line.find_first_of(std::string_view("\r\0", 2))));
        start = end + 1;
    }
    return platform::ReturnCodeOf(error);
}

} // namespace sysclone
