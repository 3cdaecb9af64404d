/*
 * Builds an identifier from a cleaned, shortened name and, if needed, a number. StemOf supplies
 * the name, and MakeObjectID counts up until neither the caller's set nor the system knows the
 * result.
 */
#include "desktop/tools/common/object_ids.h"

#include "platform/control/text/code_page.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/objects.h"

namespace {

std::string StemOf(const std::string& text) {
    constexpr size_t kMaxStem = 10;
    std::string name = platform::desktop::SplitPath(text).second, stem;
    if (name == text && text.size() > 1 && text[1] == ':') name = std::string("ROOT") + text[0];
    for (std::string_view rest = name; !rest.empty();) {
        const std::string_view character = rest.substr(0, platform::CharLength(rest));
        // A character that would cross the limit is left out whole, not split.
        if (stem.size() + character.size() > kMaxStem) break;
        const bool isPlain = uint8_t(rest[0]) > ' ' && std::string_view(";,^\"").find(rest[0]) == rest.npos;
        stem += isPlain ? character : "_";
        rest.remove_prefix(character.size());
    }
    return platform::Upper(stem);
}

} // namespace

std::string MakeObjectID(const std::string& text, NewObjectIDs* made) {
    const std::string start = "<WP_" + StemOf(text);
    int& number = made->next[start];
    std::string id;
    // The counter moves past the number taken, so a repeated title goes on from there: first no
    // number, then 1.
    do id = start + (number ? std::to_string(number) : "") + '>';
    while (number++, made->ids.contains(id) || WinQueryObject(id.c_str()));
    made->ids.insert(id);
    return id;
}
