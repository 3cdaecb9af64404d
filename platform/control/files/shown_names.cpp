// The functions PathTypedAs and CutAsShown of shown_names.h. Most others are in host_names.cpp, where the
// aliases are stored.
#include "platform/control/files/shown_names.h"

#include "platform/control/files/drives.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <utility>

namespace platform {

std::string PathTypedAs(std::string_view text) {
    if (text.starts_with('/')) return DrivePath(ShownUtf8(text));
    std::string path, name;
    while (!text.empty()) {
        // Goes by whole characters, because the second byte of a double-byte character can equal a
        // backslash. Separators are kept as typed, and only the names between them are converted.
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

std::string_view CutAsShown(std::string_view text, size_t most) {
    size_t end = 0;
    while (end < text.size()) {
        const std::string_view rest = text.substr(end);
        const size_t alias = AliasLength(rest), length = alias ? alias : size_t(CharLength(rest));
        // An alias is kept or dropped as a whole, and counts as its shown text if that is shorter.
        // With `most` 5, an alias of 8 bytes shown as 3 takes all 8 bytes but leaves 2 to spend.
        const size_t counted = alias ? std::min(alias, ShownText(rest.substr(0, alias)).size()) : length;
        if (counted > most) break;
        most -= counted;
        end += length;
    }
    return text.substr(0, end);
}

} // namespace platform
