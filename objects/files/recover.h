// The recovery of single damaged objects, in a file whose cross-reference data is mostly sound.
//
// It is used for documents with a LumDamageProc (document.h), such as those of the document model. If an
// object is not where the cross-reference table says, the whole file is searched for objects, but only once.
// If the text of an object is damaged, as much of it is read as makes sense. If nothing can be read, the
// object reads as null.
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

// Returns the position of the object `number` in the file, or null if the file does not contain it. The first
// call searches the whole file. If the cross-reference table was rebuilt, the result is always null, because
// the table already contains every object that a search could find.
const FoundObject* FindInFile(LumDoc* doc, int32_t number);

// Reads an object as far as possible, after it could not be read because of `error`. `root` is the `word` of
// the object. Raises `error` if the document has no LumDamageProc, or if the object was read from the
// document's temporary file.
void RecoverRoot(LumDoc* doc, uint32_t root, RTErrorCode error);

} // namespace objects
