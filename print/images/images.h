// Images. XObjects and inline images alike are written as inline images.
// Internal to print.
#pragma once

#include "content/draw/image_record.h"
#include "print/output.h"

namespace print {

// Inside a procedure the data is in strings, otherwise it is read from the job.
void WriteImage(const PageJob& job, const PDImageRec& image, bool inProcedure);

// The decoded samples of an image, some whole rows at a time. There are always as many rows as it
// says: those that are missing are reported, and leave the paper white where that can be told.
class ImageRows {
public:
    ImageRows(const PageJob& job, const PDImageRec& image);
    ~ImageRows();
    ImageRows(const ImageRows&) = delete;
    ImageRows& operator=(const ImageRows&) = delete;

    bool HasData() const { return hasData_; } // if not, that was reported
    void ApplyDecodeArray() { mapsSamples_ = true; }

    // The fewest rows that have more than so many bytes, or the rest; none at the end.
    std::span<uint8_t> Next(int32_t bytes);

private:
    const PageJob& job_;
    const PDImageRec& image_;
    RTStmPtr data_;
    PDBytes rows_;
    int32_t rowsLeft_;
    bool hasData_ = false, isShort_ = false, mapsSamples_ = false;
};

// For separations, which have operators of their own for some kinds of images. False: not for this one.
bool WriteSeparatedImage(const PageJob& job, const PDImageRec& image, ImageRows& rows);

} // namespace print
