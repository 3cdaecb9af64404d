/*
 * Fills an image record from an image dictionary: its entries, its color space and the sizes that
 * follow from them. PDImageReadDict hands each known entry to its reader and calls
 * PDImageRecGeometry last, because the size of a row depends on what the color space has set.
 * PDImageSetUp turns Separation and Indexed spaces into one sample per pixel and a table of colors
 * in a base space, so that both can be drawn by lookup. PDImageReadMask fills a second record for
 * the mask, from a stream or from a range of samples in the image itself.
 */
#include "content/draw/image_record.h"

#include "content/draw/colors.h"
#include "objects/containers.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <utility>

void PDImageRecGeometry(PDImageRec* image) {
    const int bits = image->bitsPerComponent;
    if (image->imageMask && (bits > 1 || image->components > 1)) Raise(kContentBadMask);
    if (bits != 1 && bits != 2 && bits != 4 && bits != 8) Raise(kContentBadImage);
    // Indexes and tints take one sample per pixel, however many components their colors have.
    image->samplesPerPixel = image->samplesAre == PDImageRec::Plain ? image->components : 1;
    // Rounds up to whole bytes, in 64 bits: 70 pixels with 3 components of 2 bits are 420 bits, or
    // 53 bytes. The width is checked before the result is narrowed to 32 bits.
    const int64_t row = (int64_t(image->samplesPerPixel) * bits * image->width + 7) / 8;
    if (image->width < 1 || image->height < 1 || image->width > kMaxImageWidth) Raise(kContentBadImage);
    image->bytesPerRow = int32_t(row);
    image->totalBytes = row * image->height;
}

// --- Color spaces ------------------------------------------------------------------------

namespace {

using Space = PDRsrcRef<PDColorSpace>;

// Returns the color space at the index `place` of `object`, which is the array of another color space. The
// array may contain an abbreviated name, as in an inline image.
Space Below(LumObj object, int place, PDContentMachine* machine) {
    const LumObj below = LumArrayGet(object, place);
    // The full name is tried first, and the abbreviations of inline images only if that fails.
    Space space = PDAcquire<PDColorSpace>(below, machine);
    return space ? std::move(space) : PDAcquire<PDColorSpace>(below, machine, atom::CS);
}

// Appends the color of each of the 256 tints to `lookup`, one byte per component. Each component
// is stretched from its own range to 0 to 255: in a range from -100 to 100, the value 0 is stored
// as 128.
void FillTints(LumObj transform, const PDColorSpace& alternate, PDBytes* lookup, PDContentMachine* machine) {
    lookup->reserve(size_t(256 * alternate.components));
    for (int tint = 0; tint < 256; tint++) {
        Fixed values[4] = {};
        PDTintToAlternate(machine, transform, alternate, FixedDiv(tint, 255), values);
        for (int i = 0; i < alternate.components; i++) {
            const PDComponentRange range = PDColorSpaceRange(alternate, i);
            const double part = (double(values[i]) - range.low) / (double(range.high) - range.low);
            lookup->push_back(uint8_t(std::clamp(part, 0.0, 1.0) * 255 + 0.5));
        }
    }
}

// Returns a color space with its full name, because the name may be abbreviated in an inline image.
LumObj InFull(LumObj object, const PDColorSpace& space) {
    return LumObjIs(object, kLumName) ? LumDirectName(space.family) : object;
}

// Sets the space in which the colors are finally given. For an image with a table, that is the
// space of the table's colors and not that of the samples.
void UseBase(LumObj object, const PDColorSpace& space, PDImageRec* image) {
    image->baseSpace = InFull(object, space);
    image->family = space.family;
    image->components = space.components;
}

// Replaces the tint function by a table, so that it runs 256 times and not once per pixel. The
// lookup must be empty before, because FillTints appends to it; PDImageSetUp clears it.
bool SetUpTints(LumObj object, PDImageRec* image, PDContentMachine* machine) {
    constexpr int kAlternate = 2, kTransform = 3;
    const Space alternate = Below(object, kAlternate, machine);
    if (!alternate) return false;
    UseBase(LumArrayGet(object, kAlternate), *alternate, image);
    FillTints(LumArrayGet(object, kTransform), *alternate, &image->lookup, machine);
    image->samplesAre = PDImageRec::Tints;
    image->hival = 255;
    return true;
}

bool SetUpIndexes(LumObj object, const PDColorSpace& space, PDImageRec* image, PDContentMachine* machine) {
    constexpr int kBase = 1;
    const Space base = Below(object, kBase, machine);
    // The table must have exactly one color for each index. With hival 3 over an RGB base, that is
    // 12 bytes.
    if (!base || space.lookupLength != (space.hival + 1) * base->components) return false;
    const uint8_t* entries = space.lookup.get();
    if (base->family != atom::Separation) {
        UseBase(LumArrayGet(object, kBase), *base, image);
        image->lookup.assign(entries, entries + space.lookupLength);
    } else { // the entries are tints, which are replaced by their colors
        // First gets the colors of all 256 tints, then picks one for each index. If the alternate
        // space has 3 components, an entry with tint 128 copies the bytes 384 to 386.
        if (!SetUpTints(LumArrayGet(object, kBase), image, machine)) return false;
        const PDBytes colors = std::exchange(image->lookup, {});
        for (int i = 0; i <= space.hival; i++) {
            const auto color = colors.begin() + entries[i] * image->components;
            image->lookup.insert(image->lookup.end(), color, color + image->components);
        }
    }
    // Set last, because SetUpTints has marked the samples as tints with a hival of 255.
    image->samplesAre = PDImageRec::Indexes;
    image->hival = space.hival;
    return true;
}

} // namespace

