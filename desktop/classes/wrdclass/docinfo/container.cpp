// A container ends with a label of 24 bytes: magic, flags, the block size of the table of contents in KB,
// major and minor version, and the offset and size of the table. The table is a sequence of one-byte codes
// with operands. They say to which object, property and type the next value belongs, and where its segments
// are in the file. A segment of up to 4 bytes can also be in the table itself.
#include "desktop/classes/wrdclass/docinfo/container.h"

#include "desktop/classes/wrdclass/docinfo/reader.h"

#include <algorithm>

namespace wrdclass {

namespace {

constexpr std::string_view kMagic = "\xA4"
                                    "CM\xA5Hdr\xD7";
constexpr size_t kLabelSize = 24, kMajorVersion = 2;
constexpr size_t kMostCodes = 1'000'000; // each can take much more memory than in the file
// The numbers of two predefined properties. The property kTypeName contains the name of a type, and
// kPropertyName contains the name of a property.
constexpr uint32_t kTypeName = 23, kPropertyName = 24;

enum Code : uint8_t {
    kNewObject = 1,
    kNewProperty,
    kNewType,
    kGeneration,
    kSegment,
    kFurtherSegment,
    kFarSegment, // like kSegment, but with an offset of 8 bytes instead of 4
    kFurtherFarSegment,
    kImmediate0, // an empty value; the next four codes have a value of 1 to 4 bytes in an operand of 4 bytes
    kImmediate4 = kImmediate0 + 4,
    kFurtherImmediate4,
    kReferenceList,
    kEndOfBlock = 24,
    kPadding = 255,
};

std::string_view Part(std::string_view file, uint32_t offset, uint32_t size) {
    Reader reader(file);
    return reader.Take(offset), reader.Take(size);
}

std::string_view ReadSegment(uint32_t code, Reader& table, std::string_view file) {
    if (code == kImmediate0) return {};
    if (code > kImmediate0 && code <= kFurtherImmediate4) return table.Take(4).substr(0, code - kImmediate0);
    if (code < kSegment || code > kFurtherFarSegment) throw Damaged();
    const uint32_t offset = table.Number(4);
    if (code >= kFarSegment && table.Number(4) != 0) throw Damaged();
    return Part(file, offset, table.Number(4));
}

} // namespace

Container::Container(std::string_view file) : file_(file) {
    Reader label(file.substr(file.size() - std::min(file.size(), kLabelSize)));
    if (label.Take(kMagic.size()) != kMagic) throw Damaged();
    label.Take(2);
    const size_t blockSize = label.Number(2) * 1024;
    if (label.Number(2) != kMajorVersion) throw Damaged();
    label.Take(2);
    const uint32_t offset = label.Number(4);
    ReadTable(Part(file, offset, label.Number(4)), blockSize);
}

void Container::ReadTable(std::string_view bytes, size_t blockSize) {
    size_t count = 0;
    for (Reader table(bytes); !table.AtEnd();) {
        const uint32_t code = table.Number(1);
        if (code == kPadding) continue;
        if (++count > kMostCodes) throw Damaged();
        if (code == kEndOfBlock) {
            const size_t rest = blockSize ? (blockSize - table.Position() % blockSize) % blockSize : 0;
            table.Take(std::min(rest, bytes.size() - table.Position()));
        } else if (code == kGeneration || code == kReferenceList) {
            table.Take(4);
        } else if (code != kNewObject && entries_.empty()) {
            throw Damaged();
        } else if (code >= kNewObject && code <= kNewType) {
            const uint32_t object = code == kNewObject ? table.Number(4) : entries_.back().object;
            const uint32_t property = code <= kNewProperty ? table.Number(4) : entries_.back().property;
            entries_.push_back({object, property, table.Number(4), {}});
        } else {
            entries_.back().segments.push_back(ReadSegment(code, table, file_));
        }
    }
}

std::string Container::Join(const Entry& entry) const {
    std::string value;
    for (std::string_view segment : entry.segments) {
        if (value.size() + segment.size() > file_.size()) throw Damaged(); // the segments overlap
        value += segment;
    }
    return value;
}

std::optional<uint32_t> Container::ObjectNamed(uint32_t nameProperty, std::string_view name) const {
    for (const Entry& entry : entries_) {
        size_t size = 0;
        for (std::string_view segment : entry.segments) size += segment.size();
        if (entry.property == nameProperty && size <= name.size() + 1 && Join(entry).c_str() == name)
            return entry.object;
    }
    return std::nullopt;
}

std::optional<std::string> Container::Value(std::string_view property, std::string_view type) const {
    const auto wanted = ObjectNamed(kPropertyName, property), wantedType = ObjectNamed(kTypeName, type);
    const Entry* first = nullptr;
    for (const Entry& entry : entries_)
        if (entry.property == wanted && entry.type == wantedType && (!first || entry.object < first->object))
            first = &entry;
    return first ? std::optional(Join(*first)) : std::nullopt;
}

} // namespace wrdclass
