// Writes images into a print job, always in the form of inline images.
// Internal to print.
#pragma once

#include "content/draw/image_record.h"
#include "print/output.h"

namespace print {

// Writes an image. If `inProcedure` is set, its data is written as strings. Otherwise the data follows the
// operator, and the printer reads it from the job.
void WriteImage(const PageJob& job, const PDImageRec& image, bool inProcedure);

// Reads the decoded samples of an image, several whole rows at a time. Missing rows are reported, and
// replaced by rows that are white if the color space allows that.
class ImageRows {
public:
    ImageRows(const PageJob& job, const PDImageRec& image);
    ~ImageRows();
    ImageRows(const ImageRows&) = delete;
    ImageRows& operator=(const ImageRows&) = delete;

    bool HasData() const { return hasData_; } // if false, the constructor has reported it
    void ApplyDecodeArray() { mapsSamples_ = true; }

    // Returns the smallest number of whole rows that have more than `bytes` bytes, or all remaining rows if
    // these are fewer. The result is empty at the end of the image.
    std::span<uint8_t> Next(int32_t bytes);

private:
    const PageJob& job_;
    const PDImageRec& image_;
    RTStmPtr data_;
    PDBytes rows_;
    int32_t rowsLeft_;
    bool hasData_ = false, isShort_ = false, mapsSamples_ = false;
};

// Writes an image for color separation, with the operators that separation programs expect. Returns false and
// writes nothing if there is none for this kind of image.
bool WriteSeparatedImage(const PageJob& job, const PDImageRec& image, ImageRows& rows);

} // namespace print
