#include "fonts/cmap/cmap.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr size_t kMostRanges = 1 << 20, kMostTextBytes = 4 << 20;
constexpr size_t kMostRows = 256;       // into which a range can be divided
constexpr size_t kMostCodeSpaces = 256; // limited because they are tried one after the other

int ByteOf(uint32_t code, int fromBelow) { return int(code >> 8 * fromBelow & 0xFF); }

// Returns the first bytes of a text as a code. The first byte is in the highest byte.
uint32_t TopAligned(const uint8_t* text, int32_t length) {
    uint32_t code = 0;
    for (int i = 0; i < 4; i++) code = code << 8 | (i < length ? text[i] : 0);
    return code;
}

} // namespace

// --- Building ------------------------------------------------------------------

bool PDCMapBuilder::Add(uint32_t low, uint32_t high, int length, PDCode::Kind kind, uint32_t value,
                        int valueLength) {
    return AddRows(low, high, length, {0, 0, value, uint8_t(length), uint8_t(valueLength), font_, kind});
}

bool PDCMapBuilder::AddText(uint32_t low, uint32_t high, int length, std::string_view text) {
    auto place = uint32_t(map_->strings_.size());
    if (text.size() > 255 || place > kMostTextBytes) return false;
    map_->strings_ += text;
    return AddRows(low, high, length,
                   {0, 0, place, uint8_t(length), uint8_t(text.size()), font_, PDCode::kText});
}

// Adds a range of codes. Each byte of a code can have any value from the corresponding byte of `low` to that
// of `high`. For example, the range from 0x2130 to 0x2232 has the codes 0x2130 to 0x2132 and 0x2230 to
// 0x2232. So the range is divided into rows of consecutive codes.
bool PDCMapBuilder::AddRows(uint32_t low, uint32_t high, int length, PDCMapRange range) {
    for (int i = 0; i < 4; i++)
        if (ByteOf(low, i) > ByteOf(high, i) || (i >= length && ByteOf(high, i))) return false;
    int inRow = 1; // the number of bytes that change within a row
    while (inRow < length && ByteOf(low, inRow - 1) == 0 && ByteOf(high, inRow - 1) == 0xFF) inRow++;
    const uint32_t rowMask = inRow == 4 ? ~0u : (1u << 8 * inRow) - 1;
    const uint32_t rowSize = (high & rowMask) - (low & rowMask) + 1;
    const int shift = range.Shift();
    PDCMap::Ranges& ranges = range.kind == PDCode::kNotdef ? map_->notdefs_ : map_->characters_;
    const size_t most = std::min(ranges.size() + kMostRows, kMostRanges);
    for (uint32_t row = low;;) {
        if (ranges.size() >= most) return false;
        range.low = row << shift;
        range.high = ((row & ~rowMask) | (high & rowMask)) << shift | ((1u << shift) - 1);
        ranges.push_back(range);
        if (range.kind == PDCode::kCode || range.kind == PDCode::kCID) range.value += rowSize;
        int byte = inRow;
        while (byte < length && ByteOf(row, byte) == ByteOf(high, byte)) {
            row = (row & ~(0xFFu << 8 * byte)) | (low & 0xFFu << 8 * byte);
            byte++;
        }
        if (byte == length) return true;
        row += 1u << 8 * byte;
    }
}

bool PDCMapBuilder::AddCodeSpace(uint32_t low, uint32_t high, int length) {
    if (length < 1 || length > 4 || map_->codeSpace_.size() >= kMostCodeSpaces) return false;
    map_->codeSpace_.push_back({low, high, 0, uint8_t(length), 0, font_, PDCode::kNotdef});
    return true;
}

void PDCMapBuilder::AddAll(const PDCMap& other) {
    for (const auto& range : other.codeSpace_) map_->codeSpace_.push_back(range);
    for (const auto& range : other.notdefs_) map_->notdefs_.push_back(range);
    const auto place = uint32_t(map_->strings_.size());
    map_->strings_ += other.strings_;
    for (auto range : other.characters_) {
        if (range.kind == PDCode::kText) range.value += place;
        map_->characters_.push_back(range);
    }
}

// Joins neighboring ranges if a single range can replace them.
void PDCMapBuilder::JoinNeighbors(PDCMap::Ranges* ranges) {
    size_t last = 0;
    for (size_t i = 1; i < ranges->size(); i++) {
        PDCMapRange& before = (*ranges)[last];
        const PDCMapRange& range = (*ranges)[i];
        const bool counts = range.kind == PDCode::kCode || range.kind == PDCode::kCID;
        const uint32_t next = before.value + (counts ? (range.low - before.low) >> range.Shift() : 0);
        if (range.low == before.high + 1 && range.value == next && range.kind == before.kind &&
            range.length == before.length && range.valueLength == before.valueLength &&
            range.font == before.font)
            before.high = range.high;
        else
            (*ranges)[++last] = range;
    }
    if (!ranges->empty()) ranges->resize(last + 1);
    ranges->shrink_to_fit();
}

