#include "content/draw/image_source.h"

#include "objects/storage/store.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <cstring>

PDImageSrc::PDImageSrc(const PDImageRec& image, int32_t serial, const Bands& bands, PDImageCache* cache)
    : object_(image.object), height_(image.height), rowBytes_(image.bytesPerRow),
      overlap_(std::min(bands.overlap, image.height - 1)), cache_(cache) {
    // Each band has to get on, however wide the rows are.
    const int32_t least = std::max(2 * overlap_, 1);
    bandRows_ =
        std::max(bands.bytes / rowBytes_, least + bands.multiple - 1) / bands.multiple * bands.multiple;
    bandRows_ = std::min(bandRows_, height_);

    const PDImageCache::Key key = {serial, object_};
    if (cache_ && (cached_ = cache_->Find(key))) return;
    stm_.reset(LumStreamOpenStm(object_, kDataDecoded));
    if (cache_) cached_ = cache_->Add(key, image.totalBytes);
    if (cached_) return;
    buffer_.reset(static_cast<uint8_t*>(RTAllocateLarge(size_t(bandRows_) * size_t(rowBytes_))));
}

PDImageSrc::~PDImageSrc() {
    if (stm_ && cached_) cache_->Remove(cached_); // it is not complete
    Close();
}

void PDImageSrc::Close() {
    if (!stm_) return;
    stm_.reset();
    LumObjUnloadTree(object_);
}

// The rows that a band repeats lie at its end in the one before.
PDImageSrc::Band PDImageSrc::Read() {
    const int32_t first = std::max(done_ - overlap_, 0), wanted = std::min(first + bandRows_, height_);
    uint8_t* rows = cached_ ? cached_->rows.get() + int64_t(first) * rowBytes_ : buffer_.get();
    if (buffer_ && first > 0)
        memmove(rows, rows + int64_t(bandRows_ - overlap_) * rowBytes_, size_t(overlap_) * size_t(rowBytes_));

    if (stm_) {
        uint8_t* newRows = rows + int64_t(done_ - first) * rowBytes_;
        done_ += RTStmRead(newRows, 1, (wanted - done_) * rowBytes_, stm_.get()) / rowBytes_;
        if (done_ == 0 && stm_->error) Raise(kContentImageShort); // its filter can make nothing of it
    } else {
        done_ = std::min(wanted, cached_->rowCount);
    }
    const Band band = {rows, first, done_ - first, done_ == height_, done_ < wanted};
    if (stm_ && (band.isLast || band.isShort)) {
        if (cached_) cached_->rowCount = done_, cached_->complete = true;
        Close();
    }
    return band;
}
