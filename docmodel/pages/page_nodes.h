// Reads the nodes of a page tree. Damaged entries count as missing.
// Internal to docmodel.
#pragma once

#include "objects/containers.h"

inline constexpr int32_t kMaxPages = 32000;

// Returns `obj` if it has this type, otherwise null.
inline LumObj PDOfType(LumObj obj, LumType type) {
    LumObj result;
    RTTryRead([&] {
        if (LumObjIs(obj, type)) result = obj;
    });
    return result;
}
inline LumObj PDEntryOf(LumObj node, RTAtom key, LumType type) {
    const LumObj dict = PDOfType(node, kLumDict);
    return LumObjIsNull(dict) ? dict : PDOfType(LumDictGet(dict, key), type);
}

inline LumObj PDKidsOf(LumObj node) { return PDEntryOf(node, atom::Kids, kLumArray); } // null for a page
inline LumObj PDParentOf(LumObj node) { return PDEntryOf(node, atom::Parent, kLumDict); }

// Returns how many pages a node claims to have below it, or 1 if it has no Count, like a page.
inline int32_t PDCountOf(LumObj node) {
    const LumObj count = PDEntryOf(node, atom::Count, kLumInteger);
    return LumObjIsNull(count) ? 1 : LumIntegerValue(count);
}
