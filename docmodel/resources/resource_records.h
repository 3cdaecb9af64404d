// The records behind a resource tree.
// Internal to docmodel.
#pragma once

#include "docmodel/resources/resource_tree.h"
#include "docmodel/resources/resource_uses.h"

#include <deque>
#include <unordered_map>
#include <vector>

struct PDRes {
    using List = std::vector<PDRes*>;

    LumObj obj;
    RTAtom category = atom::Root;
    int32_t pageNum = 0;
    bool justOnePage = true;
    int32_t ownImageBytes = 0, imageBytes = 0;
    // The entries that this entry uses. An entry is left out if another one before it in the list uses it,
    // directly or through others. PDResTree::Collect visits the list from its end. Several entries can share
    // one list.
    std::shared_ptr<List> children = std::make_shared<List>();

    // A resource can become a child only when it is Walked: when its own children are known. So the tree has
    // no cycles.
    enum : uint8_t { Entered, BeingWalked, Walked } state = Entered;
    uint64_t visitStamp = 0;
};

struct PDResTree {
    using Uses = std::shared_ptr<const PDRes::List>;

    // With PDResScope::Fonts, entries get no children, and the bytes of images are not counted.
    explicit PDResTree(PDResScope wanted) : scope(wanted) {}

    // Adds `start` and the entries below it to `reached`, each after its children, except those that were
    // reached since `stamp` was last increased.
    void Collect(PDRes* start, std::vector<PDRes*>* reached) const;
    // Returns `start` and all entries below it, each after its children.
    std::vector<PDRes*> Below(PDRes* start);

    const PDResScope scope;
    PDRes root;
    std::deque<PDRes> entries; // in the order in which they were added
    std::unordered_map<LumObj, PDRes*, LumObjHasher, LumObjSame> byObject;
    // The entries for each Resources dictionary that was read.
    std::unordered_map<LumObj, Uses, LumObjHasher, LumObjSame> items;
    // The last list of children. The next entry with the same children shares it.
    std::shared_ptr<PDRes::List> newest = std::make_shared<PDRes::List>();
    uint64_t stamp = 0;
};
