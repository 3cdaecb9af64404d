#include "content/draw/image_source.h"

#include "objects/storage/store.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <cstring>

PDImageSrc::PDImageSrc(const PDImageRec& image, int32_t serial, const Bands& bands, PDImageCache* cache,
                       int samplesPerPixel)
    : object_(image.object), cache_(cache) {
    const PDImageCache::Key key = {serial, object_};
    int reduction = 1;
    const auto bytes = [&] { return PDImageReducer::SizeOf(image, reduction).Bytes(); };
    if (cache_) cached_ = cache_->Find(key, samplesPerPixel);
    if (cached_) reduction = cached_->reduction;
    // If the size differs, a plug-in has changed the image since it was decoded.
    if (!cached_ || cached_->size != bytes()) {
        cached_.reset();
        reduction = 1;
        stm_.reset(LumStreamOpenStm(object_, kDataDecoded));
        if (cache_ && PDImageReducer::CanReduce(image))
            while (cache_->IsLarge(bytes()) && 2 * reduction <= samplesPerPixel) reduction *= 2;
        if (cache_) cached_ = cache_->Add(key, bytes(), reduction);
        if (!cached_) reduction = 1;
        if (reduction > 1) reducer_.emplace(image, reduction);
    }
    size_ = PDImageReducer::SizeOf(image, reduction);

    overlap_ = std::min(bands.overlap, size_.height - 1);
    // Each band must have more rows than it repeats from the previous band. Otherwise Read would never reach
    // the end of the image.
    const int32_t least = std::max(2 * overlap_, 1);
    const int64_t bytesToRead = int64_t(reducer_ ? reduction : 1) * image.bytesPerRow;
    bandRows_ = std::max(int32_t(bands.bytes / bytesToRead), least + bands.multiple - 1) / bands.multiple *
                bands.multiple;
    bandRows_ = std::min(bandRows_, size_.height);
    if (cached_) return;
    buffer_.reset(static_cast<uint8_t*>(RTAllocateLarge(size_t(bandRows_) * size_t(size_.rowBytes))));
}

PDImageSrc::~PDImageSrc() {
    if (stm_ && cached_) cache_->Remove(cached_); // the image is not complete
    Close();
}

void PDImageSrc::Close() {
    if (!stm_) return;
    stm_.reset();
    LumObjUnloadTree(object_);
}

// Reads the next band, which begins with the last rows of the previous band. If the rows are not stored in
// the cache, these last rows are moved from the end of the buffer to its start, and the following rows are
// read behind them.
PDImageSrc::Band PDImageSrc::Read() {
    const int32_t first = std::max(done_ - overlap_, 0), wanted = std::min(first + bandRows_, size_.height);
    const int64_t rowBytes = size_.rowBytes;
    uint8_t* rows = cached_ ? cached_->rows.get() + first * rowBytes : buffer_.get();
    if (buffer_ && first > 0)
        memmove(rows, rows + (bandRows_ - overlap_) * rowBytes, size_t(overlap_ * rowBytes));

    if (stm_) {
        uint8_t* newRows = rows + (done_ - first) * rowBytes;
        done_ += reducer_ ? reducer_->Read(stm_.get(), newRows, wanted - done_)
                          : RTStmRead(newRows, 1, int32_t((wanted - done_) * rowBytes), stm_.get()) /
                                size_.rowBytes;
        if (done_ == 0 && stm_->error) Raise(kContentImageShort); // the filter cannot decode the data
    } else {
        done_ = int32_t(std::min<int64_t>(wanted, cached_->decoded / rowBytes));
    }
    const Band band = {rows, first, done_ - first, done_ == size_.height, done_ < wanted};
    if (stm_ && (band.isLast || band.isShort)) {
        if (cached_) cached_->decoded = done_ * rowBytes, cached_->complete = true;
        Close();
    }
    return band;
}
