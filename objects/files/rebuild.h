// The repair of damaged files.
// Internal to objects.
#pragma once

struct LumDoc;

// Rebuilds the cross-reference table of a document by searching the whole file for objects. If several
// objects have the same number, the last one is used, unless the file ends in the middle of it.
//
// Root, Info, Encrypt and ID come from the last trailer whose Root exists. If there is no such trailer, or if
// `needsPages` is set and its Root has no page tree, the file is searched for another Root, an object with
// the Type Catalog. If the Root or its page tree was lost, a new one is created for the pages in the file.
//
// Raises kErrorNoXrefTable if no trailer has a Root that exists, but the file has cross-reference streams.
// Raises kErrorRepairFailed if the document still has no Root, or if it is encrypted and has no trailer.
void LumDocRebuild(LumDoc* doc, bool needsPages);
