// Single objects of a file whose cross-reference data is sound on the whole.
//
// The document model lets its documents go on without what is damaged (LumDocSetDamageProc). An object
// that isn't where the table says is then searched for in the whole file, once; of a damaged text as
// much is read as can be understood; and an object of which nothing is left reads as null.
// Internal to objects.
#pragma once

#include "objects/object.h"

#include <unordered_map>

namespace objects {

struct FoundObject {
    int32_t position; // as an entry has it
    uint16_t generation;
};
using FoundObjects = std::unordered_map<int32_t, FoundObject>;

// Where the file has the object with this number, or null. The first call searches the file.
const FoundObject* FindInFile(LumDoc* doc, int32_t number);

// Reads a root that could not be read because of this error, as well as possible. Raises the error when the
// document's owner doesn't want that.
void RecoverRoot(LumDoc* doc, uint32_t root, RTErrorCode error);

} // namespace objects