std::shared_ptr<const PDCMap> PDCMapBuilder::Finish() {
    auto cutFront = [](PDCMapRange range, uint32_t low) {
        if (range.kind == PDCode::kCode || range.kind == PDCode::kCID)
            range.value += (low - range.low) >> range.Shift();
        range.low = low;
        return range;
    };
    for (PDCMap::Ranges* ranges : {&map_->characters_, &map_->notdefs_}) {
        PDCMap::Ranges sorted = *ranges;
        std::ranges::sort(sorted, {}, &PDCMapRange::low);
        const auto overlap = [](const PDCMapRange& a, const PDCMapRange& b) { return a.high >= b.low; };
        if (std::ranges::adjacent_find(sorted, overlap) == sorted.end()) {
            *ranges = std::move(sorted);
            continue;
        }
        std::map<uint32_t, PDCMapRange> placed; // sorted by the first codes of the ranges
        for (const PDCMapRange& range : *ranges) {
            auto next = placed.lower_bound(range.low);
            if (next != placed.begin()) { // the range before this one can extend into it, or beyond its end
                PDCMapRange& before = std::prev(next)->second;
                if (before.high > range.high)
                    next = placed.emplace(range.high + 1, cutFront(before, range.high + 1)).first;
                if (before.high >= range.low) before.high = range.low - 1;
            }
            while (next != placed.end() && next->first <= range.high) {
                const PDCMapRange covered = next->second;
                next = placed.erase(next);
                if (covered.high > range.high)
                    placed.emplace(range.high + 1, cutFront(covered, range.high + 1));
            }
            placed.emplace(range.low, range);
        }
        ranges->clear();
        for (auto& [low, range] : placed) ranges->push_back(range);
    }
    for (PDCMap::Ranges* ranges : {&map_->characters_, &map_->notdefs_}) JoinNeighbors(ranges);
    if (!map_->codeSpace_.empty()) {
        auto [shortest, longest] = std::minmax_element(
            map_->codeSpace_.begin(), map_->codeSpace_.end(),
            [](const PDCMapRange& a, const PDCMapRange& b) { return a.length < b.length; });
        map_->shortest_ = shortest->length;
        map_->longest_ = longest->length;
    }
    // In some ToUnicode maps, codes have more bytes than the code space allows. Find looks at no more than
    // `longest_` bytes of a text, so `longest_` must not be less than the length of these codes.
    for (const PDCMapRange& range : map_->characters_)
        if (range.kind != PDCode::kCID) map_->longest_ = std::max<int32_t>(map_->longest_, range.length);
    return std::exchange(map_, std::make_shared<PDCMap>());
}

// --- Looking up ----------------------------------------------------------------

PDCode PDCMap::Find(const uint8_t* text, int32_t length, bool characters) const {
    const uint32_t candidate = TopAligned(text, std::min(longest_, length));
    for (const Ranges* ranges : {characters ? &characters_ : nullptr, &notdefs_}) {
        if (!ranges) continue;
        auto range = std::partition_point(ranges->begin(), ranges->end(),
                                          [=](const PDCMapRange& each) { return each.high < candidate; });
        if (range == ranges->end() || range->low > candidate || range->length > length) continue;
        const int shift = range->Shift();
        PDCode code = {candidate >> shift, range->length, range->kind, range->font,
                       range->valueLength, range->value,  nullptr};
        if (code.kind == PDCode::kText)
            code.text = strings_.data() + range->value;
        else if (code.kind != PDCode::kNotdef)
            code.value += (candidate - range->low) >> shift;
        return code;
    }
    const int32_t bytes = LengthOf(text, length);
    return {.code = TopAligned(text, bytes) >> (32 - 8 * bytes), .length = bytes};
}

// Returns the number of bytes in the first code of a text. This is the length of the codes in one range of
// the code space: the range that matches the most bytes at the beginning of the text. If no range matches,
// this is the length of the shortest codes.
int32_t PDCMap::LengthOf(const uint8_t* text, int32_t length) const {
    int32_t best = shortest_, mostMatching = 0;
    for (const PDCMapRange& range : codeSpace_) {
        if (shortest_ == longest_) break;
        int32_t matching = 0;
        while (matching < std::min<int32_t>(range.length, length)) {
            const int byte = range.length - 1 - matching;
            if (text[matching] < ByteOf(range.low, byte) || text[matching] > ByteOf(range.high, byte)) break;
            matching++;
        }
        if (matching > mostMatching || (matching == mostMatching && matching > 0 && range.length < best)) {
            mostMatching = matching;
            best = range.length;
        }
    }
    return std::min(best, length);
}
