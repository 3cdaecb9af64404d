#include "objects/files/rebuild.h"

#include "objects/containers.h"
#include "objects/files/file_search.h"
#include "objects/files/xref_sections.h"
#include "objects/storage/document_record.h"

#include <algorithm>
#include <unordered_set>

using namespace objects;

namespace {

// Searches the file for objects, and fills the object table of the document with them. The search also finds
// the lines of the file's cross-reference tables. These lines show which object numbers are free.
class TableSearch : public FileSearch {
public:
    explicit TableSearch(LumDoc* doc) : FileSearch(doc->stm), doc_(doc) {}

    // If the file ends in the middle of an object, uses the previous version of this object. The last update
    // of such a file was cut off, for example because the disk was full.
    void RestoreCutOff() {
        if (IsCutOff() && replaced_.position >= 0) *Entry(last_) = replaced_;
    }

private:
    void Found(int32_t number, uint16_t generation, int32_t position) override {
        LumObjEntry* entry = Entry(number);
        last_ = number;
        replaced_ = *entry;
        *entry = {};
        entry->generation = generation;
        entry->position = position;
    }

    // Marks an object number as free if its cross-reference line says that the object was deleted, or if the
    // object has not been found in the file. If the object comes later in the file, Found corrects the entry.
    // The position in the line is not used, because it can be wrong in a damaged file.
    //
    // In many files, the numbers of all lines are too high by one. The line of object 0, with the generation
    // 65535, then seems to delete object 1. So a line with this generation is ignored if the object was
    // found.
    void FoundXrefLine(int32_t number, int32_t generation, bool inUse) override {
        if (number == 0 || generation > UINT16_MAX) return;
        LumObjEntry* entry = Entry(number);
        bool isFound = entry->position >= 0;
        if (isFound && (inUse || generation == UINT16_MAX)) return;
        *entry = {};
        entry->generation = uint16_t(std::min(generation + inUse, int(UINT16_MAX)));
    }

    LumObjEntry* Entry(int32_t number) {
        LumDocGrowTable(doc_, number, true);
        uint32_t word = WordOf(doc_, true, uint32_t(number));
        LumObjEntry* entry = LumDocGetRawEntry(doc_, word);
        LumDocMarkPageModified(doc_, word);
        return entry;
    }

    LumDoc* doc_;
    int32_t last_ = 0;     // the number of the last object that was found
    LumObjEntry replaced_; // the entry that this number had before
};

// Creates the list of free object numbers, in ascending order. New objects can get these numbers. A number is
// free if the file has a cross-reference line for it, but the object was deleted or is not in the file.
// Numbers without such a line are not in the list.
void LinkFreeNumbers(LumDoc* doc) {
    LumEntryTable& table = doc->tables[1];
    table.firstFree = 0;
    for (size_t page = table.pages.size(); page-- > 0;) {
        if (table.pages[page].copy == kPagePristine) continue;
        uint32_t first = std::max(uint32_t(page) << doc->pageBits, 1u);
        uint32_t end = std::min(uint32_t(page + 1) << doc->pageBits, uint32_t(table.count));
        for (uint32_t number = end; number-- > first;) {
            LumObjEntry* entry = LumDocGetRawEntry(doc, WordOf(doc, true, number));
            if (entry->position != kPositionFree) continue;
            entry->nextFree = table.firstFree;
            table.firstFree = number;
        }
    }
}

// Returns whether `obj` is a readable dictionary for which `test` returns true.
template <class Test> bool IsDict(LumObj obj, Test test) {
    bool isGood = false;
    RTTryRead([&] { isGood = LumObjIs(obj, kLumDict) && test(obj); });
    return isGood;
}
bool IsDict(LumObj obj) {
    return IsDict(obj, [](LumObj) { return true; });
}
bool IsCatalog(LumObj obj) {
    return IsDict(obj, [](LumObj dict) { return IsDict(LumDictGet(dict, atom::Pages)); });
}

// Reads the last trailer whose Root is a dictionary, or else the first trailer. Returns false if no trailer
// can be read.
bool ReadTrailer(LumDoc* doc, const std::vector<int32_t>& trailers) {
    bool isRead = false;
    for (size_t i = trailers.size(); i-- > 0;) {
        bool isGood = false;
        RTTryRead([&] {
            LumDocReadTrailer(doc, trailers[i]);
            isRead = true;
            isGood = LumObjIs(doc->root, kLumDict);
        });
        if (isGood) break;
    }
    return isRead;
}

template <class Test> LumObj LastOf(LumDoc* doc, const std::vector<int32_t>& numbers, Test test) {
    for (size_t i = numbers.size(); i-- > 0;) {
        LumObj obj = LumDocGetObject(doc, numbers[i]);
        if (IsDict(obj, test)) return obj;
    }
    return {};
}

// Returns the root of the page tree. If it was lost, creates a new one with all pages, in the order of the
// file. The new root gets no Count, so that the document model lists the pages itself, and does not rely on
// their Parent entries, which lead to the old nodes.
LumObj FindPages(LumDoc* doc, const FileSearch& search) {
    LumObj tree =
        LastOf(doc, search.PageTrees(), [](LumObj node) { return !LumDictKnown(node, atom::Parent); });
    if (!LumObjIsNull(tree) || search.Pages().empty()) return tree;
    tree = LumNewDict(doc, true, 2);
    LumObj kids = LumNewArray(doc, false, int32_t(search.Pages().size()));
    LumDictPut(tree, atom::Type, LumDirectName(atom::Pages));
    LumDictPut(tree, atom::Kids, kids);
    std::unordered_set<int32_t> listed; // an update can contain a page again
    for (int32_t number : search.Pages())
        if (listed.insert(number).second)
            LumArrayPut(kids, LumArrayLength(kids), LumDocGetObject(doc, number));
    return tree;
}

// Finds the Root of the document: the last catalog that has a page tree. If there is none, FindPages finds or
// creates a page tree. This becomes the page tree of the last catalog, or of a new one if the file has no
// catalog.
void FindRoot(LumDoc* doc, const FileSearch& search) {
    LumObj root = LastOf(doc, search.Catalogs(), IsCatalog);
    if (LumObjIsNull(root)) {
        const LumObj pages = FindPages(doc, search);
        if (LumObjIsNull(pages)) return;
        root = LastOf(doc, search.Catalogs(), [](LumObj) { return true; });
        if (LumObjIsNull(root)) root = LumNewDict(doc, true, 2);
        LumDictPut(root, atom::Type, LumDirectName(atom::Catalog));
        LumDictPut(root, atom::Pages, pages);
    }
    doc->root = root;
}

} // namespace

void LumDocRebuild(LumDoc* doc, bool needsPages) {
    LumDocClear(doc);
    doc->rebuilt = true;
    TableSearch search(doc);
    search.Run();
    search.RestoreCutOff();
    LinkFreeNumbers(doc);
    const bool hasTrailer = ReadTrailer(doc, search.Trailers());
    if (!IsDict(doc->root) && !search.XrefStreams().empty()) {
        RTTryRead([&] {
            const LumObj newest = LumDocGetObject(doc, search.XrefStreams().back());
            doc->encrypt = LumDictGetOfType(newest, atom::Encrypt, kLumDict);
        });
        Raise(kErrorNoXrefTable);
    }
    // Without a trailer, the key of an encrypted file cannot be found.
    if (!hasTrailer && search.IsEncrypted()) Raise(kErrorRepairFailed);
    if (!(needsPages ? IsCatalog(doc->root) : IsDict(doc->root))) FindRoot(doc, search);
    if (!IsDict(doc->root)) Raise(kErrorRepairFailed);
}
