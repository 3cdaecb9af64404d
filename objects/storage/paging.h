// Loads and evicts objects.
//
// Every document may use as much memory for objects and table pages as its storage budget, plus a quarter;
// then the least recently used ones are evicted, until it uses a quarter less. The most recently used
// objects always stay, so that a loop over a large array does not read it again for every element.
// Internal to objects.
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

// Frees all memory of the document's objects, without writing anything.
void LumDocFreeTables(LumDoc* doc);

// Accounts for the memory of a new body, or with a negative number of a freed one.
void LumDocAccountStorage(LumDoc* doc, int32_t bytes);

// Evicts objects when the document is over its budget.
void LumDocKeepBudget(LumDoc* doc);

RTBool LumStoragePurgeProc(int32_t amount, RTWord);
