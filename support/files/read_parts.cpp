#include "support/files/read_parts.h"

#include <functional>
#include <string_view>
#include <vector>

namespace support {

static size_t CheckOf(const void* data, int32_t count) {
    return std::hash<std::string_view>()({static_cast<const char*>(data), size_t(count)});
}

void ReadParts::Add(int32_t position, const void* data, int32_t count) {
    constexpr size_t kMostParts = 50'000; // some megabytes
    if (count <= 0 || !isComplete_) return;
    const auto [part, isNew] = parts_.try_emplace(position);
    if (part->second.count < count) part->second = {count, CheckOf(data, count)};
    if (parts_.size() <= kMostParts) return;
    isComplete_ = false;
    parts_.clear();
}

bool ReadParts::AreIn(const RTFileSys* fileSys, RTMDFile other) const {
    std::vector<char> data;
    for (const auto& [position, part] : parts_) {
        data.resize(size_t(part.count));
        RTErrorCode error = fileSys->setPos(other, position);
        if (error || fileSys->read(data.data(), 1, part.count, other, &error) != part.count || error ||
            CheckOf(data.data(), part.count) != part.check)
            return false;
    }
    return isComplete_;
}

} // namespace support
