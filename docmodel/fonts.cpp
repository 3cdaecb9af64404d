// Which fonts documents and pages use.
#include "docmodel/annotations.h"
#include "docmodel/page_nodes.h"
#include "docmodel/records.h"
#include "fonts/pdfont.h"
#include "objects/progress.h"
#include "objects/store.h"

#include <unordered_set>

// --- A page ----------------------------------------------------------------------------

namespace {

// Collects the fonts of resources, of the forms and patterns among them, and so on.
class FontSearch {
public:
    explicit FontSearch(PDDoc* doc) : fonts_(doc->fonts) {}

    // Anything but a dictionary is ignored, so callers can pass the result of a failed lookup.
    // Resources already seen are not queued again; without this, a form that refers to its own
    // resources would keep Run going forever.
    void Add(LumObj resources) {
        if (LumObjIs(resources, kLumDict) && seen_.insert(resources).second) resources_.push_back(resources);
    }

    std::vector<PDFont*> Run() {
        // Add appends to `resources_` during this loop, so it goes by index and copies the
        // element: iterators and references could become invalid when the vector grows.
        for (size_t i = 0; i < resources_.size(); i++) {
            const LumObj resources = resources_[i];
            LumForEach(LumDictGet(resources, atom::Font), [&](LumObj, LumObj font) { Found(font); });
            for (const RTAtom category : {atom::XObject, atom::Pattern})
                LumForEach(LumDictGet(resources, category), [&](LumObj, LumObj obj) {
                    // Forms and tiling patterns are streams with resources of their own. Images
                    // have none, and Add ignores the null.
                    if (LumObjIs(obj, kLumStream)) Add(LumDictGet(obj, atom::Resources));
                });
        }
        return std::move(found_);
    }

private:
    void Found(LumObj dict) {
        // Type 3 fonts are left out, and the resources they may have are not searched.
        if (LumObjIs(dict, kLumDict) && LumDictGetName(dict, atom::Subtype) == atom::Type3) return;
        const int32_t index = PDFontCreateFromLumObj(fonts_, dict, atom::Helvetica);
        // Several dictionaries can lead to the same index, so the index decides whether a font is
        // new. A negative one stands for no font.
        if (index >= 0 && indices_.insert(index).second) found_.push_back(PDDocFontsGet(fonts_, index));
    }

    PDDocFonts* fonts_;
    std::vector<LumObj> resources_;
    std::unordered_set<LumObj, LumObjHasher, LumObjSame> seen_;
    std::unordered_set<int32_t> indices_;
    std::vector<PDFont*> found_;
};

} // namespace

RTBool PDPageEnumFonts(PDPage* page, PDFontEnumProc procedure, RTWord clientData) {
    FontSearch search(PDPageGetDoc(page));
    search.Add(PDPageGetLumResources(page));
    for (int32_t i = 0; i < PDPageGetNumAnnots(page); i++) {
        LumObj appearance;
        if (PDAnnotGetAppearance(PDPageGetAnnot(page, i), &appearance))
            search.Add(LumDictGet(appearance, atom::Resources));
    }
    // The search is complete before the first call of `procedure`. Returns false as soon as
    // `procedure` does, which PDDocEnumFonts uses to stop at that page.
    for (PDFont* font : search.Run()) {
        if (!procedure(font, nullptr, clientData)) return false;
    }
    return true;
}

// --- A document ---------------------------------------------------------------------------

void PDDocEnumFonts(PDDoc* doc, int32_t firstPage, int32_t lastPage, PDFontEnumProc procedure,
                    RTWord clientData, const RTProgressMonitor* monitor, RTWord monitorData) {
    const int32_t count = PDDocGetNumPages(doc);
    // Must come before the next line, which replaces kAllPages in `firstPage`.
    if (lastPage == kLastPage || firstPage == kAllPages) lastPage = count - 1;
    if (firstPage == kAllPages) firstPage = 0;
    // A document without pages ends here, too: `lastPage` is then -1, below a `firstPage` of 0.
    if (firstPage < 0 || firstPage > lastPage || lastPage >= count) Raise(kErrorBadParameter);

    struct Filter {
        PDFontEnumProc procedure;
        RTWord clientData;
        std::unordered_set<PDFont*> enumerated;
    } filter = {procedure, clientData, {}};
    // A lambda without captures can be passed as a plain procedure, so its state travels in the
    // client data. The set lasts for all pages, and a font met again answers true to go on without
    // a call.
    const PDFontEnumProc onlyNew = [](PDFont* font, void*, RTWord data) -> RTBool {
        auto* each = reinterpret_cast<Filter*>(data);
        return !each->enumerated.insert(font).second || each->procedure(font, nullptr, each->clientData);
    };
    // A single page is not worth a monitor.
    const RTProgress progress(lastPage > firstPage ? monitor : nullptr, monitorData,
                              lastPage - firstPage + 1);
    for (int32_t i = firstPage; i <= lastPage; i++) {
        progress.Set(i - firstPage);
        const PDPagePtr page(PDDocAcquirePage(doc, i));
        if (!PDPageEnumFonts(page.get(), onlyNew, reinterpret_cast<RTWord>(&filter))) return;
    }
}

// Goes through the fonts that the document already has, without reading any pages. CIDFonts are
// skipped because they are parts of Type 0 fonts, not fonts that a page selects.
void PDDocEnumLoadedFonts(PDDoc* doc, PDFontEnumProc procedure, RTWord clientData) {
    PDDocValidate(doc);
    for (int32_t i = 0; i < PDDocFontsCount(doc->fonts); i++) {
        PDFont* font = PDDocFontsGet(doc->fonts, i);
        const RTAtom subtype = PDFontGetSubtype(font);
        if (subtype == atom::CIDFontType0 || subtype == atom::CIDFontType2) continue;
        if (!procedure(font, nullptr, clientData)) return;
    }
}
