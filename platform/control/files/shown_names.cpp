// What follows from the aliases themselves, which host_names.cpp makes.
#include "platform/control/files/shown_names.h"

#include "platform/control/files/drives.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// An alias, or a character.
std::string_view NextAsShown(std::string_view text) {
    const size_t alias = AliasLength(text);
    return text.substr(0, alias ? alias : size_t(CharLength(text)));
}

} // namespace

std::string PathTypedAs(std::string_view text) {
    if (text.starts_with('/')) return DrivePath(ShownUtf8(text));
    std::string path, name;
    while (!text.empty()) {
        const std::string_view next = text.substr(0, size_t(CharLength(text)));
        name += next;
        if (next == "\\" || next == "/") {
            name.pop_back();
            path += NameTypedAs(std::exchange(name, "")) + next[0];
        }
        text.remove_prefix(next.size());
    }
    return path + NameTypedAs(name);
}

size_t LengthAsShown(std::string_view text) {
    if (text.find('~') == text.npos) return text.size();
    size_t length = 0;
    while (!text.empty()) {
        const std::string_view next = NextAsShown(text);
        length += AliasLength(next) ? std::min(next.size(), ShownText(next).size()) : next.size();
        text.remove_prefix(next.size());
    }
    return length;
}

std::string_view CutAsShown(std::string_view text, size_t most) {
    size_t end = 0;
    while (end < text.size()) {
        const std::string_view next = NextAsShown(text.substr(end));
        const size_t length = LengthAsShown(next);
        if (length > most) break;
        most -= length;
        end += next.size();
    }
    return text.substr(0, end);
}

} // namespace platform
