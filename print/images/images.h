// Writes images into a print job: as inline images or, for color separation, with special operators.
// Internal to print.
#pragma once

#include "content/draw/image_record.h"
#include "print/output.h"

namespace print {

// Writes an image. `inProcedure` must be true if the image is in a PostScript procedure. The data is then
// written as strings, because the printer would take raw data for a part of the procedure.
void WriteImage(const PageJob& job, const PDImageRec& image, bool inProcedure);

// Writes operators that clip an image to its opaque part, which is where its mask is at least half opaque.
// Returns false if there is no such part, so that the image need not be written. If the mask cannot be used,
// writes no clip. Reports kContentMaskDropped if the printed image will not look right.
//
// If the mask is too complicated for the printer, the clip also contains transparent samples. `hidden` is
// then an image mask of these samples, and must be painted in white over the image, because their hidden
// color is often black. Otherwise, `hidden` has no samples.
bool ClipToMask(const PageJob& job, const PDImageRec& image, PDImageRec* hidden);

// Reads the decoded samples of an image in whole rows. Missing samples are reported. In most kinds of images,
// they are replaced by white.
class ImageRows {
public:
    ImageRows(const PageJob& job, const PDImageRec& image);
    ~ImageRows();
    ImageRows(const ImageRows&) = delete;
    ImageRows& operator=(const ImageRows&) = delete;

    bool HasData() const { return hasData_; } // if false, the constructor has reported it
    void ApplyDecodeArray() { mapsSamples_ = true; }

    // Returns the next whole rows: as many as are needed for more than `bytes` bytes, or all remaining rows
    // if there are fewer. The result is empty at the end of the image.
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
// writes nothing if the image cannot be painted with these operators.
bool WriteSeparatedImage(const PageJob& job, const PDImageRec& image, ImageRows& rows);

} // namespace print
