#include "graphics/images/stencil_cache.h"

namespace graphics {

namespace {
constexpr int64_t kMostSampleBytes = 4096, kMostPixels = 128 * 128;
constexpr size_t kCapacity = 1 << 20; // bytes; a page with several fonts needs about a fifth
constexpr size_t kEntryBytes = 128;   // memory of a cache entry besides its key and coverage values

// Returns the size of the samples in bytes. The last row may lack the padding that the other rows have.
int64_t SampleBytes(const DRWPixelMap& image) {
    return (int64_t(image.bottom) - 1) * image.rowBytes + (image.right + 7) / 8;
}
} // namespace

StencilCache::StencilCache(const DRWMemObj* memory)
    : covers_(Allocator<uint8_t>(memory)), key_(Allocator<uint8_t>(memory)) {}

bool StencilCache::IsSmall(const DRWPixelMap& image, const Use& use) {
    return image.left == 0 && image.top == 0 && SampleBytes(image) <= kMostSampleBytes &&
           int64_t(use.width) * use.height <= kMostPixels;
}

Vector<uint8_t>& StencilCache::Covers(const DRWPixelMap& image, const Use& use) {
    const int32_t form[] = {image.right, image.bottom,    image.rowBytes, use.width,
                            use.height,  use.columnsBack, use.linesBack,  use.paper};
    key_.assign(reinterpret_cast<const char*>(form), sizeof form);
    key_.append(static_cast<const char*>(image.data), size_t(SampleBytes(image)));
    if (const auto known = covers_.find(key_); known != covers_.end()) return known->second;

    if (size_ > kCapacity) {
        covers_.clear();
        size_ = 0;
    }
    size_ += kEntryBytes + key_.size() + size_t(use.width) * size_t(use.height);
    return covers_.try_emplace(key_, key_.get_allocator()).first->second;
}

} // namespace graphics
