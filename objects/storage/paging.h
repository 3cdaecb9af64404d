// Which objects are in memory.
//
// Every document may use as many bytes for objects and table pages as the storage budget
// says, and a quarter more; then the least recently used ones are evicted, until it uses a quarter less. The
// most recently used objects always stay, so that a loop over a large array does not read it again for every
// element. Internal to objects.
#pragma once

#include "objects/storage/entries.h"

// Loads an object, with the direct objects in it, if it was never read or was evicted. `word` is that of its
// LumObj.
objects::LumObjEntry* LumObjLoad(LumDoc* doc, uint32_t word);

// Evicts the object of a root entry. Nothing happens while it, or an object in it, is
// locked.
void LumObjUnloadNow(LumDoc* doc, uint32_t root);

// Evicts every object that is not locked.
void LumDocFreeAllBodies(LumDoc* doc);

// Frees all that the document has in memory, without writing anything.
void LumDocFreeTables(LumDoc* doc);

// Counts the memory of a body that was made, or given back (a negative number).
void LumDocAccountStorage(LumDoc* doc, int32_t bytes);

// Evicts objects when the document is over its budget.
void LumDocKeepBudget(LumDoc* doc);

RTBool LumStoragePurgeProc(int32_t amount, RTWord);
