// Reads font dictionaries and font descriptors.
#include "fonts/document_font.h"
#include "fonts/standard_fonts.h"
#include "support/atom.h"
#include "support/fixed_text.h"

#include <algorithm>
#include <cstring>

// --- Entries -----------------------------------------------------------------------

Fixed PDNumber(LumObj value, Fixed missing) {
    const LumType type = LumObjGetType(value);
    if (type == kLumFixed) return LumFixedValue(value);
    // A Fixed has 16 bits for the integer part, so a larger integer would overflow. For example,
    // 100000 becomes 32767.
    return type == kLumInteger ? IntToFixed(std::clamp(LumIntegerValue(value), -32767, 32767)) : missing;
}

Fixed PDNumberEntry(LumObj dict, RTAtom key, Fixed missing) {
    return PDNumber(LumDictGet(dict, key), missing);
}

RTAtom PDNameEntry(LumObj dict, RTAtom key) {
    const LumObj value = LumDictGet(dict, key);
    return LumObjIs(value, kLumName) ? LumNameValue(value) : kNoAtom;
}

// For a composite font this is its first CID font; further ones are ignored. A simple font, a CID
// font, and a composite font without a usable descendant are returned unchanged, so callers need
// no null check.
const PDFont& PDFontWithGlyphs(const PDFont& font) {
    return PDFontGetDescCnt(&font) > 0 ? *PDFontGetDescendant(&font, 0) : font;
}

// This looks only at the font's own dictionary. For a composite font, pass the result of
// PDFontWithGlyphs, because the descriptor belongs to the CID font. A font that has only a name
// has no dictionary, and the result is null.
LumObj PDFontDescriptor(const PDFont& font) {
    return LumObjIsNull(font.dict) ? LumObj() : LumDictGetOfType(font.dict, atom::FontDescriptor, kLumDict);
}

LumObj PDFontProgramStream(const PDFont& font) {
    const LumObj descriptor = PDFontDescriptor(font);
    if (LumObjIsNull(descriptor)) return {};
    // The first entry that really is a stream wins. An entry of another type is passed over, so a
    // damaged FontFile does not hide a good FontFile3.
    for (RTAtom key : {atom::FontFile, atom::FontFile2, atom::FontFile3})
        if (LumObj stream = LumDictGetOfType(descriptor, key, kLumStream); !LumObjIsNull(stream))
            return stream;
    return {};
}

// Composite and CID fonts get -1 even if they are called Helvetica, so they never take over the
// metrics of a standard font.
int32_t PDStandardFontOf(const PDFont& font) {
    return font.IsCIDFont() || font.IsComposite() ? -1 : PDStandardFontByName(RTAtomGetString(font.name));
}

// --- Names and kinds ---------------------------------------------------------------

LumObj PDFontGetLumObj(const PDFont* font) { return font->dict; }
RTAtom PDFontGetSubtype(const PDFont* font) { return font->subtype; }
int32_t PDFontGetIndex(const PDFont* font) { return font->index; }
PDFontMarks& PDFontGetMarks(PDFont* font) { return font->marks; }

// `size` includes the terminating zero. "Helvetica" copied to a buffer of 5 bytes becomes "Helv",
// and the result is 4. If `size` is 0 or less, the buffer is not touched.
static int32_t CopyText(const char* text, char* buffer, int32_t size) {
    if (size <= 0) return 0;
    const auto length = std::min(int32_t(std::strlen(text)), size - 1);
    std::memcpy(buffer, text, size_t(length));
    buffer[length] = 0;
    return length;
}

int32_t PDFontGetName(const PDFont* font, char* buffer, int32_t size) {
    return CopyText(RTAtomGetString(font->name), buffer, size);
}
RTAtom PDFontGetNameAtom(const PDFont* font) { return font->name; }

int32_t PDFontGetAlias(const PDFont* font, char* buffer, int32_t size) {
    return CopyText(font->alias.c_str(), buffer, size);
}
void PDFontSetAlias(PDFont* font, const char* name) { font->alias = name ? name : ""; }

RTBool PDFontIsSubset(const PDFont* font) {
    const std::string_view name = RTAtomGetString(font->name);
    // At least one character must follow the plus sign, so "ABCDEF+" alone does not count as a
    // subset.
    return name.size() > 7 && name[6] == '+' &&
           std::all_of(name.begin(), name.begin() + 6, [](char c) { return c >= 'A' && c <= 'Z'; });
}

