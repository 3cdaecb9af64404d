// Reads an entry of an object that should be a dictionary, but may have any type in a damaged file.
#pragma once

#include "objects/containers.h"

// Returns the entry `key` of a dictionary or stream, or null if there is none or `container` has another
// type.
inline LumObj LumGetEntry(LumObj container, RTAtom key) {
    const LumType type = LumObjGetType(container);
    return type == kLumDict || type == kLumStream ? LumDictGet(container, key) : LumObj();
}
