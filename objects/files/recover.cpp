#include "objects/files/recover.h"

#include "objects/files/file_search.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/parse_object.h"
#include "objects/syntax/scanner.h"

namespace objects {

namespace {

class Locator : public FileSearch {
public:
    explicit Locator(LumDoc* doc) : FileSearch(doc->stm), headerOffset_(doc->headerOffset) {}

    FoundObjects found;

private:
    void Found(int32_t number, uint16_t generation, int32_t position) override {
        if (position >= headerOffset_) found[number] = {position - headerOffset_, generation};
    }

    int32_t headerOffset_;
};

void GoTo(LumDoc* doc, int32_t position) {
    if (position > INT32_MAX - doc->headerOffset) Raise(kSyntaxObjectHeader);
    RTStmSeek(doc->stm, position + doc->headerOffset, 0);
}

// Reads an object from its text at `position`. `root` identifies the object (LumObj::word). If the text can't
// be parsed, returns false and leaves the object's table entry unchanged.
bool TryToParse(LumDoc* doc, uint32_t root, int32_t position, bool isDamaged) {
    return !RTTryRead([&] {
        GoTo(doc, position);
        LumParseRoot(doc, doc->stm, root, isDamaged);
    });
}

// Returns whether an object in the cross-reference table is not in the file at all. Some programs leave out
// an object, but write a line for it with the position of another object.
bool IsAbsent(LumDoc* doc, uint32_t root, int32_t position) {
    if (!IsIndirectWord(root) || !doc->stm || FindInFile(doc, int32_t(NumberOf(root)))) return false;
    LumToken token;
    const RTErrorCode error = RTTryRead([&] {
        GoTo(doc, position);
        LumScanToken(doc->stm, true, nullptr, 0, &token);
    });
    const FoundObject* other = !error && token.kind == kTokenInteger ? FindInFile(doc, token.value) : nullptr;
    return other && other->position == position;
}

} // namespace

const FoundObject* FindInFile(LumDoc* doc, int32_t number) {
    if (doc->rebuilt || !doc->stm) return nullptr; // the table is the result of such a search
    if (!doc->found) {
        const int32_t before = RTStmTell(doc->stm);
        const AtExit restore([=] { RTStmSeek(doc->stm, before, 0); });
        Locator search(doc);
        search.Run();
        doc->found = std::make_unique<FoundObjects>(std::move(search.found));
    }
    auto place = doc->found->find(number);
    return place == doc->found->end() ? nullptr : &place->second;
}

void RecoverRoot(LumDoc* doc, uint32_t root, RTErrorCode error) {
    LumObjEntry* entry = LumDocGetRawEntry(doc, root); // the caller has locked it
    if (!doc->damageProc || entry->position < 0) Raise(error);

    bool isWhole = false;
    if (IsIndirectWord(root) && error == kSyntaxObjectHeader) {
        if (const FoundObject* found = FindInFile(doc, int32_t(NumberOf(root)))) {
            entry->position = found->position;
            entry->generation = found->generation;
            isWhole = TryToParse(doc, root, entry->position, false);
        }
    }
    if (!isWhole && !TryToParse(doc, root, entry->position, true)) {
        entry->type = kLumNull;
        entry->flags |= kTypeKnown | kLoaded;
        entry->value = 0;
        if (IsAbsent(doc, root, entry->position)) entry->flags |= kAbsent;
    }
    // The object now differs from its text in the file, so it must be written to the temporary file before it
    // is evicted.
    if (!isWhole) entry->flags |= kUnsaved | kIncomplete;
    LumDocMarkPageModified(doc, root);
    doc->damageProc(doc, int32_t(NumberOf(root)), error);
}

} // namespace objects