RTBool PDFontIsBase13Font(const PDFont* font) {
    const int32_t standard = PDStandardFontOf(*font);
    // The index excludes the last standard font. The comparison is needed as well, because a name
    // that the lookup accepts may still differ from the standard name.
    return standard >= 0 && standard < 13 &&
           std::strcmp(RTAtomGetString(font->name), PDStandardFontName(standard)) == 0;
}

// --- Composite fonts ------------------------------------------------------------------

RTBool PDFontIsCIDFont(const PDFont* font) { return font->IsComposite() || font->IsCIDFont(); }

// The list is read once and then kept in the font, hence the cast in a function that takes a const
// font. An empty list is kept too, so a font without descendants is not searched again.
static const std::vector<PDFont*>& Descendants(const PDFont& font) {
    auto& descendants = const_cast<PDFont&>(font).descendants;
    if (descendants) return *descendants;
    std::vector<PDFont*> found;
    const LumObj list = font.IsComposite() ? LumDictGet(font.dict, atom::DescendantFonts) : LumObj();
    const bool isArray = LumObjIs(list, kLumArray);
    // If the entry is not an array, the loop runs once with the entry itself. This accepts a
    // dictionary that was written without the array around it, while a null entry fails the type
    // check below. At most 256 entries are read, so a damaged array cannot fill the table of
    // fonts.
    for (int32_t i = 0; i < (isArray ? std::min(LumArrayLength(list), 256) : 1); i++) {
        const LumObj dict = isArray ? LumArrayGet(list, i) : list;
        if (!LumObjIs(dict, kLumDict)) continue;
        PDFont* descendant = PDDocGetFont(font.table, dict);
        if (descendant && descendant->IsCIDFont()) found.push_back(descendant);
    }
    // The list is stored only when it is complete. If reading raises an error, for example while
    // the file is still arriving, nothing is kept and the next call starts again.
    return descendants.emplace(std::move(found));
}

int32_t PDFontGetDescCnt(const PDFont* font) { return int32_t(Descendants(*font).size()); }

PDFont* PDFontGetDescendant(const PDFont* font, int32_t index) {
    if (index < 0 || index >= PDFontGetDescCnt(font)) Raise(kErrorBadParameter);
    return Descendants(*font)[size_t(index)];
}

RTAtom PDFontGetCIDSystemInfo(const PDFont* font) {
    const LumObj dict = PDFontWithGlyphs(*font).dict;
    if (LumObjIsNull(dict)) return kNoAtom;
    const LumObj system = LumDictGetOfType(dict, atom::CIDSystemInfo, kLumDict);
    if (LumObjIsNull(system)) return kNoAtom;
    // Both parts must be strings, or there is no collection. The registry "Adobe" and the ordering
    // "Japan1" give "Adobe-Japan1".
    const LumObj registry = LumDictGet(system, atom::Registry), ordering = LumDictGet(system, atom::Ordering);
    if (!LumObjIs(registry, kLumString) || !LumObjIs(ordering, kLumString)) return kNoAtom;
    return RTAtomFromString((LumStringCopy(registry) + "-" + LumStringCopy(ordering)).c_str());
}

// --- The descriptor ----------------------------------------------------------------------

