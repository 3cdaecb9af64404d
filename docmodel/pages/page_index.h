// Finds the pages of a document by their index.
//
// Pages are found by the counts in the page tree: nodes whose pages are all in front of the wanted page are
// skipped. A search for a later page starts from the path to the last page found.
//
// If the counts are wrong, all pages are listed in tree order, and from then on looked up in that list. This
// also deals with cycles, missing nodes, and very deep trees.
// Internal to docmodel.
#pragma once

#include "objects/object.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

class PDPageIndex {
public:
    // Returns the page with this index, or null if it is not available. Pass the same `root` in every call
    // until Forget is called.
    LumObj Find(LumObj root, int32_t index);

    // Returns the index of `page`, or -1 if it is not in the page tree.
    int32_t IndexOf(LumObj page);

    // Returns whether `count` seems to be the number of pages: whether the last page in the tree has the
    // index `count` - 1. Does not visit all pages.
    bool IsPageCount(LumObj root, int32_t count);

    // Lists the pages of the tree without using the Count of its nodes. Ends when there are more than
    // kMaxPages. Returns the number of pages in the list. Afterwards, Find and IndexOf search this list
    // instead of the tree.
    int32_t ListPages(LumObj root);

    // Returns the nearest of `node` and its ancestors that has the entry `key`, or null.
    LumObj HolderOf(LumObj node, RTAtom key);

    // Forgets everything about the page tree. Call this after changing the tree.
    void Forget() { *this = {}; }

private:
    // One step of the path to a page: from a node to one of its kids. It is valid as long as the node has the
    // same `count`, `kids` and `first`.
    struct Step {
        LumObj node;
        int32_t count, kids;
        int32_t first;    // the number of pages in front of the node
        int32_t position; // of the kid in the node's Kids
        int32_t before;   // the number of pages in front of the kid
    };

    static constexpr size_t kDeep = 64;

    std::optional<LumObj> FindByCounts(LumObj root, int32_t index);
    std::optional<Step> StepToward(int32_t index, LumObj node, LumObj kids, int32_t first,
                                   size_t depth) const;

    std::vector<Step> path_; // to the last page found
    std::optional<std::vector<LumObj>> list_;
    // The results of HolderOf for each key and node. They are stored only if a search has passed more than
    // kDeep nodes, but then for all nodes that it has passed.
    std::map<RTAtom, std::unordered_map<LumObj, LumObj, LumObjHasher, LumObjSame>> holders_;
};
