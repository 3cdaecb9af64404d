/*
 * Turns events into flat bytes and back. To send, EWHEventSize gives the data length,
 * EWHEncodeBlock writes the block header and returns the data part, and EWHEncodeEvent fills that
 * part. To receive, EWHDecodeBlock splits the memory into data and reply area, and EWHEventOf
 * parses the data. Decoding copies no parameter data, so the memory must outlive the decoded
 * event.
 */
#include "plugins/web/link/event.h"

#include "platform/control/bytes.h"

#include <algorithm>

using namespace ewh;

namespace {

constexpr size_t kWord = 4, kBlockHeader = 2 * kWord, kEventHeader = 5 * kWord, kParamHeader = 2 * kWord;

// Rounds up to whole words: 5 becomes 8, while 0 and 8 stay as they are.
size_t Padded(size_t length) { return (length + kWord - 1) / kWord * kWord; }

// Callers must check first that 4 bytes are left, because remove_prefix beyond the end is
// undefined.
uint32_t TakeWord(std::string_view* bytes) {
    const auto word = uint32_t(WordAt(*bytes, 0));
    bytes->remove_prefix(kWord);
    return word;
}

char* Put(char* at, std::string_view bytes) { return at + bytes.copy(at, bytes.size()); }

} // namespace

std::string ewh::Words(std::initializer_list<int64_t> numbers) {
    std::string bytes;
    // The 64-bit elements accept both unsigned words and negative numbers; -1 becomes four bytes
    // of 0xFF.
    for (int64_t number : numbers) bytes += platform::Bytes(uint64_t(number), kWord);
    return bytes;
}

int32_t ewh::WordAt(std::string_view bytes, size_t offset) {
    return int32_t(platform::NumberAt(bytes, offset, kWord).value_or(0));
}

std::string ewh::Field(std::string_view text, size_t size) {
    std::string field(text.substr(0, size - 1));
    field.resize(size);
    return field;
}

// --- Blocks --------------------------------------------------------------------------

size_t EWHBlockSize(size_t length, size_t capacity) { return kBlockHeader + length + capacity + kWord; }

std::span<char> EWHEncodeBlock(std::span<char> memory, size_t length, size_t capacity) {
    // Clears the reply area and the spare word, but not the data part. With length 20 and capacity
    // 8, the block has 40 bytes, and bytes 28 to 39 are cleared.
    std::ranges::fill(memory.subspan(kBlockHeader + length), '\0');
    return {Put(memory.data(), Words({int64_t(capacity), int64_t(length)})), length};
}

std::optional<EWHDataBlock> EWHDecodeBlock(std::span<char> memory) {
    std::string_view rest(memory.data(), memory.size());
    if (rest.size() < kBlockHeader) return {};
    const size_t capacity = TakeWord(&rest), length = TakeWord(&rest);
    // Checks the same local copies that are used below, so a later change of the shared header has
    // no effect. The memory may be larger than the block.
    if (EWHBlockSize(length, capacity) > memory.size()) return {};
    return EWHDataBlock{rest.substr(0, length), memory.subspan(kBlockHeader + length, capacity)};
}

// --- Events --------------------------------------------------------------------------

std::optional<std::string_view> EWHEvent::Find(uint32_t key) const {
    const auto param = std::ranges::find(params, key, &EWHEventParam::key);
    return param == params.end() ? std::nullopt : std::optional(param->data);
}

std::optional<std::string_view> EWHEvent::Exactly(uint32_t key, size_t size) const {
    const auto data = Find(key);
    return data && data->size() == size ? data : std::nullopt;
}

std::optional<int32_t> EWHEvent::Number(uint32_t key) const {
    const auto data = Exactly(key, kWord);
    return data ? std::optional(WordAt(*data, 0)) : std::nullopt;
}

std::optional<std::string> EWHEvent::Text(uint32_t key) const {
    const auto data = Find(key);
    return data ? std::optional(TextIn(*data)) : std::nullopt;
}

size_t EWHEventSize(const EWHEvent& event) {
    size_t size = kEventHeader;
    for (const EWHEventParam& param : event.params) size += kParamHeader + Padded(param.data.size());
    return size;
}

bool EWHEncodeEvent(const EWHEvent& event, std::span<char> memory) {
    const size_t size = EWHEventSize(event);
    if (size > memory.size()) return false;
    char* at = Put(memory.data(), Words({event.link, event.connection, int64_t(event.params.size()),
                                         int64_t(size), event.capacity}));
    for (const auto& [key, data] : event.params) {
        at = Put(Put(at, Words({key, int64_t(data.size())})), data);
        // The stored length excludes the padding. The zeros are written explicitly because the
        // memory may still hold an older event.
        at = std::fill_n(at, Padded(data.size()) - data.size(), '\0');
    }
    return true;
}

std::optional<EWHEvent> EWHDecodeEvent(std::string_view bytes, size_t* totalSize) {
    if (bytes.size() < kEventHeader) return {};
    EWHEvent event;
    event.link = TakeWord(&bytes), event.connection = TakeWord(&bytes);
    const size_t count = TakeWord(&bytes), size = TakeWord(&bytes);
    event.capacity = TakeWord(&bytes);
    // The first test keeps the subtraction from wrapping. The header is already gone from `bytes`,
    // so only the rest of the event is compared.
    if (size < kEventHeader || size - kEventHeader > bytes.size()) return {};

    // Cutting `bytes` to this event keeps parameters out of the data behind it. A count that is
    // too high fails once fewer than 8 bytes are left.
    for (bytes = bytes.substr(0, size - kEventHeader); event.params.size() < count;) {
        if (bytes.size() < kParamHeader) return {};
        const uint32_t key = TakeWord(&bytes);
        const size_t length = TakeWord(&bytes);
        if (Padded(length) > bytes.size()) return {};
        event.params.push_back({key, bytes.substr(0, length)});
        bytes.remove_prefix(Padded(length));
    }
    if (totalSize) *totalSize = size;
    return event;
}

std::optional<EWHEvent> EWHEventOf(const EWHDataBlock& block) {
    size_t size = 0;
    std::optional<EWHEvent> event = EWHDecodeEvent(block.data, &size);
    // Without a reply area, the event must fill the data exactly.
    if (block.reply.empty() && size != block.data.size()) return {};
    return event;
}