static PDFontMetrics ReadMetrics(const PDFont& font) {
    struct {
        RTAtom key;
        int16_t PDFontMetrics::*field;
    } static constexpr kFields[] = {
        {atom::Ascent, &PDFontMetrics::ascent},     {atom::Descent, &PDFontMetrics::descent},
        {atom::Leading, &PDFontMetrics::leading},   {atom::CapHeight, &PDFontMetrics::capHeight},
        {atom::XHeight, &PDFontMetrics::xHeight},   {atom::StemV, &PDFontMetrics::stemV},
        {atom::StemH, &PDFontMetrics::stemH},       {atom::MissingWidth, &PDFontMetrics::missingWidth},
        {atom::AvgWidth, &PDFontMetrics::avgWidth}, {atom::MaxWidth, &PDFontMetrics::maxWidth},
    };
    // The values come in layers: first zeros, then the metrics of a standard font with this name,
    // then what the descriptor states. Each layer changes only what it knows, so a font without a
    // descriptor still has the metrics of its standard font.
    PDFontMetrics metrics = {};
    if (const int32_t standard = PDStandardFontOf(font); standard >= 0)
        metrics = PDFindStandardFont(standard).metrics;
    const LumObj descriptor = PDFontDescriptor(font);
    if (LumObjIsNull(descriptor)) return metrics;
    for (auto& field : kFields) {
        const LumObj value = LumDictGet(descriptor, field.key);
        // The value found so far is the default, so a missing or invalid entry leaves the field as
        // it was. Fractions are rounded: 718.6 becomes 719.
        metrics.*field.field = int16_t(FixedRound(PDNumber(value, IntToFixed(metrics.*field.field))));
    }
    metrics.italicAngle = PDNumberEntry(descriptor, atom::ItalicAngle, metrics.italicAngle);
    if (const LumObj flags = LumDictGet(descriptor, atom::Flags); LumObjIs(flags, kLumInteger))
        metrics.flags = LumFlagsValue(flags);
    const LumObj box = LumDictGet(descriptor, atom::FontBBox);
    // Unlike the fields above, an array replaces all four sides. An invalid side becomes 0 instead
    // of keeping the value of the standard font, so sides of two different boxes are not mixed.
    if (LumObjIs(box, kLumArray)) {
        int32_t i = 0;
        for (int16_t* side : {&metrics.left, &metrics.bottom, &metrics.right, &metrics.top})
            *side = int16_t(FixedRound(PDNumber(LumArrayGet(box, i++), 0)));
    }
    return metrics;
}

// The metrics are kept in the font that has the glyphs, so a composite font and its first CID font
// share one copy. They are read at the first use.
static const PDFontMetrics& Metrics(const PDFont& font) {
    auto& metrics = const_cast<PDFont&>(PDFontWithGlyphs(font)).metrics;
    if (!metrics) metrics = ReadMetrics(PDFontWithGlyphs(font));
    return *metrics;
}

int32_t PDFontGetFlags(const PDFont* font) { return font->IsComposite() ? 0 : Metrics(*font).flags; }

void PDFontGetMetrics(PDFont* font, PDFontMetrics* metrics) {
    PDFontMetrics all = Metrics(*font);
    // The caller must set `size` before the call, as it says how much room there is. The lower
    // limit makes sure that `size` itself is written, and the upper one that no more is read than
    // exists. Afterwards `size` holds the number of bytes filled in.
    all.size = std::clamp(metrics->size, int32_t(sizeof all.size), int32_t(sizeof all));
    std::memcpy(metrics, &all, size_t(all.size));
}

int16_t PDFontGetStemV(PDFont* font) {
    // Many applications state a width that is much too small, above all for TrueType fonts, which do not
    // contain it.
    constexpr int16_t kThinnest = 40, kThinnestTrueType = 80;
    // The subtype is taken from the CID font, because a composite font does not tell which kind of
    // outlines it has.
    const RTAtom subtype = PDFontWithGlyphs(*font).subtype;
    const bool isTrueType = subtype == atom::TrueType || subtype == atom::CIDFontType2;
    const int16_t stem = Metrics(*font).stemV;
    // A width of 0 must stay 0, since it means unknown. Otherwise a width of 50 becomes 80 for a
    // TrueType font and stays 50 for a Type 1 font, where 20 would become 40.
    return stem != 0 ? std::max(stem, isTrueType ? kThinnestTrueType : kThinnest) : stem;
}

void PDFontGetFontMatrix(PDFont* font, FixedMatrix* matrix) {
    constexpr Fixed kThousandthOfOne = 66; // the result of reading 0.001
    *matrix = {kThousandthOfOne, 0, 0, kThousandthOfOne, 0, 0};
    // Only Type 3 fonts have a matrix of their own. They also keep the default if the entry is not
    // an array, but within an array each invalid number becomes 0.
    if (font->subtype != atom::Type3) return;
    const LumObj list = LumDictGet(font->dict, atom::FontMatrix);
    if (!LumObjIs(list, kLumArray)) return;
    int32_t i = 0;
    for (Fixed* entry : {&matrix->a, &matrix->b, &matrix->c, &matrix->d, &matrix->h, &matrix->v})
        *entry = PDNumber(LumArrayGet(list, i++), 0);
}