// Returns false if an image cannot use the space: for a Pattern, for a base or alternate space
// that cannot be acquired, and for a lookup table of the wrong length.
bool PDImageSetUp(LumObj object, const PDColorSpace& space, PDImageRec* image, PDContentMachine* machine) {
    image->colorSpace = InFull(object, space);
    image->samplesAre = PDImageRec::Plain;
    image->lookup.clear();
    switch (space.family) {
    case atom::Pattern: return false;
    case atom::Indexed: return SetUpIndexes(object, space, image, machine);
    case atom::Separation: return SetUpTints(object, image, machine);
    default: UseBase(object, space, image); return true;
    }
}

// --- The dictionary ----------------------------------------------------------------------

namespace {

// Returns the color space that `object` stands for on this page, and sets `object` to that space. `object`
// may be a name in the resources of an inline image, or a device space that the page replaces by a calibrated
// one.
Space Resolve(LumObj* object, bool isInline, LumObj resources, PDContentMachine* machine) {
    Space space = PDAcquire<PDColorSpace>(*object, machine, isInline ? atom::CS : atom::ColorSpace);
    // The name of an inline image's space is looked up in the resources only if it does not stand
    // for a space by itself.
    if (!space && isInline && LumObjIs(*object, kLumName) && !LumObjIsNull(resources)) {
        const LumObj spaces = LumDictGetOfType(resources, atom::ColorSpace, kLumDict);
        if (LumObjIsNull(spaces)) return space;
        *object = LumDictGet(spaces, LumNameValue(*object));
        space = PDAcquire<PDColorSpace>(*object, machine);
    }
    // Without a machine, as for masks, the space is used as it is, and no default of the page
    // replaces it.
    if (!space || !machine) return space;
    RTAtom family = space->family;
    // A replacement changes `object`, so the space has to be acquired again from it.
    return PDColorSpaceResolveDefault(machine, object, &family) ? PDAcquire<PDColorSpace>(*object, machine)
                                                                : std::move(space);
}

struct Reader {
    PDImageRec* image;
    bool isInline;
    LumObj resources;
    PDContentMachine* machine;
};

void PDImageSetColorSpace(const Reader& reader, LumObj object) {
    const Space space = Resolve(&object, reader.isInline, reader.resources, reader.machine);
    if (!space || !PDImageSetUp(object, *space, reader.image, reader.machine))
        Raise(kContentColorSpaceFailed);
}

void ReadDecode(const Reader& reader, LumObj array) {
    // Two bounds for each of up to four components.
    constexpr int kMax = 8;
    if (LumArrayLength(array) > kMax) Raise(kContentLongDecode);
    reader.image->hasDecode = LumArrayToFixedVec(array, kMax, reader.image->decode) > 0;
}

struct Entry {
    RTAtom key, abbreviation;
    void (*read)(const Reader& reader, LumObj value);
};
// Pairs each key with its abbreviation and its reader. The entries are read in the order of the
// dictionary, so no reader may rely on what another has set.
constexpr Entry kEntries[] = {
    {atom::Width, atom::W,
     [](const Reader& reader, LumObj value) { reader.image->width = LumIntegerValue(value); }},
    {atom::Height, atom::H,
     [](const Reader& reader, LumObj value) { reader.image->height = LumIntegerValue(value); }},
    {atom::BitsPerComponent, atom::BPC,
     [](const Reader& reader, LumObj value) { reader.image->bitsPerComponent = LumInt16Value(value); }},
    {atom::ImageMask, atom::IM,
     [](const Reader& reader, LumObj value) { reader.image->imageMask = LumBooleanValue(value); }},
    {atom::Interpolate, atom::I,
     [](const Reader& reader, LumObj value) { reader.image->interpolate = LumBooleanValue(value); }},
    {atom::Intent, kNoAtom,
     [](const Reader& reader, LumObj value) { reader.image->intent = LumNameValue(value); }},
    {atom::ColorSpace, atom::CS, PDImageSetColorSpace},
    {atom::Decode, atom::D, ReadDecode},
};

} // namespace

