#include "content/draw/image_record.h"

#include "content/draw/colors.h"
#include "objects/containers.h"

#include <algorithm>

// --- Geometry ----------------------------------------------------------------------------

void PDImageRecGeometry(PDImageRec* image) {
    const int bits = image->bitsPerComponent;
    if (image->imageMask && (bits > 1 || image->components > 1)) Raise(kContentBadMask);
    if (bits != 1 && bits != 2 && bits != 4 && bits != 8) Raise(kContentBadImage);
    image->samplesPerPixel = image->samplesAre == PDImageRec::Plain ? image->components : 1;
    const int64_t row = (int64_t(image->samplesPerPixel) * bits * image->width + 7) / 8;
    if (image->width < 1 || image->height < 1 || row > kMaxImageRow) Raise(kContentBadImage);
    image->bytesPerRow = int32_t(row);
    image->totalBytes = row * image->height;
}

// --- Colour spaces -----------------------------------------------------------------------

namespace {

using Space = PDRsrcRef<PDColorSpace>;

// The space that another one names. In an inline image the name may be abbreviated.
Space Below(LumObj object, int place, PDContentMachine* machine) {
    const LumObj below = LumArrayGet(object, place);
    Space space = PDAcquire<PDColorSpace>(below, machine);
    return space ? std::move(space) : PDAcquire<PDColorSpace>(below, machine, atom::CS);
}

// The colours of 256 tints. Those of a transform that can't be used are the tints themselves.
void FillTints(LumObj transform, const PDColorSpace& alternate, PDBytes* lookup, PDContentMachine* machine) {
    lookup->reserve(size_t(256 * alternate.components));
    for (int tint = 0; tint < 256; tint++) {
        Fixed values[4] = {};
        PDSampledFunctionRead(machine, FixedDiv(tint, 255), values, transform);
        for (int i = 0; i < alternate.components; i++) {
            const PDComponentRange range = PDColorSpaceRange(alternate, i);
            const double part = (double(values[i]) - range.low) / (double(range.high) - range.low);
            lookup->push_back(uint8_t(std::clamp(part, 0.0, 1.0) * 255 + 0.5));
        }
    }
}

void Use(LumObj object, const PDColorSpace& space, PDImageRec* image) {
    image->baseSpace = object;
    image->family = space.family;
    image->components = space.components;
}

} // namespace

bool PDImageSetUp(LumObj object, const PDColorSpace& space, PDImageRec* image, PDContentMachine* machine) {
    image->colorSpace = object;
    image->samplesAre = PDImageRec::Plain;
    image->lookup.clear();
    if (space.family == atom::Pattern) return false;
    if (space.spaceClass != PDColorSpace::Special) {
        Use(object, space, image);
        return true;
    }
    const int place = space.family == atom::Indexed ? 1 : 2;
    const Space below = Below(object, place, machine);
    if (!below) return false;
    if (space.family == atom::Separation) {
        FillTints(LumArrayGet(object, 3), *below, &image->lookup, machine);
        Use(LumArrayGet(object, place), *below, image);
        image->samplesAre = PDImageRec::Tints;
        image->hival = 255;
        return true;
    }
    const uint8_t* entries = space.lookup.get();
    if (below->family == atom::Separation) { // indexes of tints
        if (!PDImageSetUp(LumArrayGet(object, place), *below, image, machine)) return false;
        const PDBytes tints = std::move(image->lookup);
        image->lookup.clear();
        for (int i = 0; i <= space.hival; i++) {
            const auto color = tints.begin() + entries[i] * image->components;
            image->lookup.insert(image->lookup.end(), color, color + image->components);
        }
        image->colorSpace = object;
    } else {
        image->lookup.assign(entries, entries + space.lookupLength);
        Use(LumArrayGet(object, place), *below, image);
    }
    image->samplesAre = PDImageRec::Indexes;
    image->hival = space.hival;
    return true;
}

// --- The dictionary ----------------------------------------------------------------------

namespace {

// The colour space as this content means it.
Space Resolve(LumObj* object, bool isInline, LumObj resources, PDContentMachine* machine) {
    Space space = PDAcquire<PDColorSpace>(*object, machine, isInline ? atom::CS : atom::ColorSpace);
    if (!space && isInline && LumObjIs(*object, kLumName) && !LumObjIsNull(resources)) {
        *object = LumDictGet(LumDictGetOfType(resources, atom::ColorSpace, kLumDict), LumNameValue(*object));
        space = PDAcquire<PDColorSpace>(*object, machine);
    }
    if (!space || !machine) return space;
    RTAtom family = space->family;
    return PDColorSpaceResolveDefault(machine, object, &family) ? PDAcquire<PDColorSpace>(*object, machine)
                                                                : std::move(space);
}

struct Reader {
    PDImageRec* image;
    bool isInline;
    LumObj resources;
    PDContentMachine* machine;
};

void ReadColorSpace(const Reader& reader, LumObj object) {
    const Space space = Resolve(&object, reader.isInline, reader.resources, reader.machine);
    if (!space || !PDImageSetUp(object, *space, reader.image, reader.machine))
        Raise(kContentColorSpaceFailed);
}

void ReadDecode(const Reader& reader, LumObj array) {
    constexpr int kMax = 8;
    if (LumArrayLength(array) > kMax) Raise(kContentLongDecode);
    reader.image->hasDecode = LumArrayToFixedVec(array, kMax, reader.image->decode) > 0;
}

struct Entry {
    RTAtom key, abbreviation;
    void (*read)(const Reader& reader, LumObj value);
};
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
    {atom::ColorSpace, atom::CS, ReadColorSpace},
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
            if (key != entry.key && !isInline) Raise(kContentBadImage);
            if (!LumObjIsNull(value)) entry.read(reader, value);
        }
    });
    PDImageRecGeometry(image);
}
