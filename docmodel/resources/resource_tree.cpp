// Reads resource trees. resource_walk.cpp builds them.
//
// Because several entries can share a child, there can be far more paths through a tree than entries. A path
// can also be very long. So no function is recursive, and only DumpPDResTree follows every path.
#include "docmodel/resources/resource_records.h"
#include "objects/syntax/print_stream.h"
#include "objects/syntax/writer.h"

#include <algorithm>

// Goes depth first with a stack of its own. `listsLeft` and `childrenLeft` count down, so the last
// list, and the last child in it, is visited first. For a root with the pages 0 and 1, page 1
// comes out before page 0.
void PDResTree::Collect(PDRes* start, std::vector<PDRes*>* reached) const {
    struct Step {
        PDRes* entry;
        size_t listsLeft, childrenLeft = 0; // the children that are left in the current list
    };
    std::vector<Step> steps;
    const auto reach = [&](PDRes* entry) {
        // An entry is stamped when it is reached, not when it is finished, so one with several
        // users gets onto the stack once.
        if (entry->visitStamp == stamp) return;
        entry->visitStamp = stamp;
        if (entry->children.empty()) return reached->push_back(entry);
        steps.push_back({entry, entry->children.size()});
    };
    for (reach(start); !steps.empty();) {
        Step& step = steps.back();
        if (step.childrenLeft > 0) {
            // `reach` can grow `steps` and so invalidate `step`. The count is lowered before the
            // call, and `step` is not used after it.
            reach((*step.entry->children[step.listsLeft])[--step.childrenLeft]);
        } else if (step.listsLeft > 0) {
            // Once lowered, `listsLeft` is the index of the list that is being read.
            step.childrenLeft = step.entry->children[--step.listsLeft]->size();
        } else {
            reached->push_back(step.entry);
            steps.pop_back();
        }
    }
}

std::vector<PDRes*> PDResTree::Below(PDRes* start) {
    std::vector<PDRes*> reached;
    // A higher stamp makes all entries unvisited without touching them. In a new tree, entries and
    // tree both have stamp 0, so without this line nothing would be collected.
    stamp++;
    Collect(start, &reached);
    return reached;
}

// --- Entries ---------------------------------------------------------------------------

PDRes* PDResFromLumObj(LumObj obj, PDResTree* tree) {
    // References to missing objects are all equal to null, but their hashes differ. So null itself is looked
    // up.
    const auto found = tree->byObject.find(LumObjIsNull(obj) ? LumObj() : obj);
    return found == tree->byObject.end() ? nullptr : found->second;
}

PDRes* PDResTreeGetRoot(PDResTree* tree) { return &tree->root; }

LumObj PDResGetLumObj(const PDRes* entry) { return entry ? entry->obj : LumObj(); }
RTAtom PDResGetCategoryName(const PDRes* entry) { return entry ? entry->category : kNoAtom; }
// 0 is also the number of the first page, so this result alone does not tell a null entry from one
// on that page.
int32_t PDResGetPageNum(const PDRes* entry) { return entry ? entry->pageNum : 0; }
// Unlike the three functions above, this one and the next need an entry that is not null.
RTBool PDResJustOnePage(const PDRes* entry) { return entry->justOnePage; }
int32_t PDResImageBytes(const PDRes* entry) { return entry->imageBytes; }

int32_t PDResTreeCountImageBytes(PDResTree* tree) {
    // Children come first, so their sums are complete when their users add them.
    for (PDRes* entry : tree->Below(&tree->root)) {
        int64_t bytes = entry->ownImageBytes;
        for (const PDRes::List* list : entry->children)
            for (const PDRes* child : *list) bytes += child->imageBytes;
        // The sum has 64 bits because the children can exceed 32 bits together: two at INT32_MAX
        // make 4,294,967,294, which is stored as 2,147,483,647.
        entry->imageBytes = int32_t(std::min<int64_t>(bytes, INT32_MAX));
    }
    return tree->root.imageBytes;
}

// --- Enumerating -----------------------------------------------------------------------

RTBool PDResTreeEnum(PDResTree* tree, RTAtom category, PDResEnumProc procedure, RTWord clientData) {
    PDResTreeCountImageBytes(tree);
    // This loop runs over `entries` itself, so `procedure` must not add to the tree.
    for (PDRes& entry : tree->entries) {
        if ((category == kNoAtom || entry.category == category) && !procedure(&entry, clientData)) break;
    }
    return true;
}

static bool EnumInOrder(PDResTree* tree, PDRes* start, PDResEnumProc procedure, RTWord clientData) {
    // The list is complete before the first call, so `procedure` may start another enumeration,
    // which changes the stamps.
    for (PDRes* entry : tree->Below(start)) {
        if (entry != &tree->root && !procedure(entry, clientData)) return false;
    }
    return true;
}

RTBool PDResTreeEnumInOrder(PDResTree* tree, PDResEnumProc procedure, RTWord clientData) {
    PDResTreeCountImageBytes(tree);
    return EnumInOrder(tree, &tree->root, procedure, clientData);
}

RTBool PDResTreeEnumPageInOrder(PDResTree* tree, int32_t page, PDResEnumProc procedure, RTWord clientData) {
    // Each list of the root starts with its page, so the first entry identifies the list.
    const auto& pages = tree->root.children;
    const auto found =
        std::ranges::find(pages, page, [](const PDRes::List* list) { return list->front()->pageNum; });
    // For a page that is not in the tree, nothing is called. The bytes of images are not counted
    // again here.
    if (found != pages.end()) EnumInOrder(tree, (*found)->front(), procedure, clientData);
    return true;
}

// --- The dump --------------------------------------------------------------------------

static void DumpEntry(const PDRes& entry, int32_t depth, RTStm* stm) {
    // Stays empty for the root and for direct objects, which have no number to make a name from.
    char name[kPSNameSize] = "";
    if (LumObjIsIndirect(entry.obj)) LumObjGetPSName(entry.obj, name, true);
    for (int32_t i = 0; i < depth; i++) PSWriteCString(stm, "  ");
    PSPrintf(stm, "%% %a %s used on page %d%s\n", entry.category, name, entry.pageNum,
             entry.justOnePage ? "" : " and others");
}

void DumpPDResTree(const PDRes* entry, RTStm* stm) {
    constexpr int32_t kMaxLines = 1'000'000;
    // The entry pushed last is written first, so children appear from last to first, as in
    // Collect. No stamp is checked, so a shared entry is written again for each path to it.
    std::vector<std::pair<const PDRes*, int32_t>> waiting = {{entry, 0}};
    for (int32_t lines = 0; !waiting.empty(); lines++) {
        // Checked before a line is written, so a dump of exactly a million lines succeeds.
        if (lines == kMaxLines) Raise(kErrorListFull);
        const auto [next, depth] = waiting.back();
        waiting.pop_back();
        DumpEntry(*next, depth, stm);
        for (const PDRes::List* list : next->children)
            for (const PDRes* child : *list) waiting.push_back({child, depth + 1});
    }
}
