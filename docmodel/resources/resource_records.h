// The records behind a resource tree.
// Internal to docmodel.
#pragma once

#include "docmodel/resources/resource_tree.h"
#include "docmodel/resources/resource_uses.h"

#include <deque>
#include <unordered_map>
#include <vector>

struct PDRes {
    LumObj obj;
    RTAtom category = atom::Root;
    int32_t pageNum = 0;
    bool justOnePage = true;
    int32_t ownImageBytes = 0, imageBytes = 0;
    std::vector<PDRes*> children = {}; // in the order of linking; they are visited from the last one

    // Only entries that are Walked are linked to, and then their children are final. So there is no cycle.
    enum : uint8_t { Entered, BeingWalked, Walked } state = Entered;
    uint64_t visitStamp = 0;
};

struct PDResTree {
    // With the scope Fonts the entries are neither linked nor are their images counted.
    explicit PDResTree(PDResScope wanted) : scope(wanted) {}

    // Adds the entries that can be reached from one, and were not since the stamp was last raised, each
    // after its children.
    void Collect(PDRes* start, std::vector<PDRes*>* reached) const;
    // All that can be reached, in that order; the start is the last one.
    std::vector<PDRes*> Below(PDRes* start);

    const PDResScope scope;
    PDRes root;
    std::deque<PDRes> entries; // in the order of entering
    std::unordered_map<LumObj, PDRes*, LumObjHasher, LumObjSame> byObject;
    uint64_t stamp = 0;
};
