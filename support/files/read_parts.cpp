/*
 * Keeps a hash for each start position instead of the bytes, and later reads the same ranges
 * through another handle to compare.
 */
#include "support/files/read_parts.h"

#include "platform/control/files/file_versions.h"

#include <functional>
#include <string_view>
#include <vector>

namespace support {

static size_t CheckOf(const void* data, int32_t count) {
    return std::hash<std::string_view>()({static_cast<const char*>(data), size_t(count)});
}

void ReadParts::Add(int32_t position, const void* data, int32_t count) {
    constexpr size_t kMostParts = 50'000; // they use some megabytes
    if (count <= 0 || !isComplete_) return;
    const auto [part, isNew] = parts_.try_emplace(position);
    // A new part has count 0, so it is filled in. After reads of 100 and then 40 bytes at one
    // position, the hash of the 100 stays.
    if (part->second.count < count) part->second = {count, CheckOf(data, count)};
    if (parts_.size() <= kMostParts) return;
    // The 50,001st position ends recording for good; AreIn then has no parts to read and returns
    // false.
    isComplete_ = false;
    parts_.clear();
}

bool ReadParts::AreIn(platform::FileHandle other) const {
    std::vector<char> data;
    for (const auto& [position, part] : parts_) {
        data.resize(size_t(part.count));
        size_t done = 0;
        // A file that ends inside a part counts as different.
        if (platform::ReadFileAt(other, position, data.data(), data.size(), &done) || done != data.size() ||
            CheckOf(data.data(), part.count) != part.check)
            return false;
    }
    return isComplete_;
}

} // namespace support
