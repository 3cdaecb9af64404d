// How the rest of the object layer reads objects: into an entry, or as new direct ones.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

struct RTStm;

// Reads the object of a root from its text: that of an indirect object begins with its
// header. On failure the entry and those of the objects inside are as they were. Of a damaged text
// the part that makes sense is read; then it fails only when that isn't the object at all.
void LumParseRoot(LumDoc* doc, RTStm* stm, uint32_t root, bool isDamaged);

// Reads one object without a header; strings, arrays and dictionaries become new direct
// objects.
LumObj LumParseObject(LumDoc* doc, RTStm* stm);
