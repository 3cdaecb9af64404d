// Converts ligatures for which the system's encoding has a single character.
#include "content/words/glyph_names.h"
#include "content/words/word_list.h"
#include "content/words/word_text.h"
#include "support/resources.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string_view>

// The header and its entries share one block of memory, with the entries directly after the
// header. So a map can't be copied by value, and a single RTfree releases it.
struct PDWordCharMap {
    struct Entry {
        // Up to three letters, followed by a zero that the readers of the map rely on.
        char name[4];
        uint16_t code;
    };
    int32_t count;

    Entry* Entries() { return reinterpret_cast<Entry*>(this + 1); }
    std::span<const Entry> All() const { return {reinterpret_cast<const Entry*>(this + 1), size_t(count)}; }
};

// Reads a list of glyph names in which a number sets the code of the next name, and each name
// moves on to the following code. "174 /fi /fl" gives 174 to "fi" and 175 to "fl". Only the names
// in `names` are stored, but the others count too.
PDWordCharMap* PDWordCharMapParse(const char* const* names, int32_t count, const char* encoding) {
    if (count < 1) return nullptr;
    RTBlock<> text;
    if (!encoding) {
        int32_t size;
        text.reset(static_cast<uint8_t*>(RTLoadOwnResourceData(resource::HostEncoding, &size)));
        if (!text) Raise(kErrorNoResource);
        encoding = reinterpret_cast<const char*>(text.get());
    }
    const size_t size = sizeof(PDWordCharMap) + 256 * sizeof(PDWordCharMap::Entry);
    // The memory must be zeroed: `count` starts at 0, and the names are copied below without their
    // terminating zeros.
    auto* map = static_cast<PDWordCharMap*>(RTSureCalloc(1, int32_t(size)));
    std::string_view rest = encoding;
    for (int code = 0; code >= 0 && code < 256;) {
        constexpr const char* separators = "/ \t\r\n";
        rest.remove_prefix(std::min(rest.find_first_not_of(separators), rest.size()));
        if (rest.empty()) break;
        const std::string_view token = rest.substr(0, rest.find_first_of(separators));
        rest.remove_prefix(token.size());
        if (token[0] >= '0' && token[0] <= '9') {
            // The token has no zero at its end, but atoi stops at the separator after the digits.
            code = std::atoi(token.data());
            continue;
        }
        const bool isWanted = token.size() < 4 && std::find(names, names + count, token) != names + count;
        // A name that occurs at several codes gets an entry for each, so the number of entries is
        // limited separately from the codes.
        if (isWanted && map->count < 256) {
            PDWordCharMap::Entry& entry = map->Entries()[map->count++];
            token.copy(entry.name, token.size());
            entry.code = uint16_t(code);
        }
        code++;
    }
    return map;
}

PDWordCharMap* PDWordCharMapNewDefault(const char* encoding) {
    // The null at the end of the list is not a name, so it is not counted.
    return PDWordCharMapParse(kPDLigatures, int32_t(std::size(kPDLigatures)) - 1, encoding);
}

void PDWordFreeIfSet(void* map) { RTfree(map); }

// Does the reverse of ForMapped: replaces each code in the map by its letters. Returns the
// position of the final zero, where a caller can append more. Without a map, the text is copied
// unchanged.
char* PDWordCharMapApply(const char* text, char* buffer, int32_t size, const PDWordCharMap* map) {
    if (size <= 0) return buffer;
    char* const end = buffer + size - 1;
    for (; *text && buffer < end; text++) {
        std::string_view letters(text, 1);
        for (const auto& entry : map ? map->All() : std::span<const PDWordCharMap::Entry>()) {
            if (entry.code == uint8_t(*text)) letters = entry.name;
        }
        // A ligature that does not fit is cut: with `size` 3, "ffi" leaves "ff" and the zero.
        buffer += letters.copy(buffer, size_t(end - buffer));
    }
    *buffer = 0;
    return buffer;
}

// Calls `work` for each character of a word, but only once for two letters for which the map has a single
// character.
template <class Work> static void ForMapped(const PDWord* word, const PDWordCharMap* map, Work work) {
    const std::span<const PDWordChar> chars = word->Chars();
    for (size_t i = 0; i < chars.size(); i++) {
        uint8_t code = chars[i].code;
        // Only pairs are looked up, so longer ligatures are matched in part. The letters of "ffi"
        // become the character for "ff" and an i, or, if the map lacks "ff", an f and the
        // character for "fi".
        if (map && chars[i].type & kTypeLigature && i + 1 < chars.size()) {
            const char pair[] = {char(code), char(chars[i + 1].code), 0};
            const auto all = map->All();
            const auto found =
                std::ranges::find_if(all, [&](const auto& entry) { return !std::strcmp(entry.name, pair); });
            if (found != all.end()) {
                code = uint8_t(found->code);
                i++;
            }
        }
        work(char(code));
    }
}

// Returns the full length even if the buffer is too small, so a result above `size` means that the
// text was cut. The final zero is written only if there is room: a word of exactly `size`
// characters has none.
int32_t PDWordGetMappedString(const PDWord* word, char* buffer, int32_t size, const PDWordCharMap* map) {
    if (!word || !buffer || size < 0 || size > 255) Raise(kErrorBadParameter);
    int32_t length = 0;
    ForMapped(word, map, [&](char c) {
        if (length < size) buffer[length] = c;
        length++;
    });
    if (length < size) buffer[length] = 0;
    return length;
}

// Uses the same walk as PDWordGetMappedString, so both give the same length for the same map. Add
// one for the final zero.
int32_t PDWordGetMappedLength(const PDWord* word, const PDWordCharMap* map) {
    int32_t length = 0;
    ForMapped(word, map, [&](char) { length++; });
    return length;
}
