// The record of an image, with the entries of its dictionary, for drawing, print jobs and element procedures.
#pragma once

#include "content/machine.h"
#include "content/resources/resources.h"

struct PDImageRec : PDXObjectRec {
    PDImageRec() { kind = atom::Image; }

    int32_t width = 0, height = 0;
    int16_t bitsPerComponent = 1;
    bool imageMask = false;
    bool hasMask = false; // whether it has a Mask or SMask
    bool interpolate = false;
    RTAtom intent = 0;
    bool hasDecode = false;
    Fixed decode[8] = {}; // a pair for each component

    // The color space. If `samplesAre` is Plain, the samples are colors of `baseSpace`. Otherwise each sample
    // selects a color from `lookup`.
    LumObj colorSpace; // null if there is none
    LumObj baseSpace;
    RTAtom family = atom::DeviceGray; // the family of the base space
    int components = 1;
    enum : uint8_t { Plain, Indexes, Tints } samplesAre = Plain; // tints from 0 to 1
    int hival = 0;
    PDBytes lookup; // hival + 1 colors, a byte for each component

    // These fields are calculated by PDImageRecGeometry.
    int samplesPerPixel = 1;
    int32_t bytesPerRow = 0;
    int64_t totalBytes = 0;

    // The decoded rows of an inline image. There may be fewer than `height`.
    PDBytes samples;

    bool isReported = false; // whether missing data was already reported
};

// The width is limited, because drawing allocates whole rows, and a small file can claim any width.
inline constexpr int32_t kMaxImageWidth = 1 << 20;

// Checks the sizes of an image, and calculates the fields that depend on them. Raises kContentBadImage or
// kContentBadMask for an invalid image.
void PDImageRecGeometry(PDImageRec* image);

// Sets the fields of `image` that depend on its color space. `object` is the color space in the document, and
// `space` is what was decoded from it. Returns false if images cannot have such a color space.
bool PDImageSetUp(LumObj object, const PDColorSpace& space, PDImageRec* image, PDContentMachine* machine);

// Reads an image's dictionary. In an inline image, keys may be abbreviated, and the color space may be a name
// in `resources`. `machine` may be null.
void PDImageReadDict(PDImageRec* image, LumObj dict, bool isInline, LumObj resources,
                     PDContentMachine* machine);

// Reads the mask of `image` as a separate image, `mask`, which is white where `image` is opaque, and black
// where it is transparent. But if `mask->imageMask` is true, the opaque part is the part that `mask` paints.
// Raises an error if `image` has no mask that can be used.
void PDImageReadMask(PDImageRec* mask, const PDImageRec& image);

// Returns whether a gray area may replace an image that cannot be drawn. This is not the case for images with
// a mask, because the gray would hide what is below them.
bool PDImageIsSolid(const PDImageRec& image);

// --- For printing: the Decode array applied to samples ---------------------------------------

bool PDImageDecodeIsIdentity(const PDImageRec* image);
// Applies the Decode array of an image to its samples. `bytes` must have whole rows.
void PDImageDecodeSamples(const PDImageRec* image, uint8_t* bytes, int32_t length);
