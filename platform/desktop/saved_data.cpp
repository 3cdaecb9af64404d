/*
 * Converts a record of settings between its stored bytes and blocks of tags in memory, which the
 * other methods search and change. Changes reach the stored form only through a new Encode. Lists
 * are a layer on top: each is packed into the value of one tag.
 */
#include "platform/desktop/saved_data.h"

#include "platform/control/bytes.h"
#include "platform/desktop/setup_string.h"

namespace platform::desktop {

namespace {
constexpr size_t kHeaderSize = 16, kTrailerSize = 6, kMaxBlock = 0xFFFF;
constexpr uint16_t kEndOfList = 0xFFFF;
} // namespace

std::optional<SavedData> SavedData::Decode(std::string_view bytes) {
    size_t length = ByteReader(bytes).Number(4);
    // A length that reaches or passes the end is replaced by everything except the trailer. With
    // fewer than 6 bytes, `min` keeps the subtraction from wrapping.
    if (length >= bytes.size()) length = bytes.size() - std::min(bytes.size(), kTrailerSize);
    ByteReader record(bytes.substr(0, length));
    SavedData data;
    record.Take(4);
    data.className = record.Text();
    record.Take(kHeaderSize);
    while (record.HasMore()) {
        record.Take(2);
        const uint32_t size = record.Number(2);
        Block& block = data.blocks_.emplace_back(Block{record.Text()});
        for (ByteReader tags(record.Take(size)); tags.HasMore();) {
            Tag tag = {uint16_t(tags.Number(2)), uint16_t(tags.Number(2))};
            tag.value = tags.Take(tags.Number(2));
            if (!tags) return std::nullopt;
            block.tags.push_back(std::move(tag));
        }
    }
    return record ? std::optional(std::move(data)) : std::nullopt;
}

std::optional<std::string> SavedData::Encode() const {
    std::string body = Terminated(className) + std::string(kHeaderSize, '\0');
    for (const Block& block : blocks_) {
        std::string tags;
        for (const Tag& tag : block.tags)
            tags += Bytes(tag.type, 2) + Bytes(tag.number, 2) + Bytes(tag.value.size(), 2) + tag.value;
        // Each tag adds 6 bytes to its value, so this also catches a value whose own length does
        // not fit in 16 bits.
        if (tags.size() > kMaxBlock) return std::nullopt;
        body += Bytes(block.name.size() + 1, 2) + Bytes(tags.size(), 2) + Terminated(block.name) + tags;
    }
    // The length counts its own 4 bytes but not the trailer: class name "A" without blocks gives 2
    // + 16 + 4 = 22, in 28 bytes.
    return Bytes(body.size() + 4, 4) + body + std::string(kTrailerSize, '\0');
}

size_t SavedData::IndexOf(std::string_view block) const {
    size_t index = 0;
    while (index < blocks_.size() && !SameWord(blocks_[index].name, block)) index++;
    return index;
}

bool SavedData::HasBlock(std::string_view block) const { return IndexOf(block) < blocks_.size(); }

void SavedData::AddBlock(std::string_view block) {
    if (!HasBlock(block)) blocks_.push_back({std::string(block)});
}

// The pointer leads into the stored tag, so a later Set or Remove can make it invalid.
const std::string* SavedData::Find(std::string_view block, uint16_t tag) const {
    if (const size_t index = IndexOf(block); index < blocks_.size())
        for (const Tag& candidate : blocks_[index].tags)
            if (candidate.number == tag) return &candidate.value;
    return nullptr;
}

void SavedData::Set(std::string_view block, uint16_t tag, Type type, std::string value) {
    AddBlock(block);
    std::vector<Tag>& tags = blocks_[IndexOf(block)].tags;
    size_t index = 0;
    while (index < tags.size() && tags[index].number != tag) index++;
    if (index == tags.size()) tags.emplace_back();
    tags[index] = {type, tag, std::move(value)};
}

// The block stays even when its last tag is gone, so HasBlock remains true.
void SavedData::Remove(std::string_view block, uint16_t tag) {
    if (HasBlock(block))
        std::erase_if(blocks_[IndexOf(block)].tags, [&](Tag& old) { return old.number == tag; });
}

SavedData::List SavedData::FindList(std::string_view block, uint16_t tag) const {
    List list;
    const std::string* bytes = Find(block, tag);
    if (!bytes) return list;
    ByteReader reader(*bytes);
    // The key stays unsigned for the comparison, because an int16_t never equals 0xFFFF. In the
    // map, 0xFFFE becomes -2. The first of two equal keys wins.
    for (uint32_t key; (key = reader.Number(2)) != kEndOfList && reader;) list.emplace(key, reader.Text());
    return list;
}

void SavedData::SetList(std::string_view block, uint16_t tag, const List& list) {
    std::string bytes;
    // Entries with empty text are dropped. An empty list still stores the 2 bytes of its end mark.
    for (const auto& [key, text] : list)
        if (!text.empty()) bytes += Bytes(key, 2) + Terminated(text);
    Set(block, tag, kBytes, bytes + Bytes(kEndOfList, 2));
}

} // namespace platform::desktop
