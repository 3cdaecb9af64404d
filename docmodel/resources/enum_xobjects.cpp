// Describes images and forms by the entries of their dictionaries.
#include "content/draw/colors.h"
#include "docmodel/errors.h"
#include "docmodel/resources/enum_records.h"
#include "objects/containers.h"
#include "objects/streams/stream_data.h"

#include <algorithm>

// Going through PDXObjectGetLumObj means that each reader built on this function also checks the
// kind of the object.
static LumObj EntryOf(PDXObject* xobject, RTAtom key) { return LumDictGet(PDXObjectGetLumObj(xobject), key); }

// --- All XObjects --------------------------------------------------------------------------

LumObj PDXObjectGetLumObj(PDXObject* xobject) {
    PDRequireKind(xobject, PDObjectKind::XObject);
    return xobject->stream;
}

RTAtom PDXObjectGetSubtype(PDXObject* xobject) { return LumNameValue(EntryOf(xobject, atom::Subtype)); }

int32_t PDXObjectGetDataLength(PDXObject* xobject) { return LumStreamLength(PDXObjectGetLumObj(xobject)); }

void PDXObjectGetData(PDXObject* xobject, PDGetDataProc procedure, RTWord clientData) {
    const RTStmPtr data(LumStreamOpenStm(PDXObjectGetLumObj(xobject), kDataDecoded));
    uint8_t piece[1024];
    // The loop ends when nothing more is read. The same buffer is filled for each piece, so the
    // procedure has to copy what it wants to keep.
    while (const int32_t length = RTStmRead(piece, 1, sizeof piece, data.get()))
        procedure(piece, length, clientData);
}

void PDXObjectEnumFilters(PDXObject* xobject, PDFilterEnumProc procedure, RTWord clientData) {
    const LumObj filters = EntryOf(xobject, atom::Filter), parameters = EntryOf(xobject, atom::DecodeParms);
    // With a single name there is nothing left to stop, so the result is ignored. The next line
    // then returns, as it does when there is no filter.
    if (LumObjIs(filters, kLumName)) procedure(LumNameString(filters), parameters, clientData);
    if (!LumObjIs(filters, kLumArray)) return;
    for (int32_t i = 0; i < LumArrayLength(filters); i++) {
        // An array of parameters is matched by position. Anything else belongs to the first filter
        // only, and the later ones get a null object.
        const LumObj own = LumObjIs(parameters, kLumArray) ? LumArrayGet(parameters, i)
                           : i == 0                        ? parameters
                                                           : LumObj();
        if (!procedure(LumNameString(LumArrayGet(filters, i)), own, clientData)) return;
    }
}

// --- Images --------------------------------------------------------------------------------

// The positions in the array [/Indexed base hival lookup].
static constexpr int32_t kBase = 1, kHival = 2, kLookup = 3;

static bool IsIndexed(LumObj space) {
    return LumObjIs(space, kLumArray) && LumObjEqual(LumArrayGet(space, 0), LumDirectName(atom::Indexed));
}

static int32_t DataLengthOf(const PDImageAttrsRec& image) {
    const int32_t bits = image.bitsPerComponent;
    // The length 0 stands for one that can't be told, as with 16 bits, with no bits given or with
    // a negative size.
    if ((bits != 1 && bits != 2 && bits != 4 && bits != 8) || image.width < 0 || image.height < 0) return 0;
    // A pixel of an indexed image is one index, whatever the number of components in the base
    // space.
    const int components = image.indexed || image.imageMask ? 1 : PDColorSpaceNumComps(image.family);
    // Each row is filled up to whole bytes: 101 pixels of 3 components with 4 bits are 1212 bits,
    // so 152 bytes.
    const int64_t row = (int64_t(image.width) * components * bits + 7) / 8;
    // Testing the row by itself first keeps the product with the height within 64 bits.
    return row > INT32_MAX || row * image.height > INT32_MAX ? 0 : int32_t(row * image.height);
}

