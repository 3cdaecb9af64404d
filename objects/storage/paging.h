// Which objects are in memory.
//
// Every document may use as many bytes for objects and table pages as the storage budget
// says, and a quarter more; then those not used for longest leave, until it is a quarter
// less. The objects used last always stay, so that a loop over a large array does not read
// it again for every element.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

// Brings the object of a word, and all that is read with it, into memory.
LumObjEntry* LumObjLoad(LumDoc* doc, uint32_t word);

// Lets the object of a root leave memory. Nothing happens while it, or an object in it, is
// locked.
void LumObjUnloadNow(LumDoc* doc, uint32_t root);

// Lets every object leave memory, to be read anew, but for those that are locked.
void LumDocFreeAllBodies(LumDoc* doc);

// Frees all that the document has in memory, without writing anything.
void LumDocFreeTables(LumDoc* doc);

// Counts the memory of a body that was made, or given back (a negative number).
void LumDocAccountStorage(LumDoc* doc, int32_t bytes);

// Lets objects leave when the document has too many in memory.
void LumDocKeepBudget(LumDoc* doc);

RTBool LumStoragePurgeProc(int32_t amount, RTWord);
