// Finds the fonts that documents and pages use.
#include "docmodel/records.h"
#include "docmodel/resources/resource_records.h"
#include "fonts/pdfont.h"
#include "objects/containers.h"
#include "objects/progress.h"

#include <unordered_set>

// --- What fonts ask of their document ----------------------------------------------------

static void RequestFontProgram(PDDoc* doc, LumObj stream) {
    RTByteRange range;
    // Asking for the position raises an error if there is no such position, and the length is
    // asked only after that succeeded.
    if (RTTry([&] { range.offset = LumStreamPos(stream); })) return; // the font program is not in the file
    range.length = LumStreamLength(stream);
    RTFileMReadRequest(doc->file, &range, 1);
}

static void ReportFont(PDDoc* doc, RTErrorCode code, const char* name) {
    // Every code other than kErrorEmbeddedFont counts as a CMap problem. PDDocReportOnce gets this
    // kind but not the name, so it cannot tell apart two fonts with the same kind of problem.
    const uint32_t kind = code == kErrorEmbeddedFont ? kProblemEmbeddedFont : kProblemCMap;
    if (PDDocReportOnce(doc, kind)) PDDocAddError(doc, code, name);
}

void PDDocServeFonts(PDDoc* doc) {
    // The table is static, so its address stays valid after this function returns.
    static constexpr PDDocFontProcs kProcs = {RequestFontProgram, ReportFont};
    PDDocFontsSetProcs(doc->fonts, &kProcs);
}

// --- A page ----------------------------------------------------------------------------

static bool IsType3(LumObj font) {
    // The type is checked first because an entry can be null or a number. Such an entry is not
    // Type 3, so it goes on to get a font.
    return LumObjIs(font, kLumDict) &&
           LumObjEqual(LumDictGet(font, atom::Subtype), LumDirectName(atom::Type3));
}

// Adds a page to `tree`. Calls `procedure` for each font that the tree did not have before, except Type 3
// fonts. Ends and returns false if the procedure returns false.
static bool EnumNewFonts(PDResTree* tree, PDPage* page, PDFontEnumProc procedure, RTWord clientData) {
    // New entries go to the end. If the tree has 5 entries before the page is added and 8 after,
    // the loop looks at 5, 6 and 7.
    const size_t known = tree->entries.size();
    PDResTreeAdd(tree, page);
    PDResTreeAddAnnots(tree, page);

    PDDocFonts* fonts = page->doc->fonts;
    char nothing[] = "";
    for (size_t i = known; i < tree->entries.size(); i++) {
        const PDRes& entry = tree->entries[i];
        if (entry.category != atom::Font || IsType3(entry.obj)) continue;
        PDFont* font = PDDocFontsGet(fonts, PDFontCreateFromLumObj(fonts, entry.obj, atom::Helvetica));
        if (font && !procedure(font, nothing, clientData)) return false;
    }
    return true;
}

RTBool PDPageEnumFonts(PDPage* page, PDFontEnumProc procedure, RTWord clientData) {
    PDResTree tree(PDResScope::Fonts);
    return EnumNewFonts(&tree, page, procedure, clientData);
}

// --- A document ---------------------------------------------------------------------------

void PDDocEnumFonts(PDDoc* doc, int32_t firstPage, int32_t lastPage, PDFontEnumProc procedure,
                    RTWord clientData, const RTProgressMonitor* monitor, RTWord monitorData) {
    const int32_t count = PDDocGetNumPages(doc);
    // This line must come before the next, which replaces kAllPages. With kAllPages, the given
    // `lastPage` is ignored.
    if (lastPage == kLastPage || firstPage == kAllPages) lastPage = count - 1;
    if (firstPage == kAllPages) firstPage = 0;
    // A document without pages ends here too: `lastPage` is then -1, which is less than 0.
    if (firstPage < 0 || firstPage > lastPage || lastPage >= count) Raise(kErrorBadParameter);

    struct Filter {
        PDFontEnumProc procedure;
        RTWord clientData;
        std::unordered_set<PDFont*> enumerated;
    } filter = {procedure, clientData, {}};
    // The tree tells objects apart, but this filter tells fonts apart. If two objects lead to the
    // same PDFont, the second is skipped by returning true, which lets the enumeration go on.
    const PDFontEnumProc onlyNew = [](PDFont* font, void*, RTWord data) -> RTBool {
        auto* each = reinterpret_cast<Filter*>(data);
        return !each->enumerated.insert(font).second || each->procedure(font, nullptr, each->clientData);
    };
    // A single page shows no progress. `progress` ends the operation when it is destroyed, so also
    // after an early return.
    const RTProgress progress(lastPage > firstPage ? monitor : nullptr, monitorData,
                              lastPage - firstPage + 1);
    PDResTree tree(PDResScope::Fonts); // so that resources that pages share are read only once
    for (int32_t i = firstPage; i <= lastPage; i++) {
        progress.Set(i - firstPage);
        const PDPagePtr page(PDDocAcquirePage(doc, i));
        if (!EnumNewFonts(&tree, page.get(), onlyNew, reinterpret_cast<RTWord>(&filter))) return;
    }
}

void PDDocEnumLoadedFonts(PDDoc* doc, PDFontEnumProc procedure, RTWord clientData) {
    PDDocAcquire(doc);
    const PDDocPtr held(doc); // `procedure` may close the document
    // The count is read again in each round, so fonts that `procedure` adds at the end are listed
    // too.
    for (int32_t i = 0; i < PDDocFontsCount(doc->fonts); i++) {
        PDFont* font = PDDocFontsGet(doc->fonts, i);
        const RTAtom subtype = PDFontGetSubtype(font);
        // In PDF, a CIDFont is used through a Type 0 font, which is listed itself.
        if (subtype == atom::CIDFontType0 || subtype == atom::CIDFontType2) continue;
        if (!procedure(font, nullptr, clientData)) return;
    }
}
