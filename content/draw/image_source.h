// The decoded rows of an image XObject, band by band: from the cache, or through the filters of its
// stream, which then fill the cache when there is room.
//
// A photo that would take most of the cache, and has more samples than the screen has pixels, is reduced
// while it is decoded. The first drawing gets the reduced rows as well, so that a page that is scrolled looks
// the same everywhere.
// Internal to content/draw.
#pragma once

#include "content/draw/image_cache.h"
#include "content/draw/image_record.h"
#include "content/draw/image_reducer.h"
#include "support/files/stream.h"

#include <optional>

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

    // The number of samples that make a pixel, in the direction in which there are fewer, is at least 1. The
    // cache may be null. Raises what opening the stream raises, and kErrorOutOfMemory.
    PDImageSrc(const PDImageRec& image, int32_t serial, const Bands& bands, PDImageCache* cache,
               int samplesPerPixel = 1);
    ~PDImageSrc();
    PDImageSrc(const PDImageSrc&) = delete;
    PDImageSrc& operator=(const PDImageSrc&) = delete;

    const PDImageSize& Size() const { return size_; } // of the rows that bands have, all together

    // The next band, whose data is valid until the next call.
    Band Read();
    bool IsDecoding() const { return stm_ != nullptr; } // the next band is not in the cache
    bool IsFillingCache() const { return stm_ && cached_; }

private:
    void Close();

    const LumObj object_;
    PDImageSize size_;
    int32_t overlap_, bandRows_;
    int32_t done_ = 0; // rows that bands had

    PDImageCache* cache_;
    PDImageCache::Ref cached_; // being read or filled
    RTBlock<> buffer_;         // when it is neither
    RTStmPtr stm_;             // open until the last row is read
    std::optional<PDImageReducer> reducer_;
};
