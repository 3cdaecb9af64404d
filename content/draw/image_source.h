// The decoded rows of an image XObject, band by band: from the cache, or through the filters of its
// stream, which then fill the cache when there is room.
// Internal to content/draw.
#pragma once

#include "content/draw/image_cache.h"
#include "content/draw/image_record.h"
#include "support/files/stream.h"

class PDImageSrc : public RTAllocated {
public:
    struct Bands {
        int32_t bytes;    // about as large as a band is
        int32_t overlap;  // rows that each band but the first repeats from the one before
        int32_t multiple; // the number of rows is a multiple of this, except in the last band
    };
    struct Band {
        const uint8_t* data;
        int32_t firstRow, rowCount;
        bool isLast;
        bool isShort; // the data ends here, too early; nothing more can be read
    };

    // The cache may be null. Raises what opening the stream raises, and kErrorOutOfMemory.
    PDImageSrc(const PDImageRec& image, int32_t serial, const Bands& bands, PDImageCache* cache);
    ~PDImageSrc();
    PDImageSrc(const PDImageSrc&) = delete;
    PDImageSrc& operator=(const PDImageSrc&) = delete;

    // The next band, whose data is valid until the next call.
    Band Read();
    bool IsDecoding() const { return stm_ != nullptr; } // the next band is not in the cache
    bool IsFillingCache() const { return stm_ && cached_; }

private:
    void Close();

    const LumObj object_;
    const int32_t height_, rowBytes_;
    const int32_t overlap_;
    int32_t bandRows_;
    int32_t done_ = 0; // rows that bands had

    PDImageCache* cache_;
    PDImageCache::Ref cached_; // being read or filled
    RTBlock<> buffer_;         // when it is neither
    RTStmPtr stm_;             // open until the last row is read
};
