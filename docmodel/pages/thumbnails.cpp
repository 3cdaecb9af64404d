/*
 * Finds the thumbnail stream of a page, decodes it into rows and a palette, and draws the result.
 * Both acquire functions end in FindOrDecode, which returns a record from doc->thumbs or decodes a
 * new one. An acquisition adds a use and a document reference, and PDThumbRelease takes both back,
 * but the record stays in the list until it is trimmed. Damage found while decoding sets
 * kBadThumbs in the document, and from then on both acquire functions return null.
 */
#include "docmodel/pages/thumbnails.h"

#include "docmodel/records.h"
#include "graphics/drawlib.h"
#include "objects/containers.h"
#include "objects/files/linearized.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <cstring>

constexpr uint32_t kBadThumbs = 0x20; // the flag in PDDoc::reported for a damaged thumbnail

// --- Decoding ------------------------------------------------------------------------------

static int16_t ComponentsOf(LumObj space) {
    // A space that isn't a name becomes kNoAtom, so it ends in the same error as an unknown name.
    const RTAtom name = LumObjIs(space, kLumName) ? LumNameValue(space) : kNoAtom;
    if (name != atom::DeviceGray && name != atom::DeviceRGB) Raise(kErrorBadThumb);
    return name == atom::DeviceRGB ? 3 : 1;
}

static void ReadPalette(PDThumb* thumb, LumObj highest, LumObj lookup) {
    const int32_t last = LumIntegerValue(highest);
    if (last < 0 || last > 255) Raise(kErrorBadThumb);
    // `highest` is the last index, not the count: 15 means 16 colors, which take 48 bytes in RGB.
    // The components must already be set.
    thumb->paletteCount = last + 1;
    const int32_t size = thumb->paletteCount * thumb->components;
    std::vector<uint8_t> colors(size_t(size) + 1); // one more byte, to detect a table that is too long
    int32_t length = 0;
    if (LumObjIs(lookup, kLumString)) {
        const uint8_t* bytes = LumStringValue(lookup, &length);
        memcpy(colors.data(), bytes, size_t(std::min(length, size)));
    } else {
        length = LumStreamGetData(lookup, colors.data(), size + 1);
    }
    // `length` is the full length of a string, or at most size + 1 for a stream, so tables that
    // are too short or too long both fail here.
    if (length != size) Raise(kErrorBadThumb);

    colors.pop_back();
    if (thumb->components == 1) {
        thumb->palette = std::move(colors);
        return;
    }
    for (size_t i = 0; i < colors.size(); i += 3)
        thumb->palette.insert(thumb->palette.end(), {0, colors[i], colors[i + 1], colors[i + 2]});
}

static void ReadRows(PDThumb* thumb) {
    const int64_t samples = int64_t(thumb->width) * (thumb->paletteCount ? 1 : thumb->components);
    // Rows may be packed to whole bytes or padded to multiples of 4 bytes. For example, 10 samples
    // of 4 bits take 40 bits, so 5 bytes packed and 8 padded.
    const int64_t packed = (samples * thumb->bits + 7) / 8, padded = (packed + 3) / 4 * 4;
    const int64_t size = padded * thumb->height;
    if (size > 0x1000000) Raise(kErrorBadThumb); // too large for a thumbnail
    thumb->rows.resize(size_t(size));
    const int32_t length = LumStreamGetData(thumb->stream, thumb->rows.data(), int32_t(size));
    // The length of the data tells which layout it has. Two rows of the example above have 10 or
    // 16 bytes, and other lengths are an error.
    if (length != packed * thumb->height && length != size) Raise(kErrorBadThumb);
    thumb->rowBytes = int32_t(length == size ? padded : packed);
}

