// Loads and evicts objects.
//
// An eviction begins when a document exceeds its storage budget by a margin: a quarter of the budget, but at
// most 50,000 bytes. The least recently used objects and pages of its tables are then evicted, until the
// document is below the budget by the same margin. The objects used last always stay. Otherwise a loop over a
// large array could read it again for every element.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

// Loads an object together with the direct objects in it, and returns its entry. `word` identifies the object
// (LumObj::word).
objects::LumObjEntry* LumObjLoad(LumDoc* doc, uint32_t word);

// Evicts an object together with the direct objects in it. `root` identifies the object (LumObj::word). It
// must be an indirect object, or a direct object that is in no container. Does nothing if the object or one
// of the objects in it is locked.
void LumObjUnloadNow(LumDoc* doc, uint32_t root);

// Evicts every string, array, dictionary and stream that is not locked.
void LumDocFreeAllBodies(LumDoc* doc);

// Frees all objects and tables of a document, without keeping changes.
void LumDocFreeTables(LumDoc* doc);

// Counts `bytes` for an object that is about to be allocated. Evicts other objects if the storage budget is
// exceeded. If the allocation fails, call this again with the negative number.
void LumDocAccountStorage(LumDoc* doc, int32_t bytes);

// Evicts objects if the storage budget is exceeded.
void LumDocKeepBudget(LumDoc* doc);

// Called by the memory manager when memory is short. Evicts objects of all documents to free at least
// `amount` bytes, or as many as possible if `amount` is negative. Objects that must first be written to the
// temporary file stay in memory. Returns whether anything was freed.
RTBool LumStoragePurgeProc(int32_t amount, RTWord);
