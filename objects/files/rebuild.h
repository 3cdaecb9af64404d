// The repair of damaged files.
// Internal to objects.
#pragma once

struct LumDoc;

// Rebuilds the cross-reference table of a document by searching the whole file for objects. If several
// objects have the same number, the last one is used. Root, Info, Encrypt and ID come from the last trailer
// whose Root exists. If there is none, or if this Root has no page tree, the catalog is found by its type, or
// created for the pages in the file. Raises kErrorRepairFailed if no Root is found.
void LumDocRebuild(LumDoc* doc);