static void Decode(PDThumb* thumb) {
    thumb->rows.clear();
    thumb->palette.clear();
    // ReadRows takes a count of 0 to mean that the samples are colors, not indexes. Only
    // ReadPalette sets another value.
    thumb->paletteCount = 0;
    if (LumObjIsNull(thumb->stream)) return;
    const LumObj dict = LumStreamDict(thumb->stream);
    thumb->width = LumIntegerValue(LumDictGet(dict, atom::Width));
    thumb->height = LumIntegerValue(LumDictGet(dict, atom::Height));
    thumb->bits = int16_t(LumDictGetInteger(dict, atom::BitsPerComponent, 8));
    const bool known = thumb->bits == 1 || thumb->bits == 2 || thumb->bits == 4 || thumb->bits == 8;
    if (!known || thumb->width < 1 || thumb->height < 1 || thumb->width > INT16_MAX ||
        thumb->height > INT16_MAX)
        Raise(kErrorBadThumb);

    LumObj space = LumDictGet(dict, atom::ColorSpace);
    if (LumObjIs(space, kLumArray) && LumArrayLength(space) == 1) space = LumArrayGet(space, 0);
    if (LumObjIs(space, kLumArray)) {
        const LumObj kind = LumArrayGet(space, 0);
        if (LumArrayLength(space) != 4 || !LumObjIs(kind, kLumName) || LumNameValue(kind) != atom::Indexed)
            Raise(kErrorBadThumb);
        // An indexed space lists its kind, base space, highest index and lookup table. The
        // components of the base must come first, because ReadPalette computes the table's size
        // from them.
        thumb->components = ComponentsOf(LumArrayGet(space, 1));
        ReadPalette(thumb, LumArrayGet(space, 2), LumArrayGet(space, 3));
    } else {
        thumb->components = ComponentsOf(space);
    }
    ReadRows(thumb);
}

// --- Thumbnails of a document ---------------------------------------------------------------

bool PDDocTrimThumbs(PDDoc* doc, size_t limit) {
    const size_t before = doc->thumbs.size();
    // Going from the end means that an erased record doesn't shift those still to be visited. With
    // three unused records and a limit of 1, the records 2 and 1 go and 0 stays. Records in use
    // are skipped, so more than `limit` may remain.
    for (size_t i = before; i-- > 0 && doc->thumbs.size() > limit;)
        if (doc->thumbs[i]->uses == 0) doc->thumbs.erase(doc->thumbs.begin() + ptrdiff_t(i));
    return doc->thumbs.size() < before;
}

static PDThumb* Hold(PDThumb* thumb) {
    PDDocAddRef(thumb->doc);
    thumb->uses++;
    return thumb;
}

static PDThumb* FindOrDecode(PDDoc* doc, LumObj page, int32_t pageIndex, LumObj stream) {
    for (auto& thumb : doc->thumbs) {
        // Without a page object, as in a linearized file, the index identifies the page.
        const bool same = LumObjIsNull(page) ? thumb->pageIndex == pageIndex : LumObjEqual(thumb->page, page);
        if (same && LumObjEqual(thumb->stream, stream)) return Hold(thumb.get());
        // The page has a new thumbnail now. Detach the old one from the page, unless a client still holds it.
        if (same && thumb->uses == 0) thumb->pageIndex = -1, thumb->page = {};
    }
    // Trimming waits until the search has failed, so that it can't free the record that was
    // wanted.
    PDDocTrimThumbs(doc, 1);
    std::unique_ptr<PDThumb> thumb(new PDThumb);
    thumb->doc = doc;
    thumb->page = page;
    thumb->pageIndex = pageIndex;
    thumb->stream = stream;
    if (const RTErrorCode error = RTTry([&] { Decode(thumb.get()); })) {
        // Only damage is remembered. After other errors a later call may try to decode again.
        if (RTIsDamage(error)) doc->reported |= kBadThumbs;
        Raise(error);
    }
    doc->thumbs.push_back(std::move(thumb));
    return Hold(doc->thumbs.back().get());
}

