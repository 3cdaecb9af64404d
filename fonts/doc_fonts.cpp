// The table of a document's fonts.
#include "fontengine/caches.h"
#include "fonts/document_font.h"
#include "fonts/programs/program_cache.h"

#include <unordered_map>

constexpr uint32_t kPurgePriority = 190;

// Owns the fonts of one document. The address of the table is registered with the memory manager,
// so it must stay in place until the destructor unregisters the same pair of callback and address.
struct PDDocFonts {
    PDDocFonts(PDDoc* owner, LumDoc* document) : doc(owner), lumDoc(document) {
        MemRegisterClientCallback(Purge, reinterpret_cast<RTWord>(this), kPurgePriority);
    }
    ~PDDocFonts() { MemUnregisterClientCallback(Purge, reinterpret_cast<RTWord>(this)); }

    // Called to free memory. Fonts with a use count above 0 keep their cached data. The result is
    // true only if the available memory has really grown.
    static RTBool Purge(int32_t, RTWord table) {
        const uint32_t before = RTMemAvail();
        for (auto& font : reinterpret_cast<PDDocFonts*>(table)->fonts)
            if (font->uses == 0) PDFontReleaseCachedData(font.get());
        FEFontRecCachePurge(kFEAllFonts);
        return RTMemAvail() > before;
    }

    // The index is both the position in `fonts` and a constant in the font itself, so fonts must
    // not be removed or reordered.
    int32_t Add(LumObj dict, RTAtom name, RTAtom subtype) {
        const auto index = int32_t(fonts.size());
        fonts.push_back(std::make_unique<PDFont>(this, index, dict, name, subtype));
        return index;
    }

    PDDoc* const doc;
    LumDoc* const lumDoc;
    const PDDocFontProcs* procs = nullptr;
    std::vector<std::unique_ptr<PDFont>> fonts;
    // Fonts with a dictionary are found here and those without one in `byName`. The two do not
    // mix: a font requested by name is separate from one whose BaseFont is the same.
    std::unordered_map<LumObj, int32_t, LumObjHasher, LumObjSame> byDict;
    std::unordered_map<RTAtom, int32_t> byName;
};

namespace {

// Returns the subtype of a font. If the dictionary has no valid one, it is deduced from other entries.
RTAtom SubtypeOf(LumObj dict) {
    const RTAtom subtype = PDNameEntry(dict, atom::Subtype);
    for (RTAtom known : {atom::Type0, atom::Type1, atom::MMType1, atom::TrueType, atom::Type3,
                         atom::CIDFontType0, atom::CIDFontType2})
        if (subtype == known) return subtype;
    // The order matters, as the more telling entries come first. A dictionary with CIDSystemInfo
    // and a FontFile2 in its descriptor, but no Subtype, becomes CIDFontType2; with neither of
    // them, the result is Type1.
    if (LumDictKnown(dict, atom::DescendantFonts)) return atom::Type0;
    if (LumDictKnown(dict, atom::CharProcs)) return atom::Type3;
    const LumObj descriptor = LumDictGetOfType(dict, atom::FontDescriptor, kLumDict);
    const bool trueType = !LumObjIsNull(descriptor) && LumDictKnown(descriptor, atom::FontFile2);
    if (LumDictKnown(dict, atom::CIDSystemInfo)) return trueType ? atom::CIDFontType2 : atom::CIDFontType0;
    return trueType ? atom::TrueType : atom::Type1;
}

} // namespace

PDDocFonts* PDDocNewFontList(PDDoc* doc, LumDoc* lumDoc) { return new PDDocFonts(doc, lumDoc); }
void PDDocDisposeFontList(PDDocFonts* fonts) {
    // The fonts must go first, because they hold programs that count as used until then.
    delete fonts;
    FSForgetUnusedEmbedded();
}
LumDoc* PDDocFontsGetLumDoc(const PDDocFonts* fonts) { return fonts->lumDoc; }
PDDoc* PDDocFontsGetDoc(const PDDocFonts* fonts) { return fonts->doc; }

// Only the pointer is kept, so the procedures must exist as long as the table can use them.
void PDDocFontsSetProcs(PDDocFonts* fonts, const PDDocFontProcs* procs) { fonts->procs = procs; }
const PDDocFontProcs* PDDocFontsGetProcs(const PDDocFonts* fonts) { return fonts->procs; }

int32_t PDFontCreateFromLumObj(PDDocFonts* fonts, LumObj dict, RTAtom name) {
    if (LumObjIsNull(dict)) {
        if (name == kNoAtom) return -1;
        auto known = fonts->byName.find(name);
        if (known != fonts->byName.end()) return known->second;
        // The right side is evaluated first. If Add fails, the map gets no entry, which would
        // otherwise say index 0.
        return fonts->byName[name] = fonts->Add(dict, name, atom::Type1);
    }
    if (!LumObjIs(dict, kLumDict)) return -1;
    auto known = fonts->byDict.find(dict);
    if (known != fonts->byDict.end()) return known->second;
    // Name and subtype are read once and are constant in the font. Later changes to these entries
    // have no effect on it.
    const RTAtom subtype = SubtypeOf(dict), baseFont = PDNameEntry(dict, atom::BaseFont);
    return fonts->byDict[dict] = fonts->Add(dict, baseFont, subtype);
}

int32_t PDDocFontsCount(const PDDocFonts* fonts) { return int32_t(fonts->fonts.size()); }

// Returns null for an index out of range. PDDocGetFont relies on this when the object is no
// dictionary and the index is -1.
PDFont* PDDocFontsGet(const PDDocFonts* fonts, int32_t index) {
    return index >= 0 && index < PDDocFontsCount(fonts) ? fonts->fonts[size_t(index)].get() : nullptr;
}

PDFont* PDDocGetFont(PDDocFonts* fonts, LumObj dict) {
    return PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, dict, kNoAtom));
}

// Protects the font's cached data from Purge until PDFontRelease is called, so the two calls must
// be paired. PDDocGetFont does not count a use.
PDFont* PDDocAcquireFontByIndex(PDDocFonts* fonts, int32_t index) {
    PDFont* font = PDDocFontsGet(fonts, index);
    if (font) font->uses++;
    return font;
}

// Frees nothing itself: at a count of 0, the cached data stays until the next Purge.
void PDFontRelease(PDFont* font) {
    if (font) font->uses--;
}
