// Reads structures whose objects may have any type.
#pragma once

#include "objects/containers.h"

// The entry, or null if the container is neither a dictionary nor a stream.
inline LumObj LumGetEntry(LumObj container, RTAtom key) {
    const LumType type = LumObjGetType(container);
    return type == kLumDict || type == kLumStream ? LumDictGet(container, key) : LumObj();
}