FloatMatrix PDFontGetExactMatrix(PDFont* font) {
    FixedMatrix read;
    PDFontGetFontMatrix(font, &read);
    return FixedMatrixAsWritten(read);
}

// --- The box of all glyphs ------------------------------------------------------------------

// Whether a font box does not tell where the glyphs are. In Type 3 fonts that are made of bitmaps, some
// applications write only the size of the largest glyph, or 1000 units for every font.
static bool IsOnlySize(PDFont* font, const FixedRect& box) {
    if (box.left != 0 || box.bottom != 0) return false;
    FixedMatrix matrix;
    PDFontGetFontMatrix(font, &matrix);
    // If one glyph unit is more than a tenth of an em, the units are probably pixels, and a box
    // that starts at the origin is not believed. With the usual 0.001 such a box is accepted.
    return matrix.a > kFixedOne / 10;
}

bool PDFontGetBBoxFlag(PDFont* font) {
    if (font->subtype != atom::Type3) return false;
    // The answer is worked out once and kept. A missing or invalid FontBBox leaves an empty box,
    // which counts as no useful box.
    if (!font->lacksBox) {
        FixedRect box;
        PDFontGetBBox(font, &box);
        font->lacksBox = FixedRectEmpty(&box) || IsOnlySize(font, box);
    }
    return *font->lacksBox;
}

void PDFontGetBBox(PDFont* font, FixedRect* box) {
    if (font->subtype != atom::Type3) {
        const PDFontMetrics& metrics = Metrics(*font);
        *box = {IntToFixed(metrics.left), IntToFixed(metrics.top), IntToFixed(metrics.right),
                IntToFixed(metrics.bottom)};
        return;
    }
    *box = {};
    const LumObj list = LumDictGet(font->dict, atom::FontBBox);
    if (!LumObjIs(list, kLumArray)) return;
    int32_t i = 0;
    // The array lists left, bottom, right and top, while a FixedRect holds left, top, right and
    // bottom. Naming the sides here keeps the two orders apart.
    for (Fixed* side : {&box->left, &box->bottom, &box->right, &box->top})
        *side = PDNumber(LumArrayGet(list, i++), 0);
}

// Many fonts have no box, or one that would cut off glyphs. So the result always includes a box into which
// most fonts fit. This does not apply to Type 3 fonts.
void PDFontGetCachedBBox(PDFont* font, FixedRect* box) {
    // The box is calculated at the first use. For a Type 3 font without a useful box nothing is
    // stored, so the caller gets a box whose `left` is still kNoFontBox. It must check for this
    // value, and can supply a box with PDFontSetCachedBBox.
    if (font->box.left == kNoFontBox) {
        FixedRect sides;
        PDFontGetBBox(font, &sides);
        if (font->subtype == atom::Type3) {
            if (!PDFontGetBBoxFlag(font)) {
                FixedMatrix matrix;
                PDFontGetFontMatrix(font, &matrix);
                FixedMatrixTransformRect(&font->box, &matrix, &sides);
            }
        } else {
            constexpr FixedRect kUsual = {-kFixedOne / 5, kFixedOne, kFixedOne, -kFixedOne / 4};
            // The sides change from thousandths of an em to ems before the union. A font with a
            // top of 1200 gets 1.2, while one with a top of 700 gets the usual 1. A missing box is
            // all zeros and so yields the usual box.
            for (Fixed* side : {&sides.left, &sides.top, &sides.right, &sides.bottom}) *side /= 1000;
            FixedRectUnion(&font->box, &sides, &kUsual);
        }
    }
    *box = font->box;
}

void PDFontSetCachedBBox(PDFont* font, const FixedRect* box) { font->box = *box; }

// --- What others keep ------------------------------------------------------------------------

std::unique_ptr<PDFontRenderRec>& PDFontGetRenderRec(PDFont* font) { return font->renderRec; }

bool PDFontProcContextClear(PDFont* font) {
    // While `busy` is above 0, someone is still working with the data, so it must not be freed.
    if (!font->renderRec || font->renderRec->busy > 0) return false;
    font->renderRec.reset();
    return true;
}

void PDFontReleaseCachedData(PDFont* font) {
    // The result does not matter here: even if the data is busy and stays, the font program can
    // still be released.
    PDFontProcContextClear(font);
    if (!font->refInUse) PDFontClearRef(font);
}
