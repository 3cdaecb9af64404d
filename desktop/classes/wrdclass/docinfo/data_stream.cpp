// Reads the data stream of a document: a header and a list of objects, one of which contains the document
// information.
#include "desktop/classes/wrdclass/docinfo/formats.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"

namespace wrdclass {

namespace {

constexpr uint32_t kVersion = 0x0700, kNewerVersion = 0x0701;
constexpr uint32_t kLastWithLongHeaders = 5, kFirstWithShortHeaders = 11, kFirstWithoutWordLists = 13;
constexpr size_t kLongestEditors = 512, kLongestString = 255;

// Expands compressed data. Each control byte stands for a number of zeros and a number of unchanged bytes
// after them.
std::string Expand(std::string_view bytes) {
    std::string plain;
    for (Reader packed(bytes); !packed.AtEnd() && plain.size() < Exploder::kMaxOutput;) {
        const uint32_t control = packed.Number(1), count = (control & 0x3F) + 1;
        const std::pair<uint32_t, uint32_t> forms[] = {
            {count, 0}, {(control >> 3 & 7) + 1, (control & 7) + 1}, {1, count}, {0, count}};
        const auto [zeros, literals] = forms[control >> 6];
        plain.append(zeros, '\0').append(packed.Take(literals));
    }
    return plain;
}

// Finds the object with the document information. If its data is compressed, returns it expanded. Otherwise,
// returns nullopt, and `stream` is at the beginning of the data.
std::optional<std::string> FindObject(Reader& stream) {
    constexpr uint32_t kInformation = 0x89, kHasPrevious = 0x40, kCompressed = 0x80;
    constexpr size_t kWidths[] = {4, 1, 2, 4}; // the sizes of a field, selected by two bits of `flags`
    for (;;) {
        const uint32_t tag = stream.Number(2), flags = stream.Number(1);
        stream.Take(stream.Number(1) ? 2 : 6);
        if (flags & 3) stream.Take(kWidths[flags & 3]);
        stream.Take(kWidths[flags >> 2 & 3] + (flags & kHasPrevious ? 4 : 0));
        const uint32_t size = stream.Number(kWidths[flags >> 4 & 3]);
        if (tag == kInformation)
            return flags & kCompressed ? std::optional(Expand(stream.Take(size))) : std::nullopt;
        stream.Take(size);
    }
}

void FindOldObject(Reader& stream, uint32_t revision) {
    for (;;) {
        const bool found = stream.Take(4) == "DocD";
        stream.Take(revision <= kLastWithLongHeaders ? 22 : 18);
        const uint32_t size = stream.Number(4);
        if (found) return;
        stream.Take(size);
    }
}

bool SkipBlock(Reader& data) { return !data.Take(data.Number(2)).empty(); }

void SkipBlockList(Reader& data) {
    while (SkipBlock(data)) continue;
}

// Reads a string. Its characters have one byte each at first. A zero switches to characters of two bytes, and
// the next zero back to one byte.
std::string ReadString(Reader& data) {
    Reader string(data.Take(data.Number(2)));
    string.Take(2);
    std::string bytes, text;
    while (!string.AtEnd() && bytes.size() < kLongestString) bytes += string.Take(1);
    Reader characters(bytes);
    for (size_t width = 1; characters.Position() + width <= bytes.size();) {
        const char32_t character = characters.Number(width);
        if (character == 0) {
            width = 3 - width;
            continue;
        }
        std::string own = platform::FromUnicode(character);
        if (own.empty()) own = platform::LookAlike(character);
        if (text.size() + own.size() > kLongestText) break;
        text += own.empty() ? "?" : own;
    }
    return text;
}

std::string ReadEditors(Reader& data) {
    std::string editors;
    for (uint32_t count = data.Number(2); count > 0; count--) {
        const std::string name = ReadString(data), joined = editors + (editors.empty() ? "" : ", ") + name;
        if (!name.empty() && joined.size() <= kLongestEditors) editors = joined;
        SkipBlockList(data);
        SkipBlock(data);
        SkipBlockList(data);
    }
    return editors;
}

void ReadInformation(Reader data, uint32_t revision, DocInfoStruct* info) {
    data.Take(2);
    for (int i = 0; i < 4; i++) SkipBlock(data);
    data.Take(6);
    for (int i = 0; i < 2 && revision < kFirstWithoutWordLists; i++) {
        data.Take(2 * data.Number(2));
        SkipBlockList(data);
    }
    SkipBlockList(data);
    for (std::string* text : {&info->description, &info->keywords, &info->author}) *text = ReadString(data);
    for (uint32_t* number : {&info->created, &info->modified, &info->editMinutes}) *number = data.Number(4);
    // Skips a reference to another object.
    data.Take(revision < kFirstWithShortHeaders ? (data.Number(2) ? 6 : 0) : data.Number(1) ? 2 : 6);
    info->editors = ReadEditors(data);
    SkipBlockList(data);
    info->greeting = ReadString(data);
    data.Take(2);
    const bool hidesNames = data.Number(2) != 0;
    if (hidesNames) info->editors.clear(), info->author.clear();
}

} // namespace

DocInfoStruct ReadDataStream(Reader stream, bool isTemplate) {
    if (stream.Take(4) != "TXD7") throw Damaged();
    stream.Take(22);
    Reader header(stream.Take(stream.Number(4)));
    const uint32_t version = header.Number(2), revision = header.Number(2);
    if (version != kVersion && version != kNewerVersion) throw Damaged();

    DocInfoStruct info;
    info.formatNumber = uint16_t(header.Number(2));
    info.kind = version == kNewerVersion ? (isTemplate ? DocKind::NewerTemplate : DocKind::NewerDocument)
                                         : (isTemplate ? DocKind::Template : DocKind::Document);
    std::optional<std::string> expanded;
    if (revision >= kFirstWithShortHeaders)
        expanded = FindObject(stream);
    else
        FindOldObject(stream, revision);
    ReadInformation(expanded ? Reader(*expanded) : stream, revision, &info);
    return info;
}

} // namespace wrdclass
