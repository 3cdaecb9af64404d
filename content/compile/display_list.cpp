/*
 * Stores compiled instructions and their data at the end of a chain of segments. Strings, records
 * and XObjects go to the last segment, and the offsets or indexes returned are valid only there.
 * When that segment gets long, BeginSegment links a new one and moves the waiting operands over;
 * GetMark and CutTo undo a half-written operator within one segment. Purge frees segments from the
 * front but keeps their places, so the numbers of the others stay the same.
 */
#include "content/compile/display_list.h"

#include <algorithm>

namespace {

constexpr size_t kRecordAlignment = 8;

size_t Aligned(size_t offset, size_t alignment) { return (offset + alignment - 1) & ~(alignment - 1); }

} // namespace

void PDDisplayList::Clear() {
    std::vector<std::unique_ptr<PDListSegment>> segments;
    segments.push_back(std::make_unique<PDListSegment>());
    segments_ = std::move(segments);
    purged_ = 0;
}

uint16_t PDDisplayList::AddString(const void* bytes, int length) {
    PDBytes& strings = segments_.back()->strings;
    const int16_t stored = int16_t(length);
    // With 5 bytes stored, the length goes to offset 6 and the bytes to 8, which is returned. The
    // check comes before the resize, so a full segment stays unchanged.
    const size_t at = Aligned(strings.size(), sizeof stored) + sizeof stored;
    CheckOffset(at + size_t(length));
    strings.resize(at + size_t(length) + 1); // a zero byte follows the string
    memcpy(strings.data() + at - sizeof stored, &stored, sizeof stored);
    memcpy(strings.data() + at, bytes, size_t(length));
    return uint16_t(at);
}

uint16_t PDDisplayList::AddRecord(const void* record, size_t size, const void* tail, size_t tailSize) {
    PDBytes& records = segments_.back()->records;
    const size_t at = Aligned(records.size(), kRecordAlignment);
    // Only the start must fit 16 bits. A long tail may reach beyond 65535, but then the segment
    // takes no further record.
    CheckOffset(at);
    records.resize(at + size + tailSize);
    memcpy(records.data() + at, record, size);
    if (tailSize) memcpy(records.data() + at + size, tail, tailSize);
    return uint16_t(at);
}

int32_t PDDisplayList::AddXObject(std::unique_ptr<PDXObjectRec> record) {
    auto& xobjects = segments_.back()->xobjects;
    xobjects.push_back(std::move(record));
    return int32_t(xobjects.size() - 1);
}

void PDDisplayList::BeginSegment(std::span<PDOperand> operands) {
    if (segments_.size() > UINT16_MAX) Raise(kErrorListFull);
    auto next = std::make_unique<PDListSegment>();
    // Room is made before NextSegment is written, since a failure after that would leave an
    // instruction that leads nowhere.
    segments_.reserve(segments_.size() + 1);
    PutOperator(op::NextSegment);
    Shrink();
    PDListSegment& before = Last();
    segments_.push_back(std::move(next));
    for (PDOperand& operand : operands) Carry(before, &operand);
    // IsLong does not count these bytes, or many waiting operands would make each new segment long
    // at once.
    Last().carried = Last().strings.size() + Last().records.size();
}

void PDDisplayList::Carry(PDListSegment& from, PDOperand* operand) {
    if (operand->kind == PDOperandKind::String) {
        int length;
        const uint8_t* bytes = from.String(uint16_t(operand->value), &length);
        operand->value = AddString(bytes, length);
    } else if (operand->kind == PDOperandKind::Array) {
        auto* array = from.At<PDArrayRec>(uint16_t(operand->value));
        // Elements move first, because the record is then copied with their new offsets.
        for (PDOperand& element : array->Elements()) Carry(from, &element);
        operand->value =
            AddRecord(array, sizeof *array, array->Elements().data(), array->Elements().size_bytes());
    }
}

void PDDisplayList::Shrink() {
    PDListSegment& last = *segments_.back();
    for (PDBytes* bytes : {&last.code, &last.strings, &last.records}) bytes->shrink_to_fit();
}

PDDisplayList::Mark PDDisplayList::GetMark() const {
    const PDListSegment& last = *segments_.back();
    return {last.code.size(), last.strings.size(), last.records.size(), last.xobjects.size()};
}

void PDDisplayList::CutTo(const Mark& mark) {
    PDListSegment& last = *segments_.back();
    last.code.resize(mark.code);
    last.strings.resize(mark.strings);
    last.records.resize(mark.records);
    last.xobjects.resize(mark.xobjects);
}

bool PDDisplayList::Purge(uint16_t firstInUse) {
    const size_t before = purged_;
    for (; purged_ < firstInUse; purged_++) segments_[purged_].reset();
    return purged_ > before;
}
