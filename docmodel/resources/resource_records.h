// The records behind a resource tree.
// Internal to docmodel.
#pragma once

#include "docmodel/resources/resource_tree.h"
#include "docmodel/resources/resource_uses.h"

#include <deque>
#include <set>
#include <unordered_map>
#include <vector>

struct PDRes {
    using List = std::vector<PDRes*>;

    LumObj obj;
    RTAtom category = atom::Root;
    int32_t pageNum = 0;
    bool justOnePage = true;
    int32_t ownImageBytes = 0, imageBytes = 0;
    // Lists of the entries that this entry uses. A page has one list for its own resources, and one for those
    // of each annotation. The root has one list for each page. The tree owns the lists.
    //
    // An entry is left out if it is already in these lists, or below an entry in them. For example, a font is
    // left out if a form before it uses this font.
    std::vector<const List*> children = {};

    // A resource can become a child only when it is Walked: when its own children are known. So the tree has
    // no cycles.
    enum : uint8_t { Entered, BeingWalked, Walked } state = Entered;
    uint64_t visitStamp = 0;
};

struct PDResTree {
    // If `wanted` is PDResScope::Fonts, entries get no children, and the bytes of images are not counted.
    explicit PDResTree(PDResScope wanted) : scope(wanted) {}

    // Returns the tree's list with the same entries as `list`. If there is none, adds `list` to the tree.
    const PDRes::List* Share(PDRes::List list) { return &*lists.insert(std::move(list)).first; }

    // Adds `start` and the entries below it to `reached`, each after its children. Leaves out each entry
    // whose `visitStamp` equals `stamp`, because it was added before. To collect all entries again, increase
    // `stamp` first.
    void Collect(PDRes* start, std::vector<PDRes*>* reached) const;
    // Returns `start` and all entries below it, each after its children.
    std::vector<PDRes*> Below(PDRes* start);

    const PDResScope scope;
    PDRes root;
    std::deque<PDRes> entries; // in the order in which they were added
    std::unordered_map<LumObj, PDRes*, LumObjHasher, LumObjSame> byObject;
    // All lists of entries. Equal lists are kept only once. Otherwise thousands of pages with the same
    // thousands of resources would need too much memory.
    std::set<PDRes::List> lists;
    // The entries for each Resources dictionary that was read.
    std::unordered_map<LumObj, const PDRes::List*, LumObjHasher, LumObjSame> items;
    uint64_t stamp = 0;
};
