/*
 * Splits a Type 1 font program into its plain text, its encrypted section and the rest. Segment
 * headers give the limits if the program has them; otherwise the words "eexec" and "cleartomark"
 * do. The sections are copies of the input.
 */
#include "fonts/type1_sections.h"

#include "objects/scanner.h"

#include <algorithm>
#include <string_view>

namespace {

using Bytes = std::span<const uint8_t>;

void Append(std::vector<uint8_t>& to, Bytes bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

// Segments begin with 0x80, their kind (1 text, 2 binary) and their length.
FSType1Sections JoinSegments(Bytes file) {
    FSType1Sections sections;
    while (file.size() >= 6 && file[0] == 0x80 && (file[1] == 1 || file[1] == 2)) {
        // The length has its lowest byte first: 0x10 0x02 0 0 means 528. It is cut to the bytes
        // that are left, so a truncated file still gives its last segment.
        const size_t length = file[2] | file[3] << 8 | file[4] << 16 | size_t(file[5]) << 24;
        const Bytes segment = file.subspan(6, std::min(length, file.size() - 6));
        Append(file[1] == 2              ? sections.secret
               : sections.secret.empty() ? sections.text
                                         : sections.rest,
               segment);
        file = file.subspan(6 + segment.size());
    }
    return sections;
}

bool IsHex(uint8_t byte) { return LumCharClass(byte) & kCharHexDigit; }
bool IsSpace(uint8_t byte) { return LumCharClass(byte) & kCharSpace; }

std::vector<uint8_t> FromHex(Bytes digits) {
    std::vector<uint8_t> bytes;
    int high = -1;
    for (uint8_t c : digits) {
        if (!IsHex(c)) continue;
        // The low four bits of "A" and "a" are both 1, and 1 + 9 = 10.
        const int digit = c <= '9' ? c - '0' : (c & 0xF) + 9;
        if (high >= 0) bytes.push_back(uint8_t(high << 4 | digit));
        high = high >= 0 ? -1 : digit;
    }
    return bytes;
}

} // namespace

FSType1Sections FSSplitType1(Bytes program) {
    if (!program.empty() && program[0] == 0x80) return JoinSegments(program);
    constexpr std::string_view kMark = "eexec", kEnd = "cleartomark";
    FSType1Sections sections;
    // Without this word, the whole program becomes text and the other two sections stay empty.
    auto secret = std::search(program.begin(), program.end(), kMark.begin(), kMark.end());
    if (secret != program.end()) secret += long(kMark.size());
    if (secret != program.end()) secret++; // one blank or line end
    auto end = std::find_end(secret, program.end(), kEnd.begin(), kEnd.end());
    if (end != program.end()) {
        // The zeros before the last "cleartomark" belong to the rest. At most 512 are skipped, so
        // that further zeros stay in the encrypted section.
        auto start = end;
        for (int zeros = 512; start != secret && zeros > 0 && (start[-1] == '0' || IsSpace(start[-1]));
             start--)
            zeros -= start[-1] == '0';
        end = start;
    }
    Append(sections.text, Bytes(program.begin(), secret));
    const Bytes found(secret, end);
    // Four hexadecimal digits at the start mean that the section is written in hexadecimal.
    // Otherwise it is binary.
    const bool hex = found.size() >= 4 && std::all_of(found.begin(), found.begin() + 4, IsHex);
    if (hex)
        sections.secret = FromHex(found);
    else
        Append(sections.secret, found);
    Append(sections.rest, Bytes(end, program.end()));
    return sections;
}
