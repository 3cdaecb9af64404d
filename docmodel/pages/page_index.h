// Where the pages of a document are in its page tree.
//
// Pages are found by the counts in the tree, so only the nodes on the path to a page are read,
// even in a long document. The next page is found from there, however many are in front of it.
//
// The counts of a damaged tree are wrong. Once that is detected, all pages are listed in tree order, and from
// then on looked up in that list. This also deals with cycles, missing nodes, and trees that are so deep that
// each way down takes long.
// Internal to docmodel.
#pragma once

#include "objects/object.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

class PDPageIndex {
public:
    // Null: the page is not available. `root` is the same at each call, until Forget.
    LumObj Find(LumObj root, int32_t index);

    // -1: not in this tree.
    int32_t IndexOf(LumObj page);

    // Whether the last page by the counts is the last one in the tree.
    bool IsRight(LumObj root, int32_t count);

    // How many pages the tree really has. From now on they are found in the list.
    int32_t ListPages(LumObj root);

    // The page or node itself, or the nearest ancestor that has the key; null if there is none.
    LumObj HolderOf(LumObj node, RTAtom key);

    // To be called when the tree was changed.
    void Forget() { *this = {}; }

private:
    // One step of the path from a node to one of its kids. It is valid as long as the numbers of the node do.
    struct Step {
        LumObj node;
        int32_t count, kids;
        int32_t first;    // pages in front of the node
        int32_t position; // of the kid
        int32_t before;   // pages in front of it
    };

    static constexpr size_t kDeep = 64;

    std::optional<LumObj> FindByCounts(LumObj root, int32_t index);
    std::optional<Step> StepToward(int32_t index, LumObj node, LumObj kids, int32_t first,
                                   size_t depth) const;

    std::vector<Step> path_; // to the page found last
    std::optional<std::vector<LumObj>> list_;
    std::map<RTAtom, std::unordered_map<LumObj, LumObj, LumObjHasher, LumObjSame>> holders_; // a long way up
};
