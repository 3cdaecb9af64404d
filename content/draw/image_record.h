// An image as its dictionary describes it: the record behind Do and BI, for drawing, printing and
// element procedures.
#pragma once

#include "content/machine.h"
#include "content/resources/resources.h"

struct PDImageRec : PDXObjectRec {
    PDImageRec() { kind = atom::Image; }

    int32_t width = 0, height = 0;
    int16_t bitsPerComponent = 1;
    bool imageMask = false;
    bool hasMask = false; // a Mask or SMask of a later version of PDF, which is not applied
    bool interpolate = false;
    RTAtom intent = 0;
    bool hasDecode = false;
    Fixed decode[8] = {}; // a pair for each component

    // The samples are colors of the base space, or choose one from the lookup table.
    LumObj colorSpace; // null if there is none
    LumObj baseSpace;
    RTAtom family = atom::DeviceGray; // of the base space
    int components = 1;
    enum : uint8_t { Plain, Indexes, Tints } samplesAre = Plain; // tints go from 0 to 1
    int hival = 0;
    PDBytes lookup; // hival + 1 colors, a byte for each component

    // Derived by PDImageRecGeometry.
    int samplesPerPixel = 1;
    int32_t bytesPerRow = 0;
    int64_t totalBytes = 0;

    // The rows of an inline image, as many as there are.
    PDBytes samples;

    bool isReported = false; // that its data is short
};

// Drawing needs several whole rows at once, whether the file has their data or not.
inline constexpr int32_t kMaxImageWidth = 1 << 20;

// Checks the sizes and derives the ones below them. Raises kContentBadImage, and kContentBadMask for
// a mask that has more than one bit for each sample.
void PDImageRecGeometry(PDImageRec* image);

// Takes over what a decoded color space means for the samples. False when images can't be in it.
bool PDImageSetUp(LumObj object, const PDColorSpace& space, PDImageRec* image, PDContentMachine* machine);

// Reads the entries of a dictionary. In that of an inline image keys may be abbreviated, and the
// color space may be the name of one of these resources. The machine may be null.
void PDImageReadDict(PDImageRec* image, LumObj dict, bool isInline, LumObj resources,
                     PDContentMachine* machine);

// --- For printing: the Decode array applied to samples ---------------------------------------

bool PDImageDecodeIsIdentity(const PDImageRec* image);
void PDImageDecodeSamples(const PDImageRec* image, uint8_t* bytes, int32_t length); // whole rows
