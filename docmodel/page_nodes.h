// The nodes of a page tree, as a stranger may have written them. What is damaged reads as missing.
#pragma once

#include "objects/containers.h"

inline constexpr int32_t kMaxPages = 32000;

// The dictionary's entry when it has this type, else null.
inline LumObj PDEntryOf(LumObj node, RTAtom key, LumType type) {
    LumObj entry;
    const RTErrorCode error = RTTry([&] {
        if (LumObjIs(node, kLumDict)) entry = LumDictGetOfType(node, key, type);
    });
    if (error && !IsDamage(error)) Raise(error);
    return entry;
}

inline LumObj PDKidsOf(LumObj node) { return PDEntryOf(node, atom::Kids, kLumArray); } // null for a page
inline LumObj PDParentOf(LumObj node) { return PDEntryOf(node, atom::Parent, kLumDict); }

// The pages at or below a node, as it says.
inline int32_t PDCountOf(LumObj node) {
    const LumObj count = PDEntryOf(node, atom::Count, kLumInteger);
    return LumObjIsNull(count) ? 1 : LumIntegerValue(count);
}

inline bool PDIsPage(LumObj node) {
    bool isDict = false;
    const RTErrorCode error = RTTry([&] { isDict = LumObjIs(node, kLumDict); });
    if (error && !IsDamage(error)) Raise(error);
    return isDict;
}
