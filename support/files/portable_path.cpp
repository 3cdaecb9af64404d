#include "support/files/portable_path.h"

#include "support/memory.h"

#include "platform/control/files/drives.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cstring>

namespace {

// Returns the first component of a path, up to a slash. A backslash makes the next character, even a slash, a
// part of the name.
std::string_view FirstComponent(std::string_view text) {
    size_t end = 0;
    while (end < text.size() && text[end] != '/') end += text[end] == '\\' ? 2 : 1;
    return text.substr(0, end);
}

std::string_view Behind(std::string_view text, std::string_view component) {
    return text.substr(std::min(text.size(), component.size() + 1));
}

// Replaces the separators in a path. In some code pages, the second byte of a character can have the same
// value as a separator, so this function looks at whole characters.
std::string WithSeparator(std::string_view path, char from, char to) {
    std::string result(path);
    for (size_t i = 0; i < path.size(); i += size_t(platform::CharLength(path.substr(i)))) {
        if (path[i] == from) result[i] = to;
    }
    return result;
}

// Returns "SERVER/NAME" if a drive stands for a network share, otherwise an empty text.
std::string ShareOf(char letter) {
    auto drive = platform::FindDrive(letter);
    if (!drive || !drive->remote) return "";
    std::string share =
        drive->share.substr(std::min(drive->share.size(), drive->share.find_first_not_of('\\')));
    return WithSeparator(share, '\\', '/');
}

} // namespace

char* MakeRelativePathString(const char* path, const char* base) {
    std::string result = path;
    if (strcmp(path, base) != 0) {
        std::string_view to = path + (*path == '/'), from = base + (*base == '/');
        while (!from.empty() && FirstComponent(to) == FirstComponent(from)) {
            to = Behind(to, FirstComponent(to));
            from = Behind(from, FirstComponent(from));
        }
        result.clear();
        while (!(from = Behind(from, FirstComponent(from))).empty()) result += "../";
        result += to;
    }
    auto* text = static_cast<char*>(RTmalloc(int32_t(result.size()) + 1));
    if (text) memcpy(text, result.c_str(), result.size() + 1);
    return text;
}

const char* ExtractPathStringComponent(const char* text, char* component) {
    for (; *text && *text != '/'; text++) {
        if (*text == '\\' && text[1]) text++;
        *component++ = *text;
    }
    *component = 0;
    return *text ? text : nullptr;
}

std::string DIPathOf(std::string_view drivePath) {
    size_t colon = drivePath.find(':');
    std::string text = WithSeparator(drivePath, '\\', '/');
    if (colon < drivePath.find('\\')) {
        std::string share = colon == 1 ? ShareOf(drivePath[0]) : "";
        return "/" + (share.empty() ? text.substr(0, colon) : share) + text.substr(colon + 1);
    }
    return text.starts_with('/') ? "/" + text : text;
}

std::string DrivePathOf(std::string_view diPath) {
    if (diPath.starts_with("//")) return WithSeparator(diPath.substr(1), '/', '\\');
    if (!diPath.starts_with("/")) return WithSeparator(diPath, '/', '\\');
    std::string_view text = diPath.substr(1);
    for (char letter = 'C'; letter <= 'Z'; letter++) {
        std::string share = ShareOf(letter);
        if (!share.empty() && text.starts_with(share) &&
            (text.size() == share.size() || text[share.size()] == '/')) {
            return letter + (":" + WithSeparator(text.substr(share.size()), '/', '\\'));
        }
    }
    std::string_view drive = text.substr(0, text.find('/'));
    return std::string(drive) + ":" + WithSeparator(text.substr(drive.size()), '/', '\\');
}
