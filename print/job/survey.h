// Information about the pages of a job, collected before anything is written.
// Internal to print.
#pragma once

#include "docmodel/drawing/page_contents.h"
#include "docmodel/resources/resource_tree.h"
#include "print/job/usage.h"

#include <span>
#include <unordered_set>
#include <vector>

namespace print {

// The page whose machine runs forms, patterns and glyphs while they are defined.
class ContextPage {
public:
    explicit ContextPage(PDDoc* doc) : doc_(doc) {}
    PDContentMachine* MachineOf(int32_t index);

private:
    PDDoc* const doc_;
    PDPagePtr page_;
    PDContentPtr content_;
};

// Which procedure sets are needed, in the order in which the header lists them.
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
    int16_t placement; // kFontsInSetup and so on
    bool isSupplied;   // else the printer has to have it

    bool IsSent() const { return isSupplied && (placement == kFontsInSetup || placement == kFontsInPages); }
    std::string ResourceName() const; // in comments
};

struct CustomColor {
    RTAtom colorant;
    int components; // 3 or 4
    Fixed values[4];
};

class Survey {
public:
    // The pages are in the order of printing.
    Survey(PDPrintClient* client, std::span<const int32_t> pages);
    ~Survey(); // the fonts have their old names again
    Survey(const Survey&) = delete;
    Survey& operator=(const Survey&) = delete;

    // That of the job which this thread is writing, if this is its tree; else null.
    static Survey* Of(const PDResTree* tree);

    const JobFont* FindFont(LumObj dict) const;
    const PrinterCodes* PrinterCodesOf(const PDFont* font) const; // null if it takes those of the document

    // What is known of the whole job, or of the page that is being written.
    struct Scope {
        Usage usage;                                                  // of the job only if a font needs it
        std::unordered_set<LumObj, LumObjHasher, LumObjSame> defined; // resources, so far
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
    bool definesTextWithoutFont = false; // some procedure shows it in the font of its caller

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

// A PDResEnumProc whose client data is the address of a function object.
template <class Visit> RTBool VisitResource(PDRes* entry, RTWord visit) {
    (*reinterpret_cast<Visit*>(visit))(entry);
    return true;
}

} // namespace print