void PDImageReadDict(PDImageRec* image, LumObj dict, bool isInline, LumObj resources,
                     PDContentMachine* machine) {
    const Reader reader = {image, isInline, resources, machine};
    LumForEach(dict, [&](LumObj name, LumObj value) {
        const RTAtom key = LumNameValue(name);
        for (const Entry& entry : kEntries) {
            if (key != entry.key && key != entry.abbreviation) continue;
            // Abbreviated keys are allowed in inline images only.
            if (key != entry.key && !isInline) Raise(kContentBadImage);
            // A null value counts as a missing entry, so the record keeps what it had.
            if (!LumObjIsNull(value)) entry.read(reader, value);
        }
    });
    const auto has = [&](RTAtom key) {
        const LumObj mask = LumDictGet(dict, key);
        return LumObjIs(mask, kLumStream) || LumObjIs(mask, kLumArray);
    };
    RTTryRead([&] { image->hasMask = has(atom::Mask) || has(atom::SMask); });
    PDImageRecGeometry(image);
}

// Makes `mask` an image with the samples of `image`, but with black for the samples from colors[0] to
// colors[1], and white for all others.
static void MaskSamples(PDImageRec* mask, const PDImageRec& image, LumObj colors) {
    // A range of samples makes sense here only for one sample per pixel, and it needs exactly two
    // bounds.
    if (image.samplesPerPixel != 1 || LumArrayLength(colors) != 2) Raise(kContentBadMask);
    *mask = image;
    mask->samplesAre = PDImageRec::Indexes;
    mask->family = atom::DeviceGray;
    mask->components = 1;
    // The range refers to the samples as they are stored, so the image's Decode array must not
    // change them first.
    mask->hasDecode = false;
    mask->hival = (1 << image.bitsPerComponent) - 1;
    mask->lookup.assign(size_t(mask->hival) + 1, 255);
    // The bounds are cut to the table, so that no index falls outside it. With 4 bits, the range 3
    // to 20 blackens 3 to 15, and a range whose first bound is above its last blackens nothing.
    const int32_t first = std::max(LumIntegerValue(LumArrayGet(colors, 0)), 0);
    const int32_t last = std::min(LumIntegerValue(LumArrayGet(colors, 1)), mask->hival);
    for (int32_t i = first; i <= last; i++) mask->lookup[size_t(i)] = 0;
}

void PDImageReadMask(PDImageRec* mask, const PDImageRec& image) {
    // SMask goes before Mask if an image has both. Whatever is not a stream is treated as a range
    // of samples.
    LumObj object = LumDictGetOfType(image.object, atom::SMask, kLumStream);
    if (LumObjIsNull(object)) object = LumDictGet(image.object, atom::Mask);
    if (!LumObjIs(object, kLumStream)) return MaskSamples(mask, image, object);
    mask->object = object;
    PDImageReadDict(mask, LumStreamDict(object), false, {}, nullptr);
}

// Asks only whether the keys exist. That is stricter than hasMask, which needs a stream or an
// array as the value.
bool PDImageIsSolid(const PDImageRec& image) {
    return !LumDictKnown(image.object, atom::SMask) && !LumDictKnown(image.object, atom::Mask);
}