void PDImageGetAttrs(PDXObject* image, PDImageAttrsRec* result, int32_t size) {
    PDRequireRoom(result, size);
    const LumObj dict = PDXObjectGetLumObj(image);
    // The values are collected here and copied at the end, so an error raised on the way leaves
    // the caller's record as it was.
    PDImageAttrsRec attrs = {};
    attrs.width = LumIntegerValue(LumDictGet(dict, atom::Width));
    attrs.height = LumIntegerValue(LumDictGet(dict, atom::Height));
    attrs.imageMask = LumDictGetBoolean(dict, atom::ImageMask, false);
    // The 1 is only a default for masks; a number in the dictionary takes precedence.
    attrs.bitsPerComponent = LumDictGetInteger(dict, atom::BitsPerComponent, attrs.imageMask ? 1 : 0);
    attrs.interpolate = LumDictGetBoolean(dict, atom::Interpolate, false);

    const LumObj decode = LumDictGet(dict, atom::Decode);
    attrs.hasDecode = LumObjIs(decode, kLumArray);
    if (attrs.hasDecode) LumArrayToFixedVec(decode, std::size(attrs.decode), attrs.decode);

    const LumObj space = LumDictGet(dict, atom::ColorSpace);
    // For a color space of another type, such as a number, colorSpace stays null and family stays
    // 0.
    if (LumObjIs(space, kLumArray) || LumObjIs(space, kLumName)) {
        attrs.colorSpace = space;
        attrs.family = LumNameValue(LumObjIs(space, kLumArray) ? LumArrayGet(space, 0) : space);
    }
    attrs.indexed = IsIndexed(space);
    if (attrs.indexed) attrs.hival = LumIntegerValue(LumArrayGet(space, kHival));
    // This has to follow the steps above, since it uses the size, the bits, the mask, the family
    // and `indexed`.
    attrs.dataLength = DataLengthOf(attrs);
    *result = attrs;
}

void PDImageColorSpaceGetIndexLookup(PDXObject* image, void* buffer, int32_t size) {
    const LumObj space = EntryOf(image, atom::ColorSpace);
    if (!IsIndexed(space)) Raise(kErrorBadParameter);
    const LumObj base = LumArrayGet(space, kBase), lookup = LumArrayGet(space, kLookup);
    // A base that is an array counts as 0 components, which leads to the error below.
    const int components = LumObjIs(base, kLumName) ? PDColorSpaceNumComps(LumNameValue(base)) : 0;
    // The value is widened before 1 is added, because a hival of 2147483647 would overflow 32
    // bits.
    const int64_t expected = (int64_t(LumIntegerValue(LumArrayGet(space, kHival))) + 1) * components;
    if (expected < 1 || expected > size) Raise(kErrorBadParameter);

    int32_t length;
    if (LumObjIs(lookup, kLumStream)) {
        length = LumStreamGetData(lookup, buffer, size);
    } else {
        const uint8_t* bytes = LumStringValue(lookup, &length);
        // The length has to be checked before the copy, which would otherwise run past the buffer.
        if (length > size) Raise(kErrorBadParameter);
        std::copy_n(bytes, length, static_cast<uint8_t*>(buffer));
    }
    // Extra bytes fail here as well: 7 bytes for 2 RGB colors fit a buffer of 8 but aren't the 6
    // expected. The buffer has already been written by then.
    if (length != expected) Raise(kErrorBadLookup);
}

// --- Forms ---------------------------------------------------------------------------------

int32_t PDFormGetFormType(PDXObject* form) {
    return LumDictGetInteger(PDXObjectGetLumObj(form), atom::FormType, 1);
}

LumObj PDFormGetXUIDLumObj(PDXObject* form) { return EntryOf(form, atom::XUID); }

static Fixed NumberAt(LumObj array, int32_t index) { return LumFixedValue(LumArrayGet(array, index)); }

void PDFormGetBBox(PDXObject* form, FixedRect* box) {
    // The file's order is left, bottom, right, top, so index 3 goes to `top` and index 1 to
    // `bottom`. The corners aren't sorted.
    const LumObj array = EntryOf(form, atom::BBox);
    *box = {.left = NumberAt(array, 0),
            .top = NumberAt(array, 3),
            .right = NumberAt(array, 2),
            .bottom = NumberAt(array, 1)};
}

void PDFormGetMatrix(PDXObject* form, FixedMatrix* matrix) {
    // No identity matrix is put in for a missing entry; reading the first number then raises
    // kErrorNotArray.
    const LumObj array = EntryOf(form, atom::Matrix);
    *matrix = {NumberAt(array, 0), NumberAt(array, 1), NumberAt(array, 2),
               NumberAt(array, 3), NumberAt(array, 4), NumberAt(array, 5)};
}
