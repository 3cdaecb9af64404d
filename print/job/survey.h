// Information about the pages of a job, most of it collected before anything is written.
// Internal to print.
#pragma once

#include "docmodel/drawing/page_contents.h"
#include "docmodel/resources/resource_tree.h"
#include "print/job/usage.h"

#include <span>
#include <unordered_set>
#include <vector>

namespace print {

// Loads a page and returns its content interpreter, which can decode the resources of the page. Only the page
// that was requested last stays loaded.
class ContextPage {
public:
    explicit ContextPage(PDDoc* doc) : doc_(doc) {}
    PDContentMachine* MachineOf(int32_t index);

private:
    PDDoc* const doc_;
    PDPagePtr page_;
    PDContentPtr content_;
};

// Flags for the procedure sets that a job needs, in the order in which the job's header lists these sets.
enum ProcSetFlag : uint8_t {
    kProcSetPDF = 0x01,
    kProcSetText = 0x02,
    kProcSetImage = 0x04,
    kProcSetImageB = 0x08,
    kProcSetImageC = 0x10,
    kProcSetImageI = 0x20,
    kAllImageProcSets = kProcSetImage | kProcSetImageB | kProcSetImageC | kProcSetImageI,
};

struct JobFont {
    PDFont* font;
    int16_t placement; // kFontsInSetup, kFontsInPages or kFontsNowhere
    bool isSupplied;   // if false, the printer or the spooler has to provide the font

    bool IsSent() const { return isSupplied && (placement == kFontsInSetup || placement == kFontsInPages); }
    std::string ResourceName() const; // the name in comments for the spooler
};

struct CustomColor {
    RTAtom colorant;
    int components; // 3 for RGB or Lab, 4 for CMYK
    Fixed values[4];
};

class Survey {
public:
    Survey(PDPrintClient* client, std::span<const int32_t> pages);
    ~Survey(); // restores the aliases of the fonts
    Survey(const Survey&) = delete;
    Survey& operator=(const Survey&) = delete;

    // Returns the survey of the print job that this thread is writing. Returns null if there is none, or if
    // its resource tree is not `tree`.
    static Survey* Of(const PDResTree* tree);

    const JobFont* FindFont(LumObj dict) const;
    // Returns the printer's codes for the glyphs of a composite font, or null if the printer takes the codes
    // of the document.
    const PrinterCodes* PrinterCodesOf(const PDFont* font) const;

    // Information about the whole job, or about the current page.
    struct Scope {
        // Which codes of composite and Type 3 fonts are shown, and whether there are text and images. For a
        // page, this is always collected. For the whole job, it is collected only if the definition of a font
        // depends on it, because reading all pages can take long.
        Usage usage;
        std::unordered_set<LumObj, LumObjHasher, LumObjSame> defined; // the resources defined so far
    };
    Scope* page = nullptr;
    const Usage& Shown() const { return (page ? *page : job_).usage; }
    void NoteDefined(LumObj resource) { (page ? *page : job_).defined.insert(resource); }
    bool IsDefined(LumObj resource) const {
        return job_.defined.contains(resource) || (page && page->defined.contains(resource));
    }

    PDResTreePtr tree;
    uint8_t procSets = kProcSetPDF;
    std::vector<JobFont> fonts;
    std::vector<CustomColor> customColors;
    // Whether the job has defined a procedure that shows text without selecting a font. Such text appears in
    // the font that is current when the procedure is called.
    bool definesTextWithoutFont = false;

private:
    void BuildTree(std::span<const int32_t> pages);
    void Note(PDRes* entry, ContextPage& context);
    void NoteProcSet(LumObj name);
    void NoteFont(LumObj dict);
    void NoteColorSpace(LumObj space, PDContentMachine* machine);
    void CollectGlyphs(std::span<const int32_t> pages);
    void GiveDistinctNames();

    PDPrintClient* const client_;
    std::unordered_map<const PDFont*, size_t> fontIndices_;
    Scope job_;
    std::unordered_map<const PDFont*, PrinterCodes> printerCodes_;
    std::vector<std::pair<PDFont*, std::string>> oldAliases_;
    Survey* outer_ = nullptr;
};

template <class Visit> RTBool VisitResource(PDRes* entry, RTWord visit) {
    (*reinterpret_cast<Visit*>(visit))(entry);
    return true;
}

} // namespace print
