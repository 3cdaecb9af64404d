// The nodes of a page tree, which may be damaged in any way. What is damaged reads as missing.
// Internal to docmodel.
#pragma once

#include "objects/containers.h"

inline constexpr int32_t kMaxPages = 32000;

// An object of this type, otherwise null.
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

// The pages at or below a node, as it says.
inline int32_t PDCountOf(LumObj node) {
    const LumObj count = PDEntryOf(node, atom::Count, kLumInteger);
    return LumObjIsNull(count) ? 1 : LumIntegerValue(count);
}
