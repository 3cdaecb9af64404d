// Delivers the decoded rows of an image XObject in bands, from the cache or from the image's stream. Rows
// from the stream are added to the cache if it has room.
//
// A photo is reduced while it is decoded if it would take most of the cache, and has at least two samples for
// each pixel of the screen, both across and down. The first drawing uses the reduced photo, too. Otherwise
// parts that are scrolled into view later would look different.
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
        int32_t bytes;    // the approximate size of a band
        int32_t overlap;  // the number of rows that a band repeats from the band before
        int32_t multiple; // the number of rows is a multiple of this, except in the last band
    };
    struct Band {
        const uint8_t* data;
        int32_t firstRow, rowCount;
        bool isLast;
        bool isShort; // the data ends here, although rows are missing
    };

    // Opens an image. `samplesPerPixel` is the number of samples for each pixel of the screen, across or
    // down, whichever is less. `cache` may be null.
    PDImageSrc(const PDImageRec& image, int32_t serial, const Bands& bands, PDImageCache* cache,
               int samplesPerPixel = 1);
    ~PDImageSrc();
    PDImageSrc(const PDImageSrc&) = delete;
    PDImageSrc& operator=(const PDImageSrc&) = delete;

    const PDImageSize& Size() const { return size_; }

    // Returns the next band. Its data is valid until the next call.
    Band Read();
    bool IsDecoding() const { return stm_ != nullptr; } // whether the next band has to be decoded
    bool IsFillingCache() const { return stm_ && cached_; }

private:
    void Close();

    const LumObj object_;
    PDImageSize size_;
    int32_t overlap_, bandRows_;
    int32_t done_ = 0; // the number of rows that bands have delivered

    PDImageCache* cache_;
    PDImageCache::Ref cached_; // the image if it is read from the cache or added to it
    RTBlock<> buffer_;         // the current band if it is not in the cache
    RTStmPtr stm_;             // the stream of the image, until its last row is read
    std::optional<PDImageReducer> reducer_;
};
