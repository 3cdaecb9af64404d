// Loads and evicts objects.
//
// Every document has a storage budget for its objects and the pages of its tables. If it exceeds the budget
// by a quarter, or by 50,000 bytes if that is less, the least recently used objects and pages are evicted
// until the document is as far below the budget. The objects used last always stay, because otherwise a loop
// over a large array could read the array again for every element.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

// Loads the object that the `word` of a LumObj refers to, together with the direct objects in it. Does
// nothing if it is in memory already. Returns its entry.
objects::LumObjEntry* LumObjLoad(LumDoc* doc, uint32_t word);

// Evicts an object together with the direct objects in it. `root` is the `word` of an indirect object, or of
// a direct object that is in no container. Does nothing if one of these objects is locked.
void LumObjUnloadNow(LumDoc* doc, uint32_t root);

// Evicts every string, array, dictionary and stream that is not locked.
void LumDocFreeAllBodies(LumDoc* doc);

// Frees the memory of all objects and tables of a document, without writing changed objects to the temporary
// file.
void LumDocFreeTables(LumDoc* doc);

// Adds `bytes`, the size of an object that is about to be allocated, to the count of the memory that the
// document uses. Evicts other objects if the storage budget is exceeded. If the allocation fails, call this
// again with the negative number.
void LumDocAccountStorage(LumDoc* doc, int32_t bytes);

// Evicts objects if the document uses too much memory for its storage budget.
void LumDocKeepBudget(LumDoc* doc);

// Called by the memory manager when memory is short. Evicts objects of all documents until at least `amount`
// bytes were freed, or as many objects as possible if `amount` is negative. Objects that must first be
// written to the temporary file stay in memory. Returns whether anything was freed.
RTBool LumStoragePurgeProc(int32_t amount, RTWord);