PDThumb* PDPageAcquireThumb(PDPage* page) {
    PDPageValidate(page);
    if (page->doc->reported & kBadThumbs || !LumObjIs(page->dict, kLumDict)) return nullptr;
    const LumObj stream = LumDictGetOfType(page->dict, atom::Thumb, kLumStream);
    return LumObjIsNull(stream) ? nullptr : FindOrDecode(page->doc, page->dict, page->index, stream);
}

PDThumb* PDDocAcquireThumb(PDDoc* doc, int32_t pageIndex) {
    PDDocValidate(doc);
    if (doc->reported & kBadThumbs) return nullptr;
    if (PDLinearHasThumbs(doc->loader)) {
        if (!PDLinearPageHasThumb(doc->loader, pageIndex)) return nullptr;
        return FindOrDecode(doc, {}, pageIndex, PDLinearGetThumbObj(doc->loader, pageIndex));
    }
    // The page is released on return. The thumbnail doesn't need it, since it holds its own
    // reference to the document.
    const PDPagePtr page(PDDocAcquirePage(doc, pageIndex));
    return page ? PDPageAcquireThumb(page.get()) : nullptr;
}

void PDDocReadAheadThumbs(PDDoc* doc, int32_t first, int32_t count) {
    PDLinearReadAheadThumbs(doc->loader, first, count);
}

// Compares the pointer with the records of all open documents and never reads through it, so a
// pointer to a freed record can be rejected.
static void Validate(PDThumb* thumb) {
    for (PDDoc* doc : PDGetGlobals()->documents)
        for (auto& each : doc->thumbs)
            if (each.get() == thumb) return;
    Raise(kErrorBadParameter);
}

void PDThumbRelease(PDThumb* thumb) {
    if (!thumb) return;
    Validate(thumb);
    if (thumb->uses <= 0) Raise(kErrorOverReleased);
    // The use must be given back first, because the document owns the record and may go away with
    // its last reference.
    thumb->uses--;
    PDDocRelease(thumb->doc);
}

// --- Showing thumbnails -------------------------------------------------------------------------

void PDThumbGetSize(PDThumb* thumb, int16_t* width, int16_t* height) {
    Validate(thumb);
    *width = int16_t(thumb->width);
    *height = int16_t(thumb->height);
}

void PDThumbDraw(PDThumb* thumb, DRWPort* port) {
    Validate(thumb);
    if (thumb->rows.empty()) return;
    DRWPixelMap image = {};
    image.right = thumb->width;
    image.bottom = thumb->height;
    image.data = thumb->rows.data();
    image.rowBytes = thumb->rowBytes;
    image.kind = thumb->components == 3 ? kDRWRGB : kDRWGray;
    // With a palette each pixel is one index, so only `bits` counts. Without one, RGB with 8 bits
    // takes 24.
    image.bitsPerPixel = int16_t(thumb->paletteCount ? thumb->bits : thumb->bits * thumb->components);
    image.paletteCount = thumb->paletteCount;
    image.palette = thumb->palette.data();
    DRWImage(port, &image, &kIdentity, 0);
}

void PDThumbGetPreferredColorTable(uint8_t* table) {
    auto put = [&](int red, int green, int blue) {
        for (int value : {red, green, blue}) *table++ = uint8_t(value);
    };
    // Six levels for each of red, green and blue, with blue changing fastest: 47 gives 0x33, 0x33,
    // 0xFF.
    for (int i = 0; i < 216; i++) put(i / 36 * 0x33, i / 6 % 6 * 0x33, i % 6 * 0x33);
    // Multiples of 3 are skipped because 3 * 0x11 is 0x33, a level used above. This leaves 10
    // grays, and 30 entries of white fill the table up to 256.
    for (int i = 1; i < 15; i++) // the grays that are not among these 216 colors
        if (i % 3) put(i * 0x11, i * 0x11, i * 0x11);
    for (int i = 0; i < 30; i++) put(255, 255, 255);
}
