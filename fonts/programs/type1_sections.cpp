// The lengths that documents give are often wrong, so they are not used. The encrypted part begins behind the
// word "eexec", where the bytes are hexadecimal digits or can be decrypted to text.
#include "fonts/programs/type1_sections.h"

#include "objects/syntax/scanner.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace {

using Bytes = std::span<const uint8_t>;

void Append(std::vector<uint8_t>& to, Bytes bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

bool IsHex(uint8_t byte) { return LumCharClass(byte) & kCharHexDigit; }
bool IsSpace(uint8_t byte) { return LumCharClass(byte) & kCharSpace; }

// --- Segments ------------------------------------------------------------------------

// A segment begins with 0x80, its kind (1 byte) and its length (4 bytes).
constexpr size_t kSegmentHeader = 6;
enum SegmentKind { kText = 1, kBinary = 2 };

bool IsSegment(Bytes bytes) {
    return bytes.size() >= kSegmentHeader && bytes[0] == 0x80 && (bytes[1] == kText || bytes[1] == kBinary);
}

// Collects the segments of a Type 1 program in its three parts: text, encrypted part and trailer. Returns
// nothing if the lengths of the segments are wrong.
std::optional<FSType1Sections> JoinSegments(Bytes file) {
    FSType1Sections sections;
    while (IsSegment(file)) {
        const size_t length = file[2] | file[3] << 8 | file[4] << 16 | size_t(file[5]) << 24;
        const Bytes segment = file.subspan(kSegmentHeader, std::min(length, file.size() - kSegmentHeader));
        Append(file[1] == kBinary        ? sections.secret
               : sections.secret.empty() ? sections.text
                                         : sections.rest,
               segment);
        file = file.subspan(kSegmentHeader + segment.size());
    }
    const bool astray = sections.secret.empty() || (sections.rest.empty() && file.size() > kSegmentHeader);
    return astray ? std::nullopt : std::optional(std::move(sections));
}

// --- The secret part -------------------------------------------------------------------

constexpr size_t kProbe = 16; // the number of bytes that are examined to recognize the encrypted part

bool IsHexText(Bytes bytes) {
    return bytes.size() >= 2 * kProbe && IsHex(bytes[0]) &&
           std::all_of(bytes.begin(), bytes.begin() + 2 * kProbe,
                       [](uint8_t c) { return IsHex(c) || IsSpace(c); });
}

bool IsEncryptedText(Bytes bytes) {
    if (bytes.size() < kProbe) return false;
    const FSPlainBytes plain = FSDecrypt(bytes.first(kProbe), kFSSecretKey, 4);
    return std::all_of(plain.begin(), plain.end(),
                       [](uint8_t c) { return IsSpace(c) || (c > ' ' && c < 0x7F); });
}

// Returns the offsets at which the clear text ends and the encrypted part begins. Both are the length of the
// program if there is no such part.
std::pair<size_t, size_t> FindSecret(Bytes program) {
    constexpr std::string_view kMark = "eexec";
    const std::string_view text(reinterpret_cast<const char*>(program.data()), program.size());
    for (size_t at = text.find(kMark); at != text.npos; at = text.find(kMark, at)) {
        for (at += kMark.size(); at < program.size(); at++) {
            const size_t start = at + (IsSegment(program.subspan(at)) ? kSegmentHeader : 0);
            if (IsHexText(program.subspan(start)) || IsEncryptedText(program.subspan(start)))
                return {at, start};
            if (!IsSpace(program[at])) break;
        }
    }
    return {program.size(), program.size()};
}

// Returns the length of the encrypted part at the start of `rest`. The 512 zeros and the word "cleartomark"
// that usually follow do not belong to it.
size_t SecretLength(Bytes rest) {
    size_t end =
        std::string_view(reinterpret_cast<const char*>(rest.data()), rest.size()).rfind("cleartomark");
    if (end == std::string_view::npos) return rest.size();
    for (int zeros = 512; end > 0 && zeros > 0 && (rest[end - 1] == '0' || IsSpace(rest[end - 1])); end--)
        zeros -= rest[end - 1] == '0';
    return end;
}

std::vector<uint8_t> FromHex(Bytes digits) {
    std::vector<uint8_t> bytes;
    int high = -1;
    for (uint8_t c : digits) {
        if (!IsHex(c)) continue;
        const int digit = c <= '9' ? c - '0' : (c & 0xF) + 9;
        if (high >= 0) bytes.push_back(uint8_t(high << 4 | digit));
        high = high >= 0 ? -1 : digit;
    }
    return bytes;
}

} // namespace

FSType1Sections FSSplitType1(Bytes program) {
    if (IsSegment(program)) {
        if (std::optional<FSType1Sections> joined = JoinSegments(program)) return std::move(*joined);
        program = program.subspan(kSegmentHeader);
    }
    const auto [textEnd, start] = FindSecret(program);
    const Bytes secret = program.subspan(start, SecretLength(program.subspan(start)));
    FSType1Sections sections;
    Append(sections.text, program.first(textEnd));
    if (IsHexText(secret))
        sections.secret = FromHex(secret);
    else
        Append(sections.secret, secret);
    Append(sections.rest, program.subspan(start + secret.size()));
    return sections;
}

FSPlainBytes FSDecrypt(Bytes bytes, uint16_t key, size_t skip) {
    FSPlainBytes plain(bytes.size() > skip ? bytes.size() - skip : 0);
    uint8_t* to = plain.data();
    for (size_t i = 0; i < bytes.size(); i++) {
        if (i >= skip) *to++ = uint8_t(bytes[i] ^ key >> 8);
        key = uint16_t(unsigned(bytes[i] + key) * 52845 + 22719);
    }
    return plain;
}
