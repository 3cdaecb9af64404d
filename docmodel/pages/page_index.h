// Finds the pages of a document in its page tree, by their index.
//
// Pages are found by the counts in the tree: a node whose pages are all in front of the wanted page is
// skipped. The path to the page that was found last is kept. Later pages are found from there, however many
// pages are in front of them.
//
// The counts of a damaged tree can be wrong. Once that is detected, all pages are listed in tree order, and
// from then on looked up in that list. This also deals with cycles, missing nodes, and trees that are so deep
// that each way down takes long.
// Internal to docmodel.
#pragma once

#include "objects/object.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

class PDPageIndex {
public:
    // Returns the page with this index, or null if it is not available. Until Forget is called, `root` must
    // always be the same root of the page tree.
    LumObj Find(LumObj root, int32_t index);

    // Returns the index of `page`, or -1 if it is not in the page tree.
    int32_t IndexOf(LumObj page);

    // Checks the number of pages without visiting all of them: returns whether the page with the index
    // `count` - 1 is at the end of the tree.
    bool IsRight(LumObj root, int32_t count);

    // Visits the tree and lists its pages, whatever its counts are. Ends when there are more than kMaxPages
    // pages. Returns the number of pages in the list. From now on, pages are looked up in this list.
    int32_t ListPages(LumObj root);

    // Returns `node` if it has the entry `key`, otherwise its nearest ancestor that has this entry, or null.
    LumObj HolderOf(LumObj node, RTAtom key);

    // Forgets everything about the tree. To be called after a change of the tree.
    void Forget() { *this = {}; }

private:
    // One step of the path from the root to a page: from a node to one of its kids. It remains valid as long
    // as the node has the same `count`, `kids` and `first`.
    struct Step {
        LumObj node;
        int32_t count, kids;
        int32_t first;    // the number of pages in front of the node
        int32_t position; // the position of the kid in the node's Kids
        int32_t before;   // the number of pages in front of the kid
    };

    static constexpr size_t kDeep = 64;

    std::optional<LumObj> FindByCounts(LumObj root, int32_t index);
    std::optional<Step> StepToward(int32_t index, LumObj node, LumObj kids, int32_t first,
                                   size_t depth) const;

    std::vector<Step> path_; // the path to the page that was found last
    std::optional<std::vector<LumObj>> list_;
    // A cache of the results of HolderOf. A search that has passed more than kDeep nodes stores its result
    // for each of these nodes.
    std::map<RTAtom, std::unordered_map<LumObj, LumObj, LumObjHasher, LumObjSame>> holders_;
};
