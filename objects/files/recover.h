// The recovery of single damaged objects, in a file whose cross-reference data is mostly sound.
//
// It is used for documents with a LumDamageProc (document.h). If an object is not where the cross-reference
// table says, the whole file is searched once. As much of a damaged object is read as makes sense. If nothing
// can be read, the object reads as null.
// Internal to objects.
#pragma once

#include "objects/object.h"

#include <unordered_map>

namespace objects {

struct FoundObject {
    int32_t position; // as in a cross-reference table, without the header offset
    uint16_t generation;
};
using FoundObjects = std::unordered_map<int32_t, FoundObject>;

// Returns the position of the object `number` in the file, or null if it is not there. The first call
// searches the whole file. If the cross-reference table was rebuilt, the result is always null, because a
// search would find nothing new.
const FoundObject* FindInFile(LumDoc* doc, int32_t number);

// Reads an object as far as possible, after `error` was raised for it. `root` identifies the object
// (LumObj::word). Raises `error` if the document has no LumDamageProc, or if the object was read from the
// document's temporary file.
void RecoverRoot(LumDoc* doc, uint32_t root, RTErrorCode error);

} // namespace objects
