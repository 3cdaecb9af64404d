/*
 * Hands out the rows of an image in blocks, read from the image's stream object with its filters
 * undone or, without an object, from samples held in memory. The constructor opens the source and
 * notes whether it holds data. Each call of Next then moves forward by whole rows until the height
 * is used up, and an empty span ends the caller's loop. Data that stops early is reported once and
 * made up with white.
 */
#include "objects/storage/store.h"
#include "objects/streams/stream_data.h"
#include "print/images/images.h"

#include <algorithm>
#include <utility>

namespace print {

// Gray without a Decode array gives 0xFF, CMYK gives 0. An inverted array such as [1 0] swaps the
// two.
static uint8_t WhiteByte(const PDImageRec& image) {
    if (image.samplesAre == PDImageRec::Indexes) return 0;
    const bool isInk = image.samplesAre == PDImageRec::Tints || image.components == 4;
    const bool isInverted = image.hasDecode && image.decode[0] > image.decode[1];
    return isInk == isInverted ? 0xFF : 0;
}

ImageRows::ImageRows(const PageJob& job, const PDImageRec& image)
    : job_(job), image_(image), rowsLeft_(image.height) {
    const RTErrorCode error = RTTryRead([&] {
        data_.reset(LumObjIsNull(image.object)
                        ? RTMemStmRdOpen(image.samples.data(), int32_t(image.samples.size()))
                        : LumStreamOpenStm(image.object, kDataDecoded));
        hasData_ = RTStmAvailable(data_.get()) > 0;
    });
    if (!hasData_)
        PDContentReport(job.machine, error == kErrorUnknownFilter ? kContentImageFilter : kContentImageShort);
}

ImageRows::~ImageRows() {
    // Close the stream before its object is unloaded.
    data_.reset();
    if (!LumObjIsNull(image_.object)) LumObjUnloadTree(image_.object);
}

std::span<uint8_t> ImageRows::Next(int32_t bytes) {
    // Adding 1 yields at least one row, however long: 16384 bytes at 100 a row give 164 rows, or
    // 16400 bytes.
    const int32_t count = std::min(bytes / image_.bytesPerRow + 1, rowsLeft_);
    const int32_t length = count * image_.bytesPerRow;
    rowsLeft_ -= count;
    rows_.resize(size_t(length));
    const int32_t read = isShort_ ? 0 : RTStmRead(rows_.data(), 1, length, data_.get());
    if (read < length) {
        if (!std::exchange(isShort_, true)) PDContentReport(job_.machine, kContentImageShort);
        std::fill(rows_.begin() + read, rows_.end(), WhiteByte(image_));
    }
    // Missing rows count toward the work limit, too, because a tiny file can declare any number of rows.
    job_.machine->tools->work.Spend(PDWorkLimit::OfEncodedSamples(length) +
                                    PDWorkLimit::OfContent(length - read) / 2);
    if (mapsSamples_) PDImageDecodeSamples(&image_, rows_.data(), length);
    return rows_;
}

} // namespace print
