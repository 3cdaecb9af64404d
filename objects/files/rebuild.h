// Damaged files.
// Internal to objects.
#pragma once

struct LumDoc;

// Rebuilds the cross-reference table by searching the whole file. Of several objects with one
// number the last one counts; Root, Info, Encrypt and ID come from the last trailer whose Root
// is there. Otherwise the catalog is found by its type, or the pages are. Raises kErrorRepairFailed
// when there is nothing of all that.
void LumDocRebuild(LumDoc* doc);
